// The goods of an invoice line: names, codes, and what tracked goods must tell.
#include "module/edoc/engine/ubl/invoice_build.h"
#include "platform/base/errors.h"

// The customer's codes and the design's groups are fetched once for the whole invoice. Drugs and
// machines are loaded later, by the first line that needs them.
TInvoiceItems::TInvoiceItems(TInvoiceBuild& build)
    : build(build), customerCodes(CustomerItemCodes(build.document)), classificationGroups(build.design.Groups({2011}))
{}

void TInvoiceItems::Write(UblNode node, int index)
{
    const TGnlKalem& line = build.Line(index);
    const TDesignValues& design = build.design;
    // Under the older rules a line gets just the basic fields and one classification.
    // Identifications, instances and origin are left out.
    const bool older = build.options.OlderRules();
    const QString name = design.LineOr(2003, index, line.MALADI);
    const UblNode item = SetItem(node,
        {.Name = name,
            .SellersID = design.LineOr(2005, index, line.STra_KOD),
            .BuyersID = design.LineOr(2002, index, customerCodes.value(line.STra_KOD)),
            .ManufacturersID = design.LineOr(2006, index, line.SATREF_KOD),
            .Description = design.Line(2008, index),
            .Brand = design.Line(2009, index),
            .Model = design.LineOr(2010, index, build.ust.YatirimTesvik && !older ? name : QString())});
    if (older) {
        node.setIfAny("Item/CommodityClassification/ItemClassificationCode", design.Line(2011, index));
        return;
    }
    Identify(item, index);
    AddInstances(item, line);
    Classify(item, index);
}

// The kinds exclude each other: a market invoice is tested first, then a drug invoice, and all
// others take what the design says.
void TInvoiceItems::Identify(UblNode item, int index)
{
    const TGnlKalem& line = build.Line(index);
    if (build.ust.HalFaturasi != THalFatTip::ftHalBos) {
        AddMarketIdentifications(item, line, build.ust.HalFaturasi);
    } else if (build.ust.IlacFaturasi == TIlacTip::ftIlac) {
        // The details of all lines come in one go. They are kept for the lines that follow, so the
        // database is not asked for each line.
        if (!drugs)
            drugs = LoadDrugDetails(build.document);
        AddDrugIdentifications(item, line, drugs->value(line.IncKeyNo));
    } else {
        BuildAdditionalItemIdentification(item, build.design, index, build.options.TeknolojiDestek);
    }
    // Stays last, because the label numbers take the place of the identifications written above.
    if (build.ust.IDIS)
        SetIdisIdentifications(item, build.idis.value(line.IncKeyNo));
}

// An instant charging invoice needs the serial number of the unit on each line. An incentive
// invoice adds one instance for each machine of the line, and none for a line without machines.
void TInvoiceItems::AddInstances(UblNode item, const TGnlKalem& line)
{
    if (build.ust.SarjFaturasi == TSarjTip::ftSarjAnlik) {
        if (line.KalemDetay.SarjSeri.isEmpty())
            RaiseWarning("Şarj ünitesi seri numarası yazılması zorunludur");
        item.add("ItemInstance").set("SerialID", line.KalemDetay.SarjSeri);
    }
    if (!build.ust.YatirimTesvik)
        return;
    if (!machines)
        machines = LoadIncentiveMachines(build.document);
    for (const TYatirimTesvikInfo& machine : machines->value(line.IncKeyNo))
        item.add("ItemInstance").set("ProductTraceID", machine.fMakineSeriNo).set("SerialID", machine.fMakineID);
}

// Public administrations ask which list a code is from.
static void AddCommodityClassifications(UblNode item, const TDesignValues& design, int index, const QList<int>& groups)
{
    for (int k = 0; k < groups.size(); k++) {
        const QString code = design.Line(2011, index, groups[k]);
        if (code.isEmpty())
            continue;
        UblNode node = item.add("CommodityClassification").make("ItemClassificationCode").set({}, code);
        for (const auto& [tag, attribute] : {std::pair{2025, "listName"}, std::pair{2026, "listVersionID"}}) {
            const QString value = design.Line(tag, index, groups[k]);
            if (value.isEmpty())
                RaiseWarning(QString("CommodityClassification/ItemClassificationCode elemanının %1 özelliği zorunludur "
                                     "ve boş değer içermemelidir (Dizayn Kayıt No: %2)")
                                 .arg(attribute)
                                 .arg(k + 1));
            node.setAttribute({}, attribute, value);
        }
    }
}

// The kinds of spending of an investment: machines, buildings, land, others.
static QString IncentiveSpendingCode(const TGnlKalem& line)
{
    // Regulations 9 to 12 become 01 to 04: 9 less 8 is 1, with a 0 in front. Any other regulation
    // gives an empty text.
    return line.StokMevzuat >= 9 && line.StokMevzuat <= 12 ? '0' + QString::number(line.StokMevzuat - 8) : QString();
}

void TInvoiceItems::Classify(UblNode item, int index)
{
    const UblPath classification = "CommodityClassification/ItemClassificationCode";
    const TDesignValues& design = build.design;
    // Only public administrations get several classifications and a country of origin; the other
    // branches write a single code.
    if (IsPublicSectorInvoice(build.document, build.options)) {
        const QString country = design.Line(2027, index), countryName = design.Line(2028, index);
        if (country.isEmpty() || countryName.isEmpty())
            return;
        AddCommodityClassifications(item, design, index, classificationGroups);
        item.make("OriginCountry").set("IdentificationCode", country).set("Name", countryName);
    } else if (build.ust.YatirimTesvik) {
        // The code follows from the regulation of the stock here, and the design is not asked.
        item.set(classification, IncentiveSpendingCode(build.Line(index)));
    } else {
        item.setIfAny(classification, design.Line(2011, index));
    }
}
