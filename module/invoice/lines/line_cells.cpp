#include "module/invoice/lines/line_cells.h"
#include "module/core/messages/catalogue.h"
#include "module/core/sql/literals.h"
#include "module/invoice/document/document.h"
#include "module/invoice/lines/line_rules.h"
#include "module/stock/serials/serial_records.h"
#include "module/ui/framework/cells.h"
#include "platform/base/errors.h"

bool HasCells(const TGnlKalem& line)
{
    return line.Hucreler ? !line.Hucreler->empty() : DepHarVar(line.IncKeyNo) || DepHarVar(line.IncKeyNo2);
}

QString HowCellsAreGivenUp() { return ' ' + Msg(22719, "The menu of a line gives the cells up."); }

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
                            " and w.stra_irskont=%5 and d.stokkodu=%4 and w.depo_kodu=%6",
        invoice.FSube_Kodu, QString(line.Irsaliyeno), QString(invoice.Ust.Cari.Kod), QString(line.STra_KOD),
        line.Stra_IrsKont, line.DEPO_KODU);
    return Database().run(sql.toStdString())->rows();
}

// They remember the row of the waybill, and go back to it when the line is given up.
void MoveWaybillCellsToInvoiceLines(const TGnlFat& invoice, const QList<int>& rows)
{
    if (rows.isEmpty())
        return;
    const QString sql = Sql("update tbldephar d set stharinc=i.inckeyno, f_yedek7=i.irs_inckeyno, depoharfisno=%1"
                            " from tblsthar i where d.stharinc=i.irs_inckeyno and i.inckeyno in ",
        QString(invoice.Ust.FatIrs_No));
    Database().run((sql + KeyList(rows)).toStdString());
}
