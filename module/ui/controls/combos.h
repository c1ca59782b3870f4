// Choices whose stored value differs from what is shown, and a check box that knows several texts for yes.
#pragma once
#include "platform/ui/controls/data_controls.h"

class TKorComboBox : public TComboBox, public TFieldDataLink {
public:
    using TComboBox::TComboBox;
    using TTextControl::Modified;
    TStrings Values;                              // stored for the item at the same place; none: the item itself
    QString Value() const;                        // of the chosen item
    void SetValue(const QString& value);          // runs no event
    bool WhenDataChangeInvokeSelfChange = false;  // another row runs OnChange
    TFieldDataLink* DataLink() override { return this; }
    void Declare(const TDef& def) override;
    void SetEnabled(bool on) override;
    void DoExit() override;
    const TPropTable& PropTable() const override;
protected:
    bool CanModify() override;
    void Change() override;
    void ShowValue() override;
    void StoreValue() override;
private:
    bool showing = false;
};

using TKorCheckBox = TCheckBox;
class TKorDbCheckBox : public TDBCheckBox {  // "E" and "H" unless told otherwise
public:
    explicit TKorDbCheckBox(TComponent* owner, const char* name = "") : TDBCheckBox(owner, name)
    {
        ValueChecked = "E";
        ValueUnchecked = "H";
    }
};
