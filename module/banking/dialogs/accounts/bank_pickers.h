// Pickers of the company's bank accounts and of the branches of all banks.
#pragma once
#include "module/ui/controls/table_picker.h"

// The code of an account that is not locked; empty: none was chosen.
QString BankaHesapRehberKisit(TTableCondition Kisit = {});                    // of this branch
QString BankaHesapRehberTumu(TTableCondition Kisit = {});                     // of all branches
std::optional<TPickedRow> TCMBSubeRehber(const TTableCondition& Kisit = {});  // BANKAKODU, BANKAADI, SUBEKODU, SUBEADI
