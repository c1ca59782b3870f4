// What joins a line to its free goods, and free goods to the condition that gave them for a group of lines
// (FATKALEMILISKI). Relations wait in TGnlKalem::Iliskiler until the line has its row.
#pragma once
#include "module/invoice/document/document.h"

void LinkFreeGoods(const TGnlFat& document, TGnlKalem& earner, TGnlKalem& freeGoods);  // one more
// Lines that go into another document, while they bear the keys of their rows in the first.
void KeepFreeGoodsLinked(const TUstBilgiler& source, TGnlFat& document);
// Its free goods, in several lines where they are of several variants; or what earned them.
std::vector<TGnlKalem*> RelatedLines(const TGnlFat& document, const TGnlKalem& line);
double FreeGoodsOf(const std::vector<TGnlKalem*>& gifts);  // all together
// Free goods on a line of their own, in the warehouse and on the terms of the line that earned them, at no price yet.
// None: the user knows why.
std::optional<TGnlKalem> NewGift(TGnlFat& document, const TGnlKalem& earner, const QString& stock, double quantity);
void AddGift(TGnlFat& document, TGnlKalem& gift);  // to a document that nobody is typing
// So many of them, the last ones first; a free parcel goes with what it holds.
void TakeBackGifts(TGnlFat& document, std::vector<TGnlKalem*>& gifts, double pieces);
// The free goods of groups, by the key of the condition row that gave them.
std::map<int, std::vector<TGnlKalem*>> GroupGifts(TGnlFat& document);

// Inside the transaction that gave the lines their keys. No statement where nothing waits.
void WriteLineRelations(TGnlFat& document);
void WriteLineRelations(const TGnlFat& document, TGnlKalem& line);
