// Messages of the notaries' web services, for whoever has their address and namespace
// (module/ui/services/soap_client.h): who an outside user is, and what the tax office knows of a taxpayer. Kinds and
// states are texts, as Belirtilmemis for none; they are always sent, so the caller sets them.
#pragma once
#include "module/ui/services/soap_types.h"

namespace notary {
inline constexpr const char* Shared = R"(
ServisHata = Mesaj Kod
ServisHataHeader = ServisHata:ServisHata
Kayit = ID:int KayitDurumu
BaglantiTesti =
BaglantiTestiResponse = BaglantiTestiResult:datetime
)";

// KimlikNOTipi: TCKN, VKN, MTKN, TCSN. DisKullaniciTipi: NoterlikKullanicisi, MaliMusavir.
// islemTipi: AracSatisi, DefterOnayi, SendikaUyelik, BelgeOnayi.
inline const TSoapTypes& IdentityMessages()
{
    static const TSoapTypes types((std::string(Shared) + R"(
Zaman = Yil:int Ay:int Gun:int Saat:int Dakika:int Saniye:int
DisKullaniciKimlik = +Kayit ProgramAdi KimlikNO KimlikNOTipi NoterlikKodu NoterlikKullaniciAdi DisKullaniciTipi Sifre
DisKullaniciKimlikDogrula = disKullaniciKimlik:DisKullaniciKimlik islemTipi istemciTarihi:datetime
DisKullaniciKimlikDogrulaResponse = DisKullaniciKimlikDogrulaResult:long
DisKullaniciKimlikDogrula2 = disKullaniciKimlik:DisKullaniciKimlik islemTipi istemciZamani:Zaman
DisKullaniciKimlikDogrula2Response = DisKullaniciKimlikDogrula2Result:long
)")
                                      .c_str());
    return types;
}

// FaalTerkBilgisi: Faal, Tanimsiz. SirketTuru: Gercek, Adi, Kollektif, AdiKomandit, ESHKomandit, LTD, Anonim, Koop,
// Diger.
inline const TSoapTypes& TaxpayerMessages()
{
    static const TSoapTypes types((std::string(Shared) + R"(
NoterlikKimlik = +Kayit NoterlikKodu NoterTCKN:long ImzaYetkiliTCKN:long SertifikaID KullaniciAdi ProgramAdi
NoterlikKimlikHeader = NoterlikKimlik:NoterlikKimlik
BilgiServisHeader = IslemTipi Program KPSBelgeNO:long Sifre
Adres = MahalleSemt CaddeSokak KapiNO DaireNO IlceAdi IlKodu IlAdi
Meslek = MeslekAdi MeslekKodu
ServisSonuc = SonucKod:int SonucAciklama
BilgiSorguSonuc = +ServisSonuc SonucReferansNO:long
MerkezBilgiSorguSonuc = +BilgiSorguSonuc Adi Soyadi BabaAdi VergiDairesiAdi VergiDairesiKodu VKN Unvan
    IsAdresi:Adres IkametgahAdresi:Adres MeslekListesi:Meslek[] FaalTerkBilgisi SirketTuru SorguKimlikNOTipi SorguKimlikNO
TuzelSahisMukellefMerkezBilgiSorgu = vkn
TuzelSahisMukellefMerkezBilgiSorguResponse = TuzelSahisMukellefMerkezBilgiSorguResult:MerkezBilgiSorguSonuc
GercekSahisMukellefMerkezBilgiSorgu = tckn:long
GercekSahisMukellefMerkezBilgiSorguResponse = GercekSahisMukellefMerkezBilgiSorguResult:MerkezBilgiSorguSonuc
)")
                                      .c_str());
    return types;
}
}
