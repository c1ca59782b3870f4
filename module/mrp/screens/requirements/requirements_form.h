// "Malzeme Gereksinim Planlama" (30/991): plans materials for a factory, and shows what its last run has found: which
// stock is lacking on which day, what covers the need, what it is needed for, and what to order or to produce.
#pragma once
#include "module/mrp/dialogs/controls/plant_control.h"
#include "module/mrp/rules/balance/coverage.h"
#include "module/mrp/rules/run/options.h"
#include "module/mrp/screens/planning_form.h"
#include "module/ui/controls/range_fields.h"
#include "module/ui/grids/korvan_grid2.h"
#include "platform/ui/controls/list.h"

// Declares the planning form, with pages for options, needs, proposals and warnings, and the rows
// of its coverage list. Options reads the controls for a run, and ShowResults loads the lists of
// needs and proposals afterwards. Moving through the needs calls ShowNeed, which fetches the
// coverage of the stock and lets ShowCoverage turn one day of it into rows. The private fields
// hold what these steps share: the factory shown, the warnings and the coverage read last.
struct TKarsilamaSatiri {  // something that covers a need
    QString Kaynak, BelgeNo, CariKodu, CariAdi;
    double Miktar = 0, BelgeMiktari = 0;
    QDateTime TeslimTarihi, HaberTarihi;
    bool Gec = false;
};
// Gec has no column, since it only colours the row. Miktar alone is summed: it is the share that
// goes to this need, while BelgeMiktari is the quantity of the whole document. What is not covered
// has a row, too, so 60 covered and 40 open add up to 100.
GRID_FIELDS(TKarsilamaSatiri, GRID_FIELD(Kaynak, .msg = 39787, .width = 210),
    GRID_FIELD(Miktar, .msg = 39728, .width = 90, .nds = ndstMiktar, .total = gtSum),
    GRID_FIELD(BelgeNo, .msg = 39788, .width = 140),
    GRID_FIELD(BelgeMiktari, .msg = 39794, .width = 126, .nds = ndstMiktar),
    GRID_FIELD(TeslimTarihi, .msg = 39783, .width = 90), GRID_FIELD(HaberTarihi, .msg = 39784, .width = 90),
    GRID_FIELD(CariKodu, .msg = 39779, .width = 110), GRID_FIELD(CariAdi, .msg = 39780, .width = 300))

class TfrmMalzemePlani : public TPlanningForm {
public:
    explicit TfrmMalzemePlani(TComponent* owner);

    // clang-format off
    Ctl<TTabSheet> tsSecenek{pcMain, "tsSecenek", {.msg = 39751}};
    // The pages hang on pcMain of the base class, which is complete before the members here are
    // built.
    Ctl<TGroupBox> grpPlan{tsSecenek, "grpPlan"};
    TDateRangeFields dtPlan{grpPlan, "dtPlan", 39702};
    // Holds several codes with semicolons between them. FormCreate looks the button up by the name
    // given here.
    Ctl<TKorEdit> edtSirketler{grpPlan, "edtSirketler", {.label = 39757, .chars = 24, .button = "edtSirketlerBtn",
        .lookup = &Companies}};
    Ctl<TCheckBox> chkDetayliRapor{grpPlan, "chkDetayliRapor", {.msg = 39769}};
    Ctl<TPlantControl> Fabrika{tsSecenek, "Fabrika"};
    Ctl<TGroupBox> grpEldeki{tsSecenek, "grpEldeki", {.msg = 39759}};
    Ctl<TCheckBox> chkBakKont{grpEldeki, "chkBakKont", {.msg = 39760}};
    Ctl<TCheckBox> chkMamKont{grpEldeki, "chkMamKont", {.msg = 39761}};
    Ctl<TCheckBox> chkSipKont{grpEldeki, "chkSipKont", {.msg = 39762}};
    Ctl<TCheckBox> chkTalepKontrol{grpEldeki, "chkTalepKontrol", {.msg = 39763}};
    Ctl<TCheckBox> chkIsEmKontrol{grpEldeki, "chkIsEmKontrol", {.msg = 39764, .click = ON(ShowUse)}};
    TCodeRangeFields edtIsEmNo{grpEldeki, "edtIsEmNo", {.label = 39765, .lookup = &WorkOrders, .padded = true}};
    TCodeRangeFields edtIsEmHaricNo{grpEldeki, "edtIsEmHaricNo", {.label = 39766, .lookup = &WorkOrders,
        .padded = true}};
    Ctl<TGroupBox> grpStok{tsSecenek, "grpStok", {.msg = 39758}};
    Ctl<TCheckBox> chkMinStokBak{grpStok, "chkMinStokBak", {.msg = 39767, .click = ON(ShowUse)}};
    // Counts only while chkMinStokBak is ticked, and is disabled otherwise.
    Ctl<TCheckBox> chkMaxStokTamamla{grpStok, "chkMaxStokTamamla", {.msg = 39768}};
    // Shown, like the next one, only if the company has EsnekYap set; a hidden box counts as not
    // ticked.
    Ctl<TCheckBox> chkAileDestegi{grpStok, "chkAileDestegi", {.msg = 39770}};
    Ctl<TCheckBox> chkYapKodKontrol{grpStok, "chkYapKodKontrol", {.msg = 39771}};
    Ctl<TKorBitButton> btnCalistir{tsSecenek, "btnCalistir", {.msg = 39797, .click = ON(btnCalistirClick)}};

    Ctl<TTabSheet> tsGereksinim{pcMain, "tsGereksinim", {.msg = 39752}};
    Ctl<TKorvanGrid2> grdGereksinim{tsGereksinim, "grdGereksinim", {.align = alClient}};
    Ctl<TPageControl> pcAyrinti{tsGereksinim, "pcAyrinti", {.at = {0, 0, 100, 200}, .align = alBottom}};
    Ctl<TTabSheet> tsKarsilama{pcAyrinti, "tsKarsilama", {.msg = 39755}};
    // Bound to coverageRows in memory, unlike the other three lists, which run a query of their
    // own.
    Ctl<TKorvanCxGrid> grdKarsilama{tsKarsilama, "grdKarsilama", {.align = alClient}};
    Ctl<TTabSheet> tsNeIcin{pcAyrinti, "tsNeIcin", {.msg = 39756}};
    Ctl<TKorvanGrid2> grdNeIcin{tsNeIcin, "grdNeIcin", {.align = alClient}};
    Ctl<TSplitter> splAyrinti{tsGereksinim, "splAyrinti", {.align = alBottom}};

    Ctl<TTabSheet> tsOneri{pcMain, "tsOneri", {.msg = 39753}};
    Ctl<TKorvanGrid2> grdOneri{tsOneri, "grdOneri", {.align = alClient}};

    // The tab stays hidden unless the last run has left warnings.
    Ctl<TTabSheet> tsUyari{pcMain, "tsUyari", {.msg = 39754}};
    Ctl<TListBox> lbUyari{tsUyari, "lbUyari", {.align = alClient}};
    // clang-format on

protected:
    void FormCreate(TComponent* sender) override;
    void DoShow() override;

private:
    static const TPickerDef Companies, WorkOrders;
    TMRPProcessOptions Options() const;
    void ShowOptions(const TMRPProcessOptions& options);
    // The default argument lets it serve both as click handler and as a plain call from
    // ShowOptions.
    void ShowUse(TComponent* = nullptr);  // of the options that only count beside others
    void btnCalistirClick(TComponent*);
    void PageChange(TComponent*);

    // results.cpp
    void SetUpLists();
    void ShowResults();  // of the last run for the chosen factory
    void ShowNeed(TComponent* = nullptr);
    // Reads the member coverage, so ShowNeed has to bring that up to date first.
    void ShowCoverage(QDate day);
    void ProposalLook(int rec, const TGridCol* col, TCellLook& look);
    void CoverageLook(int rec, const TGridCol* col, TCellLook& look);

    TMRPPlants plants;
    // The factory whose results are in the lists, which may differ from the one chosen in Fabrika
    // until PageChange compares them. Empty without several factories.
    QString shownPlant;
    std::vector<QString> warnings;  // of the run

    // Turns texts into numbers and back. The coverage is read with these numbers, so both have to
    // come from the same object; declared earlier, it also outlives the coverage.
    TTextIds ids;
    TStockKey coveredStock;
    // Null while no need is focused and after new results, until ShowNeed reads it again.
    std::unique_ptr<mrp::TStokKarsilama> coverage;  // of that stock
    // The grid is bound to this very vector: refill it and call ApplyChanges.
    std::vector<std::unique_ptr<TKarsilamaSatiri>> coverageRows;
};
