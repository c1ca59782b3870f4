// Which waybills a clerk is offered for an invoice that names none, and which of them are ticked.
#include "module/invoice/document/links/same_goods.h"
#include "platform/base/check.h"

// Runs a table of cases through HoldingSameGoods, which gets the billed quantities by stock code,
// the invoice's day and the open waybills, and returns those worth offering, some of them chosen.
// Paper builds one such waybill, dated in December 2026, with the same text as number and official
// number. The result is flattened to text such as "A* B", where a star marks a chosen one, and
// compared with the expected text. Order therefore counts as much as content.
static TOtherPaper Paper(const char* number, int day, TPiecesByStock goods)
{
    return {.number = number, .official = number, .day = QDate(2026, 12, day).startOfDay(), .goods = std::move(goods)};
}

int main()
{
    const TPiecesByStock ten{{"LAMP", 10}};
    // Waybills that together make up the billed goods are ticked: of 5, 4 and 6 lamps the last two
    // give 10. Of several equal ones the nearest to the invoice's day is taken. The tenths need a
    // tolerance, as 0.1 + 0.2 is not exactly 0.3 in binary.
    const struct {
        const char* what;
        TPiecesByStock billed;
        std::vector<TOtherPaper> open;
        const char* offered;  // with a star: ticked
        // Set, it makes ticking stricter: 9 lamps billed against 10 delivered are offered without
        // a star, and two equal matches leave both unticked.
        bool alone = false;
    } cases[] = {
        {"nothing waits", ten, {}, ""},
        {"other goods wait", ten, {Paper("A", 1, {{"DESK", 10}})}, ""},
        {"the same, weeks before", ten, {Paper("A", 1, ten)}, "A*"},
        {"a later one has others as well", ten, {Paper("A", 29, ten), Paper("B", 30, {{"LAMP", 5}})}, "A* B"},
        {"the same each week: the nearest", ten, {Paper("A", 15, ten), Paper("B", 28, ten), Paper("C", 31, ten)},
            "A B C*"},
        {"one came short", ten, {Paper("A", 1, {{"LAMP", 9}})}, "A*"},
        {"a part is billed", {{"LAMP", 8}}, {Paper("A", 1, ten)}, "A*"},
        {"cables came without one", {{"CABLE", 5}, {"LAMP", 10}}, {Paper("A", 1, ten), Paper("B", 2, {{"LAMP", 3}})},
            "A* B"},
        {"two of three deliveries", ten,
            {Paper("A", 1, {{"LAMP", 5}}), Paper("B", 2, {{"LAMP", 4}}), Paper("C", 3, {{"LAMP", 6}})}, "A B* C*"},
        {"with other goods between them", {{"DESK", 1}, {"LAMP", 10}},
            {Paper("A", 1, {{"LAMP", 4}}), Paper("B", 2, {{"CHAIR", 1}, {"LAMP", 2}}),
                Paper("C", 3, {{"DESK", 1}, {"LAMP", 6}})},
            "A* B C*"},
        {"nobody can tell", ten, {Paper("A", 1, {{"LAMP", 9}}), Paper("B", 2, {{"LAMP", 8}})}, "A B"},
        {"tenths add up", {{"CLOTH", 0.3}}, {Paper("A", 1, {{"CLOTH", 0.1}}), Paper("B", 2, {{"CLOTH", 0.2}})},
            "A* B*"},
        {"an invoice on paper", ten, {Paper("A", 30, ten)}, "A*", true},
        {"of which one came short", {{"LAMP", 9}}, {Paper("A", 30, ten)}, "A", true},
        {"of which a parcel came", {{"LAMP", 4}}, {Paper("A", 30, ten)}, "A", true},
        {"of all, and one of which they may be a parcel", ten, {Paper("A", 29, {{"LAMP", 20}}), Paper("B", 30, ten)},
            "B*", true},
        {"with goods that came without a waybill", ten, {Paper("A", 30, {{"DESK", 1}, {"LAMP", 10}})}, "A", true},
        {"for many other goods", ten, {Paper("A", 30, {{"DESK", 1}, {"LAMP", 100}})}, "", true},
        {"the same each time", ten, {Paper("A", 28, ten), Paper("B", 30, ten)}, "A B", true},
        {"two invoices for them", ten, {Paper("A", 28, {{"LAMP", 4}}), Paper("B", 30, {{"LAMP", 6}})}, "A* B*", true},
    };
    // Taken by value because cases is const and the loop below has to write mayStandAlone into the
    // papers.
    for (auto [what, billed, open, offered, alone] : cases) {
        for (TOtherPaper& each : open)
            each.mayStandAlone = alone;
        QStringList found;
        for (const TOtherPaper& each : HoldingSameGoods(billed, QDate(2026, 12, 31).startOfDay(), open))
            found += each.number + (each.chosen ? "*" : "");
        if (found.join(' ') != offered)
            std::printf("%s: %s instead of %s\n", what, qPrintable(found.join(' ')), offered), failures++;
    }
    return failures;
}
