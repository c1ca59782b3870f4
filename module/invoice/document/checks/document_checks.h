// May this document be saved, changed or deleted?
#pragma once
#include "module/invoice/document/document.h"
class TCustomEdit;
struct SqlPiece;

// one end of a link: a document, or a line of it
struct TBelgeUcu {
    TGnlFatNo No;
    TCariKodu CariKod;
    int Tip = 0;
    QDateTime Tarih;
    int Sira = 0, IncKeyNo = 0;
};

// Document exists in the branch
bool CheckDocumentExists(TXQuery& q, TAltFat AltFat, const TGnlFatNo& No, bool Duzelt, const TCariKodu& CariKod);
// Exists anywhere
bool DocumentExists(TXQuery& q, TAltFat AltFat, const TGnlFatNo& No, bool Duzelt, const TCariKodu& CariKod);
bool DepoTransferOnayli(const TGnlFat& Fat);  // approved, or needs no approval
// In a statement on CARISK: what the customer's risk holds of the waybills that become this invoice. They are set aside
// after its own save.
SqlPiece BilledInRisk(const TGnlFat& Fat);
bool FatEkAciklamaDegisti(const TGnlFatEk& Ek1, const TGnlFatEk& Ek2);  // notes differ
bool IadeEslemeKontrol(const TGnlFat& Fat, bool& Bagli);                // bound by payments or return matching
// Currency acceptable
bool FarkliDovizKontrol(TGnlFat& Fat, const TUstBilgiler& Ust, const TGnlKalem& Kalem, bool HataGoster, int DovTip);
bool IsFarkliDovKontYapma(TAltFat AltFat);                         // setting: skip the currency check
bool ExportRefNoVar(const TGnlFat& Fat, const QString& Referans);  // reference used elsewhere
// An invoice may have the line at the price 0: the company allows it, its supplier has sent it so, or somebody has said
// on the waybill that it was a gift. Whoever sends a gift back gets nothing for it.
bool MayCostNothing(const TGnlFat& document, const TGnlKalem& line);
// Sub-code of an order
bool SiparisCAltKodKontrol(TCustomEdit& Edit, TGnlFat& Fat, TXQuery& q, THataForm& Hata);
TFatTipler TypesUnderContract(bool ownSide);     // a contract of the other side takes only returns
QString GetDocumentKeyText(const TGnlFat& Fat);  // key for data locks, as it is stored
void DeleteMuhtelifCari(int Sube, TAltFat AltFat, const TGnlFatNo& No);  // deletes the one-time customer
// Deletes dossier rows
void DeleteExportDossier(const TGnlFatNo& No, const TCariKodu& CariKod, const QString& BelgeKodu, bool Ihracat);
void IhracatDosyasiKopyala(const TGnlFat& Kaynak, const TUstBilgiler& Hedef);  // copies the dossier
// Writes a document link; the stock code may be empty
void BelgeBaglantiEkle(const TBelgeUcu& Kaynak, const TBelgeUcu& Hedef, const QString& StokKodu);
bool YkdvFaturaKullanildi(const TGnlFat& Fat);  // special VAT rows already used
// Attached files: the code of the document's own; those of a line have "_" and its key after it, and a table type of
// their own (0: none)
QString BelgeEvrakKodu(const TUstBilgiler& Ust);
int KalemEvrakTipi(TAltFat AltFat);
void FatFlagJson(const QString& Bayrak, TUstBilgiler& Ust);  // adds a flag to the header's JSON
// An invoice of exported gifts
bool IhrKayitliFaturaVar(const QString& Kod, const TGnlFatNo& No, const TCariKodu& CariKod, const QString& Tip);
bool SiparisHareketVar(int SipKont, const TGnlFatNo& SipNo, TAltFat AltFat);  // returns moved the order line
// Customer has that tax number
bool VergiNoKayitli(const TCariKodu& CariKod, const QString& VergiNo, const QString& TCKimlikNo);
