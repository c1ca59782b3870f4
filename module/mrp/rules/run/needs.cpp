/*
 * Chains the needs of each stock by index through one shared deque, so that Al can collect those
 * of a single stock without a search.
 */
#include "module/mrp/rules/run/needs.h"
#include <algorithm>

namespace mrp {

void TIhtiyacListesi::Ekle(TIhtiyac Ihtiyac)
{
    int& previous = last[size_t(PlanStogu(input, Ihtiyac.Stok))];
    Ihtiyac.Gun = std::max(Ihtiyac.Tarih, input.Ayarlar.BasTar);
    entries.push_back({std::move(Ihtiyac), std::exchange(previous, int(entries.size()))});
}

std::vector<TIhtiyac> TIhtiyacListesi::Al(int Stok) const
{
    std::vector<TIhtiyac> needs;
    for (int entry = last[size_t(Stok)]; entry >= 0; entry = entries[size_t(entry)].before)
        needs.push_back(entries[size_t(entry)].need);
    // The chain runs from newest to oldest; turned round, ties in the stable sort keep the order
    // of arrival.
    std::ranges::reverse(needs);
    std::ranges::stable_sort(needs, [](const TIhtiyac& left, const TIhtiyac& right) {
        return std::pair(left.Gun, left.Ust.Plan) < std::pair(right.Gun, right.Ust.Plan);
    });
    return needs;
}

}  // namespace mrp
