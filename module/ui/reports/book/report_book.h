// The book that a report writes into. Two kinds stand behind it, the classic one and the spreadsheet one; they share
// cells, view, paper and files, and differ in how some operations count and in what they leave alone (book_kinds.cpp).
// Print settings are plain members (TPrintSettings). A book is used in the thread of its form only.
#pragma once
#include "module/ui/reports/book/cells.h"
#include "platform/ui/control.h"
#include <QJsonArray>
class TBookView;

enum TBookFileType : int { bfVts = 1, bfText = 3, bfExcel = 4, bfHtml = 9, bfPdf = 10 };
enum TBookAxis : uint8_t { baRows, baColumns };
enum TClearType : int { ctAll = 1, ctFormats = 2, ctValues = 3 };

class IRaporBook : public TWorkbook {
public:
    ~IRaporBook() override;
    virtual bool IsClassic() const = 0;
    bool IsFormulaOne() const { return IsClassic(); }
    TWinControl* Control() const;
    TBookView& View() const { return *view; }

    // Values, on the current sheet
    QString GetTextRC(int row, int col) const { return ValueText(Cell(row, col)); }
    void SetTextRC(int row, int col, const QString& text);
    double GetNumberRC(int row, int col) const;
    virtual void SetNumberRC(int row, int col, double number);
    QString GetFormatedTextRC(int row, int col) const { return ShownText(Cell(row, col)); }
    QString GetFormulaRC(int row, int col) const;
    void SetFormulaRC(int row, int col, const QString& formula);  // see formulas.h; raises for any other
    const TBookCell* Cell(int row, int col) const { return Current().Find(std::max(row, 1), std::max(col, 1)); }
    int LastRow() const { return Current().lastRow; }
    int LastCol() const { return Current().lastCol; }
    int GetLastColOfRow(int row) const;  // 1 for an empty row

    // Sheets
    TBookSheet& Current() { return Sheets[size_t(sheet - 1)]; }
    const TBookSheet& Current() const { return Sheets[size_t(sheet - 1)]; }
    int NumSheets() const { return int(Sheets.size()); }
    int Sheet() const { return sheet; }
    void SetSheet(int number);                      // sheets are added until there are so many
    void AddSheet() { SetSheet(NumSheets() + 1); }  // it becomes the current one
    QString GetSheetName(int number) const { return Sheets.at(size_t(number - Origin())).name; }
    void SetSheetName(int number, const QString& name);
    bool GetSheetSelected(int number) const { return number - Origin() == sheet - 1; }
    void SetSheetSelected(int number, bool selected);

    // The selection, which formats and editing work on
    void SetSelection(int row1, int col1, int row2, int col2);
    TCellRange Selection() const { return Current().selection; }
    void SetActiveCell(int row, int col) { SetSelection(row, col, row, col); }
    int Row() const { return Current().activeRow; }
    int Col() const { return Current().activeCol; }
    TCellFormat GetCellFormat() const;
    void SetCellFormat(const TCellFormat& format);  // number format and borders stay
    void ChangeFormat(const std::function<void(TCellFormat&)>& change) { ChangeFormat(Selection(), change); }
    void ChangeFormat(TCellRange range, const std::function<void(TCellFormat&)>& change);
    void SetFont(const QString& name, int size, TSetOf<TFontStyle> style, TColor color);
    void SetFontBold(bool on);
    void SetFontItalic(bool on);
    void SetFontUnderline(bool on);
    void SetFontStrikeout(bool on);
    void SetFontColor(TColor color);
    void SetFontSize(int points);
    void SetFontName(const QString& name);
    void SetAlignment(THAlign across, bool wordWrap, TVAlign down);
    // line styles; -1 leaves a side as it is
    virtual void SetBorder(int outline, int left = -1, int right = -1, int top = -1, int bottom = -1);
    virtual QString NumberFormat() const;  // classic: of the selection; spreadsheet: of numbers written from now on
    virtual void SetNumberFormat(const QString& pattern);
    virtual void ResetAllCellFormat();

    // Rows and columns. Widths are 1/256 of a digit, heights twips.
    int GetColWidth(int col) const { return Current().ColumnAt(col + 1 - Origin()).width; }
    void SetColWidth(int col, int width) { SetColWidth(col + 1 - Origin(), col + 1 - Origin(), width); }
    void SetColWidth(int col1, int col2, int width);
    void SetColWidthAuto(int row1, int col1, int row2, int col2);  // row1 below 1: all rows
    void SetRowHeight(int row1, int row2, int height);             // 0: as the fonts need it
    void SetRowHidden(int row1, int row2, bool hidden);
    void SetColHidden(int col1, int col2, bool hidden);
    void InsertRow();  // as many as are selected
    void InsertColumn();
    void DeleteRows();
    void DeleteColumns();
    void FreezePanel(bool freeze);  // above and left of the active cell
    void AddRowPageBreak(int row) { Current().rowBreaks.insert(row); }
    void RemoveRowPageBreak(int row) { Current().rowBreaks.erase(row); }
    virtual int NextRowPageBreak(int row);  // classic: finds the next one, 0 without; spreadsheet: makes one
    int MaxRow = 16384, MaxCol = MostColumns;

    // Editing
    bool AllowDelete = true, AllowInCellEditing = true, AllowCopy = true;
    void EditCopy();
    void EditCut();
    void EditPaste();
    void EditClear(TClearType what) { ClearRange(Selection(), what); }
    void ClearRange(TCellRange range, TClearType what);
    void Enter(int row, int col, const QString& typed);  // a number where it reads as one
    bool FindNext(const QString& text);                  // from the active cell on, round through all sheets
    int ReplaceAll(const QString& text, const QString& instead);
    void FindDlg();
    void ReplaceDlg();
    void FormatCellsDlg();

    // The view
    int ViewScale() const { return viewScale; }
    void SetViewScale(int percent);
    void Refresh();

    // Paper and files. They raise with the reason, and leave no half file.
    int PageCount() const;
    bool FilePrintEx(bool showDialog);  // false: the user gave up
    void FilePrintPreview(bool modal = true);
    void FilePrintSetupDlg();
    void ExportToPDF(const QString& file);
    // False: the user may not export. The spreadsheet book goes by the name's ending for all but PDF.
    bool Write(const QString& file, int fileType);
    virtual QString GetSaveDialogFilter() const { return {}; }
    void SaveToFile(const QString& file);  // with the ending ".vts", whatever the name says
    void LoadFromFile(const QString& file);
    virtual void SetPrintHeader(const QString& coded) { codedHeader = coded; }
    QString ExportToWebNavigatorData() const;
    QString ExportToWebNavigatorTemplate() const;

    std::function<void(int row, int col)> OnRaporBookDblClick;
    std::function<bool(int row, int col)> OnCellIsLink;
    std::function<QString(int row, int col)> OnCellHint;
    std::function<void(int col, int row, const QString& value)> OnSetCellValue;
    std::function<void(TBookAxis, int at, int count)> OnCellsMoved;  // inserted there; a negative count: deleted
    bool MayExport() const { return !OnExcelExportRightCheck || OnExcelExportRightCheck(); }
    std::function<bool()> OnExcelExportRightCheck;
    std::function<QJsonArray(bool isTemplate)> OnGetNavigatorColumnsInfo;
    std::function<QString(int col)> OnColumnNumberFormat;  // the spreadsheet book asks for each number
protected:
    explicit IRaporBook(TWinControl& owner);
    virtual int Origin() const { return 1; }  // the number of the first one, in the few operations where kinds differ
    virtual TMissing MissingCells() const { return TMissing::Make; }
    virtual void WriteAs(const QString& file, int fileType);
private:
    void Written(int row, int col, const QString& value);
    void MoveCells(TBookAxis axis, int at, int count);
    TBookView* const view;  // the owner frees it
    const TRef<TComponent> viewAlive;
    int sheet = 1, viewScale = 100;
};

std::unique_ptr<IRaporBook> CreateRaporBook(TWinControl& owner, bool classic);
// Which kind the result forms of this thread make; the classic one until it is changed.
bool& UseFormulaOneReport();

// Fonts of a report: four sections (its levels), each with title, line and total.
enum TReportLine : int { rlTitle, rlLine, rlTotal };
struct TBolumFormat {
    QString FontName;  // empty: the report font
    int FontSize = 10;
    TColor FontColor = clBlack;
    TSetOf<TFontStyle> FontStyle;
};
struct TRaporYapisi {
    TRaporYapisi();  // titles and totals bold: navy, red, purple, green
    TBolumFormat Bolum[4][3];
};
// Nothing for an empty or reversed range. Mind the order: both rows first.
void SetRangeCellFormat(
    IRaporBook& book, int row1, int row2, int col1, int col2, int section, int item, const TRaporYapisi& structure);
