// How a company produces, from the one row of URMPAR. IE is a work order, USK the voucher that ends production, UAK the
// one that follows it from station to station.
#pragma once
#include "module/core/modules/version.h"

enum TReceteGetirmePolitikasi : uint8_t { receteGetirilsin, receteGetirilmesin, receteGetirmeIcinOnayAlinsin };

struct TUrmPar {
    QChar MaliyetTipi = 'A';
    QChar IkameMaliyetTipi = 'A';
    bool IEReceteSakla = false;
    bool KatiMaddeUyg = false;
    bool EksiBakiyeKont = false;
    bool FireUyg = false;
    bool EksiBakiyedeIslemiDurdur = false;
    bool EkAlanKull = false;
    bool UretimFislerindeSeriTakibi = false;
    bool ReceteFormulToplaminaTamamlanacak = false;
    bool IkinciMiktarGirilecek = false;
    int UretimYapilanDepoKodu = 0;
    bool UretimdeIEKont = false;
    bool USKdaBarkodluIslem = false;
    bool USKdaIsEmrineAitMalzemelerinBakiyeTakibi = false;
    QChar USKdaIsEmrineAitMalzemelerinBakiyeTakibiChr = 'H';
    bool UretimCikislardaFIFOSeriOlsun = false;
    bool UretimCikislardaFEFOSeriOlsun = false;
    bool IEneBagliUretimdeFazlaUretimYapilabilsin = false;
    double FazlaUretimOrani = 0;
    bool DepTransVeAmbarCikFisIEAitMalzemelerinBakiyeTakibi = false;
    QString ReceteKaydindeMiktarinOtomatikGelecegiAlan;
    bool USKRaporlarindaBakiyeVeMaliyetGosterilsin = false;
    bool IERecetesiSaklanirkenTekSeviyeSakla = false;
    bool USKdaTekSeviyeReceteKullan = false;
    bool MaliyetSifirOldugundaAlisFiyat1eGoreMaliyetHesapla = false;
    bool USKdaTarihselBakiyeyeBakilsin = false;
    bool IEneBagliUSKGirilmisseIlgiliIEIptalEdilmesin = false;
    bool RezervasyonUAKUSKVarsaIETarihiDegistirilmesin = false;
    QChar IEMiktariGuncellemePolitikasi = 'R';
    bool KilitliMamKoduKont = false;
    bool KilitliBilKont = false;
    bool IEKalemUygulamasi = false;
    QString AlternatifReceteninMusteriSiparisindeTutulacagiAlan;
    bool SipeBagliFazlaUretimIEYapilabilsin = false;
    bool YayimlandiIsemrMiktarDegismesin = false;
    bool YayimlandiIsemrTarihDegismesin = false;
    bool BaglantiliIsemirleriKapatilsin = false;
    bool UskAsgariLimitKontrol = false;
    bool BelgeSerileriGetirilsin = false;
    bool FireDetayGirilsin = false;
    bool DetayliFireTanimi = false;
    bool DAT_TRANSFER_ONAYI = false;
    bool IsEmriStPlanDepoKodu = false;
    bool Oto_Kaynak_Gir = false;
    bool BaglantiliIsemirleriSilinsin = false;
    bool MALIYETYUZDEKULLAN = false;
    bool FireDepoKullan = false;
    QString FireDepoFisSeri;
    bool KULLANICIBAZINDAANLIKPLANLAMA = false;
    TReceteGetirmePolitikasi SuskReceteGetirmePolitikasi = receteGetirilsin;
    bool FarkliSeviyelerdeTekrarliBilesenKullanilamasin = false;
    bool SIPKONTROL = false;
};
TUrmPar InitUrmPar(bool refresh = false);  // the company's; "refresh" reads them from the database again

struct TProjeler {  // which features the tables of this version know
    bool MamulParcalama = IsVersionAtLeast(8, 0, 2);
    bool AlternatifRecete = false;
    bool IsEmriKalemDestegi = false;
    bool KilitliBilesen = IsVersionAtLeast(7, 0, 4);
};
TProjeler InitProjeler();

// pickers of work orders show those of the session's branch; "force" asks the setting alone
bool IsEmriRehberSubeKisiti(bool force = false);
bool IsHmNdsMiktarDikkateAl();  // quantities of materials are rounded to their decimals
