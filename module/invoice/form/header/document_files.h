// Scans and other files that belong to a saved document. They stand on its totals page.
#pragma once
#include "module/invoice/form/form_part.h"
#include "module/ui/controls/document_images.h"

class TDocumentFiles : public TFormPart {
public:
    explicit TDocumentFiles(TGnlFatFrm& entry) : TFormPart(entry) { EkliDosyalarGrp->SetVisible(false); }
    void Show();  // they are read when the page opens

    Ctl<TGroupBox> EkliDosyalarGrp{form.KayitTS, "EkliDosyalarGrp", {.msg = 22501}};
    TKorImage* NIfatura = nullptr;  // made for the first document that can have files
};
