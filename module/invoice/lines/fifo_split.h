// A quantity spread over open order lines, the one that is due first before the others.
#pragma once
#include <QDateTime>
#include <optional>
#include <vector>

struct TFifoLine {
    QDateTime due, ordered;
    int place = 0;    // in its order
    double open = 0;  // without free goods
};

struct TFifoPiece {
    size_t line;  // among the given ones
    double quantity;
};

struct TFifoSplit {
    std::vector<TFifoPiece> pieces;
    double rest = 0;  // that no order line takes
};

// dueBy: lines that are due later stay open, but the first is always served.
TFifoSplit SplitFifo(const std::vector<TFifoLine>& lines, double quantity, const std::optional<QDateTime>& dueBy);
