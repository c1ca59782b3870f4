/*
 * Stores which invoice lines the user has ticked as expenses of an order. ApplyChanges compares
 * each tick with its stored state, removes what was unticked and adds what was ticked, both in one
 * transaction. The list itself is not refreshed, so a second call without reading it again would
 * take the same lines for changes once more.
 */
#include "module/maintenance/rules/expense_lines.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/sql/array_values.h"
#include "module/maintenance/rules/lookups.h"
#include "platform/base/errors.h"
#include "platform/database/errors.h"
#include "platform/database/joined_transaction.h"

// Leaves fSecimOrg alone, so ApplyChanges still sees which lines really differ from the database.
void TBakimEmriMasrafFaturasiList::ChangeAllSelection(bool pSelection)
{
    for (TBakimEmriMasrafFaturasi& line : fList)
        line.FSecim = pSelection;
}

void TBakimEmriMasrafFaturasiList::ApplyChanges()
{
    // These point into fList, which must not grow or shrink until the queries below have run.
    std::vector<const TBakimEmriMasrafFaturasi*> ticked, unticked;
    for (const TBakimEmriMasrafFaturasi& line : fList)
        if (line.FSecim && !line.fSecimOrg)
            ticked.push_back(&line);
        else if (!line.FSecim && line.fSecimOrg && line.FInckeyno >= 0)
            unticked.push_back(&line);
    if (ticked.empty() && unticked.empty())
        return;

    const TBasisClass& session = NeededSession();
    // The shared lock on the order's row keeps others from deleting the order until this
    // transaction ends.
    db::JoinedTransaction transaction(Database());
    if (!Database()
             .run("select from tblbkmtalep where inckeyno = $1 for share", {std::to_string(fBKMTALEP_ID)})
             ->rows())
        RaiseWarning(Msg(41002, "Another user has deleted this record"));
    // The number of deleted rows is not compared: a row that is already gone is as the user wanted
    // it.
    if (!unticked.empty())
        Database().run("delete from makbkmmasraffat where inckeyno = any($1::int[])",
            {ArrayCell(unticked, [](const auto* line) { return QString::number(line->FInckeyno); })});
    if (!ticked.empty()) {
        // A line is the expense of one order, and its invoice may be gone. Who comes second adds fewer rows than he
        // ticked.
        const auto column = [&](auto value) { return ArrayCell(ticked, value); };
        // The three arrays are built from ticked in the same order, so unnest puts the parts of
        // one line together again. Sorted inserts let two users who book the same lines wait for
        // each other instead of deadlocking.
        const auto added = Database().run(
            "insert into tblmakbkmmasraffat (isletme_kodu, sube_kodu, bkmtalep_id, fisno, sthar_aciklama, sira,"
            " kayityapankul, kayittarihi)"
            " select $1::int, $2::int, $3::int, fisno, cari, sira, $4, localtimestamp(0)"
            " from unnest($5::text[], $6::text[], $7::int[]) f(fisno, cari, sira)"
            " where exists (select from tblsthartamam h where h.sube_kodu = $2::int and h.sthar_ftirsip = '2'"
            "   and h.fisno = f.fisno and h.sthar_aciklama = f.cari and h.sira = f.sira)"
            " order by fisno, cari, sira on conflict do nothing",
            {std::to_string(session.Company().IsletmeKodu), std::to_string(session.Branch()),
                std::to_string(fBKMTALEP_ID), BasimMetni(session.State().KorvanUserName).left(12).toStdString(),
                column([](const auto* line) { return line->FFaturaNo; }),
                column([](const auto* line) { return line->FCariKodu; }),
                column([](const auto* line) { return QString::number(line->FFaturaSiraNo); })});
        // With three lines ticked and one already booked elsewhere, two rows are added; 2 is not
        // 3, so it raises before the commit and the deletions above do not stay either.
        if (added->affected() != qsizetype(ticked.size()))
            RaiseWarning(Msg(41003, "Another user has booked one of these lines as an expense"));
    }
    transaction.commit();
}
