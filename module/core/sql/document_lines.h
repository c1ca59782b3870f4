// The one join of a document's header and lines. An order or offer for several branches (KAPATILMIS P) and a central
// invoice (X) have lines in other branches than their header, which for such an order is everybody's: branch -1.
#pragma once
#include "module/core/sql/literals.h"

// "line" and "header" are aliases in the statement; the header has KAPATILMIS beside its key.
SqlPiece LinesOfHeader(const char* line, const char* header);
SqlPiece InBranchesOfHeader(const char* lineBranch, const char* header);  // for lines that are found another way

// Movements that name an order deliver it in its branch or at a head office, which may deliver for its branches. Where
// older data repeat the order's number, each branch delivers its own. All four are columns or values in the statement;
// the trigger on TBLSTHAR counts by the same rule.
SqlPiece DeliveredFor(
    const QString& movementBranch, const QString& orderBranch, const QString& orderKind, const QString& orderNumber);

// The headers that the session may change: those of its branch, and at the head office the orders for several branches.
SqlPiece OwnHeaders(const char* header);

// What one piece of a stored line cost, with its discounts and without VAT (k_net_price in suite/schema/compat.sql):
// some companies keep gross prices in STHAR_NF. "details" is the TABLOTIPI of its table: 1 movements, 2 orders, 3
// offers. A view may have costs in STHAR_NF, which count on top.
SqlPiece NetPriceOf(const char* line, int details = 1, const char* costs = "0");

// The rate of VAT that the prices of a stored line hold, or 0. The aliases are those of the line, its header and its
// details.
SqlPiece VatInPriceOf(const char* line = "L", const char* header = "H", const char* details = "D");

// A price of a stored line before its discounts, without VAT: STHAR_BF, or what was agreed in foreign currency. That is
// 0 for lines in lira, which may have their net price in its column. "headers" is the table of the line's document.
SqlPiece GrossPriceOf(const char* line, const char* headers = "TBLFATUIRS", int details = 1);
SqlPiece ForeignPriceOf(const char* line, const char* headers = "TBLFATUIRS", int details = 1);
