// Texts between fields and programs. Without a display they stay in this process.
#pragma once
#include <QStringList>
#include <vector>

struct TClipboard {
    static QString AsText();
    static void SetAsText(const QString& text);
    static bool HasText() { return !AsText().isEmpty(); }
    static std::vector<QStringList> Rows();  // as a spreadsheet copies them; empty rows are left out
    static bool HoldsCells();                // more than one
    // The number in a copied cell, without a currency or unit beside it and blanks between its thousands; empty: none.
    static QString NumberIn(const QString& cell);
};
