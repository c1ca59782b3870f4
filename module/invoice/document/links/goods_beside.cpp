/*
 * Finds the waybills whose goods a purchase bills beside its lines, sets those goods aside for it
 * and gives them back when it bills something else. SetWaybillsAside leads through it: TakeGoods
 * gives back what has changed, reads the open rows, picks from them what is lacking, ties the
 * picked rows and links their waybills. SetAsideForItsInvoices comes to the same path from the
 * other end, for a waybill that is entered after its invoice. The steps share their state through
 * the rows in the database, so what is lacking is read again after goods went back, and the order
 * of the steps matters.
 */
#include "module/invoice/document/links/goods_beside.h"
#include "module/core/settings/param_rows.h"
#include "module/core/text/text.h"
#include "module/invoice/document/conversion/conversion.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/document/links/billed/beside_lines.h"
#include "module/invoice/document/links/billed/read_goods.h"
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

// Its save ties it to a received e-invoice.
static bool IsBeingTied(const TGnlFat& invoice) { return invoice.fFatnoLinkedEfatnoId > 0; }

// ---- Which waybills

namespace {
// The key is what WaybillParking gives rows back by. The order is empty where the row names none,
// which LinkWaybillsBeside has to ask for.
struct TGoodsAside {  // a row of a waybill that is set aside for the invoice
    QString key, waybill, order;
    QDateTime day;
};
}

// The condition goes into the statement as SQL, not as a quoted value, so it must be built with
// Sql() or be a constant. It may use the columns of GoodsAside, such as beside, whole, stock and
// parcel.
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

// One number for each waybill however many rows it has, in the order of the rows, thus by day.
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

// These are rows tied to the invoice that are not beside its lines, so they were the source of a
// line. The number alone would not do, as two suppliers may use the same one: branch and supplier
// are asked for too.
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

// It was entered here for the same supplier, and no other invoice has its goods.
static bool MayBill(const TGnlFat& invoice, const TEnteredWaybill& waybill)
{
    return waybill.elsewhere.isEmpty() && waybill.customer == invoice.Ust.Cari.Kod && !waybill.unfinished
        && (waybill.Open() || waybill.invoice == invoice.Ust.FatIrs_No);
}

// Three sources are joined: the papers the user has answered for, what is aside already, and what
// the e-invoice names. Only the last are checked with MayBill, and a number that is in the list
// already is not added again.
QStringList WaybillsBeside(const TGnlFat& invoice)
{
    if (invoice.FAltFat != afAFat)
        return {};
    // While the save is tying the invoice, the e-invoice it is to get counts. Otherwise it is the
    // one it has.
    const int eInvoice = IsBeingTied(invoice) ? invoice.fFatnoLinkedEfatnoId : EInvoiceOf(invoice);
    QStringList numbers = invoice.Waybills.AnsweredPapers;
    if (!IsBeingTied(invoice))  // and no e-invoice names them where it has got another number since
        numbers += WaybillsTakenBeside(invoice);
    for (const TEnteredWaybill& each : EnteredWaybills(WaybillsNamedBy(eInvoice), invoice))
        if (!numbers.contains(each.number) && MayBill(invoice, each))
            numbers += each.number;
    return numbers;
}

// ---- What it gives back

// A condition on goods aside. With a parcel comes all that it holds.
static QString ComeWithAny(const TGnlFat& invoice, const QStringList& stocks)
{
    // A row comes along if its own stock is asked for, or if a row of the same waybill with that
    // stock lies in the parcel that it heads (l_yedek9 is its key) or belongs to (l_yedek9 is its
    // parcel). A parcel is thus never given back in part because just one of its stocks changed.
    return Sql("(stock in %1 or exists (select from tblsthar where sube_kodu=%2 and fisno=waybill and l_yedek9>0 and "
               "l_yedek9 in (key, parcel) and stok_kodu in %1))",
        stocks, int(invoice.FSube_Kodu));
}

// Only the links go, from these waybills to this invoice of this supplier. Its links to other
// sources stay.
static void Unlink(const TGnlFat& invoice, const QStringList& waybills)
{
    Database().run(Sql("delete from tblbelgebaglanti where hedef_belge_no=%1 and hedef_carikodu=%2 and "
                       "hedef_belge_tipi=2 and kaynak_belge_tipi=4 and kaynak_carikodu=%2 and kaynak_belge_no in %3",
        invoice.Ust.FatIrs_No, invoice.Ust.Cari.Kod, waybills)
                       .toStdString());
}

// "which": a condition on goods aside.
static void GiveBack(TGnlFat& invoice, const QStringList& waybills, const QString& which)
{
    // Read before anything changes: the keys to give back and the waybills to unlink both come
    // from this list, and once the rows have gone back they are no longer found as aside.
    const std::vector<TGoodsAside> goods = ReadGoodsAside(
        invoice, Sql("waybill in %1 and %2 and %3", waybills, HaveCome(invoice), SqlPiece{which}));
    if (goods.empty())
        return;
    QStringList rows;
    for (const TGoodsAside& row : goods)
        rows += row.key;
    // Orders are left while the rows are still aside and delivered again afterwards. The other way
    // round, the delivery would still count the rows that go.
    LeaveOrders(invoice);
    WaybillParking(invoice, WaybillParking::Whole).GiveBack(rows);
    DeliverOrders(invoice);  // of those that stay
    Unlink(invoice, WaybillsOf(goods));
}

// Only goods beside the lines go back. The date and the balance of the stock depend on what is
// aside, so both follow at the end, and neither is touched if nothing was taken.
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

static QStringList ChangedStocks(const TBilledGoods& billed)
{
    // Only the stock code is kept of each pair, as ComeWithAny asks for stocks alone: a change in
    // one variant gives back the others of that stock too.
    QStringList stocks;
    for (const TPiecesOfGoods& goods : {billed.lacking, billed.tooMany})
        for (const auto& [code, pieces] : goods)
            stocks += code.first;
    return stocks;
}

// It billed 8 screws, which W1 gave, and is corrected to 10: the 8 go back as well, so that it then takes 10 as if they
// had stood there from the beginning. Whichever way it came to bill 10, the same rows of the same waybills are its own.
static TBilledGoods GiveBackChanged(TGnlFat& invoice, const QStringList& waybills)
{
    const TBilledGoods billed = ReadBilledGoods(invoice);
    // Billing less is reason enough to give back. Billing more is one only if whole waybills are
    // aside beside the lines already; for a first taking there is nothing to give back, and the
    // goods just read are still right.
    const bool billsLess = !billed.tooMany.empty(), billsMore = !billed.lacking.empty();
    const bool hasSomeOfThem = billsLess || (billsMore && !WaybillsTakenBeside(invoice).isEmpty());
    if (!hasSomeOfThem)
        return billed;
    const bool alsoOfLines = billsLess && IsBeingTied(invoice);  // else these keep what they were made of
    GiveBack(invoice, waybills, alsoOfLines ? "true" : "beside and " + ComeWithAny(invoice, ChangedStocks(billed)));
    // Read again, because what went back is lacking now. With 8 aside and 7 billed, 1 was too many
    // before; now 7 are lacking, and these are taken anew.
    return ReadBilledGoods(invoice);
}

// Parcels are reserved first, then the lots that were typed, and Take chooses last, so that it
// finds both reservations made.
static std::vector<TTakenGoods> GoodsToTake(
    const TGnlFat& invoice, const std::vector<TOpenGoods>& open, TBilledGoods billed)
{
    billed.lacking.erase({kTemporaryStock, {}});  // nobody knows yet whether these are the same goods
    TGoodsToTake goods(open, billed, invoice.NDSVal[ndstMiktar]);
    goods.ReserveParcels();
    goods.ReserveLots(ReadTypedLots(invoice, open));
    return goods.Take();
}

// Each source is a copy of the invoice's header, so that supplier and branch agree, with kind,
// number and day of the waybill. Comparing with the last one alone is enough only while the goods
// come grouped by waybill.
static TSourceDocuments WaybillsOf(const std::vector<TTakenGoods>& goods, const TGnlFat& invoice)
{
    TSourceDocuments waybills;
    for (const TTakenGoods& taken : goods) {
        if (!waybills.empty() && waybills.back().FatIrs_No == taken.row->waybill)  // its rows stand together
            continue;
        TUstBilgiler& waybill = waybills.emplace_back(invoice.Ust);
        waybill.FtIrSip = afAIrs;
        waybill.FatIrs_No = taken.row->waybill;
        waybill.Tarih = taken.row->day;
    }
    return waybills;
}

static bool TakeGoods(TGnlFat& invoice, const QStringList& waybills)  // false: there are none
{
    const TBilledGoods billed = GiveBackChanged(invoice, waybills);
    const std::vector<TOpenGoods> open = ReadOpenGoods(invoice, waybills);
    const std::vector<TTakenGoods> goods = GoodsToTake(invoice, open, billed);
    if (goods.empty())
        return false;
    std::vector<TWaybillPart> parts;
    for (const TTakenGoods& taken : goods)
        parts.push_back(taken.Part());
    // The rows are tied before the orders are delivered, as the delivery goes by what the invoice
    // has.
    WaybillParking(invoice, WaybillParking::Whole).Tie(parts);
    const TSourceDocuments sources = WaybillsOf(goods, invoice);
    // Without this, a waybill that gave 5 pieces earlier and gives 3 more now would be linked
    // twice.
    Unlink(invoice, NumbersOf(sources));  // some of their goods may be its already
    LinkToSources(invoice, sources);
    DeliverOrders(invoice);
    return true;
}

// Warehouses are followed only if something was taken. Date and balance are done in any case:
// TakeGoods may have given goods back and then found none to take.
void SetWaybillsAside(TGnlFat& invoice, const QStringList& waybills)
{
    if (waybills.isEmpty())
        return;
    if (TakeGoods(invoice, waybills))
        FollowWarehouses(invoice);
    DateByWaybills(invoice);
    BalancePostedGoods(invoice);
}

// The invoice is loaded on its own, in the waybill's branch, and its stored header is locked
// before its goods are changed. Only this one waybill is offered to it.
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
    // A copy gets the official number for the search, so that the waybill itself stays as it was
    // saved.
    TUstBilgiler received = waybill.Ust;
    received.Gib_Fatirs_No = official;
    std::vector<TBillingInvoice> billing = InvoicesThatBill(received, senderTaxNumber, StocksOf(waybill.FGnlKalemler));
    for (const QString& number : waybill.Waybills.AnsweredPapers)
        billing.push_back({.number = number, .customer = received.Cari.Kod, .branch = waybill.FSube_Kodu});
    std::vector<TBillingInvoice> found;
    // An invoice that may not take the goods stays in the answer, and nothing is set aside for it.
    // One that may, but can no longer be loaded, is left out.
    for (const TBillingInvoice& each : billing)
        if (!each.MayTake(waybill.Ust) || SetAsideFor(each, waybill))
            found.push_back(each);
    return found;
}

// Stock and variant must both match: a lacking red shirt is not found in an open blue one. One
// match is enough, and amounts are not compared.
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
    const QChar order(AltFatKod[afASip]), waybill(AltFatKod[afAIrs]), purchaseInvoice(AltFatKod[afAFat]);
    const TUstBilgiler& u = purchase.Ust;
    // All goods beside the lines are linked here, also those of waybills that were not taken
    // whole.
    for (const TGoodsAside& goods : ReadGoodsAside(purchase, "beside")) {
        const auto leadsToOrder = [&](const QString& link) {  // number and kind of the source stand first and third
            const QStringList part = SplitPipeListEx(link);
            return part[0] == goods.order && part[2] == order;
        };
        // A row without an order has no link to replace, and an empty number must not be looked
        // for among the links.
        if (!goods.order.isEmpty())
            purchase.LineRows.FBelgeBagList.removeIf(leadsToOrder);
        purchase.LineRows.BelgeBagListEkle(
            goods.waybill, u.FatIrs_No, waybill, purchaseInvoice, u.Cari.Kod, goods.day, u.Tarih);
    }
}
