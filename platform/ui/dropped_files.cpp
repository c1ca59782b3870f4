#include "platform/ui/dropped_files.h"

bool DropFiles(TControl& at, const QStringList* files)
{
    TForm* form = at.Form();
    for (TControl* control = &at; control && control != form; control = control->Parent())
        if (control->Perform(WM_DROPFILES, 0, reinterpret_cast<intptr_t>(files)))
            return true;
    if (!form || !form->OnDropFiles)
        return false;
    if (files)
        form->OnDropFiles(*files);
    return true;
}
