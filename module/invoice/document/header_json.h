// What a header keeps without a column of its own: members of the JSON text in EXTERNALREFID.
#pragma once
#include "module/invoice/document/header_record.h"
#include <QJsonDocument>
#include <QJsonObject>

inline QJsonObject HeaderJson(const TUstBilgiler& Ust)
{
    return QJsonDocument::fromJson(Ust.ExternalRefId.toUtf8()).object();
}

inline void SetHeaderJson(TUstBilgiler& Ust, const char* Member, const QJsonValue& Value)
{
    QJsonObject all = HeaderJson(Ust);
    all[Member] = Value;
    Ust.ExternalRefId = QString::fromUtf8(QJsonDocument(all).toJson(QJsonDocument::Compact));
}
