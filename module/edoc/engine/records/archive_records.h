// Stored e-archive invoices, by their key in TBLEARSIV. Sending, cancelling and asking for states is the facade's.
#pragma once
#include "module/invoice/document/document.h"
#include <optional>

struct TEArsivItem {  // a row of a list
    int fInckeyNo = 0;
    QString fGibFatirsNo, fFatirsNo;
    int fDurum = 0, fResponseCode = 0;
    QString fCariKodu, fCariIsim;
    int fSubeKodu = 0, fTipi = 0;
    QString fTFACode;  // the verification code, for the authority's portal
    int fEArsivTip = 0;
    QDateTime fBelgeTarih;
    QString fUUID;
};

enum TEArsTarFlag { earsTarArs, earsTarFat };  // by the day of recording, or of the invoice
struct TArsivKisit {
    QDateTime beginDate, endDate;
    TEArsTarFlag ConstDate = earsTarArs;
    QString BelgeNo1, BelgeNo2, CariKod1, CariKod2, VergiNo1, VergiNo2;
    bool TumSubeler = false;
};

enum TArchiveSource : int { asFile, asService, asServicePdf };  // TBLEARSIV.EARCHIVESOURCE of a received one

struct TEArchiveDocument {
    QString GIB_FATIRS_NO;
    QByteArray XMLVERI;   // empty where the invoice came as a PDF ...
    QByteArray XMLBYTES;  // ... which is here
};
std::optional<TEArchiveDocument> GetEArchiveDocument(int key);

int FindEArchiveKeyTip1(int key);  // of its cancellation; 0: none
int FindEArchiveKeyTip2(int key);  // of the objection to it
bool IsEArchiveReported(int key);
bool IsEArchivePrinted(int key);
bool EArchiveCertificateFlag();  // drafts are left to the sending service

void DeleteEArchiveRecord(int key);  // raises for one that the service has taken meanwhile
// Cancels the sales invoice of an e-archive invoice that is cancelled; raises with the reason when it cannot.
void DeleteEArchiveSalesInvoice(int key);

std::vector<int> UnfinishedEArchiveKeys(const TArsivKisit& filter);  // sent or waiting, and not yet reported
QString BuildIncomingEArchiveListSQL(const TArsivKisit& filter);     // a row for each line
QString BuildIncomingEArchiveHeaderSQL(const TArsivKisit& filter);   // a row for each invoice

QStringList GetEDocumentSeriesList(bool internet, bool allBranches);  // of e-archive invoices
bool IsEArchiveSeriesNumber(const TGnlFatNo& number, const QStringList& series, bool internet);
