// Goods that change the warehouse. Nobody owes anything: a transfer has the two warehouses as its sides, a slip the
// warehouse and what the goods were for.
#include "module/core/session/session.h"
#include "module/core/settings/declared_params.h"
#include "module/invoice/posting/journal/journal_steps.h"

// Posts the value of goods at stock price, with the two sides of a movement carrying opposite
// signs so that they cancel out. DepoSatirlari sends transfers to TransferSatirlari and the other
// documents to AmbarSatirlari. Both gather the lines into buckets by place, valued by DepoTutari
// and mostly placed by DepoHesabi, and then fit each side to the same header total, Ust.BrutTutar.
// Were the sides fitted to different totals, Denklestir would find a difference.
static constexpr TSatirTuru kDepo{0, 1499, 'D'}, kAmbar{0, 1509, 'D'}, kAmbarDepo{0, 1499, 'D', true};

void JournalBuilder::DepoSatirlari()
{
    // Set before any line is added; HataKaydiYaz also logs Ortak itself when Fis is still empty.
    Ortak.MGecDK = "DD";
    Ortak.Ks_Kod = Ust.KasaKodu;
    if (IsTransfer())
        TransferSatirlari();
    else
        AmbarSatirlari();
}

bool JournalBuilder::IsTransfer() const { return Ust.FtIrSip == afDepo || Ust.FtIrSip == afLokalDepo; }
long double JournalBuilder::DepoTutari(const TGnlKalem& Kalem) const
{
    // Left unrounded on purpose: the buckets are rounded once, after adding up, so that small
    // differences per line do not pile up.
    return (long double)Kalem.STra_BF * Fat.FGnlKalemler.GCMFMik(Kalem);
}

// The user's text replaces the fixed word only if the parameter allows it, and is cut to 36
// characters; the whole text of a slip ends at 100.
QString JournalBuilder::DepoAciklamasi() const
{
    if (IsTransfer())
        return Ust.FatIrs_No + " TALEP FISI";
    const bool own = !Ust.Aciklama.isEmpty() && Prm.Ambar_Acik_Kul == 'E';
    return (Ust.FatIrs_No + ' '
        + (own                            ? Ust.Aciklama.left(36)
                : Ust.FtIrSip == afAmbarG ? QString("AMB.GIR.")
                                          : QString("SARFIYAT")))
        .left(100);
}

static const TSpecialParam slipAccount{
    "FATURA", "AMBARHESKODGETIR", 43729, "Ledger account of warehouse slips, from the details", TSpecialParam::Whole};

// Where nobody has named another account for goods that move, they stay on that of their purchase.
static QString OrOfPurchase(const QString& account, const QString& ofPurchase)
{
    return account.isEmpty() ? ofPurchase : account;
}

// The account of the goods themselves, from the stock's ledger detail. Slips choose it where the ledger has projects or
// references.
QString JournalBuilder::DepoHesabi(const TGnlKalem& Kalem, int Sube, bool Giren)
{
    const TSDetay& detail = StokDetayi(Kalem, Sube, Giren);
    const QString usual = OrOfPurchase(detail.Sat_Hes_Kod[3], detail.Alis_Kodu);
    if (IsTransfer())
        return usual;
    // Neither this account nor one chosen below falls back on that of the purchase when it is
    // empty; HesaplariDenetle looks at the accounts later.
    if (Sirket.Ent_F.ItemBasedVAT)
        return detail.Sat_Hes_Kod[1];
    // 1 to 8 are positions in Sat_Hes_Kod, 9 to 12 the named accounts. 0, text that is no number
    // and anything above 12 give the usual account.
    switch (const int chosen = DetayliEntegre() ? slipAccount.Value().toInt() : 0) {
    case 9: return detail.Alis_Kodu;
    case 10: return detail.Alis_Iade;
    case 11: return detail.Satis_Kodu;
    case 12: return detail.Satis_Iade;
    default: return chosen >= 1 && chosen <= 8 ? detail.Sat_Hes_Kod[chosen] : usual;
    }
}

// Both branches in one voucher, so that it balances. Each side stands on the accounts that its branch has.
void JournalBuilder::TransferSatirlari()
{
    // Runs once per warehouse: goods worth 500 give -500 at the branch they leave and +500 at the
    // one they enter.
    const auto side = [&](int branch, int sign) {
        TStok_entegre accounts;
        {
            // The other branch is current only inside this block, so its settings are copied out
            // before the scope ends.
            const BranchScope there(branch);
            accounts = Oturum.Company().Ent_S;
        }
        TKovalar shares;
        for (const TGnlKalemPtr& line : Kalemler) {
            TFisYeri place = !accounts.PurchaseAccDetail
                ? BelgeYeri(OrOfPurchase(accounts.SalesAcc3, accounts.PurchaseAcc))
                : DetayliEntegre() ? Yer(DepoHesabi(*line, branch, sign > 0), line->ReferansKodu, line->ProjeKodu)
                                   : BelgeYeri(DepoHesabi(*line, branch, sign > 0));
            // Yer and BelgeYeri are not told the branch, so it is set here; otherwise the two
            // sides could not be told apart by branch.
            place.Sube = branch;
            shares.Ekle(place, DepoTutari(*line), Fat.FGnlKalemler.GCMFMik(*line));
        }
        Satirlar(kDepo, shares.Yuvarla(Ust.BrutTutar, Ondalik, RoundingOfLines()), sign);
    };
    side(Ust.GirisCikisKod.Cikis, -1);
    side(Ust.GirisCikisKod.Giris, 1);
}

void JournalBuilder::AmbarSatirlari()
{
    if (Ust.CikisYeri != 'M' || Kalemler.empty())  // only slips for a cost centre are posted
        return;
    // The sign belongs to the purpose; the goods get the opposite one at the end. For direction C
    // the purpose is positive and the stock negative.
    const int sign = Direction == 'C' ? 1 : -1;
    const TGnlKalem& first = *Kalemler[0];
    const bool accounts = std::ranges::any_of(
        Kalemler, [&](const TGnlKalemPtr& line) { return line->MuhasebeKodu != first.MuhasebeKodu; });
    const bool projects = std::ranges::any_of(
        Kalemler, [&](const TGnlKalemPtr& line) { return line->ProjeKodu != first.ProjeKodu; });
    TKovalar purposes, goods;
    for (size_t i = 0; i < Kalemler.size(); i++) {
        const TGnlKalem& line = *Kalemler[i];
        const long double amount = DepoTutari(line),
                          quantity = (long double)Fat.FGnlKalemler.KalemCevrim(Sirket.Ent_F.WhichQuantity, int(i))
            * Fat.FGnlKalemler.GCMFMik(line);
        // If the lines agree on account and project, the first line's reference and the header's
        // project serve for all, and they fall into one bucket.
        TFisYeri purpose = Yer(line.MuhasebeKodu, accounts || projects ? line.ReferansKodu : first.ReferansKodu,
            projects ? line.ProjeKodu : Ust.Proje_Kodu);
        // The line number makes the place unique. Accounts A, A and B under one project thus give
        // three entries, not two.
        if (accounts && !projects)  // each line stays apart
            purpose.Detay = int(i) + 1;
        purposes.Ekle(purpose, amount, quantity);
        TFisYeri stock = !DetayHesapli()
            ? Yer(OrOfPurchase(Sirket.Ent_S.SalesAcc3, Sirket.Ent_S.PurchaseAcc), {}, Ust.Proje_Kodu)
            : DetayliEntegre() ? Yer(DepoHesabi(line), line.ReferansKodu, line.ProjeKodu)
                               : Yer(DepoHesabi(line), {}, Ust.Proje_Kodu);
        goods.Ekle(stock, amount, quantity);
    }
    const double most = RoundingOfLines();
    // Marks where the purpose lines begin, so that the reference is added to their text alone; the
    // goods lines are written after the loop.
    const size_t start = Fis.size();
    Satirlar(kAmbar, purposes.Yuvarla(Ust.BrutTutar, Ondalik, most), sign);
    for (size_t i = start; i < Fis.size(); i++)
        if (Enteg_rec& line = Fis[i].Kayit; !line.MuhRefKod.isEmpty())
            line.Aciklama = line.Aciklama + " R:" + line.MuhRefKod;
    Satirlar(kAmbarDepo, goods.Yuvarla(Ust.BrutTutar, Ondalik, most), -sign);
}
