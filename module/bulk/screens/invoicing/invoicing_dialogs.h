// The side windows of bulk invoicing.
#pragma once
#include "module/bulk/engine/invoicing/invoicing_run.h"
#include "module/ui/controls/edits.h"
#include "module/ui/controls/passed_fields.h"
#include "module/ui/controls/picker.h"
#include "module/ui/framework/base_form.h"
#include "module/ui/grids/marking_grid.h"

namespace bulk_invoicing {
// Comes up with the invoice amount and rate it was given, and converts again each time the rate
// changes. AskImportCosts shows it and carries the result into the options.
class TIthalatFrm : public TKorForm {  // what an import cost on the way, and the accounts that bear it
public:
    TIthalatFrm(TComponent* owner, const TIthalat& goods);
    // To be read after mrOk: it checks nothing itself and relies on TamamBtn2Click for a goods
    // amount above zero and for known accounts.
    TIthalat Costs() const;

    // clang-format off
    Ctl<TGroupBox> IthalatGrp{this, "IthalatGrp", {.text = "İthalat bilgileri"}};
    Ctl<TKorEdit> IthalatDov{IthalatGrp, "IthalatDov", {.text = "Fatura tutarı", .chars = 14, .nds = ndstDovTutar}};
    Ctl<TKorEdit> IthalatKur{IthalatGrp, "IthalatKur", {.text = "Döviz kuru", .chars = 14, .max = 16, .nds = ndstKur,
        .exit = ON(IthalatKurExit)}};
    Ctl<TKorEdit> IthDovKur{IthalatGrp, "IthDovKur", {.text = "Fatura tutarı (TL)", .chars = 14, .nds = ndstTutar}};
    Ctl<TCheckBox> IthalatSatHes{IthalatGrp, "IthalatSatHes", {.text = "Satıcı hesabına yazılsınmı"}};
    Ctl<TKorBitButton> TamamBtn2{this, "TamamBtn2", {.text = "&Tamam", .click = ON(TamamBtn2Click)}};
    Ctl<TKorBitButton> BitBtn2{this, "BitBtn2", {.msg = 1029}};
    // clang-format on
    Numbered<TKorEdit*, 6> accounts, amounts;  // five expenses, and the goods
protected:
    void FormCreate(TComponent* sender) override;
private:
    void IthalatKurExit(TComponent*);
    void AccountExit(TComponent* field);
    void TamamBtn2Click(TComponent*);
    // The values as handed in. Each new rate is applied to fob itself, not to the rounded figure
    // on the screen.
    const double fob, rate;
    // Remembers the rate last worked with, so that merely leaving its field does not overwrite a
    // corrected amount.
    TPassedFields passed;
};
bool AskImportCosts(TComponent& owner, const TIthalat& goods, TInvoicingOptions& options);  // false: the user gave up

// Secim is the tick in the grid; only Kod goes into the caller's list.
struct TBranchRow {
    bool Secim = false;
    int Kod = 0;
    QString Unvan{};
};
using TBranchRows = std::vector<std::unique_ptr<TBranchRow>>;
TBranchRows BranchesOfBusiness();

class TfrmSubeList : public TKorForm {
public:
    // The grid's handler keeps the reference, so the list must outlive the window. Closing does
    // not bring the earlier choice back.
    TfrmSubeList(TComponent* owner, QList<int>& chosen);  // each tick changes the list at once
    Ctl<TMarkingGrid> SubeGrid{this, "SubeGrid", {.align = alClient}};
    Ctl<TPanel> pnlAlt{this, "pnlAlt", {.align = alBottom}};
    Ctl<TKorBitButton> btntamam{pnlAlt, "btntamam", {.text = "&Tamam"}};
private:
    // Loaded while the members are initialised, before the constructor ticks the rows and binds
    // them to the grid.
    TBranchRows rows = BranchesOfBusiness();
};
// Returns when the window is closed; the list then holds the codes of the ticked branches.
void SubeListesiGoster(TComponent& owner, QList<int>& chosen);

// Returns once the report is started. The lines are copied for it, so the caller may drop his own
// at once.
void ReportFaultyLines(TComponent& owner, const std::vector<THataKalem>& lines);
}
