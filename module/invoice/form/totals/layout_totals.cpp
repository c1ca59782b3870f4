// The totals page: amounts in columns, and only what the document has.
#include "module/core/settings/param_rows.h"
#include "module/core/settings/shared_params.h"
#include "module/core/messages/catalogue.h"
#include "module/invoice/document/document_rules.h"
#include "module/invoice/document/paid_in_cash.h"
#include "module/invoice/document/totals/document_totals.h"
#include "module/invoice/form/entry_form.h"
#include "module/invoice/form/kind_groups.h"
#include "module/invoice/form/header_access.h"
#include "module/invoice/form/totals/totals_tab.h"
#include "module/invoice/params/param_record.h"
#include "platform/ui/layout/layout.h"
#include "platform/ui/questions.h"

// Fields that a user may fill, and those that say something.
static bool Speaks(const TKorEdit* field) { return field && (field->Enabled() || field->AsFloat() != 0); }

void TToplamTab::ShowTotalsFields()
{
    const PARAM& prm = *GnlPrm;
    const bool foreign = prm.DOVIZ_TAKIP == 'E' && GnlFat->Totals.DovizliKalemVarMi(),
               discountKinds = GetCachedParamQueryBySQL("ISKONTIP")->Found();
    const auto show = [](TControl* field, bool on) {
        if (field)
            field->SetVisible(on);
    };
    const auto row = [&](TKorEdit* rate, TKorEdit* amount, TKorEdit* inForeign, bool on) -> std::vector<TControl*> {
        show(rate, on);
        show(amount, on);
        show(inForeign, on && foreign);
        return {LabelOf(rate ? rate : amount), rate, amount, inForeign};
    };

    const auto heading = [&](TGroupBox& group) -> std::vector<TControl*> {  // above the column of foreign amounts
        const QString name = group.Name() + "DovizLbl";
        auto* label = static_cast<TLabel*>(form.FindComponent(name));
        if (!label) {
            label = new TLabel(&form);
            label->SetName(name);
            label->SetParent(&group);
            label->SetCaption(Msg(20114, "In foreign currency"));
        }
        label->SetVisible(foreign);
        return {nullptr, nullptr, nullptr, label};
    };

    std::vector<std::vector<TControl*>> costs = {row(nullptr, Bruttoplam, BDovTop, true),
        row(nullptr, malfisk, MalFiskDov, Speaks(malfisk) || prm.MAL_FAZLASI_ISKONTOSU == 'E'),
        row(nullptr, SatIsk, SatIskDov, Speaks(SatIsk) || prm.MAL_BAZI_ISKONTOSU == 'E')};
    TKorEdit* const discounts[][4] = {{GenIsk1__2, GenIsk1__1, GenIsk1__3, Genisk1tip},
        {GenIsk2__2, GenIsk2__1, GenIsk2__3, Genisk2tip}, {GenIsk3__2, GenIsk3__1, GenIsk3__3, Genisk3tip}};
    for (const auto& [rate, amount, inForeign, type] : discounts) {
        costs.push_back(row(rate, amount, inForeign, Speaks(rate) || Speaks(amount)));
        auto* picker = static_cast<TControl*>(form.FindComponent(type->Name() + "RehBtn"));
        show(type, amount->Visible() && discountKinds);
        show(picker, type->Visible());
        costs.back().insert(costs.back().end(), {type, picker});
    }
    TKorEdit* const extras[][2] = {{altm1, altm1__2}, {altm2, altm2__2}, {altm3, altm3__2}};
    for (const auto& [amount, inForeign] : extras)
        costs.push_back(row(nullptr, amount, inForeign, Speaks(amount)));
    for (TKorEdit* amount : {OtvTut.get(), OtvTevTut.get(), Yuvarlama.get(), ToplamPuan.get()})
        costs.push_back(row(nullptr, amount, nullptr, Speaks(amount)));
    costs.push_back({nullptr, nullptr, lblNakliyeTevkifati});
    costs.insert(costs.begin(), heading(*Toplamlar1Grp));
    ArrangeTable(*Toplamlar1Grp, costs);

    std::vector<std::vector<TControl*>> totals = {row(nullptr, AraToplam2, nullptr, true)};
    TKorEdit* const vat[][2] = {
        {KdvOran1, kdv1}, {KdvOran2, kdv2}, {KdvOran3, kdv3}, {KdvOran4, kdv4}, {KdvOran5, kdv5}};
    for (const auto& [rate, amount] : vat)
        totals.push_back(
            row(rate, amount, nullptr, rate == KdvOran1 || rate->AsFloat() != 0 || amount->AsFloat() != 0));
    totals.push_back(row(nullptr, toplamkdv, KdvDovTop, true));
    totals.push_back(row(nullptr, geneltoplam, GDovTop, true));
    totals.push_back(row(nullptr, KarsiToplam, nullptr, Speaks(KarsiToplam)));
    show(ResmiBelgeNumarasi, form.IsBulkDocument() && AltFat == afAFat);
    totals.push_back({LabelOf(ResmiBelgeNumarasi), nullptr, ResmiBelgeNumarasi});
    for (TLabel* label : {lblIstisnaKod.get(), lblOKC.get(), lblTicari.get()})
        totals.push_back({nullptr, nullptr, label});
    for (TControl* part : {static_cast<TControl*>(geneltoplam), static_cast<TControl*>(LabelOf(geneltoplam))})
        part->SetFontStyle({fsBold});
    totals.insert(totals.begin(), heading(*Toplamlar2Grp));
    ArrangeTable(*Toplamlar2Grp, totals);

    const bool paid = !TransferKinds.contains(AltFat) && !SlipKinds.contains(AltFat);
    for (TControl* field :
        {static_cast<TControl*>(KasKod), static_cast<TControl*>(KasaAdi), static_cast<TControl*>(LabelOf(KasKod))})
        show(field, paid && (KasKod->Enabled() || IsPaidInCash(GnlFat->Ust)));
    for (TControl* field : {static_cast<TControl*>(Vadegun), static_cast<TControl*>(VadeTarih),
             static_cast<TControl*>(LabelOf(Vadegun)), static_cast<TControl*>(LabelOf(VadeTarih))})
        show(field, paid);
    for (const auto& table : {costs, totals})  // what they name is to be read, also where nothing can be typed
        for (const auto& cells : table)
            Allow(cells[0], true);
}

// The boxes of the last column in one width, so that they stand in columns.
void TToplamTab::ArrangeTotalsPanel()
{
    constexpr int tick = 24;  // a box that has just appeared, or got another caption, has not been measured yet
    int widest = 0;
    for (TControl* part : fpToplamlar->Controls())
        if (part->Visible())
            widest = std::max({widest, part->Width(), TextWidth(part->Caption()) + tick});
    for (TControl* part : fpToplamlar->Controls())
        if (part->Visible() && dynamic_cast<TCheckBox*>(part))
            part->SetWidth(widest);
}

static const TSpecialParam cifDiscount{"DEKONT", "CIFSIGORTANAVLUN", 44608,
    "General discount (1, 2 or 3) that holds insurance and freight", TSpecialParam::Whole};

// The one of the three general discounts that an export waybill keeps for insurance and freight.
static int CifDiscount()
{
    if (!cifDiscount.IsOn())
        return 0;
    const int n = cifDiscount.Value().toInt();
    return n >= 1 && n <= 3 ? n : 1;
}

void TToplamTab::SetTotalsFieldRights(bool cifRule)
{
    const PARAM& prm = *GnlPrm;
    const TAltFat kind = AltFat;
    const bool trade = TradeKinds.contains(kind), offer = OfferKinds.contains(kind),
               transferDiscount = TransferKinds.contains(kind) && prm.DEPODA_ISKONTO == 'E';
    const bool duePerLine = prm.vade_gun == 'E' && prm.CARIDE_BOLUNSUN == 'E';
    const int extraCostField = HoldingTaxCost.IsOn() ? HoldingTaxCost.Value().toInt() : -1;
    const auto extraCost = [&](int n, bool used) {
        return (used && trade) || transferDiscount || (extraCostField >= 0 && extraCostField != n);
    };
    const auto right = [this](TWinControl* field, bool open) { ApplyControlRight(field, open, &form.NFDList); };

    right(altm1, extraCost(1, prm.FAT_ALTM1_VARMI == 'E'));
    right(altm2, extraCost(2, prm.FAT_ALTM2_VARMI == 'E') && !IsSatirBaziTevkifat(kind));
    right(altm3, prm.FAT_ALTM3_VARMI && trade);

    const int reserved = cifRule && kind == afSIrs ? CifDiscount() : 0;
    const bool computed = prm.ISKONTO5 == 'E' && prm.ISKONTO5_HESAPLANSI == 'E' && trade && !offer;
    struct {
        QChar used;
        TKorEdit *amount, *rate, *type;
        const QString& caption;
    } discounts[] = {{prm.ISKONTO3, GenIsk1__1, GenIsk1__2, Genisk1tip, prm.ISKONTO3_TANIM},
        {prm.ISKONTO4, GenIsk2__1, GenIsk2__2, Genisk2tip, prm.ISKONTO4_TANIM},
        {prm.ISKONTO5, GenIsk3__1, GenIsk3__2, Genisk3tip, prm.ISKONTO5_TANIM}};
    for (int n = 1; auto& [used, amount, rate, type, caption] : discounts) {
        right(amount, ((used == 'E' && n != reserved && trade) || transferDiscount) && !(n == 3 && computed));
        right(rate, amount->Enabled());
        SetControlLockTag(type, amount->Enabled());
        if (!caption.isEmpty())
            SetLabel(amount, InLanguage(caption));  // most companies keep the names that they begin with
        n++;
    }
    if (computed && prm.ISKONTO5_TANIM.toUpper().contains("NAKL") && prm.ISKONTO5_TANIM.contains('-'))
        altm2->SetEnabled(false);
    for (const auto& [field, caption] : {std::pair<TKorEdit*, QString>{altm1, prm.FAT_ALTM1_TANIM},
             {altm2, prm.FAT_ALTM2_TANIM}, {altm3, prm.FAT_ALTM3_TANIM}})
        if (!caption.isEmpty())
            SetLabel(field, InLanguage(caption));
    right(toplamkdv, !TransferKinds.contains(kind) && !SlipKinds.contains(kind) && !offer && !duePerLine);
    right(Yuvarlama, (GnlFat ? AmountRules(*GnlFat).rounding : prm.Yuvarlama) > 1 && trade && !offer);

    SiralamaSecenegi->SetVisible(prm.SiralamaSorulsun == 'E');
    if (!SiralamaSecenegi->Items.Count())
        for (const int item : {859, 860, 861, 862, 863, 864, 865, 2135, 2167, 1907, 2850, 1058, 5012})
            SiralamaSecenegi->Items.Add(FormText(item));
}
