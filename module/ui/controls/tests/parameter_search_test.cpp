/*
 * Types into the parameter search of the component gallery and checks that a choice opens the
 * right page, focuses the control and turns it red for a while. Later steps rely on the form as
 * earlier ones left it.
 */
#include "module/ui/controls/parameter_search.h"
#include "module/ui/gallery/gallery.h"
#include "platform/base/check.h"

int main()
{
    auto* form = TForm::New<TBilesenlerFrm>(nullptr);
    form->Show();
    ProcessMessages();
    auto* search = dynamic_cast<TfrmParamSearchFrame*>(form->pnlParamSearch->Controls().at(0));
    TSmartComboBox& combo = *search->SearchCombo;
    // Taken before anything is typed, to compare with the list once the text is cleared.
    const int all = combo.Items.Count();
    auto* kdv = dynamic_cast<TCheckBox*>(form->FindFormComponent("AlanTS.Kdv"));
    // Starts on the last page, so that finding page 0 open afterwards proves the search switched
    // to it.
    form->Sayfalar->SetActivePageIndex(form->Sayfalar->PageCount() - 1);

    // Words in any order and without their marks; the first one found is taken.
    combo.SetFocus();
    form->Type("dahıl kd");
    CHECK(combo.Items.Text().trimmed() == "KDV dahil" && combo.DroppedDown());
    form->Key(VK_RETURN);
    CHECK(kdv->Focused() && form->Sayfalar->ActivePageIndex() == 0 && combo.Text() == "KDV dahil");
    AdvanceTimers(250);
    CHECK(kdv->Font().Color == clRed);
    AdvanceTimers(2000);
    CHECK(kdv->Font().Color != clRed && !search->Timer1->Enabled());

    CHECK(search->FindControl("i̇sim") || search->FindControl("İsim"));  // the field behind a label
    CHECK(form->ActiveControl()->Name() == "Isim" && !search->FindControl("yok") && !search->FindControl({}));
    combo.SetFocus();
    combo.SelectAll();
    form->Key(VK_DELETE);
    CHECK(combo.Items.Count() == all && all > 5);
    return failures;
}
