// While a transfer is entered: which codes may stand in it, and the values that follow from those typed.
#pragma once
#include "module/banking/engine/transfers/transfer_record.h"
#include "module/banking/rules/accounts/bank_accounts.h"
#include "module/banking/rules/accounts/daily_rate.h"
#include "module/core/settings/number_settings.h"

// A field may be left empty; a save needs the code.
enum class TKodGerekli : bool { Hayir, Evet };
bool MuhRefKodKontrol(TKodGerekli Gerekli, const QString& Kod);
bool ProjeKoduKontrol(TKodGerekli Gerekli, const QString& Kod);     // always true without projects
bool PlasiyerKoduKontrol(TKodGerekli Gerekli, const QString& Kod);  // ... without salespeople

struct TMuhHesapBilgi {
    QString Kod{}, Isim{};  // the code in the form of the chart; empty where the company posts nothing
    bool RefGerekli = false;
};
std::optional<TMuhHesapBilgi> GetMuhHesapBilgi(TKodGerekli Gerekli, const QString& Kod);  // nothing: refused

struct TBankaSubeIsmi {
    QString Banka, Sube;
};
std::optional<TBankaSubeIsmi> GetTCMBBankaSubeIsmi(const QString& BankaKodu, const QString& SubeKodu);

// Accounts beside the own one: a counterpart is at another bank, for a virman at the same; charges are paid from an
// account of this branch of the company at the own account's branch of the bank.
inline const char* const CurrentAccountKinds = "HESAPTIPI IN (0, 14, 7)";
std::optional<TBankaHesabi> CounterAccount(const QString& Kod, const TBankaHesabi& Hesap, int IslemTipi);
QString WhyNoCounterpart(const QString& Kod, const TBankaHesabi& Hesap, int IslemTipi);  // where it answers none
std::optional<TBankaHesabi> ChargeAccount(const QString& Kod, const TBankaHesabi& Hesap);
QString WhyUnusable(const TBankaHesabi& Hesap);  // locked, or without interest terms; empty: it may be used

double BsmvTutari(double Masraf, int Ondalik);  // the tax on a charge
double BsmvDovizTutari(double DovizMasraf);     // ... in its currency: to the cent, halves to the even one

struct THavaleGirisi {  // what the user chose beside the record's own fields
    int IslemTipi = dtCariHvl;
    bool Gelen = false;
    TDovizKur KarsiKur{};
    TDovizKur HesapKuru{};                      // of the own account
    std::optional<TDovDegisenSaha> Degissin{};  // the value that gives way where amounts and rate disagree
};
// Sides, kinds, currencies and the counterpart's amount; charges that are none are emptied.
// False: the rate is to follow a foreign amount of 0.
[[nodiscard]] bool CompleteTransfer(THavaleKaydi& Kayit, const TBankaHesabi& Hesap, const THavaleGirisi& Giris);
