#include "module/banking/rules/vouchers/voucher_numbers.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"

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
    AskVoucherCounter("insert into tbldekono (sube_kodu, seri_no, dekont_no) values ($1, $2, 1)"
                      " on conflict do nothing returning dekont_no as no",
        series);
    return 1;
}

int DekontNoArttir(const QString& series)
{
    return AskVoucherCounter("insert into tbldekono as n (sube_kodu, seri_no, dekont_no) values ($1, $2, 2)"
                             " on conflict (sube_kodu, seri_no) do update set dekont_no=n.dekont_no+1"
                             " returning dekont_no-1 as no",
        series);
}
