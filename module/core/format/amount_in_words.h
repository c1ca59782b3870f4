// Amounts in words, as cheques, notes and transfer orders carry them. The words of a number stand together without
// blanks.
#pragma once
#include <QString>

// In Turkish, or in Azerbaijani where that is the session's language: 12,05 gives "ONİKİ,BEŞ". Without decimals the
// amount is rounded.
QString YaziIleParaTr(int decimals, double amount);
// "TwelveThousandHundred"; 0 gives an empty text. A fraction without decimals is read digit by digit:
// "Twelve.ZeroFive".
QString YaziIleParaEn(bool withFraction, int decimals, double amount);
// Turkish, with the names of the currency and its hundredth: "ONİKİ TL ELLİ Kr"; a whole amount ends with a blank.
QString YaziIleParaWithFraction(double amount);
