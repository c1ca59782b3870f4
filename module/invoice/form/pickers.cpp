// What the picker buttons of the form look up.
#include "module/core/session/session.h"
#include "module/invoice/document/stage.h"
#include "module/invoice/form/entry_form.h"
#include "module/invoice/form/header_access.h"
#include "module/invoice/form/kind_groups.h"
#include "module/core/text/text.h"
#include "module/invoice/document/module_settings.h"
#include "module/invoice/form/pickers.h"

static const TPickerDef customers{
    "CASABIT", {{"CARI_KOD", "#943"}, {"CARI_ISIM", "#1122"}, {"CARI_IL", "#9241"}, {"CARI_TEL", "#9242"}}, "#1804"},
    stocks{"STSABIT", {{"STOK_KODU", "#500"}, {"STOK_ADI", "#1575"}}, "#1910"},
    salespersons{"CARIPLASIYER", {{"PLASIYER_KODU", "#518"}, {"PLASIYER_ACIKLAMA", "#731"}}, "#2980"},
    projects{"PROJE", {{"PROJE_KODU", "#1588"}, {"PROJE_ACIKLAMA", "#731"}}, "#9248", "TUR='M'"},
    conditions{"KOSULMAS", {{"KOSUL_KOD", "#1907"}, {"ACIKLAMA", "#731"}}, "#9249"},
    accounts{"MUPLAN", {{"HESAP_KODU", "#1759"}, {"HS_ADI", "#9250"}}, "#9251", "AGM='M'"},
    ledgerReferences{"MUHAREF", {{"GRUP_KOD", "#1343"}, {"GRUP_ISIM", "#731"}}, "#1931"},
    discountKinds{"ISKONTIP", {{"ISKONTOTIP", "#9252"}, {"ACIKLAMA", "#731"}}, "#9253"},
    currencies{"KUR", {{"SIRA", "#513"}, {"ISIM", "#9250"}}, "#513"},
    codes1{"OZELKOD1", {{"OZELKOD", "#9254"}, {"ACIKLAMA", "#731"}}, "#728"},
    users{"KULLANP", {{"KULLANICI_NO", "#9269"}, {"KULLANICI_ISIM", "#9250"}}, "#9267", "KULLANICI_NO>0"},
    groups{"KULLANP", {{"KULLANICI_ISIM", "#-1536"}, {"ISIM_SOYAD", "#9250"}}, "#9268", "KULLANICI_NO<-1"},
    codes2{"OZELKOD2", {{"OZELKOD", "#9254"}, {"ACIKLAMA", "#731"}}, "#728"};

const TPickerDef& SlipUsePicker(int place)
{
    static const TPickerDef uses[] = {
        {"MASRAF", {{"MKOD", "#9255"}, {"ACIKLAMA", "#731"}, {"MUHKOD", "#1173"}, {"SATMUHKOD", "#1461"}}, "#1805"},
        stocks, {"MALIANAG", {{"ANAKOD", "#1937"}, {"ANAISMI", "#1938"}}, "#1807"},
        {"MALIGRUP", {{"GRUPKOD", "#862"}, {"ISIM", "#9250"}}, "#1808"}, customers};
    return uses[place];
}

void TGnlFatFrm::SetPickers()
{
    struct {
        const TPickerDef& def;
        std::vector<const char*> buttons;
    } static const lookups[] = {
        {customers, {"CariRehBtn", "RehberBtn1", "TeslimCariKodurehbtn", "DCariKoduReh", "saticikodurehbtn"}},
        {stocks, {"KodRehBtn"}}, {salespersons, {"PlasKodRehBtn", "stra_PlasKodRehBtn"}},
        {projects, {"ProjeUstRehBtn", "PrjKodRhb"}}, {conditions, {"RehberBtn7", "Stra_KosulRehbtn"}},
        {accounts,
            {"MuhasebeKoduRehBtn", "MuhKodRehBtn", "IthalatBedelRehBtn", "MasrafKod1RehBtn", "MasrafKod2RehBtn",
                "MasrafKod3RehBtn", "MasrafKod4RehBtn", "MasrafKod5RehBtn"}},
        {ledgerReferences, {"MuhRefKodRehBtn"}},
        {discountKinds,
            {"Iskonto1tiprehbtn", "Iskonto2tiprehbtn", "Iskonto3tiprehbtn", "Iskonto4tiprehbtn", "Iskonto5tiprehbtn",
                "Iskonto6tiprehbtn", "Genisk1tipRehBtn", "Genisk2tipRehBtn", "Genisk3tipRehBtn"}},
        {currencies, {"DovTipRehBtn"}}, {codes1, {"ozelkod1_tablodanrehbtn"}}, {codes2, {"Ozelkod2rehbtn"}},
        {users, {"KullaniciNoRehBtn"}}, {groups, {"NRKulGrupKod"}}};
    for (const auto& [def, buttons] : lookups)
        for (const char* name : buttons)
            if (auto* button = static_cast<TRehberBtn*>(FindComponent(name)))
                button->Lookup(def);
    if (QString cards; IsTeslimCariGosterme(cards))
        static_cast<TRehberBtn*>(FindComponent("TeslimCariKodurehbtn"))->LUTableName = cards;
    if (const int module = session->Module(); module == 40 || module == 42)  // offers go to prospects too
        static_cast<TRehberBtn*>(FindComponent("CariRehBtn"))->LUTableName = "CASABITTEK";
    if (SlipKinds.contains(AltFat))
        CikisYeriExit(CikisYeri);
}

// The account of a slip is an expense, a stock, a group or a customer, as its exit place says.
void TGnlFatFrm::CikisYeriExit(TComponent*)
{
    const int place = std::max(ChoiceOf(CikisYeri), 0);
    static_cast<TRehberBtn*>(FindComponent("CariRehBtn"))->Lookup(SlipUsePicker(place));
    if (!GnlFat || WasOpened(*GnlFat))
        return;
    GnlFat->Ust.CikisYeri = FirstCharOrDefault(TextOf(CikisYeri), 'M');
    RefreshHeaderState();
}
