// The general discounts of a document: what it gives by itself, and what becomes of them when its goods change.
#pragma once
#include "module/conditions/conditions.h"
#include <map>

Numbered<bool, 3> DiscountsInUse(const PARAM& prm);

// What its customer gets for these goods: by his condition, where he has one, else by his card.
TIskontolar OfferedDiscounts(const TGnlFat& document, const TKosul* condition);

// The rates of goods that came from no other document, also of such as are still to be typed. What a source had agreed
// is for its goods alone: beside them the others have what was given to them, or what their customer gets.
Numbered<double, 3> RatesWithoutSource(const TGnlFat& document);

// Which of them somebody typed into the documents that these lines were made of: they were agreed for their goods.
std::vector<Numbered<bool, 3>> TypedInSources(const TGnlFat& document, const std::vector<const TGnlKalem*>& lines);
// Where the terms of each day count, the condition gives them anew for all goods, but for those that have agreed ones.
// After the lines, which have their prices by then. In the place of the third may stand what the customer's region
// saves in freight.
void TakeConditionDiscounts(TGnlFat& document, const TKosul& condition);

// What they go by: under no number that of all goods, and under the number of another document that of its goods. What
// was typed counts with them where they came from one document, or are less than before: it stands in the place of
// others.
using TDiscountBases = std::map<QString, TDiscountBase>;
TDiscountBases DiscountBasesOf(const TGnlFat& document, const TDiscountBases& before = {});

// What the condition gave for the goods that there were becomes what it gives for those that there are. Goods of
// another document earn what they do there: the part of an order what that has by now, the others what theirs come to.
void FollowGoods(const TKosul& condition, TGnlFat& document, const TDiscountBases& before, const TDiscountBases& now,
    const Numbered<bool, 3>& which);
