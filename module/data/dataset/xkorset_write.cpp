// Changing rows: states, statements, events, and where the dataset stands afterwards.
#include "module/core/messages/catalogue.h"
#include "module/core/rights/administrator.h"
#include "module/core/rights/right_request.h"
#include "module/core/session/session.h"
#include "module/data/dataset/audit.h"
#include "module/data/dataset/row_writer.h"
#include "module/data/dataset/rows.h"
#include "platform/base/errors.h"
#include "platform/database/errors.h"

// ---- States

void TXKorSet::Rows::StartWriting(TDataSetState newState)
{
    state = newState;
    // Numbers the rows begun, so that PostRow can tell whether a handler has started another one
    // in the meantime.
    begun++;
    written.assign(columns.size(), {});
    untouched = true;
}

void TXKorSet::Rows::StopWriting()
{
    // Also right when the dataset was closed meanwhile. After the clearing, written has no slot
    // for any column, so whoever needs the entries must take them before.
    state = open ? dsBrowse : dsInactive;
    written.clear();
}

bool TXKorSet::Rows::Changed(int column) const
{
    // In a new row each value that was set counts. In an edited one it must also differ from the
    // stored value: typing 5 over 5 is no change.
    const Write& write = written[size_t(column)];
    return write.set
        && (state == dsInsert || !SameValue(write.cell, Stored(column), columns[size_t(column)].stored.type));
}

TDataSetState TXKorSet::State() const { return rows->state; }
bool TXKorSet::CanModify() const { return rows->open && !FIsReadOnly; }

TField* TXKorSet::FindField(const QString& name)
{
    Rows& r = *rows;
    int place = r.names.Find(name);
    // A plain name is tried in the main table first: with the tables A and B, "X" finds "A.X" and
    // only then "B.X".
    if (place < 0 && !SuppTableName.isEmpty() && !name.contains('.')) {
        place = r.names.Find(TableName + '.' + name);
        if (place < 0)
            place = r.names.Find(SuppTableName + '.' + name);
    }
    // The names may still be known while the dataset is closed, but no field is handed out then.
    return place < 0 || !r.open ? nullptr : r.fields[size_t(place)].get();
}

// Whoever reads rows asks for each of them again: after the first one the name alone finds its place.
TField* TXKorSet::FindField(const QString& prefix, const QString& name)
{
    Rows& r = *rows;
    TNameIndex& known = r.NamesBehind(prefix);
    int place = known.Find(name);
    if (place < 0) {
        // The prefixed column wins. For the prefix "AB" and the name "C", a column "ABC" is
        // remembered as "C" by cutting off 2 characters; without such a column, "C" itself is
        // remembered uncut.
        const int own = r.names.Find(prefix + name);
        place = own < 0 ? r.names.Find(name) : own;
        if (place >= 0)
            known.Add(QStringView(r.columns[size_t(place)].name).sliced(own < 0 ? 0 : prefix.size()), place);
    }
    return place < 0 || !r.open ? nullptr : r.fields[size_t(place)].get();
}

TField& TXKorSet::Fields(int index)
{
    if (!rows->open || index < 0 || index >= FieldCount())
        throw std::out_of_range("no field " + std::to_string(index));
    return *rows->fields[size_t(index)];
}

int TXKorSet::FieldCount() const { return rows->open ? int(rows->columns.size()) : 0; }

bool TXKorSet::IsExtraField(const QString& name)
{
    return rows->columns[size_t(static_cast<TXField&>(FieldByName(name)).index)].part == Rows::Extra;
}

bool TXKorSet::IsAutoInc(const TField& field)
{
    // The table that is written decides, not the one that is read. The field may be called
    // "TABLE.COLUMN", so the part after the last dot is compared, without regard to case.
    const db::Table* shape = db::CatalogueOf(
        (OprTableName.isEmpty() ? TableName : OprTableName).trimmed().toStdString());
    return shape && !shape->identity.empty()
        && field.FieldName().section('.', -1).compare(QString::fromStdString(shape->identity), Qt::CaseInsensitive)
        == 0;
}

void TXKorSet::Insert()
{
    if (rows->state == dsInsert)
        return;
    if (!rows->open)
        Open();
    // Opening may already have begun a new row, hence the second look at the state.
    if (!CanModify() || rows->state == dsInsert)
        return;
    // Posts a changed row first; if that raises, no new row is begun.
    Leave();
    BeforeInsert(*this);
    // r.at is left alone, so a cancelled insert stands on the former row again.
    rows->StartWriting(dsInsert);
    Tell(DataEvent::StateChanged);
    Tell(DataEvent::RecordChanged);
    AfterInsert(*this);
    rows->untouched = true;  // defaults are no entry of the user
}

bool TXKorSet::Edit()
{
    if (rows->state >= dsEdit)
        return true;
    if (!CanModify())
        return false;
    // Without a current row there is nothing to edit, so a new one is begun. That can be refused,
    // which is why the result is read from the state.
    if (rows->at < 0)
        Insert();
    else {
        rows->StartWriting(dsEdit);
        Tell(DataEvent::StateChanged);
    }
    return rows->state >= dsEdit;
}

void TXKorSet::Drop()
{
    // The list and r.at are not touched: the stored values show again at once. The cancel events
    // belong to Cancel, as this also runs when a row is let go for other reasons.
    rows->StopWriting();
    Tell(DataEvent::StateChanged);
    Tell(DataEvent::RecordChanged);
}

void TXKorSet::Cancel()
{
    if (rows->state < dsEdit)
        return;
    BeforeCancel(*this);
    Drop();
    AfterCancel(*this);
}

// ---- Writing

static void Ask(TProgramOperation operation, const QDateTime& date)
{
    const TBasisClass* session = CurrentSession();
    if (!session)
        return;
    const TProgramNo program{session->Module(), session->Program()};
    const Verdict verdict = CheckDateLockForDate(program, operation, date);
    if (!verdict && date.isValid())  // the right to the program does not open a closed day
        RaiseWarning(verdict.reason);
    if (!verdict)
        throw ERightRefused(program, verdict);
}

static void CheckRight(const TXKorSet& set, TProgramOperation operation)
{
    if (!set.RightChecking || !set.Owner())  // a screen's; engines have asked for their document as a whole
        return;
    if (!Database().inTransaction())  // or whoever has begun it has asked
        AskAboutUser();
    Ask(operation, {});
}

static void CheckDates(TXKorSet& set, TProgramOperation operation)
{
    // Names without a field and empty dates are passed over.
    for (const QString& name : set.LockDateFields.split(';', Qt::SkipEmptyParts))
        if (const TField* field = set.FindField(name.trimmed()); field && field->AsDateTime().isValid())
            Ask(operation, field->AsDateTime());
}

// Runs one statement. The answer is the row as the database holds it, where the database gives it back.
static std::unique_ptr<db::Result> RunRowStatement(
    TXKorSet& set, TKorvanBaseDbConnection& connection, const TRowStatement& statement)
{
    const TDataBaseType kind = connection.kind();
    std::vector<db::Cell> parameters;
    std::string sql = statement.Text(kind, &parameters);
    const bool insert = statement.type == qtInsert;
    // RETURNING * brings back the whole row, with what defaults and triggers have put into it. A
    // delete has no row to keep.
    if (kind == dtPostgreSQL) {
        if (statement.type != qtDelete)
            sql += " RETURNING *";
        return RunTraced(connection, sql, parameters);
    }
    if (!insert || !set.GetLastRecordId || statement.supplement)
        return RunTraced(connection, sql, parameters);
    if (kind == dtMsSQL)  // not @@identity, which a trigger can move
        return RunTraced(connection, sql + ";SELECT SCOPE_IDENTITY()", parameters);
    // CURRVAL belongs to the database session and is known there only after the insert has drawn a
    // number, so both statements need the same connection, in this order. The answer to the insert
    // can be dropped, because Run looks at the affected rows of updates and deletes only.
    RunTraced(connection, sql, parameters);
    return connection.run("SELECT " + set.SequenceName.trimmed().toStdString() + ".CURRVAL FROM DUAL");
}

static bool HasWholeKey(const TRowStatement& statement)
{
    if (!statement.shape)
        return false;
    const db::Table& shape = *statement.shape;
    // The branch counts as given without a key when the statement goes through the view that shows
    // a single branch.
    const auto given = [&](const std::string& name) {
        return (name == "sube_kodu" && statement.table == shape.view && shape.shows == db::Table::Branch)
            || std::ranges::any_of(statement.keys, [&](const auto& key) { return key.column->name == name; });
    };
    // All columns of the primary key, or of one unique index, must be among the keys. For a key of
    // A and B, A alone is not enough. An index with a condition is passed over, as it is unique
    // only among the rows that meet it.
    return (!shape.key.empty() && std::ranges::all_of(shape.key, given))
        || std::ranges::any_of(shape.indexes, [&](const db::Table::Index& index) {
               return index.unique && index.where.empty() && std::ranges::all_of(index.columns, given);
           });
}

// An update or delete meets its one row, or nothing is written.
static void RequireOneRow(TKorvanBaseDbConnection& connection, const TRowStatement& statement)
{
    if (HasWholeKey(statement))
        return;
    TRowStatement same = statement;
    same.type = qtDelete;  // its text is the condition alone
    // Cutting the 6 letters of "Delete" leaves the text from " From" on, which then follows the
    // count. No parameters are passed along here, unlike in the write itself.
    const std::string sql = "Select Count(*)" + same.Text(connection.kind()).substr(6);
    // A count of 0 passes; Run notices it by the affected rows of the statement.
    if (NumberOf(connection.run(sql)->text(0, 0)) > 1)
        throw EKorDataBaseError("Anahtar birden çok kayda uyuyor; hiçbiri değiştirilmedi.", sql, "");
}

int TXKorSet::Rows::PlaceOf(std::string_view name, Part part, int likely) const
{
    const auto here = [&](const Column& column) {
        return column.part == part && column.stored.name.size() == name.size()
            && qstrnicmp(column.stored.name.data(), name.data(), name.size()) == 0;
    };
    // The caller's guess saves the search when the answer has its columns in the order of the
    // dataset. The part must match as well, since both tables may have a column of the same name.
    if (likely < int(columns.size()) && here(columns[size_t(likely)]))
        return likely;
    const auto found = std::find_if(columns.begin(), columns.end(), here);
    return found == columns.end() ? -1 : int(found - columns.begin());
}

// The row after its statements: as the database gave it back, else as it was written.
void TXKorSet::Run(const std::vector<TRowStatement>& statements, TOwnRow& row)
{
    Rows& r = *rows;
    TKorvanBaseDbConnection& connection = Connection();
    SendLogInformation(*this, connection);
    // Columns that the dataset does not show are skipped: a statement may write, or give back,
    // more than was read.
    const auto store = [&](std::string_view name, bool supplement, int likely, db::Cell cell) {
        if (const int place = r.PlaceOf(name, supplement ? Rows::Supplement : Rows::Main, likely);
            place >= 0 && place < int(row.cells.size()))
            row.cells[size_t(place)] = std::move(cell);
    };
    for (const TRowStatement& statement : statements) {
        if (statement.type != qtInsert && !statement.supplement)
            RequireOneRow(connection, statement);
        const std::unique_ptr<db::Result> answer = RunRowStatement(*this, connection, statement);
        // A missing row of the second table is no error in a delete, but it is one in an update.
        // Raising here leaves the transaction begun in Write without its commit.
        const bool mustFindRow = statement.type == qtUpdate || (statement.type == qtDelete && !statement.supplement);
        if (mustFindRow && answer->affected() == 0)
            throw EKorDataBaseError("Kayıt bu arada başka bir kullanıcı tarafından değiştirilmiş veya silinmiş. Kaydı "
                                    "yeniden okuyup işlemi yineleyin.",
                statement.Text(r.kind), "");
        if (statement.type == qtDelete)
            continue;
        const std::string identity = statement.shape ? statement.shape->identity : "";
        // Without the row from the database, the copy made in Write is brought up to date with the
        // values of the statement, which may include some that nobody has typed, and with the new
        // key.
        if (r.kind != dtPostgreSQL) {
            for (const auto& value : statement.values)
                store(value.name, statement.supplement, 0, value.cell);
            if (statement.type == qtInsert && answer->rows()) {
                LastRecordId = int(NumberOf(answer->text(0, 0)));
                store(identity, false, 0, Copied(answer->text(0, 0)));
            }
            continue;
        }
        for (int i = 0; answer->rows() && i < int(answer->columns().size()); i++) {
            const std::string& name = answer->columns()[size_t(i)].name;
            store(name, statement.supplement, i, Copied(answer->text(0, size_t(i))));
            // Only the main table's insert sets the new key. Without a known shape, identity is
            // empty and matches no column.
            if (statement.type == qtInsert && !statement.supplement && name == identity)
                LastRecordId = int(NumberOf(answer->text(0, size_t(i))));
        }
    }
}

void TXKorSet::Write(TQueryType type, bool moveOn)
{
    Rows& r = *rows;
    // Statements and copy are made while the entries still stand in written. For a delete the copy
    // stays without cells.
    const std::vector<TRowStatement> statements = TRowWriter::Statements(*this, type);
    auto row = std::make_unique<TOwnRow>();
    row->names = r.storedColumns;
    row->cells.reserve(r.columns.size());
    for (int i = 0; type != qtDelete && i < int(r.columns.size()); i++)
        row->cells.push_back(Copied(r.Value(i)));
    LastRecordId = -1;
    try {
        TKorvanBaseDbConnection& connection = Connection();
        if (statements.size() > 1 && !connection.inTransaction()) {  // two tables: both or none
            db::Transaction together(connection);
            Run(statements, *row);
            together.commit();
        } else
            Run(statements, *row);
    } catch (const EKorDataBaseError& error) {
        // The row is still being written after a failure, with its entries, so it can be corrected
        // and posted again.
        Keep(error);
        throw;
    }

    // Gathered before the row is kept or erased, because both depend on its old place and KeepRow
    // clears written. The keys of a deleted row come from the stored values, as its copy has no
    // cells.
    QStringList keys;
    QString values;
    for (int i = 0; OnDataChanged && i < MasterFields.Count(); i++)
        if (const int key = r.KeyPlace(*this, MasterFields[i]); key >= 0)
            keys += TextOf(type == qtDelete ? r.Stored(key) : CellView(row->cells[size_t(key)]),
                r.columns[size_t(key)].stored.type);
    for (size_t i = 0; OnDataChanged && type != qtDelete && i < r.columns.size(); i++)
        if (r.written[i].set)
            values += r.columns[i].name + ':' + TextOf(row->cells[i], r.columns[i].stored.type) + '\n';

    if (type == qtDelete) {
        r.deleted = r.list[size_t(r.at)];  // can still be read
        // r.at stays, and so names the row that moved up: after deleting index 2 of 5 rows, the
        // former index 3 stands there. MoveOn relies on this.
        r.list.erase(r.list.begin() + r.at);
        AfterDelete(*this);
        r.deleted.reset();
        Tell(DataEvent::RowsChanged);
    } else {
        // Comes before the events, so that handlers find a posted row and may already begin the
        // next one.
        KeepRow(std::move(row), type == qtInsert);
        Tell(DataEvent::StateChanged);
        Tell(DataEvent::RecordChanged);
        AfterPost(*this);
    }
    OnDataChanged(keys.join('\n'), values, type);
    if (moveOn)
        MoveOn(type);
}

std::vector<TRowStatement> TXKorSet::TakeRow(TQueryType type)
{
    if (rows->state < dsEdit)
        return {};
    // Must come before the loop, which moves the entries out of written. Nothing is sent to the
    // database here, and AfterPost is not raised.
    std::vector<TRowStatement> statements = TRowWriter::Statements(*this, type);
    auto row = std::make_unique<TOwnRow>();
    row->names = rows->storedColumns;
    row->cells.reserve(rows->columns.size());
    for (int i = 0; i < int(rows->columns.size()); i++)
        row->cells.push_back(
            rows->written[size_t(i)].set ? std::move(rows->written[size_t(i)].cell) : Copied(rows->Stored(i)));
    LastRecordId = -1;  // known when the batch has run
    // The state is read for the argument before KeepRow ends the writing.
    KeepRow(std::move(row), rows->state == dsInsert);
    Tell(DataEvent::StateChanged);
    return statements;
}

bool TXKorSet::Rows::HasKey(Place place) const
{
    // A row with an empty cell in a column of the order cannot be compared, so KeepRow puts it at
    // the end.
    return std::all_of(reading.order.begin(), reading.order.end(),
        [&](const auto& key) { return key.column < 0 || Cell(place, key.column); });
}

void TXKorSet::KeepRow(std::unique_ptr<db::Result> row, bool isNew)
{
    Rows& r = *rows;
    r.StopWriting();
    // A written row becomes a result of its own, with the single row 0. Older results stay,
    // because other places in the list point into them.
    const Rows::Place place{uint32_t(r.results.size()), 0};
    r.results.push_back(std::move(row));
    if (!isNew) {
        r.list[size_t(r.at)] = place;
        return;
    }
    size_t at = r.list.size();  // at its key's place: mostly the last one
    const bool numbered = !r.reading.order.empty() && r.HasKey(place);
    // Goes back from the end past greater keys: among 10, 20, 40 a new 30 ends up at index 2.
    // Equal keys keep the new row behind them.
    if (numbered)
        while (at > 0 && r.Compare(r.list[at - 1], place) > 0)
            at--;
    // among rows that are not read
    if (numbered && ((at == r.list.size() && r.moreAfter) || (at == 0 && r.moreBefore))) {
        // With 10 to 40 in memory and more to follow, a new 90 may have unread rows before it.
        // Appending it would hide that gap, so the list starts anew with this row and both sides
        // count as unread.
        r.list = {place};
        r.moreBefore = r.moreAfter = true;
        at = 0;
    } else
        r.list.insert(r.list.begin() + long(at), place);
    MoveTo(int(at));
    Tell(DataEvent::RowsChanged);
}

void TXKorSet::MoveOn(TQueryType after)
{
    if (!rows->open || rows->state >= dsEdit)  // a handler has closed it or gone on by itself
        return;
    if (after == qtInsert)
        switch (AfterInsertOpr) {
        case aiInsert: return Insert();
        case aiFirst: return First();
        case aiLast: return Last();
        case aiNone: return Told(foCurrent);
        }
    if (after == qtUpdate)
        switch (AfterUpdateOpr) {
        // With true, the last row stays current after it was changed, and Eof stays false.
        case auNext: return Next(true);
        case auPrior: return Prior(true);
        case auFirst: return First();
        case auLast: return Last();
        case auInsert: return Insert();
        case auNone: return Told(foCurrent);
        }
    // Deleted: the row that moved up stands here now.
    Rows& r = *rows;
    // Happens when the last row in memory was deleted. If nothing more can be read, the row before
    // it becomes current; for the only row this gives -1, and both flags are set below.
    if (r.at >= int(r.list.size()) && !ReadOn())
        r.at = int(r.list.size()) - 1;
    r.bof = r.eof = r.at < 0;
    switch (AfterDeleteOpr) {
    case adInsert: return Insert();
    case adFirst: return First();
    case adLast: return Last();
    case adPrior: return Prior(true);
    case adNone:
    case adNext: return Told(foCurrent);
    }
}

void TXKorSet::Post()
{
    if (rows->state < dsEdit)
        return;
    // Lets listeners hand over what is still being typed before the row is checked and written.
    Tell(DataEvent::UpdateRecord);
    PostRow(true);
}

void TXKorSet::PostRow(bool moveOn)
{
    const TQueryType type = rows->state == dsInsert ? qtInsert : qtUpdate;
    const TProgramOperation operation = type == qtInsert ? poRecord : poChange;
    // The state alone would not do: a handler that posts this row and inserts another leaves
    // dsInsert behind again, but begun has gone up by then.
    const int asked = rows->begun;
    CheckRight(*this, operation);
    BeforePost(*this);
    if (rows->state < dsEdit || rows->begun != asked)
        return;  // the handler has done it by itself, and may have begun the next row
    // Comes after BeforePost, as a handler may still have set a date.
    CheckDates(*this, operation);
    if (!WriteRow)
        return Write(type, moveOn);
    // If the engine raises, the entries stay. Otherwise the row is let go without MoveOn and
    // without OnDataChanged, both of which belong to Write.
    WriteRow(*this);
    Drop();
    AfterPost(*this);
}

void TXKorSet::Delete()
{
    // A new row is not in the list, so there is nothing to delete in the database.
    if (rows->state == dsInsert)
        return Cancel();
    if (rows->at < 0 || !CanModify())
        return;
    const TBasisClass* session = CurrentSession();
    // Asked before anything changes: any answer but 6 aborts and leaves the entries of an edited
    // row in place.
    if (DeleteWarning && Owner() && session && !session->State().NoUIMode
        && ShowMessageDialog("Kayıt silinsin mi?", 1) != 6)
        Abort();
    // The checks and BeforeDelete then see the stored values, not entries that were never posted.
    if (rows->state == dsEdit)
        Drop();
    CheckRight(*this, poDelete);
    CheckDates(*this, poDelete);
    BeforeDelete(*this);
    Write(qtDelete, true);
}
