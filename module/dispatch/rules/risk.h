// Whether the customers' risk limits allow what is being dispatched or loaded.
#pragma once
#include "module/dispatch/rules/records.h"
#include <QHash>

struct PARAM;

class TRiskListesi {
public:
    // Reads how far each customer is from his limit, in one statement. Only those count whose risk is watched, and
    // whose card stops this kind of document.
    TRiskListesi(const QStringList& customers, const PARAM& prm, TSevkTip tip);
    // True: the amount takes him beyond his limit. Otherwise it counts for the questions that follow.
    bool CariRiskAsildi(const QString& CariKodu, double Tutar);
    QStringList BeyondLimit() const;  // already, without any amount
private:
    QHash<QString, long double> figures;  // below 0 is the room that is left
};

double GetSipKalemTutar(double Fiyat, double KdvOrani, double Miktar);  // with VAT
