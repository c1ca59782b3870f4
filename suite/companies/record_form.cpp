#include "suite/companies/record_form.h"
#include "module/core/messages/catalogue.h"
#include "module/ui/framework/status_notice.h"
#include "platform/ui/loss_question.h"
#include "platform/ui/questions.h"
#include <QScopeGuard>
#include <QScopedValueRollback>

TYonetimFrm::TYonetimFrm(TComponent* owner, const char* name, const TFormDef& def) : TFormChild(owner, name, def)
{
    Liste->SaveLayoutEnable = false;
    Liste->OnFocusedChanged = Method(this, &TYonetimFrm::ListFocused);
    Liste->OnCellClick = Method(this, &TYonetimFrm::ListClicked);
}

void TYonetimFrm::Choose(int record)
{
    chosen = record;
    Mark(record);
    ShowRecord(record);
    YapilanSB->SetPanel(0, {});
}

void TYonetimFrm::SaveClick(TComponent*)
{
    Save();
    TellDeed(*YapilanSB, 0, Msg(26098, "Saved."));
}

void TYonetimFrm::Mark(int record)
{
    const QScopedValueRollback inner(marking, true);
    if (record >= 0)
        Liste->FocusGridRow(record);
    marked = Liste->FocusedRecord();
}

void TYonetimFrm::ListFocused(TComponent*)
{
    if (const int wanted = Liste->FocusedRecord(); !marking && wanted != marked)
        GoTo(wanted);
}

// The mark of the list goes back with a refusal; what was typed stays.
void TYonetimFrm::GoTo(int record)
{
    if (record < 0 || record >= Count() || record == chosen)
        return;
    auto back = qScopeGuard([this, before = marked] { Mark(before); });
    const int key = KeyOf(record);  // the list is another one when what was typed is saved
    if (!MayLeave())
        return;
    back.dismiss();
    ChooseKey(key);
}

void TYonetimFrm::ChooseKey(int key)
{
    int record = 0;
    while (record < Count() - 1 && KeyOf(record) != key)
        record++;
    Choose(record);
}

bool TYonetimFrm::MayLeave()
{
    if (!Changed())
        return true;
    const int answer = ShowMessageDialog(Caption() + '\n' + Msg(30166, "Save the changes?"), mkSaveChanges);
    if (answer == mrYes)
        Save();
    return answer != mrCancel;
}

bool TYonetimFrm::DialogKey(uint16_t key, unsigned shift)
{
    if (key == VK_RETURN && !shift && Liste->Focused())  // on to the record
        return SelectNext();
    return TFormChild::DialogKey(key, shift);
}
