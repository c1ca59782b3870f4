// The VAT summary (KDV icmali): base, VAT and withholding by rate, as the invoices were saved.
#pragma once
#include <QDateTime>
#include <array>
#include <map>
#include <vector>

struct TKdvIcmalSecenekleri {
    QDateTime Bas_Trh, Bit_Trh;
    bool byProject = false;
    QString projectCondition{}, projectRange{};  // on D.PROJE_KODU; the same in words
    bool SifirKdvDokulsun = false, SubelerdeKumulatif = false, TevkifatDetayli = false;
};

struct TKdvTutarlari {
    long double base = 0, vat = 0, withheld = 0;
    long double unclaimed = 0;  // of the VAT: nobody owes or deducts it
    void operator+=(const TKdvTutarlari& more)
    {
        base += more.base, vat += more.vat, withheld += more.withheld, unclaimed += more.unclaimed;
    }
};

// Purchases, sales, and the returns among the purchase invoices and among the sales invoices.
template <class T> using TKdvBloklari = std::array<T, 4>;

struct TKdvOranlari {
    std::vector<std::pair<double, TKdvTutarlari>> rates;  // in the order in which they were first counted
    TKdvTutarlari total;
    void Add(double rate, const TKdvTutarlari& amounts);
};

struct TKdvIcmali {
    std::map<std::pair<QString, int>, TKdvBloklari<TKdvOranlari>> groups;  // by project and branch; never empty
    // Of the whole report, by rate and withheld share ("5/10").
    TKdvBloklari<std::map<std::pair<double, QString>, TKdvTutarlari>> withholding;
};

TKdvIcmali ReadKdvIcmali(const TKdvIcmalSecenekleri& options);
