// A row of buttons that take no focus.
#pragma once
#include "platform/ui/controls/container.h"
#include "platform/ui/controls/menu.h"
#include "platform/ui/controls/picture.h"

class TToolBar : public TWinControl {
public:
    using TWinControl::TWinControl;
    TImageList* Images() const { return images; }
    void SetImages(TImageList* list)
    {
        images = TRef<TImageList>(list);
        Changed(TChange::Look);
    }
    bool ShowCaptions() const { return showCaptions; }
    void SetShowCaptions(bool on)
    {
        showCaptions = on;
        Changed(TChange::Look);
    }
    const TPropTable& PropTable() const override;
private:
    TRef<TImageList> images;
    bool showCaptions = false;
};

enum TToolButtonStyle : uint8_t { tbsButton, tbsCheck, tbsDropDown, tbsSeparator, tbsDivider };
class TToolButton : public TControl {
public:
    using TControl::TControl;
    void Click() override;  // a check changes, a menu item's own click runs
    TToolButtonStyle Style() const { return style; }
    void SetStyle(TToolButtonStyle s)
    {
        style = s;
        Changed(TChange::Look);
    }
    bool Down() const { return down; }
    void SetDown(bool on);                         // with Grouped, its neighbours of the same group are released
    int ImageIndex() const { return imageIndex; }  // in the tool bar's Images
    void SetImageIndex(int i)
    {
        imageIndex = i;
        Changed(TChange::Look);
    }
    TMenuItem* MenuItem() const { return menuItem; }
    void SetMenuItem(TMenuItem* item);  // takes caption, hint, picture and state from it
    const TPropTable& PropTable() const override;
    TRef<TPopupMenu> DropdownMenu;
    bool Grouped = false;
    bool OfField = false;  // works with what is being typed: a click does not leave the field
private:
    TRef<TMenuItem> menuItem;
    int imageIndex = -1;
    TToolButtonStyle style = tbsButton;
    bool down = false;
};
