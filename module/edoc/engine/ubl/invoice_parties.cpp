// Who sells, who is billed, who buys, and how they pay.
#include "module/core/messages/catalogue.h"
#include "module/data/dataset/xquery.h"
#include "module/edoc/engine/parties/parties.h"
#include "module/edoc/engine/ubl/invoice_build.h"
#include "module/edoc/engine/ubl/payment.h"
#include "platform/base/errors.h"

// Gives the own party one SEVKIYATNO pair for each distinct shipment number, and only on IDIS
// invoices that are not e-archive. The others get an empty list and no warning.
static QStringList ShipmentIdentifications(const TInvoiceBuild& build)
{
    if (!build.ust.IDIS || build.options.IsEArsiv)
        return {};
    QStringList pairs;
    for (const QString& number : IdisShipmentNumbers(build.document, build.idis))
        pairs += "SEVKIYATNO=" + number;
    if (pairs.isEmpty())
        RaiseWarning(Msg(5914, "Enter the shipment number"));
    return pairs;
}

static void WriteExportParties(TInvoiceBuild& build)
{
    // The export data must be present before an invoice with the Ihracat option gets here.
    FillPaymentMeans(build.invoice, build.design, build.exportData->EfatOdemeTip());
    // Customs takes the customer's place in the document, so the foreign buyer goes into
    // BuyerCustomerParty.
    build.invoice.attach("AccountingCustomerParty", FillExportCustomsParty());
    build.invoice.attach(
        "BuyerCustomerParty", FillExportBuyerParty(build.conversion, build.ust.Cari, build.ust.TesCari));
}

// The unit of the administration that spends the money is named on the lines.
static QString GetBuyerCustomerCode(const TGnlFat& document)
{
    // The first line that names a unit decides for the whole invoice; units on later lines are not
    // looked at. Without one, the customer of the header is the buyer.
    for (const TGnlKalemPtr& line : document.FGnlKalemler.KlmList())
        if (!line->KalemDetay.PayingUnit().isEmpty())
            return line->KalemDetay.PayingUnit();
    return document.Ust.Cari.Kod;
}

static void WritePublicBuyer(TInvoiceBuild& build)
{
    TCariMas buyer;
    TXQuery q;
    TEDocConversion withoutDesign(build.options, build.conversion.Codes);  // whose values are those of the customer
    // When no record is found for the code, the invoice gets no BuyerCustomerParty, but the
    // payment means below are still written.
    if (CariBilgiGetir(GetBuyerCustomerCode(build.document), buyer, q))
        build.invoice.attach("BuyerCustomerParty", FillCustomerParty(withoutDesign, buyer, {}));
    FillPublicPaymentMeans(build.invoice, build.design);
}

static void WriteCustomer(TInvoiceBuild& build)
{
    if (IsPublicSectorInvoice(build.document, build.options))
        WritePublicBuyer(build);
    else
        FillDesignPaymentMeans(build.invoice, build.design);
    TUstBilgiler& u = build.document.Ust;
    // A delivery customer counts only if it has a code; otherwise the billed customer is also the
    // receiver.
    const TCariMas& receiver = u.TesCari.Kod.isEmpty() ? u.Cari : u.TesCari;
    // City and district may be missing only on an e-archive invoice for abroad whose receiver is
    // not in TR.
    const TCustomerPartyRules rules{.RequireCityDistrict = !build.options.YurtDisiEArsiv || receiver.ULKE_KODU == u"TR",
        .Fat = &build.document,
        .TeknolojiDestek = build.options.TeknolojiDestek};
    build.invoice.attach("AccountingCustomerParty", FillCustomerParty(build.conversion, u.Cari, receiver, rules));
}

QString WriteInvoiceParties(TInvoiceBuild& build)
{
    build.Step(18);
    WriteOwnParty(build.invoice, build.conversion, ShipmentIdentifications(build));
    build.Step(19);
    if (build.options.Ihracat)
        WriteExportParties(build);
    else
        WriteCustomer(build);
    // Asked last, because it looks at the invoice, which must already hold the customer's party.
    return CustomerEmailOf(build.invoice, build.options);
}
