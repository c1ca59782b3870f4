/*
 * Moves dates by lead times, over plain days or over the working days of the factory or a
 * supplier. Gun turns a quantity into days, and OverWorkingDays walks them with a function from
 * either calendar that finds the next working day. TPlanTakvimleri loads what the parameters of a
 * run ask for and chooses between them. Where no working day is found, the factory falls back to
 * plain days, while a supplier's calendar raises a warning.
 */
#include "module/mrp/rules/dates/work_calendars.h"
#include "module/core/format/dates.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/text/text.h"
#include "module/mrp/rules/dates/lots.h"
#include "module/mrp/rules/params/parameters.h"
#include "platform/base/errors.h"

// Each batch begun costs the full time: at 2 days for 10 units, 25 units take 3 * 2 = 6 days.
// Without a batch size the time is fixed.
double TTeslimSuresi::Gun(double Miktar) const { return BazMiktar > 0 ? StartedLots(Miktar / BazMiktar) * Sure : Sure; }

// Quantities can be absurd; the calendar of people ends.
static double Bounded(double days) { return std::clamp(days, -1e6, 1e6); }

// A part of a day ends within that day.
static QDate CalendarDaysAfter(QDate day, TTakvimYon way, double days)
{
    // A day and a half is one day forwards but two days back.
    return day.addDays(qint64(way == tkGeri ? -StartedLots(Bounded(days)) : WholeLots(Bounded(days))));
}

// Moves to the first working day, and from there over "days" more, rounded to the even number.
template <class F> static QDate OverWorkingDays(QDate day, TTakvimYon way, double days, F workingDayFrom)
{
    const int step = way == tkGeri ? -1 : 1;
    // The loop runs once more than there are days: the last round, with left at 0, only moves off
    // a holiday. One day from Friday the 5th steps to the 6th and then on to Monday the 8th. A
    // negative count leaves the date as it is, and an invalid date ends the walk.
    for (auto left = qint64(std::nearbyint(Bounded(days))); left >= 0 && day.isValid(); left--)
        day = left ? workingDayFrom(day).addDays(step) : workingDayFrom(day);
    return day;
}

// ---- The factory

TFabrikaTakvimi::TFabrikaTakvimi(QDate from, QDate to, QSet<QDate> days)
    : first(from), last(to), holidays(std::move(days))
{}

TFabrikaTakvimi TFabrikaTakvimi::Load(QDate BasTar, QDate BitTar)
{
    // A year more on both sides, since lead times reach beyond the run.
    const QDate first = BasTar.addMonths(-12), last = BitTar.addMonths(12);
    // A row without a number of shifts is a holiday; a date without a row is a working day.
    const CachedRows rows(Database().run("select tarih from genel_takvim where tarih between $1 and $2"
                                         " and coalesce(vardiyasayi, 0) <= 0",
        {first.toString(Qt::ISODate).toStdString(), last.toString(Qt::ISODate).toStdString()}));
    QSet<QDate> holidays;
    for (int i = 0; i < rows.RowCount(); i++)
        holidays += rows.Date("TARIH", i).date();
    // daysTo is one less than the dates in the range, both ends included, so this is true only if
    // every date is a holiday.
    if (holidays.size() > first.daysTo(last))
        RaiseWarning(Msg(39052, "The factory calendar has no working day")
                         .arg(DateText(first.startOfDay()), DateText(last.startOfDay())));
    return {first, last, holidays};
}

// Empty when the holidays reach the end of what was loaded, as nothing is known beyond it. A date
// outside the range is taken for a working day.
std::optional<QDate> TFabrikaTakvimi::NextFactoryWorkDay(QDate Tarih, TTakvimYon Yon) const
{
    for (; holidays.contains(Tarih); Tarih = Tarih.addDays(Yon == tkGeri ? -1 : 1))
        if (Tarih == (Yon == tkGeri ? first : last))
            return {};
    return Tarih;
}

QDate TFabrikaTakvimi::After(QDate Tarih, TTakvimYon Yon, double days) const
{
    const QDate reached = OverWorkingDays(
        Tarih, Yon, days, [&](QDate day) { return NextFactoryWorkDay(day, Yon).value_or(QDate()); });
    // The plain days are counted from the start again, not from where the walk broke off.
    return reached.isValid() ? reached : CalendarDaysAfter(Tarih, Yon, days);
}

// ---- Suppliers

TSaticiTkvmEng::TSaticiTkvmEng(const std::vector<TTakvimMasItem>& days, QHash<QString, int> given)
    : calendars(std::move(given))
{
    const auto add = [](THolidays& to, const TTakvimMasItem& day) {  // the first one of a day counts
        if (!to.contains(day.Tarih))
            to.insert(day.Tarih, day.IslemTuru);
    };
    // A fixed day goes into its own calendar and into the one for all, but not into the other
    // calendars.
    for (const TTakvimMasItem& day : days) {
        add(byCalendar[day.Kod], day);
        if (day.Fix)
            add(forAll, day);
    }
}

// Holidays without a calendar are those of everybody, which the approvals of documents respect, too.
TSaticiTkvmEng TSaticiTkvmEng::Load()
{
    // Rows of a calendar without a head are left out, except those of code 0. The order matters:
    // where several calendars fix the same date, the lowest code comes first and its direction
    // counts.
    auto read = Database().runMany(std::vector<std::string>{
        "select t.kod, t.tarih, t.fix, t.islemturu from takvimtra t left join takvimmas m on m.kod = t.kod"
        " where t.kod = 0 or m.kod is not null order by t.kod, t.tarih",
        "select cari_kod, l_yedek1 from tblcasabitek where l_yedek1 > 0"});
    const CachedRows days(std::move(read[0])), customers(std::move(read[1]));
    std::vector<TTakvimMasItem> holidays;
    for (int i = 0; i < days.RowCount(); i++) {
        const int calendar = days.Integer("KOD", i);
        holidays.push_back({.Kod = calendar,
            .Tarih = days.Date("TARIH", i).date(),
            .Fix = !calendar || days.IsOn("FIX", i),
            .IslemTuru = days.Integer("ISLEMTURU", i)});
    }
    QHash<QString, int> calendars;
    for (int i = 0; i < customers.RowCount(); i++)
        calendars.insert(UpperCaseForDB(customers.Text("CARI_KOD", i)), customers.Integer("L_YEDEK1", i));
    return {holidays, calendars};
}

// A supplier without a calendar gets the common holidays; one whose calendar has no days gets none
// at all. The empty set is static because a reference to it is returned.
const TSaticiTkvmEng::THolidays& TSaticiTkvmEng::HolidaysOf(const QString& supplier) const
{
    static const THolidays none;
    const int calendar = supplier.isEmpty() ? 0 : calendars.value(UpperCaseForDB(supplier.trimmed()));
    if (calendar <= 0)
        return forAll;
    const auto found = byCalendar.constFind(calendar);
    return found == byCalendar.constEnd() ? none : *found;
}

QDate TSaticiTkvmEng::Suitable(const QString& supplier, const THolidays& of, QDate asked, TTakvimYon way) const
{
    // With tkTatilinYonu the first holiday met sets the direction, which then stays, so later
    // holidays cannot send the search back and forth.
    int direction = way;
    for (QDate day = asked;; day = day.addDays(direction == tkGeri ? -1 : 1)) {
        const auto holiday = of.constFind(day);
        if (holiday == of.constEnd())
            return day;
        if (direction == tkTatilinYonu)
            direction = *holiday;
        // The holiday names neither way: the date asked for stands, though it is a holiday.
        if (direction != tkIleri && direction != tkGeri)
            return asked;
        // Without this limit a calendar with nothing but holidays would never end the loop.
        if (std::abs(day.daysTo(asked)) > 366)
            RaiseWarning(Msg(39053, "The calendar of supplier %1 has no working day")
                             .arg(supplier.isEmpty() ? QString("-") : supplier, DateText(asked.startOfDay())));
    }
}

QDate TSaticiTkvmEng::UygunTarihBul(const QString& Kod, QDate Tarih, TTakvimYon Yon, int GunSonra) const
{
    // GunSonra are plain days, added before holidays are looked at; After counts working days
    // instead.
    return Suitable(Kod, HolidaysOf(Kod), Tarih.addDays(GunSonra), Yon);
}

QDate TSaticiTkvmEng::After(const QString& Kod, QDate Tarih, TTakvimYon Yon, double days) const
{
    const THolidays& holidays = HolidaysOf(Kod);
    return OverWorkingDays(Tarih, Yon, days, [&](QDate day) { return Suitable(Kod, holidays, day, Yon); });
}

// ---- Both, for a run

TPlanTakvimleri::TPlanTakvimleri(const TMrpPar& par, QDate BasTar, QDate BitTar)
    : byOrder(par.SiparisBazindaRezervasyonSistemi)
{
    // A calendar that is not asked for stays empty, and its table is not read.
    if (par.MGPOlusturmadaIsEmirleriIcinFabrikaTakvimiKontrolEdilsin)
        factory = TFabrikaTakvimi::Load(BasTar, BitTar);
    if (par.MGPOlusturmadaSaticiSiparisleriIcinFirmaTakvimiKontrolEdilsin)
        suppliers = TSaticiTkvmEng::Load();
}

QDate TPlanTakvimleri::LeadTimeDateByFactoryCalendar(
    TTakvimYon Yon, QDate Tarih, const TTeslimSuresi& Sure, double Miktar, double Ek) const
{
    // Ek counts only when stock is reserved by order; for suppliers, below, it is always added.
    const double days = Sure.Gun(Miktar) + (byOrder ? Ek : 0);
    return factory ? factory->After(Tarih, Yon, days) : CalendarDaysAfter(Tarih, Yon, days);
}

QDate TPlanTakvimleri::LeadTimeDateBySupplierCalendar(
    const QString& SaticiKodu, TTakvimYon Yon, QDate Tarih, const TTeslimSuresi& Sure, double Miktar, double Ek) const
{
    // value() throws if the calendars of suppliers were not loaded, so there is no fallback to
    // plain days as for the factory.
    return suppliers.value().After(SaticiKodu, Tarih, Yon, Sure.Gun(Miktar) + Ek);
}
