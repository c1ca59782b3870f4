/*
 * Finds the terms that hold on the given day, the customer's before the stock's, and turns the day
 * on which goods are needed into the day on which they are loaded. Dates and priorities both go
 * through Find, so they follow the same terms. Loading rules are kept by the address of their
 * record, so the plan must outlive this object and leave its records in place.
 */
#include "module/mrp/rules/schedule/order_terms.h"
#include <algorithm>

namespace mps {

TOrderTerms::TOrderTerms(const TTextIds& pIds, const TPlanKayitlariEngine& pPlan, QDate pDay)
    : ids(pIds), plan(pPlan), day(pDay)
{}

const TCariStokRecord* TOrderTerms::InForce(TStockKey stock, TTextId CariKod) const
{
    const auto terms = plan.getDetailRecord(stock, CariKod);  // the newest first
    // Terms without a first day have always begun. The first match is the latest only because the
    // newest come first.
    const auto found = std::ranges::find_if(
        terms, [&](const TCariStokRecord* each) { return !each->BASTAR.isValid() || each->BASTAR <= day; });
    return found == terms.end() ? nullptr : *found;
}

const TCariStokRecord* TOrderTerms::Find(TStockKey stock, TTextId CariKod) const
{
    const TCariStokRecord* ofCustomer = CariKod ? InForce({}, CariKod) : nullptr;
    return ofCustomer ? ofCustomer : InForce(stock, 0);
}

QDate TOrderTerms::GetAdjustedLoadDate(TStockKey stock, QDate needed, TTextId CariKod)
{
    const TCariStokRecord* terms = Find(stock, CariKod);
    if (!terms)
        return needed;
    const auto [place, isNew] = rules.try_emplace(terms);
    TYuklemeKurali& rule = place->second;
    if (isNew)
        rule = {terms->NAKLIYE_SURESI, QChar(terms->YUKLEME_PERIYOD_TIPI), terms->YUKLEME_GUNU,
            GetEKBILGILER(terms->EXTRAINFO)};
    const TStokCariKodu code{ids.Text(terms->stock.stock), ids.Text(terms->stock.variant), ids.Text(terms->CARI_KOD)};
    // With NakliyeSuresi 3, an arrival found on the 20th is loaded on the 17th.
    return UygunTarihBul(needed, rule, code).addDays(-rule.NakliyeSuresi);  // it tells when they arrive
}

int TOrderTerms::GetOrderPriority(TStockKey stock, TTextId CariKod) const
{
    const TCariStokRecord* terms = Find(stock, CariKod);
    return terms ? terms->ONCELIK : 0;
}

}  // namespace mps
