// "Şirket ve Şubeler": what invoices, e-documents and prints say of whoever sends them.
#pragma once
#include "module/ui/controls/passed_fields.h"
#include "platform/ui/controls/picture.h"
#include "suite/companies/branches.h"
#include "suite/companies/company_fields.h"
#include "suite/companies/record_form.h"

// Holds the controls of a branch card and the state behind them, while the base form reaches the
// records through the overridden methods. A record is an index into "branches", its key the number
// of the branch, by which it is found again after the list was read anew. What is typed stays in
// the controls until Save.
class TSirketFrm : public TYonetimFrm {
public:
    explicit TSirketFrm(TComponent* owner);
    // clang-format off
    Ctl<TKorBitButton> btnKaydet{AltPnl, "btnKaydet", {.msg = 9710, .click = ON(SaveClick)}};
    Ctl<TKorBitButton> btnYeni{AltPnl, "btnYeni", {.msg = 42100, .click = ON(NewBranch)}};
    Ctl<TKorBitButton> btnKapat{AltPnl, "btnKapat", {.msg = 9712, .click = ON(CloseClick)}};
    // Members are constructed in the order of their declaration, so a group stands above the
    // controls that name it as their parent.
    Ctl<TGroupBox> SirketGrp{SagPnl, "SirketGrp", {.msg = 42101}};
    Ctl<TKorEdit> SirketUnvan{SirketGrp, "SirketUnvan", {.label = 42102, .chars = 46, .max = 100}};
    Ctl<TKorEdit> Isletme{SirketGrp, "Isletme", {.label = 42103, .chars = 6, .max = 4, .exit = ON(UnitExit)}};
    Ctl<TImage> Logo{SirketGrp, "Logo"};
    Ctl<TKorBitButton> btnLogo{SirketGrp, "btnLogo", {.msg = 42104, .click = ON(LogoClick)}};
    Ctl<TKorBitButton> btnLogoSil{SirketGrp, "btnLogoSil", {.msg = 42105, .click = ON(NoLogoClick)}};
    Ctl<TGroupBox> SubeGrp{SagPnl, "SubeGrp", {.msg = 42106}};
    TSirketAlanlari Alanlar{SubeGrp};
    Ctl<TKorEdit> Web{SubeGrp, "Web", {.label = 42109, .chars = 46, .max = 100}};
    Ctl<TKorEdit> SicilNo{SubeGrp, "SicilNo", {.label = 42110, .chars = 20, .max = 30}};
    Ctl<TKorEdit> SicilAdresi{SubeGrp, "SicilAdresi", {.label = 42111, .chars = 46, .max = 100}};
    Ctl<TLabel> lblIBAN{SubeGrp, "lblIBAN", {.msg = 42116}};
    Ctl<TCheckBox> Merkez{SubeGrp, "Merkez", {.msg = 42112}};
    Ctl<TCheckBox> Aktif{SubeGrp, "Aktif", {.msg = 42113}};
    Ctl<TCheckBox> KartlarOrtak{SubeGrp, "KartlarOrtak", {.msg = 42114}};
    // clang-format on
protected:
    int Count() const override { return int(branches.size()); }
    int KeyOf(int record) const override { return branches[size_t(record)]->Number; }
    void ShowRecord(int record) override;
    // Typed and ReadBranches both simplify the spaces in texts, so spaces alone do not count as a
    // change. The tick for sharing cards is not part of the comparison.
    bool Changed() override { return Typed() != shown; }
    void Save() override;
private:
    void Read();
    void ShowBranch(const TBranchCard& branch);
    TBranchCard Typed() const;
    void NewBranch(TComponent*);
    void UnitExit(TComponent*);
    void LogoClick(TComponent*);
    // Empties the logo on the card alone; the stored one goes with Save.
    void NoLogoClick(TComponent*) { ShowLogo({}); }
    void ShowLogo(const QString& base64);

    // Read destroys these objects and makes new ones, so no pointer to one may be kept across it.
    std::vector<std::unique_ptr<TBranchCard>> branches;
    // A copy, which therefore outlives Read.
    TBranchCard shown;
    QString logo;
    TPassedFields passed;
};
