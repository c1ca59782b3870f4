// Where more may be delivered than was ordered, a user means what he saw. Of 10 lamps 4 were delivered, and he takes
// the other 6. If somebody else delivers 3 of them meanwhile, he is refused: it would be 13. Had he seen those 3, he
// might take 6 all the same.
#pragma once
#include "module/invoice/document/document.h"
#include "module/invoice/lines/line_list.h"

class TOverDeliveryCheck {
public:
    TOverDeliveryCheck(const TGnlFat& made, TAltFat sources) : fat(made), kind(sources) {}
    void See(const TKalemListesi& sourceLines);  // as their user has loaded them
    void Take(int row, double pieces);           // of one of them; others don't count
    void Check() const;                          // inside the transaction, with the orders locked; raises
private:
    const TGnlFat& fat;
    const TAltFat kind;
    struct TSeen {
        double delivered = 0, taken = 0;
    };
    std::map<int, TSeen> lines;  // of orders, by row
};
