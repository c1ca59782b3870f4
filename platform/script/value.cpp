/*
 * Holds, converts and shares the values of a script. A value is a type and, in the same storage, a
 * number, a text or a pointer to a counted object or array. Copies of an array share one
 * TScriptArray until ArrayToChange gives the writer its own. Conversions reduce an object to its
 * default member with Plain and raise a script error where nothing fits. Dispose deletes what is
 * no longer held.
 */
#include "platform/script/value.h"
#include "platform/script/formats.h"
#include "platform/script/object.h"

using namespace script;

// A chain of a million objects must not be taken apart by a million nested calls: what one releases waits its turn.
void TScriptShared::Dispose()
{
    if (Lingers())
        return;
    // Set only while an outermost Dispose runs on this thread. With a holding b and b holding c,
    // deleting a queues b, and deleting b from the loop queues c, so the stack stays flat.
    static thread_local std::vector<TScriptShared*>* waiting = nullptr;
    if (waiting)
        return waiting->push_back(this);
    std::vector<TScriptShared*> queue;
    waiting = &queue;
    delete this;
    while (!queue.empty()) {
        TScriptShared* next = queue.back();
        queue.pop_back();
        delete next;
    }
    waiting = nullptr;
}

void TScriptValue::LetGo()
{
    if (type == vbString)
        text.~QString();
    else if (shared)
        shared->Release();
}

void TScriptValue::Share(const TScriptValue& other)
{
    if (type == vbString)
        new (&text) QString(other.text);
    else if ((shared = other.shared))
        shared->Hold();
}

void TScriptValue::TakeText(TScriptValue& other)
{
    // Ends the life of the other text, so the caller must give other a new type, or the text would
    // be destroyed twice.
    new (&text) QString(std::move(other.text));
    other.text.~QString();
}

TScriptValue::TScriptValue(const QDateTime& value) : type(vbDate), real(value.isValid() ? DateValueOf(value) : 0) {}

TScriptValue::TScriptValue(TScriptObject* object) : type(vbObject), shared(object)
{
    if (shared)
        shared->Hold();
}

TScriptValue::TScriptValue(TScriptArray* array) : type(vbArray), shared(array) { shared->Hold(); }

TScriptValue::TScriptValue(std::vector<TScriptValue> items) : TScriptValue(new TScriptArray)
{
    // The array was just made and has one holder, so nothing is copied. Sizes and Items must
    // agree, since PlaceOf checks only Sizes.
    TScriptArray& array = ArrayToChange();
    array.Sizes = {int(items.size())};
    array.Items = std::move(items);
}

TScriptValue TScriptValue::From(const QVariant& value)
{
    if (value.isNull())
        return value.isValid() ? Null() : TScriptValue();
    switch (value.typeId()) {
    case QMetaType::Bool: return value.toBool();
    case QMetaType::UChar:
    case QMetaType::Short:
    case QMetaType::UShort:
    case QMetaType::Int: return value.toInt();
    case QMetaType::UInt:
    case QMetaType::LongLong:
    case QMetaType::ULongLong:
        // What fits an int stays whole; 3000000000 does not and becomes a Double.
        return value.toDouble() == value.toInt() ? TScriptValue(value.toInt()) : TScriptValue(value.toDouble());
    case QMetaType::Float:
    case QMetaType::Double: return value.toDouble();
    case QMetaType::QDate:
    case QMetaType::QDateTime: return value.toDateTime();
    case QMetaType::QTime: return QDateTime(DayZero, value.toTime(), Qt::UTC);
    case QMetaType::QStringList:
    case QMetaType::QVariantList: {
        std::vector<TScriptValue> items;
        for (const QVariant& item : value.toList())
            items.push_back(From(item));
        return items;
    }
    default: return value.toString();
    }
}

TScriptObject* TScriptValue::RawObject() const { return static_cast<TScriptObject*>(shared); }

bool TScriptValue::SameAs(const TScriptValue& other) const
{
    // Identity rather than equality: an Integer 1 and a Double 1 differ, and two objects are the
    // same only if they are one.
    return type == other.type && (type == vbString ? text == other.text : whole == other.whole);
}

// --- conversions

TScriptValue TScriptValue::Plain() const
{
    if (!IsObject())
        return *this;
    if (!shared)
        Raise(ObjectNotSet);
    CheckStack();  // the default member may be the object itself
    // This copy keeps the object alive if its default member clears the variable it came from.
    const TScriptValue held = *this;
    const TScriptValue inner = held.RawObject()->Invoke({}, saGet, {});
    return inner.Plain();
}

TScriptValue TScriptValue::ToNumber() const
{
    switch (type) {
    case vbEmpty:
    case vbBoolean: return Whole(vbInteger, whole);
    case vbNull: Raise(InvalidUseOfNull);
    case vbObject: return Plain().ToNumber();
    case vbString:
        if (const auto number = ParseNumber(text))
            return *number;
        [[fallthrough]];
    case vbError:
    case vbArray: Raise(TypeMismatch);
    default: return *this;
    }
}

bool TScriptValue::ToBool() const
{
    if (IsWhole())
        return whole;
    if (IsObject())
        return Plain().ToBool();
    if (type == vbString)
        if (const QString word = Key(QStringView(text).trimmed()); word == u"true" || word == u"false")
            return word == u"true";
    return ToDouble() != 0;
}

double TScriptValue::OtherToDouble() const
{
    return type == vbCurrency ? double(whole) / CurrencyScale : ToNumber().ToDouble();
}

int TScriptValue::ToInt() const
{
    if (IsWhole())
        return int(whole);
    // Halves go to the even neighbour: 2.5 gives 2, 3.5 gives 4. The negated test refuses NaN as
    // well.
    const double rounded = std::nearbyint(ToDouble());
    if (!(rounded >= INT32_MIN && rounded <= INT32_MAX))
        Raise(Overflow);
    return int(rounded);
}

int64_t TScriptValue::ToCurrency() const
{
    if (IsObject())
        return Plain().ToCurrency();
    if (type == vbCurrency)
        return whole;
    // a text has more digits than a Double keeps
    const auto exact = type == vbString ? ParseExactNumber(text) : std::nullopt;
    const long double scaled = std::nearbyint(
        exact ? *exact * CurrencyScale : (long double)(ToDouble() * CurrencyScale));
    if (!(std::abs(scaled) <= INT64_MAX))
        Raise(Overflow);
    return int64_t(scaled);
}

double TScriptValue::ToDate() const
{
    if (IsObject())
        return Plain().ToDate();
    if (type == vbString)
        if (const auto date = ParseDate(text))
            return *date;
    return CheckedDate(ToDouble());
}

QDateTime TScriptValue::ToDateTime() const
{
    const QDateTime moment = MomentOf(ToDate());
    // Rebuilt from its parts, this is the same clock reading as a local time.
    return {moment.date(), moment.time()};
}

QString TScriptValue::ToText() const
{
    switch (type) {
    case vbString: return text;
    case vbEmpty: return {};
    case vbBoolean: return whole ? "True" : "False";
    case vbByte:
    case vbInteger:
    case vbLong: return QString::number(whole);
    case vbSingle: return NumberText(real, 7);
    case vbDouble: return NumberText(real, 15);
    case vbCurrency: return CurrencyText(whole);
    case vbDate: return DateText(real);
    case vbObject: return Plain().ToText();
    case vbNull: Raise(InvalidUseOfNull);
    default: Raise(TypeMismatch);
    }
}

QVariant TScriptValue::ToVariant() const
{
    switch (type) {
    // Null and Empty both become an invalid QVariant, so From gives back Empty for either.
    case vbEmpty:
    case vbNull:
    case vbError: return {};
    case vbBoolean: return ToBool();
    case vbDate: return ToDateTime();
    case vbString: return text;
    case vbObject: return Plain().ToVariant();
    case vbArray: {
        CheckStack();
        const TScriptValue held = *this;
        // Arrays of several dimensions come out as one flat list, first index fastest.
        QVariantList items;
        for (const TScriptValue& item : held.ToArray().Items)
            items += item.ToVariant();
        return items;
    }
    default: return IsWhole() ? QVariant(ToInt()) : QVariant(ToDouble());
    }
}

TScriptObject& TScriptValue::ToObject() const
{
    if (!IsObject() || !shared)
        Raise(ObjectRequired);
    return *RawObject();
}

const TScriptArray& TScriptValue::ToArray() const
{
    if (!IsArray())
        Raise(TypeMismatch);
    return *static_cast<const TScriptArray*>(shared);
}

TScriptArray& TScriptValue::ArrayToChange()
{
    if (const TScriptArray& array = ToArray(); !array.HasOneHolder()) {
        TScriptShared* own = new TScriptArray(array);
        // The copy is held before the old array is released. A reference got earlier still means
        // the old array.
        own->Hold();
        std::exchange(shared, own)->Release();
    }
    return *static_cast<TScriptArray*>(shared);
}

// --- arrays

static size_t ItemCount(const std::vector<int>& sizes)
{
    int64_t count = 1;
    for (const int size : sizes) {
        if (size < 0)
            Raise(SubscriptOutOfRange);
        // Tested after each factor and not at the end, where the product might already have
        // overflowed.
        if ((count *= size) > TScriptArray::MostItems)
            Raise(OutOfMemory);
    }
    return size_t(count);
}

// Items is counted from Sizes after the move, so Sizes must stay declared before Items.
TScriptArray::TScriptArray(std::vector<int> sizes) : Sizes(std::move(sizes)), Items(ItemCount(Sizes)) {}

void TScriptArray::Resize(const std::vector<int>& sizes)
{
    // The first index runs fastest, so only the last dimension can change without moving items:
    // from sizes 2, 1 to 2, 4 the item (1, 0) stays at place 1.
    if (!Sizes.empty() && (sizes.size() != Sizes.size() || !std::equal(sizes.begin(), sizes.end() - 1, Sizes.begin())))
        Raise(SubscriptOutOfRange);
    Items.resize(ItemCount(sizes));
    // Set last: if the line above throws, the old sizes still match the items.
    Sizes = sizes;
}

size_t TScriptArray::PlaceOf(std::span<const int> indexes) const
{
    if (Sizes.empty() || indexes.size() != Sizes.size())
        Raise(SubscriptOutOfRange);
    size_t place = 0;
    for (size_t i = indexes.size(); i-- > 0;) {
        if (indexes[i] < 0 || indexes[i] >= Sizes[i])
            Raise(SubscriptOutOfRange);
        // Worked from the last index down: sizes 2, 3 with indexes 1, 2 give 2, then 2 * 2 + 1 =
        // 5, the last of 6 places.
        place = place * size_t(Sizes[i]) + size_t(indexes[i]);
    }
    return place;
}

namespace script {
void CheckTextLength(int64_t length)
{
    if (length > LongestText)
        Raise(OutOfMemory);
}

QString Key(QStringView name)
{
    QString key = name.toString();
    for (QChar& c : key)
        if (c >= u'A' && c <= u'Z')
            c = QChar(c.unicode() + ('a' - 'A'));
    return key;
}
}
