// Undoes pairs of a debit and a credit. Each call is whole or absent.
#pragma once
#include "module/banking/engine/open_items/matching.h"

void UndoClosingsOf(const TPickedRows& rows);  // every pair in which one of them stands
void UndoClosingsBetween(const TGridKayit& row, const std::vector<int>& others);
