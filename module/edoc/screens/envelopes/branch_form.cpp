/*
 * Asks for a branch and moves the chosen envelopes or e-archive invoices to it. AskNewBranch shows
 * the form modally and returns its flag. Leaving the branch field looks the number up in the
 * table, and the button does the move, sets the flag and closes the form.
 */
#include "module/edoc/screens/envelopes/branch_form.h"
#include "module/core/sql/literals.h"
#include "module/data/dataset/xquery.h"

const TPickerDef TZarfSubeDegistir::Branches{
    "TBLSUBELER", {{"SUBE_KODU", "#3935"}, {"UNVAN", "#3936"}}, "#1111", "SUBE_KODU > -1 AND AKTIF = 'E'"};

static int CaptionOf(TMoved what)
{
    const bool waybills = what == TMoved::SentWaybills || what == TMoved::ReceivedWaybills;
    return what == TMoved::EArchive ? 3814 : waybills ? 5154 : 3778;
}

TZarfSubeDegistir::TZarfSubeDegistir(TComponent* owner, std::vector<int> chosen, TMoved what)
    : TKorForm(owner, "ZarfSubeDegistir", {.tag = CaptionOf(what), .border = bsToolWindow, .catalogue = 1}),
      keys(std::move(chosen)), what(what)
{
    Position = poMainFormCenter;
    txtSube->TypeOfField = taInteger;
    degitir->Default = true;
}

void TZarfSubeDegistir::txtSubeExit(TComponent*)
{
    // An empty field may be left, so the user is not held in it before closing the form.
    if (txtSube->Text().isEmpty())
        return;
    if (!TXQuery().RecSQL(Sql("SELECT SUBE_KODU FROM TBLSUBELER WHERE SUBE_KODU = %1", txtSube->AsInteger())))
        FocusLater(txtSube);
}

void TZarfSubeDegistir::degitirClick(TComponent*)
{
    if (txtSube->Text().isEmpty())
        return FocusLater(txtSube);
    MoveToBranch(keys, what, txtSube->AsInteger());
    // Set only after the move, so a form closed in another way returns false and the caller keeps
    // its list as it is.
    IsUpdateGrid = true;
    ModalResult = mrOk;
}

bool AskNewBranch(TComponent* owner, const std::vector<int>& keys, TMoved what, int program)
{
    // The form is released through Free, and must outlive ShowModal because its flag is read
    // afterwards.
    const std::unique_ptr<TZarfSubeDegistir, void (*)(TZarfSubeDegistir*)> form(
        TBasisKorForm::DilCreate<TZarfSubeDegistir>({.module = 1, .program = program}, owner, keys, what),
        [](TZarfSubeDegistir* shown) { shown->Free(); });
    form->ShowModal();
    return form->IsUpdateGrid;
}
