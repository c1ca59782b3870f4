// Pages on paper.
#pragma once
#include "platform/printing/page.h"
#include <span>
class TPrintDialog;

// Prints the wish's range of pages as one job, or writes them to its PDF file. No name: the system's usual printer.
// Raises EKorvanWarning with the reason when nothing was printed.
void PrintPages(std::span<const TPage> pages, const TPrintDialog& wish, const QString& title);

struct IPrinters {  // the renderer's; a test puts its own here
    virtual ~IPrinters() = default;
    virtual QStringList Names() = 0;
    // false: the system did not take the job
    virtual bool Print(std::span<const TPage> pages, const QString& printer, int copies, const QString& title) = 0;
};
extern IPrinters* Printers;
QStringList PrinterNames();  // none without a renderer
