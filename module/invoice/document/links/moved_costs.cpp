/*
 * Values stored movements again after the costs of their goods have changed. FollowCosts reads the
 * movements concerned, the oldest first, and finds the new cost of each; a document is then valued
 * and saved again, while returned goods are gathered and written straight to their rows. What was
 * read about costs is shared along the way, so that one change reaches the movements after it.
 * LetCostsFollow and TCostChange collect stocks and the earliest day during a transaction and
 * start the work when it has ended. Refusals come back as texts.
 */
#include "module/invoice/document/links/moved_costs.h"
#include "module/core/format/dates.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/sql/array_values.h"
#include "module/core/sql/bound_sql.h"
#include "module/core/sql/document_lines.h"
#include "module/core/sql/key_list.h"
#include "module/core/sql/literals.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/checks/entry_rights.h"
#include "module/invoice/document/conversion/completion.h"
#include "module/invoice/document/error_list.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/document/module_settings.h"
#include "module/invoice/document/storage/stored_state.h"
#include "module/invoice/lines/at_cost.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/lines/list_prices.h"
#include "module/invoice/params/param_record.h"
#include "module/invoice/posting/save/made_document.h"
#include "module/stock/cost_prices.h"
#include "platform/database/joined_transaction.h"
#include <set>

namespace {
// For goods that come back, pieces is 1 and price is the unit cost that their row holds now.
struct TMovement {
    TAltFat kind;
    int row;
    QString number, stock;
    int branch;  // whose costs these are, and of which day; what comes back has those of its sale
    QDateTime day;
    double pieces, price;
    TTypedGoods typed;                   // what its document has of the stock
    double sold = 0;                     // by the line of the sale that it comes back from
    std::vector<TMovement> alsoOf = {};  // its other lines, of which some come back as well
    // The kind is enough to tell: MovedAtCost reads these two kinds for returned goods alone.
    bool ComesBack() const { return kind == afAFat || kind == afAIrs; }
};

struct TCostsRead : TStocksRead {                     // for many movements
    std::map<std::pair<int, TAltFat>, PARAM> params;  // by branch and kind of document
};
}

// Empty stocks stand for all of them, and lines with KoliStok are looked at whatever their code.
// True: at least one line has a new price.
static bool TakeCosts(TGnlFat& document, const QStringList& stocks, TStocksRead& read)
{
    bool changed = false;
    for (const TGnlKalemPtr& line : document.FGnlKalemler.KlmList()) {
        if (!(stocks.isEmpty() || stocks.contains(line->STra_KOD) || line->KoliStok) || !IsMovedAtCost(document, *line))
            continue;
        // Valued on a copy, so that a line whose new price is not taken stays as it was.
        TGnlKalem valued = *line;
        ValueAtCost(document, valued, &read);
        // Prices that agree to 8 decimals count as equal: 12.500000001 against 12.5 is no change,
        // and the document need not be saved for it.
        if (valued.STra_BF < 0 || RoundToDecimals(valued.STra_BF - line->STra_BF, 8) == 0)
            continue;
        *line = valued;
        changed = true;
    }
    return changed;
}

// False: nothing was written, because the document can't be had, is marked 'Y' or has no line with
// a new cost.
static bool Follow(const TMovement& moved, const QStringList& stocks, TStocksRead& read, THataForm& errors)
{
    const BranchScope there(moved.branch);
    db::Transaction saving(Database());
    // Held before it is read, so that nobody else changes it between reading and saving.
    HoldHeaders("TBLSTHAR", {Sql("L.INCKEYNO = %1", moved.row)});
    TGnlFat document(&errors, GetFatParam(moved.kind), moved.kind, false, nullptr, moved.branch);
    if (!document.BulVeGetir(moved.kind, moved.number, {}, true, false, false) || document.Ust.Update_Kodu == 'Y'
        || !document.KalemleriGetir(false))
        return false;
    // The header as it was, which RenewTotals needs beside the new one; so it is copied before the
    // lines change.
    const TUstBilgiler before = document.Ust;
    if (!TakeCosts(document, stocks, read))
        return false;
    if (!CheckDocumentDays(document))
        RaiseWarning(errors.Mesajlar().back().Aciklama);
    const AdministratorScope anyUser;  // who buys may have no right to slips
    document.Flagler += fgIgnoreEPosta;
    RenewTotals(document, before);
    SaveMade(document, {.road = Road::NewCosts, .hasTotals = true});
    saving.commit();
    return true;
}

// Rows m of TBLSTHAR, the oldest first. "which" is a condition with its values.
static std::vector<TMovement> MovedAtCost(const db::Bound& which)
{
    // The first half of the query takes kinds 8 and 9, the second goods that customers brought
    // back, joined to the lines of the sale that they name. A return is left out if the cost in
    // its detail record differs from that in its row; ValueReturns writes both alike, so its rows
    // qualify again. The columns of both halves have to keep the order in which they are read
    // below.
    std::vector<TMovement> movements;
    // Column 10 counts what the document has of the stock in earlier rows: rows of 5, 3 and 2
    // pieces get 0, 5 and 8. Sale lines are ranked by the return's own branch, then the line
    // number that it names, then their key. The others join the first one only if more came back
    // than it sold: 7 pieces against a line of 5.
    const QString statement = Sql(
        "select inckeyno, sthar_ftirsip, coalesce(c_yedek6, ' '), fisno, stok_kodu, sube_kodu, sthar_tarih,"
        " sthar_gcmik, sthar_bf, string_agg(inckeyno::text, ',') over document, coalesce(sum(sthar_gcmik) over"
        " (document order by inckeyno rows between unbounded preceding and 1 preceding), 0), 0, 0,"
        " sthar_tarih as moved"
        " from tblsthartamam m where %1 and sthar_ftirsip in ('8', '9') and (sthar_iaf > 0 or sthar_bf = 0)"
        " and (sthar_gckod = 'C' or c_yedek6 = 'X') and exists (select from tblfatuirs h where"
        " h.sube_kodu = m.sube_kodu and h.ftirsip = m.sthar_ftirsip and h.fatirs_no = m.fisno)"
        " window document as (partition by sube_kodu, sthar_ftirsip, c_yedek6, fisno, stok_kodu)"
        " union all select m.inckeyno, m.sthar_ftirsip, ' ', m.fisno, m.stok_kodu, s.sube_kodu,"
        " k_goods_day(s.sthar_tarih, s.sthar_ftirsip, s.irsaliye_no, s.irsaliye_tarih, s.maltarihi), 1,"
        " coalesce(m.sthar_iaf, 0),"
        " (select string_agg(o.inckeyno::text, ',') from tblsthar o where o.stok_kodu = m.stok_kodu and"
        " (o.sube_kodu, o.sthar_ftirsip, o.fisno, o.sthar_aciklama) ="
        " (m.sube_kodu, m.sthar_ftirsip, m.fisno, m.sthar_aciklama)), 0, nullif(s.inckeyno, m.inckeyno),"
        " s.sthar_gcmik,"
        " k_goods_day(m.sthar_tarih, m.sthar_ftirsip, m.irsaliye_no, m.irsaliye_tarih, m.maltarihi)"
        " from tblsthartamam m join tblfatuirs r on %3 and r.tipi in (4, 5)"
        " left join tblkalemdetay d on d.refinckeyno = m.inckeyno and d.tablotipi = 1"
        // who names no sale gets what the goods cost on the day when they come back
        " cross join lateral (select *, first_value(sthar_gcmik) over named as ofnamed, row_number() over named"
        " from (select s.*, h.sube_kodu as head from tblfatuirs h join tblsthar s on"
        " %2 and s.stok_kodu = m.stok_kodu where h.ftirsip = '1' and h.fatirs_no = d.iadefaturano and"
        " h.cari_kodu = m.sthar_aciklama union all select o.*, o.sube_kodu from tblsthar o where"
        " o.inckeyno = m.inckeyno and d.iadefaturano is null) s"
        " window named as (order by s.head <> m.sube_kodu, s.sira <> d.iadesirano, s.inckeyno)) s where %1"
        " and (s.row_number = 1 or m.sthar_gcmik > s.ofnamed)"
        " and coalesce(d.iademaliyeti, 0) = coalesce(m.sthar_iaf, 0)"
        " and m.sthar_ftirsip in ('2', '4') and m.sthar_gckod = 'G' and m.l_yedek9 is distinct from -1"
        " order by moved, inckeyno",
        SqlPiece{QString::fromStdString(which.sql)}, LinesOfHeader("s", "h"), LinesOfHeader("m", "r"));
    TXQuery q;
    for (q.RecSQL(db::Bound{statement.toStdString(), which.values}); !q.Eof(); q.Next()) {
        const auto text = [&](int column) { return q.Fields(column).AsString(); };
        TMovement moved{.kind = FindAltFatByCode(text(1).front(), text(2).front(), true),
            .row = q.Fields(0).AsInteger(),
            .number = text(3),
            .stock = text(4),
            .branch = q.Fields(5).AsInteger(),
            .day = q.Fields(6).AsDateTime(),
            .pieces = q.Fields(7).AsFloat(),
            .price = q.Fields(8).AsFloat()};
        // The row of the sale. The query leaves it empty where the return stands in for its own
        // sale.
        moved.typed.issue = q.Fields(11).AsInteger();
        for (const QString& row : text(9).split(','))
            moved.typed.rows += row.toInt();
        moved.sold = q.Fields(12).AsFloat();
        if (moved.kind != afAmbarG)
            moved.typed.before = q.Fields(10).AsFloat();
        // The statement sorts by day and row, so the sale lines of one return follow each other
        // and a look at the last movement is enough. The first becomes the movement, the rest go
        // into its alsoOf.
        const bool known = !movements.empty() && movements.back().row == moved.row;
        (known ? movements.back().alsoOf : movements).push_back(std::move(moved));
    }
    return movements;
}

// 0: nobody knows it. A card's price follows nothing.
static double CostOf(const TMovement& moved, TCostsRead& read)
{
    const BranchScope there(moved.branch);
    // Parameters are read under the branch scope above, so the branch has to be part of the key.
    const std::pair place{moved.branch, moved.kind};
    auto prm = read.params.find(place);
    if (prm == read.params.end())
        prm = read.params.emplace(place, GetFatParam(moved.kind)).first;
    const QChar way = CostingOn(prm->second, moved.day);
    // With a card price the movement's own price is the answer. NewCostOf then finds no difference
    // and leaves the row alone.
    return IsCardPrice(way)
        ? moved.price
        : GetStokBakiyeFiyat(
            way, {.StokKodu = moved.stock, .Tarih = moved.day}, moved.pieces, 0, {}, moved.typed, true, &read);
}

// None: it costs what it has. Goods that turn out never to have been bought cost nothing that anybody knows; what came
// back keeps what its sale had cost. A look at what is read already spares most documents.
static std::optional<double> NewCostOf(const TMovement& moved, TCostsRead& read)
{
    double cost = CostOf(moved, read);
    // Goods from several sale lines get the average weighted by what each line sold: 5 at 10 and 3
    // at 12 give 86 / 8 = 10.75. A further line whose cost is unknown counts neither in the sum
    // nor in the pieces.
    if (cost > 0 && !moved.alsoOf.empty()) {
        long double paid = (long double)cost * moved.sold, sold = moved.sold;
        for (const TMovement& other : moved.alsoOf)
            if (const double itsCost = CostOf(other, read); itsCost > 0) {
                paid += (long double)itsCost * other.sold;
                sold += other.sold;
            }
        cost = double(paid / sold);
    }
    // A cost of 0 is a valid answer for a transfer, but for returned goods it means unknown.
    if (cost < 0 || (cost == 0 && moved.ComesBack()) || RoundToDecimals(cost - moved.price, 8) == 0)
        return {};
    return cost;
}

// Nothing else of a return goes by its cost. They are read again once they are held: others may be at work.
static void ValueReturns(const QList<int>& rows)
{
    const QString keys = KeyList(rows);
    db::Transaction saving(Database());
    HoldHeaders("TBLSTHAR", {"L.INCKEYNO In " + keys});
    // Starts empty instead of using the caller's, which was filled before the rows were held.
    TCostsRead read;
    QStringList costs;
    for (const TMovement& back : MovedAtCost({"m.inckeyno in " + keys.toStdString()}))
        if (const auto cost = NewCostOf(back, read)) {
            // The rows are still unwritten, so later returns in this loop learn of the change only
            // through here.
            read.ChangeCost(back.stock, back.row, *cost - back.price);
            costs += Sql("(%1, %2)", back.row, *cost);
        }
    if (costs.isEmpty())
        return;
    RaiseVersions("TBLSTHAR", {"L.INCKEYNO In " + keys});
    // One statement keeps the detail record and the row at the same cost. The right-hand sides see
    // the old sthar_iaf: a firma_dovmal of 20 becomes 24 when the cost goes from 10 to 12. With an
    // old cost of 0, nullif avoids the division and the amount stays.
    Database().run(Sql("with v (row, cost) as (values %1), followed as (update tblkalemdetay set iademaliyeti = cost"
                       " from v where refinckeyno = row and tablotipi = 1)"
                       " update tblsthar set firma_dovmal = coalesce(firma_dovmal * cost / nullif(sthar_iaf, 0),"
                       " firma_dovmal), sthar_iaf = cost from v where inckeyno = row",
        SqlPiece{costs.join(',')})
                       .toStdString());
    saving.commit();
}

// Of stocks that nothing gave a price before, what moved earlier costs what the first ones do, too. The values stand in
// selects, where the planner doesn't see them: so it keeps one plan for all, and making that takes far longer than the
// look.
static db::Bound MovedSince(const QStringList& stocks, const QDate& since)
{
    // No stocks means the goods of all movements from that day on, so callers with nothing to
    // follow must not come here with an empty list.
    if (stocks.isEmpty())
        return {Sql("m.sthar_tarih >= %1", since.startOfDay()).toStdString()};
    // The second condition drops the date: if a stock got its first price on 10 March, an issue of
    // 3 March is valued as well. What counts as an earlier price is looked up in the session's
    // branch.
    return {"(m.stok_kodu = any(array(select unnest($1::text[]))) and m.sthar_tarih >= (select $2::timestamp)"
            " or m.stok_kodu = any(array(select stok_kodu from tblstsabit s"
            " where stok_kodu = any(array(select unnest($1::text[]))) and not exists (select from tblmaliyethareket r"
            " where r.stok_kodu = s.stok_kodu and r.sube_kodu = $3 and r.maliyettarihi < (select $2::timestamp)"
            " and r.sthar_gckod = 'G' and r.maliyetturu not in ('E', 'F', 'L', 'W')"
            " and r.sthar_nf * r.sthar_gcmik > 0))))",
        {ArrayCell(stocks), FormatDateStr(since.startOfDay()).toStdString(), std::to_string(NeededSession().Branch())}};
}

// Each document is saved in a transaction of its own, so one that refuses doesn't undo those
// before it.
TFollowedCosts FollowCosts(const QStringList& stocks, const QDate& since)
{
    TFollowedCosts told;
    // Turns a refusal into a text under the document's number, and the loop goes on with the next
    // movement.
    const auto tell = [&](const QString& number, const auto& follow) {
        try {
            follow();
        } catch (const std::exception& refusal) {
            told.kept += Msg(21998, "%1 keeps the cost that its goods had").arg(number) + ' '
                + QString::fromUtf8(refusal.what());
        }
    };
    QMap<int, QString> returned;  // numbers by row: they are written together, before a document is valued by them
    const auto valueReturns = [&] {
        // The list is emptied before it is written, so a batch that was refused isn't tried again
        // with the next document.
        if (const auto rows = std::exchange(returned, {}); !rows.isEmpty())
            tell(rows.values().join(", "), [&] { ValueReturns(rows.keys()); });
    };
    TCostsRead read;
    // Follow values a document's lines together, so a transfer with 20 changed rows is saved once.
    // One that refused is not tried again either.
    std::set<std::tuple<int, TAltFat, QString>> followed;
    // The oldest first: what one brings costs the next ones.
    for (const TMovement& moved : MovedAtCost(MovedSince(stocks, since))) {
        THataForm errors;
        tell(moved.number, [&] {
            const auto cost = NewCostOf(moved, read);
            if (cost && moved.ComesBack()) {
                returned[moved.row] = moved.number;
                // The row itself is written later, but the movements after it already have to
                // reckon with its new cost.
                read.ChangeCost(moved.stock, moved.row, *cost - moved.price);
            } else if (cost && followed.emplace(moved.branch, moved.kind, moved.number).second) {
                // Follow reads from the database, so the returns gathered so far have to be stored
                // first.
                valueReturns();
                // New costs have been stored, which makes what was read before stale; the next
                // movement reads afresh. Documents of kind afAmbarC leave it standing.
                if (Follow(moved, stocks, read, errors) && moved.kind != afAmbarC)
                    read = {};
            }
        });
        for (const THataKayit& note : errors.Mesajlar())
            if (note.HataKod1 == 21919 && !told.posted.contains(note.Aciklama))
                told.posted += note.Aciklama;
    }
    // Returns that came after the last changed document are still waiting.
    valueReturns();
    return told;
}

namespace {
struct TChangedStocks {
    QStringList stocks;
    QDate since;
};
}

// The argument is a condition on tblsthar, and the rows must still be there when it runs.
static TChangedStocks ChangedStocks(const QString& rows)
{
    TChangedStocks changed;
    TXQuery q;
    // SQL's least passes over dates that are null, so a row counts from the earliest date it has.
    for (q.RecSQL("select stok_kodu, min(least(sthar_tarih, irsaliye_tarih, maltarihi)) from tblsthar where " + rows
             + " group by stok_kodu");
         !q.Eof(); q.Next()) {
        const QDate day = q.Fields(1).AsDateTime().date();
        changed.stocks += q.Fields(0).AsString();
        // One day serves all stocks: with one changed from 5 March and another from 2 March, both
        // are followed from the 2nd.
        changed.since = changed.since.isNull() ? day : std::min(changed.since, day);
    }
    return changed;
}

TFollowedCosts FollowCostsOf(const QList<int>& movements)
{
    const TChangedStocks changed =
        movements.isEmpty() ? TChangedStocks() : ChangedStocks("inckeyno in " + KeyList(movements));
    // An empty list would make FollowCosts go through all goods, hence the check.
    return changed.stocks.isEmpty() ? TFollowedCosts() : FollowCosts(changed.stocks, changed.since);
}

// For the user. What was changed is stored, whatever becomes of them.
static QStringList LetGoodsFollow(const QStringList& stocks, const QDate& since)
{
    try {
        const TFollowedCosts told = FollowCosts(stocks, since);
        return told.kept + told.posted;
    } catch (const std::exception& error) {
        return {QString::fromUtf8(error.what())};
    }
}

// Collects changes until the transaction ends, so that several calls lead to one run and one
// message.
void LetCostsFollow(const QString& rows)
{
    // The callback holds the lasting owner. Once the transaction lets go of it, this pointer
    // expires and the next call starts a new record.
    thread_local std::weak_ptr<TChangedStocks> noted;  // by the transaction that is under way
    const TChangedStocks changed = ChangedStocks(rows);
    if (changed.stocks.isEmpty())
        return;
    if (const auto all = noted.lock()) {
        all->stocks += changed.stocks;
        all->since = std::min(all->since, changed.since);
        return;
    }
    const auto all = std::make_shared<TChangedStocks>(changed);
    noted = all;
    Database().atEnd([all](bool committed) {
        // Let go first: following the costs stores documents in later transactions, and a call
        // made from there needs a record of its own.
        noted.reset();
        const QStringList told = committed ? LetGoodsFollow(all->stocks, all->since) : QStringList();
        if (!told.isEmpty())
            ShowMessageDialog(told.join('\n'), mkNotice);
    });
}

// ---- What changes costs

static bool ChangesCosts(const TGnlFat& document)
{
    // Goods that come in set costs, and so do returns entered under the sales kinds. Unfinished
    // documents don't count yet.
    const bool comes = OneOf(document.FAltFat, {afAFat, afAIrs, afAmbarG, afDepo}),
               goesBack = OneOf(document.FAltFat, {afSFat, afSIrs}) && IsReturn(document.Ust.Tipi);
    return (comes || goesBack) && !SaveLeavesUnfinished(document);
}

// Has to run before the document is saved, as it looks up stored rows, among them those that the
// user deleted. Where costs don't change, stocks stays empty and Follow does nothing.
TCostChange::TCostChange(TGnlFat& document) : document(document)
{
    if (!ChangesCosts(document))
        return;
    since = document.Ust.Tarih.date();  // the goods came, or were to have come
    // The old date counts too: if a document moves from 5 to 12 March, costs change from the 5th
    // on.
    Begin(document.EskiUst.Tarih);
    QSet<int> rows = document.FGnlKalemler.SilinenSatirlar;
    for (const TGnlKalemPtr& line : document.FGnlKalemler.KlmList()) {
        Begin(line->Irsaliyetar);
        rows += line->IncKeyNo;
    }
    stocks = StocksOf(document.FGnlKalemler);
    TXQuery q;
    // The stored rows may name a stock that a line no longer has, and its costs change as well.
    if (StageOf(document) == Stage::Finished)
        for (q.RecSQL(Sql(
                 "select distinct stok_kodu, maltarihi from tblsthar where inckeyno in %1", SqlPiece{KeyList(rows)}));
             !q.Eof(); q.Next()) {
            stocks += q.Fields(0).AsString();
            Begin(q.Fields(1).AsDateTime());
        }
}

// Only ever moves the start back. A zero date is passed over, or it would reach back before all
// movements.
void TCostChange::Begin(const QDateTime& day)
{
    if (!IsZeroDate(day))
        since = std::min(since, day.date());
}

// Marks the notes that Follow adds, so that CostsToldOf finds them among the others.
static constexpr uint16_t kCostsFollowed = 21998;

void TCostChange::Follow(const QStringList& waybills)
{
    if (stocks.isEmpty())
        return;
    // Goods that came with earlier waybills were there before the invoice, so the earliest of
    // their days counts.
    if (!waybills.isEmpty()) {
        const CachedRows first(Database().run(Bind("select min(tarih) as day from tblfatuirs where sube_kodu=%1 and "
                                                   "cari_kodu=%2 and ftirsip in ('4','B','F') and fatirs_no=any(%3)",
            int(document.FSube_Kodu), QString(document.Ust.Cari.Kod), ArrayCell(waybills))));
        Begin(first.Date("day"));
    }
    // Stocks and day are copied, since this object may be gone when the transaction ends. The
    // document is only referred to, and the reference to its query tells whether it still exists.
    document.FQuery.DataBase().atEnd([&document = document, alive = TRef<TXQuery>(&document.FQuery), stocks = stocks,
                                         since = since](bool committed) {
        if (!committed || !alive)
            return;
        for (const QString& text : LetGoodsFollow(stocks, since))
            if (document.FHata)
                document.FHata->Ekle(false, kCostsFollowed, 0, THataTip::htBilgi, text);
    });
}

QStringList CostsToldOf(const THataForm& errors)
{
    QStringList told;
    for (const THataKayit& note : errors.Mesajlar())
        if (note.HataKod1 == kCostsFollowed)
            told += note.Aciklama;
    return told;
}
