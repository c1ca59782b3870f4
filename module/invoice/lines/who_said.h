// Who said price, discounts and free goods of a line: its user, or lists and conditions. It is noted when the line is
// typed, else when its document is first saved or left unfinished, for lists change later. What another document has
// agreed on is not noted anew: the line takes that one's notes along, unless the goods are sold on (resale.cpp). Where
// nobody has noted it, what is still as lists and conditions ask now counts as theirs.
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
