// What the checks of a line read from the tables. While many lines take new values together (TLineFeed::ChangeLines)
// nothing is written, so each question is asked once, and balances are read for all lines at a time.
#pragma once
#include "module/invoice/document/document.h"
#include <functional>
#include <map>

class TSharedReads {
public:
    explicit TSharedReads(TGnlFat& changed) : document(changed) {}

    bool Answer(const QString& question, const std::function<bool()>& read);
    // As TGnlFat::KalemBakiye, for the stock and variant of a line of the document.
    double Balance(const TGnlKalem& line, int branch, int depot, bool reserved);
    bool AnyLineHasStoredCells();  // of a warehouse; then each line is asked for its own
private:
    using TBalances = QHash<std::pair<QString, QString>, double>;  // by stock and variant

    TGnlFat& document;
    QHash<QString, bool> answers;
    std::map<std::tuple<int, int, bool>, TBalances> places;
};
