// A user collects and pays: with an invoice, with a waybill's invoice, and from the menu.
#include "module/banking/dialogs/accounts/rate_dialog.h"
#include "module/banking/dialogs/cheques/completion_form.h"
#include "module/banking/dialogs/cheques/protested_payment.h"
#include "module/banking/dialogs/cheques/slip_form.h"
#include "module/banking/dialogs/contracts/contract_form.h"
#include "module/banking/dialogs/open_items/closing_form.h"
#include "module/banking/dialogs/payments/collection_form.h"
#include "module/banking/dialogs/payments/document_payment.h"
#include "module/banking/dialogs/payments/payment_form.h"
#include "module/banking/engine/cheques/deletion.h"
#include "module/banking/engine/cheques/tests/sample_slips.h"
#include "module/banking/engine/transfers/tests/sample_transfer.h"
#include "module/banking/rules/cards/payment_lines.h"
#include "module/core/settings/param_rows.h"
#include "module/core/settings/special_params.h"
#include "module/invoice/dialogs/returns/refund_form.h"
#include "module/invoice/form/sources/waybill_invoice_tab.h"
#include "module/invoice/form/tests/dialog_user.h"
#include "module/invoice/form/totals/totals_tab.h"
#include "module/ui/links/form_link.h"
#include "module/reports/engine/accounts/audits.h"
#include "platform/database/test_database.h"
#include "platform/ui/controls/page_view.h"
#include "suite/mail/tests/smtp_server.h"

// Types, clicks and saves like a user in the collection and payment forms, and compares what the
// database then holds with expected text. main opens one session and runs the scenarios in turn on
// the same data, so several depend on rows, parameters and numbers that earlier ones left, and
// their order matters. A handler given to user.At answers a form that a later step opens, such as
// user.Confirm or a click on a button. TypeRow types a row until it is in the list, and Refused
// checks a refusal and clears the row for the next try.
enum { cash, card, transfer };
// Rows in the order of their keys as one text, such as "NAKİT 100,POS 600 411111******1111"; the
// card number is left out where there is none.
static const char* const kRows =
    "select string_agg(sozkodu||' '||tutar::float||coalesce(' '||kartno,''),',' order by inckeyno) from tahsilat";
// Debit less credit over the whole table: a collection of 250 alone gives -250, and an empty table
// 0. Scenarios therefore clear the table, or count on what the one before has left.
static const char* const kBalance = "select coalesce(sum(borc-alacak),0)::float from cahar";

// The kind, then Enter after Enter through the fields, until the row is saved or one of them refuses.
static void TypeRow(TQuickCashForm& form, int kind, std::initializer_list<std::pair<const char*, const char*>> fields)
{
    form.FocusControl(form.Kinds);
    form.Kinds->UserSelect(kind);
    // A field that does not take its text ends the row without Enter, so the check that follows in
    // the scenario fails.
    for (const auto& [field, text] : fields)
        if (!TypeInto(field, text))
            return;
    const size_t before = form.Rows().size();
    // Twelve presses are the limit, since a refused row would hold the loop for good. The list
    // growing is the sign of success, so this serves new rows, not changed ones.
    for (int i = 0; i < 12 && form.Rows().size() == before; i++) {
        form.Type("\n");
        ProcessMessages();
    }
}

static bool Refused(TQuickCashForm& form, TWinControl* field, const char* why)
{
    // Both must hold: the focus is back in the field that is wrong, and the message names the
    // reason. Otherwise the place and the message are printed.
    const bool told = form.ActiveControl() == field && form.lblInfo1->Caption().contains(why);
    if (!told)
        std::printf("at %s: %s\n", qPrintable(form.ActiveControl()->Name()), qPrintable(form.lblInfo1->Caption()));
    // Drops the refused row, so that its text does not reach the next one.
    form.KorDSMes(naCancel);
    ProcessMessages();
    return told;
}

// Prepares a document for 10 pieces at 100, which comes to 1200 with tax, the total that the
// scenarios divide. It stops at the totals; the payment form opens once the scenario confirms.
static void ClosedDocument(TDialogUser& user, int program, const char* number, const char* customer = "120001")
{
    user.told.clear();
    user.Open(program);
    user.Header(number, customer);
    user.Form()->Tipi->SetItemIndex(0);
    // Called by hand after the index is set, so that the form acts on the kind as it does after a
    // user's choice.
    user.Form()->Tipi->OnChange(user.Form()->Tipi);
    user.Line("STK-001", "10", "100");
    user.Totals();
}

// Opens a saved invoice by its number and goes on to the totals, from where confirming leads to
// its payment again.
static void Reopen(TDialogUser& user, const char* number)
{
    user.told.clear();
    user.Open(1)->Type(number);
    user.Form()->Type("\n");
    user.Enter("Kod");
    user.Totals();
}

// The numbers of the documents in which the audit finds something, in one line; empty means that
// there is no fault.
static QString AuditedFaults()
{
    QStringList faults;
    TXQuery q;
    for (q.RecSQL(AuditStatement({}, true, true)); !q.Eof(); q.Next())
        if (FirstAuditFault(q))
            faults += q.FieldByName("FATIRS_NO").AsString();
    return faults.join(' ');
}

static void CollectInvoice(TDialogUser& user, QString& printed)
{
    TTestSmtpServer mail;
    // Leaves one address with one kind of mail, which is why exactly one mail is expected after
    // the save.
    Run("update tblcariemail set islemtipi='I', dizaynbilgileri=null where email='muhasebe@musteri.example'; delete "
        "from tblcariemail where "
        "islemtipi<>'I'");
    // H1 is the one that fits. Each of the next three differs in one column: another customer,
    // terskayit, ba. H5, below, still waits for approval.
    Run("insert into tblbnklogtra (referansno,sube_kodu,islemtipi,karsiheskod,tutar,terskayit,ba) values"
        " ('H1',0,0,'120001',500,'H','B'), ('H2',0,0,'320001',500,'H','B'), ('H3',0,0,'120001',500,'E','B'),"
        " ('H4',0,0,'120001',500,'H','A')");
    Run("insert into tblbnklogtra (referansno,sube_kodu,islemtipi,karsiheskod,tutar,ba,onaytipi) values"
        " ('H5',0,0,'120001',500,'B','I')");
    Run("delete from korvan.prgozelprm where anahtar='KREDIKARTIKONTROLETME'");  // card numbers are checked
    // The session holds parameters in memory; without this it would go on with those from before
    // the update.
    NeededSession().ParamDoldur();
    ClosedDocument(user, 1, "1");
    user.At<TfrmHizliTahsilat>([&](TfrmHizliTahsilat& form) {
        TypeRow(form, cash, {{"Tutar", "100"}});
        TypeRow(form, card, {{"TahsilatTipi", "YOK"}});
        CHECK(Refused(form, form.Code, "sözleşmesi yok"));
        TypeRow(form, card, {{"TahsilatTipi", "POS"}, {"TaksitSayisi", "13"}});
        CHECK(Refused(form, form.TaksitSayisi, "13 taksitle"));
        TypeRow(form, card,
            {{"TahsilatTipi", "POS"}, {"TaksitSayisi", "3"}, {"Tutar", "600"}, {"KartNo", "4111111111111112"}});
        CHECK(Refused(form, form.KartNo, "geçersiz"));
        // An empty reference is refused too, though only when the row is saved, as leaving an
        // empty field is allowed.
        for (const auto& [reference, why] :
            {std::pair("", "doldurun"), {"H2", "H2"}, {"H3", "H3"}, {"H4", "H4"}, {"H5", "H5 havalesi henüz onay"}}) {
            TypeRow(form, transfer, {{"TahsilatTipi", reference}});
            CHECK(Refused(form, form.Code, why));
        }
        Press(form, *form.btnTamam);  // refused rows open no way out
        CHECK(user.Heard("tutmuyor") && form.ModalResult == mrNone);
        TypeRow(form, card,
            {{"TahsilatTipi", "POS"}, {"TaksitSayisi", "3"}, {"Tutar", "600"}, {"KartNo", "4111111111111111"}});
        // 1200 less 100 in cash and 600 by card leaves 500, which H1 then covers.
        CHECK(form.sbInfo->Panel(3) == "Kalan Tutar: 500,00");
        TypeRow(form, transfer, {{"TahsilatTipi", "H1"}});
        // Up to here the rows exist in the form alone; the table must still be empty.
        Expect("nothing before the save", "select count(*) from tahsilat", "0");
        form.chkBasim->SetChecked(true);
        Press(form, *form.btnTamam);
    });
    user.Confirm();
    CHECK(user.told.isEmpty() || !std::puts(qPrintable(user.told.join(' '))));
    Expect("rows", kRows, "NAKİT 100,POS 600 411111******1111,H1 500");
    // 1200 less the 700 of cash and card leaves 500: H1 was put in by hand, without the line on
    // the account that a real transfer brings.
    Expect("the transfer credits the rest by itself", kBalance, "500");
    CHECK(AuditedFaults().isEmpty());  // the bank's share of the card payment is no fault
    Expect("closed", "select string_agg(tutar::float::text,' ' order by alacakno) from ozelhesap", "100 600");
    CHECK(printed.contains("TAHSİLAT MAKBUZU") && printed.contains("411111******1111") && printed.contains("1.200,00"));
    const std::vector<TReceivedMail> sent = mail.Take();
    CHECK(sent.size() == 1 && sent[0].Parts().value(0).contains("600,00"));
    // Switches the mails off again, as the server ends with this scenario.
    Run("update tblparam set epostavar='H'");
    NeededSession().ParamDoldur();
}

static void CorrectAndCancel(TDialogUser& user)
{
    // The smallest key is that of the cash row, which is corrected below and must not be stored as
    // a new one.
    const QString first = Value("select min(inckeyno) from tahsilat");
    Reopen(user, "1");
    user.At<TfrmHizliTahsilat>([&](TfrmHizliTahsilat& form) {
        form.KorDSMes(naFirst);
        form.FocusControl(form.Tutar);
        form.KorDSMes(naNext);
        CHECK(form.Tutar->AsFloat() > 0 && form.Tutar->SelText() == form.Tutar->Text());  // a digit replaces it
        // The card row was opened by going to the next one, so it is the one deleted. 600 is then
        // missing, and cash raised from 100 to 700 makes up the 1200 together with H1.
        Press(form, *form.btnSil);
        form.KorDSMes(naFirst);
        form.Tutar->SetFloat(700);
        Press(form, *form.btnTamam);  // takes the row that is being changed
    });
    user.Confirm();
    Expect("corrected", kRows, "NAKİT 700,H1 500");
    Expect("the row keeps its key", "select min(inckeyno) from tahsilat", first);
    // With the card row its lines at the bank must have gone, too.
    Expect("bank", "select count(*) from bnkhestra", "0");

    // H1 still belongs to invoice 1, so a second invoice cannot have it. The row of 1 is there to
    // make leaving the form ask first.
    ClosedDocument(user, 1, "2");
    user.At<TfrmHizliTahsilat>([&](TfrmHizliTahsilat& form) {
        TypeRow(form, transfer, {{"TahsilatTipi", "H1"}});
        CHECK(Refused(form, form.Code, "başka bir tahsilatta"));
        TypeRow(form, cash, {{"Tutar", "1"}});
        Press(form, *form.btnIptal);
        CHECK(user.Heard("Kaydetmeden"));
    });
    user.Confirm();
    user.Open(1);
    TSampleDocument invoice;
    CHECK((invoice.Load("000000000000001") && invoice.fat.Iptal(nullptr, true, false, true, fiDefault))
        || invoice.Tell());
    // Adds up three tables in one number: after the cancellation neither collections nor closings
    // nor account lines may remain.
    Expect("cancelled", "select (select count(*) from tahsilat)+(select count(*) from ozelhesap)+count(*) from cahar",
        "0");
}

// The transfer keeps its amount and stays, as long as the invoice counts on it.
static void CollectedTransfer(TDialogUser& user)
{
    // True only for a warning that names invoice 9. A warning for another reason gives false, and
    // any other exception ends the test.
    const auto refused = [](const auto& deed) {
        try {
            deed();
            return false;
        } catch (const EKorvanWarning& refusal) {
            return QString::fromUtf8(refusal.what()).contains("000000000000009");
        }
    };
    // Saved by the transfer module, unlike H1, so it has its own line on the account. The balance
    // below is therefore 0 and not 1200.
    THavaleKaydi came =
        SaveNewTransfer(SampleTransfer({.Tutar = 1200, .KarsiHesKod = "120001"}, {.Gelen = true})).Kayit;
    ClosedDocument(user, 1, "9");
    user.At<TfrmHizliTahsilat>([&](TfrmHizliTahsilat& form) {
        TypeRow(form, transfer, {{"TahsilatTipi", qPrintable(came.ReferansNo)}});
        Press(form, *form.btnTamam);
    });
    user.Confirm();
    Expect("paid by the transfer", kBalance, "0");
    // A new slip number leaves the amount alone and is allowed. Changing the amount, reversing and
    // cancelling would each take the money from the invoice.
    came.DekontNo = "D2";
    CorrectTransfer(came);
    came.Tutar = 1000;
    CHECK(refused([&] { CorrectTransfer(came); }));
    CHECK(refused([&] { ReverseTransfer(came.ReferansNo, Today()); }));
    CHECK(refused([&] { CancelTransfer(came.ReferansNo); }));
    user.Open(1);
    TSampleDocument invoice;
    // With the invoice cancelled nothing counts on the transfer any more, and the call that was
    // refused before must now succeed.
    CHECK(invoice.Load("000000000000009") && invoice.fat.Iptal(nullptr, true, false, true, fiDefault));
    CancelTransfer(came.ReferansNo);
    Expect("both are gone", "select count(*) from cahar", "0");
}

// A cheque that he gave before, and a note that he gives now: each has credited him by its own slip.
static void CollectChequeAndNote(TDialogUser& user)
{
    // Adds cheques and notes to the kinds that the form offers; the end of the scenario takes it
    // back.
    Parameter("hiztahodetipkullan='E'");
    // These become A11 for 700 and A12 for 50. The update below marks A12 as paid, so it must be
    // refused later.
    EnterPapers({{700}, {50, 30, 0, 0, {}, "120002"}});
    Run("update tblmcek set sc_sondur='O' where tutar=50");
    BordroTamamlamaIsle(BordroVarsayilanlari(mdMusteriCek, SampleSlip));
    // A13 came from another customer, A14 waits for approval, the slip of A15 was never completed.
    EnterPapers({{1200, 30, 0, 0, {}, "120002"}}, mdMusteriCek, "A00000000000002");
    EnterPapers({{1200}}, mdMusteriCek, "A00000000000003");
    EnterPapers({{1200}}, mdMusteriCek, "A00000000000004");
    // The fourth slip is left out on purpose, so that A15 has no credit on the account.
    for (const char* slip : {"A00000000000002", "A00000000000003"})
        BordroTamamlamaIsle(BordroVarsayilanlari(mdMusteriCek, slip));
    Run("update tblcahar set onaytipi='I' where belge_no in ('A00000000000014', 'A00000000000003')");
    ClosedDocument(user, 1, "12");
    // The button for a new note, pressed further below, opens these two forms in turn. The
    // handlers must be there before it is.
    user.At<Tbortam>([](Tbortam& form) { Press(form, *form.tamam); });
    user.At<TMusGiris>([](TMusGiris& form) {
        CHECK(form.sc_verenk->Text() == "120001");
        TypeInto("vadetrh", qPrintable(DateText(Today().addDays(30))));
        TypeInto("tutar", "500");
        form.Event([&] { form.giriz_input->Post(); });
        ProcessMessages();
    });
    user.At<TfrmHizliTahsilat>([&](TfrmHizliTahsilat& form) {
        // With the parameter on, position 2 is a cheque and 3 a note, so the names at the top of
        // the file do not fit here.
        enum { cheque = 2, note };
        for (const char* number : {"A12", "A99"}) {  // paid by now; there is none
            TypeRow(form, cheque, {{"TahsilatTipi", number}});
            CHECK(Refused(form, form.Code, "beklemede değil"));
        }
        for (const char* number : {"A13", "A14", "A15"}) {
            TypeRow(form, cheque, {{"TahsilatTipi", number}});
            CHECK(Refused(form, form.Code, "bu cariye alacak"));
        }
        TypeRow(form, cheque, {{"TahsilatTipi", "A11"}});
        form.FocusControl(form.Kinds);
        form.Kinds->UserSelect(note);
        Press(form, *form.btnCekSen);
        // The note that was just entered comes back with number and amount. The amount is closed
        // because it belongs to the note; with the cheque of 700 it makes 1200.
        CHECK(form.Code->Text() == "S00000000000001" && form.Tutar->AsFloat() == 500 && !form.Tutar->Enabled());
        Press(form, *form.btnTamam);
    });
    user.Confirm();
    // The short A11 is stored as its full number.
    Expect("rows", kRows, "A00000000000011 700,S00000000000001 500");
    // Cheque and note have credited 700 and 500 by their slips. If the collection credited them as
    // well, the second number would be 2400. Lines that wait for approval are left out.
    Expect("credited once",
        "select trim_scale(sum(borc))||' '||trim_scale(sum(alacak)) from cahar where cari_kod='120001' and onaytipi is "
        "distinct from 'I'",
        "1200 1200");

    // Another invoice cannot have them, and their slips stay.
    ClosedDocument(user, 1, "13");
    user.At<TfrmHizliTahsilat>([&](TfrmHizliTahsilat& form) {
        TypeRow(form, 2, {{"TahsilatTipi", "A11"}});
        CHECK(Refused(form, form.Code, "başka bir tahsilatta"));
        Press(form, *form.btnIptal);
    });
    user.Confirm();
    // While invoice 12 is paid by the note, the slip of the note cannot be deleted; after the
    // cancellation further below it can.
    bool refused = false;
    try {
        AlindiBordroSil(mdMusteriSenet, "S00000000000001");
    } catch (const EKorvanWarning& refusal) {
        refused = QString::fromUtf8(refusal.what()).contains("Bir faturanın tahsilatında");
    }
    CHECK(refused);
    user.Open(1);
    Run("update tblmcek set sc_sondur='O'");  // the bank has collected it since
    {
        TSampleDocument corrected;
        CHECK(corrected.Load("000000000000012"));
        // Only the note of the invoice changes. Saving must not test again whether the cheque is
        // still waiting, which it no longer is.
        corrected.fat.Ust.Aciklama = "Not";
        CHECK(corrected.Save() || corrected.Tell());
        Expect("as before", kRows, "A00000000000011 700,S00000000000001 500");
    }
    TSampleDocument invoice;
    CHECK(invoice.Load("000000000000012") && invoice.fat.Iptal(nullptr, true, false, true, fiDefault));
    AlindiBordroSil(mdMusteriSenet, "S00000000000001");
    // The next scenarios add up whole tables, so nothing of this one may stay.
    Run("delete from tblcahar; delete from tblmcek");
    Parameter("hiztahodetipkullan='H'");
}

// Turns the open waybill into an invoice by the tab made for it, with the same number in both
// fields.
static void BillWaybill(TDialogUser& user, const char* invoice)
{
    TIrsFatTab& page = *user.Form()->IrsFat;
    page.FaturalastirBtn->Click();
    page.YenFatNo->SetText(invoice);
    page.GibIrsFat->SetText(invoice);
    page.IrsFatlastirBtn->Click();
    ProcessMessages();
}

static void CollectWaybill(TDialogUser& user)
{
    ClosedDocument(user, 3, "3");
    user.At<TfrmHizliTahsilat>([&](TfrmHizliTahsilat& form) {
        TypeRow(form, cash, {});                     // what is left is proposed
        form.Event([&] { form.KorDSMes(naPost); });  // with no further row F5 saves them all
    });
    BillWaybill(user, "4");
    Expect("the waybill's invoice", kRows, "NAKİT 1200");
    // Both sides are marked as closed: 1200 of the invoice and 1200 of the payment.
    Expect("is closed", "select sum(kapatilmis_tutar)::float from cahar", "2400");
}

static void PayWaybill(TDialogUser& user)
{
    // Clears the account first, because the sum below covers the whole table, and has the
    // supplier's account kept by open items, without which nothing would be closed.
    Run("delete from tblcahar; update tblafatuprm set hizliodeme='E', kapalifaturacari='E';"
        "update tblcasabit set hesaptutmasekli='K' where cari_kod='320001'");
    // The parameters were changed behind the program's back and have to be read anew.
    RefreshFatParams();
    ClosedDocument(user, 4, "6", "320001");
    user.At<TfrmHizliOdeme>([&](TfrmHizliOdeme& form) {
        TypeRow(form, cash, {});
        form.Event([&] { form.KorDSMes(naPost); });
    });
    BillWaybill(user, "7");
    Expect("the purchase is closed", "select sum(kapatilmis_tutar)::float from cahar", "2400");
    Run("update tblafatuprm set kapalifaturacari='H'");
}

static void PayPurchase(TDialogUser& user)
{
    Run("update tblafatuprm set hizliodeme='E'");
    RefreshFatParams();
    ClosedDocument(user, 2, "5", "320001");
    user.At<TfrmHizliOdeme>([&](TfrmHizliOdeme& form) {
        TypeRow(form, card, {{"OdemeTipi", "FKART"}, {"TaksitSayisi", "0"}});
        CHECK(Refused(form, form.TaksitSayisi, "0 taksitle"));
        // The space ticks the points, which sets the instalments to 0. Without points 0
        // instalments are refused, as the row before shows.
        TypeRow(form, card, {{"OdemeTipi", "PKART"}, {"cbPuanKullan", " "}, {"Tutar", "200"}});
        // No amount is typed: the field offers 1200 less 200, and the 1000 falls into two
        // statements of 500.
        TypeRow(form, card, {{"OdemeTipi", "FKART"}, {"TaksitSayisi", "2"}});
        CHECK(!form.IadeOlustur->Visible);
        Press(form, *form.btnTamam);
    });
    // Runs before Confirm opens the payment, so the 1000 goes over the limit of 999. The user is
    // told, and the payment is still saved.
    Run("update tblkrtmasfirma set kartlimiti=999");
    user.Confirm();
    CHECK(user.Heard("Kart limiti aşıldı."));
    Expect("paid", "select string_agg(krtkodu||c_yedek1||tutar::float||' '||kartno,',' order by inckeyno) from odeme",
        "PKARTE200 454360******0026,FKARTH1000 540061******0018");
    Expect("statements", "select string_agg(kartkodu||tutar::float,',') from kartodemetra", "FKART500,FKART500");
    Run("update tblkrtmasfirma set kartlimiti=100000");
}

template <class F> static F& FromMenu(TDialogUser& user, int program)
{
    // Closes what earlier scenarios left open, so that the active form afterwards is the one just
    // opened.
    while (InvoiceModule()->CloseActiveModulForm(user.session))
        ProcessMessages();
    InvoiceModule()->OpenModulProgram(user.session, 6, program);
    ProcessMessages();
    // A cast to a reference throws if another form has come up, so a scenario does not go on with
    // the wrong one.
    return dynamic_cast<F&>(*Screen().ActiveForm());
}

// The proposed number may be typed over. A refusal is read until its cause is gone, and a click leads where it goes.
static void CollectWithTheMouse(TDialogUser& user)
{
    auto& form = FromMenu<TfrmHizliTahsilat>(user, 15);
    CHECK(form.BelgeNo->Text() == "000000000000001" && form.BelgeNo->Focused() && form.BelgeNo->Enabled());
    form.Type("T7\n");
    form.Type("YOK\n");
    CHECK(form.lblInfo1->Caption().contains("tanımlı değil"));
    form.Type("120001\n");
    form.IsTarih->SetText({});
    // With the date empty, a click into the amount leads back to the date. Once it is filled, the
    // same click must arrive and the message must go.
    form.Press(*form.Tutar);
    CHECK(form.IsTarih->Focused() && !form.lblInfo1->Caption().isEmpty());
    form.IsTarih->SetDate(Today());
    form.Press(*form.Tutar);
    CHECK(form.Tutar->Focused() && form.lblInfo1->Caption().isEmpty() && form.BelgeNo->Text() == "T7");
    // Saving without a row gives a message that stays while its cause does, and goes when an
    // amount is entered.
    form.Press(*form.btnTamam);
    form.KorDSMes(naPost);
    CHECK(!form.lblInfo1->Caption().isEmpty());
    form.Press(*form.Tutar);
    form.Type("5\n");
    CHECK(form.lblInfo1->Caption().isEmpty());
    form.KorDSMes(naCancel);
    user.Heard({});
    Press(form, *form.btnSil);
    Press(form, *form.btnIptal);
    CHECK(!user.Heard("Satırlar değişti"));  // nothing is lost
    // Numbers count by value, so 10 comes after 9 and 11 is next, and ELDEN, which has no digits,
    // is passed over. A letter in front and the zeros are kept.
    for (const auto& [typed, next] :
        {std::pair("('9'),('10'),('ELDEN')", "11"), {"('T00000000000009')", "T00000000000010"}}) {
        Run(QString(
            "insert into tblcahar (sube_kodu,cari_kod,ent_ref_key,alacak,belge_no) select 0,'120002','0615X',0.01,"
            "no from (values %1) typed (no)")
                .arg(typed));
        CHECK(YeniKasaFisNo() == next);
    }
    Run("delete from tblcahar where ent_ref_key='0615X'");
}

static void CollectFromMenu(TDialogUser& user)
{
    WriteSetting("KASA", "HIZLITAHSILATFISNO", "");
    auto& form = FromMenu<TfrmHizliTahsilat>(user, 15);
    CHECK(form.BelgeNo->Text() == "000000000000001" && form.Kinds->Items.Count() == 2);
    form.Type("YOK\n");
    CHECK(Refused(form, form.CariKodu, "tanımlı değil"));
    form.CariKodu->SetText("120001");
    TypeRow(form, cash, {{"Tutar", "250"}});
    // A limit of 1 makes saving 250 fail. The form must keep the row, so that it can be saved once
    // the limit is lifted.
    Run("update tblkasamas set kontrolturu='L', kontrolpolitika='D', gelirlimtutar=1");
    form.Guard([&] { Press(form, *form.btnTamam); });
    CHECK(user.Heard("gelir limiti") && form.Rows().size() == 1);  // what was typed stays
    Run("update tblkasamas set kontrolturu=null");
    Press(form, *form.btnTamam);
    Expect("collected", kBalance, "-250");
    // After the save the form stands ready for the next receipt, with the following number and an
    // empty list.
    CHECK(form.BelgeNo->Text() == "000000000000002" && form.Rows().empty());
    // Pressing again must not store anything; the message names the receipt that was just saved.
    Press(form, *form.btnTamam);  // once more than needed
    form.Key(VK_F5);
    CHECK(form.lblInfo1->Caption().contains("000000000000001"));
    form.CariKodu->SetText("120002");
    // Going on to the amount fixes the customer, so his field cannot be entered. Cancelling opens
    // it again and empties it.
    form.Press(*form.Tutar);
    CHECK(form.Tutar->Focused() && !form.CariKodu->CanFocus());
    form.Event([&] { form.KorDSMes(naCancel); });  // the wrong customer
    CHECK(form.CariKodu->CanFocus() && form.CariKodu->Text().isEmpty());

    TKorFormLink{.ModulNo = 6, .ProgramNo = 15, .Controls = {{"BelgeNo", "000000000000001"}, {"CariKodu", "120001"}}}
        .LinkExecute();
    ProcessMessages();
    auto& linked = dynamic_cast<TfrmHizliTahsilat&>(*Screen().ActiveForm());
    CHECK(linked.Rows().size() == 1);
    // A stored receipt that is saved without rows is thereby cancelled, and the balance returns to
    // 0.
    Press(linked, *linked.btnSil);
    Press(linked, *linked.btnTamam);
    Expect("cancelled", kBalance, "0");
}

// Who pays a cheque that has bounced: its command saves the receipt, and proposes the only one that he owes. His note
// waits on its own page.
static void PayBouncedCheque(TDialogUser& user)
{
    EnterPapers({{700, 30, 0, 0, {}, "120002"}});
    EnterPapers({{100, 30, 0, 0, {}, "120002"}}, mdMusteriSenet);
    // Both papers of the customer are marked as bounced: the cheque of 700 and the note of 100.
    Run("update tblmcek set sc_sondur='P' where sc_verenk='120002'; update tblmsen set sc_sondur='P'");
    auto& form = FromMenu<TfrmHizliTahsilat>(user, 15);
    form.Type("120002\n");
    // Opening the menu is what sets its commands. Without an amount there is no receipt to pay
    // from, so the command is closed; after the row of 900 it is open.
    form.pmList->OnPopup(form.pmList);
    CHECK(!form.KarlkszekSenetdemesi1->Enabled);
    TypeRow(form, cash, {{"Tutar", "900"}});
    form.pmList->OnPopup(form.pmList);
    CHECK(form.KarlkszekSenetdemesi1->Enabled);
    user.At<TFrmKarsiliksizOdeme>([](TFrmKarsiliksizOdeme& payment) {
        CHECK(payment.neOdenenCekTutar->AsFloat() == 700 && payment.neOdenenSenetTutar->AsFloat() == 100);
        Press(payment, *payment.Tamam);
    });
    form.KarlkszekSenetdemesi1->Click();
    // Of the 900 the cheque takes its 700, and its mark changes back to paid. The note on the
    // other page is not touched.
    Expect(
        "paid", "select sc_sondur||' '||belgetutar::float from mcek join ceksenettahesles on belgeno=sc_no", "O 700");
    // The command has saved the receipt, so the form starts afresh.
    CHECK(form.Rows().empty());
}

// The contract leads the money to the sub-account for payments, which is kept by open items.
static void CollectUnderContract(TDialogUser& user)
{
    // The contract belongs to 120001 and leads payments to 120002, where a debt of 1000 under
    // contract 7 waits to be closed.
    Run("insert into tblbaglanti (baglantino,sube_kodu,cari_kod,status,tipi,tutar,devirkap)"
        " values (7,-1,'120001','A','S',5000,0);"
        "insert into tblcarialtkod values ('120001','FATURA',1), ('120001','120002',2);"
        "update tblcasabit set hesaptutmasekli='K' where cari_kod='120002';"
        "insert into tblcahar (cari_kod,tarih,vade_tarihi,belge_no,hareket_turu,borc,alacak,baglanti_no,onaytipi)"
        " values ('120002',current_date,current_date,'DEVIR','A',1000,0,7,'A')");
    int asked = 0;
    user.At<TBaglantiFrm>([&](TBaglantiFrm& contracts) { asked++, Press(contracts, *contracts.Tamam); });
    user.At<TCOzelFormEx>([](TCOzelFormEx& closing) {
        closing.MarkRow(closing.Borc, *closing.Borc.Rows.at(0));
        Press(closing, *closing.KaydetBtn);
    });
    // Looks at both ends: the credit on the sub-account under the contract, and how much of the
    // old debt is closed. They must show the same amount.
    const auto expect = [](const char* when, const char* amount) {
        Expect(when, "select cari_kod||' '||baglanti_no||' '||alacak::float from cahar where ent_ref_key like '0615%'",
            QString("120002 7 ") + amount);
        Expect(when, "select kapatilmis_tutar::float from cahar where belge_no='DEVIR'", amount);
    };
    auto& form = FromMenu<TfrmHizliTahsilat>(user, 15);
    const QString number = form.BelgeNo->Text();
    form.Type("120001\n");
    TypeRow(form, cash, {{"Tutar", "400"}});
    Press(form, *form.btnTamam);
    expect("under the contract", "400");

    // Opened by the sub-account this time, since that is where the receipt was booked.
    TKorFormLink{.ModulNo = 6, .ProgramNo = 15, .Controls = {{"BelgeNo", number}, {"CariKodu", "120002"}}}
        .LinkExecute();
    ProcessMessages();
    auto& linked = dynamic_cast<TfrmHizliTahsilat&>(*Screen().ActiveForm());
    linked.KorDSMes(naFirst);
    linked.Tutar->SetFloat(300);
    Press(linked, *linked.btnTamam);
    // The closing must follow the correction: 300 and not 400, nor the two together.
    expect("corrected", "300");
    CHECK(asked == 1);  // a stored receipt keeps its contract
    Run("delete from tblbaglanti; delete from tblcarialtkod; delete from tblcahar");
}

static void PayAndRefundFromMenu(TDialogUser& user)
{
    auto& form = FromMenu<TfrmHizliOdeme>(user, 17);
    CHECK(form.lblInfo1->Caption().contains("boş geçmelisiniz"));
    form.Type("T1\n320001\n");
    TypeRow(form, card, {{"OdemeTipi", "FKART"}, {"TaksitSayisi", "3"}, {"Tutar", "900"}});
    Press(form, *form.btnTamam);
    Expect("paid", kBalance, "900");

    // A handler for the list of receipts, which takes the first one with Enter. It stands in front
    // of the others just for this click.
    user.deeds.push_front([](TForm& picker) { return picker.Type("\n"), true; });
    Press(form, dynamic_cast<TControl&>(*form.FindComponent("BelgeNoRhb")));
    user.deeds.pop_front();
    CHECK(form.Rows().size() == 1);
    user.At<TFrmFirmaKKIadeTur>([](TFrmFirmaKKIadeTur& refund) {
        // 300 is accepted. Of the 600 that are left, 600.01 is one hundredth too much, so the form
        // stays open; 100 then makes 400 refunded in all, and 900 goes down to 500.
        for (const auto& [amount, kind] : {std::pair(300.0, 1), {600.01, 0}}) {  // more than is left, also in cash
            refund.neIadeTutar->SetFloat(amount);
            refund.cbIadeTur->UserSelect(kind);
            refund.FocusControl(refund.GolgeText);
            ProcessMessages();
        }
        Press(refund, *refund.TamamBtn);
        CHECK(!refund.ModalResult);
        refund.neIadeTutar->SetFloat(100);
        Press(refund, *refund.TamamBtn);  // what is typed counts
    });
    const auto choose = [&](TMenuItem* item) {
        form.Event([&] { form.pmList->Open(form.List), item->Click(); });
        return item->Enabled;
    };
    // Before the first refund there is nothing to cancel, so that command must still be closed.
    CHECK(!choose(form.IadeIptalEt) && choose(form.IadeOlustur) && user.Heard("İade kaydedildi"));
    Expect("refunded", kBalance, "500");
    // The list of refunds is answered by choosing them all, which brings the balance back to 900.
    user.deeds.push_front([](TForm& list) {
        for (const char* button : {"btnTumunuSec", "btnTamam"})
            Press(list, dynamic_cast<TControl&>(*list.FindComponent(button)));
        return true;
    });
    CHECK(choose(form.IadeIptalEt) && user.Heard("Silme işlemi tamamlandı."));
    Expect("the refund is cancelled", kBalance, "900");
}

// A company with several registers, salespersons and currencies: dollars into the dollar register.
static void CollectDollars(TDialogUser& user)
{
    Run("update tblparam set birden_fazla_kasa='E', plasiyer_var='E', doviz_takibi='E';"
        "insert into tblkasamas (sube_kodu,ksmas_kod,muh_kod,dovizli,doviztipi) values (0,'USD','100-01-001','E',1);"
        "insert into tblcariplasiyer (plasiyer_kodu) values ('PL9');"
        "update tblcasabit set dovizlimi='E', doviz_tipi=1, plasiyer_kodu='PL9' where cari_kod='120001'");
    user.session.ParamDoldur();
    WriteSetting("KASA", "HIZLIKASAACIK", "");
    auto& form = FromMenu<TfrmHizliTahsilat>(user, 15);
    TDialogUser::Look(form);
    form.Type("120001\n");
    // 10 dollars at 42.5 make 425 lira. Choosing the dollar register has opened the two fields
    // that are typed here.
    TypeRow(form, cash, {{"neKasaKod", "USD"}, {"DovizTutari", "10"}, {"Kur", "42,5"}, {"neaciklama", "Avans"}});
    Press(form, *form.btnTamam);
    Expect("register",
        "select concat_ws(' ',tutar::float,doviztut::float,plasiyer_kodu) from kasa where ksmas_kod='USD'",
        "425 10 PL9");
    Expect("account", "select doviz_tutar::float||' '||aciklama from cahar where doviz_turu=1",
        "10 Avans TAHSİLAT USD NAKİT 0");

    WriteSetting("KASA", "CARIDOVIZ", "");  // lira count on his account in dollars, at the rate that the user names
    // The rate agreed with the customer is offered first. The user types 40 instead, so 1000 lira
    // count as 25 dollars on his account.
    Run("insert into tblcarikur (cari_kod,doviz_tipi,bastarih,bittarih,dov_alis,dov_satis) values "
        "('120001',1,current_date,current_date,41,41)");
    user.At<TDoviz_oku_b>([](TDoviz_oku_b& rate) {
        CHECK(rate.kur->AsFloat() == 41);  // agreed with him
        rate.FocusControl(rate.kur);
        rate.kur->SetFloat(40);
        Press(rate, *rate.tamam);
    });
    form.Type("120001\n");
    TypeRow(form, cash, {{"Tutar", "1000"}});
    Press(form, *form.btnTamam);
    // Without the agreed rate, the correction below can get 40 only from the row itself.
    Run("delete from tblcarikur");
    const char* const converted = "select doviz_turu||' '||doviz_tutar::float from cahar where alacak=1000";
    Expect("converted", converted, "1 25");

    user.At<TDoviz_oku_b>([](TDoviz_oku_b& rate) { Press(rate, *rate.tamam); });
    TKorFormLink{.ModulNo = 6,
        .ProgramNo = 15,
        .Controls = {{"BelgeNo", Value("select belge_no from cahar where alacak=1000")}, {"CariKodu", "120001"}}}
        .LinkExecute();
    ProcessMessages();
    auto& again = dynamic_cast<TfrmHizliTahsilat&>(*Screen().ActiveForm());
    again.KorDSMes(naFirst);
    again.neaciklama->SetText("Not");
    // Changing the kind there and back builds the row anew each time, and the note must pass
    // through both.
    for (const int kind : {card, cash})  // it says who paid, in whatever way
        again.Kinds->UserSelect(kind);
    Press(again, *again.btnTamam);
    Expect("with a note", "select aciklama from cahar where alacak=1000", "Not TAHSİLAT 00 NAKİT 0");
    Expect("at the same rate", converted, "1 25");
}

// As the guide has it: number and customer once more, F5, the right amount, F5. The receipt stands in another register
// than the one that is proposed, and its number is typed short.
static void CorrectReceipt(TDialogUser& user)
{
    // Lists register, number, lira, dollars and rate of the valid lines, without leading zeros and
    // without amounts that are zero: "00 71 5" is a receipt of 5 lira.
    const auto expect = [](const char* what, const char* rows) {
        Expect(what,
            "select string_agg(concat_ws(' ', ksmas_kod, ltrim(fisno, '0'), tutar::float, nullif(doviztut, 0)::float,"
            " nullif(kur, 0)::float), ', ' order by fisno) from kasa where gecerli='E'",
            rows);
    };
    // Starts from empty books and default settings, so that the texts below show just what is
    // typed here.
    Run("update tblparam set plasiyer_var='H';"
        "delete from tblkasa; delete from tblcahar; delete from tbltahsilat; delete from tblmuhagec;"
        "delete from korvan.prgozelprm where anahtar in ('CARIDOVIZ', 'HIZLITAHSILATFISNO')");
    user.session.ParamDoldur();
    auto& form = FromMenu<TfrmHizliTahsilat>(user, 15);
    // A null stands for F5. After each text the waiting messages are worked off, since the form
    // moves the focus by them.
    const auto type = [&](std::initializer_list<const char*> keys) {
        for (const char* text : keys) {
            if (text)
                form.Type(text);
            else
                form.Key(VK_F5);
            while (ProcessMessages()) {
            }
        }
    };
    form.KsKodu->SetText("USD");
    // The 100 goes into the foreign amount, because the register is in dollars: at 42.3 it makes
    // 4230 lira.
    type({"70\n", "120001\n", nullptr, "100", nullptr});
    expect("dollars at the rate of the day", "USD 70 4230 100 42.3");
    form.KsKodu->SetText("00");
    type({"71\n", "120002\n", nullptr, "5", nullptr});
    // The form now proposes register 00, while receipt 70 stands in USD. It must keep its register
    // and rate, so 50 dollars make 2115.
    type({"70\n", "120001\n", nullptr, "50", nullptr});
    expect("their lira follow", "USD 70 2115 50 42.3, 00 71 5");
    CHECK(form.KsKodu->Text() == "00");
    type({"70\n", "120001\n", nullptr});
    // A new rate moves the lira: 50 at 40 make 2000.
    TypeInto("Kur", "40");
    type({nullptr});
    expect("and the rate", "USD 70 2000 50 40, 00 71 5");
    type({"70\n", "120001\n", nullptr});
    // New lira move the rate instead: 2050 for 50 dollars make 41.
    TypeInto("Tutar", "2050");
    type({nullptr});
    expect("what was typed last stands", "USD 70 2050 50 41, 00 71 5");

    // Lira that count on an account in dollars need a rate.
    user.At<TDoviz_oku_b>([](TDoviz_oku_b& rate) { Press(rate, *rate.tamam); });
    // 423 lira at 42.3 count as 10 dollars.
    type({"72\n", "120001\n", nullptr, "423", nullptr});
    Expect("in his currency",
        "select trim_scale(alacak)||' '||doviz_turu||' '||trim_scale(doviz_tutar) from cahar where "
        "belge_no like '%72'",
        "423 1 10");

    // Those that he owes as lira may be paid so, in a branch and in the head office, whichever he owes them to.
    Run("insert into tblsubeler (sube_kodu, isletme_kodu, unvan, merkezmi, aktif) values (5, 1, 'Ankara', 'H', 'E')");
    // The head office is once the branch that holds the debt and once the other, and the debt in
    // lira must be found in both cases. No rate is asked for; the user is only told.
    for (const auto& [head, number] : {std::pair("5", "73"), {"0", "74"}}) {
        Run(QString("update tblsubeler set merkezmi=case sube_kodu when %1 then 'E' else 'H' end;"
                    "insert into tblcahar (sube_kodu, cari_kod, tarih, vade_tarihi, borc, doviz_turu)"
                    " values (5, '120001', current_date, current_date, 60, 0)")
                .arg(head));
        user.told.clear();
        type({number, "\n", "120001\n", nullptr, "60", nullptr});
        CHECK(user.told.join(' ').contains("lirada"));
        Expect("in lira",
            QString("select trim_scale(alacak)||' '||doviz_turu from cahar where belge_no like '%%1'").arg(number),
            "60 0");
    }

    // One below zero has its number for itself: whoever types it again corrects it, and begins no other.
    type({"75\n", "120002\n", nullptr, "-50", nullptr});
    CHECK(form.BelgeNo->Text() == "000000000000076");
    // A sum of 40 shows that receipt 75 was changed. A further one beside it would make 90.
    type({"000000000000075\n", "120002\n", nullptr, "-40", nullptr});
    Expect("given back", "select trim_scale(sum(borc)) from cahar where cari_kod='120002' and borc>0", "40");
}

// Whoever may enter receipts, and not change saved ones, reads that where he would correct one.
static void ReadWhatIsSaved(TDialogUser& user)
{
    // Grants reading and entering for this program, and nothing for changing or deleting.
    Run(Sql("insert into tblkullanprogp (kullanici_no, sube_kodu, modul_no, program_no, sorgu, kayit)"
            " values (%1, 0, 6, 15, 'E', 'E')",
        user.session.User()));
    const auto isAdministrator = [&](const char* yes) {
        Run(Sql("update tblkullanp set adminmi = %1 where kullanici_no = %2", yes, user.session.User()));
    };
    // An administrator would not be bound by these rights, so the user must not be one during the
    // scenario.
    isAdministrator("H");
    Run("update tblparam set muhenteg=1, muhcevrimici=1");
    user.session.ParamDoldur();
    auto& form = FromMenu<TfrmHizliTahsilat>(user, 15);
    const auto type = [&](const char* text) {
        form.Type(text);
        form.Key(VK_F5);
        while (ProcessMessages()) {
        }
    };
    // Receipt 76 does not exist yet, so entering it gives no refusal. The same keys afterwards
    // open it as a saved one.
    type("76\n120001\n");
    type("30");
    const auto toldWhy = [&] { return form.lblInfo1->Caption().contains("Düzeltme"); };
    CHECK(!toldWhy());
    type("76\n120001\n");
    CHECK(toldWhy());
    user.told.clear();
    // F7 on the saved receipt is turned down for the same reason.
    form.Key(VK_F7);
    CHECK(user.told.join(' ').contains("Düzeltme"));
    type("40");
    CHECK(!toldWhy() && form.CariKodu->Text().isEmpty());  // the next one
    Expect("as it was", "select trim_scale(alacak) from cahar where belge_no like '%76'", "30");
    // The scenario after this one runs on the same session, so parameters and rights go back to
    // what they were.
    Run("update tblparam set muhenteg=0, muhcevrimici=0");
    user.session.ParamDoldur();
    isAdministrator("E");
}

// Where nobody is asked, an invoice in dollars is paid in dollars, too.
static void DollarsWithoutUser()
{
    const NoDialogScope nobody;
    TSampleDocument invoice;
    invoice.Head("A00000000000077");
    invoice.fat.Ust.Tipi = ftKapali;
    invoice.fat.Ust.KasaKodu = "USD";
    // 10 pieces at 423 lira are 4230, with tax 5076. The same pieces at 10 dollars are 100, with
    // tax 120. Both sums must reach the register.
    invoice.Line("STK-001", 10, 423);
    TGnlKalem* line = invoice.fat.FGnlKalemler.GetKalem(0);
    line->STra_DOVTIP = 1, line->STra_DOVFIAT = 10;
    invoice.fat.ToplamOlustur();
    auto paid = AskDocumentPayment(nullptr, invoice.fat);
    CHECK((paid && invoice.Save(&*paid)) || invoice.Tell());
    Expect("register", "select trim_scale(tutar)||' '||trim_scale(doviztut) from kasa where tutar>5000", "5076 120");
    Expect("account", "select doviz_turu||' '||trim_scale(doviz_tutar) from cahar where alacak>5000", "1 120");

    // What was collected takes the document's new project when the lines have taken it.
    invoice.fat.Ust.Proje_Kodu = "R";
    TGnlKalem* stored = invoice.fat.FGnlKalemler.GetKalem(0);
    // First the line has no project and the payment must not take the one of the head; then it has
    // R and the payment follows. The key shows that the stored row is meant.
    for (const char* project : {"", "R"}) {
        stored->ProjeKodu = project;
        paid = AskDocumentPayment(nullptr, invoice.fat);
        CHECK(paid && paid->Satirlar.at(0).IncKeyNo && paid->Satirlar.at(0).ProjeKodu == project);
    }
}

int main()
{
    // Output goes out at once, so that nothing printed is lost if a scenario ends the program.
    std::setbuf(stdout, nullptr);
    db::TestDatabase database;
    TBasisClass* session = InvoiceModule()->OpenSession({.user = "DEMO", .password = "demo"}, &database.login());
    {
        const SessionScope inForce(session);
        const ProgramScope invoices(1, 1);
        TDialogUser user{{*session}};
        QString printed;
        // Stands in front of the other handlers and takes a form only if it has the page view of a
        // preview, keeping the text of its first page. Other forms go on to the scenario's own
        // handlers.
        user.deeds.push_front([&](TForm& preview) {
            const auto* view = dynamic_cast<TPageView*>(preview.FindComponent("Sayfa"));
            if (view)
                printed = view->Pages().at(0).PlainText();
            return view != nullptr;
        });
        const TPreparedAnswers answers(user.Answers());
        Run("update tblcasabit set hesaptutmasekli='K' where cari_kod='120001'");
        Parameter("hizlitahsilat='E', kapalifaturacari='E'");
        ForgetParamQueries();
        CollectInvoice(user, printed);
        CorrectAndCancel(user);
        CollectedTransfer(user);
        CollectChequeAndNote(user);
        CollectWaybill(user);
        PayWaybill(user);
        // From here on accounts are no longer kept by open items; CollectUnderContract sets that
        // again for its own sub-account.
        Run("update tblcasabit set hesaptutmasekli=null");
        PayPurchase(user);
        CollectWithTheMouse(user);
        CollectFromMenu(user);
        CollectUnderContract(user);
        PayAndRefundFromMenu(user);
        PayBouncedCheque(user);
        CollectDollars(user);
        CorrectReceipt(user);
        ReadWhatIsSaved(user);
        DollarsWithoutUser();
    }
    InvoiceModule()->ModulKapat(session);
    // The number of failed checks is the exit code, so 0 means that they all held.
    return failures;
}
