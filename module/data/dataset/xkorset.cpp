/*
 * Opens a statement as a set of rows and reads on as more are asked for. Open plans the reading,
 * ReadFirst picks the source, and ShowFirst takes over columns and rows and tells the listeners;
 * ReadOn later adds pages, from a cursor while there is one, else by the key of the outermost row.
 * All of them share the state in rows. Each use of Connection first sets branch and, for a login
 * of the set's own, the user.
 */
#include "module/data/dataset/xkorset.h"
#include "module/core/session/session.h"
#include "module/data/dataset/audit.h"
#include "module/data/dataset/rows.h"
#include "module/data/dataset/statement.h"
#include "platform/base/errors.h"
#include "platform/database/errors.h"
#include "platform/database/reader.h"
#include "platform/database/roles.h"
#include <QRegularExpression>
#include <QScopedValueRollback>

TXKorSet::TXKorSet(TComponent* owner) : TDataSet(owner), rows(std::make_unique<Rows>())
{
    // A change of the statement closes the set, so the text has to be complete before Open.
    SQL.OnChange = [this] { Close(); };
}
TXKorSet::~TXKorSet() = default;

// ---- Where it works

const db::Login& TXKorSet::Login() const { return rows->login ? *rows->login : NeededSession().Login(); }

// The same login again leaves an open set untouched; another one closes it, since its rows came
// from elsewhere.
void TXKorSet::SetLogin(const db::Login& login)
{
    if (rows->login == login)
        return;
    Close();
    rows->login = login;
}

void TXKorSet::SetDataBaseName(const QString& company)
{
    // A set without a login of its own starts from the session's here. After SetLogin it has its
    // own copy and no longer follows the session; the same goes for SetIPSKey.
    db::Login login = Login();
    const std::string name = company.toLower().toStdString();
    if (db::WorksApart(login))
        login = db::WorkingIn(*ConnectionFor(login), login, name);
    login.company = name;
    SetLogin(login);
}

void TXKorSet::SetIPSKey(const QString& key)
{
    db::Login login = Login();
    login.key = key.toStdString();
    SetLogin(login);
}

QString TXKorSet::DataBaseName() const { return QString::fromStdString(Login().company); }
QString TXKorSet::UserName() const { return QString::fromStdString(Login().user); }
QString TXKorSet::IPSSessionId() const { return QString::fromStdString(Login().key); }
TDataBaseType TXKorSet::DataBaseType() const { return rows->login ? rows->login->kind : Connection().kind(); }

// The views show the rows of this branch, triggers write this user.
static void SetPlace(const TXKorSet& set, TKorvanBaseDbConnection& connection, bool foreign)
{
    const TBasisClass* session = CurrentSession();
    const QString branch = set.DefaultDBValues.Values("SUBE_KODU");
    // A branch in the set's default values goes before that of the session. With neither, the
    // connection keeps what it has.
    if (!branch.isEmpty() || session)
        connection.set("k.sube", std::to_string(branch.isEmpty() ? session->Branch() : branch.toInt()));
    if (session && foreign)
        connection.set("k.kullanici", session->State().KorvanUserName.toStdString());
}

TKorvanBaseDbConnection& TXKorSet::Connection() const
{
    TKorvanBaseDbConnection* connection = rows->login ? ConnectionFor(*rows->login).get() : CurrentConnection();
    if (!connection)
        throw std::logic_error("no database connection in this thread");
    // Repeated at each call, because another set in this thread may have left its own branch on
    // the same connection.
    SetPlace(*this, *connection, rows->login.has_value());
    return *connection;
}

std::unique_ptr<TSteppedReading> TXKorSet::BeginSteps(const QString& sql) const
{
    // Null means that the caller reads in the usual way. The cursor works on another connection,
    // which would not see what an open transaction has written; and a planned order needs either
    // reading by key or all rows for sorting.
    if (!InSteps || PacketSize <= 0 || rows->kind != dtPostgreSQL || rows->readInTransaction
        || !rows->reading.order.empty() || !TSteppedReading::Possible(sql))
        return nullptr;
    db::Login own = Login();
    // The longer key asks for a connection apart from the one the set otherwise works on.
    own.key += "+steps";
    const auto connection = ConnectionFor(own);
    SetPlace(*this, *connection, true);
    return std::make_unique<TSteppedReading>(connection, sql, db::IsReader(own));
}

void TXKorSet::Keep(const EKorDataBaseError& error)
{
    const bool forUser = error.state == "P0001";  // a routine of the database refuses in words of its own
    LastErr = {QString::fromUtf8(error.what()), forUser ? QString() : QString::fromStdString(error.sql)};
}
void TXKorSet::SetOptions(int, bool) {}

// ---- Opening

// "select * from T where 1=2" only asks for the columns, before rows are added: the schema knows them without a round
// trip.
static std::unique_ptr<db::Result> ColumnsAlone(const QString& sql, TDataBaseType kind)
{
    struct Empty final : TOwnRow {
        size_t rows() const override { return 0; }
    };
    static const QRegularExpression kColumnsOnly(
        R"(^\s*select\s+\*\s+from\s+(\w+)\s+where\s+1\s*=\s*2\s*$)", QRegularExpression::CaseInsensitiveOption);
    // Null sends the statement to the database. "select * from T where 1=2" is answered here if
    // the catalogue knows T; one more condition and the pattern no longer fits.
    if (kind != dtPostgreSQL || sql.size() > 100)
        return nullptr;
    const auto match = kColumnsOnly.match(sql);
    const db::Table* shape = match.hasMatch() ? db::CatalogueOf(match.captured(1).toStdString()) : nullptr;
    if (!shape || shape->open)  // only the database knows the columns that a company added
        return nullptr;
    auto empty = std::make_unique<Empty>();
    empty->names = std::make_shared<std::vector<db::Column>>(shape->columns);
    return empty;
}

struct TXKorSet::FirstRows {
    std::unique_ptr<db::Result> result;
    int asked = 0;                           // fewer came: there are no others. 0: all were read
    std::unique_ptr<TSteppedReading> steps;  // where the others come from, unless the table is read by its key
};

void TXKorSet::Open() { Open({}, {}); }

void TXKorSet::Open(const QString& lockTable, const QString& lockWhere)
{
    // Opening twice does nothing; new rows take a Close first, or ReFresh.
    if (rows->open)
        return;
    QString sql = Statement();
    if (sql.trimmed().isEmpty() && !TableName.isEmpty())
        sql = "SELECT * FROM " + TableName;
    FFound = false;
    TKorvanBaseDbConnection& connection = Connection();
    Rows& r = *rows;
    r.kind = connection.kind();
    r.reading = PlanReading(*this, sql, r.orderFields);
    // Noted before the reading, since BeginSteps decides by it.
    r.readInTransaction = connection.inTransaction();
    r.pageSize = PacketSize;

    FirstRows first;
    try {
        // The set counts as open only from ShowFirst on, so after an error here it is still
        // closed, with the message in LastErr.
        first = ReadFirst(connection, lockTable, lockWhere);
    } catch (const EKorDataBaseError& error) {
        Keep(error);
        throw;
    }
    // A statement that gives no columns, such as an UPDATE, leaves the set closed.
    if (!first.result->columns().empty())  // else it has done its work
        ShowFirst(std::move(first));
}

// In the cheapest way: the schema may know them, the server may hand them out in steps, or they are read at once.
TXKorSet::FirstRows TXKorSet::ReadFirst(
    TKorvanBaseDbConnection& connection, const QString& lockTable, const QString& lockWhere)
{
    Rows& r = *rows;
    // 0 reads everything. A set that opens in order to insert needs no more than one row.
    const int page = !r.reading.pages ? 0 : AfterOpenOpr == aoInsert ? 1 : PacketSize;
    std::string text =
        r.reading.ordered ? PageText(r.reading, {}, {}, false, page, r.kind) : r.reading.sql.toStdString();
    if (r.reading.ordered && OnGridSQLGenereted) {
        QString own = QString::fromStdString(text);
        OnGridSQLGenereted(*this, own);
        text = own.toStdString();
    }
    // With a table to lock, both short ways are out: one never reaches the database, the other
    // reads on a connection that does not hold the lock.
    if (lockTable.isEmpty()) {
        if (auto columns = ColumnsAlone(r.reading.sql, r.kind))
            return {std::move(columns)};
        if (auto steps = BeginSteps(r.reading.sql)) {
            const int step = r.NextPageSize();
            auto result = steps->Read(step);
            return {std::move(result), step, std::move(steps)};
        }
    }
    // Outside a transaction the lock would not outlast its own statement, so only the reading is
    // sent.
    if (lockTable.trimmed().isEmpty() || !connection.inTransaction())
        return {RunTraced(connection, text), page};
    // The lock comes first, so that the rows are read while it is held; back() is the result of
    // the reading.
    const std::string lockAndRead[] = {LockText(lockTable, lockWhere, r.kind), text};
    return {std::move(connection.runMany(lockAndRead).back()), page};
}

// With asked left at 0 the given rows pass for all there are, and nothing is read on.
void TXKorSet::Show(std::unique_ptr<db::Result> result) { ShowFirst({std::move(result)}); }

void TXKorSet::ShowFirst(FirstRows first)
{
    Rows& r = *rows;
    r.Forget();
    r.open = true;
    r.state = dsBrowse;
    if (r.SetColumns(*first.result, *this))
        MakeFields();
    // Needs the new columns, and has to come before the sorting and paging that use the key
    // columns.
    FindKeysOfOrder();
    // A full page may have more behind it: 50 of 50 means reading on, 49 of 50 is the end. Counted
    // before Add takes the result away.
    r.moreAfter = first.asked > 0 && int(first.result->rows()) >= first.asked;
    // If there are no more rows, the cursor is left in first and ends with it.
    if (r.moreAfter)
        r.steps = std::move(first.steps);
    r.Add(std::move(first.result));
    // The plan has an order that the text sent did not ask for, so the rows are sorted here.
    if (!r.reading.ordered && !r.reading.order.empty())
        r.Sort();
    FFound = !r.list.empty();
    r.at = FFound ? 0 : -1;
    r.bof = true;
    r.eof = !FFound;

    // Told only when rows, position and flags agree, since listeners may look at the set or move
    // in it at once.
    Tell(DataEvent::ActiveChanged);
    AfterOpen(*this);
    // Inserting needs a table to write to; otherwise the set stays on its first row.
    if (AfterOpenOpr == aoInsert && CanModify() && !(TableName.isEmpty() && OprTableName.isEmpty()))
        Insert();
    else if (AfterOpenOpr == aoLast)
        Last();
    OnActivated();
    OnRetrieveData(foFirst, false);
}

void TXKorSet::MakeFields()
{
    Rows& r = *rows;
    r.fields.resize(r.columns.size());
    for (int i = 0; i < int(r.fields.size()); i++)
        r.fields[size_t(i)] = std::make_unique<TXField>(*this, i);
    // Pairs the columns by which the two tables are joined. "S.KOD DESC" in MasterFields is cut to
    // KOD, which is then looked up under both table names. A count below 1 still gives one pair.
    for (int i = 0; !SuppTableName.isEmpty() && i < std::max(SuppFieldCount, 1); i++) {
        const QString key = '.' + MasterFields[i].section(' ', 0, 0).section('.', -1);
        r.joins.emplace_back(r.names.Find(TableName + key), r.names.Find(SuppTableName + key));
    }
}

void TXKorSet::FindKeysOfOrder()
{
    Rows& r = *rows;
    for (TReading::Key& key : r.reading.order) {
        const QString name = QString::fromStdString(key.name);
        // With a second table a bare name could mean either one, so the main table is put before
        // it.
        key.column = r.names.Find(SuppTableName.isEmpty() || name.contains('.') ? name : TableName + '.' + name);
        // Pages are cut by comparing key values, so a missing key would make reading on
        // impossible. Without pages the column stays -1, and ReFresh passes over it.
        if (r.reading.pages && key.column < 0)
            throw std::logic_error("a key field of " + TableName.toStdString() + " is missing in the result");
    }
}

void TXKorSet::Close()
{
    if (!rows->open)
        return;
    rows->Forget();
    rows->StopWriting();
    rows->state = dsInactive;
    rows->open = false;
    rows->bof = rows->eof = true;
    // Comes last, so that listeners find the set closed.
    Tell(DataEvent::ActiveChanged);
}

void TXKorSet::ReFresh()
{
    Rows& r = *rows;
    if (!r.open)
        return;
    // Copies of the key values, as Close discards the rows they are taken from.
    std::vector<db::Cell> keys;
    for (const auto& key : r.reading.order)
        keys.push_back(key.column < 0 ? db::Cell() : Copied(r.Stored(key.column)));
    const int before = r.at;
    {
        // Keeps Open from inserting a row or jumping to the end; the old value comes back when the
        // block is left.
        const QScopedValueRollback onlyRead(AfterOpenOpr, aoFirst);
        Close();
        Open();
    }
    if (before < 0 || r.list.empty())
        return;
    std::vector<Wanted> wanted;
    // Opening has planned the order anew, so both lengths limit the loop.
    for (size_t i = 0; i < keys.size() && i < r.reading.order.size(); i++)
        if (r.reading.order[i].column >= 0)
            wanted.push_back({r.reading.order[i].column, keys[i]});
    int found = wanted.empty() ? -1 : r.Search(wanted);
    if (found < 0)
        if (auto row = ReadExact(wanted); row && row->rows()) {  // on a later page
            ShowOnly(std::move(row));
            found = 0;
        }
    // If the row is gone, the position stays as near as it can: after the last of 10 rows is
    // deleted, 9 becomes 8.
    MoveTo(found >= 0 ? found : std::min(before, int(r.list.size()) - 1));
    Tell(DataEvent::RecordChanged);
}

// ---- Pages

std::unique_ptr<db::Result> TXKorSet::ReadExact(const std::vector<Wanted>& keys)
{
    Rows& r = *rows;
    // With nothing left to read on either side, the rows in memory are all there are, and a search
    // there has already settled it.
    if (!r.reading.pages || (!r.moreBefore && !r.moreAfter) || keys.empty())
        return nullptr;
    TReading exact = r.reading;
    // The brackets keep an OR in the condition from escaping the AND that follows; the line break
    // ends a comment at its end.
    std::string condition = exact.condition.isEmpty() ? "" : '(' + exact.condition.toStdString() + "\n) AND ";
    for (const Wanted& key : keys) {
        const db::Column& column = r.columns[size_t(key.column)].stored;
        // An empty key needs IS NULL, as a comparison with NULL is never true.
        condition += (&key == &keys.front() ? "" : " AND ") + exact.columns.toStdString() + column.name
            + (key.cell ? "=" : " IS NULL");
        if (key.cell)
            AppendLiteral(condition, key.cell, column.type, r.kind);
    }
    exact.condition = QString::fromStdString(condition);
    return RunTraced(Connection(), PageText(exact, {}, {}, false, 1, r.kind));
}

void TXKorSet::ShowOnly(std::unique_ptr<db::Result> row)
{
    rows->Forget();
    rows->Add(std::move(row));
    rows->moreBefore = rows->moreAfter = true;  // its neighbours are read when somebody asks for them
    rows->pageSize = PacketSize;
    Tell(DataEvent::RowsChanged);
}

// Takes each key column as a valid index, which FindKeysOfOrder ensures for readings in pages.
static std::vector<db::ColumnType> OrderTypes(const TReading& reading, const auto& columns)
{
    std::vector<db::ColumnType> types;
    for (const auto& key : reading.order)
        types.push_back(columns[size_t(key.column)].stored.type);
    return types;
}

// True means that rows were added. A last page that comes back empty gives false, though more had
// been expected.
bool TXKorSet::ReadOn(bool before)
{
    Rows& r = *rows;
    if (!r.open || !(before ? r.moreBefore : r.moreAfter))
        return false;
    const size_t known = r.list.size();
    ReadPage(before);
    return r.list.size() > known;
}

void TXKorSet::ReadPage(bool backwards)
{
    if (rows->steps)
        ReadStep();
    else
        ReadByKey(backwards);
    Tell(DataEvent::RowsChanged);
}

void TXKorSet::ReadStep()
{
    Rows& r = *rows;
    const int wanted = r.NextPageSize();
    std::unique_ptr<db::Result> page;
    try {
        page = r.steps->Read(wanted);
    } catch (const EKorDataBaseError& error) {  // a part of the rows must not pass for all of them
        Keep(error);
        Close();
        throw;
    }
    // A short page is the last one. Letting go of the cursor frees its share of the transaction.
    if (int(page->rows()) < wanted) {
        r.moreAfter = false;
        r.steps.reset();
    }
    r.Add(std::move(page));
}

void TXKorSet::ReadByKey(bool backwards)
{
    Rows& r = *rows;
    // Stays empty if there are no rows yet; the page then starts at the outer end of the order.
    std::vector<db::Cell> from;
    if (!r.list.empty()) {
        auto edge = backwards ? r.list.begin() : r.list.end() - 1;
        // Such rows have no key to go on from, so the last row that has one is used, or the first
        // if none has.
        while (!backwards && edge != r.list.begin() && !r.HasKey(*edge))
            edge--;  // rows that the batch writer has not sent yet
        for (const auto& key : r.reading.order)
            from.push_back(Copied(r.Cell(*edge, key.column)));
    }
    const int wanted = r.NextPageSize();
    QString text = QString::fromStdString(
        PageText(r.reading, from, OrderTypes(r.reading, r.columns), backwards, wanted, r.kind));
    OnGridSQLGenereted(*this, text);
    std::unique_ptr<db::Result> page = RunTraced(Connection(), text.toStdString());
    // This and the next line must come before Add, which takes the page and fills the list.
    const bool more = int(page->rows()) >= wanted;
    const bool wasEmpty = r.list.empty();
    r.Add(std::move(page), backwards, backwards);
    (backwards ? r.moreBefore : r.moreAfter) = more;
    // A page read into an empty list began at the very edge, so nothing lies on its other side.
    if (wasEmpty)
        (backwards ? r.moreAfter : r.moreBefore) = false;
}
