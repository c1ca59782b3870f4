// When a payment by card is due, and how it is divided. Without a database.
#pragma once
#include "module/core/format/card_numbers.h"
#include <QDateTime>
#include <vector>

struct TSozlesmeVadesi {  // of a contract with a bank
    int VadeAtlama = 0;   // months before it begins
    // rule: 0 day of a month, 1 days, 2 day of a part of the month, 3 days and the next
    int BlokajGun = 0, BlokajKurali = 0;
    int VadeGun = 0, VadeKurali = 0;
    int Donem = 0;  // days of such a part
};
std::vector<QDateTime> MusteriKartiVadeleri(const TSozlesmeVadesi& Sozlesme, const QDateTime& Tarih, int TaksitSayisi);
// A company card: instalments a month apart, the first after the statement. Nothing is due on a weekend
std::vector<QDateTime> FirmaKartiVadeleri(
    int KesimGunu, int OdemeGunu, bool KesimHaftaIci, const QDateTime& Tarih, int TaksitSayisi);
// day of a month, at most its last one; months beyond 12 are of the next years
QDateTime HesapOzetTarihi(int Yil, int Ay, int Gun);
// statement that instalment n (from 0) stands on
QDateTime KartOzetTarihi(const QDateTime& Tarih, int KesimGunu, int Taksit);
std::vector<double> Taksitler(double Tutar, int TaksitSayisi, int Ondalik);  // they add up: the last one takes the rest
// What a refund pays of each instalment: an equal share, at most what is open of it. All that is open settles all.
std::vector<double> RefundShares(double refund, const std::vector<double>& open, int decimals);
QString FollowingReceiptNumber(const QString& number);  // KS099 gives KS100; one without a last digit stays
