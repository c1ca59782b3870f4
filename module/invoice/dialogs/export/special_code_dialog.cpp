/*
 * Gets one number in either of two ways: from a list of four kinds for a sale registered for
 * export, or from a typed code otherwise. The constructor decides this once and hides the controls
 * of the other way; OK leaves the result in EfatOzelKod.
 */
#include "module/invoice/dialogs/export/special_code_dialog.h"
#include "module/invoice/document/document.h"
#include "module/invoice/document/header_record.h"
#include "module/ui/framework/modal.h"

const TPickerDef TfrmEfatOzelKod::Codes{"EFATOZELKODEKR", {{"KOD", "Kod"}, {"ACIKLAMA", "Açıklama"}, {"TIPACK", "Tip"}},
    "E-Fatura Özel/İstisna Tip Rehberi", "TIP<>4"};

TfrmEfatOzelKod::TfrmEfatOzelKod(TComponent* owner, const TGnlFat* document)
    : TKorForm(owner, "frmEfatOzelKod", {.tag = 23681, .width = 780, .height = 120, .catalogue = 1}),
      forExport(!document || document->Ust.Exporttype == ftIhrKayit)
{
    cmbIhrTip->SetStyle(csDropDownList);
    // The order matters, because TamamClick turns the position into the code.
    cmbIhrTip->Items.AddStrings(QStringList{"3065 s.KDV Kanununun 11/1-c md.Kapsamındaki İhraç Kayıtlı Satış",
        "DİİB ve Geçici Kabul Rejimi Kapsamındaki Satışlar",
        "4760 s.ÖTV Kanununun 8/2 Md. Kapsamındaki İhraç Kayıtlı Satış",
        "3065 s. KDV Kanun. 11/1-c Md. ve 4760 s. Ötv Kanun. 8/2. Md. Kap. İhraç Kay. Satış"});
    cmbIhrTip->SetItemIndex(0);
    // Label and control are hidden together, both found by name.
    const QString unused = forExport ? edtOzelKod->Name() : cmbIhrTip->Name();
    for (const QString& part : {unused, QString(LabelNameOf(unused))})
        static_cast<TControl*>(FindComponent(part))->SetVisible(false);
    // The picker button serves the typed code only.
    static_cast<TControl*>(FindComponent("rhbrEfatKod"))->SetVisible(!forExport);
    MakeCancelButton(*Iptal);
}

void TfrmEfatOzelKod::TamamClick(TComponent*)
{
    constexpr int firstExportKind = 701;
    // Positions 0 to 3 give 701 to 704, so the third entry gives 703. Typed text that is no number
    // gives 0, which stands for no code.
    EfatOzelKod = forExport ? firstExportKind + cmbIhrTip->ItemIndex() : edtOzelKod->Text().toInt();
    ModalResult = mrOk;
}
