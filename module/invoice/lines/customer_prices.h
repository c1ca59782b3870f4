// What the goods of a document cost its customer, and whether a line has that price.
#pragma once
#include "module/core/format/dates.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/lines/list_prices.h"
#include <functional>

// Sales or purchase price list; a return takes those of the other side.
inline QChar PriceSide(const TUstBilgiler& ust)
{
    const TAltFat kind = ust.FtIrSip;
    const bool sales = kind == afSFat || kind == afSIrs || kind == afDepo || kind == afLokalDepo || kind == afSSip
        || kind == afSatTalep || kind == afSatTeklif;
    return sales != IsReturn(ust.Tipi) ? 'S' : 'A';
}
// Goods that are sent back cost what they were bought at: whoever may not look at purchases is told no such price, and
// types it.
bool HidesPrices(const TUstBilgiler& ust);
inline QDateTime PriceDate(const TUstBilgiler& ust)
{
    return IsZeroDate(ust.FiyatTarihi) ? ust.Tarih : ust.FiyatTarihi;
}

using TRateOf = std::function<double(int currency)>;
TRateOf ReadOnce(TRateOf rate);

inline bool KeepsCurrency(const TCariMas& customer) { return customer.DOVIZ_TIPI || customer.YurtIciDovTip; }

double AskedOf(const TGnlKalem& line, const TListPrice& listed);  // with the VAT that is part of a cost
// Stocks in foreign currency are sold in lira by documents that follow none, and to customers who have none, where the
// company wants it.
bool TakesCurrency(const TGnlFat& document);
// Goods that are priced in dollars, on a line that was turned to euros or lira: in that currency, which stays.
TListPrice InCurrencyOf(const TGnlFat& document, const TGnlKalem& line, const TListPrice& listed, const TRateOf& rate);
bool HasPrice(const TGnlFat& document, const TGnlKalem& line, const TListPrice& listed);
// Of a line whose goods are priced in lira: the one that it has, if he keeps that, else his own. 0: lira.
int CurrencyForCustomer(const TGnlFat& document, const TGnlKalem& line);
// What is asked in lira of a customer who keeps dollars, or in euros, in that currency: else it cannot be invoiced to
// him. Whoever gives lines new prices by a run asks here.
TListPrice AskedOfCustomer(
    const TGnlFat& document, const TGnlKalem& line, const TListPrice& asked, const TRateOf& rate);

// Who is owed dollars has his goods in them, though his paper names lira or no price: his lira stay to the last digit.
// Without a rate the whole line stays.
void TakeCustomersCurrency(const TGnlFat& document, TGnlKalem& line, const TRateOf& rate);

// What lists or a condition ask becomes the price of the line: in a currency that its customer takes, at its rate, and
// said by nobody else. False: they ask nothing, and it keeps its own. Raises where the rate is missing.
bool TakeAskedPrice(
    const TGnlFat& document, TGnlKalem& line, const TListPrice& asked, const TRateOf& rate, bool keepsCurrency = true);

QDateTime RateDayOf(const TUstBilgiler& header);
// What currencies are worth for a document on that day, of the kind that it follows, or its customer. Each is read
// once.
TRateOf RatesOn(const TGnlFat& document, const QDateTime& day);
TRateOf RatesOn(const TGnlFat& document, const QDateTime& day, int kind);  // of the one that somebody has chosen
// Its foreign price is worth its lira at that rate.
bool HasRate(const TGnlFat& document, const TGnlKalem& line, double rate);
// Somebody typed another one than that of the day, which may have been put right since.
bool HasTypedRate(const TGnlFat& document, const TGnlKalem& line, double ofDay);

TListPrice SaidPrice(const TGnlFat& document, const TGnlKalem& line);
// It costs something else at the rates of another day: in a foreign currency, or in lira that were worked out of one.
// What another document has agreed on in lira stays.
bool GoesByRate(const TGnlFat& document, const TGnlKalem& line);
// The rates of another day, or another currency: what was said of its price stays. False: one is missing, and so does
// the whole line.
bool GiveRates(const TGnlFat& document, TGnlKalem& line, int currency, const TRateOf& rate);
void RenewRate(const TGnlFat& document, TGnlKalem& line, const TRateOf& rate);  // in its currency; raises without one
