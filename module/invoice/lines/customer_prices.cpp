#include "module/invoice/lines/customer_prices.h"
#include "module/core/format/numbers.h"
#include "module/core/session/session.h"
#include "module/invoice/document/stage.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/lines/line_rules.h"
#include "module/invoice/lines/vat_in_price.h"
#include "module/invoice/params/param_record.h"

TListPrice ListedPrice(TListPrices& prices, const TGnlKalem& line, int list, const QDateTime& day)
{
    const TListPrice price =
        NeededSession().Company().FiatSistemi == 'E' ? prices.InLists(line, list, day, line.STra_DOVTIP) : TListPrice();
    return price ? price : prices.OnCard(line, list, day);
}

double ForeignFor(const TGnlFat& document, double lira, double rate)
{
    return RoundToDecimals(lira / rate, document.NDSVal[ndstDovFiyat]);
}

static int CurrencyFor(const TGnlFat& document, const TGnlKalem& line, int wanted)
{
    const TCariMas& customer = document.Ust.Cari;
    if (!KeepsCurrency(customer) || line.STOK_GRKOD == "KURFARKI")
        return 0;
    const int own = customer.DOVIZ_TIPI, domestic = customer.YurtIciDovTip;
    const bool keeps = document.Prm.DOVIZ_TAKIP != 'E' || own == 99 || wanted == own  // 99: any
        || (domestic && wanted == domestic);
    return keeps ? wanted : own ? own : domestic;
}

int CurrencyForCustomer(const TGnlFat& document, const TGnlKalem& line)
{
    return CurrencyFor(document, line, line.STra_DOVTIP);
}

TListPrice AskedOfCustomer(const TGnlFat& document, const TGnlKalem& line, const TListPrice& asked,
    const std::function<double(int currency)>& rate)
{
    const int own = CurrencyFor(document, line, asked.currency ? asked.currency : line.STra_DOVTIP);
    if (!asked || !own || own == asked.currency)
        return asked;
    const double ofOwn = rate(own), lira = asked.price * (asked.currency ? rate(asked.currency) : 1);
    return ofOwn > 0 && lira > 0 ? TListPrice{ForeignFor(document, lira, ofOwn), own, asked.ofVariant} : asked;
}

double AskedOf(const TGnlKalem& line, const TListPrice& listed)
{
    return listed.price * (1 + (line.STra_KDV == 0 ? VatInPrice(line) : 0) / 100);
}

TListPrice InCurrencyOf(const TGnlFat& document, const TGnlKalem& line, const TListPrice& listed,
    const std::function<double(int currency)>& rate)
{
    if (!listed.currency || !line.STra_DOVTIP || listed.currency == line.STra_DOVTIP)
        return listed;
    const double own = rate(line.STra_DOVTIP), lira = listed.price * rate(listed.currency);
    return own > 0 && lira > 0 ? TListPrice{ForeignFor(document, lira, own), line.STra_DOVTIP, listed.ofVariant}
                               : listed;
}

// One that was typed for a box of twelve and one of the list may differ in their last digits.
static bool SamePrice(const TGnlFat& document, double a, double b)
{
    return RoundToDecimals(document.FiyatYuvarla(a) - document.FiyatYuvarla(b), 8) == 0;
}

bool CostsAsListed(const TGnlFat& document, const TGnlKalem& line, const TListPrice& listed)
{
    if (line.HasTypedPrice())
        return false;
    const double asked = AskedOf(line, listed);
    if (!line.STra_DOVTIP || (listed.currency && listed.currency != line.STra_DOVTIP) || line.STra_DOVFIAT == 0)
        return SamePrice(document, line.STra_BF, asked);
    return listed.currency ? SamePrice(document, line.STra_DOVFIAT, asked)
                           : line.STra_BF != 0
            && ForeignFor(document, asked, line.STra_BF / line.STra_DOVFIAT)
                == ForeignFor(document, line.STra_DOVFIAT, 1);
}

QDateTime RateDayOf(const TUstBilgiler& header)
{
    return IsZeroDate(header.DovBazTar) ? header.Tarih : header.DovBazTar;
}

bool HasRate(const TGnlFat& document, const TGnlKalem& line, double rate)
{
    return SamePrice(document, double((long double)line.STra_DOVFIAT * rate), line.STra_BF);
}

bool HasTypedRate(const TGnlFat& document, const TGnlKalem& line, double ofDay)
{
    return line.FiyatEsasi.isNull() && !HasRate(document, line, ofDay);
}

TPricesAtRate::TPricesAtRate(const TGnlFat& document, const TUstBilgiler& priced, int list, TRates rates)
    : document(document), day(PriceDate(priced)), rateDay(RateDayOf(priced)), list(list), rates(std::move(rates))
{
    if (KeepsCurrency(priced.Cari) && OriginOf(document) == Origin::ByHand)  // other documents have agreed on dollars
        prices.emplace(document.Prm, PriceSide(priced), priced.Cari, StocksOf(document.FGnlKalemler));
}

double TPricesAtRate::RateOn(const QDateTime& when, int currency)
{
    const auto [rate, isNew] = known.try_emplace({when, currency});
    if (isNew)
        rate->second = rates(when, currency);
    return rate->second;
}

std::optional<double> TPricesAtRate::Listed(const TGnlKalem& line)
{
    const TListPrice listed = prices ? ListedPrice(*prices, line, list, day) : TListPrice();
    const double was = listed.currency ? RateOn(rateDay, listed.currency) : 1;
    if (!listed || listed.currency == line.STra_DOVTIP
        || !CostsAsListed(document, line, {listed.price * was}))  // in lira: its own rate may have been mistyped then
        return {};
    const TListPrice now = InCurrencyOf(
        document, line, listed, [&](int currency) { return RateOn(RateDayOf(document.Ust), currency); });
    const double asked = AskedOf(line, now);
    return now.currency ? asked : ForeignFor(document, asked, RateOn(RateDayOf(document.Ust), line.STra_DOVTIP));
}

void TPricesAtRate::Give(TGnlKalem& line)
{
    const double rate = RateOn(RateDayOf(document.Ust), line.STra_DOVTIP);
    if (rate <= 0)
        return;
    GiveRate(line, {Listed(line).value_or(ForeignPriceOf(document, line)), line.STra_DOVTIP}, rate);
    line.STra_BF = line.Yed_Bf = document.FiyatYuvarla(line.STra_BF);
}
