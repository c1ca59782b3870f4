// What changes all cheques or notes of a received slip at once. Each of these is one transaction, or a part of the
// caller's. EKorvanWarning: the slip was cancelled meanwhile, one of them has left the portfolio, or a day is closed.
#pragma once
#include <QDateTime>
#include <QString>
#include <functional>

// They go over to another customer. What the slip had posted is taken back, and Tamamla completes it again
// (completion.h) in the same transaction.
void BordroVereniDegistir(
    int mdl, const QString& BordroNo, const QString& YeniVeren, const std::function<void()>& Tamamla);

// These leave the postings as they are until the slip is completed again.
void BordroTarihiDegistir(int mdl, const QString& BordroNo, const QDateTime& Tarih);
void BordroProjesiDegistir(int mdl, const QString& BordroNo, const QString& ProjeKodu);
