/*
 * Holds the fixed data of the menu: which programs there are, in which group, under which message
 * number for the caption, and the function that opens each. The data module reads both lists when
 * it builds its menu, and finds a row again by the item's name when it is clicked. A row's group
 * must be spelled as in MenuGroups, or no item is made for it.
 */
#include "module/entry/main_data_module.h"
#include "module/invoice/form/document_views_form.h"
#include "module/invoice/form/entry_form.h"
#include "module/invoice/setup/code_forms.h"
#include "module/invoice/setup/ledger_form.h"
#include "module/invoice/setup/number_form.h"
#include "module/invoice/setup/parameter_form.h"
#include "module/ui/gallery/gallery.h"
#include "module/ui/tools/record_log.h"

// The data module owns the form, so CloseForms finds it among the components.
template <class F> static TForm* Open(TFaturaMainForm& owner)
{
    F* form = TForm::New<F>(&owner);
    form->Show();
    return form;
}

// The kind is a template argument, so each row holds a plain function with the same signature as
// Open.
template <TAltFat kind> static TForm* OpenDocument(TFaturaMainForm& owner) { return TGnlFatFrm::FormOlustur(&owner, kind); }

// Names must be unique, since the first match wins. RowOf and OfferedProgramRows hand out pointers
// into this list, so it must not change after the first call.
const std::vector<TProgramRow>& ProgramTable()
{
    static const std::vector<TProgramRow> programs = {
        {1, 1, "Kayit_Mi", "SatisFaturasi__1__1", 18, OpenDocument<afSFat>},
        {1, 2, "Kayit_Mi", "AlisFaturasi__1__2", 20, OpenDocument<afAFat>},
        {1, 3, "Kayit_Mi", "SatisIrsaliyesi__1__3", 22, OpenDocument<afSIrs>},
        {1, 4, "Kayit_Mi", "AlisIrsaliyesi__1__4", 24, OpenDocument<afAIrs>},
        {1, 7, "Kayit_Mi", "MusteriSiparisi__1__7", 30, OpenDocument<afSSip>},
        {1, 8, "Kayit_Mi", "SaticiSiparisi__1__8", 32, OpenDocument<afASip>},
        {1, 11, "Kayit_Mi", "DepolarArasiTransfer__1__11", 34, OpenDocument<afDepo>},
        {1, 12, "Kayit_Mi", "AmbarGirisFisi__1__12", 36, OpenDocument<afAmbarG>},
        {1, 75, "Kayit_Mi", "AmbarCikisFisi__1__75", 50, OpenDocument<afAmbarC>},
        {40, 1, "Kayit_Mi", "SatinAlmaTalebi__40__1", 9220, OpenDocument<afAlTalep>},
        {40, 2, "Kayit_Mi", "SatinAlmaTeklifi__40__2", 9221, OpenDocument<afAlTeklif>},
        {40, 3, "Kayit_Mi", "SatisTalebi__40__3", 9222, OpenDocument<afSatTalep>},
        {40, 4, "Kayit_Mi", "SatisTeklifi__40__4", 9223, OpenDocument<afSatTeklif>},
        {1, 18, "Kayit_Mi", "MasrafMerkezleri__1__18", 9729, Open<TMasrafMerkezi>},
        {1, 77, "Kayit_Mi", "TevkifatOranlari__1__77", 9731, Open<TfrmTevkGiris>},
        {1, 10, "Islemler_Mi", "SatisParametreleri__1__10", 1082, Open<TSFatura_Parametreleri>},
        {1, 9, "Islemler_Mi", "AlisParametreleri__1__9", 1081, Open<TAFatura_Parametreleri>},
        {1, 17, "Islemler_Mi", "NumaraDuzenleme__1__17", 38, Open<TFaturaNumaraDuzenleme>},
        {1, 991, "Islemler_Mi", "MuhasebeyeAktarim__1__991", 9970, Open<TMuhasebeAktarimFrm>},
        {1, 117, "Islemler_Mi", "AyrintiliBelgeler__1__117", -5949, Open<TNLDVForm>},
        {1, 990, "Islemler_Mi", "Bilesenler__1__990", -9001, Open<TBilesenlerFrm>},
        {27, 99, "StandartRaporlar_Mi", "KayitGecmisi__27__99", -9510, Open<TKayitGecmisiFrm>},
    };
    return programs;
}

const std::vector<TMenuGroup>& MenuGroups()
{
    // StandartRaporlar_Mi is also the name by which the constructor finds the place for user
    // reports.
    static const std::vector<TMenuGroup> groups = {{"Kayit_Mi", -225}, {"Islemler_Mi", -279}, {"StandartRaporlar_Mi", -367}};
    return groups;
}
