// The suite's library for warehouses with cells (dinamik depo). It asks where the goods of a line are put or picked,
// and keeps their movements (DEPHAR). Asking writes nothing: the answer waits with its line until that is stored.
#pragma once
#include "module/core/session/session.h"
#include "platform/system/suite_libraries.h"
#include <QDateTime>

struct TCellMove {
    QString cell;
    QChar gc;  // 'G' into the cell, 'C' out of it
    double quantity = 0;
    bool operator==(const TCellMove&) const = default;
};
class TCellMoves : public std::vector<TCellMove> {
public:
    using vector::vector;
    double Sum(QChar gc) const
    {
        long double sum = 0;
        for (const TCellMove& move : *this)
            sum += move.gc == gc ? move.quantity : 0;
        return double(sum);
    }
};

struct TCellQuestion {
    QString stock, variant;
    double quantity = 0;
    int decimals = 0;
    int from = 0, into = 0;  // warehouses: picking, placement, or with both a transfer; 0: not this side
    QList<int> ownRows{};    // of the line; their stored movements are proposed, unless it has some that wait
    std::optional<TCellMoves> own{};
    QList<int> replacedRows{};  // of other lines, whose stored movements give way to these:
    TCellMoves waiting{};
};

struct TCellsOfRow {  // in the place of those that the row has
    int row;
    QString stock, variant;
    TCellMoves moves;
};

namespace cell_library {
inline const QString Name = "DinamikDepo";
// Nothing: the user gave up.
using Ask = std::optional<TCellMoves>(TBasisClass&, const TCellQuestion&);
// Whether the movements of these rows may be given up, and the user wants it.
using Cancel = bool(TBasisClass&, const QString& number, const QList<int>& rows);
// In the caller's transaction. Raises a warning when a cell would hold less than nothing.
using Write = void(TBasisClass&, const QString& number, const QDateTime& date, const std::vector<TCellsOfRow>&);

inline Ask* OpenDinamikDepoForFatura() { return GetModuleDLLProc<Ask>(Name, "OpenDinamikDepoForFatura"); }
inline Cancel* OpenDinamikDepoIptalForFatura()
{
    return GetModuleDLLProc<Cancel>(Name, "OpenDinamikDepoIptalForFatura");
}
inline Write* DinamikDepoYaz() { return GetModuleDLLProc<Write>(Name, "DinamikDepoYaz"); }
}
