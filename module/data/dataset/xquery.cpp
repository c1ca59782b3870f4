/*
 * Runs a query's text and keeps its settings. Callers give a text and numbered parameters;
 * Statement() joins the two and adds the deskhub marker when that is on. RecSQL and RecParam close
 * the set, open it again and answer with FFound, while Execute closes it and brings no rows,
 * though it can leave a generated key in LastRecordId. The log switch, the login, the order fields
 * and the last search values live in the rows object, not in the query itself.
 */
#include "module/data/dataset/xquery.h"
#include "module/core/session/session.h"
#include "module/core/sql/dialect.h"
#include "module/core/sql/scope.h"
#include "module/data/dataset/audit.h"
#include "module/data/dataset/rows.h"
#include "module/data/dataset/statement.h"
#include "platform/database/errors.h"

bool TXKorSet::Log() const { return rows->log; }

void TXKorSet::SetLog(bool on) { rows->log = on; }

// Also switches a running log off: without a session, or with LogSystemActive other than 'E', the
// result is off whatever the caller asked for.
void TXKorSet::SetLogIfEnabled(bool on)
{
    const TBasisClass* session = CurrentSession();
    SetLog(on && session && session->State().LogSystemActive == 'E');
}

// ---- Statements

QString TXQuery::SetParamsValues() const
{
    // A DDL text goes out untouched, since a "$1" in the body of a function would otherwise be
    // replaced like a placeholder.
    return DDLStatement ? SQL.Text() : FillPlaceholders(SQL.Text(), parameters);
}
QString TXQuery::Statement() const { return SetParamsValues() + (deskhub ? GetDeskhubSqlMarker() : QString()); }
QString TXQuery::GetParams(int n) const { return parameters.value(n); }

void TXQuery::SetParams(int n, const QString& value)
{
    // Numbers may come in any order: setting 2 on an empty list first appends nulls for 0 and 1,
    // which therefore still count as not given.
    while (parameters.size() <= n)
        parameters.append(QString());
    parameters[n] = value.isNull() ? QString("") : value;  // null is "not given"
}

bool TXQuery::RecSQL(const QString& sql, const QString& lockTable, const QString& lockWhere)
{
    SQL.SetText(sql);
    Close();
    Open(lockTable, lockWhere);
    return FFound;
}

bool TXQuery::RecSQL(const db::Bound& select)
{
    SQL.SetText(QString::fromStdString(select.sql));
    Close();
    // Cleared before the run, so that a failing select does not leave the answer of the previous
    // one.
    FFound = false;
    TKorvanBaseDbConnection& connection = Connection();
    rows->kind = connection.kind();
    rows->reading = {.sql = SQL.Text()};
    rows->readInTransaction = connection.inTransaction();
    try {
        Show(RunTraced(connection, select.sql, select.values));
    } catch (const EKorDataBaseError& error) {
        Keep(error);
        throw;
    }
    return FFound;
}

// Replaces only as many parameters as it gets: after a call with three values, a call with one
// changes $0 and keeps $1 and $2.
bool TXQuery::RecParam(std::initializer_list<QString> values)
{
    Close();
    int n = 0;
    for (const QString& value : values)
        SetParams(n++, value);
    Open();
    return FFound;
}

void TXQuery::Execute(const QString& sql)
{
    if (!sql.isEmpty())
        SQL.SetText(sql);
    // The parameters are already written into the text here, so no values travel beside it.
    Execute(db::Bound{Statement().toStdString()});
}

void TXQuery::Execute(const db::Bound& statement)
{
    Close();
    // Reset first, so that a failed statement, or one that makes no key, never shows the key of an
    // earlier one.
    LastRecordId = -1;
    TKorvanBaseDbConnection& connection = Connection();
    SendLogInformation(*this, connection);
    try {
        const auto& [text, values] = statement;
        if (!GetLastRecordId) {
            RunTraced(connection, text, values);
            return;
        }
        const std::string sequence = SequenceName.trimmed().toStdString();
        std::unique_ptr<db::Result> key;
        // The key must be asked for where it was made: currval and lastval answer for their own
        // session, and SCOPE_IDENTITY() for its own batch, which is why it is appended to the
        // statement.
        if (connection.kind() == dtPostgreSQL) {
            const db::Bound both[] = {
                statement, {sequence.empty() ? "select lastval()" : "select currval('" + sequence + "')"}};
            key = std::move(connection.runMany(both).back());
        } else if (connection.kind() == dtMsSQL)
            key = connection.run(text + ";SELECT SCOPE_IDENTITY()", values);
        else {
            // CURRVAL has a value only after the session has drawn a number, so the statement runs
            // first. This branch relies on SequenceName; it has no general form like lastval().
            connection.run(text, values);
            key = connection.run("SELECT " + sequence + ".CURRVAL FROM DUAL");
        }
        if (key->rows() && key->text(0, 0))
            LastRecordId = int(NumberOf(key->text(0, 0)));
    } catch (const EKorDataBaseError& error) {
        Keep(error);
        throw;
    }
}

void TXQuery::OpenForTestConnection()
{
    Connection().run(
        DataBaseType() == dtOracle ? "SELECT 'OPENFORTESTCONNECTION' FROM DUAL" : "SELECT 'OPENFORTESTCONNECTION'");
}

std::unique_ptr<TKorvanBaseDbConnection> TXQuery::CreateNewBlobConnection(bool test)
{
    // The test uses this query's own connection, before the clone is made; the clone itself is not
    // tried here.
    if (test)
        OpenForTestConnection();
    return Connection().clone();
}

TKorvanBaseDbConnection& TXQuery::DataBase() { return Connection(); }
void TXQuery::SwitchMultiLogin(const QString& database) { SetDataBaseName(database); }

// ---- Values and searches

QVariant TXQuery::GetFieldValueX(const QString& name)
{
    const TField* field = FindField(name);
    const QVariant value = field ? field->Value() : QVariant();
    return value.isValid() ? value : QVariant(QString(""));
}

void TXQuery::SetFieldValueX(const QString& name, const QVariant& value)
{
    if (TField* field = FindField(name))
        field->Set(value);
}

bool TXQuery::FindKey(const QStringList& keys) { return Find(keys); }
QString TXQuery::GetFindValues(int i) const { return rows->findValues.value(i); }
QString TXQuery::GetFilter() const
{
    return QueryParse(SQL.Text(), clWhere).text.remove("--XQueryOptionSelectedFields").trimmed();
}

void TXQuery::SetOrderFields(const QString& fields, const QString& order)
{
    // Each field gets its own direction: "A;;B" with "desc" becomes "A DESC;B DESC". Any other
    // order text adds nothing, and blank fields remove the order.
    const QString direction = order.trimmed().compare("DESC", Qt::CaseInsensitive) == 0 ? " DESC" : "";
    rows->orderFields = fields.trimmed().isEmpty()
        ? QString()
        : fields.split(';', Qt::SkipEmptyParts).join(direction + ';') + direction;
}

void TXQuery::ClearInternalData()
{
    if (rows->state >= dsEdit)
        rows->StartWriting(rows->state);
}

// ---- Small texts

QString TXQuery::WhereXValue() const
{
    // The branch passes through toInt, so only a number reaches the condition: "3" gives
    // (SUBE_KODU = 3), and a text that is no number gives 0.
    const QString branch = DefaultDBValues.Values("SUBE_KODU");
    return branch.isEmpty() ? ::WhereXValue() : QString(" (SUBE_KODU = %1) ").arg(branch.toInt());
}

QString TXQuery::SQLWithNoLock(const QString& sql) { return ::SQLWithNoLock(sql, SessionDatabase()); }

QString TXQuery::Text(const SqlText& statement) { return QString::fromUtf8(statement.For(DataBaseType())); }

void TXQuery::SetDeskhubMarker(bool on)
{
    const TBasisClass* session = CurrentSession();
    deskhub = on && session && session->State().DeskhubVarmi;
}

std::unique_ptr<TXQuery> TXQuery::Clone() const
{
    // Settings are copied one by one, so a new one needs its own line here. Parameters, order
    // fields and rows stay behind with the text.
    auto copy = std::make_unique<TXQuery>();
    copy->TableName = TableName;
    copy->OprTableName = OprTableName;
    copy->SequenceName = SequenceName;
    copy->MasterFields.SetText(MasterFields.Text());
    copy->DefaultDBValues.SetText(DefaultDBValues.Text());
    copy->DefDBValExceptions = DefDBValExceptions;
    copy->SuppTableName = SuppTableName;
    copy->SuppFieldCount = SuppFieldCount;
    copy->KorTransac = KorTransac;
    copy->RightChecking = RightChecking;
    copy->ReportQuery = ReportQuery;
    copy->DeleteWarning = DeleteWarning;
    copy->DDLStatement = DDLStatement;
    copy->PacketSize = PacketSize;
    copy->deskhub = deskhub;
    copy->rows->login = rows->login;
    copy->rows->log = rows->log;
    return copy;
}
