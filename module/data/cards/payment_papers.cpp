/*
 * Completes the numbers of cheques and notes to 15 characters with the series of their module, and
 * keeps a running average of due days.
 */
#include "module/data/cards/payment_papers.h"
#include "module/core/text/text.h"
#include "module/data/dataset/xquery.h"

static QString SeriesOf(int module)
{
    const char* const table = module == 7 ? "MSENNO"
        : module == 8                     ? "BSENNO"
        : module == 9                     ? "MCEKNO"
        : module == 10                    ? "BCEKNO"
                                          : nullptr;
    TXQuery series;
    return table && series.RecSQL(QString("SELECT SERI FROM ") + table) ? series.Fields(0).AsString() : QString();
}

QString GetCekSenetSeri(const QString& number, int module)
{
    const QString text = number.trimmed();
    if (text.isEmpty())
        return {};
    // With the series M, m16 becomes M00000000000016.
    if (const QString series = SeriesOf(module); !series.isEmpty() && series == text.left(1).toUpper())
        return series + PadLeftChar(text.mid(1), 14, '0');
    return PadLeftChar(text, 15, '0');
}

int TOrtalamaVade::AddWeightedDueDay(int day, double amount)
{
    weighted += day * amount;
    amounts += amount;
    // Halves round up: day 10 with 100 and day 20 with 300 give 7000 / 400 = 17.5, so 18. Amounts
    // that add up to 0 would otherwise divide by zero.
    return amounts ? int(std::floor(weighted / amounts + 0.5)) : 0;
}
