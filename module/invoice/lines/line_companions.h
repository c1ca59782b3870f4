// What hangs on the keys of lines goes with them: KalemEkleriniSil (line_rules.h) for whoever knows the keys. The texts
// stay the same from document to document, so the server keeps them.
#pragma once
#include "module/invoice/document/header_record.h"
#include "platform/database/connection.h"

class TGnlFat;

std::vector<db::Bound> CompanionsGone(TAltFat kind, const std::vector<int>& lines);

// Machines, İDİS labels and tracked drugs of lines are written beside the document, not with it. A copy and the text of
// a document take them along: they are read into the lines, and the save that gives these their keys writes them.
void ReadDetailRows(TGnlFat& document);
void WriteDetailRows(TGnlFat& document);
