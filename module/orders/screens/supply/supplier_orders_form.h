// Program 45: marked lines of customer orders become supplier orders. The report is the list of those that were made.
#pragma once
#include "module/orders/engine/supply/supplier_orders.h"
#include "module/orders/screens/conversion/run_fields.h"
#include "module/ui/controls/range_fields.h"
#include "module/ui/reports/prequery/prequery_form.h"

// Selected alone can be edited. SelectClick looks the column up by this name as a string, so a
// renaming must reach that call too.
GRID_FIELDS(TSipOlusSecim, GRID_FIELD(Selected, .msg = 32310, .width = 56, .editable = true),
    GRID_FIELD(SiparisNo, .msg = 1621, .width = 140), GRID_FIELD(CariKod, .msg = 943, .width = 100),
    GRID_FIELD(CariIsim, .msg = 2652, .width = 190), GRID_FIELD(StokKod, .msg = 500, .width = 110),
    GRID_FIELD(StokIsim, .msg = 923, .width = 190), GRID_FIELD(Sira, .msg = 1928, .width = 56))

class TfrmSipOlus : public TOnSorguForm {
public:
    explicit TfrmSipOlus(TComponent* owner);
    bool isSchedulerForm() const override { return false; }
    // Owned by the form and bound to xgGosterim in FormCreate. ListCandidates replaces the
    // contents, so a raw pointer to an element is good only until the list page is entered again
    // or a run ends.
    std::vector<std::unique_ptr<TSipOlusSecim>> FSipList;
    // clang-format off
    Ctl<TTabSheet> TSOnSorgu{OnSorguPCont, "TSOnSorgu", {.msg = 1330}};
    Ctl<TGroupBox> MusteriGrp{TSOnSorgu, "MusteriGrp", {.msg = 3065}};
    // The four date boxes are mandatory: ListCandidates reads nothing until they hold valid dates.
    Ctl<TKorMaskEdit> Tarih__1{MusteriGrp, "Tarih__1", {.label = 503}};
    Ctl<TKorMaskEdit> Tarih__2{MusteriGrp, "Tarih__2"};
    Ctl<TKorEdit> satkod{MusteriGrp, "satkod", {.label = 527, .chars = 16, .max = 15, .button = "satkodBtn",
        .lookup = &run_fields::Customers}};
    Ctl<TKorEdit> satkod2{MusteriGrp, "satkod2", {.chars = 16, .max = 15, .button = "satkod2Btn",
        .lookup = &run_fields::Customers}};
    Ctl<TNumberRangeEdit> mussipno{MusteriGrp, "mussipno", {.label = 548, .chars = 16, .button = "mussipnoBtn",
        .lookup = &run_fields::Orders}};
    Ctl<TNumberRangeEdit> mussipno2{MusteriGrp, "mussipno2", {.chars = 16, .button = "mussipno2Btn",
        .lookup = &run_fields::Orders}};
    Ctl<TKorMaskEdit> Testar{MusteriGrp, "Testar", {.label = 519}};
    Ctl<TKorMaskEdit> Testar2{MusteriGrp, "Testar2"};
    Ctl<TKorEdit> PrjKodu{MusteriGrp, "PrjKodu", {.label = 1588, .chars = 16, .max = 15, .button = "PrjKoduBtn",
        .lookup = &run_fields::Projects}};
    Ctl<TKorEdit> PrjKodu2{MusteriGrp, "PrjKodu2", {.chars = 16, .max = 15, .button = "PrjKodu2Btn",
        .lookup = &run_fields::Projects}};
    // Stands with the ranges but does not narrow the list; Options() reads it as customersPrices
    // when the orders are made.
    Ctl<TCheckBox> cbKalemlerAyni{MusteriGrp, "cbKalemlerAyni", {.msg = 3694}};

    Ctl<TTabSheet> TSGosterim{OnSorguPCont, "TSGosterim", {.msg = 3298}};
    Ctl<TToolBar> tbGosterim{TSGosterim, "tbGosterim", {.align = alTop}};
    // Enabled only while FSipList has lines, as is btnHicbiri.
    Ctl<TToolButton> btnHepsi{tbGosterim, "btnHepsi", {.msg = 32304, .click = ON(SelectClick)}};
    Ctl<TToolButton> btnHicbiri{tbGosterim, "btnHicbiri", {.msg = 32305, .click = ON(SelectClick)}};
    Ctl<TKorvanCxGrid> xgGosterim{TSGosterim, "xgGosterim", {.align = alClient, .dblclick = ON(xgGosterimDblClick)}};

    Ctl<TTabSheet> tsOlusBelge{OnSorguPCont, "tsOlusBelge", {.msg = 3297}};
    Ctl<TGroupBox> SaticiGrp{tsOlusBelge, "SaticiGrp", {.msg = 3066}};
    // The number of the first order to be made; after a run it moves past the last saved one.
    // Leaving the box empty brings a proposal, leaving it filled pads the number.
    Ctl<TKorEdit> edtBelgeno{SaticiGrp, "edtBelgeno", {.label = 1114, .chars = 16, .max = 15,
        .exit = ON(edtBelgenoExit), .change = ON(edtBelgenoChange)}};
    Ctl<TComboBox> Tipi{SaticiGrp, "Tipi", {.label = 530, .chars = 16, .change = ON(TipiChange)}};
    // Filled by TipiChange and empty for a domestic order. The order of the items matters, as
    // Options() turns the index into a TIhrIthTip.
    Ctl<TComboBox> IthIhr_tipi{SaticiGrp, "IthIhr_tipi", {.label = 1883, .chars = 16}};
    Ctl<TKorEdit> exportrefnumara{SaticiGrp, "exportrefnumara", {.label = 1871, .chars = 16, .max = 20}};
    Ctl<TKorEdit> sube_kodu{SaticiGrp, "sube_kodu", {.label = 1111, .chars = 6, .max = 4}};
    // 0 is allowed; another number must be a warehouse of the branch in sube_kodu or one stored
    // under branch -1.
    Ctl<TKorEdit> depo_kodu{SaticiGrp, "depo_kodu", {.label = 508, .chars = 6, .max = 4}};
    Ctl<TCheckBox> KdvAlinsinmi{SaticiGrp, "KdvAlinsinmi", {.msg = 3170}};
    // Can be ticked only where Kosul_Uygula is 'E' in the parameters of afSSip.
    Ctl<TCheckBox> chbKosul{SaticiGrp, "chbKosul", {.msg = 3171}};

    Ctl<TTabSheet> tsHata{OnSorguPCont, "tsHata", {.msg = 3299}};
    // Gets a line for each order the engine returns, saved or not. RaporBtn1Click adds to it
    // without clearing, so lines of earlier runs stay, and Sec1 writes the whole list to a file.
    Ctl<TListBox> Hata{tsHata, "Hata", {.align = alClient}};
    Own<TPopupMenu> pmHata{this, "pmHata"};
    MenuItem Sec1{pmHata, "Sec1", {.text = "&Dosyaya Kayit", .shortCut = "Ctrl+S", .click = ON(Sec1Click)}};
    // clang-format on
protected:
    void FormCreate(TComponent* sender) override;
    void DoShow() override;
    void OnSorguPContChange(TComponent* sender) override;
    void UpdateControlStates() override;
    // Makes the orders only when tsOlusBelge is the active page; from another page the first call
    // just leads there.
    void RaporBtn1Click(TComponent*) override;
private:
    void ListCandidates();
    void SelectClick(TComponent* button);
    void xgGosterimDblClick(TComponent*);
    void TipiChange(TComponent*);
    void edtBelgenoChange(TComponent*);
    void edtBelgenoExit(TComponent*);
    void Sec1Click(TComponent*);
    // Raises a warning instead of returning when the branch or the warehouse does not exist, so it
    // has to be called before orders are made.
    TSupplierOrderOptions Options();
    // Returns before the report is ready: it opens the result form and leaves the reading to a
    // thread.
    void ShowOrders(const QStringList& numbers, int branch);
};
