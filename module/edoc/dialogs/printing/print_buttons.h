// What the print buttons of lists of e-documents do: they ask, print, and tell what was left out.
#pragma once
#include "module/edoc/engine/printing/print_run.h"

// Called for each document once it is marked and logged, with its place in the list.
using TOnEDocPrinted = std::function<void(size_t)>;

// "Basım" in a list of drafts.
void PrintDrafts(TEBelge kind, std::vector<TEDocToPrint> drafts, const TOnEDocPrinted& printed = {});

struct TEDocPdfWish {
    bool inPlaceOfPaper = false;
    bool oneEach = false;        // else one file for all
    bool namedByNumber = false;  // else the user names each
};
// The run of the screens for printing in bulk. Asks for the printer, or for the names of the files.
void PrintEDocuments(TComponent* owner, TEBelge kind, std::vector<TEDocToPrint> documents, const TEDocPdfWish& pdf,
    const TOnEDocPrinted& printed = {});
