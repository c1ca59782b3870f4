// A user who agrees to whatever boxes ask, and remembers what they have said.
#pragma once
#include "platform/ui/form.h"
#include "platform/ui/questions.h"

inline TAnswers Agreeing(QStringList& told)
{
    return {.Form =
                [&told](TForm& box) {
                    for (TWinControl* field : box.TabOrderList())
                        if (field->Name() == "memAciklama")
                            told += field->Text();
                    box.ModalResult = mrOk;
                    return true;
                },
        .Question =
            [&told](const QString& text, int kind) {
                told += text;
                return IsQuestion(kind) ? int(mrYes) : int(mrOk);
            }};
}
