// The rows of a grid as a file: all that pass its filter, groups open, in the order and with the columns that are
// shown.
#pragma once
#include <QString>
class TGridView;
class TStringGrid;

void ExportGrid(const TGridView& view, const QString& file, const QString& title);    // .xlsx, .txt or .html
void ExportGrid(const TStringGrid& grid, const QString& file, const QString& title);  // texts of numbers become numbers
