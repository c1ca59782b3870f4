// The company's bank accounts, and the parameters of the bank module.
#pragma once
#include "module/core/sql/questions.h"
#include <QStringList>

enum TBnkAccType : uint8_t {  // HESAPTIPI
    dtVadesiz,                // demand deposit
    dtVadeli,                 // time deposit
    dtRepo,
    dtTemCek,
    dtTemSen,
    dtTahCek,
    dtTahSen,
    dtRotatif,  // revolving loan
    dtSpot,
    dtIstira,
    dtTemMek,
    dtHarGar,
    dtIthalat,
    dtAval,
    dtKrediKart,  // takes the customers' card payments
    dtTaksitli,
    dtUzunVadeli,
    dtBCek,
    dtBSenet,
    dtFirmaKrediKart,  // a card of the company
    dtFon
};

struct TBankaHesabi {
    QString KorHesKodu, Aciklama;
    int Sube = 0, HesapTipi = dtVadesiz, DovizTipi = 0;
    bool Kilitli = false;
    bool Kapali = false;        // used only after a question
    bool FaizTanimsiz = false;  // FAIZDEGVAR is H
    QString TcmbBankaKodu, TcmbSubeKodu, BankaHesNo, IBANNo;
    QString MuhKodu;          // its ledger account; empty also where that takes no postings
    bool RefGerekli = false;  // lines on it need a reference code
};

class TBankaHesaplari {  // several accounts, read by one statement. Of a code that two branches use, the session's
                         // counts
public:
    TBankaHesaplari() = default;
    explicit TBankaHesaplari(const QStringList& Kodlar, TKorvanBaseDbConnection* Baglanti = nullptr);
    static TQuestion<TBankaHesaplari> Question(const QStringList& Kodlar);
    const TBankaHesabi* Find(const QString& Kod) const;      // null: there is none
    const TBankaHesabi& Unlocked(const QString& Kod) const;  // EKorvanWarning: there is none, or it is locked
private:
    explicit TBankaHesaplari(const CachedRows& rows);
    QHash<QString, TBankaHesabi> accounts;
};
std::optional<TBankaHesabi> ReadBankAccount(const QString& Kod);

QString GetBankaMuhasebeKodu(const QString& Kod);  // empty: the account or its ledger account is missing
QString GetBankaMuhasebeKoduBlokaj(const QString& Kod, bool& RefGerekli);
int GetBankaDovizTipi(const QString& Kod);  // 0 also for a missing account
// Where the ledger keeps reference codes: does an account with this HS_BLKZ need one?
bool NeedsLedgerReference(const QString& HsBlkz);

std::shared_ptr<const CachedRows> BankaGenelParametreleri();  // BNKPARAMGENEL; those of the branch are PRM_BANKA_SUBE

// The file that the user chose last for the instructions of a program, single or in bulk.
QString GetBankaSablon(int ModulNo, int ProgramNo, bool Toplu, bool Dovizli = false);
void SetBankaSablon(int ModulNo, int ProgramNo, const QString& Sablon, bool Toplu, bool Dovizli = false);

double MutlakYuvarla(int Ondalik, double Deger);  // rounded, without its sign
