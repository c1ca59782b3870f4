// A ledger posting has as much on one side as on the other.
#pragma once
#include "module/invoice/posting/ledger/voucher_rows.h"
class TKorvanBaseDbConnection;

struct TDengeKurali {                  // as the company's ledger parameters say
    QString BorcHesabi, AlacakHesabi;  // rounding accounts
    double EnCok = 0;                  // largest difference that is evened out
    bool SatiraEkle = false;           // added to an existing line, not a line of its own
    QStringList Maskeler;              // accounts of that line, the first match counts; "60_" and "60%" are patterns
};
TDengeKurali ReadBalanceRule();

enum class TDenge : uint8_t { Denk, Denklesti, FarkBuyuk };
// Evens out the two sides. The difference stays with its posting, so that both are taken back together. EKorvanWarning:
// no account or line for it.
TDenge BalanceVoucher(std::vector<TFisSatiri>& Satirlar, const TDengeKurali& Kural, int Ondalik);
// debit less credit
double VoucherDifference(const std::vector<TFisSatiri>& Satirlar, int Ondalik, double* Doviz = nullptr);

// As the company has it: the other side of cash is its register, elsewhere only rounding is evened out. EKorvanWarning:
// more is missing than that.
void AddBalancingLine(std::vector<TFisSatiri>& lines, TKorvanBaseDbConnection& ledger);
