// The lists of a cost distribution. A double click marks a row, and marked rows are deleted together. The form fills
// the grid and is told what the user does.
#pragma once
#include "module/ui/grids/hosting_grid.h"
#include "platform/ui/controls/menu.h"
#include "platform/ui/form.h"

struct TBelgeBilgi {
    QString Kod, No, CariKod;  // FTIRSIP, number and customer
};

class TMaliyetGridFrame : public TFrame {  // what both kinds share
public:
    TMaliyetGridFrame(TComponent* owner, const char* name, const char* gridName);
    void InitProperties() { DeleteAllRows(); }
    void ClearGrid();    // one empty row stays
    void CompactRows();  // without the last of several rows
    void DeleteAllRows();
    void DeleteSelectedRows();
    void SetEditor(int column, TWinControl* editor);  // what it holds counts wherever the user goes from it

    bool ReadOnly = false;  // its rows stay
    TNotifyEvent OnDblClick;
    TEvent<int> OnDeleteRowInfo;               // row, before it goes
    TEvent<int> OnSelectedRowChanged;          // row
    TEvent<> OnNoRow;                          // nothing is left
    TEvent<int, bool&> OnExcludeDblClickList;  // column; true: a double click there marks nothing
    TEvent<int, int, bool&> OnSelectGridCell;  // column, row, allowed
    TEvent<> OnDeleteAllGridRows;              // before they go
    Own<TPopupMenu> pmActions{this, "pmActions"};
    Ctl<TKorCompGrid> grid;
protected:
    void SelectedRowChanged(int row);
    virtual bool BelongsToControl(int /*column*/) const { return false; }  // a double click there
    void miSeciliSatirlariSilClick(TComponent*) { DeleteSelectedRows(); }
    void miTumSatirlariSilClick(TComponent*) { DeleteAllRows(); }
private:
    void EditorExit(TComponent*) { grid->ClearActiveControl(); }
    void DeleteRow(int row);
    void GridDblClick(TComponent* sender);
    void GridKeyDown(TComponent*, uint16_t& key, unsigned shift);
    void GridSelectCell(TComponent*, int column, int row, bool& allowed);
    int fActiveRow = 0;  // reported last
};

class TFrmMaliyetGrid : public TMaliyetGridFrame {  // lines of invoices
public:
    explicit TFrmMaliyetGrid(TComponent* owner, const char* name = "") : TMaliyetGridFrame(owner, name, "ncg") {}
    void FatDetayGoster() const;           // the invoice of the current row
    TEvent<TBelgeBilgi&> OnGetFaturaInfo;  // which one it is
    // clang-format off
    MenuItem miFaturaGoruntule{pmActions, "miFaturaGoruntule", {.msg = 4448, .text = "Fatura Belgesi Görüntüle",
        .click = ON(miFaturaGoruntuleClick)}};
    MenuItem N1{pmActions, "N1", {.text = "-"}};
    MenuItem SeiliSatrlarSilDel1{pmActions, "SeiliSatrlarSilDel1", {.msg = 4446, .text = "Seçili Satırları Sil ( Del )",
        .click = ON(miSeciliSatirlariSilClick)}};
    MenuItem mSatrlarSil1{pmActions, "mSatrlarSil1", {.msg = 4447, .text = "Tüm Satırları Sil",
        .click = ON(miTumSatirlariSilClick)}};
    // clang-format on
protected:
    bool BelongsToControl(int column) const override { return grid->ColumnControls(column - grid->FixedCols()); }
private:
    void miFaturaGoruntuleClick(TComponent*) { FatDetayGoster(); }
};

class TFrmMaliyetSerbestGrid : public TMaliyetGridFrame {  // typed costs
public:
    explicit TFrmMaliyetSerbestGrid(TComponent* owner, const char* name = "")
        : TMaliyetGridFrame(owner, name, "ncgSerbest")
    {}
    // clang-format off
    MenuItem mSatirEkle{pmActions, "mSatirEkle", {.msg = 40310, .text = "Satır Ekle", .click = ON(mSatirEkleClick)}};
    MenuItem miSeiliSatrlarSil{pmActions, "miSeiliSatrlarSil", {.msg = 4446, .text = "Seçili Satırları Sil ( Del )",
        .click = ON(miSeciliSatirlariSilClick)}};
    MenuItem miTumSatrlarSil{pmActions, "miTumSatrlarSil", {.msg = 4447, .text = "Tüm Satırları Sil",
        .click = ON(miTumSatirlariSilClick)}};
    // clang-format on
private:
    void mSatirEkleClick(TComponent*) { grid->AddNewLine(); }
};
