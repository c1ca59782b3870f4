#pragma once
#include <QString>

QString WholeSeriesNumber(const QString& typed);  // M16 is M00000000000016; empty for what is no series and its number
// Of a document that is to be made: official series have three letters. Any other number is filled up with zeros.
QString NewNumber(const QString& typed);
