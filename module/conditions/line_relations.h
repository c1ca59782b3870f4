// What joins a line to its free goods, and free goods to the condition that gave them for a group of lines
// (FATKALEMILISKI). Relations wait in TGnlKalem::Iliskiler until the line has its row.
#pragma once
#include "module/invoice/document/document.h"

void LinkFreeGoods(const TGnlFat& document, TGnlKalem& earner, TGnlKalem& freeGoods);  // one more
// Lines that go into another document, while they bear the keys of their rows in the first.
void KeepFreeGoodsLinked(const TUstBilgiler& source, TGnlFat& document);
// By the line that earned them, its free goods: in several lines where they are of several variants. There may be paid
// ones beside them.
using TEarnedGifts = std::map<const TGnlKalem*, std::vector<TGnlKalem*>>;
TEarnedGifts EarnedGifts(const TGnlFat& document);
std::vector<TGnlKalem*> GiftsOf(const TGnlFat& document, const TGnlKalem& earner);
const TGnlKalem* EarnerOf(const TEarnedGifts& gifts, const TGnlKalem& gift);  // null: nobody gave it for another line
double FreeGoodsOf(const std::vector<TGnlKalem*>& gifts);                     // all together
// Goods of an order or a waybill have earned theirs there: what the document has of them. The line may be gone from it,
// or hold other goods by now.
std::vector<TGnlKalem*> AgreedGiftsOf(const TGnlFat& document, const TGnlKalem& earner);
struct TAgreedGift {
    int place;  // of its line there
    QString stock;
};
std::vector<TAgreedGift> GiftsThere(
    const TGnlFat& document, const TGnlKalem& earner);  // whatever the document has of them
// Free goods on a line of their own, in the warehouse and on the terms of the line that earned them, at no price yet.
// None: the user reads why, at once where he types the document, else after its save.
std::optional<TGnlKalem> NewGift(
    TGnlFat& document, const TGnlKalem& earner, const QString& stock, double quantity, bool isTyped);
// Up to so many of them: nobody opens a box, or divides serials, for a gift.
double PiecesForGift(const TGnlFat& document, const TGnlKalem& line, double pieces);
// Goods that come in variants are chosen by somebody, and it doesn't matter whether he did so before the document
// earned them: as many as he has put there at no price of his own become free. Answers how many are still missing.
double GiveChosen(TGnlFat& document, TGnlKalem& earner, const QString& stock, double missing);
void AddGift(TGnlFat& document, TGnlKalem& gift);  // to a document that nobody is typing
// So many free pieces, the last ones first. What is paid for stays; a free parcel goes with what it holds.
void TakeBackGifts(TGnlFat& document, std::vector<TGnlKalem*>& gifts, double pieces);
// The same, where somebody else leaves a line so many free ones, or deletes it.
void TakeBackGifts(
    std::vector<TGnlKalem*>& gifts, double pieces, const std::function<void(TGnlKalem&, double)>& leaveFree);
// The free goods of groups, by the key of the condition row that gave them.
std::map<int, std::vector<TGnlKalem*>> GroupGifts(TGnlFat& document);

// Inside the transaction that gave the lines their keys. No statement where nothing waits.
void WriteLineRelations(TGnlFat& document);
void WriteLineRelations(const TGnlFat& document, TGnlKalem& line);
