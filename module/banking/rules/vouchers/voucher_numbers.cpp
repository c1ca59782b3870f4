/*
 * Finds and hands out voucher numbers for a series in the session's branch. TBLDEKONO holds the
 * next number to give for a branch and series. GetSonrakiDekontNo reads it without moving it on,
 * DekontNoArttir takes a number and advances the counter, and DekontNoAyarla settles a proposed
 * number against the voucher lines already stored.
 */
#include "module/banking/rules/vouchers/voucher_numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/literals.h"
#include "platform/base/errors.h"
#include "platform/database/errors.h"

// Both statements take the branch as $1 and the series as $2.
static int AskVoucherCounter(const char* statement, const QString& series)
{
    return CachedRows(Database().run(statement, {std::to_string(NeededSession().Branch()), series.toStdString()}))
        .Integer("NO");
}

int GetSonrakiDekontNo(const QString& series)
{
    // A number that another branch has used gives way to the highest counter of the series.
    const int number = AskVoucherCounter(
        "select case when exists (select 1 from tbldekomas m"
        "   where m.seri_no=n.seri_no and m.dekont_no=n.dekont_no and m.sube_kodu<>n.sube_kodu)"
        " then (select max(dekont_no) from tbldekono a where a.seri_no=n.seri_no) else dekont_no end as no"
        " from tbldekono n where sube_kodu=$1 and seri_no=$2",
        series);
    if (number > 0)
        return number;
    // A missing counter starts at 1. If another session has just made the row, the insert does
    // nothing and returns no row, so its answer is not used.
    AskVoucherCounter("insert into tbldekono (sube_kodu, seri_no, dekont_no) values ($1, $2, 1)"
                      " on conflict do nothing returning dekont_no as no",
        series);
    return 1;
}

int DekontNoArttir(const QString& series)
{
    // A new series stores 2 and gives 1; a counter at 7 becomes 8 and gives 7. As this is one
    // statement, two sessions at once get different numbers.
    return AskVoucherCounter("insert into tbldekono as n (sube_kodu, seri_no, dekont_no) values ($1, $2, 2)"
                             " on conflict (sube_kodu, seri_no) do update set dekont_no=n.dekont_no+1"
                             " returning dekont_no-1 as no",
        series);
}

static CachedRows NumberingStep(const QString& statement, const QString& failure)
{
    try {
        return CachedRows(Database().run(statement.toStdString()));
    } catch (const EKorDataBaseError& error) {
        RaiseWarning(failure + "\r\n" + QString::fromUtf8(error.what()));
    }
}

int DekontNoAyarla(const QString& series, int proposed)
{
    const SqlPiece ofSeries{Sql("SUBE_KODU = %1 And SERI_NO = %2", NeededSession().Branch(), series)};
    // For Update keeps the counter row locked until the transaction ends, so another caller waits
    // here before it checks its own number.
    const CachedRows counter = NumberingStep(Sql("Select DEKONT_NO From TBLDEKONO Where %1 For Update", ofSeries),
        Msg(11, 904, "The counter of the vouchers could not be read"));
    if (!counter.Found())
        RaiseWarning(Msg(11, 905, "The series has no voucher counter") + ' ' + series);
    const CachedRows taken = NumberingStep(
        Sql("Select 1 From TBLDEKOTRA Where %1 And DEKONT_NO = %2 Limit 1", ofSeries, proposed),
        Msg(11, 906, "The vouchers of the series could not be read"));
    int number = proposed;
    // If 12 is taken and the highest is 40, the number becomes 41; gaps are not filled.
    if (taken.Found())
        number = 1
            + NumberingStep(Sql("Select Max(DEKONT_NO) NO From TBLDEKOTRA Where %1", ofSeries),
                Msg(11, 908, "The highest voucher number could not be read"))
                  .Integer("NO");
    // The counter only moves forward: a free number below it leaves it alone, while 41 against a
    // counter of 41 sets it to 42.
    if (number >= counter.Integer("DEKONT_NO"))
        NumberingStep(Sql("Update TBLDEKONO Set DEKONT_NO = %1 Where %2", number + 1, ofSeries),
            Msg(11, 907, "The counter of the vouchers could not be changed"));
    return number;
}
