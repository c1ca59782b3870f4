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
    // True: goods of this amount take him beyond his limit. His own orders may count already, in whole or in part.
    // Otherwise they count for the questions that follow.
    bool CariRiskAsildi(const QString& CariKodu, double Tutar, bool ownOrder = true);
    QStringList BeyondLimit() const;  // already, without any amount
private:
    struct TFigure {
        long double beyond = 0;  // below 0 is the room that is left
        double ordersCount = 0;  // the share of open orders that is in it
    };
    QHash<QString, TFigure> figures;
};

double GetSipKalemTutar(double Fiyat, double KdvOrani, double Miktar);  // with VAT
