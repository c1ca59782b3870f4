/*
 * Puts the money side of a document into the data that its printed designs read. Single amounts go
 * to data.Values, while discounts, costs, withheld sums and VAT rates become rows of data.Lists.
 * Many amounts are taken over as the document holds them; the rounding, the total with taxes, the
 * part not collected and the untaxed base are worked out here. Costs pass through CostOfDocument
 * first, so that the first cost of an import, owed to others, is neither listed nor counted as
 * withheld.
 */
#include "module/reports/rules/print/total_fields.h"
#include "module/core/containers/record_tree.h"
#include "module/core/format/amount_in_words.h"
#include "module/core/format/numbers.h"
#include "module/core/settings/param_rows.h"
#include "module/invoice/document/document_rules.h"
#include "module/invoice/document/links/import_costs.h"
#include "module/invoice/document/module_settings.h"
#include "module/invoice/document/totals/document_totals.h"
#include "module/invoice/document/totals/given.h"
#include "module/invoice/document/totals/withholding.h"
#include "module/invoice/lines/line_costs.h"
#include "module/invoice/lines/stock_reads.h"
#include "module/invoice/params/param_record.h"
#include "module/reports/rules/print/field_group.h"

// Looks the number up among the cached rows of KUR. A number without a row is printed itself, so 7
// gives "7", and zero or less gives an empty name.
QString PrintedCurrencyName(int currency)
{
    if (currency <= 0)
        return {};
    const auto currencies = GetCachedParamQueryBySQL("KUR");
    for (int i = 0; i < currencies->RowCount(); i++)
        if (currencies->Integer("SIRA", i) == currency)
            return currencies->Text("ISIM", i);
    return QString::number(currency);
}

namespace {
// Made for one call of AddTotalFields. It keeps a reference to the caller's data and fills it in
// place.
class TotalFields : TFieldGroup {
public:
    TotalFields(const TGnlFat& document, TDesignData& fields) : TFieldGroup(document), data(fields) {}

    // The four steps do not build on one another. Each appends and none clears first, so a second
    // call on the same data would repeat the values and rows.
    void Add()
    {
        Currency();
        DiscountsAndCosts();
        Totals();
        VatRates();
    }
private:
    void Add(std::initializer_list<TDesignField> fields) { data.Values.insert(data.Values.end(), fields); }

    // Lines in several currencies have no common total.
    void Currency()
    {
        const TGnlKalem* first = nullptr;
        bool alike = true;
        for (const TGnlKalemPtr& line : lines.KlmList()) {
            if (!first && document.Totals.DovizliKalem(*line))
                first = line.get();
            // The left test guards the pointer: it holds only when this line, or one before it,
            // has set first. A line without foreign currency makes alike false too, so one local
            // line among foreign ones is enough to drop the total.
            alike &= document.Totals.DovizliKalem(*line) && line->STra_DOVTIP == first->STra_DOVTIP;
        }
        // The rate stored with the first foreign line wins. Without one it follows from the two
        // prices of that line: 350 against a foreign price of 10 gives 35.
        const double rate = !first ? 0
            : first->KalemDetay.Sthar_Kur > 0
            ? first->KalemDetay.Sthar_Kur
            : first->STra_BF / ForeignPriceOf(document, *first);
        // Name and rate still come from the first foreign line when the currencies differ; only
        // DovizToplam falls to 0 then.
        Add({{"Doviz", PrintedCurrencyName(first ? first->STra_DOVTIP : 0)}, {"Kur", Number(rate, ndstKur)},
            {"DovizToplam", Number(first && alike ? u.DovizTut : 0, ndstDovTutar)}});
    }

    // "TEVKİFAT 9/10 (606)": whoever pays less VAT has to see which share.
    QString WithheldName(const QString& name) const
    {
        QStringList shares;
        const auto add = [&](double part, double whole, const QString& code) {
            // Shares are compared in tenths: a part of 9 in a whole of 10 gives 9. A whole of zero
            // gives 0, which the next test drops.
            const double tenths = whole != 0 ? 10 * part / whole : 0;
            if (tenths <= 0)
                return;
            // Within 0.05 of a whole number the share prints as tenths, otherwise as a percentage:
            // 1 of 3 is 3.33 tenths and prints as 33.33 after the percent sign.
            QString share = std::abs(tenths - std::round(tenths)) < 0.05
                ? QString("%1/10").arg(std::round(tenths))
                : '%' + FormatAmount(RoundToDecimals(10 * tenths, 2));
            // FindKey has to succeed before FAktifTevKod is read, so it stands before it in the
            // condition. A blank code, or one that is just the null character, is not looked up
            // and the share prints without brackets.
            if (TTevkifatManager& codes = document.Withholding.TevkifatQ; !code.trimmed().isEmpty() && code != QChar()
                && codes.FindKey(u.Sube, code, u.Tarih) && codes.FAktifTevKod.FEDevletTevKod)
                share += QString(" (%1)").arg(codes.FAktifTevKod.FEDevletTevKod);
            // Lines with the same share and code are named once.
            if (!shares.contains(share))
                shares += share;
        };
        // Withholding applies either to the document as a whole, with one share and the code of
        // the header, or to each line with a share and code of its own.
        if (!IsSatirBaziTevkifat(Kind())) {
            const TWithheldShare share = WithheldShareOf(document);
            add(share.part, share.whole, QString(u.Kod2));
        } else {
            // A line counts only when its withholding is valid and its code is found in
            // TevkifatTop. Part and whole fall back separately, to 9 and 10, so a line that stores
            // neither prints 9/10.
            for (const TGnlKalemPtr& line : lines.KlmList())
                if (document.Withholding.KalemTevkifatGecerli(*line)
                    && document.Withholding.TevkifatTop.Find(line->TDKod2))
                    add(line->KalemDetay.Withheld.part ? line->KalemDetay.Withheld.part : 9,
                        line->KalemDetay.Withheld.whole ? line->KalemDetay.Withheld.whole : 10, line->TDKod2);
        }
        return (name + ' ' + shares.join(", ")).trimmed();
    }

    // Extra costs below zero are withheld by the buyer.
    void DiscountsAndCosts()
    {
        std::vector<TDesignRow>&discounts = data.Lists["GenelIskontolar"], &costs = data.Lists["EkMaliyetler"],
        &withheld = data.Lists["Kesintiler"];
        for (const TGenIsk& discount : u.Gen_Isk.items)
            if (discount.Tutar != 0)
                discounts.push_back(
                    {{"Oran", TDesignNumber{RoundToDecimals(discount.Oran, 2), -1}}, {"Tutar", Money(discount.Tutar)}});
        // The sign picks the list and stays in the amount: a cost of -180 becomes a row of
        // Kesintiler with -180. Only the second cost, and only under the name TEVKİFAT, gets its
        // share added to the name.
        for (int k = 1; k <= 3; k++) {
            const double cost = CostOfDocument(k);
            const QString name = CostName(document.Prm, k);
            const bool vat = k == 2 && name == u"TEVKİFAT";
            if (cost != 0)
                (cost < 0 ? withheld : costs)
                    .push_back({{"Ad", vat ? WithheldName(name) : name}, {"Tutar", Money(cost)}});
        }
    }

    // The first cost of an import is owed to others, not to the supplier.
    double OwedToOthers() const { return HoldsImportCosts(u.ExternalRefId) ? u.Fat_AltM[1] : 0; }
    // Both the lists and the sums ask here rather than reading Fat_AltM, so that they leave out
    // the same cost.
    double CostOfDocument(int k) const { return k == 1 && OwedToOthers() != 0 ? 0 : u.Fat_AltM[k]; }

    // Goods of 1,000 with 20 % VAT:
    //
    //                          | 9/10 of the VAT | sold to an exporter,
    //                          | are withheld    | who pays no VAT
    //   AraToplam              |           1,000 |           1,000
    //   Kdv                    |             200 |             200
    //   VergilerDahil          |           1,200 |           1,200
    //   Kesintiler             |            -180 |
    //   GenelToplam            |           1,020 |           1,200
    //   TahsilEdilmeyen        |               0 |            -200
    //   Odenecek               |           1,020 |           1,000
    //
    // What the grand total holds beyond its parts is its rounding.
    void Totals()
    {
        // Taking away a negative cost raises the sum: 1,020 - (-180) = 1,200. Costs above zero
        // count as 0 here and so stay inside the total.
        long double taxesIncluded = (long double)u.GenelToplam - u.OTVTevTutar;
        for (int k = 1; k <= 3; k++)
            taxesIncluded -= std::min(CostOfDocument(k), 0.0);
        // A grand total of 1,200.01 over 1,000 before VAT and 200 of VAT leaves a rounding of
        // 0.01.
        const long double rounding = (long double)u.GenelToplam + OwedToOthers() - document.Totals.BeforeVat() - u.KDV;
        const double payable = OdenecekTutar(document);
        // The flags compare amounts as Money gives them. In the table above, 1,200 against 1,020
        // or 1,000 sets KesintiVar in both columns, but IhracKayitli is set only in the second,
        // where 1,000 is payable out of 1,200.
        Add({{"SatirToplami", Money(lines.ToplamTutar(false))}, {"Brut", Money(u.BrutTutar)},
            {"MalFazlasiIskontosu", Money(u.MFaz_IskT)}, {"SatirIskontosu", Money(u.Sat_IskT)},
            {"AraToplam", Money(document.Totals.DiscountedGoods())}, {"Otv", Money(u.OTV)},
            {"OtvTevkifati", Money(u.OTVTevTutar)}, {"Gekap", Money(u.GekapTutar)}, {"Kdv", Money(u.KDV)},
            {"Yuvarlama", Money(rounding)}, {"VergilerDahil", Money(taxesIncluded)},
            {"KesintiVar", DesignFlag(Money(taxesIncluded).Value != Money(payable).Value)},
            {"GenelToplam", Money(u.GenelToplam)}, {"IhracKayitli", DesignFlag(payable != Money(u.GenelToplam).Value)},
            {"TahsilEdilmeyen", Money((long double)payable - u.GenelToplam)}, {"Odenecek", Money(payable)},
            {"Yaziyla", YaziIleParaWithFraction(payable).trimmed()}});
    }

    void VatRates()
    {
        std::vector<TDesignRow>& rates = data.Lists["Kdvler"];
        const auto add = [&](double rate, long double base, double vat) {
            if (base != 0 || vat != 0)
                rates.push_back({{"Oran", TDesignNumber{rate, -1}}, {"Matrah", Money(base)}, {"Tutar", Money(vat)}});
        };
        // The zero rate is passed over because its base is summed from the lines below; taking
        // both would list it twice.
        for (const TKdvDetay& rate : u.KDVDetay.items)
            if (rate.Oran != 0)
                add(rate.Oran, rate.Matrah, rate.Tutar);
        // A price of 10 and a quantity of 5 add 50 to the base. The row comes last, and add drops
        // it when no line is free of VAT.
        long double untaxed = 0;
        for (const TGnlKalemPtr& line : lines.YedKlmList())
            if (line->STra_KDV == 0)
                untaxed += (long double)line->STra_NF * lines.HesMik(*line);
        add(0, untaxed, 0);
    }

    TDesignData& data;
};
}

void AddTotalFields(const TGnlFat& document, TDesignData& data) { TotalFields(document, data).Add(); }
