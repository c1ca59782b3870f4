/*
 * Turns what a user types into the 15-character number under which a document is stored.
 * NumbersOfOfficial recognises the 16-character official form and lists its candidates, and
 * WholeDocumentNumber picks among them or completes a shorter number, asking the caller's function
 * which numbers exist.
 */
#include "module/data/cards/official_number.h"
#include "module/core/sql/literals.h"
#include "module/core/text/series_number.h"
#include "module/core/text/text.h"
#include "module/data/dataset/xquery.h"
#include <QRegularExpression>

QString AsOfficial(const QString& typed)
{
    static const QRegularExpression blank("\\h");
    return typed.toUpper().remove(blank).replace(u'İ', u'I');  // what a Turkish keyboard makes of gib
}

QStringList NumbersOfOfficial(const QString& typed)
{
    static const QRegularExpression official("^[A-Z0-9]{3}20\\d{11}$");
    const QString number = AsOfficial(typed);
    if (!official.match(number).hasMatch())
        return {};
    QStringList numbers;
    TXQuery q;
    for (bool found = q.RecSQL(Sql("Select Distinct FATIRS_NO From FATUIRS Where GIB_FATIRS_NO = %1", number));
         found && !q.Eof(); q.Next())
        numbers += q.Fields(0).AsString();
    // The year drops out: GIB2026000000123 becomes GIB000000000123.
    return numbers << number.left(3) + "000" + number.right(9);
}

QString WholeDocumentNumber(const QString& typed, const std::function<bool(const QString& number)>& listed)
{
    const QString number = typed.trimmed();
    if (const QStringList meant = NumbersOfOfficial(number); !meant.isEmpty()) {
        const auto found = std::ranges::find_if(meant, listed);
        // When none is listed, the last candidate serves, the one built from the official number
        // itself.
        return found != meant.end() ? *found : meant.last();
    }
    const QString whole = WholeSeriesNumber(number);
    if (whole.isEmpty())
        return number.isEmpty() ? number : PadLeftChar(number.left(15), 15, '0');
    const QString plain = PadLeftChar(number.toUpper(), 15, '0');  // somebody may have called one so
    // The completed series number wins only if it is listed and the plain one is not.
    return !listed(plain) && listed(whole) ? whole : plain;
}
