// Masked texts: every place of the shown text is a literal or takes one character of a kind.
#include "platform/ui/controls/edit.h"
#include "platform/ui/form.h"
#include "platform/ui/people_calendar.h"
#include "platform/base/property_table.h"

// Both separators are copied into the places while a mask is parsed. A later change reaches a
// control only when it gets a different mask, as SetEditMask returns early on the same one.
QChar DateSeparator = '.', TimeSeparator = ':';

PUBLISH(TCustomMaskEdit, TCustomEdit, PAIR(TCustomMaskEdit, EditMask), PAIR(TCustomMaskEdit, EditText))

class TMask {
public:
    explicit TMask(const QString& mask);
    int Size() const { return int(places.size()); }
    bool IsLiteral(int at) const { return places[size_t(at)].kind == Literal; }
    // Answers from itself if it is no literal, and Size() when only literals are left.
    int NextPlace(int from) const
    {
        while (from < Size() && IsLiteral(from))
            from++;
        return from;
    }
    // Looks strictly before from and answers -1 when there is nothing to fill in there.
    int PlaceBefore(int from) const
    {
        do
            from--;
        while (from >= 0 && IsLiteral(from));
        return from;
    }
    QString Empty() const { return Blanked(QString(), 0, Size()); }
    QString Blanked(QString text, int from, int to) const;
    // The caller must know that the place is no literal: Fitting has no case for that kind and
    // would judge it like Any.
    bool Takes(int at, QChar c) const { return at < Size() && Fitting(places[size_t(at)], c); }
    int Put(QString& text, int at, QChar c) const;  // answers where the next character goes; -1: refused
    QString Filled(const QString& value) const;     // the shown text for a value with or without literals
    QString Value(const QString& text) const;
    bool Complete(const QString& text) const;
private:
    enum TKind : uint8_t { Literal, Digit, DigitOrSign, Letter, LetterOrDigit, Any };
    // literal has a meaning only for the kind Literal; the other kinds use required and charCase.
    struct TPlace {
        TKind kind;
        bool required;
        TEditCharCase charCase;
        QChar literal;
    };
    std::optional<QChar> Fitting(const TPlace& place, QChar c) const;
    int Separate(QString& text, int at, QChar c) const;
    void PadDigits(QString& text, int end) const;
    std::vector<TPlace> places;
    QChar blank = '_';
    bool keepLiterals = true, atRight = false;
};

TMask::TMask(const QString& mask)
{
    QString pattern = mask;
    // An ending such as ";0;_" sets the options: with "00/00;0;_" the pattern is "00/00", '_'
    // shows an open place and '0' leaves the literals out of Value. Without such an ending the
    // whole mask is the pattern.
    if (const qsizetype end = mask.lastIndexOf(';'); end >= 2 && end == mask.size() - 2 && mask[end - 2] == ';') {
        blank = mask.back();
        keepLiterals = mask[end - 1] != '0';
        pattern = mask.left(end - 2);
    }
    TEditCharCase charCase = ecNormal;
    for (qsizetype i = 0; i < pattern.size(); i++) {
        const QChar c = pattern[i];
        // charCase is captured by reference, so a place gets the case in force where it stands:
        // ">LL<LL" makes two upper case letters, then two lower case ones.
        auto add = [&](TKind kind, bool required) { places.push_back({kind, required, charCase, {}}); };
        auto literal = [&](QChar text) { places.push_back({Literal, false, ecNormal, text}); };
        switch (c.unicode()) {
        case '!': atRight = true; break;
        case '>': charCase = ecUpperCase; break;
        case '<':
            charCase = ecLowerCase;
            if (i + 1 < pattern.size() && pattern[i + 1] == '>') {
                charCase = ecNormal;
                i++;
            }
            break;
        // The next character becomes a literal even if it is a mask sign; a backslash at the very
        // end adds nothing.
        case '\\':
            if (++i < pattern.size())
                literal(pattern[i]);
            break;
        case '0':
        case '9': add(Digit, c == '0'); break;
        case '#': add(DigitOrSign, false); break;
        case 'L':
        case 'l': add(Letter, c == 'L'); break;
        case 'A':
        case 'a': add(LetterOrDigit, c == 'A'); break;
        case 'C':
        case 'c': add(Any, c == 'C'); break;
        case '/': literal(DateSeparator); break;
        case ':': literal(TimeSeparator); break;
        case '_': literal(' '); break;
        default: literal(c);
        }
    }
}

// Literals inside the range are written anew and other places opened, while text outside the range
// stays. The resize lets Empty start from an empty string, and the range must lie within 0 and
// Size().
QString TMask::Blanked(QString text, int from, int to) const
{
    text.resize(Size());
    for (int i = from; i < to; i++)
        text[i] = IsLiteral(i) ? places[size_t(i)].literal : blank;
    return text;
}

std::optional<QChar> TMask::Fitting(const TPlace& place, QChar c) const
{
    const bool digit = c >= '0' && c <= '9';
    const bool fits = place.kind == Digit ? digit
        : place.kind == DigitOrSign       ? digit || c == '+' || c == '-'
        : place.kind == Letter            ? c.isLetter()
        : place.kind == LetterOrDigit
        ? c.isLetter() || digit
        : c.isPrint();
    if (!fits)
        return {};
    // Turkish pairs its letters as i with İ and ı with I, which the plain toUpper and toLower do
    // not.
    if (place.charCase == ecUpperCase)
        return c == u'i' ? QChar(u'İ') : c.toUpper();
    if (place.charCase == ecLowerCase)
        return c == u'I' ? QChar(u'ı') : c == u'İ' ? QChar(u'i') : c.toLower();
    return c;
}

void TMask::PadDigits(QString& text, int end) const  // "5_." becomes "05." when the separator is typed
{
    int start = end;
    // Only the unbroken run of digit places before the separator is padded. A run that is full, or
    // open at its first place, stays as it is.
    while (start > 0 && places[size_t(start - 1)].kind == Digit)
        start--;
    int typed = start;
    while (typed < end && text[typed] != blank)
        typed++;
    if (typed > start && typed < end)
        text.replace(start, end - start, text.mid(start, typed - start).rightJustified(end - start, '0'));
}

// Literals before the next place are skipped, so "0102" fills "00/00" without its separator. Only
// a character that does not fit there is tried as a separator.
int TMask::Put(QString& text, int at, QChar c) const
{
    if (const int place = NextPlace(at); place < Size())
        if (auto fitting = Fitting(places[size_t(place)], c)) {
            text[place] = *fitting;
            return place + 1;
        }
    return Separate(text, at, c);
}

int TMask::Separate(QString& text, int at, QChar c) const  // a separator ends what was begun before it
{
    for (int i = at; i < Size(); i++)
        if (IsLiteral(i)) {
            const QChar literal = places[size_t(i)].literal;
            // Only the first literal from here on counts, but one punctuation mark stands for
            // another: '/' is accepted where '.' is shown.
            if (literal != c && !(c.isPunct() && literal.isPunct()))
                return -1;
            PadDigits(text, i);
            return i + 1;
        }
    return -1;
}

// Characters that Put refuses are dropped and the rest goes on. With "90/90/0000", "1.2.2026"
// becomes "01.02.2026", as each separator pads the digits before it.
QString TMask::Filled(const QString& value) const
{
    QString text = Empty();
    const bool literalsInside = std::any_of(
        places.begin(), places.end(), [](const TPlace& p) { return p.kind == Literal; });
    // Right alignment works by starting later: "42" in "!999" starts at place 1 and shows "_42".
    // With literals in the mask filling starts at the left, since the value's length may or may
    // not include them.
    int at = atRight && !literalsInside ? std::max(0, Size() - int(value.size())) : 0;
    for (QChar c : value) {
        if (at >= Size())
            break;
        if (c == blank || c == ' ')
            at = NextPlace(at) + 1;
        else if (const int next = Put(text, at, c); next >= 0)
            at = next;
    }
    return text;
}

// Open places come out as spaces, so with literals kept the value is as long as the mask. Without
// them the spaces at the end go, and those in front too for a right-aligned mask: "_42" gives
// "42".
QString TMask::Value(const QString& text) const
{
    QString value;
    for (int i = 0; i < Size(); i++)
        if (keepLiterals || !IsLiteral(i))
            value += !IsLiteral(i) && text[i] == blank ? QChar(' ') : text[i];
    if (!keepLiterals)
        while (value.endsWith(' '))
            value.chop(1);
    return !keepLiterals && atRight ? value.trimmed() : value;
}

bool TMask::Complete(const QString& text) const
{
    for (int i = 0; i < Size(); i++)
        if (places[size_t(i)].required && text[i] == blank)
            return false;
    return true;
}

TCustomMaskEdit::TCustomMaskEdit(TComponent* owner, const char* name) : TCustomEdit(owner, name) {}
TCustomMaskEdit::~TCustomMaskEdit() = default;

void TCustomMaskEdit::SetEditMask(const QString& newMask)
{
    if (newMask == editMask)
        return;
    // Must be read first: Text() interprets the shown text by the old mask and the old editMask.
    const QString kept = Text();
    editMask = newMask;
    mask = newMask.isEmpty() ? nullptr : std::make_unique<const TMask>(newMask);
    ShowText(mask ? mask->Filled(IsDateMask() ? DateInTheirs(kept) : kept) : kept.trimmed(), 0);
}

bool TCustomMaskEdit::IsDateMask() const { return editMask.startsWith("!90/90/00"); }

QString TCustomMaskEdit::Text() const
{
    const QString value = mask ? mask->Value(text) : text;
    return IsDateMask() ? DateInOurs(value) : value;
}

void TCustomMaskEdit::SetText(const QString& newText) { SetEditText(IsDateMask() ? DateInTheirs(newText) : newText); }
bool TCustomMaskEdit::IsBlank() const { return mask ? text == mask->Empty() : text.isEmpty(); }
void TCustomMaskEdit::SetEditText(const QString& newText)
{
    // The base class is named because this class's own SetText calls SetEditText and would
    // recurse.
    TCustomEdit::SetText(mask ? mask->Filled(newText) : newText);
}

void TCustomMaskEdit::InsertText(const QString& typed, TInsert how)
{
    if (!mask)
        return TCustomEdit::InsertText(typed, how);
    // Ten characters are enough for the date, so a time copied along with it is ignored.
    if (how == TInsert::Pasted && IsDateMask())  // "2026-02-01", as many programs copy it
        if (const QDate day = QDate::fromString(typed.trimmed().left(10), Qt::ISODate); day.isValid())
            return InsertText(DateInTheirs(day.toString("dd.MM.yyyy")));
    // All work is done on a copy. If a typed character is refused, the shown text and the
    // selection stay as they were.
    QString changed = SelLength() ? mask->Blanked(text, SelStart(), SelStart() + SelLength()) : text;
    int at = SelStart();
    for (QChar c : typed)
        if (how == TInsert::Typed && c.isPunct() && at == mask->NextPlace(at) && (at == 0 || mask->IsLiteral(at - 1))
            && !mask->Takes(at, c))
            return;  // a separator, but nothing was begun before it
        else if (const int next = mask->Put(changed, at, c); next >= 0)
            at = next;
        else if (how == TInsert::Typed)
            return;
    // A separator typed over its own literal changes only the caret, which is reason enough to go
    // on. CanModify is asked last, when there is something to do.
    if ((changed != text || at != SelStart()) && CanModify())
        Replace(0, int(text.size()), changed, at);
}

// Deleting opens places and keeps the length. Without a selection literals are stepped over:
// Backspace at 3 in "05.__" clears the 5 and puts the caret at 1. With a mask, word has no effect.
void TCustomMaskEdit::DeleteText(bool forward, bool word)
{
    if (!mask)
        return TCustomEdit::DeleteText(forward, word);
    int from = SelStart(), to = from + SelLength(), newCaret = from;
    if (from == to) {
        from = forward ? mask->NextPlace(from) : mask->PlaceBefore(from);
        if (from < 0 || from >= mask->Size())
            return;
        to = from + 1;
        newCaret = from;
    }
    if (const QString changed = mask->Blanked(text, from, to); changed != text) {
        if (CanModify())
            Replace(0, int(text.size()), changed, newCaret);
    } else {
        // The place was open already, so only the caret moves. Repeated Backspace thus walks back
        // over open places.
        SetSelStart(newCaret);
    }
}

void TCustomMaskEdit::SetDroppedDown(bool on)
{
    // Closing is possible in any state; the conditions apply to opening alone.
    if (on == droppedDown || (on && (!IsDateMask() || !Usable() || ReadOnly())))
        return;
    droppedDown = on;
    Changed(TChange::Dropped);
}

void TCustomMaskEdit::PickDate(QDate date)
{
    // With everything selected, InsertText blanks the old date before it writes the new one.
    SelectAll();
    InsertText(DateInTheirs(date.toString("dd.MM.yyyy")), TInsert::Pasted);
    SelectAll();
}

bool TCustomMaskEdit::KeyAction(uint16_t key, unsigned shift)
{
    if (key != VK_DOWN || shift != ssAlt || !IsDateMask())
        return TCustomEdit::KeyAction(key, shift);
    // The key counts as used even if the calendar stays closed, as in a read-only field.
    SetDroppedDown(true);
    return true;
}

// An untouched mask passes even if it has required places; one begun must have all of them filled.
void TCustomMaskEdit::ValidateEdit() const
{
    if (mask && text != mask->Empty() && !mask->Complete(text))
        throw std::invalid_argument("Eksik giriş: " + text.toStdString());
}
