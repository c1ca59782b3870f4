/*
 * Asks for an envelope ID and a zip file in a modal dialog. The file button fills neDosya, leaving
 * that field checks the ending, and Tamam sets mrOk only when both fields are filled and the
 * ending fits.
 */
#include "module/edoc/screens/setup/invoice_file_form.h"
#include "module/core/messages/catalogue.h"
#include "module/ui/framework/modal.h"
#include "platform/ui/dialogs.h"

TFrmInvoiceImport::TFrmInvoiceImport(TComponent* owner)
    : TKorForm(owner, "FrmInvoiceImport", {.border = bsDialog, .catalogue = 1})
{
    SetCaption("Fatura Yükleme");
    Position = poMainFormCenter;
    // The button comes from neDosya's own definition, so it is found by name and wired here.
    static_cast<TRehberBtn*>(FindComponent("sbDosya"))->OnClick = Method(this, &TFrmInvoiceImport::sbDosyaClick);
    MakeCancelButton(*btnIptal);
}

TFrmInvoiceImport* TFrmInvoiceImport::FormOlustur(TComponent* owner)
{
    return DilCreate<TFrmInvoiceImport>({.module = -1, .program = -1}, owner);
}

void TFrmInvoiceImport::sbDosyaClick(TComponent*)
{
    TOpenDialog dialog(this);
    dialog.Title = "Fatura Dosyası Aç";
    dialog.Filter = "Zip Dosyası|*.zip";
    dialog.Options = {ofFileMustExist, ofPathMustExist, ofHideReadOnly};
    if (dialog.Execute())
        neDosya->SetText(dialog.FileName);
}

static bool IsZipName(const QString& file) { return file.endsWith("zip") || file.endsWith("ZIP"); }

void TFrmInvoiceImport::neDosyaExit(TComponent*)
{
    // Going to btnIptal skips the check; otherwise a wrong name would pull the focus back and
    // hinder cancelling.
    if (ActiveControl() == btnIptal || IsZipName(neDosya->Text()))
        return;
    ShowMessageDialog("Dosya uzantısı zip olmalıdır.", mkNotice);
    FocusLater(neDosya);
}

void TFrmInvoiceImport::btnTamamClick(TComponent*)
{
    // The first blank field gets the focus, and spaces alone count as blank.
    for (TKorEdit* field : {neAd.get(), neDosya.get()})
        if (field->Text().trimmed().isEmpty())
            return FocusLater(field);
    if (IsZipName(neDosya->Text()))
        ModalResult = mrOk;
}
