/*
 * Lets a numeric field be read and written in another unit by laying a wrapper over it. ShowTimes
 * hangs the wrapper on the TXField, AsShown hands out that wrapper or else the plain field. The
 * wrapper multiplies numbers when they are read and divides them through HeldOf when they are set,
 * so a change of factor leaves the stored number alone. A field that is no TXField has factor 1
 * and stays as it is.
 */
#include "module/data/dataset/shown_field.h"
#include "module/core/format/numbers.h"
#include "module/data/dataset/rows.h"

double HeldOf(double shown, double factor)
{
    if (factor == 0)
        return shown;
    // The rounded quotient is taken only where it differs by no more than the noise of a double.
    // 0.3 / 3 gives 0.09999999999999999 and becomes 0.1; 4 / 12 is about 3e-9 away from 0.33333333
    // and is kept whole.
    const double exact = shown / factor, written = RoundToDecimals(exact, 8);
    return std::abs(written - exact) <= 1e-15 * std::abs(exact) ? written : exact;
}

namespace {
class TShownField final : public TField {
public:
    TShownField(TField& field, double factor) : held(field), times(factor) {}
    const QString& FieldName() const override { return held.FieldName(); }
    TFieldType DataType() const override { return held.DataType(); }
    int Size() const override { return held.Size(); }
    bool IsNull() const override { return held.IsNull(); }
    QString AsString() const override { return IsNull() ? QString() : TextOf(Cell(AsFloat()), kColumn.type); }
    // Rounds after the multiplication, and halves away from zero: 2.5 shown gives 3, -2.5 gives
    // -3.
    int AsInteger() const override { return int(std::lround(AsFloat())); }
    double AsFloat() const override { return held.AsFloat() * times; }
    long double AsExtended() const override { return held.AsExtended() * times; }
    bool AsBoolean() const override { return held.AsBoolean(); }
    QDateTime AsDateTime() const override { return held.AsDateTime(); }
    QByteArray AsBytes() const override { return AsString().toUtf8(); }
    QVariant Value() const override { return IsNull() ? QVariant() : QVariant(AsFloat()); }
    void Set(const QVariant& value) override
    {
        const db::Cell shown = Cell(value);
        // A value without a cell clears the held field, so that null does not turn into 0.
        held.Set(shown ? QVariant(HeldOf(double(NumberOf(CellView(shown))), times)) : QVariant());
    }
private:
    static db::Cell Cell(const QVariant& value) { return CellOf(value, kColumn); }
    inline static const db::Column kColumn{.type = db::ColumnType::Number};
    TField& held;
    const double times;
};
}

void TXField::ShowTimes(double factor)
{
    if (factor == times)
        return;
    times = factor;
    // The earlier wrapper is replaced here, so a reference from AsShown must not be kept across a
    // change of factor.
    shown = factor == 1 ? nullptr : std::make_unique<TShownField>(*this, factor);
    set.Tell(DataEvent::FieldChanged, this);
}

void ShowTimes(TField& field, double factor)
{
    if (auto* own = dynamic_cast<TXField*>(&field))
        own->ShowTimes(factor);
}

double ShownTimes(const TField& field)
{
    const auto* own = dynamic_cast<const TXField*>(&field);
    return own ? own->Times() : 1;
}

TField& AsShown(TField& field)
{
    const auto* own = dynamic_cast<const TXField*>(&field);
    return own && own->Shown() ? *own->Shown() : field;
}
