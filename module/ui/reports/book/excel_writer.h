// A workbook written cell by cell, without a window: templates for imports and the like. Rows, columns and sheets count
// from 1; ranges are named by their corners, "A1" and "C7".
#pragma once
#include "module/ui/reports/book/cells.h"

class TExcelWriter {
public:
    TExcelWriter();                              // with Sheet1, Sheet2 and Sheet3
    explicit TExcelWriter(const QString& file);  // with the values of that workbook; raises when it cannot be read
    TWorkbook Book;
    int SaveFormat = 51;  // XLSX; any other: the old format
    // False after a failure, whose reason stands in Error. A user at a browser gets the file as a download.
    bool SaveAs(const QString& file);
    QString Error;

    int SheetsCount() const { return int(Book.Sheets.size()); }
    void ChangeActiveSheet(int number);
    void ChangeSheetName(int number, const QString& name) { SheetAt(number).name = name; }
    void AddNewSheet(const QString& name = {});  // the current one stays

    // Nothing for a row or column below 1. A text that is no date, no number raises.
    void WriteToCell(int row, int col, const QString& text);
    void WriteToCellAsDate(int row, int col, const QString& date);
    void WriteToCellAsNumber(int row, int col, const QString& number);
    void SetFormulaR1C1(const QString& from, const QString& to, const QString& formula);
    void CopyRowsFromTo(int first, int last, int to) { CopyRowsFromTo(sheet, first, last, sheet, to); }
    void CopyRowsFromTo(int fromSheet, int first, int last, int toSheet, int to);

    void MergeCells(const QString& from, const QString& to) { Sheet().merged.push_back(Range(from, to)); }
    void SetColumnWidth(int col, double digits) { Sheet().Column(col).width = int(digits * 256); }
    void SetRowHeight(int row, double points) { Sheet().Row(row).height = int(points * 20); }
    void SetRowsHeight(double points);
    void SetCellAlignment(const QString& from, const QString& to, THAlign across, TVAlign down);  // wraps too
    void SetColumnAlignment(const QString& column, THAlign across, TVAlign down);
    void SetCellDataType(const QString& from, const QString& to, const QString& numberFormat);
    void SetColumnDataType(const QString& column, const QString& format) { SetCellDataType(column, column, format); }
    void DrawBorder(const QString& from, const QString& to = {});
    void AutoFit(const QString& from, const QString& to);
    void SetColumnAutoFit(int col);
    void Group(const QString& from, const QString& to, bool basedRows);
    void SetShowLevel(int level);  // rows of deeper groups are folded away
    void InsertPageBreak(int row) { Sheet().rowBreaks.insert(row); }

    std::function<void(int row, int col)> OnWritingToCell;
    std::function<void(const QString& from, const QString& to)> OnDrawingBorder;
private:
    static TCellRange Range(const QString& from, const QString& to);  // without rows: whole columns
    TBookSheet& SheetAt(int number) { return Book.Sheets.at(size_t(number - 1)); }
    TBookSheet& Sheet() { return SheetAt(sheet); }
    void Put(int row, int col, TBookCell value);
    void Change(TCellRange range, const std::function<void(TCellFormat&)>& change);
    int sheet = 1;
};
