// Revisions as backups: before an order or offer is changed, a closed copy of it ("REV...") keeps how it was. FATUREV
// lists the copies, each with the notes of all revisions up to its own.
#pragma once
#include "module/invoice/document/document.h"

bool RevisionsAreBackups();  // the company revises in this way

struct TRevision {
    int number = 0;  // from 1; 0: the document has none
    QString notes;
};
TRevision LastRevision(const TUstBilgiler& document);

// The number of the backup. Empty: nothing was written, and the error list says why; also when somebody else has made
// that revision meanwhile.
QString MakeRevision(TGnlFat& document, int number, const QString& note);

// Backups in their order, then the document itself. Empty: there is none on that side.
QString RevisionBeside(const TUstBilgiler& document, bool next);
