// "Onay Yolları": the switch of approvals, and the paths with their programs, steps and operators.
#pragma once
#include "module/ui/controls/edits.h"
#include "module/ui/controls/picker.h"
#include "module/ui/definitions/typed_fields.h"
#include "module/ui/framework/base_form.h"
#include "module/ui/grids/cx_grid.h"
#include "platform/ui/controls/list.h"
#include "suite/approvals/paths.h"

// One row of the upper grid, and two of the lower one.
struct TPathStepRow : TPathStep {
    // Looked up from the step's user number for display; it is not saved with the path.
    QString UserName;
};
// One outcome of one step, approval or refusal, in the words that the grid shows. An edit lands in
// these fields first, and OperatorEdited carries it over to the rule.
struct TPathOperatorRow {
    // Not owned: points to OnApproval or OnRefusal inside a row of Steps and is valid only as long
    // as that step lives.
    TOperationalBehavior* behaviour;
    QString UserName, Decision, GoesTo;
    // Where the record goes if GoesTo is "The step named"; 0 if the rule has no number.
    int Step;
    QString MailTo;
    // The same for MailTo, independent of Step.
    int MailStep;
};

// The form works on copies in memory: edits of a path reach the database with btnKaydet, while
// btnSil deletes the stored path directly.
class TOnayYollariFrm : public TFormChild {
public:
    explicit TOnayYollariFrm(TComponent* owner);
    bool NeedsFormNavigator() const override { return false; }
    void AddUser(int user);  // as a new last step

    static const TPickerDef Paths, Designs;
    // clang-format off
    Ctl<TPanel> pnlUst{this, "pnlUst", {.align = alTop}};
    Ctl<TGroupBox> grpYol{pnlUst, "grpYol", {.msg = 33030, .align = alLeft}};
    // Leaving this field may replace everything on the form, see YolKoduExit.
    Ctl<TKorEdit> YolKodu{grpYol, "YolKodu", {.label = 33026, .chars = 15, .max = 15, .button = "YolKoduReh",
        .lookup = &Paths, .exit = ON(YolKoduExit)}};
    Ctl<TKorEdit> Aciklama{grpYol, "Aciklama", {.label = 33027, .chars = 26, .max = 100}};
    // Nine digits at most, so the largest entry, 999999999, still fits an int.
    Ctl<TKorEdit> Dizayn{grpYol, "Dizayn", {.label = 33031, .chars = 6, .max = 9, .button = "DizaynReh",
        .lookup = &Designs}};
    Ctl<TCheckBox> SadeceRisk{grpYol, "SadeceRisk", {.msg = 33032}};
    Ctl<TGroupBox> grpProgramlar{pnlUst, "grpProgramlar", {.msg = 33033, .align = alClient}};
    // Its lines run parallel to offered and must not be sorted or removed on their own.
    Ctl<TCheckListBox> Programlar{grpProgramlar, "Programlar", {.align = alClient}};
    Ctl<TGroupBox> grpSistem{pnlUst, "grpSistem", {.msg = 33034, .align = alRight}};
    Ctl<TCheckBox> Acik{grpSistem, "Acik", {.msg = 33035}};
    Ctl<TCheckBox> Cevrimici{grpSistem, "Cevrimici", {.msg = 33036}};
    Ctl<TEdit> ServisAdresi{grpSistem, "ServisAdresi", {.label = 33037, .chars = 20, .max = 250}};
    Ctl<TKorvanCxGrid> grdAdimlar{this, "grdAdimlar", {.align = alClient}};
    Ctl<TPanel> pnlAlt{this, "pnlAlt", {.align = alBottom}};
    Ctl<TKorvanCxGrid> grdOperatorler{pnlAlt, "grdOperatorler", {.align = alClient}};
    Ctl<TPanel> pnlDugmeler{pnlAlt, "pnlDugmeler", {.align = alBottom}};
    Ctl<TKorBitButton> btnEkle{pnlDugmeler, "btnEkle", {.msg = 33038, .click = ON(btnEkleClick)}};
    Ctl<TKorBitButton> btnCikar{pnlDugmeler, "btnCikar", {.msg = 33039, .click = ON(btnCikarClick)}};
    Ctl<TKorBitButton> btnKaydet{pnlDugmeler, "btnKaydet", {.msg = 26048, .click = ON(btnKaydetClick)}};
    Ctl<TKorBitButton> btnSil{pnlDugmeler, "btnSil", {.msg = 33040, .click = ON(btnSilClick)}};
    Ctl<TKorBitButton> btnKapat{pnlDugmeler, "btnKapat", {.msg = -9540, .click = ON(btnKapatClick)}};
    // clang-format on
    std::vector<std::unique_ptr<TPathStepRow>> Steps;
    // Two rows for each step, in the order of Steps: the approval of step i at 2i, its refusal at
    // 2i + 1.
    std::vector<std::unique_ptr<TPathOperatorRow>> Operators;
protected:
    // Values set this way need not pass through the exit of the code field, so its handler is run
    // here. If the code is unchanged it returns at once.
    void ApplyLinkValues(const std::vector<TControlValue>&) override { YolKoduExit(nullptr); }
private:
    void ShowPath(const QString& code);
    // Must run after every change in the number of Steps.
    void ShowSteps();
    void OperatorEdited(TComponent*, int record, TGridCol*);
    TApprovalPath Entered() const;
    void NeedRight(TProgramOperation operation) const;

    void YolKoduExit(TComponent*);
    void btnEkleClick(TComponent*);
    void btnCikarClick(TComponent*);
    void btnKaydetClick(TComponent*);
    void btnSilClick(TComponent*);
    void btnKapatClick(TComponent*) { Close(); }

    TTypedFields* const typed = new TTypedFields(*this);
    // The code last loaded, or last given to a new path; compared with the field to notice a
    // change.
    QString shownCode;
    // Rebuilt by each ShowPath, as programs outside the usual group are added for the path that
    // names them.
    std::vector<TProgramNo> offered;  // by line of the list
};
