/*
 * Lets the user choose a bank account or a bank branch from a table picker. The two account
 * pickers share one helper and differ only in the view they read.
 */
#include "module/banking/dialogs/accounts/bank_pickers.h"
#include "module/core/messages/catalogue.h"

// The lock filter is added to the caller's condition, so no caller can show locked accounts by
// passing its own.
static QString PickBankAccount(const char* view, TTableCondition condition)
{
    const auto row = ShowTablePicker({.table = view,
        .columns = {{"KORHESKODU", "#34010"}, {"KORBANKAISMI", "#34011"}, {"KORSUBEISMI", "#34012"},
            {"BANKAHESNO", "#34013"}, {"IBANNO", "#-4390"}, {"ACIKLAMA", "#731"}, {"DURUMACIK", "#34014"}},
        .restriction = condition.And("KILIT <> 'E'"),
        .caption = Msg(37, 201, "Bank accounts")});
    return row ? row->Key() : QString();
}

QString BankaHesapRehberKisit(TTableCondition Kisit) { return PickBankAccount("BNKHESSABITOTR", std::move(Kisit)); }
QString BankaHesapRehberTumu(TTableCondition Kisit) { return PickBankAccount("BNKHESSABITOTRALL", std::move(Kisit)); }

// Hands back the whole row because a branch is identified together with its bank, and the caller's
// condition is used as it stands.
std::optional<TPickedRow> TCMBSubeRehber(const TTableCondition& Kisit)
{
    return ShowTablePicker({.table = "TCMBSUBESABITOTR",
        .columns = {{"BANKAKODU", "#34015"}, {"BANKAADI", "#34011"}, {"SUBEKODU", "#34016"}, {"SUBEADI", "#34012"},
            {"DURUMACIK", "#34014"}},
        .restriction = Kisit,
        .caption = Msg(37, 130, "Banks and branches")});
}
