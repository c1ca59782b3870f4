// Payment type, transport and packing list of an export document. All of it is saved when the window closes.
#pragma once
#include "module/invoice/engine/export/export_data.h"
#include "module/ui/controls/combos.h"
#include "module/ui/controls/edits.h"
#include "module/ui/controls/picker.h"
#include "module/ui/framework/base_form.h"
#include "module/ui/grids/cx_grid.h"

// Columns of the two grids. Miktar of a line is its unpacked rest, Miktar of a package is what it
// holds. Only the latter can be edited in place, which leads to QuantityTyped.
GRID_FIELDS(TIhracatKalemItem, GRID_FIELD(Sira, .text = "#", .width = 40),
    GRID_FIELD(StokKodu, .msg = 500, .width = 120), GRID_FIELD(StokAdi, .msg = 1575, .width = 260),
    GRID_FIELD(Gtip, .msg = -5022, .width = 170), GRID_FIELD(Miktar, .msg = 501, .width = 100, .nds = ndstMiktar))
GRID_FIELDS(TIhracatCekiItem, GRID_FIELD(StokKodu, .msg = 500, .width = 100),
    GRID_FIELD(StokAdi, .msg = 1575, .width = 170), GRID_FIELD(Gtip, .msg = -5022, .width = 170),
    GRID_FIELD(PaketNo, .msg = 23636, .width = 140), GRID_FIELD(PaketTip, .msg = 4194, .width = 100),
    GRID_FIELD(KonteynerTip, .msg = 3509, .width = 130), GRID_FIELD(KonteynerNo, .msg = 23637, .width = 170),
    GRID_FIELD(Miktar, .msg = 501, .width = 90, .editable = true, .nds = ndstMiktar))

// One row of the packing list: a new one for a line, or one that is changed.
class TfrmAddCekiItem : public TKorForm {
public:
    // The arguments are kept as references and a pointer, so the export data, the package and the
    // line must outlive the window.
    TfrmAddCekiItem(TComponent* owner, TIhracatEfatObj& data, TIhracatCekiItem* item, const TIhracatKalemItem& line);
    // Static, because the edit fields below keep their addresses as lookup definitions.
    static const TPickerDef PackageTypes, ContainerTypes;
    // clang-format off
    Ctl<TKorEdit> txtPaketTipi{this, "txtPaketTipi", {.label = 4194, .chars = 16, .max = 15, .button = "rbPaketTipi",
        .lookup = &PackageTypes, .exit = ON(CodeExit)}};
    // Filled by CodeFits, and empty while the code is unknown.
    Ctl<TLabel> txtPaketTipiAck{this, "txtPaketTipiAck", {.chars = 28}};
    Ctl<TKorEdit> txtPaketNo{this, "txtPaketNo", {.label = -1499, .chars = 16, .max = 35}};
    // May stay empty, unlike the package type, but a code that is typed must be in the list.
    Ctl<TKorEdit> txtKonteynirTip{this, "txtKonteynirTip", {.label = 3509, .chars = 16, .max = 15,
        .button = "rbKonteynirTipi", .lookup = &ContainerTypes, .exit = ON(CodeExit)}};
    Ctl<TLabel> txtKonteynirTipAck{this, "txtKonteynirTipAck", {.chars = 28}};
    Ctl<TKorEdit> txtKonteynirNo{this, "txtKonteynirNo", {.label = 2511, .chars = 16, .max = 35}};
    // Must be above 0. The upper limit is not known here; SetMiktar decides it when OK is pressed.
    Ctl<TKorEdit> txtmiktar{this, "txtmiktar", {.label = 501, .chars = 16, .max = 24, .nds = ndstMiktar}};
    // Sets the modal result only after codes and quantity have passed, so a refused entry leaves
    // the window open with what was typed.
    Ctl<TButton> btnTamam{this, "btnTamam", {.msg = 1015, .click = ON(btnTamamClick)}};
    Ctl<TButton> btnIptal{this, "btnIptal", {.msg = 1029}};
    // clang-format on
protected:
    void FormCreate(TComponent* sender) override;
private:
    bool CodeFits(TKorEdit* field);
    void CodeExit(TComponent* sender);
    void btnTamamClick(TComponent*);
    TIhracatEfatObj& data;
    TIhracatCekiItem* const item;  // null: a new one
    const TIhracatKalemItem& line;
};

// The main window owns the export data and lends it to the package window by reference. Rows are
// therefore changed at once, and cancelling a package window does not undo packages made earlier.
class TfrmIhracatEfat : public TKorForm {
public:
    TfrmIhracatEfat(TComponent* owner, TGnlFat& document);
    static const TPickerDef PaymentTypes;
    // clang-format off
    Ctl<TPanel> pnlTop{this, "pnlTop", {.align = alTop}};
    // Checked on each exit, with no exception for a button, and again before packing and closing.
    Ctl<TKorEdit> txtOdemeTipi{pnlTop, "txtOdemeTipi", {.label = 4212, .chars = 10, .max = 8, .button = "rhbOdemeTip",
        .lookup = &PaymentTypes, .exit = ON(txtOdemeTipiExit)}};
    Ctl<TLabel> txtOdemeTipiAck{pnlTop, "txtOdemeTipiAck", {.chars = 30}};
    // Holds the modes 0 to 9, with index and value equal.
    Ctl<TKorComboBox> cboNakliyeTipi{pnlTop, "cboNakliyeTipi", {.label = 2516, .chars = 26}};
    Ctl<TLabel> lblNot{pnlTop, "lblNot", {.msg = 4375}};
    Ctl<TGroupBox> grpKalem{this, "grpKalem", {.msg = 1602, .at = {.h = 200}, .align = alTop}};
    // A double click does the same as btnPaketle.
    Ctl<TKorvanCxGrid> cxgridKalemList{grpKalem, "cxgridKalemList", {.align = alClient, .dblclick = ON(PackLine)}};
    Ctl<TGroupBox> grpCeki{this, "grpCeki", {.msg = 4376, .align = alClient}};
    // A double click opens the package window; typing into the quantity column is the short way
    // for the amount alone.
    Ctl<TKorvanCxGrid> cxgridCekiList{grpCeki, "cxgridCekiList", {.align = alClient, .dblclick = ON(ChangePackage)}};
    Ctl<TPanel> pnlButtons{this, "pnlButtons", {.align = alBottom}};
    Ctl<TButton> btnPaketle{pnlButtons, "btnPaketle", {.msg = 23638, .click = ON(PackLine)}};
    Ctl<TButton> btnDegistir{pnlButtons, "btnDegistir", {.msg = 23639, .click = ON(ChangePackage)}};
    Ctl<TButton> SeileniSil1{pnlButtons, "SeileniSil1", {.msg = 23640, .click = ON(SeileniSil1Click)}};
    // Set up as the cancel button, yet closing goes through CloseQuery and so saves the data.
    Ctl<TButton> btnKapat{pnlButtons, "btnKapat", {.msg = 9712}};
    // clang-format on
    bool CloseQuery() override;
protected:
    void FormCreate(TComponent* sender) override;
private:
    // Also has effects: it rewrites the code, shows its name and may move the focus.
    bool OdemeTipiKontrol();
    // True means that the window may close, not that the data was stored: it is also the answer
    // when the user gives up the changes.
    bool Save();
    void GridleriYenile();
    // The result can be dropped, as the check brings the focus back by itself.
    void txtOdemeTipiExit(TComponent*) { OdemeTipiKontrol(); }
    void PackLine(TComponent*);
    void ChangePackage(TComponent*);
    void SeileniSil1Click(TComponent*);
    void QuantityTyped(TComponent*, int record, TGridCol*, QVariant& value);
    // Its OnDataChanged calls back into this window, which is connected in FormCreate.
    TIhracatEfatObj data;
};
