// What a waybill line becomes when its goods are counted.
#pragma once

struct TGoods {
    double quantity = 0, free = 0;  // the free ones are a part of the quantity
    bool operator==(const TGoods&) const = default;
};
// Free goods are for whoever gets the whole: what is missing is taken from them first, and they are gone when no more
// came than they were. "counted" is at most what the line holds.
TGoods GoodsAsCounted(const TGoods& line, double counted);
