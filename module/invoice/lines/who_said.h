// Who said what a line costs. It is noted when the line is typed, else when its document is saved or left unfinished:
// lists, cards and conditions change, so what they ask later no longer tells it. Where nobody has noted it, what they
// ask now does. A line that is made of another one takes its notes along.
#pragma once
#include "module/invoice/lines/as_sent.h"

namespace SaidBy {
constexpr QChar User = 'E', Offer = 'H', LastPurchase = 'S', Unknown = '-';
}
namespace LineTerm {  // 1 to 6: its discounts
constexpr int Price = 0, FreeGoods = 7;
}
QChar WhoSaid(const TGnlKalem& line, int term);
inline QChar WhoSaidPrice(const TGnlKalem& line)
{
    return line.HasTypedPrice() || CostsAsSent(line) ? SaidBy::User : WhoSaid(line, LineTerm::Price);
}
void NoteWhoSaid(TGnlKalem& line, int term, QChar who);
void NoteChanges(TGnlKalem& line, const TGnlKalem& before, QChar who);  // of what is other than before
inline void ForgetWhoSaid(TGnlKalem& line, const TGnlKalem& before) { NoteChanges(line, before, SaidBy::Unknown); }
