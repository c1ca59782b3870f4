// A file that is written as a whole or not at all, for content that comes piece by piece or a message of one's own.
// Else there is WriteWholeFile (files.h).
#pragma once
#include <QIODevice>

// Answers why not; empty: it is written, and also the end has found room. An earlier file stays until then.
[[nodiscard]] QString WhyNotWhole(const QString& file, const std::function<void(QIODevice&)>& write);
