// Number formats of a result's columns, and the rules that look at whole sheets.
#include "module/core/settings/number_settings.h"
#include "module/ui/reports/book/column_widths.h"
#include "module/ui/reports/result/base_report_form.h"

const TNDSVal& TBasisRaporForm::Decimals()
{
    if (decimals)
        return *decimals;
    const TProgramNo program{KorMdlNo, KorPrgNo};
    decimals = GetNDSVal(program);
    // The spreadsheet book always shows every decimal.
    const bool classic = RaporBook->IsClassic();
    const QChar digit = classic && GetNDSOndalikTipi(program) == notSifirGosterme ? '#' : '0';
    for (size_t kind = 0; kind < patterns.size(); kind++) {
        const int count = decimals->count[kind];
        patterns[kind] = QString(classic ? "#,##0" : "#,###,0") + (count > 0 ? '.' + QString(count, digit) : QString());
    }
    return *decimals;
}

void TBasisRaporForm::ColNDS(int col, TNDSType kind, int row)
{
    if (kind == ndstNone)
        return;
    if (row == -1 || !GetNDSKolon(col))
        SetNDSKolon(col, kind);
    if (!RaporBook->IsClassic())
        return;
    Decimals();
    const QString& pattern = patterns[kind];
    if (row == -1 || RaporBook->FormatAt(RaporBook->Current(), row, col).NumberFormat != pattern)
        RaporBook->ChangeFormat({row == -1 ? 1 : row, col, row == -1 ? MaxRow() : row, col},
            [&](TCellFormat& format) { format.NumberFormat = pattern; });
}

QString TBasisRaporForm::GetNumberFormat(const QString& pattern, TNDSType kind, int col)
{
    if (RaporBook->IsClassic())
        return pattern;
    if (!kind && WholeColumns.contains(col))
        return "0";
    kind = kind ? kind : GetNDSKolon(col) ? GetNDSKolon(col) : ndstMiktar;
    SetNDSKolon(col, kind);
    Decimals();
    return patterns[kind];
}

void TBasisRaporForm::KirilimSatiriHucresiYap(int row, int col)
{
    RaporBook->ChangeFormat({row, col, row, col}, [](TCellFormat& format) { format.ProtectionHidden = true; });
}

void TBasisRaporForm::KolonlariDegistir()
{
    if (!RaporBook->IsClassic())
        return;
    MoveLinks([this](int sheet, int&, int& col) {
        col = RaporBook->Sheets[size_t(sheet - 1)].lastCol + 1 - col;
        return true;
    });
    for (TBookSheet& sheet : RaporBook->Sheets)
        sheet.MirrorColumns();
}

void TBasisRaporForm::RapFormat_Draft(TCellRange range)
{
    if (!RaporBook->IsClassic())
        return;
    DraftLayout = LayOutDraft(*RaporBook, range, ExceptionalColumns);
    RaporBook->SetSheet(RaporBook->NumSheets());  // where a report may go on writing
}
