#include "module/ui/services/soap_types.h"
#include "module/ui/services/service_call.h"
#include <QLocale>
#include <sstream>

static TSoapTypes::TField ReadSoapField(const std::string& word)
{
    static const std::map<std::string, TSoapTypes::TKind> kinds{{"string", TSoapTypes::Text},
        {"int", TSoapTypes::Whole}, {"long", TSoapTypes::Whole}, {"double", TSoapTypes::Fraction},
        {"decimal", TSoapTypes::Fraction}, {"bool", TSoapTypes::Bool}, {"datetime", TSoapTypes::DateTime}};
    const size_t colon = word.find(':');
    TSoapTypes::TField field{.name = word.substr(0, colon)};
    if (colon == word.npos)
        return field;
    field.type = word.substr(colon + 1);
    field.repeated = field.type.ends_with('*');
    field.list = field.type.ends_with("[]");
    field.type.resize(field.type.size() - field.repeated - 2 * field.list);
    const auto kind = kinds.find(field.type);
    field.kind = kind == kinds.end() ? TSoapTypes::Record : kind->second;
    return field;
}

TSoapTypes::TSoapTypes(const char* text, TUnset ofUnset) : unset(ofUnset)
{
    std::istringstream lines(text);
    TFields* fields = nullptr;
    for (std::string line, word; std::getline(lines, line);) {
        std::istringstream words(line);
        if (!line.starts_with(' ') && words >> word) {
            fields = &types[word];
            words >> word;  // the sign
        }
        while (words >> word)
            if (word[0] == '+')
                std::ranges::copy((*this)[word.substr(1)], std::back_inserter(*fields));
            else
                fields->push_back(ReadSoapField(word));
    }
}

const TSoapTypes::TFields& TSoapTypes::operator[](const std::string& type) const
{
    const auto found = types.find(type);
    if (found == types.end())
        throw std::logic_error("The SOAP service has no type " + type);
    return found->second;
}

// ---- A message

TSoapRecord::TSoapRecord(const TSoapTypes& types, const std::string& type)
    : table(&types), fields(&types[type]), values(fields->size())
{}

TSoapRecord::TSoapRecord(const TSoapTypes& types, const std::string& type, const XmlElement& element)
    : TSoapRecord(types, type)
{
    for (const XmlElement& child : element.children())
        for (size_t i = 0; i < fields->size(); i++)
            if ((*fields)[i].name == child.name())
                Read(i, child);
}

static bool FitsSoapKind(const QString& text, TSoapTypes::TKind kind)
{
    bool fits = true;
    if (kind == TSoapTypes::Whole)
        text.toLongLong(&fits);
    else if (kind == TSoapTypes::Fraction)
        text.toDouble(&fits);
    return fits || text.isEmpty();
}

void TSoapRecord::Read(size_t place, const XmlElement& element)
{
    const TSoapTypes::TField& field = (*fields)[place];
    TValue& value = values[place];
    const std::vector<XmlElement> items = field.list ? element.children() : std::vector{element};
    for (const XmlElement& item : items) {
        if (field.kind == TSoapTypes::Record) {
            value.records.emplace_back(*table, field.type, item);
            continue;
        }
        const QString text = field.kind == TSoapTypes::Text ? item.text() : item.text().trimmed();
        if (!FitsSoapKind(text, field.kind))
            throw EUnreadableReply();
        value.text = value.text && (field.list || field.repeated) ? *value.text + '\n' + text : text;
    }
}

size_t TSoapRecord::Place(const char* name) const
{
    const auto found = std::ranges::find(*fields, name, &TSoapTypes::TField::name);
    if (found == fields->end())
        throw std::logic_error(std::string("The SOAP message has no field ") + name);
    return size_t(found - fields->begin());
}

TSoapRecord& TSoapRecord::Set(const char* field, const QString& value)
{
    values[Place(field)].text = value;
    return *this;
}

TSoapRecord& TSoapRecord::Set(const char* field, double value)
{
    return Set(field, QString::number(value, 'f', QLocale::FloatingPointShortest));
}

TSoapRecord& TSoapRecord::Add(const char* field, TSoapRecord record)
{
    values[Place(field)].records.push_back(std::move(record));
    return *this;
}

QString TSoapRecord::Text(const char* field) const { return values[Place(field)].text.value_or(QString()); }

const std::vector<TSoapRecord>& TSoapRecord::Records(const char* field) const { return values[Place(field)].records; }

static QString UnsetSoapValue(TSoapTypes::TKind kind)
{
    switch (kind) {
    case TSoapTypes::Whole:
    case TSoapTypes::Fraction: return "0";
    case TSoapTypes::Bool: return "false";
    case TSoapTypes::DateTime: return "0001-01-01T00:00:00";
    default: return {};
    }
}

std::vector<TSoapElement> TSoapRecord::Elements() const
{
    std::vector<TSoapElement> all;
    for (size_t i = 0; i < fields->size(); i++) {
        const TSoapTypes::TField& field = (*fields)[i];
        const TValue& value = values[i];
        std::vector<TSoapElement> items;
        const char* const itemName = field.list ? field.type.c_str() : field.name.c_str();
        for (const TSoapRecord& record : value.records)
            items.push_back({itemName, {}, record.Elements()});
        if (field.list && value.text)
            for (const QString& line : value.text->split('\n'))
                items.push_back({itemName, line});

        const bool composed = field.list || field.kind == TSoapTypes::Record;
        const bool isNumber = !composed && field.kind != TSoapTypes::Text;
        if (!items.empty() && !field.list)
            std::ranges::move(items, std::back_inserter(all));
        else if (!items.empty())
            all.push_back({field.name.c_str(), {}, std::move(items)});
        else if (value.text || isNumber || (table->unset == TSoapTypes::SentEmpty && !field.repeated))
            all.push_back({field.name.c_str(), value.text.value_or(UnsetSoapValue(field.kind))});
    }
    return all;
}
