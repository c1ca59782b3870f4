#include "module/invoice/document/links/goods_beside.h"
#include "module/core/format/numbers.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/array_values.h"
#include "module/core/sql/bound_sql.h"
#include "module/core/text/text.h"
#include "module/invoice/document/conversion/conversion.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/document/links/billed/beside_lines.h"
#include "module/invoice/document/links/billed/goods_days.h"
#include "module/invoice/document/links/billed/goods_to_take.h"
#include "module/invoice/document/links/billed/stored_lines.h"
#include "module/invoice/document/links/billed/waybill_rows.h"
#include "module/invoice/document/links/orders_of_waybills.h"
#include "module/invoice/document/links/posted_waybills.h"
#include "module/invoice/document/storage/stored_state.h"
#include "module/invoice/lines/line_rows.h"
#include "module/invoice/lines/temporary_stock.h"
#include "module/invoice/lines/waybills/invoiced_waybills.h"
#include "module/invoice/params/params.h"

// ---- Which waybills

static QStringList WaybillNumbers(const QString& statement)
{
    const CachedRows rows(Database().run(statement.toStdString()));
    QStringList numbers;
    for (int row = 0; row < rows.RowCount(); row++)
        numbers += rows.Text("waybill", row);
    return numbers;
}

static QStringList WaybillsAside(const TGnlFat& invoice)
{
    return WaybillNumbers(Sql("select distinct waybill from %1 where beside and whole", GoodsAside(invoice)));
}

QStringList WaybillsWithoutLine(const TGnlFat& invoice)
{
    return WaybillNumbers(Sql("select distinct fisno waybill from k_tied_rows where sube_kodu=%1 and sthar_ftirsip=%2 "
                              "and irsaliye_no=%3 and sthar_aciklama=%4 and not beside",
        int(invoice.FSube_Kodu), AltFatKod[afSAIrs], invoice.Ust.FatIrs_No, invoice.Ust.Cari.Kod));
}

QStringList WaybillsBeside(const TGnlFat& invoice)
{
    if (invoice.FAltFat != afAFat)
        return {};
    const TUstBilgiler& u = invoice.Ust;
    const bool linked = invoice.fFatnoLinkedEfatnoId > 0;
    const int eInvoice = linked ? invoice.fFatnoLinkedEfatnoId : EInvoiceOf(invoice);
    QStringList numbers = invoice.Waybills.AnsweredPapers;
    if (!linked)  // also where it has another number by now
        numbers += WaybillsAside(invoice);
    for (const TEnteredWaybill& each : EnteredWaybills(WaybillsNamedBy(eInvoice), invoice))
        if (!numbers.contains(each.number) && each.elsewhere.isEmpty() && each.customer == u.Cari.Kod
            && !each.unfinished && (each.Open() || each.invoice == u.FatIrs_No))
            numbers += each.number;
    return numbers;
}

// ---- What it gives back

// Of "aside". Where the lines are gone that were made of it, or have other goods, the waybill had named the wrong ones:
// these never came.
static SqlPiece IsStillBilled(const TGnlFat& invoice)
{
    return {Sql("(beside or exists (select from tblsthar where %1 and irs_inckeyno in (key, joined) and "
                "stok_kodu=stock and coalesce(yapkod,'')=variant))",
        LinesOfInvoice(invoice))};
}

// Of "aside". With a parcel all that it holds is given back.
static SqlPiece ComesWithAny(const TGnlFat& invoice, const QStringList& stocks)
{
    return {Sql("(stock in %1 or exists (select from tblsthar where sube_kodu=%2 and fisno=waybill and l_yedek9>0 and "
                "l_yedek9 in (key, parcel) and stok_kodu in %1))",
        stocks, int(invoice.FSube_Kodu))};
}

static void Unlink(const TGnlFat& invoice, const QStringList& waybills)
{
    Database().run(Sql("delete from tblbelgebaglanti where hedef_belge_no=%1 and hedef_carikodu=%2 and "
                       "hedef_belge_tipi=2 and kaynak_belge_tipi=4 and kaynak_carikodu=%2 and kaynak_belge_no in %3",
        invoice.Ust.FatIrs_No, invoice.Ust.Cari.Kod, waybills)
                       .toStdString());
}

static void GiveBack(TGnlFat& invoice, const QStringList& waybills, const SqlPiece& which)
{
    const QString statement = Sql("select key, waybill from %1 where waybill in %2 and %3 and %4", GoodsAside(invoice),
        waybills, IsStillBilled(invoice), which);
    const CachedRows rows(Database().run(statement.toStdString()));
    if (!rows.Found())
        return;
    QStringList keys, numbers;
    for (int row = 0; row < rows.RowCount(); row++) {
        keys += rows.Text("key", row);
        numbers += rows.Text("waybill", row);
    }
    LeaveOrders(invoice);
    WaybillParking(invoice, WaybillParking::Whole).GiveBack(keys);
    DeliverOrders(invoice);  // of those that stay
    Unlink(invoice, numbers);
}

void GiveBackNamedWaybills(TGnlFat& invoice)
{
    const QStringList waybills = WaybillsAside(invoice);
    if (waybills.isEmpty())
        return;
    HoldWaybills(invoice, waybills);
    GiveBack(invoice, waybills, {"beside"});
    DateByWaybills(invoice);
    BalancePostedGoods(invoice);
}

// ---- What it takes

// Less than nothing, where a correction bills less than the waybills gave. Goods that an e-invoice has billed and that
// never came are billed all the same: no other invoice asks for them. But where waybills are billed in parts, they keep
// whatever their invoice gives up.
static TStillBilled StillBilled(const TGnlFat& invoice)
{
    const SqlPiece keepsSent{invoice.Prm.IrsaliyeParcalama == 'E' ? "false" : "true"};
    const QString ofLines = Sql(
        "select stok_kodu as stock, coalesce(yapkod,'') as variant, coalesce(l_yedek9,0)=-1 as is_parcel, %1 as typed, "
        "case when %2 and abs(d.gelenfiyat - case when sthar_dovtip>0 then sthar_dovfiat else sthar_bf end) < "
        "0.0000001 then d.gelenmiktar end as sent, null as given from (select * from tblsthar where %3) line left join "
        "tblkalemdetay d on d.refinckeyno=line.inckeyno and d.tablotipi=1",
        SqlPiece{kStockOfRow}, keepsSent, LinesOfInvoice(invoice));
    const QString ofWaybills = Sql("select stock, variant, parcel=-1, null, null, pieces from %1 where %2",
        GoodsAside(invoice), IsStillBilled(invoice));
    const QString statement = Sql(
        "select stock, variant, is_parcel, coalesce(greatest(sum(typed), sum(sent)), 0) - coalesce(sum(given), 0) "
        "pieces from (%1 union all %2) goods group by stock, variant, is_parcel",
        SqlPiece{ofLines}, SqlPiece{ofWaybills});
    const CachedRows rows(Database().run(statement.toStdString()));
    TStillBilled billed;
    for (int row = 0; row < rows.RowCount(); row++) {
        TPiecesOfGoods& kind = rows.Text("is_parcel", row) == "t" ? billed.parcels : billed.goods;
        const double pieces = RoundToDecimals(rows.Float("pieces", row), invoice.NDSVal[ndstMiktar]);
        kind.emplace(TGoodsCode(rows.Text("stock", row), rows.Text("variant", row)), pieces);
    }
    return billed;
}

// Where the invoice bills more or less by now than its waybills gave, these begin anew. What lines were made of stays
// theirs, unless the e-invoice is tied to them only now.
static TStillBilled GiveBackChanged(TGnlFat& invoice, const QStringList& waybills)
{
    const TStillBilled billed = StillBilled(invoice);
    QStringList changed;
    bool isLess = false;
    for (const auto& [goods, left] : billed.goods)
        if (left != 0) {
            changed += goods.first;
            isLess = isLess || left < 0;
        }
    if (!isLess && (changed.isEmpty() || WaybillsAside(invoice).isEmpty()))
        return billed;
    const bool isTiedNow = isLess && invoice.fFatnoLinkedEfatnoId > 0;
    GiveBack(invoice, waybills, {isTiedNow ? "true" : "beside and " + ComesWithAny(invoice, changed).text});
    return StillBilled(invoice);
}

// Those for an order come last: the invoice may have told the order of its goods itself.
static std::vector<TOpenGoods> ReadOpenGoods(const TGnlFat& invoice, const QStringList& waybills)
{
    const QString statement = Sql(
        "select inckeyno, l_yedek9 parcel, fisno, sthar_tarih, stok_kodu, yapkod, %1 pieces, %2 free from tblsthar "
        "where %3 order by fisno in %4, sthar_tarih, fisno, sthar_sipnum is not null, sira",
        SqlPiece{kStockOfRow}, SqlPiece{kFreeOfRow}, OpenRows(invoice, waybills), WaybillsForOthers(invoice, waybills));
    const CachedRows rows(Database().run(statement.toStdString()));
    std::vector<TOpenGoods> open;
    for (int row = 0; row < rows.RowCount(); row++)
        open.push_back({rows.Integer("inckeyno", row), rows.Integer("parcel", row), rows.Text("fisno", row),
            rows.Date("sthar_tarih", row), {rows.Text("stok_kodu", row), rows.Text("yapkod", row)},
            rows.Float("pieces", row), rows.Float("free", row)});
    return open;
}

// Who has typed lots with the invoice says by them which of the goods it bills: pieces by rows.
static std::map<int, double> TypedLots(const TGnlFat& invoice, const std::vector<TOpenGoods>& open)
{
    std::map<int, double> lots;
    if (NeededSession().Company().SeriTakibi != 'E')
        return lots;
    const CachedRows rows(
        Database().run(Bind("select s.stra_inc row, sum(t.pieces) pieces from k_typed_lots(%1::int[], '{}', %2, %3, "
                            "%4) t join tblseritra s on s.inckeyno=t.serial group by 1",
            ArrayCell(open, [](const TOpenGoods& row) { return QString::number(row.key); }), invoice.Ust.FatIrs_No,
            AltFatKod[invoice.FAltFat], SetAsideKinds(invoice.IsSatisTarafi())[0])));
    for (int row = 0; row < rows.RowCount(); row++)
        lots[rows.Integer("row", row)] = rows.Float("pieces", row);
    return lots;
}

static std::vector<TTakenGoods> GoodsToTake(
    const TGnlFat& invoice, const std::vector<TOpenGoods>& open, TStillBilled billed)
{
    billed.goods.erase({kTemporaryStock, {}});  // nobody knows yet whether these are the same goods
    TGoodsToTake goods(open, billed, invoice.NDSVal[ndstMiktar]);
    goods.ReserveParcels();
    goods.ReserveLots(TypedLots(invoice, open));
    return goods.Take();
}

static bool TakeGoods(TGnlFat& invoice, const QStringList& waybills)  // false: there are none
{
    const TStillBilled billed = GiveBackChanged(invoice, waybills);
    const std::vector<TOpenGoods> open = ReadOpenGoods(invoice, waybills);
    std::vector<TWaybillPart> parts;
    TSourceDocuments sources;
    for (const TTakenGoods& taken : GoodsToTake(invoice, open, billed)) {
        parts.push_back(taken.Part());
        if (!sources.empty() && sources.back().FatIrs_No == taken.row->waybill)
            continue;
        TUstBilgiler& source = sources.emplace_back(invoice.Ust);
        source.FtIrSip = afAIrs;
        source.FatIrs_No = taken.row->waybill;
        source.Tarih = taken.row->day;
    }
    if (parts.empty())
        return false;
    WaybillParking(invoice, WaybillParking::Whole).Tie(parts);
    Unlink(invoice, NumbersOf(sources));  // some of their goods may be its already
    LinkToSources(invoice, sources);
    DeliverOrders(invoice);
    return true;
}

void SetWaybillsAside(TGnlFat& invoice, const QStringList& waybills)
{
    if (waybills.isEmpty())
        return;
    if (TakeGoods(invoice, waybills))
        FollowWarehouses(invoice);
    DateByWaybills(invoice);
    BalancePostedGoods(invoice);
}

std::vector<TBillingInvoice> SetAsideForItsInvoices(
    TGnlFat& waybill, const QString& official, const QString& senderTaxNumber)
{
    TUstBilgiler received = waybill.Ust;
    received.Gib_Fatirs_No = official;
    std::vector<TBillingInvoice> billing = InvoicesThatBill(received, senderTaxNumber, StocksOf(waybill.FGnlKalemler));
    for (const QString& number : waybill.Waybills.AnsweredPapers)
        billing.push_back({.number = number, .customer = received.Cari.Kod, .branch = waybill.FSube_Kodu});
    std::erase_if(billing, [&](const TBillingInvoice& each) {  // what is gone meanwhile
        if (!each.MayTake(waybill.Ust))
            return false;
        TGnlFat invoice(waybill.FHata, GetFatParam(afAFat), afAFat, false, nullptr, waybill.FSube_Kodu);
        if (!invoice.BulVeGetir(afAFat, each.number, each.customer, true, false, false))
            return true;
        LockStoredDocument(invoice, invoice.Ust);
        SetWaybillsAside(invoice, {waybill.Ust.FatIrs_No});
        return false;
    });
    return billing;
}

bool LacksGoodsOf(const TGnlFat& invoice, const QStringList& waybills)
{
    const TPiecesOfGoods billed = StillBilled(invoice).goods;
    const CachedRows open(Database().run(
        Sql("select distinct stok_kodu, yapkod from tblsthar where %1 and sthar_gcmik>0", OpenRows(invoice, waybills))
            .toStdString()));
    for (int row = 0; row < open.RowCount(); row++)
        if (const auto goods = billed.find({open.Text("stok_kodu", row), open.Text("yapkod", row)});
            goods != billed.end() && goods->second > 0)
            return true;
    return false;
}

void LinkWaybillsBeside(TGnlFat& purchase)
{
    const TUstBilgiler& u = purchase.Ust;
    const CachedRows aside(Database().run(
        Sql("select distinct waybill, day, order_number from %1 where beside", GoodsAside(purchase)).toStdString()));
    for (int row = 0; row < aside.RowCount(); row++) {
        const QString order = aside.Text("order_number", row);
        purchase.LineRows.FBelgeBagList.removeIf([&](const QString& link) {
            const QStringList part = SplitPipeListEx(link);
            return !order.isEmpty() && part[0] == order && part[2] == "7";
        });
        purchase.LineRows.BelgeBagListEkle(
            aside.Text("waybill", row), u.FatIrs_No, "4", "2", u.Cari.Kod, aside.Date("day", row), u.Tarih);
    }
}
