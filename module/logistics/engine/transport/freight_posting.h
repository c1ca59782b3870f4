// Posts what a transport costs: spread over the goods that it carried, and paid out of a cash register or owed to its
// carrier. Documents, ledger and the costs of the stocks take the same rounded shares.
//     auto posting = TEntegrasyonFactory::GetEntegrasyonEngine(etKasa);      fill its members
//     posting->AskApprovalPath();                                            may ask the user: before the transaction
//     ...                                                        the transaction begins, and locks the transport
//     posting->PrepareData();
//     ...                                                        an earlier posting of the transport is taken back
//     posting->DoEntegrasyon();                                              row.ENTEGREFKEY = posting->EntegRefKey
// Every failure is raised, and the caller rolls back.
#pragma once
#include <QDateTime>
#include <array>
#include <memory>
#include <vector>

enum class TDagitimTip : uint8_t {
    dtTutar,
    dtMiktar,
    dtAdet
};  // shares by amount, by weight, or the same for each line
enum TEntegrasyonTip : uint8_t { etKasa, etDekont };

// Columns of STMUHDETAY that may hold the expense account of a stock, in the order in which users are offered them.
inline constexpr std::array GiderHesapKolonlari{"ALIS_HESABI", "SATISTAN_IADE", "SATIS_HESABI", "ALISTAN_IADE",
    "SATIS_DIGER_1", "SATIS_DIGER_2", "SATIS_DIGER_3", "SATIS_DIGER_4", "SATIS_DIGER_5", "SATIS_DIGER_6",
    "SATIS_DIGER_7", "SATIS_DIGER_8"};
// What it costs to bring goods here belongs to them. What it costs to bring them to a customer is an expense.
int UsualExpenseAccount(const QString& transport);  // place in GiderHesapKolonlari

struct gider_kalemi {  // a stock movement that the transport carried, with its share of the cost
    QString kod;       // expense account of its stock
    QString referans, proje_kodu;
    double Tutar = 0, dovtut = 0;
    double miktar = 0;  // its weight
    QString StokKodu, BelgeNo;
    int SubeKodu = 0, DepoKodu = 0;  // where the goods are now, maybe in another branch
    bool Gitti = false;              // delivered: what is left in stock costs as much as before
};

class TNakliyeBaseEntegrasyon {
public:
    virtual ~TNakliyeBaseEntegrasyon() = default;
    QString FisNo;            // the transport's number
    QDateTime Tarih;          // its date is that of all postings
    QChar GirisCikis;         // G or C
    int GelirGiderHesap = 0;  // place in GiderHesapKolonlari
    TDagitimTip DagitimTip = TDagitimTip::dtTutar;
    double Tutar = 0;   // its whole cost
    int DovizTipi = 0;  // 0: local currency, and the next two do not count
    double DovizTutar = 0, Kur = 0;
    QString Caption;  // of the calling form, for the ledger

    virtual void AskApprovalPath() {}
    // Reads what the transport carries, distributes the cost over it, and takes the locks that precede an earlier
    // posting's.
    virtual void PrepareData();
    virtual void DoEntegrasyon() = 0;
    QString EntegRefKey;  // made by DoEntegrasyon: every posted row has it
    const std::vector<gider_kalemi>& GiderKalemleri() const { return FGiderKalemleri; }
protected:
    virtual QString GetKalemAciklama(const gider_kalemi& line) const;
    QString OwnText(uint8_t kind, const QString& text) const;  // the company's own words for a posting
    void WriteStockCosts() const;
    double RoundAmount(long double amount) const;
    double RoundForeign(long double amount) const;
    std::vector<gider_kalemi> FGiderKalemleri;
    QString ProjeKodu, PlasiyerKodu;  // the first ones among the documents
private:
    void ReadDocuments();
    std::vector<double> ReadMovements();
    mutable std::shared_ptr<class TXQuery> AckQ;  // what those words are asked with: a transport without a row
};

class TKasaEntegrasyon : public TNakliyeBaseEntegrasyon {  // KASA
public:
    QString KasaKod;
    void AskApprovalPath() override;
    void PrepareData() override;
    void DoEntegrasyon() override;
private:
    void FillCashRow(TXQuery& cash) const;
    void PostToLedger(TXQuery& cash, int approval) const;
    QString approvalPath;
};

struct TNakliyeMaliyeti {  // a part of the cost, net of VAT
    double Tutar = 0, DovTutar = 0;
    QString TevKod;  // withholding code; empty: none
};

class TDekontEntegrasyon : public TNakliyeBaseEntegrasyon {  // a general voucher of the series FT
public:
    QString CariKod;  // the carrier
    double KDVOran = 0;
    QString Hesapkodu;  // of the VAT; may be empty where there is none
    QDateTime VadeTarihi;
    std::array<TNakliyeMaliyeti, 5> Maliyetler;  // the transport itself, and extra costs 1 to 4
    void PrepareData() override;
    void DoEntegrasyon() override;
    int DekontNo = 0;  // taken by PrepareData
private:
    struct TAmount {
        double local = 0, foreign = 0;
    };
    struct TWithheld {
        QString account;
        TAmount amount;
    };
    QString GetKalemAciklama(const gider_kalemi& line) const override;
    void Calculate();
    void WriteVoucher() const;
    void PostToCarrier() const;
    void PostToLedger() const;
    TAmount vat, carrier;
    QString carrierAccount;  // empty: the company does not post to the ledger
    std::vector<TWithheld> withheld;
};

struct TEntegrasyonFactory {
    static std::unique_ptr<TNakliyeBaseEntegrasyon> GetEntegrasyonEngine(TEntegrasyonTip type);
};
