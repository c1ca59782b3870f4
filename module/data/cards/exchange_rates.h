// Exchange rates. KUR names the currencies and for how many units each is quoted (the yen for 100), DOVIZ has the rates
// of each day, CARIKUR those agreed with a customer. Whoever needs a rate asks RateOn.
#pragma once
#include <QDateTime>
#include <QString>
#include <optional>
class TXQuery;

// Kinds of rates count from 1: buying, selling, effective buying, effective selling.
struct TRateRequest {
    int currency = 0;
    QDateTime day;
    QString customer{};  // a rate that was agreed with him is final
    // As the parameters of a document name it; there 0 means no rate at all. None: the company's kind, and the first
    // later rate serves where there is no earlier one.
    std::optional<int> kind{};
    bool customersKind = true;  // the kind on his card comes before the one that is asked for
    bool exactDay = false;      // else the latest rate up to the day
};
double RateOn(const TRateRequest& request);  // what one unit of the currency costs; 0: there is no rate
// A price needs its rate: where there is none, the line of this stock is refused and not given away.
double NeedRate(double rate, const QString& stock);
inline double NeedRate(const TRateRequest& request, const QString& stock) { return NeedRate(RateOn(request), stock); }

QString CurrencyNameOf(int currency);  // "TL" for 0; empty for an unknown one

// RateOn with the company's kind
double GetKurFromQuery(int currency, const QString& customer, const QDateTime& day);
double GetKurByDate(int currency, bool exactDay, const QString& customer, const QDateTime& day);

// The kind on a customer's card: 1 is the one asked for, 2 to 5 count one higher than the kinds. -1: he has no card.
int GetCariDovizCevrim(const QString& customer);
bool OpenCariKur(const QString& customer, int currency, const QDateTime& day, TXQuery& rates);  // those agreed with him
double GetCariKurValue(int column, TXQuery& rates, int unit);  // of these, counted from 0, for one unit
