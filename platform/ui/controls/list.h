// Choices out of a list.
#pragma once
#include "platform/ui/controls/button.h"
#include "platform/ui/controls/container.h"
#include "platform/ui/controls/edit.h"
#include <chrono>

class TLineSearch {  // finds a line by the letters typed
public:
    int Find(const TStrings& items, int from, char16_t key);  // -1: none
private:
    QString letters;
    std::chrono::steady_clock::time_point last;
};

enum TComboBoxStyle : uint8_t { csDropDown, csSimple, csDropDownList, csOwnerDrawFixed, csOwnerDrawVariable };
class TComboBox : public TTextControl {
public:
    explicit TComboBox(TComponent* owner, const char* name = "");
    TStrings Items;
    int ItemIndex() const { return itemIndex; }     // -1: none, or a text of its own
    void SetItemIndex(int index);                   // runs no event
    void SetText(const QString& newText) override;  // an item; a text of its own where the style allows one
    TComboBoxStyle Style() const { return style; }
    void SetStyle(TComboBoxStyle s);
    bool Editable() const { return style == csDropDown || style == csSimple; }
    bool Sorted() const { return Items.Sorted(); }
    void SetSorted(bool on) { Items.SetSorted(on); }

    bool DroppedDown() const { return droppedDown; }
    void SetDroppedDown(bool on);                    // OnDropDown before it opens, OnCloseUp after it closed
    int Highlighted() const { return highlighted; }  // the line under mouse or keys in the open list
    void Highlight(int index);
    void UserSelect(int index);  // closes the list; OnClick, then OnSelect or, without one, OnChange; else OnSameLine

    // in the open list: arrows, Enter, Esc; Tab takes the line along
    bool PopupKey(uint16_t key, unsigned shift) override;
    bool KeyAction(uint16_t key, unsigned shift) override;  // arrows choose, F4 and Alt+Down open
    void InsertText(const QString& typed, TInsert how = TInsert::Typed) override
    {
        if (Editable())
            TTextControl::InsertText(typed, how);
    }
    void DeleteText(bool forward, bool word = false) override
    {
        if (Editable())
            TTextControl::DeleteText(forward, word);
    }
    void CharAction(char16_t key) override;  // a list without a text of its own looks for the letters typed
    void DoExit() override;
    const TPropTable& PropTable() const override;
    int DropDownCount = 8;
    TNotifyEvent OnDropDown, OnCloseUp, OnSelect, OnSameLine;
protected:
    void Change() override;
private:
    void ItemsChanged();
    int itemIndex = -1, highlighted = -1;
    TLineSearch search;
    TComboBoxStyle style = csDropDown;
    bool droppedDown = false, choosing = false;
};

class TListBox : public TWinControl {
public:
    explicit TListBox(TComponent* owner, const char* name = "");
    TStrings Items;
    int ItemIndex() const { return itemIndex; }
    void SetItemIndex(int index);  // runs no event
    bool Selected(int i) const;    // with MultiSelect any number of lines, else the one
    void SetSelected(int i, bool on);
    int SelCount() const;
    void SelectAll();
    void ClearSelection();
    int TopIndex() const { return topIndex; }
    void SetTopIndex(int i);
    void UserSelect(int index, unsigned shift = 0);  // with Ctrl and Shift as usual; runs OnClick
    bool KeyAction(uint16_t key, unsigned shift) override;
    void CharAction(char16_t key) override;
    const TPropTable& PropTable() const override;
    bool MultiSelect = false;
protected:
    virtual void ItemsChanged();
private:
    int itemIndex = -1, topIndex = 0, origin = -1;  // origin: where a Shift selection began
    std::vector<bool> selected;
    TLineSearch search;
};
class TCheckListBox : public TListBox {
public:
    using TListBox::TListBox;
    bool Checked(int i) const { return State(i) == cbChecked; }
    void SetChecked(int i, bool on) { SetState(i, on ? cbChecked : cbUnchecked); }
    TCheckBoxState State(int i) const;
    void SetState(int i, TCheckBoxState state);  // runs no event
    void CheckAll(TCheckBoxState state);
    bool ItemEnabled(int i) const;
    void SetItemEnabled(int i, bool on);
    virtual void UserCheck(int i);                          // toggles, then OnClickCheck
    bool KeyAction(uint16_t key, unsigned shift) override;  // Space
    const TPropTable& PropTable() const override;
    TNotifyEvent OnClickCheck;
    bool AllowGrayed = false;
protected:
    void ItemsChanged() override;
private:
    struct TMark {
        TCheckBoxState state = cbUnchecked;
        bool enabled = true;
    };
    TMark& Mark(int i);
    std::vector<TMark> marks;  // as far as any was set
};

class TRadioGroup : public TGroupBox {  // its buttons are no components: the peer draws them from the items
public:
    explicit TRadioGroup(TComponent* owner, const char* name = "");
    TStrings Items;
    int ItemIndex() const { return itemIndex; }
    void SetItemIndex(int index);   // a change runs OnClick
    void ShowItemIndex(int index);  // without OnClick: from a data link
    int Columns() const { return columns; }
    void SetColumns(int count)
    {
        columns = count;
        Changed(TChange::Items);
    }
    virtual void UserSelect(int index);
    bool KeyAction(uint16_t key, unsigned shift) override;  // arrows
    const TPropTable& PropTable() const override;
private:
    int itemIndex = -1, columns = 1;
};
