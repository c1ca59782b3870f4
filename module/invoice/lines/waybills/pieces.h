// One line of an invoice that is being typed, and the piece of a waybill that it bills.
#pragma once
#include "module/invoice/lines/waybills/waybill_parking.h"

// Lines of other waybills whose goods were joined with those of the first: one line of the invoice bills them all, and
// names that one alone.
using TJoinedGoods = std::map<TOrderPlace, std::vector<TOrderPlace>>;
TJoinedGoods JoinedGoods(const TGnlFat& invoice);
// The invoice may have given them back since, or some: a line that is put right, or typed again, bills them as before.
TJoinedGoods JoinedBefore(const TUstBilgiler& invoice);
void KeepJoinedGoods(TGnlFat& invoice);  // for then

// Inside a transaction: a line of an invoice gives back what it held, and takes what it holds now of the waybill line
// that it names, and beyond that of those that were joined. Where several change, all give back first: one may take
// what another had.
void GiveBackPieceOfWaybill(TGnlFat& invoice, TGnlKalem& line);
// Raises when that line is not open, or holds less than the company lets an invoice take.
void TakePieceOfWaybill(TGnlFat& invoice, TGnlKalem& line, const TJoinedGoods& joined);
