// Lines that nobody types: of a scanner, a recipe, a plan, a list of stocks, a copy. They go through the editor, so
// that they get the prices, conditions and checks of a typed line.
//
//     form.Feed->Add({{"STK-001", 10}, {"STK-002", 4, {{"Fiyat", 240.0}, {"DepoKod", 2}}}});
#pragma once
#include "module/invoice/form/feed/shared_reads.h"
#include "module/invoice/form/form_part.h"
#include "module/invoice/form/lines/edited_row.h"
#include "module/invoice/lines/who_said.h"

struct TFedLine {
    QString stock;        // a code or a barcode
    double quantity = 0;  // in the unit of the barcode, else the main one, unless "fields" names it; 0: as proposed
    // By the names of the editor's fields: a text, a number or a date; of a box a bool, of a list the item's place.
    // Every other field takes what the editor proposes.
    std::vector<std::pair<QString, QVariant>> fields{};
    // Puts values over what the editor proposes: once the stock is known, and again before the line is stored.
    std::function<void(const TEditedRow&)> overwrite{};
    QChar said = SaidBy::User;  // who says the price and the discounts that it puts there: costs are offered
};

class TLineFeed : public TFormPart {
public:
    explicit TLineFeed(TGnlFatFrm& entry) : TFormPart(entry) {}

    // On the lines page; what stands in the editor is dropped. All lines are added or none (document_edit.h). False:
    // one was refused, and the user knows why.
    bool Add(const std::vector<TFedLine>& lines);
    // Lines that are complete, as a copy or the pieces of a split: they keep their values and are only checked.
    bool AddComplete(const std::vector<TGnlKalem>& lines);
    // "enter" fills the empty editor with the line at that place, and stores it.
    bool AddEach(size_t count, const std::function<void(size_t)>& enter);
    // Lines of the document, by their places, take these values through the same checks.
    bool ChangeLines(const std::vector<std::pair<int, TGnlKalem>>& changed);

    // The line in the editor, with what is being typed in the field that has the focus. Nothing: it keeps the focus.
    std::optional<TGnlKalem> TypedLine();
    bool TypeStock(const QString& stock);  // into the editor, which opens its fields; false: it was refused
    void TakePrice(double price);          // 0: none is given. A stock in foreign currency keeps its own, at the rate
    QSet<QString> StocksNotToRepeat() const;  // those of the document, where each may stand once
    // The new line in the editor adds to an equal one (equal_lines.h); false: there is none. Raises as a store does.
    bool MergeIntoEqualLine(const TGnlKalem& typed);
    void TakeOwnLookup(int digit);  // stock_choices.cpp

    TSharedReads* SharedReads() const { return shared; }  // null: no ChangeLines is at work
    // What "read" answers; within ChangeLines, what it answered to the same question before.
    bool Once(const QString& question, const std::function<bool()>& read) const
    {
        return shared ? shared->Answer(question, read) : read();
    }

    bool IsFeeding() const { return feeding; }
    bool FillsFields() const;                                 // more of the line in the editor follows
    bool TellsWhoSaid() const { return feeding && !typing; }  // the line in the editor is complete, and has its notes
    int Refused() const { return refused; }                   // the place of that line among the given ones; -1: none
private:
    bool CountsInOtherUnit() const;
    void Type(const TFedLine& line);
    void Enter(TGnlKalem line);

    bool feeding = false, typing = false;
    int refused = -1;
    TSharedReads* shared = nullptr;
};
