// A line becomes several of the same goods.
#pragma once
#include "module/invoice/lines/line_record.h"

bool IsInOnePiece(const TGnlKalem& line);                                   // something belongs to all of them
void DivideSerials(const TGnlKalem& line, std::vector<TGnlKalem>& pieces);  // which have their quantities
