// How a number grows under the fingers: what each key does to the text of a number field. Works on texts alone.
#pragma once
#include <QString>
#include <optional>

struct TNumberField {
    bool grouped = false;      // thousands are divided at once
    bool fraction = false;     // decimals can be typed ...
    int decimals = 0;          // ... at most so many; 0: as many as wanted
    bool thousandsKey = true;  // "+" appends 000
    int digits = 0;            // before the decimals; 0: no limit
};
struct TTypedText {
    QString text;
    int caret;
};  // the caret stays at its digit

// Nothing: the key is refused. A selection is replaced.
std::optional<TTypedText> TypeIntoNumber(
    const TNumberField& field, const QString& text, int start, int length, QChar key);
// A text from elsewhere, such as "1.234,50" or "12 TL".
std::optional<TTypedText> PasteIntoNumber(
    const TNumberField& field, const QString& text, int start, int length, const QString& pasted);
TTypedText DeleteFromNumber(const TNumberField& field, const QString& text, int start, int length, bool forward);

// "5" is the fifth of this month, "5.2" of this year, "050226" and "5.2.26" are whole dates. Blanks of a mask do not
// count.
std::optional<class QDateTime> CompleteDate(const QString& typed, const QDateTime& today);
QString GetDateEditMask();  // "!90/90/0000;1;_"
