// On which days the factory and the suppliers work, and how lead times move dates over them.
#pragma once
#include <QDate>
#include <QHash>
#include <QSet>
#include <QString>
#include <optional>
#include <vector>
struct TMrpPar;

enum TTakvimYon : int8_t { tkIleri, tkGeri, tkTatilinYonu = -1 };  // forwards, backwards, as the first holiday says

struct TTeslimSuresi {     // how long a product or a delivery takes
    double Sure = 0;       // days
    double BazMiktar = 0;  // for each batch of this quantity that is begun; 0: for any quantity
    double Gun(double Miktar) const;
};

class TFabrikaTakvimi {
public:
    TFabrikaTakvimi() = default;  // every day is a working day
    TFabrikaTakvimi(QDate first, QDate last, QSet<QDate> holidays);
    // Of GENEL_TAKVIM, from a year before the first day of a plan to a year after its last one. Raises a warning when
    // nobody works in all that time.
    static TFabrikaTakvimi Load(QDate BasTar, QDate BitTar);
    std::optional<QDate> NextFactoryWorkDay(QDate Tarih, TTakvimYon Yon) const;  // none: the calendar ends before
    // The first working day, and from there "days" more. Where the calendar ends before, each day counts.
    QDate After(QDate Tarih, TTakvimYon Yon, double days) const;

private:
    QDate first, last;
    QSet<QDate> holidays;
};

struct TTakvimMasItem {  // a holiday
    int Kod = 0;         // of this calendar
    QDate Tarih{};
    bool Fix = false;   // for everybody without a calendar of his own
    int IslemTuru = 0;  // what falls on it moves 0 forwards, 1 backwards, else not
};

class TSaticiTkvmEng {
public:
    static TSaticiTkvmEng Load();
    TSaticiTkvmEng(const std::vector<TTakvimMasItem>& holidays, QHash<QString, int> calendars);  // by customer code
    // The day, or the nearest one in the direction on which the supplier works. Without a code: on which all work.
    // Raises a warning when he rests for more than a year.
    QDate UygunTarihBul(const QString& Kod, QDate Tarih, TTakvimYon Yon, int GunSonra = 0) const;
    QDate After(const QString& Kod, QDate Tarih, TTakvimYon Yon, double days) const;  // that many working days later

private:
    using THolidays = QHash<QDate, int>;
    const THolidays& HolidaysOf(const QString& supplier) const;
    QDate Suitable(const QString& supplier, const THolidays& of, QDate day, TTakvimYon way) const;
    QHash<int, THolidays> byCalendar;
    THolidays forAll;
    QHash<QString, int> calendars;
};

// The calendars of one run, as far as the company looks at them.
class TPlanTakvimleri {
public:
    TPlanTakvimleri(const TMrpPar& par, QDate BasTar, QDate BitTar);
    // "Ek" are days that the order itself adds; production knows them only where stock is reserved by order.
    QDate LeadTimeDateByFactoryCalendar(
        TTakvimYon Yon, QDate Tarih, const TTeslimSuresi& Sure, double Miktar, double Ek = 0) const;
    bool HasSupplierCalendars() const { return suppliers.has_value(); }
    QDate LeadTimeDateBySupplierCalendar(const QString& SaticiKodu, TTakvimYon Yon, QDate Tarih,
        const TTeslimSuresi& Sure, double Miktar, double Ek = 0) const;

private:
    const bool byOrder;
    std::optional<TFabrikaTakvimi> factory;
    std::optional<TSaticiTkvmEng> suppliers;
};
