// The record navigator at the top of a form: one button a kind. Its states come from the data module.
#pragma once
#include "module/ui/framework/data_module.h"
#include "platform/ui/tool_bar.h"

class TKorvanFormNavigator : public TFrame {
public:
    explicit TKorvanFormNavigator(TBasisKorForm& form);
    void SetButtonEnable(TNavKind kind, bool on) { buttons[kind]->SetEnabled(on); }
    void SetButtonVisible(TNavKind kind, bool on) { buttons[kind]->SetVisible(on); }
    TToolButton& Button(TNavKind kind) { return *buttons[kind]; }
private:
    void ButtonClick(TComponent* sender);
    void MenuPopup(TComponent*);
    void OrtakIslemTipiClick(TComponent*);
    void DovizRehberiClick(TComponent*);
    Own<TPopupMenu> Menu{this, "PencereMenu"};          // what a form offers beside its own menus
    MenuItem OrtakIslemTipi{Menu, "OrtakIslemTipi", {.msg = -7228, .click = ON(OrtakIslemTipiClick)}};
    MenuItem DovizRehberi{Menu, "DovizRehberi", {.msg = -9108, .click = ON(DovizRehberiClick)}};
    std::array<TToolButton*, nkCount> buttons{};
};
