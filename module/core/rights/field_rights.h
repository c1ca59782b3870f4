// What a user may see and change on a form, by the name of the control in capital letters.
#pragma once
#include "module/core/containers/record_tree.h"

struct TFieldRight {
    bool Enabled = true, Visible = true;
};
using TFieldRights = KeyedList<TFieldRight>;
