// Ledger account codes: "120-01-001" where the company's levels have 3, 2 and 3 characters.
#pragma once
#include "module/core/sql/questions.h"
#include <QStringList>

bool FormatAccountCode(QString& Kod);  // "12001001" becomes "120-01-001"; false: no code of the chart's form
TQuestion<QStringList> MissingAccountsQuestion(const QStringList& Kodlar);  // those that take no postings
QStringList MissingAccounts(const QStringList& Kodlar);
