// What the customised design of a form says of one of its controls. It tells the form, so that the form's own rules do
// not open again what the design has closed.
#pragma once
#include "module/core/rights/field_rights.h"

namespace ToDesignedForm {
enum : unsigned { ControlRights = 1101 };  // w: TControlRights
}

struct TControlRights {
    QString name;
    TFieldRight right;
};
