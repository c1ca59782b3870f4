/*
 * Turns a waybill into a UBL DespatchAdvice by two routes: BuildDespatch takes a saved TGnlFat
 * through TDespatchBuilder, and BuildApiDespatch takes one read from the API tables through plain
 * functions. Both write the number before the signature, which reads it back from the advice, and
 * embed the style sheet last. Values of the print design come from conversion.Design, looked up by
 * tag and, for lines, by position. ConvertApiWaybill wraps the second route from loading to the
 * caller's store.
 */
#include "module/edoc/engine/despatch/despatch.h"
#include "module/core/format/dates.h"
#include "module/core/messages/catalogue.h"
#include "module/core/settings/shared_params.h"
#include "module/data/cards/customer.h"
#include "module/edoc/engine/despatch/api_waybill.h"
#include "module/edoc/engine/despatch/shipment.h"
#include "module/edoc/engine/ubl/line_selection.h"
#include "module/edoc/engine/ubl/references.h"
#include "module/edoc/rules/codes/stock_units.h"
#include "module/edoc/rules/routines/small_routines.h"
#include "module/invoice/document/document.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/numbers/edocument_numbers.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/params/param_record.h"
#include "platform/base/errors.h"

namespace {
UblNode NewDespatchAdvice(const QString& number, const char* profile, const char* type)
{
    UblNode advice = UblNode::Document(UblKind::DespatchAdvice);
    advice.set("UBLVersionID", "2.1").set("CustomizationID", "TR1.2.1").set("ProfileID", profile);
    return advice.set("ID", number).set("DespatchAdviceTypeCode", type);
}

static const TSpecialParam posTransferCustomer{
    "POS", "EIRSALIYE_CARISI", 43910, "The e-waybill of a shop's transfer goes to the customer"};

// A shop's transfer with one of these words in its third note goes to the customer named in the fourth.
bool IsPosTransferNote(TAltFat kind, const QString& note)
{
    // The note must equal one of the words exactly, in capitals: VIRMAN counts, virman or VIRMAN 5
    // does not. The parameter is asked last, only for a transfer whose note fits.
    static const QStringList words{"VIRMAN", "FIRMAIADE", "BOZUKIADE", "SAGLAMIADE"};
    return kind == afDepo && words.contains(note) && posTransferCustomer.IsOn();
}

class TDespatchBuilder {
public:
    TDespatchBuilder(TEDocConversion& conversion, TGnlFat& waybill)
        : conversion(conversion), options(conversion.Options), design(conversion.Design), waybill(waybill),
          header(waybill.Ust), orders(waybill, design)
    {
        if (header.IDIS)
            idis = LoadIdisDetails(waybill);
    }

    UblNode Build()
    {
        advice = NewDespatchAdvice(OfficialNumber(), Profile(), WasPrintedFirst() ? "MATBUDAN" : "SEVK");
        SetIssueDateAndTime(advice, design, header.Tarih);
        AddDesignNotes(advice, design, {1100});
        if (options.SiparisBas)
            advice.attach("OrderReference", orders.OfDespatch());
        AddParties();
        advice.attach("Shipment", BuildDespatchShipment(conversion, waybill));
        // Compares the issue date with the departure, so it must come after both
        // SetIssueDateAndTime and the attached Shipment.
        KeepIssueBeforeDeparture();
        AddLines();
        AddReferences();
        EmbedStyleSheetOf(advice, design, ebEIrsaliye);
        return advice;
    }

private:
    bool IsMarketWaybill() const { return header.HalFaturasi == THalFatTip::ftEirsaliye; }  // fruit and vegetables
    bool WasPrintedFirst() const { return waybill.EIrsEkBilgiler.MATBUKULLANILSIN == 1; }

    const char* Profile() const
    {
        // The market profile wins when a waybill is both a market and an IDIS one; AddItem then
        // still writes both kinds of identification.
        if (IsMarketWaybill())
            return "HKSIRSALIYE";
        return header.IDIS ? "IDISIRSALIYE" : "TEMELIRSALIYE";
    }

    QString OfficialNumber() const
    {
        // A waybill that has its official number keeps it. Otherwise GibFatIrsNoKontrol is called
        // with the waybill's own number, the unit code and the date, and works on this local copy;
        // Gib_Fatirs_No is not assigned here.
        QString number = header.Gib_Fatirs_No;
        if (number.isEmpty())
            GibFatIrsNoKontrol(header.FatIrs_No, waybill.Prm.EFATBIRIMKOD, options.Anaset, number, true, header.Tarih);
        return number;
    }

    void AddParties()
    {
        const TOwnParty company(conversion.Codes);
        advice.attach("Signature", company.FillSignatureAndSupplier(advice.text("ID")));
        advice.attach("DespatchSupplierParty", company.FillSupplierParty(design, ShipmentNumbers()));
        advice.attach("DeliveryCustomerParty", Receiver());
        advice.attach("BuyerCustomerParty", FillBuyerCustomerParty(design));
        advice.attach("SellerSupplierParty", FillSellerSupplierParty(design));
    }

    QStringList ShipmentNumbers() const  // of building steel, which the state tracks (IDIS)
    {
        // Each number becomes SEVKIYATNO=number and is kept once, whatever its case: ab12 and AB12
        // give one entry. A waybill outside IDIS passes with none; an IDIS waybill without a
        // number is refused.
        if (!header.IDIS)
            return {};
        QStringList pairs;
        for (const QString& number : IdisShipmentNumbers(waybill, idis))
            if (!pairs.contains("SEVKIYATNO=" + number, Qt::CaseInsensitive))
                pairs << "SEVKIYATNO=" + number;
        if (pairs.isEmpty())
            RaiseWarning(Msg(5914, "Enter the shipment number"));
        return pairs;
    }

    // Two choices are made apart. The customer is that of the header or, for a marked shop
    // transfer, the one whose code stands in the first 15 characters of Acik[4]. The delivery goes
    // to TesCari if it has a code, but for afDepo only when TeslimCariKullan is on; otherwise it
    // goes to the customer just chosen.
    UblNode Receiver()
    {
        TCariMas named;
        const bool isShopTransfer = IsPosTransferNote(header.FtIrSip, waybill.Ek.Acik[3]);
        if (isShopTransfer)
            CariBilgiGetir(waybill.Ek.Acik[4].left(15), named, waybill.FQuery);
        TCariMas& customer = isShopTransfer ? named : header.Cari;
        const bool deliversElsewhere = !header.TesCari.Kod.isEmpty()
            && (header.FtIrSip != afDepo || options.TeslimCariKullan);
        return FillCustomerParty(
            conversion, customer, deliversElsewhere ? header.TesCari : customer, {.ForDespatch = true});
    }

    // Goods may not leave before their waybill is issued.
    void KeepIssueBeforeDeparture()
    {
        const UblNode departure = advice.find("Shipment/Delivery/Despatch");
        const QDate issued = advice.date("IssueDate"), left = departure.date("ActualDespatchDate");
        // A departure on an earlier day stops the work. On the same day the issue time is drawn
        // back to the departure: issued at 10:30 and left at 09:15 gives 09:15, while a departure
        // at 14:00 leaves 10:30 as it is.
        if (issued > left)
            RaiseWarning(Msg(5220, "The dispatch date lies before the document date") + ' '
                + DateText(issued.startOfDay()) + ' ' + Msg(2336, "Dispatch date") + ": "
                + DateText(left.startOfDay()));
        if (issued == left)
            advice.set("IssueTime", std::min(advice.time("IssueTime"), departure.time("ActualDespatchTime")));
    }

    void AddLines()
    {
        const QHash<QString, QString> customerCodes = CustomerItemCodes(waybill);
        const std::vector<TKalemSiraInfo> shown = CollectLineInfo(waybill, conversion);
        advice.set("LineCountNumeric", shown.size());
        // index is the line's place in the waybill, by which the line and its design fields are
        // found; number is only the ID that is sent. The two must not be exchanged.
        for (const auto [index, number] : shown) {
            const TGnlKalem& line = *waybill.FGnlKalemler.GetKalem(index);
            UblNode node = advice.add("DespatchLine").set("ID", number);
            AddQuantityAndPrice(node, line, index);
            AddItem(node, line, index, customerCodes.value(line.STra_KOD));
            node.setIfAny("Note", design.Line(2004, index));
            node.attach("OrderLineReference", orders.OfLine(index, options.SiparisBas));
        }
    }

    // Which of the stock's units the line is sent in; 1 is the main unit.
    uint8_t UnitOf(const TGnlKalem& line) const
    {
        // PriceUnit goes first, even when MainUnit is on. Without it the unit of entry counts only
        // if the parameter is 'E' and MainUnit is off; in other cases the unit is 1.
        const bool asEntered = waybill.Prm.FARKLI_BIRIMDEN_GIRI == 'E' && !conversion.Settings.MainUnit;
        const uint8_t unit = conversion.Settings.PriceUnit ? line.Stra_FiyatBirimi : asEntered ? line.Olcubr : 1;
        // The caller indexes OBR with the result, so a value outside 1 to 5, such as 0, becomes 1.
        return unit >= 1 && unit <= 5 ? unit : 1;
    }

    // The line keeps both for the main unit. They are sent for the unit whose code is written.
    void AddQuantityAndPrice(UblNode node, const TGnlKalem& line, int index)
    {
        const uint8_t unit = UnitOf(line);
        const long double factor = RateOrOne(waybill.FGnlKalemler.KlmCvr(unit, line));
        double quantity =
            line.IsParcel() ? GetLineEDocQuantity(line) : double(RateOrOne(waybill.FGnlKalemler.HesMik(line)));
        // Only unit 1 with MainUnit on keeps the quantity as it is. With MainUnit off it goes
        // through QuantityInUnit even for unit 1.
        if (unit != 1 || !conversion.Settings.MainUnit)
            quantity = QuantityInUnit(quantity, factor, conversion.NDSVal[ndstMiktar]);
        node.setQuantity("DeliveredQuantity", quantity, conversion.Codes.GetUnitCode(line.OBR[unit]));

        // Stays empty when prices are not printed, which BuildDespatchLineShipment can tell from a
        // price of 0.
        std::optional<double> price;
        if (options.IrsaliyeFiyatBas) {
            const long double withVat = header.KDV_Dahilmi ? 1 + line.STra_KDV / 100.0L : 1;  // the buyer adds it
            // The price is divided by the unit's factor and freed of included VAT: 240 with a
            // factor of 2 and 20 percent VAT gives 240 / 2 / 1.2 = 100. Rounding comes only at the
            // end.
            price = RoundAmount(conversion.NDSVal[ndstFiyat], line.STra_BF / factor / withVat);
        }
        if (price || DesignNamesPackage(design, index))
            node.attach("Shipment", BuildDespatchLineShipment(conversion, index, price, quantity));
    }

    void AddItem(UblNode node, const TGnlKalem& line, int index, const QString& customerCode)
    {
        const UblNode item = SetItem(node,
            {.Name = design.LineOr(2003, index, line.MALADI),
                .SellersID = design.LineOr(2005, index, line.STra_KOD),
                .BuyersID = design.LineOr(2002, index, customerCode),
                .ManufacturersID = design.LineOr(2006, index, line.SATREF_KOD),
                .Description = design.Line(2008, index),
                .Brand = design.Line(2009, index),
                .Model = design.Line(2010, index)});
        if (IsMarketWaybill())
            AddMarketIdentifications(item, line, header.HalFaturasi);
        if (header.IDIS)
            SetIdisIdentifications(item, idis.value(line.IncKeyNo));
    }

    void AddReferences()
    {
        AddPlainDesignReferences(advice, design);
        const TEIrsEkBilgiler& printed = waybill.EIrsEkBilgiler;
        if (WasPrintedFirst())
            AddDocumentReference(advice, "AdditionalDocumentReference",
                {.ID = printed.MATBUNO, .IssueDate = printed.MATBUTARIH, .Type = "MATBU İRSALİYE BİLGİLERİ"});
    }

    TEDocConversion& conversion;
    const TEDocOptions& options;
    const TDesignValues& design;
    TGnlFat& waybill;
    TUstBilgiler& header;
    // Built from the member design, so it must stay declared below it: members are initialised in
    // the order of their declaration.
    const TOrderReferences orders;
    TRecordsByLine<TIDISInfo> idis;
    UblNode advice;
};

void CopyEirsEkBilgiToGnlfat(TEIrsEkBilgiler given, TEIrsEkBilgiler& own)
{
    // given is a copy, so its two numbers can be replaced by the waybill's own before the whole
    // record is taken over. The other fields are overwritten even where the given one is empty.
    given.FATIRS_NO = own.FATIRS_NO;
    given.GIB_FATIRS_NO = own.GIB_FATIRS_NO;
    own = given;
}

UblNode GetApiOrderLineReference(const TEIrsaliyeKalem& line)
{
    // A line without an order still gets a reference, with both parts empty.
    if (line.SiparisNo.isEmpty())
        return MakeOrderLineReference({}, {});
    return MakeOrderLineReference(QString::number(line.SipKont), MakeOrderReference(line.SiparisNo, line.SiparisTarih));
}

void AddApiDespatchLine(UblNode advice, TEDocConversion& conversion, const TEIrsaliyeKalem& line, int index)
{
    const TDesignValues& design = conversion.Design;
    UblNode node = advice.add("DespatchLine").set("ID", line.Sira);
    node.setQuantity("DeliveredQuantity", line.Stra_GCMik, conversion.Codes.GetUnitCode(line.OlcuBr));
    SetItem(node,
        {.Name = design.LineOr(2003, index, line.StokAdi), .SellersID = design.LineOr(2005, index, line.StokKodu)});
    node.attach("OrderLineReference", GetApiOrderLineReference(line));
    // A price of 0 or less counts as none, and the line then has no Shipment.
    if (line.Stra_BF > 0) {
        const double price = RoundAmount(conversion.NDSVal[ndstFiyat], line.Stra_BF);
        node.attach("Shipment", BuildDespatchLineShipment(conversion, index, price, line.Stra_GCMik));
    }
}
}

UblNode BuildDespatch(TEDocConversion& conversion, TGnlFat& waybill)
{
    // This and the change of name below are made in the caller's waybill, and must come before the
    // builder, which reads carrier, drivers and name from there.
    if (conversion.Options.EirsEkBilgiler)
        CopyEirsEkBilgiToGnlfat(*conversion.Options.EirsEkBilgiler, waybill.EIrsEkBilgiler);
    if (TCariMas& customer = waybill.Ust.Cari; !customer.EBelgeUnvan.isEmpty())
        customer.Isim = customer.EBelgeUnvan;
    return TDespatchBuilder(conversion, waybill).Build();
}

UblNode BuildApiDespatch(TEDocConversion& conversion, const TGnlEIrsaliye& waybill)
{
    const TEIrsaliyeUst& header = waybill.UstBilgiler;
    const TDesignValues& design = conversion.Design;
    // Profile and type are fixed on this route, and the number is the one in the tables; no other
    // is looked for when it is empty.
    UblNode advice = NewDespatchAdvice(FoldedCode(header.FatirsNo), "TEMELIRSALIYE", "SEVK");
    SetIssueDateAndTime(advice, design, header.Tarih);
    if (const QString time = design.Header(1002); !time.isEmpty())
        advice.set("IssueTime", DesignDateTime(time));  // here a time that is none stops the work
    // Both columns go into one note, parted by a semicolon: Depo and Acele give Depo;Acele.
    for (const TEIrsaliyeNote& note : waybill.Notes)
        advice.addText("Note", note.Description + ';' + note.Note);
    advice.set("LineCountNumeric", waybill.Kalemler.size());

    const TOwnParty company(conversion.Codes);
    advice.attach("Signature", company.FillSignatureAndSupplier(advice.text("ID")));
    advice.attach("DespatchSupplierParty", company.FillSupplierParty(design));
    advice.attach("DeliveryCustomerParty", FillApiDespatchCustomerParty(conversion, header.Cust));
    advice.attach("Shipment", BuildApiDespatchShipment(conversion, header));
    for (size_t index = 0; index < waybill.Kalemler.size(); index++)
        AddApiDespatchLine(advice, conversion, waybill.Kalemler[index], int(index));
    EmbedStyleSheetOf(advice, design, ebEIrsaliye);
    return advice;
}

QByteArray ConvertApiWaybill(int incKeyNo, TEDocCodes& codes, const TEDocStore& store)
{
    TGnlEIrsaliye waybill;
    if (!waybill.BulveGetir(incKeyNo))
        RaiseWarning("İrsaliye bilgilerine ulaşılamadı...");
    const TEIrsaliyeUst& header = waybill.UstBilgiler;
    // With the parameter off the design is empty and the builders use the values of the tables.
    // With it on, the design's lines are made from the same Kalemler that are sent, so their
    // positions agree.
    const bool withDesign = ApiAsksForDesign.IsOn();
    const TEDocOptions options{.Irsaliye = true, .DovizliDegerBasilsin = true, .Anaset = false, .FromAPI = true};
    TEDocConversion conversion(options, codes,
        withDesign ? GetApiDesignFieldValues(waybill.DesignData(), edtWaybill) : TDesignValues(), header.DovizTip);
    TBuiltDocument built{
        .Document = BuildApiDespatch(conversion, waybill), .Fatirsno = header.FatirsNo, .CariKod = header.CariKod};
    return store(built);
}
