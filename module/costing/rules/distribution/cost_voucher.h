// The voucher that spreads costs over stock movements. Each of its costs, the line of an expense invoice or an amount
// that somebody typed, has movements of its own. Read, fill and spread it here (cost_lists.h, cost_spreading.h), then
// save it.
#pragma once
#include "module/costing/rules/distribution/service_movement.h"
#include "module/invoice/document/kinds.h"
#include <functional>

enum TDagitimTipi : uint8_t { dtMiktar, dtTutar, dtMiktarXAgirlik, dtMiktarXTutar, dtSecilmedi = 255 };
enum TSerbestBelgeTipi : uint8_t { dtAlis, dtSatis };

class TMaliyetFisSthar {  // a movement that can bear a share
public:
    THizmetSthar HizmetSthar;  // returns are deducted from its quantity or net amount, here alone
    int StharIncKeyNo = 0;
    bool DagitimYapilacak = true;   // false: listed, but its share is 0
    bool IadeLIFO = false;          // read back: returns had been deducted,
    double DagitimaEsasTutMik = 0;  // ... and this quantity or net amount was left
    double Tutar() const { return DagitimYapilacak ? share : 0; }
    void SetTutar(double value) { share = DagitimYapilacak ? value : 0; }
private:
    double share = 0;
};

struct TMaliyetFisTra {          // a cost
    THizmetSthar HizmetSthar;    // the expense line; empty for a typed cost
    int IncKeyNo = 0;            // its own key, once it is stored
    int StharIncKeyNo = 0;       // 0: typed
    int SiraNo = 0;              // place in a voucher that was read; who types costs numbers them
    double Tutar = 0;            // to be spread
    double DagitilanMasraf = 0;  // what vouchers spread of the expense already
    TDagitimTipi DagitimTipi = dtSecilmedi;
    TSerbestBelgeTipi SerbestBelgeTipi = dtAlis;  // of a typed cost, with its document and customer
    QString SerbestBelgeNo, SerbestCariKodu;
    bool IadeLIFO = false;  // returns are deducted (premium_returns.h)
    std::vector<TMaliyetFisSthar> Hareketler;

    TMaliyetFisSthar* FindByStharIncKeyNo(int key);  // null: there is none
    void DeleteItemByStharIncKeyNo(int key);
    double KalemlerToplamBrutTutari() const;
    double KalemlerToplamNetTutari() const;
    double KalemlerToplamDagitilacakTutari() const;  // of the shares without their signs
};

class TMaliyetFisMas {
public:
    int InckeyNo = 0;
    QString FisNo;
    QDateTime Tarih;
    int DagitimId = 0;            // key of the distribution key; 0: none
    bool SerbestDagitim = false;  // its costs were typed
    QDateTime KayitTarihi;        // when it was saved
    std::vector<TMaliyetFisTra> Masraflar;

    // The caller's wishes
    int TutarOndalik = 2;             // amounts are compared with so many decimals
    bool AccountIntegration = false;  // the costs move in the ledger, too
    QString ModulChoice;              // names the program there
    std::function<void(const TMaliyetFisMas&)> OnAfterSave;

    TMaliyetFisTra* FindBySiraNo(int place);  // null: there is none
    TMaliyetFisTra* FindByStharIncKeyNo(int key);
    void DeleteItemBySiraNo(int place);
    void DeleteItemByStharIncKeyNo(int key);
    bool EslestirilenMasrafVarMi() const;  // some cost has movements
    // -1 where goods come in and the cost belongs to a sale, or the reverse: such a share lowers the price
    int GetCoefficient(const TMaliyetFisTra& cost, const TMaliyetFisSthar& movement) const;

    static bool FisNoExists(const QString& number);
    // In place of what is here. Without such a voucher the costs go, the header stays, and the answer is false.
    bool ReadByFisNo(const QString& number);

    // All or nothing, under a lock: number, costs, shares, ledger. The number may become another one. A refusal is an
    // EKorvanWarning and changes nothing here, so that the voucher can be mended and saved again.
    void Save();
    // With its shares, and with the ledger postings that were made for it.
    void DeleteByFisNo(const QString& number);
    void Replace();  // the stored one, by this, which was read from it

    // The key of its postings
    static QString GetEntegRefKey(
        const QString& number, int dagitimId, const QDateTime& kayitTarihi, const QDateTime& tarih);
private:
    void CheckRemainingCosts() const;
    int InsertHeader(const QString& number, const QDateTime& moment) const;
    std::vector<int> InsertCosts(int header) const;
    void InsertShares(const std::vector<int>& costs, const QDateTime& moment) const;
    bool PostsToLedger() const;
    void PostToLedger(const QString& entegRefKey) const;
    void TakeBackLedger(const QString& entegRefKey, const QString& number, const QDateTime& day) const;
};
