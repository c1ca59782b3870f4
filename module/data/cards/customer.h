// The customer or supplier card, as every screen and document reads it.
#pragma once
#include "platform/base/value_types.h"
#include <QDateTime>

inline const QString kWalkIn(15, '0');  // the code of a customer without a card
class TXQuery;
class TKSPCall;

using TCariKodu = TText<15>;

struct TCariMas {
    int Sube_Kodu = 0, Isletme_Kodu = 0;
    TCariKodu Kod;
    TText<20> Tel;
    TText<30> Il;
    QString Isim;
    QChar Tip;
    TText<8> Grup_Kodu, Rapor_Kodu1, Rapor_Kodu2, Rapor_Kodu3, Rapor_Kodu4, Rapor_Kodu5;
    TText<100> Adres;
    TText<30> Ilce;
    TText<50> Vergi_Dairesi;
    TText<15> Vergi_Numarasi;
    TText<20> Fax;
    TText<8> POSTAKODU;
    TText<4> ULKE_KODU;
    int DETAY_KODU = 0;            // ledger detail
    double NAKLIYE_KATSAYISI = 0;  // freight factor in percent
    double RISK_SINIRI = 0, TEMINATI = 0, CARISK = 0, CCRISK = 0, SARISK = 0, SCRISK = 0, CM_BORCT = 0, CM_ALACT = 0;
    QDateTime CM_RAP_TARIH;
    TText<8> KosulKodu;
    double ISKONTO_ORANI = 0;
    int VADE_GUNU = 0;        // payment term in days
    uint8_t LISTE_FIATI = 0;  // price list
    TText<50> ACIK1, ACIK2, ACIK3;
    TText<35> M_KOD;  // ledger account
    uint8_t DOVIZ_TIPI = 0, DOVIZ_TURU = 0;
    QChar hesaptutmasekli;
    QChar yedek1;  // foreign-currency customer
    QChar UPDATE_KODU;
    TText<8> plasiyer_kodu;
    QDateTime kayittar;
    TText<12> kayityapan;
    QDateTime updatetar;
    TText<12> updateyapan;
    double kull1n = 0, kull2n = 0, kull3n = 0, kull4n = 0;
    TText<35> kull1s, kull2s, kull3s, kull4s;
    double kull5n = 0, kull6n = 0, sales_volume = 0, prim = 0;
    TText<30> FIYATGRUBU;
    bool Kilit = false;  // locked for entry
    bool Baglanti = false;
    bool ProjeDetay = false;  // split by project in the ledger
    int YurtIciDovTip = 0;    // currency of domestic documents
    int Lokal_Depo = 0;
    TText<35> KURFARKIBORC, KURFARKIALAC;
    QChar Musteribazkdv;
    TText<8> OdeKod;
    double AgirlikIsk = 0;
    TText<35> kull5s, kull6s, kull7s, kull8s;
    bool SigaraCari = false, EczaciCari = false;
    TText<15> TCKimlikNo;
    bool EFaturaCari = false;    // takes e-invoices
    QDateTime EFaturaTarih;      // since
    bool EFatTicariMi = false;   // commercial profile
    bool EIrsaliyeCari = false;  // takes e-waybills
    bool GekapCari = false;      // packaging contribution applies
    QString SablonKodu;
    bool MuhasebatCari = false, RiskCari = false;
    QString EFatDznAdi, EArsDznAdi, EIrsDznAdi, EMustDznAdi, EArsIntDznAdi;
    QString TesBagliCari;  // customer behind a delivery address
    int FirmaTakvimi = 0;
    bool DovizliMi = false;
    bool EHODBSCarisi = false;  // direct debit
    QString EBelgeUnvan;
};

bool CariKodVarMi(const TCariKodu& code, TXQuery& query, bool singleTable = false, bool deliveryCustomer = false);
struct TCariRead {
    bool onlyCheck = false, keepRecord = false, baseTables = false, singleTable = false, deliveryCustomer = false;
};
// false: no such customer
bool CariBilgiGetir(const TCariKodu& code, TCariMas& card, TXQuery& query, const TCariRead& how = {});
bool CaharDbOp(TKSPCall& call, const TText<50>& documentNo, const TCariKodu& code);
