/*
 * Adds columns defined by the user to a finished report. The keys found in the report's rows go
 * into a key table under a fresh run id, the user's SELECT is joined to them, and each row it
 * returns names the sheet and row where its values belong. TKeyRows holds the keys for as long as
 * the query is read, TUserQuery completes and opens the SELECT, and one TUserColumnWriter per
 * result field places heading and values. The definition itself is stored as JSON, optionally in
 * Base64.
 */
#include "module/ui/reports/result/user_columns.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/sql/dialect.h"
#include "module/core/sql/literals.h"
#include "module/core/text/text.h"
#include "module/data/dataset/statement.h"
#include "module/data/dataset/xquery.h"
#include "module/data/writing/bulk_loader.h"
#include "module/ui/reports/book/book_files.h"
#include "module/ui/reports/result/report_form.h"
#include "platform/base/errors.h"
#include "platform/database/reader.h"
#include <QJsonDocument>
#include <QRegularExpression>

// Compares without regard to case, so "ege" equals "Ege". An empty value under rLike matches
// nothing, because every text contains the empty one. An operand other than rLike and rEqual means
// unequal.
bool TDefinedColumnsRule::CompareValue(const QString& input) const
{
    const QString text = UpperCaseForDB(input), wanted = UpperCaseForDB(Value);
    if (Operand == rLike)
        return !wanted.isEmpty() && text.contains(wanted);
    return (text == wanted) == (Operand == rEqual);
}

void TUserDefinedReportFieldsManager::ClearItems()
{
    UserDefinedKeyFieldList.clear();
    ResultFields.clear();
    QueryText.clear();
}

// --- the stored form

static QJsonObject RuleJson(const TDefinedColumnsRule& rule)
{
    return {{"Column", rule.Column}, {"Operand", rule.Operand}, {"Value", rule.Value}};
}

// A stored number outside the range becomes the nearest operand, so one that is too large reads as
// rLike.
static TRuleOperand OperandOf(const QJsonValue& value)
{
    return TRuleOperand(std::clamp<int>(value.toInt(), rEqual, rLike));
}

static TDefinedColumnsRule RuleOf(const QJsonValue& rule)
{
    return {rule["Column"].toInt(), OperandOf(rule["Operand"]), rule["Value"].toString()};
}

// The names written here are the ones Deserialize looks up, so both must change together. The JSON
// is escaped to ASCII, which is why toLatin1 loses nothing.
QString TUserDefinedReportFieldsManager::Serialize(bool base64) const
{
    QJsonArray fields, keys;
    for (const TResultField& f : ResultFields)
        fields += QJsonObject{{"Id", f.Id}, {"Bold", f.Bold}, {"Caption", f.Caption}, {"Color", f.Color},
            {"FieldName", f.FieldName}, {"Italic", f.Italic}, {"NDSType", f.NDSType}, {"Rule", f.Rule},
            {"DataRule", RuleJson(f.DataRule)}, {"CaptionRule", RuleJson(f.CaptionRule)}};
    for (const TUserDefinedKeyField& k : UserDefinedKeyFieldList)
        keys += QJsonObject{{"ColumnUsedQuery", k.ColumnUsedQuery}, {"Id", k.Id},
            {"ReturnValueColumn", k.ReturnValueColumn}, {"ValuationType", k.ValuationType},
            {"SearchOperand", k.SearchOperand}, {"SearchValue", k.SearchValue}};
    const QString json = CompactJson(
        {{"QueryText", QueryText}, {"ResultFields", fields}, {"UserDefinedKeyFieldList", keys}}, true);
    return base64 ? QString::fromLatin1(json.toLatin1().toBase64()) : json;
}

// Empty text means no definition and gives null; text that is not a JSON object raises a warning.
// Missing entries take defaults, such as -1 for a column or id.
std::shared_ptr<TUserDefinedReportFieldsManager> TUserDefinedReportFieldsManager::Deserialize(
    const QString& text, bool base64)
{
    if (text.isEmpty())
        return nullptr;
    const QJsonDocument json = QJsonDocument::fromJson(
        base64 ? QByteArray::fromBase64(text.toLatin1()) : text.toUtf8());
    if (!json.isObject())
        RaiseWarning(Msg(27015, "The definition of the user-defined columns is damaged."));
    auto set = std::make_shared<TUserDefinedReportFieldsManager>();
    set->QueryText = json["QueryText"].toString();
    // The values follow the order of the members in TResultField. CaptionRule comes before
    // DataRule, and as both have the same type, swapping them would still compile.
    for (const QJsonValue f : json["ResultFields"].toArray())
        set->ResultFields.push_back({f["Id"].toInt(-1), f["FieldName"].toString(), f["Caption"].toString(),
            f["Color"].toString("000000"), f["Bold"].toBool(), f["Italic"].toBool(),
            TNDSType(std::clamp<int>(f["NDSType"].toInt(), ndstNone, ndstDovFiyat)), f["Rule"].toBool(),
            RuleOf(f["CaptionRule"]), RuleOf(f["DataRule"])});
    // Keys beyond MostKeys are dropped, and a ValuationType other than zero reads as vUpForward.
    for (const QJsonValue k : json["UserDefinedKeyFieldList"].toArray())
        if (set->UserDefinedKeyFieldList.size() < MostKeys)
            set->UserDefinedKeyFieldList.push_back({k["Id"].toInt(-1), k["ColumnUsedQuery"].toInt(-1),
                k["ValuationType"].toInt() ? vUpForward : vCellValue, OperandOf(k["SearchOperand"]),
                k["SearchValue"].toString(), k["ReturnValueColumn"].toInt(-1)});
    return set;
}

// --- the user's query

QString KeyColumnPrefix() { return IsMsSqlDatabase() ? "#" : "X"; }

namespace {
// Its first two fields are sheet and row.
class TUserQuery : public TXQuery {
public:
    // Turns "select b.ad from T A" into "SELECT A.XSHEETNUM,A.XSATIRNO, b.ad from T A", followed
    // by a WHERE on the run id and an ORDER BY on sheet and row. The user's text must therefore
    // call the key table A and bring no WHERE or ORDER BY of its own at the outer level.
    TUserQuery(const QString& text, const QString& runId)
    {
        const QString prefix = KeyColumnPrefix(), place = QString("A.%1SHEETNUM,A.%1SATIRNO").arg(prefix);
        const qsizetype select = text.indexOf("SELECT", 0, Qt::CaseInsensitive);
        QString sql = QString(text).replace(std::max<qsizetype>(select, 0), 6, "SELECT " + place + ", ");
        // The line break before WHERE ends a line comment at the close of the user's text, which
        // would otherwise swallow the condition.
        sql += "\nWHERE A." + prefix + "SESSIONID=" + QuotedSQLStr(runId) + "\nORDER BY " + place;
        // Judges the completed text, before anything is opened. Without a SELECT the replacement
        // above has put the fields at the start, but the warning stops that text here.
        if (select < 0 || !IsOneReading(sql))
            RaiseWarning(Msg(27016, "The query may only read: one SELECT."));
        // A SELECT can call a function that writes, which its text does not show, so the query
        // runs under a reader's login. It has to be set before Open.
        SetLogin(db::ReaderOf(Login()));
        DDLStatement = true;
        SQL.SetText(sql);
        Open();
    }
};

// The keys of a book's rows in the key table, for the length of a block.
class TKeyRows {
public:
    // Separates the rows of this run from those of others in the same table; TUserQuery filters by
    // it.
    const QString Id = NewGuidText();
    TKeyRows(const IRaporBook& book, const std::vector<TUserDefinedKeyField>& keys)
    {
        QStringList columns{"SESSIONID", "SHEETNUM", "SATIRNO"};
        // The order must match the values given to AddRow. With one key and the prefix X the list
        // reads XSESSIONID;XSHEETNUM;XSATIRNO;XANAHTAR1.
        for (size_t i = 1; i <= keys.size(); i++)
            columns += "ANAHTAR" + QString::number(i);
        TKorSqlBulkInsertEngine loader("TBLANAHTARSAHALAR");
        loader.DestinationColumnMappings = KeyColumnPrefix() + columns.join(';' + KeyColumnPrefix());
        for (int sheet = 1; sheet <= book.NumSheets(); sheet++)
            AddSheet(loader, book, sheet, keys);
        loader.BulkInsertFromFile();
    }
    // An exception that left a destructor would end the program, so a failed delete is swallowed.
    ~TKeyRows()
    {
        try {
            TXQuery().Execute(
                Sql("DELETE FROM TBLANAHTARSAHALAR WHERE %1SESSIONID=%2", SqlPiece{KeyColumnPrefix()}, Id));
        } catch (const std::exception&) {  // without the database; nobody else ever reads these rows
        }
    }
private:
    void AddSheet(TKorSqlBulkInsertEngine& loader, const IRaporBook& book, int number,
        const std::vector<TUserDefinedKeyField>& keys) const
    {
        const TBookSheet& sheet = book.Sheets[size_t(number - 1)];
        // Kept across the rows, so that a vUpForward value found in the first row of a group holds
        // for the rows below until another row matches. Each sheet starts empty.
        QStringList values(qsizetype(keys.size()));
        for (int row = 1; row <= sheet.lastRow; row++) {
            bool hasKey = false;
            for (qsizetype i = 0; const TUserDefinedKeyField& key : keys) {
                const TBookCell* cell = sheet.Find(row, key.ColumnUsedQuery);
                const TDefinedColumnsRule beginsGroup{0, key.SearchOperand, key.SearchValue};
                // Reports pad some codes with a blank.
                if (key.ValuationType == vCellValue)
                    values[i] = book.ValueText(cell).trimmed();
                else if (beginsGroup.CompareValue(book.ValueText(cell)))
                    values[i] = book.ValueText(sheet.Find(row, key.ReturnValueColumn)).trimmed();
                // A row is skipped when all its keys are plain cell values and none of those cells
                // holds anything. One vUpForward key is enough to send every row.
                hasKey |= key.ValuationType == vUpForward || (cell && cell->HasValue());
                i++;
            }
            if (hasKey)
                loader.AddRow(QStringList{Id, QString::number(number), QString::number(row)} + values);
        }
    }
};

// Remembers between rows where its heading stands. It refers to the definition and to the query's
// field, so both must outlive it.
class TUserColumnWriter {
public:
    TUserColumnWriter(TRaporForm& form, const TResultField& field, TField& value, int firstFree)
        : form(form), book(*form.RaporBook), field(field), value(value), color(HexStrToColor(field.Color)),
          firstFree(firstFree)
    {}
    void Write(int row)
    {
        const bool ruled = field.Rule && field.CaptionRule.Column > 0;
        // The heading goes into the row above the data: for data in row 3 it lands in row 2.
        // Without a rule this happens once in the whole book; with one, each time the row above
        // satisfies CaptionRule.
        if (row > 1 && (ruled ? Accepts(field.CaptionRule, row - 1) : !col)) {
            // Under a short row, such as the header of a group, the column would cover cells of the report.
            col = std::max(book.GetLastColOfRow(row - 1), book.GetLastColOfRow(row)) + 1;
            // Keeps columns without a rule apart, even where an earlier one wrote nothing in these
            // rows.
            col = ruled ? col : std::max(col, firstFree);
            Put(row - 1, field.Caption, ndstNone, {.FontBold = true, .FontColor = clRed});
        }
        // Until a heading has fixed the column there is nowhere to write, so rows before it are
        // passed over.
        if (col && (!field.Rule || field.DataRule.Column <= 0 || Accepts(field.DataRule, row)))
            Put(row, value.AsString(), field.NDSType,
                {.FontBold = field.Bold, .FontItalic = field.Italic, .FontColor = color});
    }
private:
    bool Accepts(const TDefinedColumnsRule& rule, int row) const
    {
        return rule.CompareValue(book.GetTextRC(row, rule.Column));
    }
    // With a kind set, numeric fields and texts that read as numbers are written as numbers.
    // Headings pass ndstNone, so a caption of digits stays text. Empty text leaves the cell alone.
    void Put(int row, const QString& text, TNDSType kind, const TCellFormat& font)
    {
        if (text.isEmpty())
            return;
        const TRaporHucre cell{.col = col, .nds = kind, .onLastSheet = false};
        if (kind && IsNumericFieldType(value.DataType()))
            form.RaporBas(value.AsFloat(), row, cell);
        else if (kind && IsFloatText(text))
            form.RaporBas(TextToFloat(text), row, cell);
        else
            form.RaporBas(text, row, cell);
        book.ChangeFormat({row, col, row, col}, [&](TCellFormat& format) {
            format.FontBold = font.FontBold;
            format.FontItalic = font.FontItalic;
            format.FontColor = font.FontColor;
        });
    }
    TRaporForm& form;
    IRaporBook& book;
    const TResultField& field;
    TField& value;
    const TColor color;
    const int firstFree;
    int col = 0;  // of its heading; 0: none was written yet
};
}

// The fresh id matches no key rows, so the query opens empty and yields just its field names, the
// two for sheet and row first.
QStringList TUserDefinedReportFieldsManager::QueryFields() const
{
    TUserQuery query(QueryText, NewGuidText());
    QStringList names;
    for (int i = 0; i < query.FieldCount(); i++)
        names += query.Fields(i).FieldName();
    return names;
}

bool TUserDefinedReportFieldsManager::ValidateSql() const
{
    try {
        return !QueryFields().isEmpty();
    } catch (const std::exception&) {
        return false;
    }
}

void TUserDefinedReportFieldsManager::WriteResults(TRaporForm& form) const
{
    if (isEmpty())
        return;
    IRaporBook& book = *form.RaporBook;
    // Declared before the query, so it is destroyed after it and the key rows exist for the whole
    // reading.
    const TKeyRows keys(book, UserDefinedKeyFieldList);
    std::optional<TUserQuery> query;
    try {
        query.emplace(QueryText, keys.Id);
    } catch (const std::exception& error) {  // the report itself is whole
        if (form.Unattended)
            throw;  // but its caller would never learn that columns are missing
        ShowMessageDialog(QString::fromUtf8(error.what()), mkError);
        return;
    }
    std::vector<TUserColumnWriter> columns;
    // Nothing is written in this loop, so all columns count from the same width: a report 2
    // columns wide gives 3 to the first field and 4 to the second.
    for (const TResultField& field : ResultFields)
        columns.emplace_back(
            form, field, query->FieldByName(field.FieldName), book.Sheets[0].lastCol + 1 + int(columns.size()));
    // Rows arrive by sheet and row, so a heading is placed before the values further down that
    // depend on it.
    for (; !query->Eof(); query->Next()) {
        book.SetSheet(std::clamp(query->Fields(0).AsInteger(), 1, book.NumSheets()));
        for (TUserColumnWriter& column : columns)
            column.Write(std::max(query->Fields(1).AsInteger(), 1));
    }
    // Leaves the book on its last sheet, whichever sheet the query ended on.
    book.SetSheet(book.NumSheets());
}
