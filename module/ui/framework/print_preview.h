// What is going to be printed, as it will look: the user prints it, keeps it as a PDF, or leaves.
#pragma once
#include <QString>

struct TPrintPreview {
    QString Caption, Html;
    QString FileName;      // proposed for the PDF, without its ending
    bool MayPrint = true;  // false: the user may only look
    bool Modal = true;     // false: it stays open beside the others
};
void ShowPrintPreview(const TPrintPreview& preview);  // nothing where nobody could see it, as in bulk runs
