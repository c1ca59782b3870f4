// What a purchase invoice charged beyond its order or the price list, line by line.
#pragma once
#include "module/invoice/document/document.h"

enum TInvoiceType : uint8_t { InOrder, InPrice };  // against the order's lines, or against the price list

struct TOrderLineRec {  // the line of a supplier order that stands behind an invoice line
    QString StokKodu;
    double Miktar = 0, MalFazlasi = 0;  // without free goods, and these
    double BFiyat = 0, NFiyat = 0;      // the gross one includes VAT where the invoice does
    QDateTime Tarih;
    Numbered<double, 6> Iskonto;
    int IncKeyNo = 0;
};

struct TDiffItem {      // one chosen difference
    double Amount = 0;  // of the whole line, never negative
    int StharIncKeyNo = 0, SipIncKeyNo = 0;
    QString FatStokKodu, FarkFatStokKodu;  // of the source line and of the new one; TPriceDif fills them
};

struct TDifferenceRow {
    const TGnlKalem* line;  // of the invoice, which outlives the row
    std::optional<TOrderLineRec> order;
    double difference = 0;  // above 0: the invoice charged too much
    bool selected = false;
};

struct TComparison {
    TInvoiceType against = InOrder;
    bool net = false;           // net prices are compared, else gross ones
    QDateTime priceDate;        // of the price list
    bool withIncreases = true;  // false: a list price above the invoice's counts as the invoice's
};

class TDifferences {
public:
    TDifferences() = default;
    // Against orders only lines that name one are rows. The statements do not grow with the lines.
    TDifferences(const TGnlFat& invoice, const TComparison& how);

    std::vector<TDifferenceRow> Rows;
    bool IncludeVat = false;  // gross prices of an invoice that includes VAT do; net prices never
    bool HasOrderLines() const;
    bool Toggle(size_t row);  // false: it lies on the other side of zero than those that are chosen
    bool Negative() const;    // the chosen rows were too cheap: the supplier bills the rest
    double Total() const;
    std::vector<TDiffItem> Items() const;
private:
    void CompareWithOrders(const TGnlFat& invoice, bool net);
    void CompareWithPriceList(const TGnlFat& invoice, const TComparison& how);
};
