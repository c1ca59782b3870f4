// What a mail or SMS is about. The order is fixed: documents and scripts name the kinds by number.
#pragma once
#include <QString>

// clang-format off
enum TDisIslemTipi : uint8_t {  // "dış işlem": a document that goes to a customer
    disitSatSiparis, disitMusSiparis, disitAlIrsaliye, disitSatIrsaliye, disitAlFatura, disitSatFatura, disitMektup,
    disitAcikHesap, disitCSAlVer, disitKarsCek, disitGenDekont, disitKasaTahTed, disitHepsi, disitExtre,
    disitCariHvl, disitVTemMek, disitSatAlTalep, disitSatisTalep, disitSatAlTeklif, disitSatisTeklif, disitDAT,
    disitAmbar, disitSevk, disitYukleme, disitIhrPro, disitNone
};
enum TIcIslemTipi : uint8_t {  // "iç işlem": a deed of which the company's own users hear
    icitKarsiliksizCek, icitRiskLimitiAsildi, icitBakiyeDusme, icitHareketIptal, icitSubeAcma, icitDepoTanimlama,
    icitYevmiyeKebirBasimi, icitAlFatSil, icitCekSenetIptal, icitRiskLimitiDegisti, icitYevmiyeFisIptali,
    icitBnkTersIslem, icitBnkFaizDeg, icitBnkTemMek, icitTalepIptal, icitTeklifIptal, icitKasaIptal,
    icitYeniAyaDevir, icitGecmisAyaDonus, icitPersonelKayit, icitUcrDegisti, icitTarihKilitAcildi,
    icitPersonelIseGiris, icitPersonelIstenCikis, icitPersonelBordro, icitNone, icitBkmTalepKayit,
    icitBkmEmirDurumKapandi, icitTarihKilit, icitBnkHavaleIptal, icitBkmEmirAcildi, icitBkmEmirSilindi,
    icitBkmTalepOnayRed, icitBkmTalepSilindi, icitDekontSilindi, icitProsesKontrol, icitDemirbasKartAc,
    icitDemirbasKartSil, icitDemirbasSatis, icitDemirbasKiraGirKay, icitDemirbasKiraSozDekKay,
    icitDemirbasKiraSozDekKayIptal, icitDemirbasKiraSozKapatma, icitDemirbasKiraFaturaKay,
    icitDemirbasKiraFaturaKayIptal, icitDemirbasKiraOdemeKay, icitDemirbasKiraOdemeKayIptal,
    icitDemirbasSonDegerYilAyDegistir, icitDemirbasAmortAyirma, icitDemirbasAmortSilme, icitDemirbasDekontOl,
    icitDemirbasZimmet, icitKulHakDevir, icitMuhDetayKodu, icitGenelKosulKayit, icitDetayKosulKayit,
    icitStokKartiKaydi, icitStokKartiDegisikligi, icitStokKartiSilme, icitCariHesapKaydi, icitCariHesapDegisikligi,
    icitCariHesapSilme, icitDetayliFiyatLisKaydi, icitDetayliFiyatLisDegisikligi, icitDetayliFiyatLisSilme,
    icitModulBazTarihKilit, icitBankaHesapKaydi, icitBankaHesapDegisikligi, icitBankaHesapSilme, icitKasaTanimlama,
    icitReceteKaydi, icitReceteGuncelleme, icitReceteIptali, icitUSKIptali, icitSerbestUSKIptali, icitTersUSKIptali,
    icitMamulParcalamaIptali, icitIsEmriIptali, icitMasrafFormGirisi, icitMasrafFormDuzenleme, icitMasrafFormSilme,
    icitIsEmriGiris, icitStokHarSilme, icitCariHarSilme, icitMusSipYeni, icitMusSipDuzelt, icitMusSipSil,
    icitSatSipYeni, icitSatSipDuzelt, icitSatSipSil, icitAlFatYeni, icitAlFatDuzelt, icitSatFatYeni,
    icitSatFatDuzelt, icitSatFatSil, icitAlIrsYeni, icitAlIrsDuzelt, icitAlIrsSil, icitSatIrsYeni, icitSatIrsDuzelt,
    icitSatIrsSil, icitDATSil, icitAmbGirSil, icitAmbCikSil, icitMusSipOnay, icitMusSipOnayIptal, icitSatSipOnay,
    icitSatSipOnayIptal, icitGelenEFatRet, icitGelenEFatOnay, icitSevkEmriKayit, icitSevkEmriGuncelleme,
    icitSevkEmriSilme, icitYuklemeEmriKayit, icitYuklemeEmriGuncelleme, icitYuklemeEmriSilme, icitAmbGirYeni,
    icitAmbGirDuzelt, icitAmbCikYeni, icitAmbCikDuzelt
};
// clang-format on

QString CodeOf(TDisIslemTipi kind);  // as CARIEMAIL and the design settings hold it
QString CodeOf(TIcIslemTipi kind);   // as KULEMAIL holds it; kinds of different products share codes
