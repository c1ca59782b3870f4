// An extra cost as the sources of a document had agreed it stands in its header a second time: as long as both are the
// same, nobody has typed it, whatever the sources say since.
#pragma once
#include "module/invoice/document/header_json.h"
#include "module/invoice/document/kind_rules.h"

inline QString AgreedCostMember(TAltFat sources, int cost)
{
    return QString("AgreedCost%1%2").arg(QChar(AltFatKod[sources])).arg(cost);
}

inline bool HasAgreedCost(const TUstBilgiler& header, TAltFat sources, int cost)
{
    const double agreed = HeaderJson(header)[AgreedCostMember(sources, cost)].toDouble();
    return std::fabs(agreed - header.Fat_AltM[cost]) < 0.005;
}

inline void KeepAgreedCost(TUstBilgiler& header, TAltFat sources, int cost)
{
    const double amount = header.Fat_AltM[cost];
    KeepInHeader(header, qPrintable(AgreedCostMember(sources, cost)), amount > 0 ? QJsonValue(amount) : QJsonValue());
}
