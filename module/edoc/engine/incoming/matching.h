// The company's own codes for what a stranger's document names.
#pragma once
#include "module/invoice/lines/temporary_stock.h"
#include <QStringList>
#include <vector>
class TCurrencyCodeList;
class UblNode;

// A supplier's card before any other; then by identity number. Empty: none. Raises for an empty number.
QString FindCustomerByTaxNumber(const QString& taxNumber);
// Of this sender's cards the one to which these sales invoices went. Empty: none, or several.
QString CustomerOfInvoices(const QStringList& officialNumbers, const QString& taxNumber);

struct TTaxNumberCards {
    std::vector<QStringList> usable;  // code and name; suppliers first
    QString lastUnusable;             // locked for entry
};
TTaxNumberCards CardsWithTaxNumber(const QString& taxNumber);  // or with that identity number

struct TIncomingItem {  // in the order in which they are tried
    QString mappedStock, sellersId, buyersId, manufacturersId, description;
    QString name;                                  // for the user alone
    static TIncomingItem Of(const UblNode& item);  // its three ids; where it has none, its name is one
    QString FirstId() const;
};
// A tax of phone or electricity is an item, too: who has it apart from its service says so once, for each supplier.
QString CodeOfLevy(const QString& taxTypeCode);
bool IsCodeOfLevy(const QString& code);
// A stock for each item, with the size that the supplier's code means. Each name is tried as his code, stock code,
// producer code and barcode; what fits nothing gets the temporary stock, whose card is made when it is missing.
QStringList MatchIncomingStocks(
    const std::vector<TIncomingItem>& items, const QString& supplier, QStringList* variants = nullptr);

bool IsLiraCode(const QString& currency);
int OwnCurrencyOf(const QString& currency, const TCurrencyCodeList& currencies);  // 0: lira; raises when not matched
