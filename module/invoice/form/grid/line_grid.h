// The lines as a grid that is typed into: a second view of the line editor.
#pragma once
#include "module/invoice/form/form_part.h"

class TLineGrid : public TFormPart {
public:
    explicit TLineGrid(TGnlFatFrm& entry) : TFormPart(entry) {}
};
