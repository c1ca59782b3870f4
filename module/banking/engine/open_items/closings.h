// Pairs of a debit and a credit, as the database keeps them. Each call is whole or absent.
#pragma once
#include "module/banking/engine/open_items/matching.h"
#include "platform/base/errors.h"

struct EOpenItemsChanged : EKorvanWarning {  // a row is gone, or has less open than it had when it was listed
    using EKorvanWarning::EKorvanWarning;
};

void SaveClosings(const std::vector<TClosingPair>& pairs);  // a pair that exists already grows
void UndoClosingsOf(const TPickedRows& rows);               // every pair in which one of them stands
void UndoClosingsBetween(const TGridKayit& row, const std::vector<int>& others);
