// A saved document goes out at once; carriers and their templates; test invoices.
#include "module/dispatch/screens/tests/menu_user.h"
#include "module/edoc/dialogs/carrier/carrier_form.h"
#include "module/edoc/dialogs/instant/alias_form.h"
#include "module/edoc/dialogs/instant/code_form.h"
#include "module/edoc/dialogs/instant/instant_form.h"
#include "module/edoc/engine/exchange/tests/trading.h"
#include "module/edoc/screens/carrier/template_form.h"
#include "module/edoc/screens/trial/trial_form.h"
#include "module/invoice/document/links/document_screens.h"
#include "module/invoice/document/storage/stored_state.h"
#include "module/invoice/form/sources/waybill_invoice_tab.h"
#include "module/invoice/form/tests/typing_user.h"
#include "module/invoice/form/totals/totals_tab.h"
#include "module/invoice/posting/tests/sample_document.h"
#include "module/reports/rules/print/print_object.h"
#include "module/reports/rules/print/stored_documents.h"
#include "module/ui/mail/send.h"
#include "platform/system/files.h"
#include "platform/system/suite_libraries.h"
#include "platform/ui/controls/page_view.h"
#include <QDir>

// Builds the sixteen-character number from the fifteen-character one by putting the document's
// year between series and counter: DMF000000000001 dated 2024 gives DMF2024000000001. The last
// nine digits are kept, so the three dropped after the series must be zeros for numbers to stay
// distinct.
static void Save(TSampleDocument& document, const QString& number, const char* customer)
{
    document.First();
    document.Head(qPrintable(number), customer);
    document.fat.Ust.Gib_Fatirs_No = number.left(3) + document.fat.Ust.Tarih.toString("yyyy") + number.right(9);
    // Tell is reached only when saving fails.
    CHECK(document.Save() || document.Tell());
}

// Installs the handler that answers the dialogs of one sending, told apart by their type: the
// alias list, the code from the telephone, and the sending form itself. A dialog of any other type
// ends in a failed reference cast, so tests that expect a further dialog must wrap this handler or
// set another one first. The flag is captured by value because the handler runs after this
// function has returned.
static void ConfirmsSending(TMenuUser& user, bool draftOnly = false)
{
    user.inDialog = [draftOnly](TForm& shown) {
        CHECK_SAME(FormFaults(shown).join('\n'), "");
        if (auto* aliases = dynamic_cast<TfrmAliasList*>(&shown)) {
            aliases->cmbCariAlias->SetItemIndex(1);
            return void(aliases->Click(*aliases->btntamam));
        }
        if (auto* code = dynamic_cast<TTwoFactorAuthPasswordInput*>(&shown)) {
            // The code is read when the dialog appears, from the folder that the setting names at
            // that moment, so the setting must point to the authority's folder by then.
            code->Type(ReadWholeFile(
                QDir(NeededSession().Settings().Text("EFATURA", "TASIMAKLASORU")).filePath("sms/" + DemoTax + ".txt")));
            return void(code->Click(*code->btnOk));
        }
        auto& form = dynamic_cast<TAnlikEBelgeForm&>(shown);
        CHECK(!form.Design->Text().isEmpty());
        form.Boxes[TAnlikEBelgeForm::DraftOnly]->SetChecked(draftOnly);
        form.Click(*form.btnOk);
        // The click alone does not finish the sending; messages are pumped until the form reports
        // its result.
        while (form.ModalResult != mrOk)
            ProcessMessages();
    };
}

// The check says only that the screen did its work. A refused or failed sending passes it too, so
// callers look at what the user was told and at the tables.
static void SendNow(TMenuUser& user, TGnlFat& saved, bool draftOnly = false)
{
    ConfirmsSending(user, draftOnly);
    CHECK(OpenScreen(TDocScreen::SendEDocument, {.owner = nullptr, .document = saved}));
}

static void Invoices(TMenuUser& user, const TTwoCompanies& companies)
{
    TSampleDocument invoice, draft, archived;
    Save(invoice, "DMF000000000001", "120100");
    // Makes the sending ask for the mailbox. The alias stored with the customer on the next line
    // is another one than the handler picks, so arrival at the partner proves that the choice
    // counted.
    invoice.fat.Prm.ALIASSEC = true;
    edoc::Run("update tblcasabitek set carialias = 'urn:mail:nobody@ortak.example' where cari_kod = '120100'");
    SendNow(user, invoice.fat);  // he chooses the registered mailbox
    CHECK_SAME(user.told.join('|'), "");
    // The partner's own transfer is run, so that arrival is proved at the receiving end and not
    // from the sender's tables.
    CHECK_SAME(companies.InPartner(Transfer), "0 1");
    // A second sending of the same invoice must be refused with a message.
    SendNow(user, invoice.fat);
    user.Heard("ama gönderilmedi");

    Save(draft, "DMF000000000002", "120100");
    SendNow(user, draft.fat, true);
    // In order of creation, the first invoice has its envelope (f) and the draft has none (t). Two
    // rows also show that the refused repeat added nothing.
    CHECK_SAME(Cells("select zarfid is null from tblefatura order by inckeyno"), "f|t");
    // Later tests send to the same customer and must not meet this alias.
    edoc::Run("update tblcasabitek set carialias = null");

    Save(archived, "DMA000000000001", "120101");
    // Nothing can be created below /dev/null, which is no directory, so the delivery fails
    // whatever rights the test runs with.
    WriteSetting("EFATURA", "TASIMAKLASORU", "/dev/null/nowhere");
    SendNow(user, archived.fat);
    user.Heard("gönderilemedi");
    // The archive record stays although its delivery failed.
    CHECK_SAME(Cells("select count(*) from tblearsiv"), "1");
    // Put back for the tests that follow, which exchange files and read the telephone code through
    // this folder.
    WriteSetting("EFATURA", "TASIMAKLASORU", companies.authority.path());
}

// The authority's portal takes an invoice with the code that it sends to the taxpayer's telephone.
static void ByThePortal(TMenuUser& user)
{
    TSampleDocument invoice;
    Save(invoice, "DMA000000000002", "120101");
    // The switches are set in the parameters that the document already holds, and the one for the
    // portal also in the table.
    invoice.fat.Prm.EARSIVUYGULANSIN = 'H';
    invoice.fat.Prm.GIBEArsiv = 'E';
    edoc::Run("update tblearsivprm set gibearsiv = 'E'");
    SendNow(user, invoice.fat);
    CHECK_SAME(user.told.join('|'), "");
    // Asked by number, because the table still holds the archive invoice whose delivery failed in
    // Invoices.
    CHECK_SAME(Cells("select responsecode from tblearsiv where fatirs_no = 'DMA000000000002'"), "40");
    edoc::Run("update tblearsivprm set gibearsiv = 'H'");
}

// Stores the carrier template KAMYON, fills a waybill from it, and follows the plate and the
// driver into the sent XML and onto paper. SentAndInvoiced and ClerkSends fetch the same template,
// so this has to run before them.
static void Waybill(TMenuUser& user)
{
    auto& templates = user.Open<TEIrsEkBilgiSablonForm>(135);
    CHECK(TypeInto("TEMPLATEID", "KAMYON\n") && TypeInto("PlakaNo", "34KRV101\n"));
    CHECK(TypeInto("Driver1Name", "Hasan\n") && TypeInto("Driver1Surname", "Demir\n"));
    CHECK(TypeInto("Driver1ID", "11111111110\n"));
    // The carrier's tax number comes from this customer; the check of carriervkn further down
    // rests on it.
    templates.Carrier.TakeCustomer("120100");
    templates.Tanim->Post();
    templates.Close();
    ProcessMessages();

    TSampleDocument waybill(afSIrs);
    waybill.fat.Ust.EBelgeKont = 1;
    user.inDialog = [](TForm& shown) {
        auto& form = dynamic_cast<TEIrsEkBilgiForm&>(shown);
        CHECK_SAME(FormFaults(form).join('\n'), "");
        form.TEMPLATEID->SetText("KAMYON");
        form.btnSablondanGetir->Click();
        // Ticked without a number, this box must keep the form from being accepted; the second
        // click clears it and the next confirmation goes through.
        form.Click(*form.chbMatbu);
        form.Click(*form.TamamBtn);
        CHECK(form.ModalResult != mrOk);  // the printed form has no number
        form.Click(*form.chbMatbu);
        form.Click(*form.TamamBtn);
    };
    // The details are given before Save gives the waybill its number and customer, and must
    // outlast that step to appear in the XML.
    CHECK(OpenScreen(TDocScreen::CarrierDetails, {.owner = nullptr, .document = waybill.fat}));
    Save(waybill, "DMI000000000001", "120100");
    SendNow(user, waybill.fat);
    CHECK_SAME(user.told.join('|'), "");
    const QString sent = Cells("select xmlveri from tblefatura where ftirsip = '3' and zarfid is not null");
    // The angle brackets make sure that plate and name are the whole text of an element, not part
    // of a longer one.
    CHECK(sent.contains(">34KRV101<") && sent.contains(">Hasan<"));
    // Printing starts from the stored document, not from the object in memory, so it also shows
    // that the carrier details were saved.
    const auto printed = LoadForPrinting(afSIrs, {"DMI000000000001", "120100"});
    TFaturaBasimObj paper(*printed);
    paper.StreamSupport = true;
    CHECK(paper.Print());
    for (const char* text : {"E-İRSALİYE", "Araç Plakası | 34KRV101", "Şoför | Hasan Demir", "ETTN: "})
        CHECK(paper.HTMLContent.contains(text));
    // No number is asked for: at this point the table has the row of this one waybill.
    CHECK_SAME(Cells("select carriervkn from tbleirsek"), PartnerTax);

    // Once the waybill is sent, its details open but cannot be confirmed. The handler cancels, and
    // the screen therefore returns false.
    user.inDialog = [](TForm& shown) {
        CHECK(!dynamic_cast<TEIrsEkBilgiForm&>(shown).TamamBtn->Enabled());
        shown.ModalResult = mrCancel;
    };
    CHECK(!OpenScreen(TDocScreen::CarrierDetails, {.owner = nullptr, .document = waybill.fat}));
}

// One click saves the waybill, sends it, and goes on to its invoice; one key makes that and sends it, too.
static void SentAndInvoiced(TMenuUser& user)
{
    TTypingUser clerk{NeededSession()};
    TGnlFatFrm& form = *clerk.Open(3);
    // The form may start on its order page. The button leads on from there, so that typing the
    // header begins at the same place either way.
    if (form.SayfaKontrol->ActivePage() == form.SipTS)
        clerk.Enter("SipAktarBtn", "\n");
    // Finds the box by its component name. The cast is not checked at run time, so the name must
    // belong to a check box of this form.
    const auto tick = [&](const char* box, bool on = true) {
        static_cast<TCheckBox*>(form.FindComponent(box))->SetChecked(on);
    };
    clerk.Header("DMI000000000002", "120100");
    tick("Ebelge");
    clerk.Line("STK-001", "1", "100");
    clerk.Totals();
    // Answers the carrier dialog only. ConfirmsSending replaces it before the click that sends, so
    // the details must be complete by then.
    user.inDialog = [](TForm& shown) {
        auto& carrier = dynamic_cast<TEIrsEkBilgiForm&>(shown);
        carrier.TEMPLATEID->SetText("KAMYON");
        carrier.btnSablondanGetir->Click();
        carrier.Click(*carrier.TamamBtn);
    };
    CHECK(OpenScreen(TDocScreen::CarrierDetails, {.owner = &form, .document = *form.GnlFat}));
    tick("chkEIrsTaslakOlus", false);  // proposed: he would look at the draft first
    tick("chkSendEBelge");
    ConfirmsSending(user);
    form.IrsFat->FaturalastirBtn->Click();
    // count(zarfid) skips nulls, so a waybill kept as a draft would give 0 here.
    CHECK_SAME(Cells("select count(zarfid) from tblefatura where fatirs_no = 'DMI000000000002'"), "1");
    // After the click the form is locked, and the document in memory must match the stored one.
    CHECK(!form.FEnable && IsStoredAsKnown(*form.GnlFat));
    form.IrsFat->YenFatNo->SetText("DMF000000000020");
    // VK_F1 + 8 is F9. The handler set for the waybill is still in place and confirms the sending
    // of the invoice as well.
    form.Key(VK_F1 + 8);
    CHECK_SAME(Cells("select ftirsip from tblfatuirs where fatirs_no = 'DMF000000000020'"), "1");
    CHECK_SAME(Cells("select count(zarfid) from tblefatura where fatirs_no = 'DMF000000000020'"), "1");
}

static const char* const sent = "select count(zarfid) from tblefatura where fatirs_no = 'DMF000000000030'";
// Filled by the mailing function below. That one is registered as a plain function pointer, which
// cannot capture, so its findings go through this static.
static QStringList sentWhenMailed;

// F9 saves the invoice among its totals and sends it; only then is it printed, and the customer hears of it. Later it
// sends the one that is shown, once.
static void OneKeySends(TMenuUser& user)
{
    // Leaves the customer with a single address, so that exactly one mail is expected.
    edoc::Run("delete from tblcariemail");
    edoc::Run("insert into tblcariemail (cari_kod, aktif, yetkilikisi, email, islemtipi) values"
              " ('120100', 1, 'Ali', 'ali@ortak.example', 'Z')");
    const MailScope mailOn(true);
    RegisterExport(
        "EPosta", "EPostaGonder", +[](TBasisClass&, const TEPosta&) {
            // Notes how many envelopes the invoice has at the moment of mailing: 0 would mean that
            // the mail went out before the sending.
            sentWhenMailed += Cells(sent);
            return true;
        });
    TTypingUser clerk{NeededSession()};
    clerk.Open(1);
    clerk.Header("DMF000000000030", "120100");
    clerk.Line("STK-001", "1", "100");
    clerk.Totals();
    clerk.Form()->Toplamlar->Basim->SetChecked(true);
    ConfirmsSending(user);
    QString paper;
    // Wraps the sending handler: the print preview is recognised by its component Sayfa and read
    // here, and other dialogs go on to the earlier handler. That one is copied into the capture
    // before the assignment overwrites it.
    user.inDialog = [&, sends = user.inDialog](TForm& shown) {
        const auto* preview = dynamic_cast<TPageView*>(shown.FindComponent("Sayfa"));
        if (!preview)
            return sends(shown);
        paper = preview->Pages().at(0).PlainText();
        shown.Close();
    };
    clerk.Form()->Key(VK_F1 + 8);
    CHECK_SAME(Cells(sent), "1");
    // One entry with the value 1: mailed once, and after the sending. Two mails would give "1 1".
    CHECK_SAME(sentWhenMailed.join(' '), "1");
    CHECK(paper.contains("E-FATURA") && paper.contains("ETTN: ") && !paper.contains("GÖNDERİLMEDİ"));
    // The same key on the invoice opened again must be refused, and the count of envelopes stays
    // at 1.
    clerk.Open(1);
    clerk.Enter("Numara", "DMF000000000030\n");
    clerk.Form()->Key(VK_F1 + 8);
    user.Heard("e-belgesi var");
    CHECK_SAME(Cells(sent), "1");
}

// Who may enter documents, and not change saved ones, sends them from each of their pages. The driver that he names
// then changes no waybill.
static void ClerkSends(TMenuUser& user)
{
    // The rights are taken away for good, which is why main runs this test last.
    edoc::Run("update tblkullanp set adminmi = 'H' where kullanici_no = " + QString::number(NeededSession().User()));
    edoc::Run("delete from tblkullanprogp");
    edoc::Run("insert into tblkullanprogp (kullanici_no, sube_kodu, modul_no, program_no, sorgu, kayit)"
              " select -1, 0, 1, p, 'E', 'E' from unnest(array[1, 3, 80, 124]) p");
    TTypingUser clerk{NeededSession()};
    const auto open = [&](int program) {
        clerk.Open(program);
        if (clerk.Form()->SayfaKontrol->ActivePage() == clerk.Form()->SipTS)
            clerk.Enter("SipAktarBtn", "\n");
    };
    // Enters a document, saves it, opens it again and moves on by the given number of pages before
    // pressing F9. The number is also the index into the three pages below, so it must lie between
    // 0 and 2; 1 means the lines, 2 the totals.
    const auto send = [&](int program, const char* number, int pages) {
        open(program);
        clerk.Header(number, "120100");
        if (program == 3)
            clerk.Form()->Ebelge->SetChecked(true);
        clerk.Line("STK-001", "1", "100");
        clerk.Totals();
        clerk.Form()->Toplamlar->chkEIrsTaslakOlus->SetChecked(false);
        clerk.Confirm();
        open(program);
        clerk.Enter("Numara", QString(number) + '\n');
        for (int page = 0; page < pages; page++)
            clerk.Totals();
        const TTabSheet* const pagesOf[] = {
            clerk.Form()->UstTS.get(), clerk.Form()->KalemTS.get(), clerk.Form()->KayitTS.get()};
        CHECK(clerk.Form()->SayfaKontrol->ActivePage() == pagesOf[pages]);
        ConfirmsSending(user);
        // A waybill asks for its carrier before it is sent. That dialog is answered here, the rest
        // by the handler of ConfirmsSending.
        user.inDialog = [sends = user.inDialog](TForm& shown) {
            auto* carrier = dynamic_cast<TEIrsEkBilgiForm*>(&shown);
            if (!carrier)
                return sends(shown);
            carrier->TEMPLATEID->SetText("KAMYON");
            carrier->btnSablondanGetir->Click();
            carrier->Click(*carrier->TamamBtn);
        };
        clerk.Form()->Key(VK_F1 + 8);
        CHECK_SAME(Cells(QString("select count(zarfid) from tblefatura where fatirs_no = '%1'").arg(number)), "1");
    };
    send(1, "DMF000000000040", 1);
    send(1, "DMF000000000041", 2);
    send(3, "DMI000000000040", 2);
    CHECK_SAME(Cells("select dperson1firstname from tbleirsek where fatirs_no = 'DMI000000000040'"), "Hasan");
}

// Copies the invoice that Invoices has sent, so it depends on that test having run.
static void TestInvoices(TMenuUser& user)
{
    auto& form = user.Open<TfrmEfatTestForm>(88);
    // The number is set in full, because the button loads by the text as it stands.
    form.Numara->SetText("DMF000000000001");
    form.Adet->SetText("3");
    form.Click(*form.BitBtn1);
    user.Heard("oluşturuldu");
    // Three copies and the draft from Invoices make 4 invoices without an envelope. Counting
    // distinct numbers proves that each copy got its own.
    CHECK_SAME(
        Cells("select count(distinct gib_fatirs_no) from tblefatura where ftirsip = '1' and zarfid is null"), "4");
}

int main()
{
    const TTwoCompanies companies;
    TMenuUser user;
    Invoices(user, companies);
    ByThePortal(user);
    Waybill(user);
    TestInvoices(user);
    SentAndInvoiced(user);
    OneKeySends(user);
    ClerkSends(user);
    // Freed while the companies and the user still exist; both go only when main returns.
    TFaturaMainForm::Of(NeededSession()).Free();
    return failures;
}
