// Turkish IBANs: "TR", two check digits, five digits of the bank, a spare one, and sixteen of the account.
#pragma once
#include <QString>

QString IBANBankPart(const QString& IBAN);  // cut from whatever the text holds
QString IBANAccountPart(const QString& IBAN);
QString RemoveIBANSpaces(const QString& Text);

bool IBANCountryIsAlpha(const QString& IBAN);
bool IBANCheckChars(const QString& IBAN);    // digits and capitals; names the first other character to the user
bool IBANCheckMod97(const QString& IBAN);    // ISO 13616; tells the user when it fails
bool IBANIsValid(const QString& Text);       // all three; an empty text is valid
bool IBANIsAcceptable(const QString& Text);  // only Turkish ones are checked

struct TBankaAdiEngine {  // the central bank's names of banks, read once a company
    static inline const QString NotFound = "NotFound";
    static QString FindIt(const QString& BankaKodu);
};
QString NormalizeIBANBankCode(const QString& BankPart);  // "00062" is the bank "0062"
QString IBANBankName(const QString& BankPart);           // by either form of the code; empty: not in the list

inline const QString IBAN_TCMB_NOT_FOUND = "IBAN_TCMB_NOT_FOUND";
// The record's own code where the IBAN agrees with it, else the IBAN's; the marker for a bank that is not in the list.
QString IBANBankCodeMatch(const QString& BankPart, const QString& BankaKodu);
