// For tests: what is wrong with the look of a form, one line each. Every page counts, not only the active one.
#pragma once
#include "platform/ui/controls/button.h"
#include "platform/ui/controls/container.h"
#include "platform/ui/form.h"
#include "platform/ui/layout/layout.h"
#include "platform/ui/layout/wrapped_text.h"
#include <QRegularExpression>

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
        static const QRegularExpression number("^#?-?\\d{2,}$");
        if (label && label->FocusControl && number.match(child->Caption()).hasMatch())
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
        FindFaults(*window, faults);
    }
}

inline QStringList FormFaults(TForm& form)
{
    QStringList faults;
    FindFaults(form, faults);
    for (QString& fault : faults)
        fault = form.ClassName() + ": " + fault;
    return faults;
}
