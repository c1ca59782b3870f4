// Received documents are answered from their lists; answers are taken back, sent again, and reported.
#include "module/dispatch/screens/tests/menu_user.h"
#include "module/edoc/dialogs/viewer/viewer_form.h"
#include "module/edoc/engine/exchange/response_manager.h"
#include "module/edoc/engine/exchange/tests/trading.h"
#include "module/edoc/screens/answers/answer_list.h"
#include "module/edoc/screens/answers/answer_report_forms.h"
#include "module/edoc/screens/answers/answer_view_form.h"
#include "module/edoc/screens/answers/receipt_forms.h"
#include "module/reports/screens/tests/report_run.h"
#include "module/ui/framework/modal.h"
#include "module/ui/notify/notification.h"
#include "platform/system/files.h"
#include "platform/system/suite_libraries.h"

// Two companies trade documents, and the received ones are answered through the partner's real
// forms. Each scenario first has Delivered store, send and transfer its documents, then runs the
// forms inside InPartner, and checks the outcome both in the tables and by a Transfer back to the
// sender. AnswerTo gives the state of one document as a short text that most checks compare. The
// scenarios share one pair of companies and their data, so their order in main matters: later ones
// count on numbers and answers left by earlier ones. A failed check is added to failures, which
// becomes the exit code.
static std::vector<UblNode> Delivered(const TTwoCompanies& companies, const std::vector<UblNode>& documents)
{
    for (const UblNode& document : documents)
        StoreDraft(document);
    CHECK_SAME(SendDrafts(documents), "");
    CHECK_SAME(companies.InPartner(Transfer), "0 1");
    return documents;
}

// Goes through the rows and stops at the first whose UUID column matches, so exactly one row ends
// up selected.
static void SelectOnly(TKorvanGrid2& grid, const UblNode& document)
{
    // Rows selected by an earlier step would otherwise be answered or deleted along with this one.
    grid.ClearSelection();
    const TGridCol& uuid = *grid.GetColumnByPropName("UUID");
    for (int record = 0; record < grid.RowCount(); record++)
        if (grid.View().Value(record, uuid).toString() == document.text("UUID"))
            return grid.Select(record, true);
    // A missing row counts as a failure but does not stop the run; the steps after it then work
    // with nothing selected.
    std::printf("%s is not in the list\n", qPrintable(document.text("ID"))), failures++;
}

// Messages the click leaves in the queue are handled before returning, so the next check sees
// their effect.
static void Press(TAnswerListForm& form, TControl& button)
{
    form.Click(button);
    ProcessMessages();
}

// Three values: the response code of the document, the letter of its answer (K accepted, R
// refused, P partial) and whether an envelope carries that answer. The left join keeps documents
// without an answer, so "0 - f" is unanswered, "1 K f" a drafted acceptance and "1 K t" one that
// was sent.
static QString AnswerTo(const UblNode& document)
{
    return Cells("select e.responsecode, y.yedek1, y.yedek3 is not null from tblefatura e left join tblefatyanit y on "
                 "y.refzarfid = e.uuid where e.ftirsip in ('2', '4') and e.uuid = '"
        + document.text("UUID") + "'");
}

// Dates the whole envelope, and so every document in it, to 09:00 that many days ago. The cast
// matters: without it PostgreSQL may take the parameter for a date, and the subtraction would give
// a number of days.
static void MoveEnvelopeBack(const UblNode& document, int days)
{
    edoc::Run("update tblefatzarf set tarih = current_date - $2::int + time '09:00' where zarfid = $1",
        {EnvelopeIdOf(document), days});
}

// Of five invoices one is refused, two are accepted, one becomes late while the list is open, one was late before.
static void InvoicesAreAnswered(const TTwoCompanies& companies, TMenuUser& user)
{
    // Five invoices travel in one envelope and the sixth in another, so the age of the sixth can
    // be changed alone.
    const auto invoices = Delivered(companies,
        {HandMadeInvoice(1), HandMadeInvoice(2), HandMadeInvoice(3), HandMadeInvoice(4),
            HandMadeInvoice(5, "TEMELFATURA")});
    const auto old = Delivered(companies, {HandMadeInvoice(6)});
    companies.InPartner([&] {
        MoveEnvelopeBack(old[0], 8);
        auto& form = user.Open<TResponseFaturaListesiForm>(87);
        // Six arrived, but the sixth is eight days old and the fifth is a TEMELFATURA; neither is
        // offered for an answer.
        CHECK(form.cxFat->RowCount() == 4);
        Press(form, *form.tbEFaturaOlustur);
        user.Heard("Hiçbir belge");

        // The refusal goes to the selected row only. Selecting all four afterwards keeps it, so
        // drafting gives one R and three K.
        SelectOnly(*form.cxFat, invoices[1]);
        Press(form, *form.tbHepsiRet);
        Press(form, *form.tbSelectAll1);
        edoc::Run("update tblefatzarf set tarih = current_date - 8 where zarfid = $1", {EnvelopeIdOf(invoices[0])});
        Press(form, *form.tbEFaturaOlustur);  // they share an envelope, which is now late
        user.Heard("için yanıt süresi doldu");
        // The lateness is found when drafting, not only when the list is loaded, and nothing is
        // written for a late invoice.
        CHECK_SAME(AnswerTo(invoices[0]), "0 - f");

        // Seven days is still in time, while eight was refused above.
        MoveEnvelopeBack(invoices[0], 7);
        Press(form, *form.tbEFaturaOlustur);
        CHECK(form.InvoiceLog->Lines.Count() == 6 && form.cxFat->RowCount() == 0);
        CHECK(AnswerTo(invoices[0]) == "1 K f" && AnswerTo(invoices[1]) == "1 R f");

        form.pc->SelectPage(form.tsTaslaklar);
        CHECK(form.cxTaslak->RowCount() == 4);
        SelectOnly(*form.cxTaslak, invoices[3]);
        Press(form, *form.tbTaslakSil);
        // Deleting a draft sets the response code back to 0, returns the invoice to the first list
        // and switches the form to that page.
        CHECK(AnswerTo(invoices[3]) == "0 - f" && form.pc->ActivePage() == form.tsFaturalar);
        CHECK(form.cxFat->RowCount() == 1);

        // The deletion has left this page, so it is selected again before its rows are used.
        form.pc->SelectPage(form.tsTaslaklar);
        SelectOnly(*form.cxTaslak, invoices[2]);
        // The list still shows the draft although it is already sent. Deleting must notice that
        // from the stored state and leave the answer alone.
        CHECK_SAME(SendAnswer(invoices[2].text("UUID")), "");  // by somebody else
        Press(form, *form.tbTaslakSil);
        user.Heard("bu arada gönderilmiş");
        CHECK_SAME(AnswerTo(invoices[2]), "1 K t");

        // Two of the four drafts are left: one was deleted and one sent from outside the form.
        form.pc->SelectPage(form.tsTaslaklar);
        Press(form, *form.tbSelectAll2);
        Press(form, *form.tbZarfOlustur);
        CHECK(form.cxTaslak->RowCount() == 0 && AnswerTo(invoices[0]) == "1 K t" && AnswerTo(invoices[1]) == "1 R t");
        form.Close();
        ProcessMessages();
    });
    // Three answers come back to the sender, one for each draft that was not deleted.
    CHECK_SAME(Transfer(), "0 3");
    const QString state = "efatdurum(e.zarfid, e.uuid, e.ftirsip)";
    // On the sender's side the state is 0 for the accepted invoice and 1 for the refused one.
    CHECK(OfDocument(state, invoices[0]) == "0" && OfDocument(state, invoices[1]) == "1");
}

// The viewer decides about the row.
static void AnInvoiceIsLookedAt(const TTwoCompanies& companies, TMenuUser& user)
{
    const auto invoices = Delivered(companies, {HandMadeInvoice(10)});
    companies.InPartner([&] {
        auto& form = user.Open<TResponseFaturaListesiForm>(87);
        // Reads the cell anew at each call, so it shows what the viewer has just written to the
        // row.
        const auto answer = [&] {
            return form.cxFat->View().Value(form.cxFat->SelectedIndex(), *form.cxFat->GetColumnByPropName("DURUM"));
        };
        SelectOnly(*form.cxFat, invoices[0]);
        // Refusal comes first because a row starts as accepted; this way both steps have to change
        // something.
        for (const auto& [choice, text] : {std::pair{0, "Red"}, {1, "Kabul"}}) {
            // Set before the double click, since the viewer is handled while that call is still
            // running. The handler keeps its own copy of choice.
            user.inDialog = [choice = choice](TForm& shown) {
                auto& viewer = dynamic_cast<TEFaturaGoruntulemeForm&>(shown);
                viewer.cmbRedKabul->SetItemIndex(choice);
                viewer.Close();
            };
            form.cxFat->DblClick();
            CHECK(answer() == text);
        }
        form.Close();
        ProcessMessages();
    });
}

// Who asked for it hears of an answer once it is sent, not before.
static void UsersHearOfWhatWasSent(const TTwoCompanies& companies)
{
    // Static, so that the exported function can reach it without a capture.
    static QStringList heard;
    RegisterExport<TBildirimAl>(
        "Bildirim", "BildirimAl", [](TBasisClass&, const TNotificationMessage& message) { heard << message.Msg; });
    const auto invoices = Delivered(companies, {HandMadeInvoice(11), HandMadeInvoice(12)});
    companies.InPartner([&] {
        // The subscription is for refused invoices, which is why both answers below are refusals.
        edoc::Run("insert into tblkulemail (sube_kodu, islemtipi, notif_sso_userid) values (0, $1, '1')",
            {CodeOf(icitGelenEFatRet)});
        ForgetParamQueries();
        for (const UblNode& invoice : invoices) {
            const bool reachable = &invoice == &invoices[1];
            // Nothing can exist beneath /dev/null, so the first answer cannot be delivered. The
            // second gets the real folder back.
            WriteSetting("EFATURA", "TASIMAKLASORU", reachable ? companies.authority.path() : "/dev/null/nowhere");
            const TReceivedInvoice received{EnvelopeIdOf(invoice), invoice.text("UUID"), {.GibNo = invoice.text("ID")}};
            TApplicationResponseManager().PrepareAppResponse(received.envelopeId, received.uuid, fgRed, {});
            QStringList log;
            // The result tells whether delivery worked; two lines are logged either way.
            CHECK(SendInvoiceAnswer(received, true, [&](const QString& line) { log << line; }) == reachable);
            CHECK(log.size() == 2);
        }
    });
    // Both invoices were refused, but only the one whose answer got out is announced.
    CHECK_SAME(heard.join('|'), invoices[1].text("ID") + ": Red");
    // The undelivered answer goes out with the partner's next Transfer, so in the end the sender
    // receives both.
    companies.InPartner([] { CHECK_SAME(Transfer(), "1 0"); });
    CHECK_SAME(Transfer(), "0 2");
}

// The key of the envelope that carries the answer, compared below with inckeyno of tblefatzarf.
static int CarrierOf(const UblNode& document)
{
    return edoc::Read("select yedek3 from tblefatyanit where refzarfid = $1", {document.text("UUID")})
        .Integer("yedek3");
}

// Refused by the authority, an answer is sent again or deleted, as the reason allows.
static void ARefusedAnswerIsTakenBack(const TTwoCompanies& companies, TMenuUser& user)
{
    // All three invoices share an envelope, so one id and one record of the authority serve every
    // case.
    const auto invoices = Delivered(companies, {HandMadeInvoice(20), HandMadeInvoice(21), HandMadeInvoice(22)});
    const QString id = EnvelopeIdOf(invoices[0]), record = companies.authority.filePath("envelopes/" + id + ".json");
    const QByteArray arrived = ReadWholeFile(record);
    // The date so many days ago, as the ISO text to look for in the record.
    const auto day = [](int back) { return QDate::currentDate().addDays(-back).toString(Qt::ISODate).toLatin1(); };
    const auto mailbox = [&](const QString& alias) {
        edoc::Run("update tblefatzarf set gonderenetiket = $2 where zarfid = $1", {id, alias});
    };
    companies.InPartner([&] {
        // Each case has the code the authority gives, the two buttons that may show, and the state
        // once the allowed one is pressed: 1195 returns to a draft, 1181 to unanswered, and 1200
        // stays sent.
        const struct {
            int code;
            bool mayDelete, mayResend;
            const char* after;
        } cases[] = {{1195, false, true, "1 K f"}, {1181, true, false, "0 - f"}, {1200, false, false, "1 K t"}};
        for (int number = 0; const auto& [code, mayDelete, mayResend, after] : cases) {
            const UblNode& invoice = invoices[size_t(number++)];
            const QString uuid = invoice.text("UUID");
            TApplicationResponseManager().PrepareAppResponse(id, uuid, fgKabul, {});
            // For 1195 the arrival is moved nine days back. The replacement works on a copy, as
            // the other cases need the original content.
            WriteWholeFile(record, code == 1195 ? QByteArray(arrived).replace(day(0), day(9)) : arrived);
            mailbox(code == 1181 ? "urn:mail:nobody@demo.example" : DemoSender.Alias);
            CHECK(SendAnswer(uuid).isEmpty() == (code == 1200));
            // Read before any button is pressed, because deleting or sending again cuts the answer
            // from its envelope.
            const int carrier = CarrierOf(invoice);

            const auto view = NewDialog<TYanitGoruntulemeForm>(nullptr, invoice.text("ID"), uuid, "2");
            CHECK(view->btnYanitSil->Visible() == mayDelete && view->btnYanitTekrarGonder->Visible() == mayResend);
            // With neither button allowed, their whole panel is hidden.
            CHECK(view->pnlActions->Visible() == (mayDelete || mayResend));
            CHECK(view->VergiNo->Text() == DemoTax && view->YanitZarfDurumu->Text().startsWith(QString::number(code)));
            if (mayDelete)
                view->Click(*view->btnYanitSil);
            if (mayResend)
                view->Click(*view->btnYanitTekrarGonder);
            CHECK(view->FUpdated == (mayDelete || mayResend));
            CHECK_SAME(AnswerTo(invoice), after);
            // Both actions also remove the refused envelope; only the successful one is still
            // there.
            CHECK_SAME(Cells(QString("select count(*) from tblefatzarf where inckeyno = %1").arg(carrier)),
                code == 1200 ? "1" : "0");
        }
        user.told.clear();
        // The first invoice went back to a draft in its case. The record and the mailbox have been
        // restored since, so sending now succeeds.
        CHECK_SAME(SendAnswer(invoices[0].text("UUID")), "");
    });
    // The first and third answers arrive; the second was deleted.
    CHECK_SAME(Transfer(), "0 2");
}

static void TypeQuantities(TfrmIrsRedKabulParcali& form)
{
    // Types into a column of the first line and returns the received quantity, which the form
    // works out from the others.
    const auto receivedAfter = [&](int column, const char* keys) {
        form.FocusControl(form.ncgKalem);
        form.ncgKalem->MoveTo(column, 1);
        form.Type(keys);
        ProcessMessages();
        return form.ncgKalem->Cells(form.cReceived, 1);
    };
    // 10 less 4 rejected is 6, and less 1 short is 5. Once 7 is typed as received, clearing the
    // rejection no longer recalculates it to 9.
    CHECK_SAME(receivedAfter(form.cRejected, "4\n"), "6");  // of 10
    CHECK_SAME(receivedAfter(form.cShort, "1\n"), "5");
    CHECK_SAME(receivedAfter(form.cReceived, "7\n"), "7");
    CHECK_SAME(receivedAfter(form.cRejected, "0\n"), "7");  // what was typed stays
    form.ncgKalem->SetCells(form.cShort, 1, "üç");
    form.edtTeslimAlan->SetText("Ayşe Kaya");
    CHECK_RAISES(EKorvanWarning, form.Click(*form.btnTamam));  // that is no number
    // 7 received, 0 rejected and 3 short add up to the 10 sent.
    form.ncgKalem->SetCells(form.cShort, 1, "3");
    const QString number = form.edtYanitNo->Text();
    form.edtYanitNo->SetText("DMI" + number.mid(3));
    form.Click(*form.btnTamam);
    CHECK(form.ModalResult != mrOk);  // that series is not for answers
    form.edtYanitNo->SetText(number);
    form.Click(*form.btnTamam);
}

static void WaybillsAreAnswered(const TTwoCompanies& companies, TMenuUser& user)
{
    const auto waybills = Delivered(companies, {HandMadeWaybill(1), HandMadeWaybill(2), HandMadeWaybill(3)});
    companies.InPartner([&] {
        auto& form = user.Open<TResponseIrsaliyeListesiForm>(131);
        CHECK(form.cxFat->RowCount() == 3);
        SelectOnly(*form.cxFat, waybills[2]);
        // The menu has to be opened, because its item is shown or hidden at that moment.
        form.IrsBazPopUpMenu->Open(form.cxFat);
        CHECK(form.UygulamaYant1->Visible);
        user.inDialog = [&](TForm& shown) {
            CHECK_SAME(FormFaults(shown).join('\n'), "");
            CHECK(dynamic_cast<TfrmIrsRedKabulParcali&>(shown).edtSaat->Time() == waybills[2].time("IssueTime"));
            TypeQuantities(dynamic_cast<TfrmIrsRedKabulParcali&>(shown));
        };
        form.UygulamaYant1->Click();
        user.told.clear();
        CHECK_SAME(AnswerTo(waybills[2]), "1 P f");

        // Two waybills remain: this one is refused, and the other is accepted with the selection
        // of all.
        SelectOnly(*form.cxFat, waybills[1]);
        Press(form, *form.tbHepsiRet);
        Press(form, *form.tbSelectAll1);
        Press(form, *form.tbEFaturaOlustur);
        form.pc->SelectPage(form.tsTaslaklar);
        Press(form, *form.tbSelectAll2);
        Press(form, *form.tbZarfOlustur);
        CHECK(form.cxTaslak->RowCount() == 0);
        CHECK(AnswerTo(waybills[0]) == "1 K t" && AnswerTo(waybills[1]) == "1 R t" && AnswerTo(waybills[2]) == "1 P t");
        // Each of the three answers has a number of its own.
        CHECK_SAME(Cells("select count(distinct yedek9) from tblefatyanit where yedek10 = 'E'"), "3");
        form.Close();
        ProcessMessages();
    });
    CHECK_SAME(Transfer(), "0 3");
    // The first line holds the typed 7 received and 3 short; the second was not touched and counts
    // as fully received, 4 of 4.
    CHECK_SAME(
        Cells("select teslim_miktar::float, eksik_miktar::float, k.durum from tbleirsyanitkalem k join tblefatyanit "
              "on yanitid = refyanitid where yedek1 = 'P' order by kalem_sirano"),
        "7 3 3|4 0 0");
}

static void WhatIsAskedOfAWaybill(const TTwoCompanies& companies, TMenuUser& user)
{
    user.inDialog = [](TForm& shown) {
        auto& policy = dynamic_cast<TfrmEirsmikPol&>(shown);
        CHECK_SAME(FormFaults(policy).join('\n'), "");
        policy.cmbMiktarPol->SetItemIndex(2);
        policy.Click(*policy.btnTamam);
    };
    const auto policy = NewDialog<TfrmEirsmikPol>(nullptr);
    CHECK(policy->ShowModal() == mrOk && policy->SelectedMiktar == 2);

    companies.InPartner([&] {
        // A number is three letters, four digits of the year and nine digits of sequence, so the
        // year starts at position 3.
        const QString used = Cells("select min(yedek9) from tblefatyanit where yedek10 = 'E'"), year = used.mid(3, 4);
        TEIrsaliyeYanitObj answer({}, fgRed, {});
        answer.FIrsaliyeNo = "DMI" + year + "000000009";
        user.inDialog = [&](TForm& shown) {
            auto& form = dynamic_cast<TfrmIrsRedKabulAcik&>(shown);
            CHECK_SAME(FormFaults(form).join('\n'), "");
            const QString proposed = form.edtYanitNo->Text();
            // WaybillsAreAnswered used three numbers, so the fourth is proposed.
            CHECK_SAME(proposed, "ORY" + year + "000000004");
            // Blank, already used, and from a series not meant for answers: each is refused with
            // its own message and the form stays open.
            for (const auto& [number, refusal] : {std::pair{QString(" "), "Boş Olamaz"}, {used, "Daha Önceden"},
                     {"ORI" + proposed.mid(3), "kullanılamaz"}}) {
                form.edtYanitNo->SetText(number);
                form.Click(*form.btnTamam);
                CHECK(form.ModalResult != mrOk);
                user.Heard(refusal);
            }
            form.edtYanitNo->SetText(proposed);
            form.Click(*form.btnTamam);
        };
        CHECK(
            AskReceiptAnswer(nullptr, answer) && answer.FYanitNo.endsWith('4') && answer.FUstAciklama.contains("Red"));
        // Without a series there is no number to propose, so the question fails at once. This step
        // is last because no waybill could be answered after it.
        edoc::Run("update tbleirsseri set c_yedek1 = null");
        CHECK(!AskReceiptAnswer(nullptr, answer));
        user.Heard("seri tanımlanmamış");
    });
}

static void AnswersAreReported()
{
    auto& invoices = OpenReport<TYanitBazliFatura_Form>(106);
    // Leaving the first field pads the number to 16 digits and copies it to the second.
    invoices.ResmiBelgeNo__1->SetText("12");
    invoices.ResmiBelgeNo__1->DoExit();
    CHECK(invoices.ResmiBelgeNo__2->Text() == "0000000000000012");
    invoices.ResmiBelgeNo__1->SetText({});
    const QString year = QString::number(QDate::currentDate().year());
    // The upper bound leaves out invoices 11 and 12, which were also refused; otherwise they would
    // be listed too.
    invoices.ResmiBelgeNo__2->SetText("DMF" + year + "000000009");
    invoices.cbDurumu->SetItemIndex(2);
    CHECK_ROWS(ReportRows(RunReport(invoices), {1, 4, 9}), "Satış Faturası|DMF" + year + "000000002|Red");

    auto& waybills = OpenReport<TYanitBazliIrsaliye_Form>(132);
    waybills.cbDurumu->SetItemIndex(4);
    // With quantities on, the lines follow their waybill: 7 and 4 received, none rejected, as
    // entered in TypeQuantities.
    waybills.chkMiktarGoster->SetChecked(true);
    CHECK_ROWS(ReportRows(RunReport(waybills), {4, 7, 9}), "DMI" + year + "000000003|Firma 987|Kısmi Kabul",
        "Stok Adı|Teslim Miktar|Ret Miktarı", "Masa lambası|7|0", "Ofis koltuğu|4|0");
    // Each code brings its own advice; 1300 needs none and shows just the code and its text.
    for (const auto& [code, advice] : {std::pair{1149, "tekrar gönder"}, {1150, "zarf sil"}, {1163, "daha önceden"},
             {1220, "devam ettiği"}, {1215, "tekrar gönder"}, {1300, "1300 - Tamam"}})
        CHECK(YanitZarfDurumText(code, "Tamam").contains(advice));
}

int main()
{
    const TTwoCompanies companies;
    TMenuUser user;
    InvoicesAreAnswered(companies, user);
    AnInvoiceIsLookedAt(companies, user);
    UsersHearOfWhatWasSent(companies);
    ARefusedAnswerIsTakenBack(companies, user);
    WaybillsAreAnswered(companies, user);
    WhatIsAskedOfAWaybill(companies, user);
    AnswersAreReported();
    // Each company has its own session and main form, so both are freed while the companies still
    // exist.
    TFaturaMainForm::Of(NeededSession()).Free();
    companies.InPartner([] { TFaturaMainForm::Of(NeededSession()).Free(); });
    return failures;
}
