/*
 * Puts the four conversions of orders into the menu under module 1, each opening the same form
 * class, told by template arguments what it reads and what it makes.
 */
#include "module/ui/framework/programs.h"
#include "module/orders/screens/conversion/conversion_form.h"

// Indexed by the destination's own enum value, so the order here must follow TAltFat and a
// destination past the fourth value has no entry.
static constexpr const char* kConversionIds[] = {"055797C9-3100-4D5D-954A-CF2B3DD658BF",
    "EEBC955D-3156-4E28-AC69-EC7F4C75B3EC", "8FABCBF5-6C6D-4844-9FFE-CB3EBCC3BAE3",
    "33D891D1-C508-4A5F-93BC-8A8DE3497DFE"};  // by the kind that is made

template <TAltFat source, TAltFat destination> static TForm* OpenConversion(TComponent& owner)
{
    auto* form = TForm::New<bulk_conversion::TfrmSipToIrsFat>(&owner, source, destination, kConversionIds[destination]);
    form->Show();
    return form;
}

static const TPrograms conversionPrograms(150,
    {
        {1, 170, "Islemler_Mi", "MusteriSiparisTopluFaturalama__1__170", 5554, OpenConversion<afSSip, afSFat>},
        {1, 171, "Islemler_Mi", "MusteriSiparisTopluIrsaliyeOlusturma__1__171", 5555, OpenConversion<afSSip, afSIrs>},
        {1, 172, "Islemler_Mi", "SaticiSiparisTopluFaturalama__1__172", 5556, OpenConversion<afASip, afAFat>},
        {1, 173, "Islemler_Mi", "SaticiSiparisleriTopluIrsaliyeOlusturma__1__173", 5557,
            OpenConversion<afASip, afAIrs>},
    });
