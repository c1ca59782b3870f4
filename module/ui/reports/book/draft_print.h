// A book as plain text with the control codes of a dot-matrix printer.
#pragma once
#include "module/ui/reports/book/cells.h"

inline constexpr const char* ReportExtensionLibrary = "RaporEk";

// Stored settings of a report's draft; the report extension library gives them their meaning.
struct TDraftParam {
    uint8_t TopSkipRow = 0, RowDist = 0, SheetIntv1 = 0, SheetIntv2 = 0;
    bool NewPageOnBreak = false;
    uint8_t TitleRow = 0;
    bool Condense = false;
    QChar ColSpace;
    uint8_t NewPageColNo = 0;
    TText<30> NewPageBegin;
    TText<2> PrinterCode;
};

struct TDraftLayout {
    std::vector<int> ColWidthArr;  // characters, from column 1 on
    int CharCount = 0;             // of a line
};
struct TDraftPage {
    int length = 66;         // lines; outside 7 to 100: 66
    bool noReserve = false;  // no free lines at the foot
    QString timeStamp;
};
struct TDraftText {
    QByteArray bytes;
    int pages = 0;
};
TDraftText DraftOf(const TWorkbook& book, const TDraftLayout& layout, const TDraftPage& page);

QByteArray ConvertToDosTurkish(const QString& text);  // code page 857; what it lacks becomes "?"
// Hands the bytes to the printer as they are; raises with the reason. Tests put their own in its place.
extern void (*PrintRaw)(const QString& printer, const QString& title, const QByteArray& bytes);
