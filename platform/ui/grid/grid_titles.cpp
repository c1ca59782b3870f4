// What the user does with the columns of the large grid: order, groups, totals, chosen values, shown columns.
#include "platform/ui/form.h"
#include "platform/ui/grid/grid_control.h"
#include "platform/ui/questions.h"
#include "platform/ui/controls/tick_list.h"

TBounds TGridControl::TitleOf(const TGridCol& col) const
{
    for (const TPlace& place : Places())
        if (place.col == &col)
            return {place.x, groupBox ? 32 : 0, place.w, 24};
    // A column without a place on screen still needs somewhere for its list to open, so it gets a
    // strip at the left.
    return {0, groupBox ? 32 : 0, 100, 24};
}

TTickList& TGridControl::Ticks()
{
    if (!ticks)
        ticks = TRef<TTickList>(new TTickList(this));
    return *ticks;
}

void TGridControl::ShowValues(TGridCol& col)
{
    // Shared by both functions, which can be called after this method has returned: the first
    // fills it for the text typed in the list, the second finds in it the value that a line stands
    // for.
    auto texts = std::make_shared<QStringList>();
    const auto lines = [this, &col, texts](const QString& part) {
        *texts = view.Texts(col, part);
        std::vector<TTickList::TLine> found;
        for (const QString& text : *texts)
            found.push_back({text, col.OneOf.contains(text)});
        return found;
    };
    Ticks().Open(*this, TitleOf(col), lines, [this, &col, texts](int line, bool on) {
        // An empty OneOf means no restriction, so the first tick narrows the rows to that one
        // value, and taking away the last tick lifts the restriction again.
        QStringList chosen = col.OneOf;
        if (on)
            chosen += texts->at(line);
        else
            chosen.removeAll(texts->at(line));
        topRow = 0;
        view.SetOneOf(col, chosen);
        OnFilterChanged(this);
    });
}

void TGridControl::ShowColumns()
{
    auto shown = std::make_shared<std::vector<TGridCol*>>();
    const auto lines = [this, shown](const QString& part) {
        shown->clear();
        std::vector<TTickList::TLine> found;
        // A column goes into shown exactly when a line goes into found, so a line number is also
        // an index into shown.
        for (int i = 0; i < view.ColCount(); i++)
            if (TGridCol& col = view.Cols(i);
                col.Listed && !col.Caption.isEmpty() && col.Caption.contains(part.trimmed(), Qt::CaseInsensitive)) {
                shown->push_back(&col);
                found.push_back({col.Caption, col.Visible});
            }
        return found;
    };
    Ticks().Open(*this, {8, groupBox ? 32 : 0, 220, 24}, lines, [this, shown](int line, bool on) {
        (*shown)[size_t(line)]->Visible = on;
        // The width to scroll over has changed, so the present offset is applied again.
        ScrollHorizontally(left);
        Changed(TChange::Cells);
    });
}

namespace {
// tcTotal has to stay last: MenuAt adds a TGridTotal to it and TitleCommand subtracts it again.
// With tcTotal at 12, gtMax travels as 15 and meets no other command.
enum TTitleCommand : intptr_t {
    tcUp,
    tcDown,
    tcNoSort,
    tcGroup,
    tcUngroup,
    tcFix,
    tcFit,
    tcHide,
    tcColumns,
    tcNoFilter,
    tcOpenAll,
    tcCloseAll,
    tcTotal
};
}

TPopupMenu* TGridControl::MenuAt(int x, int y)
{
    const THit hit = HitTest(x, y);
    // A row already chosen keeps the whole choice, so a menu can act on several rows.
    if (hit.part == gpRow && !selected.contains(view.Record(hit.row))) {
        if (hit.col)
            focusedCol = hit.col;
        MoveFocus(hit.row, 0);  // the menu is about the row under the mouse
    }
    if (!Adjustable || !hit.col || hit.part == gpNone || hit.part == gpRow || hit.part == gpFilter)
        return nullptr;
    // TitleCommand gets just the menu item, so the column is kept here for it.
    asked = hit.col;
    if (!titleMenu)
        titleMenu = TRef<TPopupMenu>(new TPopupMenu(this));
    titleMenu->Clear();
    const auto add = [this](TMenuItems* to, int text, intptr_t command, bool checked = false) {
        TMenuItem* item = to->Add(CommonText(text), Method(this, &TGridControl::TitleCommand));
        item->Tag = command;
        item->Checked = checked;
        return item;
    };
    const auto line = [this] { titleMenu->Add("-"); };
    // Grouping depends on CanSort too, because groups are runs of equal texts in sorted rows.
    if (asked->CanSort) {
        add(titleMenu, 9701, tcUp, asked->SortPlace >= 0 && !asked->Descending);
        add(titleMenu, 9702, tcDown, asked->SortPlace >= 0 && asked->Descending);
        add(titleMenu, 9703, tcNoSort)->Enabled = asked->SortPlace >= 0;
        line();
        add(titleMenu, asked->GroupPlace < 0 ? 9704 : 9705, asked->GroupPlace < 0 ? tcGroup : tcUngroup);
        if (!view.GroupCols().empty()) {
            add(titleMenu, 9718, tcOpenAll);
            add(titleMenu, 9719, tcCloseAll);
        }
    }
    TMenuItem* totals = titleMenu->Add(CommonText(9706));
    const bool numbers = asked->Numeric();
    static constexpr struct {
        TGridTotal total;
        int text;
        bool number;
    } kinds[] = {{gtNone, 9711, false}, {gtSum, 9712, true}, {gtMin, 9713, true}, {gtMax, 9714, true},
        {gtAverage, 9715, true}, {gtCount, 9716, false}};
    // Sum, least, greatest and average need numbers; none and count are offered for every column.
    for (const auto& [total, text, number] : kinds)
        if (!number || numbers)
            add(totals, text, intptr_t(tcTotal) + total, asked->Total == total);
    line();
    add(titleMenu, 9707, tcFix, asked->Fixed);
    add(titleMenu, 9708, tcFit);
    if (asked->Listed)
        add(titleMenu, 9709, tcHide);
    add(titleMenu, 9710, tcColumns);
    if (view.Filtered()) {
        line();
        add(titleMenu, 9717, tcNoFilter);
    }
    return titleMenu.get();
}

void TGridControl::TitleCommand(TComponent* item)
{
    // The column may have been deleted while the menu was open; IndexOf compares addresses, so a
    // pointer to a deleted column is not followed.
    if (!asked || view.IndexOf(asked) < 0)
        return;
    switch (item->Tag) {
    case tcUp: return view.SortBy(*asked, false);
    case tcDown: return view.SortBy(*asked, true);
    case tcNoSort: return view.ClearSort();
    case tcGroup: return view.GroupBy(*asked);
    case tcUngroup: return view.Ungroup(*asked);
    case tcOpenAll: return view.OpenAll(true);
    case tcCloseAll: return view.OpenAll(false);
    case tcFit: return BestFit(asked);
    case tcColumns: return ShowColumns();
    case tcNoFilter: view.ClearFilter(); return OnFilterChanged(this);
    case tcFix: asked->Fixed = !asked->Fixed; break;
    case tcHide: asked->Visible = false; break;
    default: asked->Total = TGridTotal(item->Tag - tcTotal);
    }
    // Reached by the commands that just set a field of the column; the others returned above,
    // having called a method that sees to the rest.
    view.Refresh();
    ScrollHorizontally(left);
}
