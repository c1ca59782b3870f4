// The header of an invoice, up to its parties.
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/settings/shared_params.h"
#include "module/edoc/engine/ubl/charges.h"
#include "module/edoc/engine/ubl/invoice_build.h"
#include "module/edoc/engine/ubl/payment.h"
#include "module/edoc/rules/codes/price_difference.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/document/numbers/edocument_numbers.h"
#include "module/invoice/lines/line_rules.h"
#include "platform/base/errors.h"
#include <QJsonDocument>
#include <QJsonObject>

// Cases in order: no number at all for IsGIBEArsiv under the current rules, then the number
// already stored in the document, then one that the checking function puts into `id` from the
// internal number, the series and the document's date.
QString InvoiceIdOf(const TGnlFat& document, const TEDocOptions& options)
{
    const TUstBilgiler& u = document.Ust;
    // Stands before the test for a stored number, so in this case even an existing Gib_Fatirs_No
    // is left out.
    if (options.IsGIBEArsiv && !options.OlderRules())
        return {};
    if (!u.Gib_Fatirs_No.isEmpty())
        return u.Gib_Fatirs_No;
    QString id;
    if (options.IsEArsiv && !options.OlderRules()) {
        // With IsEarsivInternet the series is the first three characters of the document's own
        // number, ABC for ABC000000000012; otherwise it is the configured unit code.
        const QString series = options.IsEarsivInternet ? u.FatIrs_No.left(3) : QString(document.Prm.EARSIVBIRIMKOD);
        GibFatIrsNoYilKontrol(u.FatIrs_No, series, options.Anaset, id, u.Tarih);
    } else {
        GibFatIrsNoKontrol(u.FatIrs_No, document.Prm.EFATBIRIMKOD, options.Anaset, id, true, u.Tarih);
    }
    return id;
}

static void WriteInvoicePeriod(TInvoiceBuild& build)
{
    const TDesignValues& design = build.design;
    const QString start = design.Header(1067), end = design.Header(1068);
    const QString startTime = design.Header(1137), endTime = design.Header(1138);
    // An empty or unreadable time becomes the moment of the conversion. Charging invoices cannot
    // rely on this for empty times, as the check below insists on all four values.
    const auto timeOf = [](const QString& text) {
        return ParseDesignDateTime(text).value_or(QDateTime::currentDateTime());
    };
    // Both dates are needed; with only one of them the element is left out, and no error is raised
    // unless the invoice is for charging.
    if (!start.isEmpty() && !end.isEmpty())
        build.invoice.make("InvoicePeriod")
            .set("StartDate", DesignDate(start))
            .set("StartTime", timeOf(startTime))
            .set("EndDate", DesignDate(end))
            .set("EndTime", timeOf(endTime))
            .setIfAny("Description", design.Header(1069));
    // Qt compares a null string as equal to an empty one, so this finds any of the four values
    // that is blank. A raise here ends the conversion, so it does not matter that the period may
    // already be in the node.
    if (build.ust.SarjFaturasi != TSarjTip::ftSarjBos
        && QStringList{start, end, startTime, endTime}.contains(QString()))
        RaiseWarning("Şarj işleminin başlama / bitiş tarih ve saati dolu olmalıdır(Invoice Period)!");
}

static void WriteHeaderReferences(TInvoiceBuild& build)
{
    if (build.options.SiparisBas)
        build.invoice.attach("OrderReference", build.orders.OfInvoice());
    FillBillingReferences(build.invoice, build.document, build.design);
    build.waybills.AddTo(build.invoice);
}

// The first case that fits decides. A diplomatic invoice gets its two notes whatever its code is;
// code 701 gets one if the setting wants it, and otherwise falls through to the test for 555 and
// gets none.
static QStringList NotesThatTheLawAsksFor(const TInvoiceBuild& build)
{
    if (build.diplomatic)
        return {Msg(5482, "Accommodation tax is not charged"), Msg(5484, "The exemption rests on the certificate")};
    if (build.exemptionCode == 701 && ExportSaleTextWanted.IsOn())
        return {ExportSaleText.IsOn() ? ExportSaleText.Value() : Msg(5483, "VAT is not collected")};
    if (build.exemptionCode != 555)
        return {};
    // Code 555 needs an explanation entered by the user. The first line's text is taken for the
    // whole invoice, and an empty one raises.
    const QString circumstances = build.Line(0).KalemDetay.ExemptionReason;
    if (circumstances.isEmpty())
        RaiseWarning(
            "KDV Oran Kontrolüne Tabi Olmayan Satışlar için Durum Açıklaması bilgisinin girilmesi zorunludur.");
    return {circumstances};
}

// Who receives it would take the goods into stock else.
static bool BillsPriceDifference(const TInvoiceBuild& build)
{
    // One goods line that corrects a price is enough. Service lines do not count, and an invoice
    // without lines gives false.
    return build.ust.Yedek == 'M' && std::ranges::any_of(build.lines.KlmList(), [](const TGnlKalemPtr& line) {
        return CorrectsAPrice(*line) && !IsHizmetKodu(line->STra_KOD);
    });
}

// The notes are first added to the design values under tag 1100 and then written together with
// those the design already had. Adding them after AddDesignNotes would leave them out of the
// invoice.
static void WriteNotes(TInvoiceBuild& build)
{
    if (BillsPriceDifference(build))
        build.conversion.Design.Add({.Tag = 1100, .Value = PriceDifferenceNote});
    for (const QString& note : NotesThatTheLawAsksFor(build))
        build.conversion.Design.Add({.Tag = 1100, .Value = note});
    AddDesignNotes(build.invoice, build.design, {1100, 1003});
}

// That of the first line with a foreign price. A document that was totalled in its own currency keeps the price in the
// company's in the line's detail.
double DocumentExchangeRate(const TInvoiceBuild& build)
{
    for (const TGnlKalemPtr& line : build.lines.KlmList()) {
        // On a line without quantity the foreign price may be negative and still counts by its
        // size; on a line with quantity a negative one makes the loop go on to the next line.
        const double foreign = HasQuantity(*line) ? line->STra_DOVFIAT : std::fabs(line->STra_DOVFIAT);
        const double local = build.options.DovizliDegerBasilsin ? line->KalemDetay.STHAR_DOVNF : line->STra_BF;
        // With a local price of 325 and a foreign price of 10 the rate is 32.5. If no line has
        // both prices, the result is 1.
        if (foreign > 0 && local != 0)
            return std::fabs(local / foreign);
    }
    return 1;
}

static void WriteCurrency(TInvoiceBuild& build)
{
    build.Step(11);
    build.invoice.set("DocumentCurrencyCode", build.Currency());
    build.Step(12);
    // The design date is only read here; the condition is DovizTip, and 0 gives no pricing rate. A
    // date from the design takes precedence over the document's DovBazTar.
    if (const QString date = build.design.Header(2051); build.ust.DovizTip != 0)
        SetPricingExchangeRate(build.invoice, build.conversion, DocumentExchangeRate(build),
            date.isEmpty() ? build.ust.DovBazTar : DesignDate(date));
    // Depends on the design's source currency alone, so it can be written even where no pricing
    // rate is.
    if (const QString source = build.design.Header(1091); !source.isEmpty())
        build.invoice.make("TaxExchangeRate")
            .set("SourceCurrencyCode", source)
            .set("TargetCurrencyCode", build.design.Header(1092))
            .set("CalculationRate", ParseAmount(build.design.Header(1093)));
}

static void WriteIncentiveCertificate(TInvoiceBuild& build)
{
    // Empty or broken JSON gives an empty object, and a missing key or a value that is not a JSON
    // string gives an empty text. All of these therefore end in the same warning as data that was
    // not entered.
    const QJsonObject certificate = QJsonDocument::fromJson(build.document.Ek.EbelgeDetayJson.toUtf8()).object();
    const QString number = certificate["YTBNo"].toString(), date = certificate["YTBTarih"].toString();
    if (number.isEmpty() || date.isEmpty())
        RaiseWarning("Yatırım teşvik belge no ve tarihi girilmelidir. Yatırım Belgesi Bilgi Girişi ekranından giriş "
                     "yapabilirsiniz.");
    AddDocumentReference(
        build.invoice, "ContractDocumentReference", {.ID = number, .IssueDate = DesignDate(date), .SchemeID = "YTBNO"});
}

// Each Step call sets the number under which a failure in the following lines is reported, so a
// statement moved across one changes the message the user gets.
void WriteInvoiceHeader(TInvoiceBuild& build)
{
    UblNode& invoice = build.invoice;
    build.Step(5);
    invoice.set("ID", InvoiceIdOf(build.document, build.options));

    build.Step(6);
    invoice.setIfAny("AccountingCost", build.design.Header(1066));
    WriteInvoicePeriod(build);
    BuildPaymentTermsFromDesign(invoice, build.design, build.Currency());

    build.Step(7);
    SetIssueDateAndTime(invoice, build.design, build.ust.Tarih);
    WriteHeaderReferences(build);
    for (const TAllowanceCharge& entry : BuildDocumentAllowanceCharges(build.document, build.design))
        AddAllowanceCharge(invoice, entry, build.Currency());
    WriteNotes(build);

    build.Step(9);
    // Kept in the build state for later writers: the lines test the type for deliveries, and the
    // exemption check reads it at the end. It raises if export type and special code do not fit
    // together.
    build.kind = InvoiceKindOf(build.document, build.options);
    invoice.set("ProfileID", build.kind.Profile).set("InvoiceTypeCode", build.kind.TypeCode);
    WriteCurrency(build);
    // Counts the same list that the line writer loops over, so the number agrees with the lines
    // written and not with all lines of the document.
    invoice.set("LineCountNumeric", build.shown.size());

    build.Step(14);
    if (build.ust.YatirimTesvik)
        WriteIncentiveCertificate(build);
}
