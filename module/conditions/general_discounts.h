// The general discounts of a document whose goods have changed.
#pragma once
#include "module/conditions/conditions.h"
#include <map>

// What they go by: under no number that of all goods, and of those that came from another document under its number.
using TDiscountBases = std::map<QString, TDiscountBase>;
TDiscountBases DiscountBasesOf(const TGnlFat& document);

// What the condition gave for the goods that there were becomes what it gives for those that there are. Goods of
// another document earn what they do there: the part of an order what that has by now, the others by themselves.
void FollowGoods(
    const TKosul& condition, TGnlFat& document, const TDiscountBases& before, const Numbered<bool, 3>& which);
