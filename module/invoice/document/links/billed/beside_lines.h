// An invoice may bill goods of its waybills beside its lines: none of these was made of them.
#pragma once
#include "module/invoice/document/document.h"

// Lines that were made of a waybill, of whose goods these waybills have more: the invoice bills all of them beside its
// lines from then on, so that it can give back what another one needs. Lots stay with their lines.
void BillBesideLines(TGnlFat& invoice, const QStringList& waybills);
// Its lines follow the waybills that it bills beside them into their warehouses, and are divided where they have to.
void FollowWarehouses(TGnlFat& invoice);
