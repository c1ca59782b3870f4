// "Grup Koşullarını Çalıştır": free goods and discounts of the groups go into the document, all or none.
#include "module/invoice/dialogs/views/group_conditions_form.h"
#include "module/invoice/form/conditions/conditions_tab.h"
#include "module/invoice/form/conditions/gifts.h"
#include "module/invoice/form/document_edit.h"
#include "module/invoice/form/lines/line_editor.h"
#include "module/invoice/form/menus/form_menus.h"

static void RunGroupConditions(TMenuContext& d)
{
    if (!d.form.LeaveLine())
        return;
    TGroupConditions groups = ReadGroupConditions(d.document);
    const std::unique_ptr<TfrmKosGrp, void (*)(TForm*)> dialog(
        TForm::New<TfrmKosGrp>(&d.form, d.document, groups, d.form.FGrpIskYansitildi),
        [](TForm* form) { form->Free(); });
    if (dialog->ShowModal() != mrOk)
        return;
    const bool discounted = dialog->WantsDiscounts || groups.empty() || d.form.FGrpIskYansitildi;
    const bool done = d.form.Edit->Change([&] {
        GiveBackSurplus(d.document, groups);
        for (const auto& taken : dialog->Offered) {
            if (taken->Miktar <= 0)
                continue;
            std::optional<TGnlKalem> gift = GroupGift(
                d.document, groups[taken->group], taken->StokKodu, taken->Miktar, true);
            if (gift && !d.form.Gifts->Add(*gift))
                return false;
        }
        if (dialog->WantsDiscounts)
            WriteGroupDiscounts(d.document, groups);
        return true;
    });
    if (done)
        d.form.FGrpIskYansitildi = discounted && (d.prm.GRPKOSMALFBAG != 'E' || HasGroupTerms(d.document));
}

static const TFormActions groupActions{{"GrupKoullarnaltr1", RunGroupConditions}};
