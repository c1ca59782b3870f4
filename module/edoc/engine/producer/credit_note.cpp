/*
 * Builds the UBL credit note for one producer receipt. ConvertProducerReceipt loads the receipt,
 * gets the design values for it, lets the builder fill the document and passes the result to
 * `store`. The builder writes header, parties, deductions, totals and lines into a single node,
 * taking texts from the design where it has them and from the receipt or a default where it has
 * not. Deductions stand in the document as taxes, once for the receipt and again for the lines.
 */
#include "module/edoc/engine/producer/credit_note.h"
#include "module/edoc/engine/producer/print_record.h"
#include "module/edoc/engine/producer/receipt.h"
#include "module/edoc/engine/ubl/shape.h"
#include "module/edoc/rules/routines/small_routines.h"
#include "platform/base/errors.h"

namespace {
// One kind of deduction as the document shows it: NameTag finds the name in the design, and Name
// stands in when the design has none.
struct TProducerTax {
    int NameTag;  // a design may call it otherwise
    const char *Name, *TypeCode;
};
constexpr TProducerTax PastureFund{2047, "Mera Fonu", "9040"};
constexpr TProducerTax ProducerIncomeTax{2048, "G. V. Stopaj", "0003"};
constexpr TProducerTax RegistrationFee{2049, "Borsa Tescil Ücreti", "8001"};
constexpr TProducerTax SocialPremium{2050, "SGK Prim Kesintisi", "SGK_PRIM"};

// Good for one Build: the lines are added to `note`, so a second call would add them twice. It
// keeps references, so conversion and receipt must outlive it.
class TCreditNoteBuilder {
public:
    TCreditNoteBuilder(TEDocConversion& conversion, const TEMustGenelItem& receipt)
        : conversion(conversion), design(conversion.Design), receipt(receipt)
    {}

    UblNode Build()
    {
        Header();
        WriteOwnParty(note, conversion);
        note.attach("AccountingCustomerParty", FillProducerParty(design, receipt.Producer));
        note.set("Delivery/ActualDeliveryDate", receipt.Tarih);
        Taxes();
        // The deductions lower what is paid, so the gross amount stands as the tax-inclusive one
        // and the net as both exclusive and payable. With 1,000 gross and 40 deducted, 1,000 and
        // 960 are written. The net is rounded from the exact difference, not from the rounded
        // gross.
        const double gross = Round(receipt.BrutTutar), net = Round(receipt.BrutTutar - receipt.VergiToplami());
        SetMonetaryTotal(
            note, {.LineExtension = gross, .TaxExclusive = net, .TaxInclusive = gross, .Payable = net}, lira);
        for (const TEmustKalemItem& line : receipt.Kalemler)
            Line(line);
        EmbedStyleSheetOf(note, design, ebEMustahsil);
        return note;
    }

private:
    double Round(long double amount) const { return RoundAmount(conversion.NDSVal[ndstTutar], amount); }

    void Header()
    {
        note.set("UBLVersionID", "2.1").set("CustomizationID", "TR1.2.1").set("ProfileID", "EARSIVBELGE");
        note.set("ID", receipt.Gib_fatirs_no).set("DocumentCurrencyCode", lira);
        note.set("LineCountNumeric", receipt.Kalemler.size());
        SetIssueDateAndTime(note, design, receipt.Tarih);
        // A time given by the design replaces the one set just above, so this has to come after
        // it.
        if (const QString time = design.Header(1002); !time.isEmpty())
            note.set("IssueTime", DesignDateTime(time));  // here a time that is none stops the work
        AddDesignNotes(note, design, {1100});
    }

    // Rounds the base only; the amount goes in as the receipt holds it.
    TUblSubtotal Subtotal(const TProducerTax& tax, double base, double rate, double amount) const
    {
        return {.Taxable = Round(base),
            .Tax = amount,
            .Percent = rate,
            .Name = design.HeaderOr(tax.NameTag, tax.Name),
            .TypeCode = tax.TypeCode};
    }

    // Takes out deductions of zero or less, so the callers can list every kind without asking
    // first.
    static void DropAbsent(std::vector<TUblSubtotal>& subtotals)
    {
        std::erase_if(subtotals, [](const TUblSubtotal& subtotal) { return subtotal.Tax <= 0; });
    }

    // The fund, the advance and the company's own deductions have no subtotals, but count in the total.
    void Taxes()
    {
        const TEMustGenelItem& r = receipt;
        // With none of the four to show, a single income tax subtotal of zero is written. It does
        // not go through DropAbsent, which would remove it.
        if (r.VergiToplami() <= 0 || std::max({r.Mera, r.Stopaj, r.Borsa, r.BagKur}) <= 0)
            return AddTaxTotal(note, "TaxTotal", 0, {Subtotal(ProducerIncomeTax, r.BrutTutar, 0, 0)}, lira);

        std::vector subtotals{Subtotal(PastureFund, r.BrutTutar, r.MeraOran, r.Mera)};
        // When income tax depends on the goods, each line gives its own subtotal with its own base
        // and rate. Lines of 600 at 2 % and 400 at 4 % give two, of 12 and 16, and no common rate
        // has to be found.
        if (r.MalBazStopaj && r.Stopaj > 0) {
            for (const TEmustKalemItem& line : r.Kalemler)
                subtotals.push_back(
                    Subtotal(ProducerIncomeTax, line.StokBrutTutar, line.StokStopajOran, line.StokStopaj));
        } else {
            subtotals.push_back(Subtotal(ProducerIncomeTax, r.BrutTutar, r.StopajOran, r.Stopaj));
        }
        subtotals.push_back(Subtotal(RegistrationFee, r.BrutTutar, r.BorsaOran, r.Borsa));
        subtotals.push_back(Subtotal(SocialPremium, r.BrutTutar, r.BagKurOran, r.BagKur));
        DropAbsent(subtotals);
        // The total comes from the receipt and is not the sum of the subtotals, which leave some
        // deductions out.
        AddTaxTotal(note, "TaxTotal", Round(r.VergiToplami()), subtotals, lira);
    }

    void LineTaxes(UblNode node, const TEmustKalemItem& line, double base)
    {
        // A line that bears neither pasture fund nor income tax gets no tax block, even if it has
        // a fee or a premium.
        if (receipt.VergiToplami() <= 0 || (line.StokMera <= 0 && line.StokStopaj <= 0))
            return;
        // Only the income tax rate belongs to the line; the other three rates are those of the
        // receipt.
        std::vector subtotals{Subtotal(PastureFund, base, receipt.MeraOran, line.StokMera),
            Subtotal(ProducerIncomeTax, base, line.StokStopajOran, line.StokStopaj),
            Subtotal(RegistrationFee, base, receipt.BorsaOran, line.StokBorsa),
            Subtotal(SocialPremium, base, receipt.BagKurOran, line.StokBagKur)};
        DropAbsent(subtotals);
        for (TUblSubtotal& subtotal : subtotals)
            subtotal.Sequence = 1;
        AddTaxTotal(node, "TaxTotal", Round(line.StokVergiToplam()), subtotals, lira);
    }

    void Line(const TEmustKalemItem& line)
    {
        const int index = line.Sira - 1;
        const long double quantity = RoundAmount(conversion.NDSVal[ndstMiktar], RateOrOne(line.StokMiktar));
        const double price = RoundAmount(conversion.NDSVal[ndstFiyat], line.StokBF);
        UblNode node = note.add("CreditNoteLine").set("ID", line.Sira);
        node.setQuantity("CreditedQuantity", quantity, conversion.Codes.GetUnitCode(line.StokOlcuBr));
        node.setAmount("Price/PriceAmount", price, lira);
        node.setAmount("LineExtensionAmount", Round(quantity * line.StokBF), lira);
        node.set("Item/Name", design.LineOr(2003, index, line.StokAdi)).setIfAny("Note", design.Line(2004, index));
        LineTaxes(node, line, Round(quantity * price));
    }

    const QString lira = "TRY";
    TEDocConversion& conversion;
    const TDesignValues& design;
    const TEMustGenelItem& receipt;
    UblNode note = UblNode::Document(UblKind::CreditNote);
};
}

UblNode BuildProducerReceipt(TEDocConversion& conversion, const TEMustGenelItem& receipt)
{
    return TCreditNoteBuilder(conversion, receipt).Build();
}

QByteArray ConvertProducerReceipt(
    const QString& number, TEDocCodes& codes, const TDesignOfProducer& designOf, const TEDocStore& store)
{
    TEMustGenelItem receipt(number);
    if (!receipt.BulVeGetir())
        RaiseWarning("Müstahsil Belgesi Okunamadı!");
    // The receipt must be loaded by now, because its CariKod selects the design.
    const TDesignValues design = GetDesignFieldValues("GetDizaynSahaValuesEMustahsilXML", edtProducerReceipt,
        ReadMustahsilPrintRecord(number).DesignData(), designOf(receipt.CariKod));
    TEDocConversion conversion({}, codes, design);
    TBuiltDocument built{
        .Document = BuildProducerReceipt(conversion, receipt), .Fatirsno = number, .CariKod = receipt.CariKod};
    return store(built);
}
