// What closes what on a customer's account, in which currency, and the pairs of a debit and a credit that say so. Each
// call is whole or absent.
#pragma once
#include "platform/base/errors.h"
#include <QString>
#include <vector>

struct TClosingPair {
    int BorcNo = 0, AlacakNo = 0;
    double Tutar = 0, TutarAlacak = 0;  // closed of the debit and of the credit, each in its currency
    double KurBorc = 0, KurAlacak = 0;  // where the currencies differ
    bool operator==(const TClosingPair&) const = default;
};

struct EOpenItemsChanged : EKorvanWarning {  // a row is gone, or has less open than it had when it was listed
    using EKorvanWarning::EKorvanWarning;
};
void SaveClosings(const std::vector<TClosingPair>& pairs);  // a pair that exists already grows

struct TPaidMovement {
    int Movement = 0;
    std::vector<int> Payments{};  // that came with it
};
// Each movement is closed by its payments, as far as both are open. Where the currencies differ, each gives what the
// same lira are worth in its own.
void CloseByPayments(const std::vector<TPaidMovement>& documents);

// A row counts in its own currency where the customer's account is kept so, else in lira. SQL over TBLCAHAR CAHAR and
// the customer's card C.
inline constexpr const char* kForeignMovement = "C.DOVIZLIMI = 'E' And CAHAR.DOVIZ_TURU <> 0";
QString OpenItemAmount(bool debit);
int OpenItemDecimals();  // the user's for amounts, and never too few for a kuruş
