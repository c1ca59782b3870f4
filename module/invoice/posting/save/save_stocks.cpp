// Whose stocks a save moves: these are locked before the first line, in the order of their keys.
#include "module/conditions/conditions.h"
#include "module/core/diagnostics/profiler.h"
#include "module/core/format/numbers.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/key_list.h"
#include "module/core/sql/literals.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/links/edocument_records.h"
#include "module/invoice/document/checks/admission.h"
#include "module/invoice/document/conversion/conversion.h"
#include "module/invoice/document/error_list.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/document/links/billed_differences.h"
#include "module/invoice/document/returns/returned_goods.h"
#include "module/invoice/lines/at_cost.h"
#include "module/invoice/lines/deliveries.h"
#include "module/invoice/lines/line_cells.h"
#include "module/invoice/lines/line_costs.h"
#include "module/invoice/lines/line_marks.h"
#include "module/invoice/lines/line_rules.h"
#include "module/invoice/lines/line_serials.h"
#include "module/invoice/lines/waybills/invoiced_waybills.h"
#include "module/invoice/lines/waybills/waybill_parking.h"
#include "module/invoice/params/param_record.h"
#include "module/invoice/posting/save/save_steps.h"
#include "module/stock/connection_balance.h"
#include "module/stock/reservations.h"

// The row as it stands moves stocks of this branch; those of a transfer move in the other one, too.
void DocumentSave::NoteMovement(const TMovement& movement)
{
    stock.locks.Add(movement);
    if (!IsCounterpart() && stock.receivingBranch != branch) {
        TMovement there = movement;
        there.branch = stock.receivingBranch;
        there.warehouse = 0;
        stock.locks.Add(there);
    }
}

// Serials, cells and waybills that are open again ask for stocks once more after the lines: these are held before the
// first line, and the customer only afterwards.
bool DocumentSave::StocksFollow() const
{
    const TSerialLines serials(fat);
    return !billed.givenUp.isEmpty() || std::ranges::any_of(given, [&](const TGnlKalemPtr& line) {
        return line->Hucreler || serials.Tracked(*line);
    });
}

void DocumentSave::LockStocks()
{
    TXQuery& q = fat.FQuery;
    const QStringList locks = std::exchange(stock.locks, {}).Statements();
    if (q.DataBaseType() != dtPostgreSQL)
        return;
    if (fat.fEnableBatchInsUpd)
        batch.LockBefore(locks, IsInvoice() && !billed.any && !StocksFollow() ? "tblsthar" : "");
    else
        for (const QString& lock : locks)
            TXQuery().Execute(lock);
}

// Without the batch writer rows are written at once: whatever may move is taken before the first.
void DocumentSave::LockAllStocks()
{
    TXQuery& q = fat.FQuery;
    for (q.First(); !q.Eof(); q.Next())
        NoteMovement(MovementOf(q));
    for (const TGnlKalemPtr& line : fat.FGnlKalemler.YedKlmList())
        NoteMovement({line->STra_KOD, line->Yapkod, line->STra_SIPNUM, branch, line->DEPO_KODU});
    LockStocks();
}

// The invoice moves them.
void DocumentSave::NoteGoodsOfWaybills()
{
    QStringList waybills;
    for (const QString& waybill : fat.Waybills.EskiIrsListe + fat.Waybills.YeniIrsListe)
        waybills += waybill.left(15);
    if (!waybills.isEmpty())
        stock.locks.AddStored(
            "sthar_aciklama=" + QuotedSQLStr(u.Cari.Kod) + " and fisno in " + MultiValueToSqlList(waybills));
}

// Each piece that is given back or taken moves stocks by itself.
void DocumentSave::HoldStocksOfPieces() const
{
    const TKalemListesi& lines = fat.FGnlKalemler.KlmList();
    if (fat.FQuery.DataBaseType() != dtPostgreSQL)
        return;
    StockLocks all;
    QStringList documents{u.FatIrs_No};
    for (const TGnlKalemPtr& line : lines) {
        all.Add({line->STra_KOD, line->Yapkod, line->STra_SIPNUM, branch, line->DEPO_KODU});
        if (!line->Irsaliyeno.isEmpty())
            documents += line->Irsaliyeno;
    }
    all.AddStored(Sql("sube_kodu=%1 and sthar_aciklama=%2 and fisno in %3", branch, u.Cari.Kod, documents));
    for (const QString& lock : all.Statements())
        TXQuery().Execute(lock);
}
