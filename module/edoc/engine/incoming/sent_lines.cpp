#include "module/edoc/engine/incoming/sent_lines.h"
#include "module/core/settings/shared_params.h"
#include "module/core/sql/literals.h"
#include "module/data/dataset/xquery.h"
#include "module/edoc/engine/incoming/purchase.h"
#include "module/edoc/engine/incoming/stated_totals.h"
#include "module/invoice/params/param_record.h"

// What the user has put on the received lines, in their order.
static QStringList MappedStocks(const TReceivedDocument& received)
{
    QStringList stocks;
    if (received.isEArchive || !UsesKnownCodes.IsOn())
        return stocks;
    TXQuery q;
    q.RecSQL(Sql("Select K.STOK_KODU From TBLEFATKALEM K Join TBLEFATMAS A On A.INCKEYNO = K.EFATMASINC"
                 " Where A.EFATINCKEYNO = %1 Order By K.SIRA, K.INCKEYNO",
        received.key));
    for (; !q.Eof(); q.Next())
        stocks += q.Fields(0).AsString();
    return stocks;
}

// Those of electricity are, that of phone calls isn't.
static bool IsInVatBase(const UblNode& levy, const UblNode& owner, double net)
{
    return std::ranges::any_of(owner.all("TaxTotal/TaxSubtotal"), [&](const UblNode& tax) {
        return IsVat(tax) && tax.number("TaxableAmount") - net > levy.number("TaxAmount") - 0.005;
    });
}

// The taxes of phone and electricity can't be deducted: they are a part of what the service costs. So is that of a
// hotel where the company doesn't keep it apart.
static std::vector<TSentLevy> LeviesOf(const UblNode& owner, double net, const PARAM& prm)
{
    static const QStringList codes{"4080", "4081", "4071", "8002", "8004", "8005"};
    std::vector<TSentLevy> levies;
    for (const UblNode& tax : owner.all("TaxTotal/TaxSubtotal")) {
        const QString code = tax.text("TaxCategory/TaxScheme/TaxTypeCode");
        const bool isLevy = codes.contains(code) || (code == "0059" && !prm.KONAKLAMA);
        if (isLevy && tax.number("TaxAmount") > 0)
            levies.push_back({{tax, {.sellersId = CodeOfLevy(code), .name = tax.text("TaxCategory/TaxScheme/Name")}},
                IsInVatBase(tax, owner, net)});
    }
    return levies;
}

TSentLines::TSentLines(const TReceivedDocument& received, const PARAM& prm)
{
    const UblNode& invoice = received.root;
    const QStringList mapped = MappedStocks(received);
    bool haveLevies = false;
    for (const UblNode& element : invoice.all("InvoiceLine")) {
        TIncomingItem names = TIncomingItem::Of(element.find("Item"));
        names.description = element.text("Item/Description");
        names.mappedStock = mapped.value(qsizetype(lines.size()));
        lines.push_back({{element, names}, LeviesOf(element, element.number("LineExtensionAmount"), prm)});
        haveLevies = haveLevies || !lines.back().levies.empty();
    }
    if (!haveLevies)
        levies = LeviesOf(invoice, invoice.number("LegalMonetaryTotal/TaxExclusiveAmount"), prm);
}

QStringList TSentLines::FindStocks(const QString& supplier)
{
    std::vector<TSentItem*> items;
    for (TSentLine& line : lines)
        items.push_back(&line);
    for (TSentLine& line : lines)
        for (TSentLevy& levy : line.levies)
            items.push_back(&levy);
    for (TSentLevy& levy : levies)
        items.push_back(&levy);

    std::vector<TIncomingItem> names;
    for (const TSentItem* item : items)
        names.push_back(item->names);
    QStringList variants;
    const QStringList stocks = MatchIncomingStocks(names, supplier, &variants);
    for (qsizetype i = 0; TSentItem * item : items) {
        item->stock = stocks[i];
        item->variant = variants[i];
        i++;
    }
    return stocks;
}
