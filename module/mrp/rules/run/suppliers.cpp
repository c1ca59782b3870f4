/*
 * Splits what a stock lacks among its suppliers and works back from the day of need to the days of
 * loading, of notice and of the start of production. Sec splits by shares or by free capacity, as
 * the settings say. With capacity, its result has to go through KapasiteKullan before the next
 * Sec, which subtracts that list from what is free. What Sec returns points into CariList, so the
 * stock must outlive it unchanged.
 */
#include "module/mrp/rules/run/suppliers.h"
#include <algorithm>

namespace mrp {

TSaticiSecimi::TSaticiSecimi(const TAyarlar& Ayarlar, const TPlanTakvimleri& Takvimler, const TTextIds& pIds)
    : byCapacity(Ayarlar.KapasiteyeGoreSatici), calendars(Takvimler), ids(pIds)
{}

TSecilenler TSaticiSecimi::Sec(const TStokMas& Stok, QDate Tarih, double Net, const TKapasiteler& Kullanilan) const
{
    return byCapacity ? KapasiteyeGoreSaticiSec(Stok, Tarih, Net, Kullanilan) : OranaGoreSaticiSec(Stok, Net);
}

// A share is that of what is left: least orders and lots of those before may have taken more than theirs. Shares above
// 100 in all order no more than is needed.
TSecilenler TSaticiSecimi::OranaGoreSaticiSec(const TStokMas& Stok, double Net) const
{
    TSecilenler chosen;
    double left = 100;
    const double all = Net;
    for (const TStokCari& supplier : Stok.CariList) {
        // Measured against the first Net: shares of 33.3, 33.3 and 33.4 can leave a rounding rest
        // of 100, which must not become a least order of 500 for a fourth supplier.
        if (!VarMi(Net, all))
            break;
        // Of 100 at 50 and 50 with a least order of 80, the first gets 80 instead of 50, and the
        // second 20 * 50 / 50 = 20.
        const double quantity = SipVerPolitika(std::min(Net * supplier.Oran / left, Net), supplier.Kural);
        if (quantity > 0)
            chosen.push_back({&supplier, quantity});
        Net -= quantity;
        left -= supplier.Oran;
        // Shares are used up or exceeded: starting again at 100 keeps the division above from a
        // zero or negative divisor.
        if (!VarMi(left))
            left = 100;
    }
    return chosen;
}

TPeriodNo TSaticiSecimi::Donem(const TStokMas& Stok, const TStokCari& Cari, QDate Tarih) const
{
    const TStokCariKodu code{ids.Text(Stok.Stok.stock), ids.Text(Stok.Stok.variant), ids.Text(Cari.CariKodu)};
    // Selection and KapasiteKullan both come through here, so a need counts in the same period
    // each time: that of the day UygunTarihBul finds, not of the need itself.
    return GetPeriodNoOfDate(PeriodTypeOf(Cari.PeryotTipi), UygunTarihBul(Tarih, Cari.Yukleme, code));
}

TSecilenler TSaticiSecimi::KapasiteyeGoreSaticiSec(
    const TStokMas& Stok, QDate Tarih, double Net, const TKapasiteler& Kullanilan) const
{
    TSecilenler chosen;
    if (Stok.CariList.empty())
        return chosen;
    const TStokCari& last = Stok.CariList.back();
    const double all = Net;
    for (const TStokCari& supplier : Stok.CariList) {
        // The last supplier is not measured by capacity; what is left falls to him after the loop.
        if (!VarMi(Net, all) || &supplier == &last)
            break;
        const bool ownProduction = supplier.SipIsEmri && !supplier.Fason_Isemri;
        if (ownProduction || supplier.Kapasite <= 0 || !supplier.CariKodu)
            continue;
        const TPeriodNo period = Donem(Stok, supplier, Tarih);
        double free = supplier.Kapasite;
        for (const TTarihliMiktar& order : supplier.Siparisler)
            if (GetPeriodNoOfDate(PeriodTypeOf(supplier.PeryotTipi), order.Tarih) == period)
                free -= order.Miktar;
        for (const TKapasiteKullanimi& used : Kullanilan)
            if (used.CariKodu == supplier.CariKodu && used.Donem == period)
                free -= used.Miktar;
        // Open orders of 130 against a capacity of 100 make this negative. With 70 free and a
        // least order of 80 he gets nothing, and the whole need goes on to the next.
        const double quantity = VarMi(free) ? SipVerPolitika(Net, supplier.Kural, free) : 0;
        if (quantity > 0)
            chosen.push_back({&supplier, quantity});
        Net -= quantity;
    }
    if (VarMi(Net, all))
        chosen.push_back({&last, SipVerPolitika(Net, last.Kural)});
    return chosen;
}

void TSaticiSecimi::KapasiteKullan(
    const TStokMas& Stok, QDate Tarih, const TSecilenler& Secilenler, TKapasiteler& Kullanilan) const
{
    if (!byCapacity)
        return;
    // Compares addresses, so the choice must have been made from this very CariList. The last
    // one's capacity is not counted, as it is not asked for either.
    for (const TSecilen& each : Secilenler)
        if (each.Cari != &Stok.CariList.back())
            Kullanilan.push_back({each.Cari->CariKodu, Donem(Stok, *each.Cari, Tarih), each.Miktar});
}

// ---- Dates

QDate TSaticiSecimi::YuklemeTarihi(const TStokMas& Stok, const TStokCari& Cari, QDate Ihtiyac) const
{
    TYuklemeKurali rule = Cari.Yukleme;
    if (Cari.SipIsEmri)  // what a work order brings is there already
        rule.NakliyeSuresi = 0;
    const TStokCariKodu code{ids.Text(Stok.Stok.stock), ids.Text(Stok.Stok.variant), ids.Text(Cari.CariKodu)};
    // UygunTarihBul gives the day of arrival: needed on day 10, with loading on Mondays and two
    // days of transport, that is day 9, and loading is on day 7.
    return UygunTarihBul(Ihtiyac, rule, code).addDays(-rule.NakliyeSuresi);
}

static QDate FirstDayOf(char period, QDate day)
{
    if (period == 'A')
        return {day.year(), day.month(), 1};
    // Monday is 1, so Sunday the 14th goes back six days to the 8th.
    return period == 'H' ? day.addDays(1 - day.dayOfWeek()) : day;
}

// A product that takes a day a piece, a million times, would have been begun before our era: tables cannot hold that.
static QDate Storable(QDate day) { return std::max(day, QDate(1900, 1, 2)); }

QDate TSaticiSecimi::UretimBaslangici(const TStokMas& Stok, QDate Bitis, double Miktar) const
{
    return Storable(calendars.LeadTimeDateByFactoryCalendar(tkGeri, Bitis, Stok.Uretim, Miktar));
}

QDate TSaticiSecimi::HaberTarihi(const TStokMas& Stok, const TStokCari& Cari, QDate Yukleme, double Miktar) const
{
    return Cari.SipIsEmri ? UretimBaslangici(Stok, Yukleme, Miktar) : Storable(SiparisTarihi(Cari, Yukleme, Miktar));
}

QDate TSaticiSecimi::SiparisTarihi(const TStokCari& Cari, QDate Yukleme, double Miktar) const
{
    const char period = Cari.HaberPer;
    if (!calendars.HasSupplierCalendars()) {
        const double periods = std::min(Cari.Haber.Gun(Miktar), 36500.);  // quantities can be absurd
        const QDate before = period == 'A'
            ? Yukleme.addMonths(-int(periods))
            : Yukleme.addDays(-qint64(periods * (period == 'H' ? 7 : 1)));
        return FirstDayOf(period, before);
    }
    const QString& code = ids.Text(Cari.CariKodu);
    TTeslimSuresi days = Cari.Haber;
    days.Sure *= period == 'A' ? 30 : period == 'H' ? 7 : 1;
    const QDate before = calendars.LeadTimeDateBySupplierCalendar(code, tkGeri, Yukleme, days, Miktar);
    if (period != 'A' && period != 'H')
        return before;
    // The first day of a month or week is plain arithmetic, so it goes through the supplier's
    // calendar once more, forwards and without a lead time.
    return calendars.LeadTimeDateBySupplierCalendar(code, tkIleri, FirstDayOf(period, before), {}, 0);
}

}  // namespace mrp
