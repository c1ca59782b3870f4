// The lines of requests or offers of which something is still to be ordered.
#pragma once
#include "module/invoice/document/conversion/merging.h"
#include "module/orders/engine/offers/offer_ways.h"
#include "module/ui/reports/prequery/prequery_model.h"
#include <memory>

struct TBilgiGosterData {
    bool Selected = false;
    QString BelgeNo;
    QDateTime Tarih;
    QString TipDesc;  // domestic, or foreign with its terms of delivery
    QString CariKodu, CariIsmi, StokKodu, StokIsmi, YapKod, YapAcik;
    double Miktar = 0;  // in the unit of the line, as the next one
    double SipMik = 0;  // ordered of it
    QString OlcuBr;
    double BrutFiyat = 0, NetFiyat = 0;
    QString TalepNo, TalepEden, ProjeKodu, PlasiyerKodu, Kod1, Kod2, KdvDahil, TesCariKod;
    TSharedTerms Terms{};  // of its document
    QDateTime TeslimTarih;
    QString Ekalan1, Ekalan2;
    int DovTip = 0;
    double DovFiyat = 0;
    int Inckeyno = 0, Sira = 0;
    QString SelectionKey() const
    {
        return QStringList{TalepNo.isEmpty() ? BelgeNo : TalepNo, StokKodu, YapKod, QString::number(Inckeyno)}.join(
            "|#|");
    }
};
using TOpenOfferLines = std::vector<std::unique_ptr<TBilgiGosterData>>;

struct TOfferLineFilter {  // what is empty restricts nothing
    TAltFat kind;
    QString request{};
    QDateTime requestDate{};
    QString offer{};
    QDateTime offerDate{};
    QString customer{};
    bool sundry = false;  // the lines of the sundry customer, else those of all others
    bool byStock = false;
    bool withoutLocked = false;  // stocks that cannot be ordered
};

QString OfferLinesView(TAltFat kind);
TOpenOfferLines ReadOpenOfferLines(const TOfferLineFilter& filter, const TPreQuery& restrictions = {});
