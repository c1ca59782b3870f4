// Lines of a saved invoice that change where they are stored, as its waybills do.
#pragma once
#include "module/core/sql/bound_sql.h"
#include "module/invoice/document/document.h"

SqlPiece LinesOfInvoice(const TGnlFat& invoice);  // a condition

// A line "i" stays whole where rows beside it don't tell which of its pieces they are for.
SqlPiece MayBeDivided();

// So many pieces of a stored line get one of their own, after the others, with their share of what the line bears.
// Answers its row.
struct TDivision {
    SqlPiece document;  // its lines
    const char* quantity;
    QString changes;  // of the new line: columns and values for jsonb_build_object
};
int DivideStoredLine(const TGnlFat& invoice, int line, double pieces, const TDivision& how);

// After the change: whoever has the invoice open reads it again, and this object takes it over.
void FollowInMemory(TGnlFat& invoice, const std::function<void(TGnlKalem&)>& change);
