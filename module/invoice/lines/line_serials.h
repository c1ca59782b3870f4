// How serials follow the lines of a document. A line carries what was typed (TGnlKalem::Seriler) until it is written:
// at once while the document is typed, with the save when a saved one is corrected. A line without them keeps its rows.
#pragma once
#include "module/invoice/lines/line_record.h"
#include "module/stock/serials/serial_records.h"
class TGnlFat;

inline double SerialQuantityOf(const TGnlKalem& line)
{
    return line.STra_GCMIK + line.STra_MALFISK + line.Stra_Exportmik;
}

class TSerialLines {
public:
    explicit TSerialLines(TGnlFat& document) : fat(document) {}
    bool Tracked(
        const TGnlKalem& line) const;         // its stock has serials on this side; a parcel has those of its contents
    bool KeptIn(int warehouse) const;         // one with cells may keep its serials by itself
    bool Asked(const TGnlKalem& line) const;  // the user gives them with the line
    bool SerialEntryNotRequired(const TGnlKalem& line) const;  // it has none, or automatic ones
    TSeriListesi Of(const TGnlKalem& line) const;              // typed, or stored
    TSeriListesi Moved(const TGnlKalem& line) const;           // to be shown: also what went on to an invoice
    // Empty when they cover the line, else the words for the user.
    QString Mismatch(const TGnlKalem& line, double serialTotal) const;

    // After the rows of the lines, in their transaction. A refusal raises EKorvanWarning.
    void Write(std::vector<const TGnlKalem*> lines) const;
    void WriteOtherSide(const std::vector<const TGnlKalem*>& lines) const;  // of a transfer, or of goods in transit
private:
    void KopyaBelgeKontrol(const TGnlKalem& line, QHash<int, TSeriListesi>& serials) const;
    void CheckQuantities(const std::vector<const TGnlKalem*>& lines) const;
    TGnlFat& fat;
    mutable QHash<int, bool> warehouses;
};

// Serials go on with the invoice that moves the goods (YEDEK4 names the waybill line). There they leave a trace: a row
// without a quantity that says what went on, and that the invoice's row names as its parent. "links" is what follows
// the line in YEDEK4.
QString TracesGone(const QString& links);
QStringList TraceSerials(const QString& links);
