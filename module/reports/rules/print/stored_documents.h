// Saved documents on their way to paper.
#pragma once
#include "module/invoice/document/document.h"

// Fills in what is not stored, such as VAT by rate. The stored totals hold, whatever today's parameters make of them.
// Answers the VAT that the lines yield, which may not be the stored one.
double CalculateStoredTotals(TGnlFat& document);
bool PrepareForPrinting(TGnlFat& document);  // the same after reading the lines of its header

struct TStoredDocument {
    QString Number, Customer;
    int Branch = 0;
};
std::unique_ptr<TGnlFat> LoadForPrinting(TAltFat kind, const TStoredDocument& key);  // raises when it cannot

std::unique_ptr<TGnlFat> LoadNewestOf(TAltFat kind);  // of the branch, among the finished ones; null: there is none

struct TBulkPrintRequest {
    TAltFat Kind = afSFat;
    std::vector<TStoredDocument> Documents;
    QString PdfFile{};                        // empty: preview or printer
    std::function<bool(size_t done)> GoOn{};  // false stops the run; nothing is printed then
};
struct TBulkPrintResult {
    size_t Documents = 0;  // in the job
    QStringList Failures;  // a line for each of the others
    bool Stopped = false;
    bool Printed = false;  // the pages went to a printer or a file
};
TBulkPrintResult PrintStoredDocuments(const TBulkPrintRequest& request);  // as one job, in their order

// The document that waits for an approval, or had it; null when there is none.
std::unique_ptr<TGnlFat> LoadDocumentOfApproval(int approval);
// A temporary PDF of the document behind a row of WORKFLOWTRA; empty when the row has none.
QString PdfOfApprovalRow(int row, int design);
