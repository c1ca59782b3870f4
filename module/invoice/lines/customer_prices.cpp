/*
 * Brings prices into the currency that a customer takes, and tells whether a line has the price
 * that a list asks. An asked price is converted through lira by InCurrency and put on the line by
 * GivePrice; SaidPrice reads back what was said of it, so that GiveRates can convert that anew at
 * other rates. Rates are passed around as functions, which RatesOn makes for a document and a day.
 * Whatever changes a line here finds its rate first, so a line without one stays whole.
 */
#include "module/invoice/lines/customer_prices.h"
#include "module/core/format/numbers.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/data/cards/exchange_rates.h"
#include "module/invoice/document/stage.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/lines/line_rules.h"
#include "module/invoice/lines/parcels.h"
#include "module/invoice/lines/vat_in_price.h"
#include "module/invoice/lines/who_said.h"
#include "module/invoice/params/param_record.h"
#include "module/ui/links/link_actions.h"

bool HidesPrices(const TUstBilgiler& ust)
{
    // PriceSide gives 'A' for these two kinds only where Tipi is that of a return, so ordinary
    // sales hide nothing.
    return OneOf(ust.FtIrSip, {afSFat, afSIrs}) && PriceSide(ust) == 'A' && !MayReadDocuments("2");
}

static double ForeignFor(const TGnlFat& document, double lira, double rate)  // as its field shows it
{
    return RoundToDecimals(lira / rate, document.NDSVal[ndstDovFiyat]);
}

TRateOf ReadOnce(TRateOf rate)
{
    // What was read lives in the returned function itself. A copy of it takes the map along and
    // reads on its own from there.
    return [rate = std::move(rate), known = std::map<int, double>()](int currency) mutable {
        const auto [found, isNew] = known.try_emplace(currency);
        if (isNew)
            found->second = rate(currency);
        return found->second;
    };
}

// Where a rate is missing it stays as it was said.
static TListPrice InCurrency(const TGnlFat& document, const TListPrice& said, int currency, const TRateOf& rate)
{
    if (said.currency == currency)
        return said;
    // Goes through lira, which are currency 0 and worth 1: 100 at a rate of 30 are 3000 lira, and
    // these are 75 at a rate of 40.
    const double own = currency ? rate(currency) : 1, saidAt = said.currency ? rate(said.currency) : 1,
                 lira = said.currency ? document.FiyatYuvarla(said.price * saidAt) : said.price;
    // Zero or less means that there is no rate. The caller notices by the currency, which is still
    // the old one.
    if (own <= 0 || saidAt <= 0)
        return said;
    return {lira / own, currency, said.ofVariant, said.price, said.currency};
}

static int CurrencyFor(const TGnlFat& document, const TGnlKalem& line, int wanted)
{
    const TCariMas& customer = document.Ust.Cari;
    // 0 stands for lira, here and for all callers.
    if (!KeepsCurrency(customer) || line.STOK_GRKOD == "KURFARKI")
        return 0;
    const int own = customer.DOVIZ_TIPI, domestic = customer.YurtIciDovTip;
    // For a customer with currency 1 and domestic 2, a wanted 2 stays and a wanted 3 becomes 1. If
    // his own is 0, a wanted 0 equals it and stays lira, while a wanted 3 becomes 2.
    const bool keeps = document.Prm.DOVIZ_TAKIP != 'E' || own == 99 || wanted == own  // 99: any
        || (domestic && wanted == domestic);
    return keeps ? wanted : own ? own : domestic;
}

int CurrencyForCustomer(const TGnlFat& document, const TGnlKalem& line)
{
    return CurrencyFor(document, line, line.STra_DOVTIP);
}

TListPrice AskedOfCustomer(const TGnlFat& document, const TGnlKalem& line, const TListPrice& asked, const TRateOf& rate)
{
    const int own = CurrencyFor(document, line, asked.currency ? asked.currency : line.STra_DOVTIP);
    // Where the answer is lira, even a foreign price goes back as it came: nothing is turned to
    // lira here.
    return asked && own ? InCurrency(document, asked, own, rate) : asked;
}

void TakeCustomersCurrency(const TGnlFat& document, TGnlKalem& line, const TRateOf& rate)
{
    // A line that already has a currency gets 0 and is left alone, without any rate being read.
    const int own = line.STra_DOVTIP ? 0 : CurrencyForCustomer(document, line);
    if (const double worth = own ? rate(own) : 0; worth > 0)
        GivePrice(line, AskedInLira(line.STra_BF, own, worth), worth);
}

bool TakeAskedPrice(
    const TGnlFat& document, TGnlKalem& line, const TListPrice& asked, const TRateOf& rate, bool keepsCurrency)
{
    if (!asked)
        return false;
    // The conversions and the rate of the line may ask for the same currency, and have to get the
    // same answer.
    const TRateOf rateOf = ReadOnce(rate);
    const TListPrice price = AskedOfCustomer(document, line, InCurrencyOf(document, line, asked, rateOf), rateOf);
    // Raises before anything is written to the line, so the steps below must stay behind it.
    const double worth = price.currency ? NeedRate(rateOf(price.currency), line.STra_KOD) : 1;
    TakeVatRateBack(document, line);
    GivePrice(line, price, worth, keepsCurrency);
    NotePrice(document, line, SaidBy::Offer);
    return true;
}

double AskedOf(const TGnlKalem& line, const TListPrice& listed)
{
    // Only a line with a VAT rate of 0 has the tax in its cost: a listed 100 with 20 in the price
    // is 120.
    return listed.price * (1 + (line.STra_KDV == 0 ? VatInPrice(line) : 0) / 100);
}

bool TakesCurrency(const TGnlFat& document)
{
    const TAltFat kind = document.Ust.FtIrSip;
    const auto customers = GetCachedParamQuery(PRM_CARI);
    // HasField comes first, so a table without that column counts as switched off. The comparison
    // with afAIrs depends on the order of the values in TAltFat.
    return document.Prm.DOVIZ_TAKIP == 'E'
        && !(document.Ust.Cari.yedek1 != 'E' && customers->HasField("DOVCARI_BELGEDE")
            && customers->IsOn("DOVCARI_BELGEDE") && (kind <= afAIrs || IsOrder(kind)));
}

TListPrice InCurrencyOf(const TGnlFat& document, const TGnlKalem& line, const TListPrice& listed, const TRateOf& rate)
{
    // On a line without a currency STra_DOVTIP is 0, so the listed price is then turned to lira.
    const bool turned = line.FiyatEsasi == PriceBasis::Other || (!line.STra_DOVTIP && !TakesCurrency(document));
    return listed.currency && turned ? InCurrency(document, listed, line.STra_DOVTIP, rate) : listed;
}

// One that was typed for a box of twelve and one of the list may differ in their last digits.
static bool SamePrice(const TGnlFat& document, double a, double b)
{
    // The difference of two rounded doubles can leave a tiny remainder, hence the second rounding.
    return RoundToDecimals(document.FiyatYuvarla(a) - document.FiyatYuvarla(b), 8) == 0;
}

bool HasPrice(const TGnlFat& document, const TGnlKalem& line, const TListPrice& listed)
{
    const double asked = AskedOf(line, listed);
    if (!line.STra_DOVTIP || (listed.currency && listed.currency != line.STra_DOVTIP) || line.STra_DOVFIAT == 0)
        return SamePrice(document, line.STra_BF, asked);
    // A list price in lira is compared at the line's own rate: 3000 lira for 100 foreign is a rate
    // of 30, so a listed 3000 comes to 100 and matches. A price of 0 lira would make that rate 0,
    // and is no match.
    return listed.currency ? SamePrice(document, line.STra_DOVFIAT, asked)
                           : line.STra_BF != 0
            && ForeignFor(document, asked, line.STra_BF / line.STra_DOVFIAT)
                == ForeignFor(document, line.STra_DOVFIAT, 1);
}

QDateTime RateDayOf(const TUstBilgiler& header)
{
    return IsZeroDate(header.DovBazTar) ? header.Tarih : header.DovBazTar;
}

static TRateOf RatesOn(const TGnlFat& document, const QDateTime& day, int kind, bool customersKind)
{
    // The document is held by reference and must outlive the returned function; day and kind are
    // copied.
    return ReadOnce([=, &document](int currency) {
        return RateOn({.currency = currency,
            .day = day,
            .customer = document.Ust.Cari.Kod,
            .kind = kind,
            .customersKind = customersKind});
    });
}

TRateOf RatesOn(const TGnlFat& document, const QDateTime& day)
{
    return RatesOn(document, day, document.Prm.DOVIZ_TAKIP_HANGISI, true);
}

TRateOf RatesOn(const TGnlFat& document, const QDateTime& day, int kind) { return RatesOn(document, day, kind, false); }

bool HasRate(const TGnlFat& document, const TGnlKalem& line, double rate)
{
    return SamePrice(document, double((long double)line.STra_DOVFIAT * rate), line.STra_BF);
}

bool HasTypedRate(const TGnlFat& document, const TGnlKalem& line, double ofDay)
{
    return line.FiyatEsasi.isNull() && !HasRate(document, line, ofDay);
}

TListPrice SaidPrice(const TGnlFat& document, const TGnlKalem& line)
{
    const double price = line.STra_DOVTIP ? ForeignPriceOf(document, line) : line.STra_BF;
    // EsasKuru leads from the line's currency to the one in which the price was said: 80 at 1.25
    // are 100 there.
    if (line.FiyatEsasi == PriceBasis::Other)
        return {RoundToDecimals(price * line.EsasKuru, 8), line.EsasDovTip};
    return line.FiyatEsasi == PriceBasis::Lira ? TListPrice{line.STra_BF} : TListPrice{price, line.STra_DOVTIP};
}

bool GoesByRate(const TGnlFat& document, const TGnlKalem& line)
{
    return !SharesPriceOfParcel(line)
        && (line.STra_DOVTIP ? line.STra_DOVFIAT != 0
                             : line.FiyatEsasi == PriceBasis::Other && !IsAgreedElsewhere(document, line));
}

bool GiveRates(const TGnlFat& document, TGnlKalem& line, int currency, const TRateOf& rate)
{
    const TListPrice price = InCurrency(document, SaidPrice(document, line), currency, rate);
    const double own = currency ? rate(currency) : 1;
    // Both tests are needed: a price that is already in this currency comes back without its rate
    // having been looked at.
    if (price.currency != currency || own <= 0)
        return false;
    line.FiyatEsasi = PriceBasis::Foreign;  // a rate of its own is given up
    GivePrice(line, price, own);
    line.STra_BF = line.Yed_Bf = document.FiyatYuvarla(line.STra_BF);
    return true;
}

void RenewRate(const TGnlFat& document, TGnlKalem& line, const TRateOf& rate)
{
    // A rate of 0 makes NeedRate raise. GiveRates has changed nothing by then.
    if (line.STra_DOVTIP && line.STra_DOVFIAT != 0  // else the local price is all there is
        && !GiveRates(document, line, line.STra_DOVTIP, rate))
        NeedRate(0, line.STra_KOD);
}
