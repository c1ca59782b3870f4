#pragma once
#include "module/ui/controls/table_picker.h"

// What a slip can name as the use of its goods, by the place of its exit place in the list.
const TPickerDef& SlipUsePicker(int place);
