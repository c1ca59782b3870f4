/*
 * Gives access to one column of the dataset's current row and finds columns by name. A field holds
 * no value itself: it reads through the dataset's rows by its index, and Write puts the new cell
 * beside them as a pending write with its writer. TNameIndex is a hash table from names to places
 * that ignores case and guesses the next name from the last one asked.
 */
#include "module/data/dataset/rows.h"
#include "platform/base/errors.h"

CellView TXField::Cell() const { return set.rows->Value(index); }
const QString& TXField::FieldName() const { return set.rows->columns[size_t(index)].name; }
TFieldType TXField::DataType() const { return FieldTypeOf(set.rows->columns[size_t(index)].stored.type); }
int TXField::Size() const { return set.rows->columns[size_t(index)].stored.size; }
QString TXField::AsString() const { return TextOf(Cell(), set.rows->columns[size_t(index)].stored.type); }
QVariant TXField::Value() const { return ValueOf(Cell(), set.rows->columns[size_t(index)].stored.type); }

int TXField::AsInteger() const
{
    // Rounded before the test, so that 2147483647.4 still passes.
    const long double number = std::round(NumberOf(Cell()));
    if (number > std::numeric_limits<int>::max() || number < std::numeric_limits<int>::min())
        throw std::range_error(FieldName().toStdString() + ": the value is too large for a whole number");
    return int(number);
}

QByteArray TXField::AsBytes() const
{
    const CellView cell = Cell();
    return cell ? QByteArray(cell->data(), qsizetype(cell->size())) : QByteArray();
}

TWriter* TXField::Writer() const
{
    TXKorSet::Rows& rows = *set.rows;
    // Outside editing there are no pending writes, hence no writer.
    return rows.state < dsEdit ? nullptr : &rows.written[size_t(index)].writer;
}

void TXField::Write(const QVariant& value, TWriter writer)
{
    TXKorSet::Rows& rows = *set.rows;
    // Converted first: a value that does not fit raises before the dataset enters editing or
    // anything is changed.
    db::Cell cell = CellOf(value, rows.columns[size_t(index)].stored);
    if (rows.state < dsEdit && !set.Edit())
        RaiseWarning(FieldName() + ": kayıt değiştirilemez.");
    TXKorSet::Rows::Write& written = rows.written[size_t(index)];
    written.set = true;
    written.writer = writer;
    written.cell = std::move(cell);
    rows.untouched = false;
    // Told last, when the new value and its writer are already recorded.
    set.Tell(DataEvent::FieldChanged, this);
}

// ---- Names

size_t TNameIndex::Slot(QStringView name) const
{
    size_t hash = 2166136261u;
    for (QChar c : name)
        hash = (hash ^ (c.unicode() & ~0x20u)) * 16777619u;  // large letters and small ones are one
    // Clear makes the size a power of two, so the mask works as a remainder. The search ends at an
    // empty entry, and there must always be one.
    const size_t mask = entries.size() - 1;
    for (size_t slot = hash & mask;; slot = (slot + 1) & mask)
        if (entries[slot].place < 0 || entries[slot].name == name
            || entries[slot].name.compare(name, Qt::CaseInsensitive) == 0)
            return slot;
}

void TNameIndex::Clear(size_t names)
{
    // At least twice as many entries as names: 5 names need 10 and get 16. Adding more names than
    // announced uses up that reserve.
    size_t size = 8;
    while (size < names * 2)
        size *= 2;
    entries.assign(size, {});
    last = 0;
}

bool TNameIndex::Add(QStringView name, int place)
{
    Entry& entry = entries[Slot(name)];
    // Of two equal names the first keeps its place.
    if (entry.place >= 0)
        return false;
    entry = {name, place};
    return true;
}

// Row after row is read and written in the same order: mostly the next name is known.
int TNameIndex::Find(QStringView name) const
{
    if (entries.empty())
        return -1;
    // Each entry remembers the slot that was asked for after it, so from the second row on no hash
    // is needed. This changes the index even in a const method; threads must not share one.
    size_t& next = entries[last].next;
    // An empty entry has an empty name, so the place must be tested as well. A name in other
    // letters fails here and is found by Slot.
    if (entries[next].name != name || entries[next].place < 0)
        next = Slot(name);
    last = next;
    // A name that is not there ended at an empty entry, whose place is negative.
    return entries[last].place;
}
