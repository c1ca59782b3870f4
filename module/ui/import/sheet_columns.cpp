/*
 * Names the columns of a sheet and pairs them with the fields of an import. Headings are compared
 * as keys from HeadingKey, without "(*)", on both sides. BeginAtHeadings must run before
 * ColumnNames, which takes the headings from the first row left; MatchColumns then works on those
 * names.
 */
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
        // The suffix is added until the name is free: a second "Ad" in the third column becomes
        // "Ad (3)".
        while (taken.contains(name))
            name += QString(" (%1)").arg(i + 1);
        taken += name;
        names += name;
    }
    return names;
}

// The empty workbook that the wizard writes has "(*)" in its headings.
static QString HeadingKey(QString heading) { return SearchText(heading.remove("(*)").simplified()); }

// The names under which a workbook may have the field.
static QStringList HeadingsOf(const TImportField& field)
{
    QStringList keys{HeadingKey(field.Properties.MatchingName), HeadingKey(field.DisplayTitle())};
    keys.removeAll({});
    return keys;
}

void BeginAtHeadings(TReadSheet& sheet, const TImportColumns& fields)
{
    constexpr size_t farthest = 20;
    QStringList headings;
    for (const TImportField& field : fields)
        headings += HeadingsOf(field);
    const auto named = [&](const QVariantList& row) {
        return std::ranges::count_if(
            row, [&](const QVariant& cell) { return headings.contains(HeadingKey(cell.toString())); });
    };
    // One known heading is enough in the first row. Further down it takes two, so that a lone cell
    // that equals a title is not taken for the headings.
    if (sheet.rows.empty() || named(sheet.rows[0]))
        return;
    const auto end = sheet.rows.begin() + ptrdiff_t(std::min(sheet.rows.size(), farthest));
    const auto found = std::find_if(sheet.rows.begin(), end, [&](const QVariantList& row) { return named(row) > 1; });
    if (found == end)
        return;
    // Counted before the erase, which makes the iterator invalid.
    sheet.above = int(found - sheet.rows.begin());
    sheet.rows.erase(sheet.rows.begin(), found);
}

QStringList MatchColumns(const TImportColumns& fields, const QStringList& names)
{
    QStringList keys, matched;
    for (const QString& name : names)
        keys += HeadingKey(name);
    for (const TImportField& field : fields) {
        qsizetype at = -1;
        // The first heading found wins, so a matching name goes before the title.
        for (const QString& heading : HeadingsOf(field))
            at = at < 0 ? keys.indexOf(heading) : at;
        matched += names.value(at);
    }
    // A second pass, because only now is it known which columns the other fields have taken.
    for (qsizetype i = 0; i < matched.size(); i++)
        if (matched[i].isEmpty() && !fields[size_t(i)].Properties.Optional && !matched.contains(names.value(i)))
            matched[i] = names.value(i);
    return matched;
}
