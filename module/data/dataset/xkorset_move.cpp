/*
 * Moves the current row through the rows in memory, reads further ones when a move needs them, and
 * finds a row by its key values. The moves share one path: Leave settles a row being written,
 * MoveTo sets the position, and Told reports the outcome once. A search looks through the rows in
 * memory, may read on, and at last asks for the wanted row by itself. A position of -1 means that
 * no row is current.
 */
#include "module/data/dataset/xkorset.h"
#include "module/data/dataset/rows.h"
#include "platform/base/errors.h"

// ---- Moving

bool TXKorSet::Active() const { return rows->open; }
bool TXKorSet::Eof() const { return rows->eof; }
bool TXKorSet::Bof() const { return rows->bof; }
bool TXKorSet::IsEmpty() const { return rows->list.empty() && rows->state != dsInsert; }
bool TXKorSet::MoreRows() const { return rows->moreAfter; }
bool TXKorSet::HoldsReading() const { return rows->steps != nullptr; }
int TXKorSet::RowCount() const { return int(rows->list.size()); }
// During an insert r.at still names the old row, while the new one has no place in the list yet.
int TXKorSet::RowIndex() const { return rows->state == dsInsert ? -1 : rows->at; }

CellView TXKorSet::Rows::InRow(int row, int column) const
{
    if (row < 0 || row >= int(list.size()) || column < 0 || column >= int(columns.size()))
        return {};
    // Entries not yet posted show up in the row being edited alone; other rows come from what was
    // read.
    return row == at && state == dsEdit ? Value(column) : Cell(list[size_t(row)], column);
}

QString TXKorSet::RowText(int row, int field) const
{
    const CellView cell = rows->InRow(row, field);
    return cell ? TextOf(cell, rows->columns[size_t(field)].stored.type) : QString();
}

QVariant TXKorSet::RowValue(int row, int field) const
{
    const CellView cell = rows->InRow(row, field);
    return cell ? ValueOf(cell, rows->columns[size_t(field)].stored.type) : QVariant();
}

void TXKorSet::Told(TFetchOperation operation, bool bySearch)
{
    Tell(DataEvent::RecordChanged);
    OnRetrieveData(operation, bySearch);
    OnNavigateData2(operation);
}

void TXKorSet::MoveTo(int row)
{
    rows->at = row;
    // Callers that stop at an end set their flag after this call, since it clears both for a real
    // row.
    rows->bof = rows->eof = row < 0;
}

void TXKorSet::Leave()
{
    if (rows->state < dsEdit)
        return;
    // A listener may post or cancel the row here, so the state is tested again afterwards.
    Tell(DataEvent::UpdateRecord);
    if (rows->state < dsEdit)
        return;
    // Without moving on: the caller is about to move by itself. A post that raises stops that move
    // too.
    if (!rows->untouched)
        PostRow(false);
    if (rows->state >= dsEdit)  // untouched, or the next row, which a handler has begun
        Drop();
}

void TXKorSet::First()
{
    Leave();
    Rows& r = *rows;
    if (r.moreBefore) {
        r.Forget();
        r.pageSize = PacketSize;
        ReadPage(false);
    }
    MoveTo(r.list.empty() ? -1 : 0);
    r.bof = true;
    Told(foFirst);
}

void TXKorSet::Last()
{
    Leave();
    Rows& r = *rows;
    while (r.steps)
        ReadPage(false);
    if (r.moreAfter) {
        r.Forget();
        r.pageSize = PacketSize;
        ReadPage(true);
    }
    MoveTo(int(r.list.size()) - 1);
    r.eof = true;
    Told(foLast);
}

void TXKorSet::Next(bool stayAtEnd)
{
    Leave();
    Rows& r = *rows;
    if (r.at + 1 < int(r.list.size()) || ReadOn())
        MoveTo(r.at + 1);
    else
        r.eof = !stayAtEnd || r.list.empty();
    Told(foNext);
}

void TXKorSet::Prior(bool stayAtStart)
{
    Leave();
    Rows& r = *rows;
    if (r.at == 0 && r.moreBefore)
        ReadPage(true);
    // Rows put in front raise r.at, so it is tested after the reading.
    if (r.at > 0)
        MoveTo(r.at - 1);
    else
        r.bof = !stayAtStart || r.list.empty();
    Told(foPrior);
}

int TXKorSet::MoveBy(int distance)
{
    Leave();
    Rows& r = *rows;
    int moved = 0;
    // With 5 rows, the fourth one current and nothing more to read, MoveBy(4) takes one step, sets
    // eof and returns 1. Steps backwards count as negative.
    for (; moved < distance; moved++) {
        if (r.at + 1 >= int(r.list.size()) && !ReadOn()) {
            r.eof = true;
            break;
        }
        MoveTo(r.at + 1);
    }
    for (; moved > distance; moved--) {
        if (r.at == 0 && r.moreBefore)
            ReadPage(true);
        if (r.at <= 0) {
            r.bof = true;
            break;
        }
        MoveTo(r.at - 1);
    }
    Told(foCurrent);
    return moved;
}

// ---- Searching

bool TXKorSet::Find(const QStringList& keys)
{
    Rows& r = *rows;
    if (!r.open)
        return false;
    // A new row is not left yet: its typed key may be the one searched for, and the entries must
    // survive a search that finds nothing.
    if (r.state == dsEdit)
        Leave();
    std::vector<Wanted> wanted;
    r.findValues = keys;
    const std::vector<int> masters = r.Masters(*this);
    for (size_t i = 0; i < masters.size() && i < size_t(keys.size()); i++) {
        const int column = masters[i];
        const QString& key = keys[qsizetype(i)];
        db::Column any = r.columns[size_t(column)].stored;
        any.size = 0;  // a longer text is simply not found
        try {
            wanted.push_back({column, key == "#Null#" ? db::Cell() : CellOf(key, any)});
        } catch (const EKorvanWarning&) {
            return FFound = false;  // a text where numbers stand
        }
    }
    int found = wanted.empty() ? -1 : r.Search(wanted);
    // The rows of a document are all wanted sooner or later; only whole tables are searched by the server.
    for (int from = r.list.size();
         found < 0 && (r.steps || (!r.reading.condition.isEmpty() && from < 5000)) && !wanted.empty() && ReadOn();
         from = int(r.list.size()))
        found = r.Search(wanted, from);
    std::unique_ptr<db::Result> row = found < 0 ? ReadExact(wanted) : nullptr;
    FFound = found >= 0 || (row && row->rows());
    if (FFound) {
        if (r.state == dsInsert)
            Drop();  // what was typed was the key of a row that exists
        if (found >= 0)
            MoveTo(found);
        else {
            ShowOnly(std::move(row));
            MoveTo(0);
        }
        Told(foCurrent, true);
    }
    return FFound;
}
