/*
 * Works out when the instalments of a card payment fall due and how amounts are split, from dates
 * and numbers alone and without shared state. Statement days and days of a month go through
 * HesapOzetTarihi, which turns a month past December or a day past the month's end into a real
 * date. RefundShares divides with Taksitler, so a change to the rounding there reaches refunds
 * too.
 */
#include "module/banking/rules/cards/card_terms.h"
#include "module/core/format/dates.h"
#include "module/core/format/numbers.h"
#include <numeric>

// Ay has to be at least 1. Month 14 of 2024 with day 31 gives 28 February 2025.
QDateTime HesapOzetTarihi(int Yil, int Ay, int Gun)
{
    const QDate month(Yil + (Ay - 1) / 12, (Ay - 1) % 12 + 1, 1);
    return DateOf(month.year(), month.month(), std::clamp(Gun, 1, month.daysInMonth()));
}

// The cut-off day itself still belongs to this month's statement: with day 15, 15 March stays 15
// March and 16 March gives 15 April.
QDateTime KartOzetTarihi(const QDateTime& Tarih, int KesimGunu, int Taksit)
{
    const QDate day = Tarih.date();
    return HesapOzetTarihi(day.year(), day.month() + Taksit + (day.day() > KesimGunu), KesimGunu);
}

static QDateTime OnWorkday(const QDateTime& date)
{
    const int day = date.date().dayOfWeek();
    return day < Qt::Saturday ? date : date.addDays(day == Qt::Saturday ? 2 : 1);
}

std::vector<QDateTime> FirmaKartiVadeleri(
    int KesimGunu, int OdemeGunu, bool KesimHaftaIci, const QDateTime& Tarih, int TaksitSayisi)
{
    std::vector<QDateTime> due;
    // With cut-off day 16, 10 March 2024 leads to Saturday the 16th. KesimHaftaIci makes that
    // Monday the 18th before 10 days are added: 28 March instead of 26.
    const QDateTime statement = KartOzetTarihi(Tarih, KesimGunu, 0),
                    first = OnWorkday((KesimHaftaIci ? OnWorkday(statement) : statement).addDays(OdemeGunu));
    for (int i = 0; i < TaksitSayisi; i++)
        due.push_back(i ? due.back().addMonths(1) : first);
    return due;
}

// A month has three parts, each with its day of payment. That of the first instalment comes a month later.
static QDateTime InPartOfMonth(QDateTime date, int day, int part, bool first)
{
    // With parts of 10 days and day 5, 12 March lies in the second part; as a first instalment it
    // gives 15 April.
    for (int place = 0; place < 3; place++)
        if (const QDate d = date.date(); d.day() >= place * part && (place == 2 || d.day() <= (place + 1) * part))
            date = HesapOzetTarihi(d.year(), d.month() + first, day + place * part);
    return date;
}

static QDateTime ByRule(const QDateTime& date, int rule, int days, int part, bool first)
{
    if (!days)
        return date;
    const QDate d = date.date();
    switch (rule) {
    case 0: return HesapOzetTarihi(d.year(), d.month() + (d.day() > days), days);
    case 1: return date.addDays(days);
    case 2: return InPartOfMonth(date, days, part, first);
    case 3: return date.addDays(days + 1);
    default: return date;
    }
}

std::vector<QDateTime> MusteriKartiVadeleri(const TSozlesmeVadesi& Sozlesme, const QDateTime& Tarih, int TaksitSayisi)
{
    std::vector<QDateTime> due;
    for (int i = 0; i < TaksitSayisi; i++) {
        const bool first = i == 0;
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

// TaksitSayisi has to be at least 1. 100 in three parts gives 33.33, 33.33 and 33.34.
std::vector<double> Taksitler(double Tutar, int TaksitSayisi, int Ondalik)
{
    const double each = RoundToDecimals((long double)Tutar / TaksitSayisi, Ondalik);
    std::vector<double> parts(size_t(TaksitSayisi), each);
    parts.back() = RoundToDecimals((long double)Tutar - (long double)each * (TaksitSayisi - 1), Ondalik);
    return parts;
}

std::vector<double> RefundShares(double refund, const std::vector<double>& open, int decimals)
{
    if (open.empty() || refund >= RoundToDecimals(std::accumulate(open.begin(), open.end(), 0.0L), decimals))
        return open;
    std::vector<double> shares = Taksitler(refund, int(open.size()), decimals);
    // What the clamp cuts off goes to no other instalment: 90 on 10, 50 and 50 gives 10, 30 and
    // 30.
    for (size_t i = 0; i < shares.size(); i++)
        shares[i] = std::clamp(shares[i], 0.0, open[i]);
    return shares;
}

QString FollowingReceiptNumber(const QString& number)
{
    // Trailing nines become zeros and carry to the left. KS99 has no digit to raise before them,
    // so a 1 is put in: KS100.
    QString next = number;
    qsizetype at = next.size() - 1;
    for (; at >= 0 && next[at] == '9'; at--)
        next[at] = '0';
    if (at >= 0 && next[at].isDigit())
        next[at] = QChar(next[at].unicode() + 1);
    else if (at < next.size() - 1)
        next.insert(at + 1, '1');
    return next;
}
