// The order, waybill, request or offer behind the line in the editor.
#pragma once
#include "module/invoice/form/form_part.h"

class TLineSources : public TFormPart {
public:
    explicit TLineSources(TGnlFatFrm& entry) : TFormPart(entry) {}
};
