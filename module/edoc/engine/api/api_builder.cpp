#include "module/edoc/engine/api/api_builder.h"
#include "module/core/format/dates.h"
#include "module/core/messages/catalogue.h"
#include "module/core/settings/shared_params.h"
#include "module/edoc/engine/api/api_taxes.h"
#include "module/edoc/engine/parties/parties.h"
#include "module/edoc/engine/ubl/deliveries.h"
#include "module/edoc/engine/ubl/invoice_kind.h"
#include "module/edoc/engine/ubl/payment.h"
#include "module/edoc/engine/ubl/references.h"
#include "module/edoc/engine/ubl/tax_groups.h"
#include "module/edoc/rules/codes/code_lists.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/params/param_record.h"
#include "module/ui/designs/design_data.h"
#include "platform/base/errors.h"

namespace {
TPartyCard CustomerCardOf(const TEFaturaUst& header)
{
    return {.Isim = header.CariIsim,
        .Vergi_Numarasi = header.CariVergi_Numarasi,
        .TCKimlikNo = header.CariTCKimlikNo,
        .Vergi_Dairesi = header.CariVergi_Dairesi,
        .Adres = header.CariAdres,
        .Ilce = header.CariIlce,
        .Il = header.CariIl,
        .UlkeKodu = header.CariUlkeAdi,
        .Eposta = header.CariEposta};
}

class TApiInvoice {
public:
    TApiInvoice(TEDocConversion& conversion, const TGnlEFatura& source)
        : conversion(conversion), options(conversion.Options), older(options.OlderRules()), source(source),
          header(source.UstBilgiler), taxes(conversion, source), invoice(NewUblInvoice(Profile()))
    {
        for (const TEfaturaKalemNote& note : source.KalemNotlari)
            notesOfLines[note.InvoiceLineId] += note.Note;
        for (const TEfaturaDelivery& row : source.Deliveries)
            packagesOfLines[row.InvoiceLineId].push_back(
                {row.DlvShpTraHndActId, row.DlvShpTraHndActPckTypeCode, row.DlvShpTraHndActQuantity});
    }

    TBuiltDocument Build()
    {
        Header();
        Parties();
        const QString email = CustomerEmailOf(invoice, options);
        taxes.WriteOfDocument(invoice);
        Totals();
        AddDocumentNotes();
        for (int number = 0; const TEFaturaKalem& line : source.Kalemler)
            Line(++number, line);
        conversion.Step(source.Kalemler.empty() ? 85 : 106);
        if (!older)
            AdditionalReferences();
        StyleSheet();
        return {.Document = invoice, .Fatirsno = header.FatirsNo, .CariKod = header.CariKod, .CariEposta = email};
    }

private:
    // The header

    const char* Profile() const
    {
        if (options.IsEArsiv && !older)
            return "EARSIVFATURA";
        if (options.Ihracat)
            return "IHRACAT";
        return source.TicariCari() ? "TICARIFATURA" : "TEMELFATURA";
    }

    const char* TypeCode() const
    {
        if (older)
            return header.EFatTip == eftIade ? "IADE" : "SATIS";
        if (IsSgkTaxNumber(header.CariVergi_Numarasi))
            return "SGK";
        switch (header.EFatTip) {
        case eftIade: return "IADE";
        case eftIhracat: return "IHRACKAYITLI";
        case eftTevkifat: return "TEVKIFAT";
        case eftOzelMatrah: return "OZELMATRAH";
        case eftIstisna: return "ISTISNA";
        default: return "SATIS";
        }
    }

    void Header()
    {
        invoice.set("ID", FoldedCode(header.FatirsNo)).set("InvoiceTypeCode", TypeCode());
        invoice.set("IssueDate", header.Tarih).set("IssueTime", QTime::currentTime());
        invoice.set("LineCountNumeric", source.Kalemler.size());
        if (!header.SiparisNum.isEmpty())
            invoice.attach("OrderReference", MakeOrderReference(header.SiparisNum, header.SiparisTarih));
        AddDespatchReferencesFromLines();

        conversion.Step(11);
        invoice.set("DocumentCurrencyCode", conversion.Currency());
        if (header.DovTip != 0 && !older)
            SetPricingExchangeRate(
                invoice, conversion, header.DovTutar > 0 ? header.GenelToplam / header.DovTutar : 1, {});
    }

    void AddDespatchReferencesFromLines()  // each waybill once, with the date of its first line
    {
        QSet<QString> named;
        for (const TEFaturaKalem& line : source.Kalemler) {
            if (line.IrsaliyeNo.isEmpty() || named.contains(line.IrsaliyeNo.toUpper()))
                continue;
            named += line.IrsaliyeNo.toUpper();
            invoice.attach("DespatchDocumentReference", WaybillLineOf(line).find("DocumentReference"));
        }
    }

    void Parties()
    {
        WriteOwnParty(invoice, conversion);
        conversion.Step(19);
        if (!options.Ihracat) {
            invoice.attach("AccountingCustomerParty", FillCustomerPartyAPI(conversion, CustomerCardOf(header)));
            return;
        }
        FillPaymentMeans(invoice, conversion.Design, header.PaymentMeansCode);
        invoice.attach("AccountingCustomerParty", FillExportCustomsParty());
        invoice.attach("BuyerCustomerParty", FillExportBuyerPartyAPI(conversion, CustomerCardOf(header)));
    }

    std::optional<double> AllowanceTotal() const
    {
        const long double ofLines = SumOfGroups(source.Kalemler, &TEFaturaKalem::IskTut);
        const long double total = ofLines == 0 ? header.F_Yedek2 : ofLines;
        return total > 0 ? std::optional(RoundAmount(conversion.NDSVal[ndstTutar], total)) : std::nullopt;
    }

    void Totals()
    {
        const double payable = conversion.DocumentAmount(header.GenelToplam, header.DovTutar);
        SetMonetaryTotal(invoice,
            {.LineExtension = conversion.DocumentAmount(header.BrutTutar, header.DovizBrutTutar),
                .TaxExclusive = conversion.DocumentAmount(
                    (long double)header.BrutTutar - header.F_Yedek2, header.DovizBrutTutar),
                .TaxInclusive = payable,
                .Allowances = AllowanceTotal(),
                .Payable = payable},
            conversion.Currency());
    }

    void AddDocumentNotes()
    {
        for (const TEfaturaNote& note : source.Notlar)
            invoice.addText("Note", note.Description + ';' + note.Note);
    }

    // The lines

    void Line(int number, const TEFaturaKalem& line)
    {
        conversion.Step(91);
        const QString unitCode = conversion.Codes.GetUnitCode(line.OlcuBr);
        conversion.Step(96);
        const QString currency = conversion.CurrencyOf(line.Stra_DovTip);
        const double price = line.Stra_DovTip != 0
            ? RoundAmount(conversion.NDSVal[ndstDovFiyat], line.Stra_DovFiat)
            : RoundAmount(conversion.NDSVal[ndstFiyat], line.Stra_BF);
        UblNode node = AddInvoiceLine(invoice, {number, line.Stra_GCMik, unitCode, price, currency});
        node.setAmount("LineExtensionAmount",
            RoundAmount(conversion.NDSVal[ndstTutar], (long double)price * line.Stra_GCMik), currency);

        conversion.Step(101);
        AddLineAllowance(node, line);
        if (!older)
            AddLineDetails(node, line);
        node.addText("Note", line.Aciklama);
        SetItem(node, {.Name = line.StokAdi, .SellersID = line.StokKodu})
            .set("ManufacturersItemIdentification/ID", line.Uretici_Kodu)
            .set("BuyersItemIdentification/ID", line.Alici_Stok_Kodu);
        conversion.Step(104);
        taxes.WriteOfLine(node, line);
    }

    void AddLineAllowance(UblNode node, const TEFaturaKalem& line)
    {
        if (line.IskTut <= 0)
            return;
        if (line.Stra_BF == 0)
            RaiseWarning(Msg(31600, "%1 has a discount and no price.").arg(line.StokKodu));
        AddAllowanceCharge(node,
            {.FAllowanceChargeReason = line.IskAcik,
                .FMultiplierFactorNumeric = RoundAmount(6, (long double)line.IskTut / line.Stra_BF),
                .FAmount = line.IskTut,
                .FBaseAmount = line.Stra_BF},
            conversion.Currency());
    }

    static UblNode WaybillLineOf(const TEFaturaKalem& line)
    {
        return MakeDespatchLineReference(line.IrsKont, line.IrsaliyeNo, line.IrsaliyeTarih);
    }

    void AddLineDetails(UblNode node, const TEFaturaKalem& line)
    {
        if (!line.SiparisNo.isEmpty())
            node.attach("OrderLineReference",
                MakeOrderLineReference(
                    QString::number(line.SipKont), MakeOrderReference(line.SiparisNo, line.SiparisTarih)));
        if (!line.IrsaliyeNo.isEmpty())
            node.attach("DespatchLineReference", WaybillLineOf(line));
        if (options.Ihracat)
            AddExportDelivery(node,
                {.Street = line.DlvAddStreet,
                    .BuildingName = line.DlvAddBuildName,
                    .BuildingNumber = line.DlvAddBuildNumber,
                    .City = line.DlvAddCityName,
                    .PostalZone = line.DlvAddPostalZone,
                    .Country = line.DlvAddCountry,
                    .Incoterms = header.DlvTermsId,
                    .TariffCode = line.DlvShpGoodCustomId,
                    .TransportMode = line.DlvShpTraModeCode,
                    .Packages = packagesOfLines.value(line.Sira)});
        for (const QString& note : notesOfLines.value(line.Sira))
            node.addText("Note", note);
    }

    // Completion

    void AdditionalReferences()
    {
        if (!options.IsEArsiv)
            return AddPlainDesignReferences(invoice, conversion.Design);
        for (const TEfaturaDocRef& row : source.AddDocRefler)
            if (!row.DocRefID.isEmpty())
                AddDocumentReference(invoice, "AdditionalDocumentReference",
                    {.ID = row.DocRefID,
                        .IssueDate = IsZeroDate(row.DocRefDate) ? header.Tarih : row.DocRefDate,  // it must have one
                        .Type = row.DocRefType,
                        .TypeCode = row.DocRefTypeCode,
                        .Description = row.DocRefDesc});
        AddEArchiveReferences(invoice, options);
    }

    void StyleSheet()
    {
        if (header.XsltPath.isEmpty())
            return EmbedStyleSheetOf(invoice, conversion.Design, options.IsEArsiv ? ebEArsiv : ebEFatura);
        EmbedNamedStyleSheet(invoice, header.XsltPath);
    }

    TEDocConversion& conversion;
    const TEDocOptions& options;
    const bool older;
    const TGnlEFatura& source;
    const TEFaturaUst& header;
    TApiTaxes taxes;
    UblNode invoice;
    QHash<int, QStringList> notesOfLines;
    QHash<int, std::vector<TUblPackage>> packagesOfLines;
};

// The designs are those of saved invoices and may name any of their fields, so they are shown one.
TDesignData ApiDesignDataOf(const TGnlEFatura& source)
{
    const TEFaturaUst& header = source.UstBilgiler;
    TGnlFat shown(nullptr, GetFatParam(source.Altfat), source.Altfat, true, nullptr);
    shown.Ust.FatIrs_No = shown.Ust.Gib_Fatirs_No = header.FatirsNo;
    shown.Ust.Tarih = header.Tarih;
    shown.Ust.BrutTutar = header.BrutTutar;
    shown.Ust.KDV = header.KDV;
    shown.Ust.OTV = header.OTV;
    shown.Ust.GenelToplam = header.GenelToplam;
    shown.Ust.Cari = CustomerOfCard(header.CariKod, CustomerCardOf(header));
    for (const TEFaturaKalem& row : source.Kalemler) {
        TGnlKalem& line = *shown.FGnlKalemler.KlmList().emplace_back(std::make_unique<TGnlKalem>());
        line.STra_KOD = row.StokKodu;
        line.MALADI = row.StokAdi;
        line.OBR[1] = row.OlcuBr;
        line.STra_GCMIK = row.Stra_GCMik;
        line.STra_BF = row.Stra_BF;
        line.STra_KDV = row.Stra_Kdv;
        line.STra_SIPNUM = row.SiparisNo;
    }
    TDesignData data = EDocDesignDataOf(shown);
    for (const TEfaturaNote& note : source.Notlar)
        data.Lists["Notlar"].push_back({{"Not", note.Note}});
    return data;
}

TDesignValues LoadApiDesignValues(const TGnlEFatura& source, const TEDocOptions& options, int designNo)
{
    const bool wanted = options.Dorbex ? designNo > -1 && !options.Irsaliye : !options.EfatAPI;
    if (!wanted || !ApiAsksForDesign.IsOn())
        return {};
    const TEDocDesignType type = DesignTypeOf(options.IsEArsiv, options.IsEarsivInternet, false);
    return GetApiDesignFieldValues(ApiDesignDataOf(source), type, options.Dorbex ? designNo : -1);
}
}

QByteArray FaturaToEfaturaAPIUBL(
    const TGnlEFatura& source, TEDocOptions options, TEDocCodes& codes, const TEDocStore& store, int designNo)
{
    options.DovizliDegerBasilsin = options.FromAPI = true;
    TEDocConversion conversion(
        options, codes, LoadApiDesignValues(source, options, designNo), source.UstBilgiler.DovTip);
    QByteArray xml;
    conversion.InSteps([&] {
        TBuiltDocument built = TApiInvoice(conversion, source).Build();
        xml = store(built);
    });
    return xml;
}

QByteArray ConvertApiInvoice(
    int incKeyNo, const TEDocOptions& options, TEDocCodes& codes, const TEDocStore& store, int designNo)
{
    TGnlEFatura source(options.IsEArsiv);
    if (!source.BulveGetir(incKeyNo))
        RaiseWarning("Fatura bilgilerine ulaşılamadı...");
    return FaturaToEfaturaAPIUBL(source, options, codes, store, designNo);
}
