/*
 * Converts a loaded invoice into UBL XML and hands the result to the caller's store function. The
 * public function first adjusts the header, then constructs one build state, which works out what
 * several steps need, and then runs the writing steps inside conversion.InSteps. Header, parties,
 * taxes, monetary total and lines go one after the other into the same invoice node. The header
 * settles the invoice's kind, so the exemption check and the line writer depend on it having run.
 * Receipt references, the style sheet and storing close the run under the current and the older
 * rules alike.
 */
#include "module/edoc/engine/ubl/invoice_builder.h"
#include "module/core/format/dates.h"
#include "module/core/messages/catalogue.h"
#include "module/core/settings/declared_params.h"
#include "module/edoc/engine/ubl/invoice_build.h"
#include "module/invoice/document/document_rules.h"
#include "module/invoice/document/totals/document_totals.h"
#include "platform/base/errors.h"

// Preparation

// The rows of an export are kept under the customer that the document was made out to, who after the change of buyers
// is its delivery customer. The invoice itself does not name him.
static std::unique_ptr<TIhracatEfatObj> ExportDataOf(TGnlFat& document, const TEDocOptions& options)
{
    // Null for every invoice that is not an export; the line writer tests this pointer before it
    // adds brand notes and export deliveries.
    if (!options.Ihracat)
        return nullptr;
    const bool swapped = options.TeslimCariKullan && !document.Ust.TesCari.Kod.isEmpty();
    auto data = std::make_unique<TIhracatEfatObj>(document, swapped);
    // Cleared only after the export data has been built from the document, and in the caller's
    // document itself, so the steps that follow find no delivery customer.
    if (swapped)
        document.Ust.TesCari = {};
    return data;
}

// C++ initialises members in the order in which the class declares them, not in the order of this
// list, so options, settings and design must be declared before the members that are computed from
// them.
TInvoiceBuild::TInvoiceBuild(TEDocConversion& conversion, TGnlFat& document)
    : conversion(conversion), options(conversion.Options), settings(conversion.Settings), design(conversion.Design),
      document(document), ust(document.Ust), lines(document.FGnlKalemler), exportData(ExportDataOf(document, options)),
      tobacco(IsTobaccoInvoice(document, options)), exemptionCode(GetLineExemptionCode(document, -1)),
      diplomatic(document.Totals.DiplomatikFat()), shown(CollectLineInfo(document, conversion)),
      levies(CollectOsbLevies(document, settings)), stopaj(CollectStopaj(document)),
      otv(CollectOtvGroups(document, settings)), orders(document, design), waybills(document, design),
      idis(ust.IDIS ? LoadIdisDetails(document) : TRecordsByLine<TIDISInfo>()), invoice(NewUblInvoice({}))
{}

// Completion

static const TSpecialParam exemptionUnchecked{
    "EFATURA", "ISTISNAKONTROLEDILMESIN", 43942, "An exemption invoice needs no line without VAT."};

static void CheckExemption(const TInvoiceBuild& build)
{
    // The type is empty until the header has set build.kind, so an earlier call would let every
    // invoice pass.
    if (build.kind.TypeCode == u"ISTISNA" && !build.zeroRated && !exemptionUnchecked.IsOn())
        RaiseWarning(Msg(5926, "An exemption invoice needs at least one line without VAT."));
}

// The text of the extra description that a setting names by its number; empty for any other setting.
static QString DescriptionNamedBy(const TGnlFat& document, const TSpecialParam& setting)
{
    // A setting that is empty or not a number gives 0, which lies outside 1 to 16 and so ends as
    // an empty text instead of an index into the array.
    const int number = setting.Value().toInt();
    return number >= 1 && number <= 16 ? QString(document.Ek.Acik[number]) : QString();
}

static const TSpecialParam chargingReport{"EFATURA", "ESURAPORID", 43946,
    "Number (1 to 16) of the document's note that holds the report", TSpecialParam::Whole},
    chargingReportDate{"EFATURA", "ESURAPORTARIHI", 43947,
        "Number (1 to 16) of the document's note that holds the date", TSpecialParam::Whole};

static TUblReference ChargingReport(const TGnlFat& document)  // of the charging unit (ESU)
{
    const QString id = DescriptionNamedBy(document, chargingReport);
    if (id.isEmpty())
        RaiseWarning("ESURaporID Zorunludur");
    // Report number and date are both required. A missing or unreadable date raises, so the
    // dereference further down is reached with a parsed date only.
    const std::optional<QDateTime> date = ParseDesignDateTime(DescriptionNamedBy(document, chargingReportDate));
    if (!date)
        RaiseWarning("Geçerli bir ESU Rapor Tarihi Giriniz!");
    return {.ID = id, .IssueDate = *date, .SchemeID = "ESURaporID"};
}

static const TSpecialParam ordersOfAllLines{
    "EFATURA", "ILKSIPARISLER_AYRITAG", 43943, "E-invoices name the orders of all lines, not only the first."};

static void BuildAdditionalDocumentReferences(TInvoiceBuild& build)
{
    const auto add = [&](const TUblReference& reference) {
        AddDocumentReference(build.invoice, "AdditionalDocumentReference", reference);
    };
    AddDesignDocumentReferences(build.invoice, build.design, build.options.IsEArsiv);
    if (build.options.IsEArsiv)
        AddEArchiveReferences(build.invoice, build.options);
    for (int i = 0; i < build.lines.KalemAdedi(); i++) {
        // A line yields a reference only with both an id and a scheme; without a date of its own
        // the reference gets today's.
        const QString id = build.design.Line(2053, i), scheme = build.design.Line(2054, i);
        const QString date = build.design.Line(2055, i);
        if (!id.isEmpty() && !scheme.isEmpty())
            add({.ID = id, .IssueDate = date.isEmpty() ? Today() : DesignDate(date), .SchemeID = scheme});
    }
    if (build.ust.SarjFaturasi == TSarjTip::ftSarj)
        add(ChargingReport(build.document));
    if (build.options.ETahsLinkEklensin)
        add({.ID = "AddPaymentFlag", .IssueDate = build.ust.Tarih});

    // The header names the first line's order alone.
    if (build.options.SiparisBas && ordersOfAllLines.IsOn())
        for (int i = 1; i < build.lines.KalemAdedi(); i++)
            if (const std::optional<QDateTime> date = build.orders.DateOf(i))
                add({.ID = build.Line(i).STra_SIPNUM, .IssueDate = *date, .TypeCode = "YH_ORDER"});
}

static QString WriteInvoice(TInvoiceBuild& build)  // answers the customer's e-mail address
{
    WriteInvoiceHeader(build);
    const QString email = WriteInvoiceParties(build);
    WriteInvoiceTaxes(build);
    WriteMonetaryTotal(build);
    WriteInvoiceLines(build);
    CheckExemption(build);
    BuildAdditionalDocumentReferences(build);
    return email;
}

QByteArray FaturaToEfaturaUBL(
    TEDocConversion& conversion, TGnlFat& document, const TEDocStore& store, const QString& attachList)
{
    TUstBilgiler& ust = document.Ust;
    const bool older = conversion.Options.OlderRules();
    if (!ust.Cari.EBelgeUnvan.isEmpty() && !older)
        ust.Cari.Isim = ust.Cari.EBelgeUnvan;
    // Done before the build state is constructed, because that reads the exemption code from the
    // document once and keeps it. 806 lies in the range 800 to 899, which TypeByTaxes turns into
    // OZELMATRAH.
    if (IsTobaccoInvoice(document, conversion.Options))
        ust.EfatOzelKod = 806;  // VAT was paid on the retail price, by the maker

    TInvoiceBuild build(conversion, document);
    // The customer's e-mail address is known only once the parties are written, so it is filled in
    // within the steps; the older rules leave it unset.
    TBuiltDocument built{.Document = build.invoice,
        .GnlFat = &document,
        .Fatirsno = ust.FatIrs_No,
        .CariKod = ust.Cari.Kod,
        .AttachList = attachList};
    QByteArray xml;
    // The store call belongs inside the steps too, so that its failure is reported like that of
    // any writing step. The XML is declared outside because it must outlive the lambda.
    conversion.InSteps([&] {
        if (older)
            WriteOlderInvoice(build);
        else
            built.CariEposta = WriteInvoice(build);
        BuildReceiptDocumentReferences(build.invoice, build.design);
        EmbedStyleSheetOf(build.invoice, build.design, build.options.IsEArsiv ? ebEArsiv : ebEFatura);
        xml = store(built);
    });
    return xml;
}
