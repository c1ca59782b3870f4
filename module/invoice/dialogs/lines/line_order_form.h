// The lines of a document in the order that the user wants. The contents of a parcel go with it.
#pragma once
#include "module/invoice/lines/line_list.h"
#include "module/ui/controls/edits.h"
#include "module/ui/framework/base_form.h"
#include "module/ui/grids/cx_grid.h"
#include "platform/ui/controls/button.h"

struct TKalemSiralamaData {
    const TGnlKalem* line;
    int No = 0;
    QString StokKoduDisplay, StokAdi;
    double Miktar = 0, Fiyat = 0;
};
GRID_FIELDS(TKalemSiralamaData, GRID_FIELD(No, .text = "#", .width = 44),
    GRID_FIELD(StokKoduDisplay, .text = "Stok Kodu", .width = 140),
    GRID_FIELD(StokAdi, .text = "Stok Adı", .width = 220),
    GRID_FIELD(Miktar, .text = "Miktar", .width = 90, .nds = ndstMiktar),
    GRID_FIELD(Fiyat, .text = "Fiyat", .width = 100, .nds = ndstFiyat))

class TfrmKalemleriSirala : public TKorForm {
public:
    TfrmKalemleriSirala(TComponent* owner, const TKalemListesi& lines);
    std::vector<const TGnlKalem*> Lines() const;           // as the user left them
    void KeyDown(uint16_t& key, unsigned shift) override;  // Alt with an arrow moves the line

    Ctl<TKorvanCxGrid> cxGridKalem{this, "cxGridKalem"};
    Ctl<TButton> btnUp{this, "btnUp", {.text = "&Yukarı Taşı", .click = ON(btnUpClick)}};
    Ctl<TButton> btnDown{this, "btnDown", {.text = "&Aşağı Taşı", .click = ON(btnDownClick)}};
    Ctl<TButton> btnKaydet{this, "btnKaydet", {.text = "&Kaydet", .click = ON(btnKaydetClick)}};
    Ctl<TButton> btnIptal{this, "btnIptal", {.text = "İ&ptal"}};
private:
    void btnUpClick(TComponent*) { Step(false); }
    void btnDownClick(TComponent*) { Step(true); }
    void btnKaydetClick(TComponent*);
    void RowDropped(TComponent*, int from, int to);
    bool IsContent(int row) const;  // of a parcel
    int EndOf(int row) const;       // after the line and its contents
    void Step(bool down);
    void Move(const std::vector<int>& rows, int before);
    void ShowRows();

    std::vector<std::unique_ptr<TKalemSiralamaData>> KalemList;
    bool isChanged = false;
};

// Asks for the new place of one line.
class TfrmKalemSira : public TKorForm {
public:
    TfrmKalemSira(TComponent* owner, int place, int count);
    static int Ask(TComponent* owner, int place, int count);  // from 1; the same: given up

    Ctl<TKorEdit> edtSira{this, "edtSira", {.text = "Sıra Numarası", .chars = 8, .max = 7}};
    Ctl<TButton> btntamam{this, "btntamam", {.text = "&Tamam", .click = ON(btntamamClick)}};
    Ctl<TButton> btnIptal{this, "btnIptal", {.text = "İ&ptal"}};
    void KeyDown(uint16_t& key, unsigned shift) override;  // the arrows count up and down
private:
    void btntamamClick(TComponent*);
    const int count;
};
