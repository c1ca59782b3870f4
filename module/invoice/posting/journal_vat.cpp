// VAT. Every rate has a line of its own, and together they are the VAT of the document.
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/special_params.h"
#include "module/invoice/document/document_rules.h"
#include "module/invoice/document/module_settings.h"
#include "module/invoice/document/withholding_codes.h"
#include "module/invoice/posting/journal_steps.h"

static constexpr TSatirTuru kKdv{2, 1536, 'K'}, kTekKdv{2, 1538, 'K'}, kStokKdv{2, 1523, 'K'};

long double JournalBuilder::KalemKdv(size_t Index) const
{
    const int line = int(Index);
    return MalKalemi(*Kalemler[Index]) ? (long double)Kalemler[Index]->SatirKdvTutari - Kkeg.GetKKEGNormalKdv(line) + Kkeg.GetKKEGKdv(line) : 0;
}
double JournalBuilder::BelgeTevkifati() const { return Prm.FAT_ALTM2_TANIM == "TEVKİFAT" ? Ust.Fat_AltM[2] : 0; }
bool JournalBuilder::IhracKayitli() const { return Fat.IsExportInvoice() && (Ust.Exporttype == ftIhrKayit || Ust.Exporttype == ftIhrKurFarki); }

// Withheld VAT is either taken off where VAT is posted, or has a line below the invoice (TevkifatSatirlari); also where little VAT may be deducted.
bool JournalBuilder::KdvdenDusulur()
{
    return BelgeTevkifati() != 0 && Ust.KDV + BelgeTevkifati() >= 0 && Fat.TevkifatOzelPrmVarMi(Direction) && (Fat.TevkivatCOzelPrmVarMi(Direction) || Fat.TevkivatKOzelPrmVarMi(Direction)) && !IsTevkifatUygulanir(Fat);
}

// VAT accounts may stand in the ledger detail of the stocks.
bool JournalBuilder::StokBazindaKdv() const { return Sirket.Ent_F.ItemBasedVAT && DetayHesapli(); }

void JournalBuilder::KdvSatirlari()
{
    if (IhracKayitli()) {
        TecilTerkinSatirlari();
        return;
    }
    SigaraKdvSatirlari();
    AyriTevkifatSatirlari();
    const bool withheldHere = KdvdenDusulur();
    const bool byCode = withheldHere && Fat.TevkivatKOzelPrmVarMi(Direction) && IsSatirBaziTevkifat(Ust.FtIrSip);
    long double total = Ust.KDV + (withheldHere ? BelgeTevkifati() : 0);
    for (const auto& [rate, amount] : BaskaHesaptakiKdv)
        total -= amount;
    if (byCode || StokBazindaKdv())
        KalemKdvSatirlari(Yuvarla(total));
    else if (!Sirket.Ent_F.MultipleVAT)
        FisSatiriEkle(kTekKdv, BelgeYeri(KdvHesabi(Sirket.Ent_F.VATRatio[1])), double(total));
    else
        OranSatirlari(Yuvarla(total));
}

// ---- By rate

QString JournalBuilder::OranHesabi(double Oran)
{
    QString account = KdvHesabi(Oran);
    if (account.isEmpty() && Ust.TevkifatIade == 1)     // typed VAT of a refund has no rate
        account = Prm.TevkifatIadeKdvKod;
    if (account.isEmpty())
        Durdur(1539, '%' + KdvOranMetni(Oran) + "\r\n");
    if (BelgeTevkifati() != 0 && Ust.Kod2 > ' ' && Fat.TevkivatKOzelPrmVarMi(Direction) && !IsTevkifatUygulanir(Fat))
        GetTevkifatHesapFromDoc(QString(Ust.Kod2), account, Direction, QString(account), Fat);
    return account;
}

void JournalBuilder::OranSatirlari(double Toplam)
{
    const bool byProject = Ayar("KDVPROJEREFBAZINDA");
    const long double withheld = KdvdenDusulur() ? -BelgeTevkifati() / (long double)Ust.KDV : 0;
    TKovalar shares;
    for (size_t i = 0; i < Ust.KDVDetay.items.size(); i++) {
        const TKdvDetay& vat = Ust.KDVDetay.items[i];
        if (vat.Tutar == 0)
            continue;
        const QString account = OranHesabi(vat.Oran);
        const auto add = [&](TFisYeri place, long double amount) {
            place.Detay = int(i);                       // rates that share an account stay apart
            shares.Ekle(place, amount);
        };
        const auto elsewhere = BaskaHesaptakiKdv.find(vat.Oran);
        long double left = vat.Tutar * (1 - withheld) - (elsewhere == BaskaHesaptakiKdv.end() ? 0 : elsewhere->second);
        const long double part = left / vat.Tutar;      // of the VAT of its lines
        if (byProject)
            for (size_t k = 0; k < Kalemler.size(); k++)
                if (const TGnlKalem& line = *Kalemler[k]; line.STra_KDV == vat.Oran) {
                    add(Yer(account, line.ReferansKodu, line.ProjeKodu), KalemKdv(k) * part);
                    left -= KalemKdv(k) * part;
                }
        add(BelgeYeri(account), left);
    }
    Satirlar(kKdv, shares.Yuvarla(Toplam, Ondalik));
}

// ---- By line: on the accounts of the stocks, or of the withholding codes

TFisYeri JournalBuilder::KalemKdvYeri(const TGnlKalem& Kalem)
{
    if (KdvdenDusulur() && Fat.TevkivatKOzelPrmVarMi(Direction))
        return BelgeYeri(Kalem.KalemDetay.STHAR_TEVKIFAT != 0 && Fat.KalemTevkifatGecerli(Kalem) ? Fat.TevkifatQ->FAktifTevKod.Hesap(Direction) : OranHesabi(Kalem.STra_KDV));
    if (IadeMi() && !Ayar("KDVMUHDETAYIADE"))
        return Yer(OranHesabi(Kalem.STra_KDV), Kalem.ReferansKodu, Kalem.ProjeKodu);
    const int account = IadeMi() ? (Direction == 'G' ? 4 : 5) : Direction == 'G' ? 2 : 3;
    return Yer(StokDetayi(Kalem).Sat_Hes_Kod[account], Kalem.ReferansKodu, Kalem.ProjeKodu);
}

void JournalBuilder::KalemKdvSatirlari(double Toplam)
{
    TKovalar shares;
    for (size_t i = 0; i < Kalemler.size(); i++)
        if (const TGnlKalem& line = *Kalemler[i]; KalemKdv(i) != 0)
            shares.Ekle(KalemKdvYeri(line), KalemKdv(i) + (KdvdenDusulur() ? line.KalemDetay.STHAR_TEVKIFAT : 0), Fat.FGnlKalemler.GCMFMik(line));
    if (shares.Bos())                                   // there is only the VAT of extra costs
        OranSatirlari(Toplam);
    else
        Satirlar(kStokKdv, shares.Yuvarla(Toplam, Ondalik));        // the first has that of extra costs as well
}

// ---- Parts of the VAT with accounts of their own

// Withheld VAT by rate. The amount itself follows below the invoice.
void JournalBuilder::AyriTevkifatSatirlari()
{
    if (!IsTevkifatUygulanir(Fat) || Ust.KDV + BelgeTevkifati() < 0 || !Fat.TevkifatKdvTop->TryGetValue({}))
        return;
    for (const TTevkifatKdvDetay* ofRate : Fat.TevkifatKdvTop->ResultArray)
        if (!ofRate->MuhKod.isEmpty()) {
            FisSatiriEkle(kKdv, BelgeYeri(ofRate->MuhKod), -ofRate->Tutar);
            BaskaHesaptakiKdv[ofRate->Kdv] -= ofRate->Tutar;
        }
}

// Cigarettes carry the VAT of the carton's price. What that exceeds the VAT of the sale by may stand apart.
void JournalBuilder::SigaraKdvSatirlari()
{
    const QString account = ReadSettingValue("FATURA", Direction == 'G' && IadeMi() ? "SIGARAIADEKDVKODU" : "SIGARAKDVKODU");
    const int ofStock = ReadSettingValue("FATURA", "SIGARA_ENTEGRASYON").toInt();
    if (!SigaraKalemVar(Fat) || (StokBazindaKdv() ? ofStock < 1 || ofStock > 8 : account.isEmpty()))
        return;
    TKovalar shares;
    for (size_t i = 0; i < Kalemler.size(); i++) {
        const TGnlKalem& line = *Kalemler[i];
        if (!line.SigaraStok)
            continue;
        const double quantity = Fat.FGnlKalemler.HesMik(line);
        const double more = Yuvarla(KalemKdv(i) - (long double)line.STra_KDV * line.STra_NF * quantity / 100);
        shares.Ekle(Yer(StokBazindaKdv() ? QString(StokDetayi(line).Sat_Hes_Kod[ofStock]) : account, line.ReferansKodu, line.ProjeKodu), more, quantity);
        BaskaHesaptakiKdv[line.STra_KDV] += more;
    }
    Satirlar(kStokKdv, shares.Yuvarla(0, Ondalik, 0));
}

// ---- Exports whose VAT is deferred: one side holds it, the other takes it back. Either may be split by rate.

void JournalBuilder::TecilTerkinSatirlari()
{
    const bool exchange = Ust.Exporttype == ftIhrKurFarki;
    const auto side = [&](const QString& account, QChar byRate, const char* code, int sign) {
        if (byRate != 'E') {
            FisSatiriEkle(kTekKdv, BelgeYeri(account), sign * Ust.KDV);
            return;
        }
        for (const TKdvDetay& vat : Ust.KDVDetay.items)
            if (vat.Tutar > 0) {
                QString ofRate;
                GetTecilTerkinMuhKod(Fat.FQuery, Ust.FtIrSip == afSFat, code, ofRate, vat.Oran);
                FisSatiriEkle(kTekKdv, BelgeYeri(ofRate), sign * vat.Tutar);
            }
    };
    side(exchange ? Prm.kdvAlacakKodu : Prm.TecTerKdvKodu, exchange ? Prm.IHRKURKDVALDET : Prm.TECTERDETAY, exchange ? "4" : "1", 1);
    side(exchange ? Prm.KdvBorcKodu : Prm.BorcluKdvKodu, exchange ? Prm.IHRKURKDVBORCDET : Prm.IHRKDVDETAY, exchange ? "3" : "2", -1);
}
