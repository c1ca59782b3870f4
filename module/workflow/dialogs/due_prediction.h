// Asks the prediction service how many days the customer of an invoice will take to pay.
#pragma once
#include <QJsonValue>
#include <optional>

struct TPythonFaturaVadeGunuTahminInput {
    bool fMerkezIsletme = false, fMerkezSube = false, fSubelerDahil = false;
    QString fCariKodu{};
    double fBorc = 0;
    QString fPlasiyer{}, fProje{};  // "BOS" where the company has no such codes
    int fDovizTipi = 0;
    QString fHareketTuru{};
    int fBelgeVadeGun = 0;
    QString Serialize() const;
};

struct TFaturaVadeResult {
    bool fIsSuccess = false;
    int fErrorCode = 0;
    QString fErrorMessage{};
    QJsonValue fResultObject{};  // the days
    static TFaturaVadeResult DeSerialize(const QString& json);
};

QString GetAIServiceAddress();  // "host:port"; raises when nothing names a host
// Nothing: there is no answer, and the user has read why. A service that is not well ends it with EAbort.
std::optional<TFaturaVadeResult> PredictInvoicePaymentDay(const TPythonFaturaVadeGunuTahminInput& input);
