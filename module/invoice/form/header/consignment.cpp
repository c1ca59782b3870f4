// Transfers and slips whose goods go to a customer: on consignment, or with an e-waybill.
#include "module/core/settings/shared_params.h"
#include "module/invoice/document/numbers/edocument_numbers.h"
#include "module/invoice/form/entry_form.h"
#include "module/invoice/form/header_access.h"
#include "module/invoice/params/param_record.h"

bool TGnlFatFrm::CheckConsignmentSeries()
{
    if (!ConsignmentSeries.IsOn())
        return false;
    QStringList series;
    for (Query2->RecSQL("Select SERI From EIRSSERI Where Coalesce(C_YEDEK1,'') <> 'E'"); !Query2->Eof(); Query2->Next())
        series += Query2->Fields(0).AsString();
    return !series.contains(TextOf(Numara).left(3));
}

bool TGnlFatFrm::NamesSecondCustomer()
{
    constexpr int onConsignment = 4;  // of HareketTuru
    return ((AltFat == afLokalDepo && GnlPrm->Konsinye == 'E') || GnlPrm->EIRSALIYE)
        && (ChoiceOf(HareketTuru) == onConsignment || !CheckConsignmentSeries());
}

void TGnlFatFrm::HareketTuruChange(TComponent*)
{
    if (GnlFat && NamesSecondCustomer())
        OpenPicker(DCariKodu, true);
}

void TGnlFatFrm::EbelgeExit(TComponent*)
{
    if (!DateOf(Tarih).isValid())
        return;
    QString official;
    GibNoYilSonuKontrol(TextOf(Numara), official, DateOf(Tarih));
    if (Ebelge->Checked())
        Put(Gib_Numara, official);
    else if (TextOf(Gib_Numara) == official && !IsExportWaybill())  // paper takes none from the next e-waybill
        Put(Gib_Numara, QString());
}
