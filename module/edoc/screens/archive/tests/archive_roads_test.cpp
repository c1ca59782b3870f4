// E-archive invoices of both directions, from the menu: sent ones are cancelled and objected to, received ones become
// purchases.
#include "module/core/rights/administrator.h"
#include "module/dispatch/screens/tests/menu_user.h"
#include "module/edoc/engine/archive/tests/sold_by_archive.h"
#include "module/edoc/screens/archive/incoming_form.h"
#include "module/edoc/screens/archive/incoming_user_form.h"
#include "module/edoc/screens/archive/log_form.h"
#include "module/edoc/screens/archive/objection_form.h"
#include "module/edoc/screens/archive/outbox_form.h"
#include "module/edoc/screens/archive/purchase_form.h"
#include "module/edoc/screens/archive/tax_office_form.h"
#include "module/edoc/screens/users/update_form.h"
#include "platform/system/files.h"
#include "platform/system/loopback_server.h"
#include "platform/ui/dialogs.h"
#include <QJsonArray>
#include <QJsonObject>

// Opens the popup first, because the form decides then which items to show. The captions come in
// the order of the array below, so the expected strings follow that order and not the one of the
// menu.
static QString VisibleItems(const TEArsivGidenKutusuForm& form)
{
    form.OfflineProcessPopup->Open(form.cxEArsiv);
    QStringList captions;
    for (const MenuItem* item :
        {&form.SubeDegistir1, &form.KontrolDurumu1, &form.IptalFaturasiOlutur1, &form.KorvanFaturaSil1,
            &form.EArivFaturasSil1, &form.EArsivIptalGeriAl, &form.eArsivItirazFaturasiOlustur})
        if ((*item)->Visible)
            captions << (*item)->Caption;
    return captions.join(", ");
}

// Follows one sold invoice through its life: it is cancelled, the cancellation is taken back, and
// an objection is recorded. Then come two refusals, for a row that has changed in the database and
// for a user without the right. Each step needs the state that the one before it left.
static void Outbox(TMenuUser& user)
{
    SellByArchive("DMA000000000001");
    auto& form = user.Open<TEArsivGidenKutusuForm>(101);
    // Clears the old selection first, so that the menu acts on exactly this one row.
    const auto choose = [&](int row) {
        form.cxEArsiv->ClearSelection();
        CHECK(form.cxEArsiv->FocusRow(row));
        form.cxEArsiv->Select(form.cxEArsiv->FocusedRecord(), true);
    };
    form.BitBtn1->Click();
    // Checked between the start and WaitFor: the toolbar must be locked while the list is being
    // read, and free again after it.
    CHECK(form.bgWorker->IsWorking() && !form.tbIslem->Enabled());
    form.bgWorker->WaitFor();
    CHECK(form.tbIslem->Enabled() && form.cxEArsiv->RowCount() == 1);
    choose(0);
    CHECK_SAME(VisibleItems(form),
        "Şube Değiştir, Kontrol Durumu, E-Arşiv İptal Faturası Oluştur, E-Arşiv İtiraz Faturası Oluştur");

    form.IptalFaturasiOlutur1->Click();
    user.Heard("tamamlandı");
    // The cancellation is a record of its own and stands above the sale, so row 0 now offers other
    // menu items than before.
    CHECK(form.cxEArsiv->RowCount() == 2);
    choose(0);
    CHECK_SAME(VisibleItems(form), "Satış Faturası Sil, İptal Geri Al");
    form.EArsivIptalGeriAl->Click();
    user.Heard("geri alınacak");

    choose(0);
    // Runs while the modal dialog is open. The dialog must refuse to close as long as its worker
    // runs, so the job is awaited here before control goes back.
    user.inDialog = [&](TForm& shown) {
        auto& objection = dynamic_cast<TfrmEArsivItirazKaydi&>(shown);
        CHECK_SAME(FormFaults(objection).join('\n'), "");
        objection.ObjectionMethod->SetItemIndex(3);
        objection.Click(*objection.btnOk);
        CHECK(!objection.CloseQuery());
        objection.bgWorker->WaitFor();
    };
    form.eArsivItirazFaturasiOlustur->Click();
    user.Heard("tamamlandı");
    // The objection is stored as a row with tip '2', and the choice with index 3 must arrive there
    // as this word.
    CHECK(Cells("select responsedesc from tblearsiv where tip = '2'").contains("TAAHHUTLU_MEKTUP"));

    // Another user has cancelled it meanwhile, and the row is not what the list shows.
    edoc::Run("update tblearsiv set responsecode = 20, durum = 1 where tip = '0'");
    choose(1);
    CHECK(RefusalOf([&] { form.IptalFaturasiOlutur1->Click(); }).contains("bu arada"));

    edoc::Run("update tblkullanp set adminmi = 'H'");  // whoever lacks the right reads what he has to ask for
    CHECK(RefusalOf([&] { form.IptalFaturasiOlutur1->Click(); }).contains("\"E-Arşiv Faturası İptali\""));
    // The update above took the mark from every user; this one returns it to the user who is
    // signed in, and the check after it makes sure that the rest runs with full rights.
    edoc::Run(Sql("update tblkullanp set adminmi = 'E' where kullanici_no = %1", NeededSession().User()));
    CHECK(IsStillAdministrator());
    form.Close();

    auto& log = user.Open<TEArsivLogKayitlariForm>(118);
    CHECK(log.cxEArsivLog->RowCount() > 2);
    log.Close();
    ProcessMessages();
}

static void TaxOffice(TMenuUser& user)
{
    auto& form = user.Open<TfrmRecievedIVDEArchive>(157);
    // Takes both days as distances from today and returns the text of the refusal, or "none" if
    // the click went through.
    const auto query = [&](int from, int to) {
        form.dtStart->SetDate(QDate::currentDate().addDays(from));
        form.dtEnd->SetDate(QDate::currentDate().addDays(to));
        return RefusalOf([&] { form.btnGetFromService->Click(); });
    };
    // One case for each check of the form: a last day of tomorrow, a last day before the first,
    // and a distance of eight days.
    CHECK(query(0, 1).contains("bugünden sonra") && query(0, -1).contains("bitiş") && query(-8, 0).contains("yedi"));
    // Seven days is the largest distance that passes.
    CHECK_SAME(query(-7, 0), "none");
    form.bgWorker->WaitFor();
    // The panel is freed only in the completion handler, so this also shows that WaitFor returns
    // after that handler has run.
    CHECK(form.grdDocs->RowCount() == 1 && form.pnlTop->Enabled());
    form.Close();
    ProcessMessages();
}

// From the service, which is played here, and from a file.
static void Received(TMenuUser& user, const UblNode& fromService, const UblNode& fromFile)
{
    // One reply serves every request: it carries the sign-in state, a token and the data. The data
    // is the invoice's XML, unless the list of invoices issued to the partner is asked for; then
    // it is a single entry with the number of that same invoice.
    const TLoopbackHttp service([&](const THttpRequest& request) -> THttpReply {
        const QJsonValue asked = ParseJson(request.Body);
        QJsonObject data{{"status", true}, {"xml", QString(fromService.toXml())}};
        if (request.Url.endsWith("adimaDuzenlenen") && asked["aliciVkn"] == PartnerTax)
            data = {{"resultListDenormalized",
                QJsonArray{QJsonObject{{"mukellefVkn", DemoTax}, {"faturaNo", fromService.text("ID")}}}}};
        return {200, {},
            JsonText(QJsonObject{{"authenticationStatus", "AUTHENTICATED"}, {"token", "t"}, {"data", data}}).toUtf8()};
    });
    auto& inbox = user.Open<TEArsivBazliListeleme>(175);
    // Cancelling the question for a user must not start the worker.
    user.inDialog = [](TForm& shown) { shown.ModalResult = mrCancel; };
    inbox.btnSorgula->Click();  // without a user at the service it shows what is stored
    CHECK(!inbox.bgWorker->IsWorking());
    // The first save comes with the fields still empty and must not end the dialog with mrOk; the
    // second has all four filled.
    user.inDialog = [](TForm& shown) {
        auto& parameters = dynamic_cast<TEArsivGelenParametreForm&>(shown);
        CHECK_SAME(FormFaults(parameters).join('\n'), "");
        parameters.Click(*parameters.btnSave);
        CHECK(parameters.ModalResult != mrOk);
        parameters.dbEdtMukellefVKN->SetText(PartnerTax);
        parameters.dbEdtMukellefTCKN->SetText("10000000146");
        parameters.dbEdtMukellefKulKodu->SetText("mali");
        parameters.dbEdtMukellefSifre->SetText("gizli");
        parameters.Click(*parameters.btnSave);
    };
    // The user is known now but no address is set, so the message has to name the missing setting.
    // Only then is the address of the played service written.
    inbox.btnSorgula->Click();
    user.Heard("GELENEARSIV / URL");
    WriteSetting("GELENEARSIV", "URL", service.Url(""));
    inbox.btnSorgula->Click();
    inbox.bgWorker->WaitFor();
    CHECK(inbox.grdIncomingEArchive->RowCount() == 1 && inbox.grdKalemListesi->RowCount() == 1
        && inbox.lvVergiler->RowCount() == 1);
    // Stores the invoice, which is why the purchase form below opens with one row.
    inbox.KalemBilgileriileAktar->Click();
    // Prints what the form logged and told, since a failed check alone would not show the cause.
    if (failures || !user.told.isEmpty())
        std::printf("%s\n%s\n", qPrintable(inbox.InvoiceLog->Text()), qPrintable(user.told.join('|')));
    inbox.Close();
    ProcessMessages();

    // The folder is deleted with this object, so it has to live until the worker has read the
    // files.
    const QTemporaryDir folder;
    WriteWholeFile(folder.filePath("fatura.xml"), fromFile.toXml());
    // Well-formed XML that is no invoice: it must be reported by its name and must not keep the
    // other file from being stored.
    WriteWholeFile(folder.filePath("resim.xml"), "<svg/>");
    TAnswers::Mine().Dialog = [&](TCommonDialog& dialog) {
        dynamic_cast<TFileDialog&>(dialog).Files = {folder.filePath("fatura.xml"), folder.filePath("resim.xml")};
        return int(mrOk);
    };
    auto& form = user.Open<TfrmEArs2Afat>(151);
    CHECK(form.importedList.size() == 1);
    form.tbChooseFiles->Click();
    form.bgWorker->WaitFor();
    user.Heard("resim.xml");
    // The first row already carries a customer code, though nobody has entered one.
    CHECK(form.importedList.size() == 2 && form.importedList[0]->CurrentCode == "320100");
    CHECK(form.sbMain->Panel(0).endsWith("Seçilen dosya: 2 Kaydedilen: 1"));

    TGridCol& customer = *form.grdImported->GetColumnByPropName("CurrentCode");
    // A code that no customer has; the refusal must repeat it.
    QVariant code = "YOK";
    CHECK(RefusalOf([&] { form.grdImported->OnValidate(&form, 0, &customer, code); }).contains("YOK"));
    form.tbSelectAll->Click();
    form.tbCreateInvoice->Click();
    if (!user.told.isEmpty())
        std::printf("%s\n", qPrintable(user.told.join('|')));
    // Both rows were marked, so both leave the first list and appear as purchases in the second.
    CHECK(form.importedList.empty() && form.invoiceList.size() == 2 && form.pcMain->ActivePage() == form.tsInvoices);

    // The list of somebody who opened his before.
    form.importedList.push_back(std::make_unique<TImportGridData>(TImportGridData{
        .Secim = true, .InckeyNo = Cells("select min(inckeyno) from tblearsiv where ftirsip = '2'").toInt()}));
    // The row was added behind the grid's back, so the grid has to be told before it is used.
    form.grdImported->ApplyChanges();
    code = "320100";
    CHECK(RefusalOf([&] { form.grdImported->OnValidate(&form, 0, &customer, code); }).contains("değişti"));
    form.tbDeleteRecord->Click();
    // The count is of records deleted, not of rows marked: this invoice is a purchase already, so
    // it is 0, and the outdated row leaves the list all the same.
    CHECK(form.sbMain->Panel(0).startsWith("0 ") && form.importedList.empty());
    // Two purchases with a sum of 2400; a third would mean that an invoice was booked twice.
    CHECK_SAME(
        Cells("select count(*), sum(geneltoplam) from tblfatuirs where ftirsip = '2' and gib_fatirs_no like 'DMF%'"),
        "2 2400");
    // Both received invoices are still stored, each with a purchase number of its own.
    CHECK_SAME(Cells("select count(distinct fatirs_no) from tblearsiv where ftirsip = '2'"), "2");
    form.Close();
    ProcessMessages();
}

// Closes a form whose worker waits for an answer that does not come. Closing has to ask, then
// cancel the job and destroy the form without waiting for the service.
static void ClosedWhileTheServiceIsSilent(TMenuUser& user)
{
    const TLoopbackHttp silent([](const THttpRequest&) { return THttpReply(); }, TServiceFault::Silent);
    WriteSetting("GELENEARSIV", "URL", silent.Url(""));
    // The reference becomes empty when the form is destroyed, which is what the check below reads.
    const TRef<TEArsivBazliListeleme> form(&user.Open<TEArsivBazliListeleme>(175));
    form->btnSorgula->Click();
    // Waits until the worker has really connected; closing earlier would not test a request under
    // way.
    while (!silent.Connections())
        ProcessMessages();
    form->Close();
    ProcessMessages();
    CHECK(!form);
    user.Heard("devam ediyor");
}

// Two menu programs open the same form class, so both go through the same steps: while the job
// runs the form neither closes nor offers its toolbar.
static void Users(TMenuUser& user)
{
    for (const int program : {85, 138}) {
        auto& form = user.Open<TUserUpdateForm>(program);
        form.btnInt->Click();
        CHECK(!form.CloseQuery() && !form.tbInt->Enabled());
        form.bgwCariGuncelleme->WaitFor();
        CHECK_SAME(form.lblLutfenBekleyiniz->Caption(), "İşlem tamamlandı.");
        form.Close();
        ProcessMessages();
    }
}

int main()
{
    const TTwoCompanies companies;
    {
        // Lives in a block of its own, so this user is gone before the partner company gets one.
        TMenuUser user;
        Outbox(user);
        Users(user);
        const int key = StoreDraft(HandMadeInvoice(1, "EARSIVFATURA"), {.IsEArsiv = true});
        TEnvelopeManager().SendEArchive({{.fInckeyNo = key}});
    }
    // Different numbers make two separate documents, one to come from the service and one from a
    // file.
    const UblNode first = HandMadeInvoice(7, "EARSIVFATURA"), second = HandMadeInvoice(8, "EARSIVFATURA");
    companies.InPartner([&] {
        TMenuUser user;
        TaxOffice(user);
        Received(user, first, second);
        ClosedWhileTheServiceIsSilent(user);
    });
    // The number of failed checks is the exit code, so zero means success.
    return failures;
}
