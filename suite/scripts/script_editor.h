// Where an administrator writes, checks and saves the company's scripts.
#pragma once
#include "module/ui/controls/picker.h"
#include "module/ui/framework/base_form.h"
#include "platform/ui/controls/list.h"

class TScriptEditor : public TKorForm {
public:
    explicit TScriptEditor(TComponent* owner, TBasisKorForm* scripted = nullptr);  // begins at that form's script
    // clang-format off
    Ctl<TPanel> pnlUst{this, "pnlUst", {.at = {0, 0, 0, 44}, .align = alTop}};
    Ctl<TComboBox> cbScript{pnlUst, "cbScript", {.at = {8, 9, 420, 26}, .change = ON(cbScriptChange)}};
    Ctl<TKorBitButton> btnKontrol{pnlUst, "btnKontrol", {.msg = 38008, .at = {440, 8, 110, 28},
        .click = ON(btnKontrolClick)}};
    Ctl<TKorBitButton> btnKaydet{pnlUst, "btnKaydet", {.msg = 38009, .at = {558, 8, 110, 28},
        .click = ON(btnKaydetClick)}};
    Ctl<TMemo> memScript{this, "memScript", {.align = alClient}};
    Ctl<TStatusBar> Durum{this, "Durum", {.align = alBottom}};
    // clang-format on
    void Choose(const QString& name);
    bool CloseQuery() override { return MayDropText() && TKorForm::CloseQuery(); }
    bool NeedsFormNavigator() const override { return false; }
    void KeyDown(uint16_t& key, unsigned shift) override;
protected:
    void DoClose(TCloseAction& action) override;
private:
    void cbScriptChange(TComponent*);
    void btnKontrolClick(TComponent*);
    void btnKaydetClick(TComponent*);
    void Check();  // raises, with the cursor at the mistake
    bool MayDropText();
    void OfferSwitch();
    const TRef<TBasisKorForm> form;
    QStringList names;   // of the list's entries
    QString name, read;  // of the script in the memo; its text as it was read
};
