/*
 * Divides what an invoice still lacks among open waybill rows, in their order. Reservations for
 * parcels and typed lots come off a shared balance first, so that rows further up can't use them
 * up; they have to be made before Take. That gives a loose row its reservation and what the
 * balance still allows, and a parcel one common share for itself and its contents. Take moves its
 * result out, so it serves for one call.
 */
#include "module/invoice/document/links/billed/goods_to_take.h"
#include "module/core/format/numbers.h"

// The rows are kept by reference, and what Take answers points into them: the caller's vector has
// to outlive both, unchanged.
TGoodsToTake::TGoodsToTake(const std::vector<TOpenGoods>& rows, const TBilledGoods& billed, int decimals)
    : open(rows), left(billed.lacking), parcelsLeft(billed.lackingParcels), decimals(decimals)
{}

std::vector<const TOpenGoods*> TGoodsToTake::ContentsOf(const TOpenGoods& parcel) const
{
    std::vector<const TOpenGoods*> contents;
    for (const TOpenGoods& row : open)
        if (row.IsIn(parcel))
            contents.push_back(&row);
    return contents;
}

// Parcels are taken whole or in part, and all that they hold in the same part: as much as is billed of each.
double TGoodsToTake::ShareBilled(const std::vector<const TOpenGoods*>& contents)
{
    // The scarcest goods decide. A parcel holds 10 screws and 4 nails, and 5 screws and 4 nails
    // are left: the share is 0.5. Without contents it is 0.
    double share = contents.empty() ? 0 : 1;
    for (const TOpenGoods* row : contents)
        share = std::min(share, left[row->goods] / row->pieces);
    return share;
}

void TGoodsToTake::Reserve(const TOpenGoods& row, double pieces)
{
    left[row.goods] -= pieces;
    reserved[row.key] += pieces;
}

void TGoodsToTake::ReserveParcels()
{
    for (const TOpenGoods& parcel : open) {
        double& billed = parcelsLeft[parcel.goods];
        if (!parcel.IsParcel() || parcel.pieces <= 0 || billed <= 0)
            continue;
        const auto contents = ContentsOf(parcel);
        // The parcels billed are a limit, too: 1 billed of a row of 2 allows a half at most.
        const double share = std::max(0.0, std::min(ShareBilled(contents), billed / parcel.pieces));
        billed -= parcel.pieces * share;
        for (const TOpenGoods* row : contents)
            Reserve(*row, RoundToDecimals(row->pieces * share, decimals));
    }
}

void TGoodsToTake::ReserveLots(const std::map<int, double>& typed)
{
    // Typed lots are cut to the balance: 7 typed where 5 are left reserve 5.
    for (const TOpenGoods& row : open)
        if (const auto lots = typed.find(row.key); lots != typed.end() && row.IsLoose())
            Reserve(row, std::max(0.0, std::min(lots->second, left[row.goods])));
}

void TGoodsToTake::TakeLoose(const TOpenGoods& row)
{
    double& billed = left[row.goods];
    // A row of 10 with 4 reserved, and 3 left in the balance, gives 4 + 3 = 7.
    const double own = reserved[row.key], more = std::max(0.0, std::min(billed, row.pieces - own));
    billed -= more;
    if (own + more > 0)
        taken.push_back({&row, own + more});
}

void TGoodsToTake::TakeParcel(const TOpenGoods& parcel)
{
    const auto contents = ContentsOf(parcel);
    for (const TOpenGoods* row : contents)  // it may get more than what was reserved for it
        left[row->goods] += reserved[row->key];
    const double share = ShareBilled(contents);
    // What was put back above stays in the balance, for the rows that follow.
    if (share <= 0)
        return;
    taken.push_back({&parcel, RoundToDecimals(parcel.pieces * share, decimals)});
    for (const TOpenGoods* row : contents) {
        const double pieces = RoundToDecimals(row->pieces * share, decimals);
        left[row->goods] -= pieces;
        taken.push_back({row, pieces});
    }
}

std::vector<TTakenGoods> TGoodsToTake::Take()
{
    // A row inside a parcel is neither loose nor a parcel, and goes out along with its parcel.
    for (const TOpenGoods& row : open)
        if (row.IsLoose())
            TakeLoose(row);
        else if (row.IsParcel())
            TakeParcel(row);
    return std::move(taken);
}
