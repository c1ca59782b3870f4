/*
 * Finds what one unit of a currency costs on a day, first among the rates agreed with a customer,
 * then in the daily table. RateOn does the whole search, and GetKurByDate and GetKurFromQuery only
 * fill in a request for it. Both tables are read with the same column list, so GetCariKurValue can
 * take its column by number from either. A result of 0 means no rate, which NeedRate turns into a
 * warning.
 */
#include "module/data/cards/exchange_rates.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/literals.h"
#include "module/data/dataset/xquery.h"
#include "platform/base/errors.h"

// The order counts: the kind of a rate less one is the position of its column here.
static const SqlPiece kRateColumns{"DOV_ALIS,DOV_SATIS,EFF_ALIS,EFF_SATIS"};

static bool IsRateKind(int kind) { return kind >= 1 && kind <= 4; }

int GetCariDovizCevrim(const QString& customer)
{
    TXQuery card;
    return card.RecSQL(Sql("Select DOVIZ_CEVRIM From CASABITEK Where CARI_KOD = %1", customer))
        ? card.Fields(0).AsInteger()
        : -1;
}

bool OpenCariKur(const QString& customer, int currency, const QDateTime& day, TXQuery& rates)
{
    // Both ends of a period belong to it. Where periods overlap, the one that began last comes
    // first and is the one read.
    return rates.RecSQL(
        Sql("Select %1 From CARIKUR Where CARI_KOD = %2 And DOVIZ_TIPI = %3 And %4 Between BASTARIH And "
            "BITTARIH Order By BASTARIH Desc",
            kRateColumns, customer, currency, day));
}

// The quotient is the double nearest to the decimal one: 27.1234 for 100 is 0.271234.
double GetCariKurValue(int column, TXQuery& rates, int unit)
{
    // A column outside 0 to 3 falls back to the first one.
    const double quoted = rates.Fields(IsRateKind(column + 1) ? column : 0).AsFloat();
    // Rounding to 15 significant digits removes the noise of the binary division. A unit of 1 or
    // less leaves the quoted rate as it is.
    return unit > 1 ? QString::number(quoted / unit, 'g', 15).toDouble() : quoted;
}

static int UnitOfCurrency(int currency)
{
    TXQuery row;
    // A currency without a row in KUR counts as quoted for one unit.
    return row.RecSQL(Sql("Select BIRIM From KUR Where SIRA = %1", currency)) ? row.Fields(0).AsInteger() : 1;
}

static bool OpenDailyRates(const TRateRequest& request, TXQuery& rates)
{
    const auto open = [&](const char* relation, const char* order) {
        return rates.RecSQL(Sql("Select TOP 1 %1 From DOVIZ Where SIRA = %2 And TARIH %3 %4 Order By TARIH %5",
            kRateColumns, request.currency, SqlPiece{relation}, request.day, SqlPiece{order}));
    };
    if (request.exactDay)
        return open("=", "Asc");
    return open("<=", "Desc") || (!request.kind && open(">", "Asc"));
}

double RateOn(const TRateRequest& request)
{
    if (!request.currency)
        return 0;
    const int ofCompany = NeededSession().Company().DovizCevrim;
    const QString customer = request.customer.trimmed();
    const int onCard = customer.isEmpty() ? -1 : GetCariDovizCevrim(customer);
    TXQuery rates;
    // Agreed rates are looked up only when the card's kind is 1 or more, so a customer without a
    // card goes straight to the daily rates.
    const bool agreed = onCard >= 1 && OpenCariKur(customer, request.currency, request.day, rates);
    // A card with 3 gives kind 2, which reads column 1, DOV_SATIS. When an agreed rate was found,
    // the card's kind wins even if customersKind is off.
    const int kind = onCard > 1 && (agreed || request.customersKind)
        ? onCard - 1
        : request.kind.value_or(IsRateKind(ofCompany) ? ofCompany : 1);
    // A kind of 0 from the request ends here, even if an agreed rate was found. The daily table is
    // opened only without an agreed rate, because it would replace the row in the same query.
    if (!IsRateKind(kind) || (!agreed && !OpenDailyRates(request, rates)))
        return 0;
    return GetCariKurValue(kind - 1, rates, UnitOfCurrency(request.currency));
}

double NeedRate(double rate, const QString& stock)
{
    if (rate <= 0)
        RaiseWarning(Msg(32253, "There is no exchange rate for the line of stock %1.").arg(stock));
    return rate;
}

double GetKurByDate(int currency, bool exactDay, const QString& customer, const QDateTime& day)
{
    return RateOn({.currency = currency, .day = day, .customer = customer, .exactDay = exactDay});
}

double GetKurFromQuery(int currency, const QString& customer, const QDateTime& day)
{
    return GetKurByDate(currency, false, customer, day);
}

QString CurrencyNameOf(int currency)
{
    if (currency == 0)
        return "TL";
    const auto known = GetCachedParamQueryBySQL("KUR");
    for (int i = 0; i < known->RowCount(); i++)
        if (known->Integer("SIRA", i) == currency)
            return known->Text("ISIM", i);
    return {};
}
