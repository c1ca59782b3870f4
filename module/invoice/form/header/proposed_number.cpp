#include "module/invoice/form/header/proposed_number.h"
#include "module/invoice/document/numbers/number_series.h"

QString PastSlipNumbers(TAltFat kind, const QString& number)
{
    if (!TransferKinds.contains(kind))
        return number;
    const auto slips = NeededSession().Connection().run(
        "select distinct fatirs_no from tblfatuirs where fatirs_no>=$1 and ftirsip in ('8','9') and yedek='X'",
        {number.toStdString()});
    QSet<QString> taken;
    for (int row = 0; row < int(slips->rows()); row++)
        taken += QString::fromUtf8(slips->text(row, 0).value_or(""));
    QString free = number;
    while (taken.remove(free))
        free = IncBelgeNo15(TGnlFatNo(free));
    return free;
}
