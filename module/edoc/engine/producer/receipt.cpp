/*
 * Loads a saved receipt and spreads its deductions over its lines. The header comes first, because
 * the rates are worked out from its stored amounts, and the parameters serve just as a first guess
 * at them. Those rates help to decide whether the income tax was taken stock by stock, and each
 * line is then built on that decision. Prices are corrected at the end, when the gross amounts of
 * all lines are known. The free functions are shared with the printing of receipts.
 */
#include "module/edoc/engine/producer/receipt.h"
#include "module/core/settings/declared_params.h"
#include "module/core/format/numbers.h"
#include "module/core/settings/number_settings.h"
#include "module/edoc/engine/records/rows.h"
#include "module/edoc/engine/ubl/tax_groups.h"
#include "module/edoc/rules/routines/small_routines.h"

// Compares the first 15 characters, so a longer number finds the receipt that its beginning names.
CachedRows ReadProducerHeaderRow(const QString& FatirsNo)
{
    return edoc::Read("select * from mustahsi where fatirs_no = $1", {FatirsNo.left(15)});
}

// The number and the customer's code together pick the movements. The left join keeps a movement
// whose stock has no card; the column card is then null, which LineOf checks. Ordering by inckeyno
// after sira settles ties, and the print record relies on that when it pairs lines by index.
CachedRows ReadProducerLineRows(const CachedRows& header)
{
    return edoc::Read(
        "select h.*, s.stok_kodu card, stok_adi, grup_kodu, olcu_br1, olcu_br2, olcu_br3, pay_1, payda_1, "
        "pay2, payda2, sat_dov_tip, muh_detaykodu, birim_agirlik, nakliyet_tut, coalesce(kilit, 'H') kilit "
        "from sthar h left join stsabit s on s.stok_kodu = h.stok_kodu "
        "where sthar_bgtip = 'M' and sthar_gckod = 'G' and fisno = $1 and sthar_aciklama = $2 order by sira, inckeyno",
        {header.Text("FATIRS_NO"), header.Text("CARI_KODU")});
}

// A line whose EKALAN_NEDEN is 1 carries its own name in EKALAN, which replaces the card's.
QString ProducerLineName(const CachedRows& lines, int row)
{
    return lines.Text(lines.Text("EKALAN_NEDEN", row) == "1" ? "EKALAN" : "STOK_ADI", row);
}

std::optional<TEMustahsilRecord> GetEMustahsilRecord(int IncKeyNo)
{
    const CachedRows row = edoc::Read("select xmlveri, yedek1 from tblemustahsil where inckeyno = $1", {IncKeyNo});
    if (!row.Found())
        return {};
    return TEMustahsilRecord{row.Text("XMLVERI").toUtf8(), row.IsOn("YEDEK1")};
}

bool EMustahsilExists(const QString& FatirsNo)
{
    return edoc::Read("select 1 from emustahsil where fatirs_no = $1", {FatirsNo}).Found();
}

static const TSpecialParam pricesFitDeductions{
    "EMUSTAHSIL", "KESDAHBFDUZELT", 43924, "Prices of a producer's receipt that includes its deductions are"};

bool TEMustGenelItem::BulVeGetir()
{
    // Allows a second call on the same object, and leaves no lines behind when the receipt is not
    // found.
    Kalemler.clear();
    const CachedRows header = ReadProducerHeaderRow(Fatirs_no);
    if (!header.Found())
        return false;
    const PARAM_Yapi prm = ReadMustPrm();
    UstBilgiGetir(header, prm);

    const int decimals = GetNDSVal()[ndstTutar];
    const CachedRows lines = ReadProducerLineRows(header);
    // A matching sum is not enough, since cards that all hold the general rate match as well. So
    // the setting must be on, or the tax must not fit the general rate. With cards at 1 and 4 per
    // cent on 8000 and 2000 the tax is 160, a rate of 1.6 instead of 2: taken by stocks.
    MalBazStopaj = IsTaxOfStocks(lines, decimals) && (prm.MBAZ_SORAN == 'E' || StopajOran != prm.STOPAJ);
    for (int i = 0; i < lines.RowCount(); i++)
        Kalemler.push_back(LineOf(lines, i, decimals));
    if (KesintiDahil && pricesFitDeductions.IsOn())
        CorrectPrices(decimals);
    return !Kalemler.empty();
}

// The rate, in per cent, by which an amount was taken: the parameters may say another one by now.
static double RateTaken(double now, double amount, long double base)
{
    const auto yields = [&](double rate) { return std::fabs(base * rate / 100 - amount) < 0.01L; };
    // Today's rate is kept if it explains the amount to within a cent, or if there is nothing to
    // derive a rate from; this also rules out a division by zero.
    if (amount == 0 || base == 0 || yields(now))
        return now;
    double rate = 0;
    // Takes the rate with the fewest decimals that fits: for 160 of 10000 it tries 2, which gives
    // 200, then 1.6, which fits. If none does, the one with three decimals stands.
    for (int decimals = 0; decimals <= 3 && !yields(rate); decimals++)  // amounts are rounded, rates are round
        rate = RoundToDecimals(amount * 100 / base, decimals);
    return rate;
}

void TEMustGenelItem::UstBilgiGetir(const CachedRows& row, const PARAM_Yapi& prm)
{
    Gib_fatirs_no = row.Text("GIB_FATIRS_NO");
    CariKod = row.Text("CARI_KODU");
    Tarih = row.Date("TARIH");
    // The tax number stands in for an identity number that is empty.
    Producer = {.TCNO = row.Text(row.Text("TCNO").isEmpty() ? "CARI_VERGI_NO" : "TCNO"),
        .CariIsim = row.Text("CARI_ISIM"),
        .CariSoyisim = row.Text("CARI_SOYAD"),
        .Adres = row.Text("CARI_ADRES"),
        .Il = row.Text("CARI_IL"),
        .Ilce = row.Text("CARI_ILCE")};
    EbelgeKont = row.Integer("EBELGE") == 1;
    KesintiDahil = row.Integer("KESINTI_DAHIL") == 1;

    BrutTutar = row.Float("BRUTTUTAR");
    Stopaj = row.Float("STOPAJ");
    Fon = row.Float("FON");
    Borsa = row.Float("BORSA");
    Mera = row.Float("MERA");
    BagKur = row.Float("BAGKURNO");
    OzelKesTop = row.Float("OZELKESTOP");
    Avans = row.Float("AVANS");

    ownBagkurRate = row.Integer("I_YEDEK8") == 5 ? row.Float("F_YEDEK3") : 0;
    // Where the advance bears no tax it leaves the base: 180 on 10000 less 1000 is 2 per cent. The
    // fund's base is the income tax itself, and the pasture rate is divided by 10 to turn per
    // mille into per cent.
    StopajOran = RateTaken(prm.STOPAJ, Stopaj, BrutTutar - (prm.Yedek6 == 'E' ? Avans : 0));
    FonOran = RateTaken(prm.FON, Fon, Stopaj);
    BorsaOran = prm.BORSA;  // has a ceiling, so that the amount does not tell it
    MeraOran = RateTaken(prm.mera / 10, Mera, BrutTutar);
    BagKurOran = RateTaken(ownBagkurRate > 0 ? ownBagkurRate : double(prm.BagkurPercent()), BagKur, BrutTutar);
}

// The income tax is what the cards' rates yield. Else it was taken by one rate, or the cards have got others since.
bool TEMustGenelItem::IsTaxOfStocks(const CachedRows& lines, int decimals) const
{
    long double tax = 0;
    for (int i = 0; i < lines.RowCount(); i++)
        tax += RateOrOne(lines.Float("STHAR_GCMIK", i)) * lines.Float("STHAR_BF", i) * lines.Float("NAKLIYET_TUT", i)
            / 100;
    // The sum is rounded once, after all lines, and compared exactly: a cent of difference makes
    // it false.
    return RoundToDecimals(tax, decimals) == Stopaj;
}

TEmustKalemItem TEMustGenelItem::LineOf(const CachedRows& rows, int i, int decimals) const
{
    TEmustKalemItem line{.Sira = i + 1,
        .StokKod = rows.Text("STOK_KODU", i),
        .StokMiktar = rows.Float("STHAR_GCMIK", i),
        .StokBF = rows.Float("STHAR_BF", i),
        .StokStopajOran = MalBazStopaj ? rows.Float("NAKLIYET_TUT", i) : StopajOran};
    if (!rows.IsNull("CARD", i)) {
        line.StokAdi = ProducerLineName(rows, i);
        line.StokOlcuBr = rows.Text("OLCU_BR1", i);
    }
    // The whole stored quantity counts here, free goods included, unlike in the lines of the print
    // record.
    const long double gross = (long double)line.StokMiktar * line.StokBF;
    const auto percentOf = [&](long double base, double rate) { return RoundToDecimals(base * rate / 100, decimals); };
    // By the line's part of the gross amount: of 150, a line of 8000 in 10000 gets 120. A receipt
    // with a gross of 0 shares out nothing.
    const auto shareOf = [&](double amount) {
        return BrutTutar == 0 ? 0 : RoundToDecimals(amount * gross / BrutTutar, decimals);
    };
    line.StokBrutTutar = double(gross);
    line.StokStopaj = MalBazStopaj ? percentOf(gross, line.StokStopajOran) : shareOf(Stopaj);
    // Needs the line's income tax from the step before, as the fund is a percentage of it.
    line.StokFon = percentOf(line.StokStopaj, FonOran);
    if (BrutTutar > 0)
        line.StokMera = shareOf(Mera);
    // The line and the receipt must have the same sign, so a negative line in a positive receipt
    // bears no fee.
    if (BrutTutar * gross > 0)
        line.StokBorsa = shareOf(Borsa);
    if (BagKur > 0)
        line.StokBagKur = ownBagkurRate > 0 ? percentOf(gross, ownBagkurRate) : shareOf(BagKur);
    return line;
}

// Prices that include the deductions were rounded: they give way, in proportion, to the receipt's gross amount.
void TEMustGenelItem::CorrectPrices(int decimals)
{
    const long double gross = SumOfGroups(Kalemler, &TEmustKalemItem::StokBrutTutar);
    if (gross == 0 || RoundToDecimals(gross, decimals) == BrutTutar)
        return;
    // Lines of 100 at 80.01 and 20 at 100 make 10001 against a gross of 10000. The first gives up
    // 8001/10001 of the excess of 1, spread over 100 units, and its price becomes about 80.002.
    // The new prices are not rounded, and StokBrutTutar keeps its earlier value.
    for (TEmustKalemItem& line : Kalemler)
        line.StokBF = double(
            line.StokBF - (gross - BrutTutar) * line.StokBrutTutar / gross / RateOrOne(line.StokMiktar));
}
