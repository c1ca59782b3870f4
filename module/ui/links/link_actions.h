// Which program of the suite shows which kind of record, and which controls of its form take the key.
#pragma once
#include "module/ui/links/form_link.h"

enum TKorLinkAction : uint8_t {
    ActNone, ActStsabit, ActSthar, ActLocalDepo, ActCasabit, ActCahar, ActSatFat, ActAlisFat, ActSatIrs, ActAlisIrs, ActSSip, ActMSip, ActRecete,
    ActUretSonFis, ActIsEmriUstIEKapali, ActIsEmriUstIEAcik, ActUretOpKodu, ActUretIstKodu, ActUretPlanRevNo, ActUrunGrubu, ActMuplan, ActProje,
    ActReferans, ActDepoKodu, ActPlasiyer, ActStokKod1, ActStokKod2, ActStokKod3, ActStokKod4, ActStokKod5, ActYapilandirma, ActStokGrupKod,
    ActCariKod1, ActCariKod2, ActCariKod3, ActCariGrupKod, ActDAT, ActAmbarCikis, ActAmbarGiris, ActGenelDekont, ActMustahsil, ActAsorti,
    ActMuhDetayKod, ActFiyatGrup, ActMuhasebeGrupKod, ActYevmiyeFis, ActMasrafMer, ActNakliye, ActNakliyeArac, ActDovizIsim, ActIlce, ActIl,
    ActSMMDekont, ActMsenDevir, ActMcekDevir, ActBsenDevir, ActBcekDevir, ActBankaMusHavaleEft, ActKasaKayit, ActAlIrsTopFat, ActTcmbBankaKay,
    ActTcmbSubeKay, ActBaglantiKay, ActCariAltKod, ActGenelGiderCariHesapFatura, ActSevkEmri, ActYuklemeEmri, ActBankaHesapKayitlari,
    ActAlTemMektup, ActAlTalep, ActAlTeklif, ActSatTalep, ActSatTeklif, ActDinDepoHucre, ActDinDepoGrup, ActDinDepoHacim, ActIhrDosya, ActIthDosya,
    ActGumrukKodu, ActBnkSabit, ActBnkSubeSabit, ActBnkHesHareket, ActBnkTemTip, ActBnkGKSSabit, ActVBnkTemSabit, ActBnkHesArasHavaleEft,
    ActBnkHesArasVirman, ActFaizlemeKapatma, ActTeminatMektubuKomisyon, ActVadeliHesapAma, ActSpotKrediAma, ActUzunOrtaVadeliKrediAma,
    ActTaksitliKrediAma, ActSeriKodu, ActSıraNo, ActSozlesmeKodu, ActIsAkisYoluKodu, ActIsTipTanimlama, ActHizliTahsilat, ActKalKontKodu,
    ActKalKontAriza, ActKalKontPersonel, ActKalKontDepartman, ActKalKontOlcum, ActUAKAriza, ActUAKAktivite, ActUAKPersonel, ActUAK, ActMrpMakine,
    ActIUCMakine, ActIUCMakineGrp, ActIUCKaynak, ActIUCKaynakGrp, ActIUCOperasyon, ActIUCOperasyonGrp, ActIUCVardiyaPlani, ActIUCRota, ActMamulAna,
    ActMamulGrup, ActKasaTanimlama, ActKalKontProsesGiris, ActUakUsk, ActKamyonSabit, ActIHRMasrafDekont, ActITHMasrafDekont, ActMasrafKod,
    ActMakBkmOtonomBakimEmri, ActMakBkmBakimIslemKodu, ActLogRaporu, ActFireTanim, ActFIFORapor, ActFiktif, ActOzellikTanim, ActDinDepoHucreToplama,
    ActLogWSettings, ActCariRiskGirisi, ActSUsk, ActTUsk, ActMamulParcalama, ActPersonelTanimlama, ActMakBkmTalimatSablonlari,
    ActMakBkmBakimEmirleri, ActMakBkmTalepKayitlari, ActBankaSozlesmeTanimlari, ActMcekAlindi, ActMsenAlindi, ActBelgeBazindaLogRaporu,
    ActIletisimIzinKayitlari, ActKisiselVeriYonet, ActFiyatListeKod, ActEfaturaStok, ActStokBarkodKayitlari, ActStokHarDok, ActSerbestMalAmbRap,
    ActCariBankaKayitlari, ActCariİrtibat, ActCariHarDok, ActGenelBorcAlacak, ActTarihAraliYas, ActPoliceTanim, ActStokSayimGirisi,
    ActStokSayimIsleme, ActMasrafTip, ActMasrafNeden, ActMasrafForm, ActDovizKur, ActPerfGosterge, ActOzelHesapKap, ActDemirBasDetayKod,
    ActReceteListesi, ActUSKReceteKarsilastirma, ActDemirBasBilgiKarti, ActDemirBasSatis, ActHizliOdeme, ActIsEmriReceteKarsilastirma,
    ActSiparisAcKapa, ActSiparisOnayGeriAl, actDenKay, ActSozlesmeTanim, ActScriptLogRap, ActIsAkisTakip, ActOnlineTalep};

TKorLinkAction GetLinkAction(int module, int program);  // ActNone: the program has no records that a link can open
// The link for a record. Values are its key, in the order of the action; missing ones are empty.
TKorFormLink GetKorLink(TKorLinkAction action, const QStringList& values, std::function<void(TKorFormLink&)> beforeExecute = {});
std::optional<TKorFormLink> GetKorCustomLink(int module, int program, const QString& json);     // {"Data": [{"CtrlName", "CtrlValue"}]}

// The list in which a user picks such a record. Its columns, in their order, are the values of GetKorLink.
struct TLinkLookup {
    TKorLinkAction action;
    const char* table;
    const char* columns;                                // parted by blanks
    const char* condition = "";
    bool distinct = false;                              // the table holds several rows a record
};
const TLinkLookup* LookupOf(TKorLinkAction action);     // null: there is none
std::optional<QStringList> ShowActionLookup(TKorLinkAction action);    // the chosen row; nothing: none chosen, or no list for it
