// Who puts an offer right once it is ordered, an order after its delivery, or an invoice after some of its goods came
// back, leaves documents that say what it said before. He is told which, where it is about money, and what no delivery
// bears of an order's costs.
#pragma once
#include "platform/base/value_types.h"
#include <QHash>
#include <QStringList>
#include <optional>
#include <vector>
class TGnlFat;
class TKorBatchInsertUpdate;

class TFormerTerms {
public:
    TFormerTerms(TGnlFat& document, TKorBatchInsertUpdate& asked);  // before it is written, to be asked with others
    void Tell() const;                                              // once that is committed
private:
    struct TLine {
        QString document;
        double pieces = 0, vat = 0, withVat = 1;  // 1.2: the price was agreed with 20 % VAT
        double price = 0, foreign = 0;            // before discounts, without VAT
        double discount = 0, general = 0;         // shares of it that the line's discounts take, and the document's
        int currency = 0, days = 0;
        bool inCash = false, unfinished = false, sent = false;
        Numbered<double, 3> costs{};
    };
    using TLines = QHash<int, TLine>;
    static TLines Read(TAltFat kind, const QList<int>& keys);
    QStringList Former() const;
    QStringList Uncharged() const;

    TGnlFat& document;
    std::vector<std::pair<int, int>> links;  // a line of the document, and one that was made of it
    TLines before, made;
    std::optional<Numbered<double, 3>> uncharged;  // of an order, before
};
