// The record navigator at the top of a form: one button a kind. Its states are those of the form's record.
#pragma once
#include "module/ui/framework/form_record.h"
#include "platform/ui/controls/tool_bar.h"

class TKorvanFormNavigator : public TFrame {
public:
    explicit TKorvanFormNavigator(TBasisKorForm& form);
    static QString HintOf(TNavKind kind);
    void SetButtonEnable(TNavKind kind, bool on) { buttons[kind]->SetEnabled(on); }
    void SetButtonVisible(TNavKind kind, bool on) { buttons[kind]->SetVisible(on); }
    void Arrange();  // after buttons came or went
    TToolButton& Button(TNavKind kind) { return *buttons[kind]; }
private:
    void ButtonClick(TComponent* sender);
    std::array<TToolButton*, nkCount> buttons{};
};
