// The customer who gave a cheque or note.
#pragma once
#include "module/core/sql/questions.h"
#include <optional>

struct TVeren {
    QString Kod, Isim, PlasiyerKodu, MuhKodu;
    int DovizTipi = 0;
    double Bakiye = 0;     // what he owes
    bool Dovizli = false;  // his account is kept in a foreign currency
};
TQuestion<std::optional<TVeren>> VerenQuestion(const QString& CariKod);
std::optional<TVeren> VerenBul(const QString& CariKod);

// True, and the user reads it: the customer is locked for the current program.
bool CariKilitKontrol(const QString& CariKod);
bool AltCariMi(const QString& CariKod);  // the code of a sub-account, which takes no entries

// Somebody on the black list has this name, or one of these numbers. Empty ones do not count.
bool KaraListedeMi(const QString& Isim);
bool KaraListedeMi(const QString& TCKimlikNo, const QString& VergiNo);
