// On which days goods are loaded for a customer or by a supplier, and the latest of them that still brings them in
// time.
#pragma once
#include <QDate>
#include <QHash>
#include <QString>
#include <vector>

struct TExtraInfoGunType {
    int Deger = 0;  // a day of the week from 0, Sunday, or of the month from 1
    QString Saat;   // "08:30"
};
struct TYuklemeGunleri {
    std::vector<TExtraInfoGunType> Gunler;
    bool Okunamadi = false;  // the text was damaged: here is what could be read of it
};
// The text is kept with the terms of a customer: <EKBILGILER><YUKLEMEGUNLERI><GUNLUK><GUN><DEGER>4</DEGER>
// <SAAT>08:30</SAAT></GUN>... An empty one has no days.
TYuklemeGunleri GetEKBILGILER(const QString& xml);
QString NewEKBILGILER(const std::vector<TExtraInfoGunType>& days);

struct TYuklemeKurali {        // as a row of CARISTOK tells it
    int NakliyeSuresi = 0;     // days on the way
    QChar YuklemePeriyodu{};   // A one day of each month, H of each week, C several of a week, X of a month; else any
    int YuklemeGunu = 0;       // A 1 to 31, H 1, Sunday, to 7
    TYuklemeGunleri Gunler{};  // C and X
};

struct TStokCariKodu {
    QString StokKodu{}, YapKod{}, CariKodu{};
    QString Text() const;  // "STK-001 / 120001", for messages
};

// The loading days of all customers and suppliers with several of them. Each run reads them anew.
class TExtraInfoYuklemeGunuEngine {
public:
    static TExtraInfoYuklemeGunuEngine Load(const QDate& day);  // as they are agreed on that day
    // of the stock for the customer, else of the customer, else of the stock; null: none of them has any
    const TYuklemeGunleri* FindIt(const TStokCariKodu& code) const;

private:
    QHash<QString, TYuklemeGunleri> rows;
};

// When the goods arrive that are loaded on the last possible day before they are needed. It is never later than the
// need. A rule that names no day of the week or month, or one that cannot be read, raises a warning with the codes.
QDate UygunTarihBul(QDate IhtiyacTarihi, const TYuklemeKurali& Kural, const TStokCariKodu& Kod = {},
    const TExtraInfoYuklemeGunuEngine* Engine = nullptr);
