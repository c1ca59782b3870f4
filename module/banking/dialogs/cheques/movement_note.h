// Asks how the customer's account is to describe the movement of a cheque or note.
#pragma once
#include "module/ui/framework/base_form.h"
#include "platform/ui/controls/button.h"
#include "platform/ui/controls/edit.h"

QString HareketAciklamasiGir(const QString& Aciklama);  // the text as it stands when the window closes

class THarAcikForm : public TKorForm {
public:
    THarAcikForm(TComponent* owner, const QString& note);
    Ctl<TEdit> HAcik{this, "HAcik", {.chars = 50, .max = 50}};
    Ctl<TEdit> Edit1{this, "Edit1", {.chars = -1, .enter = ON(Edit1Enter)}};
    Ctl<TButton> btnTamam{this, "btnTamam", {.msg = 1015, .click = ON(Edit1Enter)}};
    bool NeedsFormNavigator() const override { return false; }
private:
    void Edit1Enter(TComponent*) { ModalResult = mrOk; }  // who moves on from the text is done
};
