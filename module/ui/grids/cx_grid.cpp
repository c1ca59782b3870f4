/*
 * Fills a grid from a list of objects or from a query and adds what the lists of the module share:
 * typed cell editors, a text for the empty state, the common menu, stored layouts, export and
 * paste. Either way of binding first makes the columns, then shows the rows and last applies the
 * stored layout, because a layout only fits columns that exist. The kinds of the number columns
 * are remembered by column, so their decimals can be renewed from the session later. The menu gets
 * functions that call back into the grid, and printing and export first read the rows still to
 * come.
 */
#include "module/ui/grids/cx_grid.h"
#include "module/core/format/dates.h"
#include "module/core/session/session.h"
#include "module/core/settings/number_settings.h"
#include "module/core/text/text.h"
#include "module/ui/controls/edits.h"
#include "module/ui/controls/number_typing.h"
#include "module/ui/framework/base_form.h"
#include "module/ui/framework/status_notice.h"
#include "module/ui/framework/user_values.h"
#include "module/ui/grids/grid_menu.h"
#include "module/ui/grids/grid_print.h"
#include "module/ui/grids/query_rows.h"
#include "platform/base/errors.h"
#include "platform/system/error_log.h"
#include "platform/ui/clipboard.h"
#include "platform/ui/form.h"
#include "platform/ui/grid/cell_editor.h"
#include "platform/ui/grid/grid_export.h"
#include "platform/ui/grid/left_out.h"
#include "platform/ui/questions.h"

namespace {
// Until the user changes something, the editor gives back exactly the text it was given. A time
// that the date mask has no room for is therefore not lost when a cell is merely opened and left.
class TDateOfCell : public TKorMaskEdit {
public:
    explicit TDateOfCell(TComponent* owner) : TKorMaskEdit(owner) { SetEditMask(GetDateEditMask()); }
    void SetText(const QString& text) override  // as the cell shows it, perhaps with a time
    {
        shown = text;
        SetEditText(text);
    }
    QString Text() const override
    {
        // After a change there are three results: a text that can be completed to a date comes
        // back in the common date form, a blank mask as an empty text, and everything else as it
        // was typed, so that a wrong entry does not turn into an empty cell.
        const auto date = CompleteDate(EditText(), Today());
        return !Modified ? shown : date ? ValueTexts.Date(*date) : IsBlank() ? QString() : EditText();
    }
private:
    QString shown;
};
}

// Numbers and dates are typed into cells as into fields.
static const bool cellEditor = [] {
    // The hook is set while the program starts; the static bool exists only to run this once.
    // Columns that are neither dates nor numbers get null here.
    NewCellEditor = [](TWinControl& grid, const TGridCol& col) -> TWinControl* {
        if (col.Kind == gcDate)
            return new TDateOfCell(&grid);
        if (!col.Numeric())
            return nullptr;
        auto* edit = new TKorEdit(&grid);
        // A column with 2 decimals gives taDouble and Decimal 2, one with 0 decimals gives
        // taInteger and Decimal 0, and a negative count becomes 0 below. Comma follows the kind
        // alone, so a column that is not gcInteger has it even with 0 decimals.
        const bool whole = col.Kind == gcInteger || col.Decimals == 0;
        edit->TypeOfField = whole ? taInteger : taDouble;
        edit->MaxLength = 18;
        edit->Comma = col.Kind != gcInteger;
        edit->Loaded();
        edit->Decimal = whole ? 0 : std::max(col.Decimals, 0);
        edit->NDSOndalikTipi = col.Zeros;
        return edit;
    };
    return true;
}();

TKorvanCxGrid::TKorvanCxGrid(TComponent* owner, const char* name) : TGridControl(owner, name)
{
    MultiSelect = true;
    Rare().OnContextPopup = Method(this, &TKorvanCxGrid::ContextPopup);
    // A row may go unless a handler of OnDataDelete clears the flag. Capturing the grid is
    // possible because the list of objects is a member and ends with it.
    objects.MayDelete = [this](void* row) {
        bool allowed = true;
        OnDataDelete(row, allowed);
        return allowed;
    };
}

void TKorvanCxGrid::Loaded()
{
    TGridControl::Loaded();
    RefreshNumbers();
}

// Of the button that fills the first list of its form; the others show what belongs to a row of that one.
static QString FillingButton(const TKorvanCxGrid& grid)
{
    static constexpr int words[] = {31508, 28034, 4621, 39859, 42251};
    const auto controls = grid.Form() ? grid.Form()->TabOrderList() : std::vector<TWinControl*>();
    // Only the first visible grid in tab order gets a caption; for the others, and for a grid
    // without a form, the result is empty. Captions are compared without '&', so a different
    // access key does not matter.
    const auto first = std::ranges::find_if(controls,
        [](const TWinControl* control) { return dynamic_cast<const TKorvanCxGrid*>(control) && control->Showing(); });
    if (first == controls.end() || *first != &grid)
        return {};
    for (const TWinControl* control : controls)
        if (const auto* button = dynamic_cast<const TButton*>(control); button && button->Showing())
            if (const QString caption = QString(button->Caption()).remove('&');
                std::ranges::any_of(words, [&](int word) { return InvoiceText(word).remove('&') == caption; }))
                return caption;
    return {};
}

// No list is blank: it says that nothing is there, and how to go on.
void TKorvanCxGrid::Draw(const TDrawCell& cell) const
{
    TGridControl::Draw(cell);
    // The text appears only when no row is shown, columns exist and no more rows are on their way;
    // otherwise it would flash up while a list is still loading.
    if (View().RowCount() || !View().ColCount() || View().Rows().More())
        return;
    const QString button = FillingButton(*this);
    // The text starts below the title line, the filter row and the group box, and ends above the
    // totals. With a filter row and a group box, top is 24 * 2 + 32 = 80; at a height of 300 with
    // totals, end is 276. A grid too low for this gets a height of 1, not a negative one.
    const int top = 24 * (1 + FilterRow()) + 32 * GroupBox(), end = Height() - 24 * View().HasTotals();
    cell({0, top, Width() + 1, std::max(end - top, 0) + 1},  // its lines are out of sight
        {.text = View().Rows().Count() ? Msg(20116, "The filter hides all rows.")
                : !WhenEmpty.isEmpty() ? WhenEmpty
                : button.isEmpty()     ? Msg(20117, "Nothing is listed here.")
                                       : Msg(20118, "Nothing is listed. Choose").arg(button),
            .alignment = taCenter,
            .grey = true});
}

// The form may have given the grid a menu of its own meanwhile.
void TKorvanCxGrid::ContextPopup(TComponent*, int, int, bool&)
{
    if (Tag <= -9999)  // a small list inside another tool
        return;
    // The items are added once to each menu; afterwards only the check marks are renewed. The test
    // for null matters, since a grid that has no menu yet would otherwise equal the empty
    // reference and never get one.
    if (extended && extended == PopupMenu())
        return ShowGridMenuStates(*this);
    // The functions are gathered when a menu is first extended. PasteKeys and SaveLayoutEnable
    // must be set before that, because a later change adds no item to the same menu.
    TGridCommands commands{.toExcel = [this] { SendToExcel(); },
        .group = [this] { SetGroupBox(!GroupBox()); },
        .fit = [this] { BestFit(); },
        .filter = [this] { SetFilterRow(!FilterRow()); },
        .paste = {},
        .saveLayout = {},
        .standardLayout = {},
        .print =
            [this] {
                View().ReadAll();
                BeforeExport();
                PrintGrid(View(), Form() ? Form()->Caption() : QString());
            },
        .grouped = [this] { return GroupBox(); },
        .filtered = [this] { return FilterRow(); }};
    if (!PasteKeys.isEmpty())
        commands.paste = [this] { PasteSelections(); };
    if (SaveLayoutEnable) {
        commands.saveLayout = [this] { SaveLayoutGrid(); };
        commands.standardLayout = [this] { DeleteLayoutGrid(); };
    }
    AddGridMenu(*this, std::move(commands));
    extended = PopupMenu();
    PopupPrepared(*extended);
}

void TKorvanCxGrid::Remark(const QString& text) { TellInStatusLine(*this, text); }

// --- rows

void TKorvanCxGrid::AddColumns(const std::vector<TGridField>& fields)
{
    // The first call wins: binding another list keeps the columns that are there, with their
    // widths and number kinds.
    if (View().ColCount())
        return;
    int slot = 0;
    const auto* form = dynamic_cast<const TBasisKorForm*>(Form());
    const int catalogue = form ? form->KorvanModul : -1;
    for (const TGridField& field : fields) {
        // A message number comes before a fixed text, and a fixed text before the bare name of the
        // field.
        const QString caption = field.show.msg
            ? GetModuleMessageText(field.show.msg, catalogue).remove('&')
            : QString::fromUtf8(field.show.text ? field.show.text : field.name);
        SetNumberKind(View().AddCol(field, slot++, caption), field.show.nds);
    }
}

void TKorvanCxGrid::UseObjects()
{
    AddColumns(objects.Fields());
    View().SetRows(&objects);
    // Small lists inside another tool, with a Tag of -9999 or less, load no stored layout, just as
    // they get no common menu.
    if (SaveLayoutEnable && Tag > -9999)
        LoadLayoutGrid();
}

void TKorvanCxGrid::BindToQuery(TXQuery& query)
{
    View().BeginUpdate();
    Memory().Clear();
    View().SetRows(&Memory());
    AddFieldColumns(View(), query);
    // The query is read to its end first, so that RowCount() below is final and the memory rows
    // can be reserved in one go. The values are then copied column by column.
    while (query.ReadOn())
        ;
    Memory().Reserve(query.RowCount());
    for (int i = 0; i < View().ColCount(); i++) {  // the query's own row stays where it is
        TGridCol& col = View().Cols(i);
        // A column whose field is not in the query gets a negative index, and its cells are filled
        // with empty values.
        const int field = FieldIndex(query, col.Field);
        for (int rec = 0; rec < query.RowCount(); rec++) {
            const QVariant value = field < 0 ? QVariant() : query.RowValue(rec, field);
            // A tick column stores a real bool: "E" or a true bool gives true, everything else, an
            // empty value included, gives false.
            Memory().Set(rec, col,
                col.Kind == gcCheck
                    ? QVariant(value == QVariant("E") || (value.typeId() == QMetaType::Bool && value.toBool()))
                    : value);
        }
    }
    View().Refresh();
    View().EndUpdate();
    if (SaveLayoutEnable)
        LoadLayoutGrid();
}

int TKorvanCxGrid::RowCount() const
{
    View().ReadAll();
    return View().Rows().Count();
}

void TKorvanCxGrid::DblClick()
{
    const int rec = FocusedRecord();
    // The controls are kept by the address of their column, so the column is looked up in the view
    // before its address is used. A control that no longer exists is passed over.
    for (auto control = controls.begin(); rec >= 0 && control != controls.end(); ++control)
        if (*control && View().IndexOf(control.key()) >= 0) {
            if (OnSetControlValues)
                OnSetControlValues(this, control->get(), View().Value(rec, *control.key()));
            else
                (*control)->SetText(View().Text(rec, *control.key()));
        }
    // The inherited handling comes last, when the controls already hold the values of the row.
    TGridControl::DblClick();
}

QVariant TKorvanCxGrid::GetCells(int col, int row) const
{
    if (View().Group(row))
        return 0;
    // A shown row is turned into its record here. No record, or a column out of range, gives an
    // empty value and no error.
    const int rec = View().Record(row);
    return rec < 0 || col < 0 || col >= View().ColCount() ? QVariant() : View().Value(rec, View().Cols(col));
}

// Takes a record where GetCells takes a shown row: with a filter, shown row 0 may be record 7. The
// column is not checked and must exist.
void TKorvanCxGrid::SetCells(int col, int rec, const QVariant& value) { View().SetValue(rec, View().Cols(col), value); }

void TKorvanCxGrid::CheckAll(TGridCol& col, bool on)
{
    View().BeginUpdate();
    // Walks a copy, so the loop does not depend on the list of records staying the same while
    // values are written.
    for (int rec : std::vector(View().Records()))
        View().SetValue(rec, col, on);
    View().EndUpdate();
}

void TKorvanCxGrid::SetNumberKind(TGridCol& col, TNDSType kind)
{
    // Columns without a kind keep the decimals they were designed with, which lets RefreshNumbers
    // pass all columns through here.
    if (kind == ndstNone)
        return;
    kinds[&col] = kind;
    col.Decimals = GetNDSVal()[kind];
    col.Zeros = GetNDSOndalikTipi();
}

void TKorvanCxGrid::RefreshNumbers()
{
    for (int i = 0; i < View().ColCount(); i++)
        SetNumberKind(View().Cols(i), kinds.value(&View().Cols(i), ndstNone));
}

// --- layout and menu

QString TKorvanCxGrid::LayoutKey() const
{
    const TBasisClass* session = CurrentSession();
    const TForm* form = Form();
    // Each program has its own layout for the same form; without a session the key ends in
    // "_-1_-1". Renaming the grid, its class or the form leaves older layouts unread under their
    // old key.
    return QString("%1_%2_%3_%4_%5")
        .arg(ClassName(), Name(), form ? form->ClassName() : QString())
        .arg(session ? session->Module() : -1)
        .arg(session ? session->Program() : -1);
}

void TKorvanCxGrid::SaveLayoutGrid() { TUserValues::Write(LayoutKey(), LayoutKey(), Layout()); }

bool TKorvanCxGrid::LoadLayoutGrid()
{
    const QString layout = TUserValues::Read(LayoutKey(), LayoutKey());
    // Two outcomes leave here: nothing stored gives false, an applied layout gives true. Only a
    // stored layout that does not fit goes on to the log.
    if (layout.isEmpty() || SetLayout(layout))
        return !layout.isEmpty();
    LogError("Grid layout " + LayoutKey(),
        "It was made for other columns or is damaged; the list opens as it was designed.");
    return false;
}

void TKorvanCxGrid::DeleteLayoutGrid()
{
    TUserValues::Delete(LayoutKey(), LayoutKey());
    LayoutDeleted();
}

void TKorvanCxGrid::SendToExcel(const char* type)
{
    // Stays empty without a handler, and then the user's own right decides. With a handler it
    // starts as true, and the handler may clear it.
    std::optional<bool> allowed;
    if (OnExcelExportRightCheck)
        OnExcelExportRightCheck(this, allowed.emplace(true));
    ::SendToExcel(
        [this](const QString& file) {
            // Runs only after the right was granted, so a refused export does not read the
            // remaining rows.
            View().ReadAll();
            BeforeExport();
            ExportGrid(View(), file, Form() ? Form()->Caption() : QString());
        },
        allowed, type);
}

void TKorvanCxGrid::PasteSelections()
{
    const auto titles = [this](const QStringList& fields) {
        QStringList captions;
        for (const QString& field : fields)
            if (const TGridCol* col = View().FindCol(field))
                captions += col->Caption;
        return "\n--> " + captions.join(", ");
    };
    if (!Editable || !TClipboard::HasText())
        return;
    ShowMessageDialog(GetModuleMessageText(-7529) + titles(PasteKeys)
            + (PasteValues.isEmpty() ? QString() : '\n' + GetModuleMessageText(-7530) + titles(PasteValues)),
        mkNotice);
    const qsizetype lines = qsizetype(TClipboard::Rows().size());
    const int found = PasteFromClipboard();
    ShowMessageDialog(QString("%1\n%2 %3\n%4 %5")
                          .arg(GetModuleMessageText(-4593), GetModuleMessageText(-7531))
                          .arg(lines)
                          .arg(GetModuleMessageText(-7532))
                          .arg(found),
        mkNotice);
}

int TKorvanCxGrid::PasteFromClipboard()
{
    if (!Editable || PasteKeys.isEmpty())
        return 0;
    // Both sides of the comparison are joined by tabs and put in upper case: "ab1" and "x" become
    // "AB1", tab, "X". Each name in PasteKeys needs a column, since a missing one shortens this
    // key but not that of the line.
    auto key = [this](int rec) {
        QStringList texts;
        for (const QString& name : PasteKeys)
            if (const TGridCol* col = View().FindCol(name))
                texts += View().Text(rec, *col).trimmed();
        return UpperCaseForDB(texts.join('\t'));
    };
    QHash<QString, int> records;
    // All records take part, also those the filter hides, and RowCount() reads the ones still to
    // come.
    for (int rec = RowCount() - 1; rec >= 0; rec--)  // of equal keys the first one
        records[key(rec)] = rec;
    TLeftOut leftOut;
    size_t line = 0;
    // False when the column is missing, is read-only or is refused by OnEditing. A text that is no
    // number is noted and the old value is written back, which still counts as stored. The line
    // counter has already moved on, so the first line is reported with index 0.
    auto store = [&](int rec, const QString& name, QVariant value) {
        TGridCol* col = View().FindCol(name);
        bool allowed = col && col->Editable;
        if (allowed)
            OnEditing(this, rec, col, allowed);
        if (allowed && col->Numeric()) {
            const auto number = ValueTexts.ParseNumber(TClipboard::NumberIn(value.toString()));
            if (!number)
                leftOut.Cell(line - 1, col->Caption, value.toString());
            value = number ? QVariant(*number) : View().Value(rec, *col);
        }
        if (allowed)
            View().SetValue(rec, *col, value);
        return allowed;
    };
    int found = 0;
    View().BeginUpdate();
    for (const QStringList& fields : TClipboard::Rows()) {
        line++;
        if (fields.size() < PasteKeys.size())
            continue;
        const int rec = records.value(UpperCaseForDB(fields.first(PasteKeys.size()).join('\t')), -1);
        if (rec < 0)
            continue;
        // With a selection column, a line counts only if its mark could be set; without one, every
        // line that found its record counts. The values below are stored in either case.
        found += store(rec, PasteSelectionColumn, true) || PasteSelectionColumn.isEmpty();
        // With 2 keys, the first value is field 2 of the line, counted from 0. A short line leaves
        // the remaining columns alone, and surplus fields are ignored.
        for (int i = 0; i < PasteValues.size() && PasteKeys.size() + i < fields.size(); i++)
            store(rec, PasteValues[i], fields[PasteKeys.size() + i]);
    }
    // Must come before the warning, which leaves the method and would otherwise keep the view in
    // its update.
    View().EndUpdate();
    if (!leftOut.Empty())
        RaiseWarning(leftOut.Text(true));
    return found;
}
