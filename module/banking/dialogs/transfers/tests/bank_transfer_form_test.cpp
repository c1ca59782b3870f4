// Transfers as a user types them, from the menu.
#include "module/banking/dialogs/open_items/closing_form.h"
#include "module/banking/engine/open_items/document_link.h"
#include "module/banking/dialogs/accounts/rate_dialog.h"
#include "module/banking/dialogs/transfers/collect_transfer.h"
#include "module/banking/dialogs/transfers/reverse_date.h"
#include "module/banking/dialogs/transfers/transfer_form.h"
#include "module/banking/engine/transfers/tests/sample_transfer.h"
#include "module/banking/rules/accounts/iban.h"
#include "module/core/session/login.h"
#include "module/dispatch/screens/tests/menu_user.h"
#include "module/ui/mail/operation_kinds.h"
#include "module/ui/mail/send.h"
#include "platform/system/suite_libraries.h"
#include "platform/database/test_database.h"

static void Run(const std::string& sql) { Database().run(sql); }

// Plays the user at the transfer form. A test calls Begin first, since that sets form; then it
// types, saves, opens records and chooses from the menu. Messages are processed after the steps so
// that work the form has put off is done before the test looks at the result.
struct TTransferUser : TMenuUser {
    TRef<TFrmBnkHavale> form;
    // A test may have closed the form already, hence the check. The messages are processed while
    // the user still exists, so that the closing is finished before the next user or the undoing
    // of the test's data.
    ~TTransferUser()
    {
        if (form)
            form->Close();
        ProcessMessages();
    }
    // Starts the program as the menu does and takes whichever form is then active. Direction 0 is
    // incoming and 1 outgoing. The button leads from the account page to the record page, but a
    // refused account keeps the user on the first one.
    void Begin(int program, const char* account, bool incoming = false)
    {
        CHECK(TFaturaMainForm::Of(NeededSession()).Run(37, program));
        ProcessMessages();
        form = &dynamic_cast<TFrmBnkHavale&>(*Screen().ActiveForm());
        form->RGTip->SetItemIndex(incoming ? 0 : 1);
        Type("KorHesKodu", account);
        form->Click(*form->BtnDigerSayfa);
        ProcessMessages();
    }
    // A field that can't be reached is counted as a failure and the test goes on. Without text the
    // field is visited and no new value is given.
    void Type(const char* field, const char* text = "")
    {
        if (!TypeInto(field, text))
            std::printf("no way to %s; at %s\n", field, qPrintable(At())), failures++;
        ProcessMessages();
    }
    QString At() const { return Screen().ActiveForm()->ActiveControl()->Name(); }
    // A refusal that comes as EAbort is swallowed, and tests then look at the focus or the
    // messages to learn what stopped the save. Other exceptions, such as EKorvanWarning, pass
    // through to the caller.
    void Save()
    {
        try {
            form->Event([&] { form->QBnkLogTra->Post(); });
        } catch (const EAbort&) {
        }
        ProcessMessages();
    }
    // The proposed number is selected first so that the typed one replaces it. Enter completes a
    // short number and looks for its record.
    void Open(const char* number)
    {
        form->ReferansNo->SetFocus();
        form->ReferansNo->SelectAll();
        form->Type(number);
        form->Type("\n");
        ProcessMessages();
    }
    // The menu is opened over the grid before the click, as a user would do it, and both happen
    // within one event of the form.
    void Choose(TMenuItem* item)
    {
        form->Event([&] {
            form->PopupMenu1->Open(form->XGBnkHavale);
            item->Click();
        });
        ProcessMessages();
    }
    // Accepts the proposed rate. The cast to a reference throws if some other dialog opens, so an
    // unexpected question does not pass unnoticed.
    void AgreeToRates()
    {
        inDialog = [](TForm& box) { box.Click(*dynamic_cast<TDoviz_oku_b&>(box).tamam); };
    }
};

// One outgoing transfer is entered, corrected, given a status, reversed and cancelled. At the end
// the tables must be as they were before the form was opened.
static void AnEftFromEntryToCancellation()
{
    const TState before = Tables();
    TTransferUser user;
    user.Begin(13, "GAR-TL");
    TFrmBnkHavale& form = *user.form;
    CHECK(user.At() == "ReferansNo" && form.ReferansNo->Text() == "000000000000001");
    // A typed prefix starts a series of its own: HV is filled up with zeros to fifteen characters
    // and ends in 1.
    user.Open("HV");
    CHECK(user.At() == "ReferansNo" && form.ReferansNo->Text() == "HV0000000000001");
    user.Type("DekontNo", "A12");
    user.Type("KarsiHesKod", "320001");
    user.Type("Tutar", "1000");
    CHECK(form.IBANNo->Text() == "TR230004600000000000880123" && form.KarsiSubeIsmi->Text() == "Konak");
    CHECK(form.YevAciklama->Text() == "EFT A12 NOLU DEKONT Örnek Tedarik A.Ş." && user.told.isEmpty());
    user.Type("Aciklama", "Mart kirası");
    form.KarsiHesKod->SetFocus();  // who passes it changes nothing
    form.Type("\n");
    CHECK(form.Aciklama->Text() == "Mart kirası");
    // The charge of 10 brings a further line of 0.5, which is 5 percent of it. The other charge of
    // 3 is paid from GAR-TL2 and has no such line.
    user.Type("GelGidTutar", "10");
    user.Type("NEDigerMasHesKod", "GAR-TL2");
    user.Type("NEDigerMasrafTutar", "3");
    for (const QString& fault : FormFaults(form))
        std::printf("%s\n", qPrintable(fault)), failures++;
    // Enter past the last field leads to the question whether to save, so this path does not go
    // through Save.
    form.Type("\n\n");
    ProcessMessages();
    user.Heard("kaydedilsin mi");
    // The expected texts are the movements of the bank accounts, those of the customer or
    // supplier, and the ledger lines. The ledger lines come in pairs that cancel out.
    ExpectPosted("typed", "GAR-TL 2 -1000, GAR-TL 6 -10, GAR-TL 6 -0.5, GAR-TL2 6 -3", "320001 1000",
        "102-01-001 -1000, 320-01-001 1000, 102-01-001 -10, 770-02-001 10, 102-01-001 -0.5, 770-02-002 0.5, "
        "102-01-002 -3, 770-02-001 3");
    CHECK(user.At() == "ReferansNo" && form.ReferansNo->Text() == "HV0000000000002");
    // The balance of GAR-TL is -1000 - 10 - 0.5 = -1010.5. The charge of 3 is missing from it
    // because it went to GAR-TL2.
    CHECK(form.SBBakiye->Panel(2) == "-1.010,50"
        && form.XGBnkHavale->Cells(form.XGBnkHavale->FixedCols(), 1) == "HV0000000000001");

    // HV1 is completed to the number saved above, so this opens that record and does not begin a
    // new one.
    user.Open("HV1");
    CHECK(form.ReferansNo->Text() == "HV0000000000001");
    user.Type("Tutar", "900");
    user.Save();
    Expect("corrected", "select trim_scale(borc) from tblcahar where ent_ref_key like '37%'", "900");
    user.Choose(form.mnDurum->Items()[2]);
    Expect("status", "select durum from tblbnklogtra", "2");

    user.Open("HV0000000000001");
    // Accepts the day that the dialog proposes. The handler has to be in place before the menu
    // item is chosen, because the dialog is modal.
    user.inDialog = [](TForm& box) { box.Click(*dynamic_cast<TFrmTersKayTar&>(box).BtnTamam); };
    user.Choose(form.TersKayt1);
    ExpectNoBalance("reversed");
    // The reverse record took the next number of the series. It can be looked at but not edited.
    user.Open("HV0000000000002");
    CHECK(form.QBnkLogTra->State() == dsBrowse && !form.Tutar->Enabled());
    // Cancelling the reverse record takes the original with it, after a message that says so; that
    // is what brings the tables back to their first state.
    user.Choose(form.KaydptalEt1);
    user.Heard("Asıl kayıt da iptal");
    ExpectSame("cancelled", before);
    CHECK(form.QBnkLogTra->State() == dsInsert && form.SBBakiye->Panel(2) == "0,00");
}

// The functions registered below are lambdas turned into plain function pointers by the unary
// plus. They can't capture, so what they record is kept at file level.
static QStringList sent;

static void WhoIsTold()
{
    // Mail to the customer fails on purpose, to show that a dead mail server leaves the save
    // intact. Of other mails the part of the subject after the first bracket is kept, closing
    // bracket included.
    RegisterExport(
        "EPosta", "EPostaGonder", +[](TBasisClass&, const TEPosta& mail) {
            if (mail.To == "a@b.example")
                throw std::runtime_error("posta sunucusu yok");
            sent += mail.Subject.section('[', 1);
            return true;
        });
    using Text = const QString&;
    RegisterExport(
        "Sms", "SendSMS", +[](TBasisClass&, bool, Text, Text, Text, Text, Text) {
            sent += "SMS";
            return true;
        });
    Run("update tblparam set epostavar='E', smsacik='E'");
    Run("insert into tblcariemail (cari_kod, email, islemtipi, ceptel, smsislemtipi)"
        " values ('320001', 'a@b.example', 'Z', '5320000002', 'Z')");
    Database().run("insert into tblkulemail (sube_kodu, islemtipi, emailkulid) values (0, $1, '1'), (0, $2, '1')",
        {CodeOf(icitBnkTersIslem).toStdString(), CodeOf(icitBnkHavaleIptal).toStdString()});
    // The settings were changed straight in the database, so the remembered queries are dropped
    // first and then the session reads its parameters again. In the other order it could be given
    // the old values.
    ForgetParamQueries();
    NeededSession().ParamDoldur();

    TTransferUser user;
    user.Begin(13, "GAR-TL");
    user.Type("KarsiHesKod", "320001");
    user.Type("Tutar", "1000");
    user.Save();
    user.Heard("posta sunucusu yok");
    user.Open("000000000000001");
    user.inDialog = [](TForm& box) { box.Click(*dynamic_cast<TFrmTersKayTar&>(box).BtnTamam); };
    user.Choose(user.form->TersKayt1);
    user.Open("000000000000002");
    user.Choose(user.form->KaydptalEt1);
    // The customer's SMS went out although his mail failed, and the reversal and the cancellation
    // each brought one mail to the user. On a mismatch printf returns a positive count, so its
    // negation keeps the check false after printing what was sent.
    CHECK(sent.join(' ') == "SMS Ters İşlem] İptal]" || !std::printf("%s\n", qPrintable(sent.join(' '))));
}

// The customer owes 700 and pays 500. Saving the incoming transfer opens the closing window, where
// the payment is matched against the debt.
static void MoneyThatComesInClosesADebt()
{
    Run("update tblcasabit set hesaptutmasekli='K' where cari_kod='120002';"
        "insert into tblcahar (cari_kod, tarih, vade_tarihi, borc, alacak) values ('120002', current_date, "
        "current_date, 700, 0)");
    TTransferUser user;
    user.Begin(13, "GAR-TL", true);
    // The new movement must already be marked when the window opens, and must lead back to the
    // incoming transfer it came from. The handler is set before the save because the window opens
    // during it.
    user.inDialog = [](TForm& window) {
        auto& closing = dynamic_cast<TCOzelFormEx&>(window);
        CHECK(SourceOfMovement(*closing.Alacak.Marked.at(0)).Action == ActBankaMusHavaleEft);
        closing.Click(*closing.btnFIFO);
        closing.Click(*closing.KaydetBtn);
    };
    user.Type("KarsiHesKod", "120002");
    user.Type("Tutar", "500");
    user.Save();
    // Two rows carry 500 as closed: the payment in full, and the debt of 700, of which 200 stays
    // open.
    CHECK(Database().run("select 1 from tblcahar where kapatilmis_tutar=500")->rows() == 2);
    Expect("the next one had begun while the window was open", "select count(*) from tblbnklogtra", "1");
    CHECK(user.form->ReferansNo->Text() == "000000000000002" && user.form->QBnkLogTra->State() == dsInsert);
}

// What follows from a field is that of its new value: whose money it is, his bank, the day of the rate.
static void CorrectedAfterTheSave()
{
    // The day rates of the sample data are removed, which leaves 40 for today and 30 for three
    // days ago. The rate in a result then shows which day it was taken from.
    Run("update tblcasabit set dovizlimi='E', doviz_tipi=1 where cari_kod='120002'; delete from doviz;"
        "insert into doviz (tarih, sira, dov_alis, dov_satis) values"
        " (current_date, 1, 40, 40), (current_date-3, 1, 30, 30)");
    const char* const told = "select concat_ws(' ', karsiheskod, karsiibanno, trim_scale(tutar), aciklama, yevaciklama)"
                             " from tblbnklogtra where tutar>0";
    {
        TTransferUser user;
        user.Begin(13, "GAR-TL");
        user.Type("KarsiHesKod", "320001");
        user.Type("Tutar", "1000");
        user.Save();
        user.Open("000000000000001");
        user.Type("DekontNo", "D77");
        // The new party replaces the IBAN and the name in both descriptions, while the receipt
        // number typed just before stays in the second one.
        user.Type("KarsiHesKod", "120001");
        user.Type("GelGidTutar", "10");  // the bank's statement has come
        user.Save();
        Expect("to the other one", told,
            "120001 TR680006200000000006655443 1000 HAVALE Demo Müşteri A.Ş. HAVALE D77 NOLU DEKONT Demo Müşteri A.Ş.");
        ExpectPosted("with the charge", "GAR-TL 2 -1000, GAR-TL 6 -10, GAR-TL 6 -0.5", "120001 1000",
            "102-01-001 -1000, 120-01-001 1000, 102-01-001 -10, 770-02-001 10, 102-01-001 -0.5, 770-02-002 0.5");
    }
    // Clears the transfers and what they posted, so that numbering starts at 1 again and the
    // totals below belong to the second half alone.
    Run("delete from tblbnklogtra; delete from tblbnkhestra; delete from tblcahar; delete from tblmuhagec");
    TTransferUser user;
    user.Begin(13, "GAR-TL", true);
    user.AgreeToRates();
    user.Type("KarsiHesKod", "120001");
    user.Type("Tutar", "1200");
    user.Save();
    // This rate is agreed with the customer for today only. It gives 1200 / 24 = 50 dollars in
    // place of the 30 that today's general rate of 40 would give.
    Run("insert into tblcarikur (cari_kod,doviz_tipi,bastarih,bittarih,dov_alis,dov_satis) values "
        "('120002',1,current_date,current_date,24,24)");
    user.Open("000000000000001");
    user.Type("KarsiHesKod", "120002");  // whose account is in dollars, and Enter through the amounts
    user.Type("Tutar");
    user.Save();
    ExpectPosted(
        "at the rate agreed with him", "GAR-TL 2 1200", "120002 -1200/50", "102-01-001 1200/50, 120-01-001 -1200/50");
    user.Open("000000000000001");
    // The agreed rate does not cover that day, so the general rate of 30 applies and 1200 / 30 =
    // 40 dollars.
    user.Type("BnkOpTarih", qPrintable(DateText(Today().addDays(-3))));
    user.Save();
    ExpectPosted(
        "at the rate of its day", "GAR-TL 2 1200", "120002 -1200/40", "102-01-001 1200/40, 120-01-001 -1200/40");
}

// Dollars that come from a customer in lira, and dollars that are bought at the bank's own rate
static void DollarsAsTyped()
{
    // Counts the rate dialogs. Dollars to a lira customer must ask for the rate once, not again at
    // the save.
    int asked = 0;
    const auto agree = [&](TForm& box) { asked++, box.Click(*dynamic_cast<TDoviz_oku_b&>(box).tamam); };
    {
        TTransferUser user;
        user.Begin(13, "GAR-USD", true);
        user.inDialog = agree;
        user.Type("KarsiHesKod", "120001");
        user.Type("DovizTutar", "100\n");
        user.Save();
        CHECK(asked == 1 && user.form->QBnkLogTra->State() == dsInsert);
    }
    // The customer's movements in tblcahar are left in place, which is why -4230, that is 100
    // dollars at 42.3, turns up again in the last check. IS-TL becomes a dollar account here.
    Run("delete from tblbnklogtra; delete from tblbnkhestra; delete from tblmuhagec;"
        "update tblbnkhessabit set doviztipi=1 where korheskodu='IS-TL'");
    TTransferUser user;
    user.Begin(14, "GAR-TL");
    user.inDialog = agree;
    user.Type("KarsiHesKod", "IS-TL");
    user.Type("DovizTutar", "100");
    // Typed after the dollars, the lira amount stands as given: 4300 for 100 dollars, a rate of
    // 43, and is not put back to 4230.
    user.Type("Tutar", "4300");
    user.Save();
    ExpectPosted(
        "as typed", "GAR-TL 3 -4300, IS-TL 3 4300/100", "120001 -4230", "102-01-001 -4300/100, 102-01-003 4300/100");
}

// 500 dollars at 42.3 are 21150 lira. The supplier's account is in lira and gets no dollar amount,
// while the bank and ledger lines carry both.
static void DollarsToACustomerInLira()
{
    TTransferUser user;
    user.Begin(13, "GAR-USD");
    user.AgreeToRates();
    user.Type("KarsiHesKod", "320001");
    user.Type("DovizTutar", "500");
    user.Save();
    ExpectPosted(
        "dollars to lira", "GAR-USD 2 -21150/500", "320001 21150", "102-02-001 -21150/500, 320-01-001 21150/500");
    // Reads the rate from the transfer and from its bank movement in one text, so a correction
    // that changes either of them shows.
    const QString rates = "select string_agg(trim_scale(kur)::text, ' ') from (select kur from tblbnklogtra union all"
                          " select kur from bnkhestra) t";
    Expect("its rate", rates, "42.3 42.3");
    user.Open("000000000000001");
    user.Type("DekontNo", "A13");
    user.Save();
    Expect("corrected", rates, "42.3 42.3");
}

static void DollarsComeIn()
{
    Run("update tblcasabit set dovizlimi='E', doviz_tipi=1 where cari_kod='120002'");
    TTransferUser user;
    user.Begin(13, "GAR-USD", true);
    // Closing the rate dialog leaves the transfer without a rate. The save is then refused, and
    // the focus goes back to the customer who needs it.
    user.inDialog = [](TForm& box) { box.Close(); };
    user.Type("KarsiHesKod", "120002");
    user.Type("DovizTutar");
    user.Save();
    user.Heard("120002 dövizli bir hesap; kuru girilmemiş");
    CHECK(user.At() == "KarsiHesKod");

    user.AgreeToRates();
    user.Type("DovizTutar", "100");
    // At 42.3 the charge of 2 dollars is 84.6 lira, and the 5 percent on it are 0.1 dollar or 4.23
    // lira.
    user.Type("GelGidDovizTutar", "2");  // and saves without leaving the field
    user.Save();
    ExpectPosted("dollars", "GAR-USD 2 4230/100, GAR-USD 6 -84.6/2, GAR-USD 6 -4.23/0.1", "120002 -4230/100",
        "102-02-001 4230/100, 120-01-001 -4230/100, 102-02-001 -84.6/2, 770-02-001 84.6/2, 102-02-001 -4.23/0.1, "
        "770-02-002 4.23/0.1");

    // A correction keeps the rate without asking for it.
    user.inDialog = [](TForm&) { CHECK(!"a rate is asked for"); };
    // A string literal is a non-null pointer, so its negation in the handler above is false and
    // any rate dialog counts as a failure.
    user.Open("000000000000001");
    user.Type("DovizTutar", "50");
    user.Save();
    // 50 dollars at the kept rate of 42.3 are 2115 lira; the charge was not touched and stays at
    // 84.6.
    Expect("corrected", "select trim_scale(tutar)||' '||trim_scale(gelgidtutar) from tblbnklogtra", "2115 84.6");
}

// Program 14 moves money to an account at another bank and refuses one at the same bank. Program
// 15 is used between two accounts of the same bank, here from lira to dollars.
static void BetweenOwnAccounts()
{
    {
        TTransferUser user;
        user.Begin(14, "GAR-TL");
        user.Type("KarsiHesKod", "GAR-TL2\n");  // the same bank
        CHECK(user.At() == "KarsiHesKod");
        user.Heard("GAR-TL2 aynı bankada");
        user.form->KarsiHesKod->SelectAll();
        user.Type("KarsiHesKod", "IS-TL");
        user.Type("Tutar", "700");
        user.Save();
    }
    TTransferUser user;
    user.Begin(15, "GAR-TL");
    user.AgreeToRates();
    user.Type("KarsiHesKod", "GAR-USD");
    user.Type("DovizTutar", "10\n");
    user.Save();
    user.Heard("döviz tutarı: 10,00");
    // The 10 dollars cost 423 lira at 42.3. No customer is involved, so the second text is empty.
    ExpectPosted("own accounts", "GAR-TL 3 -700, IS-TL 3 700, GAR-TL 4 -423, GAR-USD 4 423/10", "",
        "102-01-001 -700, 102-01-003 700, 102-01-001 -423/10, 102-02-001 423/10");
    user.Open("000000000000002");
    CHECK(user.form->QBnkLogTra->State() == dsBrowse && !user.form->Tutar->Enabled());
}

// Walks through the refusals in the order in which the save meets them. After each one the focus
// must be on the field at fault and the typed values must still be there.
static void ARefusedSaveKeepsWhatWasTyped()
{
    TTransferUser user;
    user.Begin(13, "GAR-TL");
    TFrmBnkHavale& form = *user.form;
    const auto stopsAt = [&](const char* field) {
        user.Save();
        if (user.At() != field)
            std::printf("stopped at %s, not at %s\n", qPrintable(user.At()), field), failures++;
    };
    stopsAt("KarsiHesKod");
    user.Type("KarsiHesKod", "120002\n");
    stopsAt("IBANNo");  // an IBAN is enough
    // The last digit differs from the valid IBAN typed below, so the check digits don't match. It
    // is pasted with spaces, as IBANs are often written.
    form.IBANNo->InsertText("TR23 0004 6000 0000 0000 8801 24", TInsert::Pasted);
    form.Type("\n");
    user.Heard("IBAN geçerli değil");
    CHECK(user.At() == "IBANNo");
    form.IBANNo->SelectAll();
    // The bank code and the account number are cut from the IBAN. After TR23 come 00046, shown as
    // 0046, then a 0 and the sixteen digits of the account.
    form.Type("TR230004600000000000880123\n");
    CHECK(form.KarsiBankaKodu->Text() == "0046" && form.KarsiBankaHesNo->Text() == "0000000000880123");
    stopsAt("Tutar");
    user.Type("Tutar", "50");
    user.Type("GelGidTutar", "2");
    // Sets the charge account in the record itself, without typing. An account at another bank
    // than the transfer's is refused.
    form.GelGidKorHesKodu->Field()->Set("IS-TL");
    stopsAt("GelGidKorHesKodu");
    form.GelGidKorHesKodu->Field()->Set("GAR-TL");

    // With this value the ledger account can't be posted to, so the save fails after the fields
    // have passed. The record must stay in insert state with its amount, ready for another try.
    Run("update tblmuplan set agm='A' where hesap_kodu='102-01-001'");
    CHECK_RAISES(EKorvanWarning, user.Save());
    CHECK(form.QBnkLogTra->State() == dsInsert && form.Tutar->AsFloat() == 50);
    Run("update tblmuplan set agm='M' where hesap_kodu='102-01-001'");
    // Takes the number the form is still showing, as another user might. The save moves on to the
    // next free number and tells the user about it.
    Run("insert into tblbnklogtra (referansno,sube_kodu) values ('000000000000001',1)");
    user.Save();
    user.Heard("yeni numarası: 000000000000002");
}

// A locked account keeps the user on the first page, where another row of the account grid can be
// chosen. For the account GAR-VADE program 15 opens the record page without letting anything be
// entered.
static void ALockedAccountAndADeposit()
{
    Run("update tblbnkhessabit set kilit='E' where korheskodu='IS-TL'");
    {
        TTransferUser user;
        user.Begin(13, "IS-TL");
        user.Heard("IS-TL kodlu banka hesabı kilitli");
        CHECK(user.form->PCBnkHavale->ActivePage() == user.form->TSTip);
        user.form->XGBnkHesSabit->SetFocus();
        user.form->XGBnkHesSabit->SetRow(3);
        ProcessMessages();
        CHECK(user.form->KorHesKodu->Text() == "GAR-USD");
    }
    TTransferUser user;
    user.Begin(15, "GAR-VADE");
    CHECK(user.form->QBnkLogTra->State() == dsBrowse && !user.form->Tutar->Enabled());
}

// First the form is opened modally from a collection, then as an ordinary window that receives the
// values of a link.
static void FromACollectionAndFromALink()
{
    TTransferUser user;
    // user.form is not set in this part, since Begin has not run; the form is taken from the
    // dialog itself. Posting the record also ends the dialog, and the call returns the number
    // saved.
    user.inDialog = [&](TForm& box) {
        auto& form = dynamic_cast<TFrmBnkHavale&>(box);
        form.KorHesKodu->SetText("GAR-TL");
        form.Click(*form.BtnDigerSayfa);
        user.Type("Tutar", "250");
        form.Event([&] { form.QBnkLogTra->Post(); });
    };
    CHECK(HavaleTahsilatGir("120001", {}, {}) == "000000000000001");
    ExpectPosted("collected", "GAR-TL 2 250", "120001 -250", "102-01-001 250, 120-01-001 -250");
    // Closing the form without saving must give an empty number, which tells the collection that
    // there is no transfer.
    user.inDialog = [](TForm& box) { box.Close(); };
    CHECK(HavaleTahsilatGir("120001", {}, {}).isEmpty());

    user.Begin(13, "IS-TL");
    CHECK(user.form->Visible());
    // The link replaces the account IS-TL chosen above. Its number is that of the transfer just
    // collected, so that record is shown with its 250 and no new one is begun.
    user.form->TakeLinkValues(R"({"Controls":[{"Name":"RGTip","Value":"0"},{"Name":"KorHesKodu","Value":"GAR-TL"},
        {"Name":"ReferansNo","Value":"000000000000001"}]})");
    ProcessMessages();
    CHECK(user.form->QBnkLogTra->State() == dsBrowse && user.form->Tutar->AsFloat() == 250);
}

// The first part asks for rates without typing, the second types into the rate dialog, and the
// last checks IBANs and their bank codes.
static void TheRateOfTheDay()
{
    Run("update tblcasabitek set doviz_cevrim=3 where cari_kod='120001'");
    Run("insert into tblcarikur (cari_kod,doviz_tipi,bastarih,bittarih,dov_alis) values "
        "('120002',1,current_date,current_date,40)");
    // Each case gives the old currency and rate, the question, and the rate expected. The old rate
    // of 7 gives way to 42.3 unless EskiKurKalir is set, and even then a missing one is filled in.
    // Customer 120002 has his own rate of 40, and tomorrow has none, which gives 0.
    const struct {
        TDovizKur old;
        TKurSorusu question;
        double rate;
    } cases[] = {{{1, 7}, {.Tarih = Today()}, 42.3}, {{1}, {.Tarih = Today(), .CevrimTipi = 4}, 42.44},
        {{1}, {.Tarih = Today(), .CariKodu = "120001"}, 42.38}, {{1}, {.Tarih = Today(), .CariKodu = "120002"}, 40},
        {{3}, {.Tarih = Today()}, 0.271}, {{1, 7}, {.Tarih = Today().addDays(1)}, 0},
        {{1, 7}, {.Tarih = Today(), .EskiKurKalir = true}, 7}, {{1}, {.Tarih = Today(), .EskiKurKalir = true}, 42.3}};
    TTransferUser user;
    user.AgreeToRates();
    // The rates are compared exactly, and the currency must come back as it was passed in.
    for (const auto& c : cases)
        if (const TDovizKur got = DovizKuruSor(c.old, c.question); got.DovTip != c.old.DovTip || got.Kur != c.rate)
            std::printf("rate %g instead of %g\n", got.Kur, c.rate), failures++;

    // An unknown currency is refused and stays in its field, so it is selected before 2 is typed
    // over it. The dialog is then closed without OK, and the call below must return no currency.
    user.inDialog = [&](TForm& box) {
        box.Type("99\n");
        user.Heard("döviz tipi tanımlı değil");
        dynamic_cast<TDoviz_oku_b&>(box).doviz_tipi->SelectAll();
        box.Type("2\n");
        CHECK(dynamic_cast<TDoviz_oku_b&>(box).kur->AsFloat() == 49.2 && FormFaults(box).isEmpty());
        box.Close();
    };
    CHECK(DovizKuruSor({}, {.Tarih = Today()}).DovTip == 0);

    // A blank IBAN counts as valid. A foreign one with wrong check digits is still acceptable,
    // while a Turkish one has to be right.
    CHECK(IBANIsValid(" ") && IBANIsAcceptable("DE00 1") && !IBANIsValid("1R23") && user.told.isEmpty());
    CHECK(IBANIsValid("GB82WEST12345698765432") && !IBANIsAcceptable("TR23a"));
    user.Heard("\"a\"");
    // The IBAN has five digits for the bank and the form four. If they name the same bank the
    // form's code comes back, otherwise the one from the IBAN; a code that belongs to no known
    // bank gives IBAN_TCMB_NOT_FOUND.
    CHECK(IBANBankCodeMatch("00062", "0062") == "0062" && IBANBankCodeMatch("00062", "0010") == "00062");
    CHECK(IBANBankCodeMatch("00999", "0062") == IBAN_TCMB_NOT_FOUND);
}

// With projects, salespeople and ledger references switched on, the save asks for the missing
// codes one after another. The last checks show which movements and ledger lines the codes reach.
static void WithProjectsSalespeopleAndReferences()
{
    Run("update tblparam set yedek11='E', plasiyer_var='E'");
    Run("update tblmuhaprm set ref='E', cref1='R'");
    Run("update tblmuplan set hs_blkz='R' where hesap_kodu in ('102-01-001','770-02-001')");
    Run("insert into tblproje (proje_kodu, tur) values ('P1','M'), ('P2','M'), ('ANA','A')");
    Run("insert into tblmuharef (grup_kod) values ('R1'), ('R2')");
    Run("insert into tblcariplasiyer (plasiyer_kodu) values ('S1')");
    Run("update tblcasabit set plasiyer_kodu=null");
    ForgetParamQueries();
    NeededSession().ParamDoldur();

    TTransferUser user;
    user.Begin(13, "GAR-TL");
    // Tries to save, expects to be stopped at the given field, and then types the code there. The
    // order of the calls below is therefore the order in which the save asks.
    const auto askedFor = [&](const char* field, const char* code) {
        user.Save();
        if (user.At() != field)
            std::printf("stopped at %s, not at %s\n", qPrintable(user.At()), field), failures++;
        user.form->Type(code);
        user.form->Type("\n");
        ProcessMessages();
    };
    user.Type("KarsiHesKod", "320001");
    user.Type("Tutar", "1000\n");
    askedFor("MuhRefKod", "R1");
    askedFor("ProjeKodu", "ANA");  // takes no documents
    // The refused code is still in the field and would otherwise be added to.
    user.form->ProjeKodu->SelectAll();
    askedFor("ProjeKodu", "P1");
    askedFor("PlasiyerKodu", "S1");
    user.Type("GelGidTutar", "10");
    user.Type("NEDigerMasrafTutar", "3\n");
    askedFor("NEDigerMasrafRefKod", "R2");
    askedFor("NEDigerMasrafProjeKod", "P2");
    user.Save();
    // The second argument starts with the sort key and closes the bracket of string_agg itself, as
    // in "sira) from tblmuhagec".
    const auto expectCodes = [](const QString& columns, const QString& from, const char* codes) {
        Expect("codes", "select string_agg(concat(" + columns + "), ' ' order by " + from, codes);
    };
    // The movements are the transfer, the charge of 10, the 5 percent on it, and the charge of 3.
    // The last has its own project P2, the others take P1 from the transfer.
    expectCodes("projekodu, plasiyerkodu", "inckeyno) from bnkhestra", "P1S1 P1S1 P1S1 P2S1");
    expectCodes("proje_kodu, plasiyer_kodu", "1) from tblcahar where ent_ref_key like '37%'", "P1S1");
    // The eight ledger lines are four pairs. The third pair, the 5 percent, carries the project
    // but no reference, and the charge of 3 has P2 and R2.
    expectCodes("proje_kodu, muhrefkod", "sira) from tblmuhagec", "P1R1 P1R1 P1R1 P1R1 P1 P1 P2R2 P2R2");
}

int main()
{
    // The locals depend on those before them and are destroyed in reverse order, so the session
    // ends before its database goes.
    const db::TestDatabase database;
    const db::TestCase nothingStays(database);
    const auto session = LogIn({"demo", "demo"}, database.login());
    const SessionScope inForce(session.get());
    for (const auto test : {AnEftFromEntryToCancellation, MoneyThatComesInClosesADebt, CorrectedAfterTheSave,
             DollarsAsTyped, DollarsToACustomerInLira, DollarsComeIn, BetweenOwnAccounts, ARefusedSaveKeepsWhatWasTyped,
             ALockedAccountAndADeposit, FromACollectionAndFromALink, TheRateOfTheDay, WhoIsTold,
             WithProjectsSalespeopleAndReferences}) {
        test();
        // Takes back what the test wrote, so the next one starts from the sample data and its
        // numbering begins at 1 again.
        nothingStays.Undo();
    }
    // The main form belongs to the session and is freed while the session is still in force.
    TFaturaMainForm::Of(*session).Free();
    return failures;
}
