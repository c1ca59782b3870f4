// The line that is being changed, and the mark of a corrected document.
#include "module/core/messages/catalogue.h"
#include "module/core/settings/declared_params.h"
#include "module/invoice/document/error_list.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/stage.h"
#include "module/invoice/form/document_locks.h"
#include "module/invoice/form/lines/edited_row.h"
#include "module/invoice/form/entry_form.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/params/param_record.h"
#include "module/ui/framework/user_values.h"
#include "platform/base/errors.h"
#include "platform/base/property_table.h"

PUBLISH(TGnlFatFrm, TFormChild, PROP(TGnlFatFrm, "AktifKalemNo", c.FAktifKalemNo, c.SetAktifKalemNo(PropValue<int>(v))))

// Other code makes a line the active one by its number.
void TGnlFatFrm::SetAktifKalemNo(int index)
{
    FAktifKalemNo = index;
    const TGnlKalem* line = GnlFat->FGnlKalemler.GetKalem(index);
    if (index < 0 || !line || line->IsInParcel() || Locks->IsMadeForBranch())
        return;
    if (!KalemQ->Active()) {
        HataForm->Ekle(true, 0, 0, THataTip::htAcik, "Kalem Nesnesi Hazır Değil, İşlem Yapılmayacaktır!");
        Abort();
    }
    KalemGetir(index, false);
}

// A document that is being typed needs no mark: it is unfinished anyway. The tables keep a finished one as it is until
// it is confirmed again.
void TGnlFatFrm::SetDegistirildi(bool on) { (GnlFat->Ust.Update_Kodu.isNull() ? FDegistirildi : WentOn) = on; }

void TGnlFatFrm::MarkCorrected()
{
    if (WasOpened(*GnlFat))
        SetDegistirildi(true);
}

static const TSpecialParam loadedQuantityOpen{
    "SEVKYUKLEME", "STOKMIKTARDUZELT", 44306, "Lines that came from a loading can change their quantity."};

// What a dispatch has loaded leaves in that quantity.
void TGnlFatFrm::LockDispatchedQuantity(bool forceEditable)
{
    if (!KalemQ->Active() || loadedQuantityOpen.IsOn())
        return;
    const TEditedRow row{*KalemQ};
    const QString dispatch = row.Text("AMBAR_KABULNO");
    bool loaded = false;
    if (!forceEditable && !dispatch.isEmpty()) {
        if (!Miktar || row.IsNew() || (AltFat != afSFat && AltFat != afSIrs))
            return;
        bool isKey = false;
        const int key = dispatch.toInt(&isKey);
        loaded = isKey && Query2->RecSQL("Select INCKEYNO From SEVKTRA Where INCKEYNO = " + QString::number(key));
    }
    for (TTextControl* field : std::initializer_list<TTextControl*>{Miktar, Malfazlasi})
        if (field)
            field->SetReadOnly(loaded);
}

void TGnlFatFrm::IsimEnter(TComponent*) {}

// A name typed over that of the stock card goes with the line.
void TGnlFatFrm::IsimExit(TComponent*)
{
    const QString name = Isim->Text();
    if (!KalemQ->Active() || name == FGnlKalem.MALADI)
        return;
    FGnlKalem.MALADI = name;
    const TEditedRow row{*KalemQ};
    row.Set("EKALAN_NEDEN", "1");
    row.Set("EKALAN", name);
}
