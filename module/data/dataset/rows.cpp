// The rows of a dataset in memory: their columns, their order, and where one stands.
#include "module/data/dataset/rows.h"

void TXKorSet::Rows::Forget()
{
    // Places in list and deleted are indexes into results, so they have to go together with them.
    results.clear();
    list.clear();
    deleted.reset();
    moreBefore = moreAfter = false;
    steps.reset();
    at = -1;
}

// Returns the present size and stores the next: 3000 gives 3000, 6000, 8000, 8000. It must start
// above zero, since doubling 0 stays 0.
int TXKorSet::Rows::NextPageSize() { return std::exchange(pageSize, std::min(pageSize * 2, 8000)); }

void TXKorSet::Rows::Add(std::unique_ptr<db::Result> result, bool before, bool backwards)
{
    // Taken before the push: the number is the index that the result is about to get, and the
    // pointer is empty after the move.
    const uint32_t number = uint32_t(results.size()), count = uint32_t(result->rows());
    results.push_back(std::move(result));
    std::vector<Place> added(count);
    // A page read backwards is turned round here: three rows are listed as 2, 1, 0.
    for (uint32_t i = 0; i < count; i++)
        added[i] = {number, backwards ? count - 1 - i : i};
    if (list.empty())
        list = std::move(added);
    else
        list.insert(before ? list.begin() : list.end(), added.begin(), added.end());
    // Keeps the same row current: with 100 rows put before it, place 4 becomes 104.
    if (before && at >= 0)
        at += int(count);
}

static std::vector<db::Column> SupplementColumns(const QString& table)
{
    const db::Table* shape = db::CatalogueOf(table.toStdString());
    if (!shape)
        throw std::logic_error("the schema does not know " + table.toStdString());
    return shape->columns;
}

static QString Capitals(const std::string& name)
{
    QString capitals(qsizetype(name.size()), Qt::Uninitialized);
    for (QChar* into = capitals.data(); const char letter : name) {
        // The loop handles ASCII, one byte to a character. The first other byte sends the whole
        // name through UTF-8 decoding instead.
        if (letter & 0x80)
            return QString::fromStdString(name).toUpper();
        *into++ = QLatin1Char(letter >= 'a' && letter <= 'z' ? char(letter - 'a' + 'A') : letter);
    }
    return capitals;
}

TNameIndex& TXKorSet::Rows::NamesBehind(const QString& prefix)
{
    // A new index comes back empty for the caller to fill. The reference lasts until another
    // prefix is added, which may move the vector.
    const auto known = std::ranges::find(behindPrefixes, prefix, &std::pair<QString, TNameIndex>::first);
    if (known != behindPrefixes.end())
        return known->second;
    TNameIndex& added = behindPrefixes.emplace_back(prefix, TNameIndex()).second;
    added.Clear(columns.size() + 1);  // a column may be asked for with its prefix and without
    return added;
}

bool TXKorSet::Rows::SetColumns(const db::Result& result, const TXKorSet& set)
{
    const std::span<const db::Column> read = result.columns();
    const auto same = [](const Column& known, const db::Column& column) {
        return known.part != Extra && known.stored.name == column.name && known.stored.type == column.type
            && known.stored.size == column.size;
    };
    const size_t before = size_t(
        std::count_if(columns.begin(), columns.end(), [](const Column& column) { return column.part != Extra; }));
    // The shortcut, which keeps the existing field objects, is open just to plain results without
    // extra fields, supplement or joins.
    if (before == read.size() && set.ExtraFields.isEmpty() && before == columns.size() && set.SuppTableName.isEmpty()
        && joins.empty() && std::equal(columns.begin(), columns.end(), read.begin(), same))
        return false;

    columns.clear();
    // Field pointers that were handed out earlier are invalid from here on.
    fields.clear();
    joins.clear();
    behindPrefixes.clear();
    const size_t supplement = set.SuppTableName.isEmpty() ? 0 : SupplementColumns(set.SuppTableName).size();
    columns.reserve(read.size() + size_t(set.ExtraFields.count(';')) + 1);  // the index holds views of the names
    names.Clear(columns.capacity());
    for (size_t i = 0; i < read.size(); i++) {
        // The supplement's columns are expected last: of 10 columns with a supplement of 3, places
        // 0 to 6 are the main table's and 7 to 9 the supplement's.
        Column column{Capitals(read[i].name), read[i], i + supplement < read.size() ? Main : Supplement};
        if (supplement)
            column.name = (column.part == Main ? set.TableName : set.SuppTableName).toUpper() + '.' + column.name;
        const QString name = column.name;
        columns.push_back(std::move(column));
        // A second KOD becomes KOD_1, a third KOD_2. Being marked Joined, they are passed over
        // when TRowWriter collects the values to write.
        for (int n = 1; !names.Add(columns.back().name, int(i)); n++) {
            columns.back().name = name + '_' + QString::number(n);
            columns.back().part = Joined;
        }
    }
    for (const QString& name : set.ExtraFields.toUpper().split(';', Qt::SkipEmptyParts))
        if (names.Find(name.trimmed()) < 0) {
            // Extra columns lie behind those of the result, so Cell finds no stored value for them
            // in a result that was read.
            columns.push_back({name.trimmed(), {.name = name.trimmed().toStdString()}, Extra});
            names.Add(columns.back().name, int(columns.size()) - 1);
        }
    // A new list each time, because statements made earlier may still share the old one and hold
    // views into it.
    auto stored = std::make_shared<std::vector<db::Column>>();
    stored->reserve(columns.size());
    for (const Column& column : columns)
        stored->push_back(column.stored);
    storedColumns = std::move(stored);
    return true;
}

int TXKorSet::Rows::Compare(Place a, Place b) const
{
    for (const auto& key : reading.order) {
        if (key.column < 0)
            continue;
        const auto order = CompareCells(
            Cell(a, key.column), Cell(b, key.column), columns[size_t(key.column)].stored.type);
        // With a before b in value the answer is -1 ascending and 1 descending.
        if (order != 0)
            return (order < 0) != key.descending ? -1 : 1;
    }
    return 0;
}

void TXKorSet::Rows::Sort()
{
    // Rows with equal keys keep their order. The current place is not adjusted, so it may stand on
    // another row afterwards.
    std::stable_sort(list.begin(), list.end(), [&](Place a, Place b) { return Compare(a, b) < 0; });
}

static QString KeyName(const QString& line)  // "X DESC"; "*X" sorts only
{
    const QString name = line.trimmed();
    // Without a space indexOf gives -1, and left(-1) returns the whole name.
    return name.startsWith('*') ? QString() : name.left(name.indexOf(' '));
}

int TXKorSet::Rows::KeyPlace(const TXKorSet& set, const QString& line) const
{
    const QString name = KeyName(line);
    // With a supplement the columns are indexed as TABLE.NAME, so a bare name is taken as one of
    // the main table.
    return name.isEmpty()
        ? -1
        : names.Find(set.SuppTableName.isEmpty() || name.contains('.') ? name : set.TableName + '.' + name);
}

std::vector<int> TXKorSet::Rows::Masters(const TXKorSet& set) const
{
    std::vector<int> places;
    for (int i = 0; i < set.MasterFields.Count(); i++) {
        const QString name = KeyName(set.MasterFields[i]);
        // Blank lines and those that only sort are passed over; a named key that the result lacks
        // raises below.
        if (name.isEmpty())
            continue;
        places.push_back(KeyPlace(set, set.MasterFields[i]));
        if (places.back() < 0)
            throw std::logic_error("the key field " + name.toStdString() + " is missing in the result");
    }
    return places;
}

int TXKorSet::Rows::Search(const std::vector<Wanted>& keys, int from) const
{
    // An empty stored text is compared as null. Without any keys each row fits, so the first one
    // from the start place is found.
    const auto fits = [&](Place place) {
        return std::all_of(keys.begin(), keys.end(), [&](const Wanted& key) {
            const CellView cell = Cell(place, key.column);
            return SameValue(
                cell && cell->empty() ? CellView() : cell, key.cell, columns[size_t(key.column)].stored.type);
        });
    };
    // Numbers are looked up in the order of the rows. One that is not there may have been added after them.
    const bool ordered = keys.size() <= reading.order.size()
        && std::equal(keys.begin(), keys.end(), reading.order.begin(), [&](const Wanted& key, const TReading::Key& by) {
               const db::ColumnType type = columns[size_t(key.column)].stored.type;
               return key.column == by.column && !by.descending
                   && (type == db::ColumnType::Integer || type == db::ColumnType::Number);
           });
    if (ordered) {
        // The first key that differs decides whether a row lies before the wanted one. For (5, 2)
        // the rows (4, 9) and (5, 1) do, and (5, 2) is where the search stops.
        const auto found = std::partition_point(list.begin() + from, list.end(), [&](Place place) {
            const auto differs = std::ranges::find_if(keys, [&](const Wanted& key) {
                return CompareCells(Cell(place, key.column), key.cell, db::ColumnType::Number) != 0;
            });
            return differs != keys.end()
                && CompareCells(Cell(place, differs->column), differs->cell, db::ColumnType::Number) < 0;
        });
        if (found != list.end() && fits(*found))
            return int(found - list.begin());
    }
    // Also reached when the quick search misses, so a missing number costs a pass over all rows
    // from the start place.
    const auto found = std::find_if(list.begin() + from, list.end(), fits);
    return found == list.end() ? -1 : int(found - list.begin());
}
