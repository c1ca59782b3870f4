// The search field of one column: a text, how it is compared, and whether the list is sorted by the column.
#pragma once
#include "module/ui/controls/edits.h"
#include "module/ui/controls/picker.h"
#include "module/ui/pickers/picker_statement.h"
#include "platform/ui/controls/container.h"
#include "platform/ui/form.h"

class TSahaEdit : public TKorEdit {  // hears its keys before the form does
public:
    using TKorEdit::TKorEdit;
    bool PopupKey(uint16_t key, unsigned shift) override
    {
        OnSearchKey(this, key, shift);
        return !key;
    }
    TEvent<TComponent*, uint16_t&, unsigned> OnSearchKey;  // key 0: consumed
};

bool SearchesWhileTyping();  // otherwise on Enter

class TfrmField : public TFrame {
public:
    // returnsRow as in TfrmRehItem; false: the text stays in the definition
    TfrmField(TComponent* owner, const char* name, TKolonType& Kolon, const TRehberType& Rehber, bool returnsRow);
    TFieldSortType SortType() const { return sort; }
    void SetSortType(TFieldSortType type);
    TFieldSearchType SearchType() const { return search; }
    void SetSearchType(TFieldSearchType type);  // one that the column does not offer is passed over
    bool CheckDefaultOrder() const;             // the definition sorts by this column at first
    TColor GetSortColor() const;
    TRehberArama Arama() const { return {&kolon, search, neSaha->Text(), Visible() ? sort : fsrtNone}; }
    TKolonType& Kolon() const { return kolon; }
    void ShowKolon();  // its column is another one now

    TNotifyEvent SortTypeChange, DataChange;
    TEvent<TComponent*, uint16_t&, unsigned> OnListKey;  // keys that are meant for the list: Enter and those that move
    // clang-format off
    Ctl<TPanel> pnlBaslik{this, "pnlBaslik", {.align = alTop}};
    Ctl<TLabel> cbBaslik{pnlBaslik, "cbBaslik", {.align = alClient}};
    Ctl<TPanel> tbArac{pnlBaslik, "tbArac", {.align = alRight}};
    Ctl<TKorSpeedButton> tbSort{tbArac, "tbSort", {.at = {0, 0, 22, 20}, .click = ON(tbSortClick)}};
    Ctl<TKorSpeedButton> tbExact{tbArac, "tbExact", {.at = {24, 0, 22, 20}, .click = ON(tbSearchClick)}};
    Ctl<TKorSpeedButton> tbBeginWith{tbArac, "tbBeginWith", {.at = {47, 0, 28, 20}, .click = ON(tbSearchClick)}};
    Ctl<TKorSpeedButton> tbGreater{tbArac, "tbGreater", {.at = {76, 0, 22, 20}, .click = ON(tbSearchClick)}};
    Ctl<TKorSpeedButton> tbLike{tbArac, "tbLike", {.at = {99, 0, 36, 20}, .click = ON(tbSearchClick)}};
    Ctl<TSahaEdit> neSaha{this, "neSaha", {.align = alTop, .enter = ON(neSahaEnter), .exit = ON(neSahaExit),
        .change = ON(neSahaChange)}};
    // clang-format on
private:
    void tbSortClick(TComponent*);
    void tbSearchClick(TComponent* sender);
    void neSahaEnter(TComponent*) { ShowButtons(true); }
    void neSahaExit(TComponent*) { ShowButtons(false); }
    void neSahaChange(TComponent*);
    void neSahaKey(TComponent*, uint16_t& key, unsigned shift);
    void ShowButtons(bool focused);  // all while the field is in use, else only what differs from the rule
    bool Offers(TFieldSearchType type) const;
    TKolonType& kolon;
    const TRehberType& rehber;
    const bool returnsRow;
    TFieldSearchType search = fsearchGreater;
    TFieldSortType sort = fsrtNone;
};
