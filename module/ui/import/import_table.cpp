/*
 * Turns the cells of a workbook, typed texts and pasted texts into judged row objects. Whatever
 * the source, a cell goes through Put, which reads it by the kind of its column and notes the
 * column if that fails; Judge then derives the state of the whole row from those notes and from
 * the caller's validation. Begin has to come before any row is added, as it sets the columns that
 * each new row is built on.
 */
#include "module/ui/import/import_table.h"
#include "module/core/format/dates.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include <QJsonArray>
#include <QJsonDocument>
#include <QRegularExpression>

// --- columns

static TImportKind KindOfExtra(const QJsonObject& element)
{
    constexpr int integer = 1, floating = 4, longInteger = 16;
    const int kind = element["TypeKind"].toInt() & 0x7F;
    const QString type = element["TypeName"].toString().toUpper();
    if (kind == floating)
        return type == "TDATETIME" ? ikDate : type == "TTIME" ? ikTime : ikFloat;
    return kind == integer || kind == longInteger ? ikInteger : ikText;
}

TImportColumns OfferedColumns(const TImportRowClass& rowClass, const TImportEvents& events, const QString& extraColumns)
{
    TImportColumns offered;
    // A copy, so that titles and changes by the event don't reach the row class. The event runs
    // after the title is set and before Hidden is tested, so it can overrule both.
    for (TImportField field : rowClass.Fields) {
        TKorFieldProperties& column = field.Properties;
        if (column.TitleDilKodu)
            column.Title = GetModuleMessageText(column.TitleDilKodu, column.TitleDilModul).remove('&');
        if (events.OnFieldChangeAttribute)
            events.OnFieldChangeAttribute(field.Name, column);
        if (!column.Hidden)
            offered.push_back(std::move(field));
    }
    // A text that is empty or no JSON gives an empty array here, thus no extra columns.
    for (const QJsonValue& element : QJsonDocument::fromJson(extraColumns.toUtf8())["Controls"].toArray()) {
        const QString control = element["RefControlName"].toString();
        offered.push_back({.Name = control,
            .Kind = KindOfExtra(element.toObject()),
            .Properties = {.Title = element["Title"].toString(),
                .Optional = element["Optional"].toBool(),
                .RefControlName = control},
            .Extra = element.toObject()});
    }
    return offered;
}

// --- cells

// Amounts are copied with the sign of the lira, on either side. Another currency is no number of liras.
static QString WithoutLira(const QString& text)
{
    static const QRegularExpression sign(
        "\\A\\s*(TL|TRY|₺)|(TL|TRY|₺)\\s*\\z", QRegularExpression::CaseInsensitiveOption);
    return QString(text).remove(sign);
}

static std::optional<double> NumberIn(const QVariant& cell, TNDSType kind)
{
    if (cell.typeId() == QMetaType::Double)
        return std::isfinite(cell.toDouble()) ? std::optional(cell.toDouble()) : std::nullopt;
    if (cell.typeId() != QMetaType::QString)
        return {};
    const bool liras = kind == ndstFiyat || kind == ndstTutar;
    // "12,50 ₺" becomes "12,50" in a price or amount column; in other columns the sign stays and
    // the text is refused.
    QString text = (liras ? WithoutLira(cell.toString()) : cell.toString()).trimmed();
    // Only the sign goes, the number is not divided: "%18" and "18%" both give 18.
    if (text.startsWith('%') || text.endsWith('%'))  // a percentage that was copied from a spreadsheet
        text.remove(text.startsWith('%') ? 0 : text.size() - 1, 1);
    return IsFloatText(text) ? std::optional(TextToFloat(text)) : std::nullopt;
}

static std::optional<QVariant> IntegerIn(const QVariant& cell)
{
    const std::optional<double> number = NumberIn(cell, ndstNone);
    // 12.0 passes and 12.5 does not. The range is tested before the conversion, which would be
    // undefined for a number that int can't hold.
    if (!number || *number != std::trunc(*number) || std::abs(*number) > std::numeric_limits<int>::max())
        return {};
    return int(*number);
}

static QTime ClockIn(const QString& text) { return QTime::fromString(text, text.count(':') > 1 ? "H:mm:ss" : "H:mm"); }

static std::optional<QVariant> DateInCell(const QVariant& cell, bool withTime)
{
    QDateTime date;
    if (cell.typeId() == QMetaType::QDateTime)
        date = cell.toDateTime();
    else if (cell.typeId() == QMetaType::Double) {  // a date whose cell lost its format: days since 1899
        constexpr double year1950 = 18'264, year2200 = 109'575;
        // 46086 gives 5 March 2026. The limits keep out plain numbers, such as 5 or 20260305, that
        // would otherwise turn into dates.
        if (const double days = cell.toDouble(); days >= year1950 && days < year2200)
            date = DateOf(1899, 12, 30).addDays(qint64(days));
    } else {
        // Simplified leaves single spaces, so the first one parts the date from the clock.
        // Something after it that is no clock refuses the whole cell, even in a column without
        // time.
        const QString text = cell.toString().simplified();
        date = ParseDate(text.section(' ', 0, 0)).value_or(QDateTime());
        if (const QTime time = ClockIn(text.section(' ', 1)); time.isValid())
            date.setTime(time);
        else if (text.contains(' '))
            return {};
    }
    if (IsZeroDate(date))
        return {};
    return withTime ? date : date.date().startOfDay();
}

// A time of day is kept as a fraction of the day, as spreadsheets do: "18:00" is 64,800,000 of
// 86,400,000 milliseconds, 0.75.
static std::optional<QVariant> TimeIn(const QVariant& cell)
{
    if (cell.typeId() == QMetaType::Double && cell.toDouble() >= 0 && cell.toDouble() < 1)
        return cell;
    const QTime time =
        cell.typeId() == QMetaType::QDateTime ? cell.toDateTime().time() : ClockIn(cell.toString().trimmed());
    return time.isValid() ? std::optional<QVariant>(time.msecsSinceStartOfDay() / 86'400'000.0) : std::nullopt;
}

static QString CellAsText(const QVariant& cell)
{
    switch (cell.typeId()) {
    // Without thousands separators, a code that the sheet holds as a number keeps its plain
    // digits.
    case QMetaType::Double: return FormatAmount(cell.toDouble(), {.thousands = false});
    case QMetaType::Bool: return cell.toBool() ? "E" : "H";
    case QMetaType::QDateTime: return DateText(cell.toDateTime());
    default: return cell.toString().trimmed();
    }
}

// A barcode of which a spreadsheet has kept no more than "8,69E+12" in a text file: many codes would become one.
static bool IsShortened(const QString& text)
{
    static const QRegularExpression power("\\A\\d([.,]\\d+)?E\\+\\d+\\z");
    return text.contains(power);
}

// There are three outcomes: a value, an invalid QVariant for an empty cell, and nothing for a cell
// that can't be read. Put relies on the difference between the last two.
std::optional<QVariant> ReadImportCell(const QVariant& cell, const TImportField& field)
{
    if (!cell.isValid() || (cell.typeId() == QMetaType::QString && cell.toString().trimmed().isEmpty()))
        return QVariant();
    switch (field.Kind) {
    case ikInteger: return IntegerIn(cell);
    case ikFloat: return NumberIn(cell, field.Properties.NDSType);
    case ikDate: return DateInCell(cell, field.Properties.CalendarType == kfcdDateTime);
    case ikTime: return TimeIn(cell);
    case ikText: break;
    }
    const QString text = CellAsText(cell);
    const int most = field.Properties.MaxLength;
    // The length is taken after trimming; a MaxLength of 0 sets no limit.
    return IsShortened(text) || (most && text.size() > most) ? std::nullopt : std::optional<QVariant>(text);
}

static QString WhatBelongsInto(const TImportField& field, const QVariant& given)
{
    // Put leaves an invalid value only for an empty cell, and a column without a source was never
    // filled, so both are reported as missing.
    if (!given.isValid())
        return Msg(22, 167, "Must not be empty");
    switch (field.Kind) {
    case ikText:
        return IsShortened(given.toString())
            ? Msg(30024, "The spreadsheet has shortened this number")
            : Msg(30000, "Longer than %1 characters").arg(field.Properties.MaxLength);
    case ikInteger: return Msg(30001, "No whole number");
    case ikFloat: return Msg(30002, "No number");
    case ikDate: return Msg(30003, "No date");
    case ikTime: break;
    }
    return Msg(30004, "No time of day");
}

// --- rows

void TImportTable::Begin(TImportColumns included)
{
    rows.clear();
    // Rows share this list, so rows that were handed out keep their columns when the next Begin
    // replaces it.
    columns = std::make_shared<const TImportColumns>(std::move(included));
    ready = GetModuleMessageText(TBaseExcel::GetDurumMessage(dsInitial));
}

TImportTable::TRow& TImportTable::Append()
{
    TRow& row = rows.emplace_back(rowClass.Create());
    // Begin does not reset the counter, so a number is not used twice in the life of the table.
    row.object->ListIndex = ++ID_Gen;
    row.object->Columns = columns;
    row.object->Cells.resize(qsizetype(columns->size()));
    return row;
}

// An empty number is 0; an empty text or date of a required column is missing.
void TImportTable::Put(TRow& row, int column, const QVariant& cell)
{
    const TImportField& field = (*columns)[size_t(column)];
    const std::optional<QVariant> value = ReadImportCell(cell, field);
    const bool number = field.Kind == ikInteger || field.Kind == ikFloat;
    // Forgets an earlier failure first, so a corrected cell no longer counts against its row.
    row.failed.removeOne(column);
    if (!value || (!value->isValid() && !field.Properties.Optional && !number))
        row.failed += column;
    row.object->Cells[column] = value ? *value : CellAsText(cell);
    // A refused or empty cell sends an invalid value, so the setter runs then too and the object
    // does not silently keep the previous one.
    if (field.Set)
        field.Set(*row.object, value.value_or(QVariant()));
}

// The caller's validation sees only rows whose cells could all be read. The state is set to
// dsInitial before it, so an old refusal is gone unless it is given again.
void TImportTable::Judge(TRow& row)
{
    TBaseExcel& object = *row.object;
    if (row.failed.isEmpty()) {
        object.SetDurum(dsInitial, ready);
        if (events.OnExcelValidationRequired)
            events.OnExcelValidationRequired(object);
        return;
    }
    // Columns are noted in the order of editing, so the leftmost is looked up for the message.
    const int first = std::ranges::min(row.failed);
    const TImportField& field = (*columns)[size_t(first)];
    object.SetDurum(dsFail,
        Msg(-5288, "Wrong value") + " - " + field.DisplayTitle() + ':' + WhatBelongsInto(field, object.Cells[first]));
}

static bool IsBlankRow(const QVariantList& cells) { return std::ranges::none_of(cells, &QVariant::isValid); }

void TImportTable::Load(const TReadSheet& sheet, bool headingRow, const std::vector<int>& sources)
{
    rows.reserve(sheet.rows.size());
    // The flag serves as the first index: 1 skips the heading, 0 reads from the top.
    for (size_t place = headingRow; place < sheet.rows.size(); place++) {
        if (IsBlankRow(sheet.rows[place]))  // between groups, or cells that only have a format
            continue;
        TRow& row = Append();
        // The spreadsheet counts from 1: with two rows above the data, index 1 is row 4.
        row.place = sheet.above + int(place) + 1;
        for (int column = 0; const int source : sources) {
            // A row shorter than the others yields an invalid value here and is read as empty. A
            // required column without a source fails even if it is a number, unlike an empty cell.
            if (source >= 0)
                Put(row, column, sheet.rows[place].value(source));
            else if (!(*columns)[size_t(column)].Properties.Optional)
                row.failed += column;
            column++;
        }
        Judge(row);
    }
}

void TImportTable::AddDefaults(const QStringList& defaults)
{
    TRow& row = Append();
    for (int column = 0; column < defaults.size(); column++)
        if ((*columns)[size_t(column)].Properties.InculededField)
            Put(row, column, defaults[column]);
    Judge(row);
}

void TImportTable::Paste(const std::vector<QStringList>& pasted)
{
    // Rows that are still empty make room, but only if something was pasted.
    if (!pasted.empty())
        std::erase_if(rows, [](const TRow& row) { return IsBlankRow(row.object->Cells); });
    for (const QStringList& cells : pasted) {
        TRow& row = Append();
        qsizetype cell = 0;
        for (int column = 0; column < int(columns->size()); column++)
            if ((*columns)[size_t(column)].Properties.InculededField)
                Put(row, column, cells.value(cell++));
        Judge(row);
    }
}

void TImportTable::Edit(int place, int column, const QString& text)
{
    TRow& row = rows.at(size_t(place));
    Put(row, column, text);
    Judge(row);
}

void TImportTable::ResetImportStatus()
{
    // Imported rows keep their state, so they are not offered twice; a row that failed in the last
    // run is judged afresh.
    for (TRow& row : rows)
        if (row.object->Status() != dsImportSuccess)
            Judge(row);
}

int TImportTable::CountOf(TImportDataStatus status) const
{
    return int(std::ranges::count(rows, status, [](const TRow& row) { return row.object->Status(); }));
}

// The pointers stay the table's; they end with their rows, at Delete, Begin or TakeGoodRows.
TImportRows TImportTable::Objects() const
{
    TImportRows objects;
    objects.reserve(rows.size());
    for (const TRow& row : rows)
        objects.push_back(row.object.get());
    return objects;
}

TReturnList TImportTable::TakeGoodRows()
{
    TReturnList good;
    // Empties the table; the failed rows are destroyed with the temporary list after the loop.
    for (TRow& row : std::exchange(rows, {}))
        if (row.object->Status() != dsFail)
            good.push_back(std::move(row.object));
    return good;
}
