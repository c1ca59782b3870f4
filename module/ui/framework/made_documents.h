// At the end of a run its user reads what it has made.
#pragma once
#include <QStringList>

void TellMadeDocuments(const QStringList& numbers);  // nothing where none was made
