// Orders behind a document that was saved: the user closes the lines of which nothing more will be delivered.
#pragma once
#include "module/ui/framework/base_form.h"
#include "module/ui/grids/cx_grid.h"
#include "platform/ui/controls/button.h"
#include "platform/ui/controls/container.h"

// One row of the closing grid. Selected is the user's decision, the other fields are read from the
// order line.
struct TKapananKalem {
    bool Selected = false;
    QString FisNo;
    int KontNo = 0;
    QString StokKodu, StokAdi;
    double Miktar = 0, Teslim = 0, Kalan = 0;
    QString CariKod;
    // Key of the line in TBLSIPATRA, by which CloseLines finds it. It has no grid column.
    int IncKeyNo = 0;
};
// Only Selected can be edited, so the quantities stay as they were read.
GRID_FIELDS(TKapananKalem, GRID_FIELD(Selected, .msg = 9840, .width = 50, .editable = true),
    GRID_FIELD(FisNo, .msg = 1114, .width = 136), GRID_FIELD(KontNo, .msg = 996, .width = 66),
    GRID_FIELD(StokKodu, .msg = 500, .width = 110), GRID_FIELD(StokAdi, .msg = 1575, .width = 190),
    GRID_FIELD(Miktar, .msg = 501, .width = 80, .nds = ndstMiktar),
    GRID_FIELD(Teslim, .msg = 993, .width = 90, .nds = ndstMiktar),
    GRID_FIELD(Kalan, .msg = 994, .width = 80, .nds = ndstMiktar))

class TSipAcKapa_Form : public TKorForm {
public:
    // The form keeps no copy of its own in a member: "lines" must outlive the modal run, and the
    // caller reads the ticks from it.
    explicit TSipAcKapa_Form(TComponent* owner, std::vector<std::unique_ptr<TKapananKalem>>& lines);

    Ctl<TKorvanCxGrid> SiparisListesi{this, "SiparisListesi", {.align = alClient}};
    Ctl<TPanel> AltPnl{this, "AltPnl", {.align = alBottom}};
    Ctl<TBitBtn> tamam{AltPnl, "tamam", {.msg = -44}};
    Ctl<TBitBtn> iptal{AltPnl, "iptal", {.msg = -25}};
};
