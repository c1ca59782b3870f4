/*
 * Shows the recipe and the routes of a product as a chosen loading of the engine sees them, and
 * lets the user change the recipe. Wish collects the fields, Load runs the engine on the worker's
 * thread into a fresh TLoaded, and ShowRecipe fills grid, routes and header from it. The rows
 * point into the loaded recipes, so the two are replaced together. Each change asks for the right
 * first, writes to the database and then fetches anew, so the screen shows what is stored and not
 * what was typed.
 */
#include "module/mrp/screens/recipes/recipe_form.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/bound_values.h"
#include "module/mrp/rules/params/json_fields.h"
#include "module/mrp/rules/recipes/recipe_changes.h"
#include "module/ui/framework/programs.h"
#include "platform/base/errors.h"
#include "platform/ui/loss_question.h"

static const TPrograms recipeProgram(
    440, {{30, 993, "Planlama_Mi", "ReceteVeRota__30__993", 39850, OpenProgram<TfrmReceteRota>}});

// Only products with a recipe or an alternative recipe are offered.
const TPickerDef TfrmReceteRota::Products{"STSABIT", {{"STOK_KODU", "#30174"}, {"STOK_ADI", "#30267"}}, "#39851",
    "STOK_KODU IN (SELECT MAMUL_KODU FROM STOKURM UNION SELECT MAMUL_KODU FROM ALTREC)"};
const TPickerDef TfrmReceteRota::Variants{"ESNYAPMAS", {{"YAPKOD", "#-2228"}, {"GEN_ACIK", "#-9105"}}, "#-2228"};
const TPickerDef TfrmReceteRota::WorkOrders{
    "ISEMRI", {{"ISEMRINO", "#39854"}, {"STOK_KODU", "#30174"}, {"TESLIM_TARIHI", "#39734"}}, "#39854"};
const TPickerDef TfrmReceteRota::Revisions{
    "SETNOTAR", {{"REVNO", "#39855"}, {"TARIH", "#30255"}, {"ACIKLAMA", "#-9105"}}, "#39855"};
const TPickerDef TfrmReceteRota::Configurations{"CONFIGBELGELIST",
    {{"CONFIGMAS_ID", "#39856"}, {"BELGE_NO", "#39730"}, {"BELGE_KONT", "#39731"}, {"BAZ_MAMUL_KODU", "#39851"}},
    "#39856", "BELGE_TIPI = '6'"};

// ---- How each run loads recipes

using TEngine = TCapacityReceteGetirEngine;
// One entry of the list of loadings. The last four flags tell which fields mean something to it:
// Wish leaves the others out, and cmbYuklemeChange disables them.
struct TfrmReceteRota::TLoading {
    int caption;
    void (*load)(TEngine& engine, const TEngine::TProducts& products);
    bool ofPlan, alternatives, workOrders, configured;  // all that a plan makes; and what else it knows
};

// The lambdas capture nothing and so fit the plain function pointer of TLoading. Those of a plan
// ignore the product, as the engine loads all that is planned and the rows are picked out
// afterwards.
#define OF_PRODUCTS(mode) [](TEngine& engine, const TEngine::TProducts& products) { engine.mode(products); }
#define OF_PLAN(mode) [](TEngine& engine, const TEngine::TProducts&) { engine.mode(); }
// The position is the index in cmbYukleme and is also what the remembered options store. A new
// loading belongs at the end: put in between, it would shift the choice users have saved.
const std::array<TfrmReceteRota::TLoading, 10> TfrmReceteRota::Loadings{{
    {39887, OF_PRODUCTS(InitializeEngineForKarsilastirmaRaporu), false, true, true, true},
    {39888, OF_PRODUCTS(InitializeEngine), false, false, false, false},
    {39701, OF_PRODUCTS(InitializeEngineForMps), false, false, false, false},
    {39889, OF_PLAN(InitializeEngineForMrpRecete), true, true, true, true},
    {39890, OF_PLAN(InitializeEngineForMrp), true, false, false, false},
    {39891, OF_PRODUCTS(InitializeEngineForDDMRP), false, false, false, true},
    {39892, OF_PRODUCTS(InitializeEngineForIsEmriRec), false, true, false, true},
    {39893, OF_PRODUCTS(InitializeEngineForIsEmriParcalama), false, false, true, true},
    {39894, OF_PRODUCTS(InitializeEngineForIUP), false, true, true, false},
    {39895, OF_PLAN(InitializeEngineForTest), true, false, false, false},
}};
#undef OF_PRODUCTS
#undef OF_PLAN

// One list of names for reading and writing. They are stored with the options of the users, so a
// renamed one no longer finds its value.
template <class F> void JsonFields(TfrmReceteRota::TWish& wish, F&& field)
{
    field("yukleme", wish.Yukleme);
    field("mamul", wish.Mamul);
    field("yapKod", wish.YapKod);
    field("altRecNo", wish.AltRecNo);
    field("isemriNo", wish.Isemri);
    field("revNo", wish.RevNo);
    field("configID", wish.ConfigID);
    field("options", wish.Options);
}

// Runs on the worker's thread and touches nothing but the object it makes. The ids in `recipe`
// mean something only together with the `ids` of the same object, which is why they travel as one.
// ConfigID is not needed here; it comes in when the rows are made.
std::unique_ptr<TfrmReceteRota::TLoaded> TfrmReceteRota::Load(const TWish& wish)
{
    auto loaded = std::make_unique<TLoaded>(TCapacityOptions::Deserialize(wish.Options));
    TTextIds& ids = loaded->ids;
    loaded->recipe = {.product = {ids.Of(wish.Mamul), ids.Of(wish.YapKod)},
        .AltRecNo = wish.AltRecNo,
        .IsemriNo = ids.Of(wish.Isemri),
        .RevNo = ids.Of(wish.RevNo)};
    // `at` throws if the number of the loading is beyond the table, rather than calling through a
    // wild pointer.
    Loadings.at(size_t(wish.Yukleme)).load(loaded->engine, {loaded->recipe});
    return loaded;
}

// ---- The form

TfrmReceteRota::TfrmReceteRota(TComponent* owner)
    : TPlanningForm(owner, "frmReceteRota", {.tag = 39850, .width = 1180, .height = 640, .catalogue = 1})
{}

void TfrmReceteRota::FormCreate(TComponent* sender)
{
    TPlanningForm::FormCreate(sender);
    for (const TLoading& each : Loadings)
        cmbYukleme->Items.Add(InvoiceText(each.caption));
    for (TKorEdit* number : {edtAltNo.get(), edtKonfig.get()})
        number->TypeOfField = taInteger;
    // A company without variants sees neither their field nor the button that deletes the recipes
    // of all variants.
    const bool variants = NeededSession().Company().EsnekYap;
    for (const char* part : {"edtYapKod", "edtYapKodBtn", "edtYapKod_L", "btnTumReceteSil"})
        static_cast<TControl*>(FindComponent(part))->SetVisible(variants);
    // The grid stays bound to this one vector, which is refilled in place and announced by
    // ApplyChanges.
    grdRecete->BindToList(rows);
    grdRecete->OnFocusedChanged = grdRecete->OnSelectionChanged = Method(this, &TfrmReceteRota::ShowCommands);
    ShowCommands();
}

// As the user left it; a newcomer sees what the company plans, or its first recipe.
void TfrmReceteRota::DoShow()
{
    TPlanningForm::DoShow();
    // The form may be shown again later; what is loaded or on its way then stays.
    if (loaded || IsRunning())
        return;
    // The default has to be set before the remembered fields are read, as a newcomer has none.
    TWish wish{.Options = TCapacityOptions{.fTumSeviyeler = true}.Serialize()};
    json_fields::ReadFields(wish, ParseJson(RememberedOptions()).toObject());
    // The smallest code on the schedule that has a recipe, otherwise the smallest code with a
    // recipe at all. If there is none either, the field stays empty and nothing is fetched.
    if (wish.Mamul.isEmpty())
        wish.Mamul = CachedRows(
            Database().run("select coalesce((select min(s.stok_kodu) from tblmpsmas s join tblstokurm r"
                           " on r.mamul_kodu = s.stok_kodu), (select min(mamul_kodu) from tblstokurm)) as mamul"))
                         .Text("MAMUL");
    ShowWish(wish);
    if (!wish.Mamul.isEmpty())
        Fetch();
}

// Takes from the form only what the chosen loading uses. An alternative number left in a disabled
// field, for example, does not get through: AltRecNo stays 0. Without a product it raises a
// warning, so callers get no further.
TfrmReceteRota::TWish TfrmReceteRota::Wish() const
{
    TWish wish{.Yukleme = std::max(cmbYukleme->ItemIndex(), 0),
        .Mamul = edtMamul->Text().trimmed(),
        .YapKod = edtYapKod->Text().trimmed()};
    if (wish.Mamul.isEmpty())
        RaiseWarning(Msg(39896, "Please enter the product."));
    const TLoading& loading = Loadings[size_t(wish.Yukleme)];
    if (loading.alternatives)
        wish.AltRecNo = edtAltNo->AsInteger();
    if (loading.workOrders)
        wish.Isemri = edtIsemri->Text().trimmed();
    if (loading.configured)
        wish.ConfigID = edtKonfig->AsInteger();
    wish.RevNo = edtRevNo->Text().trimmed();
    TCapacityOptions options;
    options.fUseMPSData = chkUretimPlani->Checked();
    options.fTumSeviyeler = chkTumSeviye->Checked();
    // Revisions are checked only when one is entered.
    options.fRevizyonKontrol = !wish.RevNo.isEmpty();
    options.fReceteEngineOprBilType = obtHepsi;
    options.fReceteyeHammaddeGetir = options.fForAltRec = options.fForIsemriRec = true;
    wish.Options = options.Serialize();
    return wish;
}

void TfrmReceteRota::ShowWish(const TWish& wish)
{
    const TCapacityOptions options = TCapacityOptions::Deserialize(wish.Options);
    // A remembered number may lie outside the list: with ten loadings, 12 becomes 9 and -1 becomes
    // 0.
    cmbYukleme->SetItemIndex(std::clamp(wish.Yukleme, 0, int(Loadings.size()) - 1));
    // Called directly so that the fields are enabled to match, whether or not setting the index
    // raises the event.
    cmbYuklemeChange(nullptr);
    edtMamul->SetText(wish.Mamul);
    edtYapKod->SetText(wish.YapKod);
    // Zero stands for no number and shows as an empty field.
    edtAltNo->SetText(wish.AltRecNo ? QString::number(wish.AltRecNo) : QString());
    edtIsemri->SetText(wish.Isemri);
    edtRevNo->SetText(wish.RevNo);
    edtKonfig->SetText(wish.ConfigID ? QString::number(wish.ConfigID) : QString());
    chkTumSeviye->SetChecked(options.fTumSeviyeler);
    chkUretimPlani->SetChecked(options.fUseMPSData);
}

void TfrmReceteRota::cmbYuklemeChange(TComponent*)
{
    // With nothing chosen the index is -1, which counts as the first loading, as in Wish.
    const TLoading& loading = Loadings.at(size_t(std::max(cmbYukleme->ItemIndex(), 0)));
    const std::tuple<TKorEdit*, const char*, bool> fields[] = {{edtAltNo, nullptr, loading.alternatives},
        {edtIsemri, "edtIsemriBtn", loading.workOrders}, {edtKonfig, "edtKonfigBtn", loading.configured}};
    for (const auto& [field, picker, used] : fields) {
        field->SetEnabled(used);
        if (picker)
            static_cast<TControl*>(FindComponent(picker))->SetEnabled(used);
    }
    chkUretimPlani->SetEnabled(loading.ofPlan);
}

// ---- What is shown

void TfrmReceteRota::Fetch(const QString& done)
{
    // Read here, in the thread of the form, and copied into both lambdas, so typing or a further
    // change cannot alter a running load. The result goes to `loading` first: if the work fails or
    // is cancelled, `loaded` and the rows on the screen remain as they were.
    const TWish wish = Wish();
    Run(
        Msg(39897, "The recipe is read ..."), [this, wish] { loading = Load(wish); },
        [this, wish, done] {
            shown = wish;
            rows.clear();  // they point into the former recipes
            loaded = std::move(loading);
            ShowRecipe();
            // A product without lines is not remembered, so the screen does not open with an empty
            // grid the next time.
            if (!rows.empty())
                RememberOptions(json_fields::WrittenFields(wish).Text());
            // Comes last, since ShowRecipe puts its own text, the count of lines, into the same
            // label.
            if (!done.isEmpty())
                Tell(done);
        });
}

void TfrmReceteRota::ShowRecipe()
{
    rows = RecipeRows(loaded->engine, loaded->ids, loaded->recipe, shown.ConfigID);
    // Rows without a Kalem get their name from the stock card, with one query for each.
    for (const auto& row : rows)
        if (!row->Kalem)  // recipes know nothing of extra parts
            row->Ad =
                CachedRows(Database().run("select stok_adi from stsabit where stok_kodu = $1", {TextCell(row->Kod)}))
                    .Text("STOK_ADI");
    // The column of variants appears only if at least one row has one, that of the order only for
    // a configuration.
    OfferColumns(
        *grdRecete, {"YapKod"}, std::ranges::any_of(rows, [](const auto& row) { return !row->YapKod.isEmpty(); }));
    OfferColumns(*grdRecete, {"Siparisteki"}, shown.ConfigID != 0);
    grdRecete->ClearSelection();
    grdRecete->ApplyChanges();
    grdRecete->FocusRow(0);
    ShowRoutes();
    ShowHeader();
    ShowCommands();
    const bool ofPlan = Loadings.at(size_t(shown.Yukleme)).ofPlan;
    Tell(!rows.empty() ? Msg(39739, "%1 lines").arg(rows.size())
            : ofPlan   ? Msg(39898, "The plan does not make %1").arg(shown.Mamul)
                       : Msg(39899, "%1 has no recipe").arg(shown.Mamul));
}

// Of the product, and of each of its parts that is made.
void TfrmReceteRota::ShowRoutes()
{
    const TTextIds& ids = loaded->ids;
    std::vector<TStockKey> products{loaded->recipe.product};
    // Operations, marked 'O', and bought parts have no route to show. The count keeps a part that
    // is used in several places from being listed again.
    for (const auto& row : rows)
        if (row->Kalem && row->Kalem->MamulMu && row->Kalem->OprBil != 'O'
            && std::ranges::count(products, row->Kalem->Part()) == 0)
            products.push_back(row->Kalem->Part());
    tvRota->Items.Clear();
    for (const TStockKey& product : products) {
        // The heading goes in first; the engine then adds the route of that product to the same
        // tree.
        tvRota->Items.Add((ids.Text(product.stock) + ' ' + ids.Text(product.variant)).trimmed());
        loaded->engine.RotaGetirEkr(product, *tvRota);
    }
    tvRota->FullExpand();
}

void TfrmReceteRota::ShowHeader()
{
    // The function gives the variant whose recipe applies to the one asked for. OWN is set only if
    // both are the same; otherwise the header belongs to another variant, and ownRecipe keeps its
    // recipe from being deleted or saved from here.
    const CachedRows card(Database().run(
        "select s.stok_adi, s.olcu_br1, s.olcu_br2, s.olcu_br3, s.pay_1, s.payda_1, s.pay2, s.payda2, e.formul_toplami,"
        " e.uret_olcu_br, e.otorec, case when k_recipe_variant($1, $2) = coalesce($2, '') then 'E' end own"
        " from stsabit s left join tblesnstmas e on e.stokkodu = s.stok_kodu"
        " and coalesce(e.yapkod, '') = k_recipe_variant($1, $2) where s.stok_kodu = $1",
        {TextCell(shown.Mamul), TextCell(shown.YapKod)}));
    grpUst->SetCaption(QStringList{shown.Mamul, shown.YapKod, card.Text("STOK_ADI")}.join("  ").simplified());
    cmbBirim->Items.Clear();
    for (const char* unit : {"OLCU_BR1", "OLCU_BR2", "OLCU_BR3"})
        if (!card.Text(unit).isEmpty())
            cmbBirim->Items.Add(card.Text(unit));
    // The unit is stored from 1, the list counts from 0. With two units, 2 selects index 1, and a
    // missing value or 0 becomes 1 and so index 0.
    cmbBirim->SetItemIndex(std::clamp(card.Integer("URET_OLCU_BR"), 1, std::max(cmbBirim->Items.Count(), 1)) - 1);
    // A total that is missing or not positive counts as one piece.
    total = {.units = {card.Float("PAY_1"), card.Float("PAYDA_1"), card.Float("PAY2"), card.Float("PAYDA2")},
        .pieces = card.Float("FORMUL_TOPLAMI") > 0 ? card.Float("FORMUL_TOPLAMI") : 1};
    edtToplam->SetFloat(OlcuBirimiCevir(total.units, 1, cmbBirim->ItemIndex() + 1, total.pieces));
    // Taken after both controls are set: btnUstKaydetClick compares with it to learn whether the
    // user changed anything.
    total.shown = ShownTotal();
    chkOtoRec->SetChecked(card.IsOn("OTOREC"));
    ownRecipe = card.IsOn("OWN");
}

// ---- Changes

QString TfrmReceteRota::ShownTotal() const { return edtToplam->Text() + ' ' + cmbBirim->Text(); }

// Keys of the selected rows, or of the focused one if none is selected, limited to lines that come
// from the given table. The result may be empty, as rows without a Kalem or from elsewhere drop
// out.
std::vector<int> TfrmReceteRota::ChosenLines(TInckeynoSource table) const
{
    std::vector<int> keys;
    std::vector<int> chosen = grdRecete->SelectedRecords();
    if (chosen.empty())
        chosen = {grdRecete->FocusedRecord()};
    for (const int rec : chosen)
        if (const auto* row = grdRecete->GetItem<TReceteSatiri>(rec);
            row && row->Kalem && row->Kalem->InckeynoSource == table)
            keys.push_back(row->Kalem->IncKeyNo);
    return keys;
}

void TfrmReceteRota::ShowCommands(TComponent*)
{
    // Deleting takes exactly one line, while any number from one up can be taken over from an
    // alternative.
    btnKalemSil->SetEnabled(ChosenLines(isStokUrm).size() == 1);
    btnReceteyeAl->SetEnabled(!ChosenLines(isAltRec).empty());
    // An alternative or a work order may show its own lines in the place of the recipe that would go.
    const bool hasRecipe = std::ranges::any_of(rows, [&](const auto& row) {
        // Evaluated only for existing rows, so `loaded` is set by then, although this method also
        // runs before the first load.
        return row->Kalem && row->Kalem->InckeynoSource == isStokUrm
            && row->Kalem->Mamul_Kodu == loaded->recipe.product.stock;
    });
    btnReceteSil->SetEnabled(hasRecipe && ownRecipe);
    btnTumReceteSil->SetEnabled(hasRecipe);
    btnUstKaydet->SetEnabled(loaded && ownRecipe);
}

bool TfrmReceteRota::Confirmed(const QString& question) const
{
    return ShowMessageDialog(question, mkYesNoLoss) == mrYes;
}

void TfrmReceteRota::btnKalemSilClick(TComponent*)
{
    NeedRight(poDelete);
    // The button is enabled only with one such line chosen, so there is a first key and a row that
    // holds it.
    const int line = ChosenLines(isStokUrm).at(0);
    const auto row = std::ranges::find_if(
        rows, [&](const auto& each) { return each->Kalem && each->Kalem->IncKeyNo == line; });
    // The row is used before Fetch, whose follow-up clears the rows.
    if (!Confirmed(Msg(39886, "Delete %1 from the recipe of %2?").arg((*row)->Kod, (*row)->MamulKodu)))
        return;
    ReceteKalemSil(line);
    Fetch();
}

void TfrmReceteRota::btnReceteSilClick(TComponent* button)
{
    NeedRight(poDelete);
    // Both delete buttons come here; the sender decides whether one variant or all of them go.
    const bool inAllVariants = button == btnTumReceteSil;
    const QString question = inAllVariants
        ? Msg(39717, "Delete the recipes of all variants of %1?")
        : Msg(39876, "Delete the whole recipe of %1?");
    if (!Confirmed(question.arg((shown.Mamul + (inAllVariants ? QString() : ' ' + shown.YapKod)).trimmed())))
        return;
    // Goes by what is shown, not by the fields, where another product may have been typed since.
    ReceteSil(shown.Mamul, shown.YapKod, inAllVariants);
    Fetch();
}

void TfrmReceteRota::btnReceteyeAlClick(TComponent*)
{
    NeedRight(poRecord);
    ReceteKalemleriKaydet(ChosenLines(isAltRec));
    Fetch(Msg(39744, "Saved."));
}

void TfrmReceteRota::btnUstKaydetClick(TComponent*)
{
    NeedRight(poChange);
    // The unit is part of the compared text, so choosing another unit counts as a change too, and
    // the number is then read in that unit. If nothing changed, the exact total is written back:
    // one piece shown as 0,33 of a unit of three would otherwise return as 0,99.
    const bool typed = ShownTotal() != total.shown;
    KaydetUstBilgiler({.MamKod = shown.Mamul,
        .MamYapKod = shown.YapKod,
        .ReceteToplami =
            typed ? OlcuBirimiCevir(total.units, cmbBirim->ItemIndex() + 1, 1, edtToplam->AsFloat()) : total.pieces,
        .OtoRec = chkOtoRec->Checked() ? "E" : "H",
        .OlcuBr = cmbBirim->Text()});
    Fetch(Msg(39744, "Saved."));
}
