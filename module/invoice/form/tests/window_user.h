// The user of a test opens a stored document, and works in the windows of its menus.
#pragma once
#include "module/invoice/form/menus/form_menus.h"
#include "module/invoice/form/tests/typing_user.h"

inline QString Padded(const char* number) { return QString(number).rightJustified(15, '0'); }

inline TGnlFatFrm& Show(TTypingUser& user, TAltFat kind, const char* number, const char* customer = "120001")
{
    for (TGnlFatFrm* form; (form = user.Form()); ProcessMessages())
        form->CloseForm();
    user.told.clear();
    const TFormAcInfo request{Padded(number), QString(customer), {}};
    TGnlFatFrm::FormOlustur(nullptr, kind, &request);
    ProcessMessages();
    return *user.Form();
}

// The user works in each window of that class while "deed" runs.
template <class W> void With(TTypingUser& user, const std::function<void(W&)>& work, const std::function<void()>& deed)
{
    TAnswers answers = user.Answers();
    int opened = 0;
    answers.Form = [&, others = answers.Form](TForm& box) {
        auto* window = dynamic_cast<W*>(&box);
        if (!window)
            return others(box);
        opened++;
        work(*window);
        if (!box.ModalResult)
            box.ModalResult = mrCancel;
        return true;
    };
    const TPreparedAnswers prepared(answers);
    deed();
    while (ProcessMessages()) {
    }
    CHECK(opened);
}

template <class W> void Command(TTypingUser& user, const char* name, const std::function<void(W&)>& work)
{
    With<W>(user, work, [&] { CHECK(user.Form()->Menus->Run(name)); });
}
