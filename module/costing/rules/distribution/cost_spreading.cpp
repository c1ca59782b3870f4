/*
 * Splits a cost in proportion to the weights of its movements: a cost of 100 over quantities 1 and
 * 3 gives 25 and 75. Dagit first adds up the weights, then sets the shares, and last hands the
 * rest to one movement. Earlier shares are overwritten, so it can be repeated with another kind.
 */
#include "module/costing/rules/distribution/cost_spreading.h"

static long double WeightOf(const TMaliyetFisSthar& movement, TDagitimTipi kind)
{
    const THizmetSthar& stored = movement.HizmetSthar;
    if (!movement.DagitimYapilacak)
        return 0;
    switch (kind) {
    case dtMiktar: return stored.StharMiktar1;
    case dtMiktarXAgirlik: return (long double)stored.StharMiktar1 * stored.StSabitBirimAgirlik;
    case dtMiktarXTutar: return (long double)stored.StharMiktar1 * stored.StharNetTut;
    default: return stored.StharNetTut;
    }
}

// A movement that got no share of a cost that others share stays without one.
static TMaliyetFisSthar* TakerOfRest(std::vector<TMaliyetFisSthar>& movements)
{
    // No share differs from 0 when nothing weighs anything; then the first movement that takes
    // part is chosen. Null means that none does, and the cost stays unspread.
    auto taker = std::ranges::find_if(movements, [](const TMaliyetFisSthar& each) { return each.Tutar() != 0; });
    if (taker == movements.end())
        taker = std::ranges::find(movements, true, &TMaliyetFisSthar::DagitimYapilacak);
    return taker == movements.end() ? nullptr : &*taker;
}

void Dagit(TMaliyetFisTra& cost, TDagitimTipi kind)
{
    long double whole = 0;
    for (const TMaliyetFisSthar& movement : cost.Hareketler)
        whole += WeightOf(movement, kind);
    for (TMaliyetFisSthar& movement : cost.Hareketler)
        movement.SetTutar(whole == 0 ? 0 : double(WeightOf(movement, kind) / whole * cost.Tutar));

    // Measured on the shares as stored in double, since converting them can lose a trifle.
    const double rest = cost.Tutar - cost.KalemlerToplamDagitilacakTutari();
    if (TMaliyetFisSthar* taker = rest == 0 ? nullptr : TakerOfRest(cost.Hareketler))
        taker->SetTutar(taker->Tutar() + rest);
}
