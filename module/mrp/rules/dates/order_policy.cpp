/*
 * Turns a need into an order: it is raised to the least order, cut to the capacity and, under
 * policy S, made up to whole lots.
 */
#include "module/mrp/rules/dates/order_policy.h"
#include "module/mrp/rules/dates/lots.h"
#include <algorithm>

double SipVerPolitika(double Num, const TSiparisKurali& Kural, double KalanKapasite)
{
    if (Kural.MpsTepeMamul)
        return Num;
    const bool limited = KalanKapasite > 0;
    // A need of 0 leaves here, before the least order could turn it into a purchase.
    if (Num == 0 || (limited && Kural.MinSipMiktar > KalanKapasite))
        return 0;
    Num = std::max(Num, Kural.MinSipMiktar);
    if (limited)
        Num = std::min(Num, KalanKapasite);
    if (Kural.SiparisPolitika != 'S' || Kural.LotSize <= 0)
        return Num;

    const double lots = Num / Kural.LotSize, started = StartedLots(lots);
    if (started == WholeLots(lots))
        return Num;
    if (!limited || (Num < KalanKapasite && started * Kural.LotSize < KalanKapasite))
        return started * Kural.LotSize;
    // The started lots exceed or just fill the capacity, so only full ones that fit count. With
    // lots of 4 and capacity 11 that is 8, or nothing if the least order is 10, which takes 3
    // lots.
    const double fitting = WholeLots(KalanKapasite / Kural.LotSize);
    return fitting >= StartedLots(Kural.MinSipMiktar / Kural.LotSize) ? fitting * Kural.LotSize : 0;
}
