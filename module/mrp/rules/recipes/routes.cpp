/*
 * Loads the operations of recipes, spreads each over the machines of its station and keeps the
 * resulting routings in memory. RotaBilgisiYukle narrows the keys, reads what is missing through
 * TReceteSeviyeleri and lets RotaOf build the steps; RotaGetir then only looks them up. Both use
 * StokRotaKey, so that a routing is found under the key it was wanted by. Machines are read once
 * and must be there before RotaOf runs, or stations would seem to have none.
 */
#include "module/mrp/rules/recipes/routes.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/mrp/rules/params/rows.h"
#include "platform/base/errors.h"

static constexpr double SecondsOfDay = 86400;  // a subcontractor works on what he has all day

// One of the three tells which routing is meant: the work order before the alternative, and that before the revision.
static TReceteKey StokRotaKey(TReceteKey recipe)
{
    // The parent recipe makes no difference to a routing, so requests that differ only in it share
    // one entry.
    recipe.UstReceteId = 0;
    if (recipe.IsemriNo)
        recipe.AltRecNo = 0;
    // With a work order, alternative 2 and revision 3 given, only the work order remains in the
    // key.
    if (recipe.IsemriNo || recipe.AltRecNo >= 1)
        recipe.RevNo = 0;
    return recipe;
}

// Looks at the exact key and not at the usual routing that RotaGetir falls back to; an entry
// without steps counts as known.
bool TRotalar::IsKnown(const TReceteKey& recipe) const { return routes.contains(StokRotaKey(recipe)); }

const TRota* TRotalar::RotaGetir(const TReceteKey& recipe) const
{
    // An own routing without steps does not count, and the usual one is tried. The pointer stays
    // good as long as this object, because entries are neither erased nor replaced.
    if (const auto own = routes.find(StokRotaKey(recipe)); own != routes.end() && !own->second.empty())
        return &own->second;
    for (const TStockKey& product : {recipe.product, TStockKey{recipe.product.stock, 0}})
        if (const auto usual = routes.find({product}); usual != routes.end())
            return &usual->second;
    return nullptr;
}

void TRotalar::RotaBilgisiYukle(const std::vector<TReceteKey>& recipes)
{
    // A set, as several recipes can shrink to the same key and should be read once.
    std::set<TReceteKey> wanted;
    for (const TReceteKey& recipe : recipes)
        if (!IsKnown(recipe))
            wanted.insert(StokRotaKey(recipe));
    if (wanted.empty())
        return;
    ReadMachines();
    // fRevizyonKontrol holds for a whole fetch, so recipes with a revision need a pass of their
    // own.
    for (const bool revisions : {false, true}) {
        TReceteSeviyeleri lines(ids,
            {.fReceteEngineOprBilType = obtOperasyon,
                .fRevizyonKontrol = revisions,
                .Gun = day,
                .OneLevel = true,
                .Names = false});
        std::vector<TReceteQueueItem> ofTable[3];  // by TInckeynoSource
        for (const TReceteKey& recipe : wanted)
            if ((recipe.RevNo != 0) == revisions)
                ofTable[recipe.IsemriNo        ? isIsEmriRec
                        : recipe.AltRecNo >= 1 ? isAltRec
                                               : isStokUrm]
                    .push_back({.recipe = recipe});
        for (const TInckeynoSource table : {isIsEmriRec, isAltRec, isStokUrm})
            if (!ofTable[table].empty())
                lines.ReceteSeviyeGetir(table, std::move(ofTable[table]));
        // emplace leaves an existing entry alone, which keeps pointers handed out earlier and
        // their contents unchanged.
        for (const auto& [recipe, operations] : lines.All())
            routes.emplace(recipe, RotaOf(operations));
    }
}

void TRotalar::ReadMachines()
{
    if (machinesKnown)
        return;
    // A machine without a state counts as active, one without a count as a single machine. The
    // sorting gives the machines of a station a steady order.
    const auto result = Database().run(
        "select istkodu, inckeyno, demir_kodu, coalesce(makinesayisi, 1), coalesce(makinetipi, '0') = '3', uretmiktari"
        " from mrpmakine where coalesce(durum, 'A') = 'A' order by istkodu, inckeyno");
    for (TRowReader row(*result); row.Next();) {
        auto& ofStation = machines[row.Code(ids)];
        // The reader moves on with each call, so these calls must follow the order of the selected
        // columns; braces evaluate from left to right.
        ofStation.push_back({.MachineId = row.Whole(), .code = row.Code(ids), .count = row.Whole()});
        ofStation.back().IsSubcontractor = row.Raw() == "t";
        ofStation.back().perDay = row.Number();
    }
    machinesKnown = true;
}

// Operations that follow each other with the same number are one step: one of their machines does it.
TRota TRotalar::RotaOf(const std::vector<TCapacityReceteKalem>& operations) const
{
    TRota route;
    for (const TCapacityReceteKalem& line : operations) {
        if (!line.Istkodu)  // nobody does it
            continue;
        TRotaAdimi step;
        const auto ofStation = machines.find(line.Istkodu);
        // A station without machines stands in for one itself, with MachineId 0, so a step is
        // never empty and front() below always finds an operation.
        if (ofStation == machines.end())
            step.push_back(RotaOperasyonOlustur(line, {.code = line.Istkodu}));
        else
            for (const TMakine& machine : ofStation->second)
                for (int copy = 1; copy <= std::max(1, machine.count); copy++) {
                    // A count of 3 gives copies 1, 2 and 3; a count of 1 or 0 gives one entry with
                    // Copy 0.
                    step.push_back(RotaOperasyonOlustur(line, machine));
                    step.back().Copy = machine.count > 1 ? copy : 0;
                }
        // Only neighbours are joined: numbers 10, 10, 20 make two steps, but 10, 20, 10 make
        // three.
        if (route.empty() || route.back().front().OpNo != line.OpNo)
            route.emplace_back();
        route.back().insert(route.back().end(), step.begin(), step.end());
    }
    return route;
}

TRotaOperasyonu TRotalar::RotaOperasyonOlustur(const TCapacityReceteKalem& line, const TMakine& machine) const
{
    TRotaOperasyonu operation{.OpKodu = line.Ham_Kodu,
        .OpNo = line.OpNo,
        .Istkodu = line.Istkodu,
        .MachineId = machine.MachineId,
        .MakineKodu = machine.code,
        .ProductionTimeTotal = line.Uretsure,
        .SetupTime = line.Setupsure,
        .CycleTime = line.Gecissure};
    // Without a positive Opmik the quantity stays at its default of 1, so the division below never
    // meets a 0.
    if (line.Opmik > 0)
        operation.ProductionQuantity = line.Opmik;
    else if (line.Uretsure > 0 && !machine.IsSubcontractor)
        RaiseWarning(Msg(39101, "Operation %2 of %1 takes time for a quantity of 0.")
                         .arg(ids.Text(line.Mamul_Kodu), ids.Text(line.OpNo)));
    if (machine.IsSubcontractor && machine.perDay > 0)
        operation.ProductionQuantity = machine.perDay;
    // 600 seconds for 20 units give 30 for each. A subcontractor who makes 200 a day takes 86400 /
    // 200 = 432 for each, whatever time the recipe states.
    operation.ProductionTimeUnit = !machine.IsSubcontractor ? line.Uretsure / operation.ProductionQuantity
        : machine.perDay > 0                                ? SecondsOfDay / machine.perDay
                                                            : 1;
    return operation;
}
