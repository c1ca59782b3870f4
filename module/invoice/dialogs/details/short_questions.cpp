/*
 * Two modal questions whose answer counts only if ModalResult is mrOk: a description, copied to
 * Description on OK, and the code of a payment plan, looked up in CAODEMAS before the window
 * closes. OdemeKoduSor wraps the second in one call.
 */
#include "module/invoice/dialogs/details/short_questions.h"
#include "module/core/sql/literals.h"
#include "module/data/dataset/xquery.h"
#include "module/ui/framework/modal.h"
#include "module/ui/links/label_link.h"

// --- a description

TfrmDescription::TfrmDescription(TComponent* owner)
    : TKorForm(owner, "frmDescription", {.tag = 509, .width = 500, .height = 110, .catalogue = 1})
{
    // The field is filled on showing, so a caller can still set Description after construction.
    OnShow = Method(this, &TfrmDescription::ShowDescription);
    MakeCancelButton(*btnIptal);
}

void TfrmDescription::btnOkClick(TComponent*)
{
    if (DescriptionRequired && edtDescription->Text().isEmpty())
        return FocusLater(edtDescription);
    Description = edtDescription->Text();
    ModalResult = mrOk;
}

// --- a payment plan

const TPickerDef TOdemeKoduOku::Plans{"CAODEMAS", {{"ODEKOD", "#23684"}, {"ACIKLAMA", "#509"}}, "#23685"};

TOdemeKoduOku::TOdemeKoduOku(TComponent* owner)
    : TKorForm(owner, "OdemeKoduOku", {.tag = 23683, .width = 340, .height = 110, .catalogue = 1})
{
    LinkLabelOf(*OdemeKodu, {5, 86}, "ODEKOD");
    MakeCancelButton(*btnIptal);
}

void TOdemeKoduOku::TakeCode(TComponent*)
{
    // An empty code is accepted without a lookup; OdemeKoduSor then returns the same empty text as
    // after a cancel. An unknown code keeps the window open.
    if (!Code().isEmpty() && !TXQuery().RecSQL(Sql("SELECT ODEKOD FROM CAODEMAS WHERE ODEKOD = %1", Code())))
        return FocusLater(OdemeKodu);
    ModalResult = mrOk;
}

QString OdemeKoduSor(TComponent* owner)
{
    const auto dialog = NewDialog<TOdemeKoduOku>(owner);
    return dialog->ShowModal() == mrOk ? dialog->Code() : QString();
}
