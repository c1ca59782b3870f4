// Whether the goods of the document can be delivered: serial numbers, cells, reservations, contracts. Each tells the
// error list why not.
#pragma once
#include "module/invoice/document/document_part.h"

class TGoodsChecks : public TDocumentPart {
public:
    explicit TGoodsChecks(TGnlFat& whole) : TDocumentPart(whole) {}

    // serial_checks.cpp; KalemInd: the line that lacks some
    bool HesapOncesiSeriKontrol(int& KalemInd);
    bool HesapOncesiDinamikDepoKontrol(int& KalemInd);
    bool DinamikDepoMu(int DepoKod, int SubeKodu);  // the warehouse has cells
    bool CheckDinamikDepoUstTip() const;            // documents of this kind move goods in them
    // Sales by the internet have a series of their own
    bool CheckPayerInternetEArchiveSerial(const PARAM& aGnlPrm, const QString& aInvoiceNo,
        const QStringList& aOrderNoList, const QString& aIsSerialValid);
    bool CheckPayerInternetEArchiveSerial(
        const PARAM& aGnlPrm, const QString& aInvoiceNo, const QString& aOrderNo, const QString& aIsSerialValid);

    // reservation_checks.cpp
    bool StokBazRezervasyonKontrol(const TGnlKalem* aAktifKalem, const TGnlKalem* aEskiKalem, TXQuery& aQuery);
    bool MRPRezerveSaticiSipKontrol(TMRPRezerveSiparisKontrolTip KontrolTip, double UpdateMiktar, int KalemIndex);
    bool UretimSerbestMiktarKontrol(
        const QString& StokKodu, const QString& YapKod, int DepoKodu, double Miktar, double KalemMiktar);

    void BaglantiKontrol();  // EKorvanWarning: a contract has less left; contract_balance.cpp
};
