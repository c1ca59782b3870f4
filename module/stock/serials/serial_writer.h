// Serials into TBLSERITRA. The rows of the lines are written first: serials repeat their warehouse and number, and the
// day on which their goods moved.
// All of it runs in the caller's transaction, or in one of its own. The totals of the stocks are locked before the
// balances are checked, so of two users one wins; the other gets an EKorvanWarning that names the serial.
#pragma once
#include "module/stock/serials/serial_records.h"

struct TSeriYazimi {
    QString KarsiSeri{};  // the produced serial that these went into
    QString HucreKodu{};  // only the rows of this cell
    QChar GcKod{};        // in place of the line's
    bool ForceInsert = false;
    int DepoKodu = -1;  // in place of the line's
};
// A line without serials gets them. One that has some gets them anew where waybills are invoiced in parts; elsewhere
// its rows only take the notes of the list and what changed in the line. A refusal leaves none of the new rows.
void CopyLineSerials(const TSeriListesi& List, int IncKeyNo, const TSeriYazimi& how = {});

// Each line gets these serials in place of those it has, with a few statements for all. After a refusal the caller
// rolls back.
void ReplaceLineSerials(const QHash<int, TSeriListesi>& lines);
// Rows follow what changed in their lines, and are checked again when they moved to another warehouse or day.
// With both, lots that expire by their shelf life do so from the day on which they came by now.
void RefreshLineSerials(const QList<int>& lines);
QString RefreshSerialsStatement(const QString& lines);  // the same without checks; lines: what stands after IN

// Receipts that wait for an approval again. Raises where somebody has taken their serials meanwhile.
void CheckReceiptsThatWaitAgain(const QString& lines);  // what stands after IN

// The oldest serials of its warehouse for an outgoing line that has none. Returns what they cover.
double RunFifoSerialRecord(int IncKeyNo);
