// What a received e-invoice bills: its lines, and taxes that are a service of their own. Each has the stock that it is
// here.
#pragma once
#include "module/edoc/engine/incoming/matching.h"
#include "module/edoc/rules/model/ubl_node.h"
struct PARAM;
struct TReceivedDocument;

struct TSentItem {
    UblNode element;  // a line of the invoice, or a tax
    TIncomingItem names;
    QString stock{}, variant{};
};
struct TSentLevy : TSentItem {
    bool bearsVat = false;
};
struct TSentLine : TSentItem {
    std::vector<TSentLevy> levies{};
};

struct TSentLines {
    TSentLines(const TReceivedDocument& received, const PARAM& prm);
    QStringList FindStocks(const QString& supplier);  // of all with one statement; answers them

    std::vector<TSentLine> lines;
    std::vector<TSentLevy> levies;  // of the whole. Where lines have some, it only repeats them: then none
};
