// A trade document as its designs see it.
#pragma once
#include "module/ui/designs/design_data.h"
class TGnlFat;
struct TGnlKalem;

int DesignModuleOf(const TGnlFat& document);  // DIZAYNTIPI
QString PrintKeyOf(const TGnlFat& document);  // names it in the print log
// Its totals have been calculated; every amount is the document's own. With a line, the list holds that one alone.
TDesignData DesignDataOf(const TGnlFat& document, const TGnlKalem* onlyLine = nullptr);
