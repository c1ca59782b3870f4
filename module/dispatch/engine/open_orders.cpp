/*
 * Finds the customer orders, and their lines, that can still be dispatched, and answers questions
 * about their keys, due dates and notes. ListOpenOrderLines and ListOpenOrders share the condition
 * from OpenOrderWhere, so the same filter picks the same lines for both. Both run through their
 * result once to load the stock measures and again to build the rows, and take out locked
 * customers at the end. Settings choose the view and switch some of the conditions. LinesOfOrders
 * and DueDatesOfOpenLines put together lighter conditions of their own over SEVKSIPARIS.
 */
#include "module/dispatch/engine/open_orders.h"
#include "module/core/settings/shared_params.h"
#include "module/core/format/dates.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/sql/approved.h"
#include "module/core/sql/scope.h"
#include "module/data/dataset/xquery.h"
#include "module/dispatch/rules/measures.h"
#include "module/dispatch/rules/settings.h"
#include "module/invoice/params/param_record.h"

// OpenOrderWhere adds the conditions on region and weekday under the same switch, so view and
// conditions have to change together.
QString OpenOrderView() { return DispatchByRegions.IsOn() ? "SEVKSIPARISDAG" : "SEVKSIPARIS"; }

static const TSpecialParam onlyUndelivered{
    "SEVKYUKLEME", "FATSIPGETIRME", 44325, "Dispatches leave out orders that were delivered in full."};

QString OpenOrderCondition(const PARAM& prm)
{
    // With FAZTESORANKONT the limit is FAZTESMIKTAR in place of MIKTAR: at MIKTAR 100,
    // FAZTESMIKTAR 110 and SEVKMIKTAR 105 the line is open only with that parameter on. The third
    // piece brings its own And, so it can be empty. Coalesce keeps lines whose UPDATE_KODU is
    // null.
    return Sql("SUBE_KODU = %1 And HARTUR <> 'K' And SIPTIPI <> 3 And Coalesce(UPDATE_KODU, ' ') <> 'Y'"
               " And %2 > SEVKMIKTAR%3 And %4",
        NeededSession().Branch(), SqlPiece{prm.FAZTESORANKONT ? "FAZTESMIKTAR" : "MIKTAR"},
        SqlPiece{onlyUndelivered.IsOn() ? " And MIKTAR > TESMIKTAR" : ""}, Approved());
}

// Shared with LinesOfOrders, so that taking whole orders obeys the same line filters as the list
// of lines.
static void AddLineFilters(TFilterConditions& where, const TOpenOrderFilter& filter)
{
    where.Within("HARTESTAR", filter.due);
    where.Within("STOKKODU", filter.stock);
    where.Within("STGRUP", filter.stockGroup);
    where.Within("SATICI_KODU", filter.seller);
    where.Within("KOSULKODU", filter.condition);
    where.Within("DEPOKODU", filter.depot);
}

static const TSpecialParam undispatchedColumn{"SEVKYUKLEME", "SEVKHARICALANI", 44314,
    "Column of STSABITEK that keeps a stock out of the dispatches", TSpecialParam::Text};

// The company may mark stocks, in a column of its choice, as never dispatched.
static void LeaveOutExcludedStocks(TFilterConditions& where)
{
    // Each column named by the setting adds its own condition, so a mark in one of them is enough
    // to leave the stock out. Without columns nothing is added.
    for (const QString& column : ColumnsOfSetting(undispatchedColumn, "STSABITEK"))
        where.Add(Sql("STOKKODU Not In (Select STOK_KODU From STSABITEK Where %1 = 'SEVKHARICI')", SqlPiece{column}));
}

static SqlPiece OpenOrderWhere(const PARAM& prm, const TOpenOrderFilter& filter)
{
    TFilterConditions where;
    where.Add(OpenOrderCondition(prm));
    where.Within("TARIH", filter.ordered);
    where.Within("FISNO", filter.number);
    where.Within("PLA_KODU", filter.salesman);
    where.Within("PROJE_KODU", filter.project);
    where.Within("CARI_KODU", filter.customer);
    where.Within("CRAPOR_KODU1", filter.customerCode1);
    where.Within("CGRUP_KODU", filter.customerGroup);
    where.Within("USTTESTCARI", filter.deliveryCustomer);
    where.Within("RAPOR_KODU1", filter.deliveryCode1);
    where.Within("GRUP_KODU", filter.deliveryGroup);
    where.Equal("KOD1", filter.kod1);
    where.Equal("KOD2", filter.kod2);
    where.Equal("ACIKLAMA", filter.aciklama);
    // These filters look for a part of the note: "cold" also meets "keep cold". Empty ones are
    // skipped.
    for (int note = 1; note <= 8; note++)
        if (!filter.notes[note].isEmpty())
            where.Add(Sql("Strpos(ACIK%1, %2) > 0", note, filter.notes[note]));
    AddLineFilters(where, filter);
    LeaveOutExcludedStocks(where);
    if (DispatchByRegions.IsOn()) {
        where.Equal("BOLGEKOD", filter.region);
        // The chosen days are alternatives: 1 and 3 give "GUN1 = '1' Or GUN3 = '1'". With no day
        // chosen the text is empty, which stands for any day.
        QStringList days;
        for (const int day : filter.weekdays)
            days += Sql("GUN%1 = '1'", day);
        where.Add(days.join(" Or "));
    }
    return where.Text();
}

// Customers who are locked for dispatch orders, or for orders.
template <class Row> static void LeaveOutLocked(TOpenList<Row>& list, QString Row::*code, QString Row::*name)
{
    // Distinct codes, so that the locks are asked for once, however many rows a customer has.
    QSet<QString> customers;
    for (const auto& row : list.rows)
        customers += (*row).*code;
    const QSet<QString> locked = LockedCustomers(customers.values(), {59, 7});
    // The test also does work: it notes code and name while the row still exists, just before
    // erase_if removes it.
    std::erase_if(list.rows, [&](const std::unique_ptr<Row>& row) {
        if (locked.contains((*row).*code))
            list.locked += (*row).*code + '-' + (*row).*name;
        return locked.contains((*row).*code);
    });
    list.locked.removeDuplicates();
}

// Expects a freshly opened query with a column STOKKODU. It reads from the current row to the end,
// so a query that had moved on would lack the measures of the rows before.
static TStockMeasures MeasuresOfRows(TXQuery& rows)
{
    QSet<QString> stocks;
    const TField& stock = rows.FieldByName("STOKKODU");
    for (; !rows.Eof(); rows.Next())
        stocks += stock.AsString();
    // Back to the first row, as the callers start their own loop right after this.
    rows.First();
    return TStockMeasures(stocks.values());
}

// Own without text is treated like ByStock. With DispatchUnsorted on, that gives "STOKKODU,
// HARTESTAR, INCKEYNO".
static QString OpenOrderSorting(TOpenOrderSort sort, const QString& own)
{
    if (sort == TOpenOrderSort::Own && !own.trimmed().isEmpty())
        return own;
    return QString(DispatchUnsorted.IsOn() ? "" : "FISNO, ") + (sort == TOpenOrderSort::ByLine ? "SIPKONT" : "STOKKODU")
        + ", HARTESTAR, INCKEYNO";
}

TOpenList<TOpenOrderLine> ListOpenOrderLines(
    const PARAM& prm, const TOpenOrderFilter& filter, TOpenOrderSort sort, const QString& own)
{
    TXQuery q;
    // The loop below reads these columns by position. A column added, removed or moved here needs
    // the same change there.
    q.RecSQL(Sql("Select INCKEYNO, TARIH, STHAR_TESTAR, FISNO, SIPKONT, CARI_KODU, CARI_ADI, HARTESTCARI, STOKKODU,"
                 " STOKADI, YAPKOD, YAPACIK, KOSULKODU, MIKTAR, MALFAZLASI, TESMIKTAR, TESMALFAZLASI, SEVKMIKTAR,"
                 " SEVKMALFAZLASI, DEPOKODU, KESIN_PLAN, SIPTURU, KOLISTOK, SIPOLCUBR, CEVRIM"
                 " From %1 SS Where %2 Order By %3",
        SqlPiece{OpenOrderView()}, OpenOrderWhere(prm, filter), SqlPiece{OpenOrderSorting(sort, own)}));
    const TStockMeasures measures = MeasuresOfRows(q);
    // A code that is not in this table gives an empty text.
    const QHash<QString, QString> words{{"K", Msg(3069, "Firm")}, {"P", Msg(3070, "Planned")},
        {"S", Msg(3071, "From stock")}, {"B", Msg(1212, "Waiting")}};
    TOpenList<TOpenOrderLine> list;
    for (; !q.Eof(); q.Next()) {
        int column = 0;  // in the order of the statement
        // Each call moves on by one column, so the calls have to run in the order of the statement
        // and none may be left out.
        const auto next = [&]() -> TField& { return q.Fields(column++); };
        // The reference is to the object on the heap, not to the slot in the vector, so it is not
        // disturbed when the vector grows.
        TOpenOrderLine& line = *list.rows.emplace_back(std::make_unique<TOpenOrderLine>());
        line.Key = next().AsInteger();
        line.Tarih = next().AsDateTime();
        line.TesTar = next().AsDateTime();
        line.FisNo = next().AsString();
        line.SipKont = next().AsInteger();
        for (QString* text : {&line.CariKodu, &line.CariAdi, &line.TesCari, &line.StokKodu, &line.StokAdi, &line.YapKod,
                 &line.YapAcik, &line.KosulKodu})
            *text = next().AsString();
        for (double* quantity : {&line.Miktar, &line.MalFazlasi, &line.TesMiktar, &line.TesMalFazlasi, &line.SevkMiktar,
                 &line.SevkMalFazlasi})
            *quantity = next().AsFloat();
        line.DepoKodu = next().AsInteger();
        line.KesinPlan = words.value(next().AsString());
        line.SipTuru = words.value(next().AsString());
        line.Koli = next().AsInteger() ? QStringLiteral("E") : QStringLiteral("H");
        // Read into a variable of its own: with two calls of next() among the arguments below, the
        // order in which they run would not be fixed, and unit and factor could change places.
        const int unit = next().AsInteger();
        // The weight is of what is not delivered, not of what is not dispatched: MIKTAR 10 and
        // TESMIKTAR 3 give the weight of 7.
        line.Agirlik = measures.OfLine(line.StokKodu, unit, next().AsFloat(), line.Undelivered()).weight;
    }
    LeaveOutLocked(list, &TOpenOrderLine::CariKodu, &TOpenOrderLine::CariAdi);
    return list;
}

TOpenList<TOpenOrder> ListOpenOrders(const PARAM& prm, const TOpenOrderFilter& filter)
{
    TXQuery q;
    // The inner statement finds orders with at least one line that meets the filter; the outer one
    // reads the lines of those orders without that filter. If one line of three is open, all three
    // count in the weight and volume.
    q.RecSQL(Sql("Select FISNO, USTTESTAR, CARI_KODU, CARI_ADI, USTTESTCARI, STOKKODU, SIPOLCUBR, CEVRIM, MIKTAR"
                 " From SEVKSIPARIS Where %1 And FISNO In (Select FISNO From %2 SS Where %3) Order By FISNO",
        SqlPiece{WhereXValue()}, SqlPiece{OpenOrderView()}, OpenOrderWhere(prm, filter)));
    const TStockMeasures measures = MeasuresOfRows(q);
    TOpenList<TOpenOrder> list;
    for (; !q.Eof(); q.Next()) {
        // A new order starts where the number changes. This relies on Order By FISNO; without it
        // one order could be split over several rows with partial totals. The head fields come
        // from the first line.
        if (list.rows.empty() || list.rows.back()->FisNo != q.Fields(0).AsString()) {
            TOpenOrder& order = *list.rows.emplace_back(std::make_unique<TOpenOrder>());
            order.FisNo = q.Fields(0).AsString();
            order.USTTESTAR = q.Fields(1).AsDateTime();
            order.Cari_Kodu = q.Fields(2).AsString();
            order.Cari_Adi = q.Fields(3).AsString();
            order.UstTestCari = q.Fields(4).AsString();
        }
        const TLoad load = measures.OfLine(
            q.Fields(5).AsString(), q.Fields(6).AsInteger(), q.Fields(7).AsFloat(), q.Fields(8).AsFloat());
        list.rows.back()->TopAgirlik += load.weight;
        list.rows.back()->TopHacim += load.volume;
    }
    // Row is named here because the two members are inherited: their pointers are of the type
    // TKumule, and the compiler could not settle on TOpenOrder by itself.
    LeaveOutLocked<TOpenOrder>(list, &TOpenOrder::Cari_Kodu, &TOpenOrder::Cari_Adi);
    return list;
}

// The open condition is not applied here, so a key in the result does not say that something is
// left to dispatch. Excluded stocks are left out with and without a filter. The keys come by order
// number, then by line.
std::vector<int> LinesOfOrders(const QStringList& numbers, const TOpenOrderFilter* filter)
{
    TFilterConditions where;
    where.Add(WhereXValue());
    where.Add(Sql("FISNO In %1", numbers));
    LeaveOutExcludedStocks(where);
    if (filter) {
        AddLineFilters(where, *filter);
        where.Within("PLASIYER_KODU", filter->salesman);
    }
    std::vector<int> keys;
    TXQuery q;
    for (q.RecSQL(Sql("Select INCKEYNO From SEVKSIPARIS Where %1 Order By FISNO, SIPKONT", where.Text())); !q.Eof();
         q.Next())
        keys.push_back(q.Fields(0).AsInteger());
    return keys;
}

TDateBounds DueDatesOfOpenLines(const TTextBounds& numbers)
{
    TFilterConditions where;
    where.Add(WhereXValue());
    where.Add("HARTUR <> 'K' And MIKTAR > SEVKMIKTAR");
    where.Within("FISNO", numbers);
    TXQuery q;
    q.RecSQL(Sql("Select Min(HARTESTAR), Max(HARTESTAR) From SEVKSIPARIS Where %1", where.Text()));
    // Min and Max give one row even when no line matches; its empty dates show up here as a zero
    // date, and both bounds become today.
    if (IsZeroDate(q.Fields(0).AsDateTime()))
        return {Today(), Today()};
    return {q.Fields(0).AsDateTime(), q.Fields(1).AsDateTime()};
}

std::optional<Numbered<QString, 10>> NotesOfOrders(const QStringList& numbers)
{
    std::optional<Numbered<QString, 10>> notes;
    // The rows arrive in no set order, so the place in numbers decides. If the numbers are A, B, C
    // and only A and B have notes, those of B are returned, whichever row is read first.
    qsizetype latest = -1;
    TXQuery q;
    q.RecSQL(Sql("Select * From TBLFATUEK Where SUBE_KODU In (%1, -1) And FKOD = '6' And FATIRSNO In %2",
        NeededSession().Branch(), numbers));
    for (; !q.Eof(); q.Next()) {
        const qsizetype place = numbers.lastIndexOf(q.FieldByName("FATIRSNO").AsString());
        if (place < latest)
            continue;
        latest = place;
        // Starts with empty notes again, so that those of an earlier order do not mix with these.
        notes.emplace();
        for (int note = 1; note <= 10; note++)
            (*notes)[note] = q.FieldByName(QString("ACIK%1").arg(note)).AsString();
    }
    return notes;
}
