// A document as text: for its export and import, and for the archive of deleted documents. TGnlFat::FaturaToJson and
// JsonToFatura write and read it.
#pragma once
#include <QDateTime>
#include <QJsonObject>
#include "platform/system/json.h"

class TGnlFat;
// Of a document whose header was just loaded: it reads its lines, and all that stands beside them. Empty: there are
// none.
QString TextOfStored(TGnlFat& document, bool letters);
std::unique_ptr<TGnlFat> DocumentOfJson(const QJsonObject& root, bool letters);  // JsonToFatura of a parsed text

class JsonObject : public QJsonObject {};  // what OnAfterSerialize gets

double JsonNumberToFloat(const QString& text);  // with a point or a comma; 0 when it is no number

// Dates are days since 30 December 1899, with the time as a fraction; 0 is none.
double JsonDate(const QDateTime& date);
QDateTime DateOfJson(double days);
