// The e-document that belongs to a document.
#pragma once
#include "module/invoice/document/document.h"
struct TCariMas;
struct PARAM;
enum TEBelge : uint8_t { ebEFatura, ebEArsiv, ebEIrsaliye, ebEMustahsil, ebYok, ebPortal };

// E-invoice record exists
bool IsEfaturaRecord(
    const TGnlFatNo& No, const TCariKodu& CariKod, TAltFat AltFat, bool TabloKullan, const TCariKodu& CariKod2);
// E-waybill record
bool IsEIrsaliyeRecord(
    const TGnlFatNo& No, const TCariKodu& CariKod, TAltFat AltFat, const QString& IrsTipi, const TCariKodu& CariKod2);
bool AreEIrsaliyeRecords(  // some of them
    const QStringList& Numbers, const TCariKodu& CariKod, TAltFat AltFat, const QString& IrsTipi,
    const TCariKodu& CariKod2);
bool IsEArsivRecord(const TGnlFatNo& No, TAltFat AltFat, bool Tip1Haric);  // e-archive record
// Why no new document may have the number: that of an e-archive invoice, or of a refused e-document, whose own may be
// deleted since. 0: it may.
int NumberTakenMessage(TAltFat kind, const TGnlFatNo& number);
bool IsEArsivDocument(const TGnlFat& Fat);  // will be an e-archive invoice
TEBelge GetEBelge(const TGnlFat& Fat);      // 0 e-invoice, 1 e-archive, 2 e-waybill, 4 none, 5 portal
// E-document series
bool IsEfatSeri(const PARAM& Prm, const TGnlFatNo& No, const QStringList* Seriler, bool EArsiv, bool IkinciTur,
    bool Ihracat, bool IhracatKisayoluYok);
bool IsEIrsSeri(const TGnlFatNo& No, const QStringList* Seriler);  // e-waybill series
bool IsEIrsYanitSeri(const QString& No);                           // answer series
void GetEIrsYanitSeri(QString& Seri);                              // first of them
void GetDocumentSeri(const PARAM& Prm, QString& Seri);             // `EFATBIRIMKOD`
bool IsIhracatKayitli(const TGnlFat& Fat);                         // export sales waybill under e-export
int ProposedExemptionCode(const TGnlFat& fat);                     // of a sale with goods that bear no VAT
int MissingExemptionCode(const TGnlFat& fat);                      // that it has to name yet; 0: none
bool HasNeedlessExemptionCode(const TGnlFat& fat);                 // the usual one, and all bears VAT
void SetExemptionCode(TGnlFat& fat, int code);                     // on each line
bool IsIhracatSiparisKayitli(const TGnlFat& Fat);                  // such an order
bool FiktifEfatStokVar(const TGnlFat& Fat);                        // placeholder stock on a line
// Its supplier has counted the goods of the line, whatever they are called here.
bool CameWithEDocument(const TGnlFat& purchase, const TGnlKalem& line);
// He has said what it costs, too.
bool CameWithEInvoice(const TGnlFat& purchase, const TGnlKalem& line);
// What the supplier asks for in the e-invoice that a purchase stands for, and what the purchase comes to in that
// currency. None: there is no e-invoice, or the purchase is in another one.
struct TAskedTotal {
    double asked = 0, owed = 0;
    int currency = 0;  // 0: lira
};
std::optional<TAskedTotal> AskedByEInvoice(const TGnlFat& purchase);
// The supplier has counted the goods of a line in a unit that their card lacked, and nobody has settled it.
bool WaitsForUnit(const TGnlFat& purchase, const TGnlKalem& line);
bool HasUnknownGoods(const TGnlFat& stored);  // that, or goods without their size
// The first such line of an unfinished purchase, whose lines are read. -1: none.
int LineWithUnknownGoods(const TGnlFat& purchase, bool sizesOnly = false);
bool EfatYanitVar(const QString& YanitNo);                                           // answer exists
bool EfatYanitDurum(const TGnlFatNo& No, const TCariKodu& CariKod, TAltFat AltFat);  // answer in state 1
int GetEfatZarfDurum(const TGnlFatNo& No, TAltFat AltFat);                           // envelope state 0 to 2
int UnsentMessage(
    const TGnlFatNo& waybill, const PARAM& prm);  // what keeps an e-waybill from being invoiced; 0: nothing
bool GibNoEfaturadaVar(TAltFat AltFat, const QString& GibNo);             // official number taken by an e-document
bool GetEfatCariTarih(const TCariKodu& CariKod, const QDateTime& Tarih);  // registered customer
bool GetEfatCariTarih(const TCariMas& Cari, const QDateTime& Tarih);      // also a passer-by, by his tax number
bool GetEfatVergiTarih(const QString& VergiNo, const QDateTime& Tarih);   // registered tax number
// Answer to an e-waybill: K accepted, P in part, R refused or not answered yet
void GetEIrsDurum(const TGnlFatNo& No, const TCariKodu& CariKod, QString& Durum);
// Answer for a line
void GetEIrsYanitKalemDurum(const TGnlFatNo& No, const TCariKodu& CariKod, int KN, QString& Durum);
// What it says against an invoice, of the whole or of a line: 5225 refused, 5226 (a question) accepted in part; 0:
// nothing. Goods that were refused are never invoiced; a company may also wait for the answer (IRSKABUL).
int AnswerMessage(const TGnlFatNo& waybill, const TCariKodu& customer, const PARAM& prm, int line = 0);
// The same for whoever asks about many lines of a waybill: it is read once.
class TAnswerMessages {
public:
    TAnswerMessages(const TGnlFatNo& waybill, const TCariKodu& customer, const PARAM& prm);
    int Of(int line) const { return ofLines.value(line, ofWhole); }

private:
    int ofWhole;
    QHash<int, int> ofLines;
};
bool IsEfatIhracatSeri(const QString& Seri);                            // export series of e-invoices
bool CheckEArchiveSeries(const QString& Seri);                          // e-archive series of the branch
bool EfatZarfsizKayitVar(const TGnlFatNo& No, TAltFat AltFat);          // on its way, not in an envelope yet
bool EArsivKaydiMevcut(const TGnlFatNo& No, const TCariKodu& CariKod);  // waits for its e-archive report
int GetEnvelopeKey(const QString& ZarfId);                              // row key of an envelope, 0 = none
