// The lines of a card in cells: what each shows, how it is typed into, and where Enter goes.
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/branches.h"
#include "module/core/settings/number_settings.h"
#include "module/core/sql/dialect.h"
#include "platform/ui/layout/layout.h"
#include "platform/ui/questions.h"
#include "suite/cards/card_form.h"
#include "suite/cards/card_lines.h"
#include "suite/cards/card_lookups.h"
#include "suite/cards/card_values.h"
#include <QScopedValueRollback>

// The kind of number is the index into the settings, so ndstNone has to be sorted out before the
// array is read.
static int DecimalsOf(const TCardField& field)  // -1: all that it has
{
    return field.nds == ndstNone || field.exact ? -1 : int(GetNDSVal()[field.nds]);
}

// Grid column 0 holds the line number, and columns[n] describes grid column n + 1. Each push_back
// therefore needs its AddColumn in the same order, since the other methods find the field of a
// cell by col - 1.
void TCardLines::SetUpGrid()
{
    Izgara->SetColWidths(0, 34);
    for (size_t i = 0; i < def.fields.size(); i++) {
        const TCardField& field = def.fields[i];
        // A field left out here still has its place in the values of each line, because those are
        // indexed by field and not by grid column. This is settled once, when the grid is set up.
        if (!field.label || (!qstrcmp(field.column, "SUBE_KODU") && !HasBranches())
            || (field.detail && def.detailed && !def.detailed()))
            continue;
        const QString title = InvoiceText(field.label).remove('&');
        columns.push_back({i, false});
        // The wider of the two wins: 12 characters ask for 96 pixels, but a title of 100 pixels
        // needs 116.
        Izgara->AddColumn(title, std::max(field.chars * 8, TextWidth(title) + 16),
            field.nds == ndstNone ? taLeftJustify : taRightJustify);
        if (field.named) {
            // The name shares the field index of its code, and only isName tells the two columns
            // apart. It cannot be typed into, so its column is disabled.
            columns.push_back({i, true});
            Izgara->AddColumn(Msg(30196, "Description"), 200).ColEnabled = false;
        }
    }
    // FindEditor picks the control for a cell, GetCell fills it, SetCell takes over what was typed
    // and CellDone moves on. They share the member given, the text with which the editor began.
    Izgara->OnFindControl = Method(this, &TCardLines::FindEditor);
    Izgara->OnGetDataValue = Method(this, &TCardLines::GetCell);
    Izgara->OnSetDataValue = Method(this, &TCardLines::SetCell);
    Izgara->OnCellDone = Method(this, &TCardLines::CellDone);
    Izgara->OnKeyDown = Method(this, &TCardLines::GridKeyDown);
    for (TWinControl* editor : std::initializer_list<TWinControl*>{Metin, Sayi, Secim, KodPnl})
        editor->SetVisible(false);
    Sayi->TypeOfField = taDouble;
    Secim->SetStyle(csDropDownList);
    KodRehBtn->LUCustomEdit = Kod.get();
}

QString TCardLines::CellText(size_t line, const TColumn& column) const
{
    const TCardField& field = def.fields[column.field];
    const QVariant& value = lines[line].values[column.field];
    // This test comes first because the name column has the same field as the code column. Names
    // and codes are both kept under the table and the value, so equal codes of two tables do not
    // collide.
    if (column.isName)
        return names.value(QString(field.lookup->table) + ' ' + value.toString());
    // Such a field stores an id, and the user sees the code that belongs to it.
    if (field.lookup && field.lookup->id)
        return codeOf.value(QString(field.lookup->table) + ' ' + value.toString());
    return ShownValue(field, Satirlar->FieldByName(field.column).DataType(), value, DecimalsOf(field));
}

void TCardLines::ShowLine(size_t line)
{
    // The last entry of lines is the empty one that waits for typing. With three entries the rows
    // show 1, 2 and *.
    QStringList texts{line + 1 < lines.size() ? QString::number(line + 1) : "*"};
    for (const TColumn& column : columns)
        texts += CellText(line, column);
    Izgara->SetRows(int(line) + 1, texts);
}

void TCardLines::ShowLines()
{
    Izgara->SetDataRowCount(int(lines.size()));
    for (size_t line = 0; line < lines.size(); line++)
        ShowLine(line);
}

// The page comes to the front before the focus is set, as a control on a hidden page cannot take
// it.
void TCardLines::Start()
{
    ShowPageOf(this);
    Izgara->SelectAndFocusCell(Izgara->FixedRows() + Count(), Izgara->FixedCols());
}

// --- a cell that is typed into

TWinControl* TCardLines::EditorOf(const TCardField& field) const
{
    // The order of the tests decides: a field with choices gets the drop-down list even if it has
    // a lookup too, and a lookup goes before a kind of number.
    if (field.tick || !field.choices.empty())
        return Secim;
    if (field.lookup)
        return KodPnl;
    return field.nds != ndstNone ? static_cast<TWinControl*>(Sayi) : Metin;
}

// KodPnl is only the panel around the code; the text itself is in Kod.
QString TCardLines::TypedText(const TCardField& field) const
{
    TWinControl* editor = EditorOf(field);
    return TypedIn(editor == KodPnl ? *Kod : *editor);
}

void TCardLines::FindEditor(TComponent*, int col, TWinControl*& editor)
{
    // Column 0 has no entry in columns, so it is ruled out before the index is used. When nothing
    // fits, editor is left as it came, and a caller must start it at nullptr.
    if (col > 0 && !columns[size_t(col - 1)].isName && !FieldOfCell(col).readOnly)
        editor = EditorOf(FieldOfCell(col));
}

void TCardLines::GetCell(TComponent*, int col, int row, const QString& text)
{
    // Filling the editor changes its text too. While opening is set, IsTyping says no, and the
    // record is not marked as changed by a mere visit to the cell.
    const QScopedValueRollback noTyping(opening, true);
    const TCardField& field = FieldOfCell(col);
    const TField& stored = FieldOf(field);
    TWinControl* editor = EditorOf(field);
    if (editor == Secim) {
        Secim->Items.Clear();
        for (const char* answer : {"E", "H"})
            if (field.tick)
                Secim->Items.Add(ShownValue(field, ftString, answer));
        for (const TCardChoice& choice : field.choices)
            Secim->Items.Add(InvoiceText(choice.label));
        Secim->SetItemIndex(Secim->Items.IndexOf(text));
    } else if (editor == Sayi) {
        Sayi->NDSType = field.exact ? ndstNone : field.nds;
        // For an exact field DecimalsOf gives -1, which becomes 0 here, next to ndstNone as its
        // kind.
        Sayi->Decimal = std::max(DecimalsOf(field), 0);
        Sayi->SetText(text);
        Sayi->SelectAll();
    } else {
        TKorEdit& edit = editor == Metin ? *Metin : *Kod;
        // One editor serves many columns, so mask and length are set anew each time. Otherwise the
        // mask of a date would stay for the next text column.
        Metin->SetEditMask(IsDateFieldType(stored.DataType()) && !field.time ? GetDateEditMask() : QString());
        edit.MaxLength = stored.DataType() == ftString ? stored.Size() : 0;
        if (editor == KodPnl) {
            // The picker offers only codes that fit this line: those of the lines above, or those
            // in the group of the line. In a price list, YAPKOD is thus picked within the STOKKODU
            // of the same row.
            TPickerRequest codes = PickerOf(*field.lookup, InvoiceText(field.label));
            if (field.lookup == def.below)
                codes.restriction = {LinesAbove(card), {}};
            else if (field.groupField)
                codes.restriction = CodesWithin(*field.lookup, GroupOf(field, lines[size_t(row - 1)]));
            SetLookup(*KodRehBtn, codes);
        }
        edit.SetText(text);
        edit.SelectAll();
    }
    // Read back from the editor and not copied from text, since the editor may show it in its own
    // form. Later comparisons then find a difference only if somebody typed.
    given = TypedText(field);
}

bool TCardLines::IsTyping() const
{
    return Izgara->ActiveControl() && !opening && TypedText(FieldOfCell(Izgara->Col())) != given;
}

// From the first letter on the record can be saved.
void TCardLines::EditorChange(TComponent*)
{
    if (IsTyping())
        OnChanged(this);
}

void TCardLines::GiveUpCell()
{
    if (!Izgara->ActiveControl())
        return;
    // This goes before the editor is closed: what stands in it now counts as unchanged, so SetCell
    // finds nothing to take over.
    given = TypedText(FieldOfCell(Izgara->Col()));
    Izgara->ClearActiveControl();
}

// What was typed counts wherever the user goes next; a refused value keeps him here, where Esc gives it up.
void TCardLines::EditorExit(TComponent*)
{
    const TCardField& field = FieldOfCell(Izgara->Col());
    const QString text = TypedText(field);
    if (text != given) {
        // There are two ways to be refused: the text cannot be read as a value of this field, or
        // the value is readable but Fault objects to it on this line.
        std::optional<QVariant> value = Typed(field, text);
        if (const QString why = value ? Fault(field, *value, lines[size_t(Izgara->Row() - 1)]) : NotValid(field, text);
            !why.isEmpty()) {
            ShowMessageDialog(InvoiceText(field.label).remove('&') + ": " + why, mkWarning);
            TWinControl* editor = EditorOf(field);
            (editor == KodPnl ? Kod.get() : editor)->SetFocus();
            return;
        }
    }
    Izgara->ClearActiveControl();
}

void TCardLines::SetCell(TComponent*, int col, int row, QString& text)
{
    const TCardField& field = FieldOfCell(col);
    const size_t line = size_t(row - 1);
    if (const QString typed = TypedText(field); typed != given) {
        // value() throws if the text cannot be read, so this counts on EditorExit having held back
        // such text.
        QVariant value = Typed(field, typed).value();
        Fault(field, value, lines[line]);  // gives an account the form of the chart
        // This must be known before Accept, which may add the next empty line and so change the
        // size. The member begun keeps the answer for LineNamed.
        const bool begins = begun = line + 1 == lines.size();
        Accept(line, columns[size_t(col - 1)].field, value);
        if (begins) {
            // The hook runs before the line is shown, so that what it changes, such as the
            // currency in a price list, appears at once.
            if (auto* form = dynamic_cast<TCardForm*>(Form()); form && def.begun)
                def.begun(*form, int(line));
            Izgara->SetDataRowCount(int(lines.size()));
            ShowLine(line + 1);
        }
        ShowLine(line);
        Touch();
    }
    text = Izgara->Cells(col, row);
}

// --- keys

void TCardLines::GridKeyDown(TComponent*, uint16_t& key, unsigned shift)
{
    if (shift)
        return;
    if (key == VK_RETURN) {
        key = 0;
        CellDone(Izgara->Col(), Izgara->Row());
    } else if (key == VK_F2 && FieldOfCell(Izgara->Col()).lookup) {
        key = 0;
        // The cell must be open before the click, because GetCell is what gives the button its
        // lookup.
        Izgara->MakeCellReadyToUse(Izgara->Col(), Izgara->Row());
        KodRehBtn->Click();
    }
}

int TCardLines::LineNamed(int line)
{
    const TLine& one = lines[size_t(line)];
    const auto isCode = [](const TCardField& field) { return field.once; };
    const bool alone = def.detailed ? !def.detailed() : std::ranges::count_if(def.fields, isCode) == 1;
    // The exchange stands first so that begun is reset whatever the other tests say. A line is
    // sent elsewhere only once, right after it was begun.
    if (!std::exchange(begun, false) || !alone || !def.fields[0].once)
        return line;
    int same = 0;
    // The loop needs no bound, as it meets the line itself at the latest.
    while (CodesOf(lines[size_t(same)]) != CodesOf(one))
        same++;
    return same;
}

void TCardLines::CellDone(int col, int row)
{
    TWinControl* editor = nullptr;
    int next = col;
    // Names and read-only fields give no editor and are passed over. If editor is still null
    // afterwards, the row has no further cell to type into.
    while (!editor && ++next < Izgara->ColCount())
        FindEditor(nullptr, next, editor);
    const bool atStart = col == 1 || FieldOfCell(col).starts, mayStart = editor && FieldOfCell(next).starts;
    // Enter on the untouched last line means that there are no more lines. Once something was
    // typed there, SetCell has added another entry, and the row is no longer the last.
    if (size_t(row) == lines.size() && atStart && !mayStart)
        return OnDone(this);
    if (const int named = col == 1 ? LineNamed(row - 1) : row - 1; named != row - 1) {
        // The line just begun is a double. It goes, all rows are drawn again, and the user goes on
        // in the line that was there before.
        lines.erase(lines.begin() + row - 1);
        ShowLines();
        row = named + 1;
    }
    // After the last cell comes the first one of the next row, but never a row beyond the empty
    // line.
    if (editor)
        Izgara->MoveTo(next, row);
    else
        Izgara->MoveTo(Izgara->FixedCols(), std::min(row + 1, int(lines.size())));
}
