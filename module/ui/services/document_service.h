// The web document service keeps the files of records outside the database.
#pragma once
#include <QString>

inline constexpr const char* DocumentServiceSettings = "DOKUMAN";  // ANAHTAR and VEKTOR, which the service shares

// Of the page with the files of one record, for a day: the service alone can read the link, and nobody can make
// another. Raises while the company has named no service.
QString DocumentServiceLink(int recordType, const QString& mark);
