// Texts that break between their words.
#pragma once
#include <QString>

int WrappedLines(const QString& text, int width);  // at least one
