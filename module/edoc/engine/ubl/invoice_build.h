// One invoice while it is built: what its stages share. For this folder; invoice_builder.h is the way in.
//
// The figures are those of the calculated copies of the lines. Amounts are in the currency that is shown, as the
// document was totalled in it.
#pragma once
#include "module/edoc/engine/ubl/invoice_kind.h"
#include "module/edoc/engine/ubl/line_selection.h"
#include "module/edoc/engine/ubl/references.h"
#include "module/edoc/engine/ubl/tax_groups.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/engine/export/export_data.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/params/param_record.h"

struct TInvoiceBuild {
    TInvoiceBuild(TEDocConversion& conversion, TGnlFat& document);

    TEDocConversion& conversion;
    const TEDocOptions& options;
    const TEDocSettings& settings;
    const TDesignValues& design;
    TGnlFat& document;
    const TUstBilgiler& ust;
    const TGnlKalemler& lines;

    const std::unique_ptr<TIhracatEfatObj> exportData;  // of an export invoice
    const bool tobacco;
    const int exemptionCode;  // the document's, else that of its first line that has one; 0: none
    const bool diplomatic;    // no accommodation tax is paid
    const std::vector<TKalemSiraInfo> shown;
    const std::vector<TKalemOSBInfo> levies;
    const std::vector<TKalemOIVInfo> stopaj;
    const TOtvGroups otv;
    const TOrderReferences orders;
    const TDespatchReferences waybills;
    const TRecordsByLine<TIDISInfo> idis;

    UblNode invoice;
    TInvoiceKind kind;
    int withholdingCode = 0;  // the last one that was found: it serves lines whose own is unknown
    bool zeroRated = false;   // a subtotal was written that an exemption invoice must have

    void Step(int number) { conversion.Step(number); }
    const QString& Currency() { return conversion.Currency(); }
    double Amount(long double amount) const { return conversion.DocumentAmount(amount); }
    double Round(long double amount) const { return RoundAmount(conversion.NDSVal[ndstTutar], amount); }
    const TGnlKalem& Line(int index) const { return *lines.GetYedekKalem(index); }
    bool IsIncentiveReturn() const { return ust.YatirimTesvik && ust.Tipi == ftIade; }  // needs no exemption
};

struct TInvoiceLineFigures {  // as the line shows them
    double Quantity = 0, Price = 0;
    double MainQuantity = 0;   // in the stock's main unit
    long double Discount = 0;  // its own, not rounded
    double Allowance = 0;      // with its share of the sub-costs' discounts, and the difference
    double Difference = 0;     // what the lines of an export lack of the document's discounts: the first one takes it
    long double Vat = 0;       // as the totals calculated it, not rounded

    long double Gross() const { return (long double)Quantity * Price; }
};

// The stages, each in a file of its name.
void WriteInvoiceHeader(TInvoiceBuild& build);
QString WriteInvoiceParties(TInvoiceBuild& build);  // answers the customer's e-mail address
void WriteInvoiceTaxes(TInvoiceBuild& build);
void WriteMonetaryTotal(TInvoiceBuild& build);
void WriteInvoiceLines(TInvoiceBuild& build);
void WriteLineTaxes(TInvoiceBuild& build, UblNode node, int index, const TInvoiceLineFigures& figures);

// The older rules (older_rules.cpp) have the same lines and the same figures, and tell less about them.
void WriteOlderInvoice(TInvoiceBuild& build);
QString OlderExemptionReason(const TUstBilgiler& header, double vatRate);
TUblSubtotal OlderWithholdingSubtotal(double tax, double share);

class TInvoiceItems {  // line_item.cpp
public:
    explicit TInvoiceItems(TInvoiceBuild& build);
    void Write(UblNode node, int index);
private:
    void Identify(UblNode item, int index);
    void AddInstances(UblNode item, const TGnlKalem& line);
    void Classify(UblNode item, int index);
    TInvoiceBuild& build;
    const QHash<QString, QString> customerCodes;
    const QList<int> classificationGroups;
    std::optional<TRecordsByLine<TIlacInfo>> drugs;
    std::optional<TRecordsByLine<TYatirimTesvikInfo>> machines;
};

QString InvoiceIdOf(const TGnlFat& document, const TEDocOptions& options);  // invoice_header.cpp
double DocumentExchangeRate(const TInvoiceBuild& build);

// Subtotals that the document and its lines have alike (invoice_taxes.cpp).
// The share is that of the document, or of a line where each has its own; withholdingCode is found too, if there is
// one.
double FindWithholdingShare(TInvoiceBuild& build, const TGnlKalem* line = nullptr);
double WithholdingShare(TInvoiceBuild& build, const TGnlKalem* line = nullptr);  // raises when there is no code
double FreightWithholdingShare(const TInvoiceBuild& build);
double WithholdingShareOfSum(const TInvoiceBuild& build, const TTevkifatDetay& sum);
TUblSubtotal WithholdingSubtotal(TInvoiceBuild& build, int code, double tax, double share);
TUblSubtotal OtvSubtotal(TInvoiceBuild& build, const TKalemOtvInfo& tax);
TUblSubtotal AccommodationSubtotal(TInvoiceBuild& build, const TKonaklamaInfo& tax);
long double RoundingOf(const TInvoiceBuild& build);  // of the grand total, to whole lira for example
[[noreturn]] void RefuseMissingExemption();
