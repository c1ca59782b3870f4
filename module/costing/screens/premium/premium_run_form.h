// "Prim Hesaplama" (1/993): a premium for a customer and its next period. The movements that earn it are listed, may be
// left out, and one document pays it. Below stand the periods that were paid before.
#pragma once
#include "module/costing/engine/premium/premium_invoice.h"
#include "module/costing/rules/premium/service_costs.h"
#include "module/costing/screens/premium/premium_rows.h"
#include "module/ui/controls/edits.h"
#include "module/ui/controls/picker.h"
#include "module/ui/framework/base_form.h"
#include "module/ui/grids/marking_grid.h"
#include "platform/ui/controls/container.h"
#include "platform/ui/controls/list.h"

// The controls are members and are built in the order of their declaration. A panel, group box or
// tab sheet must therefore stand above the controls that name it as their parent; moving one below
// its children would hand them an object not yet constructed.
class TfrmPrimHesaplama : public TFormChild {
public:
    explicit TfrmPrimHesaplama(TComponent* owner);
    bool NeedsFormNavigator() const override { return false; }

    // clang-format off
    Ctl<TPanel> pnlUst{this, "pnlUst", {.align = alTop}};
    Ctl<TGroupBox> grpPrim{pnlUst, "grpPrim", {.msg = 40111}};
    // Leaving this field runs edtPrimExit, which may fill in the customer and then looks for the
    // period itself. The other two fields of the choice call FindPeriod directly.
    Ctl<TKorEdit> edtPrim{grpPrim, "edtPrim", {.label = 40112, .chars = 16, .max = 15, .button = "edtPrimBtn",
        .lookup = &Premiums, .exit = ON(edtPrimExit)}};
    Ctl<TKorEdit> edtCari{grpPrim, "edtCari", {.label = 943, .chars = 16, .max = 15, .button = "edtCariBtn",
        .lookup = &Customers, .exit = ON(FindPeriod)}};
    Ctl<TCheckBox> chkTumCariler{grpPrim, "chkTumCariler", {.msg = 40113, .click = ON(FindPeriod)}};
    Ctl<TGroupBox> grpDonem{pnlUst, "grpDonem", {.msg = 40114}};
    Ctl<TKorMaskEdit> edtBaslangic{grpDonem, "edtBaslangic", {.label = 3834, .exit = ON(edtBaslangicExit)}};
    Ctl<TKorMaskEdit> edtBitis{grpDonem, "edtBitis", {.label = 3835, .exit = ON(edtBitisExit)}};
    Ctl<TKorBitButton> btnGetir{grpDonem, "btnGetir", {.msg = 40115, .click = ON(btnGetirClick)}};
    Ctl<TGroupBox> grpBelge{pnlUst, "grpBelge", {.msg = 40116}};
    Ctl<TKorEdit> edtBelgeNo{grpBelge, "edtBelgeNo", {.label = 1114, .chars = 16, .max = 15, .exit = ON(edtBelgeNoExit)}};
    Ctl<TKorMaskEdit> edtBelgeTarihi{grpBelge, "edtBelgeTarihi", {.label = 503, .documentDay = true}};
    Ctl<TComboBox> cmbTipi{grpBelge, "cmbTipi", {.label = 530, .chars = 12}};
    Ctl<TKorEdit> edtResmiNo{grpBelge, "edtResmiNo", {.label = 3785, .chars = 17, .max = 16}};
    Ctl<TCheckBox> chkBForm{grpBelge, "chkBForm", {.msg = 28032}};
    // The button is named after the field with the ending Btn. ShowWithLabel finds it by that name
    // when it hides the field, so the two names must change together; the same holds for edtDepo.
    Ctl<TKorEdit> edtProje{grpBelge, "edtProje", {.label = 1588, .chars = 16, .max = 15, .button = "edtProjeBtn",
        .lookup = &Projects}};
    Ctl<TKorEdit> edtDepo{grpBelge, "edtDepo", {.label = 508, .chars = 6, .max = 4, .button = "edtDepoBtn",
        .lookup = &Depots}};

    Ctl<TPageControl> pcListe{this, "pcListe", {.align = alClient}};
    Ctl<TTabSheet> tsHareket{pcListe, "tsHareket", {.msg = 40117}};
    // This grid alone reports changed marks. The form recalculates on that report, while the
    // groups and periods are only shown.
    Ctl<TMarkingGrid> grdHareket{tsHareket, "grdHareket", {.align = alClient}};
    Ctl<TTabSheet> tsGrup{pcListe, "tsGrup", {.msg = 40118}};
    Ctl<TKorvanCxGrid> grdGrup{tsGrup, "grdGrup", {.align = alClient}};
    Ctl<TTabSheet> tsDonem{pcListe, "tsDonem", {.msg = 40119}};
    Ctl<TKorvanCxGrid> grdDonem{tsDonem, "grdDonem", {.align = alClient}};

    Ctl<TPanel> pnlAlt{this, "pnlAlt", {.align = alBottom}};
    Ctl<TLabel> lblDurum{pnlAlt, "lblDurum", {.at = {12, 11, 760, 18}}};
    Ctl<TPanel> pnlKomut{pnlAlt, "pnlKomut", {.align = alRight}};
    Ctl<TKorBitButton> btnOlustur{pnlKomut, "btnOlustur", {.msg = 40121, .click = ON(btnOlusturClick)}};
    Ctl<TKorBitButton> btnDonemSil{pnlKomut, "btnDonemSil", {.msg = 40120, .click = ON(btnDonemSilClick)}};
    // clang-format on

protected:
    void FormCreate(TComponent* sender) override;

private:
    // The controls above keep the addresses of these definitions. As static members they are
    // shared by all instances of the form.
    static const TPickerDef Premiums, Customers, Projects, Depots;

    // The parameter is there so that the method can serve as an exit and click handler. It is not
    // read, and callers within the form may pass nullptr.
    void FindPeriod(TComponent* field);
    void ShowPeriods();
    void Calculate();
    void OfferDocument();
    // The default argument lets Calculate call it directly, while the grid of periods calls it as
    // its event on each change of focus or selection.
    void ShowCommands(TComponent* = nullptr);

    void edtPrimExit(TComponent* sender);
    void edtBaslangicExit(TComponent* sender);
    void edtBitisExit(TComponent*);
    void edtBelgeNoExit(TComponent*);
    void btnGetirClick(TComponent*);
    void btnOlusturClick(TComponent*);
    void btnDonemSilClick(TComponent*);

    std::optional<TPrimHareketManager> run;  // none: the definition or the customer is missing
    // Filled right after run and emptied with it. edtBaslangicExit tests run alone before it uses
    // this, so the two must stay in step.
    std::optional<TOncekiPrimler> earlier;
    // The result of the last Calculate, and the amount the document is made from. It is emptied at
    // the start of each calculation, so a total of a former choice cannot be paid.
    TPrimHesabi premium;
    // Code, customer and the state of the check box, joined by line breaks: CIRO, 120001 and H,
    // for example. Empty means that the next FindPeriod must look again.
    QString asked;      // for whom the period was found
    QDateTime offered;  // the first day for which the last one was offered
    // Holds the rows in the order of run->Kalemler, so index 1 here is movement 1 there. Sorting
    // or removing rows in this list alone would put the ticks on other movements.
    std::vector<std::unique_ptr<TPrimHareketSatiri>> movements;
    std::vector<std::unique_ptr<TPrimGrupSatiri>> groups;
    std::vector<std::unique_ptr<TPrimDonemSatiri>> periods;
};
