// Movements on the current accounts of customers, and the accounts that these movements are posted to.
#pragma once
#include "module/invoice/document/document.h"

struct TCariHareketRecord {  // in the order in which the procedure takes them
    TCariKodu CARI_KOD;
    QDateTime TARIH, VADE_TARIHI;
    TText<15> BELGE_NO;
    TText<50> ACIKLAMA;
    QChar HKA = 'A';
    double BORC = 0, ALACAK = 0;  // debit and credit in local currency
    int DOVIZ_TURU = 0;           // 0 is local currency
    double DOVIZ_TUTAR = 0;
    QChar RAPOR_KODU, C_YEDEK1;
    QChar HAREKET_TURU;  // B invoice, C return, D payment of a cash invoice, K voucher, E to H cheques and notes
    int SUBE_KODU = 0;
    double MIKTAR = 0, F_YEDEK1 = 0;
    int ODEME_GUNU = 0;
    TText<8> PLASIYER_KODU;
    TText<50> ENT_REF_KEY;  // of the record behind it
    TText<15> RAPOR_KODU2;
    int INC_KEY_NUMBER = 0;  // to change or delete one row
    QChar Islem = 'I';       // I insert, U update, D delete
    TText<15> PROJE_KODU;
    QChar ONAYTIPI;
    int ONAYNUM = 0, BAGLANTI_NO = 0;
};

void CariHareketParametreleri(TKSPCall& Call, const TCariHareketRecord& Hareket);  // sets procedure and parameters
int CaharDbOpCalistir(TKSPCall& Call);                                             // the key of a new row, else -1
// Rounds the amounts in the record. False: the customer is locked for the program, and KilitliCariKod names him
bool CariHareketKaydet(TCariHareketRecord& Hareket, QString& KilitliCariKod, int& YeniIncKey, bool LogYaz);

enum class TCariPay { Toplam, Net, Kdv };  // taxes may be owed apart from the rest
// a line's part of what is owed: by it projects are divided
long double KalemCariTutari(const TGnlFat& Fat, const TGnlKalem& Kalem, TCariPay Pay);

QString BelgeCariHesabi(TGnlFat& Fat);  // where a document and its payment stand in the ledger; empty: nowhere
// ledger account of a customer's side; empty: none
void GetCariHesapKodlari(const TCariKodu& CariKod, int BaglantiNo, QString& Hesap);
bool GetCariTipDovizTipi(QChar& CariTip, int& DovizTipi, const TCariKodu& CariKod);  // buyers are A, sellers S
bool GetCariDovizBilgi(const TCariKodu& CariKod, QString& DovizliMi, int& DovizTipi);
// the last two characters become the month
void AyliHesapKodu(const QString& Kod, QString& Sonuc, const QDateTime& Tarih);
