// What is going to be printed, as it will look: the user prints it, keeps it as a PDF, or leaves.
#pragma once
#include "platform/printing/page.h"
#include <functional>

struct TPrintPreview {
    QString Caption;
    TPages Pages;
    QString FileName;      // proposed for the PDF, without its ending
    bool MayPrint = true;  // false: the user may only look
    bool Modal = true;     // false: it stays open beside the others
    // each time that the pages have gone out; a file is the printer "PDF"
    std::function<void(const QString& printer)> OnPrinted{};
    // writes the PDF where more than the pages decides it, such as a right or a password; false: refused
    std::function<bool(const QString& file)> SavePdf{};
};
bool CanShowPrintPreview();                    // false where nobody could see it, as in bulk runs
void ShowPrintPreview(TPrintPreview preview);  // nothing then
