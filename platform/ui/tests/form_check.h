// For tests: what is wrong with the look of a form, one line each. Every page counts, not only the active one.
#pragma once
#include "platform/ui/controls/button.h"
#include "platform/ui/controls/container.h"
#include "platform/ui/form.h"
#include "platform/ui/grid/grid_control.h"
#include "platform/ui/grid/string_grid.h"
#include "platform/ui/layout/layout.h"
#include "platform/ui/layout/wrapped_text.h"
#include <QRegularExpression>

inline bool IsMissingText(const QString& text)
{
    static const QRegularExpression number("^#?-?\\d{3,}$");
    return number.match(text.trimmed()).hasMatch();
}

inline void FindTitleFaults(const QString& title, int width, const TWinControl& grid, QStringList& faults)
{
    if (IsMissingText(title))
        faults.append(grid.Name() + " has the number of a missing text as a title: " + title);
    else if (width > 0 && width < TitleWidth(title))
        faults.append("the title \"" + title + "\" is wider than its column in " + grid.Name());
}

inline void FindGridFaults(const TWinControl& window, QStringList& faults)
{
    if (const auto* grid = dynamic_cast<const TGridControl*>(&window))
        for (int i = 0; i < grid->View().ColCount(); i++) {
            const TGridCol& col = grid->View().Cols(i);
            if (col.Visible)
                FindTitleFaults(col.Caption, col.Width, window, faults);
        }
    else if (const auto* list = dynamic_cast<const TStringGrid*>(&window); list && list->FixedRows())
        for (int col = 0; col < list->ColCount(); col++)
            FindTitleFaults(list->Cells(col, 0), list->ColWidths(col), window, faults);
}

inline void FindFaults(const TWinControl& box, QStringList& faults)
{
    const bool pages = dynamic_cast<const TPageControl*>(&box), scrolls = dynamic_cast<const TScrollBox*>(&box);
    std::vector<const TControl*> before;
    const TBounds* last = nullptr;
    for (const TControl* child : box.Controls()) {
        const TBounds& b = child->Bounds();
        if (!child->Visible() || !b.w || !b.h)
            continue;
        if (!scrolls && (b.x < 0 || b.y < 0 || b.x + b.w > box.Width() || b.y + b.h > box.Height()))
            faults.append(child->Name() + " sticks out of " + box.Name());
        for (const TControl* other : before)
            if (const TBounds& o = other->Bounds();
                !pages && b.x < o.x + o.w && o.x < b.x + b.w && b.y < o.y + o.h && o.y < b.y + b.h)
                faults.append(child->Name() + " lies over " + other->Name());
        before.push_back(child);

        const auto* label = dynamic_cast<const TLabel*>(child);
        const int frame = label                   ? 0
            : dynamic_cast<const TButton*>(child) ? 8
            : dynamic_cast<const TCheckBox*>(child) || dynamic_cast<const TRadioButton*>(child)
            ? 18
            : -1;
        const bool fitsTwoLines = dynamic_cast<const TCheckBox*>(child) && b.h >= 34
            && WrappedLines(child->Caption(), b.w - frame) <= 2;
        if (frame >= 0 && !(label && label->WordWrap()) && !fitsTwoLines
            && TextWidth(child->Caption(), child->Font()) + frame > b.w)
            faults.append("\"" + child->Caption() + "\" is wider than " + child->Name());
        if ((frame > 0 || (label && label->FocusControl)) && IsMissingText(child->Caption()))
            faults.append(child->Name() + " shows the number of a missing text: " + child->Caption());
    }
    for (const TWinControl* window : box.TabList()) {
        const TBounds& b = window->Bounds();
        if (!window->Visible())
            continue;
        if (b.w && last && !pages && b.x <= last->x && b.y <= last->y)
            faults.append(window->Name() + " stands before its predecessor in the tab order");
        if (b.w)
            last = &b;
        FindGridFaults(*window, faults);
        FindFaults(*window, faults);
    }
}

inline QStringList FormFaults(TForm& form)
{
    QStringList faults;
    FindFaults(form, faults);
    if (IsMissingText(form.Caption()))
        faults.append("its title is the number of a missing text: " + form.Caption());
    for (QString& fault : faults)
        fault = form.ClassName() + ": " + fault;
    return faults;
}
