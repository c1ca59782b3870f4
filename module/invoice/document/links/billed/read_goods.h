// What TGoodsToTake divides, and by what, as the tables have it.
#pragma once
#include "module/invoice/document/links/billed/goods_to_take.h"
class TGnlFat;

// What the lines of a stored purchase bill, compared with what waybills have given it (GoodsAside). It bills 10 screws
// and 5 nails, and was given 8 screws and 6 nails: 2 screws are lacking, and 1 nail is too many.
TBilledGoods ReadBilledGoods(const TGnlFat& invoice);

// A condition on goods aside. Where the waybill says screws, and the line that was made of them is gone, or says nails
// by now, the screws never came.
SqlPiece HaveCome(const TGnlFat& invoice);

// In the order in which an invoice takes them. Those for an order come last: it may have told the order of its goods
// itself.
std::vector<TOpenGoods> ReadOpenGoods(const TGnlFat& invoice, const QStringList& waybills);

// Who has typed lots with the invoice says by them which of the open goods it bills: pieces by row.
std::map<int, double> ReadTypedLots(const TGnlFat& invoice, const std::vector<TOpenGoods>& open);
