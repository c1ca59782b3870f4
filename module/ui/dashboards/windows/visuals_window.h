// What the windows of this folder share: they are modal, show no record, and Esc closes them.
#pragma once
#include "module/ui/framework/base_form.h"

class TVisualsWindow : public TKorForm {
public:
    TVisualsWindow(const char* name, const TFormDef& def) : TKorForm(nullptr, name, def) { Position = poScreenCenter; }
    bool NeedsFormNavigator() const override { return false; }
protected:
    bool DialogKey(uint16_t key, unsigned shift) override
    {
        if (key != VK_ESCAPE)
            return TKorForm::DialogKey(key, shift);
        Close();
        return true;
    }
};

struct TFreeWindow {
    void operator()(TForm* form) const { form->Free(); }
};
using TOwnedWindow = std::unique_ptr<TForm, TFreeWindow>;
