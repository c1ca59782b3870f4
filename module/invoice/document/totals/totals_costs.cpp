// What lines add to the extra costs, the net price, and the special consumption tax.
#include "module/invoice/document/module_settings.h"
#include "module/invoice/document/totals/document_totals.h"
#include "module/invoice/document/totals/totals_pass.h"

// Freight by weight, and the insurance fund.
void TotalsPass::ExtraCosts(Line& line)
{
    // Cost 1 takes from one source at most, the first that applies. Where freight is supported the
    // others are skipped, even if a line given away adds nothing.
    const TGnlKalem& copy = line.copy;
    const long double freight = (long double)(copy.STra_GCMIK + copy.STra_MALFISK) * copy.ST_BRAGIR * copy.ST_NAKT;
    if (prm.FAT_ALTM1_VARMI == 'E' && RebuildsCost(1)) {
        Trace(46);
        if (SupportsFreight()) {
            const bool givenAway = copy.Isk_Flag == itOran && copy.STra_SatIsk == 100;  // travels free
            if (FreightOfDocument())
                ust.Fat_AltM[1] += Round(freight * ust.BrMaliyet);
            else if (!givenAway)
                ust.Fat_AltM[1] += Round(freight * ust.TesCari.NAKLIYE_KATSAYISI);
        } else if (prm.Kaplama == 'E' && copy.Ecza_fat_tip == 1)
            ust.Fat_AltM[1] += Round((long double)copy.STra_GCMIK * copy.ST_BRAGIR * copy.ST_NAKT);
        else if (prm.FAT_ALTM1_HESAPLANSI == 'E' && !doc.Onaylandimi() && prm.ISKONTO5_HESAPLANSI != 'E')
            ust.Fat_AltM[1] += Round(freight * FreightFactor());
    }
    if (prm.FAT_ALTM2_VARMI != 'E' || !RebuildsCost(2))
        return;
    Trace(49);
    if (SupportsFreight())
        ust.Fat_AltM[2] += Round(freight * ust.Cari.NAKLIYE_KATSAYISI);
    // This comes on top of the freight above, not instead of it. 2000 units at a rate of 3 and a
    // price of 10 add 2000 / 1000 * 3 * 10 = 60. VatOfExtraCosts repeats the formula to spread the
    // fund over the VAT rates, so change both together.
    if (prm.FAT_ALTM2_HESAPLANSI == 'E')
        ust.Fat_AltM[2] += Round(copy.STra_GCMIK / 1000.0L * prm.SIGORTA_FON_ORANI
            * (prm.FON_BRUT_NET == 'B'        ? line.listPrice
                    : prm.FON_BRUT_NET == 'N' ? line.price
                                              : 0));
}

void TotalsPass::NetPrice(Line& line)
{
    Trace(51);
    TGnlKalem& copy = line.copy;
    // With vatFirst the VAT came off before the discounts; here it would come off twice.
    if (vatIncluded && !vatFirst)
        line.price = PriceWithoutVat(line, line.price);
    copy.STra_NF = double(line.price);
    if (line.hasTax) {
        const long double tax = SpecialTax(line, line.price);
        ust.TmpOTV += Round(tax * line.quantity);  // what would fall due without the waiver
        line.tax = taxWaived ? 0 : tax;
        copy.SpecialTaxOfPiece = double(line.tax);
    } else if (copy.OtvFlag)  // other goods keep something else in this field
        copy.SpecialTaxOfPiece = 0;
    // Only STra_NF takes the tax in: price 100 and tax 20 store 120, while line.price stays 100
    // for later steps. A waived tax adds 0.
    if (taxInCost && copy.OtvFlag == 2 && !settings.communicationTax)
        copy.STra_NF = double(line.price + line.tax);
}

long double TotalsPass::SpecialTax(const Line& line, long double net) const
{
    // A share of 0.25 on a net price of 80 with a floor of 100 gives 25, not 20.
    if (doc.Totals.KalemOtvOranli(line.copy))
        return TaxShare(line) * std::max(net, LeastTaxed(line));
    // An amount per unit does not depend on the net price, so discounts leave it unchanged.
    return settings.taxByUnit ? lines.GetkalemOtvTutar(*doc.Totals.OtvKaynakKalem(line.index))
                              : doc.Totals.KalemOtvTutari(line.index);
}

long double TotalsPass::TaxShare(const Line& line) const
{
    return doc.Totals.KalemOtvOranli(line.copy)
        ? lines.GetkalemOtvTutar(*doc.Totals.OtvKaynakKalem(line.index)) * (long double)doc.Totals.GetOtvOranPayda()
            / 100
        : 0;
}

long double TotalsPass::LeastTaxed(const Line& line) const
{
    // A floor of 0 leaves a positive net price as it is.
    return settings.taxFromPurchasePrice && doc.IsSatisTarafi() ? line.copy.Stra_OTVFiyat : 0;
}
