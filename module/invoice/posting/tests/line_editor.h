#pragma once
#include "module/invoice/posting/tests/sample_document.h"

// As long as it lives, the document is saved as one that stands in the entry form.
class TLineEditor : public TComponent {
public:
    explicit TLineEditor(TGnlFat& document) : TComponent(nullptr)
    {
        document.FGnlKalemler.OnKalemEkleDuzelt = Method(this, &TLineEditor::Changed);
    }
private:
    void Changed(TGnlKalem&, TXQuery*, bool) {}
};
