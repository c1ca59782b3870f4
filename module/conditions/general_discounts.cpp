#include "module/conditions/general_discounts.h"
#include "module/invoice/document/conversion/merging.h"
#include "module/invoice/document/header_json.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/stage.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/lines/list_prices.h"
#include "module/invoice/params/param_record.h"
#include <set>

Numbered<bool, 3> DiscountsInUse(const PARAM& prm)
{
    return {{prm.ISKONTO3 == 'E', prm.ISKONTO4 == 'E', prm.ISKONTO5 == 'E' && prm.ISKONTO5_HESAPLANSI == 'H'}};
}

TIskontolar OfferedDiscounts(const TGnlFat& document, const TKosul* condition)
{
    const PARAM& prm = document.Prm;
    TIskontolar rates = condition ? condition->DiscountsOf(document) : TIskontolar();
    if (!condition && prm.SABISKMALBAZ != 'E')
        rates[1] = document.Ust.Cari.ISKONTO_ORANI;
    return rates;
}

static bool SameRate(double a, double b) { return std::abs(a - b) < 1e-6; }  // as far as it is stored

static Numbered<double, 3>& OwnRates(const TGnlFat& document, TGnlKalem& line)
{
    return document.Onaylandimi() ? line.KalemDetay.GenIskOran : line.KalemGenIskOran;
}

static Numbered<double, 3> OfferedNow(const TGnlFat& document)
{
    std::optional<TKosul> condition;
    if (IsUnderCondition(document.Ust))
        condition.emplace(document).Hazirla(document.Ust.KosulKodu, document);
    const TIskontolar offered = OfferedDiscounts(document, condition ? &*condition : nullptr);
    const Numbered<bool, 3> inUse = DiscountsInUse(document.Prm);
    Numbered<double, 3> rates;
    for (int n = 1; n <= 3; n++)
        rates[n] = inUse[n] ? offered[n] : 0;
    return rates;
}

Numbered<double, 3> RatesWithoutSource(const TGnlFat& document)
{
    std::optional<Numbered<double, 3>> offered;
    Numbered<double, 3> rates;
    for (int n = 1; n <= 3; n++) {
        rates[n] = EnteredRate(document.Ust.Gen_Isk[n]);
        bool differs = false, follows = HasTypedDiscount(document.Ust, n);
        std::set<double> typed;
        for (const TGnlKalemPtr& line : document.FGnlKalemler.KlmList()) {
            const double own = OwnRates(document, *line)[n];
            const bool isTyped = OriginOf(document.Ust.FtIrSip, *line) == Origin::ByHand
                && !ReturnsGoodsOfInvoice(document, *line);
            differs |= own != 0;
            if (isTyped && own != 0)
                typed.insert(std::max(own, 0.0));
            else if (isTyped)  // its totals are still to be made
                follows |= !document.Onaylandimi();
        }
        if (!differs || follows)
            continue;
        if (typed.size() != 1 && !offered)  // those of a copy may have come from several documents
            offered = OfferedNow(document);
        rates[n] = typed.size() == 1 ? *typed.begin() : (*offered)[n];
    }
    return rates;
}

namespace {
class TFollowingRate {  // one of the three
public:
    TFollowingRate(
        const TKosul& condition, TGnlFat& document, const TDiscountBases& before, const TDiscountBases& now, int number)
        : condition(condition), document(document), before(before), now(now), number(number),
          shown(document.Ust.Gen_Isk[number]), entered(Follow(EnteredRate(shown), {}))
    {}

    void Give(const std::vector<std::optional<TGnlKalem>>& wholes)
    {
        const TKalemListesi& lines = document.FGnlKalemler.KlmList();
        bool changed = !SameRate(entered, EnteredRate(shown));
        std::vector<double> rates;
        for (size_t i = 0; i < lines.size(); i++) {
            rates.push_back(Of(*lines[i], wholes[i]));
            changed |= !SameRate(rates[i], Had(*lines[i]));
        }
        if (!changed)
            return;
        const double highest = rates.empty() ? entered : std::ranges::max(rates);
        shown = {.Oran = highest, .Tip = condition.FKosulGenel.GenelIskTipleri[number]};
        FollowHeaderDiscount(document.FGnlKalemler, number);
        if (std::ranges::all_of(rates, [&](double rate) { return SameRate(rate, highest); }))
            return;
        shown.OrtalamaOran = highest;  // the totals put their average here
        shown.GirilenOran = entered;
        for (size_t i = 0; i < lines.size(); i++)
            OwnRates(document, *lines[i])[number] = rates[i] > 0 ? rates[i] : -1;
    }
private:
    double Given(const TDiscountBases& bases, const QString& source) const
    {
        const auto base = bases.find(source);
        return base == bases.end() ? 0 : condition.DiscountsFor(base->second)[number];
    }

    double Follow(double had, const QString& source) const
    {
        return SameRate(had, Given(before, source)) ? Given(now, source) : had;
    }

    double Had(TGnlKalem& line) const
    {
        const double own = OwnRates(document, line)[number];
        return own != 0 ? std::max(own, 0.0) : EnteredRate(shown);
    }

    // The condition asks for the discounts of each document anew, whatever was agreed before.
    bool IsRenewed(const TGnlKalem& line) const
    {
        const TKosulMas& master = condition.FKosulMas;
        return IsBilledWhole(line) ? master.IrsFiyatGuncellensin || master.SipFiyatGuncellensin
            : IsOfWaybill(line)    ? master.IrsFiyatGuncellensin
                                   : master.SipFiyatGuncellensin;
    }
    bool IsOfWaybill(const TGnlKalem& line) const
    {
        return IsInvoice(document.Ust.FtIrSip) && !line.Irsaliyeno.isEmpty();
    }
    bool IsBilledWhole(const TGnlKalem& line) const
    {
        return IsOfWaybill(line) && document.Prm.IrsaliyeParcalama != 'E';
    }

    double Of(TGnlKalem& line, const std::optional<TGnlKalem>& whole) const
    {
        const QString source = SourceNumber(document, line);
        const double had = Had(line), there = whole ? std::max(whole->KalemGenIskOran[number], 0.0) : had;
        if (source.isEmpty() || (OwnRates(document, line)[number] == 0 && IsRenewed(line)))
            return entered;
        if (const auto goods = before.find(source); goods == before.end() || goods->second == now.at(source))
            return had;
        if (!whole || IsRenewed(line))
            return Follow(had, source);
        // Somebody may have agreed otherwise on the waybill between this invoice and its order.
        return IsBilledWhole(line) && !SameRate(had, Given(before, source)) ? had : there;
    }

    const TKosul& condition;
    TGnlFat& document;
    const TDiscountBases &before, &now;
    const int number;
    TGenIsk& shown;
    const double entered;  // of goods that came from no other document
};
}

void FollowGoods(
    const TKosul& condition, TGnlFat& document, const TDiscountBases& before, const Numbered<bool, 3>& which)
{
    const TDiscountBases now = DiscountBasesOf(document);
    if (now == before)
        return;
    std::vector<const TGnlKalem*> lines;
    for (const TGnlKalemPtr& line : document.FGnlKalemler.KlmList())
        lines.push_back(line.get());
    const std::vector<std::optional<TGnlKalem>> wholes = AgreedWholes(document, lines);
    for (int n = 1; n <= 3; n++)
        if (which[n])
            TFollowingRate(condition, document, before, now, n).Give(wholes);
}
