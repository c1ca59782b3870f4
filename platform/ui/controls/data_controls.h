// Controls bound to a field. The declaration names the data source and the field.
#pragma once
#include "platform/base/dataset.h"
#include "platform/ui/controls/list.h"

class TBoundEdit : public TCustomMaskEdit, public TFieldDataLink {  // what all bound edits share
public:
    using TCustomMaskEdit::TCustomMaskEdit;
    using TTextControl::Modified;
    TFieldDataLink* DataLink() override { return this; }
    void Declare(const TDef& def) override;
    void DoEnter() override;                                // shows the value itself, no longer its text for display
    void DoExit() override;                                 // stores; a text that the field refuses keeps the focus
    bool KeyAction(uint16_t key, unsigned shift) override;  // Esc gives the field's value back
    const TPropTable& PropTable() const override;
protected:
    bool CanModify() override;  // the first change puts the dataset into edit; a refusal swallows it
    void Change() override;
    void ShowValue() override;
    void StoreValue() override;
    virtual QString FieldText() const;  // the field's value as this control shows it
    bool showing = false;               // the field writes into the control, not the user
};
class TDBEdit : public TBoundEdit {
public:
    using TBoundEdit::TBoundEdit;
};

// a text of several lines or with a list, bound to a field
template <class Base> class TBoundText : public Base, public TFieldDataLink {
public:
    using Base::Base;
    using Base::Modified;
    TFieldDataLink* DataLink() override { return this; }
    void Declare(const TDef& def) override;
    void DoExit() override;
protected:
    bool CanModify() override;
    void Change() override;
    void ShowValue() override;
    void StoreValue() override;
private:
    bool showing = false;
};
class TDBMemo : public TBoundText<TMemo> {
public:
    using TBoundText::TBoundText;
    const TPropTable& PropTable() const override;
};
class TDBComboBox : public TBoundText<TComboBox> {
public:
    using TBoundText::TBoundText;
    const TPropTable& PropTable() const override;
};

class TDBCheckBox : public TCheckBox, public TFieldDataLink {
public:
    using TCheckBox::TCheckBox;
    TFieldDataLink* DataLink() override { return this; }
    void Declare(const TDef& def) override;
    void DoExit() override;
    const TPropTable& PropTable() const override;
    QString ValueChecked = "True", ValueUnchecked = "False";  // several texts parted by ";": the first is written
protected:
    void Toggle() override;
    void ShowValue() override;
    void StoreValue() override;
};

class TDBRadioGroup : public TRadioGroup, public TFieldDataLink {
public:
    using TRadioGroup::TRadioGroup;
    TFieldDataLink* DataLink() override { return this; }
    void Declare(const TDef& def) override;
    void UserSelect(int index) override;
    void DoExit() override;
    const TPropTable& PropTable() const override;
    TStrings Values;  // what the field holds for each item; without one, the item's text
protected:
    void ShowValue() override;
    void StoreValue() override;
private:
    QString ValueOf(int index) const;
};

class TDBText : public TLabel, public TFieldDataLink {  // shows a field
public:
    using TLabel::TLabel;
    TFieldDataLink* DataLink() override { return this; }
    void Declare(const TDef& def) override;
    const TPropTable& PropTable() const override;
protected:
    void ShowValue() override;
    void StoreValue() override {}
};
