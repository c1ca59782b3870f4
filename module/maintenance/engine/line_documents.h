// The document that is made of one stock line of a maintenance operation, in the caller's transaction. What goes wrong
// raises, with the reason that the document's own checks give.
#pragma once
#include "module/maintenance/rules/records.h"

// A warehouse slip on the cost centre of the order's machine. The line gets its number. False: the line is gone.
bool StokHareketiOlustur(TBakimEmriIslemStogu& line);

// A purchase request to the supplier who has the machine's maintenance contract, or to nobody. With a quantity it
// replenishes the warehouse: the line keeps what was made of it, and gets the number in memory alone.
bool SatinAlmaTalebiAc(TBakimEmriIslemStogu& line, double pReplenishmentAmount = 0);

// What a piece of the stock costs by the method of warehouse slips; 0: nobody knows.
double StokMaliyetFiyati(const QString& stock, double quantity, const QDateTime& day);
