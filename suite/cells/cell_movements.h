// What the cells of a warehouse hold, and their movements.
#pragma once
#include "module/ui/framework/cells.h"

struct TCellChoice {
    int depot;
    QString name;
    double balance;  // of the stock, without the line in question
    TCellMove move;
};

// The cells that hold the stock, to pick from, then all that may take it. The quantities are those that the line has,
// where they still fit; else goods are picked from the cells in order, and put where some of them lie already.
std::vector<TCellChoice> ProposeCells(const TCellQuestion& question);

// A cell that would hold less than nothing without the movements of these rows; empty: none.
QString CellDependingOn(const QList<int>& rows);

void WriteCellMoves(TBasisClass&, const QString& number, const QDateTime& date, const std::vector<TCellsOfRow>& rows);
