// What the fields of a currency and its rate do, in every window that has them.
#pragma once
#include "module/banking/rules/accounts/daily_rate.h"
#include "module/ui/controls/edits.h"
#include "module/ui/controls/picker.h"
#include "platform/ui/controls/list.h"

namespace rate_fields {
extern const TPickerDef Currencies;

void SetUp(TRadioGroup& kinds, TKorMaskEdit& day, TKorEdit& currencyName);
void ZeroIfEmpty(TKorEdit& number);

// False: there is none of that number. The user reads it in a message of that kind and stands in the field again.
bool ShowCurrency(TKorEdit& number, TKorEdit& name, int message);
void ShowRate(TKorEdit& field, const TGunlukKur& rate);  // an agreed one may be closed to the user
void NeedNumber(TKorEdit& field, const QString& refusal, int message);
}
