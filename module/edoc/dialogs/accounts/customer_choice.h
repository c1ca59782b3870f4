// The card of a received e-document's sender. Cards that are locked for entry never come back.
#pragma once
#include <QString>

enum class TCardChoice {
    First,     // nobody is asked or told
    Ask,       // the user picks among several, and is told when all are locked
    AskOrTell  // ... and also when there is none
};
QString FindCustomersByTaxNumber(const QString& taxNumber, TCardChoice choice);  // empty: none
