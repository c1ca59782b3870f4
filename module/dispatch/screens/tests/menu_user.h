// A user who opens programs from the menu, agrees to every question and remembers what he was told.
#pragma once
#include "module/core/session/session.h"
#include "module/entry/main_data_module.h"
#include "platform/base/check.h"
#include "platform/ui/questions.h"
#include "platform/ui/screen.h"
#include "platform/ui/tests/form_check.h"

struct TMenuUser {
    QStringList told;
    std::function<void(TForm&)> inDialog;  // other than the error list
    // Both handlers hold the address of this object, so a user must not be copied or moved: the
    // copy's handlers would still write to the first one.
    TPreparedAnswers answers{{.Form =
                                  [this](TForm& box) {
                                      // The error list is known by its memAciklama field; its text
                                      // is noted and it closes with mrOk. Any other box goes to
                                      // inDialog, which throws if no test has set it.
                                      if (auto* text = dynamic_cast<TWinControl*>(box.FindComponent("memAciklama"))) {
                                          told += text->Text();
                                          box.ModalResult = mrOk;
                                      } else
                                          inDialog(box);
                                      return true;
                                  },
        .Question =
            [this](const QString& text, int kind) {
                told += text;
                return IsQuestion(kind) ? int(mrYes) : int(mrOk);
            },
        .Dialog = {}}};

    template <class F> F& Open(int program)
    {
        CHECK(TFaturaMainForm::Of(NeededSession()).Run(1, program));
        ProcessMessages();
        F& form = dynamic_cast<F&>(*Screen().ActiveForm());
        // Each fault found in the form as it opens counts as a failure, so every test checks the
        // layout on the way.
        for (const QString& fault : FormFaults(form))
            std::printf("%s\n", qPrintable(fault)), failures++;
        return form;
    }
    void Heard(const char* words)
    {
        if (!told.join('\n').contains(words))
            std::printf("not told \"%s\" but \"%s\"\n", words, qPrintable(told.join('|'))), failures++;
        // Forgotten after each check, so an old message cannot satisfy a later one.
        told.clear();
    }
};
