// Lines of a ledger voucher, as the online provider writes them.
#pragma once
#include "module/invoice/posting/ledger/posting_record.h"

struct TFisSatiri {
    Enteg_rec Kayit;  // its amount is never below 0 here
    bool Borc = true;
    QString HesapIsmi;
    int FirmaDovTip = 0;  // the company's own currency
    double FirmaDovTut = 0;
    bool Yuvarlama = false;  // evens out the voucher
    QString Kaydeden;        // who posted first, and when: of a corrected posting
    QDateTime KayitTarihi;
};

struct TFisNo {
    int Yil = 0, Ay = 0;
    QString No;
    bool operator==(const TFisNo&) const = default;
};

// Credit is positive on lines of the sources "..B", debit on all others.
inline bool IsCreditSource(const QString& MGecDK) { return MGecDK.endsWith('B'); }

TFisSatiri ToVoucherLine(Enteg_rec Satir);  // with its side
// The lines with the amounts that companies keep beside for inflation accounting: what these differ by stands on an
// account for it.
std::vector<TFisSatiri> WithInflationDifferences(std::vector<TFisSatiri> Satirlar);
// The statements that write the lines after the last one of the voucher.
std::vector<db::Bound> VoucherStatements(
    const TFisNo& Fis, int SonSira, const std::vector<TFisSatiri>& Satirlar, const QString& Sube, TDataBaseType Kind);
