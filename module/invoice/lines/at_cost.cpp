/*
 * Decides from a document's kind and the way of costing on its date whether its lines go by cost,
 * and works that cost out. PriceAtCost merely answers with a price and its currency, while
 * ValueAtCost clears the line's discounts and currency and writes the cost into it. IsMovedAtCost
 * recognises such a line later by comparing STra_IAF with STra_BF, so whoever changes one of the
 * two on purpose decides what it answers.
 */
#include "module/invoice/lines/at_cost.h"
#include "module/core/format/numbers.h"
#include "module/core/settings/declared_params.h"
#include "module/invoice/document/header_record.h"
#include "module/core/session/session.h"
#include "module/invoice/document/module_settings.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/lines/list_prices.h"
#include "module/invoice/lines/parcels.h"
#include "module/invoice/lines/stock_reads.h"
#include "module/invoice/params/param_record.h"
#include "module/stock/cost_prices.h"
#include <algorithm>

static const TSpecialParam noCostAsPrice{
    "FATURA", "BRMALFIYGETIRME", 43632, "Slips, transfers and offers do not take the cost of the goods"};

bool GoesByCost(const TGnlFat& document)
{
    const TAltFat kind = document.FAltFat;
    const QChar way = CostingOn(document.Prm, document.Ust.Tarih);
    // A blank or null way is not above ' ' and so means no costing, just as 'U' does here.
    return way > ' ' && way != 'U' && !noCostAsPrice.IsOn()
        && (IsRequestOrOffer(kind) || IsTransfer(kind) || IsSlip(kind));
}

bool OnlyMoves(const TGnlFat& document) { return IsTransfer(document.FAltFat) || IsSlip(document.FAltFat); }

bool LeavesPricesOfOrders(const TGnlFat& document)
{
    const QChar way = CostingOn(document.Prm, document.Ust.Tarih);
    const bool fromCard = way == 'P' || way == 'Q';  // in the currency that the line has
    return GoesByCost(document) && (IsTransfer(document.FAltFat) || document.FAltFat == afAmbarC) && !fromCard;
}

std::optional<TListPrice> PriceAtCost(
    TGnlFat& document, const TGnlKalem& line, double quantity, const TListPrice& offered, TStocksRead* read)
{
    const QChar way = CostingOn(document.Prm, document.Ust.Tarih);
    const bool listed = NeededSession().Company().FiatSistemi == 'E', foreignCost = way == 'P' || way == 'Q',
               isOffer = IsRequestOrOffer(document.FAltFat);
    // The offered currency survives with 'P' and 'Q', and with 'G' to 'O' where FiatSistemi is
    // 'E'. Otherwise the cost is in lira, which is currency 0.
    const int currency = foreignCost || (listed && way >= 'G' && way <= 'O') ? offered.currency : 0;
    if (foreignCost && !currency)  // of a price in another currency nothing follows for one in lira
        return {};
    // The parcel is costed on a copy, so that asking for another quantity leaves the caller's line
    // as it was.
    const auto ofParcel = [&] {  // it costs what it holds
        TGnlKalem counted = line;
        Goods(counted) = quantity;
        return ReturnCost(document, counted, document.Ust.Tarih, quantity);
    };
    const double cost =
        line.KoliStok && !currency && !isOffer ? ofParcel() : CostOfLine(document, line, quantity, currency, read);
    if (cost == 0 && isOffer)
        return {};
    return TListPrice{isOffer && listed && !currency ? OfFirstUnit(line, cost) : cost, currency};
}

void ValueAtCost(TGnlFat& document, TGnlKalem& line, TStocksRead* read)
{
    // Discounts and currency must go, since the cost that follows is a net one in lira, and since
    // IsMovedAtCost turns down a line that has either.
    line.STra_SatIsk = line.STra_SatIsk2 = line.STra_SatIsk3 = 0;
    line.STra_SatIsk4 = line.STra_SatIsk5 = line.STra_SatIsk6 = 0;
    line.Sat_IskTipleri = {};
    line.Isk_Flag = itOran;
    line.KalemGenIskOran = line.KalemDetay.GenIskOran = {};
    line.KalemDetay.IskontoDovTip = 0;
    line.KalemDetay.Iskonto1DovTut = line.STra_DOVFIAT = 0;
    line.STra_DOVTIP = 0;
    line.STra_BF = line.Yed_Bf = line.KoliStok
        ? ReturnCost(document, line, document.Ust.Tarih, line.STra_GCMIK)
        : GetStokPhBakiye({.Fat = document, .Kalem = line, .Miktar = line.STra_GCMIK, .Read = read});
    if (document.IsDepoBelgesi())
        line.STra_IAF = line.STra_BF;
}

bool IsMovedAtCost(const TGnlFat& document, const TGnlKalem& line)
{
    if (!document.IsDepoBelgesi() || !GoesByCost(document) || IsCardPrice(CostingOn(document.Prm, document.Ust.Tarih))
        || line.STra_DOVTIP)
        return false;
    const auto discounts = {line.STra_SatIsk, line.STra_SatIsk2, line.STra_SatIsk3, line.STra_SatIsk4,
        line.STra_SatIsk5, line.STra_SatIsk6};
    // Both are compared after rounding to 8 decimals: 12.5 and 12.500000001 are the same cost,
    // 12.5 and 12.6 are not.
    return RoundToDecimals(line.STra_IAF - line.STra_BF, 8) == 0
        && std::ranges::all_of(discounts, [](double rate) { return rate == 0; });
}
