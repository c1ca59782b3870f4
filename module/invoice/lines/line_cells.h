// The cells of a line in a warehouse that has some (ui/framework/cells.h). They wait in its record, like its serials.
#pragma once
#include "module/invoice/lines/line_record.h"
#include "module/invoice/lines/line_serials.h"
class TGnlFat;

inline double CellQuantityOf(const TGnlKalem& line) { return line.STra_GCMIK + line.STra_MALFISK; }
bool HasCells(const TGnlKalem& line);  // that wait, else stored ones
QString HowCellsAreGivenUp();          // a sentence after a refusal

// Those that wait, after the rows of their lines and in their transaction. What a local transfer puts into cells
// belongs to the row of its other side.
void WriteLineCells(const TGnlFat& document, const std::vector<const TGnlKalem*>& lines, bool otherSide);

// Of an invoice line: the goods were put or picked with its waybill, in that warehouse.
bool WaybillHasCells(const TGnlFat& invoice, const TGnlKalem& line);
// Rows of an invoice that were written after their waybill lines were set aside take the cells of those.
void MoveWaybillCellsToInvoiceLines(const TGnlFat& invoice, const QList<int>& rows);
