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
#include "platform/database/joined_transaction.h"

namespace {
struct TMovement {  // a document that moved some of the goods at their cost
    TAltFat kind;
    int branch, row;
    QString number;
};
}

static bool TakeCosts(TGnlFat& document, const QStringList& stocks)
{
    bool changed = false;
    for (const TGnlKalemPtr& line : document.FGnlKalemler.KlmList()) {
        if (!stocks.contains(line->STra_KOD) || !IsMovedAtCost(document, *line))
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

static void Follow(const TMovement& moved, const QStringList& stocks, TProgramNo program)
{
    const BranchScope there(moved.branch);
    THataForm errors;
    db::Transaction saving(Database());
    HoldHeaders("TBLSTHAR", {Sql("L.INCKEYNO = %1", moved.row)});
    TGnlFat document(&errors, GetFatParam(moved.kind), moved.kind, false, nullptr, moved.branch);
    if (!document.BulVeGetir(moved.kind, moved.number, {}, true, false, false) || document.Ust.Update_Kodu == 'Y'
        || !document.KalemleriGetir(false))
        return;
    const TUstBilgiler before = document.Ust;
    if (!TakeCosts(document, stocks))
        return;
    RenewTotals(document, before);
    SaveMade(document, {.road = Road::NewCosts, .hasTotals = true, .program = program});
    saving.commit();
}

QStringList FollowCosts(const QStringList& stocks, const QDate& since)
{
    const TProgramNo program{NeededSession().Module(), NeededSession().Program()};
    std::vector<TMovement> movements;
    TXQuery q;
    for (q.RecSQL(
             Sql("select min(inckeyno), sube_kodu, sthar_ftirsip, coalesce(c_yedek6, ' '), fisno from tblsthartamam"
                 " where stok_kodu in %1 and sthar_tarih >= %2 and sthar_ftirsip in ('8', '9') and sthar_iaf > 0"
                 " and (sthar_gckod = 'C' or c_yedek6 = 'X') group by sthar_tarih, 2, 3, 4, 5 order by sthar_tarih, 1",
                 stocks, since.startOfDay()));
         !q.Eof(); q.Next()) {
        const QChar mark = q.Fields(3).AsString().front();
        movements.push_back({FindAltFatByCode(q.Fields(2).AsString().front(), mark, true), q.Fields(1).AsInteger(),
            q.Fields(0).AsInteger(), q.Fields(4).AsString()});
    }
    QStringList kept;
    for (const TMovement& moved : movements)  // the oldest first: what one brings costs the next ones
        try {
            Follow(moved, stocks, program);
        } catch (const std::exception& refusal) {
            kept += Msg(21998, "%1 keeps the cost that its goods had").arg(moved.number) + ' '
                + QString::fromUtf8(refusal.what());
        }
    return kept;
}

QStringList FollowCostsOf(const QList<int>& movements)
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
