// Takes the note of a revision, and makes the backup of the document (document/links/revisions.h).
#pragma once
#include "module/invoice/document/document.h"
#include "module/ui/controls/edits.h"
#include "module/ui/framework/base_form.h"
#include "platform/ui/controls/button.h"

class TGnlBelgeRevizyon : public TKorForm {
public:
    TGnlBelgeRevizyon(TComponent* owner, TGnlFat& document);
    static bool Revise(TComponent* owner, TGnlFat& document);  // false: nothing was written

    // clang-format off
    Ctl<TKorEdit> txtRevno{this, "txtRevno", {.label = -4864, .chars = 6}};
    Ctl<TKorEdit> txtRevtarih{this, "txtRevtarih", {.label = 4295, .chars = 11}};
    Ctl<TMemo> OncekiNotlar{this, "OncekiNotlar", {.label = 23304, .chars = 50}};
    Ctl<TMemo> REVACIK{this, "REVACIK", {.label = 731, .chars = 50}};
    Ctl<TButton> btnOk{this, "btnOk", {.text = "&Tamam", .click = ON(TamamBtnClick)}};
    Ctl<TButton> btnIptal{this, "btnIptal", {.text = "İ&ptal"}};
    // clang-format on
private:
    void TamamBtnClick(TComponent*);
    TGnlFat& document;
    int number = 0;
};
