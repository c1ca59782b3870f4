#include "module/ui/framework/navigator.h"
#include "module/core/messages/catalogue.h"
#include "module/ui/controls/table_picker.h"
#include "module/ui/framework/base_form.h"
#include "module/ui/framework/form_services.h"

static constexpr struct { const char *name, *icon; int hint; } Kinds[nkCount] = {
    {"ToolBtnFirst", "go-first", -30}, {"ToolBtnPrior", "go-previous", -31}, {"ToolBtnNext", "go-next", -32}, {"ToolBtnLast", "go-last", -33},
    {"ToolBtnInsert", "list-add", -34}, {"ToolBtnDelete", "edit-delete", -35}, {"ToolBtnPost", "document-save", -363}, {"ToolBtnCancel", "edit-undo", -37},
    {"ToolBtnUser", "avatar-default", -1550}, {"ToolBtnLastValue", "edit-paste", -853}, {"ToolBtnLog", "document-open-recent", -1648},
    {"ToolBtnTag", "tag", -5015}, {"ToolBtnLink", "insert-link", -6155}, {"ToolBtnLock", "changes-prevent", -6197},
    {"ToolBtnDataImport", "document-import", -6148}, {"ToolBtnDataVisualization", "x-office-presentation", -6514}};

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
        button->SetBounds(kind * 32, 1, 30, 32);
        button->SetImageIndex(icons->AddMasked(Kinds[kind].icon));
        button->SetHint(GetModuleMessageText(Kinds[kind].hint).remove('&'));
        button->OnClick = Method(this, &TKorvanFormNavigator::ButtonClick);
        buttons[size_t(kind)] = button;
    }
    SetButtonEnable(nkDataImport, false);
    Menu->OnPopup = Method(this, &TKorvanFormNavigator::MenuPopup);
    SetPopupMenu(Menu);
    SetParent(&form);
    SetTabOrder(0);
    SendToBack();                                       // above everything else that is aligned to the top
}

void TKorvanFormNavigator::ButtonClick(TComponent* sender)
{
    TBasGFrmDM* module = static_cast<TBasisKorForm*>(Form())->GetMainForm();
    const auto button = std::find(buttons.begin(), buttons.end(), sender);
    if (module)
        module->NavButtonClick(TNavKind(button - buttons.begin()));
}

void TKorvanFormNavigator::MenuPopup(TComponent*)
{
    const QString type = SharedOperationType();
    OrtakIslemTipi->Caption = GetModuleMessageText(-7228) + (type.isEmpty() ? QString() : " (" + type + ')');
    DovizRehberi->Caption = GetModuleMessageText(-9108);
}

void TKorvanFormNavigator::OrtakIslemTipiClick(TComponent*) { ShowSharedOperationTypePicker(); }

void TKorvanFormNavigator::DovizRehberiClick(TComponent*)
{
    TWinControl* const field = Form()->ActiveControl();
    if (const auto row = ShowCurrencyPicker())
        SetControlText(field, row->Key());
}
