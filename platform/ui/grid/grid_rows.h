// Where the values of a grid live, and what a column of it is. Records are counted from 0, in the order in which they
// came.
#pragma once
#include "platform/base/value_types.h"
#include <QDateTime>
#include <QStringList>
#include <QVariant>
#include <functional>
#include <optional>
#include <vector>

enum TGridColKind : uint8_t {
    gcText,
    gcInteger,
    gcFloat,
    gcDate,
    gcCheck,
    gcDropDown,
    gcButtonEdit,
    gcButton,
    gcLink,
    gcPicture
};
enum TGridTotal : uint8_t { gtNone, gtSum, gtMin, gtMax, gtCount, gtAverage };
enum TSortAs : uint8_t { saKind, saText, saNumber, saDate };  // saKind: as the kind of the column says

struct TGridCol {
    QString Field{};  // name of the value; a saved layout finds the column by it
    QString Caption{};
    TGridColKind Kind = gcText;
    TSortAs SortAs = saKind;
    int Slot = -1;  // place of the value in a record; given when the column is added
    int Width = 60;
    bool Visible = true;
    bool Editable = false;
    bool Fixed = false;  // stays at the left
    bool CanSort = true, CanFilter = true, CanMove = true;
    bool Listed = true;  // offered among the columns that can be shown
    int Decimals = -1;   // of numbers; -1: as many as there are
    TNDSOndalikTipi Zeros = notTamGoster;
    TGridTotal Total = gtNone;  // below the column and below its groups
    QStringList Choices{};      // of a drop-down; the value is the text
    intptr_t Tag = 0;

    int SortPlace = -1;  // state of the view: place in the sort order, -1 none
    bool Descending = false;
    int GroupPlace = -1;
    QString Filter{};     // text of the filter row
    QStringList OneOf{};  // ticked in the list of the title; empty: all
    bool Numeric() const { return Kind == gcInteger || Kind == gcFloat || SortAs == saNumber; }
};

class TGridRows {
public:
    virtual ~TGridRows() = default;
    virtual int Count() const = 0;                                 // that are here
    virtual bool More() const { return false; }                    // others follow, which
    virtual bool ReadOn() { return false; }                        // brings, after the last; false: there were none
    virtual QVariant Get(int rec, const TGridCol& col) const = 0;  // no value: nothing
    virtual void Set(int rec, const TGridCol& col, const QVariant& value) = 0;
    virtual bool Delete(int rec) = 0;  // false when refused
};

class TMemoryRows : public TGridRows {  // records come into being when a value of them is written
public:
    int Count() const override { return int(records.size()); }
    QVariant Get(int rec, const TGridCol& col) const override;
    void Set(int rec, const TGridCol& col, const QVariant& value) override;
    bool Delete(int rec) override;
    void Clear() { records.clear(); }
    void Reserve(int count) { records.reserve(size_t(count)); }
private:
    std::vector<std::vector<QVariant>> records;
};

// A row class tells once which of its members are columns; the table serves reading, writing and captions:
//   GRID_FIELDS(TKalemData, GRID_FIELD(Secim, .text = "Seç", .width = 40, .editable = true), GRID_FIELD(StokKodu, .text
//   = "Stok Kodu"))
struct TGridField {
    const char* name;
    TGridColKind kind;
    QVariant (*get)(const void* row);
    void (*set)(void* row, const QVariant& value);
    // as: a drop-down, link, button, where the type of the member does not say it
    struct {
        int msg = 0;
        const char* text = nullptr;
        int width = 60;
        bool editable = false, hidden = false;
        TNDSType nds = ndstNone;
        TGridTotal total = gtNone;
        TGridColKind as = gcText;
    } show;
};
template <class V> constexpr TGridColKind GridKindOf()
{
    if constexpr (std::is_same_v<V, bool>)
        return gcCheck;
    else if constexpr (std::is_integral_v<V> || std::is_enum_v<V>)
        return gcInteger;
    else if constexpr (std::is_floating_point_v<V>)
        return gcFloat;
    else if constexpr (std::is_same_v<V, QDateTime>)
        return gcDate;
    else
        return gcText;
}
template <class V> QVariant GridValue(const V& value)
{
    if constexpr (std::is_same_v<V, bool>)
        return value;
    else if constexpr (std::is_integral_v<V> || std::is_enum_v<V>)
        return qlonglong(value);
    else if constexpr (std::is_floating_point_v<V>)
        return double(value);
    else if constexpr (std::is_same_v<V, QDateTime>)
        return value.isValid() ? QVariant(value) : QVariant();
    else
        return QString(value);
}
template <class V> void SetGridValue(V& member, const QVariant& value)
{
    if constexpr (std::is_same_v<V, bool>)
        member = value.toBool();
    else if constexpr (std::is_integral_v<V> || std::is_enum_v<V>)
        member = V(value.toLongLong());
    else if constexpr (std::is_floating_point_v<V>)
        member = V(value.toDouble());
    else if constexpr (std::is_same_v<V, QDateTime>)
        member = value.toDateTime();
    else if constexpr (std::is_same_v<V, QChar>)
        member = value.toString().isEmpty() ? QChar(' ') : value.toString()[0];
    else
        member = value.toString();
}
#define GRID_FIELD(member, ...) \
    TGridField \
    { \
        #member, GridKindOf<std::remove_cvref_t<decltype(std::declval<Row>().member)>>(), \
            [](const void* row) { return GridValue(static_cast<const Row*>(row)->member); }, \
            [](void* row, const QVariant& value) { SetGridValue(static_cast<Row*>(row)->member, value); }, \
        { \
            __VA_ARGS__ \
        } \
    }
#define GRID_FIELDS(RowClass, ...) \
    inline const std::vector<TGridField>& GridFieldsOf(const RowClass*) \
    { \
        using Row = RowClass; \
        static const std::vector<TGridField> fields{__VA_ARGS__}; \
        return fields; \
    }

class TObjectRows : public TGridRows {  // a list of the form's own objects; the list stays the form's
public:
    template <class List> void Bind(List& list)  // of pointers, plain or owning; it may change between two refreshes
    {
        using Row = std::remove_cvref_t<decltype(*list[0])>;
        fields = &GridFieldsOf(static_cast<const Row*>(nullptr));
        count = [&list] { return int(list.size()); };
        at = [&list](int i) -> void* { return &*list[decltype(list.size())(i)]; };
        remove = [&list](int i) { list.erase(list.begin() + i); };
    }
    const std::vector<TGridField>& Fields() const { return *fields; }
    void* Object(int rec) const { return rec >= 0 && rec < Count() ? at(rec) : nullptr; }
    int Count() const override { return count ? count() : 0; }
    QVariant Get(int rec, const TGridCol& col) const override;
    void Set(int rec, const TGridCol& col, const QVariant& value) override;
    bool Delete(int rec) override;
    std::function<bool(void* row)> MayDelete;
private:
    const std::vector<TGridField>* fields = nullptr;
    std::function<int()> count;
    std::function<void*(int)> at;
    std::function<void(int)> remove;
};

// Values as people read and type them. The module puts the formats of its session here.
struct TValueTexts {
    QString (*Number)(double value, int decimals, TNDSOndalikTipi zeros);
    std::optional<double> (*ParseNumber)(const QString& text);
    QString (*Date)(const QDateTime& date);
    std::optional<QDateTime> (*ParseDate)(const QString& text);
    QString (*Text)(const QString& stored) = nullptr;  // texts that stand for others; null: as they are stored
};
extern TValueTexts ValueTexts;
