// The cells of a workbook and their formats, without a screen. Rows, columns and sheets count from 1.
#pragma once
#include "platform/base/value_types.h"
#include <QDate>
#include <QHash>
#include <functional>
#include <map>
#include <set>

enum THAlign : uint8_t { haNotSet, haGeneral, haLeft, haCenter, haRight, haFill, haJustify, haDistributed };
enum TVAlign : uint8_t { vaNotSet, vaTop, vaCenter, vaBottom, vaJustify, vaDistributed };
enum TBookBorder : uint8_t { bbLeft, bbRight, bbTop, bbBottom };

// As it is made, this is the default format of a report.
struct TCellFormat {
    THAlign AlignHorizontal = haGeneral;
    bool WordWrap = false;
    TVAlign AlignVertical = vaBottom;
    QString FontName = QStringLiteral("Arial");
    int FontCharSet = 162;
    int FontSize = 10;
    bool FontBold = false, FontItalic = false, FontUnderline = false, FontStrikeout = false;
    TColor FontColor = clBlack;
    int PatternStyle = 0;  // 0: not filled
    TColor PatternFG = clBlack, PatternBG = clWhite;
    bool ProtectionLocked = true;
    bool ProtectionHidden = false;  // on the first cell of a row: the mark of a break row
    QString ValidationText;
    QString NumberFormat;             // "#,##0.00"; empty: as many decimals as there are
    std::array<uint8_t, 4> Border{};  // by TBookBorder: 0 none, 1 thin, 2 medium
    bool operator==(const TCellFormat&) const = default;
    TColor Fill() const { return !PatternStyle ? TColor(clNone) : PatternFG ? PatternFG : PatternBG; }
};

struct TCellRange {
    int row1 = 1, col1 = 1, row2 = 1, col2 = 1;
    bool Contains(int row, int col) const { return row >= row1 && row <= row2 && col >= col1 && col <= col2; }
    int RowCount() const { return row2 - row1 + 1; }
    int ColCount() const { return col2 - col1 + 1; }
    bool operator==(const TCellRange&) const = default;
};
QString ColumnLetters(int col);                  // 1 is "A", 256 "IV"; empty below 1
TCellRange ParseCellRange(const QString& name);  // "C7", "$A$1:$IV$1"; a missing row or column reads as 0

using TFormatId = uint16_t;  // many cells share few formats

struct TBookCell {
    enum TKind : uint8_t { Missing, Blank, Text, Number, Formula };
    QString text;       // of a formula: its text, with "="
    double number = 0;  // of a formula: its last value
    TFormatId format = 0;
    TKind kind = Missing;
    bool HasValue() const { return kind > Blank; }
    bool IsNumber() const { return kind >= Number; }
};

struct TBookRow {
    static constexpr int DefaultHeight = 255;
    std::vector<TBookCell> cells;
    int height = 0;  // twips; 0: as its fonts need it
    uint8_t level = 0;
    bool hidden = false;
};
struct TBookColumn {
    static constexpr int DefaultWidth = 2560;
    int width = DefaultWidth;  // in 1/256 of a digit of the ten-point font
    TFormatId format = 0;      // of cells that come later
    uint8_t level = 0;         // of grouping
    bool hidden = false;
    int Pixels() const { return hidden ? 0 : (width * 8 + 128) / 256; }
};

struct TBookSheet {
    QString name;
    std::vector<TBookRow> rows;
    std::vector<TBookColumn> columns;
    TFormatId format = 0;  // of columns that come later
    int lastRow = 0, lastCol = 0;
    int frozenRows = 0, frozenCols = 0;
    std::set<int> rowBreaks, colBreaks;  // a page begins there
    std::vector<TCellRange> merged;
    TCellRange selection;
    int activeRow = 1, activeCol = 1, topRow = 1, leftCol = 1;

    const TBookCell* Find(int row, int col) const;  // null: missing
    TBookCell& Touch(int row, int col);             // made where it is missing
    TBookCell& Fill(int row, int col);              // the same for a value: the used range grows
    TBookRow& Row(int row);
    TBookColumn& Column(int col);
    TBookColumn ColumnAt(int col) const;
    bool RowHidden(int row) const { return row <= int(rows.size()) && rows[size_t(row - 1)].hidden; }
    void InsertRows(int at, int count);  // a negative count deletes
    void InsertColumns(int at, int count);
    void MirrorColumns();
    void Measure();  // the used range, after cells were emptied
};

// How a book goes on paper. Margins are inches.
struct TPrintSettings {
    QString PrintHeaderLeft, PrintHeaderCenter, PrintHeaderRight;  // of the spreadsheet book
    QString PrintFooter;                                           // "&R&P": the page number at the right
    QString PrintTitles;                                           // "A1:IV1": these rows head every page
    bool PrintGridLines = false, PrintLandscape = false, PrintNoColor = false;
    bool PrintRowHeading = false, PrintColHeading = false, PrintLeftToRight = false;
    bool PrintHCenter = false, PrintVCenter = false;
    double PrintLeftMargin = 0.5, PrintRightMargin = 0.5, PrintTopMargin = 0.5, PrintBottomMargin = 0.5;
    bool PrintScaleFitToPage = true;
    int PrintScaleFitHPages = 1, PrintScaleFitVPages = 0;  // 0: as many as it takes
    int PrintScale = 100;                                  // per cent, where the book is not fitted
    QString PdfPassWord;
    QString PrinterName;  // empty: the default one
    int PrintCopies = 1;
    int TitleRows() const;     // so many rows from the first head every page
    int TitleColumns() const;  // a range over all rows means the first column
};

class TWorkbook : public TPrintSettings {
public:
    static constexpr int MostRows = 1048576, MostColumns = 256;
    TWorkbook();
    virtual ~TWorkbook() = default;
    std::vector<TBookSheet> Sheets;
    QString Title;
    bool ShowZeroValues = false;
    bool BaslikBas = false;                                      // every sheet repeats the column titles
    virtual QString PrintHeader() const { return codedHeader; }  // "&Lleft&Ccentre&Rright"
    virtual QString CodedHeader() const { return codedHeader; }  // with these codes in every kind of book

    TBookSheet& AppendSheet(const QString& name = {});
    const TCellFormat& Format(TFormatId id) const { return formats[id]; }
    int FormatCount() const { return int(formats.size()); }
    TFormatId IdOf(const TCellFormat& format);
    const TCellFormat& FormatAt(const TBookSheet& sheet, int row, int col) const;
    // A range that ends at MostRows or beyond stands for whole columns, and holds for cells that come later too.
    enum class TMissing : bool { Skip, Make };
    void Restyle(
        TBookSheet& sheet, TCellRange range, TMissing missing, const std::function<void(TCellFormat&)>& change);

    QString ValueText(const TBookCell* cell) const;       // a number with all its digits, in the session's signs
    QString ShownText(const TBookCell* cell) const;       // by its number format
    THAlign ShownAlignment(const TBookCell& cell) const;  // left, centre or right
    int NeededWidth(const TBookCell& cell) const;
    int RowHeight(const TBookSheet& sheet, int row) const;  // twips; 0: hidden
    // as wide as the cells of these rows need; false: they hold nothing
    bool FitColumn(TBookSheet& sheet, int col, int row1, int row2);
protected:
    QString codedHeader;
private:
    std::vector<TCellFormat> formats;
    QHash<TCellFormat, TFormatId> ids;
};
size_t qHash(const TCellFormat& format, size_t seed = 0);

QString FormatByPattern(double value, const QString& pattern);  // "#,##0.00", "0.##", "0%", "dd.mm.yyyy"
double DaySerial(QDate day);                                    // the number that spreadsheets keep for it
