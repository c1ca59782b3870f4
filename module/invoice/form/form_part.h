// A part of the entry form: a component of it that declares some of its controls, with their state and handlers. The
// controls belong to the form all the same: rights and scripts find them there by name.
#pragma once
#include "module/invoice/form/entry_form.h"

class TFormPart : public TComponent {
protected:
    explicit TFormPart(TGnlFatFrm& entry) : TComponent(&entry), form(entry) {}

    TGnlFatFrm& form;
    TGnlFat* const& GnlFat = form.GnlFat;  // null until the form is created
    const TAltFat& AltFat = form.AltFat;
    const PARAM* const GnlPrm = form.GnlPrm.get();
    THataForm* const HataForm = form.HataForm.get();
};
