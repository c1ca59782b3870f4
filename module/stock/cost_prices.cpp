#include "module/stock/cost_prices.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/literals.h"
#include "platform/base/errors.h"

static CachedRows Read(const std::string& sql, const TFiyatSorgusu& wanted, std::vector<db::Cell> more = {})
{
    std::vector<db::Cell> values{wanted.StokKodu.toStdString()};
    values.insert(values.end(), more.begin(), more.end());
    return CachedRows(NeededSession().Connection().run(sql, values));
}
static db::Cell Day(const TFiyatSorgusu& wanted) { return FormatDateStr(wanted.Tarih).toStdString(); }

// Not transfers (B), waybills that were set aside (N) and corrections of prices (E). What a customer gives back (L, M)
// comes at its cost.
static const std::string kMoved =
    " from tblsthar where stok_kodu=$1 and sthar_tarih<=$2 and sthar_htur not in ('B','E','N')";
static const std::string kPrice = "case when sthar_htur in ('L','M') then sthar_iaf else sthar_nf end";

// Receipts are averaged with what was there, at the end of each period: a year, a month or each movement.
static double Average(const TFiyatSorgusu& wanted, const char* period)
{
    const CachedRows rows = Read("select sum(case sthar_gckod when 'G' then sthar_gcmik else 0 end) giren, sum(case "
                                 "sthar_gckod when 'G' then sthar_gcmik*"
            + kPrice
            + " else 0 end) deger,"
              " sum(case sthar_gckod when 'C' then sthar_gcmik else 0 end) cikan"
            + kMoved + " group by " + period + " order by " + period,
        wanted, {Day(wanted)});
    double there = 0, cost = 0;
    for (int i = 0; i < rows.RowCount(); i++) {
        const double in = rows.Float("GIREN", i), before = std::max(there, 0.0);
        if (in > 0)
            cost = (before * cost + rows.Float("DEGER", i)) / (before + in);
        there += in - rows.Float("CIKAN", i);
    }
    return cost;
}

// The receipts in the order in which they leave: behind what has left already stand those that leave now.
static double Layers(const TFiyatSorgusu& wanted, double quantity, bool newestFirst)
{
    const std::string order = newestFirst ? "sthar_tarih desc, inckeyno desc" : "sthar_tarih, inckeyno";
    const CachedRows rows = Read("with moved as (select *" + kMoved
            + "), gone as (select coalesce(sum(sthar_gcmik),0) as sum from moved where sthar_gckod='C'),"
              " layers as (select "
            + kPrice + " as price, sthar_gcmik as size, sum(sthar_gcmik) over (order by " + order
            + ") as top from moved where sthar_gckod='G' and sthar_gcmik>0),"
              " taken as (select price, least(top,gone.sum+$3::numeric)-greatest(top-size,gone.sum) as part from "
              "layers, gone)"
              " select sum(price*part)/sum(part) fiyat from taken where part>0",
        wanted, {Day(wanted), FloatToSQLStr(quantity > 0 ? quantity : 1).toStdString()});
    return rows.Float("FIYAT");
}

static double LastReceipt(const TFiyatSorgusu& wanted, const std::string& price, const char* condition = "")
{
    return Read("select " + price + " fiyat" + kMoved + " and sthar_gckod='G'" + condition
            + " order by sthar_tarih desc, inckeyno desc limit 1",
        wanted, {Day(wanted)})
        .Float("FIYAT");
}

// Of the main unit, though the card may hold it for another one. Detailed lists say themselves what they are for.
static double CardPrice(TFiyatSorgusu wanted, int currency, const QString& variant, bool withVat)
{
    const CachedRows card = Read("select * from stsabit where stok_kodu=$1", wanted);
    double price = 0;
    bool detailed = false;
    if (NeededSession().Company().FiatSistemi == 'E') {
        TFiyatManager prices;
        wanted.FiyatManager = &prices;
        const TStokFiyati listed = GetStockPrice(wanted);
        detailed = prices.FiyatAdedi() > 0;
        if (detailed)
            prices.SelectPrice(NeededSession().Branch(), variant, QString::number(currency), 1);
        price = detailed ? prices.GetSelectedPrice() : listed.DovTip == currency ? listed.Fiyat : 0;
    } else
        price = card.Float((wanted.A_S == 'A' ? "ALIS_FIAT" : "SATIS_FIAT") + QString::number(wanted.FiyatNo));
    const int unit = wanted.A_S == 'S' && !detailed ? card.Integer("FIAT_BIRIMI") : 1;
    if (unit > 3 || (withVat && card.Float("KDV_ORANI") <= 0))  // no VAT, no price with VAT
        return 0;
    if (unit == 2 || unit == 3) {
        const double parts = card.Float(unit == 2 ? "PAYDA_1" : "PAYDA2");
        if (parts == 0)
            RaiseWarning(
                Msg(26068, "The unit of the price has no denominator on the card of %1.").arg(wanted.StokKodu));
        price *= card.Float(unit == 2 ? "PAY_1" : "PAY2") / parts;
    }
    return withVat ? price * (1 + card.Float("KDV_ORANI") / 100) : price;
}

double GetStokBakiyeFiyat(QChar Yontem, TFiyatSorgusu Sorgu, double Miktar, int DovTip, const QString& YapKod)
{
    const char way = Yontem.toLatin1();
    if (way >= 'G' && way <= 'O') {
        Sorgu.A_S = way == 'G' ? 'A' : 'S';
        Sorgu.FiyatNo = way == 'G' ? 1 : (way - 'H') % 4 + 1;
        return CardPrice(Sorgu, DovTip, YapKod, way >= 'L');
    }
    switch (way) {
    case 'A': return Average(Sorgu, "date_trunc('year',sthar_tarih)");
    case 'B': return Average(Sorgu, "sthar_tarih, sthar_gckod<>'G', inckeyno");
    case 'C': return Layers(Sorgu, Miktar, true);
    case 'D': return Layers(Sorgu, Miktar, false);
    case 'E': return LastReceipt(Sorgu, kPrice);
    case 'F': return LastReceipt(Sorgu, "case when sthar_htur in ('L','M') then sthar_iaf else sthar_bf end");
    case 'P': return GetStockCardPrice('A', Sorgu.StokKodu, 1, true);
    case 'Q': return GetStockCardPrice('S', Sorgu.StokKodu, 1, true);
    case 'S': return Average(Sorgu, "date_trunc('month',sthar_tarih)");
    case 'T': return LastReceipt(Sorgu, "sthar_nf", " and sthar_ftirsip in ('2','4') and sthar_htur not in ('L','M')");
    default: return 0;
    }
}
