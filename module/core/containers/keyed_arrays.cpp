#include "module/core/containers/keyed_arrays.h"
#include <QDataStream>
#include <QIODevice>
#include <stdexcept>

static QString Key(std::initializer_list<QVariant> index)
{
    QString key;
    for (const QVariant& part : index)
        key += part.toString() + QChar(27);  // so that one index never reads as two
    return key;
}

const TKorBaseArray::TArray& TKorBaseArray::Array(const QVariant& id) const
{
    const auto found = arrays.find(Name(id));
    if (found == arrays.end())
        throw std::invalid_argument("No array found");
    return found->second;
}

void TKorBaseArray::AddArray(const QVariant& id, const QVariant& initial, int textSize)
{
    if (HasArray(id))
        throw std::invalid_argument("This array id already added");
    if (initial.typeId() == QMetaType::QString && textSize < 0)
        throw std::invalid_argument("String size must be set for string data type");
    arrays[Name(id)] = {initial, textSize};
}

QVariant TKorBaseArray::Get(const QVariant& id, std::initializer_list<QVariant> index) const
{
    const TArray& array = Array(id);
    const auto found = array.values.find(Key(index));
    return found == array.values.end() ? array.initial : found->second;
}

void TKorBaseArray::Set(const QVariant& id, std::initializer_list<QVariant> index, const QVariant& value)
{
    TArray& array = Array(id);
    if (array.sameType && value.typeId() != array.initial.typeId())
        throw std::invalid_argument("OleVariant value must be identical with initial");
    array.values[Key(index)] = array.textSize > 0 ? QVariant(value.toString().left(array.textSize - 1)) : value;
}

void TKorBaseArray::ClearData()
{
    for (auto& [name, array] : arrays)
        array.values.clear();
}

QByteArray TKorBaseArray::GetArrayData(const QVariant& id) const
{
    const TArray& array = Array(id);
    QByteArray block;
    QDataStream out(&block, QIODevice::WriteOnly);
    out << qint32(
        std::ranges::count_if(array.values, [&](const auto& entry) { return entry.second != array.initial; }));
    for (const auto& [key, value] : array.values)
        if (value != array.initial)
            out << key << value;
    return block;
}

void TKorBaseArray::SetArrayData(const QVariant& id, const QByteArray& block)
{
    std::map<QString, QVariant> values;
    QDataStream in(block);
    qint32 count = 0;
    in >> count;
    for (qint32 i = 0; i < count && in.status() == QDataStream::Ok; i++) {
        QString key;
        QVariant value;
        in >> key >> value;
        values.emplace(key, value);
    }
    if (in.status() != QDataStream::Ok || !in.atEnd())
        throw std::invalid_argument("The block holds no array");
    Array(id).values = std::move(values);
}
