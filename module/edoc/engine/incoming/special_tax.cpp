#include "module/edoc/engine/incoming/special_tax.h"
#include "module/core/format/numbers.h"
#include "module/edoc/engine/incoming/discounts.h"
#include "module/edoc/rules/codes/special_tax.h"
#include "module/invoice/document/document.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/totals/special_tax.h"
#include "module/invoice/lines/line_list.h"

static TSentTax SpecialTaxIn(const UblNode& owner)
{
    TSentTax sum;
    for (const UblNode& tax : owner.all("TaxTotal/TaxSubtotal"))
        if (const QString code = tax.text("TaxCategory/TaxScheme/TaxTypeCode");
            SpecialTaxCodes.contains(code) && tax.number("TaxAmount") > 0)
            sum = {code, sum.amount + tax.number("TaxAmount")};
    return sum;
}

// Many senders tell it in the header alone. Then it is what the VAT of a line is taken from beside its goods.
static double BesideGoods(const UblNode& invoiceLine)
{
    long double base = 0;
    for (const UblNode& tax : invoiceLine.all("TaxTotal/TaxSubtotal"))
        base = std::max<long double>(base, tax.number("TaxableAmount"));
    const double beside = RoundToDecimals(base - invoiceLine.number("LineExtensionAmount"), 2);
    return beside > 0.01 ? beside : 0;  // the sender has rounded
}

std::optional<std::vector<TSentTax>> SpecialTaxOfLines(const UblNode& invoice)
{
    const std::vector<UblNode> lines = invoice.all("InvoiceLine");
    const TSentTax whole = SpecialTaxIn(invoice);
    std::vector<TSentTax> told, beside;
    bool linesTell = false;
    long double left = whole.amount;
    for (const UblNode& line : lines) {
        linesTell |= told.emplace_back(SpecialTaxIn(line)).amount > 0;
        left -= beside.emplace_back(whole.list, BesideGoods(line)).amount;
    }
    if (linesTell || whole.amount == 0)
        return told;
    return std::abs(left) < 0.01L * (lines.size() + 1) ? std::optional(beside) : std::nullopt;
}

void TakeSpecialTax(const TSentTax& tax, const UblNode& invoiceLine, TGnlKalem& line)
{
    const long double gross = invoiceLine.number("InvoicedQuantity") * PriceOf(invoiceLine);
    line.OtvFlag = 0;
    line.OTVKod = tax.amount > 0 ? tax.list : QString();
    line.Otvtut = gross == 0 ? 0 : double(line.STra_BF * tax.amount / gross);  // of a piece
}

void BearTaxOfParcels(TGnlFat& purchase)
{
    const TGnlKalem* parcel = nullptr;
    for (const TGnlKalemPtr& line : purchase.FGnlKalemler.KlmList())
        if (line->KoliStok)
            parcel = line.get();
        else if (line->IsInParcel() && parcel) {
            KeepSpecialTax(*line, *parcel);
            line->Otvtut = parcel->STra_BF == 0 ? 0 : parcel->Otvtut * line->STra_BF / parcel->STra_BF;
        }
}

// A rate of two decimals, if that comes to the same kurus: a return tells it.
static long double ShareOf(double tax, double net, double pieces)
{
    const long double share = (long double)tax / net, rate = RoundToDecimals(share * 100, 2) / 100.0L;
    const auto amount = [&](long double each) { return RoundToDecimals(each * net * pieces, 2); };
    return amount(rate) == amount(share) ? rate : share;
}

bool BearSpecialTax(TGnlFat& purchase)
{
    bool any = false;
    const TGnlKalemler& lines = purchase.FGnlKalemler;
    for (int i = 0; i < lines.KalemAdedi(); i++) {
        TGnlKalem& line = *lines.GetKalem(i);
        const TGnlKalem& worked = *lines.GetYedekKalem(i);
        const double net = WithoutTaxInCost(purchase, worked, worked.STra_NF);
        if (line.OTVKod.isEmpty() || line.Otvtut <= 0 || net <= 0)
            continue;
        line.OtvFlag = purchase.Ust.Tipi == ftIade ? 1 : 2;
        BearTaxShare(line, ShareOf(line.Otvtut, net, lines.HesMik(worked)));
        any = true;
    }
    return any;
}
