/*
 * Works out the rows a grid shows from its records and the state of its columns. Refresh marks the
 * result as stale, and the next question to Shown filters the records, sorts them by group and
 * sort columns and lays the groups over them, giving one list in which records stand from 0 up and
 * groups below 0. Record, RowOf and Group translate between rows and records, and Total adds up
 * stretches of the same sorted records. Whatever changes a value or a column has to end in Changed
 * or Refresh, or old totals and rows stay in view.
 */
#include "platform/ui/grid/grid_view.h"
#include "platform/base/turkish.h"
#include "platform/ui/layout/layout.h"
#include <cstring>
#include <numeric>

// --- columns

TGridCol* TGridView::FindCol(const QString& field) const
{
    for (const auto& col : cols)
        if (col->Field.compare(field, Qt::CaseInsensitive) == 0)
            return col.get();
    return nullptr;
}

int TGridView::IndexOf(const TGridCol* col) const
{
    for (int i = 0; i < ColCount(); i++)
        if (cols[size_t(i)].get() == col)
            return i;
    return -1;
}

TGridCol& TGridView::AddCol(TGridCol col)
{
    // A free slot lies above the highest one used, so after a column with slot 5 the next gets 6.
    // DeleteCol leaves nextSlot alone, so a new column does not inherit the values of a deleted
    // one.
    if (col.Slot < 0)
        col.Slot = nextSlot;
    nextSlot = std::max(nextSlot, col.Slot + 1);
    if (col.Visible)
        col.Width = std::max(col.Width, TitleWidth(col.Caption));
    cols.push_back(std::make_unique<TGridCol>(std::move(col)));
    Changed();
    return *cols.back();
}

TGridCol& TGridView::AddCol(const TGridField& field, int slot, const QString& caption)
{
    TGridCol col{.Field = QString::fromLatin1(field.name),
        .Caption = caption,
        .Kind = field.show.as != gcText ? field.show.as : field.kind,
        .Slot = slot,
        .Width = field.show.width};
    col.Visible = col.Listed = !field.show.hidden;
    col.Editable = field.show.editable;
    col.Total = field.show.total;
    return AddCol(std::move(col));
}

void TGridView::DeleteCol(int i)
{
    cols.erase(cols.begin() + i);
    Refresh();
}

void TGridView::ClearCols()
{
    cols.clear();
    nextSlot = 0;
    Refresh();
}

void TGridView::MoveCol(int from, int to)
{
    if (from == to || from < 0 || to < 0 || from >= ColCount() || to >= ColCount())
        return;
    // The target counts in the finished order: moving 0 to 2 in A B C D gives B C A D. The order
    // of columns has no bearing on the rows, so Changed is enough.
    auto col = std::move(cols[size_t(from)]);
    cols.erase(cols.begin() + from);
    cols.insert(cols.begin() + to, std::move(col));
    Changed();
}

// --- values

static std::optional<double> NumberOf(const QVariant& value)
{
    // Text that is no number and a missing value give nothing, so totals and number filters pass
    // over them; Sort takes them as 0.
    if (value.typeId() == QMetaType::QString)
        return ValueTexts.ParseNumber(value.toString());
    return value.isValid() ? std::optional(value.toDouble()) : std::nullopt;
}

static std::optional<QDateTime> DateOf(const QVariant& value)
{
    if (value.typeId() == QMetaType::QString)
        return ValueTexts.ParseDate(value.toString());
    const QDateTime date = value.toDateTime();
    return date.isValid() ? std::optional(date) : std::nullopt;
}

QString TGridView::Text(int rec, const TGridCol& col) const
{
    const QVariant value = rows->Get(rec, col);
    switch (value.typeId()) {
    case QMetaType::UnknownType: return {};
    case QMetaType::QString: return ValueTexts.Text ? ValueTexts.Text(value.toString()) : value.toString();
    case QMetaType::Double: return ValueTexts.Number(value.toDouble(), col.Decimals, col.Zeros);
    case QMetaType::Int:
    case QMetaType::LongLong:
        return col.Decimals >= 0 ? ValueTexts.Number(value.toDouble(), col.Decimals, col.Zeros) : value.toString();
    case QMetaType::QDate:
    case QMetaType::QDateTime: return ValueTexts.Date(value.toDateTime());
    default: return value.toString();
    }
}

void TGridView::SetValue(int rec, const TGridCol& col, const QVariant& value)
{
    // Writing to an existing record leaves its row in place, even if it no longer fits the filter
    // or sort order, until the next Refresh. A write that adds records makes the list stale.
    const int before = rows->Count();
    rows->Set(rec, col, value);
    if (rows->Count() != before)
        known = false;
    Changed();
}

bool TGridView::Delete(int rec)
{
    if (!rows->Delete(rec))
        return false;
    Refresh();
    return true;
}

void TGridView::Refresh()
{
    known = false;
    Changed();
}

void TGridView::ReadAll() const
{
    bool more = false;
    while (rows->ReadOn())
        more = true;
    // With nothing new the rows stand and OnChange is not raised. Otherwise this repeats the steps
    // of Changed, which a const method cannot call.
    if (!more)
        return;
    known = false;
    totals.clear();
    if (!locks && OnChange)
        OnChange();
}

void TGridView::Changed()
{
    totals.clear();
    if (!locks && OnChange)
        OnChange();
}

void TGridView::EndUpdate()
{
    if (--locks == 0)
        Changed();
}

// --- filter

namespace {
// One column's condition, prepared once and asked for every record.
struct TCondition {
    const TGridCol* col;
    enum { Contains, Equal, Less, Greater, NotGreater, NotLess, OneOf } how = Contains;
    QString text;
    std::optional<double> number;  // dates as days
    QSet<QString> texts;

    TCondition(const TGridCol& c, const QString& filter) : col(&c)
    {
        QString rest = filter.trimmed();
        // The signs of two characters come first, or "<=5" would be read as "<" with "=5" behind
        // it.
        for (auto [sign, way] :
            {std::pair{"<=", NotGreater}, {">=", NotLess}, {"<", Less}, {">", Greater}, {"=", Equal}})
            if (rest.startsWith(QLatin1StringView(sign))) {
                how = way;
                rest = rest.mid(qsizetype(strlen(sign))).trimmed();
                break;
            }
        // Kept for the case that no number comes out below: a numeric column with the filter "abc"
        // is then compared as text.
        text = SearchText(rest);
        if (col->Kind == gcCheck)
            number = rest == "1" || rest == "E";
        else if (col->Kind == gcDate || col->SortAs == saDate) {
            if (auto date = ValueTexts.ParseDate(rest))
                number = date->date().toJulianDay();
        } else if (col->Numeric())
            number = ValueTexts.ParseNumber(rest);
        // A bare number asks for equality: 5 finds 5 and not 15 or 50.
        if (number && how == Contains)
            how = Equal;
    }

    bool Passes(const TGridView& view, int rec) const
    {
        // This has to be asked first: in a check column the empty filter text has already set
        // number to 0.
        if (how == OneOf)
            return texts.contains(view.Text(rec, *col));
        if (!number) {
            const QString mine = SearchText(view.Text(rec, *col));
            return how == Contains ? mine.contains(text)
                : how == Equal     ? mine == text
                                   : Compare(QString::compare(mine, text));
        }
        const QVariant value = view.Value(rec, *col);
        if (col->Kind == gcCheck)
            return (value.toBool() || value == QVariant("E")) == (*number != 0);
        if (col->Kind == gcDate || col->SortAs == saDate) {
            // Whole days are compared, so the time of day does not count; a value without a date
            // passes no comparison.
            const auto date = DateOf(value);
            return date && Compare(double(date->date().toJulianDay()) - *number);
        }
        // Differences below half a unit of the eighth decimal count as equal, so 0.1 + 0.2 matches
        // 0.3. An empty value passes no comparison, not even "<5".
        const auto mine = NumberOf(value);
        return mine && Compare(std::abs(*mine - *number) < 5e-9 ? 0 : *mine - *number);
    }
    bool Compare(double difference) const
    {
        switch (how) {
        case Less: return difference < 0;
        case Greater: return difference > 0;
        case NotGreater: return difference <= 0;
        case NotLess: return difference >= 0;
        default: return difference == 0;
        }
    }
};
}

std::vector<int> TGridView::Passing(const TGridCol* without) const
{
    std::vector<TCondition> conditions;
    for (const auto& col : cols) {
        if (!col->Filter.trimmed().isEmpty())
            conditions.emplace_back(*col, col->Filter);
        // The list of values leaves out the ticks of its own column, or the unticked values could
        // not be chosen; the typed filter of that column still counts.
        if (!col->OneOf.isEmpty() && col.get() != without) {
            conditions.emplace_back(*col, QString());
            conditions.back().how = TCondition::OneOf;
            conditions.back().texts = QSet<QString>(col->OneOf.begin(), col->OneOf.end());
        }
    }
    std::vector<int> records(size_t(rows->Count()));
    std::iota(records.begin(), records.end(), 0);
    // Each condition sees what the ones before it left. The records stay in ascending order, which
    // becomes the order among equals in Sort.
    for (const TCondition& condition : conditions)
        std::erase_if(records, [&](int rec) { return !condition.Passes(*this, rec); });
    return records;
}

void TGridView::SetFilter(TGridCol& col, const QString& text)
{
    col.Filter = text;
    Refresh();
}

void TGridView::SetOneOf(TGridCol& col, const QStringList& texts)
{
    col.OneOf = texts;
    Refresh();
}

void TGridView::ClearFilter()
{
    for (const auto& col : cols) {
        col->Filter.clear();
        col->OneOf.clear();
    }
    Refresh();
}

bool TGridView::Filtered() const
{
    return std::any_of(
        cols.begin(), cols.end(), [](auto& col) { return !col->Filter.trimmed().isEmpty() || !col->OneOf.isEmpty(); });
}

QStringList TGridView::Texts(const TGridCol& col, const QString& part) const
{
    while (rows->ReadOn())
        known = false;
    const QString wanted = SearchText(part.trimmed());
    QSet<QString> seen;
    std::vector<int> first;  // the first record with each text: few have to be sorted
    for (int rec : Passing(&col))
        if (const QString text = Text(rec, col); !text.isEmpty() && !seen.contains(text)) {
            seen.insert(text);
            if (wanted.isEmpty() || SearchText(text).contains(wanted))
                first.push_back(rec);
        }
    Sort(first, {&col});
    QStringList texts;
    for (int rec : first)
        texts += Text(rec, col);
    return texts;
}

// --- sort

// A value as a number that sorts alike: the whole of a number or date, the first eight letters of a text.
static uint64_t FirstPart(double value)
{
    uint64_t bits;
    std::memcpy(&bits, &value, sizeof bits);
    // Unsigned comparison then follows the numbers: negatives are inverted, so -2 gives 3FFF… and
    // stays below -1 with 400F…, and the others get the top bit, so 1 gives BFF0… above both.
    return bits >> 63 ? ~bits : bits | uint64_t(1) << 63;
}

static uint64_t FirstPart(const QString& key)
{
    uint64_t bits = 0;
    for (int i = 0; i < 8 && i < key.size(); i++) {
        // One byte a letter, the first on top: "AB" gives 41 42 in hexadecimal and then zeros, so
        // it sorts before "ABC". Letters from 255 up look alike here, so what follows them may not
        // decide.
        const uint64_t letter = std::min<uint64_t>(key[i].unicode(), 255);
        bits |= letter << (56 - 8 * i);
        if (letter == 255)  // rare letters: the whole texts decide
            break;
    }
    return bits;
}

void TGridView::Sort(std::vector<int>& records, const std::vector<const TGridCol*>& order) const
{
    struct TPair {
        uint64_t part;
        int rec;
    };
    // The least important column first; each stable pass keeps the order of the passes before it among equals.
    for (auto by = order.rbegin(); by != order.rend(); ++by) {
        const TGridCol& col = **by;
        const TSortAs as = col.SortAs != saKind ? col.SortAs
            : col.Numeric()                     ? saNumber
            : col.Kind == gcDate                ? saDate
            : col.Kind == gcCheck               ? saNumber
                                                : saText;
        std::vector<TPair> pairs(records.size());
        std::vector<QString> rest(as == saText ? size_t(rows->Count()) : 0);
        for (size_t i = 0; i < records.size(); i++) {
            const int rec = records[i];
            if (as == saText) {
                QString& key = rest[size_t(rec)] = SortKey(Text(rec, col));
                pairs[i] = {FirstPart(key), rec};
            } else if (as == saDate) {
                const auto date = DateOf(Value(rec, col));
                pairs[i] = {FirstPart(date ? double(date->toMSecsSinceEpoch()) : -1e18), rec};
            } else {
                // Adding 0.0 turns minus zero into zero; otherwise the two would get different
                // parts and not count as equal.
                const QVariant value = Value(rec, col);
                pairs[i] = {FirstPart(value.typeId() == QMetaType::Bool ? double(value.toBool())
                                                                        : NumberOf(value).value_or(0) + 0.0),
                    rec};
            }
        }
        auto less = [&](const TPair& a, const TPair& b) {
            return a.part != b.part ? a.part < b.part : as == saText && rest[size_t(a.rec)] < rest[size_t(b.rec)];
        };
        // Swapping the arguments, rather than reversing the result, keeps equal rows in their
        // former order.
        if (col.Descending)
            std::stable_sort(pairs.begin(), pairs.end(), [&](const TPair& a, const TPair& b) { return less(b, a); });
        else
            std::stable_sort(pairs.begin(), pairs.end(), less);
        for (size_t i = 0; i < records.size(); i++)
            records[i] = pairs[i].rec;
    }
}

void TGridView::SortBy(TGridCol& col, bool descending, bool add)
{
    int place = 0;
    // Without add the others lose their places and this column gets 0. With add and others at 0
    // and 1 it gets 2, while a column already in the order keeps its place and just changes
    // direction.
    for (const auto& other : cols)
        if (other.get() != &col) {
            if (!add)
                other->SortPlace = -1;
            place = std::max(place, other->SortPlace + 1);
        }
    if (!add || col.SortPlace < 0)
        col.SortPlace = place;
    col.Descending = descending;
    Refresh();
}

void TGridView::ClearSort()
{
    for (const auto& col : cols)
        col->SortPlace = -1;
    Refresh();
}

// --- groups

std::vector<TGridCol*> TGridView::GroupCols() const
{
    std::vector<TGridCol*> by;
    for (const auto& col : cols)
        if (col->GroupPlace >= 0)
            by.push_back(col.get());
    std::sort(by.begin(), by.end(), [](auto* a, auto* b) { return a->GroupPlace < b->GroupPlace; });
    return by;
}

void TGridView::GroupBy(TGridCol& col, int place)
{
    auto by = GroupCols();
    std::erase(by, &col);
    by.insert(place < 0 || size_t(place) > by.size() ? by.end() : by.begin() + place, &col);
    for (size_t i = 0; i < by.size(); i++)
        by[i]->GroupPlace = int(i);
    // The paths in turned are made of group texts from the outside in and mean nothing under
    // another grouping.
    turned.clear();
    Refresh();
}

void TGridView::Ungroup(TGridCol& col)
{
    auto by = GroupCols();
    std::erase(by, &col);
    col.GroupPlace = -1;
    for (size_t i = 0; i < by.size(); i++)
        by[i]->GroupPlace = int(i);
    turned.clear();
    Refresh();
}

// "shown" holds records; a group stands there as -1, -2 and so on. The same leads back to its index.
static int GroupRow(int group) { return -1 - group; }

void TGridView::AddGroups(const std::vector<TGridCol*>& by, int level, int first, int end, const QString& path) const
{
    if (size_t(level) == by.size()) {
        shown.insert(shown.end(), sorted.begin() + first, sorted.begin() + end);
        return;
    }
    const TGridCol& col = *by[size_t(level)];
    while (first < end) {
        const QString text = Text(sorted[size_t(first)], col);
        // A group is a run of equal texts, which holds together because Shown sorts by the group
        // columns first.
        int next = first + 1;
        while (next < end && Text(sorted[size_t(next)], col) == text)
            next++;
        const QString own = path + '\n' + text;
        // turned holds the exceptions to allOpen: with allOpen false a group in it is open, with
        // allOpen true it is closed.
        const bool open = turned.contains(own) != allOpen;
        groups.push_back({&col, level, text, first, next - first, open, own});
        shown.push_back(GroupRow(int(groups.size()) - 1));
        if (open)
            AddGroups(by, level + 1, first, next, own);
        first = next;
    }
}

void TGridView::Open(int row, bool on)
{
    const TGridGroup* group = Group(row);
    if (!group || group->open == on)
        return;
    // The path is read before Refresh, which may lead to groups being rebuilt and leave the
    // pointer without a target.
    if (on != allOpen)
        turned.insert(group->path);
    else
        turned.remove(group->path);
    Refresh();
}

void TGridView::OpenAll(bool on)
{
    allOpen = on;
    turned.clear();
    Refresh();
}

// --- what is shown

const std::vector<int>& TGridView::Shown() const
{
    if (known)
        return shown;
    known = true;
    shown.clear();
    groups.clear();
    places.clear();
    const auto by = GroupCols();
    // With a filter, an order or groups a later record can belong anywhere, so all are read first;
    // without them further records simply follow at the end.
    if (!by.empty() || Filtered()
        || std::any_of(cols.begin(), cols.end(), [](auto& col) { return col->SortPlace >= 0; }))
        while (rows->ReadOn())
            ;
    sorted = Passing();
    // Group columns lead the order, so each group is one run; a group column that also has a sort
    // place is left out of rest, as it is already sorted.
    std::vector<const TGridCol*> order(by.begin(), by.end());
    std::vector<const TGridCol*> rest;
    for (const auto& col : cols)
        if (col->SortPlace >= 0 && col->GroupPlace < 0)
            rest.push_back(col.get());
    std::sort(rest.begin(), rest.end(), [](auto* a, auto* b) { return a->SortPlace < b->SortPlace; });
    order.insert(order.end(), rest.begin(), rest.end());
    Sort(sorted, order);
    AddGroups(by, 0, 0, int(sorted.size()), {});
    return shown;
}

int TGridView::Record(int row) const
{
    const auto& all = Shown();
    // Groups stand as -1, -2 and below; all answer -1, as does a row outside the list.
    return row >= 0 && size_t(row) < all.size() ? std::max(all[size_t(row)], -1) : -1;
}

int TGridView::RowOf(int rec) const
{
    const auto& all = Shown();
    if (places.empty()) {
        // One more than there are records, so that with none the table is not empty and is not
        // built again at each call.
        places.assign(size_t(rows->Count()) + 1, -1);
        for (size_t row = 0; row < all.size(); row++)
            if (all[row] >= 0)
                places[size_t(all[row])] = int(row);
    }
    return rec >= 0 && size_t(rec) < places.size() ? places[size_t(rec)] : -1;
}

const TGridGroup* TGridView::Group(int row) const
{
    const auto& all = Shown();
    return row >= 0 && size_t(row) < all.size() && all[size_t(row)] < 0
        ? &groups[size_t(GroupRow(all[size_t(row)]))]
        : nullptr;
}

// --- totals

bool TGridView::HasTotals() const
{
    return std::any_of(cols.begin(), cols.end(), [](auto& col) { return col->Total != gtNone && col->Visible; });
}

static QString TotalOf(const TGridView& view, const TGridCol& col, std::span<const int> records)
{
    // Count takes records without a value too, while the average divides by those with a number:
    // 10, nothing and 20 give 3 and 15.
    if (col.Total == gtCount)
        return QString::number(records.size());
    long double sum = 0;
    double least = 0, most = 0;
    int count = 0;
    for (int rec : records)
        if (const auto value = NumberOf(view.Value(rec, col))) {
            least = count ? std::min(least, *value) : *value;
            most = count ? std::max(most, *value) : *value;
            sum += *value;
            count++;
        }
    const double total = col.Total == gtSum ? double(sum)
        : col.Total == gtMin                ? least
        : col.Total == gtMax                ? most
        : count                             ? double(sum / count)
                                            : 0;
    return ValueTexts.Number(total, col.Decimals, col.Zeros);
}

QString TGridView::Total(const TGridCol& col, const TGridGroup* group) const
{
    if (col.Total == gtNone)
        return {};
    // Comes before More, because it may read the remaining records, and fills sorted for the sums
    // below.
    Shown();
    if (rows->More())
        return "…";  // a part of the rows must not look like the sum of all
    // A group and the first group inside it begin at the same record, so the level is part of the
    // key: level 0 at 3 gives 3, level 1 at 3 gives 1,000,000,003. -1 is the whole grid.
    QString& text = totals[{&col, group ? group->level * 1'000'000'000LL + group->first : -1}];
    if (text.isEmpty())
        text = TotalOf(*this, col,
            group ? std::span(sorted).subspan(size_t(group->first), size_t(group->count)) : std::span(sorted));
    return text;
}
