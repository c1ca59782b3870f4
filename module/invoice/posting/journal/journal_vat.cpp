// VAT. Every rate has a line of its own, and together they are the VAT of the document.
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/shared_params.h"
#include "module/invoice/document/document_rules.h"
#include "module/invoice/document/returns/returned_goods.h"
#include "module/invoice/document/module_settings.h"
#include "module/invoice/document/totals/cost_vat.h"
#include "module/invoice/document/totals/withholding.h"
#include "module/invoice/document/totals/withholding_codes.h"
#include "module/invoice/posting/journal/journal_steps.h"

static constexpr TSatirTuru kKdv{2, 1536, 'K'}, kTekKdv{2, 1538, 'K'}, kStokKdv{2, 1523, 'K'};

long double JournalBuilder::KalemKdv(size_t Index) const
{
    const TGnlKalem& line = *Kalemler[Index];
    if (!MalKalemi(line))
        return 0;
    const int index = int(Index);
    return Ust.TevkifatIade == 1
        ? line.KalemDetay.KdvTutar
        : (long double)line.SatirKdvTutari - Kkeg.GetKKEGNormalKdv(index) + Kkeg.GetKKEGKdv(index);
}
double JournalBuilder::BelgeTevkifati() const { return Prm.FAT_ALTM2_TANIM == "TEVKİFAT" ? Ust.Fat_AltM[2] : 0; }

// Withheld VAT is either taken off where VAT is posted, or has a line below the invoice (TevkifatSatirlari); also where
// little VAT may be deducted.
bool JournalBuilder::KdvdenDusulur()
{
    return !KdvMaliyette() && BelgeTevkifati() != 0 && Ust.KDV + BelgeTevkifati() >= 0
        && Fat.Withholding.TevkifatOzelPrmVarMi(Direction)
        && (Fat.Withholding.TevkivatCOzelPrmVarMi(Direction) || Fat.Withholding.TevkivatKOzelPrmVarMi(Direction))
        && !IsTevkifatUygulanir(Fat);
}

// What is left of the VAT goes to accounts of the withholding codes on the lines.
bool JournalBuilder::KodBazindaTevkifat()
{
    return KdvdenDusulur() && Fat.Withholding.TevkivatKOzelPrmVarMi(Direction) && IsSatirBaziTevkifat(Ust.FtIrSip);
}

// VAT accounts may stand in the ledger detail of the stocks.
bool JournalBuilder::StokBazindaKdv() const { return Sirket.Ent_F.ItemBasedVAT && DetayHesapli(); }

void JournalBuilder::KdvSatirlari()
{
    if (KdvMaliyette())
        return;
    if (IsIhracKayitli(Fat)) {
        TecilTerkinSatirlari();
        return;
    }
    for (size_t i = 0; i < Kalemler.size(); i++)
        KalemKdvKalan.push_back(KalemKdv(i));
    long double total = Ust.KDV;
    for (const TKdvDetay& vat : Ust.KDVDetay.items) {
        OranKdvKalan[vat.Oran] += vat.Tutar;
        total -= vat.Tutar;
    }
    SigaraKdvSatirlari();
    AyriTevkifatSatirlari();
    if (KdvdenDusulur())
        TevkifatiDus();
    for (const auto& [rate, left] : OranKdvKalan)
        total += left;

    if (KodBazindaTevkifat() || StokBazindaKdv())
        KalemKdvSatirlari(Yuvarla(total));
    else if (Sirket.Ent_F.MultipleVAT)
        OranSatirlari(Yuvarla(total));
    else if (Yuvarla(total) != 0)
        FisSatiriEkle(kTekKdv, BelgeYeri(OranHesabi(Sirket.Ent_F.VATRatio[1])), double(total));
}

// ---- What leaves the usual accounts

void JournalBuilder::KalemdenDus(size_t Index, long double Tutar)
{
    KalemKdvKalan[Index] -= Tutar;
    OranKdvKalan[Kalemler[Index]->STra_KDV] -= Tutar;
}

// Off all lines of the rate alike. What is withheld from the freight does not concern them.
void JournalBuilder::OrandanDus(double Oran, long double Tutar)
{
    const bool freight = Oran == CostVatRate(Fat, 1);
    const long double base = OranKdvKalan[Oran] - (freight ? FreightVatApart(Fat) : 0),
                      ofLines = Tutar - (freight ? -Ust.NakTevTutar : 0);
    for (size_t i = 0; i < Kalemler.size(); i++)
        if (Kalemler[i]->STra_KDV == Oran && base != 0)
            KalemKdvKalan[i] *= 1 - ofLines / base;
    OranKdvKalan[Oran] -= Tutar;
}

long double JournalBuilder::EkMaliyetKdvsi(double Oran) const
{
    const auto rate = OranKdvKalan.find(Oran);
    long double left = rate == OranKdvKalan.end() ? 0 : rate->second;
    for (size_t i = 0; i < Kalemler.size(); i++)
        left -= Kalemler[i]->STra_KDV == Oran ? KalemKdvKalan[i] : 0;
    return std::fabs(left) > RoundingOfLines() ? left : 0;  // and not mere rounding
}

// Withheld line by line, or from all VAT by one share.
void JournalBuilder::TevkifatiDus()
{
    if (IsSatirBaziTevkifat(Ust.FtIrSip)) {
        for (size_t i = 0; i < Kalemler.size(); i++)
            KalemdenDus(i, -Kalemler[i]->KalemDetay.STHAR_TEVKIFAT);
        OranKdvKalan[CostVatRate(Fat, 1)] += Ust.NakTevTutar;
        return;
    }
    const long double freightVat = FreightVatApart(Fat), goods = Ust.KDV - freightVat,
                      share = goods == 0 ? 0 : WithheldOfGoods(Ust) / goods;
    for (const TKdvDetay& vat : Ust.KDVDetay.items) {
        const bool freight = vat.Oran == CostVatRate(Fat, 1);
        if (vat.Tutar != 0)
            OrandanDus(vat.Oran, (vat.Tutar - (freight ? freightVat : 0)) * share - (freight ? Ust.NakTevTutar : 0));
    }
}

// ---- By rate

QString JournalBuilder::OranHesabi(double Oran)
{
    QString account = KdvHesabiBelirle(Oran);
    if (account.isEmpty() && Ust.TevkifatIade == 1)  // typed VAT of a refund has no rate
        account = Prm.TevkifatIadeKdvKod;
    if (account.isEmpty())
        Durdur(1539, '%' + KdvOranMetni(Oran) + "\r\n");
    if (const QString code = WithholdingCodeOf(Ust); BelgeTevkifati() != 0 && !code.isEmpty()
        && Fat.Withholding.TevkivatKOzelPrmVarMi(Direction) && !IsTevkifatUygulanir(Fat)
        && !IsSatirBaziTevkifat(Ust.FtIrSip))
        GetTevkifatHesapFromDoc(code, account, Direction, QString(account), Fat);
    return account;
}

// With the reference of the first goods of that rate.
TFisYeri JournalBuilder::OranYeri(double Oran)
{
    const auto first = std::ranges::find_if(Kalemler, [&](const TGnlKalemPtr& line) { return line->STra_KDV == Oran; });
    return first == Kalemler.end() ? BelgeYeri(OranHesabi(Oran))
                                   : Yer(OranHesabi(Oran), (*first)->ReferansKodu, Ust.Proje_Kodu);
}

void JournalBuilder::OranSatirlari(double Toplam)
{
    const bool byProject = VatByProject.IsOn();
    TKovalar shares;
    for (size_t i = 0; i < Ust.KDVDetay.items.size(); i++) {
        const TKdvDetay& vat = Ust.KDVDetay.items[i];
        if (vat.Tutar == 0)
            continue;
        const TFisYeri ofRate = OranYeri(vat.Oran);
        const auto add = [&](TFisYeri place, long double amount) {
            place.Detay = int(i);  // rates that share an account stay apart
            shares.Ekle(place, amount);
        };
        if (byProject)
            for (size_t k = 0; k < Kalemler.size(); k++)
                if (const TGnlKalem& line = *Kalemler[k]; line.STra_KDV == vat.Oran && KalemKdvKalan[k] != 0)
                    add(Yer(ofRate.Hesap, line.ReferansKodu, line.ProjeKodu), KalemKdvKalan[k]);
        add(ofRate, byProject ? EkMaliyetKdvsi(vat.Oran) : OranKdvKalan[vat.Oran]);
    }
    if (shares.Bos() && Toplam != 0)  // VAT as the supplier's paper shows it, of goods without any
        shares.Ekle(OranYeri(Sirket.Ent_F.VATRatio[1]), Toplam);
    Satirlar(kKdv, shares.Yuvarla(Toplam, Ondalik));
}

// ---- By line: on the accounts of the stocks, or of the withholding codes

static const TSpecialParam returnVatOfStock{
    "FATURA", "KDVMUHDETAYIADE", 43735, "The VAT of returns goes to the accounts that the stocks name."};

TFisYeri JournalBuilder::KalemKdvYeri(const TGnlKalem& Kalem)
{
    if (KodBazindaTevkifat() && Kalem.KalemDetay.STHAR_TEVKIFAT != 0 && Fat.Withholding.KalemTevkifatGecerli(Kalem))
        return BelgeYeri(Fat.Withholding.TevkifatQ.FAktifTevKod.Hesap(Direction));
    if (KdvdenDusulur() && Fat.Withholding.TevkivatKOzelPrmVarMi(Direction))
        return OranYeri(Kalem.STra_KDV);
    if (IadeMi() && !returnVatOfStock.IsOn())
        return Yer(OranHesabi(Kalem.STra_KDV), Kalem.ReferansKodu, Kalem.ProjeKodu);
    const int account = IadeMi() ? (Direction == 'G' ? 4 : 5) : Direction == 'G' ? 2 : 3;
    return Yer(VergiDetayi(Kalem).Sat_Hes_Kod[account], Kalem.ReferansKodu, Kalem.ProjeKodu);
}

void JournalBuilder::KalemKdvSatirlari(double Toplam)
{
    TKovalar shares;
    for (size_t i = 0; i < Kalemler.size(); i++)
        if (KalemKdvKalan[i] != 0)
            shares.Ekle(
                KalemKdvYeri(*Kalemler[i]), KalemKdvKalan[i], KodBazindaTevkifat() ? 0 : Kalemler[i]->STra_GCMIK);
    if (!KodBazindaTevkifat())
        for (const TKdvDetay& vat : Ust.KDVDetay.items)
            if (const long double ofCosts = EkMaliyetKdvsi(vat.Oran);
                ofCosts != 0 && !KdvHesabiBelirle(vat.Oran).isEmpty())
                shares.Ekle(OranYeri(vat.Oran), ofCosts);
    if (shares.Bos())
        OranSatirlari(Toplam);
    else
        Satirlar(kStokKdv,
            shares.Yuvarla(
                Toplam, Ondalik));  // the first account of a withholding code has that of extra costs as well
}

// ---- Parts of the VAT with accounts of their own

// Withheld VAT by rate. The amount itself follows below the invoice.
void JournalBuilder::AyriTevkifatSatirlari()
{
    TTevkifatKdvIndex& index = Fat.Withholding.TevkifatKdvTop;
    const bool byLine = IsSatirBaziTevkifat(Ust.FtIrSip);
    if (!IsTevkifatUygulanir(Fat) || Ust.KDV + BelgeTevkifati() < 0)
        return;
    if (!byLine && index.Count() == 0)  // of a stored document that no form shows
        Fat.Withholding.TevkifatKDVDetayOlustur();
    if (!index.TryGetValue({}))
        return;
    for (const TTevkifatKdvDetay* ofRate : index.ResultArray)
        if (!ofRate->MuhKod.isEmpty()) {
            FisSatiriEkle(kKdv, BelgeYeri(ofRate->MuhKod), -ofRate->Tutar);
            if (!byLine)
                OrandanDus(ofRate->Kdv, -ofRate->Tutar);
        }
    for (size_t i = 0; byLine && i < Kalemler.size(); i++) {
        const TGnlKalem& line = *Kalemler[i];
        if (index.TryGetValue({KdvOranMetni(line.STra_KDV), Ust.Kod2 > ' ' ? QString(Ust.Kod2) : line.TDKod2})
            && !index.ResultArray[0]->MuhKod.isEmpty())
            KalemdenDus(i, -line.KalemDetay.STHAR_TEVKIFAT);
    }
}

static const TSpecialParam tobaccoVatOfStock{"FATURA", "SIGARA_ENTEGRASYON", 43731,
    "Number (1 to 8) of the other sales account of a stock", TSpecialParam::Whole},
    tobaccoReturnVat{"FATURA", "SIGARAIADEKDVKODU", 43732,
        "Ledger account of the difference in the VAT of returned tobacco.", TSpecialParam::Text},
    tobaccoVatAccount{"FATURA", "SIGARAKDVKODU", 43733, "Ledger account of the difference in the VAT of tobacco.",
        TSpecialParam::Text};

// Cigarettes carry the VAT of the carton's price. What that exceeds the VAT of the sale by may stand apart.
void JournalBuilder::SigaraKdvSatirlari()
{
    const QString account = (Direction == 'G' && IsReturn(Ust.Tipi) ? tobaccoReturnVat : tobaccoVatAccount).Value();
    const int ofStock = tobaccoVatOfStock.Value().toInt();
    if (!SigaraKalemVar(Fat) || (StokBazindaKdv() ? ofStock < 1 || ofStock > 8 : account.isEmpty()))
        return;
    TKovalar shares;
    for (size_t i = 0; i < Kalemler.size(); i++) {
        const TGnlKalem& line = *Kalemler[i];
        if (!line.SigaraStok)
            continue;
        const double quantity = Fat.FGnlKalemler.HesMik(line);
        const double more = Yuvarla(
            (line.KartonBF / (100 + line.STra_KDV) - line.STra_NF / 100.0L) * line.STra_KDV * quantity);
        shares.Ekle(Yer(StokBazindaKdv() ? QString(VergiDetayi(line).Sat_Hes_Kod[ofStock]) : account, line.ReferansKodu,
                        line.ProjeKodu),
            more, line.STra_GCMIK);
        KalemdenDus(i, more);
    }
    Satirlar(kStokKdv, shares.Yuvarla(0, Ondalik, 0));
}

// ---- Exports whose VAT is deferred: one side holds it, the other takes it back. Either may be split by rate.

// A return takes them from the accounts of what it brings back.
PARAM JournalBuilder::DeferralAccounts() const
{
    return Ust.Tipi == ftIhracat ? Prm : GetFatParam(KindOfReturnedInvoice(Fat.FAltFat));
}

void JournalBuilder::TecilTerkinSatirlari()
{
    const PARAM accounts = DeferralAccounts();
    const bool sale = (Ust.FtIrSip == afSFat) == (Ust.Tipi == ftIhracat),
               exchange = Ust.Tipi == ftIhracat && Ust.Exporttype == ftIhrKurFarki;
    const auto side = [&](const QString& account, QChar byRate, const char* code, int sign) {
        if (byRate != 'E') {
            FisSatiriEkle(kTecilKdv, BelgeYeri(account), sign * Ust.KDV);
            return;
        }
        for (const TKdvDetay& vat : Ust.KDVDetay.items)
            if (vat.Tutar > 0) {
                QString ofRate;
                GetTecilTerkinMuhKod(Fat.FQuery, sale, code, ofRate, vat.Oran);
                FisSatiriEkle(kTecilKdv, BelgeYeri(ofRate), sign * vat.Tutar);
            }
    };
    side(exchange ? accounts.kdvAlacakKodu : accounts.TecTerKdvKodu,
        exchange ? accounts.IHRKURKDVALDET : accounts.TECTERDETAY, exchange ? "4" : "1", 1);
    side(exchange ? accounts.KdvBorcKodu : accounts.BorcluKdvKodu,
        exchange ? accounts.IHRKURKDVBORCDET : accounts.IHRKDVDETAY, exchange ? "3" : "2", -1);
}
