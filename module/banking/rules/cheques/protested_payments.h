// Protested cheques and notes that were paid after all. Each payment is a part of money that came in, by a transfer or
// by a row of a quick collection, and neither the paper nor the money is used for more than it is worth.
#pragma once
#include <QDateTime>
#include <optional>

enum TKarsilikTuru : uint8_t { tkHavale = 3, tkHizliTahsilat = 4 };

struct TKarsiliksizTahsilat {  // the money
    TKarsilikTuru BelgeTipi = tkHizliTahsilat;
    QString BelgeNo{};  // of the transfer, or of the document that was collected
    int SiraNo = 1;     // key of the collection's row, which stays where the document gets another number; else 1
    double Tutar = 0;
    QDateTime Tarih{};
    int DovTip = 0;  // 0 is lira
    double DovTutar = 0;
    QString KorHesKodu{};  // bank account of a transfer
    QString CariKod{};     // who paid; his protested ones are offered first

    double Para() const { return DovTip ? DovTutar : Tutar; }
};

struct TKarsiliksizBelge {  // the cheque or note
    int DovTip = 0;
    double Tutar = 0, Odenen = 0;  // in its currency
    double Kalan() const;
};

// All of these raise an EKorvanWarning where an exchange rate is missing.
double EslesmisTutar(const TKarsiliksizTahsilat& Tahsilat);  // what it has paid so far, in its currency
double TahsilattanDusen(const TKarsiliksizTahsilat& Tahsilat, int DovTip, double Odenen);  // what a payment takes of it
// EKorvanWarning: it has paid some, and is to be worth less than that, or to be another customer's.
void EslesmisTutarKontrol(const TKarsiliksizTahsilat& Eski, const TKarsiliksizTahsilat& Yeni);

// mdl: 7 a note, 9 a cheque. Nothing: none of that number is protested, or was until it was paid up.
std::optional<TKarsiliksizBelge> KarsiliksizBelgeBul(int mdl, const QString& ScNo);
bool KarsiliksizBelgeVarMi();  // of any customer
// The only one that the customer has given and not paid; empty: there are several, or none.
QString TekKarsiliksizBelge(int mdl, const QString& CariKod);
// The money pays so much of it; true: all of it is paid by now. The books follow in engine/cheques/protested_posting.h.
// EKorvanWarning: it is more than is unpaid, or than is left of the money.
bool KarsiliksizOdemeEsle(const TKarsiliksizTahsilat& Tahsilat, int mdl, const QString& ScNo, double Tutar);
