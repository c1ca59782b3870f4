/*
 * Edits the archive settings of the company and saves them on OK. The grid works on settings.kinds
 * directly, while the check box and the years reach settings only in TamamBtnClick, after the
 * right and the question.
 */
#include "module/bulk/screens/deleted/archive_settings_form.h"
#include "module/core/messages/catalogue.h"
#include "module/core/rights/demand_right.h"
#include "platform/ui/loss_question.h"
#include "platform/ui/questions.h"

GRID_FIELDS(TArchivedKind, GRID_FIELD(ProgramAdi, .msg = 36028, .width = 220),
    GRID_FIELD(Aktif, .msg = 36029, .width = 90, .editable = true),
    GRID_FIELD(GunLimiti, .msg = 36030, .width = 90, .editable = true),
    GRID_FIELD(EskiKayitlarSilinsin, .msg = 36032, .width = 200, .editable = true))

TSilinenBelgeAyarFrm::TSilinenBelgeAyarFrm(TComponent* owner)
    : TFormChild(owner, "SilinenBelgeAyarFrm", {.tag = 36027, .width = 680, .height = 300, .catalogue = 1})
{
    cgBelgeTipleri->BindToList(settings.kinds);
    chkSadeceSilen->SetChecked(settings.onlyOwn);
    edtDegisiklikYili->TypeOfField = taInteger;
    // Zero years shows as an empty field.
    edtDegisiklikYili->SetText(settings.changesFor ? QString::number(settings.changesFor) : QString());
}

void TSilinenBelgeAyarFrm::TamamBtnClick(TComponent*)
{
    // With nothing typed the form closes without asking for the right to change.
    if (!typed->Typed())
        return Close();
    DemandRight({1, 988}, poChange);
    const int years = edtDegisiklikYili->AsInteger();
    // Asked only for a new limit other than zero: 5 to 3 asks, 5 to 0 does not. Any answer but yes
    // leaves the form open and nothing saved.
    if (years && years != settings.changesFor
        && ShowMessageDialog(Msg(36061, "Changes older than %1 years are deleted").arg(years), mkYesNoLoss) != mrYes)
        return;
    settings.changesFor = years;
    settings.onlyOwn = chkSadeceSilen->Checked();
    SaveArchiveSettings(settings);
    // Starts the tracking afresh, so that what was just saved no longer counts as typed when the
    // form closes.
    typed->Begin();
    Close();
}
