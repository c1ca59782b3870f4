// What a line of an e-invoice costs, its supplier has said. The quantity and the price that he has sent stand beside
// the line and stay what they are, however often somebody counts its goods anew.
#pragma once
#include "module/invoice/lines/line_record.h"

double GoodsWithExported(const TGnlKalem& line);
double PriceInItsCurrency(const TGnlKalem& line);
void NoteAsSent(TGnlKalem& line);  // it stands as he has sent it
// Its goods are counted in another unit of ours, which is so many of those before.
void CountSentGoods(TGnlKalemDetay& sent, long double pieces);
// What a piece costs, in the line's currency, if there are so many: more than he has sent cost together what he asks
// for, fewer are a part, and another line has the rest. 0: the line came with no e-invoice.
double PriceAsSent(const TGnlKalemDetay& sent, double goods);
bool CostsAsSent(const TGnlKalem& line);
