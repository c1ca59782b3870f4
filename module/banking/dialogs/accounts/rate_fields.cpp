/*
 * Gives the fields of a currency and its rate the same behaviour in whichever window owns them. A
 * window calls SetUp once when it is built, then the other helpers from its own enter and exit
 * handlers. The two checks share Refuse, which shows the reason and sends the user back to the
 * field.
 */
#include "module/banking/dialogs/accounts/rate_fields.h"
#include "module/core/format/dates.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/literals.h"
#include "module/data/dataset/xquery.h"
#include "platform/ui/form.h"
#include "platform/ui/questions.h"

namespace rate_fields {
const TPickerDef Currencies{"KUR", {{"SIRA", "#34020"}, {"ISIM", "#-201"}, {"BIRIM", "#-202"}}, "#-200"};

void SetUp(TRadioGroup& kinds, TKorMaskEdit& day, TKorEdit& currencyName)
{
    kinds.Items.AddStrings({Msg(100, 368, "Buying"), Msg(100, 370, "Selling"), Msg(100, 372, "Eff. buying"),
        Msg(100, 374, "Eff. selling")});
    kinds.SetColumns(4);
    day.SetEditMask(GetDateEditMask());
    currencyName.SetReadOnly(true);
    currencyName.TabStop = false;
}

void ZeroIfEmpty(TKorEdit& number)
{
    if (number.Text().trimmed().isEmpty())
        number.SetText("0");
}

static void Refuse(TKorEdit& field, const QString& reason, int message)
{
    ShowMessageDialog(reason, message);
    // The focus is set later because the checks run while the field is being left.
    field.Form()->FocusLater(&field);
}

bool ShowCurrency(TKorEdit& number, TKorEdit& name, int message)
{
    TXQuery currency;
    const bool known = currency.RecSQL(Sql("Select ISIM From KUR Where SIRA = %1", number.AsInteger()));
    if (known)
        name.SetText(currency.Fields(0).AsString());
    else
        Refuse(number, Msg(-209, "There is no currency of this number"), message);
    return known;
}

void ShowRate(TKorEdit& field, const TGunlukKur& rate)
{
    // A rate below zero is shown as 0.
    field.SetFloat(std::max(rate.Kur, 0.0));
    // Only an agreed rate can be closed, and only while CARIKUR_DEGIS is on.
    field.SetEnabled(!rate.CariOzel || !GetCachedParamQuery(PRM_CARI)->IsOn("CARIKUR_DEGIS"));
}

void NeedNumber(TKorEdit& field, const QString& refusal, int message)
{
    // An empty field passes here, so whoever confirms the window must still check for a missing
    // value.
    if (!field.Text().trimmed().isEmpty() && !IsFloatText(field.Text()))
        Refuse(field, refusal, message);
}
}
