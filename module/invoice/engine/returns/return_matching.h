// Goods go back to a supplier: each line of the return names the purchase that it came with, and how its amount is
// refunded. All of it stays in memory; the save of the return writes it (banking/rules/cards/card_refunds.h).
#pragma once
#include "module/banking/rules/cards/card_records.h"
#include "module/invoice/document/document.h"

struct TPurchaseLine {
    QString number;
    QDateTime date;
    int sira = 0, depot = 0;
    double quantity = 0, price = 0;
};

struct TPaidCard {
    QString code;
    double paid = 0;  // not with points
    int instalments = 0;
    bool hasPoints = false;
};
std::vector<TPaidCard> CardsThatPaid(const QString& Entegrefkey);

struct TReturnRow {
    const TGnlKalem* line;
    double netPrice = 0;
    double amount = 0;  // to be refunded: less discounts, with VAT
    QString source;     // empty: the line is not matched
    QDateTime sourceDate;
    std::vector<TTahsilatList> refunds;
    QString storedKey;    // of a purchase that was matched before: it may be another account's by now
    bool chosen = false;  // among the purchases, and not just named by the line
};

class TReturnMatching {
public:
    explicit TReturnMatching(const TGnlFat& document);  // with the matches that are stored, or that the lines name

    std::vector<TReturnRow> Rows;
    // Purchases of the row's stock from this supplier, also those of the year before; with a number only its lines.
    std::vector<TPurchaseLine> Purchases(const TReturnRow& row, const QString& number = {}) const;
    static void SetSource(TReturnRow& row, const QString& number, const QDateTime& date);  // another one has no refunds
    // The first row whose line names an invoice that did not bring its stock from this supplier; null: there is none.
    const TReturnRow* WrongSource() const;
    bool RefundsEntered() const;
    // Those that paid its source, less what other lines and other returns have brought them.
    std::vector<TPaidCard> CardsOf(const TReturnRow& row) const;
    TKartListe GetOdemeIadeList() const;
private:
    QString PurchaseKey(const TReturnRow& row) const;  // under which the payments of its source stand
    void ReadSourceHeaders();
    void FindYearBefore();
    const TGnlFat& document;
    QString companyBefore;  // that holds the year before; empty: there is none
    QDateTime firstDay;     // of the year before, where that was closed within this company
};
