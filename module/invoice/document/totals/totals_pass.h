// One run of the totals: the steps that lead from prices and discounts to taxes and the grand total. Private to the
// totals files. A run works on copies of the lines and replaces every total it builds, so that running again changes
// nothing. Amounts stay exact until a step says that it rounds.
#pragma once
#include "module/core/containers/record_tree.h"
#include "module/core/format/numbers.h"
#include "module/invoice/document/document_rules.h"
#include "module/invoice/document/totals/document_totals.h"
#include "module/invoice/document/totals/withholding_codes.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/params/param_record.h"
#include <map>

struct TotalsSettings {  // of the group FATURA, read once a run
    TotalsSettings();
    bool communicationTax;  // the special tax is ÖİV: on top of the price, and free of VAT
    bool exactAmounts;      // line amounts are not rounded
    // all from the same price, instead of each from what the one before left
    bool flatLineDiscounts, flatGeneralDiscounts;
    bool discountedCarton;      // general discounts lower the carton price that VAT is taken from
    bool specialBase, silver;   // part of the price carries no VAT
    bool taxFromPurchasePrice;  // the special tax is at least that of the purchase price
    bool taxByUnit;             // and not by weight
    bool freightSupport;
    bool allGoodsWithhold;  // income tax (stopaj) is withheld from goods too, not only from services
    int holdingTaxCost;     // extra cost that takes the holding tax, 0: none
};

class TotalsPass {
public:
    TotalsPass(TGnlFat& document, bool firstAssignment, const TYuvFarklari* firstRun, bool foreign);
    TYuvFarklari Run(double screenTotal, double screenVat, TDocumentTotals::AfterCopies afterCopies);
private:
    struct Line {  // on its way through the steps; prices and taxes are those of one unit
        const int index;
        TGnlKalem& copy;  // what the totals write
        const TGnlKalem& entered;
        const double enteredRate;
        long double quantity = 0;       // 1 where the price is the amount
        long double listPrice = 0;      // before discounts, without VAT
        long double price = 0;          // what the steps so far have left
        long double lateFreeGoods = 0;  // pharmacists: what free goods took off, after the first discount
        long double untaxed = 0;        // its part without VAT: gold, silver, special base
        bool carton = false;            // cigarettes: VAT is that of the carton's price
        bool hasTax = false;            // special consumption tax applies
        long double taxInside = 0;      // its share that stands in what a typed price, or a discount in lira, says
        long double tax = 0;
        long double generalDiscount = 0;
        long double vat = 0;    // of the whole line
        long double total = 0;  // the whole line with its taxes
    };
    struct Owed {  // what rounding has left so far
        long double amount = 0, discount = 0;
    };
    struct VatRate {
        double rate;
        long double base, vat;
        long double extraVat;  // part of vat that no price includes: extra costs, packaging, free goods
        long double given;     // typed VAT of a withholding refund
    };

    // totals_setup.cpp
    void Reset();
    void FreightDiscountByWeight();
    bool Begin(Line& line);  // false: nothing to calculate
    void ListPrice(Line& line);
    Owed& OwedToWhole(const TGnlKalem& part);  // the line that it was a part of; any other line is owed nothing
    void FreeGoodsDiscount(Line& line);
    void TakeTaxOut(Line& line);
    void RegionDifference(Line& line);
    long double UntaxedPart(const Line& line);
    double GoldRate(int currency);
    long double PriceWithoutVat(const Line& line, long double price) const;
    bool RebuildsCost(int number) const;
    bool SupportsFreight() const;    // a customer's order, where the company bears some of the freight
    bool FreightOfDocument() const;  // its factor is typed, and not the customer's
    double FreightFactor() const;

    // totals_discounts.cpp
    void LineDiscounts(Line& line);
    void GeneralDiscounts(Line& line);
    void FreightDiscount(Line& line);
    void ReduceCartonPrice(TGnlKalem& line, double rate) const;
    double GeneralDiscountRate(int number, const TGnlKalem& line);
    long double Discounted(long double price, double rate) const;
    void RoundGeneralDiscounts();
    void GeneralRatesFromAmounts();

    // totals_costs.cpp
    void ExtraCosts(Line& line);
    void NetPrice(Line& line);
    long double SpecialTax(const Line& line, long double net) const;
    long double TaxShare(const Line& line) const;    // of the net price; 0 where the tax is an amount
    long double LeastTaxed(const Line& line) const;  // net price that the tax is taken from at least

    // totals_vat.cpp
    void Vat(Line& line);
    void AddToVatBucket(double rate, long double base, long double extraBase, double given = 0);
    void Exemption(const Line& line);
    void LineTaxes(Line& line);
    void Withholding(Line& line);
    void CloseWithholding();
    void WithholdByLine();
    void WithholdByDocument();
    void WithheldByRate();

    // totals_freight.cpp
    void DueDate(const Line& line);
    void FreightRules();
    void VatOfExtraCosts();

    // totals_closing.cpp
    void VatTotals();
    void HeaderTotals();
    bool IncomeTaxIsLeft() const;
    void FoldFreightIntoPrices();
    void AverageDueDays();
    void ScreenVat(double screenTotal, double screenVat);

    double Round(long double amount) const { return RoundToDecimals(amount, doc.NDSVal[ndstTutar]); }
    void AddCost(int number, double amount)
    {
        if (number >= 1 && number <= 3)
            ust.Fat_AltM[number] += amount;
    }
    void Trace(int step) const
    {
        if (tracing)
            doc.Totals.InvoiceTraceLogWrite(QString::number(step), "MAKECALC");
    }

    TGnlFat& doc;
    TUstBilgiler& ust;
    const PARAM& prm;
    TGnlKalemler& lines;
    const TotalsSettings settings;
    const bool firstAssignment;          // values that are entered once are computed anew
    const TYuvFarklari* const firstRun;  // rounding differences that this run evens out; null on the first run
    const bool foreign;                  // amounts are in the document's currency
    const bool tracing;
    // The same for all lines.
    const bool discountsFromPrice;     // and not from what remains
    const bool vatIncluded, vatFirst;  // prices include VAT; it comes off before the discounts
    const bool taxWaived;              // special code 2 waives the special tax
    const bool taxInCost;              // the special tax of purchases is part of the net price
    // pharmacist's invoice; general discount 3 by weight; withholding by line
    const bool pharmacy, freightDiscount, byLine;
    const bool vatRefund;     // VAT amounts are typed
    const int incomeTaxCost;  // extra cost that holds the withheld income tax; 0: none
    const TStayTax stayTax;
    std::map<int, double> goldRates;  // exchange rates by currency

    TYuvFarklari result;
    std::vector<VatRate> vatRates;                        // in the order in which the lines brought them
    std::map<std::pair<int, double>, Owed> owedToWholes;  // by WholeLine, and price
    Owed owedToNone;
    std::map<int, long double> owedToParcels;  // what rounding has left so far of the discounts on what each holds
    long double net = 0, gross = 0;            // lines without and with VAT
    long double taxInside = 0;                 // special tax that is part of them
    long double region = 0, holdingTax = 0;
    Numbered<long double, 3> general, generalBase;  // general discounts, and the amounts they were taken from
    Numbered<double, 3> headerRates;                // for lines without a rate of their own
    Numbered<bool, 3> lineRatesUsed{};
    bool dueDatesFromLines = false, diplomat = false;
};

QString ExemptionCodeOfLine(const TGnlKalem& line);  // VAT exemption code that the stock brings

// What the withholding steps share with the calls from outside; withholding.cpp.
double TevkifatMatrahi(const TGnlFat& document);                       // invoice total that the limit is compared with
bool IsWithheld(const TGnlFat& document, const TTevkifatDetay& code);  // its own total reaches the limit
bool GoodsWithheld(const TGnlFat& document);                           // by one share for the whole document
void ForgetFreightOfBefore(TGnlFat& document);                         // its withheld VAT, once there is no freight
long double InCurrencyOfDocument(const TGnlFat& document, const TGnlKalem& line);  // what a unit of the line's is there
long double Share(double part, double whole);                                      // 0 for a whole of 0
