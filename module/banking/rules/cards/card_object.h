// A payment that goes with a document, or a receipt of the cash register: KKKayitlariOlustur makes its rows in memory
// and raises when something is not defined, KKHesaplaraIsle writes and posts them inside the caller's transaction,
// KKIptal takes them back. Locks: the customer (by the caller), cash registers, cards of the company, the voucher.
#pragma once
#include "module/banking/rules/cards/card_records.h"
#include "module/invoice/posting/ledger/voucher_rows.h"
#include <set>
#include <span>
class CachedRows;

class TKKObject {
public:
    TKrediObjInputRec FInputRec;
    std::vector<TTahsilatList> FInputList;
    bool FaturaCariyeYaz = false;      // the customer's account shows the payment of an invoice too
    bool AlisIadeBosGecilsin = false;  // a purchase return may go without any
    bool Kayitli = false;              // the invoice, as it was opened, is paid so, whatever the company asks by now

    void KKKayitlariOlustur(bool FirmaKK);               // FirmaKK: paid by the company, in cash or with its cards
    void IadeNoGuncelle(int SourceID, int FirmaIncKey);  // the rows of a way to pay name their refund
    void KKHesaplaraIsle(bool YeniBelgeMi, bool FirmaKK, bool IadeFirmaKK);
    void KKIptal(bool FirmaKK, bool IadeFirmaKK);
    // After the commit. The movement of an invoice is closed by those of its payment; what a receipt closes is chosen
    // by the user.
    void OzelHesapKapatmaIslemleri();
    void Yenile();
    QString CariMuhasebeKodu() const;  // the ledger account of the customer, as cards and settings say today

    const std::vector<TKasaSatiri>& Kasa() const { return cash; }
    const std::vector<TCariSatiri>& Cari() const { return customer; }
    const std::vector<TBnkHesTraRec>& Banka() const { return bank; }
    const std::vector<Enteg_rec>& Muhasebe() const { return ledger; }
    const TFisNo& Voucher() const { return voucher; }  // of a receipt; no number where vouchers are made later
private:
    friend void KartHareketleriniGeriAl(const QString& Entegrefkey);
    enum TDbRecordTbl : uint8_t { droKasa, droCahar, droBnkHesTra, droMuhagec };
    enum class TSide : uint8_t { Cash, Bank, Customer, Deduction };  // of a ledger line
    struct TFirmaKarti {
        QString Kod;  // of an additional card its main card
        int KesimGunu = 0;
        QString Personel;
        bool LimitKontrol = false;
        double Limit = 0;
    };
    struct TCardAccount {  // where the instalments of a way to pay stand, and when they are due
        QString code, ledgerAccount;
        int currency = 0;
        std::vector<QDateTime> due;
    };
    struct TLedgerAmount {
        int source;  // the way to pay
        QString account;
        double debit;  // a credit is below 0
        int currency;
        double foreign;
    };
    struct TCashMove {
        QString code;
        QChar io;
        QDateTime date;
        bool operator<(const TCashMove& b) const { return std::tie(code, io, date) < std::tie(b.code, b.io, b.date); }
    };

    bool IsFatura() const { return FInputRec.KaynakMdl == kmFatura; }
    const TTahsilatList& Line(int index) const { return FInputList.at(size_t(index)); }
    int LineCount() const { return int(FInputList.size()); }
    // Money leaves with a payment and with the return of a sale; a negative amount goes the other way.
    bool GoesOut(const TTahsilatList& line) const { return (FInputRec.IadeMi != company) != (line.Tutar < 0); }
    QString RegisterOf(const TTahsilatList& line) const
    {
        return line.KasaKod.isEmpty() ? FInputRec.KsKodu : line.KasaKod;
    }

    // card_object.cpp
    QString AciklamaOlustur(const TTahsilatList& line, TDbRecordTbl table, const QString& extra = {},
        std::initializer_list<uint8_t> ledgerKinds = {}) const;
    QString OwnText(uint8_t kind, const QString& text) const;
    void MakeCash();
    void MakeCustomer();
    void SetCurrency(TCariHareketRecord& movement, const TTahsilatList& line, const CachedRows& card) const;
    QDateTime OrtalamaVade() const;
    // card_bank_rows.cpp
    void MakeBank();
    TCardAccount CompanyCardAccount(int index);
    TCardAccount ContractAccount(const TTahsilatList& line) const;
    std::vector<TBnkHesTraRec> Instalments(int index, const TCardAccount& account) const;
    void AddWithDeductions(const TTahsilatList& line, const std::vector<TBnkHesTraRec>& instalments);
    // card_ledger_rows.cpp
    void MakeLedger();
    Enteg_rec LedgerLine(TSide side, const TLedgerAmount& amount, const QString& extra = {}) const;
    QString LedgerSource(const TTahsilatList& line) const;
    QString LedgerText(TSide side, const TTahsilatList& line, const QString& extra) const;
    void NameDocument(Enteg_rec& line) const;
    void AddDeductionLines();
    // card_posting.cpp
    void TakeBack();
    void TakeBackCash();
    void TakeBackBank();
    QString CustomerRows() const;  // that stand under the key
    void KeepAsBooked(const TTahsilatList& line, std::span<TBnkHesTraRec> rows) const;
    std::vector<int> SettledInstalments() const;
    void WriteCash();
    void CheckCashLimits();
    void WriteCustomer(bool isNew);
    std::vector<int> WriteBank();  // the keys of the instalments
    void PostLedger(bool isNew);
    // card_statements.cpp
    void WriteStatements(const std::vector<int>& movements);
    void CheckCardLimits() const;

    bool company = false;            // FirmaKK
    bool KrediKasaIslensin = false;  // collections by card go through the cash register, not the bank
    QString customerName;
    std::vector<TKasaSatiri> cash;
    std::vector<TCariSatiri> customer;
    std::vector<TBnkHesTraRec> bank;
    std::vector<Enteg_rec> ledger;
    std::map<int, TFirmaKarti> companyCards;  // by way to pay
    std::set<TCashMove> cashMoves;            // whose limits are still to be checked
    std::vector<int> written;                 // keys of the customer's new rows, in their order
    TFisNo voucher;
};

void KartHareketleriniGeriAl(const QString& Entegrefkey);  // of a document; its ways to pay stay as they were typed
