// A design as it was read, and what is made of it. README.md describes its text. A fault is raised with the design's
// name and line.
#pragma once
#include "platform/base/errors.h"
#include "platform/printing/barcode.h"
#include "suite/designs/fields.h"

struct TGridCell {
    double Width = 0;  // 0: shares what the others leave
    std::optional<TTextAlign> Align;
};

struct TStatement {
    enum TKind : uint8_t { Column, Below, Grid, Row, Text, Rule, Space, Barcode, Picture, Value } Kind = Text;
    int Line = 0;
    std::vector<double> Numbers;
    std::vector<TFieldText> Texts;
    std::vector<TGridCell> Cells;
    TBarcodeKind Code = TBarcodeKind::Code128;
    QString Tag;
    int Group = 0;  // of a value that an e-document has several times
    TPageFont Font;
    TTextAlign Align = TTextAlign::Left;
    std::optional<TInk> Fill;
    double Padding = 0.3, Height = 0;
    bool Framed = false, Always = false;
    std::string If, Unless, Each;
};
using TBand = std::vector<TStatement>;

struct TDesign {
    QString Name;
    double Width = 210, Height = 297, Left = 15, Top = 10, Right = 10, Bottom = 10;
    TBand Head, Line, Carried, Closing, Foot, Values;
    std::string List;  // whose rows the line band prints
    int ListLine = 0;
};

TDesign ReadDesign(const QString& name, const QString& text);
TPages LayOut(const TDesign& design, const TDesignData& data, const TDesignRow& more = {});
QString EDocumentValues(const TDesign& design, const TDesignData& data);
QString FillHtmlDesign(const QString& name, const QString& html, const TDesignData& data);

struct EDesignFault : EKorvanWarning {
    EDesignFault(const QString& text, int line) : EKorvanWarning(text.toStdString()), Line(line) {}
    const int Line;
};
[[noreturn]] void RaiseDesignFault(const QString& design, int line, const std::exception& fault);
