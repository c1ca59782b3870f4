// Asks for the day on which goods expire (miyad).
#pragma once
#include "module/ui/controls/edits.h"
#include "module/ui/framework/base_form.h"

QString AskMiyadDate();  // however the window is closed: what was typed, or today where that is no date

class TfrmMiyad : public TKorForm {
public:
    TfrmMiyad();
    void KorDSMes(TNavAction action) override  // F5 takes what is typed, as Enter does
    {
        if (action == naPost)
            edtgolge->SetFocus();
    }

    Ctl<TKorMaskEdit> edtMiyad{this, "edtMiyad", {.text = "Miyad", .chars = 10}};
    Ctl<TEdit> edtgolge{this, "edtgolge", {.chars = -1, .enter = ON(edtgolgeEnter)}};
private:
    void edtgolgeEnter(TComponent*) { ModalResult = mrOk; }
};
