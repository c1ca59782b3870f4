// What the supplier asks for. A purchase that was read from his invoice comes to the same total, to the kurus: an
// invoice may leave open how its charges and discounts are meant, and the reading counts with which the total agrees.
#pragma once
#include "module/edoc/engine/incoming/discounts.h"
#include "module/edoc/engine/incoming/purchase.h"
#include "module/edoc/engine/incoming/special_tax.h"

class TStatedTotals {
public:
    using TSpecialTaxes = std::optional<std::vector<TSentTax>>;
    // "due": the element of the invoice that names the total.
    TStatedTotals(const TReceivedDocument& received, const UblNode& due, const TPurchaseInMaking& draft,
        TIncomingDiscounts& discounts, const TSpecialTaxes& specialTaxes);

    // Finds places for what he asks for beside his lines, and for his discounts. Answers what does not agree even so.
    QString Settle();
    void Calculate();          // after the lines have changed
    QString Mismatch() const;  // empty: nothing is missing
    void KeepWithheld();
    void TakeOver();  // the last kurus, and his VAT

private:
    QString SettlePackaging();
    QString SettleDiscounts();
    double Tolerance() const { return RoundToDecimals(0.01L * invoice.all("InvoiceLine").size(), 2); }
    double Total() const { return inLira ? header.GenelToplam : header.DovizTut; }  // in the invoice's currency
    double Vat() const { return inLira ? header.KDV : header.DovizKdvTut; }
    double StatedVat() const;
    bool NetIsStated() const;
    std::optional<int> VatRateOfCharges(long double charges) const;
    void TakeMoreVat(double more);

    const UblNode &invoice, due, totals = invoice.find("LegalMonetaryTotal");
    const QString officialNumber, currency = due.attribute({}, "currencyID");
    const bool inLira = IsLiraCode(currency);
    const TPurchaseInMaking& draft;
    TGnlFat& purchase = draft.Document();
    TUstBilgiler& header = purchase.Ust;
    TIncomingDiscounts& discounts;
    const TSpecialTaxes& specialTaxes;
};

bool IsVat(const UblNode& tax);
bool WithheldByLine(const TGnlFat& purchase);
double LiraOf(const UblNode& invoice, long double amount, const QString& currency);  // 0: it names no rate
