// Reports that go by order headers: the summary (27), the one with lines (28), the one with deliveries (30).
#pragma once
#include "module/reports/screens/orders/order_report.h"
#include "module/ui/reports/prequery/invoice_prequery_form.h"

// Base of the order forms, not meant to be opened itself, hence the protected constructor. Derived
// forms place their own controls in SecenekGrp, which exists by then because base members are
// constructed first.
class TOrderHeaderForm : public TFaturaRap_OnSorguForm {
public:
    // clang-format off
    Ctl<TGroupBox> SecenekGrp{TabSheet1, "SecenekGrp", {.msg = 27578}};
    Ctl<TCheckBox> TesCariBas{SecenekGrp, "TesCariBas", {.msg = 3147}};
    // Its handler runs over differenceRange, which is still empty until a derived constructor has
    // set it.
    Ctl<TCheckBox> chk_fark_siparis{SecenekGrp, "chk_fark_siparis", {.msg = 1237, .click = ON(chk_fark_siparisClick)}};
    // clang-format on
protected:
    TOrderHeaderForm(TComponent* owner, const char* name, int caption, const QString& reportUnqId);
    // Leaves reservation, unit and transfers at their defaults; forms that offer those choices set
    // them afterwards.
    TOrderLineOptions LineOptions() const;
    void SetDifferenceRange(TKorEdit& first, TKorEdit& last);  // it is open while differences are asked for
    // Only for forms that have called SetDifferenceRange.
    TNumberRange DifferenceRange() const;
private:
    void chk_fark_siparisClick(TComponent*);
    // Either empty or exactly the first and last edit, in that order. The edits belong to the
    // derived form, so they are not deleted here.
    std::vector<TKorEdit*> differenceRange;
};

class TSiparis_icmali : public TOrderHeaderForm {
public:
    explicit TSiparis_icmali(TComponent* owner);
    // clang-format off
    Ctl<TKorEdit> fark_tutari__1{SecenekGrp, "fark_tutari__1", {.label = 1227, .chars = 22, .nds = ndstTutar}};
    Ctl<TKorEdit> fark_tutari__2{SecenekGrp, "fark_tutari__2", {.chars = 22, .nds = ndstTutar}};
    Ctl<TCheckBox> chk_doviz_basilsin{SecenekGrp, "chk_doviz_basilsin", {.msg = 1989}};
    Ctl<TCheckBox> chkDovTesTutIskontolu{SecenekGrp, "chkDovTesTutIskontolu", {.msg = 5377}};
    // Ticking it can be refused by the date lock, in which case the handler unticks it again.
    Ctl<TCheckBox> Cariye_isle{SecenekGrp, "Cariye_isle", {.msg = 1236, .click = ON(Cariye_isleClick)}};
    Ctl<TLabel> cari_bakiye{SecenekGrp, "cari_bakiye", {.msg = 28527}};
    // clang-format on
protected:
    void RaporBtn1Click(TComponent*) override;
private:
    void Cariye_isleClick(TComponent*);
};

class TSiparis_icmali_Detayli : public TOrderHeaderForm {
public:
    explicit TSiparis_icmali_Detayli(TComponent* owner);
    // clang-format off
    Ctl<TKorEdit> fark_miktari__1{SecenekGrp, "fark_miktari__1", {.label = 1188, .chars = 22, .nds = ndstMiktar}};
    Ctl<TKorEdit> fark_miktari__2{SecenekGrp, "fark_miktari__2", {.chars = 22, .nds = ndstMiktar}};
    Ctl<TCheckBox> chk_doviz_basilsin{SecenekGrp, "chk_doviz_basilsin", {.msg = 3146}};
    Ctl<TCheckBox> chkDatKayitlariTeslim{SecenekGrp, "chkDatKayitlariTeslim", {.msg = 28502}};
    // ChoiceOf turns the selected position into a TReservation, so the items must keep the order
    // of that enumeration.
    Ctl<TRadioGroup> rdg_stok{TabSheet1, "rdg_stok", {.msg = 28503}};
    Ctl<TRadioGroup> olcu_birimi{TabSheet1, "olcu_birimi", {.msg = 522}};
    // clang-format on
protected:
    void RaporBtn1Click(TComponent*) override;
};

// The only one of these forms whose controls depend on the kind of order, so it overrides both the
// creation and the change handler.
class TTeslim_Detayli_sip_icm : public TOrderHeaderForm {
public:
    explicit TTeslim_Detayli_sip_icm(TComponent* owner);
    // clang-format off
    Ctl<TCheckBox> siparistestar{SecenekGrp, "siparistestar", {.msg = 28504}};
    Ctl<TCheckBox> chkOrderSipTesTar{SecenekGrp, "chkOrderSipTesTar", {.msg = 28505}};
    Ctl<TCheckBox> chkDatKayitlariTeslim{SecenekGrp, "chkDatKayitlariTeslim", {.msg = 28502}};
    // The button name is also a lookup key: xBelgeTipiChange finds the edit and its button by
    // these strings, so rename them in both places.
    Ctl<TKorEdit> tescarikod__1{SecenekGrp, "tescarikod__1", {.label = 28506, .chars = 17, .max = 15,
        .button = "tescarireh1", .lookup = &ReportCustomers}};
    Ctl<TKorEdit> tescarikod__2{SecenekGrp, "tescarikod__2", {.chars = 17, .max = 15, .button = "tescarireh2",
        .lookup = &ReportCustomers}};
    // Its mask is set in the constructor, and the report takes the value through Date() and not as
    // text.
    Ctl<TKorMaskEdit> testar__1{SecenekGrp, "testar__1", {.label = 519, .chars = 12}};
    Ctl<TKorMaskEdit> testar__2{SecenekGrp, "testar__2", {.chars = 12}};
    Ctl<TRadioGroup> rdg_stok{TabSheet1, "rdg_stok", {.msg = 28503}};
    Ctl<TRadioGroup> olcu_birimi{TabSheet1, "olcu_birimi", {.msg = 522}};
    // clang-format on
protected:
    void FormCreate(TComponent* sender) override;
    void xBelgeTipiChange(TComponent*) override;
    void RaporBtn1Click(TComponent*) override;
};
