// What the parameter screens of e-documents share: the branch's row, which is checked whoever posts it, and saved
// together with what depends on it. Documents that are opened afterwards follow the new values.
#pragma once
#include "module/core/settings/param_rows.h"
#include "module/data/dataset/xquery.h"
#include "module/ui/controls/combos.h"
#include "module/ui/controls/edits.h"
#include "module/ui/controls/picker.h"
#include "module/ui/framework/base_form.h"
#include "platform/ui/controls/container.h"

class TDBSecretEdit : public TDBKEdit {  // of a key that is stored enciphered, and never shown
public:
    explicit TDBSecretEdit(TComponent* owner, const char* name = "") : TDBKEdit(owner, name) { SetPasswordChar('*'); }
protected:
    QString FieldText() const override;
    void StoreValue() override;
};

class TEBelgeParametreFrm : public TFormChild {
public:
    Own<TXQuery> xqEfatPrm{this, "xqEfatPrm"};
    Own<TDataSource> dsEfatPrm{this, "dsEfatPrm"};
    Ctl<TPanel> pnlAlt{this, "pnlAlt", {.align = alBottom}};
    Ctl<TKorBitButton> btnSave{pnlAlt, "btnSave", {.text = "Kaydet", .click = ON(btnSaveClick)}};
    Ctl<TKorBitButton> btnKapat{pnlAlt, "btnKapat", {.msg = 9712, .click = ON(btnKapatClick)}};
protected:
    TEBelgeParametreFrm(TComponent* owner, const char* name, const TFormDef& def, TKorModulPrm parameters);
    void FormCreate(TComponent* sender) override;
    void Activate() override;
    void BeforeDestruction() override;
    void SaveBehind(TWinControl& lastGroup);      // who types through the fields saves after the last one
    virtual void ApplyRules() = 0;                // what can be used now
    virtual void Check() = 0;                     // raises through Refuse
    virtual void Written() {}                     // in the transaction of the row
    virtual bool Lacks() const { return false; }  // something that a save asks for, though nothing has changed

    [[noreturn]] void Refuse(TWinControl* field, const QString& text);
    void CheckWithholdingCode(TWinControl* field);
    static void OfferControlModes(TKorComboBox& list);              // of the numbers' order
    static void KeepDays(TDBNumber& days);                          // 1 to 31, where they can be entered
    void Offer(bool on, std::initializer_list<const char*> names);  // with their labels and buttons
    void RulesClick(TComponent*) { ApplyRules(); }
    void UnitChange(TComponent* sender);
    void KeepEarlierUnit(bool archive);  // its documents stay valid
    static const TPickerDef WithholdingCodes;
    QString unitAsRead;
private:
    void Save();
    void btnSaveClick(TComponent*);
    void btnKapatClick(TComponent*) { Close(); }
    void BeforePostRow(TXKorSet&);
    void StateChange(TComponent*);
    const TKorModulPrm parameters;
    bool writing = false;
};
