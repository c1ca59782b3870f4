#include "module/mrp/rules/recipes/recipe_fetch.h"
#include "module/core/session/session.h"
#include "module/core/sql/text_range.h"
#include "module/mrp/rules/params/parameters.h"
#include "module/mrp/rules/params/rows.h"
#include "module/mrp/rules/recipes/sources.h"
#include "platform/ui/controls/tree_view.h"
#include <QElapsedTimer>

TCapacityReceteGetirEngine::TCapacityReceteGetirEngine(TTextIds& pIds, const TCapacityOptions& pOptions, bool Names)
    : ids(pIds), options(pOptions),
      levels(pIds,
          {.fReceteEngineOprBilType = pOptions.fReceteEngineOprBilType,
              .fReceteyeHammaddeGetir = pOptions.fReceteyeHammaddeGetir,
              .fRevizyonKontrol = pOptions.fRevizyonKontrol,
              .Gun = pOptions.fStartDate,
              .Names = Names}),
      routes(pIds, pOptions.fStartDate)
{}

// ---- What is loaded

namespace {
struct TStopwatch {
    explicit TStopwatch(double& pMilliseconds) : milliseconds(pMilliseconds) { timer.start(); }
    ~TStopwatch() { milliseconds = double(timer.nsecsElapsed()) / 1e6; }
    QElapsedTimer timer{};
    double& milliseconds;
};
}

void TCapacityReceteGetirEngine::InitializeEngine(const TProducts& selected) { InitializeEngineForMps(selected); }

void TCapacityReceteGetirEngine::InitializeEngineForMps(const TProducts& products)
{
    ReadUsual(products);
    ReadRoutes();
}

void TCapacityReceteGetirEngine::InitializeEngineForMrp()
{
    ReadPlanned(isStokUrm);
    ReadRoutes();
}

void TCapacityReceteGetirEngine::InitializeEngineForTest() { InitializeEngineForMrp(); }

void TCapacityReceteGetirEngine::InitializeEngineForMrpRecete()
{
    if (options.fForIsemriRec)
        ReadOpenWorkOrders(options.fBaslangicTarihiOncesiBelgelerDahilEdilsin ? QDate() : options.fStartDate);
    if (options.fForAltRec)
        ReadPlanned(isAltRec);
    ReadPlanned(isStokUrm);
    ReadConfigured();
}

void TCapacityReceteGetirEngine::InitializeEngineForDDMRP(const TProducts& products)
{
    ReadUsual(products);
    ReadConfigured();
}

void TCapacityReceteGetirEngine::InitializeEngineForIsEmriRec(const TProducts& selected)
{
    if (options.fForAltRec)
        ReadAlternatives(selected);
    ReadUsual(selected);
    ReadConfigured();
}

void TCapacityReceteGetirEngine::InitializeEngineForIsEmriParcalama(const TProducts& selected)
{
    if (options.fForIsemriRec)
        ReadWorkOrders(selected);
    ReadUsual(selected);
    ReadConfigured();
}

void TCapacityReceteGetirEngine::InitializeEngineForKarsilastirmaRaporu(const TProducts& products)
{
    if (options.fForIsemriRec)
        ReadWorkOrders(products);
    if (options.fForAltRec)
        ReadAlternatives(products);
    ReadUsual(products);
    ReadConfigured();
}

// All recipes by which the scheduled products can be made.
void TCapacityReceteGetirEngine::InitializeEngineForIUP(const TProducts& scheduled)
{
    if (options.fForIsemriRec)
        ReadOpenWorkOrders({});
    if (options.fForAltRec) {
        TProducts alternatives;
        QStringList codes;
        std::set<TStockKey> wanted;
        for (const TReceteKey& product : scheduled) {
            wanted.insert(product.product);
            codes += ids.Text(product.product.stock);
        }
        const auto result = Database().run(
            Sql("select distinct mamul_kodu, mamyapkod, alternatif_kodu from altrec where mamul_kodu in %1", codes)
                .toStdString());
        for (TRowReader row(*result); row.Next();) {
            const TStockKey product{row.Code(ids), row.Code(ids)};
            const int number = row.Whole();
            for (auto each = wanted.lower_bound({product.stock}); each != wanted.end() && each->stock == product.stock;
                 ++each)
                if (!product.variant || *each == product)
                    alternatives.push_back({.product = *each, .AltRecNo = number});
        }
        ReadAlternatives(alternatives);
    }
    ReadUsual(scheduled);
}

// ---- The passes. Recipes of work orders and alternatives come first: parts that they make as usual are read with the
// usual recipes.

static void Read(TReceteSeviyeleri& levels, TInckeynoSource table, const std::vector<TReceteKey>& recipes)
{
    std::vector<TReceteQueueItem> items;
    for (const TReceteKey& recipe : recipes)
        items.push_back({.recipe = recipe});
    levels.ReceteSeviyeGetir(table, std::move(items));
}

void TCapacityReceteGetirEngine::ReadUsual(const TProducts& products)
{
    const TStopwatch watch(RecetegetirInitilalizeMilisec);
    TProducts usual;
    for (const TReceteKey& recipe : products)
        usual.push_back({.product = recipe.product, .RevNo = options.fRevizyonKontrol ? recipe.RevNo : 0});
    Read(levels, isStokUrm, usual);
}

void TCapacityReceteGetirEngine::ReadAlternatives(const TProducts& products)
{
    TProducts alternatives;
    for (const TReceteKey& recipe : products)
        if (recipe.AltRecNo >= 1)
            alternatives.push_back({.product = recipe.product,
                .AltRecNo = recipe.AltRecNo,
                .RevNo = options.fRevizyonKontrol ? recipe.RevNo : 0});
    Read(levels, isAltRec, alternatives);
}

void TCapacityReceteGetirEngine::ReadWorkOrders(const TProducts& products)
{
    TProducts own;
    for (const TReceteKey& recipe : products)
        if (recipe.IsemriNo)
            own.push_back({.product = recipe.product, .IsemriNo = recipe.IsemriNo});
    Read(levels, isIsEmriRec, own);
}

void TCapacityReceteGetirEngine::ReadPlanned(TInckeynoSource table)
{
    const TStopwatch watch(RecetegetirInitilalizeMilisec);
    levels.ReceteSeviyeGetir(
        table, options.fUseMPSData ? ProductsOfSchedule() : ProductsOfPlan(TMRPPlants::Load(), options.fFABRIKA_KODU));
}

void TCapacityReceteGetirEngine::ReadOpenWorkOrders(QDate from)
{
    levels.ReceteSeviyeGetir(isIsEmriRec,
        ProductsOfWorkOrders(TMRPPlants::Load(),
            {.FabrikaKodu = options.fFABRIKA_KODU,
                .ReworklerDahil = InitMrpPar().ReworklerMGPyeDahilEt,
                .BasTar = from.isValid() ? from.startOfDay() : QDateTime()}));
}

void TCapacityReceteGetirEngine::ReadRoutes()
{
    const TStopwatch watch(RotaGetirInitializeMilisec);
    std::set<TStockKey> all = levels.Products();
    for (const auto& [recipe, lines] : levels.All())
        for (const TCapacityReceteKalem& line : lines)
            if (line.OprBil != 'O')
                all.insert(line.Part());  // that it has no routing is known, too
    TProducts recipes;
    for (const TStockKey& product : all)
        recipes.push_back({.product = product});
    routes.RotaBilgisiYukle(recipes);
}

void TCapacityReceteGetirEngine::ReadConfigured()
{
    configured.emplace(ids, options.fStartDate, options.fEndDate, options.fFABRIKA_KODU);
}

// ---- Recipes

// A work order or an alternative without a recipe of its own is made as usual, whatever the revision.
bool TCapacityReceteGetirEngine::Lines(TLineList& found, const TReceteKey& recipe, bool special) const
{
    const auto take = [&](const TReceteKey& key) {
        if (const auto* lines = levels.Find(key))
            for (const TCapacityReceteKalem& line : *lines)
                found.push_back(&line);
        return !found.empty();
    };
    TReceteKey without = recipe;
    if (take(recipe))
        return true;
    if (without.AltRecNo = 0; recipe.IsemriNo && take(without))
        return true;
    without = recipe;
    if (without.IsemriNo = 0; recipe.AltRecNo >= 1 && take(without))
        return true;
    const TReceteKey usual{.product = recipe.product};
    if (special || options.fTumSeviyeler)
        for (auto next = levels.All().lower_bound(usual); next != levels.All().end(); ++next) {
            TReceteKey inAnyRevision = next->first;
            inAnyRevision.RevNo = 0;
            if (inAnyRevision != usual)
                break;
            take(next->first);
        }
    return false;
}

void TCapacityReceteGetirEngine::ReceteGetir(TLineList& ResultList, const TReceteKey& recipe) const
{
    std::vector<TStockKey> branch;
    Explode(ResultList, recipe, recipe.AltRecNo >= 1 || recipe.IsemriNo, branch);
}

void TCapacityReceteGetirEngine::Explode(
    TLineList& ResultList, const TReceteKey& recipe, bool special, std::vector<TStockKey>& branch) const
{
    TLineList found;
    const bool ownRecipe = Lines(found, recipe, special) && (recipe.AltRecNo >= 1 || recipe.IsemriNo);
    ResultList.insert(ResultList.end(), found.begin(), found.end());
    branch.push_back(recipe.product);
    for (const TCapacityReceteKalem* line : found) {
        const bool goesOn = ownRecipe ? line->OtoRec : options.fTumSeviyeler && line->MamulMu;
        if (!goesOn || std::ranges::find(branch, line->Part()) != branch.end())
            continue;
        TReceteKey part{.product = line->Part(), .AltRecNo = line->BILESEN_ALTERNATIF_KODU, .RevNo = recipe.RevNo};
        if (recipe.IsemriNo) {
            part.IsemriNo = recipe.IsemriNo;
            part.UstReceteId = line->IncKeyNo;
        }
        Explode(ResultList, part, special, branch);
    }
    branch.pop_back();
}

// ---- Routings

static bool TakesOwnRecipe(const TCapacityOptions& options, const QString& workOrder)
{
    const bool leftOut = !options.fISEMHARIC1.isEmpty() || !options.fISEMHARIC2.isEmpty();
    return IsWithin(workOrder, {options.fISEMDAHIL1, options.fISEMDAHIL2})
        && !(leftOut && IsWithin(workOrder, {options.fISEMHARIC1, options.fISEMHARIC2}));
}

const TRota* TCapacityReceteGetirEngine::RotaGetir(const TReceteKey& recipe)
{
    TReceteKey wanted = recipe;
    if (wanted.IsemriNo && !TakesOwnRecipe(options, ids.Text(wanted.IsemriNo)))
        wanted.IsemriNo = 0;
    if (options.fKapasitePlanKaynakVeri == kpkRecete && !routes.IsKnown(wanted))
        routes.RotaBilgisiYukle({wanted});
    return routes.RotaGetir(wanted);
}

void TCapacityReceteGetirEngine::RotaGetirEkr(TStockKey product, TTreeView& RecView)
{
    const TRota* route = RecView.Items.Count() ? RotaGetir({.product = product}) : nullptr;
    if (!route)
        return;
    TTreeNode& last = RecView.Items[RecView.Items.Count() - 1];
    for (const TRotaAdimi& step : *route) {
        QString text;
        for (const TRotaOperasyonu& operation : step)
            text += QString("(%1,%2,%3) ")
                        .arg(ids.Text(operation.OpKodu), ids.Text(operation.OpNo), ids.Text(operation.MakineKodu));
        RecView.Items.AddChild(&last, text);
    }
}
