// Texts between fields and programs. Without a display they stay in this process.
#pragma once
#include <QString>

struct TClipboard {
    static QString AsText();
    static void SetAsText(const QString& text);
    static bool HasText() { return !AsText().isEmpty(); }
};
