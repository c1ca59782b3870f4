// A report book on paper, in files and as JSON.
#include "module/core/messages/catalogue.h"
#include "module/core/text/text.h"
#include "module/ui/framework/print_preview.h"
#include "module/ui/reports/book/book_files.h"
#include "module/ui/reports/book/book_pages.h"
#include "module/ui/reports/book/report_book.h"
#include "platform/base/errors.h"
#include "platform/printing/pdf.h"
#include "platform/system/paths.h"
#include "platform/ui/dialogs.h"
#include "platform/ui/printer.h"
#include <QFile>
#include <QJsonDocument>
#include <QJsonObject>
#include <QScopeGuard>

// Both printing and the preview get their pages here, so an empty book is reported the same way
// everywhere.
static TPages PagesToPrint(const TWorkbook& book)
{
    TPages pages = PagesOf(book);
    if (pages.empty())
        RaiseWarning(Msg(10, 1132, "There is nothing to print."));
    return pages;
}

int IRaporBook::PageCount() const { return PageCountOf(*this); }

bool IRaporBook::FilePrintEx(bool showDialog)
{
    // The pages are laid out before the dialog opens, so a book with nothing to print is reported
    // before the user is asked anything.
    const TPages pages = PagesToPrint(*this);
    TPrintDialog wish(nullptr);
    wish.Printer = PrinterName;
    wish.Copies = PrintCopies;
    if (showDialog && !wish.Execute())
        return false;
    // The dialog can name a file instead of a printer. Write then lays the book out anew, and the
    // chosen printer is not remembered.
    if (!wish.FileName.isEmpty())  // an export, with its right and its password
        return Write(wish.FileName, bfPdf);
    PrinterName = wish.Printer;
    PrintPages(pages, wish, Title);
    return true;
}

void IRaporBook::FilePrintPreview(bool modal)
{
    // A preview that is not modal can ask for a PDF after this method has returned, so the
    // callback holds its own copy of viewAlive and tests it before it touches the book.
    ShowPrintPreview({.Caption = Title,
        .Pages = PagesToPrint(*this),
        .FileName = ReplaceFileNameChars(Title),
        .Modal = modal,
        .SavePdf = [this, alive = viewAlive](const QString& file) { return alive && Write(file, bfPdf); }});
}

void IRaporBook::FilePrintSetupDlg()
{
    TPrinterSetupDialog dialog(nullptr);
    dialog.Printer = PrinterName;
    if (dialog.Execute())
        PrinterName = dialog.Printer;
}

void IRaporBook::ExportToPDF(const QString& file)
{
    if (PdfPassWord.isEmpty())
        return WritePdf(PagesToPrint(*this), file, Title);
    const QString open = NewTempFile("rapor.pdf");  // never under the name that others may pick up
    // Set up before the first write, so the open copy also goes when laying out, writing or
    // protecting throws.
    const auto removed = qScopeGuard([&] { QFile::remove(open); });
    WritePdf(PagesToPrint(*this), open, Title);
    ProtectPdf(open, PdfPassWord, file);
}

// False means that MayExport refused and nothing was written. True says only that a writer was
// called.
bool IRaporBook::Write(const QString& file, int fileType)
{
    if (!MayExport())
        return false;
    if (fileType == bfPdf)
        ExportToPDF(file);
    else
        WriteAs(file, fileType);
    return true;
}

// Whatever is not one of the named types becomes a spreadsheet, and there the file's ending
// decides: "a.XLSX" goes to WriteXlsx, "a.dat" to WriteXls. Text is written from the current
// sheet, while the other writers get the whole book.
void IRaporBook::WriteAs(const QString& file, int fileType)
{
    if (fileType == bfVts)
        SaveBook(*this, file);
    else if (fileType == bfText)
        WriteSheetText(*this, Current(), file, '\t');
    else if (fileType == bfHtml)
        WriteHtml(*this, file);
    else if (file.endsWith(".xlsx", Qt::CaseInsensitive))
        WriteXlsx(*this, file);
    else
        WriteXls(*this, file);
}

void IRaporBook::SaveToFile(const QString& file) { SaveBook(*this, WithEnding(file, ".vts")); }

void IRaporBook::LoadFromFile(const QString& file)
{
    LoadBook(*this, WithEnding(file, ".vts"));
    SetSheet(1);
}

// --- for the web report navigator

QString CompactJson(const QJsonObject& object, bool ascii)
{
    const QString text = QString::fromUtf8(QJsonDocument(object).toJson(QJsonDocument::Compact));
    if (!ascii)
        return text;
    QString escaped;
    for (const QChar sign : text)
        if (sign.unicode() > 126)
            escaped += QString("\\u%1").arg(sign.unicode(), 4, 16, QChar('0'));
        else
            escaped += sign == '/' ? QString("\\/") : QString(sign);
    return escaped;
}

// The classic book calls every column a text; the spreadsheet book goes by its title's cell.
static bool IsNumberColumn(const IRaporBook& book, const TBookSheet& sheet, int col)
{
    const TBookCell* title = sheet.Find(1, col);
    return !book.IsClassic() && title && title->kind == TBookCell::Number;
}

QString IRaporBook::ExportToWebNavigatorData() const
{
    // A classic book is exported as one table running through its sheets, the spreadsheet book as
    // its current sheet alone.
    const std::span<const TBookSheet> sheets = IsClassic() ? std::span(Sheets) : std::span(&Current(), 1);
    QStringList names;
    QJsonArray columns, data;
    for (int col = 1; col <= sheets[0].lastCol; col++) {
        names += ValueText(sheets[0].Find(1, col));
        columns += QJsonObject{
            {"name", names.last()}, {"type", IsNumberColumn(*this, sheets[0], col) ? "Double" : "Text"}};
    }
    // Row 1 of the first sheet gave the names and is no data. Later sheets skip their row 1 only
    // if BaslikBas gives them titles too; otherwise it is an ordinary row.
    for (const TBookSheet& each : sheets)
        for (int row = &each == &sheets[0] || BaslikBas ? 2 : 1; row <= each.lastRow; row++) {
            QJsonObject values;
            // The values are keyed by title, so of two columns with the same title the later one's
            // value stays.
            for (int col = 1; col <= names.size(); col++)
                values[names[col - 1]] = ValueText(each.Find(row, col));
            data += values;
        }
    // The handler replaces only the column list; the rows keep the titles as their keys.
    return CompactJson(
        {{"columns", OnGetNavigatorColumnsInfo ? OnGetNavigatorColumnsInfo(false) : columns}, {"data", data}}, true);
}

QString IRaporBook::ExportToWebNavigatorTemplate() const
{
    QJsonArray columns;
    // Book columns count from 1, the template's Index from 0.
    for (int col = 1; col <= LastCol(); col++)
        columns += QJsonObject{{"Caption", GetTextRC(1, col)}, {"Index", col - 1}, {"FieldName", GetTextRC(1, col)},
            {"FieldType", IsNumberColumn(*this, Current(), col) ? "System.Double" : "System.String"}};
    return CompactJson({{"Columns", OnGetNavigatorColumnsInfo ? OnGetNavigatorColumnsInfo(true) : columns},
                           {"Version", 1}, {"WebSupportType", 0}, {"ObjectType", 0}},
        false);
}
