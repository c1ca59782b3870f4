// The lines of a general voucher as a received e-invoice proposes them: the supplier, an expense and its VAT for each
// rate, other taxes, and what is left. Accounts that only the user knows are empty.
#pragma once
#include "module/banking/rules/vouchers/voucher_line.h"

struct TFaturaDekoTraItem : TDekotraItem {
    QString HesapAdi{};  // what the account is called
};

struct TVoucherProposal {
    int EFaturaKey = 0;  // of TBLEFATURA; 0: the e-invoice is gone
    QString GibNo;
    QDateTime Tarih;
    int DovizTipi = 0;  // of the invoice; no line names it
    std::vector<TFaturaDekoTraItem> Lines;
};

// The key is that of TBLEFATMAS. Without due days those of the supplier's card count.
TVoucherProposal EFaturadanSatirlariOlustur(int headerKey, int dueDays);
