// Documents on the demo company's path: from the save through the lists of its users to "approved".
#include "module/core/sql/literals.h"
#include "module/dispatch/engine/open_orders.h"
#include "module/invoice/form/tests/typing_user.h"
#include "module/core/format/dates.h"
#include "module/invoice/lines/source_documents.h"
#include "module/orders/engine/conversion/order_list.h"
#include "module/reports/engine/accounts/vat_summary.h"
#include "module/ui/approval/online_approval.h"
#include "module/ui/services/tests/test_services.h"
#include "platform/base/tests/refusals.h"
#include "platform/database/test_database.h"
#include "suite/approvals/approval_list.h"
#include "suite/approvals/holiday_form.h"
#include "suite/approvals/path_form.h"
#include "suite/approvals/tests/demo_path.h"
#include "suite/companies/accounts.h"
#include "suite/mail/tests/smtp_server.h"
#include "module/core/session/worker_thread.h"
#include <QCoreApplication>
#include <QJsonObject>
#include <QTemporaryDir>
#include <latch>

// The last question that the program asked; main's prepared answers fill it.
static QString told;
// The approval rows in the order of their making, each as user number and state. "2O 3B 4B" means
// that the clerk has agreed and that the chief and the accountant are waited for. R is refused, M
// overtaken by a change, S cancelled.
static QString Rows()
{
    return Value("select string_agg(kullanicino||durumu, ' ' order by inckeyno) from tblworkflowtra");
}

// The cast is to a reference, so a program that opened another form ends the test with
// std::bad_cast instead of going on with a null pointer.
template <class F> static F& Open(int program)
{
    InvoiceModule()->OpenModulProgram(NeededSession(), 38, program);
    return dynamic_cast<F&>(*Screen().ActiveForm());
}

// Decides through the list form, as a user would. Exactly one record may wait for him, so a test
// with more of them has to use DecideFirst.
static void Decide(int user, TWFDurum decision = wfDOnaylanmis, const char* note = "")
{
    const TAs as(user);
    auto& list = Open<TOnayListesiFrm>(3);
    CHECK(list.Waiting.size() == 1);
    list.Aciklama->SetText(note);
    list.Event([&] { (decision == wfDRed ? list.btnReddet : list.btnOnayla)->Click(); });
    CHECK(list.Waiting.empty() && !list.btnOnayla->Enabled());
}

// The chief is left out because he shares a step with the accountant: one decision settles the
// rows of both. The administrator's step comes after it.
static void ApproveAll()  // after the clerk, who has agreed by saving
{
    for (const int user : {kAccountant, kAdmin})
        Decide(user);
}

// The first call in a test makes the document and later ones load and change the same one, which
// is how the tests edit something that already waits.
static bool Save(TAltFat kind, const std::function<void(TSampleDocument&)>& change = {})
{
    const TAs clerk(kClerk);
    const ProgramScope program(KindProgram(kind));
    TSampleDocument document(kind);
    if (!document.Load("A00000000000001"))
        document.First();
    if (change)
        change(document);
    return document.Save();
}

// One letter for each table whose approval rows agree, so "II" stands for two tables that both
// wait. A table with mixed rows adds more letters and one without any adds none, and both make the
// comparison fail. A is approved, U is waiting again after a change to something approved.
static QString Letters(const QStringList& tables)
{
    QString letters;
    for (const QString& table : tables)
        letters += Value("select string_agg(distinct onaytipi, '') from " + table + " where onaynum > 0");
    return letters;
}

// Typed into a waybill, listed for the bulk conversion, and listed for dispatch.
static bool OfferedForDelivery()
{
    TSampleDocument waybill(afSIrs);
    TXQuery found(nullptr);
    const bool typed = waybill.fat.Sources.SiparisBul(
        found, afSSip, "S00000000000001", "120001", false, {}, true, false, nullptr);
    const QString list = bulk_conversion::OrderListStatement(waybill.fat.Prm, {}, {});
    // The lists have to agree with the typed way, so one result can stand for all three.
    CHECK(typed == (Database().run(list.toStdString())->rows() > 0));
    const QString dispatch = "Select 1 From " + OpenOrderView() + " Where " + OpenOrderCondition(waybill.fat.Prm);
    CHECK(typed == (Database().run(dispatch.toStdString())->rows() > 0));
    return typed;
}

// Follows one order through refusal and approval: typed by the clerk, refused by the chief, sent
// again by the clerk, then approved to the end. Until then it must not be offered for delivery.
static void AnOrder()
{
    TTestSmtpServer server;
    {
        const TAs clerk(kClerk);
        TTypingUser user{*clerk.session};
        const TPreparedAnswers answers(user.Answers());
        user.Open(7);
        user.Header("S00000000000001");
        user.Line("STK-001", "10", "100");
        user.Totals();
        user.Confirm();
        InvoiceModule()->CloseForms(*clerk.session);
    }
    CHECK(Rows() == "2O 3B 4B" && Letters({"tblsipamas", "tblsipatra"}) == "II");
    Expect("told in their shells",
        "select string_agg(r.ssouserid::text, ' ' order by r.ssouserid) from korvan.tblnotifications n "
        "join korvan.tblrecipients r on r.notificationid = n.id where n.type = 203",
        "3 4");
    CHECK(!OfferedForDelivery());
    const auto mails = server.Take();
    // One common mail goes to both users of the step, with the PDF as its second part.
    CHECK(mails.size() == 1 && mails.at(0).To == QStringList({"sef@demo.example", "muhasebeci@demo.example"}));
    CHECK(mails.at(0).Parts().value(1).startsWith("%PDF"));
    {
        const TAs chief(kChief);
        auto& list = Open<TOnayListesiFrm>(3);
        CHECK(list.History.size() == 3);
        bool shown = false;
        // Closes the document that the list opens, and notes that it was shown at all.
        const TPreparedAnswers looks({.Form = [&](TForm& view) { return view.ModalResult = mrOk, shown = true; }});
        list.Event([&] { list.btnAc->Click(); });
        CHECK(shown);
    }
    Decide(kChief, wfDRed, "Fiyat düşük");
    {
        const TAs clerk(kClerk);
        const int approval = Value("select max(onaynumarasi) from tblworkflowtra").toInt();
        // The mark depends on the letter too: the same approval number gives "Reddedildi" for 'I'
        // and nothing for 'A'.
        CHECK(WFObjProcess::MarkOf('I', approval) == "Reddedildi" && WFObjProcess::MarkOf('A', approval).isEmpty());
        Expect("in lists",
            Sql("select %1 from (values ('X', 'I')) c (aciklama, onaytipi)", WFObjProcess::MarkedDescription("c")),
            "(Onaysız) X");
    }
    // The chief's refusal also settles the accountant's row, and a new row at the end brings the
    // order back to the clerk.
    CHECK(Rows() == "2O 3R 4R 2B" && server.Take().at(0).Parts().value(0).contains("Fiyat d"));
    Decide(kClerk);  // unchanged, with a word to the chief
    ApproveAll();
    // Decided rows stay as history and the second round is added behind them. The accountant's
    // approval has set 3O as well as 4O.
    CHECK(Rows() == "2O 3R 4R 2O 3O 4O 1O" && Letters({"tblsipamas", "tblsipatra"}) == "AA");
    CHECK(OfferedForDelivery());
    QStringList last;
    for (const TReceivedMail& mail : server.Take())
        last += mail.To;
    CHECK(last.contains("memur@demo.example") && last.contains("satinalma@musteri.example"));  // held back until now
}

// Tells whether the month's VAT summary counts the invoice, which it must not do before the
// approval is complete. It looks at the first group alone.
static bool BearsVat()
{
    const TAs clerk(kClerk);
    const TKdvIcmali month = ReadKdvIcmali({Today().addDays(-30), Today()});
    return std::ranges::any_of(
        month.groups.begin()->second, [](const TKdvOranlari& block) { return block.total.vat != 0; });
}

// Covers changes at each stage of an invoice: while it waits, after it is approved and when it is
// cancelled.
static void AnInvoice()
{
    const QStringList tables{"tblfatuirs", "tblsthar", "tblcahar", "tblmuhagec"};
    CHECK(Save(afSFat) && Letters(tables) == "IIII" && !BearsVat());
    // Kept from before the change, to be used further down as a view that has gone stale.
    const TWaitingApproval seen = WFObjProcess::WaitingRowsOf(kChief).at(0);
    Decide(kChief);  // and then the amount changes: he has to look at it again
    CHECK(Save(afSFat, [](TSampleDocument& d) { d.fat.Ust.Gen_Isk[1].Oran = 50; }));
    // The chief had set 3O and 4O, and 1B waited. The change turns that row into 1M and starts the
    // path again with 2O 3B 4B.
    CHECK(Rows() == "2O 3O 4O 1M 2O 3B 4B");
    Expect("what was decided", "select count(distinct ilkaciklama) from tblworkflowtra", "2");
    {
        const TAs chief(kChief);
        CHECK_RAISES(EKorvanWarning, DecideApproval(seen, wfDOnaylanmis, {}));  // not the amount that he saw
    }
    // The row is fresh this time, but the chief's session has ended and main's user is not the one
    // it waits for.
    CHECK_RAISES(EKorvanWarning, DecideApproval(WFObjProcess::WaitingRowsOf(kChief).at(0), wfDOnaylanmis, {}));
    // The approval is completed while the clerk has the document open, so his save comes too late
    // and is refused.
    CHECK(!Save(afSFat, [](TSampleDocument&) { ApproveAll(); }));  // it would wait for nobody
    CHECK(Letters(tables) == "AAAA" && BearsVat());

    CHECK(Save(afSFat, [](TSampleDocument& d) { d.fat.Ust.Gen_Isk[1].Oran = 6; }));
    // A change after the full approval starts a new round: the finished rows stay, and the tables
    // show U where they showed A.
    CHECK(Rows().endsWith(" 1O 2O 3B 4B") && Letters(tables.first(3)) == "UUU");
    TSampleDocument cancelled;
    CHECK(cancelled.Load("A00000000000001") && cancelled.fat.Iptal(nullptr, false, false, true, fiDefault));
    // Cancelling marks the rows that still waited and leaves the decided ones alone.
    CHECK(Rows().endsWith(" 1O 2O 3S 4S"));
}

// The total stays, but not what the chief has agreed to.
static void AnInvoiceOfTheSameAmount()
{
    const struct {
        const char* what;
        std::function<void(TSampleDocument&)> change;
        bool anew;
    } cases[] = {{"nothing", {}, false},
        {"a warehouse", [](TSampleDocument& d) { d.fat.FGnlKalemler.GetKalem(0)->DEPO_KODU = 2; }, false},
        {"more goods for less",
            [](TSampleDocument& d) {
                TGnlKalem& line = *d.fat.FGnlKalemler.GetKalem(0);
                line.STra_GCMIK = 20;
                line.STra_BF = line.Yed_Bf = 50;
            },
            true},
        {"paid later",
            [](TSampleDocument& d) {
                for (const TGnlKalemPtr& line : d.fat.FGnlKalemler.KlmList())
                    line->STra_ODEGUN = 90;
            },
            true}};
    CHECK(Save(afSFat));
    Decide(kChief);
    // The cases build on each other in one invoice, so each must end with the administrator's row
    // waiting.
    for (const auto& [what, change, anew] : cases) {
        const QString before = Rows();
        CHECK(Save(afSFat, change));
        // From "2O 3O 4O 1B" the last letter is cut off and the new round added, which gives "2O
        // 3O 4O 1M 2O 3B 4B". A change that needs no new approval leaves the rows alone.
        const QString expected = anew ? before.chopped(1) + "M 2O 3B 4B" : before;
        if (Rows() != expected)
            std::printf("%s: %s instead of %s\n", what, qPrintable(Rows()), qPrintable(expected)), failures++;
        // Brings the path back to the administrator, where the next case expects it.
        if (anew)
            Decide(kChief);
    }
}

// The absence began ten days ago and lasts through today plus the given days: 0 is still away
// today, -1 came back yesterday.
static void StandsIn(int deputy, int days = 0, int user = kChief)  // who is away until then
{
    const std::vector<TAccount> accounts = ReadAccounts();
    const TAccount before = *std::ranges::find(accounts, user, &TAccount::Number);
    TAccount away = before;
    away.Deputy = deputy;
    away.AwayFrom = Today().addDays(-10);
    away.AwayUntil = Today().addDays(days);
    SaveAccount(away, before);
}

// His deputy finds what waits for him, and decides in his place: not on what he has sent himself, and not any longer.
static void TheChiefIsAway()
{
    Run("update tblparam set kulhakdevir = 'E'");
    CHECK(Save(afSFat));
    StandsIn(kClerk);
    {
        const TAs clerk(kClerk);
        const auto waiting = WFObjProcess::WaitingRowsOf(kClerk);
        // The clerk does find the chief's record as his deputy. It is the decision that is
        // refused, because he sent the record himself.
        CHECK(waiting.size() == 1 && waiting[0].KULLANICINO == kChief);
        Refused("siz gönderdiniz", [&] { DecideApproval(waiting.at(0), wfDOnaylanmis, {}); });
    }
    // An absence that ended yesterday gives the deputy nothing to see.
    StandsIn(kAdmin, -1);
    {
        const TAs admin(kAdmin);
        CHECK(WFObjProcess::WaitingRowsOf(kAdmin).empty());
    }
    StandsIn(kAdmin);
    const TAs admin(kAdmin);
    auto& list = Open<TOnayListesiFrm>(3);
    // Owner names the person in whose place he decides; for his own step it is empty.
    CHECK(list.Waiting.size() == 1 && list.Waiting[0]->Owner == "SEF" && list.Waiting[0]->Amount > 0);
    list.Event([&] { list.btnOnayla->Click(); });
    CHECK(list.Waiting.size() == 1 && list.Waiting[0]->Owner.isEmpty());  // his own step
    // The last digit is who really decided: "3O1" is the chief's row settled by user 1, and 0
    // stands for a row still open.
    Expect("who decided",
        "select string_agg(kullanicino || durumu || coalesce(kapkullanicino, 0), ' ' order by inckeyno)"
        " from tblworkflowtra",
        "2O2 3O1 4O1 1B0");
}

static constexpr int kNewcomer = 5;  // on no path
static void SaveAsNewcomer(const char* number)
{
    // Makes the user at the first call only, so a test may save several invoices as him. All the
    // places of %1 are filled by the one arg call.
    Run(QString("insert into tblkullanp (kullanici_no, sube_kodu, kullanici_isim, sifre, ssouserid) select %1, 0,"
                " 'YENI', sifre, %1 from tblkullanp k where kullanici_no = 2 and sube_kodu = 0"
                " and not exists (select from tblkullanp where kullanici_no = %1)")
            .arg(kNewcomer));
    const TAs newcomer(kNewcomer);
    const ProgramScope program(KindProgram(afSFat));
    TSampleDocument invoice;
    invoice.First(number);
    CHECK(invoice.Save() || invoice.Tell());
}

// Goes past the list form and takes the oldest entry of the list of waiting rows that the engine
// returns for the user.
static void DecideFirst(int user, TWFDurum decision)
{
    const TAs as(user);
    DecideApproval(WFObjProcess::WaitingRowsOf(user).at(0), decision, {});
}

// Only the chief stands on the path. Others wait for him and get back what he refuses; nobody agrees to his own invoice
// in his place.
static void OneApprover()
{
    Run("update tblparam set kulhakdevir = 'E'");
    // The demo path has to lose its programs before the new path is saved, or it would be offered
    // beside it.
    Run("delete from tblworkpathprg");
    Run(QString("insert into tblkullanprogp (kullanici_no, modul_no, program_no, sorgu, kayit) values (%1, 1, 1, 'E',"
                " 'E')")
            .arg(kNewcomer));
    SaveApprovalPath({"TEK", {}, 0, false, {{1, 1}}, {{.Step = 1, .User = kChief}}});
    SaveAsNewcomer("A00000000000001");
    // The newcomer is on no path, so his save is noted as 5O ahead of the first step and the chief
    // still has to agree.
    CHECK(Rows() == "5O 3B" && Letters({"tblfatuirs"}) == "I");
    DecideFirst(kChief, wfDRed);
    // A refusal at the first step goes back to whoever sent it, though he is not on the path.
    CHECK(Rows() == "5O 3R 5B");
    DecideFirst(kNewcomer, wfDOnaylanmis);
    DecideFirst(kChief, wfDOnaylanmis);
    CHECK(Rows() == "5O 3R 5O 3O" && Letters({"tblfatuirs"}) == "A");
    // As the chief's deputy he could now decide for him, which must not help him with his own
    // invoice.
    StandsIn(kNewcomer);
    SaveAsNewcomer("A00000000000002");
    CHECK(Rows() == "5O 3R 5O 3O 5O 3B");
    Refused("siz gönderdiniz", [] { DecideFirst(kNewcomer, wfDOnaylanmis); });
}

// What a deputy enters for the clerk goes the clerk's way.
static void TheClerkIsAway()
{
    Run("update tblparam set kulhakdevir = 'E'");
    StandsIn(kNewcomer, 0, kClerk);
    SaveAsNewcomer("A00000000000001");
    // The row is the clerk's, but 5 has agreed in his place: "2O5". The chief and the accountant
    // then wait as if the clerk had saved it himself.
    Expect("the way of the clerk",
        "select string_agg(kullanicino || durumu || coalesce(kapkullanicino, 0), ' ' order by inckeyno) from "
        "tblworkflowtra",
        "2O5 3B0 4B0");
}

// Whoever was switched off decides nothing any more, though his list is open.
static void TheAccountantWasDismissed()
{
    CHECK(Save(afSFat));
    Run("update tblparam set kulhakdevir = 'E'");
    StandsIn(kClerk, 0, kAccountant);
    const auto waitFor = [](int user) {
        const TAs decides(user);
        return WFObjProcess::WaitingRowsOf(user).size();
    };
    CHECK(waitFor(kClerk) == 1);
    const TAs accountant(kAccountant);
    // Both the session and the row are taken before he is switched off, as with a list left open
    // on his screen.
    const TWaitingApproval seen = WFObjProcess::WaitingRowsOf(kAccountant).at(0);
    Run("update tblkullanp set aktif = 'H' where kullanici_no = 4");
    Refused("yetkiniz yok", [&] { DecideApproval(seen, wfDOnaylanmis, {}); });
    // Nothing was decided, and what his deputy saw a moment ago through him is gone.
    CHECK(Rows() == "2O 3B 4B" && waitFor(kClerk) == 0);  // his deputy neither
}

static void AnOfferOnAChangedPath()
{
    Run("insert into tblkullanprogp (kullanici_no, modul_no, program_no, sorgu, kayit) values (2, 40, 4, 'E', 'E')"
        " on conflict do nothing");
    CHECK(Save(afSatTeklif));
    // Opened in main's session, while the offer saved by the clerk waits on this very path.
    auto& form = Open<TOnayYollariFrm>(1);
    const auto save = [&] { form.Event([&] { form.btnKaydet->Click(); }); };
    CHECK(form.YolKodu->Text() == "SATIS" && form.Steps.size() == 4 && form.Acik->Checked());
    // A time limit does not change the members, so the waiting rows must survive the save.
    form.Steps[1]->Minutes = 60;
    save();
    CHECK(Rows() == "2O 3B 4B");
    // The accountant and the administrator each move up one step. That changes the members, so the
    // waiting rows become M and the clerk gets the offer back.
    form.Steps[2]->Step = 3;
    form.Steps[3]->Step = 4;
    save();
    CHECK(Rows() == "2O 3M 4M 2B");
    // Setting the text alone does not load a path; the form reacts when the field is left.
    const auto rename = [&](const char* code) {
        form.YolKodu->SetText(code);
        form.Event([&] { form.YolKodu->OnExit(form.YolKodu); });
    };
    rename("YENI");
    form.AddUser(kClerk);
    rename("YENI2");  // its code was mistyped: what was entered stays
    CHECK(form.Steps.size() == 1);
    rename("SATIS");
    CHECK(form.Steps.size() == 4);
    // Refused because the offer waits on the path again, this time for the clerk.
    CHECK_RAISES(EKorvanWarning, DeleteApprovalPath("SATIS"));
    TApprovalPath twice = LoadApprovalPath("SATIS");
    // The clerk already stands at step 1, and a user may stand on a path once.
    twice.Steps.push_back({.Step = 5, .User = kClerk});
    CHECK_RAISES(EKorvanWarning, SaveApprovalPath(twice));
    form.Free();
    // The chief and the accountant no longer share a step, so all four have to decide.
    for (const int user : {kClerk, kChief, kAccountant, kAdmin})
        Decide(user);
    CHECK(Letters({"tblteklifmas", "tbltekliftra"}) == "AA");
}

static void ChoiceOfPath()
{
    const auto add = [](const char* code, bool risk) {
        SaveApprovalPath({code, {}, 0, risk, {{1, 1}}, {{.Step = 1, .User = kClerk}}});
    };
    add("RISK", true);
    // The limit is 100 and the invoice exceeds it, so the path made for risk is taken although the
    // clerk stands on the ordinary one too.
    CHECK(Save(afSFat, [](TSampleDocument& d) {
        Run("insert into tblcarisk (carikod, risklimiti, fatriskdavran) values ('120001', 100, 2)");
        d.fat.Prm.MUSTERI_RISK_UYARISI = 'E';
    }));
    Expect("risk", "select pathkodu||riskonay from tblworkflowtra", "RISKE");
    // With nobody else on the path his save does not complete it; the record waits for his own
    // decision.
    Decide(kClerk);
    CHECK(Letters({"tblfatuirs"}) == "A");

    add("ACIL", false);
    // Main's user stands on SATIS alone, so he is not asked, and RISK is not offered without the
    // wish. Program 2 has no path at all.
    CHECK(ChooseApprovalPath({1, 1}, {}) == "SATIS" && ChooseApprovalPath({1, 2}, {}).isEmpty());
    const TAs clerk(kClerk);
    CHECK(ChooseApprovalPath({1, 1}, {.silent = true}) == "ACIL");
    const TPreparedAnswers givesUp({.Form = [](TForm& picker) { return picker.ModalResult = mrCancel, true; }});
    // Giving up must raise, as an empty code would look like a program without approval.
    CHECK_RAISES(EAbort, ChooseApprovalPath({1, 1}, {}));
}

// He may think as long as he likes: nobody waits for a lock of his meanwhile.
static void AskedBeforeTheTransaction()
{
    // Gives the clerk a second path for invoices, without which nobody would be asked.
    SaveApprovalPath({"ACIL", {}, 0, false, {{1, 1}}, {{.Step = 1, .User = kClerk}}});
    {
        const TPreparedAnswers givesUp({.Form = [](TForm& picker) { return picker.ModalResult = mrCancel, true; }});
        CHECK(!Save(afSFat));
    }
    int asked = 0;
    const TPreparedAnswers picksSecond({.Form = [&](TForm& picker) {
        asked++;
        CHECK(!Database().inTransaction());
        picker.Type("SATIS\n");
        return true;
    }});
    // Asked once: the path picked beforehand is carried into the save and not questioned there
    // again.
    CHECK(Save(afSFat) && asked == 1);
    Expect("chosen", "select pathkodu from tblworkflowtra where durumu='B'", "SATIS");
}

// Answers with status 200 in either case; a wrong path or a missing key shows only in
// IsSuccessful. The user's number goes into his link, so the test can tell whose link a mail
// holds.
static THttpReply LinkService(const THttpRequest& request)
{
    const QString user = QString::number(ParseJson(request.Body)["USERID"].toInt());
    const TJsonObject record{
        {"ID", 55}, {"ApproveLink", "https://onay.example/" + user}, {"RedLink", "https://red.example"}};
    const bool known = request.Url.startsWith("/api/Approval//") && !request.Headers.Value("Trustedkey").isEmpty();
    return {200, {}, TJsonObject{{"IsSuccessful", known}, {"Data", record}}.Text().toUtf8()};
}

static void OnlineLinks()
{
    TTestSmtpServer server;
    SetTrustedKey();
    const TLoopbackHttp service(LinkService);
    TApprovalSwitches{true, true, service.Url("")}.Save();
    CHECK(Save(afSSip));
    const auto mails = server.Take();
    // Each approver gets a mail of his own, since the links differ; the second one is for user 4.
    CHECK(mails.size() == 2 && mails.at(1).Parts().value(0).contains("https://onay.example/4"));
    Expect("link", "select string_agg(online_onay_id, ' ') from tblworkflowtra", "55 55");

    Run("update tblworkpath set dznkod=0");
    CheckServiceFaults(LinkService, [&](const TLoopbackHttp& failing, TServiceFault) {
        TApprovalSwitches{true, true, failing.Url("")}.Save();
        // Leaves the clerk's row alone and makes it wait again, so that his decision asks the
        // service for new links under each fault.
        Run("delete from tblworkflowtra where kullanicino <> 2; update tblworkflowtra set durumu='B'");
        Decide(kClerk);
        CHECK(Rows() == "2O 3B 4B" && server.Take().size() == 1);  // the step stands, and the common mail goes
        // Hands over what the user was told and empties it, so the next fault does not find an old
        // message.
        return std::exchange(told, {});
    });
}

// Either order ends with nothing waiting, and never in a deadlock.
static void AgainstACancellation()
{
    // Which side wins depends on timing, so it is tried several times.
    for (int round = 0; round < 5; round++) {
        Run("delete from tblworkflowtra");
        CHECK(Save(afSSip));
        // Only the administrator's row is left, so his approval would be the last one and competes
        // directly with the cancellation.
        Decide(kChief);
        const ProgramScope program(KindProgram(afSSip));
        TSampleDocument order(afSSip);
        CHECK(order.Load("A00000000000001"));
        // Both sides do their reading first and then start together; without this one would
        // usually be done before the other began.
        std::latch ready(2);
        bool approved = false;
        TCoreThread approver([&] {
            const TWaitingApproval row = WFObjProcess::WaitingRowsOf(kAdmin).at(0);
            ready.arrive_and_wait();
            try {
                // If the cancellation came first this raises and approved stays false.
                approved = DecideApproval(row, wfDOnaylanmis, {});
            } catch (const EApprovalDecided&) {
            }
        });
        ready.arrive_and_wait();
        const auto cancel = [&] { return order.fat.Iptal(nullptr, false, false, true, fiDefault); };
        const bool cancelled = cancel();
        approver.Wait();
        // Exactly one side may win: the last row is 1O after an approval and 1S after a
        // cancellation. The flag is read after the thread has ended.
        CHECK(approved != cancelled && Rows() == (approved ? "2O 3O 4O 1O" : "2O 3O 4O 1S"));
        // When the approval won, the loaded order is out of date; read again, it can be cancelled.
        CHECK(cancelled || (order.Load("A00000000000001") && cancel()));
    }
}

// Holidays of single suppliers stand in the same table and are left alone.
static void Holidays()
{
    Run("insert into takvimtra (kod, tarih, aciklama) values (9, '2031-05-01', 'Satıcı')");
    auto& form = Open<TTatilGunleriFrm>(5);
    // Both names are typed for the same day, so the second replaces the first under code 0, and
    // the supplier's row with code 9 stays.
    for (const char* name : {"Bayram", "İşçi Bayramı"})
        form.Type(QString("01.05.2031\n%1\n").arg(name).toUtf8());
    CHECK(
        Value("select string_agg(kod || ' ' || aciklama, ', ' order by kod) from takvimtra where tarih = '2031-05-01'")
        == "0 İşçi Bayramı, 9 Satıcı");
}

int main(int argc, char** argv)
{
    const QCoreApplication application(argc, argv);
    const db::TestDatabase database;
    const QTemporaryDir settings;
    // Set before the login, so that the settings go to a directory which is removed at the end.
    qputenv("KORVAN_DATA", settings.path().toUtf8());
    const auto session = LogIn({"demo", "demo"}, database.login());
    const SessionScope inForce(session.get());
    const TPreparedAnswers answers({.Question = [](const QString& text, int) { return told = text, mrOk; }});
    AddDemoPath();
    TApprovalSwitches{.On = true}.Save();
    for (const auto& test : {AnOrder, AnInvoice, AnInvoiceOfTheSameAmount, TheChiefIsAway, OneApprover, TheClerkIsAway,
             TheAccountantWasDismissed, AnOfferOnAChangedPath, ChoiceOfPath, OnlineLinks, Holidays}) {
        const int before = failures;
        {
            const db::TestCase undone(database);
            test();
            // Printed inside the scope, while the rows of the failed test are still there.
            if (failures > before)
                std::printf("rows: %s\ntold: %s\n", qPrintable(Rows()), qPrintable(told));
        }
        // The database is back to its former state, but the cached parameters and the session
        // still hold what the test had set, such as kulhakdevir.
        ForgetParamQueries();
        session->ParamDoldur();
    }
    // These two run outside a TestCase: one decides on a second thread, the other checks that no
    // transaction is open during the question. What they store stays, so they come last.
    AgainstACancellation();
    AskedBeforeTheTransaction();
    return failures;
}
