// Files from outside that are dropped on a window: the control under the mouse takes them, or one around it, else the
// form by its OnDropFiles.
#pragma once
#include "platform/ui/form.h"

// To a control: LParam points to the QStringList, or is null while they only hang above it. Result: it takes them.
enum : unsigned { WM_DROPFILES = 563 };

// False: nobody there takes files. Without a list it only asks.
bool DropFiles(TControl& at, const QStringList* files = nullptr);
