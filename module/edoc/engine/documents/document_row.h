// One stored e-document as it stands now. Lists keep its key, and read it again for whatever is done with it.
#pragma once
#include <QDateTime>
#include <QString>

struct TEDocumentRow {
    int EFatIncKeyNo = 0;  // of TBLEFATURA
    int IncKeyNo = 0;      // of its header in TBLEFATMAS or TBLEIRSMAS; 0: not made yet
    int FatInckeyNo = 0;   // of its envelope
    int SubeKodu = 0;
    QString GibFatirsNo;  // the official number
    QString FatirsNo;     // of the document that it stands for; none while it is not matched
    QString CariKod, SenderName, SenderVNo, FtirSip, ZarfId, UUID;
    QString Yedek10;    // the voucher or cash record that it was booked as
    QString BelgeTipi;  // FTIRSIP of the document: an invoice may have been entered as a waybill
    QString Durum;      // what EFATDURUM or EIRSDURUM answers
    int ProfileId = 0;
    bool YanitVar = false;  // somebody has answered it, perhaps in a draft
    int ZarfDurum = 0, ZarfTip = 0;
    QDateTime Tarih, KayitTarihi, ZarfTarih;
    QDateTime HariciFatIptalTarih;  // the day of its cancellation outside the system

    bool IsReceived() const { return FtirSip == "2" || FtirSip == "4"; }
    bool IsMatched() const { return !FatirsNo.isEmpty(); }
    bool IsCommercial() const { return ProfileId == 1; }
};

// By the key of TBLEFATURA, in any branch. Raises EKorvanWarning when it is gone.
TEDocumentRow ReadEDocumentRow(int key, bool isWaybill = false);
