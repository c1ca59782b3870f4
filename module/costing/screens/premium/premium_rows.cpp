/*
 * Turns calculated premium data into display rows: one for a goods movement, one for a product
 * group with its result, and one for a stored period. The functions change nothing in their input,
 * and the caller owns the row it gets. Numbers inside texts go through Shown, while the other
 * figures stay numbers in the row.
 */
#include "module/costing/screens/premium/premium_rows.h"
#include "module/core/format/numbers.h"
#include "module/core/settings/number_settings.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"

// The kind picks the number setting, so amounts, quantities and rates can each have their own
// format.
static QString Shown(double value, TNDSType kind) { return FormatNDSValue(value, GetNDSVal()[kind]); }

std::unique_ptr<TPrimHareketSatiri> MovementRow(const TPrimeEsasKalem& movement, const TPrimTanim& definition)
{
    // The group number is used as an index without a check, so it must lie within UrunGruplari of
    // the same definition.
    const TUrunGrubuBilgi& group = definition.UrunGruplari[size_t(movement.UrunGrubu)];
    const size_t unit = size_t(group.OlcuBirimi);
    // A return gets a minus sign on quantity and turnover, but its prices keep theirs: 3 returned
    // pieces show as -3.
    const double pieces = movement.Stok->OlcuBirimiDegerleri[unit], sign = movement.IadeMi() ? -1 : 1;
    // Prices are converted to the unit of the group by division: with a unit value of 12, a price
    // of 24 shows as 2. A unit value of zero gives 0 instead of a division by zero.
    const auto ofUnit = [&](double price) { return pieces != 0 ? price / pieces : 0; };
    return std::make_unique<TPrimHareketSatiri>(TPrimHareketSatiri{
        .Secim = movement.AddToCalculation,
        .Belge = FtIrSipAdi(movement.FaturaTipi),
        .BelgeNo = movement.FisNo,
        .Tarih = movement.Tarih,
        .CariKodu = movement.CariKodu,
        .StokKodu = movement.Stok->StokKodu,
        .StokAdi = movement.Stok->StokAdi,
        .UrunGrubu = group.ToString(),
        .Miktar = double(sign * movement.OlcuBirimMiktari(int(unit))),
        .Birim = movement.Stok->OlcuBirimiAdlari[unit],
        .BrutFiyat = ofUnit(movement.BrutFiyat()),
        .NetFiyat = ofUnit(movement.NetFiyat()),
        .Ciro = double(sign * movement.GetCiro(definition)),
        .Doviz = movement.DovizIsim,
    });
}

std::unique_ptr<TPrimGrupSatiri> GroupRow(const TPrimEsasUrunGrubu& group, const TPrimTanim& definition)
{
    const TUrunGrubuBilgi& products = definition.UrunGruplari[size_t(group.UrunGrubu)];
    const TUrunGrubuKalemBilgi& tier = group.UrunGrubuAraligi;
    // The limits of the range are turnover or quantity depending on the definition, and are
    // formatted to match.
    const TNDSType measure = products.DegerTipi == cftCiro ? ndstTutar : ndstMiktar;
    // Both tests can hold, and the column then names both, joined by a comma.
    QStringList basis;
    if (products.CiroKritik())
        basis += Msg(40132, "Turnover");
    if (products.MiktarKritik())
        basis += Msg(501, "Quantity");
    QString given =
        products.IskontoTipi == itOran ? "% " + Shown(tier.Iskonto, ndstOran) : Shown(tier.Iskonto, ndstTutar);
    // The two notes exclude each other: a piece rate needs a fixed amount, tiers need a percentage
    // and a quota. The percent sign already in the text is not taken for a place marker, because
    // the text is the argument and not the pattern.
    if (products.IskontoTipi == itTutar && products.IskontoAdetBazinda)
        given = Msg(40140, "%1 a piece").arg(given);
    else if (products.IskontoTipi == itOran && products.IskontoKademeli && products.KotaVar)
        given = Msg(40141, "%1 by tiers").arg(given);
    // Without a quota there are no limits to show, so the range stays empty.
    return std::make_unique<TPrimGrupSatiri>(TPrimGrupSatiri{
        .UrunGrubu = products.ToString(),
        .Aralik = products.KotaVar ? Shown(tier.AltSinir, measure) + " - " + Shown(tier.UstSinir, measure) : QString(),
        .Esas = basis.join(", "),
        .Miktar = double(group.Toplam.GCMik),
        .BrutTutar = double(group.Toplam.BrutTutar),
        .NetTutar = double(group.Toplam.NetTutar),
        .Verilen = given,
        .Prim = group.PrimTutar,
    });
}

// The record does not supply the kind of period; the caller passes its text.
std::unique_ptr<TPrimDonemSatiri> PeriodRow(const THizmetMaliyetMas& record, const QString& kind)
{
    return std::make_unique<TPrimDonemSatiri>(TPrimDonemSatiri{
        .IncKeyNo = record.IncKeyNo,
        .Tur = kind,
        .PrimKodu = record.PrimKodu,
        .PrimAciklama = record.PrimAciklama,
        .CariKodu = record.CariKodu,
        .CariIsim = record.CariIsim,
        .BasTarih = record.BasTarih,
        .BitTarih = record.BitTarih,
        .Belge = AltFatAdi(record.KaynakFaturaTipi),
        .BelgeNo = record.KaynakFatura,
        .Tutar = record.Tutar,
    });
}
