#include "module/ui/import/sheet_columns.h"
#include "module/core/messages/catalogue.h"
#include "platform/base/turkish.h"
#include <QSet>

QStringList ColumnNames(const TReadSheet& sheet, bool headingRow)
{
    qsizetype width = 0;
    for (const QVariantList& row : sheet.rows)
        width = std::max(width, row.size());
    QStringList names;
    QSet<QString> taken;
    for (qsizetype i = 0; i < width; i++) {
        QString name = headingRow ? sheet.rows[0].value(i).toString().simplified() : QString();
        if (name.isEmpty())
            name = QString("%1 %2").arg(Msg(-1447, "Column")).arg(i + 1);
        while (taken.contains(name))
            name += QString(" (%1)").arg(i + 1);
        taken += name;
        names += name;
    }
    return names;
}

// The empty workbook that the wizard writes has "(*)" in its headings.
static QString HeadingKey(QString heading) { return SearchText(heading.remove("(*)").simplified()); }

QStringList MatchColumns(const TImportColumns& fields, const QStringList& names)
{
    QStringList keys, matched;
    for (const QString& name : names)
        keys += HeadingKey(name);
    for (const TImportField& field : fields) {
        qsizetype at =
            field.Properties.MatchingName.isEmpty() ? -1 : keys.indexOf(HeadingKey(field.Properties.MatchingName));
        if (at < 0)
            at = keys.indexOf(HeadingKey(field.DisplayTitle()));
        matched += names.value(at);
    }
    for (qsizetype i = 0; i < matched.size(); i++)
        if (matched[i].isEmpty() && !fields[size_t(i)].Properties.Optional && !matched.contains(names.value(i)))
            matched[i] = names.value(i);
    return matched;
}
