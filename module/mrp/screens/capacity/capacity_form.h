// "Kapasite Planlama" (30/992): on which machines the saved schedule or the plan of materials is made, and when. Pages
// show how busy the stations are; below them stand the work of what was clicked, what has no place, and the lines of
// the schedule that move to an earlier period. These can be written back.
#pragma once
#include "module/mrp/dialogs/controls/plant_control.h"
#include "module/mrp/dialogs/pages/capacity_pages.h"
#include "module/mrp/screens/capacity/capacity_rows.h"
#include "module/mrp/screens/planning_form.h"
#include "module/ui/controls/range_fields.h"
#include "module/ui/controls/restriction_frame.h"
#include "module/ui/grids/cx_grid.h"

// The controls are members that build themselves in the order of their declaration, each with its
// parent, name and properties. Below them stand the plan, its pages and the lists that the grids
// show.
class TfrmKapasitePlanlama : public TPlanningForm {
public:
    explicit TfrmKapasitePlanlama(TComponent* owner);

    // clang-format off
    Ctl<TTabSheet> tsKapasite{pcMain, "tsKapasite", {.msg = 39801}};
    // The first argument is the parent, a member that has to be declared further up, since it must
    // already exist here.
    Ctl<TPanel> pnlSecenek{tsKapasite, "pnlSecenek", {.align = alTop}};
    Ctl<TGroupBox> grpKaynak{pnlSecenek, "grpKaynak"};
    // The schedule comes first, the plan of materials second. The choice decides which of chkLot
    // and Fabrika can be used.
    Ctl<TComboBox> cmbKaynak{grpKaynak, "cmbKaynak", {.label = 39868, .chars = 16, .change = ON(cmbKaynakChange)}};
    TDateRangeFields dtUfuk{grpKaynak, "dtUfuk", 39702};
    // The kind of period in which the plan is calculated. The horizon is widened to whole ones of
    // it.
    Ctl<TComboBox> cmbPeriyot{grpKaynak, "cmbPeriyot", {.label = 39803, .chars = 8}};
    Ctl<TGroupBox> grpDenge{pnlSecenek, "grpDenge"};
    Ctl<TComboBox> cmbDenge{grpDenge, "cmbDenge", {.label = 39804, .chars = 20}};
    Ctl<TComboBox> cmbBolme{grpDenge, "cmbBolme", {.label = 39805, .chars = 20}};
    Ctl<TCheckBox> chkArdisik{grpDenge, "chkArdisik", {.msg = 39806}};
    Ctl<TGroupBox> grpGorunum{pnlSecenek, "grpGorunum"};
    Ctl<TComboBox> cmbGorunum{grpGorunum, "cmbGorunum", {.label = 39807, .chars = 7, .change = ON(ViewChange)}};
    // Only the kind of period in which the result is shown. Like cmbGorunum it draws the pages
    // again, without a new calculation.
    Ctl<TComboBox> cmbRapor{grpGorunum, "cmbRapor", {.label = 39808, .chars = 7, .change = ON(ViewChange)}};
    Ctl<TGroupBox> grpPlanla{pnlSecenek, "grpPlanla"};
    Ctl<TKorBitButton> btnPlanla{grpPlanla, "btnPlanla", {.msg = 39707, .click = ON(btnPlanlaClick)}};
    // Enabled only while the plan on show has lines that move and have not been saved.
    Ctl<TKorBitButton> btnYaz{grpPlanla, "btnYaz", {.msg = 39809, .click = ON(btnYazClick)}};

    // The pages are shown in it and have to be released before it, which BeforeDestruction() does.
    Ctl<TKorWebBrowser> wbKapasite{tsKapasite, "wbKapasite", {.align = alClient}};
    Ctl<TPageControl> pcAyrinti{tsKapasite, "pcAyrinti", {.at = {0, 0, 100, 190}, .align = alBottom}};
    Ctl<TTabSheet> tsIsler{pcAyrinti, "tsIsler", {.msg = 39818}};
    Ctl<TKorvanCxGrid> grdIsler{tsIsler, "grdIsler", {.align = alClient}};
    Ctl<TTabSheet> tsYerlesmeyen{pcAyrinti, "tsYerlesmeyen", {.msg = 39817}};
    Ctl<TKorvanCxGrid> grdYerlesmeyen{tsYerlesmeyen, "grdYerlesmeyen", {.align = alClient}};
    Ctl<TTabSheet> tsTasinan{pcAyrinti, "tsTasinan", {.msg = 39819}};
    Ctl<TKorvanCxGrid> grdTasinan{tsTasinan, "grdTasinan", {.align = alClient}};
    Ctl<TSplitter> splAyrinti{tsKapasite, "splAyrinti", {.align = alBottom}};

    Ctl<TTabSheet> tsSecenek{pcMain, "tsSecenek", {.msg = 39833}};
    Ctl<TPanel> pnlDiger{tsSecenek, "pnlDiger", {.align = alTop}};
    Ctl<TGroupBox> grpSure{pnlDiger, "grpSure"};
    Ctl<TComboBox> cmbSure{grpSure, "cmbSure", {.label = 39834, .chars = 18, .change = ON(cmbSureChange)}};
    // With nine digits at most the number fits an int: 999999999 is below 2147483647.
    Ctl<TKorEdit> edtTaslak{grpSure, "edtTaslak", {.label = 39837, .chars = 8, .max = 9, .button = "edtTaslakBtn",
        .lookup = &ShiftPlanSets}};
    Ctl<TCheckBox> chkFazlaMesai{grpSure, "chkFazlaMesai", {.msg = 39838}};
    Ctl<TGroupBox> grpMakine{pnlDiger, "grpMakine"};
    TCodeRangeFields edtMakine{grpMakine, "edtMakine", {.label = 39821, .lookup = &Machines}};
    Ctl<TKorEdit> edtDonuk{grpMakine, "edtDonuk", {.label = 39839, .chars = 6, .max = 3}};
    // Counts only with the schedule as the source, even if it is still ticked.
    Ctl<TCheckBox> chkLot{grpMakine, "chkLot", {.msg = 39843}};
    Ctl<TPlantControl> Fabrika{pnlDiger, "Fabrika"};
    Ctl<TGroupBox> grpKisit{tsSecenek, "grpKisit", {.msg = 39841, .align = alClient}};
    Ctl<TViewKisit> vKisit{grpKisit, "vKisit", {.align = alClient}};
    // clang-format on

protected:
    void FormCreate(TComponent* sender) override;
    void BeforeDestruction() override;
    void DoShow() override;

private:
    // A calculation together with the names of its stocks. They are handed over as one, so the
    // names on show always belong to the model on show.
    struct TPlanned {
        explicit TPlanned(const TCapacityOptions& options) : planning(options) {}
        TCapacityPlanning planning;
        TStokAdlari names{};
    };
    static const TPickerDef Machines, ShiftPlanSets;
    static TCapacityOptions UsualOptions();

    // Raises a warning if the horizon lacks a day, so a caller must not have changed anything
    // before.
    TCapacityOptions Options() const;
    void ShowOptions(const TCapacityOptions& options);
    // The way to a new plan, from the button and from the first showing of the form.
    void Plan();
    void ShowPlan();
    void ShowPages();
    void ShowWork(const TCapacityPlace& place);

    void vKisitNeedGuide(TComponent*, const QString& field, const QString& caption, TFieldType, QString& value);
    void cmbKaynakChange(TComponent*);
    void cmbSureChange(TComponent*);
    // Both controls of the view end here. Nothing is calculated, but the list of work loses the
    // place that was clicked.
    void ViewChange(TComponent*) { ShowPages(); }
    void btnPlanlaClick(TComponent*) { Plan(); }
    void btnYazClick(TComponent*);

    // Two pointers, so that the old plan can stay on show during a calculation. ShowPlan() moves
    // the second into the first, which leaves "made" empty.
    std::unique_ptr<TPlanned> plan, made;  // as it is shown; what the work beside the form makes
    // Made from the model in "plan", so they must be released before that is replaced.
    std::unique_ptr<TCapacityPages> pages;
    // The grids are bound to these three lists. Replace their contents, then call ApplyChanges()
    // on the grid.
    TSatirlar<TIsSatiri> work;
    TSatirlar<TYerlesmeyenSatiri> withoutPlace;
    TSatirlar<TTasinanSatiri> movedLines;
};
