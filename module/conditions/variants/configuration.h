// Products that the production library's configurator makes for a line of a customer order, sales request or offer.
#pragma once
#include "module/invoice/document/kinds.h"

bool BelgedeKonfigurasyonVarmi(TAltFat kind);
int KonfigBelgeTipi(TAltFat kind);                     // 1 offer, 2 order, 3 request
bool KonfigKodDegisimAktif();                          // codes may be changed on saved documents
int CompareCodes(const QString& a, const QString& b);  // -1, 0 or 1, as the database would

// A line without a configuration takes any stock; one with it only the configured product.
bool FitsConfiguration(TAltFat kind, int lineKey, const QString& stock);
void SaveConfigDocumentLink(TAltFat kind, int lineKey, int configuration);
