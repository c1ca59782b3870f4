// The boxes of envelopes, from the menu, in both companies.
#include "module/dispatch/screens/tests/menu_user.h"
#include "module/edoc/engine/answers/answering.h"
#include "module/edoc/engine/boxes/envelope_box.h"
#include "module/edoc/engine/exchange/response_manager.h"
#include "module/edoc/engine/exchange/tests/trading.h"
#include "module/edoc/screens/envelopes/branch_form.h"
#include "module/edoc/screens/envelopes/envelope_box_form.h"
#include "module/edoc/screens/envelopes/integrator_form.h"
#include "module/edoc/screens/envelopes/log_form.h"
#include "module/edoc/screens/envelopes/system_response_forms.h"
#include "module/ui/schedule/predefined_jobs.h"
#include "platform/ui/dialogs.h"
#include <QCoreApplication>

// "state: documents / answers" of the chosen envelope; with several the count stands before them.
static QString Shown(TEnvelopeBoxForm& box)
{
    QStringList documents, answers;
    for (const auto& document : box.Documents)
        documents << document->Senaryo + ' ' + document->Yanit;
    for (const auto& response : box.Responses)
        answers << response->Durum;
    // An empty box gives "0 none:  / ", with two blanks because no document is named. The state is
    // read only if there is a row to read it from.
    const int rows = box.cxZarf->RowCount();
    const QString state =
        rows ? box.cxZarf->View().Text(box.cxZarf->FocusedRecord(), *box.cxZarf->View().FindCol("DURUM")) : "none";
    // The last three are put in by one call, so a % inside a text is not taken for another place
    // to fill.
    return QString("%1 %2: %3 / %4").arg(rows).arg(state, documents.join('|'), answers.join('|'));
}

static QString Queried(TEnvelopeBoxForm& box)
{
    // Alt+S starts the query in the background. Meanwhile the upper panel is locked and the
    // progress bar visible; after WaitFor the panel must be free again. The messages are processed
    // before the box is read.
    box.Key('S', ssAlt);
    CHECK(!box.pnlUst->Enabled() && box.pbMain->Visible());
    box.bgWorker->WaitFor();
    CHECK(box.pnlUst->Enabled() && !box.pnlIslem->Visible());
    ProcessMessages();
    return Shown(box);
}

// What was sent is listed, arrives, is answered by the receiving system, and ends well.
static void FromOneBoxToTheOther(const TTwoCompanies& companies, TMenuUser& user)
{
    // Each case has the program of the outbox and that of the partner's inbox: invoices go from
    // 965 to 112, waybills from 127 to 129.
    const struct {
        UblNode document;
        int sent, received;
        const char *scenario, *unanswered;
    } cases[] = {{HandMadeInvoice(1), 965, 112, "Ticari Fatura", "Yanıt Yok"},
        {HandMadeWaybill(2), 127, 129, "Temel İrsaliye", "Yanıt Yok"}};
    for (const auto& c : cases) {
        const QString contents = QString("%1 %2 / ").arg(c.scenario, c.unanswered);
        StoreDraft(c.document);
        CHECK_SAME(SendDrafts({c.document}), "");
        auto& outbox = user.Open<TEnvelopeBoxForm>(c.sent);
        // Sent, but not yet answered: state 1200 and nothing after the slash.
        CHECK_SAME(Shown(outbox), "1 1200: " + contents);
        companies.InPartner([&] {
            auto& inbox = user.Open<TEnvelopeBoxForm>(c.received);
            // The inbox lists what is stored, so it is empty until its own query has fetched the
            // envelope.
            CHECK_SAME(Shown(inbox), "0 none:  / ");
            // Only the part before the slash is compared, as the text of the answer is not fixed
            // here; the next check counts the answers instead.
            CHECK_SAME(Queried(inbox).section(" / ", 0, 0), "1 1300: " + contents.section(" / ", 0, 0));
            CHECK(inbox.Responses.size() == 1);
            inbox.Close();
        });
        // This query brings back the partner's system response, which moves the envelope from 1200
        // to 1300.
        CHECK_SAME(Queried(outbox), "1 1300: " + contents + "ZARF BASARIYLA ISLENDI");
        outbox.Close();
    }
    CHECK_SAME(user.told.join('|'), "");
    auto& outbox = user.Open<TEnvelopeBoxForm>(965);
    const TBoxDocument& invoice = *outbox.Documents.at(0);
    CHECK(invoice.Brut == 1000 && invoice.Kdv == 200 && invoice.Toplam == 1200);
    // The invoice stands at 1300, so a filter for 1230 must leave the box empty.
    outbox.edtDurum->SetText("1230");
    outbox.btnSorgula->Click();
    outbox.bgWorker->WaitFor();
    CHECK_SAME(Shown(outbox), "0 none:  / ");
    outbox.Close();
}

// Runs what opening the menu would run, which decides the visible commands, without showing the
// menu.
static void Ask(TPopupMenu* menu) { menu->OnPopup(menu); }

static void RefusedOnes(TMenuUser& user)
{
    const UblNode invoices[] = {HandMadeInvoice(11), HandMadeInvoice(12), HandMadeInvoice(13)};
    for (const UblNode& invoice : invoices) {
        StoreDraft(invoice);
        SendDrafts({invoice});
    }
    // Writes the states past the program, so a box that is already open goes on listing the old
    // ones.
    const auto setStates = [&](int first, int second, int third) {
        for (const auto& [invoice, state] :
            {std::pair{invoices[0], first}, {invoices[1], second}, {invoices[2], third}})
            edoc::Run("update tblefatzarf set durum = $2 where zarfid = $1", {EnvelopeIdOf(invoice), state});
    };
    // Counts numbers that end in 0000001 and one more character, which takes in 11 to 13 but not
    // the number 1 used before.
    const auto left = [] { return Cells("select count(*) from tblefatura where gib_fatirs_no like '%0000001_'"); };
    setStates(1230, 1300, 1300);
    auto& box = user.Open<TEnvelopeBoxForm>(965);

    // A refused one is deleted after one question, a finished one after two.
    const auto choose = [&](const UblNode& invoice, bool on = true) {
        // The row is found by its envelope id, so the order of the list does not matter. It is
        // focused as well as selected, since commands may use either.
        const QString id = EnvelopeIdOf(invoice);
        for (int record = 0; record < box.cxZarf->RowCount(); record++)
            if (box.cxZarf->View().Text(record, *box.cxZarf->View().FindCol("ZARFID")) == id) {
                box.cxZarf->FocusGridRow(record);
                box.cxZarf->Select(record, on);
            }
    };
    const auto remove = [&] {
        // Earlier messages are dropped first, so the result holds just what this deletion asked
        // and told.
        user.told.clear();
        box.ZarfSil1->Click();
        box.bgWorker->WaitFor();
        ProcessMessages();
        return user.told.join('|');
    };
    box.cxZarf->ClearSelection();
    choose(invoices[0]);
    Ask(box.ZarfPopup);
    // For a state of 1230 the menu offers deleting and moving to another branch, but not sending
    // again.
    CHECK(box.ZarfSil1->Visible && !box.ZarfTekrar1->Visible && box.SubeDegistir1->Visible);
    CHECK(remove().endsWith("Emin misiniz?|Seçilen 1 zarftan 1 tanesi silindi.") && left() == "2");
    CHECK(!box.btnReSend->Visible());

    // Somebody else's query has changed one of the two meanwhile: it stays.
    box.cxZarf->ClearSelection();
    choose(invoices[1]);
    choose(invoices[2]);
    // The box still lists both with 1300, as its question shows, while the table now has 1230 for
    // the third. Only the second is deleted, and one of the three invoices is left.
    setStates(0, 1300, 1230);
    const QString told = remove();
    CHECK(told.contains("durumları: 1300,1300") && told.endsWith("1 tanesi silindi, 1 tanesi silinemedi."));
    CHECK_SAME(left(), "1");

    // The transport knows it already, so it is sent again without harm.
    setStates(0, 0, 1140);
    // The first two are gone, so only the third got 1140. After the query the button for sending
    // again appears, and once it has been used it disappears.
    box.SadeceSorgula1->Click();
    box.bgWorker->WaitFor();
    ProcessMessages();
    CHECK(box.btnReSend->Visible());
    user.told.clear();
    box.btnReSend->Click();
    box.bgWorker->WaitFor();
    user.Heard("1 zarf tekrar gönderildi.");
    CHECK(!box.btnReSend->Visible());
    choose(invoices[2]);
    // Marking it as not sent writes 1210.
    box.Gonderilemedi1->Click();
    CHECK_SAME(OfDocument("z.durum", invoices[2]), "1210");
    box.Close();
}

// The clerk: rights by program, and what the settings add.
static void WhoMayDelete(const TTwoCompanies& companies)
{
    // An envelope made only for the rules, with a key to find it by; it is removed at the end.
    edoc::Run("insert into tblefatzarf (inckeyno, sube_kodu, zarfid, tip, durum) values (901, 0, 'kural', 1, 0)");
    // The clerk has the right of program 95 but not that of 144. The cases below show the first at
    // work for invoices and the second for waybills.
    edoc::Run("insert into tblkullanprogp (kullanici_no, sube_kodu, modul_no, program_no, sorgu) "
              "values (2, 0, 1, 95, 'E'), (2, 0, 1, 144, 'H')");
    const auto clerk = LogIn({.user = "MEMUR", .password = "memur", .company = "DEMO"}, companies.database.login());
    // Puts the clerk's session in force until the function ends.
    const SessionScope inForce(clerk.get());
    // The order counts: a setting once written stays for the cases after it, so those without one
    // come first. State 1 shows the difference, refused before EFATZARFSIL and allowed with it,
    // while 1200 stays refused either way. Waybills are refused throughout.
    const struct {
        int state;
        const char* setting;
        bool invoices, waybills;
    } cases[] = {{1230, nullptr, true, false}, {1300, nullptr, false, false}, {1, nullptr, false, false},
        {1, "EFATZARFSIL", true, false}, {0, "EFATZARFSIL", true, false}, {1200, "EFATZARFSIL", false, false}};
    for (const auto& c : cases) {
        edoc::Run("update tblefatzarf set durum = $1 where inckeyno = 901", {c.state});
        if (c.setting)
            WriteSetting("EFATURA", c.setting, "E");
        CHECK((TEnvelopeBoxRules{boxSent, false}.MayDelete("kural")) == c.invoices);
        CHECK((TEnvelopeBoxRules{boxSent, true}.MayDelete("kural")) == c.waybills);
    }
    // An id that is not stored may not be deleted either.
    CHECK(!(TEnvelopeBoxRules{boxSent, false}.MayDelete("yok")));

    // What has arrived doesn't become deletable by marking it as failed.
    edoc::Run("insert into tblkullanprogp (kullanici_no, sube_kodu, modul_no, program_no, sorgu, duzeltme) "
              "values (2, 0, 1, 965, 'E', 'E'), (2, 0, 1, 127, 'E', 'H')");
    // Gives those of four states that the clerk may set from the given one, as "1210 1220 1300".
    const auto settable = [](int state, bool waybills = false) {
        edoc::Run("update tblefatzarf set durum = $1 where inckeyno = 901", {state});
        QStringList states;
        for (const int to : {1210, 1220, 1230, 1300})
            if (TEnvelopeBoxRules{boxSent, waybills}.MaySetStatus("kural", to))
                states << QString::number(to);
        return states.join(' ');
    };
    // 1230 is missing, since that state would make the envelope deletable, as the first case above
    // shows. From 1163 it may be set.
    CHECK_SAME(settable(1300), "1210 1220 1300");
    CHECK_SAME(settable(1163), "1210 1220 1230 1300");
    // The clerk may look at program 127 but not change anything there, so no state is offered for
    // waybills.
    CHECK_SAME(settable(1163, true), "");
    CHECK(RefusalOf([] { TEnvelopeBoxRules{boxSent, false}.Rebuild(901); }) != "none");
    edoc::Run("delete from tblefatzarf where inckeyno = 901");
}

static void ToAnotherBranch(const TTwoCompanies& companies, TMenuUser& user)
{
    edoc::Run("insert into tblsubeler (sube_kodu, isletme_kodu, unvan, aktif) values (5, 1, 'İzmir', 'E') "
              "on conflict do nothing");
    const UblNode invoice = HandMadeInvoice(21, "TICARIFATURA", DemoTax, "TRY", PartnerTax);
    companies.InPartner([&] {
        StoreDraft(invoice);
        SendDrafts({invoice}, "urn:mail:defaultpk@demo.example");
    });
    Transfer();
    // The branch of the envelope, of its document and of the header row in tblefatmas. They must
    // move together, from "0 0 0" to "5 5 5".
    const auto places = [&] {
        return OfDocument(
            "z.sube_kodu, e.sube_kodu, (select sube_kodu from tblefatmas where efatinckeyno = e.inckeyno)", invoice);
    };
    const int key = OfDocument("z.inckeyno", invoice).toInt();
    CHECK_SAME(places(), "0 0 0");
    CHECK(RefusalOf([&] { MoveToBranch({key}, TMoved::ReceivedInvoices, 99); }).contains("99"));
    // One of the two keys does not exist, which refuses the whole move; the check of the places
    // below shows that the other did not move alone.
    CHECK(RefusalOf([&] {
        MoveToBranch({key, key + 1000}, TMoved::ReceivedInvoices, 5);
    }).contains("artık kayıtlı değil"));
    // With this setting the number of the target branch counts. A number other than the invoice's
    // refuses with the id of the envelope, and a branch without any number refuses as well.
    WriteSetting("EFATURA", "SUBEVERGINO", "E");
    edoc::Run("update tblsubeler set vno = '1111111111' where sube_kodu = 5");
    CHECK(RefusalOf([&] { MoveToBranch({key}, TMoved::ReceivedInvoices, 5); }).endsWith(EnvelopeIdOf(invoice)));
    edoc::Run("update tblsubeler set vno = null, tcno = null where sube_kodu = 5");
    CHECK(RefusalOf([&] { MoveToBranch({key}, TMoved::ReceivedInvoices, 5); }).contains("bulunamadı"));
    CHECK_SAME(places(), "0 0 0");
    // Without removing the setting the move through the window would be refused too, as branch 5
    // has no number now.
    RemoveSetting("EFATURA", "SUBEVERGINO");

    auto& inbox = user.Open<TEnvelopeBoxForm>(112);
    CHECK(inbox.Documents.size() == 1);
    // Must be set before the click below, because the modal window runs inside that click.
    user.inDialog = [](TForm& shown) {
        auto& form = dynamic_cast<TZarfSubeDegistir&>(shown);
        CHECK_SAME(FormFaults(form).join('\n'), "");
        form.Click(*form.degitir);
        CHECK(form.ModalResult != mrOk);  // nothing was typed
        form.txtSube->SetText("5");
        form.Click(*form.degitir);
    };
    inbox.SubeDegistir1->Click();
    CHECK_SAME(places(), "5 5 5");
    // The inbox shows the session's branch, so the moved envelope leaves the list. The newest log
    // entry ends with its id.
    CHECK(inbox.cxZarf->RowCount() == 0);
    CHECK(Cells("select infolog from tblefaturalog order by inckeyno desc limit 1").endsWith(EnvelopeIdOf(invoice)));
    inbox.Close();
}

// An invoice's answer that did not arrive goes back to the drafts or is deleted. A waybill's is deleted in any state.
static void AnswersTakenBack(const TTwoCompanies& companies, TMenuUser& user)
{
    const UblNode invoice = HandMadeInvoice(26), waybill = HandMadeWaybill(27);
    for (const UblNode& document : {invoice, waybill}) {
        StoreDraft(document);
        SendDrafts({document});
    }
    companies.InPartner([&] {
        Transfer();
        TApplicationResponseManager answers;
        const QString id = answers.PrepareAppResponse(EnvelopeIdOf(invoice), invoice.text("UUID"), fgKabul, {});
        CHECK_SAME(SendAnswer(invoice.text("UUID")), "");
        TEIrsaliyeYanitObj accepted(waybill.text("UUID"), fgKabul, EnvelopeIdOf(waybill));
        accepted.ObjeDoldur();
        // Only prepared and not sent, unlike the answer to the invoice above.
        const QString draft = answers.PrepareDespatchResponse(accepted);

        // Puts the answer into the given state, opens the box, focuses the document and then its
        // answer, and returns the commands the menu offers. It also carries out the one offered,
        // sending again before deleting.
        const auto offered = [&](int program, const QString& answer, int status) {
            edoc::Run("update tblefatyanit set durum = $2 where yanitid = $1", {answer, status});
            auto& box = user.Open<TEnvelopeBoxForm>(program);
            const UblNode& document = program == 112 ? invoice : waybill;
            for (int record = 0; record < box.cxZarf->RowCount(); record++)
                if (box.cxZarf->View().Text(record, *box.cxZarf->View().FindCol("ZARFID")) == EnvelopeIdOf(document))
                    box.cxZarf->FocusGridRow(record);
            for (int row = 0; row < int(box.Responses.size()); row++)
                if (box.Responses[size_t(row)]->YanitId == answer)
                    box.lvSistemYanitlari->FocusRow(row);
            Ask(box.SystemPopup);
            const QString commands = QString(box.YantSil1->Visible ? "delete " : "")
                + (box.YantTekrar1->Visible ? "again" : "");
            if (box.YantTekrar1->Visible)
                box.YantTekrar1->Click();
            else if (box.YantSil1->Visible)
                box.YantSil1->Click();
            box.Close();
            return commands;
        };
        // The response code, the number of answers, and how many of these have yedek3 filled, as
        // count of a column skips nulls. "1 1 0" is an accepted document whose answer is not sent.
        const auto state = [&](const UblNode& document) {
            return OfDocument("e.responsecode, (select count(*) from tblefatyanit where refzarfid = e.uuid), (select "
                              "count(yedek3) from tblefatyanit where refzarfid = e.uuid)",
                document);
        };
        // The same answer in three states: 0 offers nothing, 1140 turns it back into a draft, and
        // 1163 deletes it and clears the response code, giving "0 0 0".
        CHECK_SAME(offered(112, id, 0), "");
        CHECK_SAME(offered(112, id, 1140), "again");
        CHECK_SAME(state(invoice), "1 1 0");
        CHECK(SendAnswer(invoice.text("UUID")).contains("daha önce"));  // the transport has had it all the time
        CHECK_SAME(offered(112, id, 1163), "delete ");
        CHECK_SAME(state(invoice), "0 0 0");
        CHECK_SAME(offered(129, draft, 2), "delete ");
        CHECK_SAME(state(waybill), "0 0 0");

        // Whoever may delete answers to waybills deletes one that was sent, with its envelope.
        const QString sent = answers.PrepareDespatchResponse(accepted);
        // Sending fills yedek3, so the state becomes "1 1 1". State 2 still offers deletion for a
        // waybill, and all three go back to 0.
        CHECK(SendWaybillAnswer(EnvelopeIdOf(waybill), waybill.text("UUID"), [](const QString&) {}));
        CHECK_SAME(state(waybill), "1 1 1");
        CHECK_SAME(offered(129, sent, 2), "delete ");
        CHECK_SAME(state(waybill), "0 0 0");
    });
}

// An envelope of ours comes back from its file, and its invoice is found by the official number.
static void FromFiles(TMenuUser& user)
{
    const UblNode invoice = HandMadeInvoice(31);
    StoreDraft(invoice);
    SendDrafts({invoice});
    // The folder is deleted with this object, so it must live until the file was read back the
    // second time.
    const QTemporaryDir folder;
    const QString file = GetEFaturaFacade().ExportEnvelope(OfDocument("z.inckeyno", invoice).toInt(), folder.path());
    DeleteEnvelope(EnvelopeIdOf(invoice), false);
    // The invoice on our side: it shares only the official number with the envelope, and X31 and
    // 120100 can come only from here.
    edoc::Run("insert into tblfatuirs (sube_kodu, ftirsip, fatirs_no, cari_kodu, gib_fatirs_no, tarih) "
              "values (0, '1', 'X31', '120100', $1, current_date)",
        {invoice.text("ID")});
    // Answers the file dialog with the exported file, for both clicks below.
    TAnswers::Mine().Dialog = [&](TCommonDialog& dialog) {
        dynamic_cast<TFileDialog&>(dialog).FileName = file;
        return int(mrOk);
    };
    auto& box = user.Open<TEnvelopeBoxForm>(965);
    box.btnOfflineProcess->Click();
    // Number and customer were found through the official number, in the document and in the
    // envelope.
    CHECK_SAME(OfDocument("e.fatirs_no, e.cari_kodu, z.cari_kodu, z.durum", invoice), "X31 120100 120100 1300");
    // The same file a second time is refused, as its envelope is stored again.
    CHECK(RefusalOf([&] { box.btnOfflineProcess->Click(); }).contains("kayıtlı"));
    edoc::Run("delete from tblfatuirs where fatirs_no = 'X31'");
    box.Close();
}

static void TasksAndLeftOvers(const TTwoCompanies& companies, TMenuUser& user)
{
    const UblNode invoice = HandMadeInvoice(41), other = HandMadeInvoice(42);
    for (const UblNode& sent : {invoice, other}) {
        StoreDraft(sent);
        SendDrafts({sent});
    }
    companies.InPartner([&] {
        TSchedulerTask task = TSchedulerTask::Predefined(8, "Gelen Kutusu");
        TScheduleTaskSettings::SetDefaultParams(8, task.SETTINGS.PARAMS);
        CHECK_SAME(
            TPredefinedJob::Find(8)->Run(task, QDateTime::currentDateTime()), "Gönderilen zarf: 0, alınan zarf: 3");
        CHECK_SAME(TPredefinedJob::Find(26)->Run(task, QDateTime::currentDateTime()), "");

        // One envelope has lost its system response, one is unknown here.
        edoc::Run("delete from tblefatyanit where refzarfid = $1", {EnvelopeIdOf(invoice)});
        // The state and yedek3 are set back along with the deleted response, so the envelope looks
        // as if none had ever been sent.
        edoc::Run("update tblefatzarf set durum = 1200, yedek3 = null where zarfid = $1", {EnvelopeIdOf(invoice)});
        auto& missing = user.Open<TSistemYanitGonder>(99);
        // Only the prepared envelope is listed. Sending empties the list and brings the envelope
        // to 1300.
        CHECK(missing.cxZarf->View().RowCount() == 1);
        missing.btnYanit->Click();
        CHECK(missing.cxZarf->View().RowCount() == 0);
        missing.Close();
        CHECK_SAME(OfDocument("z.durum", invoice), "1300");

        // Deleted from our tables only, so the comparison finds it at the transport and not here:
        // one row, and more once all invoices are listed.
        DeleteEnvelope(EnvelopeIdOf(other), false);
        auto& differences = user.Open<TEntegratorFark>(134);
        differences.btnSorgula->Click();
        CHECK(differences.cxEFatEnteg->RowCount() == 1);
        differences.chkTumFat->SetChecked(true);
        differences.btnSorgula->Click();
        CHECK(differences.cxEFatEnteg->RowCount() > 1);
        // One day above the limit of 30, so the form must refuse before it compares anything.
        differences.dtBitis->SetDateTime(differences.dtBaslangic->DateTime().addDays(31));
        user.told.clear();
        differences.btnSorgula->Click();
        user.Heard("en fazla 30 gün");
        differences.Close();
    });
}

static void TheLog(TMenuUser& user)
{
    auto& log = user.Open<TLogKayitlari>(97);
    CHECK(log.cxEFatLog->RowCount() > 3);
    log.pcLog->SelectPage(log.tsZarfLog);
    ProcessMessages();
    // The first envelope has the focus without a click, its first entry too, and the memo shows
    // that entry in full.
    CHECK(!log.Lines.empty() && log.mLog->Text() == log.Lines[0]->Bilgi);
    log.Close();
}

// One that was sent to us and never came.
static void AResponseToAnUnknownEnvelope(const TTwoCompanies& companies, TMenuUser& user)
{
    // Sent by the partner but not fetched by a transfer here, so the id is real and yet not
    // stored.
    const QString unknown = companies.InPartner([] {
        const UblNode invoice = HandMadeInvoice(51, "TICARIFATURA", DemoTax, "TRY", PartnerTax);
        StoreDraft(invoice);
        SendDrafts({invoice}, "urn:mail:defaultpk@demo.example");
        return EnvelopeIdOf(invoice);
    });
    // Set before Run, which returns only after the modal window has closed.
    user.inDialog = [&](TForm& shown) {
        auto& form = dynamic_cast<TFrmSysResponse&>(shown);
        CHECK_SAME(FormFaults(form).join('\n'), "");
        // The tab leaves the field, and that fills in the partner's alias.
        form.Type((PartnerTax + "\t").toUtf8());
        CHECK_SAME(form.neAd->Text(), "urn:mail:defaultpk@ortak.example");
        // An envelope that is stored here: pressing the button must tell so and leave the window
        // open.
        form.neDosya->SetText(Cells("select zarfid from tblefatzarf limit 1"));
        form.Click(*form.btnTamam);
        CHECK(form.ModalResult != mrOk);
        form.neDosya->SetText(unknown);
        form.Click(*form.btnTamam);
    };
    user.told.clear();
    CHECK(TFaturaMainForm::Of(NeededSession()).Run(1, 98));
    user.Heard("kayıtlı durumdadır");
    // The response is recorded with 1230, the refusal that btnTamamClick sends.
    CHECK_SAME(Cells("select durum from tblefatyanit where refzarfid = '" + unknown + "'"), "1230");
}

static void TextsBecomeCodes()
{
    TEFatKisit filter;
    filter.ftirsip = "2";
    const auto sql = [&](TZarfType kind) { return TZarfManager(kind).GetFaturaBazliSQLtext(filter); };
    // As long as no answer is chosen, the statement must not compare with a code.
    CHECK(!sql(TFatGelen).contains(") = '"));
    // The chosen text becomes a code that depends on the kind of document: "Kabul" is '0' for
    // invoices but '2' for waybills, while "Red" is '1' for both.
    const struct {
        const char* chosen;
        const char *ofInvoice, *ofWaybill;
    } cases[] = {
        {"Kabul", "'0'", "'2'"}, {"Red", "'1'", "'1'"}, {"Kısmi Kabul", "'3'", "'3'"}, {"Yanıt Bekliyor", "''", "'0'"}};
    for (const auto& c : cases)
        for (const bool waybills : {false, true}) {
            filter.OnayDurumu = c.chosen;
            filter.Irsaliye = waybills;
            CHECK(sql(TFatGelen).contains(QString("FTIRSIP) = ") + (waybills ? c.ofWaybill : c.ofInvoice)));
        }
    // The outgoing kind has no statement by invoice, so an empty text comes back.
    CHECK(sql(TGiden).isEmpty());
}

// The steps share the same two companies and run in a fixed order. FromOneBoxToTheOther comes
// first, since it expects a single envelope in each box; later steps find what earlier ones left.
// The number of failures is the exit code, so 0 means that all checks held.
int main(int count, char** arguments)
{
    const QCoreApplication application(count, arguments);
    const TTwoCompanies companies;
    TMenuUser user;
    FromOneBoxToTheOther(companies, user);
    RefusedOnes(user);
    WhoMayDelete(companies);
    ToAnotherBranch(companies, user);
    AnswersTakenBack(companies, user);
    FromFiles(user);
    TasksAndLeftOvers(companies, user);
    TheLog(user);
    AResponseToAnUnknownEnvelope(companies, user);
    TextsBecomeCodes();
    return failures;
}
