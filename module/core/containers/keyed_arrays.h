// Named arrays of values under one to three indexes, for what reports and lists keep beside their rows. An index that
// was never written answers the array's initial value.
#pragma once
#include <QByteArray>
#include <QVariant>
#include <map>

class TKorBaseArray {
public:
    // texts need their longest size, counted with one place for their end
    void AddArray(const QVariant& id, const QVariant& initial, int textSize = -1);
    bool HasArray(const QVariant& id) const { return arrays.contains(Name(id)); }
    QVariant GetVal1(const QVariant& id, const QVariant& i) const { return Get(id, {i}); }
    QVariant GetVal2(const QVariant& id, const QVariant& i, const QVariant& j) const { return Get(id, {i, j}); }
    QVariant GetVal3(const QVariant& id, const QVariant& i, const QVariant& j, const QVariant& k) const
    {
        return Get(id, {i, j, k});
    }
    void SetVal1(const QVariant& id, const QVariant& i, const QVariant& value) { Set(id, {i}, value); }
    void SetVal2(const QVariant& id, const QVariant& i, const QVariant& j, const QVariant& value)
    {
        Set(id, {i, j}, value);
    }
    void SetVal3(const QVariant& id, const QVariant& i, const QVariant& j, const QVariant& k, const QVariant& value)
    {
        Set(id, {i, j, k}, value);
    }
    // on: a value has the type of the initial one
    void SetDataTypeControl(const QVariant& id, bool on) { Array(id).sameType = on; }
    void ClearAll() { arrays.clear(); }
    void ClearData();  // the arrays stay
    void ClearArray(const QVariant& id) { Array(id).values.clear(); }
    QByteArray GetArrayData(const QVariant& id) const;               // what differs from the initial value, as a block
    void SetArrayData(const QVariant& id, const QByteArray& block);  // raises for a damaged one, and keeps the values
protected:
    explicit TKorBaseArray(bool cased) : cased(cased) {}
private:
    struct TArray {
        QVariant initial;
        int textSize = -1;
        bool sameType = true;
        std::map<QString, QVariant> values;
    };
    QString Name(const QVariant& id) const { return cased ? id.toString() : id.toString().toCaseFolded(); }
    const TArray& Array(const QVariant& id) const;
    TArray& Array(const QVariant& id) { return const_cast<TArray&>(std::as_const(*this).Array(id)); }
    QVariant Get(const QVariant& id, std::initializer_list<QVariant> index) const;
    void Set(const QVariant& id, std::initializer_list<QVariant> index, const QVariant& value);
    const bool cased;
    std::map<QString, TArray> arrays;
};
// "ab" and "AB" are one array
class TKorArray : public TKorBaseArray {
public:
    TKorArray() : TKorBaseArray(false) {}
};
class TKorHashArray : public TKorBaseArray {  // here they are two, and an array takes values of any type
public:
    TKorHashArray() : TKorBaseArray(true) {}
    void AddArray(const QVariant& id, const QVariant& initial)
    {
        TKorBaseArray::AddArray(id, initial, 0);
        SetDataTypeControl(id, false);
    }
};
