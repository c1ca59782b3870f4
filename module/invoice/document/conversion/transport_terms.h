// How long the goods are on their way, and what the company bears of it.
#pragma once
#include "module/invoice/document/document_part.h"

class TTransportTerms : public TDocumentPart {
public:
    explicit TTransportTerms(TGnlFat& whole) : TDocumentPart(whole) {}

    double NakliyeSuresi(QString& teslimatTipi, int& teslimatGunu, QString& extraInfo, const QString& kalemCariKodu,
        const QString& StokKodu);  // days
    QDateTime BelgeYuklemeTarihi(const QString& kalemCariKodu, const QString& stokKodu, const QDateTime& sipTesTar);
    void NakliyeDestegi();  // into the extra costs 1 and 2
};
