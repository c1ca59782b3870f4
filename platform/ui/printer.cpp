/*
 * Cuts the pages down to the wished range, then writes them to a PDF file or hands them to the
 * Printers object in the display thread. An empty range, an unknown printer or a refused job ends
 * in a warning.
 */
#include "platform/ui/printer.h"
#include "platform/base/errors.h"
#include "platform/printing/pdf.h"
#include "platform/ui/dialogs.h"
#include "platform/ui/questions.h"

IPrinters* Printers = nullptr;

QStringList PrinterNames()
{
    QStringList names;
    if (Printers)
        InDisplayThread([&] { names = Printers->Names(); });
    return names;
}

void PrintPages(std::span<const TPage> pages, const TPrintDialog& wish, const QString& title)
{
    // The end is cut first, while positions still match page numbers: pages 3 to 5 of 10 become
    // the first 5, which then lose 2.
    if (wish.ToPage > 0)
        pages = pages.first(std::min(size_t(wish.ToPage), pages.size()));
    if (wish.FromPage > 0)
        pages = pages.subspan(std::min(size_t(wish.FromPage - 1), pages.size()));
    if (pages.empty())
        RaiseWarning(CommonText(9794));
    if (!wish.FileName.isEmpty())
        return WritePdf(pages, wish.FileName, title);

    const QStringList names = PrinterNames();
    if (names.isEmpty() || (!wish.Printer.isEmpty() && !names.contains(wish.Printer)))
        RaiseWarning((CommonText(9792) + ' ' + wish.Printer).trimmed());
    bool taken = false;
    InDisplayThread([&] { taken = Printers->Print(pages, wish.Printer, std::max(1, wish.Copies), title); });
    if (!taken)
        RaiseWarning(CommonText(9783));
}
