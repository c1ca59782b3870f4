// "Reçete ve Rota" (30/993): of what a product is made, and on which machines, as the planning runs see it: each of
// them loads recipes in a way of its own. The usual recipe can be changed here.
#pragma once
#include "module/mrp/rules/production/quantities.h"
#include "module/mrp/rules/recipes/recipe_fetch.h"
#include "module/mrp/screens/planning_form.h"
#include "module/mrp/screens/recipes/recipe_rows.h"
#include "module/ui/controls/range_fields.h"
#include "module/ui/grids/marking_grid.h"
#include "platform/ui/controls/list.h"
#include "platform/ui/controls/tree_view.h"

// The fields on the first page say what to load; a press of btnGetir starts Fetch, which runs
// while messages are still handled, so callers wait on IsRunning before they read the grid. The
// second page holds the header of the recipe, and its own button saves it. What is shown hangs
// together by pointers: the rows refer to lines held by the run they were made from.
class TfrmReceteRota : public TPlanningForm {
public:
    explicit TfrmReceteRota(TComponent* owner);

    // clang-format off
    Ctl<TTabSheet> tsRecete{pcMain, "tsRecete", {.msg = 39874}};
    Ctl<TPanel> pnlSecenek{tsRecete, "pnlSecenek", {.align = alTop}};
    Ctl<TGroupBox> grpMamul{pnlSecenek, "grpMamul"};
    Ctl<TKorEdit> edtMamul{grpMamul, "edtMamul", {.label = 39851, .chars = 18, .max = 35, .button = "edtMamulBtn",
        .lookup = &Products}};
    Ctl<TKorEdit> edtYapKod{grpMamul, "edtYapKod", {.label = -2228, .chars = 18, .max = 15, .button = "edtYapKodBtn",
        .lookup = &Variants}};
    Ctl<TComboBox> cmbYukleme{grpMamul, "cmbYukleme", {.label = 39852, .chars = 26, .change = ON(cmbYuklemeChange)}};
    Ctl<TGroupBox> grpRecete{pnlSecenek, "grpRecete"};
    // Empty, with the work order empty too, asks for the usual recipe; 3 asks for alternative 3.
    // The wish carries it as a number, where 0 stands for none.
    Ctl<TKorEdit> edtAltNo{grpRecete, "edtAltNo", {.label = 39853, .chars = 6, .max = 4}};
    Ctl<TKorEdit> edtIsemri{grpRecete, "edtIsemri", {.label = 39854, .chars = 16, .max = 15, .button = "edtIsemriBtn",
        .lookup = &WorkOrders}};
    Ctl<TKorEdit> edtRevNo{grpRecete, "edtRevNo", {.label = 39855, .chars = 16, .max = 15, .button = "edtRevNoBtn",
        .lookup = &Revisions}};
    Ctl<TGroupBox> grpGetir{pnlSecenek, "grpGetir"};
    Ctl<TKorEdit> edtKonfig{grpGetir, "edtKonfig", {.label = 39856, .chars = 10, .max = 9, .button = "edtKonfigBtn",
        .lookup = &Configurations}};
    Ctl<TCheckBox> chkTumSeviye{grpGetir, "chkTumSeviye", {.msg = 39857}};
    Ctl<TCheckBox> chkUretimPlani{grpGetir, "chkUretimPlani", {.msg = 39858}};
    Ctl<TKorBitButton> btnGetir{grpGetir, "btnGetir", {.msg = 39859, .click = ON(btnGetirClick)}};

    Ctl<TKorvanCxGrid> grdRecete{tsRecete, "grdRecete", {.align = alClient}};
    // The tree starts 330 wide at the right edge. The splitter has the same alignment, and the
    // grid, as alClient, takes the width that is left.
    Ctl<TTreeView> tvRota{tsRecete, "tvRota", {.at = {0, 0, 330, 100}, .align = alRight}};
    Ctl<TSplitter> splRota{tsRecete, "splRota", {.align = alRight}};
    Ctl<TPanel> pnlKomut{tsRecete, "pnlKomut", {.align = alBottom}};
    Ctl<TKorBitButton> btnKalemSil{pnlKomut, "btnKalemSil", {.msg = 39882, .click = ON(btnKalemSilClick)}};
    Ctl<TKorBitButton> btnReceteyeAl{pnlKomut, "btnReceteyeAl", {.msg = 39883, .click = ON(btnReceteyeAlClick)}};
    Ctl<TKorBitButton> btnReceteSil{pnlKomut, "btnReceteSil", {.msg = 39884, .click = ON(btnReceteSilClick)}};
    // Shares its handler with btnReceteSil, which therefore has to look at the sender to know
    // which of the two was pressed.
    Ctl<TKorBitButton> btnTumReceteSil{pnlKomut, "btnTumReceteSil", {.msg = 39885, .click = ON(btnReceteSilClick)}};

    Ctl<TTabSheet> tsUst{pcMain, "tsUst", {.msg = 39877}};
    Ctl<TGroupBox> grpUst{tsUst, "grpUst"};
    // Counted in the unit of cmbBirim, while the table keeps pieces: with 3 KG to 10 pieces, 4 KG
    // is stored as 13.333.
    Ctl<TKorEdit> edtToplam{grpUst, "edtToplam", {.label = 39878, .chars = 10, .max = 15, .nds = ndstMiktar}};
    Ctl<TComboBox> cmbBirim{grpUst, "cmbBirim", {.label = 39879, .chars = 8}};
    Ctl<TCheckBox> chkOtoRec{grpUst, "chkOtoRec", {.msg = 39880}};
    Ctl<TKorBitButton> btnUstKaydet{grpUst, "btnUstKaydet", {.msg = 27581, .click = ON(btnUstKaydetClick)}};
    // clang-format on

protected:
    void FormCreate(TComponent* sender) override;
    void DoShow() override;

private:
    struct TWish {  // what is loaded, and how
        int Yukleme = 0, AltRecNo = 0, ConfigID = 0;
        QString Mamul, YapKod, Isemri, RevNo, Options;
    };
    template <class F> friend void JsonFields(TWish& wish, F&& field);
    struct TLoaded {  // the recipes of a run know its codes
        // The engine is given ids while it is built, so ids has to be declared before it: members
        // are initialised in the order of their declaration.
        explicit TLoaded(const TCapacityOptions& options) : engine(ids, options, true) {}
        TTextIds ids;
        TCapacityReceteGetirEngine engine;
        TReceteKey recipe;
    };
    struct TLoading;
    // TLoading is only declared here. That is enough to declare a static array of it, but the type
    // must be complete where the array is defined.
    static const std::array<TLoading, 10> Loadings;
    static const TPickerDef Products, Variants, WorkOrders, Revisions, Configurations;
    // Static, so it can use nothing of the form: whatever a run needs has to be in the wish. The
    // result belongs to the caller.
    static std::unique_ptr<TLoaded> Load(const TWish& wish);

    TWish Wish() const;
    void ShowWish(const TWish& wish);
    void Fetch(const QString& done = {});  // what has been done before
    void ShowRecipe();
    void ShowRoutes();
    void ShowHeader();
    // The unused argument lets it serve as an event handler and be called without a sender as
    // well.
    void ShowCommands(TComponent* = nullptr);
    // A key counts only within its own table, and the rows can come from the usual recipe, an
    // alternative or a work order; hence the table is part of the question.
    std::vector<int> ChosenLines(TInckeynoSource table) const;  // keys of the rows that are marked
    bool Confirmed(const QString& question) const;

    void cmbYuklemeChange(TComponent*);
    void btnGetirClick(TComponent*) { Fetch(); }
    void btnUstKaydetClick(TComponent*);
    void btnKalemSilClick(TComponent*);
    void btnReceteyeAlClick(TComponent*);
    void btnReceteSilClick(TComponent* button);

    QString ShownTotal() const;
    // The number stands beside the text because a shown total can be a rounded form of it.
    struct TTotal {  // for how many products the recipe is
        TUnitRatios units;
        double pieces = 1;
        QString shown;
    } total;
    bool ownRecipe = true;  // a variant without one shows that of its product
    // Two owners, so that one run can be filled while the rows still point into the other. The
    // rows are declared after both and are thus destroyed first, before the lines that they refer
    // to.
    std::unique_ptr<TLoaded> loaded, loading;
    TWish shown;
    TReceteSatirlari rows;
};
