// A draft as a web report. "data" is what IRaporBook::ExportToWebNavigatorData writes.
#pragma once
#include "module/core/rights/program_rights.h"
#include "module/ui/reports/drafts/draft.h"
#include <QJsonObject>

// Asks for name, folder and schedule, publishes, and tells the user how it went. Only the draft's owner may.
void PublisAsNavigatorReport(TRaporTaslakBilgi& draft, const QString& layout, const QString& data);
// Raises nothing and shows nothing. A draft that is not published needs no service.
Verdict UpdateNavigatorReport(const TRaporTaslakBilgi& draft, const QString& data);
// Raises unless the service has deleted it. Without "rewriteDraft" only the object forgets its web report.
void DeleteNavigatorReport(TRaporTaslakBilgi& draft, bool rewriteDraft = true);

// Values of columns of the type "DateTime" become "2024-05-15". One that is no date leaves all as they are.
QJsonObject ConvertDateTimeColumns(const QJsonObject& data);
