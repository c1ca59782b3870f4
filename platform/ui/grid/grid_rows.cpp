/*
 * Keeps grid values either in a table of their own, which grows as values are written, or in the
 * form's objects, reached through the functions that Bind sets. Both find a value by record number
 * and the column's Slot. The default ValueTexts turns numbers and dates into Turkish text and
 * back.
 */
#include "platform/ui/grid/grid_rows.h"
#include <QLocale>

QVariant TMemoryRows::Get(int rec, const TGridCol& col) const
{
    if (rec < 0 || rec >= Count() || col.Slot < 0 || size_t(col.Slot) >= records[size_t(rec)].size())
        return {};
    return records[size_t(rec)][size_t(col.Slot)];
}

void TMemoryRows::Set(int rec, const TGridCol& col, const QVariant& value)
{
    if (rec < 0 || col.Slot < 0)
        return;
    // Writing record 5 of an empty store makes records 0 to 5, the first five without values; Get
    // answers nothing for those.
    if (rec >= Count())
        records.resize(size_t(rec) + 1);
    auto& record = records[size_t(rec)];
    if (record.size() <= size_t(col.Slot))
        record.resize(size_t(col.Slot) + 1);
    record[size_t(col.Slot)] = value;
}

bool TMemoryRows::Delete(int rec)
{
    if (rec < 0 || rec >= Count())
        return false;
    records.erase(records.begin() + rec);
    return true;
}

QVariant TObjectRows::Get(int rec, const TGridCol& col) const
{
    // Outside the list, or before Bind, Object gives null, so fields is not touched then; a Slot
    // of -1 becomes a huge size_t and fails the range test.
    void* row = Object(rec);
    return row && size_t(col.Slot) < fields->size() ? (*fields)[size_t(col.Slot)].get(row) : QVariant();
}

void TObjectRows::Set(int rec, const TGridCol& col, const QVariant& value)
{
    if (void* row = Object(rec); row && size_t(col.Slot) < fields->size())
        (*fields)[size_t(col.Slot)].set(row, value);
}

bool TObjectRows::Delete(int rec)
{
    void* row = Object(rec);
    if (!row || (MayDelete && !MayDelete(row)))
        return false;
    remove(rec);
    return true;
}

static const QLocale& Turkish()
{
    static const QLocale locale(QLocale::Turkish, QLocale::Turkey);
    return locale;
}

TValueTexts ValueTexts{[](double value, int decimals, TNDSOndalikTipi zeros) {
                           // With negative decimals eight are written and the zeros at the end go,
                           // so 12,50000000 becomes 12,5 and 12,00000000 becomes 12. The test for
                           // a comma keeps 100 without decimals from becoming 1.
                           QString text = Turkish().toString(value, 'f', decimals < 0 ? 8 : decimals);
                           if ((decimals < 0 || zeros == notSifirGosterme) && text.contains(',')) {
                               while (text.endsWith('0'))
                                   text.chop(1);
                               if (text.endsWith(','))
                                   text.chop(1);
                           }
                           return text;
                       },
    [](const QString& text) -> std::optional<double> {
        bool ok = false;
        const double value = Turkish().toDouble(text.trimmed(), &ok);
        return ok ? std::optional(value) : std::nullopt;
    },
    [](const QDateTime& date) { return date.isValid() ? date.toString("dd.MM.yyyy") : QString(); },
    [](const QString& text) -> std::optional<QDateTime> {
        const QDate date = QDate::fromString(text.trimmed(), "d.M.yyyy");
        return date.isValid() ? std::optional(date.startOfDay()) : std::nullopt;
    }};
