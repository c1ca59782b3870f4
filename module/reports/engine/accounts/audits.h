// Documents against what was posted for them. One statement brings each header with the sums of its postings.
#pragma once
#include "module/ui/reports/prequery/prequery_model.h"
class TXQuery;

enum class TAuditFault : uint8_t { Stock, Customer, Integration, Ledger };

QString AuditStatement(const TPreQuery& data, bool allBranches, bool withLedger);

struct TAuditFinding {
    TAuditFault fault;
    double total;  // that was expected
};
// Both judge a row of that statement.
std::optional<TAuditFinding> FirstAuditFault(TXQuery& row);     // stock, customer, journal; to the kuruş but for stock
std::vector<TAuditFault> StockAndCustomerFaults(TXQuery& row);  // to the lira
