// Where money lies: banks with their branches, the company's accounts there, and its cash registers.
#include "module/core/format/iban.h"
#include "module/core/messages/catalogue.h"
#include "suite/cards/card_form.h"
#include <QRegularExpression>

// Banks print the number in groups of four. Those of other countries pass as they are.
static void CheckIban(TCardForm& card)
{
    static const QRegularExpression turkish("^TR\\d{8}[0-9A-Z]{16}$");
    TField& field = card.Field("IBANNO");
    if (!card.Changed("IBANNO") || field.AsString().isEmpty())
        return;
    const QString iban = field.AsString().remove(' ').toUpper();
    if (iban.startsWith("TR") && !(iban.contains(turkish) && IBANCheckDigitsFit(iban)))
        card.RefuseValue("IBANNO", Msg(30519, "Is not a valid IBAN."));
    field.Set(iban);
}

static void CheckCashRegister(TCardForm& card)
{
    if (card.Field("DOVIZLI").AsString() == "E" && !card.Field("DOVIZTIPI").AsInteger())
        card.RefuseValue("DOVIZTIPI", Msg(22, 167, "Must not be empty"));
}

std::vector<TCardDef> MoneyCards()
{
    using namespace lookups;
    // clang-format off
    return {
        {.program = Banks.program, .name = "BankaFrm", .title = 30500, .table = Banks.table,
            .keys = {{.column = "BANKAKODU", .label = 30504}},
            .groups = {{0, 0, {{.column = "BANKAADI", .label = 30505, .chars = 40, .required = true}}}},
            .usedIn = {{"TCMBSUBESABIT", "BANKAKODU"}, {"TBLBNKHESSABIT", "TCMBBANKAKODU"}, {"TBLCABNKSABIT", "BANKAKODU"}}},
        {.program = BankBranches.program, .name = "BankaSubeFrm", .title = 30501, .table = BankBranches.table,
            .keys = {{.column = "BANKAKODU", .label = 30504, .lookup = &Banks}, {.column = "SUBEKODU", .label = 30506}},
            .groups = {{0, 0, {
                {.column = "SUBEADI", .label = 30507, .chars = 40, .required = true},
                {.column = "SEHIRADI", .label = 30110},
                {.column = "ULKEADI", .label = 30508},
                {.column = "SWIFTCODE", .label = 30509},
                {.column = "DURUM", .label = 30510, .choices = {{"0", 539}, {"1", 538}}, .initial = "0"}}}},
            .usedIn = {{"TBLBNKHESSABIT", "TCMBBANKAKODU TCMBSUBEKODU"}, {"TBLCABNKSABIT", "BANKAKODU SUBEKODU"}}},
        {.program = BankAccounts.program, .name = "BankaHesapFrm", .title = 30502, .table = BankAccounts.table,
            .ofBranch = true, .codesOfCompany = true,
            .keys = {{.column = "KORHESKODU", .label = 30197, .linkName = BankAccounts.control}},
            .groups = {{0, 0, {
                {.column = "ACIKLAMA", .label = 30196, .chars = 40, .required = true},
                {.column = "HESAPTIPI", .label = 30247, .choices = {{"0", 30511}, {"1", 30512}, {"7", 30513},
                    {"14", 30514}, {"19", 30515}}, .initial = "0"},
                {.column = "DOVIZTIPI", .label = 30132, .lookup = &Currencies, .initial = "0"},
                {.column = "KORMUHKODU", .label = 30129, .required = true, .lookup = &Accounts}}},
                {0, 30516, {
                {.column = "TCMBBANKAKODU", .label = 30504, .required = true, .lookup = &Banks},
                {.column = "TCMBSUBEKODU", .label = 30506, .lookup = &BankBranches, .groupField = "TCMBBANKAKODU"},
                {.column = "BANKAHESNO", .label = 30517},
                {.column = "IBANNO", .label = 30518, .chars = 34},
                {.column = "BANKAMUSTERINO", .label = 30520}}},
                {0, 0, {
                {.column = "DURUM", .label = 30510, .choices = {{"0", 539}, {"1", 538}}, .initial = "0"},
                {.column = "KILIT", .label = 30161, .tick = true}}}},
            .usedIn = {{"TBLBNKHESTRA", "KORHESKODU"}, {"TBLBNKLOGTRA", "KORHESKODU"}, {"TBLKRTSOZMAS", "BANKAKORHESKODU"},
                {"TBLKRTMAS", "KORBANKAKODU"}},
            .check = CheckIban},
        {.program = CashRegisters.program, .name = "KasaTanimFrm", .title = 30503, .table = CashRegisters.table,
            .ofBranch = true,
            .keys = {{.column = "KSMAS_KOD", .label = 30197, .linkName = CashRegisters.control}},
            .groups = {{0, 0, {
                {.column = "KSMAS_NAME", .label = 30196, .chars = 40, .required = true},
                {.column = "MUH_KOD", .label = 30129, .required = true, .lookup = &Accounts},
                {.column = "DOVIZLI", .label = 30521, .tick = true},
                {.column = "DOVIZTIPI", .label = 30132, .lookup = &Currencies, .initial = "0"}}},
                {0, 30154, {
                {.column = "KONTROLTURU", .label = 30522, .choices = {{"H", 30523}, {"E", 30524}, {"L", 30525},
                    {"G", 30526}}, .initial = "H"},
                {.column = "GELIRLIMTUTAR", .label = 30527, .nds = ndstTutar},
                {.column = "GIDERLIMTUTAR", .label = 30528, .nds = ndstTutar},
                {.column = "KONTROLPOLITIKA", .label = 30215, .choices = {{"U", 4008}, {"D", 30199}}, .initial = "U"}}}},
            .usedIn = {{"TBLKASA", "KSMAS_KOD"}, {"TBLFATUIRS", "KS_KODU"}, {"TBLSIPAMAS", "KS_KODU"},
                {"TBLTEKLIFMAS", "KS_KODU"}, {"TBLMUSTAHSI", "KASA_KODU"}, {"TBLTAHSILAT", "KASA_KOD"},
                {"TBLODEME", "KASA_KOD"}},
            .check = CheckCashRegister}};
    // clang-format on
}
