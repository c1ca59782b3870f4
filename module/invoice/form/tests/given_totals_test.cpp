// What somebody has said of the totals stays, whatever he looks at or corrects afterwards: -1 for withheld VAT, the VAT
// of a supplier's paper, a term. Goods that come back withhold as their invoice did.
#include "module/core/settings/special_params.h"
#include "module/invoice/form/header/document_type.h"
#include "module/invoice/form/tests/demo_user.h"
#include "module/invoice/form/totals/totals_tab.h"

// Types invoices into the form as a user would, saves them and reads the totals back from fatuirs,
// to see that a typed figure outlives later changes of the lines. Start closes whatever forms are
// open, asking user.Form() again after each round of messages, and opens a new one. TenPieces
// fills it up to the totals page, LookAtLines and Pieces leave that page and come back to it, and
// Save with ExpectSaved ends a round. The cases share one demo database and run in the order given
// in main, so documents and settings of one are still there for the next.
static TGnlFatFrm& Start(
    const TTypingUser& user, TAltFat kind, const char* stored = nullptr, const char* customer = "120001")
{
    for (TGnlFatFrm* form; (form = user.Form()); ProcessMessages())
        form->CloseForm();
    TFormAcInfo request;
    request.GnlFatNo = stored ? QString(stored).rightJustified(15, '0') : QString();
    request.CariKod = QString(customer);
    TGnlFatFrm& form = *TGnlFatFrm::FormOlustur(nullptr, kind, &request);
    ProcessMessages();
    return form;
}

// Ten at 100 make 1000 and, with VAT of 20 %, another 200: the figures from which the cases below
// start. Nothing is saved here, the form stays open on the totals page.
static void TenPieces(const TTypingUser& user, TAltFat kind, const char* number, const char* customer = "120001")
{
    Start(user, kind);
    user.Header(number, customer);
    user.Line("STK-001", "10", "100");
    user.Totals();
}

static void LookAtLines(const TTypingUser& user)
{
    user.Form()->SayfaKontrol->SelectPage(user.Form()->KalemTS);
    ProcessMessages();
    user.Totals();
}

// KalemGetir brings the line back into the entry fields, and Enter is pressed until the focus
// stands on Kod again. Sixty presses bound the loop, so a form that never gets there cannot hang
// the test.
static void Pieces(const TTypingUser& user, const char* quantity)  // of the first line
{
    TGnlFatFrm& form = *user.Form();
    form.SayfaKontrol->SelectPage(form.KalemTS);
    ProcessMessages();
    form.Event([&] { form.KalemGetir(0, true), form.FocusControl(form.Miktar); });
    Type(form, quantity);
    for (int i = 0; i < 60 && form.ActiveControl()->Name() != "Kod"; i++)
        Type(form, "\n");
    user.Totals();
}

static void Save(const TTypingUser& user)
{
    user.Form()->Toplamlar->ToplamOKBtn->Click();
    ProcessMessages();
}

// Days, VAT, what is withheld of it, and what is owed.
static void ExpectSaved(const char* what, const char* number, const char* expected)
{
    // The number is stored with zeros in front to 15 places, so 901 is looked up as
    // 000000000000901. trim_scale turns 180.00 into 180. concat_ws skips nulls, so a column
    // without a value shortens the text and the comparison fails.
    Expect(what,
        QString("select concat_ws(' ',odemegunu,trim_scale(kdv),trim_scale(fat_altm2),trim_scale(geneltoplam)) from "
                "fatuirs where fatirs_no=lpad('%1',15,'0')")
            .arg(number),
        expected);
}

static void WithheldShare(TTypingUser& user)
{
    TenPieces(user, afSFat, "901");
    // -1 asks for the share, not for an amount of one. The discount comes after it: 1000 less 10 %
    // is 900, VAT 180, nine tenths of that 162, and 900 + 180 - 162 = 918 is owed.
    user.Enter("altm2", "-1\n");
    user.Enter("GenIsk1__2", "10\n");
    LookAtLines(user);
    Save(user);
    ExpectSaved("a discount behind it", "901", "30 180 -162 918");
    Start(user, afSFat, "901");
    user.Enter("Kod");
    // 2000 less 10 % is 1800, VAT 360, withheld 324, owed 1836. Had only the amount been kept at
    // the save, 162 would still stand here.
    Pieces(user, "20");
    Save(user);
    ExpectSaved("more goods after the save", "901", "30 360 -324 1836");
    Start(user, afSFat, "901");
    user.Enter("Kod");
    user.Totals();
    user.Enter("altm2", "100\n");  // an amount stays an amount
    // The 100 is saved as -100. At ten pieces the share would be 162, but 900 + 180 - 100 = 980 is
    // expected.
    Pieces(user, "10");
    Save(user);
    ExpectSaved("a typed amount", "901", "30 180 -100 980");
}

static void TypedTerm(TTypingUser& user)
{
    TenPieces(user, afSFat, "902");
    user.Enter("Vadegun", "10\n");
    LookAtLines(user);
    // A new quantity on a line that is already there leaves the 10 days alone. The line added
    // further down brings back the customer's 30.
    Pieces(user, "5");
    CHECK(user.Form()->Toplamlar->Vadegun->Text() == "10");
    user.Form()->SayfaKontrol->SelectPage(user.Form()->KalemTS);
    ProcessMessages();
    user.Line("STK-001", "5", "100");
    // Emptied so that only what is said on entering the totals counts: the message has to name
    // both days, the typed one after 10 days and the new one after 30.
    user.told.clear();
    user.Totals();
    const QDateTime day = user.Form()->GnlFat->Ust.Tarih;
    const QString told = user.told.join(' ');
    CHECK(
        told.contains(day.addDays(10).toString("dd.MM.yyyy")) && told.contains(day.addDays(30).toString("dd.MM.yyyy")));
    Save(user);
    ExpectSaved("a new line has it worked out anew", "902", "30 200 0 1200");
}

static void VatOfPaper(TTypingUser& user)
{
    TenPieces(user, afAFat, "903", "320001");
    user.Enter("toplamkdv", "200,03\n");
    CHECK(user.Form()->Toplamlar->kdv1->Text() == "200,03");  // of the only rate
    LookAtLines(user);
    Save(user);
    ExpectSaved("after a look", "903", "0 200.03 0 1200.03");
    Start(user, afAFat, "903", "320001");
    user.Enter("Kod");
    // The paper's 200,03 belongs to ten pieces. For twenty, VAT is worked out as 400,00 and the
    // user is told of the figure that went; at ten again it returns by itself.
    Pieces(user, "20");
    CHECK(user.Form()->Toplamlar->toplamkdv->Text() == "400,00");
    CHECK(std::exchange(user.told, {}).join('\n').contains("200,03"));
    Pieces(user, "10");
    // Nine tenths of 200.03 are 180.027, rounded to 180.03, so 1000 + 200.03 - 180.03 leaves 1020.
    user.Enter("altm2", "-1\n");
    Save(user);
    ExpectSaved("the same goods again", "903", "0 200.03 -180.03 1020");
    TenPieces(user, afAFat, "999", "320001");
    Pieces(user, "-10");  // he takes more back than he brings
    user.Enter("toplamkdv", "-199,97\n");
    CHECK(user.Form()->Toplamlar->kdv1->Text() == "-199,97");
    Save(user);
}

static void VatInTenths(TTypingUser& user)  // the company's amounts have one decimal: the last digit is rounding there
{
    WriteSetting("NDS", "TUTAR", "1");
    TenPieces(user, afAFat, "904", "320001");
    user.Enter("toplamkdv", "200,1\n");
    CHECK(std::exchange(user.told, {}).isEmpty());
    Save(user);
    ExpectSaved("a tenth more", "904", "0 200.1 0 1200.1");
    RemoveSetting("NDS", "TUTAR");
}

static void ReturnedGoods(TTypingUser& user)
{
    TenPieces(user, afAFat, "904", "320001");
    user.Enter("altm2", "-1\n");
    Save(user);
    // Both values are written straight into the tables of the purchase, so the return can have its
    // depot 2 and its code T only from there.
    Run("update tblfatuirs set kod2='T' where fatirs_no='000000000000904'; update tblsthar set depo_kodu=2 where "
        "fisno='000000000000904'");
    Start(user, afSFat).DocumentType->Set(ftIade);
    user.Header("905", "320001");
    user.Form()->DocumentType->Set(ftIade);
    user.Enter("Kod", "STK-001\n");
    user.Enter("Miktar", "5\n");
    user.Enter("IadeFatNo", "904\n");
    user.Enter("Kod");
    user.Totals();
    Save(user);
    ExpectSaved("half of them", "905", "0 100 -90 510");
    Expect("from where they lie", "select depo_kodu::text from tblsthar where fisno='000000000000905'", "2");
    Expect("with the code that its e-invoice needs", "select kod2 from fatuirs where fatirs_no='000000000000905'", "T");
    // Seven tenths of 20 would be 14. The opened return still withholds 18, the nine tenths of the
    // invoice it belongs to.
    Parameter("tevkifatoranipay=7, tevkifatoranipayda=10");  // of new documents
    Start(user, afSFat, "905", "320001");
    user.Enter("Kod");
    Pieces(user, "1");
    Save(user);
    ExpectSaved("one, when it is opened again", "905", "0 20 -18 102");
    Parameter("tevkifatoranipay=9, tevkifatoranipayda=10, fat_alt_limit=9900");
    Run("update tblfatuirs set externalrefid='{\"WithheldAsBilled\":true}' where fatirs_no='000000000000905';"
        "update tblkalemdetay set b_yedek1=0");
    Start(user, afSFat, "905", "320001");
    user.Enter("Kod");
    Save(user);
    ExpectSaved("below the limit, of a version that did not say so", "905", "0 20 -18 102");
    Parameter("fat_alt_limit=0");
}

// A fifth of a fee is withheld as income tax, beside the VAT of the whole fee. What comes back was owed without it,
// though the side that the return stands on withholds none.
static void ReturnedFee(TTypingUser& user)
{
    WriteSetting("FATURA", "STOPAJTUMSTOKLAR", "E");
    for (const bool bought : {true, false}) {
        for (const char* table : {"tblsfatuprm", "tblafatuprm"})
            Run(QString("update %1 set nakliye_kdv_orani=20, stopajuygulamasi=%2")
                    .arg(table)
                    .arg((*(table + 3) == 'a') == bought));
        RefreshFatParams();
        const char *const invoice = bought ? "906" : "908", *const back = bought ? "907" : "909";
        const TAltFat kind = bought ? afAFat : afSFat, other = bought ? afSFat : afAFat;
        Start(user, kind);
        user.Header(invoice, "320001");
        user.Enter("Kod", "STK-001\n");
        user.Enter("Miktar", "2\n");
        user.Enter("Fiyat", "500\n");
        user.Enter("stopajOran", "20\n");
        user.Enter("Kod");
        user.Totals();
        Save(user);
        // Two at 500 are 1000, VAT is 200 and the income tax 20 % of 1000, again 200: 1000 + 200 -
        // 200 = 1000. Half of it gives 500 + 100 - 100 = 500.
        ExpectSaved("a fee", invoice, "0 200 0 1000");
        Start(user, other).DocumentType->Set(ftIade);
        user.Header(back, "320001");
        user.Form()->DocumentType->Set(ftIade);
        user.Enter("Kod", "STK-001\n");
        user.Enter("IadeFatNo", QString(invoice) + '\n');
        user.Enter("Miktar", "1\n");
        if (!bought)
            user.Enter("IadeMlyt", "40\n");
        user.Enter("Kod");
        user.Totals();
        Save(user);
        ExpectSaved("half of it comes back", back, "0 100 0 500");
    }
    RemoveSetting("FATURA", "STOPAJTUMSTOKLAR");
}

int main()
{
    return WorkInDemo(
        {[](TTypingUser&) {
             for (const char* table : {"tblsfatuprm", "tblafatuprm"})
                 Run(QString("update %1 set fat_altm2_tanim='TEVKİFAT', fat_altm2_varmi='E', sigorta_fon_kdv_oran=20")
                         .arg(table));
             // Terms are 30 days for 120001 and none for the others, which is the 30 or 0 at the
             // head of each expected row.
             Run("update tblcasabit set iskonto_orani=0, vade_gunu=case cari_kod when '120001' then 30 else 0 end");
             RefreshFatParams();
         },
            WithheldShare, TypedTerm, VatOfPaper, VatInTenths, ReturnedGoods, ReturnedFee});
}
