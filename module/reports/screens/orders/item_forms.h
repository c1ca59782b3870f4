// Orders stock by stock: of all customers (36), or of one (40).
#pragma once
#include "module/conditions/dialogs/variant_restriction.h"
#include "module/reports/screens/accounts/list_forms.h"
#include "module/reports/screens/orders/order_report.h"
#include "module/ui/controls/range_fields.h"

// Holds the controls and the reading of options that both order forms share. Derived forms put
// their own fields into SecenekGrp, which exists by then because a base is constructed before the
// members of its derived class.
class TOrderItemForm : public TOnePageReportForm {
public:
    // clang-format off
    Ctl<TRadioGroup> belge_tipi{TabSheet1, "belge_tipi", {.msg = 1112}};
    // Has to be declared before xtipi, which takes it as its parent: members are constructed in
    // the order of their declaration.
    Ctl<TGroupBox> SecenekGrp{TabSheet1, "SecenekGrp", {.msg = 27578}};
    Ctl<TComboBox> xtipi{SecenekGrp, "xtipi", {.label = 530, .chars = 17}};
    Ctl<TRadioGroup> rdg_stok{TabSheet1, "rdg_stok", {.msg = 28503}};
    // clang-format on
protected:
    TOrderItemForm(TComponent* owner, const char* name, int caption, const QString& reportUnqId, TFatSip mode);
    void FormCreate(TComponent* sender) override;
    TOrderLineOptions LineOptions(const TCheckBox& differencesOnly) const;
};

class TMal_Bazinda_siparis : public TOrderItemForm {
public:
    explicit TMal_Bazinda_siparis(TComponent* owner);
    // clang-format off
    Ctl<TKorEdit> STOK_kodu__1{SecenekGrp, "STOK_kodu__1", {.label = 500, .chars = 24, .max = 35,
        .button = "reh_stokmas", .lookup = &ReportStocks, .exit = ON(STOK_kodu__1Exit)}};
    Ctl<TKorEdit> STOK_kodu__2{SecenekGrp, "STOK_kodu__2", {.chars = 24, .max = 35, .button = "SpeedButton1",
        .lookup = &ReportStocks}};
    // Passed to LineOptions by RaporBtn1Click, as the base has no such control.
    Ctl<TCheckBox> chk_fark_siparis{SecenekGrp, "chk_fark_siparis", {.msg = 1237}};
    Ctl<TCheckBox> kumule{SecenekGrp, "kumule", {.msg = -1302}};
    Ctl<TFrYapKodSorgula> FrYapKod{TabSheet1, "FrYapKod"};
    // clang-format on
protected:
    void RaporBtn1Click(TComponent*) override;
private:
    // Acts when the first field is left, whereas the ranges of TLineRangesForm act when their end
    // is entered. The copy is a member because it must last from one exit to the next.
    void STOK_kodu__1Exit(TComponent*) { FollowBegin(STOK_kodu__1->Text().trimmed(), *STOK_kodu__2, copy); }
    QString copy;  // what the second field got of the first
};

// Its report starts only for a customer code that is found; otherwise the click ends in a warning.
class TMusteri_Bazinda_siparis : public TOrderItemForm {
public:
    explicit TMusteri_Bazinda_siparis(TComponent* owner);
    // clang-format off
    Ctl<TKorEdit> txtCari_kodu{SecenekGrp, "txtCari_kodu", {.label = 943, .chars = 17, .max = 15, .button = "Reh_Cari",
        .lookup = &ReportCustomers}};
    Ctl<TKorEdit> xMal_grup_kod{SecenekGrp, "xMal_grup_kod", {.label = 1200, .chars = 17, .max = 15}};
    Ctl<TCheckBox> chk_fark_siparis{SecenekGrp, "chk_fark_siparis", {.msg = 1237}};
    // Its index becomes the unit of the line options.
    Ctl<TRadioGroup> olcu_birimi{TabSheet1, "olcu_birimi", {.msg = 522}};
    // clang-format on
protected:
    void RaporBtn1Click(TComponent*) override;
};
