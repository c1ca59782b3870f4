/*
 * Keeps menu items in a tree, searches it by caption or shortcut and opens popup menus. A menu's
 * items and an item's parent are two sides of one link, which Insert, Delete and both destructors
 * change together, so either side may go first. PopupMenuOf finds the menu for a control, and
 * Popup announces it, shows it and reports its closing.
 */
#include "platform/ui/controls/menu.h"
#include "platform/base/property_table.h"
#include "platform/ui/form.h"

PUBLISH(TMenuItem, TMenuItems, FIELD(TMenuItem, Caption), FIELD(TMenuItem, Hint), FIELD(TMenuItem, ShortCut),
    FIELD(TMenuItem, ImageIndex), FIELD(TMenuItem, Checked), FIELD(TMenuItem, Enabled), FIELD(TMenuItem, Visible),
    FIELD(TMenuItem, OnClick))

TMenuItems::~TMenuItems()
{
    for (TMenuItem* item : items)
        item->parent = nullptr;
}

TMenuItem::~TMenuItem()
{
    if (parent)
        std::erase(parent->items, this);
}

TMenuItem* TMenuItems::Insert(int index, TMenuItem* item)
{
    if (item->parent)
        std::erase(item->parent->items, item);
    item->parent = this;
    // The index counts without the item itself: moving A to 2 in A, B, C gives B, C, A.
    items.insert(items.begin() + std::clamp(index, 0, int(items.size())), item);
    return item;
}

TMenuItem* TMenuItems::Add(const QString& caption, const TNotifyEvent& click, const QString& shortCut)
{
    auto* item = new TMenuItem(this);
    item->Caption = caption;
    item->OnClick = click;
    item->ShortCut = shortCut;
    return Add(item);
}

// Only unlinks the item, which lives on. A wrong index throws in at() before anything has changed.
void TMenuItems::Delete(int index)
{
    items.at(size_t(index))->parent = nullptr;
    items.erase(items.begin() + index);
}

void TMenuItems::Clear()
{
    // The loop relies on the destructor of a freed item taking it out of items.
    while (!items.empty())
        items.back()->Free();
}

// An item comes before its submenu, and that before the next sibling. '&' and case do not matter,
// so "file" finds "&File".
TMenuItem* TMenuItems::Find(const QString& caption) const
{
    const auto plain = [](QString text) { return text.remove('&'); };
    for (TMenuItem* item : items) {
        if (plain(item->Caption).compare(plain(caption), Qt::CaseInsensitive) == 0)
            return item;
        if (TMenuItem* found = item->Find(caption))
            return found;
    }
    return nullptr;
}

TMenuItem* TMenuItems::FindShortCut(const QString& shortCut, bool inAnyState) const
{
    // Unless inAnyState is set, a disabled or hidden item also shuts off everything in its
    // submenu.
    for (TMenuItem* item : items)
        if (inAnyState || (item->Enabled && item->Visible)) {
            if (!item->ShortCut.isEmpty() && item->ShortCut.compare(shortCut, Qt::CaseInsensitive) == 0)
                return item;
            if (TMenuItem* found = item->FindShortCut(shortCut, inAnyState))
                return found;
        }
    return nullptr;
}

void TMenuItem::Click()
{
    if (Enabled)
        OnClick(this);
}

void TPopupMenu::Open(TComponent* asker)
{
    PopupComponent = TRef<TComponent>(asker);
    OnPopup(this);
}

void TPopupMenu::Popup(int x, int y)
{
    // OnPopup runs before the menu is shown, so a handler can still adjust the items. Without a
    // Desktop both events run all the same.
    Open(PopupComponent);
    if (Desktop)
        InDisplayThread([&] { Desktop->Popup(*this, x, y); });
    OnClose(this);
}

// The order Ctrl, Shift, Alt matters, because FindShortCut compares whole texts. A key without a
// name gives an empty text, which matches no item.
QString ShortCutText(uint16_t key, unsigned shift)
{
    static const std::map<uint16_t, const char*> names{{VK_BACK, "BkSp"}, {VK_TAB, "Tab"}, {VK_RETURN, "Enter"},
        {VK_ESCAPE, "Esc"}, {VK_SPACE, "Space"}, {VK_PRIOR, "PgUp"}, {VK_NEXT, "PgDn"}, {VK_END, "End"},
        {VK_HOME, "Home"}, {VK_LEFT, "Left"}, {VK_UP, "Up"}, {VK_RIGHT, "Right"}, {VK_DOWN, "Down"}, {VK_INSERT, "Ins"},
        {VK_DELETE, "Del"}};
    QString name;
    if (auto known = names.find(key); known != names.end())
        name = QString::fromLatin1(known->second);
    else if ((key >= 'A' && key <= 'Z') || (key >= '0' && key <= '9'))
        name = QChar(key);
    else if (key >= VK_F1 && key <= VK_F24)
        name = 'F' + QString::number(key - VK_F1 + 1);
    else
        return {};
    return QString(shift & ssCtrl ? "Ctrl+" : "") + (shift & ssShift ? "Shift+" : "") + (shift & ssAlt ? "Alt+" : "")
        + name;
}

MenuItem::MenuItem(TMenuItems* menu, const char* name, const TMenuDef& def)
{
    TComponent* owner = menu->Owner();
    auto* made = new TMenuItem(owner, name);
    item = made;
    // Member receives the address of this object's field, so the object must stay in place while
    // that is used.
    made->Member = &item;
    made->Tag = def.msg;
    made->Caption = InLanguage(QString::fromUtf8(def.text));
    made->ShortCut = QString::fromLatin1(def.shortCut);
    made->OnClick = def.click.Of(owner);
    menu->Add(made);
}

TPopupMenu* PopupMenuOf(TControl* control)
{
    for (; control; control = control->Parent())
        if (TPopupMenu* menu = control->PopupMenu())
            return menu;
    return nullptr;
}
