// The user's own order of the list from which a dispatch or a loading order is made.
#pragma once
#include "module/ui/controls/picker.h"
#include "module/ui/controls/restriction_frame.h"
#include "module/ui/framework/base_form.h"

struct TListSorting {
    QString view, alias;      // of the list's statement
    QString fullKey, sqlKey;  // under which the user's choice is kept
};

class TfrmSiralaKisit : public TKorForm {
public:
    TfrmSiralaKisit(TComponent* owner, TListSorting sorting);
    QString SiralamaCumle() const { return vkSevk->OrderTxt(); }

    Ctl<TViewKisit> vkSevk{this, "vkSevk", {.align = alClient}};
    Ctl<TPanel> pnlAlt{this, "pnlAlt", {.align = alBottom}};
    Ctl<TKorBitButton> btnTamam{pnlAlt, "btnTamam", {.msg = 1015, .click = ON(btnTamamClick)}};

private:
    void btnTamamClick(TComponent*);
    const TListSorting sorting;
};

// Both answer what stands after ORDER BY, or nothing. It is made of the view's columns, never read as a text.
QString ReadSiralamaOrder(const TListSorting& sorting);
QString AskSiralamaOrder(TComponent* owner, const TListSorting& sorting);  // kept only when the user confirms it
