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

TXKorSet::TXKorSet(TComponent* owner) : TDataSet(owner), rows(std::make_unique<Rows>())
{
    SQL.OnChange = [this] { Close(); };
}
TXKorSet::~TXKorSet() = default;

// ---- Where it works

const db::Login& TXKorSet::Login() const { return rows->login ? *rows->login : NeededSession().Login(); }

void TXKorSet::SetLogin(const db::Login& login)
{
    if (rows->login == login)
        return;
    Close();
    rows->login = login;
}

void TXKorSet::SetDataBaseName(const QString& company)
{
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
    SetPlace(*this, *connection, rows->login.has_value());
    return *connection;
}

std::unique_ptr<TSteppedReading> TXKorSet::BeginSteps(const QString& sql) const
{
    if (!InSteps || PacketSize <= 0 || rows->kind != dtPostgreSQL || rows->readInTransaction
        || !rows->reading.order.empty() || !TSteppedReading::Possible(sql))
        return nullptr;
    db::Login own = Login();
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

// ---- Rows in memory

void TXKorSet::Rows::Forget()
{
    results.clear();
    list.clear();
    deleted.reset();
    moreBefore = moreAfter = false;
    steps.reset();
    at = -1;
}

void TXKorSet::Rows::Add(std::unique_ptr<db::Result> result, bool before, bool backwards)
{
    const uint32_t number = uint32_t(results.size()), count = uint32_t(result->rows());
    results.push_back(std::move(result));
    std::vector<Place> added(count);
    for (uint32_t i = 0; i < count; i++)
        added[i] = {number, backwards ? count - 1 - i : i};
    if (list.empty())
        list = std::move(added);
    else
        list.insert(before ? list.begin() : list.end(), added.begin(), added.end());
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
        if (letter & 0x80)
            return QString::fromStdString(name).toUpper();
        *into++ = QLatin1Char(letter >= 'a' && letter <= 'z' ? char(letter - 'a' + 'A') : letter);
    }
    return capitals;
}

TNameIndex& TXKorSet::Rows::NamesBehind(const QString& prefix)
{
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
    if (before == read.size() && set.ExtraFields.isEmpty() && before == columns.size() && set.SuppTableName.isEmpty()
        && joins.empty() && std::equal(columns.begin(), columns.end(), read.begin(), same))
        return false;

    columns.clear();
    fields.clear();
    joins.clear();
    behindPrefixes.clear();
    const size_t supplement = set.SuppTableName.isEmpty() ? 0 : SupplementColumns(set.SuppTableName).size();
    columns.reserve(read.size() + size_t(set.ExtraFields.count(';')) + 1);  // the index holds views of the names
    names.Clear(columns.capacity());
    for (size_t i = 0; i < read.size(); i++) {
        Column column{Capitals(read[i].name), read[i], i + supplement < read.size() ? Main : Supplement};
        if (supplement)
            column.name = (column.part == Main ? set.TableName : set.SuppTableName).toUpper() + '.' + column.name;
        const QString name = column.name;
        columns.push_back(std::move(column));
        for (int n = 1; !names.Add(columns.back().name, int(i)); n++) {
            columns.back().name = name + '_' + QString::number(n);
            columns.back().part = Joined;
        }
    }
    for (const QString& name : set.ExtraFields.toUpper().split(';', Qt::SkipEmptyParts))
        if (names.Find(name.trimmed()) < 0) {
            columns.push_back({name.trimmed(), {.name = name.trimmed().toStdString()}, Extra});
            names.Add(columns.back().name, int(columns.size()) - 1);
        }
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
        if (order != 0)
            return (order < 0) != key.descending ? -1 : 1;
    }
    return 0;
}

void TXKorSet::Rows::Sort()
{
    std::stable_sort(list.begin(), list.end(), [&](Place a, Place b) { return Compare(a, b) < 0; });
}

static QString KeyName(const QString& line)  // "X DESC"; "*X" sorts only
{
    const QString name = line.trimmed();
    return name.startsWith('*') ? QString() : name.left(name.indexOf(' '));
}

int TXKorSet::Rows::KeyPlace(const TXKorSet& set, const QString& line) const
{
    const QString name = KeyName(line);
    return name.isEmpty()
        ? -1
        : names.Find(set.SuppTableName.isEmpty() || name.contains('.') ? name : set.TableName + '.' + name);
}

std::vector<int> TXKorSet::Rows::Masters(const TXKorSet& set) const
{
    std::vector<int> places;
    for (int i = 0; i < set.MasterFields.Count(); i++) {
        const QString name = KeyName(set.MasterFields[i]);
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
    const auto fits = [&](Place place) {
        return std::all_of(keys.begin(), keys.end(), [&](const Wanted& key) {
            const CellView cell = Cell(place, key.column);
            return SameValue(
                cell && cell->empty() ? CellView() : cell, key.cell, columns[size_t(key.column)].stored.type);
        });
    };
    // Numbers are looked up in the order of the rows. One that is not there may have been added behind them.
    const bool ordered = keys.size() <= reading.order.size()
        && std::equal(keys.begin(), keys.end(), reading.order.begin(), [&](const Wanted& key, const TReading::Key& by) {
               const db::ColumnType type = columns[size_t(key.column)].stored.type;
               return key.column == by.column && !by.descending
                   && (type == db::ColumnType::Integer || type == db::ColumnType::Number);
           });
    if (ordered) {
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
    const auto found = std::find_if(list.begin() + from, list.end(), fits);
    return found == list.end() ? -1 : int(found - list.begin());
}

// ---- Opening

// "select * from T where 1=2" only asks for the columns, before rows are added: the schema knows them without a round
// trip.
static std::unique_ptr<db::Result> WithoutRows(const QString& sql, TDataBaseType kind)
{
    struct Empty final : TOwnRow {
        size_t rows() const override { return 0; }
    };
    static const QRegularExpression kColumnsOnly(
        R"(^\s*select\s+\*\s+from\s+(\w+)\s+where\s+1\s*=\s*2\s*$)", QRegularExpression::CaseInsensitiveOption);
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

void TXKorSet::Open() { Open({}, {}); }

void TXKorSet::Open(const QString& lockTable, const QString& lockWhere)
{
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
    r.readInTransaction = connection.inTransaction();
    r.pageSize = PacketSize;

    std::string text = r.reading.sql.toStdString();
    if (r.reading.ordered) {
        text = PageText(r.reading, {}, {}, false,
            !r.reading.pages               ? 0
                : AfterOpenOpr == aoInsert ? 1
                                           : PacketSize,
            r.kind);
        if (OnGridSQLGenereted) {
            QString own = QString::fromStdString(text);
            OnGridSQLGenereted(*this, own);
            text = own.toStdString();
        }
    }
    std::unique_ptr<TSteppedReading> steps;
    std::unique_ptr<db::Result> result = lockTable.isEmpty() ? WithoutRows(r.reading.sql, r.kind) : nullptr;
    try {
        if (result)
            ;
        else if (lockTable.isEmpty() && (steps = BeginSteps(r.reading.sql)))
            result = steps->Read(PacketSize);
        else if (!lockTable.trimmed().isEmpty() && connection.inTransaction()) {
            const std::string both[] = {LockText(lockTable, lockWhere, r.kind), text};
            result = std::move(connection.runMany(both).back());
        } else
            result = RunTraced(connection, text);
    } catch (const EKorDataBaseError& error) {
        Keep(error);
        throw;
    }
    if (result->columns().empty())
        return;  // it did its work
    Show(std::move(result), std::move(steps));
}

void TXKorSet::Show(std::unique_ptr<db::Result> result) { Show(std::move(result), nullptr); }

void TXKorSet::Show(std::unique_ptr<db::Result> result, std::unique_ptr<TSteppedReading> steps)
{
    Rows& r = *rows;
    r.Forget();
    r.open = true;
    r.state = dsBrowse;
    if (r.SetColumns(*result, *this)) {
        r.fields.resize(r.columns.size());
        for (int i = 0; i < int(r.fields.size()); i++)
            r.fields[size_t(i)] = std::make_unique<TXField>(*this, i);
        if (!SuppTableName.isEmpty())
            for (int i = 0; i < std::max(SuppFieldCount, 1); i++) {
                const QString key = '.' + MasterFields[i].section(' ', 0, 0).section('.', -1);
                r.joins.emplace_back(r.names.Find(TableName + key), r.names.Find(SuppTableName + key));
            }
    }
    for (auto& key : r.reading.order) {
        const QString name = QString::fromStdString(key.name);
        key.column = r.names.Find(SuppTableName.isEmpty() || name.contains('.') ? name : TableName + '.' + name);
    }
    if (r.reading.pages
        && std::any_of(r.reading.order.begin(), r.reading.order.end(), [](const auto& key) { return key.column < 0; }))
        throw std::logic_error("a key field of " + TableName.toStdString() + " is missing in the result");
    r.moreAfter = (r.reading.pages && int(result->rows()) >= (AfterOpenOpr == aoInsert ? 1 : PacketSize))
        || (steps && int(result->rows()) >= PacketSize);
    if (r.moreAfter)
        r.steps = std::move(steps);
    r.Add(std::move(result));
    if (!r.reading.ordered && !r.reading.order.empty())
        r.Sort();
    FFound = !r.list.empty();
    r.at = FFound ? 0 : -1;
    r.bof = true;
    r.eof = !FFound;

    Tell(DataEvent::ActiveChanged);
    AfterOpen(*this);
    if (AfterOpenOpr == aoInsert && CanModify() && !(TableName.isEmpty() && OprTableName.isEmpty()))
        Insert();
    else if (AfterOpenOpr == aoLast)
        Last();
    OnActivated();
    OnRetrieveData(foFirst, false);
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
    Tell(DataEvent::ActiveChanged);
}

void TXKorSet::ReFresh()
{
    Rows& r = *rows;
    if (!r.open)
        return;
    std::vector<db::Cell> keys;
    for (const auto& key : r.reading.order)
        keys.push_back(key.column < 0 ? db::Cell() : Copied(r.Stored(key.column)));
    const int before = r.at;
    const TAfterOpenOpr operation = std::exchange(AfterOpenOpr, aoFirst);
    Close();
    try {
        Open();
    } catch (...) {
        AfterOpenOpr = operation;
        throw;
    }
    AfterOpenOpr = operation;
    if (before < 0 || r.list.empty())
        return;
    std::vector<Wanted> wanted;
    for (size_t i = 0; i < keys.size() && i < r.reading.order.size(); i++)
        if (r.reading.order[i].column >= 0)
            wanted.push_back({r.reading.order[i].column, keys[i]});
    int found = wanted.empty() ? -1 : r.Search(wanted);
    if (found < 0)
        if (auto row = ReadExact(wanted); row && row->rows()) {  // on a later page
            ShowOnly(std::move(row));
            found = 0;
        }
    MoveTo(found >= 0 ? found : std::min(before, int(r.list.size()) - 1));
    Tell(DataEvent::RecordChanged);
}

// ---- Pages

std::unique_ptr<db::Result> TXKorSet::ReadExact(const std::vector<Wanted>& keys)
{
    Rows& r = *rows;
    if (!r.reading.pages || (!r.moreBefore && !r.moreAfter) || keys.empty())
        return nullptr;
    TReading exact = r.reading;
    std::string condition = exact.condition.isEmpty() ? "" : '(' + exact.condition.toStdString() + "\n) AND ";
    for (const Wanted& key : keys) {
        const db::Column& column = r.columns[size_t(key.column)].stored;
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

static std::vector<db::ColumnType> OrderTypes(const TReading& reading, const auto& columns)
{
    std::vector<db::ColumnType> types;
    for (const auto& key : reading.order)
        types.push_back(columns[size_t(key.column)].stored.type);
    return types;
}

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
    Rows& r = *rows;
    if (r.steps) {
        r.pageSize = std::min(r.pageSize * 2, 8000);
        std::unique_ptr<db::Result> page;
        try {
            page = r.steps->Read(r.pageSize);
        } catch (const EKorDataBaseError& error) {  // a part of the rows must not pass for all of them
            Keep(error);
            Close();
            throw;
        }
        if (int(page->rows()) < r.pageSize) {
            r.moreAfter = false;
            r.steps.reset();
        }
        r.Add(std::move(page));
        return Tell(DataEvent::RowsChanged);
    }
    std::vector<db::Cell> from;
    if (!r.list.empty()) {
        auto edge = backwards ? r.list.begin() : r.list.end() - 1;
        while (!backwards && edge != r.list.begin() && !r.HasKey(*edge))
            edge--;  // rows that the batch writer has not sent yet
        for (const auto& key : r.reading.order)
            from.push_back(Copied(r.Cell(*edge, key.column)));
    }
    QString text = QString::fromStdString(
        PageText(r.reading, from, OrderTypes(r.reading, r.columns), backwards, r.pageSize, r.kind));
    OnGridSQLGenereted(*this, text);
    std::unique_ptr<db::Result> page = RunTraced(Connection(), text.toStdString());
    const bool more = int(page->rows()) >= r.pageSize;
    const bool wasEmpty = r.list.empty();
    r.Add(std::move(page), backwards, backwards);
    (backwards ? r.moreBefore : r.moreAfter) = more;
    if (wasEmpty)
        (backwards ? r.moreAfter : r.moreBefore) = false;
    r.pageSize = std::min(r.pageSize * 2, 8000);  // who reads on reads everything
    Tell(DataEvent::RowsChanged);
}
