#include "module/data/cards/official_number.h"
#include "module/core/sql/literals.h"
#include "module/data/dataset/xquery.h"
#include <QRegularExpression>

QStringList NumbersOfOfficial(const QString& typed)
{
    static const QRegularExpression official("^[A-Z0-9]{3}20\\d{11}$");
    const QString number = typed.trimmed().toUpper().replace(u'İ', 'I');  // what a Turkish keyboard makes of gib
    if (!official.match(number).hasMatch())
        return {};
    QStringList numbers;
    TXQuery q;
    for (bool found = q.RecSQL(Sql("Select Distinct FATIRS_NO From FATUIRS Where GIB_FATIRS_NO = %1", number));
         found && !q.Eof(); q.Next())
        numbers += q.Fields(0).AsString();
    return numbers << number.left(3) + "000" + number.right(9);
}
