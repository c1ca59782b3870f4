// What joins a line to its free goods, and to conditions for groups of lines (FATKALEMILISKI). Relations wait in
// TGnlKalem::Iliskiler until the line has its row.
#pragma once
#include "module/invoice/document/document.h"

void LinkFreeGoods(const TGnlFat& document, TGnlKalem& earner, TGnlKalem& freeGoods);
// Lines that go into another document, while they bear the keys of their rows in the first.
void KeepFreeGoodsLinked(const TUstBilgiler& source, TGnlFat& document);
int RelatedLineIndex(const TGnlFat& document, const TGnlKalem& line);  // its free goods, or what earned them; -1: none
// Free goods on a line of their own, in the warehouse and on the terms of the line that earned them, at no price yet.
// None: the user knows why.
std::optional<TGnlKalem> NewGift(TGnlFat& document, const TGnlKalem& earner, const QString& stock, double quantity);
bool DeleteGift(TGnlFat& document, int place);                       // with what a free parcel holds
bool IsLineOfGroup(const TGnlFat& document, const TGnlKalem& line);  // a condition for a group has used it
bool KeepsConditionRelations(const TGnlFat& document);  // conditions for groups are worked out on this kind

// Inside the transaction that gave the lines their keys. No statement where nothing waits.
void WriteLineRelations(TGnlFat& document);
void WriteLineRelations(const TGnlFat& document, TGnlKalem& line);
