/*
 * Registers the screens of this group in one static table that ties a pair of numbers, a name and
 * a caption to the function that opens the screen. The table is built during static
 * initialisation, so no call in the code here is needed to set it up. Most rows use the
 * OpenProgram template; two screens that need a constructor flag have small functions of their
 * own.
 */
#include "module/reports/screens/accounts/list_forms.h"
#include "module/reports/screens/accounts/profitability_forms.h"
#include "module/reports/screens/accounts/price_difference_form.h"
#include "module/reports/screens/accounts/small_forms.h"
#include "module/reports/screens/accounts/vat_summary_form.h"
#include "module/ui/framework/programs.h"

// Passes true for orders; program 33 opens the same class through OpenProgram and gets the invoice
// version.
static TForm* OpenOrderProfitability(TComponent& owner)
{
    TForm* form = TForm::New<TFatura_Siparis_Karlilik>(&owner, true);
    form->Show();
    return form;
}

// Passes true for offers, so the form shows the request and offer kinds in place of the others.
static TForm* OpenOfferSeries(TComponent& owner)
{
    TForm* form = TForm::New<TfrmSeriDuzenleme>(&owner, true);
    form->Show();
    return form;
}

// The second number alone is not unique: 73 appears under 1 and under 40 with the same caption,
// and the pair decides which version opens.
static const TPrograms accountPrograms(300,
    {
        {1, 24, "StandartRaporlar_Mi", "FaturaIrsaliyeIzleme__1__24", 28003, OpenProgram<TFatura_irsaliye_izleme>},
        {1, 26, "StandartRaporlar_Mi", "KDVcmali__1__26", 5023, OpenProgram<TKDV_icmali>},
        {1, 33, "StandartRaporlar_Mi", "FaturaKarlilik__1__33", 92, OpenProgram<TFatura_Siparis_Karlilik>},
        {1, 74, "StandartRaporlar_Mi", "SiparisKarlilik__1__74", 1964, OpenOrderProfitability},
        {1, 34, "StandartRaporlar_Mi", "MalDetayliKarlilik__1__34", 94, OpenProgram<TMal_Detayli_karlilik_Rap>},
        {1, 37, "StandartRaporlar_Mi", "FaturaDenetimi__1__37", 28002, OpenProgram<TFatura_Denetimi>},
        {1, 39, "StandartRaporlar_Mi", "FaturarsaliyeStokCariKontrolu__1__39", 172,
            OpenProgram<TFat_Irs_Stok_Cari_kontrol>},
        {1, 41, "StandartRaporlar_Mi", "MasrafMerkeziRaporu__1__41", 105, OpenProgram<TMasrMerk_Tanim_Form>},
        {1, 48, "Kayit_Mi", "OzelKod1Tanimlama__1__48", 28058, OpenProgram<TOzelKod1Form>},
        {1, 43, "Kayit_Mi", "OzelKod2Tanimlama__1__43", 28059, OpenProgram<Tozelkod2frm>},
        {1, 42, "Islemler_Mi", "SeriNoDuzenleme__1__42", 28052, OpenProgram<TSeriNoDuzFrm>},
        {1, 73, "Islemler_Mi", "SeriDuzenleme__1__73", 28054, OpenProgram<TfrmSeriDuzenleme>},
        {40, 73, "Islemler_Mi", "SeriDuzenleme__40__73", 28054, OpenOfferSeries},
        {1, 69, "Islemler_Mi", "FiyatFarkiFaturalari__1__69", 28037, OpenProgram<TFiyatFarkiOlusturma>},
        {1, 115, "Islemler_Mi", "IskontoYansitma__1__115", 28055, OpenProgram<TfrmIskYansit>},
    });
