// What belongs to a document and was not named: the totals name its open orders, and tie it to them and to its other
// papers.
#include "module/core/messages/catalogue.h"
#include "module/invoice/document/links/same_goods.h"
#include "module/invoice/form/menus/form_menus.h"
#include "module/invoice/form/tests/dialog_user.h"
#include "module/invoice/form/totals/totals_tab.h"
#include "platform/database/test_database.h"
#include <QScopedValueRollback>

// Orders and papers are either saved through TSampleDocument or typed into a form; then a document
// is confirmed and the rows it leaves are compared with an expected string. main runs a table of
// order cases and then five tests, all on one database, one session and one TDialogUser. So the
// document tables are emptied before each scenario, and its forms are closed before the next one
// starts. Questions are answered by TPreparedAnswers or a replaced ChoosePapers, each in force as
// long as a local object lives.
static void Order(TAltFat kind, const char* number, const char* customer, double pieces, int dueIn,
    const std::function<void(TGnlKalem&)>& adapt = {})
{
    TSampleDocument order(kind);
    order.Head(number, customer);
    order.fat.Ust.Siparis_Test = order.fat.Ust.FiiliTarih = order.fat.Ust.Tarih.addDays(dueIn);
    order.Line("STK-001", pieces, 80);
    TGnlKalem& line = *order.fat.FGnlKalemler.SonKalem();
    line.STra_SIPKONT = 1;
    line.STra_testar = order.fat.Ust.Siparis_Test;
    if (adapt)
        adapt(line);
    CHECK(order.Save() || order.Tell());
}

// Other tables keep their rows: rates in doviz, projects in tblproje and changed parameters
// outlast this call and are seen by the tests that follow.
static void ForgetAll()
{
    for (const char* table : {"tblsthar", "tblfatuirs", "tblfatuvade", "tblsipatra", "tblsipamas"})
        Run(QString("delete from ") + table);
}

// Lamps of 5 dollars were ordered at 38. By now a dollar costs 40, which counts where invoices take the rates of their
// own day.
static void RateOfTheDay(TDialogUser& user)
{
    Run("delete from doviz; insert into doviz (tarih, sira, dov_alis, dov_satis, eff_alis, eff_satis) values"
        " (current_date, 1, 40, 40, 40, 40)");
    // With "H" the order's price stays, 5 x 38 = 190; with "E" it is worked out again at today's
    // rate, 5 x 40 = 200. The price in dollars is 5 both times.
    for (const auto& [renewed, price] : {std::pair("H", "190 5"), {"E", "200 5"}}) {
        ForgetAll();
        Parameter(qPrintable(QString("doviz_takip='E', doviz_takip_hangisi=1, sipkurguncelle='%1'").arg(renewed)));
        Order(afSSip, "S00000000000001", "120001", 10, 3, [](TGnlKalem& line) {
            line.STra_BF = line.Yed_Bf = 190;
            line.STra_DOVTIP = 1;
            line.STra_DOVFIAT = 5;
        });
        TGnlFatFrm& form = *TGnlFatFrm::FormOlustur(nullptr, afSFat, nullptr);
        ProcessMessages();
        user.Header("720");
        // The price is left empty, so that the one found in the end comes from the order and not
        // from typing.
        user.Line("STK-001", "10", "");
        user.Totals();
        Press(form, *form.Toplamlar->SipariseBagla);
        user.Confirm();
        ProcessMessages();
        Expect(renewed, "select concat_ws(' ', trim_scale(sthar_bf), trim_scale(sthar_dovfiat)) from tblsthar", price);
        while (user.Form())
            user.Form()->CloseForm(), ProcessMessages();
    }
}

// Who has said by mistake that his invoice belongs to none of the waybills that wait says it later: its goods came
// once.
static void SaidNoneByMistake(TDialogUser& user)
{
    // Static, because a lambda that is turned into a plain function pointer can't capture a local.
    static bool agrees;
    // The replacement leaves the chosen marks as they came and gives back just yes or no. The
    // former ChoosePapers returns when the function ends.
    const QScopedValueRollback asked(
        ChoosePapers, +[](const QString&, std::vector<TOtherPaper>&) { return agrees; });
    const auto expect = [](const char* step, const char* pieces) {
        Expect(step, "select trim_scale(sum(sthar_gcmik))::text from tblsthar", pieces);
    };
    // The tie can be made up for from either side, so both the invoice and the waybill get a round
    // on fresh data.
    for (const TAltFat corrected : {afAFat, afAIrs}) {
        ForgetAll();
        agrees = false;
        // The waybill must be there before the invoice, or there would be nothing to say no to.
        // Untied, each brings its own 10 pieces and the sum is 20.
        for (const TAltFat kind : {afAIrs, afAFat}) {
            TGnlFatFrm::FormOlustur(nullptr, kind, nullptr);
            ProcessMessages();
            user.Header("731", "320001");
            user.Line("STK-001", "10", "100");
            user.Totals();
            user.Confirm();
            while (user.Form())
                user.Form()->CloseForm(), ProcessMessages();
        }
        expect("twice", "20");
        agrees = true;
        const TFormAcInfo stored{.GnlFatNo = "000000000000731", .CariKod = QString("320001")};
        TGnlFatFrm& form = *TGnlFatFrm::FormOlustur(nullptr, corrected, &stored);
        // F5 leads from page to page. The comma lets pending messages run before the page is
        // tested, on the first pass too.
        while (ProcessMessages(), form.SayfaKontrol->ActivePage() != form.KayitTS)
            form.Key(VK_F5);
        CHECK(form.Menus->Run("BelgesineBagla"));
        user.Confirm();
        ProcessMessages();
        expect("once", "10");
        while (user.Form())
            user.Form()->CloseForm(), ProcessMessages();
    }
    QString said;
    // Keeps the text of the question for the check below and answers OK. The papers are still
    // those of the last round, tied by now, so the menu has nothing left to offer.
    const TPreparedAnswers reads({.Question = [&](const QString& text, int) { return said = text, int(mrOk); }});
    const TFormAcInfo tied{.GnlFatNo = "000000000000731", .CariKod = QString("320001")};
    TGnlFatFrm& form = *TGnlFatFrm::FormOlustur(nullptr, afAFat, &tied);
    while (ProcessMessages(), form.SayfaKontrol->ActivePage() != form.KayitTS)
        form.Key(VK_F5);
    CHECK(form.Menus->Run("BelgesineBagla") && said == Msg(22824, "No document with these goods waits to be tied."));
    while (user.Form())
        user.Form()->CloseForm(), ProcessMessages();
}

// Esc leads back to the invoice; only "None of them" says so.
static void LeavesTheQuestion(TDialogUser& user)
{
    ForgetAll();
    TSampleDocument waybill(afAIrs);
    waybill.Head("W", "320001");
    waybill.Line("STK-001", 10, 100);
    CHECK(waybill.Save() || waybill.Tell());
    TGnlFatFrm::FormOlustur(nullptr, afAFat, nullptr);
    ProcessMessages();
    user.Header("761", "320001");
    user.Line("STK-001", "10", "100");
    user.Totals();
    // Cancel has to come first: it saves nothing and leaves the invoice open as typed, so the
    // second round confirms the same form. The answer is given to the window itself, as
    // ChoosePapers isn't replaced here.
    for (const auto& [answer, saved] : {std::pair(int(mrCancel), "0"), {int(mrNo), "1"}}) {
        const TPreparedAnswers leaves({.Form = [&](TForm& window) { return window.ModalResult = answer, true; }});
        user.Confirm();
        ProcessMessages();
        // coalesce keeps rows with a null update_kodu in the count; a bare comparison with null
        // would drop them.
        Expect("saved", "select count(*)::text from tblfatuirs where ftirsip='2' and coalesce(update_kodu,'')<>'Y'",
            saved);
    }
    while (user.Form())
        user.Form()->CloseForm(), ProcessMessages();
}

// Eight of ten lamps are billed, and the waybill shows the rest. Who corrects that to the nine of the paper, or deletes
// it, reads of the eight.
static void RestOfABilledWaybill(TDialogUser& user)
{
    // The invoice is tied to the first paper offered, which takes 8 of the waybill's 10 pieces and
    // leaves 2.
    const QScopedValueRollback asked(
        ChoosePapers, +[](const QString&, std::vector<TOtherPaper>& papers) { return papers[0].chosen = true; });
    ForgetAll();
    for (const auto& [kind, pieces] : {std::pair(afAIrs, "10"), {afAFat, "8"}}) {
        TGnlFatFrm::FormOlustur(nullptr, kind, nullptr);
        ProcessMessages();
        user.Header("751", "320001");
        user.Line("STK-001", pieces, "100");
        user.Totals();
        user.Confirm();
        while (user.Form())
            user.Form()->CloseForm(), ProcessMessages();
    }
    const TFormAcInfo stored{.GnlFatNo = "000000000000751", .CariKod = QString("320001")};
    // One piece beside the 8 billed makes 9 and passes without the message; nine would make 8 + 9
    // = 17, and that sum must be named.
    for (const auto& [pieces, told] : {std::pair("1", false), {"9", true}}) {
        TGnlFatFrm::FormOlustur(nullptr, afAIrs, &stored);
        ProcessMessages();
        user.Form()->SayfaKontrol->SelectPage(user.Form()->KalemTS);
        user.Form()->KalemGetir(0, false);
        user.Enter("Miktar", QString(pieces) + '\n');
        user.Totals();
        // Forgets what was said while typing, so that only words heard from the confirmation on
        // count.
        user.told.clear();
        user.Confirm();
        ProcessMessages();
        CHECK(user.Heard("toplam 17 olur") == told);
        while (user.Form())
            user.Form()->CloseForm(), ProcessMessages();
    }
    TGnlFatFrm::FormOlustur(nullptr, afAIrs, &stored)->Key(VK_F7);
    ProcessMessages();
    CHECK(user.Heard("000000000000751 numaralı faturada kalır"));
    while (user.Form())
        user.Form()->CloseForm(), ProcessMessages();
}

// An invoice names one project. Ten lamps of two waybills came for two, and two chairs for the other one alone.
static void GoodsOfTwoProjects(TDialogUser& user)
{
    const QScopedValueRollback asked(
        ChoosePapers, +[](const QString&, std::vector<TOtherPaper>& papers) {
            for (TOtherPaper& paper : papers)
                paper.chosen = true;
            return true;
        });
    ForgetAll();
    Run("insert into tblproje (proje_kodu,tur) values ('P1','M'), ('P2','M')");
    Run("update tblparam set yedek11='E'");
    // The session has to read its parameters again to work with the changed yedek11.
    user.session.ParamDoldur();
    for (const char* project : {"P1", "P2"}) {
        TSampleDocument waybill(afAIrs);
        waybill.Head(project, "320001");
        waybill.Line("STK-001", 5, 100);
        // P1 brings 5 lamps; P2 brings 5 lamps and the 2 chairs.
        if (project[1] == '2')
            waybill.Line("STK-002", 2, 50);
        waybill.fat.Ust.Proje_Kodu = project;
        // The project is set on each line as well as on the head.
        for (const TGnlKalemPtr& line : waybill.fat.FGnlKalemler.KlmList())
            line->ProjeKodu = project;
        CHECK(waybill.Save() || waybill.Tell());
    }
    TGnlFatFrm::FormOlustur(nullptr, afAFat, nullptr);
    ProcessMessages();
    user.Header("741", "320001");
    user.Enter("ProjeUst", "P1\n");
    user.Line("STK-001", "10", "100");
    user.Line("STK-002", "2", "50");
    user.Totals();
    user.Confirm();
    ProcessMessages();
    // All was typed under P1. The 10 lamps are split by waybill: 5 stay in the first line, the 5
    // of P2 become a new line at the end, and the chairs change to P2.
    Expect("lines",
        "select string_agg(concat_ws(' ', stok_kodu, trim_scale(sthar_gcmik), proje_kodu), ', ' order by sira) from "
        "tblsthar where sthar_ftirsip='2'",
        "STK-001 5 P1, STK-002 2 P2, STK-001 5 P2");
    // P1 gets 5 x 100 = 500, P2 gets 5 x 100 + 2 x 50 = 600.
    Expect("ledger",
        "select string_agg(concat_ws(' ', proje_kodu, trim_scale(tutar)), ', ' order by sira) from tblmuhagec where "
        "entegrefkey like '%741%' and heskod like '153%' and kayittipi in (1,2)",
        "P1 500, P2 600");
    while (user.Form())
        user.Form()->CloseForm(), ProcessMessages();
}

int main()
{
    // Unbuffered, so that lines already printed aren't lost if the program breaks off.
    std::setbuf(stdout, nullptr);
    const db::TestDatabase database;
    TBasisClass* session = InvoiceModule()->OpenSession({.user = "DEMO", .password = "demo"}, &database.login());
    // The inner block ends before ModulKapat, so the scope, the user and the answers are gone
    // while the session still exists.
    InvoiceModule()->InitDll(*session);
    {
        const SessionScope inForce(session);
        TDialogUser user{{*session}};
        const TPreparedAnswers answers(user.Answers());
        const struct {
            const char* what;
            TAltFat kind, order;
            const char* customer;
            const char* quantity;
            bool ties;
            // lines gives quantity, price and 1 for tied or 0 for not, line by line; open gives
            // what is left of the three orders. Of 15 pieces, 10 go to the first order, 4 to the
            // second and 1 stays untied: "10 100 1, 4 100 1, 1 100 0" and "0 0 3". The typed price
            // of 100 holds although the orders say 80.
            const char *lines, *open;
        } cases[] = {
            {"sold", afSFat, afSSip, "120001", "4", true, "4 100 1", "6 4 3"},
            {"by waybill, of both", afSIrs, afSSip, "120001", "12", true, "10 100 1, 2 100 1", "0 2 3"},
            {"more than was ordered", afSFat, afSSip, "120001", "15", true, "10 100 1, 4 100 1, 1 100 0", "0 0 3"},
            {"bought", afAFat, afASip, "320001", "10", true, "10 100 1", "0 4 3"},
            {"who types on isn't stopped", afAFat, afASip, "320001", "10", false, "10 100 0", "10 4 3"},
        };
        // The number is raised before use and runs on through both loops, from 701 to 710, so no
        // round repeats one.
        for (int number = 700; const auto& [what, kind, order, customer, quantity, ties, lines, open] : cases)
            for (const bool later : {false, true}) {
                ForgetAll();
                Order(order, "S00000000000001", customer, 10, 3);
                Order(order, "S00000000000002", customer, 4, 5);
                // Due in 1 day, before the other two, so it would be drawn from first if it
                // counted. Its 3 pieces must stay open in each case.
                Order(order, "S00000000000003", customer, 3, 1);
                Run("update tblsipamas set tipi='3' where fatirs_no='S00000000000003'");  // nobody has approved it
                TGnlFatFrm* form = TGnlFatFrm::FormOlustur(nullptr, kind, nullptr);
                ProcessMessages();
                user.Header(qPrintable(QString::number(++number)), customer);
                user.Line("STK-001", quantity, "100");
                user.Totals();
                if (later) {  // he has forgotten it, and opens the document again
                    user.Confirm();
                    while (user.Form())
                        user.Form()->CloseForm(), ProcessMessages();
                    const TFormAcInfo stored{
                        .GnlFatNo = QString::number(number).rightJustified(15, '0'), .CariKod = QString(customer)};
                    form = TGnlFatFrm::FormOlustur(nullptr, kind, &stored);
                    while (ProcessMessages(), form->SayfaKontrol->ActivePage() != form->KayitTS)
                        form->Key(VK_F5);
                }
                TButton& button = *form->Toplamlar->SipariseBagla;
                // The caption names the open orders by due date, 3 days before 5, and leaves out
                // the third.
                CHECK(button.Visible() && button.Caption().contains("S00000000000001, S00000000000002"));
                TDialogUser::Look(*form);
                // Without the press the document is still saved, with its line untied and the
                // orders untouched.
                if (ties)
                    Press(*form, button);
                user.Confirm();
                ProcessMessages();
                Expect(what,
                    "select string_agg(concat_ws(' ', trim_scale(sthar_gcmik), trim_scale(sthar_bf), (sthar_sipnum is "
                    "not "
                    "null)::int), ', ' order by sira) from tblsthar",
                    lines);
                // An order not yet drawn from may hold null in firma_dovtut, which counts as 0 so
                // that its full quantity shows as open.
                Expect(what,
                    "select string_agg(trim_scale(sthar_gcmik - coalesce(firma_dovtut, 0))::text, ' ' order by fisno) "
                    "from tblsipatra",
                    open);
                while (user.Form())
                    user.Form()->CloseForm(), ProcessMessages();
            }
        RateOfTheDay(user);
        SaidNoneByMistake(user);
        LeavesTheQuestion(user);
        RestOfABilledWaybill(user);
        // Stands last because it switches yedek11 on and leaves it so; a test placed after it
        // would run with that setting.
        GoodsOfTwoProjects(user);
    }
    InvoiceModule()->ModulKapat(session);
    // The exit code is the number of failures, so zero means that all checks held.
    return failures;
}
