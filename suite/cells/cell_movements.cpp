/*
 * Proposes the warehouse cells that goods are taken from or put into, and writes the movements
 * chosen. ProposeCells only reads: it works out the balances without the line's own rows, keeps
 * what the line had chosen and then spreads the rest. WriteCellMoves replaces all movements of the
 * given rows and afterwards looks for a cell below zero. CellDependingOn asks the same of a state
 * in which the given rows are gone. All of them count goods with the one expression Signed, which
 * needs tbldephar under the alias h.
 */
#include "suite/cells/cell_movements.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/literals.h"
#include "platform/base/errors.h"

// Goods that have not arrived lie in no cell yet.
static const QString Signed =
    "case when h.gc<>'G' then -h.netmiktar"
    " when not exists (select from tblyolda y where y.inckeyno=h.stharinc) then h.netmiktar"
    " else 0 end";

static CachedRows Read(const QString& sql) { return CachedRows(Database().run(sql.toStdString())); }

static QString AmongRows(const QList<int>& rows)
{
    // The -1 keeps the list from being empty, which SQL does not allow. Keys of 0 or less are left
    // out.
    QStringList keys{"-1"};
    for (const int row : rows)
        if (row > 0)
            keys += QString::number(row);
    return "h.stharinc in (" + keys.join(',') + ')';
}

// ---- The proposal

static std::vector<TCellChoice> CellsOf(const TCellQuestion& asked, int depot, QChar gc)
{
    // "Is not true" also counts movements whose stharinc is null, which a plain "not" would lose.
    // The left join keeps cells that never held this stock, as goods may be put there.
    const CachedRows found = Read("select c.hucrekodu, c.aciklama, sum(case when ("
        + AmongRows(asked.ownRows + asked.replacedRows) + ") is not true then " + Signed
        + " end) bakiye, sum(case when " + AmongRows(asked.ownRows)
        + Sql(" and h.gc=%1 then h.netmiktar end) own from tbldephucre c left join tbldephar h"
              " on h.hucrekodu=c.hucrekodu and h.stokkodu=%2 and coalesce(h.yapkod,'')=coalesce(%3,'')"
              " where c.sube_kodu=%4 and c.depo_kodu=%5 group by 1, 2 order by 1",
            QString(gc), asked.stock, asked.variant, NeededSession().Branch(), depot));
    std::vector<TCellChoice> cells;
    for (int i = 0; i < found.RowCount(); i++) {
        // Choices given in asked.own take the place of the stored ones: the quantity then starts
        // at 0 and is added up below.
        TCellChoice cell{depot, found.Text("ACIKLAMA", i), found.Float("BAKIYE", i),
            {found.Text("HUCREKODU", i), gc, asked.own ? 0 : found.Float("OWN", i)}};
        // Moves that wait count as if they were made, so two lines are not offered the same goods.
        for (const TCellMove& other : asked.waiting)
            if (other.cell == cell.move.cell)
                cell.balance += other.gc == 'G' ? other.quantity : -other.quantity;
        for (const TCellMove& own : asked.own.value_or(TCellMoves()))
            if (own.cell == cell.move.cell && own.gc == gc)
                cell.move.quantity += own.quantity;
        // Sums of floating point leave traces like 0.00000000000001, which would offer an empty
        // cell as one with goods.
        cell.balance = RoundToDecimals(cell.balance, 8);
        // Goods can be taken only from a cell that has some, but put into any.
        if (gc == 'G' || cell.balance > 0)
            cells.push_back(cell);
    }
    return cells;
}

// What the line had is kept as far as the quantity goes. Returns what is left.
static double KeepChosen(std::vector<TCellChoice>& cells, double left)
{
    for (TCellChoice& cell : cells) {
        // For 10 wanted, with 8 from a cell that holds 5 and 4 from one that holds 6, it keeps 5
        // and 4 and returns 1. Cells that are put into have no such limit.
        cell.move.quantity = std::min({cell.move.quantity, left, cell.move.gc == 'C' ? cell.balance : left});
        left = RoundToDecimals(left - cell.move.quantity, 8);
    }
    return left;
}

static void PickInOrder(std::vector<TCellChoice>& cells, double left)
{
    // Takes what is free in the order of the cell codes. If all cells together hold too little,
    // the proposal stays below the quantity asked for.
    for (TCellChoice& cell : cells) {
        const double more = std::min(left, cell.balance - cell.move.quantity);
        cell.move.quantity += more;
        left = RoundToDecimals(left - more, 8);
    }
}

static void PutToOthers(std::vector<TCellChoice>& cells, double left)
{
    const auto rank = [](const TCellChoice& cell) { return cell.move.quantity > 0 ? 0 : cell.balance > 0 ? 1 : 2; };
    // All of the rest goes into one cell: one already chosen, else one that holds this stock, else
    // the first. Among equals the first code wins.
    if (!cells.empty())
        std::ranges::min_element(cells, {}, rank)->move.quantity += left;
}

std::vector<TCellChoice> ProposeCells(const TCellQuestion& asked)
{
    std::vector<TCellChoice> picked, placed;
    if (asked.from) {
        picked = CellsOf(asked, asked.from, 'C');
        // KeepChosen runs first, as an argument, and has already cut the quantities in the list
        // when PickInOrder sees it.
        PickInOrder(picked, KeepChosen(picked, asked.quantity));
    }
    if (asked.into) {
        placed = CellsOf(asked, asked.into, 'G');
        PutToOthers(placed, KeepChosen(placed, asked.quantity));
    }
    picked.insert(picked.end(), placed.begin(), placed.end());
    return picked;
}

// ---- Writing

static const QString Place = "(h.hucrekodu, h.stokkodu, coalesce(h.yapkod,''))";

static QString CellBelowZero(const QString& rows)
{
    // Gives the first such cell by code; callers take an empty text as none.
    return Read("select h.hucrekodu from tbldephar h where " + rows
        + " group by h.hucrekodu, h.stokkodu, coalesce(h.yapkod,'') having sum(" + Signed + ") < 0 order by 1")
        .Text("HUCREKODU");
}

QString CellDependingOn(const QList<int>& rows)
{
    // Place without its brackets serves as a list of columns. Only places that the given rows
    // touch are looked at, so a shortage elsewhere does not matter.
    return CellBelowZero('(' + AmongRows(rows) + ") is not true and " + Place + " in (select distinct "
        + Place.mid(1).chopped(1) + " from tbldephar h where " + AmongRows(rows) + ')');
}

void WriteCellMoves(
    TBasisClass& session, const QString& number, const QDateTime& date, const std::vector<TCellsOfRow>& rows)
{
    QList<int> keys;
    QStringList cells, places, values;
    const auto touch = [&](const QString& cell, const QString& stock, const QString& variant) {
        cells += cell;
        places += Sql("(%1, %2, coalesce(%3,''))", cell, stock, variant);
    };
    for (const TCellsOfRow& row : rows) {
        keys += row.row;
        for (const TCellMove& move : row.moves) {
            touch(move.cell, row.stock, row.variant);
            values += Sql("(%1, nullif(%2,''), %3, %4, %5, %6, %6, %7, %8, %9, now())", row.stock, row.variant,
                move.cell, QString(move.gc), date, move.quantity, number, row.row,
                session.State().KorvanUserName.left(12));
        }
    }
    // Read before the delete: a cell that loses an earlier arrival can fall below zero too, even
    // if no new move names it.
    const CachedRows old = Read("select hucrekodu, stokkodu, yapkod from tbldephar h where " + AmongRows(keys));
    for (int i = 0; i < old.RowCount(); i++)
        touch(old.Text("HUCREKODU", i), old.Text("STOKKODU", i), old.Text("YAPKOD", i));
    if (cells.isEmpty())
        return;

    // Whoever else moves goods of these cells waits here, and then reads what we have left.
    std::vector<std::string> statements{
        Sql("select 1 from tbldephucre where hucrekodu in %1 order by hucrekodu for update", cells).toStdString(),
        ("delete from tbldephar h where " + AmongRows(keys)).toStdString()};
    // Rows without moves just lose their old ones.
    if (!values.isEmpty())
        statements.push_back(("insert into tbldephar (stokkodu, yapkod, hucrekodu, gc, tarih, netmiktar, brutmiktar,"
                              " depoharfisno, stharinc, kayityapankul, kayittarihi) values "
            + values.join(','))
                                 .toStdString());
    Database().runMany(statements);
    // Looked at after the insert, so old movements are gone and new ones counted.
    if (const QString cell = CellBelowZero(Place + " in (" + places.join(',') + ')'); !cell.isEmpty())
        RaiseWarning(Msg(22410, "Cell %1 does not hold enough of the").arg(cell));
}
