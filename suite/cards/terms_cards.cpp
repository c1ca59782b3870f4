// What is agreed with a customer on a stock, from a day on.
#include "module/core/messages/catalogue.h"
#include "suite/cards/card_form.h"

static void CheckCustomerOrStock(TCardForm& card)
{
    if (card.Field("CARI_KOD").IsNull() && card.Field("STOK_KODU").IsNull())
        card.RefuseValue("CARI_KOD", Msg(22, 167, "Must not be empty"));
}

std::vector<TCardDef> TermsCards()
{
    using namespace lookups;
    // clang-format off
    return {
        {.program = {5, 990}, .name = "CariStokFrm", .title = 30590, .table = "CARISTOK",
            .keys = {{.column = "CARI_KOD", .label = 30106, .optional = true, .lookup = &Customers},
                {.column = "STOK_KODU", .label = 30174, .optional = true, .lookup = &Stocks},
                {.column = "YAPKOD", .label = 30589, .optional = true, .lookup = &Variants},
                {.column = "BASTAR", .label = 30584}},
            .groups = {{0, 0, {
                {.column = "SATISKDVORANI", .label = 30268, .chars = 12, .nds = ndstOran, .most = 100},
                {.column = "ALISKDVORANI", .label = 30269, .chars = 12, .nds = ndstOran, .most = 100},
                {.column = "FAZTESORAN", .label = 30591, .chars = 12, .nds = ndstOran, .most = 100},
                {.column = "NAKLIYE_SURESI", .label = 30592, .chars = 12},
                {.column = "CARISTOK_KODU", .label = 30593},
                {.column = "CARISTOKISMI", .label = 30594, .chars = 40},
                {.column = "YEDEK2", .label = 30595, .tick = true},
                {.column = "KILIT", .label = 30161, .tick = true}}}},
            .check = CheckCustomerOrStock}};
    // clang-format on
}
