// The rows of a grid on paper: those that pass its filter, in the order and with the columns that are shown, and the
// sums that stand below them. The user sees a preview first.
#pragma once
#include <QStringList>
class TGridView;
class TStringGrid;

void PrintGrid(const TGridView& view, const QString& title, const QStringList& notes = {});
void PrintGrid(const TStringGrid& grid, const QString& title);
