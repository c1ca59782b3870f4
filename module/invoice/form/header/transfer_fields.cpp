#include "module/invoice/form/header/transfer_fields.h"
#include "module/core/accounting/defaults.h"
#include "module/core/messages/catalogue.h"
#include "module/core/settings/shared_params.h"
#include "module/data/cards/customer.h"
#include "module/invoice/document/customer_reads.h"
#include "module/invoice/document/document_rules.h"
#include "module/invoice/document/error_list.h"
#include "module/invoice/document/form_helpers.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/document/numbers/edocument_numbers.h"
#include "module/invoice/document/stage.h"
#include "module/invoice/form/header/header_parts.h"
#include "module/invoice/form/header/document_type.h"
#include "module/invoice/form/header_access.h"
#include "module/invoice/form/kind_groups.h"
#include "module/invoice/params/param_record.h"
#include "platform/base/errors.h"

TTransferFields::TTransferFields(TGnlFatFrm& entry) : TFormPart(entry)
{
    form.TransDepoSube->OnClick = Method(this, &TTransferFields::TransDepoSubeClick);
    form.DCariKodu->OnExit = Method(this, &TTransferFields::DCariKoduExit);
    form.Ebelge->OnExit = Method(this, &TTransferFields::EbelgeExit);
    form.HareketTuru->OnChange = Method(this, &TTransferFields::HareketTuruChange);
    form.TesIlce->OnExit = Method(this, &TTransferFields::DCariKoduExit);
    form.TesIl->OnExit = Method(this, &TTransferFields::DCariKoduExit);
}
void TTransferFields::SetKind(TAltFat kind)
{
    form.AltFat = kind;
    if (GnlFat)
        GnlFat->FAltFat = GnlFat->Ust.FtIrSip = kind;
}

// Inside the branch there is no receiving branch, and the delivery may go to a customer's own shelves.
void TTransferFields::TransDepoSubeClick(TComponent*)
{
    const bool inside = form.TransDepoSube->Checked();
    SetKind(inside ? afLokalDepo : afDepo);
    ApplyControlRight(form.GidDepo, !inside, &form.NFDList);
    form.CariKod->SetEnabled(!inside);  // the account of the other branch
    if (inside)
        form.CariKod->SetText(QString());
    const bool withCustomer = ((inside && GnlPrm->Konsinye == 'E') || GnlPrm->EIRSALIYE) && !OnConsignmentOnly();
    const struct {
        const char* name;
        bool open;
    } pickers[] = {{"CariRehBtn", !inside}, {"DCariKoduReh", withCustomer || !inside}};
    for (const auto& [name, open] : pickers)
        if (auto* picker = dynamic_cast<TRehberBtn*>(form.FindComponent(name)))
            picker->SetEnabled(open);
}

void TTransferFields::DCariKoduExit(TComponent*)
{
    if (!form.DCariKodu || !form.ControlOrderCheck(form.DCariKodu))
        return;
    const QString code = form.DCariKodu->Text().trimmed();
    TUstBilgiler& ust = GnlFat->Ust;
    const bool optional = !GnlPrm->EIRSALIYE || !form.Ebelge || !form.Ebelge->Checked();
    if (code.isEmpty() && optional
        && ((AltFat == afLokalDepo && GnlPrm->Konsinye != 'E') || (AltFat == afAmbarC && ust.CikisYeri != 'F')
            || AltFat == afDepo || AltFat == afAmbarG)) {
        ust.TesCari = TCariMas();
        return;
    }
    TCariMas delivery;
    if (!CariBilgiGetir(code, delivery, *form.Query))
        return form.RefuseField(form.DCariKodu, 9157);
    const TProgramNo program = KindProgram(AltFat);
    if (IsCariKilitli(*form.Query, delivery.Kod, program.module, AltFat, program.program)) {
        HataForm->Ekle(true, 0, 0, THataTip::htAcik, delivery.Kod + ' ' + GetModuleMessageText(1369, 255));
        FocusAndSelect(form.DCariKodu, true);
        Abort();
    }
    const QString before(ust.TesCari.Kod.isEmpty() ? QString(ust.Cari_Kod2) : QString(ust.TesCari.Kod));
    const bool other = delivery.Kod != before;
    ust.TesCari = delivery;
    if (form.ProjeUst && other && !WasOpened(*GnlFat) && (SlipKinds.contains(AltFat) || AltFat == afLokalDepo))
        Put(form.ProjeUst, GetRefProjeKodu({.customer = delivery.Kod}).ProjeKodu);
    if (form.CariAdres)
        form.CariAdres->SetText(delivery.Isim);
    form.RefreshHeaderState();
}

bool TTransferFields::OnConsignmentOnly()
{
    if (!ConsignmentSeries.IsOn())
        return false;
    QStringList series;
    for (form.Query2->RecSQL("Select SERI From EIRSSERI Where Coalesce(C_YEDEK1,'') <> 'E'"); !form.Query2->Eof();
         form.Query2->Next())
        series += form.Query2->Fields(0).AsString();
    return !series.contains(TextOf(form.Numara).left(3));
}

bool TTransferFields::NamesCustomer()
{
    constexpr int onConsignment = 4;  // of HareketTuru
    return ((AltFat == afLokalDepo && GnlPrm->Konsinye == 'E') || GnlPrm->EIRSALIYE)
        && (ChoiceOf(form.HareketTuru) == onConsignment || !OnConsignmentOnly());
}

void TTransferFields::HareketTuruChange(TComponent*)
{
    if (GnlFat && NamesCustomer())
        form.OpenPicker(form.DCariKodu, true);
}

void TTransferFields::EbelgeExit(TComponent*) { FollowEWaybill(); }

void TTransferFields::FollowEWaybill()
{
    if (!DateOf(form.Tarih).isValid())
        return;
    QString official;
    GibNoYilSonuKontrol(TextOf(form.Numara), official, DateOf(form.Tarih));
    if (form.Ebelge->Checked())
        Put(form.Gib_Numara, official);
    else if (TextOf(form.Gib_Numara) == official
        && !form.DocumentType->IsExportWaybill())  // paper takes none from the next e-waybill
        Put(form.Gib_Numara, QString());
}
