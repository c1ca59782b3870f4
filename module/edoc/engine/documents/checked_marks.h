// Somebody has checked an e-document: a note on the copy of its header says so.
#pragma once
#include <QString>
#include <vector>

struct TCokluSecim {    // one of several chosen e-documents
    int fIncKeyNo = 0;  // of TBLEFATMAS, or of TBLEARSIV
    QString fGibFatirsNo;
};
using TCokluSecimler = std::vector<TCokluSecim>;

enum class TCheckedKind { Invoices, Archive };
// The note that they share, or that of the first; empty: none is checked. Raises when some are and others are not.
QString CheckNoteOf(const TCokluSecimler& documents, TCheckedKind kind);
void WriteCheckNote(const TCokluSecimler& documents, TCheckedKind kind, const QString& note);  // empty takes it away
