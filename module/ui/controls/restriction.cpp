/*
 * Keeps a restriction as rows of connector, bracket or field, operator and values, and writes it
 * as SQL, as readable text and as XML that can be loaded again. Activate must come first: it sorts
 * the fields and starts with one empty row. Rows and order refer to fields by index, so the field
 * list may not change without rebuilding both. SQLTxt goes row by row through Condition, which
 * turns typed values into literals of the field's type, and raises a warning for what is
 * unfinished; UserSQLTxt shows the same rows without complaint.
 */
#include "module/ui/controls/restriction.h"
#include "module/core/format/dates.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/sql/dialect.h"
#include "module/core/sql/literals.h"
#include "platform/base/errors.h"
#include "platform/base/turkish.h"
#include "platform/system/error_log.h"
#include <QRegularExpression>
#include <QXmlStreamReader>

// Indexed by the op of a row, a number that the stored XML holds too, so entries may not change
// places. A message of 0 stands for no words.
static constexpr struct {
    const char* sql;
    int message;
} Operators[] = {{" = ", 2396}, {" < ", 2397}, {" <= ", 2398}, {" > ", 2399}, {" >= ", 2400}, {" like ", 2401},
    {" between ", 2402}, {" in ", 2403}, {" <> ", 2404}, {"", 0}, {" is null", 2624}, {" is not null", 3723}};

static QString Word(int message) { return ' ' + GetModuleMessageText(-message) + ' '; }

// --- fields

void TKisit::Activate(std::vector<TKisitField> newFields, const QString& newPrefix)
{
    fields = std::move(newFields);
    // Sorting comes before order is filled, because order holds indexes into the sorted list.
    // Fields with equal captions keep the sequence they were given in.
    std::stable_sort(
        fields.begin(), fields.end(), [](auto& a, auto& b) { return SortKey(a.Shown()) < SortKey(b.Shown()); });
    prefix = newPrefix.trimmed();
    rows.assign(1, {});
    order.clear();
    for (int i = 0; i < int(fields.size()); i++)
        order.push_back({i});
    activated = true;
}

void TKisit::Activate(
    TDataSet& set, const QStringList& descriptions, const QString& newPrefix, const QString& morePrefix, TDataSet* more)
{
    std::vector<TKisitField> list;
    for (int i = 0; i < set.FieldCount(); i++) {
        const TField& field = set.Fields(i);
        // Descriptions count only when there is one for each field. "NAME=Some text" gives "Some
        // text"; a text without "=" is taken whole.
        const QString text = descriptions.size() == set.FieldCount() ? descriptions[i] : QString();
        list.push_back({field.FieldName(), text.contains('=') ? text.section('=', 1) : text, field.DataType()});
    }
    for (int row = 0; more && !morePrefix.isEmpty() && row < more->RowCount(); row++)
        list.push_back({more->RowText(row, 1), {}, more->Fields(0).DataType(), morePrefix});
    Activate(std::move(list), newPrefix);
}

void TKisit::DeActivate() { *this = {}; }

int TKisit::FieldAt(const QString& text) const
{
    // Names are tried over the whole list before descriptions, so a caption cannot hide another
    // field's name. Empty text finds nothing; otherwise it would meet fields without a
    // description.
    for (auto part : {&TKisitField::name, &TKisitField::description})
        for (size_t i = 0; i < fields.size(); i++)
            if (!text.isEmpty() && (fields[i].*part).compare(text, Qt::CaseInsensitive) == 0)
                return int(i);
    return -1;
}

// --- which cells count

bool TKisit::IsFree(int row) const
{
    const int field = rows[size_t(row)].field;
    if (field < 0 || !FixFldList.contains(fields[size_t(field)].name, Qt::CaseInsensitive))
        return true;
    // A field in FixFldList is bound to its first row; when the same field stands in a row above,
    // this one is free.
    return std::any_of(rows.begin(), rows.begin() + row, [&](const TKisitRow& above) { return above.field == field; });
}

static bool Says(const TKisitRow& row) { return row.field >= 0 || row.text == "(" || row.text == ")"; }

bool TKisit::TakesPart(int index, TColumn column) const
{
    const TKisitRow& row = rows[size_t(index)];
    switch (column) {
    case kcConnector: {
        // No connector stands first, before a closing or behind an opening bracket.
        if (!index || row.text == ")" || rows[size_t(index - 1)].text == "(" || (!IsFree(index) && !Uses(index)))
            return false;
        // Rows above that are unused or say nothing leave nothing to connect to.
        for (int above = 0; above < index; above++)
            if (Uses(above) && Says(rows[size_t(above)]))
                return true;
        return false;
    }
    case kcNegation: return row.text == "(";
    case kcField: return true;
    case kcOperator: return row.field >= 0;
    case kcValue1: return row.op >= 0 && row.op != otNull && row.op != otNotNull;
    case kcValue2: return row.op == otBetween;
    }
    return false;
}

void TKisit::Normalise()
{
    for (int i = 0; i < int(rows.size()); i++) {
        int& connector = rows[size_t(i)].connector;
        // Clears a connector where none belongs and puts 1, which is "and", where one is missing;
        // 2 is "or" and stays.
        connector = !TakesPart(i, kcConnector) ? 0 : connector ? connector : 1;
    }
}

// --- texts

QString TKisit::OperatorText(int op)
{
    return op < 0 || !Operators[op].message ? QString() : GetModuleMessageText(-Operators[op].message);
}

[[noreturn]] static void Misfit(const TKisitField& field, const QString& value)
{
    RaiseWarning(GetModuleMessageText(-9109).replace("%1", field.Shown()).replace("%2", value));
}

static QString DayLiteral(const QDateTime& day)  // in the form that no language setting turns around
{
    switch (SessionDatabase()) {
    // Two quotes in a Qt format give one, so 5 February 2026 becomes '20260205' with its quotes.
    case dtMsSQL: return day.toString("''yyyyMMdd''");
    case dtOracle: return "DATE " + SQLDateLiteral(day);
    default: return SQLDateLiteral(day);
    }
}

// A typed value as a literal of its field's type. Whatever was typed, it stays one value.
static QString Literal(const TKisitField& field, const QString& value)
{
    if (value.contains(QChar(0)))
        Misfit(field, value);
    if (!IsNumericFieldType(field.type))
        return QuotedSQLStr(value);
    const bool fractions = field.type == ftFloat || field.type == ftFMTBcd;
    static const QRegularExpression whole("^\\s*[+-]?\\d+\\s*$");
    if (value.trimmed().isEmpty() || (fractions ? !IsFloatText(value) : !whole.match(value).hasMatch()))
        Misfit(field, value);
    // A typed fraction goes through TextToFloat and is rewritten for SQL, while a whole number
    // stays as digits and loses nothing to floating point.
    return fractions ? FloatToSQLStr(TextToFloat(value)) : value.trimmed();
}

// "1,2.5" and "'A','B'"; the quotes may be left out, a decimal point is a point since commas divide.
static QStringList ListItems(const TKisitField& field, const QString& text)
{
    // \G holds the match to the current place, so no character between items is skipped. In quotes
    // '' is one quote: 'It''s' gives It's.
    static const QRegularExpression item("\\G\\s*(?:'((?:[^']|'')*+)'\\s*|([^,']*+))(?:,|\\z)"),
        number("^[+-]?\\d+(\\.\\d+)?$");
    QStringList items;
    for (qsizetype at = 0; at <= text.size();) {
        const auto match = item.match(text, at);
        const QString value = match.hasCaptured(1) ? match.captured(1).replace("''", "'") : match.captured(2).trimmed();
        if (!match.hasMatch() || (value.isEmpty() && !match.hasCaptured(1))
            || (IsNumericFieldType(field.type) && !number.match(value).hasMatch()))
            Misfit(field, text);
        items += value;
        // Past the last item at goes beyond the size and ends the loop. After a trailing comma, as
        // in "1,", it stays at 2, and the empty item found there is refused.
        at = match.capturedEnd() + (match.capturedEnd() == text.size() && !text.endsWith(','));
    }
    return items;
}

// A day is meant whole: columns may hold the time, too.
static QString DateCondition(
    const TKisitField& field, const QString& name, int op, const QString& value1, const QString& value2)
{
    // later counts days on. A day ends where the next begins, so <= 5 February becomes < 6
    // February, and 14:30 on the 5th still counts.
    const auto day = [&](const QString& value, int later) {
        const auto date = ParseDate(value);
        if (!date)
            Misfit(field, value);
        return DayLiteral(date->addDays(later));
    };
    switch (op) {
    case otLess: return name + " < " + day(value1, 0);
    case otLessEqual: return name + " < " + day(value1, 1);
    case otGreater: return name + " >= " + day(value1, 1);
    case otGreaterEqual: return name + " >= " + day(value1, 0);
    case otNotEquals: return '(' + name + " < " + day(value1, 0) + " or " + name + " >= " + day(value1, 1) + ')';
    case otBetween: return '(' + name + " >= " + day(value1, 0) + " and " + name + " < " + day(value2, 1) + ')';
    case otIn: {
        QStringList days;
        // Each listed day becomes a range of its own, as an "in" over bare days would miss rows
        // with a time.
        for (const QString& item : ListItems(field, value1))
            days += DateCondition(field, name, otEquals, item, {});
        return '(' + days.join(" or ") + ')';
    }
    default: return '(' + name + " >= " + day(value1, 0) + " and " + name + " < " + day(value1, 1) + ')';
    }
}

// field operator value
static QString Condition(const TKisitField& field, const QString& name, const TKisitRow& row)
{
    const bool number = IsNumericFieldType(field.type), equal = row.op == otEquals || row.op == otNotEquals;
    if (row.op == otNull || row.op == otNotNull)
        return name + Operators[row.op].sql;
    if (equal && row.value1.trimmed().isEmpty() && !number)  // the tables hold no empty texts and dates
        return name + (row.op == otEquals ? " is null" : " is not null");
    if (IsDateFieldType(field.type))
        return DateCondition(field, name, row.op, row.value1, row.value2);
    if (row.op == otIn) {
        QStringList items = ListItems(field, row.value1);
        // ListItems has checked the numbers already. Literal would read a decimal point by the
        // rules for typed numbers, where it may divide thousands.
        for (QString& item : items)
            item = number ? item : Literal(field, item);
        return name + " in (" + items.join(',') + ')';
    }
    if (row.op == otBetween)
        return name + " between " + Literal(field, row.value1) + " and " + Literal(field, row.value2);
    if (row.op == otLike && number)  // it has no parts
        return name + " = " + Literal(field, row.value1);
    // A text with a zero character falls through to Literal, which refuses it.
    if (row.op == otLike && !row.value1.contains(QChar(0)))
        return SQLLike(name, row.value1);
    return name + Operators[row.op].sql + Literal(field, row.value1);
}

QString TKisit::Name(int index) const
{
    const TKisitField& field = fields[size_t(index)];
    const QString& before = field.prefix.isEmpty() ? prefix : field.prefix;
    return before.isEmpty() ? field.name : before + '.' + field.name;
}

QString TKisit::SQLTxt() const
{
    QString text;
    int open = 0;
    bool follows = false, choice = false;  // something stands before at this level; an "or" outside brackets
    for (int i = 0; i < int(rows.size()); i++) {
        const TKisitRow& row = rows[size_t(i)];
        if (!Uses(i) || !Says(row) || row.op == otNone)
            continue;
        if (row.text == ")") {
            // Raises for a bracket with nothing in it and for one that was not opened.
            if (!follows || --open < 0)
                RaiseWarning(GetModuleMessageText(-9320));
            text += ')';
            continue;
        }
        if (follows) {
            // An "or" at the outer level needs brackets around the whole: "A or B" gets them, "(A
            // or B) and C" does not.
            choice |= row.connector == 2 && !open;
            text += row.connector == 2 ? " or " : " and ";
        }
        follows = row.text != "(";
        if (!follows) {
            text += row.negated ? " not (" : "(";
            open++;
            continue;
        }
        const TKisitField& field = fields[size_t(row.field)];
        if (row.op < 0)  // left out it would widen what the user means to narrow
            RaiseWarning(GetModuleMessageText(-9321).replace("%1", field.Shown()));
        text += Condition(field, Name(row.field), row);
    }
    // Brackets left open would reach into the conditions of the caller.
    if (open || (!follows && !text.isEmpty()))
        RaiseWarning(GetModuleMessageText(-9320));
    return choice ? '(' + text + ')' : text;  // callers put their own conditions in front of it with "and"
}

// In words, at any moment: what is not complete yet is shown as it is.
QString TKisit::UserSQLTxt() const
{
    QString text;
    for (int i = 0; i < int(rows.size()); i++) {
        const TKisitRow& row = rows[size_t(i)];
        if (!Uses(i) || !Says(row))
            continue;
        // The connector is tested again, as a stored one may no longer belong here once rows above
        // have changed.
        if (row.connector && TakesPart(i, kcConnector))
            text += Word(row.connector == 1 ? 1216 : 1217);
        if (row.negated && TakesPart(i, kcNegation))
            text += Word(1912);
        text += row.field < 0 ? row.text : fields[size_t(row.field)].Shown();
        if (row.op < 0 || row.field < 0)
            continue;
        if (Operators[row.op].message)
            text += Word(Operators[row.op].message);
        // For reading alone: a list keeps the quotes that were typed, a number has none.
        const bool quoted = !IsNumericFieldType(fields[size_t(row.field)].type) && row.op != otIn;
        const auto shown = [&](const QString& value) { return quoted ? '\'' + value + '\'' : value; };
        if (TakesPart(i, kcValue1))
            text += row.op == otIn ? '(' + row.value1 + ')' : shown(row.value1);
        if (TakesPart(i, kcValue2))
            text += Word(1216) + shown(row.value2);
    }
    return text;
}

QString TKisit::Order(bool readable) const
{
    QStringList items;
    // The place in order is the rank of sorting; rows not used are passed over.
    for (const TSiralamaRow& row : order)
        if (row.used) {
            const QString name = readable ? fields[size_t(row.field)].Shown()
                : prefix.isEmpty()        ? fields[size_t(row.field)].name
                                          : prefix + '.' + fields[size_t(row.field)].name;
            items += name
                + (!row.descending ? QString()
                        : readable ? " (" + GetModuleMessageText(-1242) + ')'
                                   : " DESC");
        }
    return items.join(" , ");
}

QString TKisit::OrderTxt() const { return Order(false); }
QString TKisit::UserOrderTxt() const { return Order(true); }

QString TKisit::UsedFldNames() const
{
    QStringList names;
    for (const TKisitRow& row : rows)
        if (row.field >= 0)
            names += Name(row.field);
    return names.join("\r\n");
}

QString TKisit::UsedOrderNames() const
{
    QStringList names;
    for (const TSiralamaRow& row : order)
        if (row.used)
            names += fields[size_t(row.field)].name;
    return names.join("\r\n");
}

// --- the stored form; documents of earlier versions must stay readable

QString TKisit::XMLData() const
{
    QString text;
    QXmlStreamWriter xml(&text);
    xml.writeStartElement("METADATA");
    xml.writeStartElement("WHERE");
    for (const TKisitRow& row : rows) {
        // The empty row at the end is left out, but a single one is written.
        if (&row == &rows.back() && rows.size() > 1 && row.field < 0 && row.text.isEmpty())
            break;  // room for the next one
        xml.writeStartElement("ROW");
        if (row.connector)
            xml.writeAttribute("AO", QString::number(row.connector));
        if (row.negated)
            xml.writeAttribute("INV", "2");
        // Both texts are stored: loading looks for the field by SLFD first and then by FLD, so a
        // changed caption does not lose the row.
        xml.writeAttribute("FLD", row.field < 0 ? row.text : fields[size_t(row.field)].Shown());
        xml.writeAttribute("SLFD", row.field < 0 ? row.text : fields[size_t(row.field)].name);
        if (row.op >= 0)
            xml.writeAttribute("OP", QString::number(row.op));
        xml.writeAttribute("VAL1", row.value1);
        xml.writeAttribute("VAL2", row.value2);
        xml.writeEndElement();
    }
    xml.writeEndElement();
    // Must stay second, as loading tells the sections apart by their place.
    xml.writeStartElement("ORDER");
    for (size_t i = 0; i < order.size(); i++)
        if (order[i].used) {
            xml.writeStartElement("ROW");
            xml.writeAttribute("ALLOW", "1");
            xml.writeAttribute("FLD", fields[size_t(order[i].field)].Shown());
            xml.writeAttribute("ORD", order[i].descending ? "2" : "1");
            // Must stay the last attribute, since loading reads the place from the last one and
            // not by name. It counts unused rows, too.
            xml.writeAttribute("RID", QString::number(i + 1));
            xml.writeEndElement();
        }
    xml.writeEndElement();
    xml.writeEndElement();
    // Line breaks go, so that the XML stays one line behind the "--" of FullData.
    return "<?xml version=\"1.0\"?>" + text.remove("\r\n");
}

bool TKisit::SetXMLData(const QString& text)
{
    // Done before anything can fail, so after false there is one empty row, while order keeps its
    // old state.
    rows.assign(1, {});
    if (!activated)
        return false;
    std::vector<TKisitRow> read;
    std::vector<TSiralamaRow> sorted = order;
    QXmlStreamReader xml(text);
    int section = -1;  // by place: 0 the restriction, 1 the order
    for (int depth = 0; !xml.atEnd();) {
        xml.readNext();
        if (xml.isEndElement())
            depth--;
        if (!xml.isStartElement())
            continue;
        depth++;
        // The root is depth 1, its children are the sections and theirs the rows: WHERE raises
        // section from -1 to 0, ORDER to 1.
        section += depth == 2;
        if (depth != 3)
            continue;
        const QXmlStreamAttributes all = xml.attributes();
        const auto value = [&](const char* name) { return all.value(QLatin1StringView(name)).toString(); };
        if (section == 0) {
            TKisitRow row;
            row.connector = std::clamp(value("AO").toInt(), 0, 2);
            row.negated = value("INV") == "2";
            const QString name = value("SLFD"), shown = value("FLD");
            row.field = FieldAt(name) >= 0 ? FieldAt(name) : FieldAt(shown);
            if (row.field < 0)
                row.text = shown == "(" || shown == ")" ? shown : QString();
            // A row that names an unknown field is logged and left out; a row without names is
            // kept as an empty one.
            if (row.field < 0 && row.text.isEmpty() && !(name + shown).trimmed().isEmpty()) {
                LogError("restriction", "no such field: " + name);
                continue;
            }
            const int op = value("OP").isEmpty() ? -1 : value("OP").toInt();
            // An operator outside the range becomes -1, because op indexes Operators.
            row.op = row.field >= 0 && op >= otEquals && op <= otNotNull ? op : -1;
            row.value1 = value("VAL1");
            row.value2 = value("VAL2");
            read.push_back(std::move(row));
        } else if (section == 1 && !all.isEmpty()) {
            const int field = FieldAt(value("FLD"));
            const auto found = std::find_if(
                sorted.begin(), sorted.end(), [&](const TSiralamaRow& row) { return row.field == field; });
            if (found == sorted.end())
                continue;
            // Copied before erase, which ends the life of what found points to.
            TSiralamaRow row = *found;
            row.used = value("ALLOW") == "1";
            row.descending = value("ORD") == "2";
            sorted.erase(found);
            // The place counts from 1 and is held within the list: in A, B, C a C with place 1
            // gives C, A, B.
            sorted.insert(sorted.begin() + std::clamp(all.last().value().toInt() - 1, 0, int(sorted.size())), row);
        }
    }
    if (xml.hasError()) {
        LogError("restriction", xml.errorString());
        return false;
    }
    if (!read.empty())
        rows = std::move(read);
    order = std::move(sorted);
    return true;
}

// Raises where SQLTxt does. To SQL the XML is a comment.
QString TKisit::FullData() const { return SQLTxt() + "--" + XMLData() + "\r\n"; }

void TKisit::SetFullData(const QString& text)
{
    if (!activated)
        return;
    // The XML names the used rows alone, so the others must be cleared first.
    for (TSiralamaRow& row : order)
        row.used = false;
    const qsizetype at = text.lastIndexOf("<?xml");  // a value in the SQL may hold one, too
    if (at >= 0)
        SetXMLData(text.mid(at).trimmed());
    else
        rows.assign(1, {});
    // Stored rows may lack a connector or, after a row was left out, have one too many.
    Normalise();
}
