// What stands below the lines of an invoice: extra costs, withheld VAT, packaging contribution, special consumption
// tax, rounding, import costs.
#include "module/core/containers/record_tree.h"
#include "module/core/session/session.h"
#include "module/core/settings/declared_params.h"
#include "module/invoice/document/document_rules.h"
#include "module/invoice/document/module_settings.h"
#include "module/invoice/document/totals/document_totals.h"
#include "module/invoice/document/totals/withholding.h"
#include "module/invoice/document/totals/withholding_codes.h"
#include "module/invoice/posting/ledger/accounts.h"
#include "module/invoice/posting/journal/journal_steps.h"
#include "module/invoice/posting/journal/market_fees.h"

static constexpr TSatirTuru kMaliyet1{3, 1529, 'E', true}, kMaliyet2{4, 1531, 'F', true},
    kMaliyet3{140, 5095, 'G', true}, kGekap{141, 5097, 'P', true}, kGekapAmbalaj{142, 5099, 'R', true},
    kOtv{5, 2110, 'O', true}, kOtvTevkifat{143, 5148, 'S', true}, kIthalat{8, 1534, 'T'}, kHalKdv{2, 1538, 'K'};

// ---- Extra costs

static const TSpecialParam incomeTaxOwed{
    "FATURA", "ALISSTOPAJHESABI", 43755, "Ledger account of the income tax that is withheld of", TSpecialParam::Text},
    incomeTaxPaid{"FATURA", "SATISSTOPAJHESABI", 43756, "Ledger account of the income tax that customers withhold.",
        TSpecialParam::Text};

// Withheld income tax stands in the place of one extra cost, and on an account of its own. Empty: on that of the cost.
QString JournalBuilder::StopajHesabi(int Sira) const
{
    if (Sira != IncomeTaxCost(Fat) || !Fat.Totals.HasStopaj())
        return {};
    const bool ofSupplier = (Direction == 'G') != IsReturn(Ust.Tipi);
    return (ofSupplier ? incomeTaxOwed : incomeTaxPaid).Value().trimmed();
}

// Accommodation tax stands in the place of one extra cost. Its account is one of the other accounts of the stock's
// ledger detail.
void JournalBuilder::MaliyetSatiri(const TSatirTuru& Tur, int Sira, int Kod, double Tutar)
{
    if (Tutar == 0)  // diplomats are told the tax and do not pay it
        return;
    if (const TStayTax tax = AccommodationTax(Fat); tax.cost == Sira && tax.account >= 1 && tax.account <= 8) {
        TKovalar taxes;
        for (const TGnlKalemPtr& line : Kalemler)
            if (line->KonaklamaVergisiTutar != 0)
                taxes.Ekle(BelgeYeri(VergiDetayi(*line).Sat_Hes_Kod[tax.account]), line->KonaklamaVergisiTutar);
        Satirlar(Tur, taxes.Yuvarla(Tutar, Ondalik, RoundingOfLines()));
        return;
    }
    QString code = StopajHesabi(Sira);
    if (code.isEmpty())
        GetMaliyetKodu(Kod, Direction, Ust.Tipi != ftIade, code);
    FisSatiriEkle(Tur, BelgeYeri(code), Tutar);
}

// What the agent of a produce market keeps for himself are services of his, and bear VAT of the other side: on a
// purchase he owes it, on a sale the company deducts it.
double JournalBuilder::HalKdvSatirlari()
{
    if (Ust.HalFaturasi != THalFatTip::ftHalKomisyon || Ust.Fat_AltM[3] == 0)
        return 0;
    const TFatura_entegre& ent = Sirket.Ent_F;
    const auto withAccount = [&ent](double rate) {  // one that follows from a typed amount is a little off
        double nearest = ent.VATRatio[1];
        for (int n = 2; n <= std::min<int>(ent.VATCount, 7); n++)
            if (std::fabs(ent.VATRatio[n] - rate) < std::fabs(nearest - rate))
                nearest = ent.VATRatio[n];
        return nearest;
    };
    std::map<double, long double> taxes;
    for (const TMarketFee& fee : MarketFees(Fat.FatHalEkBilgiler))
        if (fee.vat != 0)
            taxes[withAccount(fee.vatRate)] -= fee.vat;
    long double all = 0;
    for (const auto& [rate, vat] : taxes) {
        const QString account = KdvHesabi(rate, Direction != 'G');
        if (account.isEmpty())
            Durdur(1539, '%' + KdvOranMetni(rate) + "\r\n");
        FisSatiriEkle(kHalKdv, BelgeYeri(account), double(vat));
        all += Yuvarla(vat);
    }
    return double(all);
}

static const TSpecialParam exportCostUnposted{
    "IHRACAT", "EKMALIYETMUHKODSUZ", 44610, "Extra cost 1 of exports that come from a voucher is not posted."};

void JournalBuilder::MaliyetSatirlari()
{
    const bool ofImport = Fat.Flagler.contains(fgIthalat)
        || (exportCostUnposted.IsOn() && Fat.Flagler.contains(fgDekIhrIth));
    if (!ofImport)
        MaliyetSatiri(kMaliyet1, 1, 3, Ust.Fat_AltM[1]);
    GekapSatirlari();
    MaliyetSatiri(kMaliyet3, 3, 140, Yuvarla((long double)Ust.Fat_AltM[3] - HalKdvSatirlari()));
    if (BelgeTevkifati() == 0)
        MaliyetSatiri(kMaliyet2, 2, 4, Ust.Fat_AltM[2]);
    else if (!KdvdenDusulur())
        TevkifatSatirlari(BelgeTevkifati());
}

// ---- Withheld VAT, where the VAT accounts hold all of it

void JournalBuilder::TevkifatSatirlari(double Tutar)
{
    // What a return gives back stands on the account of its invoice, which went the other way.
    const bool returned = IsReturn(Ust.Tipi);
    const QChar side = (Direction == 'G') != returned ? 'G' : 'C';
    QString usual;
    GetMaliyetKodu(4, Direction, Ust.Tipi != ftIade, usual);
    TKovalar shares;
    double left = Tutar;
    if (Ust.NakTevKod > ' ' && Fat.IsFatura() && Ust.NakTevTutar != 0) {  // freight has a code of its own
        QString account;
        GetTevkifatHesapFromDoc(QString(Ust.NakTevKod), account, side, {}, Fat);
        FisSatiriEkle(kMaliyet2, BelgeYeri(account), Ust.NakTevTutar);
        left -= Ust.NakTevTutar;
    }
    if (IsSatirBaziTevkifat(Ust.FtIrSip))
        Fat.Withholding.TevkifatTop.InKeyOrder([&](const QString&, const TTevkifatDetay& code) {
            // the totals left out what is below the limit
            if (Fat.Withholding.TevkifatQ.FindKey(Ust.Sube, code.TDKod2, Ust.Tarih))
                shares.Ekle(BelgeYeri(Fat.Withholding.TevkifatQ.FAktifTevKod.Hesap(side)), code.Tutar);
        });
    if (const QString code = WithholdingCodeOf(Ust); shares.Bos() && !code.isEmpty()
        && !(Direction == 'G' && !usual.isEmpty()
            && (Fat.Withholding.TevkivatCOzelPrmVarMi('G') || Fat.Withholding.TevkivatKOzelPrmVarMi('G'))))
        GetTevkifatHesapFromDoc(code, usual, side, QString(usual), Fat);
    if (shares.Bos())
        shares.Ekle(BelgeYeri(usual), left);
    Satirlar(kMaliyet2, shares.Yuvarla(Yuvarla(left), Ondalik, RoundingOfLines()));
}

// ---- Packaging contribution

void JournalBuilder::GekapSatirlari()
{
    if (Ust.GekapTutar == 0)
        return;
    const bool returned = IsReturn(Ust.Tipi), incoming = Direction == 'G';
    using TAccount = void (TKKEGManager::*)(QString&);
    const auto add = [&](const TSatirTuru& kind, double amount, TAccount account) {
        QString code;
        (Kkeg.*account)(code);
        FisSatiriEkle(kind, BelgeYeri(code), amount);
    };
    using K = TKKEGManager;
    add(kGekap, Kkeg.GetGekapTutar(),
        incoming       ? (returned ? &K::GetGekapAlisIadeMuhKod : &K::GetGekapAlisMuhKod)
            : returned ? &K::GetGekapSatisIadeMuhKod
                       : &K::GetGekapSatisMuhKod);
    add(kGekapAmbalaj, Kkeg.GetGekapAmbTutar(),
        incoming       ? (returned ? &K::GetGekapAlisIadeAmbMuhKod : &K::GetGekapAlisAmbMuhKod)
            : returned ? &K::GetGekapSatisIadeAmbMuhKod
                       : &K::GetGekapSatisAmbMuhKod);
}

// ---- Special consumption tax

void JournalBuilder::OtvSatirlari()
{
    const TOtv_entegre& ent = Sirket.Ent_O;
    const double total = Yuvarla((long double)Ust.OTV + Kkeg.GetKKEGOTVToplam());
    const bool incoming = Direction == 'G', returned = Ust.Tipi == ftIade;
    if (OtvMalaDahil()) {              // the goods have it
    } else if (IsIhracKayitli(Fat)) {  // deferred, and owed by nobody
        FisSatiriEkle(kOtv, BelgeYeri(DeferralAccounts().TecTerOTVKodu), total);
        FisSatiriEkle(kOtv, BelgeYeri(DeferralAccounts().BorcluOTVKodu), -total);
    } else {
        const QChar choice = incoming ? ent.PurchaseDetailCode : ent.SalesDetailCode;
        TKovalar taxes;
        if (!returned && choice >= '2' && choice <= '9')
            for (size_t i = 0; i < Kalemler.size(); i++) {
                const TGnlKalem& line = *Kalemler[i];
                const TSDetay& detail = VergiDetayi(line);
                TFisYeri place = BelgeYeri(
                    choice == '2' ? detail.Satis_Kodu : detail.Sat_Hes_Kod[choice.digitValue() - 2]);
                place.Detay = line.STMUHDKOD;
                taxes.Ekle(place,
                    (long double)line.SpecialTaxOfPiece * (line.STra_HTUR == 'E' ? 1 : Fat.FGnlKalemler.HesMik(line))
                        + Kkeg.GetKKEGOtv(int(i)));
            }
        else
            taxes.Ekle(BelgeYeri(incoming ? (returned ? ent.PurchaseReturnAcc : ent.PurchaseAcc)
                               : returned ? ent.SalesReturnAcc
                                          : ent.SalesAcc),
                total);
        Satirlar(kOtv, taxes.Yuvarla(total, Ondalik, RoundingOfLines()));
    }
    FisSatiriEkle(kOtvTevkifat,
        BelgeYeri(incoming ? (returned ? ent.PurchaseReturnWithheldAcc : ent.PurchaseWithheldAcc)
                : returned ? ent.SalesReturnWithheldAcc
                           : ent.SalesWithheldAcc),
        Ust.OTVTevTutar);
}

// ---- Rounding of the grand total, and the costs of an import

void JournalBuilder::YuvarlamaSatiri()
{
    const TFatura_entegre& ent = Sirket.Ent_F;
    if (IsRounded(Fat))
        FisSatiriEkle(kYuvarlama,
            BelgeYeri((Ust.Yuvarlama > 0) == Fat.IsSatisTarafi() ? ent.RoundingCreditAccCode : ent.RoundingAccCode),
            Ust.Yuvarlama);
}

void JournalBuilder::IthalatSatirlari()
{
    if (!Fat.Flagler.contains(fgIthalat))
        return;
    const TIthalat& import = Ust.Ithalat;
    for (int k = 1; k <= 5 && Prm.ITHMUHYAZMA != 'E'; k++)
        FisSatiriEkle(kIthalat, BelgeYeri(import.Masraf[k]), -import.Tutar[k]);
    if (Fat.Flagler.contains(fgCariyeYazma))  // the value of the goods, where the supplier's account does not have it
        FisSatiriEkle(kIthalat, BelgeYeri(import.Masraf[6]), -import.TLFob);
}
