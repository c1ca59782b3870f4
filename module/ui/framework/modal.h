// Windows that live for one modal run.
#pragma once
#include "platform/ui/controls/button.h"
#include "platform/ui/form.h"

struct TFreeDialog {
    void operator()(TForm* form) const { form->Free(); }
};

template <class F, class... A> std::unique_ptr<F, TFreeDialog> NewDialog(A&&... arguments)  // freed with its block
{
    return std::unique_ptr<F, TFreeDialog>(TForm::New<F>(std::forward<A>(arguments)...));
}

template <class F, class... A> int ShowModalForm(A&&... arguments)
{
    return NewDialog<F>(std::forward<A>(arguments)...)->ShowModal();
}

inline void MakeCancelButton(TButton& button)  // Esc presses it
{
    button.ModalResult = mrCancel;
    button.Cancel = true;
}
