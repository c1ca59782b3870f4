// Where the numbers of a document kind are looked up.
#pragma once
#include "module/invoice/document/document.h"

QString DocNumberTable(const TUstBilgiler& Ust);  // table of the kind
std::vector<TAltFat> KindsSharingNumbers(TAltFat AltFat);
QString FtIrSipCondition(TAltFat AltFat);  // kind condition
// Condition of one document
QString FatNoWhereClause(
    TAltFat AltFat, const TGnlFatNo& No, QChar Yedek, const QString& EkSart, const TCariKodu& CariKod);
bool IsCariKeyedKind(TAltFat AltFat);  // numbers unique per supplier
