// The grids and their columns. All kinds answer the same members; what a kind cannot carry is a fixed answer.
#include "module/ui/grids/korvan_grid.h"
#include "module/ui/grids/korvan_grid2.h"
#include "module/ui/scripting/handles.h"
#include "module/ui/scripting/query_objects.h"
#include "module/ui/scripting/string_objects.h"
#include "module/ui/scripting/wrappers/column_looks.h"
#include "module/ui/scripting/wrappers/wrappers.h"

namespace {
constexpr int MostGridRows = 1'000'000, MostGridCols = 1000;
constexpr int NumberKinds = ndstDovFiyat + 1, Alignments = taCenter + 1;

// --- the classic ones

class KorTStrColumn : public KorTComponent {
public:
    KorTStrColumn(TStrGrid& grid, int place) : KorTComponent(grid, Table()), index(place) { Column(); }
    const void* Identity() const override { return this; }
private:
    TStrColumn& Column() const { return As<TStrGrid>().StrColumns(ListIndex(index, As<TStrGrid>().StrColumnCount())); }
    TStrColumn& Repainted() const
    {
        As<TStrGrid>().Repaint();
        return Column();
    }
    TColumnLook& Look() const { return LookOfColumn(As<TStrGrid>(), index); }
    static const TScriptMembers& Table()
    {
        using T = KorTStrColumn;
        static const TScriptMembers members("IKorTStrColumn",
            {{"Alignment", [](T& o) { return o.Column().Alignment; },
                 [](T& o, int side) { o.Repainted().Alignment = TAlignment(ListIndex(side, Alignments)); }},
                {"Color", [](T& o) { return int(o.Column().Color); },
                    [](T& o, int color) { o.Repainted().Color = TColor(color); }},
                {"Width", [](T& o) { return o.Column().Width(); }, [](T& o, int16_t w) { o.Column().SetWidth(w); }},
                {"Title", [](T& o) { return o.Column().Title(); }, [](T& o, QString t) { o.Column().SetTitle(t); }},
                {"ColVisible", [](T& o) { return o.Column().ColVisible(); },
                    [](T& o, bool on) { o.Column().SetColVisible(on); }},
                {"NDSType", [](T& o) { return o.Column().NDSType; },
                    [](T& o, int kind) { o.Column().NDSType = TNDSType(ListIndex(kind, NumberKinds)); }},
                SCRIPT_FIELD(T, "ColMaxWidth", o.Column().ColMaxWidth),
                SCRIPT_FIELD(T, "DataField", o.Column().DataField),
                SCRIPT_FIELD(T, "ColEnabled", o.Column().ColEnabled),
                SCRIPT_GET(T, "Font", WrapColumnFont(o.As<TStrGrid>(), o.index)),
                SCRIPT_FIELD(T, "DrawGradient", o.Look().DrawGradient),
                SCRIPT_FIELD(T, "DrawOddColor", o.Look().DrawOddColor)});
        return members;
    }
    const int index;
};

const TScriptMembers& StrGridMembers()
{
    using T = KorTComponent;
    using C = TStrGrid;
    static const TScriptMembers members("IKorTStrGrid",
        {WRAPPED_PAIR(C, Col), WRAPPED_PAIR(C, Row), WRAPPED_PAIR(C, TopRow),
            {"LeftCol", [](T& o) { return o.As<C>().LeftCol(); },
                [](T& o, int col) { o.As<C>().SetLeftCol(ListIndex(col, o.As<C>().ColCount())); }},
            {"ColCount", [](T& o) { return o.As<C>().ColCount(); },
                [](T& o, int count) { o.As<C>().SetColCount(ListIndex(std::max(count, 1), MostGridCols)); }},
            {"RowCount", [](T& o) { return o.As<C>().RowCount(); },
                [](T& o, int count) { o.As<C>().SetRowCount(ListIndex(std::max(count, 1), MostGridRows)); }},
            {"FixedCols", [](T& o) { return o.As<C>().FixedCols(); },
                [](T& o, int count) { o.As<C>().SetFixedCols(ListIndex(count, o.As<C>().ColCount())); }},
            {"FixedRows", [](T& o) { return o.As<C>().FixedRows(); },
                [](T& o, int count) { o.As<C>().SetFixedRows(ListIndex(count, o.As<C>().RowCount())); }},
            {"DefaultRowHeight", [](T& o) { return o.As<C>().DefaultRowHeight(); },
                [](T& o, int16_t height) { o.As<C>().SetDefaultRowHeight(std::max<int>(height, 1)); }},
            {"Cells", [](T& o, int col, int row) { return o.As<C>().GetKorCells(col, row); },
                [](T& o, int col, int row, QString text) {
                    C& grid = o.As<C>();
                    grid.SetKorCells(ListIndex(col, grid.ColCount()), ListIndex(row, grid.RowCount()), text);
                }},
            {"StrColumn", [](T& o, int i) { return new KorTStrColumn(o.As<C>(), i); }}},
        nullptr, &WinControlMembers());
    return members;
}

template <class C> TScriptMembers QueryGridMembers(const char* name, const TScriptMembers& base)
{
    using T = KorTComponent;
    return TScriptMembers(name,
        {{"Sql", [](T& o) { return new TKorStrings(o.Component(), o.As<C>().SQL); }, [](TScriptValue) {}},
            {"Active", [](T& o) { return o.As<C>().Active(); }, [](T& o, bool on) { o.As<C>().SetActive(on); }},
            {"IntegratedWithQuery", [](T& o) { return o.As<C>().IntegratedWithQuery; },
                [](T& o, bool on) { o.As<C>().IntegratedWithQuery = on; }},
            {"SourceCQuery", [](T& o) { return GetKorvanCOMLayer(o.As<C>().SourceQuery()); },
                [](T& o, TScriptQuery& query) { o.As<C>().SetSourceQuery(&query.Query()); }}},
        nullptr, &base);
}

// --- the large ones

class KorCxGridColumn : public KorTComponent {
public:
    KorCxGridColumn(TKorvanCxGrid& grid, int place)
        : KorTComponent(grid, Table()), column(&grid.View().Cols(ListIndex(place, grid.View().ColCount())))
    {}
    const void* Identity() const override { return column; }
private:
    TGridCol& Column() const
    {
        if (As<TKorvanCxGrid>().View().IndexOf(column) < 0)
            RaiseGone();
        return *column;
    }
    // Of its definition in a string grid, which builds its columns anew from these. -1: the other kinds keep none.
    int Place() const
    {
        auto* grid = dynamic_cast<TStrGrid2*>(&Component());
        return grid ? grid->StrColIndexByVisibleColIndex(grid->View().IndexOf(&Column())) : -1;
    }
    TStrColumn2& Definition() { return Place() < 0 ? undefined : As<TStrGrid2>().StrColumns[size_t(Place())]; }
    TColumnLook& Look()  // without a definition: fixed answers
    {
        if (Place() < 0)
            return fixed = {.Font = {}, .Color = clBlack, .Alignment = {}, .DrawOddColor = false, .ColMaxWidth = true};
        return LookOfColumn(As<TStrGrid2>(), Place());
    }
    TScriptValue Font() const
    {
        return Place() < 0 ? TScriptValue::Nothing() : WrapColumnFont(As<TStrGrid2>(), Place());
    }
    template <class V> void Change(V TGridCol::*shown, V TStrColumn2::*defined, const V& value)
    {
        Column().*shown = Definition().*defined = value;
        As<TKorvanCxGrid>().View().Refresh();
    }
    static const TScriptMembers& Table()
    {
        using T = KorCxGridColumn;
        using D = TStrColumn2;
        static const TScriptMembers members("IKorCxGridColumn",
            {{"Title", [](T& o) { return o.Column().Caption; },
                 [](T& o, QString title) { o.Change(&TGridCol::Caption, &D::Title, title); }},
                {"Width", [](T& o) { return o.Column().Width; },
                    [](T& o, int16_t width) { o.Change(&TGridCol::Width, &D::Width, std::max<int>(width, 10)); }},
                {"ColVisible", [](T& o) { return o.Column().Visible; },
                    [](T& o, bool on) { o.Change(&TGridCol::Visible, &D::ColVisible, on); }},
                {"DataField", [](T& o) { return o.Column().Field; },
                    [](T& o, QString field) { o.Change(&TGridCol::Field, &D::DataField, field); }},
                {"NDSType", [](T& o) { return o.Definition().NDSType; },
                    [](T& o, int kind) {
                        o.Definition().NDSType = TNDSType(ListIndex(kind, NumberKinds));
                        o.As<TKorvanCxGrid>().SetNumberKind(o.Column(), TNDSType(kind));
                    }},
                {"Alignment", [](T& o) { return o.Definition().Alignment; },
                    [](T& o, int side) {
                        o.Look().Alignment = o.Definition().Alignment = TAlignment(ListIndex(side, Alignments));
                    }},
                {"Color", [](T& o) { return int(o.Look().Color); }, [](T& o, int c) { o.Look().Color = TColor(c); }},
                {"DrawOddColor", [](T& o) { return o.Look().DrawOddColor; }, [](bool) {}},
                SCRIPT_FIELD(T, "ColEnabled", o.Definition().ColEnabled),
                SCRIPT_FIELD(T, "EnableEditing", o.Column().Editable), SCRIPT_GET(T, "Font", o.Font()),
                SCRIPT_FIELD(T, "ColMaxWidth", o.Look().ColMaxWidth), WRAPPED_FIXED("DrawGradient", false)});
        return members;
    }
    TGridCol* const column;
    TStrColumn2 undefined;
    TColumnLook fixed;
};

// Rows that are objects of the form, or come from its query, are not a script's to make, delete or replace.
TKorvanCxGrid& WithOwnRows(TKorvanCxGrid& grid)
{
    if (&grid.View().Rows() != &grid.Memory())
        script::Raise(script::PermissionDenied, grid.Name());
    return grid;
}

void GrowColumns(TKorvanCxGrid& grid, int count)
{
    TGridView& view = WithOwnRows(grid).View();
    auto* strings = dynamic_cast<TStrGrid2*>(&grid);
    if (strings && !view.ColCount())
        strings->InitGrid2();
    const auto present = [&] { return strings ? int(strings->StrColumns.size()) : view.ColCount(); };
    while (present() < ListIndex(count, MostGridCols)) {
        TGridCol& column = view.AddCol({.Caption = "Column" + QString::number(present()), .Width = 64});
        if (strings)
            strings->StrColumns.push_back({.Title = column.Caption, .DataField = {}, .Width = 64, .Col = &column});
    }
}

void SetRecordCount(TKorvanCxGrid& grid, int count)
{
    TGridView& view = WithOwnRows(grid).View();
    if (ListIndex(count, MostGridRows) > grid.RowCount())
        grid.Memory().Set(count - 1, view.Cols(ListIndex(0, view.ColCount())), {});
    while (grid.RowCount() > count)
        grid.Memory().Delete(grid.RowCount() - 1);
    view.Refresh();
}

// In a grid's own rows, writing makes the record.
int RecordToWrite(TKorvanCxGrid& grid, int record)
{
    return ListIndex(record, &grid.View().Rows() == &grid.Memory() ? MostGridRows : grid.RowCount());
}

const TScriptMembers& CxGridMembers()
{
    using T = KorTComponent;
    using C = TKorvanCxGrid;
    static const TScriptMembers members("IKorTcxBaseGrid",
        {{"Col", [](T& o) { return o.As<C>().View().IndexOf(o.As<C>().FocusedCol()); },
             [](T& o, int col) {
                 C& grid = o.As<C>();
                 grid.FocusCol(&grid.View().Cols(ListIndex(col, grid.View().ColCount())));
             }},
            {"Row", [](T& o) { return o.As<C>().FocusedRow(); }, [](T& o, int row) { o.As<C>().FocusRow(row); }},
            {"ColCount", [](T& o) { return o.As<C>().View().ColCount(); },
                [](T& o, int count) { GrowColumns(o.As<C>(), count); }},
            {"RowCount", [](T& o) { return o.As<C>().RowCount(); },
                [](T& o, int count) { SetRecordCount(o.As<C>(), count); }},
            {"Cells", [](T& o, int col, int row) { return o.As<C>().GetCells(col, row); },
                [](T& o, int col, int record, QVariant value) {
                    C& grid = o.As<C>();
                    grid.SetCells(ListIndex(col, grid.View().ColCount()), RecordToWrite(grid, record), value);
                }},
            {"StrColumn", [](T& o, int i) { return new KorCxGridColumn(o.As<C>(), i); }},
            {"FilteredRowCount", [](T& o) { return o.As<C>().GetFilteredRowCount(); }, [](int) {}},
            WRAPPED_FIXED("DefaultRowHeight", -1), WRAPPED_FIXED("FixedCols", -1), WRAPPED_FIXED("LeftCol", -1),
            WRAPPED_FIXED("TopRow", -1)},
        nullptr, &WinControlMembers());
    return members;
}

const TScriptMembers& CxStrGridMembers()
{
    using T = KorTComponent;
    using C = TStrGrid2;
    static const TScriptMembers members("IKorTcxStrGrid",
        {{"Cells", [](T& o, int col, int row) { return o.As<C>().GetCells(col, row); },
             [](T& o, int col, int row, QString text) {
                 C& grid = o.As<C>();
                 grid.SetCells(ListIndex(col, grid.ColCount()), RecordToWrite(grid, row), text);
             }},
            {"ColCount", [](T& o) { return o.As<C>().StrColumns.size(); },
                [](T& o, int count) { GrowColumns(o.As<C>(), count); }}},
        nullptr, &CxGridMembers());
    return members;
}

TXQuery& ScriptQueryOf(TKorvanCxGrid& grid)  // keeps the statement that a script gave to the grid
{
    static const QString name = "ScriptQuery";
    if (!grid.FindComponent(name))
        (new TXQuery(&grid))->SetName(name);
    return static_cast<TXQuery&>(*grid.FindComponent(name));
}

void RefreshData(TKorvanCxGrid& grid)
{
    TXQuery& query = ScriptQueryOf(grid);
    if (query.SQL.Text().trimmed().isEmpty())
        return grid.ApplyChanges();
    query.RecSQL(query.SQL.Text());
    WithOwnRows(grid).BindToQuery(query);
}

TKorStrings* IndexList(const std::vector<int>& records)
{
    auto* list = new TKorStrings;
    for (const int record : records)
        list->List().Add(QString::number(record));
    return list;
}

std::vector<int> CheckedRecords(const TGridView& view)  // by the first column of ticks
{
    std::vector<int> checked = view.Records();
    for (int i = 0; i < view.ColCount(); i++)
        if (view.Cols(i).Kind == gcCheck) {
            std::erase_if(checked, [&](int record) { return !view.Value(record, view.Cols(i)).toBool(); });
            return checked;
        }
    return {};
}

QString FilterText(const TGridView& view)
{
    QStringList parts;
    for (int i = 0; i < view.ColCount(); i++)
        for (const QString& wanted : {view.Cols(i).Filter, view.Cols(i).OneOf.join(", ")})
            if (!wanted.isEmpty())
                parts += '(' + view.Cols(i).Caption + ": " + wanted + ')';
    return parts.join(" and ");
}

const TScriptMembers& CxKorvanGridMembers()
{
    using T = KorTComponent;
    using C = TKorvanCxGrid;
    static const TScriptMembers members("IKorTcxKorvanGrid",
        {{"SelectRow", [](T& o, int i) { o.As<C>().Select(ListIndex(i, o.As<C>().RowCount()), true); }},
            {"DeSelectRow", [](T& o, int i) { o.As<C>().Select(ListIndex(i, o.As<C>().RowCount()), false); }},
            {"DeleteRow",
                [](T& o, int i) {
                    if (i >= 0 && i < o.As<C>().RowCount())
                        WithOwnRows(o.As<C>()).View().Delete(i);
                }},
            {"SQLText", [](T& o) { return ScriptQueryOf(o.As<C>()).SQL.Text(); },
                [](T& o, QString text) {
                    ScriptQueryOf(WithOwnRows(o.As<C>())).SQL.SetText(text);
                    RefreshData(o.As<C>());
                }},
            SCRIPT_GET(T, "RefreshData", RefreshData(o.As<C>())),
            {"SelectedIndexList", [](T& o) { return IndexList(o.As<C>().SelectedRecords()); }, [](TScriptValue) {}},
            SCRIPT_GET(T, "CheckedIndexList", IndexList(CheckedRecords(o.As<C>().View()))),
            {"FilterText", [](T& o) { return FilterText(o.As<C>().View()); }, [](QString) {}},
            WRAPPED_FIXED("Sql", TScriptValue::Nothing()), WRAPPED_FIXED("SourceCQuery", TScriptValue::Nothing()),
            WRAPPED_FIXED("Active", false), WRAPPED_FIXED("IntegratedWithQuery", false)},
        nullptr, &CxGridMembers());
    return members;
}
}

const TScriptMembers* GridMembers(TComponent& component)
{
    static const TScriptMembers classicQuery = QueryGridMembers<TKorvanGrid>("IKorTXGrid", StrGridMembers());
    static const TScriptMembers largeQuery = QueryGridMembers<TKorvanGrid2>("IKorTcxXGrid", CxStrGridMembers());
    if (dynamic_cast<TKorvanGrid*>(&component))
        return &classicQuery;
    if (dynamic_cast<TStrGrid*>(&component))
        return &StrGridMembers();
    if (dynamic_cast<TKorvanGrid2*>(&component))
        return &largeQuery;
    if (dynamic_cast<TStrGrid2*>(&component))
        return &CxStrGridMembers();
    return dynamic_cast<TKorvanCxGrid*>(&component) ? &CxKorvanGridMembers() : nullptr;
}
