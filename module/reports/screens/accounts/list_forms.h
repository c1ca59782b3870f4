// The two audits (37, 39), the cost centres (41) and the monitoring list (24).
#pragma once
#include "module/ui/grids/korvan_grid.h"
#include "module/ui/reports/prequery/invoice_prequery_form.h"

class TOnePageReportForm : public TFaturaRap_OnSorguForm {  // without the general restrictions and without an order
protected:
    using TFaturaRap_OnSorguForm::TFaturaRap_OnSorguForm;
    void KolayKisitlar() override {}
    // To be called after FormCreate of the base, as the three forms below do.
    void OpenOn(TTabSheet* page);
};

// The audit that includes the ledger; it shares its report class with the next form.
class TFatura_Denetimi : public TOnePageReportForm {
public:
    explicit TFatura_Denetimi(TComponent* owner);
protected:
    void FormCreate(TComponent* sender) override;
    void RaporBtn1Click(TComponent*) override;
};

// The audit without the ledger, which may list a document several times, once per fault.
class TFat_Irs_Stok_Cari_kontrol : public TOnePageReportForm {
public:
    explicit TFat_Irs_Stok_Cari_kontrol(TComponent* owner);
protected:
    void FormCreate(TComponent* sender) override;
    void RaporBtn1Click(TComponent*) override;
};

class TMasrMerk_Tanim_Form : public TOnePageReportForm {
    // Static, because the field below takes its address while the form is being constructed.
    static const TPickerDef CostCentres;
public:
    explicit TMasrMerk_Tanim_Form(TComponent* owner);
    // clang-format off
    Ctl<TGroupBox> SecenekGrp{TabSheet1, "SecenekGrp", {.msg = 27578}};
    // Its group must be declared before it: members are constructed in the order of declaration,
    // and the group is passed in as the parent.
    Ctl<TKorEdit> Masraf_kodu{SecenekGrp, "Masraf_kodu", {.label = 1171, .chars = 17, .max = 15,
        .button = "Masraf_kodu_reh", .lookup = &CostCentres}};
    // clang-format on
protected:
    void FormCreate(TComponent* sender) override;
    void RaporBtn1Click(TComponent*) override;
};

// Its result is a list on a page of its own, not a book.
class TFatura_irsaliye_izleme : public TFaturaRap_OnSorguForm {
    static const TPickerDef Depots;
public:
    explicit TFatura_irsaliye_izleme(TComponent* owner);
    // clang-format off
    Ctl<TGroupBox> grpDepoKod{GenelKisit0, "grpDepoKod", {.msg = 27578}};
    // xBelgeTipiChange finds the two depot fields and their buttons by these names.
    Ctl<TKorEdit> TOPLUDEPOKODU__1{grpDepoKod, "TOPLUDEPOKODU__1", {.label = 4407, .chars = 7, .max = 7,
        .button = "topludeporehbtn__1", .lookup = &Depots}};
    Ctl<TKorEdit> TOPLUDEPOKODU__2{grpDepoKod, "TOPLUDEPOKODU__2", {.chars = 7, .max = 7,
        .button = "topludeporehbtn__2", .lookup = &Depots}};
    Ctl<TCheckBox> chkBedelsiz{grpDepoKod, "chkBedelsiz", {.msg = 5024}};
    Ctl<TKorvanGrid> FaturaListesi{TabSheet1, "FaturaListesi", {.align = alClient, .dblclick = ON(FaturaListesiDblClick)}};
    // clang-format on
protected:
    void FormCreate(TComponent* sender) override;
    void RaporBtn1Click(TComponent*) override;
    // Also called with null from FormCreate, so it must not use its argument.
    void xBelgeTipiChange(TComponent*) override;
private:
    // Reads the controls and runs KolayKisitlar, so two calls may give different texts.
    QString Statement();
    void FaturaListesiDblClick(TComponent*);
};
