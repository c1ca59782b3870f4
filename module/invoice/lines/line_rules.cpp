/*
 * Answers questions about a single line: whether its stock is locked, whether its prices and terms
 * may be changed, whether its numbers and discount are acceptable, and what its unit, weight and
 * assortment are. Most functions work on a line already in memory. The two for units read the
 * current row of an open query that includes the stock card, and SetKalemAgirlik runs queries of
 * its own. The fault functions return a message for the user, or an empty text when nothing is
 * wrong.
 */
#include "module/invoice/lines/line_rules.h"
#include "module/ui/controls/variant_choice.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/settings/shared_params.h"
#include "module/core/sql/literals.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/document_rules.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/lines/line_record.h"
#include "module/invoice/lines/line_row.h"
#include "module/invoice/lines/parcels.h"
#include "module/invoice/params/param_record.h"

bool CorrectsAPrice(const TGnlKalem& line)
{
    // Stock kept by the case counts its pieces in other fields than the rest. A quantity in
    // STra_MALFISK alone is enough to make this an ordinary line.
    return line.Stra_Exportmik == 0
        && (line.KoliStok ? line.STra_GCMIK2 + line.KKMalF == 0 : line.STra_GCMIK == 0 && line.STra_MALFISK == 0);
}

// Lines without quantity are stored with the opposite sign.
double ForeignPriceOf(const TGnlFat& document, const TGnlKalem& line)
{
    // With a local price of -50 a foreign price of 2 becomes -2; with 50, a stored -2 becomes 2.
    // Other lines keep their sign.
    return line.STra_HTUR == 'E' && document.IsSatisTarafi()
        ? std::copysign(line.STra_DOVFIAT, line.STra_BF)
        : line.STra_DOVFIAT;
}

bool TermsMayChange(const PARAM& prm, TAltFat kind)
{
    // Only the value E forbids the change; an empty setting permits it. Kinds that are not listed
    // are never restricted.
    return prm.isk_vade_mudahale != 'E' || !OneOf(kind, {afSFat, afSIrs});
}

bool PricesMayChange(const PARAM& prm, TAltFat kind)
{
    return prm.SAT_FIATA_MUD_ETME != 'E' || !OneOf(kind, {afSFat, afSIrs, afSSip, afSatTalep, afSatTeklif});
}

bool StokKilitli(TAltFat AltFat, const TGnlKalem& Kalem)
{
    const bool variant = !Kalem.Yapkod.isEmpty();
    // The lock of a variant counts only if the line names one: with an empty Yapkod, an E left in
    // the variant's field is ignored.
    const auto locked = [&](QChar stock, QChar ofVariant) { return stock == 'E' || (variant && ofVariant == 'E'); };
    // These locks hold for every kind, including those that the switch below does not know.
    if (Kalem.Kilit == 'E' || Kalem.CariStokKilit || (variant && Kalem.YapKodKilit == 'E'))
        return true;
    switch (AltFat) {
    case afSFat:
    case afSIrs: return locked(Kalem.SatisKilit, Kalem.YapKodSatisKilit);
    case afSSip: return locked(Kalem.MusteriSipKilit, Kalem.YapKodMusSipKilit);
    case afASip: return locked(Kalem.SaticiSipKilit, Kalem.YapKodSatSipKilit);
    case afAFat:
    case afAIrs: return locked(Kalem.SatinAlmaKilit, Kalem.YapKodSatinAlmaKilit);
    // Requests and offers look at the stock card alone; a variant has no lock of its own for them.
    case afAlTalep:
    case afAlTeklif: return Kalem.AlisTalTekKilit == 'E';
    case afSatTalep:
    case afSatTeklif: return Kalem.SatisTalTekKilit == 'E';
    default: return false;
    }
}

void KalemDetayAktar(TGnlKalemDetay& Hedef, const TGnlKalemDetay& Kaynak)
{
    // Copied field by field: whatever is not named here keeps the value it has in the target. A
    // new field that should travel with the detail has to be added.
    Hedef.STHAR_STISIM = Kaynak.STHAR_STISIM;
    Hedef.STHAR_GTIP = Kaynak.STHAR_GTIP;
    Hedef.DIIBNO = Kaynak.DIIBNO;
    Hedef.DiibNoArr = Kaynak.DiibNoArr;
    Hedef.DiibNoList = Kaynak.DiibNoList;
    Hedef.STHAR_DOVNF = Kaynak.STHAR_DOVNF;
    Hedef.STHAR_TEVKIFAT = Kaynak.STHAR_TEVKIFAT;
    Hedef.STHAR_FOB = Kaynak.STHAR_FOB;
    Hedef.STHAR_CIF = Kaynak.STHAR_CIF;
    Hedef.STHAR_HESFIYAT1 = Kaynak.STHAR_HESFIYAT1;
    Hedef.STHAR_HESFIYAT2 = Kaynak.STHAR_HESFIYAT2;
    Hedef.BRUTKG = Kaynak.BRUTKG;
    Hedef.NETKG = Kaynak.NETKG;
    Hedef.EKBILGI1 = Kaynak.EKBILGI1;
    Hedef.EKBILGI2 = Kaynak.EKBILGI2;
    Hedef.ExemptionCode = Kaynak.ExemptionCode;
}

// The company chooses which field of a line holds the assortment.
static QString AssortmentChoice() { return AssortmentField.Value().trimmed(); }

void GetAsortiSaha(const TGnlKalem& Kalem, QString& Sonuc)
{
    // An unset choice means the first field. Any value other than 1 to 4 leaves Sonuc as it was,
    // so the caller should give it a value beforehand.
    const QString choice = AssortmentChoice();
    if (choice.isEmpty() || choice == "1")
        Sonuc = Kalem.Ekalan;
    else if (choice == "2")
        Sonuc = Kalem.Ekalan1;
    else if (choice == "3")
        Sonuc = Kalem.ReferansKodu;
    else if (choice == "4")
        Sonuc = Kalem.S_Yedek2;
}

void GetAsortiEkAlan(QString& Sonuc) { Sonuc = AssortmentColumn(); }

void GetOlcuBirimi(TXQuery& q, QString& Sonuc)
{
    // Indexed by OLCUBR. 0 stands for a line without a chosen unit and gives the first one, like
    // 1.
    static const char* const kNames[] = {
        "OLCU_BR1", "OLCU_BR1", "OLCU_BR2", "OLCU_BR3", "IBR_OLCUBIRIMI", "LBR_OLCUBIRIMI"};
    const int unit = q.FieldByName("OLCUBR").AsInteger();
    Sonuc = unit >= 0 && unit <= 5 ? LineRow(q, "ST_").Text(kNames[unit]) : QString();
}

double GetOlcuCarpan(TXQuery& q)
{
    const LineRow card(q, "ST_");
    const auto ratio = [&](const ColumnName& numerator, const ColumnName& denominator) {
        // A denominator of zero or less gives 1, so a card that was not filled in leaves
        // quantities unchanged. With PAY_1 = 1 and PAYDA_1 = 12 the factor is 1/12.
        return card.Number(denominator) > 0 ? card.Number(numerator) / card.Number(denominator) : 1;
    };
    switch (q.FieldByName("OLCUBR").AsInteger()) {
    case 2: return ratio("PAY_1", "PAYDA_1");
    case 3: return ratio("PAY2", "PAYDA2");
    // Units 4 and 5 count only if the card has a number for them in I_YEDEK1 or L_YEDEK1;
    // otherwise the factor is 1.
    case 4: return card.Integer("I_YEDEK1") ? ratio("IBR_PAY", "IBR_PAYDA") : 1;
    case 5: return card.Integer("L_YEDEK1") ? ratio("LBR_PAY", "LBR_PAYDA") : 1;
    default: return 1;
    }
}

// Weights that nobody typed: those of the unit, else those of the stock card.
void SetKalemAgirlik(TGnlKalem& Kalem)
{
    TGnlKalemDetay& detail = Kalem.KalemDetay;
    if (detail.NETKG * detail.BRUTKG != 0)
        return;
    TXQuery q;
    // Reads by position, so both statements must select the net weight first. A row in which both
    // weights are zero counts as not found, and the next source is tried.
    const auto take = [&](const QString& sql) {
        if (!q.RecSQL(TXQuery::SQLWithNoLock(sql)))
            return false;
        detail.NETKG = q.Fields(0).AsFloat();
        detail.BRUTKG = q.Fields(1).AsFloat();
        return detail.NETKG != 0 || detail.BRUTKG != 0;
    };
    // A line without a chosen unit, 0, is weighed in its first one.
    const QString stock = QuotedSQLStr(Kalem.STra_KOD), unit = Kalem.OBR[Kalem.Olcubr ? Kalem.Olcubr : 1];
    if (GetFatParam(FindAltFatByCode(Kalem.STra_FTIRSIP, Kalem.C_Yedek6, true)).FARKLI_BIRIMDEN_GIRI == 'E'
        && take("SELECT NETAGIRLIK,BRUTAGIRLIK FROM STBIRIM WHERE KOD = " + stock
            + " AND OLCUBIRIMI = " + QuotedSQLStr(unit)))
        return;
    take("SELECT NAKLIYET_TUT,BIRIM_AGIRLIK FROM STSABIT WHERE STOK_KODU = " + stock);
}

QString NumberFault(const TGnlKalem& line)
{
    // The products are tested as well, since two harmless factors can give too large an amount:
    // 10,000,000 pieces at 10,000,000 make 1e14. A value that is not a number fails the comparison
    // too and is reported.
    const double quantity = line.STra_GCMIK;
    for (const double number : {quantity, line.STra_GCMIK2, line.STra_MALFISK, line.STra_BF, line.STra_DOVFIAT,
             line.STra_SatIsk, quantity * line.STra_BF, quantity * line.STra_DOVFIAT})
        if (!HoldsKurus(number))
            return Msg(21901, "The number is too large");
    // A line keeps its rate as the quotient of its two prices. Those without a quantity may lower a price.
    if (line.STra_DOVTIP && quantity != 0 && line.STra_BF * line.STra_DOVFIAT < 0)
        return Msg(21900, "An exchange rate cannot be negative.");
    return {};
}

QString DiscountFault(const TGnlKalem& line, double price, double amount)
{
    // A price of zero or less sets no limit. The difference is rounded to six decimals so that a
    // remainder of a division, such as 0.0000001, does not count as an excess.
    if (price <= 0 || RoundToDecimals(amount - price, 6) <= 0)
        return {};
    return Msg(21906, "The discount exceeds the unit price").arg(line.OBR[1], FormatAmount(price));
}

QString DiscountFault(const TGnlFat& document, const TGnlKalem& line)
{
    // Only discounts given as an amount are compared with the price; rates and exempt lines pass.
    if (line.Isk_Flag != itTutar || line.IskontoMuaf == '1')
        return {};
    // If the price includes VAT and the tax is taken out first, the discount comes off the net
    // price. At 118 with 18 percent that is 100, so a discount of 105 is refused although it is
    // below 118.
    const bool vatFirst = document.Ust.KDV_Dahilmi && AmountRules(document).vatFirst;
    const double price = vatFirst ? line.STra_BF / (1 + line.STra_KDV / 100) : line.STra_BF;
    // If PiecesPerPaid gives 1.25, a price of 100 is worth 80 a piece, and a discount of 85 is too
    // much.
    return DiscountFault(line, price / PiecesPerPaid(line), line.STra_SatIsk);  // it comes off free pieces, too
}
