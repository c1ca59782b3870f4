// Free goods on a line of their own: a line, or a group of them, has earned them, and they follow what it holds. Who
// has deleted them wants none; what somebody typed stays.
#pragma once
#include "module/invoice/form/form_part.h"

class TLineGifts : public TFormPart {
public:
    explicit TLineGifts(TGnlFatFrm& entry) : TFormPart(entry) {}
    void NoteRelations(TGnlKalem& typed, bool isNew);           // before the line is stored
    bool AddFor(int index);                                     // after a new line; true: there is one more
    void Follow(int index, const TGnlKalem& earlier);           // after a changed one
    void AddAll(const std::vector<const TGnlKalem*>& earners);  // those of another condition, or customer
    bool Add(TGnlKalem& gift);                                  // inside a change of the document
    // New lines of one stock, with what the document's lines have earned of it apart and free; false: they have not.
    bool AddWithGifts(const std::vector<TGnlKalem>& typed);
    void Count(TGnlKalem& typed, const TGnlKalem& before);  // another number of them, in their line
    bool IsGift(const TGnlKalem& edited) const;             // other goods have earned its free ones
    void LockQuantities();
    // The line, and what belongs to it if its user says so: the one that earned it, and other free goods of that. The
    // document may be gone then. Answers whether there was something to read.
    bool DeleteWithGifts(int index);
    std::pair<QString, double> GiftOf(const TGnlKalem& line);  // what it earns of another stock
private:
    struct TDueGift {
        TGnlKalem* earner;  // or a group of lines
        double pieces;
        int group = 0;  // its condition row
        QString condition{};
    };
    std::vector<TDueGift> Due(const QString& stock);
    bool AddGift(int index);
    bool TakeAgreed(const TGnlKalem& earner);
    void LinkAgreed(int place);
    bool TakesRest(const TGnlKalem& line);  // of its order or waybill: nothing is left for another document
    bool AddLine(TGnlKalem& line);
    void Leave(TGnlKalem& gift, double pieces);
    void AskDelete(const TGnlKalem* earner, std::vector<TGnlKalem*>& gifts);
};
