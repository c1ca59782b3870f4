#pragma once
#include <QStringList>

// The numbers of the documents that the tax authority knows as, say, GIB2026000000123, and last the one that such a
// document usually bears. Empty for what is no official number.
QStringList NumbersOfOfficial(const QString& typed);
