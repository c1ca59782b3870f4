// The ways to the carriers: from the totals of a document that was just saved, and from the menu.
#include "module/logistics/dialogs/cargo/operation_form.h"
#include "module/ui/framework/modal.h"
#include "module/ui/framework/programs.h"
#include "platform/system/suite_libraries.h"

// Module 49 and program 2 stand in the menu entry below as well.
static constexpr TFormPlace cargoPlace{.module = 49, .program = 2, .catalogue = 1};

// Callers fetch this by name and state its type themselves, so a changed parameter must be changed
// with them, too.
static void OpenKargoForFatura(TBasisClass&, const QString& number, const QString& customer, TAltFat kind,
    const QDateTime& date, uint8_t carrier, bool labels)
{
    // The form has no owner and is freed here once ShowModal has returned.
    const std::unique_ptr<TFrmKargoOperasyon, TFreeDialog> form(TBasisKorForm::DilCreate<TFrmKargoOperasyon>(
        cargoPlace, nullptr, TCargoDocument{number, customer, kind, date, TCargoCompany(carrier), labels}));
    form->ShowModal();
}

// The initializer registers both exports before main begins.
[[maybe_unused]] static const bool cargoOffered = [] {
    RegisterExport("Kargo", "OpenKargoForFatura", OpenKargoForFatura);
    RegisterExport(
        "Kargo", "FillCarrierList", +[](TBasisClass&) { return CargoCompanyCaptions(); });
    return true;
}();

// This form is not modal: Show returns at once, and the owner given here keeps it.
static TForm* OpenCargo(TComponent& owner)
{
    auto* form = TBasisKorForm::DilCreate<TFrmKargoOperasyon>(cargoPlace, &owner);
    form->Show();
    return form;
}

static const TPrograms cargoPrograms(380, {{49, 2, "Islemler_Mi", "KargoGonderimi__49__2", 37407, OpenCargo}});
