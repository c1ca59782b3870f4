// The messages of a SOAP service as a table, a line for each type, which goes on in lines that begin with blanks. Its
// fields stand in the order of the service:
//     Order = cargoKey kg:double Line:Line* images:string[]
//     Parcel = +Order size:Size
// A field without a kind is a text. Others are int, long, double, decimal, bool, datetime, or a type of the table; "*"
// repeats the element itself, "[]" is a list whose items are named after their type, and "+" takes over another type.
#pragma once
#include "module/ui/services/soap_client.h"
#include "platform/system/xml.h"

class TSoapTypes {
public:
    // Of what is not set, numbers are always sent. Texts, lists and records are sent empty only where the service wants
    // every field.
    enum TUnset : uint8_t { LeftOut, SentEmpty };
    explicit TSoapTypes(const char* table, TUnset unset = LeftOut);

    enum TKind : uint8_t { Text, Whole, Fraction, Bool, DateTime, Record };
    struct TField {
        std::string name;
        TKind kind = Text;
        std::string type{};  // as the table names it
        bool repeated = false, list = false;
    };
    using TFields = std::vector<TField>;
    const TFields& operator[](const std::string& type) const;  // a type that the table lacks is a fault of the program
    const TUnset unset;
private:
    std::map<std::string, TFields> types;
};

class TSoapRecord {  // a message of one of the types. The table outlives it
public:
    TSoapRecord(const TSoapTypes& table, const std::string& type);
    // Raises EUnreadableReply for a value that is not of its kind.
    TSoapRecord(const TSoapTypes& table, const std::string& type, const XmlElement& element);

    TSoapRecord& Set(const char* field, const QString& value);
    TSoapRecord& Set(const char* field, double value);
    TSoapRecord& Set(const char* field, std::integral auto value)
    {
        if constexpr (std::same_as<decltype(value), bool>)
            return Set(field, QString(value ? "true" : "false"));
        else
            return Set(field, QString::number(value));
    }
    TSoapRecord& Add(const char* field, TSoapRecord record);  // to a list, or as the only one

    QString Text(const char* field) const;  // of a list of texts: a line each
    qint64 Whole(const char* field) const { return Text(field).toLongLong(); }
    const std::vector<TSoapRecord>& Records(const char* field) const;
    std::vector<TSoapElement> Elements() const;
private:
    struct TValue {
        std::optional<QString> text{};
        std::vector<TSoapRecord> records{};
    };
    size_t Place(const char* field) const;
    void Read(size_t place, const XmlElement& element);
    const TSoapTypes* table;
    const TSoapTypes::TFields* fields;
    std::vector<TValue> values;
};
