// A line becomes several of the same goods, or takes up another one.
#pragma once
#include "module/invoice/lines/line_record.h"
class TGnlFat;

bool IsInOnePiece(const TGnlKalem& line);                                   // something belongs to all of them
void DivideSerials(const TGnlKalem& line, std::vector<TGnlKalem>& pieces);  // which have their quantities
// A levy of 70 that was typed for 3 pieces in L and 4 in M is 30 for the first and 40 for the others. So is whatever
// else is said of all goods of a line together; until now each piece repeats it.
void ShareAmounts(const TGnlFat& document, std::vector<TGnlKalem>& pieces);
void AddAmounts(TGnlKalem& line, TGnlKalem other);  // whose goods are its own from now on
void LeaveAmounts(TGnlKalem& line);                 // of a new one that has the terms of another
