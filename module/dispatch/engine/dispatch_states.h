// Closing dispatch lines, so that nothing more is loaded of them, and opening them again. A header is closed while it
// has no open line.
#pragma once
#include "module/core/sql/conditions.h"
#include <memory>

struct TDispatchLineState {
    bool Secim = false;
    int Key = 0;
    QDateTime Tarih;
    QString BelgeNo;
    bool Closed = false;
    QString Durum;  // in words
    int SipKn = 0;
    QString SiparisNo, StokKodu, StokAdi, YapKod, YapAcik;
    double Sevk = 0, Yukleme = 0, Kalan = 0;
    int Depo = 0;
};
std::vector<std::unique_ptr<TDispatchLineState>> ReadDispatchLineStates(const QString& number);

struct TDispatchHeaderRow {
    bool Secim = false;
    QString BelgeNo;
    QDateTime Tarih;
    QString Kod1, Kod2, Acik1;
};
std::vector<std::unique_ptr<TDispatchHeaderRow>> ListDispatchOrders(
    bool closed, const TTextBounds& numbers, const TDateBounds& dates);

// Each is one transaction, in the session's branch.
void SetDispatchLinesClosed(const QString& number, const std::vector<int>& keys, bool closed);
void SetDispatchOrdersClosed(const QStringList& numbers, bool closed);
