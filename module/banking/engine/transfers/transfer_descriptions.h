// The descriptions that a new transfer is given.
#pragma once
#include "module/banking/rules/accounts/bank_accounts.h"

// Havale within a bank, EFT to another, virman between own accounts. The bank of an IBAN counts beside the typed one.
QString TransferWordOf(
    int IslemTipi, const TBankaHesabi& Hesap, const QString& KarsiBanka, const QString& IBANBanka = {});

struct THavaleAciklamalari {
    QString Aciklama, KarsiAciklama, YevAciklama;
    bool operator==(const THavaleAciklamalari&) const = default;
};
THavaleAciklamalari DefaultDescriptions(
    int IslemTipi, const QString& Word, const TBankaHesabi& Hesap, const QString& DekontNo, const QString& KarsiIsim);
