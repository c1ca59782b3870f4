// Variant codes of configurable stocks: their existence and what they are called.
#pragma once
#include <QString>
class TXQuery;

// The statement that finds a code, its description in the first column; restricted: codes of this stock and those that
// all stocks share
void CheckVariantCode(bool Kisitli, const QString& YapKod, const QString& StokKodu, QString& Sql);
// empty when there is none
QString GetVariantCodeDescription(TXQuery& q, const QString& StokKodu, const QString& YapKod);
