/*
 * Lists the dispatch lines that still have something to load, sums them up into whole dispatches,
 * and looks up notes, trucks and drivers. ListOpenDispatchLines turns filter and sorting into one
 * statement over YUKLEMEVIEW and runs through its result twice, first for the codes, then for the
 * rows. WholeDispatches works on that finished list and asks the database nothing. The notes,
 * truck and driver lookups each run one query of their own.
 */
#include "module/dispatch/engine/open_dispatches.h"
#include "module/core/settings/shared_params.h"
#include "module/core/format/numbers.h"
#include "module/core/session/session.h"
#include "module/dispatch/rules/measures.h"
#include "module/dispatch/rules/quantities.h"
#include "module/dispatch/rules/settings.h"
#include "module/invoice/lines/line_row.h"
#include <map>

// A line with 10 dispatched and 4 loaded is open, one with 10 of 10 is not. SEVKHARTUR can be
// null; without Coalesce the comparison would be unknown and such a line would drop out.
QString OpenDispatchCondition()
{
    return Sql(
        "SUBE_KODU = %1 And SEVK_MIKTAR > YUKLEME_MIKTARI And UPDATEKODU <> 'Y' And Coalesce(SEVKHARTUR, ' ') <> 'K'",
        NeededSession().Branch());
}

// The open condition goes in first and the filter fields are added to it, so a filter can only
// narrow the list.
static SqlPiece OpenDispatchWhere(const TOpenDispatchFilter& filter)
{
    TFilterConditions where;
    where.Add(OpenDispatchCondition());
    where.Within("TARIH", filter.date);
    where.Within("FISNO", filter.number);
    where.Within("CARI_KODU", filter.customer);
    where.Within("TES_CARI_KODU", filter.deliveryCustomer);
    where.Within("(Select RAPOR_KODU1 From TBLCASABIT Where CARI_KOD = TES_CARI_KODU)", filter.deliveryCode1);
    where.Within("PLA_KODU", filter.salesman);
    where.Within("DEPOKODU", filter.depot);
    where.Equal("KOD1", filter.kod1);
    where.Equal("KOD2", filter.kod2);
    where.Equal("ACIK1", filter.notes[1]);
    where.Equal("ACIK2", filter.notes[2]);
    where.Equal("ACIK3", filter.notes[3]);
    return where.Text();
}

// An own sorting without text falls back to the order by stock. With DispatchUnsorted on, FISNO no
// longer leads and lines of different dispatches mix; with it off, ByLine gives "FISNO, SIRA,
// TARIH, INCKEYNO".
static QString OpenDispatchSorting(TOpenOrderSort sort, const QString& own)
{
    if (sort == TOpenOrderSort::Own && !own.trimmed().isEmpty())
        return own;
    return QString(DispatchUnsorted.IsOn() ? "" : "FISNO, ") + (sort == TOpenOrderSort::ByLine ? "SIRA" : "STOK_KODU")
        + ", TARIH, INCKEYNO";
}

static TOpenDispatchLine OpenDispatchLineOf(const LineRow& row, const TStockMeasures& measures)
{
    // Designated initializers have to follow the order in which TOpenDispatchLine declares its
    // members.
    TOpenDispatchLine line{.Key = row.Integer("INCKEYNO"),
        .Tarih = row.Date("TARIH"),
        .FisNo = row.Text("FISNO"),
        .SiparisNo = row.Text("SIPARISNO"),
        .Sira = row.Integer("SIRA"),
        .DepoKodu = row.Integer("DEPOKODU"),
        .CariKodu = row.Text("CARI_KODU"),
        .CariAdi = row.Text("CARI_ISIM"),
        .TesCari = row.Text("TES_CARI_KODU"),
        .TesCariAdi = row.Text("TES_CARI_ISIM"),
        .StokKodu = row.Text("STOK_KODU"),
        .StokAdi = row.Text("STOK_ADI"),
        .YapKod = row.Text("YAPKOD"),
        .YapAcik = row.Text("YAPACIK"),
        .Aciklama = row.Text("SEVKACIK"),
        .Koli = row.Integer("KOLISTOK") ? "E" : "H",
        .SevkMiktar = row.Number("SEVK_MIKTAR"),
        .YuklemeMiktar = row.Number("YUKLEME_MIKTARI"),
        .SevkMalFazlasi = row.Number("SEVK_MALFISK"),
        .YuklemeMalFazlasi = row.Number("YUKLEME_MALFISK")};
    // Measured for a quantity of 1, because two quantities are worked out from it. With a unit
    // weight of 2, 10 dispatched and 4 loaded, Agirlik is 2 * 6 = 12 and TopAgirlik is 2 * 10 =
    // 20.
    const TLoad each = measures.OfLine(line.StokKodu, row.Integer("OLCUBR"), row.Number("CEVRIM"), 1);
    line.Agirlik = each.weight * line.Unloaded();
    line.TopAgirlik = each.weight * line.SevkMiktar;
    line.TopHacim = each.volume * line.SevkMiktar;
    return line;
}

TOpenList<TOpenDispatchLine> ListOpenDispatchLines(
    const TOpenDispatchFilter& filter, TOpenOrderSort sort, const QString& own)
{
    TXQuery q;
    q.RecSQL(Sql("Select * From YUKLEMEVIEW YUKLEME Where %1 Order By %2", OpenDispatchWhere(filter),
        SqlPiece{OpenDispatchSorting(sort, own)}));
    const LineRow row(q);
    QSet<QString> stocks, customers;
    // The first run only gathers distinct codes, so that measures and locks are asked for once for
    // the whole list and not row by row.
    for (; !q.Eof(); q.Next()) {
        stocks += row.Text("STOK_KODU");
        customers += row.Text("CARI_KODU");
    }
    const TStockMeasures measures(stocks.values());
    const QSet<QString> locked = LockedCustomers(customers.values(), {60});
    TOpenList<TOpenDispatchLine> list;
    // The first run left the query at its end, so it has to go back to the start before the rows
    // are built.
    for (q.First(); !q.Eof(); q.Next())
        if (locked.contains(row.Text("CARI_KODU")))
            list.locked += row.Text("CARI_KODU") + '-' + row.Text("CARI_ISIM");
        else
            list.rows.push_back(std::make_unique<TOpenDispatchLine>(OpenDispatchLineOf(row, measures)));
    // A locked customer was added once for each of his lines; the user should read his name once.
    list.locked.removeDuplicates();
    return list;
}

std::vector<std::unique_ptr<TOpenDispatch>> WholeDispatches(const TOpenList<TOpenDispatchLine>& lines)
{
    // The key is dispatch and order number together, so a dispatch that holds lines of two orders
    // gives two entries. The map also sets the order of the result: by these numbers, not by the
    // sorting of the list.
    std::map<std::pair<QString, QString>, TOpenDispatch> found;
    for (const auto& line : lines.rows) {
        TOpenDispatch& whole = found[{line->FisNo, line->SiparisNo}];
        // No lines yet means that the entry was just made by the lookup above, and its head is
        // taken from this first line. The assignment replaces the whole TKumule part, so it has to
        // come before the totals are added.
        if (whole.lines.empty())
            static_cast<TKumule&>(whole) = {.Tarih = line->Tarih,
                .FisNo = line->FisNo,
                .SiparisNo = line->SiparisNo,
                .Cari_Kodu = line->CariKodu,
                .Cari_Adi = line->CariAdi,
                .UstTestCari = line->TesCari,
                .USTTESTAR = {}};
        whole.TopAgirlik += line->TopAgirlik;
        whole.TopHacim += line->TopHacim;
        whole.lines.push_back(line->Key);
    }
    std::vector<std::unique_ptr<TOpenDispatch>> rows;
    for (auto& [key, whole] : found)
        rows.push_back(std::make_unique<TOpenDispatch>(std::move(whole)));
    return rows;
}

// Nullopt means that there is no such dispatch; a dispatch without notes gives ten empty texts
// instead.
std::optional<Numbered<QString, 10>> NotesOfDispatch(const QString& number)
{
    TXQuery q;
    if (!q.RecSQL(Sql("Select * From TBLSEVKMAS Where TIP = 1 And BELGENO = %1", number)))
        return std::nullopt;
    Numbered<QString, 10> notes;
    for (int note = 1; note <= 10; note++)
        notes[note] = q.FieldByName(QString("ACIK%1").arg(note)).AsString();
    return notes;
}

// ---- Trucks

bool TTruck::Overloaded(double goods) const { return capacity > 0 && Exceeds(goods + tare, capacity); }
// Tare 10 and goods 5 on a capacity of 20 give 75. An unknown capacity gives 0, and the ratio is
// cut at 99, so a tiny capacity shows at most 9900 and the conversion to int stays in range.
int TTruck::Percent(double goods) const
{
    return capacity > 0 ? int(RoundToDecimals(std::min((goods + tare) / capacity, 99.0) * 100, 0)) : 0;
}

std::optional<TTruck> ReadTruck(const QString& plate)
{
    TXQuery q;
    if (!q.RecSQL(Sql("Select DARASI, ISTIHABADEDI From KAMYONSB Where PLAKA = %1", plate)))
        return std::nullopt;
    return TTruck{q.Fields(0).AsFloat(), q.Fields(1).AsFloat()};
}

// Only whether a row with this pair exists counts; the column that is read plays no part.
bool IsDriverOf(const QString& plate, const QString& driver)
{
    return TXQuery().RecSQL(Sql("Select PLAKA From KAMYONSOFOR Where PLAKA = %1 And SOFORISIM = %2", plate, driver));
}
