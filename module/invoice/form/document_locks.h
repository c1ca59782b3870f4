// What was done with a saved document since, and keeps it from being changed.
#pragma once
#include "module/invoice/form/header/document_choice.h"

size_t PrintsOf(const TGnlFat& document);  // so many times it was printed

class TDocumentLocks : public TFormPart {
public:
    explicit TDocumentLocks(TGnlFatFrm& entry) : TFormPart(entry) {}

    bool OnHeader() const { return IsPrinted(*GnlFat) || IsExported() || IsSent() || IsSettled(); }
    bool OnLines() const;  // and totals: they also wait for what became of them

    bool IsPrinted(const TGnlFat& document) const;
    bool RefusesPrinted(const TGnlFat& document) const;  // nor may this user change it, or print it again
    bool IsExported() const;                             // part of an export file
    bool IsSent() const;                                 // as an e-document, which allows no change in its state
    bool IsSettled() const;  // its special accounts are closed, or the transfer is approved or has a slip of its own
    bool HasLockedStocks() const;
    bool IsPriceDifference() const;  // a price that fell has made it
    bool IsMadeForBranch() const;    // an invoice of the head office, whose lines stay

    // Its voucher in the ledger changes with it: whoever has agreed to that once is not asked at each further step.
    bool VoucherMayChange(bool first, bool ask);

private:
    std::optional<TDocumentName> agreed;
};
