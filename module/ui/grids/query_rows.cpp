/*
 * Lets the grid read the rows of a query in place and lays its own deletions and written values
 * over them. The grid counts records, the query counts rows, and the two drift apart with each
 * deletion, so everything kept here goes by row and is translated on the way in and out. Bind has
 * to follow each opening, since it ties column slots to field positions. The free functions find
 * fields by name and rows by key text.
 */
#include "module/ui/grids/query_rows.h"

TGridColKind GridKindOf(const TField& field)
{
    switch (field.DataType()) {
    case ftFloat:
    case ftFMTBcd: return gcFloat;
    case ftDate:
    case ftDateTime: return gcDate;
    case ftSmallint:
    case ftInteger:
    case ftLargeint:
    case ftAutoInc: return gcInteger;
    default: return gcText;
    }
}

int FieldIndex(TDataSet& set, const QString& name)
{
    const QString plain = name.section('.', -1);
    int field = plain.isEmpty() ? -1 : set.FieldCount() - 1;
    // Searches from the end, so of two fields with one name the last is found.
    while (field >= 0 && set.Fields(field).FieldName().compare(plain, Qt::CaseInsensitive) != 0)
        field--;
    return field;
}

QStringList KeyFieldsOf(const TXQuery* source)
{
    QStringList keys;
    // An entry such as "T.KOD DESC" gives "KOD"; empty entries and those beginning with "*" are no
    // keys.
    for (int i = 0; source && i < source->MasterFields.Count(); i++)
        if (const QString name = source->MasterFields[i].trimmed(); !name.isEmpty() && !name.startsWith('*'))
            keys += name.section(' ', 0, 0).section('.', -1);
    return keys;
}

static std::vector<int> Places(TDataSet& set, const QStringList& names)
{
    std::vector<int> places;
    for (const QString& name : names)
        places.push_back(FieldIndex(set, name));
    // One missing field voids the whole list, because a partial key would fit the wrong rows.
    return std::count(places.begin(), places.end(), -1) ? std::vector<int>() : places;
}

QStringList KeyOfRow(TDataSet& set, int row, const QStringList& names)
{
    QStringList key;
    if (row >= 0 && row < set.RowCount())
        for (int field : Places(set, names)) {
            const QString text = set.RowText(row, field);
            key += text.isEmpty() ? "#Null#" : text;
        }
    return key;
}

int FindRowByKey(TDataSet& set, const QStringList& names, const QStringList& key, int near)
{
    const std::vector<int> places = Places(set, names);
    // A key may be longer than the field list but not shorter, as fits reads one part for each
    // field.
    if (places.empty() || size_t(key.size()) < places.size())
        return -1;
    const auto fits = [&](int row) {
        for (size_t i = 0; i < places.size(); i++) {
            const QString text = set.RowText(row, places[i]);
            if ((text.isEmpty() ? u"#Null#" : QStringView(text))
                != (key[qsizetype(i)].isEmpty() ? u"#Null#" : QStringView(key[qsizetype(i)])))
                return false;
        }
        return true;
    };
    // The rows from near - 1 to near + 1 are tried before the full search; a negative near skips
    // this step.
    for (int row = std::max(near - 1, 0); near >= 0 && row <= near + 1 && row < set.RowCount(); row++)
        if (fits(row))
            return row;
    for (int row = 0; row < set.RowCount(); row++)
        if (fits(row))
            return row;
    return -1;
}

void AddFieldColumns(TGridView& view, TDataSet& set)
{
    if (view.ColCount())
        return;
    for (int i = 0; i < set.FieldCount(); i++) {
        const TField& field = set.Fields(i);
        view.AddCol(
            {.Field = field.FieldName(), .Caption = field.FieldName(), .Kind = GridKindOf(field), .Width = 100});
    }
}

void TQueryRows::Bind(TGridView& view)
{
    // Both are kept by row number, which means nothing after the query has been opened again.
    deleted.clear();
    written.clear();
    fields.clear();
    for (int i = 0; i < view.ColCount(); i++) {
        TGridCol& col = view.Cols(i);
        if (fields.size() <= size_t(col.Slot))
            fields.resize(size_t(col.Slot) + 1, -1);
        const int field = fields[size_t(col.Slot)] = FieldIndex(query, col.Field);
        // gcText counts as "no kind chosen"; any other kind stays as the column has it.
        if (field >= 0 && col.Kind == gcText)
            col.Kind = GridKindOf(query.Fields(field));
    }
}

int TQueryRows::Count() const { return query.RowCount() - int(deleted.size()); }

int TQueryRows::Row(int rec) const
{
    // Needs ascending order: with rows 2 and 5 deleted, record 4 becomes 5 at the first and 6 at
    // the second.
    for (int row : deleted)
        rec += row <= rec;
    return rec;
}

int TQueryRows::Record(int row) const
{
    const auto before = std::lower_bound(deleted.begin(), deleted.end(), row);
    return row < 0 || (before != deleted.end() && *before == row) ? -1 : row - int(before - deleted.begin());
}

QVariant TQueryRows::Get(int rec, const TGridCol& col) const
{
    if (rec < 0 || rec >= Count() || size_t(col.Slot) >= fields.size())
        return {};
    const int row = Row(rec), field = fields[size_t(col.Slot)];
    // A written value wins over the query's and also serves columns that have no field.
    if (!written.isEmpty())
        if (const auto found = written.find({row, col.Slot}); found != written.end())
            return *found;
    if (field < 0)
        return {};
    const QVariant value = query.RowValue(row, field);
    // A tick column over a text field is on for "E" and off for any other text.
    return col.Kind == gcCheck && value.typeId() == QMetaType::QString ? QVariant(value.toString() == "E") : value;
}

void TQueryRows::Set(int rec, const TGridCol& col, const QVariant& value)
{
    if (rec >= 0 && rec < Count())
        written[{Row(rec), col.Slot}] = value;
}

bool TQueryRows::Delete(int rec)
{
    if (rec < 0 || rec >= Count())
        return false;
    const int row = Row(rec);
    // Inserted in order, because Row and Record both rely on an ascending list.
    deleted.insert(std::upper_bound(deleted.begin(), deleted.end(), row), row);
    return true;
}
