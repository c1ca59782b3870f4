// "Kontrol Durumu": marks e-documents as checked, with a note, or takes the mark away.
#pragma once
#include "module/edoc/engine/documents/checked_marks.h"
#include "module/ui/controls/edits.h"
#include "module/ui/controls/picker.h"
#include "module/ui/framework/base_form.h"

// True when a mark was changed. The program is the one whose right the caller has checked.
bool ShowCheckForm(TComponent* owner, int program, const TCokluSecimler& documents, TCheckedKind kind);

class TKontrolEdildi : public TKorForm {
public:
    TKontrolEdildi(TComponent* owner, const TCokluSecimler& documents, TCheckedKind kind);
    bool NeedsFormNavigator() const override { return false; }
    // clang-format off
    Ctl<TKorEdit> txtAciklama{this, "txtAciklama", {.label = 731, .chars = 44, .max = 50}};
    Ctl<TKorBitButton> btnApprove{this, "btnApprove", {.msg = 3749, .click = ON(btnApproveClick)}};
    Ctl<TKorBitButton> btnReject{this, "btnReject", {.msg = 3748, .click = ON(btnRejectClick)}};
    Ctl<TKorBitButton> btnIptal{this, "btnIptal", {.msg = 1029}};
    // clang-format on
private:
    void FormCreate(TComponent* sender) override;
    void btnApproveClick(TComponent*);
    void btnRejectClick(TComponent*) { Write({}); }
    void Write(const QString& note);
    const TCokluSecimler documents;
    const TCheckedKind kind;
};
