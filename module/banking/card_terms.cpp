/*
 * Works out when card payments fall due and how an amount is split over them, from its arguments
 * alone and without the database. The statement date with its month overflow and day limit is the
 * base for the company's cards and for some of the rules for customers' cards. The two schedules
 * differ in how they go on: one counts months from its first date, the other builds each date on
 * the one before.
 */
#include "module/banking/card_terms.h"
#include "module/core/format/dates.h"
#include "module/core/format/numbers.h"

// Ay may run past 12 but must be at least 1: month 14 of 2024 is February 2025. A day the month
// lacks becomes its last one, so 31 gives 28 there.
QDateTime HesapOzetTarihi(int Yil, int Ay, int Gun)
{
    const QDate month(Yil + (Ay - 1) / 12, (Ay - 1) % 12 + 1, 1);
    return DateOf(month.year(), month.month(), std::clamp(Gun, 1, month.daysInMonth()));
}

// A purchase on the cut-off day still belongs to that month's statement. With cut-off 15 and
// Taksit 1, 20 November gives month 13, which is 15 January.
QDateTime KartOzetTarihi(const QDateTime& Tarih, int KesimGunu, int Taksit)
{
    const QDate day = Tarih.date();
    return HesapOzetTarihi(day.year(), day.month() + Taksit + (day.day() > KesimGunu), KesimGunu);
}

// Saturday and Sunday both move to Monday; public holidays are not looked at.
static QDateTime OnWorkday(const QDateTime& date)
{
    const int day = date.date().dayOfWeek();
    return day < Qt::Saturday ? date : date.addDays(day == Qt::Saturday ? 2 : 1);
}

std::vector<QDateTime> FirmaKartiVadeleri(
    int KesimGunu, int OdemeGunu, bool KesimHaftaIci, const QDateTime& Tarih, int TaksitSayisi)
{
    std::vector<QDateTime> due;
    // With cut-off 15 and 10 days to pay, 3 March 2025 gives the statement of Saturday 15 March.
    // Moved to Monday the 17th it is due on the 27th, otherwise on the 25th.
    const QDateTime statement = KartOzetTarihi(Tarih, KesimGunu, 0),
                    first = OnWorkday((KesimHaftaIci ? OnWorkday(statement) : statement).addDays(OdemeGunu));
    for (int i = 0; i < TaksitSayisi; i++)
        due.push_back(first.addMonths(i));
    return due;
}

// Zero days switches every rule off. Rule 0 takes the next date with that day of the month, the
// same day included.
static QDateTime ByRule(const QDateTime& date, int rule, int days, int part, bool first)
{
    if (!days)
        return date;
    const QDate d = date.date();
    switch (rule) {
    case 0: return HesapOzetTarihi(d.year(), d.month() + (d.day() > days), days);
    case 1: return date.addDays(days);
    case 2: {  // part 1, 2 or 3 of the month; the first instalment comes a month later
        // With parts of 10 days, the 23rd lies in the third part, so 5 days become day 25. The
        // limit of 2 keeps the 31st in the third part too.
        const int place = part <= 0 ? 0 : std::min((d.day() - 1) / part, 2);
        return HesapOzetTarihi(d.year(), d.month() + first, days + place * part);
    }
    case 3: return date.addDays(days + 1);
    default: return date;
    }
}

std::vector<QDateTime> MusteriKartiVadeleri(const TSozlesmeVadesi& Sozlesme, const QDateTime& Tarih, int TaksitSayisi)
{
    std::vector<QDateTime> due;
    for (int i = 0; i < TaksitSayisi; i++) {
        const bool first = i == 0;
        // The first date comes from the blocking rule, and each later one starts 30 days after the
        // previous result, so shifts made by the due rule carry on. With rule 1 and no days, 10
        // January is followed by 9 February.
        QDateTime date = first
            ? ByRule(
                Tarih.addMonths(Sozlesme.VadeAtlama), Sozlesme.BlokajKurali, Sozlesme.BlokajGun, Sozlesme.Donem, true)
            : due.back().addDays(30);
        if (Sozlesme.VadeKurali == 3)
            date = date.addDays(1);
        if (!first || Sozlesme.VadeKurali != 1)  // the first one is paid when it is free
            date = ByRule(date, Sozlesme.VadeKurali, Sozlesme.VadeGun, Sozlesme.Donem, first);
        due.push_back(date);
    }
    return due;
}

// The last instalment takes the rounding difference, so the parts add up to the amount: 100 in
// three gives 33.33, 33.33 and 33.34. TaksitSayisi must be at least 1.
std::vector<double> Taksitler(double Tutar, int TaksitSayisi, int Ondalik)
{
    const double each = RoundToDecimals((long double)Tutar / TaksitSayisi, Ondalik);
    std::vector<double> parts(size_t(TaksitSayisi), each);
    parts.back() = RoundToDecimals((long double)Tutar - (long double)each * (TaksitSayisi - 1), Ondalik);
    return parts;
}

// Stars are kept as digits are, so a number already masked comes out unchanged. Sixteen digits
// keep the first six and last four; ten or fewer are returned without a mask.
QString KartNoKodla(const QString& KartNo)
{
    QString digits;
    for (const QChar c : KartNo)
        if (c.isDigit() || c == '*')
            digits += c;
    return digits.size() <= 10 ? digits : digits.left(6) + QString(digits.size() - 10, '*') + digits.right(4);
}
