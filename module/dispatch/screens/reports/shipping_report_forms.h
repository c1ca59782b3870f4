// The report of dispatch and loading orders (62), and their printing in bulk (76).
#pragma once
#include "module/conditions/dialogs/variant_restriction.h"
#include "module/reports/screens/accounts/list_forms.h"
#include "module/reports/screens/orders/order_report.h"
#include "module/ui/controls/range_fields.h"

// The constructor is protected, so this page exists only as the base of a form that supplies its
// name, caption and report key. Fields in pairs end in __1 and __2, and FirstExit relies on that
// ending to find the last bound from the first.
class TfrmSevkYukOnsorgu : public TOnePageReportForm {
    static const TPickerDef Numbers, Orders;

public:
    // clang-format off
    Ctl<TGroupBox> grpGenel{TabSheet1, "grpGenel", {.msg = 27571}};
    Ctl<TComboBox> BelgeTipi{grpGenel, "BelgeTipi", {.label = 1112, .chars = 17, .change = ON(BelgeTipiChange)}};
    // BelgeTipiChange finds this button, and the one of BelgeNo__2, by name to restrict the picker
    // to the chosen type and the session's branch.
    Ctl<TNumberRangeEdit> BelgeNo__1{grpGenel, "BelgeNo__1", {.label = 27573, .chars = 17, .button = "BelgeNoRehBtn1",
        .lookup = &Numbers, .exit = ON(FirstExit)}};
    Ctl<TNumberRangeEdit> BelgeNo__2{grpGenel, "BelgeNo__2", {.chars = 17, .button = "BelgeNoRehbtn2", .lookup = &Numbers}};
    Ctl<TKorEdit> CariKod__1{grpGenel, "CariKod__1", {.label = 27575, .chars = 17, .max = 15, .button = "CariKodRehbtn1",
        .lookup = &ReportCustomers, .exit = ON(FirstExit)}};
    Ctl<TKorEdit> CariKod__2{grpGenel, "CariKod__2", {.chars = 17, .max = 15, .button = "CariKodRehbtn2",
        .lookup = &ReportCustomers}};
    Ctl<TNumberRangeEdit> SiparisNo__1{grpGenel, "SiparisNo__1", {.label = 1621, .chars = 17,
        .button = "SiparisNorehbtn1", .lookup = &Orders, .exit = ON(FirstExit)}};
    Ctl<TNumberRangeEdit> SiparisNo__2{grpGenel, "SiparisNo__2", {.chars = 17, .button = "SiparisNorehbtn2",
        .lookup = &Orders}};
    // The dates have no exit handler, unlike the other first bounds: a changed first date is not
    // copied to the last one.
    Ctl<TKorMaskEdit> Tarih__1{grpGenel, "Tarih__1", {.label = 27572, .chars = 12}};
    Ctl<TKorMaskEdit> Tarih__2{grpGenel, "Tarih__2", {.chars = 12}};
    Ctl<TKorEdit> StokKodu__1{grpGenel, "StokKodu__1", {.label = 500, .chars = 17, .max = 35, .button = "StokKoduRehbtn1",
        .lookup = &ReportStocks, .exit = ON(FirstExit)}};
    Ctl<TKorEdit> StokKodu__2{grpGenel, "StokKodu__2", {.chars = 17, .max = 35, .button = "StokKoduRehbtn2",
        .lookup = &ReportStocks}};
    Ctl<TKorEdit> kod1{grpGenel, "kod1", {.label = 2524, .chars = 8, .max = 8}};
    Ctl<TKorEdit> Kod2{grpGenel, "Kod2", {.label = 2525, .chars = 8, .max = 15}};
    // Hidden by the constructor where the company has no EsnekYap. Variants() reads it in either
    // case.
    Ctl<TFrYapKodSorgula> FrYapKod{TabSheet1, "FrYapKod"};
    // clang-format on
    void KolayKisitlar() override;

protected:
    TfrmSevkYukOnsorgu(TComponent* owner, const char* name, int caption, const QString& reportUnqId);
    void FormCreate(TComponent* sender) override;
    // Also called with a null sender from FormCreate, so an override must not rely on its
    // argument.
    virtual void BelgeTipiChange(TComponent*);
    bool ShowTagField() const override { return false; }
    // Index 0 is dispatch and index 1 is loading. An empty choice, index -1, counts as dispatch as
    // well.
    bool SevkMi() const { return BelgeTipi->ItemIndex() <= 0; }
    // A condition in SQL on the column of SEVKOTR, kept apart from the quick rows that
    // KolayKisitlar builds.
    QString Variants() const { return VariantCondition(*FrYapKod, "SEVKOTR.YAPKOD"); }

private:
    void FirstExit(TComponent* edit);
    std::map<TComponent*, QString> left;  // what the first fields held when they were left
};

// Adds three options to the shared page and handles the report button itself. Its BelgeTipiChange
// already runs while the base's FormCreate is at work, so it can count on the controls but not on
// steps that come after that call.
class TfrmSevkYukRaporu : public TfrmSevkYukOnsorgu {
public:
    explicit TfrmSevkYukRaporu(TComponent* owner);
    // clang-format off
    Ctl<TGroupBox> grpSecenek{TabSheet1, "grpSecenek", {.msg = 32553}};
    Ctl<TCheckBox> YuklemeDetay{grpSecenek, "YuklemeDetay", {.msg = 2978}};
    Ctl<TCheckBox> cbSevkEmirSiparisBas{grpSecenek, "cbSevkEmirSiparisBas", {.msg = 5407}};
    Ctl<TCheckBox> cbSadeceSevkEmirleri{grpSecenek, "cbSadeceSevkEmirleri", {.msg = 5408}};
    // clang-format on

protected:
    void BelgeTipiChange(TComponent*) override;
    void RaporBtn1Click(TComponent*) override;
};

// Uses the restrictions to choose documents and sends them straight to the printer: its button
// replaces the report with the printing of each number found.
class TfrmSevkYukBas : public TfrmSevkYukOnsorgu {
public:
    explicit TfrmSevkYukBas(TComponent* owner);

protected:
    void FormCreate(TComponent* sender) override;
    void DoShow() override;
    void RaporBtn1Click(TComponent*) override;
};
