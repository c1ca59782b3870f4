// A combo box that offers what its column already holds, a date picker and a list of ticks bound to a field, and the
// title bar that folds a panel away.
#pragma once
#include "module/ui/controls/combos.h"
#include "module/ui/controls/edits.h"
#include "module/ui/controls/table_search.h"
#include "platform/ui/controls/container.h"
#include "platform/ui/controls/date.h"

class TDBDistCombo : public TKorComboBox {
public:
    explicit TDBDistCombo(TComponent* owner, const char* name = "") : TKorComboBox(owner, name) { SetSorted(true); }
    void ClearItems();  // they are read again when the control is next entered
    void SetFilter(const TTableCondition& newFilter);
    int MaxDistincts = 0;                  // 0: all
    QString TableName;                     // in place of the bound query's table
    QString QTables, QFields, QSuppState;  // quick view with Ctrl+Down, as TDBKEdit has it
    bool KeyAction(uint16_t key, unsigned shift) override;
    void DoEnter() override;
    void DoExit() override;
private:
    void ReadItems();
    TTableCondition filter;
    TLastValue last;
    bool read = false;
};

class TDBDateTime : public TDateTimePicker, public TFieldDataLink {
public:
    explicit TDBDateTime(TComponent* owner, const char* name = "") : TDateTimePicker(owner, name)
    {
        MinDate = QDate(1900, 1, 1);
    }
    bool KeyAction(uint16_t key, unsigned shift) override;  // Ctrl+Right: the last value, then the next control
    TFieldDataLink* DataLink() override { return this; }
    void Declare(const TDef& def) override;
    void DoExit() override;
    void UserPick(const QDateTime& newValue) override;
    bool ReadOnly = false;
protected:
    void ShowValue() override;
    void StoreValue() override;
private:
    QDateTime last;
};

class TDBCheckListBox : public TCheckListBox, public TFieldDataLink {  // item n is bit n of a whole number
public:
    using TCheckListBox::TCheckListBox;
    TFieldDataLink* DataLink() override { return this; }
    void Declare(const TDef& def) override;
    int GetCheckedMask() const;
    void CheckItemsByVal(const QString& texts);  // "A,B" ticks exactly these; an empty text changes nothing
    void UserCheck(int i) override;
    void DoExit() override;
protected:
    void ShowValue() override;
    void StoreValue() override;
private:
    void SetMask(int mask);
};

class TCRMSeperator : public TPanel {  // a title bar; a click on it shows or hides the panel below
public:
    explicit TCRMSeperator(TComponent* owner, const char* name = "");
    bool OwnsParts() const override { return true; }
    void Click() override { SetIsPnlExpand(!IsPnlExpand()); }
    bool IsPnlExpand() const { return open; }
    virtual void SetIsPnlExpand(bool on);       // remembered for the user
    void SetOwnedPanel(TWinControl* newPanel);  // opens or closes it as the user left it
    TWinControl* OwnedPanel() const { return panel; }
    void SetOnEnlarge(const TNotifyEvent& show);  // gives it the button that shows the panel in a window of its own
    TNotifyEvent OnPanelCollapse, OnPanelExpand;
protected:
    virtual QString Key() const;      // of what is remembered
    virtual void ShowState(bool on);  // shows or hides the panel
    void Remember() const;
private:
    void EnlargeClick(TComponent*) { enlarge(this); }
    void FoldClick(TComponent*) { Click(); }
    TNotifyEvent enlarge;
    TRef<TWinControl> panel;
    bool open = true;
};
