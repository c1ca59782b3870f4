// Which document bills the price difference of which (TBLFIYFARKMAS). The corrected one bears an F in the place of one
// of its own codes or of its text, for lists and reports alone: who reads a header gets its own texts, and the program
// goes by the links.
#pragma once
#include "module/core/sql/bound_sql.h"
#include "module/invoice/document/header_record.h"
class TXQuery;

SqlPiece PriceDifferenceMarker();  // the column that bears the F

struct TBilledSource {
    int branch;
    TAltFat kind;
    QString number, customer, formerMark;  // what stood in the place of the mark
};
int LinkPriceDifference(const TBilledSource& source, const TUstBilgiler& made);  // the key of the link

// What a header of a statement has in KOD1, KOD2 or ACIKLAMA when nobody looks at the mark.
SqlPiece OwnText(const QString& header, const QString& column);
QString OwnText(TXQuery& header, const char* column);  // of the row that it stands on

// Of its row among headers, and of its links.
SqlPiece IsDocument(const TUstBilgiler& document);
// It stays as it is until the document that bills its difference is deleted.
bool HasPriceDifference(const TUstBilgiler& document);
TQuestion<bool> LinkedDifferenceQuestion(const TUstBilgiler& document);  // the same, for a round trip with others
// Whether that, or the same of a waybill that it bills, keeps it from being corrected: has rows then.
db::Bound PriceDifferenceQuestion(const TUstBilgiler& document);
// Keys of an invoice's lines that have their difference from their waybill.
QSet<int> LinesWithDifference(const TUstBilgiler& invoice);

// Documents that are gone bill no difference any more: what they corrected gets its own text back, and may be billed
// again. "unnamed" are links that name no kind.
db::Bound FreeCorrected(
    int branch, TAltFat kind, const QStringList& gone, const QString& customer, bool unnamed = false);

// An invoice replaces waybills. Before they are deleted it takes over their differences, and those that they billed;
// afterwards the lines of differences name it in the place of waybills that are gone.
std::vector<db::Bound> TakeOverDifferences(
    const TUstBilgiler& invoice, int branch, TAltFat waybillKind, const QStringList& waybills);
db::Bound DifferencesName(const TUstBilgiler& invoice, int branch, TAltFat waybillKind, const QStringList& gone);
