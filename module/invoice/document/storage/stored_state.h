// Between two steps of a user somebody else may have changed, completed or deleted his document. The column SURUM of
// the header tells: every write raises it, and a document in memory remembers the value that it saw last.
#pragma once
#include "module/core/sql/literals.h"
#include "module/invoice/document/stage.h"
#include <QString>
#include <functional>
struct TUstBilgiler;

// The way of every write to a document that is being typed: lines, and whatever stands beside them. The header is
// locked first, and must be unfinished and as this object knows it; if not, EKorvanWarning says so and nothing runs. A
// document without a header yet may get it in "write". All of it is one transaction, or part of the one that is open.
void WriteTypedDocument(TGnlFat& document, const std::function<void()>& write);

// For saved documents: locks the header for the open transaction; raises if it is not as this object knows it.
void LockStoredDocument(const TGnlFat& document, const TUstBilgiler& header);

// The way of every write to lines of documents that others may have on their screens: before it, the headers are locked
// in order and raised, so that nobody saves his older copy over the change. "lines" is a condition on the rows "L" of
// TBLSTHAR, TBLSIPATRA or TBLTEKLIFTRA. Whoever changes a header itself raises SURUM in the same statement.
void RaiseVersions(const char* table, const SqlPiece& lines);
// Only the locks, before what nobody loses when he saves his older copy.
void HoldHeaders(const char* table, const SqlPiece& lines);

bool IsStoredAsKnown(const TGnlFat& document);  // it is stored, and nobody else has touched it since; takes no lock
// Where the header of an order stands may change while it is typed: those for several branches stand in branch -1.
QString HeaderBranches(const TGnlFat& document, const TUstBilgiler& header);  // " in (...)"

// For those who write and delete headers. A rollback takes back what the object has learnt, and a commit whose answer
// is lost is settled by a look at the header.
int FirstVersion();
void NoteHeaderWritten(TGnlFat& document, const TUstBilgiler& header, int version, bool inserted);
void NoteHeaderDeleted(TGnlFat& document, const TUstBilgiler& header);
