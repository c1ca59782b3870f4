// Premiums: whose movements earn them, in which periods, and what their groups of products give.
#include "module/core/messages/catalogue.h"
#include "suite/cards/card_form.h"
#include "suite/cards/card_lookups.h"

// Defines the card of a premium and checks what a plain field definition can't express. The list
// that a customer or product code belongs to depends on a kind chosen in another field, so those
// code fields name no lookup of their own. CheckPremium instead passes the kind to CustomersOf or
// ProductsOf and looks the code up in the list it gets back; a null pointer means that the code is
// not looked up. The kinds are written down twice, as choices in PremiumCards and as numbers in
// these two functions, and both places must change together.
static const TCardLookup* CustomersOf(int kind)
{
    // Kinds 1 to 6 lie one above their index, so 3 gives CustomerCodes[2]. Kind 7, with which a
    // new card starts, has no list.
    return kind == 0 ? &lookups::Customers : kind <= 6 ? &lookups::CustomerCodes[kind - 1] : nullptr;
}

// Gives the list for the kind of a line, or null for kinds 1, 2, 9 and 10, whose codes are
// accepted as typed.
static const TCardLookup* ProductsOf(int kind)
{
    // Kinds 3 to 8 map to indexes 0 to 5, so 5 gives StockCodes[2].
    return kind == 0 ? &lookups::Stocks : kind >= 3 && kind <= 8 ? &lookups::StockCodes[kind - 3] : nullptr;
}

static void CheckPremium(TCardForm& card)
{
    // Only an earlier last day is refused; a premium may begin and end on the same day.
    if (card.Field("BITTARIH").AsDateTime() < card.Field("BASTARIH").AsDateTime())
        card.RefuseValue("BITTARIH", Msg(30700, "Lies before the first day."));
    const QString customers = card.Field("CARIRAPORKODU").AsString();
    // The null test must come first, since CodeExists takes the list by dereferencing the pointer.
    if (const TCardLookup* codes = CustomersOf(card.Field("CARIKISITTIPI").AsInteger());
        codes && !CodeExists(*codes, customers))
        card.RefuseValue("CARIRAPORKODU", Msg(30170, "%1 is not defined.").arg(customers));
    TCardLines& tiers = card.Lines();
    for (int line = 0; line < tiers.Count(); line++) {
        const QString products = tiers.Value(line, "STOKRAPORKODU").toString();
        // Each line has its own kind, so one premium can mix single stocks with groups of them. A
        // missing kind reads as 0 and would be looked up as a stock code; the initial "10" of the
        // column keeps new lines from that.
        if (const TCardLookup* codes = ProductsOf(tiers.Value(line, "KISITTIPI").toInt());
            codes && !CodeExists(*codes, products))
            tiers.Refuse(line, "STOKRAPORKODU", Msg(30170, "%1 is not defined.").arg(products));
    }
}

// The initial kinds, "7" for customers and "10" for products, are ones without a list, so a new
// premium passes the code checks until the user picks a narrower kind.
std::vector<TCardDef> PremiumCards()
{
    using namespace lookups;
    // clang-format off
    return {
        {.program = {1, 989}, .name = "PrimTanimFrm", .title = 30649, .table = "HIZMETPRIMTANIM", .id = "INCKEYNO",
            .keys = {{.column = "PRIMKODU", .label = 40112}},
            .groups = {{0, 0, {
                {.column = "ACIKLAMA", .label = 30196, .chars = 40, .required = true},
                {.column = "TIPI", .label = 30650, .chars = 26, .choices = {{"S", 30652}, {"A", 30651}}, .initial = "S"},
                {.column = "BASTARIH", .label = 30584, .chars = 12, .required = true},
                {.column = "BITTARIH", .label = 30713, .chars = 12, .required = true},
                {.column = "HESAPDONEMI", .label = 30653, .chars = 8, .required = true, .initial = "12"},
                {.column = "FATURASTOKKODU", .label = 30654, .required = true, .lookup = &Stocks}}},
                {0, 40133, {
                {.column = "CARIKISITTIPI", .label = 30655, .choices = {{"0", 30106}, {"1", 30204}, {"2", 30205}, {"3", 30206}, {"4", 30207}, {"5", 30208},
                    {"6", 30209}, {"7", 30685}}, .initial = "7"},
                {.column = "CARIRAPORKODU", .label = 30657, .chars = 26},
                {.column = "MATRAHTURU", .label = 40132, .choices = {{"N", 40136}, {"B", 40135}, {"I", 30658}}, .initial = "N"},
                {.column = "ISKONTOKADEME", .label = 30659, .chars = 8, .most = 6},
                {.column = "DOVIZLI", .label = 30660, .tick = true},
                {.column = "DOVIZTIPI", .label = 30132, .chars = 8, .lookup = &Currencies}}},
                {0, 0, {
                {.column = "FATURAKISIT", .label = 30661, .tick = true},
                {.column = "KISITTOPLAM", .label = 30662, .tick = true},
                {.column = "GRUPSINIRDEGERALINSIN", .label = 30663, .tick = true}}}},
            .usedIn = {{"TBLHIZMETMALIYETMAS", "PRIMKODU"}},
            .check = CheckPremium,
            .lines = {{.table = "HIZMETTUTARKAPSAMEKR", .keys = {"PRIMINCKEYNO"}, .fields = {
                {.column = "MASINCKEYNO", .label = 40131, .chars = 8, .required = true, .once = true, .repeat = true},
                {.column = "USTSINIR", .label = 30664, .chars = 12, .nds = ndstTutar, .once = true},
                {.column = "ISKONTO", .label = 40111, .chars = 10, .nds = ndstOran},
                {.column = "KISITTIPI", .label = 30665, .choices = {{"10", 41234}, {"0", 30174}, {"1", 30289}, {"2", 30304}, {"3", 30219}, {"4", 30220},
                    {"5", 30221}, {"6", 30222}, {"7", 30223}, {"8", 30224}, {"9", 30656}}, .initial = "10", .repeat = true},
                {.column = "STOKRAPORKODU", .label = 30657, .repeat = true},
                {.column = "KOTAVAR", .label = 30666, .chars = 8, .tick = true, .repeat = true},
                {.column = "DEGERTIPI", .label = 30667, .chars = 10, .choices = {{"C", 40132}, {"M", 39728}}, .initial = "C", .repeat = true},
                {.column = "ISKONTOTIP", .label = 30668, .chars = 10, .choices = {{"O", 30871}, {"T", 30828}}, .initial = "O", .repeat = true},
                {.column = "ISKONTOADETBAZINDA", .label = 30669, .chars = 8, .tick = true, .repeat = true},
                {.column = "C_YEDEK1", .label = 30670, .chars = 8, .tick = true, .repeat = true},
                {.column = "OLCUBR", .label = 30229, .choices = {{"0", 30230}, {"1", 30231}, {"2", 30232}}, .initial = "0", .repeat = true},
                {.column = "GRUPHESAPSIFIRLANSIN", .label = 30671, .chars = 8, .tick = true}}}}}};
    // clang-format on
}
