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

// Its save ties it to the received e-invoice of that key.
static bool IsBeingTied(const TGnlFat& invoice) { return invoice.fFatnoLinkedEfatnoId > 0; }

// ---- Which waybills

namespace {
struct TGoodsAside {  // a row of a waybill that is set aside for the invoice
    QString key, waybill, order;
    QDateTime day;
};
}

static std::vector<TGoodsAside> ReadGoodsAside(const TGnlFat& invoice, const QString& condition)
{
    const CachedRows rows(
        Database().run(Sql("select key, waybill, order_number, day from %1 where %2 order by day, waybill, rank",
            GoodsAside(invoice), SqlPiece{condition})
                           .toStdString()));
    std::vector<TGoodsAside> goods;
    for (int row = 0; row < rows.RowCount(); row++)
        goods.push_back(
            {rows.Text("key", row), rows.Text("waybill", row), rows.Text("order_number", row), rows.Date("day", row)});
    return goods;
}

static QStringList WaybillsOf(const std::vector<TGoodsAside>& goods)
{
    QStringList numbers;
    for (const TGoodsAside& row : goods)
        numbers += row.waybill;
    numbers.removeDuplicates();
    return numbers;
}

static QStringList WaybillsTakenBeside(const TGnlFat& invoice)
{
    return WaybillsOf(ReadGoodsAside(invoice, "beside and whole"));
}

QStringList WaybillsWithoutLine(const TGnlFat& invoice)
{
    const CachedRows rows(Database().run(
        Sql("select distinct fisno from k_tied_rows where sube_kodu=%1 and sthar_ftirsip=%2 and "
            "irsaliye_no=%3 and sthar_aciklama=%4 and not beside",
            int(invoice.FSube_Kodu), AltFatKod[afSAIrs], invoice.Ust.FatIrs_No, invoice.Ust.Cari.Kod)
            .toStdString()));
    QStringList numbers;
    for (int row = 0; row < rows.RowCount(); row++)
        numbers += rows.Text("fisno", row);
    return numbers;
}

QStringList WaybillsBeside(const TGnlFat& invoice)
{
    if (invoice.FAltFat != afAFat)
        return {};
    const TUstBilgiler& u = invoice.Ust;
    const int eInvoice = IsBeingTied(invoice) ? invoice.fFatnoLinkedEfatnoId : EInvoiceOf(invoice);
    QStringList numbers = invoice.Waybills.AnsweredPapers;
    if (!IsBeingTied(invoice))  // also where it has another number by now
        numbers += WaybillsTakenBeside(invoice);
    for (const TEnteredWaybill& each : EnteredWaybills(WaybillsNamedBy(eInvoice), invoice))
        if (!numbers.contains(each.number) && each.elsewhere.isEmpty() && each.customer == u.Cari.Kod
            && !each.unfinished && (each.Open() || each.invoice == u.FatIrs_No))
            numbers += each.number;
    return numbers;
}

// ---- What it gives back

// Conditions on goods aside. Where the waybill says screws, and the line that was made of them is gone, or says nails
// by now, the screws never came.
static QString HaveCome(const TGnlFat& invoice)
{
    return Sql("(beside or exists (select from tblsthar where %1 and irs_inckeyno in (key, joined) and "
               "stok_kodu=stock and coalesce(yapkod,'')=variant))",
        LinesOfInvoice(invoice));
}

// With a parcel all that it holds is given back.
static QString ComeWithAny(const TGnlFat& invoice, const QStringList& stocks)
{
    return Sql("(stock in %1 or exists (select from tblsthar where sube_kodu=%2 and fisno=waybill and l_yedek9>0 and "
               "l_yedek9 in (key, parcel) and stok_kodu in %1))",
        stocks, int(invoice.FSube_Kodu));
}

static void Unlink(const TGnlFat& invoice, const QStringList& waybills)
{
    Database().run(Sql("delete from tblbelgebaglanti where hedef_belge_no=%1 and hedef_carikodu=%2 and "
                       "hedef_belge_tipi=2 and kaynak_belge_tipi=4 and kaynak_carikodu=%2 and kaynak_belge_no in %3",
        invoice.Ust.FatIrs_No, invoice.Ust.Cari.Kod, waybills)
                       .toStdString());
}

static void GiveBack(TGnlFat& invoice, const QStringList& waybills, const QString& which)
{
    const std::vector<TGoodsAside> goods = ReadGoodsAside(
        invoice, Sql("waybill in %1 and ", waybills) + HaveCome(invoice) + " and " + which);
    if (goods.empty())
        return;
    QStringList rows;
    for (const TGoodsAside& row : goods)
        rows += row.key;
    LeaveOrders(invoice);
    WaybillParking(invoice, WaybillParking::Whole).GiveBack(rows);
    DeliverOrders(invoice);  // of those that stay
    Unlink(invoice, WaybillsOf(goods));
}

void GiveBackNamedWaybills(TGnlFat& invoice)
{
    const QStringList waybills = WaybillsTakenBeside(invoice);
    if (waybills.isEmpty())
        return;
    HoldWaybills(invoice, waybills);
    GiveBack(invoice, waybills, "beside");
    DateByWaybills(invoice);
    BalancePostedGoods(invoice);
}

// ---- What it takes

// What the lines bill: "typed", and "sent" by the e-invoice, while they have its price. It has billed 10, and 8 came:
// it bills 10 all the same, as no other invoice asks for the rest. But where waybills are billed in parts, they keep
// whatever their invoice gives up.
static QString BilledByLines(const TGnlFat& invoice)
{
    const SqlPiece keepsSent{invoice.Prm.IrsaliyeParcalama == 'E' ? "false" : "true"};
    return Sql(
        "select stok_kodu as stock, coalesce(yapkod,'') as variant, coalesce(l_yedek9,0)=-1 as is_parcel, %1 as typed, "
        "case when %2 and abs(d.gelenfiyat - case when sthar_dovtip>0 then sthar_dovfiat else sthar_bf end) < "
        "0.0000001 then d.gelenmiktar end as sent, null as given from (select * from tblsthar where %3) line left join "
        "tblkalemdetay d on d.refinckeyno=line.inckeyno and d.tablotipi=1",
        SqlPiece{kStockOfRow}, keepsSent, LinesOfInvoice(invoice));
}

static TBilledGoods ReadBilledGoods(const TGnlFat& invoice)
{
    const QString givenByWaybills = Sql("select stock, variant, parcel=-1, null, null, pieces from %1 where %2",
        GoodsAside(invoice), SqlPiece{HaveCome(invoice)});
    const CachedRows rows(Database().run(
        Sql("select stock, variant, is_parcel, coalesce(greatest(sum(typed), sum(sent)), 0) as billed, "
            "coalesce(sum(given), 0) as given from (%1 union all %2) goods group by stock, variant, is_parcel",
            SqlPiece{BilledByLines(invoice)}, SqlPiece{givenByWaybills})
            .toStdString()));
    TBilledGoods goods;
    for (int row = 0; row < rows.RowCount(); row++) {
        const TGoodsCode code(rows.Text("stock", row), rows.Text("variant", row));
        const double lacking = RoundToDecimals(
            rows.Float("billed", row) - rows.Float("given", row), invoice.NDSVal[ndstMiktar]);
        const bool isParcel = rows.Text("is_parcel", row) == "t";
        if (lacking > 0)
            (isParcel ? goods.lackingParcels : goods.lacking)[code] = lacking;
        else if (lacking < 0 && !isParcel)
            goods.tooMany[code] = -lacking;
    }
    return goods;
}

// It billed 8 screws, which W1 gave, and is corrected to 10: the 8 go back as well, so that it then takes 10 as if they
// had stood there from the beginning. Whichever way it came to bill 10, the same rows of the same waybills are its own.
static TBilledGoods GiveBackChanged(TGnlFat& invoice, const QStringList& waybills)
{
    const TBilledGoods billed = ReadBilledGoods(invoice);
    if (billed.tooMany.empty() && (billed.lacking.empty() || WaybillsTakenBeside(invoice).isEmpty()))
        return billed;
    QStringList changed;
    for (const TPiecesOfGoods& goods : {billed.lacking, billed.tooMany})
        for (const auto& [code, pieces] : goods)
            changed += code.first;
    const bool alsoOfLines = !billed.tooMany.empty() && IsBeingTied(invoice);  // else these keep what they were made of
    GiveBack(invoice, waybills, alsoOfLines ? "true" : "beside and " + ComeWithAny(invoice, changed));
    return ReadBilledGoods(invoice);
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
    const TGnlFat& invoice, const std::vector<TOpenGoods>& open, TBilledGoods billed)
{
    billed.lacking.erase({kTemporaryStock, {}});  // nobody knows yet whether these are the same goods
    TGoodsToTake goods(open, billed, invoice.NDSVal[ndstMiktar]);
    goods.ReserveParcels();
    goods.ReserveLots(TypedLots(invoice, open));
    return goods.Take();
}

static bool TakeGoods(TGnlFat& invoice, const QStringList& waybills)  // false: there are none
{
    const TBilledGoods billed = GiveBackChanged(invoice, waybills);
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

static bool SetAsideFor(const TBillingInvoice& billing, TGnlFat& waybill)  // false: it is gone meanwhile
{
    TGnlFat invoice(waybill.FHata, GetFatParam(afAFat), afAFat, false, nullptr, waybill.FSube_Kodu);
    if (!invoice.BulVeGetir(afAFat, billing.number, billing.customer, true, false, false))
        return false;
    LockStoredDocument(invoice, invoice.Ust);
    SetWaybillsAside(invoice, {waybill.Ust.FatIrs_No});
    return true;
}

std::vector<TBillingInvoice> SetAsideForItsInvoices(
    TGnlFat& waybill, const QString& official, const QString& senderTaxNumber)
{
    TUstBilgiler received = waybill.Ust;
    received.Gib_Fatirs_No = official;
    std::vector<TBillingInvoice> billing = InvoicesThatBill(received, senderTaxNumber, StocksOf(waybill.FGnlKalemler));
    for (const QString& number : waybill.Waybills.AnsweredPapers)
        billing.push_back({.number = number, .customer = received.Cari.Kod, .branch = waybill.FSube_Kodu});
    std::vector<TBillingInvoice> found;
    for (const TBillingInvoice& each : billing)
        if (!each.MayTake(waybill.Ust) || SetAsideFor(each, waybill))
            found.push_back(each);
    return found;
}

bool LacksGoodsOf(const TGnlFat& invoice, const QStringList& waybills)
{
    const TPiecesOfGoods lacking = ReadBilledGoods(invoice).lacking;
    const CachedRows open(Database().run(
        Sql("select distinct stok_kodu, yapkod from tblsthar where %1 and sthar_gcmik>0", OpenRows(invoice, waybills))
            .toStdString()));
    for (int row = 0; row < open.RowCount(); row++)
        if (lacking.contains({open.Text("stok_kodu", row), open.Text("yapkod", row)}))
            return true;
    return false;
}

void LinkWaybillsBeside(TGnlFat& purchase)
{
    static const QString kOrder = "7", kWaybill = "4", kPurchase = "2";
    const TUstBilgiler& u = purchase.Ust;
    for (const TGoodsAside& goods : ReadGoodsAside(purchase, "beside")) {
        const auto leadsToOrder = [&](const QString& link) {  // number and kind of the source stand first and third
            const QStringList part = SplitPipeListEx(link);
            return part[0] == goods.order && part[2] == kOrder;
        };
        if (!goods.order.isEmpty())
            purchase.LineRows.FBelgeBagList.removeIf(leadsToOrder);
        purchase.LineRows.BelgeBagListEkle(
            goods.waybill, u.FatIrs_No, kWaybill, kPurchase, u.Cari.Kod, goods.day, u.Tarih);
    }
}
