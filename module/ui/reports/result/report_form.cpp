// The life of a result form, and its closing format. Cells and groups are in report_cells.cpp.
#include "module/ui/reports/result/report_form.h"
#include "module/core/settings/declared_params.h"
#include "module/data/dataset/xquery.h"
#include "module/ui/reports/book/book_pages.h"
#include "module/ui/reports/book/column_widths.h"
#include "module/ui/reports/prequery/clauses.h"
#include "module/ui/reports/result/report_thread.h"
#include "module/ui/reports/result/user_columns.h"

static const TSpecialParam reportSumsRounded{
    "RAPOR", "YUVARLAMA", 44221, "Totals of reports add up their rounded rows."};

TRaporForm::TRaporForm(TComponent* owner) : TBasisRaporForm(owner), roundsSums(reportSumsRounded.IsOn())
{
    isSerbestReport = false;
}

TRaporForm::~TRaporForm() = default;

void TRaporForm::SetWhereClause(TXQuery& query) const { BuildWhereClause(query.SQL, Data); }
void TRaporForm::SetOrderByClause(TXQuery& query) const { BuildOrderByClause(query.SQL, Data); }

void TRaporForm::SetFieldTableMatchInnerJoin(TXQuery& query, const QMap<QString, QString>& keys) const
{
    BuildFieldTableJoins(query.SQL, Data, keys);
}

void TRaporForm::WriteUserColumns(TUserDefinedReportFieldsManager& columns) { columns.WriteResults(*this); }

// --- the run

// While a step of the report runs here, as under one of its questions, the thread cannot be waited for.
bool TRaporForm::CloseQuery() { return !(thread && thread->inForm) && TBasisRaporForm::CloseQuery(); }

void TRaporForm::DoClose(TCloseAction& action)
{
    Kapaniyor = true;
    if (thread)
        thread->StopAndWait();
    TBasisRaporForm::DoClose(action);
}

void TRaporForm::BeforeDestruction()
{
    Kapaniyor = true;
    if (thread)
        thread->StopAndWait();
    thread.reset();
    TBasisRaporForm::BeforeDestruction();
}

void TRaporForm::WaitForReport()
{
    const TRef<TRaporForm> alive(this);
    const THandle handle = Handle();
    while (alive && thread && !runEnded) {
        WaitMessage(10, handle);
        ProcessMessages(handle);
    }
}

void TRaporForm::WndProc(TMessage& message)
{
    if (message.Msg == RunEnded)
        Event([this] { Ended(); });
    else
        TBasisRaporForm::WndProc(message);
}

void TRaporForm::Ended()
{
    runEnded = true;
    if (thread)
        thread->worker->Wait();
    if (Kapaniyor)
        return;
    if (thread && thread->ErrorOccurred) {
        FitColumns();
        return MarkIncomplete(thread->ErrorMessage);
    }
    if (!Bitti)
        SetBitti(true);
    SendOut();
}

// --- closing format

void TRaporForm::RapFormat_Duzenlemesiz()
{
    if (Kapaniyor)
        return;
    CloseGroups();
    SetBitti(true);
    if (!thread)
        Ended();
}

void TRaporForm::RapFormat()
{
    if (Kapaniyor)
        return;
    CloseGroups();
    SetBitti(true);
    FitColumns();
    if (!thread)
        Ended();
}

// Rows whose first cell is bold and coloured: titles, inner groups, the grand total.
static std::vector<int> ColouredRows(const IRaporBook& book)
{
    std::vector<int> rows;
    for (int row = 1; row <= book.LastRow(); row++)
        if (const TCellFormat& format = book.FormatAt(book.Current(), row, 1); format.FontBold && format.FontColor)
            rows.push_back(row);
    return rows;
}

// The title of a column of numbers stands at the right, as they do.
static void AlignNumberTitles(IRaporBook& book, int titles = 1)
{
    constexpr int sampleRows = 20;
    book.SetSheet(1);
    for (int col = 2; col <= book.LastCol(); col++) {
        int row = titles + 1;
        while (row < titles + sampleRows && !(book.Cell(row, col) && book.Cell(row, col)->HasValue()))
            row++;
        if (book.Cell(row, col) && book.Cell(row, col)->IsNumber()
            && book.FormatAt(book.Current(), titles, col).AlignHorizontal == haGeneral)
            book.ChangeFormat(
                {titles, col, titles, col}, [](TCellFormat& format) { format.AlignHorizontal = haRight; });
    }
}

void TRaporForm::FitColumns()
{
    IRaporBook& book = *RaporBook;
    AlignNumberTitles(book);
    if (Taslak && book.IsClassic())
        return RapFormat_Draft({-1, 1, 0, book.MaxCol});
    std::set<int> empty;  // variants, projects and their like: paper leaves them out
    for (int col = 1; col <= book.Sheets[0].lastCol; col++)
        if (OnlyTitled(book, col))
            empty.insert(col);
    for (int sheet = 1; sheet <= book.NumSheets(); sheet++) {
        book.SetSheet(sheet);
        const std::vector<int> titleRows = UseMaxColumnWidth ? ColouredRows(book) : std::vector<int>();
        for (int col = 1; col <= book.LastCol(); col++)
            if (empty.contains(col) || !ExceptionalColumns.contains(col))
                book.SetColWidthAuto(-1, col, 0, col);
            else if (UseMaxColumnWidth)
                SetWidestColWidth(book, col, titleRows, HeaderTolerance);
            else
                SetTypicalColWidth(book, col);
        book.SetActiveCell(1, 1);
    }
}

void TRaporForm::RapFormat_Kisitli(int firstCol, int firstRow, int lastCol, int lastRow)
{
    CloseGroups();
    AlignNumberTitles(*RaporBook, firstRow);
    if (Taslak && RaporBook->IsClassic())
        return RapFormat_Draft({firstRow, firstCol, lastRow, lastCol});
    for (int sheet = 1; sheet <= RaporBook->NumSheets(); sheet++) {
        RaporBook->SetSheet(sheet);
        RaporBook->SetColWidthAuto(firstRow, firstCol, lastRow, lastCol);
    }
}
