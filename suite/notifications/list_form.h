// "Bildirimler": what the user has got, and what he has written.
#pragma once
#include "module/ui/controls/picker.h"
#include "module/ui/framework/base_form.h"
#include "platform/ui/controls/list.h"
#include "platform/ui/grid/string_grid.h"
#include "suite/notifications/inbox.h"

// A control takes its parent as first argument, so a panel must be declared before the controls
// that stand on it.
class TBildirimlerFrm : public TFormChild {
public:
    explicit TBildirimlerFrm(TComponent* owner);
    bool NeedsFormNavigator() const override { return false; }
    // The shell's watcher calls this too, so rows can change without any action in this window.
    void Fill();  // the current row stays on its message

    // clang-format off
    Ctl<TPanel> UstPnl{this, "UstPnl", {.align = alTop}};
    Ctl<TComboBox> Klasor{UstPnl, "Klasor", {.label = 33461, .chars = 16, .change = ON(KlasorChange)}};
    Ctl<TStringGrid> Liste{this, "Liste", {.align = alClient, .click = ON(ShowCommands), .dblclick = ON(AcClick)}};
    Ctl<TPanel> DugmePnl{this, "DugmePnl", {.align = alBottom}};
    Ctl<TKorBitButton> Ac{DugmePnl, "Ac", {.msg = 33470, .click = ON(AcClick)}};
    Ctl<TKorBitButton> Yeni{DugmePnl, "Yeni", {.msg = 33471, .click = ON(YeniClick)}};
    Ctl<TKorBitButton> Okundu{DugmePnl, "Okundu", {.msg = 33472, .click = ON(OkunduClick)}};
    Ctl<TKorBitButton> Sil{DugmePnl, "Sil", {.msg = 33473, .click = ON(SilClick)}};
    Ctl<TKorBitButton> Eskiler{DugmePnl, "Eskiler", {.msg = 33474, .click = ON(EskilerClick)}};
    Ctl<TKorBitButton> Kapat{DugmePnl, "Kapat", {.msg = -9540, .click = ON(KapatClick)}};
    // clang-format on
private:
    static constexpr int Page = 200;
    // Rests on the order in which the constructor adds the two entries.
    bool Sent() const { return Klasor->ItemIndex() == int(TInboxFolder::Sent); }
    // Null when the cursor is on no message. The pointer is good only until the next Fill.
    const TInboxRow* Current() const;
    QString StateOf(const TInboxRow& row) const;
    void RowLook(int col, int row, TCellLook& look);
    void ShowCommands(TComponent*);
    void KlasorChange(TComponent*) { Fill(); }
    void AcClick(TComponent*);
    void YeniClick(TComponent*);
    void OkunduClick(TComponent*);
    void SilClick(TComponent*);
    void EskilerClick(TComponent*);
    void KapatClick(TComponent*) { Close(); }
    // Taken once when the form is built, so the window stays with this user.
    const int user;
    // Grows by a page with each click on Eskiler, 200 then 400, and does not shrink while the
    // window lives.
    int most = Page;
    std::vector<TInboxRow> rows;
};
