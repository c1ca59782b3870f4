/*
 * Shows and switches a title bar with a "+" or "-" button. A click on the bar or its button flips
 * the state, fires the matching event and remembers it, while a change by the program skips the
 * remembering.
 */
#include "module/mrp/dialogs/controls/collapsible_panel.h"
#include "module/core/session/session.h"

TUretimCollapsiblePanel::TUretimCollapsiblePanel(TComponent* owner, const char* name)
    : TCRMSeperator(owner, name), button(new TSpeedButton(this, "LeftBtn"))
{
    SetColor(0x808080);
    SetFontColor(clWhite);
    button->SetFlat(true);
    button->SetParent(this);
    button->SetWidth(20);
    button->SetAlign(alRight);
    button->OnClick = Method(this, &TUretimCollapsiblePanel::ButtonClick);
    ShowState(false);  // until the user has opened it once
}

// With module 43, owner "frmPlan" and bar "pnlFilter" the key is
// UretimCollapsiblePanel43_FRMPLAN_PNLFILTER. Renaming either one loses the remembered state.
QString TUretimCollapsiblePanel::Key() const
{
    return QString("UretimCollapsiblePanel%1_%2_%3")
        .arg(CurrentSession() ? CurrentSession()->Module() : 0)
        .arg(Owner() ? Owner()->Name().toUpper() : QString(), Name().toUpper());
}

void TUretimCollapsiblePanel::ShowState(bool on)
{
    TCRMSeperator::ShowState(on);
    button->SetCaption(on ? "-" : "+");
}

void TUretimCollapsiblePanel::SetIsPnlExpand(bool on)
{
    ShowState(on);
    (on ? OnPanelExpand : OnPanelCollapse)(this);
}

void TUretimCollapsiblePanel::Click()
{
    SetIsPnlExpand(!IsPnlExpand());
    Remember();
}
