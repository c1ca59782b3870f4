// A variant code with its values, as the tables ESNYAPMAS and ESNYAPTRA hold it, and how new ones are made.
#pragma once
#include "module/conditions/variants/variant_features.h"
#include "platform/base/errors.h"
#include <QDateTime>

struct EsnekYapilandirmaHatasi : EKorvanWarning {
    explicit EsnekYapilandirmaHatasi(const QString& text) : EKorvanWarning(text.toStdString()) {}
};

struct TEsnYapMas {
    QString YapKod, YapAd, GenAcik;  // YapAd lists the codes of its values, GenAcik their descriptions
    QString YapStKod;                // empty: for all stocks
    QDateTime BasTar, BitTar;
    TEsnOzellikler OzList;  // each with its one value

    bool LoadWholeConfig();  // of YapKod; false: there is no such code
    void DeleteConfRecord() const;
    void ValidationControl() const;  // raises when it ends before it begins
};

// The code of each variant, in their order. Those that have none get one, and typed values join their features: all in
// one transaction. Two users who make the same variant get the same code.
QStringList SaveConfCodes(const QString& stock, const TEsnOzellikler& features, const std::vector<TVaryant>& variants);
