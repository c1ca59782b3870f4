/*
 * Asks for the code of a customer or supplier and returns it once CASABIT is found to have it.
 * Leaving the field and pressing OK both go through CodeKnown, which has ShowName look up the name
 * and puts a message in its place if there is none. Ask does the whole round, from showing the
 * dialog to freeing it.
 */
#include "module/invoice/dialogs/lines/supplier_dialog.h"
#include "module/core/messages/catalogue.h"
#include "module/core/sql/literals.h"
#include "module/data/dataset/xquery.h"

TfrmGridKisit::TfrmGridKisit(TComponent* owner, const QString& proposed)
    : TKorForm(owner, "frmGridKisit", {.width = 440, .height = 140, .border = bsDialog})
{
    static const TPickerDef customers{"CASABIT", {{"CARI_KOD", "#943"}, {"CARI_ISIM", "#1122"}}, "#1804"};
    SetCaption("Kısıt/Arama");
    static_cast<TRehberBtn*>(FindComponent("CariRehberBtn"))->Lookup(customers);
    edtUretKod->SetText(proposed);
    edtUretKod->SelectAll();
    edtUretAd->SetReadOnly(true);
    edtUretAd->TabStop = false;
    btnTamam->Default = btnIptal->Cancel = true;
    btnIptal->ModalResult = mrCancel;
    ShowName();
}

QString TfrmGridKisit::Ask(TComponent* owner, const QString& proposed)
{
    auto* dialog = New<TfrmGridKisit>(owner, proposed);
    const QString code = dialog->ShowModal() == mrOk ? dialog->edtUretKod->Text().trimmed() : QString();
    dialog->Free();
    return code;
}

bool TfrmGridKisit::ShowName()
{
    const QString code = edtUretKod->Text().trimmed();
    TXQuery q;
    const bool found = !code.isEmpty() && q.RecSQL(Sql("Select CARI_ISIM From CASABIT Where CARI_KOD = %1", code));
    edtUretAd->SetText(found ? q.Fields(0).AsString() : QString());
    // An empty field is no error, so OK on it returns the same empty text as a cancelled dialog.
    return found || code.isEmpty();
}

bool TfrmGridKisit::CodeKnown()
{
    if (ShowName())
        return true;
    edtUretAd->SetText(Msg(22602, "There is no such customer or supplier."));
    edtUretKod->SetFocus();
    edtUretKod->SelectAll();
    return false;
}

void TfrmGridKisit::edtUretKodExit(TComponent*)
{
    // Going to the cancel button is not checked, or a wrong code would pull the focus back and
    // keep the user from leaving.
    if (ActiveControl() != btnIptal)
        CodeKnown();
}

void TfrmGridKisit::btnTamamClick(TComponent*)
{
    if (CodeKnown())
        ModalResult = mrOk;
}
