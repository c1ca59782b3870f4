// The mail of a document for a contact without a design: header, lines and totals as HTML.
#pragma once
#include <QString>
class TGnlFat;
struct TGnlKalem;

// With a line: that one alone, and no totals.
QString StandardMailBody(const TGnlFat& document, const QString& subject, const TGnlKalem* onlyLine = nullptr);
