/*
 * Reads the fields that a company has added to its tables, checks values against them and writes
 * values into records. ReadKulAlanFields has to run first, because the lookups, the checks for
 * required values, the JSON text and the import check all work on the Fields that it fills.
 * Trouble with one field's choices or column is noted in Errors and the reading goes on, while a
 * table name of the settings that is no plain name stops it with a warning. Values travel as texts
 * until SetFieldFromText turns them into the type of their column.
 */
#include "module/conditions/fields/own_fields.h"
#include "module/core/format/dates.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/dialect.h"
#include "module/core/sql/literals.h"
#include "module/core/sql/plain_condition.h"
#include "module/data/dataset/user_texts.h"
#include "module/data/dataset/xquery.h"
#include "platform/base/errors.h"
#include "platform/database/errors.h"
#include "platform/ui/control.h"
#include <QJsonArray>
#include <QJsonDocument>
#include <QRegularExpression>

namespace {
// One kind of field: the type it is stored as, and the number and name that describe it in the
// JSON text.
struct TOwnFieldType {
    TFieldType stored;
    int jsonKind;
    const char* jsonName;
};
// Indexed by TCustomField, so the rows must keep the order of that enum and a new kind needs its
// row at the same place. Float and TDateTime share the number 4, which is why ImportRefusal tells
// a date by its name.
constexpr TOwnFieldType OwnFieldTypes[] = {{ftString, 2, "Char"}, {ftString, 5, "String"}, {ftInteger, 1, "Integer"},
    {ftFloat, 4, "Float"}, {ftSmallint, 1, "Byte"}, {ftDateTime, 4, "TDateTime"}};

// A table or column name cannot be bound as a parameter and becomes part of the statement itself,
// so nothing but letters, digits and underscores passes, with no digit in front. PostgreSQL keeps
// the pg_ prefix for its own catalogues.
SqlPiece CheckedName(const QString& name)  // names come out of definitions
{
    // The closing anchor matches only at the very end, where a dollar sign would also let a final
    // line break through.
    static const QRegularExpression plain("\\A[A-Za-z_][A-Za-z0-9_]*\\z");
    if (!plain.match(name).hasMatch() || name.startsWith("pg_", Qt::CaseInsensitive))
        RaiseWarning(Msg(25010, "This is not the name of a table or column").arg(name));
    return {name.toUpper()};
}

// With the suffix x the name abc becomes ABC_X, without one ABC. Table names and field names both
// go through here, and the upper case lets others compare the results directly.
QString WithSuffix(const QString& name, const TKulAlanTables& tables)
{
    return (tables.FieldSuffix.isEmpty() ? name : name + '_' + tables.FieldSuffix).toUpper();
}

// The values of a column of another table. Its restriction and its order are texts of the definition.
QStringList DynamicChoices(TXQuery& source)
{
    const auto text = [&](const char* column) { return source.FieldByName(column).AsString().trimmed(); };
    // A missing name is refused as well, since the pattern wants at least one character.
    const SqlPiece table = CheckedName(text("TABLEVIEWNAME")), column = CheckedName(text("COLUMNNAME"));
    const QString condition = text("KISITSQL");
    TXQuery q;
    ReadAsUsers(q);
    // Brings no rows, but the columns of the table, against which the names in the restriction are
    // tested before it is put into the second statement.
    q.RecSQL(Sql("SELECT * FROM %1 WHERE 1=2", table));
    if (!condition.isEmpty()
        && !IsPlainCondition(condition, [&](const QString& name) { return q.FindField(name) != nullptr; }))
        RaiseWarning(Msg(-2270, "The restriction is not valid") + ' ' + condition);
    QStringList order;
    // The values are grouped, so another column can only order them inside an aggregate. For the
    // column KOD, the text "grup desc, ad" becomes MIN(GRUP) DESC, MIN(AD), KOD.
    for (const QString& part : text("SIRALAMASQL").toUpper().split(',', Qt::SkipEmptyParts)) {
        const QString name = part.simplified().section(' ', 0, 0), way = part.simplified().section(' ', 1);
        // If anything but ASC or DESC follows the name, the whole part is checked instead, and the
        // space in it makes the check fail.
        CheckedName(way.isEmpty() || way == "ASC" || way == "DESC" ? name : part);
        order += "MIN(" + name + ") " + way;
    }
    // The column itself comes last: it settles ties, and is the order where none is defined.
    order += column.text;
    // The brackets keep an OR in the restriction from cancelling the NOT NULL test before it.
    q.RecSQL(Sql("SELECT %1 FROM %2 WHERE %1 IS NOT NULL AND (%3) GROUP BY %1 ORDER BY %4", column, table,
        SqlPiece{condition.isEmpty() ? "1=1" : condition}, SqlPiece{order.join(',')}));
    QStringList choices;
    for (; !q.Eof(); q.Next())
        choices += q.Fields(0).AsString();
    return choices;
}

// Reads only what is the same in all rows of a field and does not move the cursor. The column name
// and the choices are left to the caller.
TKulAlanNesne FieldOfRow(TXQuery& row)
{
    const auto text = [&](const char* column) { return row.FieldByName(column).AsString().trimmed(); };
    const auto number = [&](const char* column) { return row.FieldByName(column).AsInteger(); };
    // Numbers outside the enums move to the nearer end, so 9 becomes CustFldTarih and -1
    // CustFldKarakter. Without this AlanTipi could point past the end of OwnFieldTypes.
    TKulAlanNesne field{.AlanTipi = TCustomField(std::clamp(number("ALANTIPI"), 0, int(CustFldTarih))),
        .EkranKontrolTipi = TCustomCtrl(std::clamp(number("COMPONENTTIP"), 0, int(CustCtrlChListBox))),
        .Baslik = text("BASLIK"),
        .GrupBaslik = text("GRUPBASLIK"),
        .OnDeger = text("ONDEGER"),
        .Zorunlu = text("ZORUNLU") == "E",
        .Cizgili = text("CIZGILIMI") == "E",
        .Uzunluk = number("UZUNLUK"),
        .SutunSay = number("SUTUNSAY"),
        .LinkData = text("LINK") == "E" ? text("LINKDATA") : QString(),
        .Tus = text("EKREHBER") == "E" ? number("TUS") : 0};
    // A length of 254 still gets a one-line edit, 255 a memo.
    if (field.EkranKontrolTipi == CustCtrlEdit && field.Uzunluk >= 255)
        field.EkranKontrolTipi = CustCtrlMemo;
    return field;
}

// For a check list each part between commas must be a choice: with A, B and C to choose from,
// "A,C" passes and "A,D" does not. Other lists compare the whole value, commas included.
QString ChoiceRefusal(const TKulAlanNesne& field, const QString& value)
{
    const QStringList parts = field.EkranKontrolTipi == CustCtrlChListBox ? value.split(',') : QStringList(value);
    // The message lists the choices where there are at most five, and otherwise repeats the part
    // that was refused.
    for (const QString& part : parts)
        if (!field.AlanItemList.contains(part))
            return Msg(-6781, "The value of")
                .arg(field.Baslik, field.AlanItemList.size() > 5 ? part : field.AlanItemList.join(','));
    return {};
}

// Gives an empty text if the value may be imported. The type is taken from the element itself;
// "field" may be null, and then neither length nor choices are checked.
QString ImportRefusal(const QJsonObject& element, const TKulAlanNesne* field)
{
    const QJsonValue given = element["RefControlValue"];
    const QString title = element["Title"].toString();
    const QString value =
        given.isDouble() ? FormatAmount(given.toDouble(), {.thousands = false}) : given.toString().trimmed();
    const int kind = element["TypeKind"].toInt();
    const bool whole = kind == 1, date = element["TypeName"].toString().compare("TDateTime", Qt::CaseInsensitive) == 0;
    const bool number = whole || (kind == 4 && !date);
    // Zero counts as missing for a number, as does a date given as a number not above 0. A text
    // that is no number is not taken for missing, so that it is refused below as unfit and not as
    // absent.
    const bool empty = value.isEmpty() || (number && IsFloatText(value) && ParseAmount(value) == 0)
        || (date && given.isDouble() && given.toDouble() <= 0);
    // An optional field without a value leaves here, before the choices are looked at, so
    // emptiness need not be one of them.
    if (empty)
        return element["Optional"].toBool() ? QString() : Msg(-6779, "The required field").arg(title);
    // The length limit is not applied to a check list, whose value joins several choices. A date
    // may come as a number or as a text that ParseDate can read.
    const bool fits = whole ? IsIntegerText(value)
        : number            ? IsFloatText(value)
        : date              ? given.isDouble() || ParseDate(value)
                            : !field || field->EkranKontrolTipi == CustCtrlChListBox || !field->MaxLength()
            || value.size() <= field->MaxLength();
    if (!fits)
        return Msg(-6780, "The value does not fit the field").arg(title);
    return field && field->IsList() ? ChoiceRefusal(*field, value) : QString();
}
}

TFieldType TKulAlanNesne::FieldType() const { return OwnFieldTypes[AlanTipi].stored; }

// One character is the limit for CustFldKarakter whatever Uzunluk says. Numbers and dates have
// none here.
int TKulAlanNesne::MaxLength() const
{
    return AlanTipi == CustFldKarakter ? 1 : AlanTipi == CustFldKarDiz ? Uzunluk : 0;
}

// A check list is judged as a number because its value is a mask of ticks, and 0 means that
// nothing is ticked. Dates are normalized first, so a text that is no date counts as empty.
bool TKulAlanNesne::IsEmpty(const QString& value) const
{
    const bool number = AlanTipi == CustFldTamSay || AlanTipi == CustFldOndalik
        || EkranKontrolTipi == CustCtrlChListBox;
    return AlanTipi != CustFldByte
        && (number ? ParseAmount(value) == 0 : NormalizeCustCtrlValue(value, FieldType()).trimmed().isEmpty());
}

// Tests the same three things as the WHERE of ReadKulAlanFields, so the two must change together.
// It does not look whether the column exists: the answer can be true and Fields still end up
// empty.
bool HasOwnFields(const TKulAlanTables& tables)
{
    const auto assigned = GetCachedParamQueryBySQL("TBL" + tables.FieldTableName);
    for (int row = 0; row < assigned->RowCount(); row++)
        if (assigned->IsOn("AKTIF", row) && assigned->Integer("TIP", row) == tables.FieldDefModuleType
            && assigned->Text("TABLOADI", row) == WithSuffix(tables.TableName, tables))
            return true;
    return false;
}

void TKulAlanListe::ReadKulAlanFields(const TKulAlanTables& tables)
{
    *this = {};
    TXQuery columns, rows;
    // Only the columns of this empty result are used, to see below which fields really exist in
    // the table of values.
    columns.RecSQL(Sql("SELECT * FROM %1 WHERE 1=2", CheckedName(tables.TableName)));
    // A field comes once for each of its choices, and once if it has none because of the LEFT
    // JOIN. The order keeps the rows of one field together, which the loops below depend on.
    rows.RecSQL(Sql(
        "SELECT A.ALANADI, ALANTIPI, BASLIK, COMPONENTTIP, A.ONDEGER, A.UZUNLUK, ZORUNLU, T.C_YEDEK1 CIZGILIMI, "
        "SUTUNSAY, GRUPBASLIK,"
        " LINK, LINKDATA, ONDEGERDINAMIK, EKREHBER, TUS, D.DEGER, D.GOSTERSIRASI DEGERSIRASI, TABLEVIEWNAME, "
        "COLUMNNAME, KISITSQL, SIRALAMASQL"
        " FROM %1 T INNER JOIN %2 A ON A.TIP = T.TIP AND A.ALANADI = T.ALANADI"
        " LEFT JOIN %3 D ON D.TIP = A.TIP AND D.ALANADI = A.ALANADI"
        " WHERE T.TABLOADI = %4 AND T.TIP = %5 AND T.AKTIF = 'E' ORDER BY T.GOSTERSIRASI, A.ALANADI, D.GOSTERSIRASI",
        CheckedName(tables.FieldTableName), CheckedName(tables.FieldDefTableName),
        CheckedName(tables.FieldDefValTableName), WithSuffix(tables.TableName, tables), tables.FieldDefModuleType));
    const auto text = [&](const char* column) { return rows.FieldByName(column).AsString().trimmed(); };
    // Each pass handles one field. The inner loop moves the cursor past its rows, so there is no
    // Next here.
    while (!rows.Eof()) {
        // The name and all that describes the field are copied now, because text() reads whatever
        // row the cursor has reached.
        const QString name = text("ALANADI");
        TKulAlanNesne field = FieldOfRow(rows);
        field.AlanAdi = WithSuffix(name, tables);
        const bool dynamic = text("ONDEGERDINAMIK") == "E";
        // The try is inside the loop, so Next still runs after an error and the reading cannot
        // stick at one row.
        for (; !rows.Eof() && text("ALANADI") == name; rows.Next())
            try {
                if (dynamic && text("DEGERSIRASI") == "0")  // that row names the source
                    field.AlanItemList = DynamicChoices(rows);
                else if (!dynamic && text("DEGERSIRASI") != "0" && !text("DEGER").isEmpty())
                    field.AlanItemList += text("DEGER");
            } catch (const std::runtime_error& error) {
                Errors += Msg(22, 1799, "The choices of a field could not be read") + '\n' + field.Baslik
                    + " - Sorgu Hata : " + error.what();
            }
        // Whoever reads a check box takes entries 0 and 1 without asking, so two must exist. No
        // choices give E and H, a single choice X gives X and H.
        if (field.EkranKontrolTipi == CustCtrlChBox && field.AlanItemList.size() < 2)
            field.AlanItemList = {field.AlanItemList.value(0, "E"), "H"};
        if (columns.FindField(field.AlanAdi))
            Fields.push_back(std::move(field));
        else
            Errors += Msg(25011, "The field %1 is not shown").arg(field.Baslik, field.AlanAdi, tables.TableName);
    }
}

// Expects the column name with its suffix. The pointer leads into Fields and is good only until
// that vector changes.
const TKulAlanNesne* TKulAlanListe::GetKulAlanByName(const QString& name) const
{
    const auto found = std::ranges::find(Fields, name.toUpper(), &TKulAlanNesne::AlanAdi);
    return found == Fields.end() ? nullptr : &*found;
}

// Fields without a control are passed over, so nothing is found before a panel has set KulAlanObj.
const TKulAlanNesne* TKulAlanListe::FindKulAlanByCtrlName(const QString& name) const
{
    for (const TKulAlanNesne& field : Fields)
        if (field.KulAlanObj && field.KulAlanObj->Name().compare(name, Qt::CaseInsensitive) == 0)
            return &field;
    return nullptr;
}

const TKulAlanNesne* TKulAlanListe::ControlEkFieldsBeforeInsert(TDataSet& row) const
{
    for (const TKulAlanNesne& field : Fields)
        if (field.Zorunlu && field.IsEmpty(row.FieldByName(field.AlanAdi).AsString()))
            return &field;
    return nullptr;
}

// A required field that has no item is treated like one with an empty text.
const TKulAlanNesne* TKulAlanListe::ControlEkFieldsBeforeInsert(const TUretCustCtrlItemArray& items) const
{
    for (const TKulAlanNesne& field : Fields) {
        const auto item = std::ranges::find(items, field.AlanAdi, &TUretCustCtrlItem::DbFieldName);
        if (field.Zorunlu && field.IsEmpty(item == items.end() ? QString() : item->CtrlValue))
            return &field;
    }
    return nullptr;
}

QString TKulAlanListe::JsonData() const
{
    QJsonArray controls;
    for (const TKulAlanNesne& field : Fields) {
        // A check list is described as a text whatever its own type, because an import gives its
        // choices by name with commas between them.
        const TOwnFieldType& type =
            OwnFieldTypes[field.EkranKontrolTipi == CustCtrlChListBox ? CustFldKarDiz : field.AlanTipi];
        controls += QJsonObject{{"Title", field.Baslik},
            {"RefControlName", field.KulAlanObj ? field.KulAlanObj->Name() : QString()}, {"TypeKind", type.jsonKind},
            {"TypeName", type.jsonName}, {"RefControlValue", type.stored == ftString ? QJsonValue("") : QJsonValue(0)},
            {"Optional", !field.Zorunlu}, {"IncludedField", true}, {"Visible", true}};
    }
    return QString::fromUtf8(QJsonDocument(QJsonObject{{"Controls", controls}}).toJson(QJsonDocument::Compact));
}

// Stops at the first refusal. An element whose control name belongs to no field is still checked
// by the type it states.
QString TKulAlanListe::DataImportValidation(const QJsonObject& row) const
{
    for (const QJsonValue& each : row["Controls"].toArray()) {
        const QJsonObject element = each.toObject();
        // An element that does not say whether it is included counts as included.
        if (!element["IncludedField"].toBool(true))
            continue;
        if (const QString why = ImportRefusal(element, FindKulAlanByCtrlName(element["RefControlName"].toString()));
            !why.isEmpty())
            return why;
    }
    return {};
}

QString NormalizeCustCtrlValue(const QString& value, TFieldType type)
{
    if (type == ftFloat)
        return FormatAmount(ParseAmount(value), {.thousands = false});
    if (type != ftDateTime)
        return value;
    // An unreadable date and a zero date end the same way, as an empty text.
    const QDateTime date = ParseDate(value).value_or(QDateTime());
    return IsZeroDate(date) ? QString() : DateText(date);
}

// The type of the column decides, not that of the item. A date that cannot be read is handed on as
// a null QDateTime.
void SetFieldFromText(TField& field, const QString& text)
{
    if (IsDateFieldType(field.DataType()))
        field.Set(ParseDate(text).value_or(QDateTime()));
    else if (IsNumericFieldType(field.DataType()))
        field.Set(TextToFloat(text));
    else
        field.Set(text);
}

void SaveCustCtrlItems(
    const QString& table, const QString& keyField, const QVariant& key, const TUretCustCtrlItemArray& items)
{
    TXQuery row;
    row.SetLogIfEnabled(true);
    row.TableName = CheckedName(table).text;
    row.MasterFields.SetText(keyField);
    // A key that is not a QString is written as a whole number.
    const SqlPiece value{key.typeId() == QMetaType::QString ? SqlValue(key.toString()) : SqlValue(key.toLongLong())};
    if (row.RecSQL(Sql("SELECT * FROM %1 WHERE %2 = %3", CheckedName(table), CheckedName(keyField), value)))
        row.Edit();
    else
        row.Insert();
    for (const TUretCustCtrlItem& item : items)
        if (const QString text = NormalizeCustCtrlValue(item.CtrlValue, item.FieldType);
            !item.CtrlValue.isEmpty() && !text.isEmpty())
            SetFieldFromText(row.FieldByName(item.DbFieldName), text);
    // Set after the items, so that none of them can change the key, and needed by a row that has
    // just been inserted.
    row.FieldByName(keyField).Set(key);
    row.Post();
}
