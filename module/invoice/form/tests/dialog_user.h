// A user at the entry form who also works in the windows that it opens, for tests.
#pragma once
#include "module/invoice/form/tests/typing_user.h"
#include "platform/ui/tests/form_check.h"
#include <list>

struct TDialogUser : TTypingUser {
    template <class F> void At(std::function<void(F&)> work)  // what he does in such a window from now on
    {
        deeds.push_front([work](TForm& form) {
            F* wanted = dynamic_cast<F*>(&form);
            if (wanted) {
                Look(form);
                work(*wanted);
            }
            return wanted != nullptr;
        });
    }
    TAnswers Answers()
    {
        TAnswers answers = TTypingUser::Answers();
        answers.Form = [this, others = answers.Form](TForm& form) {
            return std::ranges::any_of(deeds, [&](const auto& deed) { return deed(form); }) || others(form);
        };
        return answers;
    }
    static void Look(TForm& form)
    {
        ProcessMessages();
        for (const QString& fault : FormFaults(form))
            std::printf("%s\n", qPrintable(fault)), failures++;
    }
    bool Heard(const QString& words) { return std::exchange(told, {}).join(' ').contains(words); }
    std::list<std::function<bool(TForm&)>> deeds{};
};

inline void Press(TForm& form, TControl& button)
{
    form.Click(button);
    ProcessMessages();
}
