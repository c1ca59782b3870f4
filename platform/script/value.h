// The values of a script. Texts and arrays are shared until one of their holders changes them.
#pragma once
#include "platform/script/error.h"
#include <QDateTime>
#include <QVariant>
#include <span>
#include <utility>
#include <vector>

enum TVarType : uint16_t {  // as VarType answers
    vbEmpty,
    vbNull,
    vbInteger,
    vbLong,
    vbSingle,
    vbDouble,
    vbCurrency,
    vbDate,
    vbString,
    vbObject,
    vbError,  // an argument that was left out
    vbBoolean,
    vbByte = 17,
    vbArray = 8204
};

class TScriptShared {  // lives as long as a value holds it; belongs to one thread
public:
    TScriptShared() = default;
    TScriptShared(const TScriptShared&) {}
    virtual ~TScriptShared() = default;
    void Hold() { holders++; }
    void Release()
    {
        if (--holders == 0)
            Dispose();
    }
    bool HasOneHolder() const { return holders == 1; }
protected:
    virtual bool Lingers() { return false; }  // true: it has found a new holder for its last work
private:
    void Dispose();
    int holders = 0;
};

class TScriptArray;
class TScriptObject;

class TScriptValue {
public:
    TScriptValue() : whole(0) {}
    TScriptValue(bool value) : type(vbBoolean), whole(value ? -1 : 0) {}
    TScriptValue(int value) : type(vbLong), whole(value) {}
    TScriptValue(double value) : type(vbDouble), real(value) {}
    TScriptValue(QString value) : type(vbString), text(std::move(value)) {}
    TScriptValue(const char* value) : TScriptValue(QString::fromUtf8(value)) {}
    TScriptValue(const QDateTime& value);  // an invalid one is day 0
    TScriptValue(TScriptObject* object);   // holds it; null is Nothing
    TScriptValue(std::vector<TScriptValue> items);
    explicit TScriptValue(TScriptArray* array);
    TScriptValue(const void*) = delete;  // would be a Boolean
    static TScriptValue Null() { return Whole(vbNull, 0); }
    static TScriptValue Nothing() { return Whole(vbObject, 0); }
    static TScriptValue Missing() { return Whole(vbError, 0); }
    static TScriptValue Whole(TVarType type, int64_t value);  // a Currency counts ten-thousandths
    static TScriptValue Real(TVarType type, double value);    // Single, Double or Date
    static TScriptValue From(const QVariant& value);          // an invalid one is Empty, a null one Null

    TScriptValue(const TScriptValue& other) : type(other.type) { Copy(other); }
    TScriptValue(TScriptValue&& other) noexcept : type(other.type) { Take(other); }
    TScriptValue& operator=(TScriptValue other) noexcept  // the old value goes last: it may own the new one
    {
        TScriptValue old(std::move(*this));
        type = other.type;
        Take(other);
        FixedSize = false;
        return *this;
    }
    ~TScriptValue()
    {
        if (Owns())
            LetGo();
    }

    TVarType Type() const { return type; }
    bool IsEmpty() const { return type == vbEmpty; }
    bool IsNull() const { return type == vbNull; }
    bool IsObject() const { return type == vbObject; }
    bool IsArray() const { return type == vbArray; }
    bool IsWhole() const { return type == vbLong || type == vbInteger || type == vbBoolean || type == vbByte; }
    bool IsReal() const { return type == vbDouble || type == vbSingle || type == vbDate; }
    bool SameAs(const TScriptValue& other) const;  // the same type and content, without any conversion

    // Conversions, as the language makes them; each raises what the language raises. An object gives its default
    // member.
    TScriptValue Plain() const;
    TScriptValue ToNumber() const;  // a text becomes a Double, Empty and Boolean an Integer; the rest stays
    bool ToBool() const;
    int ToInt() const;  // halves go to the even number
    double ToDouble() const { return IsReal() ? real : IsWhole() ? double(whole) : OtherToDouble(); }
    int64_t ToCurrency() const;
    double ToDate() const;
    QDateTime ToDateTime() const;
    QString ToText() const;
    QVariant ToVariant() const;
    TScriptObject& ToObject() const;  // never Nothing
    const TScriptArray& ToArray() const;
    TScriptArray& ArrayToChange();

    // The content, for who has asked the type.
    int64_t RawWhole() const { return whole; }
    double RawReal() const { return real; }
    const QString& RawText() const { return text; }
    TScriptObject* RawObject() const;

    bool FixedSize = false;  // of a variable that was declared with its bounds; no copy takes it over
private:
    double OtherToDouble() const;
    // Numbers are the usual case, and stay in line.
    bool Owns() const { return type == vbString || type == vbObject || type == vbArray; }
    void LetGo();
    void Share(const TScriptValue& other);
    void TakeText(TScriptValue& other);
    void Copy(const TScriptValue& other)
    {
        if (Owns())
            Share(other);
        else
            whole = other.whole;
    }
    void Take(TScriptValue& other)  // leaves it Empty
    {
        if (type == vbString)
            TakeText(other);
        else
            whole = other.whole;
        other.type = vbEmpty;
        other.whole = 0;
    }
    TVarType type = vbEmpty;
    union {
        int64_t whole;
        double real;
        TScriptShared* shared;
        QString text;
    };
};

inline TScriptValue TScriptValue::Whole(TVarType type, int64_t value)
{
    TScriptValue made;
    made.type = type;
    made.whole = value;
    return made;
}

inline TScriptValue TScriptValue::Real(TVarType type, double value)
{
    TScriptValue made(value);
    made.type = type;
    return made;
}

// The arguments of a call. Each is the caller's variable, or a value made for the call: writing to it is harmless.
class TScriptArgs {
public:
    TScriptArgs() = default;
    TScriptArgs(TScriptValue* const* first, size_t count) : values(first, count) {}
    int Count() const { return int(values.size()); }
    TScriptValue& operator[](int i) const { return *values[size_t(i)]; }
    bool Has(int i) const { return i < Count() && (*this)[i].Type() != vbError; }
    TScriptValue& Last() const { return *values.back(); }
    TScriptArgs From(int i) const { return {values.data() + std::min(i, Count()), size_t(std::max(Count() - i, 0))}; }
    TScriptArgs WithoutLast() const { return {values.data(), values.size() - 1}; }
private:
    std::span<TScriptValue* const> values;
};

class TScriptArgList {  // values as the arguments of a call
public:
    explicit TScriptArgList(std::span<TScriptValue> values)
    {
        for (TScriptValue& value : values)
            places.push_back(&value);
    }
    operator TScriptArgs() const { return {places.data(), places.size()}; }
private:
    std::vector<TScriptValue*> places;
};

class TScriptArray : public TScriptShared {
public:
    static constexpr int64_t MostItems = 10'000'000;
    TScriptArray() = default;                       // declared without bounds
    explicit TScriptArray(std::vector<int> sizes);  // of each dimension
    void Resize(const std::vector<int>& sizes);     // keeps the items: only the last dimension may change
    size_t PlaceOf(std::span<const int> indexes) const;
    std::vector<int> Sizes;
    std::vector<TScriptValue> Items;  // the first index runs fastest
};

namespace script {
constexpr qsizetype LongestText = 100'000'000;
void CheckTextLength(int64_t length);
QString Key(QStringView name);  // names ignore case by ASCII rules, whatever the user's language
}
