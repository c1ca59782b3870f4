#include "module/invoice/form/conditions/gifts.h"
#include "module/conditions/group_conditions.h"
#include "module/conditions/line_relations.h"
#include "module/conditions/variants/variant_codes.h"
#include "module/core/messages/catalogue.h"
#include "module/core/settings/shared_params.h"
#include "module/core/sql/literals.h"
#include "module/invoice/document/form_helpers.h"
#include "module/invoice/document/stage.h"
#include "module/invoice/form/conditions/conditions_tab.h"
#include "module/invoice/form/document_edit.h"
#include "module/invoice/form/feed/line_feed.h"
#include "module/invoice/form/field_rules.h"
#include "module/invoice/form/known_codes.h"
#include "module/invoice/form/lines/edited_row.h"
#include "module/invoice/form/lines/line_editor.h"
#include "module/invoice/form/lines/price_now.h"
#include "module/invoice/form/sources/given_up_goods.h"
#include "module/invoice/lines/document_parcels.h"
#include "module/invoice/lines/parcels.h"
#include "module/invoice/lines/row_columns.h"
#include "module/invoice/lines/who_said.h"
#include "platform/base/errors.h"
#include "platform/ui/loss_question.h"

void TLineGifts::NoteRelations(TGnlKalem& typed, bool isNew)
{
    if (isNew)  // a copy has none of its original's
        typed.Iliskiler = {.Konfigurasyon = typed.Iliskiler.Konfigurasyon, .CiroPayi = typed.Iliskiler.CiroPayi};
    else if (form.FAktifKalem)  // its gift goes with other goods, too
        typed.Iliskiler.MalFazlasiBagi = form.FAktifKalem->Iliskiler.MalFazlasiBagi;
    if (double& promised = typed.Iliskiler.CiroPayi; promised > 0)  // the user may have taken less
        promised = std::min(promised, form.Kosul->CiroKullanimi(typed));
}

bool TLineGifts::AddFor(int index)
{
    const TGnlKalem& line = *GnlFat->FGnlKalemler.GetKalem(index);
    return IsAgreedElsewhere(*GnlFat, line) ? TakeAgreed(line) : AddGift(index);
}

bool TLineGifts::TakesRest(const TGnlKalem& line)
{
    const TLineSources::TSource source = form.Sources->SourceOf(line);
    return !IsOrder(AltFat) && !TLineSources::LinkOf(source, line).number.isEmpty()
        && form.Sources->OpenFor(source, line).goods == 0;
}

// The order or waybill has the gift. Who takes the last of its goods gets whatever is left of that, too.
bool TLineGifts::TakeAgreed(const TGnlKalem& earner)
{
    if (!form.EarnsFreeGoods() || Goods(earner) <= 0)
        return false;
    const std::vector<TAgreedGift> there = GiftsThere(*GnlFat, earner);
    if (there.empty())
        return false;
    const auto [stock, earned] = GiftOf(earner);
    const double missing = TakesRest(earner) ? std::numeric_limits<double>::infinity()
        : stock == there[0].stock            ? earned - FreeGoodsOf(AgreedGiftsOf(*GnlFat, earner))
                                             : 0;
    const int before = form.KalemSayisi();
    form.Sources->GivenUp->TakeGift(earner, there[0].stock, RoundToDecimals(missing, 8));
    if (form.KalemSayisi() == before)
        return false;
    if (IsOrder(AltFat))
        LinkAgreed(earner.STra_SIPKONT);
    return true;
}

// An order is asked itself which goods earned its gifts: by whatever is made of it.
void TLineGifts::LinkAgreed(int place)
{
    form.Edit->Change([&] {
        const TKalemListesi& lines = GnlFat->FGnlKalemler.KlmList();
        const auto earner = std::ranges::find(
            lines, place, [](const TGnlKalemPtr& line) { return line->STra_SIPKONT; });
        if (earner == lines.end())
            return false;
        const TEarnedGifts earned = EarnedGifts(*GnlFat);
        for (TGnlKalem* gift : AgreedGiftsOf(*GnlFat, **earner))
            if (!EarnerOf(earned, *gift))
                LinkFreeGoods(*GnlFat, **earner, *gift);
        return true;
    });
}

bool TLineGifts::AddGift(int index)
{
    TGnlKalem& earner = *GnlFat->FGnlKalemler.GetKalem(index);
    if (!form.EarnsFreeGoods() || Goods(earner) <= 0)
        return false;
    const TKosulDetay detail = form.Kosullar->Evaluate(earner);
    const QString stock = detail.MalFazlasi.StokKod;
    const double quantity = KosulMalFazlasi(detail.MalFazlasi, Goods(earner), GnlFat->NDSVal[ndstMiktar]);
    if (stock.isEmpty() || stock == earner.STra_KOD)
        return false;
    const double due = RoundToDecimals(quantity - FreeGoodsOf(GiftsOf(*GnlFat, earner)), 8);
    double missing = due;
    const auto isSold = [&](const TGnlKalemPtr& line) {
        return line->STra_KOD == stock && Goods(*line) > 0 && IsOfVariants(*line);
    };
    if (due > 0 && std::ranges::any_of(GnlFat->FGnlKalemler.KlmList(), isSold))
        form.Edit->Change([&] { return (missing = GiveChosen(*GnlFat, earner, stock, due)) < due; });
    std::optional<TGnlKalem> gift = missing > 0 ? NewGift(*GnlFat, earner, stock, missing, true) : std::nullopt;
    if (!gift)
        return false;
    gift->STra_BF = gift->Yed_Bf = detail.KalemMFBrutFiyat;
    gift->Stra_KosulK = detail.Kod;
    try {
        return form.Edit->Change([&] {
            LinkFreeGoods(*GnlFat, earner, *gift);
            return Add(*gift);
        });
    } catch (const EAbort&) {  // the user knows why; the line that earned them stays
        return false;
    }
}

std::pair<QString, double> TLineGifts::GiftOf(const TGnlKalem& line)
{
    const TMalFazlasi terms = form.Kosullar->Evaluate(line).MalFazlasi;
    const double gift = KosulMalFazlasi(terms, Goods(line), GnlFat->NDSVal[ndstMiktar]);
    if (terms.StokKod.isEmpty() || terms.StokKod == line.STra_KOD || gift == 0)
        return {};
    return {terms.StokKod, gift};
}

void TLineGifts::AddAll(const std::vector<const TGnlKalem*>& earners)
{
    for (const TGnlKalem* earner : earners)
        AddFor(GnlFat->FGnlKalemler.KalemIndex(earner));
}

void TLineGifts::Leave(TGnlKalem& gift, double pieces)
{
    const int place = GnlFat->FGnlKalemler.KalemIndex(&gift);
    if (pieces == 0 && Goods(gift) == 0) {
        form.DeleteLine(place);
        return;
    }
    TGnlKalem corrected = gift;
    FreeGoods(corrected) = pieces;
    form.Feed->ChangeLines({{place, corrected}});
}

// The gift that a line earned follows its goods and their quantity, as long as it is the one that the condition gave.
// Whoever has deleted it wants none. Where it comes in variants, the user types what is missing.
void TLineGifts::Follow(int index, const TGnlKalem& earlier)
{
    const TGnlKalemler& lines = GnlFat->FGnlKalemler;
    const TGnlKalem* const earner = lines.GetKalem(index);
    const TGnlKalem line = *earner;
    const bool same = Goods(line) == Goods(earlier) && line.STra_KOD == earlier.STra_KOD;
    if (same || !form.EarnsFreeGoods() || ReturnsGoodsOfInvoice(*GnlFat, line))
        return;
    const auto rows = form.Kosullar->RowsOf(earlier, !GiftsOf(*GnlFat, *earner).empty());
    const auto [stockBefore, before] = GiftOf(earlier);
    const auto [stock, now] = GiftOf(line);
    const bool takesRest = Goods(line) > Goods(earlier) && TakesRest(line);
    if (stock == stockBefore && now == before && !takesRest)
        return;
    if (before == 0) {
        if (AgreedWholes(*GnlFat, {&line}).front())
            TakeAgreed(line);
        else
            AddGift(index);
        return;
    }
    std::vector<TGnlKalem*> gifts = GiftsOf(*GnlFat, *earner);
    if (gifts.empty())
        gifts = AgreedGiftsOf(*GnlFat, earlier);
    const bool inVariants = NeededSession().Company().EsnekYap && IsStockConfigurable(stockBefore)
        && !IsAgreedElsewhere(*GnlFat, line);  // there somebody has said which
    const double given = FreeGoodsOf(gifts);
    if ((inVariants ? given > before : given != before) || (!gifts.empty() && gifts[0]->STra_KOD != stockBefore))
        return;
    const double surplus = RoundToDecimals(stock == stockBefore ? given - now : given, 8);
    TakeBackGifts(gifts, surplus, [this](TGnlKalem& gift, double left) { Leave(gift, left); });
    if (stock != stockBefore || (inVariants && surplus < 0))
        AddFor(lines.KalemIndex(earner));
    else if (surplus < 0)
        Leave(*gifts.back(), FreeGoods(*gifts.back()) - surplus);
    if (takesRest)
        TakeAgreed(line);
}

bool TLineGifts::Add(TGnlKalem& gift)
{
    form.BeginLine(-1, nullptr);  // without a row, which a header that is put right may not have opened yet
    form.PriceNow->TakeCustomersCurrency(gift);
    return AddLine(gift);
}

bool TLineGifts::AddLine(TGnlKalem& line)
{
    if (!line.KoliStok || !form.ParamFlagSet())
        return GnlFat->FGnlKalemler.KalemEkleDuzelt(line, nullptr, true);
    GnlFat->Parcels.KarmaKoliIsle(line, true, form.SipAltFat);
    return true;
}

// What lines have earned of a stock, and nobody has taken yet. The order may not say in which variant.
std::vector<TLineGifts::TDueGift> TLineGifts::Due(const QString& stock)
{
    const TGroupConditions groups = ReadGroupConditions(*GnlFat);
    const auto isOfGroup = [&](const TGnlKalemPtr& line) {
        return std::ranges::any_of(
            groups, [&](const TGrupKosulInfo& group) { return std::ranges::count(group.FreeGoods, line.get()) > 0; });
    };
    double left = 0;
    std::vector<TGnlKalem*> others;
    for (const TGnlKalemPtr& line : GnlFat->FGnlKalemler.KlmList()) {
        if (line->IsInParcel() || isOfGroup(line))
            continue;
        if (line->STra_KOD != stock && Goods(*line) > 0)
            others.push_back(line.get());
        else if (line->STra_KOD == stock && FreeGoods(*line) != 0 && !IsAgreedElsewhere(*GnlFat, *line)
            && form.Kosullar->HasTypedFreeGoods(*line))
            left -= FreeGoods(*line);
    }
    std::vector<TDueGift> due;
    {
        const TKosul::TReadTogether together(*form.Kosul, {others.begin(), others.end()});
        for (TGnlKalem* line : others)
            if (const auto [given, pieces] = GiftOf(*line); given == stock && GiftsThere(*GnlFat, *line).empty()) {
                due.push_back({line, pieces});
                left += pieces;
            }
    }
    TEarnedGifts earned = EarnedGifts(*GnlFat);
    for (TDueGift& gift : due) {
        gift.pieces = left > 0 ? std::min(left, gift.pieces - FreeGoodsOf(earned[gift.earner])) : 0;
        left -= std::max(gift.pieces, 0.0);
    }
    std::erase_if(due, [](const TDueGift& gift) { return gift.pieces <= 0; });
    for (const TGrupKosulInfo& group : groups)
        if (const double missing = group.Missing();
            missing > 0 && std::ranges::count(FreeStocksOf(group, *GnlFat), stock, &TFreeStock::code) > 0)
            due.push_back({nullptr, missing, group.Key(), group.KosDet.Kod});
    return due;
}

// Only the user knows in which variants a gift goes. He types them as any goods, and pays for those beyond it, or as
// free ones. Who names another price sells them, and nobody opens a box, or divides serials, for a gift.
bool TLineGifts::AddWithGifts(const std::vector<TGnlKalem>& typed)
{
    if (!IsOfVariants(typed[0]) || !form.EarnsFreeGoods() || IsAgreedElsewhere(*GnlFat, typed[0]))
        return false;
    std::vector<TDueGift> due = Due(typed[0].STra_KOD);
    if (due.empty())
        return false;
    std::vector<std::pair<TGnlKalem*, TGnlKalem>> lines;  // with the line that earned them
    bool hasGifts = false;
    for (const TGnlKalem& whole : typed) {
        TGnlKalem rest = whole, asked = whole;
        const bool isFree = Goods(whole) == 0;
        double& left = isFree ? FreeGoods(rest) : Goods(rest);
        const double asTyped = left;
        asked.TypedPrice.reset();
        asked.Soyleyen.clear();
        const bool mayBeFree = (isFree || FreeGoods(whole) == 0 || form.Kosullar->HasFreeGoodsAsGiven(whole))
            && whole.Iliskiler.CiroPayi == 0 && (whole.STra_BF == 0 || !form.PriceNow->IsTyped(asked));
        for (TDueGift& gift : due) {
            const double pieces = PiecesForGift(*GnlFat, whole, std::min(gift.pieces, left));
            if (!mayBeFree || pieces <= 0)
                continue;
            TGnlKalem& free = lines.emplace_back(gift.earner, whole).second;
            hasGifts = true;
            if (gift.group) {
                free.Iliskiler.GrupMalFazlasi = gift.group;
                free.Stra_KosulK = gift.condition;
            }
            Goods(free) = 0;
            FreeGoods(free) = pieces;
            LeaveDiscounts(free);
            NoteWhoSaid(free, LineTerm::FreeGoods, SaidBy::Offer);
            gift.pieces -= pieces;
            left -= pieces;
        }
        if (left == 0 && asTyped != 0)
            continue;
        if (!isFree && left != asTyped)
            form.Kosullar->FollowQuantity(rest, whole);
        lines.emplace_back(nullptr, rest);
    }
    if (!hasGifts)
        return false;
    return form.Edit->Change([&] {
        for (auto& [earner, line] : lines) {
            if (earner)
                LinkFreeGoods(*GnlFat, *earner, line);
            form.BeginLine(-1, nullptr);
            if (!AddLine(line))
                Abort();
        }
        return true;
    });
}

// What was typed as any goods is put right as any goods: he has typed them all, the free ones among them.
void TLineGifts::Count(TGnlKalem& typed, const TGnlKalem& before)
{
    if (!IsOfVariants(typed) || !form.EarnsFreeGoods() || Goods(before) != 0 || Goods(typed) <= 0
        || FreeGoods(typed) != FreeGoods(before) || typed.STra_BF != before.STra_BF
        || WhoSaid(before, LineTerm::FreeGoods) != SaidBy::Offer || IsAgreedElsewhere(*GnlFat, typed))
        return;
    const TGnlKalem* const earner = EarnerOf(EarnedGifts(*GnlFat), *form.FAktifKalem);  // null: a group of lines
    double free = FreeGoods(before);
    if (typed.Olcubr <= 1 && typed.SeriTakibi != 'E')
        for (const TDueGift& gift : Due(typed.STra_KOD))
            free += gift.earner == earner ? gift.pieces : 0;
    FreeGoods(typed) = std::min(free, Goods(typed));
    Goods(typed) = RoundToDecimals(Goods(typed) - FreeGoods(typed), 8);
}

bool TLineGifts::IsGift(const TGnlKalem& edited) const
{
    const TGnlKalem* const stored = form.FAktifKalem;
    return stored && edited.IncKeyNo == stored->IncKeyNo && FreeGoods(*stored) != 0
        && (EarnerOf(EarnedGifts(*GnlFat), *stored) || std::ranges::any_of(GroupGifts(*GnlFat), [&](const auto& group) {
               return std::ranges::count(group.second, stored) > 0;
           }));
}

// The quantities of a line and its free goods fit each other: neither is changed alone.
void TLineGifts::LockQuantities()
{
    const TGnlKalem* line = form.FAktifKalem;
    if (!line || !form.EarnsFreeGoods() || !TiedGoodsStayTogether.IsOn())
        return;
    const TEarnedGifts gifts = EarnedGifts(*GnlFat);
    const bool related = gifts.contains(line) || EarnerOf(gifts, *line);
    const auto holdsLine = [&](const auto& group) { return std::ranges::count(group.second, line) > 0; };
    if (!related && std::ranges::none_of(GroupGifts(*GnlFat), holdsLine))
        return;
    for (TDBNumber* quantity : {form.Miktar.get(), form.Miktar2.get(), related ? form.Malfazlasi.get() : nullptr})
        Allow(quantity, false);
}

bool TLineGifts::DeleteWithGifts(int index)
{
    const TGnlKalem* const line = GnlFat->FGnlKalemler.GetKalem(index);
    const int before = form.KalemSayisi();
    const bool whole = form.AreAllOfDocument({line});
    TEarnedGifts earned = form.ConditionsApply() ? EarnedGifts(*GnlFat) : TEarnedGifts();
    const TGnlKalem* const earner = EarnerOf(earned, *line);
    std::vector<TGnlKalem*> gifts = earned[line];
    std::ranges::remove_copy(earned[earner], std::back_inserter(gifts), line);
    if (gifts.empty() && form.ConditionsApply())
        gifts = AgreedGiftsOf(*GnlFat, *line);
    const bool isTold = form.DeleteLine(index);  // its relations go with its row
    if (!whole && form.KalemSayisi() < before) {
        form.FGrpIskYansitildi = false;
        AskDelete(earner, gifts);
    }
    return isTold;
}

void TLineGifts::AskDelete(const TGnlKalem* earner, std::vector<TGnlKalem*>& gifts)
{
    std::erase_if(gifts, [this](const TGnlKalem* gift) { return GnlFat->FGnlKalemler.KalemIndex(gift) < 0; });
    const TGnlKalem* const first = earner || gifts.empty() ? earner : gifts[0];
    if (!first
        || ShowMessageDialog(Msg(3381, "Another line belongs to the deleted one") + '\n' + Msg(1728, "Stock:")
                   + first->STra_KOD + '\n',
               mkYesNo)
            != mrYes)
        return;
    std::vector<const TGnlKalem*> going;
    if (earner)
        going.push_back(earner);
    std::ranges::copy_if(gifts, std::back_inserter(going), [](const TGnlKalem* gift) { return Goods(*gift) == 0; });
    if (form.AreAllOfDocument(going) && ShowMessageDialog(line_editor::Message(9120), mkYesNoLoss) != mrYes)
        return;
    if (earner)
        form.DeleteLine(GnlFat->FGnlKalemler.KalemIndex(earner));
    TakeBackGifts(gifts, FreeGoodsOf(gifts), [this](TGnlKalem& gift, double left) { Leave(gift, left); });
}
