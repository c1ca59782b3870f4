/*
 * Builds the row of buttons at the top of a form from a table with one row a kind, and passes
 * clicks on to the form's record. The kind is the index everywhere: in the table, in the array of
 * buttons and in the value given to NavButtonClick. The states come from outside through the
 * setters of the class; whoever changes visibility has to call Arrange afterwards, as hidden
 * buttons take no room.
 */
#include "module/ui/framework/navigator.h"
#include "module/core/messages/catalogue.h"
#include "module/ui/controls/table_picker.h"
#include "module/ui/framework/base_form.h"
#include "module/ui/framework/form_services.h"

// The rows must stand in the order of TNavKind, since they are read by kind. A new kind needs its
// row at the same place, otherwise the rows after it shift.
static constexpr struct {
    const char *name, *icon;
    int hint;
} Kinds[nkCount] = {{"ToolBtnFirst", "go-first", -30}, {"ToolBtnPrior", "go-previous", -31},
    {"ToolBtnNext", "go-next", -32}, {"ToolBtnLast", "go-last", -33}, {"ToolBtnInsert", "list-add", -34},
    {"ToolBtnDelete", "edit-delete", -35}, {"ToolBtnPost", "document-save", -363}, {"ToolBtnCancel", "edit-undo", -37},
    {"ToolBtnUser", "user", -1550}, {"ToolBtnLastValue", "edit-paste", -853},
    {"ToolBtnPrint", "document-print", -20038}, {"ToolBtnLog", "view-history", -1648}, {"ToolBtnTag", "tag", -9531},
    {"ToolBtnLink", "insert-link", -6155}, {"ToolBtnLock", "object-locked", -6197},
    {"ToolBtnDataImport", "document-import", -6148}, {"ToolBtnDataVisualization", "office-chart-bar", -6514}};

// The messages serve as captions too, so the "&" that marks an access key is taken out.
// TModulMenuleri uses the same text.
QString TKorvanFormNavigator::HintOf(TNavKind kind) { return GetModuleMessageText(Kinds[kind].hint).remove('&'); }

TKorvanFormNavigator::TKorvanFormNavigator(TBasisKorForm& form) : TFrame(&form, "FormNavigator")
{
    SetAlign(alTop);
    SetHeight(34);
    SetShowHint(true);
    auto* icons = new TImageList(this);
    auto* bar = new TToolBar(this, "tbDbNav");
    bar->SetParent(this);
    bar->SetAlign(alClient);
    bar->SetImages(icons);
    for (int kind = 0; kind < nkCount; kind++) {
        auto* button = new TToolButton(this, Kinds[kind].name);
        button->SetParent(bar);
        button->SetImageIndex(icons->AddMasked(Kinds[kind].icon));
        button->SetHint(HintOf(TNavKind(kind)));
        button->OfField = kind == nkCancel || kind == nkLastValue;
        button->OnClick = Method(this, &TKorvanFormNavigator::ButtonClick);
        buttons[size_t(kind)] = button;
    }
    // Not a kind and so not in "buttons"; Arrange reaches it only because it goes through the
    // children of the bar.
    auto* menu = new TToolButton(this, "ToolBtnMenu");
    menu->SetParent(bar);
    menu->SetImageIndex(icons->AddMasked("application-menu"));
    menu->SetHint(GetModuleMessageText(-9564));
    menu->SetStyle(tbsDropDown);
    // Only borrowed from the form. The button takes the menu as it is at this moment and stays
    // hidden if there is none.
    menu->DropdownMenu = form.SystemMenu.get();
    menu->SetVisible(form.SystemMenu);
    SetButtonEnable(nkDataImport, false);
    Arrange();
    SetParent(&form);
    SetTabOrder(0);
    SendToBack();  // above everything else that is aligned to the top
}

// Side by side; tools of the record stand a little apart, the form's menu at the end.
void TKorvanFormNavigator::Arrange()
{
    int x = 4;
    bool tools = false;
    for (TControl* button : buttons[0]->Parent()->Controls()) {
        // Whatever is not among the buttons before nkUser counts as a tool, the menu button
        // included.
        const bool tool = button != buttons[0]
            && std::find(buttons.begin(), buttons.begin() + nkUser, button) == buttons.begin() + nkUser;
        if (!button->Visible())
            continue;
        // exchange lets the gap in once, before the first visible tool. After eight visible
        // buttons x is 4 + 8 * 32 = 260, so that tool starts at 272.
        if (tool && !std::exchange(tools, true))
            x += 12;
        button->SetBounds(x, 1, 30, 32);
        x += 32;
    }
}

void TKorvanFormNavigator::ButtonClick(TComponent* sender)
{
    Form()->SetActive(true);  // binds its record
    // Always found, since only the buttons in the array have this handler; the distance from the
    // start is the kind.
    const auto button = std::find(buttons.begin(), buttons.end(), sender);
    static_cast<TBasisKorForm*>(Form())->Record.NavButtonClick(TNavKind(button - buttons.begin()));
}
