// The totals page: amounts in columns, and only what the document has.
#include "module/core/settings/param_rows.h"
#include "module/invoice/form/entry_form.h"
#include "module/invoice/form/kind_groups.h"
#include "module/invoice/form/header_access.h"
#include "module/invoice/params/param_record.h"
#include "platform/ui/layout/layout.h"

// Fields that a user may fill, and those that say something.
static bool Speaks(const TKorEdit* field) { return field && (field->Enabled() || field->AsFloat() != 0); }

// Fills two tables, costs and totals, row by row, and has ArrangeTable place each in its group.
// Showing or hiding happens while the rows are built. Because Speaks looks at Enabled() and at the
// amounts, rights must be set and values filled in before the call, and a change in either needs a
// new call.
void TGnlFatFrm::ShowTotalsFields()
{
    const PARAM& prm = *GnlPrm;
    // Foreign amounts need both the parameter and at least one line in a foreign currency;
    // otherwise that cell is hidden in every row.
    const bool foreign = prm.DOVIZ_TAKIP == 'E' && GnlFat->DovizliKalemVarMi(),
               discountKinds = GetCachedParamQueryBySQL("ISKONTIP")->Found();
    // Accepts null because row passes its absent cells through here as well.
    const auto show = [](TControl* field, bool on) {
        if (field)
            field->SetVisible(on);
    };
    // The cells have a fixed order: label, rate, amount, foreign amount. The label is looked up
    // from the rate when there is one, otherwise from the amount, so the amount must not be null
    // in a row without a rate.
    const auto row = [&](TKorEdit* rate, TKorEdit* amount, TKorEdit* inForeign, bool on) -> std::vector<TControl*> {
        show(rate, on);
        show(amount, on);
        show(inForeign, on && foreign);
        return {LabelOf(rate ? rate : amount), rate, amount, inForeign};
    };

    std::vector<std::vector<TControl*>> costs = {row(nullptr, Bruttoplam, BDovTop, true),
        row(nullptr, malfisk, MalFiskDov, Speaks(malfisk) || prm.MAL_FAZLASI_ISKONTOSU == 'E'),
        row(nullptr, SatIsk, SatIskDov, Speaks(SatIsk) || prm.MAL_BAZI_ISKONTOSU == 'E')};
    // Each entry lists rate, amount, foreign amount and type. Mind the names: the rate ends in __2
    // and the amount in __1.
    TKorEdit* const discounts[][4] = {{GenIsk1__2, GenIsk1__1, GenIsk1__3, Genisk1tip},
        {GenIsk2__2, GenIsk2__1, GenIsk2__3, Genisk2tip}, {GenIsk3__2, GenIsk3__1, GenIsk3__3, Genisk3tip}};
    for (const auto& [rate, amount, inForeign, type] : discounts) {
        costs.push_back(row(rate, amount, inForeign, Speaks(rate) || Speaks(amount)));
        // The picker is found by name, the type field's name plus "RehBtn". Renaming one without
        // the other loses the button, and show then silently skips the null.
        auto* picker = static_cast<TControl*>(FindComponent(type->Name() + "RehBtn"));
        // Relies on row having just set the amount's visibility, so the type follows its discount
        // and the picker follows the type.
        show(type, amount->Visible() && discountKinds);
        show(picker, type->Visible());
        costs.back().insert(costs.back().end(), {type, picker});
    }
    TKorEdit* const extras[][2] = {{altm1, altm1__2}, {altm2, altm2__2}, {altm3, altm3__2}};
    for (const auto& [amount, inForeign] : extras)
        costs.push_back(row(nullptr, amount, inForeign, Speaks(amount)));
    for (TKorEdit* amount : {OtvTut.get(), OtvTevTut.get(), Yuvarlama.get(), ToplamPuan.get()})
        costs.push_back(row(nullptr, amount, nullptr, Speaks(amount)));
    // The label alone takes the amount's column. Its visibility is not touched here, nor is that
    // of the three labels added to the totals below.
    costs.push_back({nullptr, nullptr, lblNakliyeTevkifati});
    ArrangeTable(*Toplamlar1Grp, costs);

    std::vector<std::vector<TControl*>> totals = {row(nullptr, AraToplam2, nullptr, true)};
    TKorEdit* const vat[][2] = {
        {KdvOran1, kdv1}, {KdvOran2, kdv2}, {KdvOran3, kdv3}, {KdvOran4, kdv4}, {KdvOran5, kdv5}};
    // The first rate is shown even when empty. The others need a rate or amount other than 0;
    // being enabled is not enough, unlike in the rows that use Speaks.
    for (const auto& [rate, amount] : vat)
        totals.push_back(
            row(rate, amount, nullptr, rate == KdvOran1 || rate->AsFloat() != 0 || amount->AsFloat() != 0));
    totals.push_back(row(nullptr, toplamkdv, KdvDovTop, true));
    totals.push_back(row(nullptr, geneltoplam, GDovTop, true));
    totals.push_back(row(nullptr, KarsiToplam, nullptr, Speaks(KarsiToplam)));
    show(ResmiBelgeNumarasi, IsBulkDocument() && AltFat == afAFat);
    totals.push_back({LabelOf(ResmiBelgeNumarasi), nullptr, ResmiBelgeNumarasi});
    for (TLabel* label : {lblIstisnaKod.get(), lblOKC.get(), lblTicari.get()})
        totals.push_back({nullptr, nullptr, label});
    for (TControl* part : {static_cast<TControl*>(geneltoplam), static_cast<TControl*>(LabelOf(geneltoplam))})
        part->SetFontStyle({fsBold});
    ArrangeTable(*Toplamlar2Grp, totals);

    const bool paid = !TransferKinds.contains(AltFat) && !SlipKinds.contains(AltFat);
    // The cash fields show if they can be filled in, or if the type is ftKapali or ftMuhtelIf, so
    // that such a document displays its cash account even when the field is closed.
    for (TControl* field :
        {static_cast<TControl*>(KasKod), static_cast<TControl*>(KasaAdi), static_cast<TControl*>(LabelOf(KasKod))})
        show(field, paid && (KasKod->Enabled() || GnlFat->Ust.Tipi == ftKapali || GnlFat->Ust.Tipi == ftMuhtelIf));
    for (TControl* field : {static_cast<TControl*>(Vadegun), static_cast<TControl*>(VadeTarih),
             static_cast<TControl*>(LabelOf(Vadegun)), static_cast<TControl*>(LabelOf(VadeTarih))})
        show(field, paid);
    for (const auto& table : {costs, totals})  // what they name is to be read, also where nothing can be typed
        for (const auto& cells : table)
            Allow(cells[0], true);
}
