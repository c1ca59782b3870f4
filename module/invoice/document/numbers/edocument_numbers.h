// Official numbers of e-documents.
#pragma once
#include "module/invoice/document/document.h"
#include "platform/database/connection.h"
struct TCariMas;
struct PARAM;

// Last or next e-number
void GetLastEfatNo(TXQuery& q, const QString& Seri, TAltFat AltFat, TGnlFatNo& No, bool Artir);
// Stores it
bool UpdateEfatNo(TXQuery& q, const QString& Seri, TAltFat AltFat, const TGnlFatNo& No);
// Of the kind: the number belongs to a series of e-documents, too.
bool NumberedAsEDocument(TGnlFat& fat, TAltFat kind);
bool UpdateEfatNoTek(const QString& Seri, TAltFat AltFat, const TGnlFatNo& No);  // with its own query
int GetEfatNoSubeKodu();  // branch that the last numbers stand under
// Last or next number of an answer; in another year than the given number's, of that year
void GetEIrsYanitNo(const QString& Seri, bool Artir, const QString& Referans, QString& No);
bool UpdateEIrsYanitNo(TXQuery& q, const QString& Seri, TAltFat AltFat, const QString& No);
struct TEIrsaliyeYanitKalemObj {  // what was received of a line
    int FSiraNo = 0;
    QString FStokKod, FStokAdi;
    double FIrsaliyeMiktar = 0, FRejectedQuantity = 0, FShortQuantity = 0, FOverSupplyQuantity = 0,
           FReceivedQuantity = 0;
    QString FIrsaliyeOlcuBr, FRejectedQuantityOlcuBr, FShortQuantityOlcuBr, FOverSupplayQuantityOlcuBr,
        FReceivedQuantityOlcuBr;
    QString FKalemAciklama;
    int FDurum = 0;  // 0 accepted, 1 refused, 3 in part
};
void InsertEIrsYanitKalem(const QString& YanitId, const std::vector<TEIrsaliyeYanitKalemObj>& Kalemler);
// Ties the e-record to the document. Irsaliyeler: WaybillsBeside of the purchase, where they are held already.
void UpdateEfaturaNo(TGnlFat& Fat, const std::optional<QStringList>& Irsaliyeler = {});
void ReleaseEfaturaRecord(TGnlFat& Fat);          // unties it
void ReleaseRenumberedRecord(TGnlFat& document);  // where the document has got another official number
// E-invoice number
void GibFatIrsNoKontrol(
    const TGnlFatNo& No, const QString& Seri, bool Acik, QString& Sonuc, bool SeriTuret, const QDateTime& Tarih);
// E-archive number
void GibFatIrsNoYilKontrol(const TGnlFatNo& No, const QString& Seri, bool Acik, QString& Sonuc, const QDateTime& Tarih);
// Number with the year
void GibNoYilSonuKontrol(const TGnlFatNo& No, QString& Sonuc, const QDateTime& Tarih);
// Official number of a document. Of a passer-by his document says who he is: he has no card.
void GetGibFatIrsNo(TAltFat AltFat, const PARAM& Prm, const TCariMas& Cari, QString& Sonuc, bool NoKalsin,
    TIhrIthTip IhrTipi, TFatTip Tipi, const TGnlFatNo& No, const QDateTime& Tarih);
// Used by another invoice or waybill; the document's own number excepts its row
bool GibFatIrsNoVar(TAltFat AltFat, const QString& GibNo, bool Ihracat, const TGnlFatNo& KendiNo = {});
bool GibNoKullanilmis(TAltFat AltFat, const QString& GibNo, bool Atla);  // used by another e-waybill
// Whether another document has the official number of a new one: has rows then. None where nobody asks.
std::optional<db::Bound> OfficialNumberQuestion(const TUstBilgiler& Ust, const TFlagler& Flagler);
// Number is under e-number checks
bool EfatNumaraKontrol(TAltFat AltFat, const PARAM& Prm, const TCariMas& Cari, TIhrIthTip IhrTipi, TFatTip Tipi,
    const TGnlFatNo& No, const QDateTime& Tarih);
QString PurchaseNumberFromEInvoiceId(const QString& officialNumber);  // 16 characters become 15
// That of this supplier's document, or one that is free for it: he begins with number 1 each year.
QString PurchaseNumberFromEInvoiceId(const QString& officialNumber, TAltFat kind, const TCariKodu& supplier);
// What is typed as the number of a new document: an official one, a short one of a series, the letters of one, which
// stand for its next number, or digits.
QString NumberOfNew(const QString& typed, TAltFat kind, const TCariKodu& supplier = {});
// No gap in the series
bool BelgeTarihKontrol(const TGnlFatNo& No, QString& EksikNo, int EBelgeTuru, TAltFat AltFat, const QDateTime& Tarih);
