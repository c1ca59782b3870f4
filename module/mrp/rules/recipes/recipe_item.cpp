/*
 * Works out for one line of a recipe what is used, made, left in stock and paid, and how reports
 * show it. ReceteSinifi and AlternatifReceteSinifi give the kind, and most later answers branch on
 * it, so Sinif has to be settled first. The Prepare methods then build on each other's fields:
 * SarfMiktari feeds UretimMiktari, both feed balances and costs, and the report methods read the
 * results. Divisions by recipe quantities go through RecipeQuotient.
 */
#include "module/mrp/rules/recipes/recipe_item.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/text/text.h"
#include "platform/base/errors.h"

static const QString ProductionLine = "URETIM";  // in place of a material: the phantom's product itself

double RecipeQuotient(double dividend, double divisor, const QString& stock)
{
    if (divisor == 0)
        RaiseWarning(Msg(39100, "The recipe of %1 divides by a quantity of 0.").arg(stock));
    return dividend / divisor;
}

// ---- Kinds

TReceteSinifi ReceteSinifi(const TReceteKalem& line, bool OtorecBakma)
{
    // A part that is a product still counts as a plain material when its card lacks
    // OTOMATIK_URETIM, unless OtorecBakma is set. Phantoms are tested before by-products, so a
    // phantom line marked Y stays a phantom.
    const bool made = line.MamulMu && (OtorecBakma || line.OTOMATIK_URETIM);
    if (line.FiktifMi)
        return line.Ham_Kodu == ProductionLine ? rsFiktifUretim : made ? rsFiktifYariMamul : rsFiktifHammadde;
    return line.OprBil == 'Y' ? rsYanUrun : made ? rsYariMamul : rsHammadde;
}

TReceteSinifi AlternatifReceteSinifi(const TReceteKalem& line, QChar Politika, bool OtorecBakma)
{
    const bool made = line.MamulMu && (OtorecBakma || line.OTOMATIK_URETIM);
    // The balance kinds are kept apart because PrepareMaliyet prices them from SarfMiktari alone
    // and ignores the cost of making.
    if (Politika == 'B')
        return made ? rsAltBakiyeYariMamul : rsAltBakiyeHammadde;
    return made ? rsAlternatifYariMamul : rsAlternatifHammadde;
}

bool TReceteKalem::IsSameMaterial(const QString& code, const QString& variant) const
{
    return UpperCaseForDB(Ham_Kodu) == UpperCaseForDB(code) && UpperCaseForDB(HamYapKod) == UpperCaseForDB(variant);
}

// ---- Quantities

double TReceteKalem::TumSarfMiktari() const
{
    // For 50 products, a formula total of 10 and Miktar 3 this gives 50 / 10 * 3 = 15, rounded to
    // the quantity decimals. A fixed quantity is returned unrounded.
    return MiktarSabitle
        ? Miktar
        : RoundToDecimals(RecipeQuotient(TumMamulMiktari, MamulFormulToplami, MamulKodu) * Miktar, NDSVal[ndstMiktar]);
}

double TReceteKalem::GetCurrentBalance() const
{
    if (Sinif == rsYanUrun)
        return SarfMiktari;
    if (Sinif == rsFiktifUretim)
        return UretimMiktari;
    // A part of which 10 are needed and 4 made gives 4 - 10 = -6, the share taken from stock. A
    // plain material gives -10.
    return (IsYariMamul() ? UretimMiktari : 0) - ToplamSarfMiktari();
}

double TReceteKalem::BakiyeKullanimMiktari(double CurrentBalance, bool pYMStoktanKullan, bool pYMGirdiCikti) const
{
    if (!IsYariMamul() || pYMGirdiCikti)
        return GetCurrentBalance();
    // Without pYMGirdiCikti the making is not booked as an entry: with 4 made and a balance of 6
    // the result is -10, or -4 if stock is not to be used.
    return -UretimMiktari - (pYMStoktanKullan ? CurrentBalance : 0);
}

void TReceteKalem::PrepareSarfMiktar()
{
    // Unlike TumSarfMiktari this is not rounded: 5 products with Miktar 3 and a formula total of
    // 10 use 1.5.
    SarfMiktari = MiktarSabitle ? Miktar : RecipeQuotient(MamulMiktari * Miktar, MamulFormulToplami, MamulKodu);
    AlternatifSarfMikForBilesen = SarfMiktari;
}

void TReceteKalem::PrepareSarfDepo(const TUretimBaseParam& parameter)
{
    if (!parameter.PrmUseSelfDepo || SarfDepo == 0)
        SarfDepo = parameter.PrmDepo;
}

void TReceteKalem::PrepareSarfFireMiktar(bool FireUygulamasi, bool OzelPrmFireMik)
{
    if (FireUygulamasi)
        SarfFireMiktari = FireMiktari;
    // Turns a scrap quantity into a share of Miktar: 2 of 40 becomes 0.05. Values below 1 are
    // taken as shares already, unless OzelPrmFireMik says that they are quantities too.
    if (OzelPrmFireMik || SarfFireMiktari >= 1)
        SarfFireMiktari = RecipeQuotient(SarfFireMiktari, Miktar, MamulKodu);
}

// Needs SarfMiktari from PrepareSarfMiktar. If 10 of a part are needed and 4 are in stock, 6 are
// made; a negative balance counts as 0, so that an old shortage does not raise the quantity.
void TReceteKalem::PrepareUretimMiktar(double CurrentBalance, bool StoktanKullan, bool FireVar)
{
    if (Sinif == rsFiktifUretim)
        UretimMiktari = MamulMiktari * Miktar - (FireVar ? MamulMiktari * FireMiktari : 0);
    else if (Sinif == rsYanUrun) {
        UretimMiktari = SarfMiktari;
        UretimBakiye = UretimMiktari + CurrentBalance;
    } else if (IsYariMamul())
        UretimMiktari = std::max(0.0, ToplamSarfMiktari() - (StoktanKullan ? std::max(0.0, CurrentBalance) : 0));
    else
        UretimMiktari = 0;
}

void TReceteKalem::SetBalance(double Balance)
{
    // Balance is what remains after the line has consumed. Adding the consumption back gives the
    // level just after making: 0 left and 10 used means 10.
    SarfBakiye = Balance;
    if (IsYariMamul())
        UretimBakiye = Sinif == rsFiktifUretim ? Balance : Balance + ToplamSarfMiktari();
}

// ---- Costs

double TReceteKalem::MaliyetSarfAdedi() const
{
    return IsYariMamul() && Sinif != rsFiktifUretim ? SarfMiktari - UretimMiktari : SarfMiktari;
}

void TReceteKalem::PrepareMaliyet(double Maliyet)
{
    // BirimSarfMaliyet must be filled beforehand, since for these kinds it is the only price used.
    if (Sinif == rsAltBakiyeHammadde || Sinif == rsAltBakiyeYariMamul) {
        BirimMamulMaliyet = RecipeQuotient(SarfMiktari * BirimSarfMaliyet, MamulMiktari, MamulKodu);
        return;
    }
    if (IsYariMamul()) {
        UretimMiktari = std::max(0.0, UretimMiktari);
        const double fromStock = MaliyetSarfAdedi();
        BirimSarfMaliyet = OTOMATIK_URETIM && fromStock > 1e-10
            ? ((fromStock - UretimMiktari) * BirimSarfMaliyet + Maliyet * UretimMiktari) / fromStock
            : Maliyet;
        BirimUretimMaliyet = Maliyet;
    } else if (Sinif != rsAlternatifHammadde && MamulFormulToplami * BirimSarfMaliyet == 0) {
        // A material without a price or with a formula total of 0 adds nothing. Leaving here also
        // keeps the divisions below from raising a warning for it.
        BirimMamulMaliyet = 0;
        return;
    }
    // Quantities for the whole lot are divided by MamulMiktari, those of the formula by its total.
    // An ordinary line with Miktar 3 for 10, batch scrap 5 in 100 products and a unit cost of 2
    // gives (0.3 + 0.05) * 2 = 0.7.
    const auto ofProduct = [&](double quantity) { return RecipeQuotient(quantity, MamulMiktari, MamulKodu); };
    const auto ofTotal = [&](double quantity) { return RecipeQuotient(quantity, MamulFormulToplami, MamulKodu); };
    if (Sinif == rsAlternatifHammadde || Sinif == rsAlternatifYariMamul)
        BirimMamulMaliyet = ofTotal(ofProduct(SarfMiktari) + SabitFireMiktari) * BirimSarfMaliyet;
    else
        BirimMamulMaliyet = ((MiktarSabitle ? ofProduct(Miktar) : ofTotal(Miktar)) + ofProduct(SabitFireMiktari))
            * BirimSarfMaliyet;
}

// The parts of a phantom cost what its product is made for.
void TReceteKalem::PrepareFiktifMamMaliyet(std::vector<TReceteKalem>& ReceteList) const
{
    if (Sinif != rsFiktifHammadde && Sinif != rsFiktifYariMamul)
        return;
    // Costs are added up, so call this once for each part, after its BirimSarfMaliyet is final; a
    // second call would count the part twice.
    for (TReceteKalem& line : ReceteList)
        if (line.Ham_Kodu.trimmed() == ProductionLine && line.SarfMamul_Kodu == SarfMamul_Kodu)
            line.FiktifMamulMaliyet += BirimSarfMaliyet;
}

// ---- Reports

QString TReceteKalem::RaporMamulKodu() const
{
    return Sinif == rsFiktifUretim ? SarfMamul_Kodu : IsYariMamul() ? Ham_Kodu : MamulKodu;
}

QString TReceteKalem::RaporMamulAdi() const { return IsYariMamul() ? HammaddeStokAdi : MamulStokAdi; }

double TReceteKalem::RaporUretimMiktar() const
{
    // Scrap comes off here whatever FireVar was in PrepareUretimMiktar: 10 products with Miktar 2
    // and scrap 0.1 show 20 - 1 = 19.
    if (Sinif == rsFiktifUretim)
        return MamulMiktari * Miktar - MamulMiktari * FireMiktari;
    return IsYariMamul() ? UretimMiktari : MamulMiktari - MamulFireMiktari;
}

double TReceteKalem::RaporUretimFire() const
{
    return Sinif == rsFiktifUretim ? MamulMiktari * FireMiktari : IsYariMamul() ? 0 : MamulFireMiktari;
}

double TReceteKalem::RaporUretimFireMik() const
{
    return Sinif == rsFiktifUretim ? MamulMiktari * FireMiktari : SabitFireMiktari;
}

double TReceteKalem::RaporToplamTutar() const
{
    // FiktifMamulMaliyet is 0 until PrepareFiktifMamMaliyet has run for the phantom's parts. Scrap
    // bears cost as well, so it is added to the quantity made.
    if (Sinif == rsFiktifUretim)
        return (RaporUretimFireMik() + UretimMiktari) * FiktifMamulMaliyet;
    return IsYariMamul() ? UretimMiktari * BirimUretimMaliyet : ToplamSarfMiktari() * BirimSarfMaliyet;
}

QString TReceteKalem::Aciklama() const
{
    return Sinif == rsFiktifHammadde || Sinif == rsFiktifYariMamul ? SarfMamul_Kodu : MamulKodu;
}
