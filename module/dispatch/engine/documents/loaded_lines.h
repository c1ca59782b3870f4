// Loading lines that wait for their document, and which of them share one.
#pragma once
#include "module/core/sql/conditions.h"
#include <vector>

struct TLoadingFilter {  // what is empty restricts nothing
    TDateBounds date{};
    TTextBounds number{}, customer{}, truck{};
    QString kod1{}, kod2{}, acik1{}, acik2{}, acik3{};
};

struct TLoadedLine {
    bool Secim = false;
    int key = 0;
    QString number;  // of the loading order
    QDateTime date;
    QString customer, customerName, consignee, consigneeName, truck;
    QString order, dispatch;
    QString stock, stockName, variant, variantName;
    double quantity = 0;
    bool eInvoice = false;  // the customer takes e-invoices; asked only where such documents may be made
};
std::vector<TLoadedLine> ReadLoadedLines(const TLoadingFilter& filter);  // of completed loading orders

// Truck, customer, consignee, the two codes, VAT in the price and the kind of export always part documents.
struct TDocumentBreaks {
    bool discountKinds = false, paymentPlan = false;  // a document that is paid has one of each
    bool condition = false, description = false, order = false, loading = false, project = false;
    int stockCode = -1;        // 0 the stock's group, 1 to 5 its codes
    int mostLines = 0;         // 0: no limit
    bool anyCustomer = false;  // goods that stay in the branch
    bool withoutExports = false;
};
// The keys of each document, in the order of its lines. Those that were taken meanwhile are left out.
std::vector<std::vector<int>> GroupLoadedLines(const std::vector<int>& keys, const TDocumentBreaks& breaks);

// From the loading line L: its header M, its dispatch line D, the order line O with its header H.
QString LoadedLinesSource();
QString WaitingLoadedLines();  // the condition: no document was made of it, and it holds something
