#include "module/invoice/document/links/goods_beside.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/literals.h"
#include "module/core/text/text.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/conversion/conversion.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/document/links/billed/beside_lines.h"
#include "module/invoice/document/links/billed/goods_days.h"
#include "module/invoice/document/links/orders_of_waybills.h"
#include "module/invoice/document/links/posted_waybills.h"
#include "module/invoice/document/storage/stored_state.h"
#include "module/invoice/lines/as_sent.h"
#include "module/invoice/lines/divided_line.h"
#include "module/invoice/lines/line_rows.h"
#include "module/invoice/lines/list_prices.h"
#include "module/invoice/lines/parcels.h"
#include "module/invoice/lines/temporary_stock.h"
#include "module/invoice/lines/waybills/invoiced_waybills.h"
#include "module/invoice/lines/waybills/waybill_parking.h"
#include "module/invoice/params/params.h"
#include "platform/ui/questions.h"

static QStringList BilledWithoutLine(const TGnlFat& invoice, const char* table, const char* condition)
{
    const CachedRows rows(Database().run(
        Sql("select distinct fisno from %6 where sube_kodu=%1 and sthar_ftirsip=%2 and irsaliye_no=%3 and "
            "sthar_aciklama=%4 and %5",
            int(invoice.FSube_Kodu), AltFatKod[afSAIrs], invoice.Ust.FatIrs_No, invoice.Ust.Cari.Kod,
            SqlPiece{condition}, SqlPiece{table})
            .toStdString()));
    QStringList numbers;
    for (int row = 0; row < rows.RowCount(); row++)
        numbers += rows.Text("fisno", row);
    return numbers;
}

// Those with goods that were set aside for an invoice, although no line of it was made of them.
static QStringList SetAsideFor(const TGnlFat& invoice) { return BilledWithoutLine(invoice, "tblsthar", "yedek13=-1"); }
QStringList WaybillsWithoutLine(const TGnlFat& invoice)
{
    return BilledWithoutLine(invoice, "k_tied_rows", "not beside");
}

// The rows "w" of waybills that the invoice has taken and still bills. Where its lines are gone, or have other goods,
// the waybill had named the wrong ones: these never came.
static SqlPiece BilledRows(const TGnlFat& invoice)
{
    return {Sql("w.sube_kodu=%1 and w.sthar_aciklama=%2 and w.sthar_ftirsip in ('B','F') and w.irsaliye_no=%3 and "
                "(w.yedek13=-1 or exists (select from tblsthar i where i.sube_kodu=%1 and i.sthar_aciklama=%2 and "
                "i.sthar_ftirsip='2' and i.fisno=%3 and i.irs_inckeyno in (w.inckeyno, nullif(w.yedek13,0)) and "
                "i.stok_kodu=w.stok_kodu and coalesce(i.yapkod,'')=coalesce(w.yapkod,'')))",
        int(invoice.FSube_Kodu), invoice.Ust.Cari.Kod, invoice.Ust.FatIrs_No)};
}

static void Unlink(TGnlFat& invoice, const QStringList& waybills)
{
    invoice.FQuery2.DataBase().run(
        Sql("delete from tblbelgebaglanti where hedef_belge_no=%1 and hedef_carikodu=%2 and hedef_belge_tipi=2 and "
            "kaynak_belge_tipi=4 and kaynak_carikodu=%2 and kaynak_belge_no in %3",
            invoice.Ust.FatIrs_No, invoice.Ust.Cari.Kod, waybills)
            .toStdString());
}

static void GiveBack(TGnlFat& invoice, const QStringList& waybills, const SqlPiece& which = {"true"})
{
    TXQuery& q = invoice.FQuery2;
    QStringList rows, numbers;
    for (q.RecSQL(Sql("select w.inckeyno, w.fisno from tblsthar w where %1 and w.fisno in %2 and %3",
             BilledRows(invoice), waybills, which));
         !q.Eof(); q.Next()) {
        rows += q.Fields(0).AsString();
        numbers += q.Fields(1).AsString();
    }
    if (rows.isEmpty())
        return;
    LeaveOrders(invoice);
    WaybillParking(invoice, WaybillParking::Whole).GiveBack(rows);
    DeliverOrders(invoice);  // of those that stay
    Unlink(invoice, numbers);
}

QStringList WaybillsBeside(const TGnlFat& invoice)
{
    const TUstBilgiler& u = invoice.Ust;
    const bool linked = invoice.fFatnoLinkedEfatnoId > 0;
    if (invoice.FAltFat != afAFat)
        return {};
    const int eInvoice = linked ? invoice.fFatnoLinkedEfatnoId : EInvoiceOf(invoice);
    QStringList numbers = invoice.Waybills.AnsweredPapers;
    if (!linked)  // also where it has another number by now
        numbers += SetAsideFor(invoice);
    for (const TEnteredWaybill& each : EnteredWaybills(WaybillsNamedBy(eInvoice), invoice))
        if (!numbers.contains(each.number) && each.elsewhere.isEmpty() && each.customer == u.Cari.Kod
            && !each.unfinished && (each.Open() || each.invoice == u.FatIrs_No))
            numbers += each.number;
    return numbers;
}

QHash<QString, double> LotsBeside(const TGnlFat& invoice)
{
    QHash<QString, double> pieces;
    const QStringList waybills = WaybillsBeside(invoice);
    if (waybills.isEmpty())
        return pieces;
    const CachedRows rows(Database().run(
        Sql("select w.stok_kodu, sum(s.miktar) pieces from tblsthar w join tblseritra s on s.stra_inc=w.inckeyno where "
            "w.sube_kodu=%1 and w.sthar_aciklama=%2 and (w.sthar_ftirsip='4' and w.fisno in %3 or w.sthar_ftirsip in "
            "%4 and w.irsaliye_no=%5 and w.yedek13=-1) group by 1",
            int(invoice.FSube_Kodu), invoice.Ust.Cari.Kod, waybills, SetAsideKinds(false), invoice.Ust.FatIrs_No)
            .toStdString()));
    for (int row = 0; row < rows.RowCount(); row++)
        pieces[rows.Text("stok_kodu", row)] = rows.Float("pieces", row);
    return pieces;
}

QHash<QString, int> WarehousesOfWaybills(const TGnlFat& invoice, const QStringList& waybills)
{
    QHash<QString, int> warehouses;
    if (waybills.isEmpty())
        return warehouses;
    const CachedRows rows(Database().run(
        Sql("select stok_kodu, max(depo_kodu) warehouse from tblsthar where sube_kodu=%1 and sthar_ftirsip='4' and "
            "sthar_aciklama=%2 and fisno in %3 group by stok_kodu having count(distinct depo_kodu)=1",
            int(invoice.FSube_Kodu), invoice.Ust.Cari.Kod, waybills)
            .toStdString()));
    for (int row = 0; row < rows.RowCount(); row++)
        warehouses[rows.Text("stok_kodu", row)] = rows.Integer("warehouse", row);
    return warehouses;
}

std::vector<TDelivery> PiecesByDelivery(const TGnlFat& invoice, const TGnlKalem& line)
{
    const QStringList waybills = WaybillsBeside(invoice);
    if (waybills.isEmpty())
        return {};
    // What a line has had of a waybill came together, whatever it was called.
    const CachedRows days(Database().run(
        Sql("select sum(sthar_gcmik) pieces, depo_kodu warehouse from tblsthar where sube_kodu=%1 and "
            "sthar_ftirsip='4' and sthar_aciklama=%2 and fisno in %3 and stok_kodu=%4 and coalesce(yapkod,'')=%5 and "
            "not exists (select from tblsthar where inckeyno=%6 and malsirasi>0) group by fisno in %7, sthar_tarih, "
            "depo_kodu order by fisno in %7, sthar_tarih, depo_kodu",
            int(invoice.FSube_Kodu), invoice.Ust.Cari.Kod, waybills, line.STra_KOD, line.Yapkod, line.IncKeyNo,
            WaybillsForOthers(invoice, waybills))
            .toStdString()));
    double others = 0;  // lines that come before have them
    for (const TGnlKalemPtr& other : invoice.FGnlKalemler.KlmList())
        if (other->Sira < line.Sira && other->STra_KOD == line.STra_KOD && other->Yapkod == line.Yapkod
            && other->Irsaliyeno.isEmpty())
            others += other->STra_GCMIK;
    std::vector<TDelivery> deliveries;
    double left = line.STra_GCMIK;
    for (int row = 0; row < days.RowCount() && left > 0; row++) {
        const double came = days.Float("pieces", row), free = std::max(0.0, came - others);
        others = std::max(0.0, others - came);
        if (free > 0)
            left -= deliveries.emplace_back(std::min(left, free), days.Integer("warehouse", row)).pieces;
    }
    left = RoundToDecimals(left, invoice.NDSVal[ndstMiktar]);
    if (left > 0)
        deliveries.emplace_back(left, line.DEPO_KODU);
    return deliveries;
}

using TByVariant = std::map<std::pair<QString, QString>, double>;  // stock and variant

// What the invoice bills and no waybill has given yet: its parcels, or else what they hold and all other goods. A
// correction may bill less than they gave. Goods that an e-invoice has billed and that never came are billed all the
// same: no other invoice asks for them. Where waybills are billed in parts, they keep whatever their invoice gives up.
static TByVariant StillBilled(TGnlFat& invoice, bool parcels = false)
{
    TXQuery& q = invoice.FQuery2;
    TByVariant billed;
    for (q.RecSQL(Sql("Select W.STOK_KODU, Coalesce(W.YAPKOD,''), Coalesce(Greatest(Sum(%6) Filter (Where "
                      "W.STHAR_FTIRSIP = '2'), Sum(D.GELENMIKTAR)), 0) - Coalesce(Sum(W.F_YEDEK3) Filter (Where "
                      "W.STHAR_FTIRSIP <> '2'), 0) From TBLSTHAR W Left Join TBLKALEMDETAY D On D.REFINCKEYNO = "
                      "W.INCKEYNO And D.TABLOTIPI = 1 And W.STHAR_FTIRSIP = '2' And %5 And Abs(D.GELENFIYAT - Case "
                      "When W.STHAR_DOVTIP > 0 Then W.STHAR_DOVFIAT Else W.STHAR_BF End) < 0.0000001 Where "
                      "W.SUBE_KODU = %1 And W.STHAR_ACIKLAMA = %2 And (Coalesce(W.L_YEDEK9,0) = -1) = %7 And "
                      "(W.STHAR_FTIRSIP = '2' And W.FISNO = %3 Or %4) Group By 1, 2",
             int(invoice.FSube_Kodu), invoice.Ust.Cari.Kod, invoice.Ust.FatIrs_No, BilledRows(invoice),
             SqlPiece{invoice.Prm.IrsaliyeParcalama == 'E' ? "False" : "True"}, SqlPiece{kStockOfRow},
             SqlPiece{parcels ? "True" : "False"}));
         !q.Eof(); q.Next())
        billed[{q.Fields(0).AsString(), q.Fields(1).AsString()}] = RoundToDecimals(
            q.Fields(2).AsFloat(), invoice.NDSVal[ndstMiktar]);
    return billed;
}

namespace {
struct TOpenGoods {           // of a waybill
    int key = 0, parcel = 0;  // -1: it is one
    QString waybill;
    QDateTime day;
    std::pair<QString, QString> goods;
    double pieces = 0, free = 0;
};
}

// Those for an order come last: the invoice may have told the order of its goods itself.
static std::vector<TOpenGoods> ReadOpenGoods(const TGnlFat& invoice, const QStringList& waybills)
{
    std::vector<TOpenGoods> open;
    TXQuery q;
    for (q.RecSQL(Sql("Select INCKEYNO, Coalesce(L_YEDEK9,0), FISNO, STHAR_TARIH, STOK_KODU, Coalesce(YAPKOD,''), %5, "
                      "%6 From TBLSTHAR Where SUBE_KODU = %1 And STHAR_FTIRSIP = '4' And STHAR_ACIKLAMA = %2 And FISNO "
                      "In %3 Order By FISNO In %4, STHAR_TARIH, FISNO, STHAR_SIPNUM Is Not Null, SIRA",
             int(invoice.FSube_Kodu), invoice.Ust.Cari.Kod, waybills, WaybillsForOthers(invoice, waybills),
             SqlPiece{kStockOfRow}, SqlPiece{kFreeOfRow}));
         !q.Eof(); q.Next())
        open.push_back(
            {q.Fields(0).AsInteger(), q.Fields(1).AsInteger(), q.Fields(2).AsString(), q.Fields(3).AsDateTime(),
                {q.Fields(4).AsString(), q.Fields(5).AsString()}, q.Fields(6).AsFloat(), q.Fields(7).AsFloat()});
    return open;
}

// Who has typed lots with the invoice says by them which of the goods it bills: these are "billed" no longer. By rows.
static std::map<int, double> TakeByTypedLots(
    const TGnlFat& invoice, const std::vector<TOpenGoods>& open, TByVariant& billed)
{
    std::map<int, double> taken;
    if (NeededSession().Company().SeriTakibi != 'E')
        return taken;
    const CachedRows rows(Database().run(
        Bind("select s.stra_inc row, sum(t.pieces) pieces from k_typed_lots(%1::int[], '{}', %2, %3, %4) t join "
             "tblseritra s on s.inckeyno=t.serial group by 1",
            ArrayCell(open, [](const TOpenGoods& row) { return QString::number(row.key); }), invoice.Ust.FatIrs_No,
            AltFatKod[invoice.FAltFat], SetAsideKinds(invoice.IsSatisTarafi())[0])));
    for (int row = 0; row < rows.RowCount(); row++)
        taken[rows.Integer("row", row)] = rows.Float("pieces", row);
    for (const TOpenGoods& row : open)
        if (const auto found = taken.find(row.key); found != taken.end()) {
            found->second = row.parcel == 0 ? std::max(0.0, std::min(found->second, billed[row.goods])) : 0;
            billed[row.goods] -= found->second;
        }
    return taken;
}

// With a parcel all that it holds is given back.
static QString HoldsAny(const QStringList& stocks)
{
    return Sql("(w.stok_kodu in %1 or exists (select from tblsthar p where p.sube_kodu=w.sube_kodu and "
               "p.fisno=w.fisno and p.l_yedek9>0 and p.l_yedek9 in (w.inckeyno, w.l_yedek9) and p.stok_kodu in %1))",
        stocks);
}

static bool TieGoods(TGnlFat& invoice, const QStringList& waybills)  // false: there are none
{
    const TUstBilgiler& u = invoice.Ust;
    TByVariant billed = StillBilled(invoice);
    QStringList changed;  // stocks of which the waybills have given more, or less, than it bills by now
    bool isLess = false;
    for (const auto& [goods, left] : billed)
        if (left != 0) {
            changed += goods.first;
            isLess = isLess || left < 0;
        }
    // What lines were made of stays theirs, unless the e-invoice is tied to them only now.
    if (isLess || (!changed.isEmpty() && !SetAsideFor(invoice).isEmpty())) {
        GiveBack(invoice, waybills,
            {isLess && invoice.fFatnoLinkedEfatnoId > 0 ? "true" : "w.yedek13=-1 and " + HoldsAny(changed)});
        billed = StillBilled(invoice);
    }
    billed.erase({kTemporaryStock, {}});  // nobody knows yet whether these are the same goods
    std::vector<TWaybillPart> parts;
    TSourceDocuments sources;
    const auto take = [&](const TOpenGoods& row, double quantity) {
        parts.push_back({row.key, quantity, std::max(0.0, quantity - (row.pieces - row.free))});
        if (sources.empty() || sources.back().FatIrs_No != row.waybill) {
            TUstBilgiler& source = sources.emplace_back(u);
            source.FtIrSip = afAIrs;
            source.FatIrs_No = row.waybill;
            source.Tarih = row.day;
        }
    };
    const std::vector<TOpenGoods> open = ReadOpenGoods(invoice, waybills);
    const int decimals = invoice.NDSVal[ndstMiktar];
    const auto heldIn = [&](const TOpenGoods& parcel) {
        std::vector<const TOpenGoods*> held;
        for (const TOpenGoods& each : open)
            if (each.parcel == parcel.key)
                held.push_back(&each);
        return held;
    };
    const auto shareIn = [&](const std::vector<const TOpenGoods*>& held) {
        double share = held.empty() ? 0 : 1;
        for (const TOpenGoods* each : held)
            share = std::min(share, billed[each->goods] / each->pieces);
        return share;
    };
    // Its parcels came as such, whatever brought the same goods beside them.
    TByVariant parcels = StillBilled(invoice, true);
    std::map<int, double> kept;  // for them, by rows of parcels
    for (const TOpenGoods& row : open)
        if (row.parcel < 0 && row.pieces > 0 && parcels[row.goods] > 0) {
            const auto held = heldIn(row);
            const double share = std::max(0.0, std::min(shareIn(held), parcels[row.goods] / row.pieces));
            parcels[row.goods] -= row.pieces * share;
            for (const TOpenGoods* each : held)
                billed[each->goods] -= RoundToDecimals(each->pieces * share, decimals);
            kept[row.key] = share;
        }
    std::map<int, double> meant = TakeByTypedLots(invoice, open, billed);
    for (const TOpenGoods& row : open) {
        if (row.parcel == 0) {
            double& left = billed[row.goods];
            const double others = std::max(0.0, std::min(left, row.pieces - meant[row.key]));
            left -= others;
            if (const double quantity = meant[row.key] + others; quantity > 0)
                take(row, quantity);
        } else if (row.parcel < 0) {
            const auto held = heldIn(row);
            for (const TOpenGoods* each : held)
                billed[each->goods] += RoundToDecimals(each->pieces * kept[row.key], decimals);
            const double share = shareIn(held);
            if (share <= 0)
                continue;
            take(row, RoundToDecimals(row.pieces * share, decimals));
            for (const TOpenGoods* each : held) {
                const double pieces = RoundToDecimals(each->pieces * share, decimals);
                billed[each->goods] -= pieces;
                take(*each, pieces);
            }
        }
    }
    if (parts.empty())
        return false;
    WaybillParking parking(invoice, WaybillParking::Whole);
    parking.Tie(parts);
    Unlink(invoice, NumbersOf(sources));  // some of their goods may be its already
    LinkToSources(invoice, sources);
    DeliverOrders(invoice);
    return true;
}

// ---- Projects

namespace {
struct TGoodsOfProject {
    std::pair<QString, QString> goods;  // stock and variant
    QString project;
    double pieces = 0;
};
}

static std::vector<TGoodsOfProject> GoodsByProject(const TGnlFat& invoice)
{
    if (NeededSession().State().ProjeUygulamasiVar != 'E' || invoice.FAltFat != afAFat || invoice.Onaylandimi())
        return {};
    const QStringList waybills = WaybillsBeside(invoice);
    if (waybills.isEmpty())
        return {};
    std::vector<TGoodsOfProject> goods;
    const CachedRows rows(Database().run(
        Sql("select stok_kodu, yapkod, proje_kodu, sthar_gcmik from tblsthar where sube_kodu=%1 and sthar_ftirsip='4' "
            "and sthar_aciklama=%2 and fisno in %3 and proje_kodu<>'' order by fisno in %4, sthar_tarih, fisno, sira",
            int(invoice.FSube_Kodu), invoice.Ust.Cari.Kod, waybills, WaybillsForOthers(invoice, waybills))
            .toStdString()));
    for (int row = 0; row < rows.RowCount(); row++)
        goods.push_back({{rows.Text("stok_kodu", row), rows.Text("yapkod", row)}, rows.Text("proje_kodu", row),
            rows.Float("sthar_gcmik", row)});
    return goods;
}

bool AreOfSeveralProjects(const TGnlFat& invoice)
{
    const std::vector<TGoodsOfProject> goods = GoodsByProject(invoice);
    const auto isOfHeader = [&](const TGoodsOfProject& each) { return each.project == invoice.Ust.Proje_Kodu; };
    return std::ranges::any_of(goods, isOfHeader) && !std::ranges::all_of(goods, isOfHeader);
}

std::vector<TGnlKalem> ShareByProjects(TGnlFat& invoice)
{
    std::vector<TGoodsOfProject> came = GoodsByProject(invoice);
    std::vector<TGnlKalem> others;
    for (const TGnlKalemPtr& line : invoice.FGnlKalemler.KlmList()) {
        if (line->ProjeKodu != invoice.Ust.Proje_Kodu || !line->Irsaliyeno.isEmpty() || line->STra_GCMIK <= 0)
            continue;  // somebody has said it
        std::vector<std::pair<QString, double>> projects;
        double left = line->STra_GCMIK;
        for (TGoodsOfProject& each : came)
            if (const double pieces = std::min(left, each.pieces);
                pieces > 0 && each.goods == std::pair(QString(line->STra_KOD), QString(line->Yapkod))) {
                each.pieces -= pieces;
                left = RoundToDecimals((long double)left - pieces, 8);
                auto known = std::ranges::find(projects, each.project, &std::pair<QString, double>::first);
                if (known == projects.end())
                    known = projects.emplace(known, each.project, 0);
                known->second += pieces;
            }
        if (projects.empty())
            continue;
        if (IsInOnePiece(*line) || line->STra_MALFISK != 0 || line->KoliStok || line->Koli_Inc > 0)
            projects = {std::ranges::max(projects, {}, &std::pair<QString, double>::second)};
        else
            projects.back().second += left;  // has come without a waybill
        std::vector<TGnlKalem> pieces;
        for (const auto& [project, quantity] : projects) {
            pieces.push_back(*line);
            pieces.back().ProjeKodu = project;
            if (projects.size() > 1)
                pieces.back().STra_GCMIK = quantity;
        }
        if (pieces.size() > 1) {
            DivideSerials(*line, pieces);
            ShareSentGoods(pieces);
        }
        *line = pieces.front();
        for (size_t i = 1; i < pieces.size(); i++)
            others.emplace_back(pieces[i]).IncKeyNo = 0;
    }
    return others;
}

// ---- Put right on the invoice

namespace {
// A line of the invoice, what the invoice holds of a waybill, or what is open of that waybill.
struct TBilledGoods {
    QChar kind;
    int key = 0, madeOf = 0;  // the row that a line was made of; others that were joined in it name that one, too
    QString waybill, name;    // what its supplier calls them
    int place = 0;            // of the line on the waybill
    std::pair<QString, QString> goods;  // stock and variant
    double pieces = 0;

    bool IsBilled() const { return kind == '2'; }
    bool IsOpen() const { return kind == '4'; }
    bool IsCalled(const TBilledGoods& other) const { return !name.isEmpty() && name == other.name; }
};
}

static std::vector<TBilledGoods> ReadBilledGoods(const TGnlFat& invoice)
{
    const CachedRows rows(Database().run(
        Sql("with held as (select * from tblsthar where sube_kodu=%1 and sthar_aciklama=%2 and sthar_ftirsip in "
            "('B','F') and irsaliye_no=%3 and coalesce(l_yedek9,0)=0) select sthar_ftirsip, "
            "inckeyno, fisno, stra_irskont, stok_kodu, yapkod, case when sthar_ftirsip='2' then irs_inckeyno else "
            "yedek13 end made_of, coalesce(nullif(ekalan1,''),ekalan) supplier_name, case when "
            "sthar_ftirsip in ('2','4') then sthar_gcmik else f_yedek3 end pieces from (select * from held union all "
            "select * from tblsthar where sube_kodu=%1 and sthar_aciklama=%2 and sthar_ftirsip='2' and fisno=%3 union "
            "all select * from tblsthar where sube_kodu=%1 and sthar_aciklama=%2 and sthar_ftirsip='4' and fisno in "
            "(select fisno from held)) g order by sira, inckeyno",
            int(invoice.FSube_Kodu), invoice.Ust.Cari.Kod, invoice.Ust.FatIrs_No)
            .toStdString()));
    std::vector<TBilledGoods> found;
    for (int row = 0; row < rows.RowCount(); row++)
        found.push_back({rows.Flag("sthar_ftirsip", QChar(), row), rows.Integer("inckeyno", row),
            rows.Integer("made_of", row), rows.Text("fisno", row), rows.Text("supplier_name", row),
            rows.Integer("stra_irskont", row), {rows.Text("stok_kodu", row), rows.Text("yapkod", row)},
            rows.Float("pieces", row)});
    return found;
}

// What is held, with the line that was made of it: these have each other's names by now.
static std::vector<std::pair<TBilledGoods*, const TBilledGoods*>> Exchanged(std::vector<TBilledGoods>& all)
{
    std::vector<std::pair<TBilledGoods*, const TBilledGoods*>> renamed;
    std::set<std::pair<QString, QString>> before;
    for (TBilledGoods& held : all)
        for (const TBilledGoods& line : all)
            if (line.IsBilled() && !held.IsOpen() && line.madeOf == held.key && line.goods != held.goods
                && std::abs(line.pieces - held.pieces) < 1e-8) {
                renamed.emplace_back(&held, &line);
                before.insert(held.goods);
            }
    std::erase_if(renamed, [&](const auto& each) { return !before.contains(each.second->goods); });
    return renamed;
}

void PutHeldGoodsRight(TGnlFat& invoice)
{
    std::vector<TBilledGoods> all = ReadBilledGoods(invoice);
    TByVariant billed;  // beyond what the invoice holds
    for (const TBilledGoods& each : all)
        if (!each.IsOpen())
            billed[each.goods] += each.IsBilled() ? each.pieces : -each.pieces;
    // A line that was made of no waybill has the goods that its supplier calls the same, unless another line of the
    // waybill has them.
    const auto bills = [&](const TBilledGoods& line, const TBilledGoods& held) {
        if (line.madeOf > 0)
            return line.madeOf == held.key || line.madeOf == held.madeOf;
        return line.IsCalled(held) && std::ranges::none_of(all, [&](const TBilledGoods& open) {
            return open.IsOpen() && open.goods == line.goods && open.IsCalled(held)
                && (open.waybill != held.waybill || open.place != held.place);
        });
    };
    std::vector<std::pair<int, int>> renamed;  // what is held, and its line
    QStringList waybills;
    const auto rename = [&](TBilledGoods& held, const TBilledGoods& line) {
        billed[held.goods] += held.pieces;
        billed[line.goods] -= held.pieces;
        held.goods = line.goods;
        renamed.emplace_back(held.key, line.key);
        waybills += held.waybill;
    };
    for (const auto& [held, line] : Exchanged(all))  // which leaves the sums as they are
        rename(*held, *line);
    for (TBilledGoods& held : all) {
        if (held.IsBilled() || held.IsOpen() || billed[held.goods] + held.pieces > 1e-8)
            continue;  // of these a line still bills some
        const auto line = std::ranges::find_if(all, [&](const TBilledGoods& each) {
            return each.IsBilled() && billed[each.goods] > 1e-8 && bills(each, held);
        });
        if (line != all.end())
            rename(held, *line);
    }
    if (renamed.empty())
        return;
    waybills.removeDuplicates();
    WaybillParking(invoice, WaybillParking::Whole).Rename(renamed, waybills);
}

void SetWaybillsAside(TGnlFat& invoice, const QStringList& waybills)
{
    if (waybills.isEmpty())
        return;
    if (TieGoods(invoice, waybills))
        FollowWarehouses(invoice);
    DateByWaybills(invoice);
    BalancePostedGoods(invoice);
}

void GiveBackNamedWaybills(TGnlFat& invoice)
{
    const QStringList waybills = SetAsideFor(invoice);
    if (waybills.isEmpty())
        return;
    HoldWaybills(invoice, waybills);
    GiveBack(invoice, waybills, {"w.yedek13=-1"});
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

bool LacksGoodsOf(TGnlFat& invoice, const QStringList& waybills)
{
    const TByVariant billed = StillBilled(invoice);
    TXQuery& q = invoice.FQuery2;
    for (q.RecSQL(Sql("Select Distinct STOK_KODU, Coalesce(YAPKOD,'') From TBLSTHAR Where SUBE_KODU = %1 And "
                      "STHAR_FTIRSIP = '4' And STHAR_ACIKLAMA = %2 And FISNO In %3 And STHAR_GCMIK > 0",
             int(invoice.FSube_Kodu), invoice.Ust.Cari.Kod, waybills));
         !q.Eof(); q.Next())
        if (const auto goods = billed.find({q.Fields(0).AsString(), q.Fields(1).AsString()});
            goods != billed.end() && goods->second > 0)
            return true;
    return false;
}

void LinkWaybillsBeside(TGnlFat& purchase)
{
    const TUstBilgiler& u = purchase.Ust;
    const CachedRows held(Database().run(Sql(
        "select distinct fisno, sthar_tarih, sthar_sipnum from tblsthar where sube_kodu=%1 and sthar_aciklama=%2 and "
        "sthar_ftirsip in ('B','F') and irsaliye_no=%3 and yedek13=-1",
        int(purchase.FSube_Kodu), u.Cari.Kod, u.FatIrs_No)
                                             .toStdString()));
    for (int row = 0; row < held.RowCount(); row++) {
        const QString order = held.Text("sthar_sipnum", row);
        purchase.LineRows.FBelgeBagList.removeIf([&](const QString& link) {
            const QStringList part = SplitPipeListEx(link);
            return !order.isEmpty() && part[0] == order && part[2] == "7";
        });
        purchase.LineRows.BelgeBagListEkle(
            held.Text("fisno", row), u.FatIrs_No, "4", "2", u.Cari.Kod, held.Date("sthar_tarih", row), u.Tarih);
    }
}
