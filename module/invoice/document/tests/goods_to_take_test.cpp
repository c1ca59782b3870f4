// Which goods of its waybills an invoice takes that has lines of its own.
#include "module/invoice/document/links/billed/goods_to_take.h"
#include "platform/base/check.h"

// Runs TGoodsToTake over small tables of open waybill rows and compares the pieces it takes, row
// by row, with an expected string. Each case goes through parcels, then lots, then Take, so that
// Take fills only what those two left open. A mismatch is printed and counted in failures, which
// becomes the exit code.
static const TGoodsCode kScrews{"SCREWS", {}}, kNails{"NAILS", {}}, kBox{"BOX", {}};

static void Divided()
{
    const auto row = [](int key, const TGoodsCode& goods, double pieces, int parcel = 0) {
        return TOpenGoods{.key = key, .parcel = parcel, .goods = goods, .pieces = pieces};
    };
    // The parcel field ties rows together: -1 marks the box itself, 2 on its contents is the key
    // of that box row, and 0 is a loose row.
    const std::vector<TOpenGoods> loose{row(1, kScrews, 3), row(2, kScrews, 4)},
        // two boxes, each with two screws and a nail, after loose screws
        boxes{row(1, kScrews, 4), row(2, kBox, 2, -1), row(3, kScrews, 4, 2), row(4, kNails, 2, 2)};
    const struct {
        const char* name;
        const std::vector<TOpenGoods>& open;
        TBilledGoods billed;
        std::map<int, double> lots;
        QString taken;  // pieces by row
    } cases[] = {
        {"the first come first", loose, {{{kScrews, 4}}}, {}, "1:3 2:1"},
        {"no more than came", loose, {{{kScrews, 9}}}, {}, "1:3 2:4"},
        {"nothing that it doesn't bill", loose, {{{kNails, 9}}}, {}, ""},
        {"lots name theirs", loose, {{{kScrews, 4}}}, {{2, 2}}, "1:2 2:2"},
        {"lots beyond what is billed", loose, {{{kScrews, 1}}}, {{2, 2}}, "2:1"},
        {"boxes come as such", boxes, {{{kScrews, 4}, {kNails, 2}}, {{kBox, 2}}}, {}, "2:2 3:4 4:2"},
        {"one of them", boxes, {{{kScrews, 2}, {kNails, 1}}, {{kBox, 1}}}, {}, "2:1 3:2 4:1"},
        {"a box, and loose ones", boxes, {{{kScrews, 5}, {kNails, 1}}, {{kBox, 1}}}, {}, "1:3 2:1 3:2 4:1"},
        {"billed by what they hold", boxes, {{{kScrews, 6}, {kNails, 2}}}, {}, "1:4 2:1 3:2 4:1"},
    };
    for (const auto& each : cases) {
        // The last case bills 6 screws and 2 nails but no box: 4 loose screws go first, then one
        // box for the other 2. Its single nail comes along, and the second nail stays, as another
        // box would bring 2 screws too many.
        TGoodsToTake goods(each.open, each.billed, 2);
        goods.ReserveParcels();
        goods.ReserveLots(each.lots);
        QStringList taken;
        for (const TTakenGoods& part : goods.Take())
            taken += QString("%1:%2").arg(part.row->key).arg(part.pieces);
        if (taken.join(' ') != each.taken) {
            std::printf("%s: %s\n", each.name, qPrintable(taken.join(' ')));
            failures++;
        }
    }
}

int main()
{
    Divided();
    const TOpenGoods withFreeOnes{.pieces = 10, .free = 2};  // which are taken last
    // Of the 10 pieces 8 are not free, so 7 taken include none and 9 include one.
    CHECK((TTakenGoods{&withFreeOnes, 7}.Part().free == 0));
    CHECK((TTakenGoods{&withFreeOnes, 9}.Part().free == 1));
    return failures;
}
