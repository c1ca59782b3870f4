// A window that lives for one modal run.
#pragma once
#include "platform/ui/form.h"
#include <QScopeGuard>

template <class F, class... A> int ShowModalForm(A&&... arguments)
{
    F* form = TForm::New<F>(std::forward<A>(arguments)...);
    const auto freed = qScopeGuard([form] { form->Free(); });
    return form->ShowModal();
}
