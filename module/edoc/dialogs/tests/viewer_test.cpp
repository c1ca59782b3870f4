// The viewer and its buttons, and the card of a sender who has none.
#include "module/core/settings/special_params.h"
#include "module/core/sql/literals.h"
#include "module/edoc/dialogs/accounts/account_form.h"
#include "module/edoc/dialogs/accounts/customer_choice.h"
#include "module/edoc/dialogs/viewer/attachment_forms.h"
#include "module/edoc/dialogs/viewer/pdf_files.h"
#include "module/edoc/dialogs/viewer/printer_form.h"
#include "module/edoc/dialogs/viewer/viewer_form.h"
#include "module/edoc/engine/exchange/efatura_manager.h"
#include "module/edoc/engine/incoming/import.h"
#include "module/edoc/engine/incoming/tests/received_samples.h"
#include "module/edoc/engine/tests/two_companies.h"
#include "module/invoice/document/links/document_screens.h"
#include "module/invoice/document/numbers/edocument_numbers.h"
#include "module/invoice/form/tests/typing_user.h"
#include "module/ui/framework/modal.h"
#include "platform/system/files.h"
#include "platform/system/paths.h"
#include "platform/system/suite_libraries.h"
#include "platform/ui/dialogs.h"
#include "platform/ui/tests/form_check.h"
#include <QDir>

// Shared by the tests and the prepared answers. `told` collects the text of each question and
// message, while a test sets the other three before it clicks. They keep their values from one
// test to the next, so a test that sets `answer` to mrNo puts mrYes back.
static QStringList told;
static int answer = mrYes;
static QString chosenPath;  // empty: the user gives up
static std::function<void(TForm&)> atWindow;

// Answers in place of a person. Each window is checked for form faults, which add to the failures
// without stopping the run, and is then given to atWindow. A test that shows a window must have
// set atWindow, since calling an empty std::function throws.
static TAnswers User()
{
    return {.Form =
                [](TForm& window) {
                    for (const QString& fault : FormFaults(window))
                        std::puts(qPrintable(fault)), failures++;
                    atWindow(window);
                    return true;
                },
        .Question =
            [](const QString& text, int kind) {
                told += text;
                // Only a question gets the prepared answer; a plain message is closed with OK.
                return IsQuestion(kind) ? answer : int(mrOk);
            },
        .Dialog =
            [](TCommonDialog& dialog) {
                // File dialogs get the path both as the name and as the only entry of Files, so
                // code that reads either one sees the same choice.
                if (auto* file = dynamic_cast<TFileDialog*>(&dialog))
                    file->Files = {file->FileName = chosenPath};
                if (auto* print = dynamic_cast<TPrintDialog*>(&dialog))
                    print->FileName = chosenPath;
                return chosenPath.isEmpty() ? int(mrCancel) : int(mrOk);
            }};
}

// The supplier's name set here is looked for again in AnUnknownSender, where it has become the
// name of the new account.
static TSampleInvoice FirstInvoice(const char* sender = "1234567890")
{
    TSampleInvoice invoice("TRY", sender);
    invoice.First();
    invoice.root.set("AccountingSupplierParty/Party/PartyName/Name", "Yeni Tedarik A.Ş.");
    return invoice;
}

// Loads the document without showing the window. The caller owns the result, so in a chain such as
// Viewer(view)->btnBasim->Click() the viewer lives until the end of that statement.
static auto Viewer(const TEDocumentView& view)
{
    auto viewer = NewDialog<TEFaturaGoruntulemeForm>(nullptr, view);
    CHECK(viewer->ShowFileContent());
    return viewer;
}

static void Watermarks()
{
    const QByteArray xml = FirstInvoice().root.toXml();
    // A watermark is the last line of the page's text. Without one the last line is the amount to
    // pay, which begins with "Ödenecek", and an empty word asks for just that.
    const auto marked = [&](TEDocumentView view, const QString& word) {
        view.xml = xml;
        const QString last = TextOfHtml(Viewer(view)->korEFaturaBrowser->Given()).section('\n', -1);
        return word.isEmpty() ? last.startsWith("Ödenecek") : last == word;
    };
    // A draft that is not approved reads TASLAK, not RET: being a draft goes first.
    CHECK(marked({}, "") && marked({.approved = false}, "RET") && marked({.approved = false, .draft = true}, "TASLAK"));
    // With this setting on, the same draft reads RET. It is removed again because AProducerReceipt
    // later expects TASLAK.
    WriteSetting("EFATURA", "TASLAKBASIM", "1");
    CHECK(marked({.approved = false, .draft = true}, "RET") && marked({.kind = rkWaybill, .approved = false}, ""));
    RemoveSetting("EFATURA", "TASLAKBASIM");

    // Each call adds a row with the same uuid. The view keeps the key of the first row, so the
    // marks further down come from rows that are found through what they share with it.
    const auto row = [](const char* kind) {
        return edoc::Insert("tblearsiv", {{"uuid", "U"}, {"tip", kind}, {"ftirsip", "1"}, {"durum", 1}});
    };
    const TEDocumentView archive{.documentKey = row("0"), .isEArsiv = true};
    CHECK(marked(archive, "TASLAK"));
    // The same row goes from TASLAK to no mark at all when only its durum changes from 1 to 2.
    Run("update tblearsiv set durum=2");
    CHECK(marked(archive, ""));
    row("2");
    CHECK(marked(archive, "ITIRAZ"));
    // The row of kind 2 is still there, yet IPTAL is what shows.
    row("1");
    CHECK(marked(archive, "IPTAL"));

    // Plain XML must arrive as text: the tags are read back as they were written, and not taken as
    // part of the page.
    CHECK(TextOfHtml(Viewer({.xml = "<a><script>", .kind = rkXml})->korEFaturaBrowser->Given()) == "<a><script>");
    // 20 << 20 is 20,971,520 bytes, and a content of that size must make ShowFileContent return
    // false.
    CHECK(!NewDialog<TEFaturaGoruntulemeForm>(nullptr, TEDocumentView{QByteArray(20 << 20, 'a'), rkXml})
               ->ShowFileContent());
}

static void Printing(const TEDocumentView& view)
{
    WriteSetting("EFATURA", "DIZAYNBASIMLOGAKAYDET", "1");
    WriteSetting("EBELGE", "TEKRARLIBASIMSORULSUN", "3;1");
    // Prints from a fresh viewer and reads back the number of log rows followed by the document's
    // yedek1. "0" means nothing was logged or marked, "1E" one log row and the mark E. `told` is
    // cleared first, so it holds the messages of this one print.
    const auto prints = [&] {
        told.clear();
        Viewer(view)->btnBasim->Click();
        return Value(
            Sql("select (select count(*) from tbldznbasimlog)||coalesce(yedek1, '') from tblefatura where inckeyno=%1",
                view.documentKey));
    };
    atWindow = [](TForm& window) { dynamic_cast<TPrinterAyarForm&>(window).btnVazgec->Click(); };
    CHECK(prints() == "0");
    // The settings are accepted now, but the empty path makes the print dialog itself be
    // cancelled, which must leave no trace either.
    atWindow = [](TForm& window) { dynamic_cast<TPrinterAyarForm&>(window).btnTamam->Click(); };
    chosenPath.clear();
    CHECK(prints() == "0");  // no printer was chosen
    chosenPath = NewTempFile("print.pdf");
    CHECK(prints() == "1E" && told.isEmpty() && ReadWholeFile(chosenPath).startsWith("%PDF"));
    // The document is already marked, so a second print asks first. After "no" the log still has
    // one row, and the question is the only text told.
    answer = mrNo;
    CHECK(prints() == "1E" && told.size() == 1);
    answer = mrYes;
}

static void FilesAndMail(TEDocumentView view, const QString& number)
{
    const QString folder = MakePdfPath();
    const auto saved = [&] { return QDir(folder).entryList(QDir::Files); };
    // A style sheet that belongs to the caller. The viewer uses it, but must leave it in place
    // when it goes.
    const QString sheet = view.styleSheetFile = NewTempFile("own.xslt");
    QFile::copy(DefaultStyleSheet(rkInvoice, false), sheet);
    auto viewer = Viewer(view);
    // First each of the three buttons is given up at its dialog, which must pass without any
    // message.
    chosenPath.clear();
    told.clear();
    for (TButton* button : {&*viewer->btnPDFKaydet, &*viewer->btnExport, &*viewer->btnExportInvoice})
        button->Click();
    CHECK(told.isEmpty());
    chosenPath = folder;
    for (TButton* button : {&*viewer->btnPDFKaydet, &*viewer->btnExport, &*viewer->btnExportInvoice})
        button->Click();
    // A view with nothing but its XML, and so without a document key, can be exported too. With
    // the three clicks above this makes four files in the folder.
    Viewer({.xml = view.xml})->btnExport->Click();
    CHECK(saved().size() == 4 && saved().contains(number + ".pdf") && saved().filter(".zip").size() >= 2);
    CHECK(told.value(0) == "Kaydedildi. Dosya : " + folder + '/' + number + ".pdf");

    // Static because the function registered below is a plain function pointer, made by the unary
    // plus, and such a lambda can capture nothing.
    static QStringList mailed;
    RegisterExport(
        "RaporEk", "EFaturaEpostaGonder",
        +[](TBasisClass&, int, const QString&, const QString&, const QString& subject, const QString& file) {
            mailed = {subject, file};
        });
    // With this setting the mailed file is looked at for "UTF-8", which must stand in its text.
    WriteSetting("EBELGE", "EPOSTAHTML", "1");
    viewer->btnMail->SetVisible(true);
    viewer->btnMail->Click();
    CHECK(mailed.value(0) == "E-Fatura [ " + number + " ]" && ReadWholeFile(mailed.value(1)).contains("UTF-8"));

    atWindow = [](TForm& window) {
        auto& files = dynamic_cast<TEDocAttachmentsForm&>(window);
        files.btnAc->Click();  // no script is opened: it is saved
        files.btnKapat->Click();
    };
    chosenPath = NewTempFile("saved");
    CHECK(viewer->btnPDF->Visible());
    viewer->btnPDF->Click();
    // "echo" is the content of a.sh, the attachment that main put into the invoice.
    CHECK(ReadWholeFile(chosenPath) == "echo");
    // The viewer has to be gone, and pending messages handled, before the files it leaves behind
    // can be judged.
    viewer.reset();
    ProcessMessages();
    CHECK(QFile::exists(sheet) && !QFile::exists(mailed.value(1)));  // only its own files go

    const QString run = MakePdfPath(), merged = NewTempFile("all.pdf");
    // The "../" must not lead out of the folder. This file takes the name a.pdf inside it, which
    // is why the next one, asked for as "a", becomes a_1.pdf.
    SaveEDocumentAsPdf("<p>bir", run, "../a");
    CHECK(SaveEDocumentAsPdf("<p>iki", run, "a") == run + "/a_1.pdf");
    // Merging also removes the folder with the single files.
    MergePdfFiles(run, merged);
    CHECK(QFile::exists(merged) && !QDir(run).exists());

    QString list = "/a.pdf";
    atWindow = [](TForm& window) {
        auto& files = dynamic_cast<TEDocAttachListForm&>(window);
        files.btnEkle->Click();
        files.btnTamam->Click();
    };
    // The list held one path and the window adds chosenPath, so both come back joined by a
    // semicolon.
    ShowAttachmentList(list, TSampleDocument().fat);
    CHECK(list == "/a.pdf;" + chosenPath);
}

static void TheAnswer(TEDocumentView view)
{
    view.asksAnswer = true;
    const auto viewer = Viewer(view);
    // Works on the captured viewer, which is the window being shown. The second entry is chosen
    // and Escape pressed; afterwards FKabul must be set and the box still read KABUL.
    atWindow = [&](TForm&) {
        viewer->cmbRedKabul->SetItemIndex(1);
        viewer->Key(VK_ESCAPE);
    };
    viewer->ShowModal();
    CHECK(viewer->FKabul && viewer->cmbRedKabul->Text() == "KABUL");
}

static void AnUnknownSender()
{
    // Written straight to the table, so the parameters already read have to be refreshed before
    // the import sees the change.
    Run("update tblcariparam set oto_muhkod=1");
    RefreshParamQuery(PRM_CARI);
    const TSampleReceived received = Receive(FirstInvoice("5555555555").root);
    THataForm errors;
    const TIncomingImport job{errors, afAFat, GetFatParam(afAFat)};
    // Closing the card without saving must end the import with no purchase and with an error text.
    atWindow = [](TForm& window) { window.ModalResult = mrCancel; };
    CHECK(!job.EfaturaToFatura(received.envelope, received.key) && !errors.HataMesajiGetir().isEmpty());

    atWindow = [](TForm& window) {
        auto& card = dynamic_cast<TMuhCariForm&>(window);
        // Fills in a code and an account, presses OK, and expects the card to stay open:
        // ModalResult is still mrNone and the last message contains the reason.
        const auto refused = [&](const char* code, const char* account, const char* reason) {
            card.Kod->SetText(code);
            card.M_KOD->SetText(account);
            card.TamamBtn->Click();
            return card.ModalResult == mrNone && told.last().contains(reason);
        };
        CHECK(card.Kod->Text() == "320102" && card.Tipi->Text() == "S");
        CHECK(refused("320100", "", "Daha Önce") && refused("000000000000000", "", "Farklı Bir"));
        // With "no" as the answer, account 320-1 is turned down. "Yes" is put back before the
        // attempt that is meant to succeed.
        answer = mrNo;
        CHECK(refused("320200", "320-1", "Hesap kodu boş olarak"));
        answer = mrYes;
        // Typed without separators, it is expected in the database as 320-01-200.
        card.M_KOD->SetText("32001200");
        card.TamamBtn->Click();
    };
    const auto purchase = job.EfaturaToFatura(received.envelope, received.key);
    CHECK(purchase && purchase->Ust.Update_Kodu != 'Y');
    // The joins find a row only if the card, its extra record and the account were all written.
    // 2584 is the invoice's total, shown as 2.584,00 by the viewer below.
    Expect("his card",
        "select concat_ws(' ', cari_tip, vergi_numarasi, m_kod, hs_adi, trim_scale(cm_alact)) from tblcasabit "
        "join tblcasabitek using (cari_kod) join tblmuplan on hesap_kodu=m_kod where cari_kod='320200'",
        "S 5555555555 320-01-200 Yeni Tedarik A.Ş. 2584");

    // From the entry form's menu
    CHECK(OpenScreen(TDocScreen::EDocumentView, {.owner = nullptr, .document = *purchase, .key = received.key}));
    // Not a modal window, so it is fetched as the active form. The TRef turns null when the form
    // is freed, which the last check after ProcessMessages relies on.
    const TRef<TEFaturaGoruntulemeForm> viewer(dynamic_cast<TEFaturaGoruntulemeForm*>(Screen().ActiveForm()));
    CHECK(viewer && viewer->korEFaturaBrowser->Given().contains("2.584,00"));
    viewer->Close();
    ProcessMessages();
    CHECK(!viewer);
    // The document is an invoice, so the screen that answers waybills must refuse to open.
    CHECK(!OpenScreen(TDocScreen::EWaybillAnswer, {.owner = nullptr, .document = *purchase, .key = received.key}));
}

static void ChoosingAmongCards()
{
    // The list would be cancelled, so an answer that is not empty was found without asking. First
    // takes 320100 for a number that several cards share, and 10000000146 has a single card, which
    // even Ask returns at once.
    atWindow = [](TForm& window) { window.ModalResult = mrCancel; };
    CHECK(FindCustomersByTaxNumber("1234567890", TCardChoice::Ask).isEmpty());
    CHECK(FindCustomersByTaxNumber("1234567890", TCardChoice::First) == "320100");  // the supplier's
    CHECK(FindCustomersByTaxNumber("10000000146", TCardChoice::Ask) == "120101");
    // Takes both customers out of the choice. For 1234567890 only the supplier 320100 is left, so
    // nothing needs asking; for 10000000146 nothing is left, and the message names the card that
    // was passed over.
    Run("update tblcasabit set c_yedek1='B' where cari_kod in ('120100', '120101')");
    CHECK(FindCustomersByTaxNumber("1234567890", TCardChoice::Ask) == "320100");
    CHECK(FindCustomersByTaxNumber("10000000146", TCardChoice::Ask).isEmpty() && told.last().endsWith("120101"));
}

static void ATypedPurchaseFindsItsEInvoice()
{
    // Marks every e-document of the earlier tests as taken, so that only those received below can
    // fit.
    Run("update tblefatura set fatirs_no='OTHER'");
    THataForm errors;
    TGnlFat purchase(&errors, GetFatParam(afAFat), afAFat, false, nullptr);
    purchase.Ust.FatIrs_No = QString("T1");
    purchase.Ust.Cari.Vergi_Numarasi = QString("1234567890");
    bool wanted = false;
    // Opens the choice for a typed number and gives the key of the linked e-document, or 0. The
    // screen writes into `purchase`, so a changed number or link stays there for the next call.
    const auto chosen = [&](const QString& typed) {
        purchase.Ust.Gib_Fatirs_No = typed;
        const bool found = OpenScreen(
            TDocScreen::EDocumentChoice, {.owner = nullptr, .document = purchase, .wanted = wanted});
        return found ? purchase.fFatnoLinkedEfatnoId : 0;
    };
    int asked = 0;
    bool next = false;  // to the row below
    // Counts the lists shown, then presses Enter on the first row, or on the second when `next` is
    // set.
    atWindow = [&](TForm& list) {
        asked++;
        if (next)
            list.Key(VK_DOWN);
        list.Type("\n");
    };
    CHECK(!chosen({}));
    const TSampleReceived first = Receive(FirstInvoice().root);
    const QDateTime itsDay = edoc::Read("select tarih from efatura where inckeyno=$1", {first.key}).Date("tarih");
    const double itsTotal = 2584;

    // A number that was typed is nobody else's: neither on another day, nor for another amount
    purchase.Ust.Tarih = itsDay.addDays(1);
    CHECK(!chosen("ABC") && asked == 0);
    purchase.Ust.GenelToplam = 121.28;
    purchase.Ust.Tarih = itsDay;
    CHECK(!chosen("ABC") && asked == 0);
    purchase.Ust.GenelToplam = itsTotal;
    CHECK(!chosen("ABC") && asked == 1 && purchase.Ust.Gib_Fatirs_No == "ABC");  // "none" stands first
    next = true;
    // The e-document's row is picked, but the question that follows is answered "no", so the typed
    // ABC stays.
    answer = mrNo;
    CHECK(!chosen("ABC") && asked == 2 && purchase.Ust.Gib_Fatirs_No == "ABC");
    answer = mrYes;
    // After "yes" the link is made and ABC gives way to the e-document's own number.
    CHECK(chosen("ABC") == first.key && purchase.Ust.Gib_Fatirs_No == first.number);

    // Without one the only e-document that fits is taken, another one is offered
    CHECK(chosen({}) == first.key && purchase.Ust.Gib_Fatirs_No == first.number && asked == 3);
    // Neither day nor total fits any more, so the e-document is no longer taken unasked: the list
    // opens, and Enter on its first row takes none.
    purchase.Ust.GenelToplam = 0;
    purchase.Ust.Tarih = itsDay.addDays(1);
    next = false;
    CHECK(!chosen({}) && asked == 4);
    // With `wanted` set the list opens even for a typed number that fits nothing.
    wanted = true;
    CHECK(!chosen("ABC") && asked == 5);
    const TSampleReceived second = Receive(FirstInvoice().root);
    // The full number of an e-document links it at once, with no list, although day and total
    // still differ. `asked` therefore stays at 5.
    CHECK(chosen(second.number) == second.key && asked == 5);
    CHECK(chosen(first.number) == first.key && asked == 5);

    edoc::Run("update tblefatura set fatirs_no='OTHER' where inckeyno=$1", {first.key});  // another user is faster
    // The purchase still holds the link to the first e-document, which has just been taken, so
    // saving it must raise a warning.
    CHECK_RAISES(EKorvanWarning, UpdateEfaturaNo(purchase));

    // His paper waybill is none of the e-waybill that came on the same day, until the user says so
    UblNode waybill = UblNode::Document(UblKind::DespatchAdvice);
    waybill.set("IssueDate", itsDay);
    const TSampleReceived despatch = Receive(waybill);
    purchase.Ust.FtIrSip = afAIrs;
    purchase.Ust.Tarih = itsDay;
    wanted = next = false;
    // Here a match on the day alone opens the list, even with no number typed. The first row
    // leaves the number empty; the second, below, links the waybill.
    CHECK(!chosen({}) && asked == 6 && purchase.Ust.Gib_Fatirs_No.isEmpty());
    next = true;
    CHECK(chosen({}) == despatch.key && asked == 7 && purchase.Ust.Gib_Fatirs_No == despatch.number);
}

static void AWalkInGetsACard(TBasisClass& session)
{
    InvoiceModule()->InitDll(session);
    TTypingUser user{session};
    TGnlFatFrm& form = *user.Open(1);
    // The customer is left empty, so the card comes up while the first line is typed.
    user.Header("A1", "");
    atWindow = [](TForm& window) {
        auto& card = dynamic_cast<TMuhCariForm&>(window);
        card.Isim->SetText("Ali Veli");
        card.chbDBKaydet->SetChecked(true);
        card.chbMuhtelif->SetChecked(true);
        card.Kod->SetText("120300");
        card.TamamBtn->Click();
    };
    user.Line("STK-001", "1", "100");
    CHECK(form.GnlFat->Ust.Tipi == ftMuhtelIf);
    // The join gives a name only if the card was saved and the header carries its code.
    Expect("the header",
        "select cari_isim from tblfatuirs f join tblcasabit c on c.cari_kod=f.cari_kodu where ftirsip='1'", "Ali Veli");
}

static void AProducerReceipt()
{
    TEfaturaManager manager;
    manager.MustahsilToEfatura("ORM000000000002");
    QString shown;
    // The text is copied before the window closes, since the window cannot be asked afterwards.
    atWindow = [&](TForm& window) {
        shown = TextOfHtml(dynamic_cast<TEFaturaGoruntulemeForm&>(window).korEFaturaBrowser->Given());
        window.Close();
    };
    // A key of 0 belongs to no receipt, so nothing is shown and false comes back.
    CHECK(ShowEMustahsilByKey(nullptr, manager.LastKey, true) && !ShowEMustahsilByKey(nullptr, 0));
    CHECK(shown.contains("Çiftçi") && shown.contains("6.656,00") && shown.endsWith("TASLAK"));
}

int main()
{
    // These three live until main returns: the databases, the session of the partner company and
    // the prepared answers are needed by each test.
    const TTwoCompanies companies;
    const SessionScope partner(companies.partner.get());
    const TPreparedAnswers answers(User());
    TSampleInvoice invoice = FirstInvoice();
    invoice.root.setBinary(
        "AdditionalDocumentReference/Attachment/EmbeddedDocumentBinaryObject", "echo", "text/plain", "a.sh");
    const TSampleReceived received = Receive(invoice.root);
    const TEDocumentView view{
        .xml = invoice.root.toXml(), .documentKey = received.key, .envelopeKey = received.envelopeKey};
    // The order matters, as the tests share one database. Printing counts on an empty print log,
    // and ChoosingAmongCards leaves two customers marked that earlier tests may still use.
    Watermarks();
    AProducerReceipt();
    Printing(view);
    FilesAndMail(view, received.number);
    TheAnswer(view);
    AnUnknownSender();
    ChoosingAmongCards();
    ATypedPurchaseFindsItsEInvoice();
    AWalkInGetsACard(*companies.partner);
    return failures;
}
