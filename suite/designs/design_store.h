// The designs of the company, and which of them is meant.
#pragma once
#include <QString>
#include <optional>

struct TStoredDesign {
    int Number = 0;
    QString Name, Text;
};

TStoredDesign DesignByNumber(int number);  // raises when there is none
TStoredDesign DesignByName(int module, const QString& name);
// The first for paper that the branch has for the module; its own come before the common ones.
std::optional<TStoredDesign> UsualDesign(int module);
// The user is asked only where there are several. Nothing: he gave up. Raises when the module has none.
std::optional<TStoredDesign> ChooseDesign(int module);
