/*
 * Nets one stock day by day: Devir gives what a day begins with, Karsila what has to come, and
 * Kapat carries the rest over. Only Kapat changes the state, so the first two can be tried
 * repeatedly for a day before it is closed.
 */
#include "module/mrp/rules/run/netting.h"

namespace mrp {

TStokNetleme::TStokNetleme(
    const TStokMas& Stok, bool DepodanBaslar, const TAyarlar& Ayarlar, const TSaticiSecimi& Saticilar)
    : stock(&Stok), settings(&Ayarlar), suppliers(&Saticilar), balance(DepodanBaslar ? Stok.DEPBAK : 0)
{}

TMRP TStokNetleme::Devir(QDate Tarih) const
{
    TMRP day{.Tarih = Tarih, .DevStok = balance};
    const auto& documents = stock->AcikBelgeler;
    // This relies on documents in ascending order of date; those due since the last closed day
    // count too.
    for (size_t i = nextDocument; i < documents.size() && documents[i].Tarih <= Tarih; i++) {
        day.DevSip += documents[i].Siparis;
        day.DevIsEm += documents[i].IsEmri;
        day.DevTalep += documents[i].Talep;
    }
    return day;
}

TSecilenler TStokNetleme::Karsila(TMRP& Gun, const TGunIhtiyaci& Ihtiyac) const
{
    const bool keepsSome = settings->MinimumStokBakiye;
    Gun.UretMik = Ihtiyac.Miktar;
    Gun.BrutGerek = Ihtiyac.Miktar + (keepsSome ? stock->ASGARI_STOK : 0);
    const double fromStock = Gun.BrutGerek - Ihtiyac.Stoksuz;
    // With 100 needed, 30 of them without stock, a minimum of 10 and a DevBakiye() of 50, it is 30
    // + (110 - 30 - 50) = 60.
    Gun.NetGerek = Ihtiyac.StokSayilir ? Ihtiyac.Stoksuz + std::max(0., fromStock - Gun.DevBakiye()) : Gun.BrutGerek;
    if (!VarMi(Gun.NetGerek, needed + Gun.BrutGerek)) {  // a large stock that is used up exactly
        Gun.NetGerek = 0;
        return {};
    }
    if (settings->MaxStokTamamla && keepsSome && stock->AZAMI_STOK > 0 && stock->AZAMI_STOK > stock->ASGARI_STOK) {
        // The minimum is in the need already, so only the distance to the maximum is added.
        const double filling = stock->AZAMI_STOK - stock->ASGARI_STOK;
        Gun.NetGerek += filling;
        Gun.BrutGerek += filling;
    }
    return suppliers->Sec(*stock, Gun.Tarih, Gun.NetGerek, capacityUsed);
}

void TStokNetleme::Kapat(TMRP& Gun, const TSecilenler& Gelenler)
{
    Gun.BugunSipGiris = 0;
    // Open work orders enter as receipts of the day, which is why the balance below does not add
    // DevIsEm.
    Gun.BugunIsemGiris = Gun.DevIsEm;
    for (const TSecilen& each : Gelenler)
        (each.Cari->SipIsEmri ? Gun.BugunIsemGiris : Gun.BugunSipGiris) += each.Miktar;
    Gun.BugunBakiye = Gun.BugunGiris() + Gun.DevStok + Gun.DevSip + Gun.DevTalep - Gun.UretMik;
    needed += Gun.UretMik;
    if (!VarMi(std::abs(Gun.BugunBakiye), needed))
        Gun.BugunBakiye = 0;

    suppliers->KapasiteKullan(*stock, Gun.Tarih, Gelenler, capacityUsed);
    balance = Gun.BugunBakiye;
    const auto& documents = stock->AcikBelgeler;
    // These documents are in the balance now; the next Devir must not count them again.
    while (nextDocument < documents.size() && documents[nextDocument].Tarih <= Gun.Tarih)
        nextDocument++;
}

}  // namespace mrp
