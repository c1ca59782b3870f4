// Who said price, discounts and free goods of a line: its user, or lists and conditions. Whoever types or makes a line
// notes it, for lists change later. What another document has agreed on is not noted anew: the line takes that one's
// notes along, unless the goods are sold on (resale.cpp). Nobody has noted it on rows of former versions, and on what
// is in parcels, which shares their price.
#pragma once
#include "module/invoice/lines/as_sent.h"

class TGnlFat;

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
void NoteAllTerms(TGnlKalem& line, QChar who);
// And where: the price, and the first discount, which may be an amount, hold VAT or don't, as the document has it in
// which they were said. What is said over the terms of a source is noted by the letter of this kind of document, so
// what is made of it has that as agreed elsewhere. A price may also come from the last purchase, or be what the
// customer paid last. No letter: a line has what its source agreed, or was priced here if it has none.
QChar WhereSaid(const TGnlKalem& line, int term);
bool IsSaidHere(const TGnlFat& document, const TGnlKalem& line, int term);
void NoteWhere(TGnlKalem& line, int term, QChar document);
void NoteSaidHere(const TGnlFat& document, TGnlKalem& line, int term);
void NotePrice(const TGnlFat& document, TGnlKalem& line, QChar who);    // it is said anew, here
void NoteChanges(TGnlKalem& line, const TGnlKalem& before, QChar who);  // of what is other than before

// Where nobody has noted it, what lists and conditions wouldn't ask or give counts as typed. "isAsOffered" tells that,
// and is asked for such lines alone.
template <typename TIsAsOffered> bool IsTyped(const TGnlKalem& line, int term, const TIsAsOffered& isAsOffered)
{
    const QChar said = term == LineTerm::Price ? WhoSaidPrice(line) : WhoSaid(line, term);
    return said == SaidBy::Unknown ? !isAsOffered() : said == SaidBy::User;
}
