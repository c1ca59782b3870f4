// The columns of a report result, described for services that show it elsewhere.
#pragma once
#include "platform/base/dataset.h"
#include <QJsonArray>

struct TReportColumn {
    QString caption, field;
    TFieldType type = ftUnknown;
};                     // as the report defines it
struct TShownColumn {  // as the result shows it
    QString caption;
    QString fieldIfUnknown{};  // for a caption that the definition lacks
    QString captionInstead{};  // the user's own
};

// A caption may be written without its Turkish letters. A column that is found nowhere raises.
QString FindReportColumnName(
    const std::vector<TReportColumn>& report, const QString& caption, const QString& ifUnknown = {});
TFieldType FindReportColumnDataType(const std::vector<TReportColumn>& report, const QString& caption);
// Detailed: "Caption", "Index", "FieldType", "FieldName"; else "name" and "type".
QJsonArray GetReportColumnsJson(
    const std::vector<TReportColumn>& report, const std::vector<TShownColumn>& shown, bool detailed);
