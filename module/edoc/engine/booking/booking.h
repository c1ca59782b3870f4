// A received e-invoice is booked as a general voucher.
#pragma once
#include "module/edoc/engine/booking/proposal.h"

struct TIhrMasrafDekont {  // the voucher pays an expense of an export
    QString MASRAFKOD, EXPORTREFNO;
    size_t Line = 0;  // the one that was added for it
};

struct TEFaturaDekont {
    int EFaturaKey = 0;  // of TBLEFATURA
    QString SERI_NO, CARI_KODU;
    int DovizTipi = 0;  // of foreign lines that name none
    std::vector<TFaturaDekoTraItem> Lines;
    std::optional<TIhrMasrafDekont> Expense;
};

// Saves and posts the voucher, and links the e-invoice to it: all of it or nothing. Answers the number. Raises
// EKorvanWarning when something is missing, when the e-invoice was booked meanwhile, and when the user may not make
// vouchers on that day. The register of reduced VAT and the printer follow the commit.
int DekontKaydet(TEFaturaDekont voucher);
