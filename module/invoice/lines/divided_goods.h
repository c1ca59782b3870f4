// What came on one line of an e-invoice may stand on several by now, or the other way round: its supplier is owed what
// he asks for all the same.
#pragma once
#include "module/invoice/lines/line_list.h"
#include <functional>

// Who counts goods anew changes what a piece costs. Who divides or joins them leaves it as it was, which only all of
// their lines tell: where each piece costs the same, they share what was asked for. The answer holds the lines that
// become others by it, by their places. "deleted": received ones that are gone; they leave it once others have their
// goods.
std::map<size_t, TGnlKalem> ShareAmongLines(const TKalemListesi& lines, std::vector<TGnlKalem>& deleted,
    const std::function<bool(const TGnlKalem&)>& hasTypedPrice);
