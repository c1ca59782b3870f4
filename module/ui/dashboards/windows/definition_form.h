// Where a user attaches widgets and report drafts to a form, and restricts them by its fields or by SQL. On both pages
// a new row waits; leaving the last field saves it, a row of the list brings a saved one up.
#pragma once
#include "module/core/rights/program_rights.h"
#include "module/ui/controls/branch_panel.h"
#include "module/ui/controls/combos.h"
#include "module/ui/dashboards/windows/form_visuals.h"
#include "module/ui/dashboards/windows/visuals_window.h"
#include "module/ui/grids/cx_grid.h"
#include "platform/ui/controls/tool_bar.h"

// ShowDV asks for the same program's rights, with poOther, before it offers this window at all, so
// a user without that right can see visuals but not define them.
inline constexpr TProgramNo VisualsProgram{22, 91};  // whose rights count here

// The second page depends on the first: it works on the visual in current. tsKisitShow reloads
// everything from it each time the page is shown, so a selection made meanwhile on the first page
// is picked up there.
class TfrmDataVis : public TVisualsWindow {
public:
    // The name must come without the number of a second copy, as FormNameOf gives it, because
    // attached visuals are looked up by exactly that name.
    TfrmDataVis(const QString& formName, TControlTexts controls);

    // clang-format off
    Own<TXQuery> Query{this, "Query"};
    Own<TDataSource> dsQuery{this, "dsQuery"};
    // Holds the restrictions of one visual and the row being edited. The list is read through a
    // separate query, so filling grdKisit does not move this one.
    Own<TXQuery> QryKisit{this, "QryKisit"};
    Own<TDataSource> dsKisit{this, "dsKisit"};
    Ctl<TPageControl> pgMain{this, "pgMain", {.align = alClient}};

    Ctl<TTabSheet> tsGorsel{pgMain, "tsGorsel", {.msg = -7189}};
    Ctl<TToolBar> tbGorsel{tsGorsel, "tbGorsel", {.align = alTop}};
    Ctl<TToolButton> btnNew{tbGorsel, "btnNew", {.msg = 29020, .click = ON(btnNewClick)}};
    Ctl<TToolButton> btnDel{tbGorsel, "btnDel", {.msg = 29021, .click = ON(btnDelClick)}};
    Ctl<TToolButton> btnPost{tbGorsel, "btnPost", {.msg = 29022, .click = ON(btnPostClick)}};
    Ctl<TPanel> pnlGorsel{tsGorsel, "pnlGorsel", {.align = alTop}};
    Ctl<TRadioGroup> rbGorselTip{pnlGorsel, "rbGorselTip", {.msg = -7315, .click = ON(rbGorselTipClick)}};
    Ctl<TKorEdit> edtGorsel{pnlGorsel, "edtGorsel", {.label = -6646, .chars = 20, .max = 20, .button = "RehberBtn1",
        .lookup = &Widgets, .exit = ON(edtGorselExit)}};
    Ctl<TKorEdit> edtGorselAdi{pnlGorsel, "edtGorselAdi", {.label = -6552, .chars = 45}};
    Ctl<TSubeIsletme> SubeIsl{pnlGorsel, "SubeIsl"};
    Ctl<TKorEdit> GolgeEdit{pnlGorsel, "GolgeEdit", {.chars = -1, .enter = ON(GolgeEditEnter)}};
    Ctl<TKorvanCxGrid> grdMain{tsGorsel, "grdMain", {.align = alClient}};

    Ctl<TTabSheet> tsKisit{pgMain, "tsKisit", {.msg = -7197}};
    Ctl<TToolBar> tbKisit{tsKisit, "tbKisit", {.align = alTop}};
    Ctl<TToolButton> btnKisitNew{tbKisit, "btnKisitNew", {.msg = 29020, .click = ON(btnKisitNewClick)}};
    Ctl<TToolButton> btnKisitDel{tbKisit, "btnKisitDel", {.msg = 29021, .click = ON(btnKisitDelClick)}};
    Ctl<TToolButton> btnKisitSave{tbKisit, "btnKisitSave", {.msg = 29022, .click = ON(btnKisitSaveClick)}};
    Ctl<TToolButton> btnTest{tbKisit, "btnTest", {.text = "Test", .click = ON(btnTestClick)}};
    Ctl<TPanel> pnlKisitlar{tsKisit, "pnlKisitlar", {.align = alTop}};
    Ctl<TKorComboBox> cmbSahalar{pnlKisitlar, "cmbSahalar", {.label = -7198, .chars = 35, .source = dsKisit,
        .field = "SAHA"}};
    // Shows translated texts but stores codes: Items and Values run in parallel, so they must be
    // cleared and filled together.
    Ctl<TKorComboBox> cmbOperator{pnlKisitlar, "cmbOperator", {.label = -1909, .chars = 35, .source = dsKisit,
        .field = "OPERATOR"}};
    Ctl<TDBRadioGroup> rgKisitKaynagi{pnlKisitlar, "rgKisitKaynagi", {.msg = -7199, .source = dsKisit,
        .field = "KAYNAK", .click = ON(rgKisitKaynagiChange)}};
    // Bound to the same column as memKisit. Only one of the two is visible, depending on KAYNAK,
    // but a value typed in one stays in the row when the source is switched.
    Ctl<TKorComboBox> cmbDeger{pnlKisitlar, "cmbDeger", {.label = -7201, .chars = 35, .source = dsKisit,
        .field = "KISITDEGERI"}};
    Ctl<TGroupBox> pnlKisit{pnlKisitlar, "pnlKisit", {.text = "Select"}};
    Ctl<TDBMemo> memKisit{pnlKisit, "memKisit", {.chars = 70, .source = dsKisit, .field = "KISITDEGERI"}};
    // Entering it means that the last real field has been left, and that is what triggers the
    // save.
    Ctl<TKorEdit> GolgeText2{pnlKisitlar, "GolgeText2", {.chars = -1, .enter = ON(GolgeText2Enter)}};
    Ctl<TKorvanCxGrid> grdKisit{tsKisit, "grdKisit", {.align = alClient}};
    // clang-format on
protected:
    void FormCreate(TComponent* sender) override;
    void BeforeDestruction() override;
private:
    static const TPickerDef Widgets, Drafts;
    // With no button chosen the index is -1, which becomes 0, a widget. The buttons must stand in
    // the order of the enum: index 1 is fdvRaporTasklak.
    TFormVeriGorselTip Kind() const { return TFormVeriGorselTip(std::max(rbGorselTip->ItemIndex(), 0)); }
    // Does not return. The before-post handler relies on this: nothing after a refusal runs, so
    // the row is not posted.
    [[noreturn]] void Refuse(TWinControl* field);
    void CheckRight(TProgramOperation operation);
    void EnableByRights();

    // The visuals (definition_form.cpp)
    void SetupBranchPanel();
    void ApplyVisualKind();
    void ListVisuals();
    void Select(const TAttachedVisual& visual);
    bool VisualBranchMatches();
    void rbGorselTipClick(TComponent*);
    void edtGorselExit(TComponent*);
    void grdMainAfterNavigate(TComponent*);
    void grdMainCellClick(TComponent*, int, TGridCol*) { grdMainAfterNavigate(this); }
    void dsQueryDataChange(TComponent*, TField* field);
    void QueryAfterInsert(TXKorSet&);
    void QueryBeforePost(TXKorSet&);
    void btnNewClick(TComponent*);
    void btnDelClick(TComponent*);
    void btnPostClick(TComponent*);
    void GolgeEditEnter(TComponent*);

    // Their restrictions (definition_restrictions.cpp)
    void SetupRestrictions();
    void ListRestrictions();
    void tsKisitShow(TComponent*);
    void grdKisitAfterNavigate(TComponent*);
    // Clicks count as well as focus changes, so that clicking the record that already has the
    // focus brings it back after a new row was begun.
    void grdKisitCellClick(TComponent*, int, TGridCol*) { grdKisitAfterNavigate(this); }
    void dsKisitDataChange(TComponent*, TField*);
    void rgKisitKaynagiChange(TComponent*);
    void QryKisitAfterInsert(TXKorSet&);
    void QryKisitBeforePost(TXKorSet&);
    void btnKisitNewClick(TComponent*);
    void btnKisitDelClick(TComponent*);
    void btnKisitSaveClick(TComponent*);
    void GolgeText2Enter(TComponent*);
    void btnTestClick(TComponent*);

    const QString fFormName;
    // A copy taken when the window is made. The names are the choices in cmbDeger; the texts serve
    // the test, which therefore sees the form as it stood at that moment.
    const TControlTexts fDegerList;
    std::vector<TAttachedVisual> visuals;    // as grdMain lists them
    // Its row number is the foreign key written to every restriction, and its kind decides which
    // operators and field names are offered.
    std::optional<TAttachedVisual> current;  // none: a new one is being entered
    // Entry n is the INCKEYNO of record n in the grid, so both must be refilled together.
    std::vector<int> restrictionKeys;        // as grdKisit lists them
    bool listing = false;                    // a list is being filled: its moves are not the user's
};
