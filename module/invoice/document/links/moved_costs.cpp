#include "module/invoice/document/links/moved_costs.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/sql/key_list.h"
#include "module/core/sql/literals.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/conversion/completion.h"
#include "module/invoice/document/error_list.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/document/storage/stored_state.h"
#include "module/invoice/lines/at_cost.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/params/param_record.h"
#include "module/invoice/posting/save/made_document.h"
#include "module/stock/cost_prices.h"
#include "platform/database/joined_transaction.h"
#include <set>

namespace {
struct TMovement {
    TAltFat kind;
    int branch, row;
    QString number, stock, variant;
    QDateTime day;
    double pieces, price;
    TTypedGoods typed;  // what its document has of the stock
};
}

static bool TakeCosts(TGnlFat& document, const QStringList& stocks)
{
    bool changed = false;
    for (const TGnlKalemPtr& line : document.FGnlKalemler.KlmList()) {
        if (!(stocks.isEmpty() || stocks.contains(line->STra_KOD) || line->KoliStok) || !IsMovedAtCost(document, *line))
            continue;
        TGnlKalem valued = *line;
        ValueAtCost(document, valued);
        if (valued.STra_BF <= 0  // nobody knows it any more
            || RoundToDecimals(valued.STra_BF - line->STra_BF, document.NDSVal[ndstFiyat]) == 0)
            continue;
        *line = valued;
        changed = true;
    }
    return changed;
}

static bool Follow(const TMovement& moved, const QStringList& stocks, THataForm& errors)
{
    const BranchScope there(moved.branch);
    db::Transaction saving(Database());
    HoldHeaders("TBLSTHAR", {Sql("L.INCKEYNO = %1", moved.row)});
    TGnlFat document(&errors, GetFatParam(moved.kind), moved.kind, false, nullptr, moved.branch);
    if (!document.BulVeGetir(moved.kind, moved.number, {}, true, false, false) || document.Ust.Update_Kodu == 'Y'
        || !document.KalemleriGetir(false))
        return false;
    const TUstBilgiler before = document.Ust;
    if (!TakeCosts(document, stocks))
        return false;
    document.Flagler += fgIgnoreEPosta;
    RenewTotals(document, before);
    SaveMade(document, {.road = Road::NewCosts, .hasTotals = true});
    saving.commit();
    return true;
}

static std::vector<TMovement> MovedAtCost(const QStringList& stocks, const QDate& since)
{
    std::vector<TMovement> movements;
    TXQuery q;
    for (q.RecSQL(Sql(
             "select inckeyno, sube_kodu, sthar_ftirsip, coalesce(c_yedek6, ' '), fisno, stok_kodu, yapkod,"
             " sthar_tarih, sthar_gcmik, sthar_bf, string_agg(inckeyno::text, ',') over document,"
             " coalesce(sum(sthar_gcmik) over (document order by inckeyno rows between unbounded preceding and"
             " 1 preceding), 0) from tblsthartamam where %1 and sthar_tarih >= %2 and"
             " sthar_ftirsip in ('8', '9') and (sthar_iaf > 0 or sthar_bf = 0) and (sthar_gckod = 'C' or"
             " c_yedek6 = 'X') window document as (partition by sube_kodu, sthar_ftirsip, c_yedek6, fisno, stok_kodu)"
             " order by sthar_tarih, inckeyno",
             SqlPiece{stocks.isEmpty() ? "true" : Sql("stok_kodu in %1", stocks)}, since.startOfDay()));
         !q.Eof(); q.Next()) {
        const auto text = [&](int column) { return q.Fields(column).AsString(); };
        TMovement moved{.kind = FindAltFatByCode(text(2).front(), text(3).front(), true),
            .branch = q.Fields(1).AsInteger(),
            .row = q.Fields(0).AsInteger(),
            .number = text(4),
            .stock = text(5),
            .variant = text(6),
            .day = q.Fields(7).AsDateTime(),
            .pieces = q.Fields(8).AsFloat(),
            .price = q.Fields(9).AsFloat()};
        for (const QString& row : text(10).split(','))
            moved.typed.rows += row.toInt();
        if (moved.kind != afAmbarG)
            moved.typed.before = q.Fields(11).AsFloat();
        movements.push_back(std::move(moved));
    }
    return movements;
}

// A look at what is read already spares most documents.
static bool MayCostElse(const TMovement& moved, TStocksRead& read)
{
    const BranchScope there(moved.branch);
    const QChar way = GetFatParam(moved.kind).MALIYET_TIPI;
    if (IsCardPrice(way))
        return false;
    const double cost = GetStokBakiyeFiyat(
        way, {.StokKodu = moved.stock, .Tarih = moved.day}, moved.pieces, 0, moved.variant, moved.typed, true, &read);
    return RoundToDecimals(cost - moved.price, 8) != 0;
}

TFollowedCosts FollowCosts(const QStringList& stocks, const QDate& since)
{
    TFollowedCosts told;
    TStocksRead read;
    std::set<std::tuple<int, TAltFat, QString>> followed;
    // The oldest first: what one brings costs the next ones.
    for (const TMovement& moved : MovedAtCost(stocks, since)) {
        THataForm errors;
        try {
            if (MayCostElse(moved, read) && followed.emplace(moved.branch, moved.kind, moved.number).second
                && Follow(moved, stocks, errors) && moved.kind != afAmbarC)
                read = {};
        } catch (const std::exception& refusal) {
            told.kept += Msg(21998, "%1 keeps the cost that its goods had").arg(moved.number) + ' '
                + QString::fromUtf8(refusal.what());
        }
        for (const THataKayit& note : errors.Mesajlar())
            if (note.HataKod1 == 21919 && !told.posted.contains(note.Aciklama))
                told.posted += note.Aciklama;
    }
    return told;
}

TFollowedCosts FollowCostsOf(const QList<int>& movements)
{
    TXQuery q;
    if (movements.isEmpty()
        || !q.RecSQL(Sql("select stok_kodu, min(least(sthar_tarih, irsaliye_tarih)) over () from tblsthar where"
                         " inckeyno in %1 group by stok_kodu, sthar_tarih, irsaliye_tarih",
            SqlPiece{KeyList(movements)})))
        return {};
    const QDate since = q.Fields(1).AsDateTime().date();
    QStringList stocks;
    for (; !q.Eof(); q.Next())
        stocks += q.Fields(0).AsString();
    stocks.removeDuplicates();
    return FollowCosts(stocks, since);
}
