// Switches of the header that follow from its customer, number and date.
#include "module/data/cards/customer.h"
#include "module/edoc/dialogs/accounts/account_form.h"
#include "module/invoice/document/stage.h"
#include "module/invoice/form/header/customer_fields.h"
#include "module/invoice/form/header/document_choice.h"
#include "module/invoice/form/header/document_type.h"
#include "module/ui/framework/modal.h"
#include "module/invoice/document/checks/document_checks.h"
#include "module/invoice/document/document_rules.h"
#include "module/invoice/document/form_helpers.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/links/edocument_records.h"
#include "module/invoice/form/document_edit.h"
#include "module/invoice/form/entry_form.h"
#include "module/invoice/form/header/official_number.h"
#include "module/invoice/form/header_access.h"
#include "module/invoice/form/kind_groups.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/params/param_record.h"

static void RefreshEWaybillSwitch(TGnlFatFrm& form)
{
    const TUstBilgiler& header = form.GnlFat->Ust;
    const bool isNew = !WasOpened(*form.GnlFat), slip = form.AltFat == afAmbarC;
    const bool sent = IsEIrsaliyeRecord(header.FatIrs_No, header.Cari.Kod, form.AltFat,
        slip ? QString(header.CikisYeri) : QString(), header.TesCari.Kod);
    constexpr int draft = 1;  // of its envelope
    const bool open = form.FEnable
        && (!sent || (form.AltFat == afSIrs && GetEfatZarfDurum(header.FatIrs_No, afSIrs) != draft));
    ApplyControlRight(form.Ebelge, open, &form.NFDList);
    if (open && isNew)  // an export goes out as its e-invoice
        form.Ebelge->SetChecked(form.AltFat == afSIrs ? !form.DocumentType->IsExportWaybill()
                                                      : !header.TesCari.Kod.isEmpty() || !header.Cari_Kod2.isEmpty());
    if (slip && isNew && !IsBeingMadeOf(*form.GnlFat, Origin::Orders)) {  // a slip to a customer needs no second one
        ApplyControlRight(form.DCariKodu, header.CikisYeri != 'F', &form.NFDList);
        form.OpenPicker(form.DCariKodu, header.CikisYeri != 'F');
    }
}

static bool HasInvoiceSeries(const TGnlFatFrm& form, bool archive)
{
    return IsEfatSeri(*form.GnlPrm, TextOf(form.Numara), nullptr, archive, false, false, false);
}

// An invoice of the wholesale market is sold as an e-invoice or an e-archive invoice only.
static bool MayBeMarketInvoice(const TGnlFatFrm& form)
{
    if (form.AltFat != afSFat)
        return form.AltFat == afAFat;
    return form.GnlFat->Ust.Cari.EFaturaCari
        ? form.GnlPrm->EFATUYGULANSIN == 'E' && HasInvoiceSeries(form, false)
        : form.GnlPrm->EARSIVUYGULANSIN == 'E' && HasInvoiceSeries(form, true);
}

void TGnlFatFrm::RefreshHeaderState()
{
    if (Ebelge)
        RefreshEWaybillSwitch(*this);
    if (cmbHalFat)
        ApplyControlRight(cmbHalFat, FEnable && MayBeMarketInvoice(*this), &NFDList);
    if (chbIdis)  // the tracing of building steel
        ApplyControlRight(chbIdis,
            FEnable && (AltFat != afSFat || (Customer->TakesEInvoices() && HasInvoiceSeries(*this, false))), &NFDList);
}
