// Asks which of its alternative materials a recipe is to take.
#pragma once
#include "module/ui/controls/edits.h"
#include "module/ui/framework/base_form.h"

// However the window is closed: what was typed. Raises when that is no number.
int AskAlternativePriority();

class Tisemrinoform : public TKorForm {
public:
    Tisemrinoform();
    void KorDSMes(TNavAction action) override  // F5 takes what is typed, as Enter does
    {
        if (action == naPost)
            golge_text->SetFocus();
    }

    Ctl<TKorEdit> Oncelik{this, "Oncelik", {.text = "Öncelik", .chars = 8, .max = 7}};
    Ctl<TEdit> golge_text{this, "golge_text", {.chars = -1, .enter = ON(golge_textEnter)}};
private:
    void golge_textEnter(TComponent*);
};
