// What the small windows around a book share.
#pragma once
#include "module/ui/controls/edits.h"
#include "module/ui/controls/picker.h"
#include "module/ui/framework/base_form.h"
#include "platform/ui/controls/list.h"

class TReportDialog : public TBasisKorForm {
public:
    TReportDialog(const char* name, const TFormDef& def)
        : TBasisKorForm(nullptr, name, {def.tag, def.width, def.height, def.border, 1})
    {
        CanDoSaveFormLayout = false;
        Position = poMainFormCenter;
    }
    // Builds the form F from the arguments, waits for it and answers true for mrOk alone. The
    // holder frees the form by Free() on return, also when ShowModal throws.
    template <class F, class... A> static bool Run(A&&... arguments)
    {
        const std::unique_ptr<TForm, void (*)(TForm*)> form(
            New<F>(std::forward<A>(arguments)...), [](TForm* shown) { shown->Free(); });
        return form->ShowModal() == mrOk;
    }
protected:
    static void Offer(TComboBox& box, const QStringList& items, int chosen = 0)
    {
        box.SetStyle(csDropDownList);
        box.Items.AddStrings(items);
        // Set after the items, since it points into them; it counts from 0.
        box.SetItemIndex(chosen);
    }
    // Closing by this button gives mrCancel, so Run answers false.
    static void MakeCancel(TButton& button)
    {
        button.Cancel = true;
        button.ModalResult = mrCancel;
    }
};

// A choice of the usual colours; one that is none of them is added.
void OfferColors(TComboBox& box);
void ShowColor(TComboBox& box, TColor color);
TColor ChosenColor(const TComboBox& box);
