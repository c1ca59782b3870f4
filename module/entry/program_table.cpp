#include "module/invoice/form/document_views_form.h"
#include "module/ui/gallery/gallery.h"
#include "module/entry/main_data_module.h"
#include "module/ui/tools/record_log.h"

template <class F> static TForm* Open(TFaturaMainForm& owner)
{
    F* form = TForm::New<F>(&owner);
    form->Show();
    return form;
}

const std::vector<TProgramRow>& ProgramTable()
{
    static const std::vector<TProgramRow> programs = {
        {1, 117, "Islemler_Mi", "AyrintiliBelgeler__1__117", -5949, Open<TNLDVForm>},
        {1, 990, "Islemler_Mi", "Bilesenler__1__990", -9001, Open<TBilesenlerFrm>},
        {27, 99, "StandartRaporlar_Mi", "KayitGecmisi__27__99", -9510, Open<TKayitGecmisiFrm>},
    };
    return programs;
}

const std::vector<TMenuGroup>& MenuGroups()
{
    static const std::vector<TMenuGroup> groups = {{"Kayit_Mi", -225}, {"Islemler_Mi", -279}, {"StandartRaporlar_Mi", -367}};
    return groups;
}
