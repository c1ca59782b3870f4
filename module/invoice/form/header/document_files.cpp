#include "module/invoice/form/header/document_files.h"
#include "module/invoice/document/checks/document_checks.h"
#include "module/invoice/document/stage.h"
#include "module/invoice/form/kind_groups.h"

void TDocumentFiles::Show()
{
    EkliDosyalarGrp->SetVisible(IsStored(*GnlFat));
    if (!IsStored(*GnlFat))
        return;
    if (!NIfatura) {
        NIfatura = new TKorImage(&form, "NIfatura");
        NIfatura->SetParent(EkliDosyalarGrp);
        NIfatura->SetAlign(alClient);
        NIfatura->SetTableType(OrderKinds.contains(AltFat) ? ttSiparis
                : OfferKinds.contains(AltFat)              ? ttTeklif
                                                           : ttFatura);
        NIfatura->SetReadOnly(form.IsViewOnlyUser());
    }
    NIfatura->SetCode(BelgeEvrakKodu(GnlFat->Ust));
}
