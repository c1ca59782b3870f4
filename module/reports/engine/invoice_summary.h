// The summary of invoices or waybills (icmal): a line a document, with the amounts of its header.
#pragma once
#include "module/ui/reports/prequery/invoice_options.h"
#include "module/ui/reports/prequery/prequery_model.h"
#include <map>

class TXQuery;

struct TIcmalSecenekleri {
    TFaturaRaporSecenekleri common{};
    bool Ozet = false;  // discounts and costs folded into one column each
    bool DovizBasilsin = false;
    bool BedelsizHaric = false;  // without export invoices that are free of charge
    QString TCNo_1{}, TCNo_2{}, VKN_1{}, VKN_2{}, VergiDairesi{};
};

QString IcmalStatement(const TPreQuery& data, const TIcmalSecenekleri& options);
QStringList TaxOfficesInUse();

struct TIcmalTutarlari {  // of one document
    int type = 0;
    double gross = 0, net = 0, vat = 0, specialTax = 0, total = 0;
    std::array<double, 5> discounts{};  // free goods, lines, the three general ones
    std::array<double, 3> costs{};
    int currency = 0;  // 0: lira
    double foreignTotal = 0;

    double Discounts() const;
    double Costs() const;
    double Net() const;                      // of an export without its freight and insurance
    double FoldedTotal() const;              // the columns of the short list added up
    double InCurrency(double amount) const;  // at the document's own rate; 0 where it has none
};

// What is open of the waybills that invoices have taken a part of, by the index of their row. Where one cannot be
// opened any more, its header counts.
std::map<int, TIcmalTutarlari> OpenPartsOf(TXQuery& waybills);

struct TIcmalDovizToplami {
    int currency = 0;
    long double gross = 0, vat = 0, total = 0;
};
void AddToCurrencyTotals(std::vector<TIcmalDovizToplami>& totals, const TIcmalTutarlari& document);  // lira stay out
