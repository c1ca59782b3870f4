// Free goods, dimensions, netting and the parties of a line: their arithmetic, and typed into the entry form.
#include "module/core/settings/special_params.h"
#include "module/invoice/document/conversion/tests/foreign_trade.h"
#include "module/invoice/form/editor/dimensions.h"
#include "module/invoice/form/header/document_type.h"
#include "module/invoice/form/header_access.h"
#include "module/invoice/form/tests/demo_user.h"

// Compares with a tolerance, since products of decimal fractions are seldom exact. The comma keeps
// the message and the count under the same condition.
static void Near(const char* text, double found, double expected)
{
    if (std::abs(found - expected) > 1e-9)
        std::printf("%s: %g instead of %g\n", text, found, expected), failures++;
}

static void Arithmetic()
{
    using Case = std::pair<const char*, double>;
    // Here -1 stands for no product: the text is empty, or has no X before a slash. What follows a
    // slash is ignored, so 1.5X3/5 gives 4.5. A zero is passed over in 2X0X3 and 0X2X3, but makes
    // the result zero in 2X3X0 and 0X3.
    for (const auto& [text, product] : {Case{"2X3X4", 24}, {"2X3/5", 6}, {"1.5X3/5", 4.5}, {"2X0X3", 6}, {"0X2X3", 6},
             {"2X3X0", 0}, {"0X3", 0}, {"2X", 2}, {"1,5X4", 6}, {"12", -1}, {"2/3X4", -1}, {"", -1}})
        Near(text, ProductOfDimensions(text).value_or(-1), product);
    // The numbers are percentages deducted one after the other: 200 less 10 % is 180, and less 5 %
    // of that is 171. With a third number just the first counts, and a text that is no number
    // deducts nothing.
    for (const auto& [text, net] :
        {Case{"10X5", 171}, {"10", 180}, {"10,5", 179}, {"10X", 180}, {"X5", 190}, {"10X5X2", 180}, {"yaş", 200}})
        Near(text, NettedQuantity(200, text), net);
    // The scale sets a divisor for each side: 100 for '3', 1000 for '4' and none for '1' and '9'.
    // So 120X80 gives 1.2 x 0.8 = 0.96. Sides beyond the requested number are ignored, as the 9 in
    // 1,25X2.5X9, and a missing side makes the size 0.
    const struct {
        const char* text;
        int sides;
        char scale;
        double size;
    } pieces[] = {{"120X80", 2, '3', 0.96}, {"120X80X50", 3, '3', 0.48}, {"120X80", 3, '3', 0},
        {"1,25X2.5X9", 2, '1', 3.125}, {"2X3", 2, '9', 6}, {"2000X500", 2, '4', 1}};
    for (const auto& [text, sides, scale, size] : pieces)
        Near(text, SizeOfPiece(text, sides, scale), size);
    // The text has a decimal comma, no separator for thousands and no trailing zeros.
    CHECK(DimensionText({1200.125, 2, 0.1234}) == "1200,125X2X0,1234");
}

// Compares the chosen columns of a stored line, joined by spaces, with the expected text. A column
// that is null vanishes from that text together with its space, because concat_ws skips nulls.
static void ExpectLine(const char* number, const char* columns, const char* expected, const char* table = "sthar")
{
    // The left join keeps a line that has no detail row. In the pattern, %0 is no placeholder but
    // a wildcard and a zero, so number 71 searches for fisno ending in 071. The detail type is 1
    // for sthar and 2 for the other table.
    Expect(number,
        QString("select concat_ws(' ',%1) from %2 l left join tblkalemdetay d on d.refinckeyno=l.inckeyno and "
                "d.tablotipi=%4 where fisno like '%0%3'")
            .replace("%1", columns)
            .replace("%2", table)
            .replace("%3", number)
            .replace("%4", table == QString("sthar") ? "1" : "2"),
        expected);
}

// Opens a new document and types as far as the article code. Messages told earlier are cleared
// first, so a test counts those of its own document.
static TGnlFatFrm& Begin(TTypingUser& user, const char* number, TAltFat kind = afSFat)
{
    user.told.clear();
    TGnlFatFrm& form = *TGnlFatFrm::FormOlustur(nullptr, kind);
    ProcessMessages();
    user.Header(number);
    Choose(form.cmbHalFat, 2);  // where the wholesale market is switched on: goods of an owner are sold
    user.Enter("Kod", "STK-001\n");
    return form;
}

// Going back to Kod completes the line and stores it, which is why callers can read it from the
// database straight away, before the document is confirmed.
static void Finish(TTypingUser& user)
{
    user.Enter("Fiyat", "10\n");
    user.Enter("Kod");
}

// Whatever the form can do, a company that has none of it types through ten stops and one row.
static void PlainInvoice()
{
    TGnlFatFrm& form = *TGnlFatFrm::FormOlustur(nullptr, afSFat);
    ProcessMessages();
    form.Type("63\n120001\n");
    // The number and the customer typed above are the first two stops. The limit of 30 ends the
    // loop if the cursor never reaches Kod.
    int stops = 2;
    for (; stops < 30 && form.ActiveControl() != form.Kod; stops++) {
        form.Type("\n");
        ProcessMessages();
    }
    // printf returns the number of characters written, so its negation is false: the check fails
    // and the number of stops has been told.
    CHECK(stops <= 10 || !std::printf("%d stops\n", stops));
    CHECK(form.Tutar->Top() == form.Kod->Top());
    form.Free();
}

static void Measured(TTypingUser& user)
{
    // The card's 120 and 80 become the proposal 120X80, which a bare Enter accepts. Five pieces of
    // 0.96 give the stored quantity 4.8, and the 5 is kept as second quantity.
    Run("update tblstsabit set olcu_br1='M2', pay2=120, payda2=80 where stok_kodu='STK-001'");
    Parameter("ek_alan='E', c_yedek2='E', ebat_girilecek='E', ebatlar_kaca_bolunsu='3', miktarnetlestirilsin='H'");
    Begin(user, "71");
    user.Enter("EkAlan1", "\n");  // the card proposes its dimensions
    user.Enter("Miktar", "5\n");
    user.Enter("Fiyat", "10\n");
    user.Enter("EkAlan2", "not\n");
    user.Enter("Kod");
    ExpectLine("71", "ekalan,ekalan1,trim_scale(sthar_gcmik),trim_scale(sthar_gcmik2)", "120X80 not 4.8 5");

    Parameter("farkli_birimden_giri='E'");
    TGnlFatFrm& withUnits = Begin(user, "70");
    user.Enter("EkAlan1", "120X80\n");
    user.Enter("Miktar", "\n");
    // The expected 96 is 120 x 80 = 9600 divided by 100 a single time.
    withUnits.FocusControl(withUnits.Miktar);  // passing it again divides nothing more
    Finish(user);
    ExpectLine("70", "trim_scale(sthar_gcmik)", "96");

    Parameter("farkli_birimden_giri='H', c_yedek2='H', ebat_girilecek='H', miktarnetlestirilsin='E'");
    TGnlFatFrm& form = Begin(user, "72");
    // 200 less 10.5 % is 179, and the typed 200 stays in the second quantity. A second deduction
    // would leave 160.205. The comma typed here is stored as a point.
    user.Enter("EkAlan1", "10,5\n");
    user.Enter("Miktar", "200\n");
    form.FocusControl(form.Miktar);  // passing it again deducts nothing more
    Finish(user);
    ExpectLine("72", "ekalan,trim_scale(sthar_gcmik),trim_scale(sthar_gcmik2)", "10.5 179 200");
    Parameter("ek_alan='H', miktarnetlestirilsin='H'");
}

static void FreeGoods(TTypingUser& user)
{
    // Twelve of the second unit make one of the first, so quantities typed in the second are
    // divided by 12 when stored.
    Run("update tblstsabit set olcu_br2='AD', pay_1=12, payda_1=1 where stok_kodu='STK-001'");
    Parameter("mal_fazlasi_iskonto='E', farkli_birimden_giri='E', mikkont='E', eksi_bakiye_gosterim='E'");
    TGnlFatFrm& form = Begin(user, "73");
    form.FarkliBirim->SetItemIndex(1);
    // The handler is called by hand after the index is set, as a choice by the user would do.
    form.FarkliBirimChange(form.FarkliBirim);
    // With quantity 0 and no free goods the line would be empty, so the cursor may not leave the
    // field.
    user.Enter("Miktar", "0\n");
    user.Enter("Malfazlasi", "\n");
    CHECK(form.ActiveControl() == form.Malfazlasi);  // a line with nothing in it
    // A quantity far beyond the stock gives a warning in the status bar, not a message to be
    // answered. The field keeps the typed 12000000, while the line holds a twelfth of it.
    user.Enter("Malfazlasi", "12000000\n");
    CHECK(user.told.isEmpty() && form.UstSB->SimpleText().contains("eksiye"));
    form.FocusControl(form.Malfazlasi);
    CHECK(form.Malfazlasi->AsFloat() == 12000000);
    CHECK(form.KalemQ->FieldByName("STHAR_MALFISK").AsFloat() == 1000000);  // the line counts in its first unit
    user.Enter("Malfazlasi", "36\n");
    Finish(user);
    CHECK(user.told.isEmpty());  // what was taken back is no longer told
    ExpectLine("73", "trim_scale(sthar_malfisk)", "3");
    Parameter("mal_fazlasi_iskonto='H', farkli_birimden_giri='H', eksi_bakiye_gosterim='H'");
}

// Lamps cost 100, and twelve of the second unit make one. Each line takes the unit of its own condition.
static void OtherUnit(TTypingUser& user)
{
    Parameter("farkli_birimden_giri='E', c_yedek16='E'");
    // The condition names the second unit for STK-001 alone. STK-002 gets a second unit on its
    // card below, yet its line must stay in the first.
    Run("update tblkosdetay set olcubr=2 where kosul_kod='PESIN' and stokkodu='STK-001'");
    Run("update tblstsabit set olcu_br2='KL', pay_1=1, payda_1=4 where stok_kodu='STK-002'");
    TGnlFatFrm& form = *TGnlFatFrm::FormOlustur(nullptr, afSFat);
    ProcessMessages();
    user.Header("64");
    user.Enter("Kosul_Kodu", "PESIN\n");
    user.Enter("Kod", "STK-001\n");
    user.Enter("Miktar", "36\n");
    // Coming back to the field must show the typed 36 again, not the 3 it was converted to. The
    // amount is 3 x 100.
    form.FocusControl(form.Miktar);
    CHECK(form.Miktar->AsFloat() == 36 && form.Tutar->AsFloat() == 300);
    user.Enter("Kod", "STK-002\n");
    user.Enter("Miktar", "2\n");
    user.Enter("Kod");
    // Each pair is the quantity in the first unit and the number of the chosen unit: 36 typed in
    // unit 2 is 3/2, and 2 typed in unit 1 is 2/1.
    Expect("units",
        "select string_agg(trim_scale(sthar_gcmik)||'/'||olcubr,' ' order by sira) from sthar where fisno like '%064'",
        "3/2 2/1");
    Parameter("farkli_birimden_giri='H', c_yedek16='H'");
}

// Five boxes of four lamps hold 21, as they were measured. Nine tenths of their VAT are withheld.
static void OwnFactor(TTypingUser& user)
{
    // The letter T on the card leads to the withholding row of 9/10, because the setting below
    // names KOD_1 as the field to look in. Older rows for T are deleted first so that this one
    // applies.
    Run("update tblstsabit set olcu_br2='KL', pay_1=1, payda_1=4, kod_1='T' where stok_kodu='STK-001';"
        "delete from tbltevkifatkod where ozelkod='T';"
        "insert into tbltevkifatkod (ozelkod, sube_kodu, isletme_kodu, satis_hesap_kodu, pay, payda) values"
        " ('T', -1, -1, '136-01-001', 9, 10)");
    WriteSetting("FATURA", "SATIRBAZITEVKIFAT", "KOD_1");
    Parameter("farkli_birimden_giri='E', olcubirimitablodan='D', ikinci_miktar_girils='E', fat_altm2_varmi='E',"
              " fat_altm2_tanim='TEVKİFAT'");
    TGnlFatFrm& form = Begin(user, "83");
    form.FarkliBirim->SetItemIndex(1);
    form.FarkliBirimChange(form.FarkliBirim);
    user.Enter("Miktar", "5\n");
    // By the card, five boxes would be 20. The measured 21 replaces that product and must be what
    // is stored.
    user.Enter("Miktar2", "21\n");
    user.Enter("Fiyat", "10\n");
    user.Enter("Kod");
    user.Totals();
    user.Confirm();
    ExpectLine("83", "trim_scale(sthar_gcmik),trim_scale(f_yedek1),trim_scale(f_yedek2)", "21 9 10");
    // The withheld amount is stored as a negative sum, hence the minus. It is compared as a share
    // of the VAT, so the test does not depend on the rate.
    Expect(
        "withheld", "select trim_scale(round(-fat_altm2/kdv,4))::text from fatuirs where fatirs_no like '%083'", "0.9");
    RemoveSetting("FATURA", "SATIRBAZITEVKIFAT");
    // The tests that follow sell STK-001 too and must not have VAT withheld.
    Run("update tblstsabit set kod_1=null where stok_kodu='STK-001'");
    Parameter("farkli_birimden_giri='H', olcubirimitablodan='H', ikinci_miktar_girils='H', fat_altm2_varmi='H'");
}

// The goods of an export waybill stay in stock until the export is closed.
static void Exported(TTypingUser& user)
{
    // Reads the stock quantity and the export quantity side by side. The coalesce keeps a missing
    // export quantity visible as 0, since a null would drop out of the text.
    const auto expect = [](const char* expected) {
        ExpectLine("76", "trim_scale(sthar_gcmik),trim_scale(coalesce(exportmik,0))", expected);
    };
    Parameter("ihrexportmik='H'");
    InstallForeignTrade();
    TGnlFatFrm* form = TGnlFatFrm::FormOlustur(nullptr, afSIrs);
    ProcessMessages();
    user.Header("76");
    form->DocumentType->Set(ftIhracat);
    form->DocumentType->TipiChange(form->Tipi);
    Choose(form->IthIhr_tipi, 0);
    Put(form->exportrefnumara, "IHR-76");
    user.Line("STK-001", "7", "10");
    expect("0 7");
    user.Totals();
    user.Confirm();

    // Opened again, the line must show its 7 in Miktar although its stock quantity is 0. The
    // change to 9 has to reach the export quantity, and the total follows as 9 x 10.
    form = TGnlFatFrm::FormOlustur(nullptr, afSIrs);
    ProcessMessages();
    form->Type("76\n");
    form->SayfaKontrol->SelectPage(form->KalemTS);
    ProcessMessages();
    CHECK(form->KalemGetir(0, false) && form->Miktar->AsFloat() == 7);
    user.Enter("Miktar", "9\n");
    user.Enter("Kod");
    user.Totals();
    user.Confirm();
    expect("0 9");
    Expect("total", "select trim_scale(geneltoplam) from fatuirs where fatirs_no like '%076'", "90");
}

// Free goods that were delivered stay; the refused field still counts in the chosen unit.
static void DeliveredFreeGoods(TTypingUser& user)
{
    Parameter("mal_fazlasi_iskonto='E', farkli_birimden_giri='E'");
    // In the second unit, 120 goods and 36 free ones are 10 and 3 in the first.
    TGnlFatFrm* form = &Begin(user, "81", afSSip);
    form->FarkliBirim->SetItemIndex(1);
    form->FarkliBirimChange(form->FarkliBirim);
    user.Enter("Miktar", "120\n");
    user.Enter("Malfazlasi", "36\n");
    Finish(user);
    user.Totals();
    user.Confirm();
    // Marks 5 of the 10 goods and 2 of the 3 free ones as delivered.
    Run("update tblsipatra set firma_dovtut=5, firma_dovmal=2 where fisno like '%081'");

    form = TGnlFatFrm::FormOlustur(nullptr, afSSip);
    ProcessMessages();
    form->Type("81\n");
    form->SayfaKontrol->SelectPage(form->KalemTS);
    ProcessMessages();
    CHECK(form->KalemGetir(0, false));
    // 12 is one in the first unit, below the two delivered, so it is refused and the field still
    // reads 12. 24 is exactly two and passes.
    user.Enter("Malfazlasi", "12\n");
    CHECK(form->ActiveControl() == form->Malfazlasi && form->Malfazlasi->AsFloat() == 12);
    user.Enter("Malfazlasi", "24\n");
    user.Enter("Kod");
    user.Totals();
    user.Confirm();
    ExpectLine("81", "trim_scale(sthar_malfisk)", "2", "sipatra");
    Parameter("mal_fazlasi_iskonto='H', farkli_birimden_giri='H'");
}

static void Parties(TTypingUser& user)
{
    Parameter("farkli_teslim_yeri='E', satirbaziteslimcari='E', siphertes='E'");
    WriteSetting("CARI", "TESLIMCARIGOSTERME", "1");
    Run("update tblcasabit set isletme_kodu=-3 where cari_kod='120002'");
    TGnlFatFrm& form = Begin(user, "74", afSSip);
    // Neither an unknown code nor a customer of another company may leave the field. Both together
    // give one message. The old text is selected first so that the next code replaces it.
    for (const char* refused : {"NOBODY\n", "120002\n"}) {
        form.FocusControl(form.STRATESCARI);
        form.STRATESCARI->SelectAll();
        user.Enter("STRATESCARI", refused);
        CHECK(form.ActiveControl() == form.STRATESCARI);
    }
    CHECK(user.told.size() == 1 && user.told.join(' ').contains("bağlı değil"));
    user.Enter("STRATESCARI", "120001\n");
    // A space operates this field, and the line then holds P in c_yedek6. The date below is typed
    // with the day first.
    user.Enter("Kesin_Plan", " ");
    user.Enter("YuklemeTar", "05.03.2031\n");
    user.Enter("Miktar", "2\n");
    Finish(user);
    ExpectLine("74", "sthar_carikod,l.c_yedek6,sthar_testar::date", "120001 P 2031-03-05", "sipatra");
    // Supplier enters 120002 later, so that account has to belong to the company again.
    Run("update tblcasabit set isletme_kodu=1 where isletme_kodu=-3");
    RemoveSetting("CARI", "TESLIMCARIGOSTERME");

    Parameter("farkli_teslim_yeri='H', halfaturasi='E'");
    // Begin has chosen the kind of sale in which the goods have an owner, which takes effect now
    // that halfaturasi is on.
    TGnlFatFrm& sale = Begin(user, "75");
    user.Enter("Miktar", "2\n");
    user.Enter("Fiyat", "10");
    user.Enter("KunyeNo", "1234567890123456789\n");
    user.Enter("MalSahibi", "Ali Kaya\n");
    // Nine digits are too few: the cursor stays and one message is told. Ten digits are accepted.
    user.Enter("MalSahibiTCKN", "123456789\n");
    CHECK(sale.ActiveControl() == sale.MalSahibiTCKN && user.told.size() == 1);
    user.Enter("MalSahibiTCKN", "1234567890\n");
    user.Enter("Kod");
    ExpectLine("75", "malsahibi,malsahibitckno", "Ali Kaya 1234567890");
}

// Once the goods are ordered, passing their supplier orders them no second time.
static void Supplier(TTypingUser& user)
{
    Parameter("c_yedek18='E'");
    Begin(user, "77", afSSip);
    user.Enter("Miktar", "2\n");
    user.Enter("Fiyat", "10\n");
    user.Enter("SatsipOlus", " ");
    user.Enter("saticikodu", "320001\n");
    user.Enter("Kod");
    user.Totals();
    user.Confirm();
    ExpectLine("77", "ekalan", "E320001", "sipatra");
    // Sets the mark for ordered goods as the 17th character: E320001 is filled with blanks to 16
    // and O is appended.
    Run("update tblsipatra set ekalan=rpad(ekalan,16)||'O' where fisno like '%077'");
    // The second case starts from what the first left. Passing the field without typing must keep
    // supplier and mark, while another supplier replaces the code and drops the mark.
    for (const auto& [supplier, expected] : {std::pair("", "E320001         O"), {"120002", "E120002"}}) {
        TGnlFatFrm& form = *TGnlFatFrm::FormOlustur(nullptr, afSSip);
        ProcessMessages();
        form.Type("77\n");
        form.SayfaKontrol->SelectPage(form.KalemTS);
        ProcessMessages();
        CHECK(form.KalemGetir(0, false));
        form.FocusControl(form.saticikodu);
        form.saticikodu->SelectAll();
        user.Enter("saticikodu", QString(supplier) + '\n');
        user.Enter("Kod");
        user.Totals();
        user.Confirm();
        ExpectLine("77", "ekalan", expected, "sipatra");
    }
    Parameter("c_yedek18='H'");
}

int main()
{
    Arithmetic();
    // The order matters. PlainInvoice comes before tests that switch parameters on.
    // DeliveredFreeGoods and OtherUnit count twelve to one from the card as FreeGoods sets it, and
    // OwnFactor then changes that card to boxes of four.
    return WorkInDemo({[](TTypingUser&) { PlainInvoice(); }, Measured, FreeGoods, DeliveredFreeGoods, OtherUnit,
        OwnFactor, Exported, Parties, Supplier});
}
