// Ledger account codes: "120-01-001" where the company's levels have 3, 2 and 3 characters.
#pragma once
#include <QStringList>

bool FormatAccountCode(QString& Kod);  // "12001001" becomes "120-01-001"; false: no code of the chart's form
QStringList MissingAccounts(const QStringList& Kodlar);  // those that take no postings, in one read
