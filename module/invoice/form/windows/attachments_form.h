// The files that belong to one line of a document.
#pragma once
#include "module/invoice/document/document.h"
#include "module/ui/controls/document_images.h"
#include "module/ui/framework/base_form.h"

class TfrmBelgeEkleme : public TKorForm {
public:
    TfrmBelgeEkleme(TComponent* owner, const QString& code, TTableType type);
    bool NeedsFormNavigator() const override { return false; }
    Ctl<TKorImage> Belgeler{this, "Belgeler", {.align = alClient}};
    Ctl<TPanel> pnlalt{this, "pnlalt", {.align = alBottom}};
    Ctl<TKorBitButton> btnok{pnlalt, "btnok", {.msg = 1015}};
};

// Opens it for a line of the document; nothing for kinds whose lines have no files.
void ShowLineAttachments(TComponent* owner, const TGnlFat& Fat, const TGnlKalem& Kalem);
