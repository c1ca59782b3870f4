#include "module/invoice/document/totals/special_tax.h"
#include "module/invoice/document/totals/document_totals.h"
#include "module/core/format/numbers.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/settings/shared_params.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/module_settings.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/lines/parcels.h"
#include "module/invoice/params/param_record.h"

const TSpecialParam SpecialTaxWithoutWeight{
    "FATURA", "OTVBIRIMAGIRLIKCARPMA", 43324, "Special tax a unit is not multiplied with the weight of the stock."};

static bool SameCode(QChar a, QChar b)
{
    const auto upper = [](QChar code) { return code >= 'a' && code <= 'z' ? code.toUpper() : code; };
    return upper(a) == upper(b);
}

bool WaivesSpecialTax(const TGnlFat& document)
{
    return document.Prm.Otv_Sifirla == 'E' && SameCode(document.Ust.Kod2, document.Prm.Otv_Sifir_Kod2);
}

static bool IsTaxedExport(const TGnlFat& document)
{
    const TUstBilgiler& u = document.Ust;
    const bool exported = (u.Tipi == ftIhracat && OneOf(document.FAltFat, {afSFat, afSIrs, afSPSIrs}))
        || (u.Tipi == ftYurtDisi && document.FAltFat == afSSip);
    return exported && document.Prm.IHR_OTV_HESAPLA == 'E' && SameCode(u.Kod2, document.Prm.IHR_OTV_HESAP_KOD2);
}

// On sales, on purchases where the stock says so, and on the returns of either.
bool BearsSpecialTax(const TGnlFat& document, const TGnlKalem& line)
{
    const TUstBilgiler& u = document.Ust;
    const bool sales = OneOf(document.FAltFat,
        {afSFat, afSIrs, afSSip, afSSIrs, afSatTalep, afSatTeklif, afSProforma, afAProforma, afAKProforma});
    const bool purchase = OneOf(document.FAltFat, {afAFat, afAIrs, afASip, afSAIrs, afAlTalep, afAlTeklif});
    const bool returned = u.Tipi == ftIade, abroad = u.Tipi == ftIhracat || u.Tipi == ftYurtDisi;
    if (line.OtvFlag == 1)
        return (sales && !returned && (!abroad || (u.Tipi == ftIhracat && u.Exporttype == ftIhrKayit)))
            || IsTaxedExport(document) || (purchase && returned);
    return line.OtvFlag == 2 && ((purchase && !returned) || (sales && returned));
}

bool HasTaxInCost(const TGnlFat& document)
{
    if (!GoesOut(document.FAltFat))
        return document.Prm.musteri_risk_borcalac == 'E';
    return document.Ust.Tipi == ftIade && CurrentSession() && !CurrentSession()->Login().database.empty()
        && GetCachedParamQuery(PRM_AFATURA)->IsOn("C_YEDEK13");
}

void KeepSpecialTax(TGnlKalem& line, const TGnlKalem& source)
{
    line.OtvFlag = source.OtvFlag;
    line.Otvtut = source.Otvtut;
    line.OTVKod = source.OTVKod;
    line.OtvDilimleri = source.OtvDilimleri;
}

static QString OneBand(double percent)  // for any price
{
    return QString("0 %1 %2").arg(FloatToSQLStr(1e12), FloatToSQLStr(percent));
}

void KeepBand(const TGnlFat& document, TGnlKalem& line)
{
    if (!line.OTVKod.isEmpty())
        line.OtvDilimleri = OneBand(document.FGnlKalemler.GetkalemOtvTutar(line) * document.Totals.GetOtvOranPayda());
}

void BearTaxShare(TGnlKalem& line, long double share)
{
    line.SpecialTaxOfPiece = line.Stra_OTVFiyat = 0;
    if (share <= 0)
        line.OtvFlag = 0;
    else if (!line.OTVKod.isEmpty())
        line.OtvDilimleri = OneBand(double(share * 100));
}

long double TaxedUnits(const TGnlKalem& line)
{
    return IsOtvBirimAgirlik() ? line.Stra_OTVFiyat : line.ST_BRAGIR == 0 ? 1 : line.ST_BRAGIR;
}

long double TaxShareAt(const TGnlFat& document, TGnlKalem line, long double price)
{
    if (!document.Totals.KalemOtvOranli(line))
        return 0;
    line.STra_BF = double(price);
    return document.FGnlKalemler.GetkalemOtvTutar(line) * (long double)document.Totals.GetOtvOranPayda() / 100;
}

// The part of a price without VAT; bands ask for it as the document will say it.
static long double ShareOfNet(const TGnlFat& document, const TGnlKalem& line, long double price)
{
    return TaxShareAt(document, line, document.Ust.KDV_Dahilmi ? price * (1 + line.STra_KDV / 100.0L) : price);
}

// Where bands tell the rate, it is that of the band in which the price lies without the tax.
static long double ShareInside(const TGnlFat& document, const TGnlKalem& line, long double price)
{
    const QStringList bands = line.OTVKod.isEmpty() ? QStringList() : line.OtvDilimleri.split(' ');
    for (int i = 0; i + 2 < bands.size(); i += 3)
        if (const long double share = std::fabs(bands[i + 2].toDouble()) / 100;
            RoundToDecimals(ShareOfNet(document, line, price / (1 + share)) - share, 8) == 0)
            return share;
    return ShareOfNet(document, line, price);
}

long double SpecialTaxOfPiece(const TGnlFat& document, const TGnlKalem& line, long double price, bool holdsTax)
{
    if (!BearsSpecialTax(document, line) || WaivesSpecialTax(document) || ChargesCommunicationTax.IsOn())
        return 0;
    if (!document.Totals.KalemOtvOranli(line))
        return document.FGnlKalemler.GetkalemOtvTutar(line) * (SpecialTaxWithoutWeight.IsOn() ? 1 : TaxedUnits(line));
    const long double share = holdsTax ? ShareInside(document, line, price) : ShareOfNet(document, line, price),
                      least = IsOtvAlisFiyat() && document.IsSatisTarafi() ? line.Stra_OTVFiyat : 0;
    return std::max(holdsTax ? price * share / (1 + share) : price * share, share * least);
}

double WithoutTaxInCost(const TGnlFat& document, const TGnlKalem& line, double net)
{
    const bool holdsTax = line.OtvFlag == 2 && HasTaxInCost(document);
    return holdsTax ? double(net - SpecialTaxOfPiece(document, line, net, true)) : net;
}

// Discounts are taken of the price without special tax, which a price holds where it holds VAT.
TRise RiseOfPiece(const TGnlFat& document, const TGnlKalem& line, long double price, bool isNet)
{
    const bool holdsTax = document.Ust.KDV_Dahilmi,
               taxed = BearsSpecialTax(document, line) && line.SpecialTaxOfPiece != 0;
    const bool byRate = taxed && document.Totals.KalemOtvOranli(line);
    const long double vat = holdsTax ? 1 + line.STra_KDV / 100.0L : 1,
                      off = line.Isk_Flag == itTutar ? line.STra_SatIsk * PiecesPerPaid(line) : 0;  // it stays
    const auto share = [&](long double at) { return byRate ? TaxShareAt(document, line, at) : 0; };
    const auto goods = [&](long double at) {
        const long double amount = taxed && !byRate ? line.SpecialTaxOfPiece * vat : 0;
        return holdsTax ? (at - amount - off) / (1 + share(at)) : at - off;
    };
    const bool keepsGross = document.Prm.BRUT_GECSIN == 'E' && line.STra_NF == line.STra_BF,  // in both of them
        hasTax = taxed && line.OtvFlag == 2 && HasTaxInCost(document);
    const long double before = goods(line.STra_BF), taxBefore = share(line.STra_BF),
                      net = keepsGross ? before / vat : line.STra_NF - (hasTax ? line.SpecialTaxOfPiece : 0);
    if (isNet)
        return {price - net, share(price * vat) * price - taxBefore * net};
    const long double now = goods(price), paid = before > 0 && net != 0 ? net * vat / before : 1;
    return {paid * (now - before), paid * (share(price) * now - taxBefore * before)};
}
