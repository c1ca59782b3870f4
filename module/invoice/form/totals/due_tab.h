// The due-date page: the instalments in which the total is to be paid.
#pragma once
#include "module/invoice/form/form_part.h"

bool HasDueDatePage(const TGnlFat& document);  // in the place of the totals page it then confirms

class TVadeTab : public TFormPart {
public:
    explicit TVadeTab(TGnlFatFrm& entry) : TFormPart(entry)
    {
        form.VadelereBolTS->OnEnter = Method(this, &TVadeTab::VadelereBolTSEnter);
    }

    int colVadePrjKod = 6;  // project code in VadeGunGrid

    // clang-format off
    Ctl<TGroupBox> Taksitlisatisgrp{form.VadelereBolTS, "Taksitlisatisgrp", {.text = "Taksitli Satış"}};
    Ctl<TKorEdit> PesinatTutari{Taksitlisatisgrp, "PesinatTutari", {.text = "Peşinat", .chars = 12, .nds = ndstTutar,
        .exit = ON(PesinatTutariExit)}};
    Ctl<TKorEdit> Taksitsayisi{Taksitlisatisgrp, "Taksitsayisi", {.text = "Taksit Sayısı", .chars = 6}};
    Ctl<TBitBtn> BitBtn1{Taksitlisatisgrp, "BitBtn1", {.text = "Taksitleri &Oluştur", .click = ON(BitBtn1Click)}};

    Ctl<TGroupBox> VadeGunListGrp{form.VadelereBolTS, "VadeGunListGrp", {.text = "Vade Günleri"}};
    Ctl<TKorEdit> CariVadeGun{VadeGunListGrp, "CariVadeGun", {.text = "Vade Günü", .chars = 6,
        .exit = ON(CariVadeGunExit)}};
    Ctl<TKorMaskEdit> CariVadeTarihi{VadeGunListGrp, "CariVadeTarihi", {.text = "Vade Tarihi",
        .exit = ON(CariVadeTarihiExit)}};
    Ctl<TKorEdit> CariVadeOran{VadeGunListGrp, "CariVadeOran", {.text = "Oran", .chars = 6, .nds = ndstOran,
        .exit = ON(CariVadeOranExit)}};
    Ctl<TKorEdit> CariVadeTut{VadeGunListGrp, "CariVadeTut", {.text = "Tutar", .chars = 12, .nds = ndstTutar,
        .exit = ON(CariVadeTutExit)}};
    Ctl<TEdit> raporkodu{VadeGunListGrp, "raporkodu", {.text = "Rapor Kodu", .chars = 12}};
    Ctl<TKorEdit> PrjKod{VadeGunListGrp, "PrjKod", {.text = "Proje Kodu", .chars = 12, .button = "PrjKodRhb"}};
    Ctl<TEdit> VadeGunGolgeEdit{VadeGunListGrp, "VadeGunGolgeEdit", {.chars = -1, .enter = ON(VadeGunGolgeEditEnter)}};
    Ctl<TStrGrid> VadeGunGrid{VadeGunListGrp, "VadeGunGrid"};

    Ctl<TButton> VadeTamamBtn{form.VadelereBolTS, "VadeTamamBtn", {.text = "&Tamam", .click = ON(VadeTamamBtnClick)}};
    Ctl<TStatusBar> VadeBolSB{form.VadelereBolTS, "VadeBolSB"};
    // clang-format on

    // due_list.cpp
    bool DropStoredDueDates();
    void LockDueDateEntry(bool lock, bool mark);
    bool DueDateEntryTag() const;
    void ReadDueRows();
    void FillDueDates();  // when its page opens

    // payment_plan.cpp
    void TakePlanField(TWinControl& field, TRehberBtn* picker);  // of another page
    void OdemeKoduExit(TComponent* sender);
    void AskPaymentPlan();

    // due_dates.cpp
    enum class TThen : uint8_t { Save, Invoice } then = TThen::Save;  // what "Tamam" leads to
    void Open(TThen next);
    void PrepareDueGrid();
    void AddDueRow(int days, double amount, const QString& report, const QString& project);
    double DueTotal() const;
    void ShowDueTotals();
    void VadelereBolTSEnter(TComponent*);
    void VadeGunGolgeEditEnter(TComponent*);
    bool sharedOut = false;  // the instalments were worked out, not typed one by one
    void CariVadeGunExit(TComponent*);
    void CariVadeTarihiExit(TComponent*);
    void CariVadeOranExit(TComponent*);
    void CariVadeTutExit(TComponent*);
    void PesinatTutariExit(TComponent*);
    void BitBtn1Click(TComponent*);
    void VadeTamamBtnClick(TComponent*);

    // due_split.cpp
    void TakeTypedDueList(bool useHook, const QDateTime& baseDate);
    void SplitDueDatesByLines();
    void VadeIslemleri(bool useHook, const QDateTime& baseDate);
};
