// Lines of a stored slip or transfer that begin a new document.
#pragma once
class TGnlFat;

// What belongs to the source alone stays there: the rows, and what it took from orders and waybills. The serials come
// along, each with its own line.
void BeginLinesAnew(TGnlFat& document);
