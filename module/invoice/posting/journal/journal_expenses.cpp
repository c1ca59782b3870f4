// Expenses that may not be deducted, or only in part: on a purchase invoice they leave the goods and the VAT for
// accounts of their own.
#include "module/core/settings/shared_params.h"
#include "module/invoice/posting/journal/journal_steps.h"

// Takes the share of marked lines that may not be deducted and posts it by kind: cost, VAT,
// expense and a pair of memorandum entries. GiderHesapla must run first, since it feeds Kkeg and
// lists the marked lines in Giderler. GiderPayi then tells how much of a line leaves the goods,
// and GiderSatirlari writes the totals that Kkeg has gathered, by stock account, for the whole
// document, or by project and reference.
static constexpr TSatirTuru kIndirilemeyen{0, 5348, 'N', true}, kIndirilemeyenKdv{0, 5350, 'N', true},
    kGider{0, 5346, 'N', true}, kNazimBorc{0, 5719, 'N', true}, kNazimAlacak{0, 5721, 'N', true};

void JournalBuilder::GiderHesapla()
{
    for (size_t i = 0; i < Kalemler.size(); i++) {
        const int index = int(i);
        if (!Kkeg.IsGetAddKdvReflist(index))
            continue;
        const TGnlKalem& line = *Kalemler[i];
        Kkeg.SetKKEGNormalKdv(index, line.SatirKdvTutari);
        // Kkeg gets a price per piece, without the special tax if that is part of the goods. An
        // amount of 1000 for 10 pieces with a tax of 5 each gives 95.
        const long double price = MalTutari(i) / Fat.FGnlKalemler.HesMik(line)
            - (OtvMalaDahil() ? line.SpecialTaxOfPiece : 0);
        Kkeg.AddAndCheckKalem({}, double(price), index, Fat.NDSVal);
        // Appended without clearing, so a second call would list the same lines twice.
        Giderler.push_back(index);
    }
    if (Fat.FAltFat != afAFat)
        return;
    Fat.Ust.IndKdvKKEGMatrah = Kkeg.GetIndKdvKKEGMatrah();  // for the entry of reduced VAT after the save
    Fat.Ust.IndKDVEkDeger = -Kkeg.GetKKEGKDVFark();
}

// What of a line does not stay with the goods.
long double JournalBuilder::GiderPayi(size_t Index) const
{
    // With 400 excluding VAT and 50 of OTV inside the goods, 350 leaves them.
    return (long double)Kkeg.GetKKEGKDVsizToplam(int(Index)) - (OtvMalaDahil() ? Kkeg.GetKKEGOtv(int(Index)) : 0);
}

void JournalBuilder::GiderSatirlari()
{
    if (Giderler.empty())
        return;
    if (Kkeg.MuhStokBaz()) {  // the accounts stand in the stocks' ledger details
        // The member pointer chooses which sum of each account is written, so one loop serves all
        // five maps.
        const auto write = [&](const TSatirTuru& kind, const std::map<QString, TKKEGDetails>& accounts,
                               double TKKEGDetails::*amount, int sign = 1) {
            for (const auto& [account, sum] : accounts)
                FisSatiriEkle(kind, BelgeYeri(account), sign * (sum.*amount));
        };
        write(kIndirilemeyen, Kkeg.DictKDVHes, &TKKEGDetails::KKEGStokIndToplam);
        write(kIndirilemeyenKdv, Kkeg.DictKDVDetHes, &TKKEGDetails::KKEGFarkKDV);
        write(kGider, Kkeg.DictGiderHes, &TKKEGDetails::KKEGGiderToplam);
        write(kNazimBorc, Kkeg.DictNazimBorcHes, &TKKEGDetails::KKEGNazimToplam);
        write(kNazimAlacak, Kkeg.DictNazimAlacakHes, &TKKEGDetails::KKEGNazimToplam, -1);
        return;
    }
    // Used only to find the distinct places; the 1 is never read as an amount. Lines under P1, P1
    // and P2 with one reference give two rounds, and with everything together the empty place
    // gives a single one. Trimming keeps padded codes from counting as another place.
    TKovalar places;  // all together, or by project and reference
    const bool all = !VatByProject.IsOn();
    for (const int i : Giderler)
        places.Ekle(all
                ? TFisYeri()
                : TFisYeri{{}, Kalemler[size_t(i)]->ReferansKodu.trimmed(), Kalemler[size_t(i)]->ProjeKodu.trimmed()},
            1);
    for (const TKova& place : places.Yuvarla(0, 0, 0)) {
        const QString &project = place.Yer.Proje, &reference = place.Yer.Referans;
        const auto write = [&](const TSatirTuru& kind, const QString& account, double amount) {
            FisSatiriEkle(kind, all ? BelgeYeri(account) : Yer(account, reference, project), amount);
        };
        const double vat = all ? Kkeg.GetKKEGKDVFark() : Kkeg.GetKKEGKDVFark(project, reference);
        const double memorandum = all ? Kkeg.GetKKEGNazimToplam() : Kkeg.GetKKEGNazimToplam(project, reference);
        // The total includes the VAT difference, which has its own line next: 590 with 90 of VAT
        // is written as 500 and 90.
        write(kIndirilemeyen, Kkeg.GetIndMuhKod(),
            (all ? Kkeg.GetKKEGGenelToplam() : Kkeg.GetKKEGGenelToplam(project, reference)) - vat);
        write(kIndirilemeyenKdv, Kkeg.GetIndKDVMuhKod(), vat);
        write(kGider, Kkeg.GetGiderMuhKod(),
            all ? Kkeg.GetKKEGGenelGiderToplam() : Kkeg.GetKKEGGenelGiderToplam(project, reference));
        // The pair cancels out, so it leaves the balance that Denklestir checks unchanged.
        write(kNazimBorc, Kkeg.GetNazimMuhKod('B'), memorandum);
        write(kNazimAlacak, Kkeg.GetNazimMuhKod('A'), -memorandum);
    }
}
