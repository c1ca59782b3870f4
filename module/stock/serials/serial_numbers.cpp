/*
 * Gives serial numbers in two ways: the numbering definition of the stock is asked first, and what
 * it does not give is put together from prefix, stock, date, time and a counter in tblserinum. The
 * counter belongs to the prefix alone, so stocks and days with the same prefix share it. It is
 * raised once by the whole quantity that is missing, and the numbers are counted back from its new
 * value.
 */
#include "module/stock/serials/serial_numbers.h"
#include "module/core/accounting/auto_code.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/bound_values.h"
#include "module/stock/serials/serial_rules.h"

static QString PartsBeforeCounter(const TSeriNumarasi& wanted)
{
    QString parts = wanted.prefix == "0" ? QString() : wanted.prefix;
    if (SerialParameter("STOKKOD_BASLANGIC"))
        parts += wanted.stock;
    for (const auto& [parameter, format] : {std::pair{"SERIYIL", "yyyy"}, {"SERIAY", "MM"}, {"SERIGUN", "dd"}})
        if (SerialParameter(parameter))
            parts += wanted.date.toString(format);
    if (SerialParameter("C_YEDEK1"))
        parts += QTime::currentTime().toString("HHmm");
    return parts;
}

// The last of the numbers that were taken; 0: the counter exists and stays.
static qlonglong DrawFromCounter(const TSeriNumarasi& wanted, int count)
{
    // Insert and raise are one statement, so two sessions cannot draw the same value. An artan
    // that is not 1 to 18 digits counts as 0.
    const CachedRows drawn(Database().run(
        "insert into tblserinum as n (sube_kodu,baslangic,artan) values ($1,$2,$3::bigint) on conflict (baslangic)"
        " do update set artan=case when n.artan ~ '^[0-9]{1,18}$' then n.artan::bigint else 0 end+$3::bigint"
        " where $4::boolean returning artan",
        {WholeCell(NeededSession().Branch()), TextCell(wanted.prefix.isEmpty() ? "0" : wanted.prefix), WholeCell(count),
            WholeCell(wanted.advance)}));
    return drawn.Text("ARTAN").toLongLong();
}

QStringList NextSerialNumbers(const TSeriNumarasi& wanted, int count)
{
    QStringList numbers;
    while (numbers.size() < count) {
        const QString defined = GenerateAutoCode(TAutoCode::Serial, wanted.stock);
        if (defined.isEmpty())
            break;
        numbers += defined;
    }
    const int missing = count - int(numbers.size());
    if (missing <= 0)
        return numbers;
    const QString parts = PartsBeforeCounter(wanted);
    const qsizetype digits = GetCachedParamQuery(PRM_SERI)->Integer("SERIUZ") - parts.size();
    const qlonglong last = DrawFromCounter(wanted, missing);
    // Counter 41 and 3 missing: last is 44, and the loop gives 42, 43, 44. With SERIUZ 10 and
    // parts of 6 characters, 42 becomes 0042; a counter longer than its digits is not cut.
    for (int i = missing - 1; i >= 0; i--)
        numbers += parts + (last ? QString::number(last - i) : QString()).rightJustified(digits, '0');
    return numbers;
}
