// Where the numbers of a document kind are looked up.
#pragma once
#include "module/invoice/document/document.h"

QString DocNumberTable(const TUstBilgiler& Ust);  // table of the kind
std::vector<TAltFat> KindsSharingNumbers(TAltFat AltFat);
QStringList CodesSharingNumbers(TAltFat AltFat);
QString FtIrSipCondition(TAltFat AltFat);  // kind condition
// Old headers may be cleared away (1/133) while their lines stay.
bool LinesOutliveHeaders(TAltFat AltFat);
bool HasLinesWithoutHeader(const TUstBilgiler& header);  // of this number, in any branch
bool IsCariKeyedKind(TAltFat AltFat);                    // numbers unique per supplier
// "M16" is short for M00000000000016, and the official number stands for the document that bears it, where there is one
// of the kind. Any other text stays as it is. Suppliers may use the same number: theirs needs the customer.
QString InSeries(TAltFat kind, const QString& typed, const QString& customer = {});
// The same in all branches, those of this customer and of the own branch first: what was sold there may come back here.
QString InSeriesAnywhere(TAltFat kind, const QString& typed, const QString& customer);
