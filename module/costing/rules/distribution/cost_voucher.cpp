/*
 * Works on a voucher in memory: finds and removes its costs and their movements by key or place,
 * adds up amounts, and tells on which side a share counts. Finding and removing go through two
 * templates that take the member to compare. Storing and reading back happen elsewhere.
 */
#include "module/costing/rules/distribution/cost_voucher.h"
#include <numeric>

// Points into the vector, so the result is void once an item is added or removed.
template <class T, class Key> static T* FirstWith(std::vector<T>& items, Key T::*member, Key value)
{
    const auto found = std::ranges::find(items, value, member);
    return found == items.end() ? nullptr : &*found;
}

// Removes one item at most; a value that is not there changes nothing.
template <class T, class Key> static void EraseFirstWith(std::vector<T>& items, Key T::*member, Key value)
{
    if (const auto found = std::ranges::find(items, value, member); found != items.end())
        items.erase(found);
}

static double SumOfMovements(const TMaliyetFisTra& cost, auto value)
{
    // The start value 0.0L makes the whole sum run in long double, so it is rounded to double only
    // once, at the end.
    return double(std::accumulate(cost.Hareketler.begin(), cost.Hareketler.end(), 0.0L,
        [&](long double sum, const TMaliyetFisSthar& movement) { return sum + value(movement); }));
}

// ---- A cost

TMaliyetFisSthar* TMaliyetFisTra::FindByStharIncKeyNo(int key)
{
    return FirstWith(Hareketler, &TMaliyetFisSthar::StharIncKeyNo, key);
}

void TMaliyetFisTra::DeleteItemByStharIncKeyNo(int key)
{
    EraseFirstWith(Hareketler, &TMaliyetFisSthar::StharIncKeyNo, key);
}

double TMaliyetFisTra::KalemlerToplamBrutTutari() const
{
    return SumOfMovements(*this, [](const TMaliyetFisSthar& each) { return each.HizmetSthar.StharBrutTut; });
}

double TMaliyetFisTra::KalemlerToplamNetTutari() const
{
    return SumOfMovements(*this, [](const TMaliyetFisSthar& each) { return each.HizmetSthar.StharNetTut; });
}

double TMaliyetFisTra::KalemlerToplamDagitilacakTutari() const
{
    // Shares of 25 and -25 make 50 here, not 0.
    return SumOfMovements(*this, [](const TMaliyetFisSthar& each) { return std::abs(each.Tutar()); });
}

// ---- A voucher

TMaliyetFisTra* TMaliyetFisMas::FindBySiraNo(int place) { return FirstWith(Masraflar, &TMaliyetFisTra::SiraNo, place); }

TMaliyetFisTra* TMaliyetFisMas::FindByStharIncKeyNo(int key)
{
    return FirstWith(Masraflar, &TMaliyetFisTra::StharIncKeyNo, key);
}

void TMaliyetFisMas::DeleteItemBySiraNo(int place) { EraseFirstWith(Masraflar, &TMaliyetFisTra::SiraNo, place); }

void TMaliyetFisMas::DeleteItemByStharIncKeyNo(int key)
{
    EraseFirstWith(Masraflar, &TMaliyetFisTra::StharIncKeyNo, key);
}

bool TMaliyetFisMas::EslestirilenMasrafVarMi() const
{
    return std::ranges::any_of(Masraflar, [](const TMaliyetFisTra& cost) { return !cost.Hareketler.empty(); });
}

int TMaliyetFisMas::GetCoefficient(const TMaliyetFisTra& cost, const TMaliyetFisSthar& movement) const
{
    // A typed cost has no expense line to ask, so its document type gives the side: C for a sale,
    // G for a purchase. A typed purchase cost on a movement with C thus yields -1.
    const bool ofInvoice = cost.StharIncKeyNo != 0 && !SerbestDagitim;
    const QChar side = ofInvoice ? cost.HizmetSthar.GetStharGCKod() : cost.SerbestBelgeTipi == dtSatis ? 'C' : 'G';
    return side == movement.HizmetSthar.GetStharGCKod() ? 1 : -1;
}
