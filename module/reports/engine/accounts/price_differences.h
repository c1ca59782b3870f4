// Price-difference documents (fiyat farkı): what issued lines would cost more at today's prices, one new document for
// each customer. Such a line has no quantity: its price is the whole difference, its second quantity that of the
// source.
#pragma once
#include "module/invoice/document/numbers/first_number.h"
#include "module/invoice/document/kinds.h"
#include <QDateTime>
#include <QStringList>

struct TFiyatFarkiSecenekleri {
    TAltFat Altfat = afSFat;  // of the sources
    struct TRange {
        QString column, first, last;  // of FATANA; an empty bound restricts nothing
    };
    std::vector<TRange> ranges{};
    bool EFatCari = false;     // only customers who take e-invoices, else only the others
    bool RaporAmacli = false;  // nothing is saved
    bool FiyatArtis = false;   // prices that fell, in documents of the other direction
    bool IadeHesapKullan = false, BForm = false;
    QDateTime Tarih{}, FiyatTarihi{};
    QString Numara{}, ResmiNumara{};
    QString StokKodu{};  // takes the place of every stock; else the code in this text of the stock's extension does:
    int StokEk = 1;

    TAltFat YeniAltFat() const { return FiyatArtis ? TAltFat(Altfat ^ 1) : Altfat; }
};

struct TFiyatFarkiKaynagi {
    QString number, customer, name, description, deliveryCustomer;
    QDateTime day;
};

struct TFiyatFarkiBelgesi {
    struct TLine {
        QString stock, name;
        double quantity, sourcePrice, price, difference;  // the difference of the whole line
    };
    QString number, customer, name, deliveryCustomer, deliveryName;
    std::vector<TLine> lines;
    QString failure;  // empty: it was made
};

TNumberFault PriceDifferenceNumberFault(const TFiyatFarkiSecenekleri& options);
std::vector<TFiyatFarkiKaynagi> PriceDifferenceSources(const TFiyatFarkiSecenekleri& options);  // not yet marked
// Sources in that order. Each document is saved, and its sources are marked, in a transaction of its own.
std::vector<TFiyatFarkiBelgesi> MakePriceDifferences(
    const TFiyatFarkiSecenekleri& options, const std::vector<TFiyatFarkiKaynagi>& sources,
    const std::function<void(const QString&)>& progress = [](const QString&) {});
