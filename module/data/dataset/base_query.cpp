/*
 * Runs hand-written SQL with named parameters on a given connection and lets the caller walk
 * through the rows. Param collects values under names in large letters; Open turns each ":NAME"
 * into a numbered parameter, while ExecSQLTraced, when lists of values were given, writes them
 * into the text as literals, one statement for each set. Rows are held by an inner read-only
 * dataset, to which the reading methods pass on. The two functions for large objects at the end
 * are built on this class.
 */
#include "module/data/dataset/base_query.h"
#include "module/data/dataset/cells.h"
#include "module/data/dataset/statement.h"
#include "platform/database/errors.h"
#include <QRegularExpression>

struct TKorvanBaseDbQuery::Data : TXKorSet {
    explicit Data(TKorvanBaseDbConnection& own) : connection(own) { FIsReadOnly = true; }
    using TXKorSet::Show;
    TKorvanBaseDbConnection& connection;
    QHash<QString, QVariant> parameters;
    QHash<QString, QList<QVariant>> sets;
};

TKorvanBaseDbQuery::TKorvanBaseDbQuery(TKorvanBaseDbConnection& connection) : data(std::make_unique<Data>(connection))
{}
TKorvanBaseDbQuery::TKorvanBaseDbQuery(TXQuery& owner) : TKorvanBaseDbQuery(owner.DataBase()) {}
TKorvanBaseDbQuery::~TKorvanBaseDbQuery() = default;

void TKorvanBaseDbQuery::SetKorvanSQL(const QString& sql, bool frame, TDataBaseType kind)
{
    // Sets the text and runs nothing; Open or ExecSQLTraced must follow.
    SQL.SetText(ApplyLockTimeoutWrapper(frame, kind, sql));
}
void TKorvanBaseDbQuery::Param(const QString& name, const QVariant& value) { data->parameters[name.toUpper()] = value; }
void TKorvanBaseDbQuery::Param(const QString& name, const QList<QVariant>& valueSets)
{
    data->sets[name.toUpper()] = valueSets;
}

// Puts something in the place of each ":NAME"; "::" and what stands in quotes or comments stays.
static std::string Filled(const QString& sql, const std::function<std::string(const QString&)>& value)
{
    // The order of the alternatives matters: quoted texts, comments and "::" are consumed whole
    // before a name can be found in them. Only the last alternative fills group 1. In "A=':X' AND
    // B::int=:KOD" just KOD is a mark.
    static const QRegularExpression kMarks(R"('(?:[^']|'')*'|"[^"]*"|--[^\n]*|/\*.*?\*/|::|:([A-Za-z_]\w*))",
        QRegularExpression::DotMatchesEverythingOption);
    std::string text;
    qsizetype copied = 0;
    for (auto found = kMarks.globalMatch(sql); found.hasNext();) {
        const auto match = found.next();
        // Skipped without moving "copied", so this piece goes out unchanged with the next stretch
        // of text.
        if (match.captured(1).isEmpty())
            continue;
        text += sql.mid(copied, match.capturedStart() - copied).toStdString() + value(match.captured(1).toUpper());
        copied = match.capturedEnd();
    }
    return text + sql.mid(copied).toStdString();
}

static db::ColumnType TypeOf(const QVariant& value)
{
    switch (value.typeId()) {
    case QMetaType::QByteArray: return db::ColumnType::Blob;
    case QMetaType::Int:
    case QMetaType::LongLong:
    case QMetaType::UInt: return db::ColumnType::Integer;
    case QMetaType::Double: return db::ColumnType::Number;
    case QMetaType::QDate:
    case QMetaType::QDateTime: return db::ColumnType::DateTime;
    // A bool lands here too, and CellOf then writes it as "E" or "H".
    default: return db::ColumnType::Text;
    }
}

static db::Cell CellOfParameter(const QString& name, const QVariant& value)
{
    return CellOf(value, {.name = name.toStdString(), .type = TypeOf(value)});
}

void TKorvanBaseDbQuery::Open()
{
    Close();
    std::vector<db::Cell> cells;
    // The number that each name has received. A name that occurs again reuses it: "A=:X OR B=:X OR
    // C=:Y" becomes "A=$1 OR B=$1 OR C=$2" with two cells.
    QHash<QString, std::string> places;
    const std::string text = Filled(SQL.Text(), [&](const QString& name) {
        // Raised before anything reaches the database.
        if (!data->parameters.contains(name))
            throw EKorDataBaseError("Parametre verilmedi: " + name.toStdString(), SQL.Text().toStdString(), "");
        if (!places.contains(name)) {
            const QVariant& value = data->parameters[name];
            const db::Cell cell = CellOfParameter(name, value);
            cells.push_back(
                TypeOf(value) == db::ColumnType::Blob ? BlobParameter(cell, data->connection.kind()) : cell);
            places[name] = '$' + std::to_string(cells.size());
        }
        return places[name];
    });
    auto result = data->connection.run(text, cells);
    // A statement that returns no columns leaves the dataset closed, as Close above left it.
    if (!result->columns().empty())
        data->Show(std::move(result));
}

void TKorvanBaseDbQuery::ExecSQLTraced()
{
    if (data->sets.isEmpty())
        return Open();
    std::vector<std::string> texts;
    // The number of runs comes from one of the lists, whichever the hash has first, so all lists
    // must be equally long. A name without a list has the same single value in each run.
    for (qsizetype i = 0; i < data->sets.begin()->size(); i++)
        texts.push_back(Filled(SQL.Text(), [&](const QString& name) {
            const QVariant value = data->sets.contains(name) ? data->sets[name].value(i) : data->parameters.value(name);
            std::string literal;
            // The texts go out together without parameters, so the values must stand in them as
            // literals. A value that was not given becomes NULL here, where Open raises.
            AppendLiteral(literal, CellOfParameter(name, value), TypeOf(value), data->connection.kind());
            return literal;
        }));
    data->connection.runMany(texts);
}

bool TKorvanBaseDbQuery::OpenSQL(const QString& sql)
{
    SQL.SetText(sql);
    Open();
    return !Eof();
}

void TKorvanBaseDbQuery::Close() { data->Close(); }
bool TKorvanBaseDbQuery::Eof() const { return data->Eof(); }
void TKorvanBaseDbQuery::Next() { data->Next(); }
int TKorvanBaseDbQuery::FieldCount() const { return data->FieldCount(); }
TField& TKorvanBaseDbQuery::FieldByName(const QString& name) { return data->FieldByName(name); }
TField& TKorvanBaseDbQuery::Fields(int index) { return data->Fields(index); }

// ---- Large objects

QByteArray ReadBlobField(TXQuery& query, const QString& table, const QString& field, const QString& where)
{
    // A query of its own, so the rows of the caller's query stay where they are. Table, field and
    // condition enter the text as they stand, and a ":NAME" in the condition would make Open
    // raise. Only the first row found is read; without a row the result is empty.
    TKorvanBaseDbQuery blob(query);
    return blob.OpenSQL("SELECT " + field + " FROM " + table + " WHERE " + where)
        ? blob.Fields(0).AsBytes()
        : QByteArray();
}

void WriteBlobField(
    TXQuery& query, const QString& table, const QString& field, const QString& where, const QByteArray& value)
{
    TKorvanBaseDbQuery blob(query);
    // The bytes travel as a parameter. The condition must not use the name VALUE for anything
    // else.
    blob.SQL.SetText("UPDATE " + table + " SET " + field + "=:VALUE WHERE " + where);
    blob.Param("VALUE", value);
    blob.ExecSQLTraced();
}
