/*
 * Runs the controls that choose from lines of text, and the search by typed letters that combo and
 * list boxes share. Each control listens to its Items and brings its index back into range when
 * they change. Keys lead to UserSelect, which runs the events, except that an open combo box first
 * moves just the highlight. SetItemIndex is silent in the combo and list boxes but runs OnClick in
 * the radio group. The combo box holds a TRef to itself across handlers, as these may destroy it.
 */
#include "platform/ui/controls/list.h"
#include "platform/base/property_table.h"
#include "platform/base/turkish.h"
#include "platform/ui/form.h"

#define ITEMS(Class) PROP(Class, "Items", const_cast<TStrings*>(&c.Items), c.Items.Assign(*v.value<TStrings*>()))
PUBLISH(TComboBox, TTextControl, ITEMS(TComboBox), PAIR(TComboBox, ItemIndex), PAIR(TComboBox, Style),
    PAIR(TComboBox, Sorted), PAIR(TComboBox, DroppedDown), FIELD(TComboBox, DropDownCount),
    FIELD(TComboBox, OnDropDown), FIELD(TComboBox, OnCloseUp), FIELD(TComboBox, OnSelect))
PUBLISH(TListBox, TWinControl, ITEMS(TListBox), PAIR(TListBox, ItemIndex), PAIR(TListBox, TopIndex),
    FIELD(TListBox, MultiSelect))
PUBLISH(TCheckListBox, TListBox, FIELD(TCheckListBox, AllowGrayed), FIELD(TCheckListBox, OnClickCheck))
PUBLISH(TRadioGroup, TGroupBox, ITEMS(TRadioGroup), PAIR(TRadioGroup, ItemIndex), PAIR(TRadioGroup, Columns))

// Letters typed quickly one after the other look for a line that begins with them, with or without their marks. Where
// none does, the same letter again goes to the next line that begins with it.
int TLineSearch::Find(const TStrings& items, int from, char16_t key)
{
    const auto now = std::chrono::steady_clock::now();
    if (now - last > std::chrono::seconds(1))
        letters.clear();
    last = now;
    const auto find = [&](int start) {
        const QString wanted = SearchText(letters);
        // Goes once round the list from start. With no items the loop does not run, so there is no
        // division by zero.
        for (int i = 0; i < items.Count(); i++)
            if (const int at = (start + i) % items.Count(); SearchText(items[at]).startsWith(wanted))
                return at;
        return -1;
    };
    letters += QChar(key);
    const int found = find(letters.size() == 1 ? from + 1 : std::max(from, 0));
    if (found >= 0 || letters.size() == 1 || letters.count(QChar(key)) != letters.size())
        return found;
    letters = QChar(key);
    return find(from + 1);
}

// ---- combo box

TComboBox::TComboBox(TComponent* owner, const char* name) : TTextControl(owner, name)
{
    Items.OnChange = [this] { ItemsChanged(); };
}

void TComboBox::ItemsChanged()  // the chosen line keeps its text, wherever it stands now
{
    // Lines may have been inserted or sorted, so the choice is looked up by its text and not by
    // its old place.
    if (itemIndex >= Items.Count() || (itemIndex >= 0 && Items[itemIndex] != text))
        itemIndex = int(Items.Lines().indexOf(text));
    // A box that cannot be edited must not show a text that is missing from its list. ShowText
    // empties it without an event.
    if (itemIndex < 0 && !Editable() && !text.isEmpty())
        ShowText(QString(), 0);
    search = {};  // what was typed looked for a line of the former list
    Changed(TChange::Items);
}

void TComboBox::SetItemIndex(int index)
{
    // An index out of range means no choice and empties the text, in an editable box as well. No
    // event runs.
    itemIndex = index >= 0 && index < Items.Count() ? index : -1;
    const QString chosen = itemIndex < 0 ? QString() : Items[itemIndex];
    ShowText(chosen, int(chosen.size()));
}

void TComboBox::SetText(const QString& newText)
{
    const int index = Items.IndexOf(newText);
    // Without editing, a text that is not in the list leaves the box empty.
    if (!Editable())
        return SetItemIndex(index);
    // Set here as well because the base class returns early on an equal text, without reaching
    // Change.
    itemIndex = index;
    TTextControl::SetText(newText);
}

void TComboBox::Change()
{
    // For a choice by the user OnSelect, where assigned, takes the place of the base class's
    // Change. The index is not looked up again then, since of two equal lines the search could
    // give the other one.
    if (choosing && OnSelect)
        return OnSelect(this);
    if (!choosing)  // the program or the keys changed the text
        itemIndex = Items.IndexOf(text);
    TTextControl::Change();
}

void TComboBox::SetStyle(TComboBoxStyle newStyle)
{
    style = newStyle;
    if (!Editable() && itemIndex < 0)
        ShowText(QString(), 0);
    Changed(TChange::Look);
}

void TComboBox::SetDroppedDown(bool on)
{
    // Closing works in an unusable control too; opening needs a usable one whose style is not
    // csSimple.
    if (on == droppedDown || (on && (!Usable() || style == csSimple)))
        return;
    const TRef<TComboBox> self = this;
    if (on)
        OnDropDown(this);  // often fills the list
    if (!self)
        return;
    droppedDown = on;
    // Taken after OnDropDown, which may have changed the lines and with them the index.
    highlighted = itemIndex;
    Changed(TChange::Dropped);
    if (!on)
        OnCloseUp(this);
}

void TComboBox::Highlight(int index)
{
    highlighted = std::clamp(index, -1, Items.Count() - 1);
    Changed(TChange::Dropped);
}

void TComboBox::UserSelect(int index)
{
    const TRef<TComboBox> self = this;
    // In an editable box the text may have moved away from the line, so choosing the same line
    // again can still be a change.
    const bool differs = index != itemIndex || (index >= 0 && index < Items.Count() && Items[index] != text);
    // Asked only for a real change, since in a bound combo box it puts the dataset into edit.
    if (differs && !CanModify())
        return SetDroppedDown(false);
    if (differs) {
        SetItemIndex(index);
        Modified = true;
    }
    // The order for handlers is OnCloseUp, OnClick, then Change. After each of them the control
    // may be gone, hence the tests of self.
    SetDroppedDown(false);
    if (!self)
        return;
    // Taking the line already chosen runs OnSameLine instead of OnClick and Change.
    if (!differs)
        return OnSameLine(this);
    OnClick(this);
    if (!self)
        return;
    choosing = true;
    // choosing must not stay set after a handler throws, or later changes of the text would pass
    // for choices.
    try {
        Change();
    } catch (...) {
        if (self)
            choosing = false;
        throw;
    }
    if (self)
        choosing = false;
}

bool TComboBox::PopupKey(uint16_t key, unsigned shift)
{
    if (!droppedDown)
        return false;
    // Both keys take the highlighted line, but Tab is reported as unhandled, so it can still move
    // the focus.
    if (key == VK_RETURN || key == VK_TAB)
        return highlighted >= 0 ? UserSelect(highlighted) : SetDroppedDown(false), key == VK_RETURN;
    if (key == VK_ESCAPE)
        return SetDroppedDown(false), true;
    return (key == VK_UP || key == VK_DOWN || key == VK_PRIOR || key == VK_NEXT) && KeyAction(key, shift);
}

bool TComboBox::KeyAction(uint16_t key, unsigned shift)
{
    if ((key == VK_F4 && !shift) || ((key == VK_DOWN || key == VK_UP) && shift == ssAlt))
        return SetDroppedDown(!droppedDown), true;
    const int page = std::max(DropDownCount - 1, 1), from = droppedDown ? highlighted : itemIndex;
    int to = key == VK_DOWN ? from + 1
        : key == VK_UP      ? from - 1
        : key == VK_NEXT    ? from + page
        : key == VK_PRIOR   ? from - page
                            : INT_MIN;
    // In an editable box Home and End belong to the text.
    if (!Editable() && (key == VK_HOME || key == VK_END))
        to = key == VK_HOME ? 0 : Items.Count() - 1;
    if (to == INT_MIN || shift)
        return Editable() && TTextControl::KeyAction(key, shift);
    // The clamp below needs at least one line; its upper bound would otherwise be -1.
    if (!Items.Count())
        return true;
    to = std::clamp(to, 0, Items.Count() - 1);
    // An open list moves only the highlight; a closed one chooses at once, with all events.
    droppedDown ? Highlight(to) : UserSelect(to);
    return true;
}

void TComboBox::CharAction(char16_t key)
{
    if (Editable())
        return TTextControl::CharAction(key);
    if (key < u' ')
        return;
    if (const int found = search.Find(Items, droppedDown ? highlighted : itemIndex, key); found >= 0)
        droppedDown ? Highlight(found) : UserSelect(found);
}

void TComboBox::DoExit()
{
    SetDroppedDown(false);
    search = {};  // whoever comes back looks for another line
    TTextControl::DoExit();
}

// ---- list boxes

TListBox::TListBox(TComponent* owner, const char* name) : TWinControl(owner, name)
{
    TabStop = true;
    parentColor = false;
    Items.OnChange = [this] { ItemsChanged(); };
}

void TListBox::ItemsChanged()
{
    // Unlike the combo box, the index keeps its place and not its text when lines are inserted or
    // sorted.
    if (itemIndex >= Items.Count())
        itemIndex = -1;
    // There must be one flag for each line, because UserSelect indexes selected without a check of
    // its own.
    selected.resize(size_t(Items.Count()));
    Changed(TChange::Items);
}

void TListBox::SetItemIndex(int index)
{
    itemIndex = index >= 0 && index < Items.Count() ? index : -1;
    Changed(TChange::Checked);
}

bool TListBox::Selected(int i) const
{
    return MultiSelect ? i >= 0 && i < Items.Count() && selected[size_t(i)] : i >= 0 && i == itemIndex;
}

void TListBox::SetSelected(int i, bool on)
{
    // Deselecting matters only for the chosen line: with 2 chosen, (3, false) keeps 2 and (2,
    // false) gives -1.
    if (!MultiSelect)
        return SetItemIndex(on ? i : i == itemIndex ? -1 : itemIndex);
    selected.at(size_t(i)) = on;
    Changed(TChange::Checked);
}

int TListBox::SelCount() const { return MultiSelect ? int(std::ranges::count(selected, true)) : itemIndex >= 0; }

void TListBox::SelectAll()
{
    selected.assign(selected.size(), MultiSelect);
    Changed(TChange::Checked);
}

void TListBox::ClearSelection()
{
    selected.assign(selected.size(), false);
    // With MultiSelect the current line stays, as it is separate from the selected ones.
    itemIndex = MultiSelect ? itemIndex : -1;
    Changed(TChange::Checked);
}

void TListBox::SetTopIndex(int i)
{
    topIndex = std::clamp(i, 0, std::max(0, Items.Count() - 1));
    Changed(TChange::Scroll);
}

void TListBox::UserSelect(int index, unsigned shift)
{
    if (!Usable() || index < 0 || index >= Items.Count())
        return;
    if (MultiSelect) {
        if (!(shift & ssCtrl))
            selected.assign(selected.size(), false);
        // Shift selects from origin, which stays put: after a click on 2, Shift with 5 selects 2
        // to 5, and Shift with 3 then selects 2 to 3. Without Ctrl the other lines were cleared
        // above, so the toggle below always selects.
        if (shift & ssShift && origin >= 0 && origin < Items.Count()) {
            for (int i = std::min(origin, index); i <= std::max(origin, index); i++)
                selected[size_t(i)] = true;
        } else {
            selected[size_t(index)] = !selected[size_t(index)];
            origin = index;
        }
    }
    SetItemIndex(index);
    OnClick(this);
}

bool TListBox::KeyAction(uint16_t key, unsigned shift)
{
    const int count = Items.Count();
    const int to = key == VK_DOWN ? itemIndex + 1
        : key == VK_UP            ? itemIndex - 1
        : key == VK_NEXT          ? itemIndex + 10
        : key == VK_PRIOR         ? itemIndex - 10
        : key == VK_HOME          ? 0
        : key == VK_END           ? count - 1
                                  : INT_MIN;
    if (to == INT_MIN || shift & ssAlt)
        return false;
    // Only Shift is passed on, so Ctrl with an arrow key does not toggle lines.
    if (count)
        UserSelect(std::clamp(to, 0, count - 1), shift & ssShift);
    return true;
}

void TListBox::CharAction(char16_t key)
{
    // A blank does not search, as TCheckListBox marks with the space key. If nothing is found,
    // UserSelect ignores the -1.
    if (key > u' ')
        UserSelect(search.Find(Items, itemIndex, key));
}

void TCheckListBox::ItemsChanged()  // marks follow their lines by place; lines that went take theirs along
{
    // marks may be shorter than the list; a line without one counts as unchecked and enabled.
    if (marks.size() > size_t(Items.Count()))
        marks.resize(size_t(Items.Count()));
    TListBox::ItemsChanged();
}

TCheckListBox::TMark& TCheckListBox::Mark(int i)
{
    if (i < 0 || i >= Items.Count())
        throw std::out_of_range("List index out of bounds (" + std::to_string(i) + ")");
    // Grows on demand, which can move the marks in memory, so a reference from an earlier call
    // must not be kept.
    if (marks.size() <= size_t(i))
        marks.resize(size_t(i) + 1);
    return marks[size_t(i)];
}

TCheckBoxState TCheckListBox::State(int i) const
{
    return i >= 0 && size_t(i) < marks.size() ? marks[size_t(i)].state : cbUnchecked;
}
bool TCheckListBox::ItemEnabled(int i) const { return i < 0 || size_t(i) >= marks.size() || marks[size_t(i)].enabled; }

void TCheckListBox::SetState(int i, TCheckBoxState state)
{
    if (State(i) == state)
        return;
    Mark(i).state = state;
    Changed(TChange::Checked);
}

void TCheckListBox::SetItemEnabled(int i, bool on)
{
    Mark(i).enabled = on;
    Changed(TChange::Checked);
}

void TCheckListBox::CheckAll(TCheckBoxState state)
{
    // Disabled lines are set as well; only UserCheck heeds ItemEnabled.
    for (int i = 0; i < Items.Count(); i++)
        Mark(i).state = state;
    Changed(TChange::Checked);
}

void TCheckListBox::UserCheck(int i)
{
    if (!Usable() || i < 0 || i >= Items.Count() || !ItemEnabled(i))
        return;
    // With AllowGrayed the round is unchecked, grayed, checked, unchecked; without it grayed is
    // left out.
    SetState(i, State(i) == cbChecked ? cbUnchecked : State(i) == cbUnchecked && AllowGrayed ? cbGrayed : cbChecked);
    OnClickCheck(this);
}

bool TCheckListBox::KeyAction(uint16_t key, unsigned shift)
{
    if (key != VK_SPACE || shift)
        return TListBox::KeyAction(key, shift);
    if (ItemIndex() < 0 && Items.Count())
        UserSelect(0);  // who comes by key finds no line chosen
    UserCheck(ItemIndex());
    return true;
}

// ---- radio group

TRadioGroup::TRadioGroup(TComponent* owner, const char* name) : TGroupBox(owner, name)
{
    TabStop = true;
    Items.OnChange = [this] {
        // If the chosen line falls off the end, the last one left is chosen: index 2 becomes 1
        // when two lines remain, and -1 when none do. OnClick does not run.
        itemIndex = std::min(itemIndex, Items.Count() - 1);
        Changed(TChange::Items);
    };
}

// The silent way to set the choice, which TDBRadioGroup uses to show its field.
void TRadioGroup::ShowItemIndex(int index)
{
    index = index >= 0 && index < Items.Count() ? index : -1;
    if (index == itemIndex)
        return;
    itemIndex = index;
    Changed(TChange::Checked);
}

void TRadioGroup::SetItemIndex(int index)
{
    const int old = itemIndex;
    ShowItemIndex(index);
    if (itemIndex != old)
        OnClick(this);
}

void TRadioGroup::UserSelect(int index)
{
    if (Usable())
        SetItemIndex(index);
}

bool TRadioGroup::KeyAction(uint16_t key, unsigned shift)
{
    const int step = key == VK_DOWN || key == VK_RIGHT ? 1 : key == VK_UP || key == VK_LEFT ? -1 : 0;
    if (shift || !step || !Items.Count())
        return false;
    // Goes round at both ends. With three items and none chosen, Down gives (-1 + 1 + 3) % 3 = 0
    // and Up gives (0 - 1 + 3) % 3 = 2.
    UserSelect((std::max(itemIndex, step > 0 ? -1 : 0) + step + Items.Count()) % Items.Count());
    return true;
}
