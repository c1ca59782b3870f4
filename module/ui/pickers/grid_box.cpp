/*
 * Shows rows from an SQL statement or from memory in a grid and hands the chosen ones back in the
 * parameters. With filters, a first page asks for their values and its button fills the grid;
 * without them the constructor fills it at once. OK collects the ticked rows, or the focused row
 * when the list has no ticks, checks their number and closes the window. Closing leaves 1 in
 * ReturnValue after OK and -1 otherwise. The export to Excel builds the same window without
 * showing it.
 */
#include "module/ui/pickers/grid_box.h"
#include "module/core/format/dates.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/rights/program_rights.h"
#include "module/core/session/session.h"
#include "module/core/sql/dialect.h"
#include "module/core/sql/literals.h"
#include "module/core/text/text.h"
#include "module/ui/framework/base_form.h"
#include "module/ui/framework/form_services.h"
#include "module/ui/grids/cx_grid.h"
#include "module/ui/grids/grid_menu.h"
#include "module/ui/pickers/picker_statement.h"
#include "platform/base/errors.h"
#include "platform/system/error_log.h"
#include "platform/ui/controls/button.h"
#include "platform/ui/clipboard.h"
#include "platform/ui/controls/container.h"
#include "platform/ui/controls/edit.h"
#include "platform/ui/layout/wrapped_text.h"
#include "platform/ui/people_calendar.h"

// No field of a list may bear this name, since the tick column is found, and left out of the
// results, by it.
static const char* const Tick = "KORSEC";  // the column of the ticks

// The order of the tests decides. A link wins over any field type, and ftFloat and ftFMTBcd come
// before the general test for numbers, so that they cannot end as integers.
static TGridColKind KindOf(const TGridColumn& column)
{
    const TPropType shown = column.PropertiesType;
    const TFieldType field = column.FieldType;
    if (shown == ptLink)
        return gcLink;
    if (shown == ptDouble || field == ftFloat || field == ftFMTBcd)
        return gcFloat;
    if (shown == ptInteger || IsNumericFieldType(field))
        return gcInteger;
    return shown == ptDate || IsDateFieldType(field) ? gcDate : gcText;
}

static TGridTotal TotalOf(const TGridColumn& column)
{
    // FooterKind is used as the index without a check and must lie between 0 and 5: 1 gives the
    // sum, 5 the average.
    static constexpr TGridTotal totals[] = {gtNone, gtSum, gtMin, gtMax, gtCount, gtAverage};
    return totals[column.FooterKind];
}

// A text of the list as its column understands it; what it does not understand stays a text.
static QVariant ValueIn(const TGridCol& column, const QString& text)
{
    // An empty text becomes an empty value and not 0. In a column of numbers "12" becomes the
    // number 12, while "n/a" stays a text.
    if (text.isEmpty())
        return {};
    if (const auto number = column.Numeric() ? ValueTexts.ParseNumber(text) : std::nullopt)
        return *number;
    if (const auto date = column.Kind == gcDate ? ParseDate(text) : std::nullopt)
        return *date;
    return text;
}

namespace {
class TBoxGrid : public TKorvanCxGrid {  // one window shows many lists: each has its own layout
public:
    using TKorvanCxGrid::TKorvanCxGrid;
    // Lists whose titles agree in their first 40 characters share one layout.
    QString LayoutKey() const override
    {
        return TKorvanCxGrid::LayoutKey() + '_' + (Form() ? Form()->Caption().left(40) : QString());
    }
};

class TfrmKorGridBox : public TKorForm {
public:
    // A modal window works directly on the caller's parameters, so the results appear there. A
    // window that is not modal lives on after the call and therefore takes a copy, which it hands
    // to OnClosed at the end.
    explicit TfrmKorGridBox(TKorGridBoxParams& given)
        : TKorForm(given.AOwner, "frmKorGridBox",
            {.width = given.Width, .height = given.Height, .border = given.FormBorderStyle, .catalogue = 255}),
          own(given.ShowModal ? nullptr : std::make_unique<TKorGridBoxParams>(given)), params(own ? *own : given)
    {
        CanDoSaveFormLayout = false;
        Position = poMainFormCenter;
        SetCaption(ResolveCaptionCodes(params.Caption, true));
        // The parameters may come from an earlier showing, whose results must not remain.
        params.ReturnValue = 0;
        params.ResultList.clear();
        pnlBottom->SetVisible(params.ShowButtons);
        // Buttons to tick or clear all rows make sense when more than one may be chosen. A
        // negative maximum means no limit and counts as many.
        const bool many = params.SelectionField && params.MaxAllowedSelection != 1;
        btnTumunuSec->SetVisible(many);
        btnTumunuKaldir->SetVisible(many);
        btnTamam->Default = btnNextToTable->Default = btnVazgec->Cancel = true;

        // The order matters: the filters decide which page comes first, and the columns must exist
        // before rows are written into them.
        ConnectGrid();
        for (const TGridFilter& filter : params.Filters)
            AddFilter(filter);
        tsKisit->SetTabVisible(!edits.empty());
        tsTablo->SetTabVisible(false);
        pgcKorGridBox->SetActivePage(edits.empty() ? tsTablo : tsKisit);
        AddColumns();
        // Filled here, so that HasSource has its answer as soon as the window is built. With
        // filters the question stays open until the user goes on to the table.
        if (edits.empty())
            Fill();
    }
    bool HasSource() const { return !noSource; }

    void SendToExcel()
    {
        const TBasisClass& session = NeededSession();
        // The caller's own export replaces that of the grid if the user has the right to it.
        if (params.SentToExcel && HasExcelExportRight({session.Module(), session.Program()}))
            return params.SentToExcel();
        // This is a notice and no limit: the export goes on afterwards.
        if (Grd->View().Records().size() > 64000)
            ShowMessageDialog(GetModuleMessageText(-9351), mkNotice);
        Export("xlsx");
    }

private:
    void Export(const char* type)
    {
        TGridCol* tick = Grd->View().FindCol(Tick);
        if (tick)
            tick->Visible = false;  // nobody wants it in the file
        // Shows the tick column again on leaving, even when the export throws. For a list without
        // ticks the pointer is null, and unique_ptr then does not call its deleter.
        const std::unique_ptr<TGridCol, void (*)(TGridCol*)> shown(tick, [](TGridCol* col) { col->Visible = true; });
        Grd->SendToExcel(type);
    }

    Ctl<TPageControl> pgcKorGridBox{this, "pgcKorGridBox", {.align = alClient}};
    Ctl<TTabSheet> tsKisit{pgcKorGridBox, "tsKisit", {.msg = -6623}};
    Ctl<TPanel> pnlIleri{tsKisit, "pnlIleri", {.align = alBottom}};
    Ctl<TBitBtn> btnNextToTable{pnlIleri, "btnNextToTable", {.msg = -6245, .click = ON(btnNextToTableClick)}};
    Ctl<TTabSheet> tsTablo{pgcKorGridBox, "tsTablo", {.msg = -1677}};
    Ctl<TBoxGrid> Grd{tsTablo, "Grd", {.align = alClient}};
    Ctl<TPanel> pnlBottom{tsTablo, "pnlBottom", {.align = alBottom}};
    Ctl<TBitBtn> btnTumunuSec{pnlBottom, "btnTumunuSec", {.msg = -5684, .click = ON(btnTumunuSecClick)}};
    Ctl<TBitBtn> btnTumunuKaldir{pnlBottom, "btnTumunuKaldir", {.msg = -5953, .click = ON(btnTumunuKaldirClick)}};
    Ctl<TBitBtn> btnTamam{pnlBottom, "btnTamam", {.msg = -44, .click = ON(btnTamamClick)}};
    Ctl<TBitBtn> btnVazgec{pnlBottom, "btnVazgec", {.msg = -25, .click = ON(btnVazgecClick)}};

    void ConnectGrid()
    {
        Grd->SetFilterRow(params.FilterRow);
        Grd->SetGroupBox(params.GroupByBox);
        Grd->OnCellDblClick = Method(this, &TfrmKorGridBox::GrdDblClick);
        Grd->OnCellClick = Method(this, &TfrmKorGridBox::GrdClick);
        Grd->OnCellLook = Method(this, &TfrmKorGridBox::GrdLook);
        Grd->OnEditing = Method(this, &TfrmKorGridBox::GrdEditing);
        Grd->OnEdited = Method(this, &TfrmKorGridBox::GrdEdited);
        Grd->Rare().OnResize = Method(this, &TfrmKorGridBox::GrdResize);
        TGridCommands commands{.toExcel = [this] { SendToExcel(); }, .toHtml = [this] { Export("html"); }};
        // Pasting sets ticks, so the command is offered where there are ticks.
        if (params.SelectionField)
            commands.paste = [this] { PasteSelections(); };
        AddGridMenu(*Grd, std::move(commands));
    }

    // --- columns and filters

    void AddFilter(const TGridFilter& filter)
    {
        // A filter has to name one of the defined columns, in upper or lower case; one that names
        // none is left out without a message.
        const auto column = std::find_if(params.Columns.begin(), params.Columns.end(),
            [&](const TGridColumn& one) { return one.FieldName.compare(filter.FieldName, Qt::CaseInsensitive) == 0; });
        if (column == params.Columns.end())
            return;
        auto* edit = new TEdit(this, ("txt" + filter.FieldName).toLatin1().constData());
        edit->Chars = 24;
        SetupControl(edit, tsKisit,
            {.text = filter.Caption.toUtf8().constData(), .button = filter.OnRehberCall ? "rhb" : nullptr}, nullptr);
        if (filter.OnRehberCall) {
            // SetupControl has just added the button, which makes it the last control of the page.
            TControl* button = tsKisit->Controls().back();
            button->SetName("rhb" + filter.FieldName);
            button->OnClick = filter.OnRehberCall;
        }
        // Keeps a pointer into params.Columns, from which PassesFilters also works out the
        // column's index. The vector must not grow or be replaced while the window exists.
        edits.push_back({edit, &*column});
    }

    void AddColumns()
    {
        TGridView& view = Grd->View();
        // The ticks must be added first: FillFromList and PasteSelections count on them standing
        // before the other columns. A width of 0 means 44.
        if (params.SelectionField)
            view.AddCol({.Field = Tick,
                .Caption = GetModuleMessageText(5589, 0),
                .Kind = gcCheck,
                .Width = params.SelectionFieldWidth ? params.SelectionFieldWidth : 44,
                .Editable = true,
                .Fixed = true,
                .CanFilter = params.FilterSelectionField,
                .CanMove = false,
                .Listed = false});
        for (const TGridColumn& column : params.Columns) {
            TGridCol& col = view.AddCol({.Field = column.FieldName,
                .Caption = column.Caption.isEmpty() ? column.FieldName : ResolveCaptionCodes(column.Caption, true),
                .Kind = KindOf(column),
                .Width = column.Width,
                .Visible = column.Visible,
                .Editable = column.Edit,
                .CanMove = params.ColumnMoving || params.GroupByBox,
                .Total = TotalOf(column)});
            Grd->SetNumberKind(col, column.NDSType);
            // A negative index means no grouping. Columns are grouped in the order of their
            // definitions; the size of the index plays no part.
            if (column.GroupIndex >= 0)
                view.GroupBy(col);
        }
        view.OpenAll(true);
    }

    // --- rows

    void Fill()
    {
        // Columns are needed unless they may be made from the query, and so is a statement or a
        // list of rows.
        noSource = (params.Columns.empty() && !params.AutoCreateColumns)
            || (params.SQL.isEmpty() && params.ListSource.empty());
        if (noSource) {
            ShowMessageDialog(GetModuleMessageText(-7033), mkNotice);
            return;
        }
        // When both are given, the statement wins over the list.
        params.SQL.isEmpty() ? FillFromList() : FillFromSQL();
        if (const TGridCol* tick = Grd->View().FindCol(Tick))
            TickChosen(*tick);
        // Must precede GrdResize, which reads ownLayout. Where a stored layout was loaded, neither
        // the best fit nor the sharing of the width touches its columns.
        ownLayout = Grd->LoadLayoutGrid();
        if (params.ApplyBestFit && !ownLayout)
            Grd->BestFit();
        GrdResize(Grd);
        Grd->FocusRow(0);
    }

    bool PassesFilters(const QStringList& row) const
    {
        // A row passes if it equals every filter that is filled in, without regard to case or
        // surrounding blanks. A filter left empty lets any row through.
        return std::ranges::all_of(edits, [&](const TFilterEdit& filter) {
            // The distance from the first definition is the column's index: the third column gives
            // 2. A row that is too short yields an empty text there.
            const QString text = filter.edit->Text().trimmed(),
                          value = row.value(filter.column - params.Columns.data()).trimmed();
            return text.isEmpty() || UpperCaseForDB(text) == UpperCaseForDB(value);
        });
    }

    void FillFromList()
    {
        TGridView& view = Grd->View();
        // Becomes 1 with ticks and 0 without, so definition 0 belongs to grid column 1 or 0.
        const int first = params.SelectionField;  // the ticks stand before the columns
        view.BeginUpdate();
        // The user may come back with other filters, and the rows of the last search have to go.
        Grd->Memory().Clear();
        for (const QStringList& row : params.ListSource) {
            if (!PassesFilters(row))
                continue;
            // Taken before the first cell is written, so all cells of this row go to the same new
            // record.
            const int rec = view.Rows().Count();  // writing past the last row adds one
            for (int i = 0; i < int(params.Columns.size()); i++) {
                const TGridCol& col = view.Cols(i + first);
                view.SetValue(rec, col, ValueIn(col, row.value(i)));
            }
        }
        view.Refresh();
        view.EndUpdate();
    }

    void AddColumnsOf(TXQuery& query)
    {
        TGridView& view = Grd->View();
        for (int i = 0; i < query.FieldCount(); i++) {
            const TField& field = query.Fields(i);
            // A column that the caller has defined keeps its caption, kind and width; one is added
            // for a field that has none yet.
            if (!view.FindCol(field.FieldName()))
                view.AddCol({.Field = field.FieldName(),
                    .Caption = ResolveCaptionCodes(field.FieldName(), true),
                    .Kind = IsDateFieldType(field.DataType())  ? gcDate
                        : IsNumericFieldType(field.DataType()) ? gcFloat
                                                               : gcText,
                    .Width = 100});
        }
    }

    void FillFromSQL()
    {
        QStringList conditions;
        // Dates are searched by pattern, other fields by equality.
        for (const TFilterEdit& filter : edits) {
            const TKolonType kolon{.Adi = filter.column->FieldName, .SahaTipi = filter.column->FieldType};
            conditions += SearchCondition(
                {&kolon, IsDateFieldType(kolon.SahaTipi) ? fsearchLike : fsearchExact, filter.edit->Text().trimmed()},
                SessionDatabase());
        }
        // An empty condition would leave an AND with nothing beside it.
        conditions.removeAll(QString());
        TXQuery query;
        query.DDLStatement = true;  // "$1" in a value is a text
        // The caller's statement becomes a subquery, so it may have a WHERE or GROUP BY of its own
        // and the filters work on its result columns. The line break before the bracket matters:
        // if the statement ends in a "--" comment, the bracket would otherwise belong to it.
        query.SQL.SetText(conditions.isEmpty()
                ? params.SQL
                : "SELECT * FROM (" + params.SQL + "\n) ZGB WHERE " + conditions.join(" AND "));
        // The statement goes to the log, while the user reads the database's message alone.
        try {
            query.Open();
        } catch (const std::exception& error) {
            LogError("grid box", query.SQL.Text());
            RaiseWarning(QString::fromUtf8(error.what()));
        }
        // Going back to the filters and searching again fills the grid a second time, but the
        // columns are made at the first.
        if (params.AutoCreateColumns && !std::exchange(created, true))
            AddColumnsOf(query);
        Grd->BindToQuery(query);
    }

    // --- ticks

    TGridCol* KeyColumn() const
    {
        // Null when no field was asked for or the grid does not have it; the callers have to cope
        // with that.
        return params.ReturnField.isEmpty() ? nullptr : Grd->View().FindCol(params.ReturnField);
    }

    bool Selectable(int rec) const
    {
        // Rows are restricted when both the field and its value are given. If the grid lacks that
        // field, all rows can be selected.
        if (params.SelectableInfoFieldName.isEmpty() || params.SelectableInfoTrueValue.isEmpty())
            return true;
        const TGridCol* info = Grd->View().FindCol(params.SelectableInfoFieldName);
        return !info
            || UpperCaseForDB(Grd->View().Text(rec, *info).trimmed())
            == UpperCaseForDB(params.SelectableInfoTrueValue.trimmed());
    }

    void TickChosen(const TGridCol& tick)  // before the user sees them
    {
        TGridView& view = Grd->View();
        const TGridCol* key = KeyColumn();
        QSet<QString> chosen;
        // These values are compared with what Returned gives, so the keys from an earlier result
        // can be passed in again.
        for (const QString& value : params.PreSelectedList)
            chosen.insert(UpperCaseForDB(value));
        view.BeginUpdate();
        for (int rec = 0; rec < view.Rows().Count(); rec++)
            view.SetValue(rec, tick,
                chosen.isEmpty() ? params.SelectionFieldDefaultValueForAll
                                 : key && chosen.contains(UpperCaseForDB(Returned(rec, *key))));
        view.EndUpdate();
    }

    void TickAll(bool on)
    {
        TGridView& view = Grd->View();
        view.BeginUpdate();
        // Runs over a copy, because setting a tick may change which records a filter on that
        // column shows.
        for (const int rec : std::vector(view.Records()))  // what the filter shows
            if (Selectable(rec))
                view.SetValue(rec, *view.FindCol(Tick), on);
        view.EndUpdate();
    }
    void btnTumunuSecClick(TComponent*) { TickAll(true); }
    void btnTumunuKaldirClick(TComponent*) { TickAll(false); }

    // Each line of the clipboard ticks the rows that show it in their first column.
    void PasteSelections()
    {
        QSet<QString> keys;
        // Trimming also removes the carriage return that Windows puts before each line break.
        for (const QString& line : TClipboard::AsText().split('\n'))
            if (!line.trimmed().isEmpty())
                keys.insert(UpperCaseForDB(line.trimmed()));
        TGridView& view = Grd->View();
        // Column 0 holds the ticks. If the field that tells whether a row can be selected comes
        // right after them, the key is looked for in column 2 instead of 1. Asking for more than
        // two columns makes sure that there is one.
        const bool infoFirst = view.ColCount() > 2 && view.Cols(1).Field == params.SelectableInfoFieldName;
        const TGridCol& key = view.Cols(infoFirst ? 2 : 1);
        view.BeginUpdate();
        // Underscores are taken out of the cell's text, so the line "AB12" finds the cell "AB_12".
        // Ticks that are already set stay.
        for (const int rec : std::vector(view.Records()))
            if (Selectable(rec) && keys.contains(UpperCaseForDB(view.Text(rec, key).remove('_').trimmed())))
                view.SetValue(rec, *view.FindCol(Tick), true);
        view.EndUpdate();
    }

    // --- the grid

    const TGridColumn* Definition(const TGridCol* col) const
    {
        // Gives null for the ticks, for a column made from the query and for no column at all, so
        // the handlers need no checks of their own.
        const auto found = std::find_if(params.Columns.begin(), params.Columns.end(),
            [&](const TGridColumn& column) { return col && column.FieldName == col->Field; });
        return found == params.Columns.end() ? nullptr : &*found;
    }
    void GrdClick(TComponent*, int rec, TGridCol* col)
    {
        if (const TGridColumn* column = Definition(col))
            column->CellClick(rec);
    }
    void GrdDblClick(TComponent*, int, TGridCol*)
    {
        // With ticks a double click must not end the window, as the choice may still be going on.
        if (!params.SelectionField && params.DblClkOk)
            btnTamam->Click();
    }
    void GrdLook(int rec, const TGridCol* col, TCellLook& look)
    {
        if (const TGridColumn* column = Definition(col)) {
            // The fixed style of the column is laid down first, then DrawCell can change it for
            // the single row.
            look.alignment = column->Alignment.value_or(look.alignment);
            if (const auto& style = column->Styles) {
                look.color = style->color;
                look.background = style->background;
                look.bold = style->bold;
            }
            column->DrawCell(rec, look);
        }
        // Comes last and only adds: a row that cannot be selected is grey whatever the style says,
        // and a cell that was grey before stays so.
        look.grey |= params.SelectionField && !Selectable(rec);
    }
    void GrdEditing(TComponent*, int rec, TGridCol* col, bool& allowed)
    {
        // Can take the permission away but not grant it, so a column that is closed to editing
        // stays closed.
        allowed = allowed && (col->Field != Tick || Selectable(rec));
    }
    void GrdEdited(TComponent*, int rec, TGridCol* col)  // whoever types into a row wants it
    {
        // The tick column itself is left out, or a tick that the user removes would be set again
        // at once.
        if (TGridCol* tick = Grd->View().FindCol(Tick); tick && col != tick && Selectable(rec))
            Grd->View().SetValue(rec, *tick, true);
    }
    void GrdResize(TComponent*)
    {
        if (params.ColumnAutoWidth && Grd->Width() > 0 && !ownLayout)
            Grd->ShareWidth();
        if (params.CellAutoHeight)
            GrowRows();
    }
    void GrowRows()  // all to the height of the one with most lines
    {
        // Only the first 500 rows are measured, which bounds the work for long lists. Three lines
        // give a height of 5 + 17 * 3 = 56; from eight lines on it stays at 141.
        constexpr int lineHeight = 17, mostLines = 8, rowsLookedAt = 500;
        const TGridView& view = Grd->View();
        int lines = 1;
        for (int i = 0; i < view.ColCount(); i++) {
            const TGridCol& col = view.Cols(i);
            // The test of the column stands in the loop's condition, so hidden columns and those
            // that hold no text are passed over without measuring a row.
            for (int rec = 0; col.Visible && col.Kind == gcText && rec < std::min(view.Rows().Count(), rowsLookedAt);
                 rec++)
                lines = std::max(lines, WrappedLines(view.Text(rec, col), col.Width - 13));
        }
        Grd->SetRowHeight(5 + lineHeight * std::min(lines, mostLines));
    }

    // --- the end

    void btnNextToTableClick(TComponent*)  // the rows for what was typed; he may come back and change it
    {
        Fill();
        // Fill has already told the user why, and he stays on the page of the filters.
        if (noSource)
            return;
        tsTablo->SetTabVisible(true);
        pgcKorGridBox->SetActivePage(tsTablo);
        Grd->SetFocus();
    }

    // Of a list a number comes back as its value, not as it is shown: no groups, and all its decimals.
    QString Returned(int rec, const TGridCol& col) const
    {
        const TGridView& view = Grd->View();
        // Dates are written in one form, whether they come from a statement or from a list.
        if (col.Kind == gcDate)
            return DateInOurs(view.Text(rec, col));
        const QVariant value = view.Value(rec, col);
        // Rows of a statement come back as shown, and so does a text that stands in a column of
        // numbers. With a comma as decimal sign, a list's 1234.5 comes back as "1234,5" even if
        // the grid shows it with groups and two decimals.
        if (!params.SQL.isEmpty() || !col.Numeric() || value.typeId() != QMetaType::Double)
            return view.Text(rec, col);
        return FloatToSQLStr(value.toDouble()).replace('.', NumberSigns().decimal);
    }

    void Collect()
    {
        const TGridView& view = Grd->View();
        // OK can be pressed again after it was refused, and the rows of the first attempt must not
        // be added twice.
        params.ResultList.clear();
        const auto add = [&](int rec) {
            QStringList names, values;
            // With ReturnRow every column but the ticks is taken, hidden ones too; otherwise just
            // the key column. Comparing addresses works because both sides refer to columns of the
            // same grid.
            for (int i = 0; i < view.ColCount(); i++)
                if (const TGridCol& col = view.Cols(i);
                    col.Field != Tick && (params.ReturnRow || &col == KeyColumn())) {
                    names += col.Field;
                    values += Returned(rec, col);
                }
            // Without a key column and without ReturnRow there is nothing to hand back, and the
            // row does not count as chosen.
            if (!names.isEmpty())
                params.ResultList.emplace_back(names, values);
        };
        const TGridCol* tick = view.FindCol(Tick);
        // Without ticks the focused row is the choice; if no row has the focus, the result stays
        // empty.
        if (!tick && Grd->FocusedRecord() >= 0)
            add(Grd->FocusedRecord());
        for (int rec = 0; tick && rec < view.Rows().Count(); rec++)  // also those that a filter hides
            if (view.Value(rec, *tick).toBool())
                add(rec);
    }
    void btnTamamClick(TComponent*)
    {
        Collect();
        const int count = int(params.ResultList.size());
        // The window stays open after either message, so the user can correct the ticks.
        if (params.SelectionField && params.NotCloseWithoutSelection && !count) {
            ShowMessageDialog(GetModuleMessageText(-7331), mkNotice);
            return;
        }
        // A negative maximum means no limit. With a maximum of 3, a fourth tick keeps the window
        // open.
        if (params.MaxAllowedSelection >= 0 && count > params.MaxAllowedSelection) {
            ShowMessageDialog(
                GetModuleMessageText(-9352).replace("%s", QString::number(params.MaxAllowedSelection)), mkNotice);
            return;
        }
        // Must be set before closing, because DoClose treats any other value as giving up.
        params.ReturnValue = 1;
        Modal() ? void(ModalResult = mrOk) : Close();
    }
    void btnVazgecClick(TComponent*) { Modal() ? void(ModalResult = mrCancel) : Close(); }
    void DoClose(TCloseAction& action) override
    {
        // Covers every way out besides OK, such as the cancel button and the window's own close
        // box.
        if (params.ReturnValue != 1) {
            params.ReturnValue = -1;
            params.ResultList.clear();
        }
        // Handed back so that the caller can open the list in the same size next time.
        params.Width = Width();
        params.Height = Height();
        if (!Modal()) {
            // Nobody holds a window that is not modal, so closing has to free it. OnClosed is its
            // way to report the result, since the call that opened it has long returned.
            action = caFree;
            if (params.OnClosed)
                params.OnClosed(params);
        }
        TKorForm::DoClose(action);
    }

    struct TFilterEdit {
        TEdit* edit;
        const TGridColumn* column;
    };
    // Has to be declared before params, which is bound to this copy when there is one; members are
    // initialised in the order of their declaration.
    const std::unique_ptr<TKorGridBoxParams> own;  // of a window that outlives the call
    TKorGridBoxParams& params;
    // Empty also means that there is no filter page, which is how the constructor decides whether
    // to fill the grid itself.
    std::vector<TFilterEdit> edits;
    bool noSource = false, created = false, ownLayout = false;
};

TfrmKorGridBox* Make(TKorGridBoxParams& params)
{
    const TBasisClass* session = CurrentSession();
    // The scope lasts while the window is being built, which for a list without filters includes
    // filling it. There is none without a session or with a negative program number.
    std::optional<ProgramScope> program;
    if (session && params.KorvanProgramNo >= 0)
        program.emplace(session->Module(), params.KorvanProgramNo);
    return TForm::New<TfrmKorGridBox>(params);
}
using TOwnedForm = std::unique_ptr<TfrmKorGridBox, void (*)(TfrmKorGridBox*)>;
}

TGridColumn& AddGridBoxColumn(
    std::vector<TGridColumn>& columns, const QString& caption, TFieldType type, const QString& field, int width)
{
    // The reference serves to set further properties of the new column. It becomes invalid as soon
    // as the vector grows, so it must not be used after the next column has been added.
    return columns.emplace_back(TGridColumn{.Caption = caption, .FieldName = field, .FieldType = type, .Width = width});
}

TGridFilter& AddGridBoxFilter(
    std::vector<TGridFilter>& filters, const QString& field, const QString& caption, const TNotifyEvent& picker)
{
    // As with columns, the reference holds only until the vector grows again.
    return filters.emplace_back(TGridFilter{field, caption, picker});
}

bool ShowKorGridBox(TKorGridBoxParams& params)
{
    // The window is released through Free and not delete, on the early return as well.
    TOwnedForm form(Make(params), [](TfrmKorGridBox* f) { f->Free(); });
    if (!form->HasSource())
        return false;
    // A modal window is freed when this function ends. The other is let go here and frees itself
    // on closing. True says that the list was shown; whether something was chosen stands in
    // ReturnValue.
    if (params.ShowModal)
        form->ShowModal();
    else
        form.release()->Show();
    return true;
}

bool ExportKorGridBoxToExcel(TKorGridBoxParams& params)
{
    // Without filters the constructor has already filled the grid, so its rows can be sent without
    // the window being shown.
    const TOwnedForm form(Make(params), [](TfrmKorGridBox* f) { f->Free(); });
    if (form->HasSource())
        form->SendToExcel();
    return true;
}
