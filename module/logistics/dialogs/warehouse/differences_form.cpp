/*
 * Shows the counted lines that still have something left over, and asks whether to go on without
 * it. AcceptDifferences picks the lines, and the read-only grid shows them; OK alone lets the
 * caller continue.
 */
#include "module/logistics/dialogs/warehouse/differences_form.h"
#include "module/ui/framework/modal.h"
#include "platform/ui/questions.h"

TfrmFarkVerenler::TfrmFarkVerenler(TComponent* owner, std::vector<TCountedLine*> lines)
    : TKorForm(owner, "frmFarkVerenler", {.tag = 37309, .width = 980, .height = 420, .catalogue = 1}),
      missing(std::move(lines))
{
    FarkIrskalem->Editable = false;
    // Binds the member, because the parameter has been moved from.
    FarkIrskalem->BindToList(missing);
    BitBtn1->SetKorButtonType(kbtnOk);
    BitBtn1->Default = true;
    BitBtn1->ModalResult = mrOk;
    BitBtn2->SetKorButtonType(kbtnCancel);
    MakeCancelButton(*BitBtn2);
}

bool AcceptDifferences(TComponent* owner, const std::vector<std::unique_ptr<TCountedLine>>& lines)
{
    // Borrowed pointers: the caller's list keeps the lines and must stay unchanged while the
    // dialog is open.
    std::vector<TCountedLine*> missing;
    for (const auto& line : lines)
        if (line->Kalan > 0)
            missing.push_back(line.get());
    return missing.empty() || ShowModalForm<TfrmFarkVerenler>(owner, std::move(missing)) == mrOk;
}
