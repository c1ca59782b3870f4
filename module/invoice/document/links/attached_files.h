// Files that users attach to a document and to its lines. Those of a line have "_" and its row after the document's
// code.
#pragma once
#include "module/invoice/document/header_record.h"
#include "platform/database/connection.h"

int FileGroup(TAltFat kind);  // under which its own files stand; those of its lines: KalemEvrakTipi
db::Bound FilesGone(const TUstBilgiler& document);

// The files of a deleted document wait with its text in the archive, row "archived", and go when that is purged.
db::Bound ArchiveFiles(const TUstBilgiler& document, int archived);
db::Bound PurgeFiles();  // of texts that are no longer there

// A copy, and a document that came back, know the rows of the lines that they were made of (KalemDetay.REFINCKEYNO).
void TakeFilesOfLines(const TGnlFat& copy, const TUstBilgiler& source);
void TakeArchivedFiles(const TGnlFat& restored, int archived);
