// The rows of waybills that a purchase bills, for statements. They are open until an invoice takes them. Then they are
// set aside for it, under kinds of their own (waybill_parking.h): as the source of its lines, or beside these.
#pragma once
#include "module/core/sql/literals.h"
#include "module/invoice/document/document.h"

SqlPiece OpenRows(const TGnlFat& invoice, const QStringList& waybills);  // a condition for "tblsthar"

// All that is set aside for the invoice, to select from:
//     key, waybill, day, place, rank       the row; rank is its order on the waybill
//     stock, variant, pieces, warehouse
//     supplier_name                        what its supplier calls them
//     order_number                         for which they came
//     parcel                               the row of the parcel that holds them; 0: none; -1: this is one
//     beside                               no line of the invoice was made of them
//     whole                                the invoice took the waybill as such, not single lines of it
//     joined                               another row that their line names, as it was made of several
SqlPiece GoodsAside(const TGnlFat& invoice);
// The same as a question by itself, for what each save asks: the server keeps it in mind.
db::Bound AskGoodsAside(const TGnlFat& invoice, const QString& columns, const QString& condition);
