// The three documents that answer another one, and their rows in TBLEFATYANIT.
#pragma once
#include "module/edoc/engine/transport/envelope.h"
#include "module/invoice/document/numbers/edocument_numbers.h"

enum TYanitFlag { fgKabul, fgRed, fgParcali };  // accepted, refused, in part

// The answer to a received e-waybill. ObjeDoldur fills it as if everything had arrived.
struct TEIrsaliyeYanitObj {
    TEIrsaliyeYanitObj(const QString& uuid, TYanitFlag flag, const QString& envelopeId)
        : FUUID(uuid), FZarfID(envelopeId), FRed(flag)
    {}
    bool ObjeDoldur();  // false when the e-waybill has no header row

    QString FUUID, FZarfID;
    TYanitFlag FRed;
    int ProfileId = 0;
    QString FIrsaliyeNo;
    QDateTime FIrsaliyeTarih;
    QString FGonderenVKN, FGonderenTCKN, FGonderenUnvan;  // who sent it
    QString FAlanVKN, FAlanTCKN, FAlanCariIsim;           // and we
    QString FYanitNo;                                     // none: the next of the first series for answers
    QDateTime FYanitTarih;                                // none: now
    QString FUstAciklama;
    std::vector<TEIrsaliyeYanitKalemObj> FKalemList;
};
std::vector<TEIrsaliyeYanitKalemObj> WaybillLinesAsAccepted(int documentKey);  // of TBLEFATURA
int ReceiptLineState(const TEIrsaliyeYanitKalemObj& line);                     // 0 accepted, 1 refused, 3 in part

UblNode SystemResponseTo(const TEnvelopeHeader& envelope, int code, const QString& text);
UblNode ApplicationResponseTo(const UblNode& invoice, TYanitFlag flag, const QString& reason);
UblNode ReceiptAdviceTo(const UblNode& waybill, const TEIrsaliyeYanitObj& answer);

// What a receipt advice says of the lines of our waybill; a line that it does not name was accepted.
void ReadReceiptLines(const UblNode& advice, const UblNode& waybill, std::vector<TEIrsaliyeYanitKalemObj>& lines);

struct TResponseRow {
    QString Id, EnvelopeId, Reference;
    int Status = 0;
    QString Letter;      // K, R or P
    int CarrierKey = 0;  // none for a draft
    QByteArray Xml;
    QString Number, Mark;  // YEDEK9 and YEDEK10
    QDate Exported;
};
void InsertResponseRow(const TResponseRow& row);
inline QString ResponseLetter(TYanitFlag flag) { return QChar("KRP"[flag]); }
int ResponseStatusOf(const QString& letter, bool waybill);  // DURUM, while its envelope has not failed
