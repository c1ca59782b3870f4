// Remembers the keys of a number while they come. The point of "1.234,50" divides thousands, that of "450.50" is the
// decimal sign, and only the digits after it tell which; the field always shows what is understood so far.
#pragma once
#include "module/ui/controls/number_typing.h"

class TTypedNumber {
public:
    // Nothing: the key changes nothing. A selection is replaced.
    std::optional<TTypedText> Type(const TNumberField& field, const QString& text, int start, int length, QChar key);
    TTypedText Delete(const TNumberField& field, const QString& text, int start, int length, bool forward);
    enum TDoubt { None, Cut, Thousands };  // decimals had no place; "12.345" could be meant as 12,345
    TDoubt Doubt(const TNumberField& field, const QString& text) const;
    const QString& Typed() const { return typed; }
private:
    QString typed, shown;  // of a number that grows at its end
};
