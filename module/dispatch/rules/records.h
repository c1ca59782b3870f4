// Dispatch and loading orders in memory. The fields carry the names of the columns of SEVKMAS and SEVKTRA.
#pragma once
#include "platform/base/value_types.h"
#include <QDateTime>
#include <QString>

enum TSevkTip : uint8_t { stSevk = 1, stYukleme = 3 };  // dispatch order, loading order

struct TSevkMas {
    QString BELGENO;
    QDateTime TARIH;
    QString KOD1, KOD2;
    Numbered<QString, 10> ACIK;
    QString KAMYONNO, SOFORISIM;  // truck and driver of a loading order
    QChar UPDATEKODU = 'Y';       // Y being prepared, E completed
    bool operator==(const TSevkMas& other) const
    {
        const auto fields = [](const TSevkMas& of) {
            return std::tie(of.BELGENO, of.TARIH, of.KOD1, of.KOD2, of.KAMYONNO, of.SOFORISIM, of.UPDATEKODU);
        };
        return fields(*this) == fields(other) && ACIK.items == other.ACIK.items;
    }
};

struct TSevkTra {
    int INCKEYNO = 0;  // 0: not stored yet
    int SUBE_KODU = 0;
    TSevkTip TIP = stSevk;
    QString BELGENO;
    int SIRA = 0;
    QString SIPNO;  // the source: a line of a customer order, or for a loading line one of a dispatch order
    int SIPKONT = 0;
    QString TESCARI;  // delivery customer
    int NAKLIYESEKLI = 0, TESLIMATYERI = 0;
    int IRSFLAG = 0;  // above 0: a waybill or an invoice was made of it
    QString STOKKODU, YAPKOD;
    int DEPO = 0;
    double MIKTAR = 0, MALFISK = 0;  // the quantity, and how much of it is free
    QString ACIK1, ACIK2;            // a note; the extra field, which holds dimensions
    QChar C_YEDEK1, C_YEDEK2;        // K: closed; S: its goods are set aside
    int I_YEDEK1 = 0;                // not 0: a parcel, or part of one
    double F_YEDEK1 = 0;             // second quantity
    int I_YEDEK2 = 0;                // unit and factor of a variable measure
    double F_YEDEK2 = 0;

    // Read with the line, never written: names, and what the customer's order says.
    QString StokAdi, YapAcik, TesCariAdi;
    QString SiparisNo, KosulKodu;
    int SiparisKey = 0;  // INCKEYNO of the order line
    QDateTime TesTar;    // delivery date
    int OlcuBr = 0;      // the unit that was ordered; a quantity times Cevrim is in that unit
    double Cevrim = 0;
    double SevkMiktar = 0, SevkMalFisk = 0;  // of the dispatch line: its own, or the one that it loads
    bool Ayrilmis = false;                   // his order keeps the goods for him
    double Kullanilabilir = 0;               // in stock and not set aside; only where dispatch orders set goods aside
};

struct TKumule {  // one row of a cumulative list: a whole order, or what a dispatch order holds of one
    QDateTime Tarih;
    QString FisNo, SiparisNo, Cari_Kodu, Cari_Adi, UstTestCari;
    QDateTime USTTESTAR;
    double TopAgirlik = 0, TopHacim = 0;
};

struct TSevkYukYapi {    // what is to be printed
    bool SevkMi = true;  // else a loading order
    bool MusteriMi = false;
    QString BelgeNo;
    QString CariKodu;  // not empty: only the lines of this delivery customer
};
