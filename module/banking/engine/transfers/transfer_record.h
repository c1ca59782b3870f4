// One transfer: a row of BNKLOGTRA with its rows of BNKMSRF. Members are named after their columns.
#pragma once
#include "module/banking/rules/accounts/bank_log.h"
#include "module/core/session/session_state.h"
#include <optional>
#include <vector>
class TDataSet;

struct TMasrafGrubu {      // a charge; one that is not above 0 is none
    QString KorHesKodu{};  // the bank account that pays it
    QChar BA{};            // its side there
    QString MuhKodu{}, MuhRefKod{}, ProjeKodu{};
    double Tutar = 0;
    int DovizTipi = 0;
    double DovizTutar = 0;
    bool Var() const { return Tutar > 0 && !KorHesKodu.isEmpty(); }
};

struct TMasrafSatiri {  // one of several, paid from the own account
    QString MuhKodu{}, MuhRefKod{}, ProjeKodu{};
    int BnkKstIncKeyNo = 0;
    double Tutar = 0;
    int DovizTipi = 0;
    double DovizTutari = 0;
};

struct THavaleKaydi {
    QString ReferansNo{}, KorHesKodu{};
    int IslemTipi = dtCariHvl, YerTipi = dtCari;
    QChar BA{};  // B: it comes into the own account, A: it goes out
    QDateTime BnkOpTarih{}, EffektifTarih{}, VadeTarih{};
    QString DekontNo{}, Yedek1{};
    int Durum = 0;
    double Tutar = 0;
    int DovizTipi = 0;
    double DovizTutar = 0, Kur = 0;
    QString Aciklama{}, KarsiAciklama{}, YevAciklama{};
    QString MuhRefKod{}, ProjeKodu{}, PlasiyerKodu{};
    QString KarsiHesKod{}, KarsiBankaKodu{}, KarsiSubeKodu{}, KarsiBankaHesNo{}, KarsiIBANNo{};
    int KarsiDovizTipi = 0;
    double KarsiDovizTutar = 0;
    TMasrafGrubu GelGid{}, Vergi{}, DigMas{};  // transaction charge, the tax on it (BSMV), other charges
    bool DigMasTutarDus = false;               // the other charges are deducted from the amount
    int MasrafTekCok = 0;                      // 1: it has Masraflar
    std::vector<TMasrafSatiri> Masraflar{};
    QString EntegRefKey{};
    QChar OnayTipi = 'A';
    int OnayNum = 0;
    bool TersKayit = false;
    QString TersReferansNo{}, Yedek3{}, Yedek15{};

    QStringList BankAccounts() const;  // all that it moves
};

inline QChar OtherSide(QChar BA) { return BA == 'B' ? 'A' : 'B'; }
TProgramNo TransferProgram(int IslemTipi);                      // 37/13 for customers, 37/14 between banks, else 37/15
QString TransferTitle(int IslemTipi);                           // of that program
QString TransferKey(int IslemTipi, const QString& ReferansNo);  // ENTEGREFKEY
// Only such a record may be corrected. No virman is, nor a record of another program.
bool IsPostedByThisProgram(const THavaleKaydi& Kayit, int FormTipi);

THavaleKaydi TransferOf(TDataSet& Satir);                             // of the current row, without Masraflar
void PutTransfer(const THavaleKaydi& Kayit, TDataSet& Satir);         // into a row that is being written
std::optional<THavaleKaydi> ReadTransfer(const QString& ReferansNo);  // of the session's branch
// The same once nobody else writes it or the other one of its pair. EKorvanWarning: it is gone
THavaleKaydi LockTransfer(const QString& ReferansNo);
// With its Masraflar. Where its number is taken or names only a series, it gets the next free one, and the key that
// goes with it.
void InsertTransfer(THavaleKaydi& Kayit);
void UpdateTransfer(const THavaleKaydi& Kayit);
