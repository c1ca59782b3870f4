// The lines of an invoice: quantity, price, discount and amount, and what they refer to.
#include "module/core/format/numbers.h"
#include "module/edoc/engine/ubl/charges.h"
#include "module/edoc/engine/ubl/deliveries.h"
#include "module/edoc/engine/ubl/invoice_build.h"
#include "module/edoc/rules/codes/stock_units.h"
#include "module/invoice/document/totals/document_totals.h"
#include "platform/base/errors.h"

namespace {
std::array<double, 6> DiscountRatesOf(const TGnlKalem& line)
{
    // Percentages, except that the first one is an amount when the line's Isk_Flag is itTutar.
    return {line.STra_SatIsk, line.STra_SatIsk2, line.STra_SatIsk3, line.STra_SatIsk4, line.STra_SatIsk5,
        line.STra_SatIsk6};
}

class TInvoiceLines {
public:
    explicit TInvoiceLines(TInvoiceBuild& build)
        : build(build), settings(build.settings), options(build.options), document(build.document), ust(build.ust),
          extraCosts(document, build.conversion, build.shown), deliveries(build.conversion, document), items(build),
          older(options.OlderRules()), accommodationOnly(!older && document.Totals.KonaklamaVergisiSatiriVar()),
          priceInSecondQuantity(settings.FreightInSecondPrice && (options.Ihracat || options.YurtDisiEArsiv))
    {
        // Parcels come first, because the distribution below asks CalculatedOf for the discounts
        // of the shown lines, and that answers for a parcel from these sums. Under the older rules
        // subCostDiscounts stays empty and each share counts as 0.
        GatherParcels();
        if (!older)
            DistributeSubCostDiscounts();
    }

    void Write()
    {
        // The first line with a quantity takes the whole difference, and the exchange leaves 0 for
        // the others. With a header discount of 100.00 and three lines of 33.33 it takes the
        // missing 0.01.
        double difference = UndistributedExportDiscount();
        for (const TKalemSiraInfo& place : build.shown) {
            const bool takesDifference = HasQuantity(build.Line(place.fKalemIndex));
            WriteLine(place, takesDifference ? std::exchange(difference, 0) : 0);
        }
    }
private:
    // What the totals made of a line. A parcel's line has no figures of its own: they are those of the goods in it.

    struct TCalculated {
        long double net = 0, discount = 0, vat = 0;  // the discount includes the free goods
    };

    TCalculated CalculatedOf(const TGnlKalem& line) const
    {
        // A parcel for which no goods were gathered gives zeros, as QHash::value returns a default
        // entry for a missing key.
        if (line.KoliStok)
            return parcels.value(line.IncKeyNo);
        const long double quantity = MainQuantityOf(document, line);
        // Net price and discounts are per unit and are multiplied here, while the VAT is already
        // the line's total. A net price of 90 with a discount of 10 and a quantity of 3 gives 270
        // and 30.
        return {line.STra_NF * quantity, ((long double)line.ToplamIsk + line.ToplamMalFIsk) * quantity,
            line.SatirKdvTutari};
    }

    void GatherParcels()
    {
        // Runs over YedKlmList and not the shown lines. Koli_Inc of the goods equals IncKeyNo of
        // the parcel's line, which is how CalculatedOf finds the sum again.
        for (const TGnlKalemPtr& line : build.lines.YedKlmList()) {
            if (!line->IsInParcel())
                continue;
            const TCalculated own = CalculatedOf(*line);
            parcels[line->Koli_Inc].net += own.net;
            parcels[line->Koli_Inc].discount += own.discount;
            parcels[line->Koli_Inc].vat += own.vat;
        }
    }

    long double DiscountOfShownLines() const
    {
        long double sum = 0;
        // Rounds line by line, as the written allowances are. At two decimals three discounts of
        // 0.004 add up to 0 here, where rounding their sum would give 0.01.
        for (const TKalemSiraInfo& place : build.shown)
            sum += build.Round(CalculatedOf(build.Line(place.fKalemIndex)).discount);
        return sum;
    }

    // Sub-cost lines are not shown, so the others take their discounts, in proportion to their own.
    void DistributeSubCostDiscounts()
    {
        long double ofSubCosts = 0;
        for (const TGnlKalemPtr& line : build.lines.YedKlmList())
            if (IsSubCostLine(*line))
                ofSubCosts += build.Round(CalculatedOf(*line).discount);
        // Zero means that either the sub-costs have no discount or the shown lines have none to
        // measure shares by; both end the method before the division.
        const long double ofOthers = ofSubCosts == 0 ? 0 : DiscountOfShownLines();
        if (ofOthers == 0)
            return;
        // Sub-cost discounts of 10 over lines with discounts of 30 and 20 become shares of 6 and
        // 4. Each share is rounded by itself, and on exports the remainder goes into the
        // difference that the first line takes.
        for (const TKalemSiraInfo& place : build.shown)
            subCostDiscounts[place.fKalemIndex] = build.Round(
                CalculatedOf(build.Line(place.fKalemIndex)).discount * ofSubCosts / ofOthers);
    }

    // Customs add up the discounts of the lines, and want the header's.
    double UndistributedExportDiscount() const
    {
        // With net prices the allowances carry no amounts, so there is nothing to bring into line
        // with the header.
        if (!options.Ihracat || settings.NetPrices)
            return 0;
        long double left = DiscountTotal(ust) - DiscountOfShownLines();
        for (const double share : subCostDiscounts)
            left -= share;
        return build.Round(left);
    }

    // Quantity and price

    int UnitNumberOf(const TGnlKalem& line) const
    {
        const bool asEntered = document.Prm.FARKLI_BIRIMDEN_GIRI == 'E' && !settings.MainUnit;
        // The unit of the price goes first, then the unit of entry if the document allows one and
        // MainUnit is off, and then unit 1.
        const int unit = settings.PriceUnit ? line.Stra_FiyatBirimi : asEntered ? line.Olcubr : 1;
        // A number outside 1 to 5, or a unit without a positive conversion ratio, falls back to
        // unit 1. Code, quantity and ratio all come through this method, so they always speak of
        // the same unit.
        return unit >= 1 && unit <= 5 && build.lines.KlmCvr(uint8_t(unit), line) > 0 ? unit : 1;
    }

    double UnitRatioOf(const TGnlKalem& line) const { return build.lines.KlmCvr(uint8_t(UnitNumberOf(line)), line); }

    QString UnitCodeOf(const TGnlKalem& line)
    {
        build.conversion.Step(TEDocConversion::kUnitStep, older ? "92" : "");
        const QString code = build.conversion.Codes.GetUnitCode(line.OBR[UnitNumberOf(line)]);
        if (!older && ust.SarjFaturasi != TSarjTip::ftSarjBos && code != u"KWH")
            RaiseWarning("Şarj işlemi hizmeti için “KWH” birimi kullanılır");
        return code;
    }

    double QuantityOf(const TGnlKalem& line, double mainQuantity) const
    {
        // Unit 1 is the main unit, so its quantity is passed on as it is, without conversion or
        // rounding.
        if (UnitNumberOf(line) == 1)
            return mainQuantity;
        return QuantityInUnit(mainQuantity, UnitRatioOf(line), build.conversion.NDSVal[ndstMiktar]);
    }

    // The line's value before its discounts and without VAT; with net prices, after them.
    long double ValueOf(const TGnlKalem& line, double mainQuantity) const
    {
        const TCalculated calculated = CalculatedOf(line);
        if (settings.NetPrices)
            return calculated.net;
        // The entered price can be used directly if it is without VAT. Tobacco invoices use it in
        // any case.
        if (!ust.KDV_Dahilmi || build.tobacco)
            return (long double)line.STra_BF * mainQuantity;
        // A net amount and a quantity of different sign mean a negative price. Unless such prices
        // are allowed, the sign is turned, so a net of -50 for 2 pieces counts as 50.
        const bool priceBelowZero = (calculated.net < 0) != (mainQuantity < 0);  // goods that come back have a price
        return (priceBelowZero && !settings.NegativePrices ? -calculated.net : calculated.net) + calculated.discount;
    }

    // It has the decimals of prices, and more where those would not give the line's value.
    double PriceFor(long double value, double quantity) const
    {
        const int decimals = build.conversion.NDSVal[options.DovizliDegerBasilsin ? ndstDovFiyat : ndstFiyat];
        const double price = RoundAmount(decimals, value / quantity);
        // Ten for 3 pieces at two decimals gives 3.33, but 3 times that is 9.99. The price is then
        // written as 3.33333333, which rounds back to 10.00.
        return build.Round((long double)price * quantity) == build.Round(value)
            ? price
            : RoundAmount(8, value / quantity);
    }

    double PriceOf(const TGnlKalem& line, const TInvoiceLineFigures& figures) const
    {
        if (accommodationOnly)
            return line.Stra_OTVFiyat;
        // In this mode STra_GCMIK2 holds the price and is written as it stands, without conversion
        // to the unit.
        if (priceInSecondQuantity && options.OzelKumule == 0)
            return line.STra_GCMIK2;
        // Divides by the quantity in the written unit, not the main one: 24 pieces at 5, written
        // as 2 boxes of 12, cost 60 a box.
        return PriceFor(ValueOf(line, figures.MainQuantity), figures.Quantity);
    }

    // Discount

    bool LineHasSingleDiscount(const TGnlKalem& line) const
    {
        const bool ofDocument = DiscountTotal(ust) - ust.Sat_IskT > 0.001;
        const bool byAmount = line.Isk_Flag == itTutar && line.STra_SatIsk != 0;
        // At least five of the six rates are zero, so at most one discount remains and its rate
        // can be written as entered. Discounts of the document or entered as an amount rule this
        // out, since the highest rate would not cover them.
        return !ofDocument && !byAmount && std::ranges::count(DiscountRatesOf(line), 0.0) >= 5;
    }

    // All discounts of the line as one share of its price.
    double DiscountRateOf(const TGnlKalem& line, double mainQuantity) const
    {
        if (line.STra_BF <= 0 || settings.NetPrices)
            return 0;
        const long double gross = line.STra_BF, net = std::fabs(line.STra_NF);
        // Several discounts are worked out from gross and net price: 100 less 10 and then 5
        // percent is 85.5, a rate of 0.145. If prices include VAT of 20 percent, a gross price of
        // 120 is compared with 85.5 * 1.2 = 102.6, which gives 0.145 again.
        long double rate = 0;
        // A parcel's line has no discount rates that describe its contents, so the rate comes from
        // the gathered sums.
        if (line.KoliStok)
            rate = CalculatedOf(line).discount / ValueOf(line, mainQuantity);
        else if (LineHasSingleDiscount(line))
            rate = std::ranges::max(DiscountRatesOf(line)) / 100.0L;
        else if (older ? line.SigaraStok : build.tobacco)
            rate = line.STra_SatIsk / (line.Isk_Flag == itTutar ? gross : 100.0L);
        else if (CalculatedOf(line).discount != 0)
            rate = (gross - net * (ust.KDV_Dahilmi ? 1 + line.STra_KDV / 100.0L : 1)) / gross;
        // Negative rates and those below a hundredth of a percent are written as 0.
        return rate < 0.0001 ? 0 : RoundAmount(8, rate);
    }

    QString DiscountReasonOf(const TGnlKalem& line) const  // "[10 + 5]    [Mal Fazlası: 3] "
    {
        const auto text = [](double number) { return FormatAmount(RoundAmount(6, number)); };
        // A first discount entered as an amount is turned into a percentage so that it can stand
        // beside the other rates: 15 off a price of 60 is shown as 25.
        const long double first =
            line.Isk_Flag == itTutar && line.STra_BF > 0 ? line.STra_SatIsk * 100.0L / line.STra_BF : line.STra_SatIsk;
        QString rates = first > 0 ? text(double(first)) : QString();
        for (const double rate : {line.STra_SatIsk2, line.STra_SatIsk3, line.STra_SatIsk4, line.STra_SatIsk5,
                 line.STra_SatIsk6, ust.Gen_Isk[1].Oran, ust.Gen_Isk[2].Oran, ust.Gen_Isk[3].Oran})
            if (rate > 0)
                rates += " + " + text(rate);
        QString reason = rates.isEmpty() ? rates : '[' + rates + ']';
        if (line.STra_MALFISK > 0)
            reason += "    [Mal Fazlası: " + text(line.STra_MALFISK * UnitRatioOf(line)) + "] ";
        return reason;
    }

    // Also fills figures.Discount and figures.Allowance. LineAmountOf subtracts the former, so
    // this must run before the amount is written.
    void WriteAllowance(UblNode node, int index, TInvoiceLineFigures& figures)
    {
        const TGnlKalem& line = build.Line(index);
        TAllowanceCharge allowance{.FMultiplierFactorNumeric = DiscountRateOf(line, figures.MainQuantity)};
        if (!settings.NetPrices) {
            figures.Discount =
                build.tobacco ? figures.Gross() * allowance.FMultiplierFactorNumeric : CalculatedOf(line).discount;
            // The line's own discount is rounded first, then its share of the sub-costs and the
            // export difference are added: 30.00 + 6.00 + 0.01 gives 36.01.
            allowance.FAmount = build.Round(
                (long double)build.Round(figures.Discount) + subCostDiscounts.value(index) + figures.Difference);
            allowance.FBaseAmount = RoundAmount(
                build.conversion.NDSVal[ndstDovTutar], ValueOf(line, figures.MainQuantity));
            if (const QString reason = build.design.LineOr(2007, index, DiscountReasonOf(line)); !reason.isEmpty())
                allowance.FAllowanceChargeReason = reason;
        }
        // Such a line gets no allowance element and figures.Allowance keeps its initial value, but
        // a discount set above stays in the figures for the line amount.
        if (settings.Packaging && line.IskontoMuaf == '1')
            return;
        figures.Allowance = allowance.FAmount;
        AddAllowanceCharge(node, allowance, build.Currency());
    }

    // Amount

    double LineAmountOf(const TGnlKalem& line, const TInvoiceLineFigures& figures) const
    {
        // No allowance was written for a line without quantity, so its amount is the gross one,
        // and at least 0.
        if (!HasQuantity(line))
            return std::max(build.Round(figures.Gross()), 0.0);
        // Both settings leave the discount in the amount. A gross of 300 with a discount of 30 and
        // a difference of 0.01 gives 269.99, and 299.99 with either of them.
        const bool gross = options.SatirIskDikkateAlinmasin || settings.PriceUnit;
        const double amount = build.Round(
            (long double)build.Round(figures.Gross() - (gross ? 0 : figures.Discount)) - figures.Difference);
        if (older)
            return std::max(amount, 0.0);
        if (settings.RoundLineAmounts && !settings.NetPrices) {
            const double stored = build.Round(build.lines.KalemTutar(line));
            // The document's own line total is preferred while it lies within 0.5 of the
            // calculated amount, so 270.00 replaces 269.99. A wider gap, or an invoice shown in
            // foreign currency, keeps the calculated one.
            return std::fabs(amount - stored) < 0.5 && !options.DovizliDegerBasilsin ? stored : amount;
        }
        // The first two rates are added and taken off together: 10 and 5 percent on 200 give 170.
        if (priceInSecondQuantity && line.STra_MALFISK == 0)
            return build.Round(figures.Gross() * (1 - (line.STra_SatIsk + line.STra_SatIsk2) / 100.0L));
        return amount;
    }

    void WriteLineAmount(UblNode node, int index, const TInvoiceLineFigures& figures, const QString& currency)
    {
        const double ofGoods = LineAmountOf(build.Line(index), figures);
        long double amount = ofGoods;
        // Taken by value, as the base is set on the copy. Each charge is based on the goods alone,
        // not on the sum growing below, so one charge does not raise the base of the next.
        for (TAllowanceCharge charge : extraCosts.OfLine(index)) {
            charge.FBaseAmount = ofGoods;
            AddAllowanceCharge(node, charge, build.Currency());
            amount += charge.FAmount;
        }
        node.setAmount("LineExtensionAmount", amount, currency);
    }

    // The line

    void WriteNotesAndDeliveries(UblNode node, int index)
    {
        if (build.exportData) {
            for (const QString& note : GetPackageBrandNotes(*build.exportData, build.Line(index).IncKeyNo))
                node.addText("Note", note);
            deliveries.BuildExportLineDelivery(node, *build.exportData, index);
        }
        // The type is tested besides the code, because a trade may have replaced IHRACKAYITLI
        // although the code is 702.
        if (!older && build.exemptionCode == 702 && build.kind.TypeCode == u"IHRACKAYITLI")
            deliveries.BuildDiibLineDelivery(node, index);
        if (const QString note = build.design.Line(2004, index); !note.isEmpty())
            node.addText("Note", note);
    }

    void WriteReferences(UblNode node, int index)
    {
        if (options.SiparisBas)
            node.attach("OrderLineReference", build.orders.OfLine(index, true));
        node.attach("DespatchLineReference", build.waybills.OfLine(index));
        // The line's ID and the invoice's IssueDate are read back from the nodes, so the line must
        // already have been added and the header written.
        if (const QString receipt = build.design.Header(2056); !receipt.isEmpty())
            AddDocumentReference(node.add("ReceiptLineReference").set("LineID", node.text("ID")), "DocumentReference",
                {receipt, build.invoice.date("IssueDate").startOfDay()});
    }

    void WriteLine(const TKalemSiraInfo& place, double difference)
    {
        const int index = place.fKalemIndex;
        const TGnlKalem& line = build.Line(index);
        const QString unitCode = UnitCodeOf(line);

        build.Step(96);
        const QString currency = build.conversion.CurrencyOf(line.STra_DOVTIP);
        // The figures are filled in a fixed order: the quantity needs the main quantity, the price
        // needs both, the allowance adds the discount, and the line amount and the taxes use the
        // result.
        TInvoiceLineFigures figures{
            .MainQuantity = MainQuantityOf(document, line), .Difference = difference, .Vat = CalculatedOf(line).vat};
        figures.Quantity = QuantityOf(line, figures.MainQuantity);
        figures.Price = PriceOf(line, figures);
        // The older rules keep the line's own Sira as its number; the current ones use the
        // position given to it among the shown lines.
        UblNode node = AddInvoiceLine(
            build.invoice, {older ? line.Sira : place.fEfatIndex, figures.Quantity, unitCode, figures.Price, currency});

        build.Step(101);
        WriteNotesAndDeliveries(node, index);
        if (HasQuantity(line))
            WriteAllowance(node, index, figures);

        build.Step(100);
        WriteLineAmount(node, index, figures, currency);
        if (!older)
            WriteReferences(node, index);

        build.Step(103);
        items.Write(node, index);
        // Comes last because it is handed the figures, which are complete only after the
        // allowance.
        WriteLineTaxes(build, node, index, figures);
    }

    TInvoiceBuild& build;
    const TEDocSettings& settings;
    const TEDocOptions& options;
    const TGnlFat& document;
    const TUstBilgiler& ust;
    const TLineExtraCosts extraCosts;
    TLineDeliveries deliveries;
    TInvoiceItems items;
    // Must stay declared after options and before accommodationOnly, since members are initialised
    // in this order and each of them reads the one before.
    const bool older;
    const bool accommodationOnly;  // the invoice charges the tax of a stay that is billed by another
    const bool priceInSecondQuantity;
    // Both tables are filled in the constructor and only read while lines are written; a line
    // without an entry counts as zero.
    QHash<int, TCalculated> parcels;      // by the key of the parcel's line
    QHash<int, double> subCostDiscounts;  // by line
};
}

void WriteInvoiceLines(TInvoiceBuild& build)
{
    // Set before the object is made, so that a failure while parcels and discounts are gathered is
    // reported under this step; each line then sets its own.
    build.Step(80);
    TInvoiceLines(build).Write();
    build.Step(106);
}
