// The rows of waybills that a purchase bills, for statements. What nobody has billed is open. What an invoice has is
// set aside for it, under kinds of its own (waybill_parking.h).
#pragma once
#include "module/core/sql/literals.h"
#include "module/invoice/document/document.h"

SqlPiece OpenRows(const TGnlFat& invoice, const QStringList& waybills);  // a condition for "tblsthar"

// All that is set aside for the invoice, to select from:
//     key, waybill, day, place, order_number   of the row, on its waybill
//     rank                                     their order
//     stock, variant, pieces
//     supplier_name                            what its supplier calls them
//     parcel                                   the row of the parcel that they came in; 0: none; -1: this is one
//     beside                                   no line of the invoice was made of it
//     tied                                     with its whole waybill, not by lines that were made of single rows
//     joined                                   the row that its line names, where the line was made of several
SqlPiece GoodsAside(const TGnlFat& invoice);
