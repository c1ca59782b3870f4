/*
 * Works out the deductions of a producer receipt and what is left to pay. Run first sums the lines
 * into the header, then Deduct takes income tax, premium, pasture fund, exchange fee and special
 * deductions from the gross amount. The steps share the header and read each other's results
 * there, so their order matters. Where prices include the deductions, DeductedUnitPrice gives the
 * net of a line, and Deduct runs twice to approach the promised amount.
 */
#include "module/edoc/engine/producer/deductions.h"
#include "module/core/format/numbers.h"

// A limit belongs to the band below it. With limits 100, 500 and 1,000, a value of 100 has no
// band, 500 falls in Alt, 1,000 in Ara and 1,001 in Ust.
static TFeeBand FeeBandOf(const PARAM_Yapi& prm, long double value)
{
    if (value > prm.AltDeger && value <= prm.AraDeger)
        return prm.Alt;
    if (value > prm.AraDeger && value <= prm.UstDeger)
        return prm.Ara;
    return value > prm.UstDeger ? prm.Ust : TFeeBand();
}

long double BandedBorsaAmount(const PARAM_Yapi& prm, long double value)
{
    const TFeeBand band = FeeBandOf(prm, value);
    // The rate counts hundredths of a percent, hence 10000. A band of 2 percent gives 200, and
    // 5,000 * 200 / 10000 is 100; 2 per mille gives 20, and so 10.
    return band.Oran == TFeeBand::Fixed ? band.OranDeger : value * BandedBorsaRate(prm, value) / 10000;
}

long double BandedBorsaRate(const PARAM_Yapi& prm, long double value)
{
    switch (const TFeeBand band = FeeBandOf(prm, value); band.Oran) {
    case TFeeBand::Percent: return 100.0L * band.OranDeger;
    case TFeeBand::PerMille: return 10.0L * band.OranDeger;
    // It falls on the whole receipt, and no price tells how much of it a piece bears. The amount itself counts: 75
    // takes 0.75 % off. Only the base of the special deductions depends on that.
    case TFeeBand::Fixed: return band.OranDeger;
    default: return 0;
    }
}

static bool PaysBagkur(int receiptKind) { return receiptKind < 2 || receiptKind > 4; }

double DeductedUnitPrice(const TProducerRules& rules, double price, int receiptKind)
{
    const PARAM_Yapi& prm = rules.Prm;
    // FON is a percentage of the income tax, and mera is per mille. STOPAJ 2, FON 10 and mera 1
    // give 2.2 + 0.1 = 2.3 percent of the price.
    long double percent = prm.STOPAJ * (1 + prm.FON / 100.0L) + prm.mera / 10.0L;
    percent += prm.AralikBorsa == 1 ? BandedBorsaRate(prm, price) / 100 : prm.BORSA;
    if (PaysBagkur(receiptKind))
        percent += prm.BagkurPercent();
    long double leftOfRest = 1;
    // A ktUrunBedel deduction is taken from the full price and joins the percentages; the others
    // multiply what is left. At 4 percent and another share of 0.01, a price of 10 becomes 10 *
    // 0.99 * 0.96 = 9.504 before rounding.
    for (const OzelKesParam_Yapi& special : prm.OzelKesList) {
        if (special.Kesinti_Tipi == ktUrunBedel)
            percent += 100 * special.Share();
        else
            leftOfRest *= 1 - special.Share();
    }
    return RoundToDecimals(price * leftOfRest * (100 - percent) / 100, rules.PriceDecimals);
}

namespace {
// Serves one Run, since `net` grows from zero and is not reset. Results go straight into the
// caller's header and lines.
class TProducerCalculation {
public:
    TProducerCalculation(MustFis_Yapi& header, bool compute, const TProducerRules& rules)
        : h(header), compute(compute), included(header.KESINTI_DAHIL == 1), rules(rules), prm(rules.Prm)
    {}

    void Run(std::vector<MustKalem_Yapi>& lines)
    {
        // The old figures must be read before SumLines overwrites them; they show whether fee and
        // premium need working out again.
        const double oldGross = h.BRUTTUTAR, oldSum = Round(h.BRUTTUTAR + Official());
        SumLines(lines);
        const bool sumChanged = Round(h.BRUTTUTAR + Official()) != oldSum;
        feeMayChange = !rules.KeepsBorsa || rules.KeepsBagkur || sumChanged;
        bagkurMayChange = !rules.KeepsBagkur || Round(h.BRUTTUTAR) != oldGross;

        // Prices that include the deductions are to leave the farmer what he was promised. A first round finds by how
        // much they miss that, the gross amount gives way by as much, and a second round deducts from it anew. With
        // deductions of 4 %, 10,000 leaves 9,600. Was he promised 9,500, the gross amount becomes 9,900 and leaves
        // 9,504: what is left of the difference stays.
        if (included) {
            ExchangeFee();
            // What the fee exceeds its ceiling by is not deducted, so the gross amount gives it
            // up. An excess of 50 turns 10,000 into 9,950.
            h.BRUTTUTAR -= h.BorsaFazlasi;
            Deduct();
            // DahilMatrah is the promised amount. It is only read here, so the caller must have
            // filled it.
            h.BRUTTUTAR -= h.OdenecekTutar - h.DahilMatrah;
        }
        Deduct();
    }

private:
    double Round(long double amount) const { return RoundToDecimals(amount, rules.AmountDecimals); }
    // The official deductions but the fee, and the advance.
    long double Official() const { return (long double)h.stopaj + h.FON + h.avans + h.BAGKURno + h.mera; }

    void SumLines(std::vector<MustKalem_Yapi>& lines)
    {
        const bool taxByStock = compute && prm.MBAZ_SORAN == 'E';
        long double gross = 0, quantity = 0, weight = 0, tax = 0;
        for (MustKalem_Yapi& line : lines) {
            // The first line without a stock code ends the summing, and lines behind it add
            // nothing.
            if (line.Stok_Kodu.isEmpty())
                break;
            const long double delivered = (long double)line.StHar_GCMik + line.StHar_MalFisk;
            // A line without quantity counts as one piece in money but adds nothing to quantity or
            // weight: at a price of 50 the gross amount grows by 50.
            const long double counted = delivered == 0 ? 1 : delivered;
            line.StHar_NF = line.StHar_BF;
            quantity += delivered;
            weight += delivered * line.BirimAgirlik;
            gross += counted * line.StHar_BF;
            net += counted * (included ? DeductedUnitPrice(rules, line.StHar_BF, h.I_YEDEK8) : line.StHar_BF);
            // NakliyetTut serves as the line's tax rate in percent: 100 pieces at 5 with a rate of
            // 2 give 10.
            if (taxByStock)
                tax += line.KalemStopaj = double(counted * line.StHar_BF * line.NakliyetTut / 100);
        }
        h.BRUTTUTAR = double(gross);
        h.ToplamMiktar = double(quantity);
        h.ToplamAgirlik = double(weight);
        h.FATKALEM_ADEDI = int(lines.size());
        if (taxByStock)
            h.stopaj = double(tax);
    }

    void Deduct()
    {
        h.BRUTTUTAR = Round(h.BRUTTUTAR);
        if (included)
            ExchangeFee();
        IncomeTax();
        Bagkur();
        if (compute)
            h.mera = Round(h.BRUTTUTAR * (prm.mera / 1000.0L));
        // Without included deductions the fee may be based on `net` less the official ones, so
        // those must be settled first.
        if (!included)
            ExchangeFee();
        SpecialDeductions();
        h.OdenecekTutar = Round(h.BRUTTUTAR - Official() - h.borsa - h.OZELKESTOP);
    }

    void IncomeTax()
    {
        const long double base = (long double)h.BRUTTUTAR - (prm.Yedek6 == 'E' ? h.avans : 0);
        // Tax by stock was already summed from the lines, and without `compute` the header's
        // figure stands; both are merely rounded.
        h.stopaj = Round(compute && prm.MBAZ_SORAN != 'E' ? base * prm.STOPAJ / 100 : h.stopaj);
        if (compute)
            h.FON = Round(h.stopaj * (prm.FON / 100.0L));
    }

    void Bagkur()
    {
        // Receipt kinds 2 to 4 pay no premium, and an old figure is cleared even without
        // `compute`. Otherwise it stays unless the conditions below ask for a new one.
        if (!rules.BagkurApplies || !PaysBagkur(h.I_YEDEK8))
            h.BAGKURno = 0;
        else if (compute && bagkurMayChange && h.I_YEDEK8 != 5 && prm.BAGKUR_OND > 0)
            h.BAGKURno = Round(h.BRUTTUTAR * prm.BagkurPercent() / 100);
    }

    long double FeeBase() const
    {
        if (prm.Yedek1 != 1)
            return h.BRUTTUTAR;
        if (!included)
            return net - Official();
        if (prm.AralikBorsa == 1)
            return (long double)Round(BandedBorsaAmount(prm, h.DahilMatrah)) + h.DahilMatrah;
        // Finds the amount that leaves DahilMatrah once the fee is off: 9,800 at 2 percent gives
        // 10,000. From 100 percent on there is none, and 0 avoids dividing by zero or less.
        return prm.BORSA < 100 ? h.DahilMatrah / (1 - prm.BORSA / 100.0L) : 0;
    }

    void ExchangeFee()
    {
        if (!compute && !(rules.KeepsBorsa && rules.KeepsBagkur))
            return;
        h.BorsaFazlasi = 0;
        if (prm.AralikBorsa == 1) {  // has no ceiling
            h.borsa = Round(BandedBorsaAmount(prm, FeeBase()));
            return;
        }
        if (feeMayChange)
            h.borsa = Round(FeeBase() * prm.BORSA / 100);
        // A fee of 250 under a ceiling of 200 becomes 200, with 50 in BorsaFazlasi for Run. A
        // ceiling of 0 is not read as none.
        if (h.borsa > prm.Borsa_Tavan_Deger) {
            h.BorsaFazlasi = Round((long double)h.borsa - prm.Borsa_Tavan_Deger);
            h.borsa = prm.Borsa_Tavan_Deger;
        }
    }

    void SpecialDeductions()
    {
        long double sum = 0;
        // Cleared because Deduct can run twice, and the list would otherwise hold each deduction
        // double.
        h.OzelKesintiler.clear();
        for (const OzelKesParam_Yapi& special : rules.SpecialDeductions) {
            // With a net of 1,000 and 40 of official deductions, a share of 0.01 takes 9.60 for
            // ktResmiKes and 10 for the others, each limited by its own Kesinti_Tavan.
            const long double base = special.Kesinti_Tipi == ktResmiKes ? net - Official() : net;
            h.OzelKesintiler.push_back({special, std::min(Round(base * special.Share()), special.Kesinti_Tavan)});
            sum += h.OzelKesintiler.back().Tutar;
        }
        h.OZELKESTOP = Round(sum);
    }

    MustFis_Yapi& h;
    const bool compute, included;
    const TProducerRules& rules;
    const PARAM_Yapi& prm;
    long double net = 0;  // of the lines, without the deductions that their prices include
    bool feeMayChange = true, bagkurMayChange = true;
};
}

void CalculateProducerReceipt(
    MustFis_Yapi& header, std::vector<MustKalem_Yapi>& lines, bool Compute, const TProducerRules& rules)
{
    TProducerCalculation(header, Compute, rules).Run(lines);
}
