// The parts of a UBL-TR invoice that look alike whoever supplies the figures. Nothing here calculates or rounds.
#pragma once
#include "module/edoc/engine/ubl/conversion.h"

// The frame

UblNode NewUblInvoice(const QString& profile);
void SetIssueDateAndTime(UblNode document, const TDesignValues& design, const QDateTime& date);  // the time is now
// The design's notes, in its order; those of blanks alone are left out.
void AddDesignNotes(UblNode document, const TDesignValues& design, std::initializer_list<int> tags);
// From the currency that is shown to the other one. Without a date none is written.
void SetPricingExchangeRate(UblNode invoice, TEDocConversion& conversion, double rate, const QDateTime& date);
void EmbedStyleSheetOf(UblNode document, const TDesignValues& design, TEBelge kind);  // last of all
void EmbedNamedStyleSheet(UblNode document, const QString& sheet);                    // a name alone is one of ours
// The signature, and the company as the supplier.
void WriteOwnParty(UblNode document, TEDocConversion& conversion, const QStringList& identifications = {});
QString CustomerEmailOf(const UblNode& invoice, const TEDocOptions& options);  // raises when one is needed and lacks

// Taxes

struct TUblExemption {
    QString Code;
    std::optional<QString> Reason;  // an empty one is written too
};
struct TUblSubtotal {
    std::optional<double> Taxable;
    double Tax = 0;
    std::optional<double> Percent = 0;
    QString Name, TypeCode;
    TUblExemption Exemption;
    std::optional<int> Sequence;  // lines have one
};
TUblSubtotal VatSubtotal(double tax, std::optional<double> percent, const TUblExemption& exemption = {});
void AddTaxSubtotal(UblNode taxTotal, const TUblSubtotal& subtotal, const QString& currency);
void AddTaxTotal(UblNode parent, UblPath path, long double amount, const std::vector<TUblSubtotal>& subtotals,
    const QString& currency);
TUblExemption DescribedExemption(TEDocCodes& codes, int code);  // raises when the code has no description
QString WithholdingName(TEDocCodes& codes, int code);           // likewise

// Totals

struct TUblMonetaryTotal {
    double LineExtension = 0, TaxExclusive = 0, TaxInclusive = 0;
    std::optional<double> Allowances, Charges, Rounding;
    double Payable = 0;
};
void SetMonetaryTotal(UblNode document, const TUblMonetaryTotal& total, const QString& currency);

struct TAllowanceCharge {
    bool FChargeIndicator = false;
    std::optional<QString> FAllowanceChargeReason;
    double FMultiplierFactorNumeric = 0;
    std::optional<int> FSequenceNumeric;
    double FAmount = 0, FBaseAmount = 0;
};
void AddAllowanceCharge(UblNode parent, const TAllowanceCharge& entry, const QString& currency);

// References

struct TUblReference {  // empty texts are left out, but for the ID
    QString ID;
    QDateTime IssueDate;
    QString SchemeID, Type, TypeCode, Description;
};
UblNode AddDocumentReference(UblNode parent, UblPath path, const TUblReference& reference);

// Lines

struct TUblLineHead {
    int Number = 0;
    double Quantity = 0;
    QString UnitCode;
    double Price = 0;
    QString Currency;
};
UblNode AddInvoiceLine(UblNode invoice, const TUblLineHead& head);

struct TUblItem {  // empty texts are left out, but for the name and the seller's code
    QString Name, SellersID, BuyersID, ManufacturersID, Description, Brand, Model;
};
UblNode SetItem(UblNode line, const TUblItem& item);  // answers the Item
