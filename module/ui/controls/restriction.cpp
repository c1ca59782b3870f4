#include "module/ui/controls/restriction.h"
#include "module/core/format/dates.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/sql/literals.h"
#include "platform/base/errors.h"
#include "platform/base/turkish.h"
#include <QRegularExpression>
#include <QXmlStreamReader>

static constexpr struct { const char* sql; int message; } Operators[] = {
    {" = ", 2396}, {" < ", 2397}, {" <= ", 2398}, {" > ", 2399}, {" >= ", 2400}, {" like ", 2401}, {" between ", 2402}, {" in ", 2403}, {" <> ", 2404},
    {"", 0}, {" is null", 2624}, {" is not null", 3723}};

static QString Word(int message) { return ' ' + GetModuleMessageText(-message) + ' '; }

// --- fields

void TKisit::Activate(std::vector<TKisitField> newFields, const QString& newPrefix)
{
    fields = std::move(newFields);
    std::stable_sort(fields.begin(), fields.end(), [](auto& a, auto& b) { return SortKey(a.Shown()) < SortKey(b.Shown()); });
    prefix = newPrefix.trimmed();
    rows.assign(1, {});
    order.clear();
    for (int i = 0; i < int(fields.size()); i++)
        order.push_back({i});
    activated = true;
}

void TKisit::Activate(TDataSet& set, const QStringList& descriptions, const QString& newPrefix)
{
    std::vector<TKisitField> list;
    for (int i = 0; i < set.FieldCount(); i++) {
        const TField& field = set.Fields(i);
        const QString text = descriptions.size() == set.FieldCount() ? descriptions[i] : QString();
        list.push_back({field.FieldName(), text.contains('=') ? text.section('=', 1) : text, field.DataType()});
    }
    Activate(std::move(list), newPrefix);
}

void TKisit::DeActivate() { *this = {}; }

int TKisit::FieldAt(const QString& text) const
{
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
    return std::any_of(rows.begin(), rows.begin() + row, [&](const TKisitRow& above) { return above.field == field; });
}

static bool Says(const TKisitRow& row) { return row.field >= 0 || row.text == "(" || row.text == ")"; }

bool TKisit::TakesPart(int index, TColumn column) const
{
    const TKisitRow& row = rows[size_t(index)];
    switch (column) {
    case kcConnector: {
        if (!index || row.text == ")" || rows[size_t(index - 1)].text == "(" || (!IsFree(index) && !Uses(index)))
            return false;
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
        connector = !TakesPart(i, kcConnector) ? 0 : connector ? connector : 1;
    }
}

// --- texts

[[noreturn]] static void Misfit(const TKisitField& field, const QString& value)
{
    RaiseWarning(GetModuleMessageText(-9109).replace("%1", field.Shown()).replace("%2", value));
}

QString TKisit::Literal(const TKisitField& field, const QString& value) const
{
    switch (field.type) {
    case ftString:
    case ftWideString:
    case ftMemo:
    case ftBlob: return QuotedSQLStr(value);
    case ftSmallint:
    case ftInteger:
    case ftWord:
    case ftAutoInc:
    case ftLargeint: {
        static const QRegularExpression whole("^\\s*[+-]?\\d+\\s*$");
        return whole.match(value).hasMatch() ? value.trimmed() : (Misfit(field, value), QString());
    }
    case ftFloat:
    case ftFMTBcd:
        return IsFloatText(value) ? FloatToSQLStr(TextToFloat(value)) : (Misfit(field, value), QString());
    case ftDate:
    case ftTime:
    case ftDateTime: {
        const auto date = ParseDate(value);
        return date ? SQLDateLiteral(*date) : (Misfit(field, value), QString());
    }
    default: return {};
    }
}

QString TKisit::Name(int index) const
{
    const TKisitField& field = fields[size_t(index)];
    const QString& before = field.prefix.isEmpty() ? prefix : field.prefix;
    return before.isEmpty() ? field.name : before + '.' + field.name;
}

QString TKisit::Where(bool readable) const
{
    static const QRegularExpression list("^\\s*([+-]?\\d+(\\.\\d+)?|'([^']|'')*')(\\s*,\\s*([+-]?\\d+(\\.\\d+)?|'([^']|'')*'))*\\s*$");
    QString text;
    for (int i = 0; i < int(rows.size()); i++) {
        const TKisitRow& row = rows[size_t(i)];
        if (!Uses(i) || !Says(row))
            continue;
        if (row.connector && TakesPart(i, kcConnector))
            text += readable ? Word(row.connector == 1 ? 1216 : 1217) : row.connector == 1 ? " and " : " or ";
        if (row.negated && TakesPart(i, kcNegation))
            text += readable ? Word(1912) : " not ";
        if (row.field < 0) {
            text += row.text;
            continue;
        }
        const TKisitField& field = fields[size_t(row.field)];
        text += readable ? field.Shown() : Name(row.field);
        if (row.op < 0)
            continue;
        const bool date = field.type == ftDate || field.type == ftDateTime;
        if (date && row.value1.trimmed().isEmpty() && (row.op == otEquals || row.op == otNotEquals)) {      // an empty date is no value
            text += readable ? Word(row.op == otEquals ? 2624 : 3723) : row.op == otEquals ? " is null" : " is not null";
            continue;
        }
        text += !readable ? QString::fromLatin1(Operators[row.op].sql) : Operators[row.op].message ? Word(Operators[row.op].message) : QString();
        if (!TakesPart(i, kcValue1))
            continue;
        if (row.op == otIn) {
            if (!list.match(row.value1).hasMatch())
                Misfit(field, row.value1);
            text += '(' + row.value1 + ')';
        } else
            text += Literal(field, row.value1);
        if (row.op == otBetween)
            text += (readable ? Word(1216) : " and ") + Literal(field, row.value2);
    }
    return text.remove("\r\n");
}

QString TKisit::Order(bool readable) const
{
    QStringList items;
    for (const TSiralamaRow& row : order)
        if (row.used) {
            const QString name = readable ? fields[size_t(row.field)].Shown() : prefix.isEmpty() ? fields[size_t(row.field)].name : prefix + '.' + fields[size_t(row.field)].name;
            items += name + (!row.descending ? QString() : readable ? " (" + GetModuleMessageText(-1242) + ')' : " DESC");
        }
    return items.join(" , ");
}

QString TKisit::SQLTxt() const { return Where(false); }
QString TKisit::UserSQLTxt() const { return Where(true); }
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
        xml.writeStartElement("ROW");
        if (row.connector)
            xml.writeAttribute("AO", QString::number(row.connector));
        if (row.negated)
            xml.writeAttribute("INV", "2");
        xml.writeAttribute("FLD", row.field < 0 ? row.text : fields[size_t(row.field)].Shown());
        xml.writeAttribute("SLFD", row.field < 0 ? row.text : fields[size_t(row.field)].name);
        if (row.op >= 0)
            xml.writeAttribute("OP", QString::number(row.op));
        xml.writeAttribute("VAL1", row.value1);
        xml.writeAttribute("VAL2", row.value2);
        xml.writeEndElement();
    }
    xml.writeEndElement();
    xml.writeStartElement("ORDER");
    for (size_t i = 0; i < order.size(); i++)
        if (order[i].used) {
            xml.writeStartElement("ROW");
            xml.writeAttribute("ALLOW", "1");
            xml.writeAttribute("FLD", fields[size_t(order[i].field)].Shown());
            xml.writeAttribute("ORD", order[i].descending ? "2" : "1");
            xml.writeAttribute("RID", QString::number(i + 1));
            xml.writeEndElement();
        }
    xml.writeEndElement();
    xml.writeEndElement();
    return "<?xml version=\"1.0\"?>" + text.remove("\r\n");
}

void TKisit::SetXMLData(const QString& text)
{
    rows.assign(1, {});
    if (!activated)
        return;
    std::vector<TKisitRow> read;
    QXmlStreamReader xml(text);
    int section = -1;                                   // by place: 0 the restriction, 1 the order
    for (int depth = 0; !xml.atEnd();) {
        xml.readNext();
        if (xml.isEndElement())
            depth--;
        if (!xml.isStartElement())
            continue;
        depth++;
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
            if (row.field < 0 && row.text.isEmpty() && !(name + shown).trimmed().isEmpty())
                continue;                               // a field that the dataset no longer has
            const int op = value("OP").isEmpty() ? -1 : value("OP").toInt();
            row.op = row.field >= 0 && op >= otEquals && op <= otNotNull ? op : -1;
            row.value1 = value("VAL1");
            row.value2 = value("VAL2");
            read.push_back(std::move(row));
        } else if (section == 1 && !all.isEmpty()) {
            const int field = FieldAt(value("FLD"));
            const auto found = std::find_if(order.begin(), order.end(), [&](const TSiralamaRow& row) { return row.field == field; });
            if (field < 0 || found == order.end())
                continue;
            TSiralamaRow row = *found;
            row.used = value("ALLOW") == "1";
            row.descending = value("ORD") == "2";
            order.erase(found);
            order.insert(order.begin() + std::clamp(all.last().value().toInt() - 1, 0, int(order.size())), row);
        }
    }
    if (xml.hasError())
        throw std::runtime_error("XML: " + xml.errorString().toStdString());
    if (!read.empty())
        rows = std::move(read);
}

QString TKisit::FullData() const { return SQLTxt() + "--" + XMLData() + "\r\n"; }

void TKisit::SetFullData(const QString& text)
{
    if (!activated)
        return;
    for (TSiralamaRow& row : order)
        row.used = false;
    const qsizetype at = text.indexOf("<?xml");
    if (at >= 0)
        SetXMLData(text.mid(at).trimmed());
    else
        rows.assign(1, {});
    Normalise();
}
