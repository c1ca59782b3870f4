// What holds for a stock from a day on: what is agreed with a customer, and special prices.
#include "module/core/messages/catalogue.h"
#include "suite/cards/card_form.h"

static void CheckCustomerOrStock(TCardForm& card)
{
    if (card.Field("CARI_KOD").IsNull() && card.Field("STOK_KODU").IsNull())
        card.RefuseValue("CARI_KOD", Msg(22, 167, "Must not be empty"));
}

static void CheckSpecialPrice(TCardForm& card)
{
    if (const QString side = card.Field("A_S").AsString(); side != "A" && side != "S")
        card.RefuseValue("A_S", Msg(-9502, "This value is not valid: %1").arg(side));
    if (!card.Field("BITTAR").IsNull() && card.Field("BITTAR").AsDateTime() < card.Field("BASTAR").AsDateTime())
        card.RefuseValue("BITTAR", Msg(30700, "Lies before the first day."));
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
            .check = CheckCustomerOrStock},
        {.program = {4, 993}, .name = "OzelFiyatFrm", .title = 30711, .table = "ESNOZFIY",
            .keys = {{.column = "STOK_KODU", .label = 30174, .lookup = &Stocks}, {.column = "A_S", .label = 30712, .chars = 4},
                {.column = "FIYATGRUBU", .label = 30139, .lookup = &PriceGroups}, {.column = "BASTAR", .label = 30584}},
            .groups = {{0, 0, {
                {.column = "BITTAR", .label = 30713},
                {.column = "FIYATDOVIZTIPI", .label = 30132, .lookup = &Currencies, .initial = "0"},
                {.column = "FIYAT1", .label = 30714, .chars = 12, .nds = ndstFiyat, .required = true},
                {.column = "FIYAT2", .label = 30715, .chars = 12, .nds = ndstFiyat},
                {.column = "FIYAT3", .label = 30716, .chars = 12, .nds = ndstFiyat},
                {.column = "FIYAT4", .label = 30717, .chars = 12, .nds = ndstFiyat}}}},
            .check = CheckSpecialPrice}};
    // clang-format on
}
