// Windows-1254, the single-byte code page in which the suite's older services exchange Turkish text.
#pragma once
#include <QString>

const QString& AnsiCharacters();         // all 256, by their codes
QByteArray ToAnsi(const QString& text);  // "?" for a character that it lacks
QString FromAnsi(const QByteArray& bytes);
