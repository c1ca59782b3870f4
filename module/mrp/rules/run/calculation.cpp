/*
 * Nets the stocks level by level and turns their needs into rows, proposals and further needs.
 * Hesapla makes one TCalculation and calls Run, which checks the recipes, enters the plan lines as
 * the first needs and then goes down the levels. NetDay adds the row of a day and, for a product,
 * has Produce and Explode enter the needs of its materials, which lie on a later level and so are
 * complete when their turn comes. Lines that choose materials by balance wait in choices until
 * Choose settles them, just before the first level they can touch.
 */
#include "module/mrp/rules/run/calculation.h"
#include "module/core/format/dates.h"
#include "module/core/messages/catalogue.h"
#include "module/mrp/rules/run/choice_balances.h"
#include "module/mrp/rules/run/proposals.h"
#include "platform/base/errors.h"
#include <ranges>
#include <set>

namespace mrp {

namespace {

struct TChoice {  // a line that takes materials by what there is of them
    TUretim production;
    // Points into the list behind recipes, which must not change any more once CheckRecipes is
    // done.
    const THamMadde* line;
};

class TCalculation {
public:
    TCalculation(const TGirdi& Girdi, const TPlanTakvimleri& Takvimler, const TTextIds& Ids);
    TSonuc Run(const std::function<void()>& goOn);

private:
    void CheckRecipes();
    void EnterPlan();
    void Choose(std::vector<TChoice> choices);
    void Net(int stock);
    void NetDay(TStokNetleme& netting, int stock, TIhtiyaclar needs);
    void Produce(const TSecilenler& chosen, TIhtiyaclar needs, const std::vector<double>& receipts);
    void Explode(const TUretim& production);
    void Enter(const std::vector<TMalzeme>& materials, const TUretim& production);
    int FirstLevel(const TRecete& recipe, const THamMadde& line) const;
    QString Name(int stock) const;

    const TGirdi& input;
    const TTextIds& ids;
    const TStokSirasi order;
    const TSaticiSecimi suppliers;
    std::vector<TRecete> openRecipes;  // without the lines that close loops, when there are any
    const std::vector<TRecete>* recipes;
    TIhtiyacListesi needs;
    std::vector<std::vector<TChoice>> choices;  // by the level before which they are made
    // Has to be declared before details, which keeps a reference to result.MRP from the
    // constructor on.
    TSonuc result;
    TDetaylar details;
    TOneriler proposals;
};

TCalculation::TCalculation(const TGirdi& Girdi, const TPlanTakvimleri& Takvimler, const TTextIds& Ids)
    : input(Girdi), ids(Ids), order(Girdi), suppliers(Girdi.Ayarlar, Takvimler, Ids), recipes(&Girdi.Receteler),
      needs(Girdi), choices(order.Seviyeler().size()), details(Girdi, result.MRP), proposals(Girdi, suppliers, details)
{}

TSonuc TCalculation::Run(const std::function<void()>& goOn)
{
    CheckRecipes();
    EnterPlan();
    for (size_t level = 0; level < order.Seviyeler().size(); level++) {
        // Comes before the stocks of the level are netted, because it still adds needs to them.
        Choose(std::move(choices[level]));
        for (int stock : order.Seviyeler()[level]) {
            goOn();
            Net(stock);
        }
    }
    result.Detail = details.Al();
    result.MrpSip = proposals.Al();
    // A member is not moved by a plain return. Run leaves the object emptied, so it serves for one
    // run.
    return std::move(result);
}

QString TCalculation::Name(int stock) const
{
    const TStockKey& key = input.Stoklar[size_t(stock)].Stok;
    return key.variant ? ids.Text(key.stock) + " / " + ids.Text(key.variant) : ids.Text(key.stock);
}

void TCalculation::CheckRecipes()
{
    for (const TStokSirasi::TDongu& loop : order.Donguler())
        result.Uyarilar.push_back(Msg(39200, "The recipe of %1 contains %2").arg(Name(loop.Mamul), Name(loop.Ham)));
    std::set<std::pair<int, int>> told;  // orders can have a recipe of the same product each
    for (const TRecete& recipe : input.Receteler)
        for (const THamMadde& line : recipe.Hammaddeler)
            for (const TAlternatifMadde& other : line.Alternatifler)
                if (BirimKarsiligi(line, other) <= 0 && told.emplace(recipe.Mamul, other.Stok).second)
                    result.Uyarilar.push_back(
                        Msg(39201, "In the recipe of %1 the quantity").arg(Name(recipe.Mamul), Name(other.Stok)));
    // Without loops recipes goes on pointing at the list in the input, and nothing is copied.
    if (order.Donguler().empty())
        return;

    openRecipes = input.Receteler;
    recipes = &openRecipes;
    for (TRecete& recipe : openRecipes) {
        const auto closes = [&](int part) {
            return part >= 0 && order.DonguKapatir(PlanStogu(input, recipe.Mamul), PlanStogu(input, part));
        };
        for (THamMadde& line : recipe.Hammaddeler) {
            // The line is emptied, not erased: Revizyon holds indexes into Hammaddeler, which
            // would shift. Its other materials can still be used.
            if (closes(line.Stok))
                line.Stok = -1;
            std::erase_if(line.Alternatifler, [&](const TAlternatifMadde& other) { return closes(other.Stok); });
        }
    }
}

void TCalculation::EnterPlan()
{
    // The index counts skipped lines too, since Ust.Plan has to be the place in input.Plan. A line
    // of quantity 0 enters only for a stock with ASGARI_STOK above 0, so that there is a day on
    // which to net it. The test for a negative Stok stands first, as Stok is used as an index
    // after it.
    for (int i = 0; const TPlanSatiri& line : input.Plan) {
        const int index = i++;
        if (line.Stok < 0 || line.Miktar < 0 || (line.Miktar == 0 && input.Stoklar[size_t(line.Stok)].ASGARI_STOK <= 0))
            continue;
        const bool fromStock = input.Ayarlar.MamulKontrol || line.BAKIYE_KONTROL;
        needs.Ekle({.Stok = line.Stok,
            .Recete = line.Recete,
            .Tarih = line.Tarih,
            .Miktar = line.Miktar,
            .StoktanDus = fromStock,
            .DepoSayilir = fromStock,
            .Ust = {.Plan = index}});
    }
}

// ---- A stock

void TCalculation::Net(int stock)
{
    const std::vector<TIhtiyac> all = needs.Al(stock);
    // One netting serves all days of the stock and carries what is left from each day to the next,
    // so the days have to come in order.
    TStokNetleme netting(input.Stoklar[size_t(stock)], DepodanBaslar(all), input.Ayarlar, suppliers);
    const size_t firstRow = result.MRP.size();
    GunGun(all, [&](TIhtiyaclar day) {
        try {
            NetDay(netting, stock, day);
        } catch (const std::exception& cause) {
            // The cause alone would not tell which stock and which day it happened on.
            const QStringList lines{Msg(39203, "The needs cannot be summed up."), Name(stock),
                DateText(day[0].Tarih.startOfDay()), "INSERT", cause.what()};
            RaiseWarning(lines.join("\r\n"));
        }
    });

    // Only the first need with a new revision leaves a note, so a stock gets it on one row at
    // most. The search starts at firstRow, as other stocks have rows of the same day.
    const auto revised = std::ranges::find_if(all, &TIhtiyac::YeniRevizyon);
    if (revised == all.end())
        return;
    const auto row = std::find_if(result.MRP.begin() + ptrdiff_t(firstRow), result.MRP.end(),
        [&](const TMRP& day) { return day.Tarih == revised->Gun; });
    row->Aciklama += (row->Aciklama.isEmpty() ? "" : " / ") + Msg(39202, "A new revision holds");
}

// Takes a day through its steps: carry over, cover the needs, share out the receipts, close, store
// the row, propose, and explode. Produce and the proposals look the row up at the end of
// result.MRP, so it has to be stored before them.
void TCalculation::NetDay(TStokNetleme& netting, int stock, TIhtiyaclar day)
{
    TMRP row = netting.Devir(day[0].Gun);
    row.Stok = stock;
    const TSecilenler chosen = netting.Karsila(row, Topla(day));
    const double received = Toplam(chosen);

    // Only who is served by several recipes, or not by a work order of its own, has to know who gets what.
    const auto differs = [&](const TIhtiyac& need) {
        return need.Recete != day[0].Recete || need.IsPlan() != day[0].IsPlan();
    };
    // Stays empty when all needs of the day have one recipe and are of one kind. Then day[0]
    // speaks for all of them, here and in Produce.
    std::vector<double> receipts;
    if (std::ranges::any_of(day, differs))
        receipts = Paylastir(netting, row, received, day);
    // The part of the receipts that serves plan lines. With 30 of 40 received for a plan line and
    // 10 for a product's material it is 0.75. Without receipts the kind of the first need decides,
    // which also avoids a division by 0.
    double forPlan = day[0].IsPlan() ? 1 : 0;
    if (!receipts.empty() && received > 0) {
        forPlan = 0;
        for (size_t i = 0; i < day.size(); i++)
            forPlan += day[i].IsPlan() ? receipts[i] / received : 0;
    }
    // Called once for each row and in the order of the rows, as details finds those of a row by
    // its number.
    if (input.Ayarlar.IsDetayli())
        details.Ekle(netting, row, received, day);

    netting.Kapat(row, chosen);
    // Needs can be netted on a later day than their own. The row then names the earliest date: a
    // need of 3 May netted on 10 May leaves 3 May as the note. This sets the text, so Net adds its
    // own only afterwards.
    const QDate earliest = std::ranges::min(day, {}, &TIhtiyac::Tarih).Tarih;
    if (earliest < row.Tarih)
        row.Aciklama = DateText(earliest.startOfDay());
    result.MRP.push_back(row);
    proposals.Ekle(row, chosen, forPlan,
        input.Ayarlar.IsDetayli() ? details.Gunun(int(result.MRP.size()) - 1) : std::span<const TDetail>());
    if (input.Stoklar[size_t(stock)].MAMULMU)
        Produce(chosen, day, receipts);
}

// ---- Its materials

// Work orders take the time of all that is made on the day. Subcontractors get the materials when they get the order.
void TCalculation::Produce(const TSecilenler& chosen, TIhtiyaclar day, const std::vector<double>& receipts)
{
    // The reference holds because nothing below adds rows: Explode only fills needs and choices.
    const TMRP& row = result.MRP.back();
    const TStokMas& stock = input.Stoklar[size_t(row.Stok)];
    const auto [first, last] = std::ranges::minmax(day | std::views::transform(&TIhtiyac::Tarih));
    const double openWorkOrders = row.DevIsEm, made = row.BugunIsemGiris;
    const TUretim production{.Satir = int(result.MRP.size()) - 1, .Plan = day[0].Ust.Plan};

    // by recipe, and its share of the day's receipts
    std::vector<std::pair<int, double>> shares;
    // Open work orders count for the first need, as in TDetaylar. With receipts of 30 and 10 and
    // 10 in open work orders, all is 50 and the shares are 40 / 50 = 0.8 and 10 / 50 = 0.2. Needs
    // with the same recipe are added up, so each recipe is exploded once.
    const double all = Toplam(chosen) + openWorkOrders;
    for (size_t i = 0; i < receipts.size() && all > 0; i++) {
        const double share = (receipts[i] + (i == 0 ? openWorkOrders : 0)) / all;
        const auto known = std::ranges::find(shares, day[i].Recete, &std::pair<int, double>::first);
        if (known == shares.end())
            shares.emplace_back(day[i].Recete, share);
        else
            known->second += share;
    }
    // No shares were worked out, so the recipe of the first need takes the whole quantity.
    if (shares.empty())
        shares.emplace_back(day[0].Recete, 1);

    // Materials are needed for the earliest need of the day, but which recipe lines are valid is
    // judged by the begin for the last one. A quantity of 200 with a share of 0.5 and a
    // FORMUL_TOPLAMI of 100 gives a Miktar of 1; a total of 0 or less counts as 1. A recipe below
    // 0 means there is none to explode.
    const auto explode = [&](double quantity, auto beginFor) {
        const QDate begin = beginFor(first);
        const QDate lastBegin = first == last ? begin : beginFor(last);
        for (const auto& [recipe, share] : shares) {
            TUretim each = production;
            each.Recete = recipe;
            each.Miktar = quantity * share / (stock.FORMUL_TOPLAMI > 0 ? stock.FORMUL_TOPLAMI : 1);
            each.Tarih = begin;
            each.ReceteTarihi = lastBegin;
            if (recipe >= 0 && each.Miktar > 0)
                Explode(each);
        }
    };
    if (made > 0)
        explode(made, [&](QDate needed) { return suppliers.UretimBaslangici(stock, needed, made); });
    // Each subcontractor is exploded alone, because the begin depends on the supplier and on the
    // quantity ordered there.
    for (const TSecilen& each : chosen)
        if (each.Cari->Fason && !each.Cari->SipIsEmri)
            explode(each.Miktar, [&](QDate needed) {
                const QDate loaded = suppliers.YuklemeTarihi(stock, *each.Cari, needed);
                return suppliers.HaberTarihi(stock, *each.Cari, loaded, each.Miktar);
            });
}

void TCalculation::Explode(const TUretim& production)
{
    const TRecete& recipe = (*recipes)[size_t(production.Recete)];
    for (const THamMadde& line : recipe.Hammaddeler) {
        if (!GecerliMi(line, production.ReceteTarihi))
            continue;
        // A line that does not look at balances can enter its needs at once. The others are put
        // off, as what is left is known only when all products that use these materials are
        // netted. A level of -1 means that no candidate is netted, and the line is dropped.
        if (!BakiyeyeBakar(line))
            Enter(MalzemeleriBul(recipe, line, production.Miktar), production);
        else if (const int level = FirstLevel(recipe, line); level >= 0)
            choices[size_t(level)].push_back({production, &line});
    }
}

void TCalculation::Enter(const std::vector<TMalzeme>& materials, const TUretim& production)
{
    for (const TMalzeme& material : materials)
        if (material.Miktar != 0)
            needs.Ekle({.Stok = material.Stok,
                .Recete = material.Recete,
                .Tarih = production.Tarih,
                .Miktar = material.Miktar,
                .DepoSayilir = input.Ayarlar.BakiyeKontrol,
                .YeniRevizyon = material.YeniRevizyon,
                .Ust = production});
}

// ---- Materials that can stand in for each other

// The level of the first of them that is netted: by then all their products are.
int TCalculation::FirstLevel(const TRecete& recipe, const THamMadde& line) const
{
    int first = -1;
    const auto look = [&](int stock) {
        // A variant planned with its family is netted under that record, so the level is looked up
        // there. With candidates on levels 4, 2 and 3 the result is 2.
        const int level = stock < 0 ? -1 : order.Seviye(PlanStogu(input, stock));
        if (level >= 0 && (first < 0 || level < first))
            first = level;
    };
    const auto lookAt = [&](const THamMadde& each) {
        look(each.Stok);
        for (const TAlternatifMadde& other : each.Alternatifler)
            look(other.Stok);
    };
    lookAt(line);
    // The line that Revizyon points to is another candidate, so its materials have to be open as
    // well.
    if (line.Revizyon >= 0)
        lookAt(recipe.Hammaddeler[size_t(line.Revizyon)]);
    return first;
}

// Whoever needs them earlier chooses first.
void TCalculation::Choose(std::vector<TChoice> open)
{
    if (open.empty())
        return;
    // Begins before BasTar count as BasTar. With BasTar on 10 May, begins on 3 and 8 May fall on
    // the same day and the plan order decides; full ties keep the order in which they were put
    // off.
    const auto dayOf = [&](const TChoice& choice) { return std::max(choice.production.Tarih, input.Ayarlar.BasTar); };
    std::ranges::stable_sort(
        open, {}, [&](const TChoice& choice) { return std::pair(dayOf(choice), choice.production.Plan); });
    // Made anew for each level and moved only forward, which the sorting above ensures.
    TSecimBakiyeleri balances(input, suppliers, needs);
    for (const TChoice& choice : open) {
        balances.GuneGec(dayOf(choice));
        const TRecete& recipe = (*recipes)[size_t(choice.production.Recete)];
        Enter(MalzemeleriBul(recipe, *choice.line, choice.production.Miktar, &balances), choice.production);
    }
}

}

TSonuc Hesapla(
    const TGirdi& Girdi, const TPlanTakvimleri& Takvimler, const TTextIds& ids, const std::function<void()>& Devam)
{
    return TCalculation(Girdi, Takvimler, ids).Run(Devam);
}

}  // namespace mrp
