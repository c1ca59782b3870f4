// The lines of a document, as its designs see them.
#pragma once
#include "module/ui/designs/design_data.h"
class TGnlFat;
struct TGnlKalem;

// With a line: that one alone. Sent names are those of its e-document, by the code of the goods, in the order of lines.
std::vector<TDesignRow> LinesOnPaper(
    const TGnlFat& document, const TGnlKalem* onlyLine, const QHash<QString, QStringList>& sentNames);
