// Where the numbers of a document kind are looked up.
#pragma once
#include "module/invoice/document/document.h"

QString DocNumberTable(const TUstBilgiler& Ust);  // table of the kind
std::vector<TAltFat> KindsSharingNumbers(TAltFat AltFat);
QString FtIrSipCondition(TAltFat AltFat);  // kind condition
bool IsCariKeyedKind(TAltFat AltFat);      // numbers unique per supplier
