// Choices: combo boxes with their lists, dates with their calendar, list boxes.
#pragma once
#include "platform/desktop/view.h"
class TComboBox;
class TCustomMaskEdit;
class TDateTimePicker;

View* MakeCombo(TComboBox&, QWidget* parent);
View* MakeDate(TDateTimePicker&, QWidget* parent);
View* MakeMask(TCustomMaskEdit&, QWidget* parent);
