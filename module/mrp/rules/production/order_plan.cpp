/*
 * Builds the production state of order lines in two passes. ReadOrderPlan runs OrderStatement,
 * whose work order columns come from EachWorkOrder or AllWorkOrders, and fills one row per record.
 * With details, ReadOperations then collects the work orders of those rows, reads their operations
 * with one statement and hangs copies under each matching row. Columns are read by position
 * through TFieldsInOrder, so the select lists and the reading code must keep the same order.
 */
#include "module/mrp/rules/production/order_plan.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/data/dataset/xquery.h"

namespace {
// What production booked in of a product.
constexpr const char* kReceipts =
    "select sum(h.sthar_gcmik) from sthar h where k_produced(h.sthar_gckod, h.sthar_htur, h.sthar_ftirsip)"
    " and h.stok_kodu = a.stok_kodu and coalesce(h.yapkod,'') = coalesce(a.yapkod,'')";

// A work order belongs to another one that it names, or that the table of references names for it.
constexpr const char* kBelongs =
    "(w.isemrino = d.isemrino or w.refisemrino = d.isemrino or exists (select 1 from tblisemriref f"
    " where f.belgeno = w.isemrino and f.belge_tipi = 'I' and f.tepeisemrino = d.isemrino))";

// The columns of work orders, and the tables that they come from. Without details the open ones of a line are summed.
struct TWorkOrderPart {
    // Both makers must give five columns in the same order: number, delivery date, quantity,
    // produced and recorded by stations. ReadOrderPlan reads them by position and OrderStatement
    // sorts by column 15, the number.
    QString columns, tables;
};

// One row for each open work order. The left join keeps a line that has none, with an empty
// number. The movements of production carry either a work order number with line key 0 or the
// order number with its line key in the same column, so the case picks the first for a row with a
// work order and the second for one without.
TWorkOrderPart EachWorkOrder()
{
    // Quantities are summed per operation and the highest sum is taken, since the same goods pass
    // through several operations: 100 in the first and 80 in the second give 100, not 180.
    return {"d.isemrino, d.teslim_tarihi, d.miktar,"
            " case when d.isemrino is not null then ("
            + QString(kReceipts) + " and h.sthar_sipnum = d.isemrino and coalesce(h.stra_sipkont,0) = 0) else ("
            + kReceipts
            + " and h.sthar_sipnum = a.fisno and h.stra_sipkont = a.stra_sipkont) end,"
              " (select max(u.miktar) from (select sum(uretilenmiktar) miktar from uakmas where isemrino = d.isemrino"
              " group by opkodu, opsirano) u)",
        " left join isemri d on d.siparis_no = a.fisno and d.sipkont = a.stra_sipkont and d.stok_kodu = a.stok_kodu"
        " and coalesce(d.yapkod,'') = coalesce(a.yapkod,'') and coalesce(d.kapali,'H') = 'H'"};
}

// One row for each order line, so number and date are null. Produced is the sum of what was booked
// on the order line itself and what was booked on its open work orders; each part is coalesced, as
// a null in one would wipe out the other.
TWorkOrderPart AllWorkOrders()
{
    // The station records are matched by their own product, through any open work order of the
    // line, while the quantities ordered and produced also need the work order to be for the
    // product of the line.
    const QString ofLine = "d.siparis_no = a.fisno and d.sipkont = a.stra_sipkont and coalesce(d.kapali,'H') = 'H'";
    const QString ofProduct = ofLine
        + " and d.stok_kodu = a.stok_kodu and coalesce(d.yapkod,'') = coalesce(a.yapkod,'')";
    return {"null, cast(null as date), (select sum(d.miktar) from isemri d where " + ofProduct + "), coalesce(("
            + kReceipts + " and h.sthar_sipnum = a.fisno and h.stra_sipkont = a.stra_sipkont),0) + coalesce(("
            + kReceipts + " and h.sthar_sipnum in (select d.isemrino from isemri d where " + ofProduct
            + ") and coalesce(h.stra_sipkont,0) = 0),0),"
              " (select max(u.miktar) from (select sum(r.uretilenmiktar) miktar from isemri d join uakmas r"
              " on r.isemrino = d.isemrino where "
            + ofLine
            + " and r.stokkodu = a.stok_kodu and coalesce(r.yapkod,'') = coalesce(a.yapkod,'')"
              " group by r.opkodu, r.opsirano) u)",
        ""};
}

QString OrderStatement(const TSipUretPlanKisit& Kisit)
{
    const TWorkOrderPart work = Kisit.IsEmriDetay ? EachWorkOrder() : AllWorkOrders();
    // With what transfers between depots have moved
    const QString delivered = "k_got_of_order(a.firma_dovtut, a.firma_dovmal, a.sthar_malfisk)";
    TFilterConditions where;
    where.Add("a.sthar_ftirsip = '6'").Within("a.fisno", Kisit.SipNo).Within("a.stra_sipkont", Kisit.SipKont);
    where.Within("a.stok_kodu", Kisit.StokKodu).Within("a.sthar_aciklama", Kisit.CariKodu);
    if (Kisit.SipTip != TSipUretPlanTip::Any)
        where.Equal("a.sthar_htur", Kisit.SipTip == TSipUretPlanTip::Open ? "H" : "K");
    // Keeps lines delivered short as well as those delivered in excess.
    if (Kisit.SadeceFarkVeren)
        where.Add("a.sthar_gcmik <> " + delivered);
    // The range may name a work order that belongs to the one in the row, so the row stays if it
    // or one belonging to it is in the range. Lines without an open work order drop out, as d is
    // null there.
    if (Kisit.IsEmriDetay && !(Kisit.IsemriNo.from + Kisit.IsemriNo.to).trimmed().isEmpty())
        where.Add(Sql("exists (select 1 from isemri w where w.siparis_no = d.siparis_no and w.sipkont = d.sipkont"
                      " and %1 and %2)",
            SqlPiece{kBelongs}, TFilterConditions().Within("w.isemrino", Kisit.IsemriNo).Text()));
    return Sql("select a.fisno, a.stra_sipkont, a.stok_kodu, b.stok_adi, a.yapkod, e.gen_acik, a.sthar_aciklama,"
               " c.cari_isim, a.sthar_htur, a.sthar_gcmik, %1, a.sthar_gcmik - %1, a.irsaliye_tarih, a.sthar_testar, %2"
               " from sipatratamam a left join stsabit b on b.stok_kodu = a.stok_kodu"
               " left join casabit c on c.cari_kod = a.sthar_aciklama"
               " left join esnyapmas e on e.yapkod = a.yapkod%3"
               " where %4 order by 1, 2, 15",
        SqlPiece{delivered}, SqlPiece{work.columns}, SqlPiece{work.tables}, where.Text());
}

// Each operation once: as the machines' schedule has it, as the stations recorded it, or both in one row.
QString OperationStatement(const QStringList& workOrders, const TTextBounds& range)
{
    // The condition is written once for w and then reused for d by replacing the column name. A
    // range that names the upper work order thus brings the operations of all that belong to it,
    // and one that names a lower order brings only that one.
    const SqlPiece given = TFilterConditions().Within("w.isemrino", range).Text();
    // "own" pairs each work order of the list (tepe) with itself and those belonging to it; the
    // grouping removes the doubles that come from reading both the schedule and isemri. The full
    // join then gives kind 1 for an operation in both, 2 if only planned, 3 if only recorded. Work
    // order, operation, its index and the machine must all agree: an operation planned on one
    // machine and recorded on another gives two rows, of kinds 2 and 3.
    return Sql(
        "with own as (select d.isemrino tepe, w.isemrino from isemri d"
        " join (select isemrino, refisemrino, siparis_no, sipkont from uakisemrirhb"
        " union all select isemrino, refisemrino, siparis_no, sipkont from isemri) w"
        " on w.siparis_no = d.siparis_no and w.sipkont = d.sipkont and %2"
        " where d.isemrino in %1 and (%3 or %4) group by d.isemrino, w.isemrino),"
        " planned as (select o.tepe, g.* from own o join uakisemrirhb g on g.isemrino = o.isemrino"
        " where coalesce(g.kapali,'H') <> 'E'),"
        " recorded as (select o.tepe, r.isemrino, r.opkodu, r.opsirano, r.mrpmakineno, r.istasyonkodu,"
        " sum(r.uretilenmiktar) miktar, min(r.baslangictarih) bastar, max(r.bitistarihsaat) bittar"
        " from own o join uakmas r on r.isemrino = o.isemrino"
        " group by o.tepe, r.isemrino, r.opkodu, r.opsirano, r.mrpmakineno, r.istasyonkodu)"
        " select coalesce(p.tepe, r.tepe), case when r.tepe is null then 2 when p.tepe is null then 3 else 1 end,"
        " coalesce(p.isemrino, r.isemrino), coalesce(p.stok_kodu, w.stok_kodu), coalesce(p.clc_stok_adi, s.stok_adi),"
        " coalesce(p.yapkod, w.yapkod), e.gen_acik, coalesce(p.jo_code, r.opkodu), k.opisim,"
        " coalesce(p.demir_kodu, m.demir_kodu), coalesce(p.demir_ismi, m.demir_ismi),"
        " coalesce(p.istkodu, r.istasyonkodu), i.istisim, p.miktar, p.si_start_date, p.si_end_date,"
        " r.miktar, r.bastar, r.bittar"
        " from planned p full join recorded r on r.tepe = p.tepe and r.isemrino = p.isemrino and r.opkodu = p.jo_code"
        " and r.opsirano = p.jo_job_index and r.mrpmakineno = p.si_machine_id"
        " left join isemri w on w.isemrino = r.isemrino left join stsabit s on s.stok_kodu = w.stok_kodu"
        " left join mrpmakine m on m.inckeyno = r.mrpmakineno"
        " left join operations_katalog k on k.opkodu = coalesce(p.jo_code, r.opkodu)"
        " left join istasyon i on i.istkodu = coalesce(p.istkodu, r.istasyonkodu)"
        " left join esnyapmas e on e.yapkod = coalesce(p.yapkod, w.yapkod)"
        " order by 1, 3, coalesce(p.jo_job_index, r.opsirano), 2",
        workOrders, SqlPiece{kBelongs}, given, SqlPiece{QString(given.text).replace("w.isemrino", "d.isemrino")});
}

// Make a new one for each record, as the position starts at 0 and does not go back. Two reads must
// not stand in one expression whose order of evaluation is open, or the columns could be swapped.
class TFieldsInOrder {  // each call reads the next column
public:
    explicit TFieldsInOrder(TXQuery& query) : q(query) {}
    QString Text() { return q.Fields(field++).AsString().trimmed(); }
    int Whole() { return q.Fields(field++).AsInteger(); }
    double Number() { return q.Fields(field++).AsFloat(); }
    QDateTime Date()
    {
        // A zero date from the database becomes the empty date, so that callers have one value for
        // none.
        const QDateTime date = q.Fields(field++).AsDateTime();
        return IsZeroDate(date) ? EmptyDate() : date;
    }

private:
    TXQuery& q;
    int field = 0;
};

void ReadOperations(TSipUretPlanMasList& rows, const TTextBounds& range)
{
    // The pointers stay good because the list owns its rows and is not changed here. A multimap
    // lets several rows share a number, and each of them then gets the details.
    std::multimap<QString, TSipUretPlanMas*> byWorkOrder;
    for (const auto& row : rows)
        if (!row->IsemriNo.isEmpty())
            byWorkOrder.emplace(row->IsemriNo, row.get());
    QStringList numbers;
    for (const auto& [number, row] : byWorkOrder)
        numbers += number;
    // Without details to look for, no statement is run; an empty list would leave nothing to
    // compare in the "in" condition.
    if (numbers.isEmpty())
        return;
    constexpr int kKinds[] = {4123, 4124, 4125};
    TXQuery q;
    for (q.RecSQL(OperationStatement(numbers, range)); !q.Eof(); q.Next()) {
        TFieldsInOrder f(q);
        // The first column is the upper work order, whose number finds the rows. Both sides were
        // trimmed by Text(), so they compare equal.
        const auto [first, last] = byWorkOrder.equal_range(f.Text());
        // The kinds run from 1 to 3 and the array from 0: kind 3, only recorded, takes the last
        // message.
        TSipUretPlanTra each{.Tip = GetModuleMessageText(kKinds[f.Whole() - 1], 16)};
        for (QString* text : {&each.IsEmriNo, &each.StokKodu, &each.StokAdi, &each.YapKodu, &each.YapAcik, &each.OpKodu,
                 &each.OpAdi, &each.MakKodu, &each.MakAdi, &each.IstKodu, &each.IstAdi})
            *text = f.Text();
        each.PlanMiktar = f.Number();
        each.PlanBasTar = f.Date();
        each.PlanBitTar = f.Date();
        each.GercekMiktar = f.Number();
        each.GercekBasTar = f.Date();
        each.GercekBitTar = f.Date();
        // Each row gets its own copy, since the text with the order and its line differs from row
        // to row.
        for (auto row = first; row != last; ++row) {
            each.Siparis = QString("%1 / %2").arg(row->second->SipNo).arg(row->second->SipKont);
            row->second->Detaylar.push_back(std::make_unique<TSipUretPlanTra>(each));
        }
    }
}

// The same letters as in the filter of OrderStatement; any other one gives an empty text.
QString StateText(const QString& letter)
{
    return letter == "H" ? Msg(16, 136, "Open") : letter == "K" ? Msg(16, 155, "Closed") : QString();
}
}

TSipUretPlanMasList ReadOrderPlan(const TSipUretPlanKisit& Kisit)
{
    TSipUretPlanMasList rows;
    TXQuery q;
    for (q.RecSQL(OrderStatement(Kisit)); !q.Eof(); q.Next()) {
        TFieldsInOrder f(q);
        // The row lives behind a pointer, so it stays in place when the list grows.
        TSipUretPlanMas& row = *rows.emplace_back(std::make_unique<TSipUretPlanMas>());
        row.SipNo = f.Text();
        row.SipKont = f.Whole();
        for (QString* text : {&row.StokKodu, &row.StokAdi, &row.YapKodu, &row.YapAcik, &row.CariKodu, &row.CariAdi})
            *text = f.Text();
        row.Tip = StateText(f.Text());
        row.SiparisMik = f.Number();
        row.TeslimatMik = f.Number();
        row.SipBakiyeMik = f.Number();
        row.YuklemeTar = f.Date();
        row.SipTesTar = f.Date();
        row.IsemriNo = f.Text();
        row.IsemriTesTar = f.Date();
        row.IsemriMik = f.Number();
        row.UretimMik = f.Number();
        row.UakMik = f.Number();
    }
    // Runs after the first loop has ended, since it needs the work order numbers of all rows.
    if (Kisit.IsEmriDetay)
        ReadOperations(rows, Kisit.IsemriNo);
    return rows;
}
