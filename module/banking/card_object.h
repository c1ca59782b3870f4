// A payment that goes with a document: KKKayitlariOlustur makes its rows in memory and raises when something is not
// defined, KKHesaplaraIsle writes and posts them inside the caller's transaction, KKIptal takes them back.
#pragma once
#include "module/banking/card_records.h"

class TKKObject {
public:
    TKrediObjInputRec FInputRec;
    std::vector<TTahsilatList> FInputList;
    bool FaturaCariyeYaz = false;      // the customer's account shows the payment too
    bool AlisIadeBosGecilsin = false;  // a purchase return may go without any

    void KKKayitlariOlustur(bool FirmaKK);  // FirmaKK: paid with cards of the company
    void KKHesaplaraIsle(bool YeniBelgeMi, bool FirmaKK, bool IadeFirmaKK);
    void KKIptal(bool FirmaKK, bool IadeFirmaKK);
    void OzelHesapKapatmaIslemleri();  // the movements of an invoice are closed by those of its payment
    void Yenile();

    const std::vector<TKasaSatiri>& Kasa() const { return cash; }
    const std::vector<TCariSatiri>& Cari() const { return customer; }
    const std::vector<TBnkHesTraRec>& Banka() const { return bank; }
    const std::vector<Enteg_rec>& Muhasebe() const { return ledger; }
private:
    friend void KartHareketleriniGeriAl(const QString& Entegrefkey);
    bool IsFatura() const { return FInputRec.KaynakMdl == kmFatura; }
    bool HasCustomer() const { return FInputRec.CKod != "000000000000000"; }
    QString RegisterOf(const TTahsilatList& line) const
    {
        return line.KasaKod.isEmpty() ? FInputRec.KsKodu : line.KasaKod;
    }
    QString Description(const TTahsilatList& line, int table, bool company, const QString& extra = {}) const;
    void MakeCash(bool company);
    void MakeBank(bool company);
    void MakeCustomer(bool company);
    void MakeLedger(bool company);
    void AddDeductions(const TTahsilatList& line, size_t first);
    Enteg_rec LedgerLine(const TTahsilatList& line, bool company, const QString& account, double amount, int currency,
        double foreign, const char* paidBy) const;
    void TakeBack(bool cancel);
    void WriteCash();
    void WriteBank(bool withStatements);
    void WriteStatements();
    bool KeepStatements(const std::vector<int>& movements);
    void PostLedger(bool isNew, bool replaced);

    QString customerName;
    std::vector<TKasaSatiri> cash;
    std::vector<TCariSatiri> customer;
    std::vector<TBnkHesTraRec> bank;
    std::vector<Enteg_rec> ledger;
    QStringList written;  // keys of the customer's rows, in their order
    struct TFirmaKarti {
        QString Kod;
        int KesimGunu = 0;
        QString Personel;
        bool LimitKontrol = false;
        double Limit = 0;
    };
    std::map<int, TFirmaKarti> companyCards;  // by way to pay
};

struct TKayitliOdeme {
    bool Tahsilat = false, Odeme = false;
};
TKayitliOdeme KayitliOdemeVar(const QString& Entegrefkey);  // what is stored, whatever the settings say by now
void KartHareketleriniGeriAl(const QString& Entegrefkey);   // of a document; its ways to pay stay as they were typed
std::vector<TTahsilatList> TahsilatKayitlariOku(const QString& Entegrefkey);
std::vector<TTahsilatList> OdemeKayitlariOku(const QString& Entegrefkey);
// Replaces the ways to pay of a key; the rows' keys go into the list
void TahsilatKayitlariYaz(const QString& Entegrefkey, std::vector<TTahsilatList>& Satirlar);
void OdemeKayitlariYaz(const QString& Entegrefkey, std::vector<TTahsilatList>& Satirlar);
