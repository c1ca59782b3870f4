// The lines of a document in the order that the user wants. The contents of a parcel go with it.
#pragma once
#include "module/invoice/lines/line_list.h"
#include "module/ui/grids/str_grid.h"
#include "module/ui/framework/base_form.h"
#include "platform/ui/controls/button.h"

class TfrmKalemleriSirala : public TKorForm {
public:
    TfrmKalemleriSirala(TComponent* owner, const TKalemListesi& lines);

    Ctl<TStrGrid> Liste{this, "Liste"};
    Ctl<TButton> btnUp{this, "btnUp", {.text = "&Yukarı Taşı", .click = ON(btnUpClick)}};
    Ctl<TButton> btnDown{this, "btnDown", {.text = "&Aşağı Taşı", .click = ON(btnDownClick)}};
    Ctl<TButton> btnKaydet{this, "btnKaydet", {.text = "&Kaydet", .click = ON(btnKaydetClick)}};
    Ctl<TButton> btnIptal{this, "btnIptal", {.text = "İ&ptal"}};
    std::vector<const TGnlKalem*> Lines;  // as the user left them
    bool isChanged = false;
    void KeyDown(uint16_t& key, unsigned shift) override;  // Alt with an arrow moves the line
private:
    void btnUpClick(TComponent*) { Move(false); }
    void btnDownClick(TComponent*) { Move(true); }
    void btnKaydetClick(TComponent*);
    void Move(bool down);
    void Show(int line);
};
