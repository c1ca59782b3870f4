/*
 * Extends the string grid with described columns, a layout kept for each user, marked rows, a
 * search edit at the titles and a menu for export and printing. Layout and marks go by text and
 * not by position: widths, order and sorting by column title, marks by the contents of the row.
 * KeepLayout names and restores the layout; from then on Press notes the state before a mouse
 * action in the title row, and Lift compares it and saves what changed. A width of -1 stands for a
 * hidden column throughout.
 */
#include "module/ui/grids/str_grid.h"
#include "platform/system/suite_libraries.h"
#include "platform/base/errors.h"
#include "module/core/messages/catalogue.h"
#include "module/core/format/calendar.h"
#include "module/core/format/numbers.h"
#include "module/core/session/session.h"
#include "module/core/settings/number_settings.h"
#include "module/ui/framework/form_services.h"
#include "module/ui/framework/message_numbers.h"
#include "module/ui/framework/neighbours.h"
#include "module/ui/framework/status_notice.h"
#include "module/ui/framework/user_values.h"
#include "module/ui/grids/grid_menu.h"
#include "module/ui/grids/grid_print.h"
#include "platform/base/property_table.h"
#include "platform/ui/clipboard.h"
#include "platform/ui/controls/edit.h"
#include "platform/ui/form.h"
#include "platform/ui/grid/grid_export.h"
#include "platform/ui/layout/layout.h"
#include "platform/ui/controls/menu.h"
#include "platform/ui/people_calendar.h"
#include <QJsonDocument>
#include <QJsonObject>

PUBLISH(TStrGrid, TStringGrid, FIELD(TStrGrid, SelectedRowColor), READ_PROP(TStrGrid, "Text", c.Text()))

// --- columns

void TStrColumn::SetTitle(const QString& text)
{
    title = ResolveCaptionCodes(text);
    // The title is kept even if the grid has no such column yet; only the cell is skipped.
    const int col = index + grid.FixedCols();
    if (col < grid.ColCount())
        grid.SetCells(col, 0, title);
}

int TStrColumn::Width() const { return visible ? grid.ColWidths(index + grid.FixedCols()) : -1; }

void TStrColumn::SetWidth(int width)
{
    // Ignored while the column is hidden, since a real width would bring it back into view.
    if (visible)
        grid.SetColWidths(index + grid.FixedCols(), width);
}

void TStrColumn::SetColVisible(bool on)
{
    if (on == visible)
        return;
    visible = on;
    // A column shown again starts at the default width, not at the one it had before.
    grid.SetColWidths(index + grid.FixedCols(), on ? grid.DefaultColWidth : -1);
}

TStrGrid::TStrGrid(TComponent* owner, const char* name) : TStringGrid(owner, name)
{
    Rare().OnContextPopup = Method(this, &TStrGrid::ContextPopup);
}

// The form may have given the grid a menu of its own meanwhile.
static void ChartCizdir(TStringGrid& grid)
{
    // The library is looked up by name when the chart is asked for, so the grid works without it.
    const auto show = GetModuleDLLProc<void(TBasisClass&, TStringGrid&)>("Grafik", "ShowGridChart");
    if (!show)
        RaiseWarning(Msg(29038, "The chart library is not installed."));
    show(NeededSession(), grid);
}

void TStrGrid::ContextPopup(TComponent*, int, int, bool&)
{
    // The menu that already has the entries is remembered, so they are added once; another menu
    // set by the form later gets them at its first opening.
    if (extended && extended == PopupMenu())
        return;
    const auto sender = [this](const char* type) -> std::function<void()> {
        const auto write = [this](const QString& file) {
            BeforeExport();
            ExportGrid(*this, file, Form() ? Form()->Caption() : QString());
        };
        // Captures by value, because the menu calls this after ContextPopup has returned.
        return [=] { SendToExcel(write, {}, type); };
    };
    // Right-to-left sessions have the classic menu, which names the other office programs too.
    const int culture = CurrentSession() ? CurrentSession()->State().CalismaKulturNumarasi : 0;
    const bool classic = culture == 2 || culture == 6;
    AddGridMenu(*this,
        {.toExcel = sender("xlsx"),
            .group = {},
            .fit = [this] { ApplyBestFit(); },
            .filter = {},
            .paste = {},
            .saveLayout = {},
            .standardLayout = {},
            .chart =
                [this] {
                    BeforeExport();
                    ChartCizdir(*this);
                },
            .toSmartGrid =
                [this] {
                    BeforeExport();
                    ShowSmartGrid(*this);
                },
            .toWord = classic ? sender("doc") : nullptr,
            .toCalc = classic ? sender("xlsx") : nullptr,
            .toWriter = classic ? sender("doc") : nullptr,
            .print =
                [this] {
                    BeforeExport();
                    PrintGrid(*this, Form() ? Form()->Caption() : QString());
                }});
    // Read only after AddGridMenu, so that a menu set during that call is the one remembered.
    extended = PopupMenu();
    PopupPrepared(*extended);
}

TStrColumn& TStrGrid::AddColumn(const QString& title, int width, TAlignment alignment)
{
    const int index = StrColumnCount(), col = index + FixedCols();
    // The first column sets the count outright, which also drops surplus ones: with one fixed
    // column and a count of 5, it becomes 2, and the second column makes it 3.
    if (col >= ColCount() || !index)
        SetColCount(col + 1);
    columns.push_back(std::unique_ptr<TStrColumn>(new TStrColumn(*this, index)));
    TStrColumn& column = *columns.back();
    column.SetTitle(title);
    // Measured after SetTitle, so the resolved title fits even if a smaller width was asked for.
    column.SetWidth(std::max(width, TitleWidth(column.Title())));
    column.Alignment = alignment;
    return column;
}

const TStrColumn* TStrGrid::ColumnAt(int col) const
{
    // Fixed columns, and those beyond the described ones, have no description and give null.
    const int index = col - FixedCols();
    return index >= 0 && index < StrColumnCount() ? columns[size_t(index)].get() : nullptr;
}

void TStrGrid::Loaded()
{
    TStringGrid::Loaded();
    RefreshColumnsNDSValues();
}

void TStrGrid::RefreshColumnsNDSValues()
{
    // The columns hold copies of these settings, so a later change of the settings or of a
    // column's NDSType needs another call. Numbers already written keep their text.
    const TNDSVal decimals = GetNDSVal();
    for (const auto& column : columns) {
        column->NDSOndalikTipi = GetNDSOndalikTipi();
        column->Decimals = decimals[column->NDSType];
    }
}

void TStrGrid::SetNumber(int col, int row, double value)
{
    const TStrColumn* column = ColumnAt(col);
    SetCells(col, row,
        column && column->NDSType ? FormatNDSValue(value, column->Decimals, column->NDSOndalikTipi)
                                  : FormatNDSValue(value, -1));
}

// --- rows

QString TStrGrid::Text() const { return Cells(Col(), Row()); }

void TStrGrid::ClearAllLines()
{
    // Cleared before the count shrinks, because the one row that stays must be empty too.
    for (int row = FixedRows(); row < RowCount(); row++)
        ClearRow(row);
    SetDataRowCount(1);
}

void TStrGrid::RemoveActiveLine()
{
    // The last data row is emptied instead of deleted, so the grid keeps a row to stand on.
    if (DataRowCount() > 1)
        DeleteRow(Row());
    else if (DataRowCount() == 1)
        ClearRow(Row());
}

void TStrGrid::SelectAndFocusCell(int row, int col)
{
    SetFocus();
    SetRow(row);
    SetCol(col);
}

void TStrGrid::ApplyBestFit()
{
    // Only titles are measured, and columns only grow: at width 100, a title of 120 gives 134 and
    // one of 50 changes nothing. Hidden and untitled columns are passed over.
    for (int col = 0; col < ColCount(); col++)
        if (ColWidths(col) >= 0 && !Cells(col, 0).isEmpty())
            SetColWidths(col, std::max(ColWidths(col), TextWidth(Cells(col, 0)) + 14));
}

static const char* const ColumnsKey = "Columns";

// Columns go by their titles: parameters may bring new ones and take others away.
QVariantMap TStrGrid::UserLayout() const
{
    QStringList titles;
    // Goes by place on the screen, which ColAt turns into the column, so the list holds the order
    // the user sees.
    for (int place = FixedCols(); place < ColCount(); place++)
        titles += Cells(ColAt(place), 0);
    return {{"widths", keptWidths}, {"order", titles}, {"sorted", Cells(sortedCol, 0)}, {"down", sortedDown}};
}

void TStrGrid::KeepLayout(const QString& name)
{
    layoutName = name;
    const QVariantMap kept =
        QJsonDocument::fromJson(TUserValues::Read(ColumnsKey, name).toUtf8()).object().toVariantMap();
    keptWidths = kept["widths"].toMap();
    // Hidden columns are left out, as a kept width would show them again.
    for (int col = 0; col < ColCount(); col++)
        if (ColWidths(col) >= 0)
            FitWidth(col, ColWidths(col));

    QStringList titles = Rows(0);
    const QString sorted = kept["sorted"].toString();
    // A title that has gone, or a grid without OnSort, leaves the rows unsorted. OnSort is not
    // called here; only the state is restored.
    sortedCol = OnSort && !sorted.isEmpty() ? int(titles.indexOf(sorted)) : -1;
    sortedDown = kept["down"].toBool();
    // The place advances only for titles that are found: with one fixed column and a kept order A,
    // B, C where B has gone, A moves to 1 and C to 2.
    int place = FixedCols();
    for (const QString& title : ColMoving ? kept["order"].toStringList() : QStringList())
        if (const qsizetype col = titles.indexOf(title, FixedCols()); col >= 0) {
            MoveCol(int(col), place++);
            titles[col] = "\n";  // two columns may have one title
        }
}

void TStrGrid::UserClick(int col, int row)
{
    if (!OnSort || row >= FixedRows() || col < FixedCols() || Cells(col, 0).isEmpty())
        return TStringGrid::UserClick(col, row);
    // Clicks on one title go round in three steps: ascending, descending, unsorted. Another title
    // starts again at ascending.
    const bool again = col == sortedCol;
    sortedCol = again && sortedDown ? -1 : col;
    sortedDown = again && !sortedDown;
    Repaint();
    OnSort(this);
}

void TStrGrid::FitWidth(int col, int width)
{
    // The user's width comes before the one asked for, up to 2000; without one, value gives 0 and
    // the asked width holds.
    const int kept = keptWidths.value(Cells(col, 0)).toInt();
    SetColWidths(col, kept > 0 ? std::min(kept, 2000) : width);
}

void TStrGrid::Press(int x, int y, unsigned shift)
{
    pressedWidths.clear();
    int pressed = 0, row = 0;  // the corner arranges no column: widths that change meanwhile are not the user's choice
    // The resize cursor marks a press on a column's edge, which does count as arranging even among
    // the fixed columns.
    const bool corner = MouseToCell(x, y, pressed, row) && pressed < FixedCols() && CursorAt(x, y) != crSizeWE;
    if (!layoutName.isEmpty() && y < DefaultRowHeight() && !corner) {
        // Taken before the inherited Press, so nothing it does can slip into the "before" state.
        pressedLayout = UserLayout();
        for (int col = 0; col < ColCount(); col++)
            pressedWidths.push_back(ColWidths(col));
    }
    TStringGrid::Press(x, y, shift);
}

void TStrGrid::Lift(int x, int y)
{
    // Emptied at once, so a Lift without a noted Press changes no widths and saves nothing.
    const std::vector<int> before = std::exchange(pressedWidths, {});
    for (int col = 0; col < std::min(ColCount(), int(before.size())); col++)
        if (ColWidths(col) != before[size_t(col)])
            keptWidths[Cells(col, 0)] = ColWidths(col);
    // The inherited Lift runs before the comparison, so an order or sorting changed during it is
    // saved as well.
    TStringGrid::Lift(x, y);
    if (!before.empty() && UserLayout() != pressedLayout)
        TUserValues::Write(
            ColumnsKey, layoutName, QJsonDocument::fromVariant(UserLayout()).toJson(QJsonDocument::Compact));
}

void TStrGrid::CellChanged(int col, int row)
{
    const TStrColumn* column = ColumnAt(col);
    if (column && column->ColMaxWidth && column->ColVisible()) {
        // A ColMaxWidth column grows with its text up to 85% of the grid and never shrinks here:
        // in a grid of 400, a text of 500 wants 514 and gets 340. FitWidth still puts the user's
        // own width first.
        const int wanted = TextWidth(Cells(col, row)) + 14, most = Width() > 0 ? Width() * 85 / 100 : wanted;
        if (wanted > ColWidths(col))
            FitWidth(col, std::min(wanted, std::max(most, ColWidths(col))));
    }
    TStringGrid::CellChanged(col, row);
}

QString TStrGrid::RowKey(int row) const
{
    QString key;
    // Column 0 is not part of the key, and the title row has an empty one. A mark thus follows its
    // row when the order changes, rows with equal cells are marked together, and an edited cell
    // changes the key.
    for (int col = 1; row && col < ColCount(); col++)
        key += Cells(col, row);
    return key;
}

bool TStrGrid::SetRowColor(int row, TColorParam what)
{
    // Row 0 with cpDisable takes away all marks at once and tells whether there were any.
    if (!row && what == cpDisable) {
        const bool any = !marked.isEmpty();
        marked.clear();
        Changed(TChange::Cells);
        return any;
    }
    const QString key = RowKey(row);
    const bool found = marked.contains(key);
    if (what == cpCheck)
        return found;
    // Nothing to do when the row already is as wanted; past this point, found means the mark is to
    // be removed.
    if (found == (what == cpEnable))
        return false;
    if (found)
        marked.remove(key);
    else
        marked.insert(key);
    Changed(TChange::Cells);
    return true;
}

TCellLook TStrGrid::Look(int col, int row) const
{
    TCellLook look = TStringGrid::Look(col, row);
    // The calendar is asked under the form's own session. Only the displayed text is converted;
    // the cell keeps its own.
    if (const SessionScope inForce(Form() ? Form()->session : nullptr); IsFarsiCalendarActive())
        look.text = DateInTheirs(look.text);
    if (!row && col == sortedCol)
        look.sorted = sortedDown ? -1 : 1;
    if (const TStrColumn* column = ColumnAt(col)) {
        look.alignment = column->Alignment;
        // The column's colour fills in only where the inherited look has set none.
        if (look.role == TCellRole::Cell && look.background == clDefault)
            look.background = column->Color;
    }
    // RowKey comes last because it joins the whole row, and this runs for single cells.
    if (look.role == TCellRole::Cell && !marked.isEmpty() && look.color == clDefault && marked.contains(RowKey(row)))
        look.color = SelectedRowColor;
    return look;
}

// A date is spelled out: "5 Şubat 2026 Perşembe".
QString TStrGrid::HintAt(int x, int y) const
{
    int col = -1, row = -1;
    // The cell is read only if the mouse is over a data row, so col and row are valid when their
    // text is used.
    const auto date = MouseToCell(x, y, col, row) && row >= FixedRows() ? ParseDate(Cells(col, row)) : std::nullopt;
    if (!date || Cells(col, row).size() < 10)  // amounts and codes can look like short dates
        return TStringGrid::HintAt(x, y);
    const SessionScope inForce(Form() ? Form()->session : nullptr);
    const QLocale language(
        CurrentSession() && CurrentSession()->State().AktifKorvanDilNo == 1 ? QLocale::English : QLocale::Turkish);
    return language.toString(date->date(), u"d MMMM yyyy dddd", SessionCalendar());
}

// --- the current cell

bool TStrGrid::SelectCell(int col, int row)
{
    const TStrColumn* column = ColumnAt(col);
    // A hidden column and one with ColEnabled off cannot be entered; columns without a description
    // are left to the inherited check.
    return ColWidths(col) != -1 && (!column || column->ColEnabled) && TStringGrid::SelectCell(col, row);
}

bool TStrGrid::KeyAction(uint16_t key, unsigned shift)
{
    if (key == VK_SPACE && !(shift & (ssCtrl | ssShift | ssAlt))) {
        DblClick();
        return true;
    }
    // Only the current cell is copied, and only with Ctrl alone; other combinations go to the
    // inherited handler.
    if (key == 'C' && shift == ssCtrl) {
        TClipboard::SetAsText(Text());
        return true;
    }
    return TStringGrid::KeyAction(key, shift);
}

bool TStrGrid::ShowKorEdit(int x)
{
    int col = -1, row = -1;
    // Height 0 lies in the title row, so x alone picks the column.
    if (!MouseToCell(x, 0, col, row))
        return false;
    if (!KorEdit) {
        auto* edit = new TEdit(this);
        edit->SetParent(this);
        // Chosen once, when the edit is created; an OnKorEditExit set after that is not taken up.
        edit->OnExit = OnKorEditExit ? OnKorEditExit : Method(this, &TStrGrid::SearchExit);
        KorEdit = edit;
    }
    const TBounds title = CellRect(col, 0);
    // SearchExit reads the column from the Tag, since the edit is shared by all columns.
    KorEdit->Tag = col;
    KorEdit->SetText(QString());
    KorEdit->SetBounds(title.x, title.h, title.w, DefaultRowHeight());
    KorEdit->SetVisible(true);
    KorEdit->SetFocus();
    Form()->CellKey = Method(this, &TStrGrid::SearchKey);  // before the form takes Enter and Esc
    TellInStatusLine(*this, Msg(-20044, "%1: type what you look for").arg(Cells(col, 0)));
    return true;
}

void TStrGrid::SearchKey(uint16_t& key, unsigned)
{
    // The handler stays with the form after a search, so the first key pressed elsewhere removes
    // it and passes through untouched.
    if (!KorEdit || !KorEdit->Focused()) {
        Form()->CellKey = {};
        return;
    }
    if (key != VK_RETURN && key != VK_ESCAPE)
        return;
    // The key is set to 0 so that the form does not act on it too. Esc empties the text, which
    // makes SearchExit search for nothing.
    if (std::exchange(key, 0) == VK_ESCAPE)
        KorEdit->SetText({});
    // Moving the focus makes the edit lose it, and its exit handler then does the search.
    SetFocus();
}

void TStrGrid::SearchExit(TComponent*)
{
    const QString text = KorEdit->Text();
    const int col = int(KorEdit->Tag);
    // The whole cell must equal the text, case included, and the first such row is taken. Without
    // a match the current cell stays.
    for (int row = FixedRows(); !text.isEmpty() && row < RowCount(); row++)
        if (Cells(col, row) == text) {
            MoveTo(col, row);
            break;
        }
    KorEdit->SetVisible(false);
}

void TStrGrid::WndProc(TMessage& message)
{
    TStringGrid::WndProc(message);
    if (message.Msg == ToGrid::FieldFocused)
        for (int i = 0; i < StrColumnCount(); i++)
            if (const TStrColumn& column = StrColumns(i); column.ColVisible() && column.FocusControl
                && column.FocusControl.get() == reinterpret_cast<TWinControl*>(message.LParam)) {
                const TBounds title = CellRect(i + FixedCols(), 0);
                // Scrolls only if the title has no width on the screen or runs past the right
                // edge; the column then becomes the leftmost.
                if (!title.w || title.x + title.w > Width())
                    SetLeftCol(i + FixedCols());
            }
    if (message.Msg != ToGrid::ColumnRights)
        return;
    const auto& rights = *reinterpret_cast<const TColumnRights*>(message.LParam);
    // Tells the sender that the grid has taken the message, even when the column number is out of
    // range and nothing changes.
    message.Result = 1;
    if (rights.column >= 0 && rights.column < StrColumnCount()) {
        StrColumns(rights.column).SetColVisible(rights.visible);
        StrColumns(rights.column).ColEnabled = rights.enabled;
    }
}
