// Who said what a line costs. It is noted when its document is saved or left unfinished: lists, cards and conditions
// change, so what they ask later no longer tells it. Where nobody has noted it, what they ask now does.
#pragma once
#include "module/invoice/lines/line_record.h"

namespace SaidBy {
constexpr QChar User = 'E', Offer = 'H', Unknown = '-',
                Supplier = 'S';  // in his e-invoice, of a price: lists leave it alone, too
}
namespace LineTerm {  // 1 to 6: its discounts
constexpr int Price = 0, FreeGoods = 7;
}
QChar WhoSaid(const TGnlKalem& line, int term);
inline QChar WhoSaidPrice(const TGnlKalem& line)
{
    const QChar said = WhoSaid(line, LineTerm::Price);
    return line.HasTypedPrice() || said == SaidBy::Supplier ? SaidBy::User : said;
}
// What one piece costs, in the line's currency, if somebody counts so many: more of them cost together what the
// supplier has asked for the line, fewer are a part of it.
double PriceAsSent(const TGnlKalem& line, double goods);
bool CostsAsSent(const TGnlKalem& line, const TGnlKalem& sent);
void NoteWhoSaid(TGnlKalem& line, int term, QChar who);
void NoteChanges(TGnlKalem& line, const TGnlKalem& before, QChar who);  // of what is other than before
inline void ForgetWhoSaid(TGnlKalem& line, const TGnlKalem& before) { NoteChanges(line, before, SaidBy::Unknown); }
