// What waits with a line until it is stored: serials, cells, descriptions, user fields, relations.
#pragma once
#include "module/invoice/form/form_part.h"

class TLineExtras : public TFormPart {
public:
    explicit TLineExtras(TGnlFatFrm& entry) : TFormPart(entry) {}
};
