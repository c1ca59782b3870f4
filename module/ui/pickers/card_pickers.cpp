/*
 * Describes the pickers as constant data: a source, its columns with their caption codes, a code
 * for the picker itself and, for two of them, a condition. The one function supplies a condition
 * that depends on the session.
 */
#include "module/ui/pickers/card_pickers.h"
#include "module/core/session/session.h"

namespace cards {
const TPickerDef Customers{"CASABIT",
    {{"CARI_KOD", "#497"}, {"CARI_ISIM", "#1122"}, {"ACIK1", "#917"}, {"ACIK2", "#918"}, {"ACIK3", "#919"}}, "#943"};
const TPickerDef CustomerGroups{"CAGRUP", {{"GRUP_KOD", "#862"}, {"GRUP_ISIM", "#731"}}, "#862"};
const TPickerDef CustomerCodes1{"CARIKOD1", {{"GRUP_KOD", "#863"}, {"GRUP_ISIM", "#731"}}, "#863"};
const TPickerDef Salesmen{"CARIPLASIYER", {{"PLASIYER_KODU", "#518"}, {"PLASIYER_ACIKLAMA", "#731"}}, "#518"};
const TPickerDef Stocks{"STSABIT", {{"STOK_KODU", "#500"}, {"STOK_ADI", "#1575"}}, "#500"};
const TPickerDef StockGroups{"STGRUP", {{"GRUP_KOD", "#862"}, {"GRUP_ISIM", "#731"}}, "#862"};
const TPickerDef StockCodes1{"STOKKOD1", {{"GRUP_KOD", "#863"}, {"GRUP_ISIM", "#731"}}, "#863"};
const TPickerDef StockCodes2{"STOKKOD2", {{"GRUP_KOD", "#864"}, {"GRUP_ISIM", "#731"}}, "#864"};
// Here the database finds the branch itself through k_sube(), while OfThisBranch hands it over as
// a bound value.
const TPickerDef Depots{"STOKDP", {{"DEPO_KODU", "#508"}, {"DEPO_ISMI", "#731"}}, "#508", "SUBE_KODU = k_sube()"};
const TPickerDef Projects{"PROJE", {{"PROJE_KODU", "#1588"}, {"PROJE_ACIKLAMA", "#2256"}}, "#1588", "TUR = 'M'"};
const TPickerDef Conditions{"KOSULMAS", {{"KOSUL_KOD", "#1907"}, {"ACIKLAMA", "#731"}}, "#1907"};

// A function and no constant, because the branch is known once there is a session; it is read anew
// at each call.
TTableCondition OfThisBranch() { return {"SUBE_KODU = $1", {QString::number(NeededSession().Branch())}}; }
}
