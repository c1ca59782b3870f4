#include "module/invoice/lines/line_cells.h"
#include "module/core/messages/catalogue.h"
#include "module/core/sql/literals.h"
#include "module/invoice/document/document.h"
#include "module/invoice/lines/line_rules.h"
#include "module/ui/framework/cells.h"
#include "platform/base/errors.h"

bool HasCells(const TGnlKalem& line)
{
    return line.Hucreler ? !line.Hucreler->empty() : DepHarVar(line.IncKeyNo) || DepHarVar(line.IncKeyNo2);
}

void WriteLineCells(const TGnlFat& document, const std::vector<const TGnlKalem*>& lines, bool otherSide)
{
    const bool transfer = document.Ust.FtIrSip == afLokalDepo;
    std::vector<TCellsOfRow> rows;
    for (const TGnlKalem* line : lines) {
        if (!line->Hucreler || (otherSide && !transfer))
            continue;
        rows.push_back({otherSide ? line->IncKeyNo2 : line->IncKeyNo, line->STra_KOD, line->Yapkod, *line->Hucreler});
        if (transfer)
            std::erase_if(rows.back().moves, [&](const TCellMove& move) { return (move.gc == 'G') != otherSide; });
    }
    if (rows.empty())
        return;
    auto* write = cell_library::DinamikDepoYaz();
    if (!write)
        RaiseWarning(Msg(3141, "The library for warehouses with cells is"));
    write(NeededSession(), document.Ust.FatIrs_No, document.Ust.Tarih, rows);
}

bool WaybillHasCells(const TGnlFat& invoice, const TGnlKalem& line)
{
    const QString sql = Sql("select 1 from tbldephar d join tblsthar w on w.inckeyno in (d.stharinc, d.f_yedek7)"
                            " where w.sube_kodu=%1 and w.fisno=%2 and w.sthar_aciklama=%3 and w.stok_kodu=%4"
                            " and w.stra_irskont=%5 and d.stokkodu=%4",
        invoice.FSube_Kodu, QString(line.Irsaliyeno), QString(invoice.Ust.Cari.Kod), QString(line.STra_KOD),
        line.Stra_IrsKont);
    return Database().run(sql.toStdString())->rows();
}

// The row that was set aside for the line has the cells itself, or was split from the one that has. What is taken
// remembers that row, and goes back to it when the line is given up.
void MoveWaybillCellsToInvoiceLine(const TGnlFat& invoice, const TGnlKalem& line)
{
    const QString sql = Sql(
        "with cells as (select inckey, netmiktar, least(netmiktar, %1 + netmiktar"
        "  - sum(netmiktar) over (order by stharinc <> %2, inckey)) taken from tbldephar"
        "  where stharinc in (%2, (select irs_inckeyno from tblsthar where inckeyno=%2))"
        "  and not exists (select 1 from tbldephar where stharinc=%3)),"
        " rest as (insert into tbldephar (stokkodu, yapkod, hucrekodu, gc, tarih, htur, netmiktar, brutmiktar,"
        "  depoharfisno, stharinc, kayityapankul, kayittarihi)"
        "  select stokkodu, yapkod, hucrekodu, gc, tarih, htur, c.netmiktar - taken,"
        "  brutmiktar * (c.netmiktar - taken) / c.netmiktar, depoharfisno, stharinc, kayityapankul, kayittarihi"
        "  from tbldephar join cells c using (inckey) where taken > 0 and taken < c.netmiktar)"
        " update tbldephar d set netmiktar=taken, brutmiktar=brutmiktar * taken / c.netmiktar, depoharfisno=%4,"
        "  stharinc=%3, f_yedek7=%2 from cells c where c.inckey=d.inckey and taken > 0",
        CellQuantityOf(line), line.Irs_Inckeyno, line.IncKeyNo, QString(invoice.Ust.FatIrs_No));
    Database().run(sql.toStdString());
}
