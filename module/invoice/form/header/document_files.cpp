#include "module/invoice/form/header/document_files.h"
#include "module/invoice/document/checks/document_checks.h"
#include "module/invoice/form/kind_groups.h"

TDocumentFiles::TDocumentFiles(TGnlFatFrm& entry) : TFormPart(entry)
{
    NIfatura->SetTableType(OrderKinds.contains(AltFat) ? ttSiparis : OfferKinds.contains(AltFat) ? ttTeklif : ttFatura);
    EkliDosyalarGrp->SetBounds(0, 0, 340, 170);
    EkliDosyalarGrp->SetVisible(false);
}

void TDocumentFiles::Show()
{
    const bool saved = !GnlFat->IsYeni();
    NIfatura->SetCode(saved ? BelgeEvrakKodu(GnlFat->Ust) : QString());
    NIfatura->SetReadOnly(form.IsViewOnlyUser());
    EkliDosyalarGrp->SetVisible(saved);
}
