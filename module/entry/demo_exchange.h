// The way of an e-invoice from one demo company to the other, for machines without a display.
#pragma once
#include <QString>
#include <functional>
class TBasisClass;

struct TDemoExchange {
    TBasisClass &seller, &buyer;
    QString folder;  // plays the tax authority; it becomes both companies' setting
    QString number;  // of the seller's saved invoice
    std::function<void(const QString& company, const QString& step)> done;
};

// Drafts and sends it; the buyer receives, accepts and books it; the seller hears of that. Raises at the first failure.
void ExchangeDemoInvoice(const TDemoExchange& exchange);
