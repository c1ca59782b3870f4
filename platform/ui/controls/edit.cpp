/*
 * Keeps the text, caret, selection and undo steps of the text controls and the memo. What the user
 * types, pastes or deletes passes through InsertText or DeleteText, which ask CanModify, on to
 * Replace, which notes an undo step, shows the text, sets Modified and calls Change. The program's
 * SetText asks no leave, notes no step and clears Modified. TMemo keeps Lines and the text alike
 * in both directions, with moving to stop one from setting off the other again.
 */
#include "platform/ui/controls/edit.h"
#include "platform/base/errors.h"
#include "platform/base/property_table.h"
#include "platform/ui/clipboard.h"
#include "platform/ui/form.h"
#include <QRegularExpression>
#include <QTextBoundaryFinder>

PUBLISH(TTextControl, TWinControl, PAIR(TTextControl, Text), PAIR(TTextControl, ReadOnly),
    FIELD(TTextControl, MaxLength), PAIR(TTextControl, SelStart), PAIR(TTextControl, SelLength),
    PAIR(TTextControl, SelText), PAIR(TTextControl, PasswordChar), PAIR(TTextControl, CharCase),
    PAIR(TTextControl, Alignment), FIELD(TTextControl, AutoSelect), FIELD(TTextControl, Modified),
    FIELD(TTextControl, OnChange))
PUBLISH(TMemo, TCustomEdit,
    PROP(TMemo, "Lines", const_cast<TStrings*>(&c.Lines), c.Lines.Assign(*v.value<TStrings*>())), PAIR(TMemo, WordWrap),
    PAIR(TMemo, ScrollBars), FIELD(TMemo, WantReturns), FIELD(TMemo, WantTabs))

struct TTextControl::TUndo {
    // The text and selection as they were before a change.
    struct TStep {
        QString text;
        int anchor, caret;
    };
    std::vector<TStep> steps;
    int typedAt = -1;  // where the run of typed letters goes on
};

TTextControl::TTextControl(TComponent* owner, const char* name) : TWinControl(owner, name) { parentColor = false; }
// Stands below TUndo because the pointer to it can be destroyed only where the whole type is
// known.
TTextControl::~TTextControl() = default;

void TTextControl::Declare(const TDef& def)
{
    TWinControl::Declare(def);
    MaxLength = def.max;
}

void TTextControl::ShowText(const QString& newText, int newCaret)
{
    const bool changed = newText != text;
    text = newText;
    anchor = caret = std::clamp(newCaret, 0, int(text.size()));
    toTypeOver = false;
    Changed(changed ? TChange::Text : TChange::Caret);
}

void TTextControl::SetText(const QString& newText)
{
    // An equal text changes nothing at all: caret, selection and Modified stay, and no event runs.
    if (newText == text)
        return;
    Modified = false;
    ShowText(newText, int(newText.size()));
    Change();
}

// Qt's case mapping follows no language and would turn "i" into "I". The Turkish pairs are
// therefore replaced beforehand: "ilik" becomes "İLİK", and "ISI" becomes "ısı".
static QString TurkishCase(QString text, bool upper)
{
    if (upper)
        return text.replace(u'i', u'İ').toUpper();
    return text.replace(u'I', u'ı').replace(u'İ', u'i').toLower();
}

QString TTextControl::Cased(const QString& typed) const
{
    return charCase == ecNormal ? typed : TurkishCase(typed, charCase == ecUpperCase);
}

void TTextControl::SetCharCase(TEditCharCase newCase)
{
    charCase = newCase;
    // The text already there is converted as well, and Change runs if that alters it.
    SetText(Cased(text));
}

void TTextControl::SetReadOnly(bool on)
{
    if (on == readOnly)
        return;
    readOnly = on;
    Changed(TChange::Look);
}

// ---- changes by the user

void TTextControl::InsertText(const QString& typed, TInsert how)
{
    if (typed.contains(QChar::Null))  // no database takes it
        RaiseWarning("Yapıştırılan metinde yazıya uygun olmayan bir karakter (NUL) var; metin alınmadı.");
    QString added = Cased(typed);
    if (!MultiLine())  // of a copied column the first line
        added = added.left(
            std::find_if(added.begin(), added.end(), [](QChar c) { return c == '\r' || c == '\n'; }) - added.begin());
    if (MaxLength) {
        // The selection gives way and so counts as room: MaxLength 10, 8 characters and 3 selected
        // leave 5. Text set by the program may be longer than MaxLength, which makes room
        // negative. A typed text that does not fit is refused, a pasted one is cut.
        const int room = MaxLength - int(text.size()) + SelLength();
        if (added.size() > room) {
            if (InsertNumber(added))
                return;
            added = how == TInsert::Typed ? QString() : added.left(std::max(room, 0));
        }
    }
    // CanModify comes last because in a bound control it puts the dataset into edit, which an
    // insertion of nothing should not do.
    if (!added.isEmpty() && CanModify())
        Replace(SelStart(), SelLength(), added, SelStart() + int(added.size()));
}

// The blanks of a number (EGE 2026 000000302, an IBAN) give way before its digits do.
bool TTextControl::InsertNumber(const QString& added)
{
    static const QRegularExpression blank("\\h"), number("^[\\p{L}\\d]{3}\\d+$");  // after a series or a country
    QString before = text.left(SelStart()) + added, after = text.mid(SelStart() + SelLength());
    // remove() changes before itself, so its size is afterwards the caret's place behind the added
    // text, counted without blanks. "EGE 2026 000000302" has 18 characters and fits a MaxLength of
    // 16 as "EGE2026000000302".
    const QString whole = before.remove(blank) + after.remove(blank);
    if (whole.size() > MaxLength || !number.match(whole).hasMatch() || MultiLine() || !passwordChar.isNull())
        return false;
    // Even when CanModify refuses, the answer is true, so that the caller does not go on to insert
    // a cut text.
    if (CanModify())
        Replace(0, int(text.size()), whole, int(before.size()));
    return true;
}

void TTextControl::Replace(int start, int length, const QString& by, int newCaret)
{
    if (!undo)
        undo = std::make_unique<TUndo>();
    // One character that replaces nothing counts as typing. For "abc" typed at 0 the first letter
    // notes a step and sets typedAt to 1; "b" starts at 1 and joins the run, so one Undo takes
    // back all three.
    const bool typing = length == 0 && by.size() == 1;
    if (!typing || undo->typedAt != start) {  // letters typed one after the other are taken back together
        undo->steps.push_back({text, anchor, caret});
        // At most 100 steps are kept; the oldest goes first.
        if (undo->steps.size() > 100)
            undo->steps.erase(undo->steps.begin());
    }
    undo->typedAt = typing ? newCaret : -1;
    QString changed = text;
    changed.replace(start, length, by);
    ShowText(changed, newCaret);
    Modified = true;
    Change();
}

void TTextControl::DeleteText(bool forward, bool word)
{
    int from = SelStart(), to = from + SelLength();
    // Without a selection the neighbouring character or word goes. At the edge of the text Beside
    // returns the caret itself, so there is nothing to delete and CanModify is not asked.
    if (from == to)
        (forward ? to : from) = Beside(caret, forward, word);
    if (from != to && CanModify())
        Replace(from, to - from, QString(), from);
}

int TTextControl::Beside(int from, bool forward, bool word) const
{
    // Grapheme boundaries keep a letter and its combining marks together, so the caret does not
    // land between them.
    QTextBoundaryFinder finder(word ? QTextBoundaryFinder::Word : QTextBoundaryFinder::Grapheme, text);
    finder.setPosition(from);
    auto step = [&] { return int(forward ? finder.toNextBoundary() : finder.toPreviousBoundary()); };
    int at = step();
    // In "ab cd" a word step from 0 passes the boundary at 2, where "ab" ends, and stops at 3,
    // where "cd" begins.
    while (word && at > 0 && at < text.size() && !(finder.boundaryReasons() & QTextBoundaryFinder::StartOfItem))
        at = step();  // over the blanks to the next beginning of a word
    return at < 0 ? from : at;
}

bool TTextControl::CanUndo() const { return undo && !undo->steps.empty(); }
void TTextControl::ClearUndo() { undo = nullptr; }

void TTextControl::Undo()
{
    if (!CanUndo() || !CanModify())
        return;
    // A copy, since the entry is removed next and a handler may clear the whole undo list.
    const auto step = undo->steps.back();
    undo->steps.pop_back();
    undo->typedAt = -1;
    ShowText(step.text, step.caret);
    // ShowText leaves no selection, so the former one is set afterwards.
    Select(step.anchor, step.caret);
    Modified = true;
    Change();
}

void TTextControl::CopyToClipboard() const
{
    if (SelLength() && passwordChar.isNull())
        TClipboard::SetAsText(SelText());
}

void TTextControl::CutToClipboard()
{
    // Hidden text is neither copied nor deleted by a cut. Where CanModify refuses, the selection
    // is still copied but stays in the text.
    if (!SelLength() || !passwordChar.isNull())
        return;
    CopyToClipboard();
    DeleteText(true);
}

// Over a cell of a grid it may be the grid that takes what was copied: rows of a spreadsheet need more than this cell.
void TTextControl::PasteFromClipboard()
{
    if (TForm* form = Form(); form && form->CellKey && Focused()) {
        // The handler may destroy this control or move the focus. In either case nothing is
        // inserted here and the key goes on to the form.
        const TRef<TTextControl> still(this);
        uint16_t key = 'V';
        form->CellKey(key, ssCtrl);
        if (!still || !still->Focused()) {
            form->Key(key, ssCtrl);
            return;
        }
    }
    InsertText(TClipboard::AsText(), TInsert::Pasted);
}

// ---- selection

void TTextControl::Select(int from, int to)
{
    // from becomes the anchor and to the caret, so from may be the greater one. Both are brought
    // within the text.
    const int newAnchor = std::clamp(from, 0, int(text.size())), newCaret = std::clamp(to, 0, int(text.size()));
    toTypeOver = false;
    if (newAnchor == anchor && newCaret == caret)
        return;
    anchor = newAnchor;
    caret = newCaret;
    // Letters typed after the caret has moved begin a new undo step.
    if (undo)
        undo->typedAt = -1;
    Changed(TChange::Caret);
}

void TTextControl::SelectAll()
{
    Select(0, int(text.size()));
    // Set after Select, which clears it.
    toTypeOver = true;
}

void TTextControl::SetSelText(const QString& newText)
{
    QString changed = text;
    const int start = SelStart();
    changed.replace(start, SelLength(), newText);
    // A change by the program: MaxLength, CharCase and CanModify play no part here.
    SetText(changed);
    SetSelStart(start + int(newText.size()));
}

void TTextControl::DoEnter()
{
    if (AutoSelect)
        SelectAll();
    TWinControl::DoEnter();
}

void TTextControl::CharAction(char16_t key)
{
    if (key >= u' ' && key != 127)
        InsertText(QString(QChar(key)));
}

bool TTextControl::KeyAction(uint16_t key, unsigned shift)
{
    // Ctrl with Alt is AltGr, which types characters on many keyboards, so it does not count as
    // Ctrl.
    const bool ctrl = (shift & (ssCtrl | ssAlt)) == ssCtrl, extend = shift & ssShift;
    auto move = [&](int to) {
        Select(extend ? anchor : to, to);
        return true;
    };
    switch (key) {
    case VK_LEFT:
    case VK_RIGHT: {
        const bool forward = key == VK_RIGHT;
        // With a selection a plain arrow key goes to that end of it instead of one character
        // further.
        if (SelLength() && !extend && !ctrl)
            return move(forward ? SelStart() + SelLength() : SelStart());
        return move(Beside(caret, forward, ctrl));
    }
    // At caret 0 the search is skipped, because lastIndexOf takes -1 as the last character. In
    // "ab\ncd" with the caret at 4 the break is found at 2, so Home goes to 3.
    case VK_HOME: return move(MultiLine() && !ctrl ? int(caret ? text.lastIndexOf('\n', caret - 1) + 1 : 0) : 0);
    case VK_END: {
        const int lineEnd = MultiLine() && !ctrl ? int(text.indexOf('\n', caret)) : -1;
        return move(lineEnd < 0 ? int(text.size()) : lineEnd);
    }
    case VK_BACK:
        if (shift & ssAlt)
            return Undo(), true;
        return DeleteText(false, ctrl), true;
    case VK_DELETE:
        // Shift+Del without a selection falls through to a plain delete.
        if (extend && SelLength())
            return CutToClipboard(), true;
        return DeleteText(true, ctrl), true;
    case VK_INSERT:
        if (ctrl)
            return CopyToClipboard(), true;
        return extend && (PasteFromClipboard(), true);
    // Without Ctrl the letter keys answer false and are left unhandled.
    case 'A': return ctrl && (SelectAll(), true);
    case 'C': return ctrl && (CopyToClipboard(), true);
    case 'X': return ctrl && (CutToClipboard(), true);
    case 'V': return ctrl && (PasteFromClipboard(), true);
    case 'Z': return ctrl && (Undo(), true);
    }
    return false;
}

// ---- memo

TMemo::TMemo(TComponent* owner, const char* name) : TCustomEdit(owner, name)
{
    AutoSelect = false;
    Lines.OnChange = [this] { LinesChanged(); };
}

void TMemo::LinesChanged()
{
    if (moving)
        return;
    moving = true;
    // Change runs within this call, finds moving set and leaves Lines alone, but still goes on to
    // the base class.
    SetText(Lines.Text());
    moving = false;
}

void TMemo::Change()
{
    if (!moving) {
        moving = true;
        Lines.SetText(text);
        moving = false;
    }
    TCustomEdit::Change();
}

// The same column some lines further down, or as near to it as the text allows.
static int PlaceBelow(const QString& text, int place, int lines)
{
    const QStringList all = text.split('\n');
    int line = int(text.left(place).count('\n')), start = 0;
    // For "abcd\nxy", place 3 and one line down: column 3, the next line starts at 5 and has 2
    // characters, so the result is 5 + 2 = 7.
    const int column = place - int(place ? text.lastIndexOf('\n', place - 1) + 1 : 0);
    line = std::clamp(line + lines, 0, int(all.size()) - 1);
    for (int i = 0; i < line; i++)
        start += int(all[i].size()) + 1;
    return start + std::min(column, int(all[line].size()));
}

bool TMemo::KeyAction(uint16_t key, unsigned shift)
{
    if (const int lines = key == VK_UP ? -1
            : key == VK_DOWN           ? 1
            : key == VK_PRIOR          ? -8
            : key == VK_NEXT           ? 8
                                       : 0;
        lines && !(shift & (ssCtrl | ssAlt))) {
        // PlaceBelow knows only lines parted by a line break; LineStep, where it is set, answers
        // in its stead.
        const int to = LineStep ? LineStep(Caret(), lines) : PlaceBelow(text, Caret(), lines);
        // The end of the selection where the caret is not, which is the one that stays while Shift
        // extends it.
        const int other = Caret() == SelStart() ? SelStart() + SelLength() : SelStart();
        return Select(shift & ssShift ? other : to, to), true;
    }
    if (key == VK_RETURN && (WantReturns || shift & ssCtrl) && !(shift & ssAlt))
        return InsertText("\n"), true;
    if (key == VK_TAB && WantTabs && !shift)
        return InsertText("\t"), true;
    return TCustomEdit::KeyAction(key, shift);
}
