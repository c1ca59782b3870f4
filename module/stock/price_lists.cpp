/*
 * Finds the price of stocks in the dated price lists and, as a separate way, the price on the
 * stock card. GetStockPrices reads the valid rows newest first: the first row kept for a stock
 * gives its general price, and with detailed lists each kept row also goes into that stock's
 * TFiyatManager. TStokFiyati::Of later picks from there the price for the variant, unit and
 * currency of one line, so the sequence of the query also decides between rows that fit equally
 * well.
 */
#include "module/stock/price_lists.h"
#include "module/core/session/session.h"
#include "module/core/settings/shared_params.h"
#include "module/core/sql/literals.h"
#include "module/data/dataset/xquery.h"

void TFiyatManager::DoEkle(TFiyatObje FiyatObj)
{
    // Marking a price is left to SelectPrice, so a flag that comes in with the object is dropped.
    FiyatObj.SelectedFiyat = false;
    FFiyatList.push_back(std::move(FiyatObj));
}

const TFiyatObje* TFiyatManager::SelectedFiyat() const
{
    const auto found = std::ranges::find_if(FFiyatList, &TFiyatObje::SelectedFiyat);
    return found == FFiyatList.end() ? nullptr : &*found;
}

const TFiyatObje* TFiyatManager::Find(int SubeKodu, const QString& YapKod, const QString& DovTip, int OlcuBr) const
{
    const auto find = [&](auto fits) {
        const auto found = std::ranges::find_if(FFiyatList, [&](const TFiyatObje& price) {
            return (price.SubeKodu == SubeKodu || price.SubeKodu == -1) && fits(price);
        });
        return found == FFiyatList.end() ? nullptr : &*found;
    };
    // The price of the variant itself, else one that holds for all variants in exactly this unit and currency.
    const TFiyatObje* own = find([&](const TFiyatObje& price) {
        // An empty variant, an empty currency or a unit of 0 or below asks for no particular one
        // and fits any price.
        return (YapKod.isEmpty() || YapKod == price.YapKod) && (OlcuBr <= 0 || OlcuBr == price.OlcuBr)
            && (DovTip.isEmpty() || DovTip.toInt() == price.DovTip);
    });
    return own ? own : find([&](const TFiyatObje& price) {
        return price.YapKod.isEmpty() && OlcuBr == price.OlcuBr && !DovTip.isEmpty() && DovTip.toInt() == price.DovTip;
    });
}

bool TFiyatManager::SelectPrice(int SubeKodu, const QString& YapKod, const QString& DovTip, int OlcuBr)
{
    const TFiyatObje* selected = Find(SubeKodu, YapKod, DovTip, OlcuBr);
    // Runs over the whole list so that an earlier choice is cleared, also when nothing fits and
    // selected is null.
    for (TFiyatObje& price : FFiyatList)
        price.SelectedFiyat = &price == selected;
    return selected;
}

const TFiyatObje* TFiyatManager::FindForLine(const QString& variant, int unit, std::optional<int> currency) const
{
    const int branch = NeededSession().Branch();
    // For variant V in unit 2 the tries are: V in 2, no variant in 2, V in 1, no variant in 1. The
    // unit thus weighs more than the variant, and a unit below 1 counts as 1 on both sides.
    for (const int ofUnit : {std::max(unit, 1), 1})
        for (const QString& ofVariant : {variant, QString()}) {
            const auto found = std::ranges::find_if(FFiyatList, [&](const TFiyatObje& price) {
                return (price.SubeKodu == branch || price.SubeKodu == -1) && price.YapKod == ofVariant
                    && std::max(price.OlcuBr, 1) == ofUnit && (!currency || *currency == price.DovTip);
            });
            if (found != FFiyatList.end())
                return &*found;
        }
    return nullptr;
}

TStokFiyati TStokFiyati::Of(const QString& YapKod, int OlcuBr, std::optional<int> currency) const
{
    // Without detailed rows the general price holds for each variant and unit.
    if (Satirlar.FiyatAdedi() == 0)
        return *this;
    const TFiyatObje* own = Satirlar.FindForLine(YapKod, OlcuBr, currency);
    // With no price in the asked currency, one in any other is taken; DovTip tells the caller
    // which it is.
    if (!own && currency)
        own = Satirlar.FindForLine(YapKod, OlcuBr, {});
    if (!own)
        return {};
    return {.Bulundu = true, .Fiyat = own->Fiyat, .DovTip = own->DovTip, .Varyantin = !own->YapKod.isEmpty()};
}

// A customer with a price group sees only the prices of his group, never those without one.
static QString GroupCondition(const TFiyatSorgusu& wanted)
{
    const QString ofGroup = " AND F.FIYATGRUBU = " + QuotedSQLStr(wanted.FiyatGrubu);
    if (wanted.FiyatGrubuKullan && !wanted.FiyatGrubu.isEmpty())
        return ofGroup;
    // A code of fifteen zeros counts as no customer. Here the group comes from the customer's
    // card, and a customer without a group gets only rows without one.
    if (!wanted.CariKodu.isEmpty() && wanted.CariKodu != QString(15, '0'))
        return " AND EXISTS (SELECT 1 FROM CASABIT C WHERE C.CARI_KOD = " + QuotedSQLStr(wanted.CariKodu)
            + " AND (C.FIYATGRUBU = F.FIYATGRUBU OR ((C.FIYATGRUBU IS NULL OR C.FIYATGRUBU = '') AND F.FIYATGRUBU IS "
              "NULL)))";
    if (!wanted.FiyatGrubu.isEmpty() && PricesOfGroup.IsOn())
        return ofGroup;
    return " AND F.FIYATGRUBU IS NULL";
}

// by branch, unit, currency and variant
static bool DetailedPriceLists() { return NeededSession().Company().DetayliFiatListesi == 'E'; }

static const char* CurrencyOfCard(const TFiyatSorgusu& asked)
{
    return asked.A_S == 'S' ? "SAT_DOV_TIP" : "ALIS_DOV_TIP";
}

// The newest first. Of one day that of the branch goes before one for all, and the currency that the stock is priced in
// before any other.
static QString ValidPriceRows(const TFiyatSorgusu& Sorgu, const QStringList& stocks)
{
    const QString date = SQLDateLiteral(Sorgu.Tarih);
    QString sql = "SELECT F.*,S.ALIS_DOV_TIP,S.SAT_DOV_TIP FROM STOKFIAT F INNER JOIN TBLSTSABIT S ON (S.STOK_KODU = "
                  "F.STOKKODU) WHERE F.STOKKODU IN "
        + SqlValue(stocks) + " AND F.A_S = " + QuotedSQLStr(Sorgu.A_S) + GroupCondition(Sorgu)
        + " AND F.BASTAR <= " + date + " AND (F.BITTAR IS NULL OR F.BITTAR >= " + date + ')';
    // With detailed lists, an asked branch of -1 sets no branch condition; any other also admits
    // the rows for all branches, stored as -1.
    if (!DetailedPriceLists())
        sql += " AND F.KAYIT_SUBE_KODU IS NULL";
    else if (Sorgu.SubeKodu != -1)
        sql += QString(" AND F.SUBE_KODU IN (%1,-1)").arg(Sorgu.SubeKodu);
    return sql
        + QString(" ORDER BY F.BASTAR DESC, F.SUBE_KODU DESC, CASE WHEN COALESCE(F.FIYATDOVIZTIPI, 0) ="
                  " COALESCE(S.%1, 0) THEN 0 ELSE 1 END, F.FIYATDOVIZTIPI, F.OLCUBR, F.YAPKOD")
              .arg(CurrencyOfCard(Sorgu));
}

static TStokFiyati PriceOfRow(TXQuery& row, int number)
{
    // Number 0 reads FIYAT1, as 1 does. Outside 0 to 4 the price is 0, yet the result still counts
    // as found.
    const double price =
        number >= 0 && number <= 4 ? row.FieldByName("FIYAT" + QString::number(std::max(number, 1))).AsFloat() : 0;
    return {true, price, row.FieldByName("FIYAT4").AsFloat(), row.FieldByName("FIYATDOVIZTIPI").AsInteger()};
}

QHash<QString, TStokFiyati> GetStockPrices(const TFiyatSorgusu& Sorgu, const QStringList& Stoklar)
{
    QHash<QString, TStokFiyati> prices;
    if (NeededSession().Company().FiatSistemi != 'E')
        return prices;
    const bool detailed = DetailedPriceLists();
    TXQuery q;
    for (q.RecSQL(ValidPriceRows(Sorgu, Stoklar)); !q.Eof(); q.Next()) {
        // Must come before the lookup in prices, which creates an entry: a stock with nothing but
        // such rows stays absent from the answer.
        if (detailed && q.FieldByName("FIYATDOVIZTIPI").AsInteger() != 0
            && q.FieldByName(CurrencyOfCard(Sorgu)).AsInteger() == 0)  // foreign prices only for stocks that have them
            continue;
        TStokFiyati& stock = prices[q.FieldByName("STOKKODU").AsString()];
        if (stock.Bulundu && !detailed)
            continue;
        const TStokFiyati ofRow = PriceOfRow(q, Sorgu.FiyatNo);
        if (!stock.Bulundu)
            stock = ofRow;
        if (detailed)
            stock.Satirlar.DoEkle({.Fiyat = ofRow.Fiyat,
                .YapKod = q.FieldByName("YAPKOD").AsString(),
                .OlcuBr = q.FieldByName("OLCUBR").AsInteger(),
                .SubeKodu = q.FieldByName("SUBE_KODU").AsInteger(),
                .DovTip = ofRow.DovTip});
    }
    return prices;
}

TStokFiyati GetStockPrice(const TFiyatSorgusu& Sorgu)
{
    const QHash<QString, TStokFiyati> found = GetStockPrices(Sorgu, {Sorgu.StokKodu});
    const TStokFiyati price = found.isEmpty() ? TStokFiyati() : *found.cbegin();
    // Also replaced when nothing was found, so the caller's manager keeps no prices of an earlier
    // stock.
    if (Sorgu.FiyatManager)
        *Sorgu.FiyatManager = price.Satirlar;
    return price;
}

double GetStockCardPrice(QChar A_S, const QString& StokKodu, int FiyatNo, bool Dovizli)
{
    const QString side = A_S == 'A' ? "ALIS" : "SATIS";
    const QString column = Dovizli ? "DOV_" + side + "_FIAT" : side + "_FIAT" + QString::number(FiyatNo);
    // The number becomes part of a column name, as in SATIS_FIAT2, so it is checked before the
    // query runs. Foreign prices have one column a side and ignore it.
    if (!Dovizli && (FiyatNo < 1 || FiyatNo > 4))
        return 0;
    TXQuery q;
    return q.RecSQL(
               TXQuery::SQLWithNoLock("SELECT " + column + " FROM STSABIT WHERE STOK_KODU = " + QuotedSQLStr(StokKodu)))
        ? q.Fields(0).AsFloat()
        : 0;
}
