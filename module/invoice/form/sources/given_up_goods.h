// Goods that a document has given up, because their line was deleted or had a wrong code: typed again, in the same
// visit or days later, they are their order's or waybill's as before.
#pragma once
#include "module/invoice/form/sources/line_sources.h"

class TGivenUpGoods : public TFormPart {
public:
    using TSource = TLineSources::TSource;
    using TLink = TLineSources::TLink;
    using TOpenLine = TLineSources::TOpenLine;
    struct TGoods {  // a stock, and its source line when it is typed again
        QString stock;
        TSource source;
        TLink link;
        int row = 0;  // of the line that is gone
        bool operator==(const TGoods&) const = default;
    };
    explicit TGivenUpGoods(TGnlFatFrm& entry) : TFormPart(entry) {}

    // What a line has no longer, or less of (now; null: it is deleted), is its source's as before when it is typed
    // again.
    void NoteGivenBack(const TGnlKalem& before, const TGnlKalem* now);
    void Note(const TGoods& given);
    // Free goods go with the first line of their source. Once that is gone, or has others, they go with the next one.
    void HandOnFreeGoods(const TGnlKalem& before, const TGnlKalem* now);
    void Forget(TSource source, const TLink& link);  // its user wants it without
    void Keep();  // with the document: a wrong code may be put right, or a line be missed, days later
    const std::vector<TGoods>& All();

    bool WaitFrom(const QString& waybill) const;  // for the save, which opens it again
    TSipKalanListe OpenAgain(TSipKalanSorgu query) const;

    void Take();            // what the editor has of them finds its source
    void FollowQuantity();  // where several orders may have them, they are of the one that has just as many
    // What goods have earned of another stock, as far as their source still has it. In which variants, says who types
    // the document, unless it has had them before.
    void TakeGift(const TGnlKalem& earner, const QString& stock, double missing);
private:
    struct TOpen {
        TSource source;
        TOpenLine openLine;
    };
    void Recall();
    bool WaitsForSave(const TGoods& one) const;  // with its piece of a waybill
    std::vector<TOpen> Open() const;             // of the stock in the editor

    std::vector<TGoods> givenUp;
    QString givenUpBy;  // the document
};
