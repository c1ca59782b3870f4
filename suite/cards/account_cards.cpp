// Accounts that the ledger takes in the place of the company's: by special code 2, and those of the stocks themselves.
#include "suite/cards/card_form.h"
#include "suite/cards/card_lookups.h"

// Each field made here takes its codes from Accounts, whose condition AGM = 'M' limits the rows
// that count. The field keeps a pointer to the lookup, so that must outlive the card definitions,
// as a constant at namespace level does.
static TCardField AccountField(const char* column, int label)
{
    return {.column = column, .label = label, .lookup = &lookups::Accounts};
}

// clang-format off
static std::vector<TCardGroup> AccountsOfDiscounts()
{
    // Both groups use the labels 42202 to 42206 for their five columns, so only the titles 42201
    // and 42207 tell a user which set he fills in.
    return {{0, 42201, {AccountField("VERISK_HES_KOD_1", 42202), AccountField("VERISK_HES_KOD_2", 42203), AccountField("VERISK_HES_KOD_3", 42204),
                AccountField("VERISK_HES_KOD_4", 42205), AccountField("VERISK_HES_KOD_5", 42206)}},
        {0, 42207, {AccountField("ALIS_HES_KOD_1", 42202), AccountField("ALIS_HES_KOD_2", 42203), AccountField("ALIS_HES_KOD_3", 42204),
                AccountField("ALIS_HES_KOD_4", 42205), AccountField("ALIS_HES_KOD_5", 42206)}}};
}

// In the order of the company's rates.
static std::vector<TCardGroup> AccountsOfVat()
{
    // Each entry is a title with its seven columns. The place of a column in its row is the number
    // of the rate, so the columns must keep this order.
    static constexpr std::pair<int, std::array<const char*, 7>> kinds[] = {
        {42189, {"HESAP_KDV_1", "HESAP_KDV_2", "HESAP_KDV_3", "HESAP_KDV_4", "HESAP_KDV_5", "HESAP_KDV_6", "HESAP_KDV_7"}},
        {42190, {"IND_KDV_1", "IND_KDV_2", "IND_KDV_3", "IND_KDV_4", "IND_KDV_5", "IND_KDV_6", "IND_KDV_7"}},
        {42191, {"IADE_IND_KDV_1", "IADE_IND_KDV_2", "IADE_IND_KDV_3", "IADE_IND_KDV_4", "IADE_IND_KDV_5", "IADE_IND_KDV_6", "IADE_IND_KDV_7"}},
        {42192, {"ODE_KDV_1", "ODE_KDV_2", "ODE_KDV_3", "ODE_KDV_4", "ODE_KDV_5", "ODE_KDV_6", "ODE_KDV_7"}}};
    std::vector<TCardGroup> groups;
    for (const auto& [title, columns] : kinds) {
        TCardGroup& group = groups.emplace_back(TCardGroup{0, title, {}});
        // The label follows the rate: column 0 gets 42211 and column 6 gets 42217, the same in all
        // four groups. The bound must match the size of the arrays; a row with fewer names would
        // leave null pointers as columns.
        for (int rate = 0; rate < 7; rate++)
            group.fields.push_back(AccountField(columns[size_t(rate)], 42211 + rate));
    }
    return groups;
}

std::vector<TCardDef> AccountCards()
{
    using namespace lookups;
    // The first two cards are keyed by the same column of six characters and let branches follow
    // the head office. The third has nothing but its key, yet needs the one empty group: HasPages
    // reads groups.back(), which an empty vector doesn't have. That group's page 0 also means that
    // the records are listed with the card.
    return {
        {.program = {12, 992}, .name = "IskontoHesapFrm", .title = 42200, .table = "FATUISK", .branchesFollow = true,
            .keys = {{.column = "OZELKOD2DEGERI", .label = 42210, .chars = 6}},
            .groups = AccountsOfDiscounts()},
        {.program = {12, 993}, .name = "KdvHesapFrm", .title = 42208, .table = "OZELKOD2KDVHESAP", .branchesFollow = true,
            .keys = {{.column = "OZELKOD2DEGERI", .label = 42210, .chars = 6}},
            .groups = AccountsOfVat()},
        {.program = {12, 994}, .name = "StokHesapFrm", .title = 42209, .table = "STOKHESDEG",
            .keys = {{.column = "HESAPKODU", .label = 30129, .lookup = &Accounts}},
            .groups = {{}}}};
}
// clang-format on
