// Statements that hold a text of a user go through the door of platform/database/reader.h.
#pragma once
#include "module/data/dataset/xkorset.h"

// What this dataset reads from now on. While the program has a transaction open its rows have to be seen, so there the
// statement stays with the program: only texts that IsPlainCondition or IsColumnExpression has passed may come here.
void ReadAsUsers(TXKorSet& set, bool on = true);
