/*
 * Works out the three general discounts of a document from its goods and writes them to its header
 * and lines. DiscountBasesOf sums the goods into bases, one for all of them and one for each
 * document they came from; a prepared TKosul turns a base into rates, and GiveRates stores them.
 * TakeConditionDiscounts gives the rates anew, while FollowGoods moves those that still equal what
 * the condition gave for the former goods. Both ask TypedInSources what was typed into the
 * sources. Rates and typed marks go by position in the line list, so the list must not change
 * between reading and writing.
 */
#include "module/conditions/general_discounts.h"
#include "module/conditions/condition_reads.h"
#include "module/conditions/line_terms.h"
#include "module/conditions/terms_now.h"
#include "module/core/sql/literals.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/conversion/merging.h"
#include "module/invoice/document/header_json.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/stage.h"
#include "module/invoice/lines/average_days.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/lines/list_prices.h"
#include "module/invoice/lines/waybills/waybill_parking.h"
#include "module/invoice/params/param_record.h"
#include <set>

// ---- What a condition gives for all goods

static const TSpecialParam firstDiscountOfCondition{
    "FATURA", "ISK1KOSULDAN", 43624, "A condition without general discount 1 does not take"};

// The rate of the customer's card is added to the first discount only where the condition has no
// first rate of its own and no fixed date in SabitVadeTar, and the special parameter is off.
bool TKosul::TakesDiscountOfCard() const
{
    return FKosulMas.IskMiFaizMi == 'H' && FKosulGenel.IskOran[1] == 0 && IsZeroDate(FKosulGenel.SabitVadeTar)
        && !firstDiscountOfCondition.IsOn();
}

// What a condition with a discount for paying early goes by: the days that each line was asked for, or that the
// condition names for the goods. Weighted by what is paid for them; there may be no totals yet.
static double AgreedDays(const TGnlFat& document)
{
    const TUstBilgiler& header = document.Ust;
    TKosul engine(document);
    if (IsUnderCondition(header))
        engine.Hazirla(header.KosulKodu, document);
    // The bases then carry 0 days, which GeneralDiscounts takes as nothing to be early against.
    // Leaving here also spares reading the terms of the lines.
    if (engine.FKosulMas.IskMiFaizMi != 'E' || engine.FKosulGenel.PesinIskOran == 0)
        return 0;
    std::vector<const TGnlKalem*> lines;
    for (const TGnlKalemPtr& line : document.FGnlKalemler.KlmList())
        if (!line->KoliStok)  // what it holds counts
            lines.push_back(line.get());
    const TKosul::TReadTogether together(engine, lines);
    TAverageDays days;
    for (const TGnlKalem* line : lines) {
        // The terms go into a copy, so that working out a discount leaves the document as it is.
        // With vade_gun at 'E' the copy keeps the days that the line has.
        TGnlKalem agreed = *line;
        if (document.Prm.vade_gun != 'E')
            try {
                ApplyConditionToLine(engine, TermsOf(engine, header, *line, document.Prm.satirbazikosul == 'E'),
                    document, {.Term = true}, agreed);
            } catch (const EKorvanWarning&) {  // it doesn't have them any more: they are due with the document
            }
        long double price = line->STra_BF;
        // Each discount comes off what the one before it left: 100 with 10 % and 5 % becomes 90
        // and then 85.50. The first may be an amount, which is subtracted as it stands.
        for (int slot = 1; slot <= 6; slot++) {
            const double discount = LineDiscount(*line, slot);
            price -= slot == 1 && line->Isk_Flag == itTutar ? discount : price * discount / 100;
        }
        // The weight is the discounted value: 300 due in 30 days and 100 due in 90 average 45
        // days.
        days.Add(price * Goods(*line), agreed.STra_ODEGUN);
    }
    return days.Whole();
}

TDiscountBases DiscountBasesOf(const TGnlFat& document, const TDiscountBases& before)
{
    const TDiscountBase none{
        .averageDays = AgreedDays(document), .days = document.Ust.OdemeGunu, .ofCard = document.Ust.Cari.ISKONTO_ORANI};
    // The bases share days and card and differ in amount and quantity. The typed goods need
    // neither days nor card, as they are not stored but at most added to other bases.
    TDiscountBase all = none, typed;
    TDiscountBases bases;
    for (const TGnlKalemPtr& line : document.FGnlKalemler.KlmList()) {
        const QString source = SourceNumber(document, *line);
        // The entry is made before a parcel is skipped, so that the source of each line has a
        // base, if need be one of 0. TFollowingRate::Of relies on this when it calls at().
        TDiscountBase& own = source.isEmpty() ? typed : bases.try_emplace(source, none).first->second;
        if (line->KoliStok)  // what it holds counts
            continue;
        for (TDiscountBase* base : {&all, &own}) {
            base->amount += RangeBase('T', *line, line->STra_BF);
            base->quantity += RangeBase('M', *line, line->STra_BF);
        }
    }
    // True while no source has disappeared since before. It also holds when nothing was passed as
    // before.
    const bool fromOne = std::ranges::all_of(
        before, [&](const auto& base) { return base.first.isEmpty() || bases.contains(base.first); });
    for (auto& [number, base] : bases) {
        const auto had = before.find(number);
        // If an order had 1000 here and now has 800, typed goods of 150 bring its base to 950. The
        // margin of 0.005 keeps a rounding difference from passing for a decrease.
        if ((bases.size() == 1 && fromOne) || (had != before.end() && had->second.amount - base.amount > 0.005)) {
            base.amount += typed.amount;
            base.quantity += typed.quantity;
        }
    }
    // Entered after the loop: earlier it would count as a source in bases.size() and could have
    // the typed goods added a second time.
    bases[{}] = all;
    return bases;
}

TIskontolar TKosul::DiscountsFor(const TDiscountBase& base) const
{
    TIskontolar rates = GeneralDiscounts(base);
    if (TakesDiscountOfCard())
        rates[1] += base.ofCard;
    return rates;
}

TIskontolar TKosul::DiscountsOf(const TGnlFat& document) const
{
    return DiscountsFor(DiscountBasesOf(document).at({}));
}

void TKosul::GenelIskontolariVer(const TGnlFat& GnlFat, TIskontolar& Isk) const
{
    // Leaves out the rate of the card, which DiscountsOf adds where the condition takes it.
    Isk = GeneralDiscounts(DiscountBasesOf(GnlFat).at({}));
}

TIskontolar TKosul::GeneralDiscounts(const TDiscountBase& base) const
{
    TIskontolar Isk;
    // Gives the number of the range that the goods reach, by quantity or by amount as the range
    // says, and 0 for none.
    const auto reached = [&](const TRangeIskonto& range) {
        return ReachedRange(range, range.MiktarmiTutarmi == 'M' ? base.quantity : base.amount);
    };
    const TRangeIskonto &own = FKosulGenel.GenelRangeIskonto, &extra = FKosulGenel.EkKosulRangeIskonto;
    if (const int range = own.Varmi ? reached(own) : 0)
        Isk[own.HangiIsk] = own.Iskler[range];
    // Comes after the condition's own range, because the extra one is combined with the discount
    // that is already there.
    AddRange(extra, extra.Varmi ? reached(extra) : 0, FKosulGenel.IskToplamSekli, FKosulGenel.IlaveSekli, Isk);

    const Numbered<double, 3>& rates = FKosulGenel.IskOran;
    // The fixed rates are added to what the ranges gave, not put in their place.
    if (FKosulMas.IskMiFaizMi != 'E' || FKosulMas.FiyattanDusulsun || base.days < 0) {
        for (int i = 1; i <= 3; i++)
            Isk[i] += rates[i];
        return Isk;
    }
    // Paid earlier than the lines agree on average, the document earns the cash discount for each 30 days.
    if (base.averageDays <= 0 || base.days >= base.averageDays) {
        // The document is not paid earlier than agreed, so nothing is earned for it and the first
        // fixed rate alone is added.
        Isk[1] += rates[1];
        return Isk;
    }
    const int slot = FKosulMas.PesinGenelIsk;
    const bool hasSlot = slot >= 1 && slot <= 3;
    // With 90 days agreed on average, 30 on the document and a PesinIskOran of 2, this adds (90 -
    // 30) / 30 * 2 = 4. It goes to the first discount if PesinGenelIsk is outside 1 to 3.
    Isk[hasSlot ? slot : 1] += (base.averageDays - base.days) / 30 * FKosulGenel.PesinIskOran;
    // The slot brings its own fixed rate or, if it has none, the first one: with slot 2 and fixed
    // rates of 5, 0 and 0, the first discount gets 5.
    if (hasSlot)
        Isk[rates[slot] > 0 ? slot : 1] += rates[rates[slot] > 0 ? slot : 1];
    return Isk;
}

// ---- What a document has of it

Numbered<bool, 3> DiscountsInUse(const PARAM& prm)
{
    // The third needs both parameters. Where it is not in use, TakeConditionDiscounts leaves it
    // alone and OfferedNow counts it as 0.
    return {{prm.ISKONTO3 == 'E', prm.ISKONTO4 == 'E', prm.ISKONTO5 == 'E' && prm.ISKONTO5_HESAPLANSI == 'H'}};
}

TIskontolar OfferedDiscounts(const TGnlFat& document, const TKosul* condition)
{
    const PARAM& prm = document.Prm;
    // With a condition, DiscountsFor decides about the card. Without one the card's rate is the
    // first discount, unless SABISKMALBAZ is 'E'.
    TIskontolar rates = condition ? condition->DiscountsOf(document) : TIskontolar();
    if (!condition && prm.SABISKMALBAZ != 'E')
        rates[1] = document.Ust.Cari.ISKONTO_ORANI;
    return rates;
}

static bool SameRate(double a, double b) { return std::abs(a - b) < 1e-6; }  // as far as it is stored

static Numbered<double, 3>& OwnRates(const TGnlFat& document, TGnlKalem& line)
{
    // Returned by reference because GiveRates writes through it too. Reading and writing must pick
    // the same field for the stage of the document.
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

// An order has agreed on 10 %, and its waybill brought a lamp beside its goods, with 5 %: that is the rate of the lamp,
// and of what is typed next. Where no typed line tells it, or several do, it is what the customer gets now.
Numbered<double, 3> RatesWithoutSource(const TGnlFat& document)
{
    std::vector<TGnlKalem*> all, typed;
    for (const TGnlKalemPtr& line : document.FGnlKalemler.KlmList()) {
        all.push_back(line.get());
        // Goods returned from an invoice are left out although entered by hand: their rate belongs
        // to that invoice and tells nothing about new goods.
        if (OriginOf(document.Ust.FtIrSip, *line) == Origin::ByHand && !ReturnsGoodsOfInvoice(document, *line))
            typed.push_back(line.get());
    }
    std::optional<Numbered<double, 3>> offered;
    Numbered<double, 3> rates;
    for (int n = 1; n <= 3; n++) {
        const auto own = [&](TGnlKalem* line) { return OwnRates(document, *line)[n]; };
        const auto followsHeader = [&](TGnlKalem* line) { return own(line) == OwnRate::OfDocument; };
        rates[n] = EnteredRate(document.Ust.Gen_Isk[n]);
        const bool isNew = !document.Onaylandimi() && std::ranges::any_of(typed, followsHeader);  // totals are to come
        // The header's rate stands where it was typed, where no line departs from it, or where a
        // typed line of a new document still follows it. A document without lines ends here too,
        // since all_of is true for an empty list.
        if (isNew || HasTypedDiscount(document.Ust, n) || std::ranges::all_of(all, followsHeader))
            continue;
        // Being a set, it holds one rate for two lamps at 5 %, while lamps at 5 % and 8 % make two
        // and lead to the customer's present offer. A line marked as having no discount counts as
        // 0.
        std::set<double> told;
        for (TGnlKalem* line : typed)
            if (!followsHeader(line))
                told.insert(std::max(own(line), 0.0));
        // Kept for the remaining numbers, as finding it prepares a condition and sums the goods.
        if (told.size() != 1 && !offered)
            offered = OfferedNow(document);
        rates[n] = told.size() == 1 ? *told.begin() : (*offered)[n];
    }
    return rates;
}

// By number.
using TTypedThere = std::map<QString, Numbered<bool, 3>>;
static TTypedThere TypedIn(
    const char* table, const QStringList& kinds, const QStringList& numbers, const QString& customer)
{
    TTypedThere typed;
    if (numbers.isEmpty())
        return typed;
    TXQuery q;
    // The Like only narrows the rows down; HasTypedDiscount decides for each of the three numbers.
    for (q.RecSQL(Sql("Select FATIRS_NO, EXTERNALREFID, GEN_ISK1O, GEN_ISK2O, GEN_ISK3O From %1 Where FTIRSIP In %2"
                      " And FATIRS_NO In %3 And CARI_KODU = %4 And EXTERNALREFID Like '%\"TypedDiscount%'",
             SqlPiece{table}, kinds, numbers, customer));
         !q.Eof(); q.Next()) {
        TUstBilgiler header;
        header.ExternalRefId = q.Fields(1).AsString();
        for (int n = 1; n <= 3; n++) {
            header.Gen_Isk[n].Oran = q.Fields(n + 1).AsFloat();
            // Several kinds are searched, so two rows may have the same number, and a later one
            // must not clear the mark of an earlier one.
            typed[q.Fields(0).AsString()][n] |= HasTypedDiscount(header, n);
        }
    }
    return typed;
}

std::vector<Numbered<bool, 3>> TypedInSources(const TGnlFat& document, const std::vector<const TGnlKalem*>& lines)
{
    const TAltFat kind = document.Ust.FtIrSip;
    // An order looks to offers. The other kinds look to waybills, and to the order that a line
    // names besides.
    const bool sale = document.IsSatisTarafi(), ofOffers = IsOrder(kind);
    const TAltFat source = ofOffers ? (sale ? afSatTeklif : afAlTeklif)
        : sale                      ? afSIrs
                                    : afAIrs,
                  order = sale ? afSSip : afASip;  // which such a waybill delivers
    QStringList sources, orders;
    for (const TGnlKalem* line : lines) {
        if (NamesItsSource(kind, line->Irsaliyeno))
            sources += line->Irsaliyeno;
        if (!ofOffers && !line->STra_SIPNUM.isEmpty())
            orders += line->STra_SIPNUM;
    }
    const QString customer = document.Ust.Cari.Kod;
    const QStringList kinds = QStringList{QChar(AltFatKod[source])} + (ofOffers ? QStringList() : SetAsideKinds(sale));
    const TTypedThere inSources = TypedIn(AltFatUstTablo[source], kinds, sources, customer),
                      inOrders = TypedIn(AltFatUstTablo[order], {QChar(AltFatKod[order])}, orders, customer);
    // One entry for each line, in the order in which they were passed. A mark in either the source
    // or the order is enough.
    std::vector<Numbered<bool, 3>> typed(lines.size());
    for (size_t i = 0; i < lines.size(); i++)
        for (const auto& [found, number] :
            {std::pair{&inSources, QString(lines[i]->Irsaliyeno)}, {&inOrders, QString(lines[i]->STra_SIPNUM)}})
            if (const auto there = found->find(number); there != found->end())
                for (int n = 1; n <= 3; n++)
                    typed[i][n] |= there->second[n];
    return typed;
}

// Each line has its own, as far as they differ. "entered": of goods that came from no other document.
static void GiveRates(TGnlFat& document, int number, const std::vector<double>& rates, double entered, int kind)
{
    TGenIsk& shown = document.Ust.Gen_Isk[number];
    const double highest = rates.empty() ? entered : std::ranges::max(rates);
    // This replaces the whole record, so a caller that still needs the former rate must have read
    // it before.
    shown = {.Oran = highest, .Tip = kind};
    FollowHeaderDiscount(document.FGnlKalemler, number);
    if (std::ranges::all_of(rates, [&](double rate) { return SameRate(rate, highest); }))
        return;
    shown.OrtalamaOran = highest;  // the totals put their average here
    shown.GirilenOran = entered;
    for (size_t i = 0; const TGnlKalemPtr& line : document.FGnlKalemler.KlmList()) {
        const double rate = rates[i++];
        // There must be one rate for each line, in list order. A rate of 0 needs its own mark,
        // because a stored 0 means that the line follows the header.
        OwnRates(document, *line)[number] = rate > 0 ? rate : OwnRate::None;
    }
}

void TakeConditionDiscounts(TGnlFat& document, const TKosul& condition)
{
    TIskontolar gives;
    condition.GenelIskontolariVer(document, gives);
    const Numbered<bool, 3> inUse = DiscountsInUse(document.Prm);
    const std::vector<Numbered<bool, 3>> typed = TypedInSources(document, LinesOf(document));
    for (int n = 1; n <= 3; n++) {
        // The test for an empty list matters, as all_of is true for it: a document without lines
        // still gets the rate into its header.
        if (!inUse[n] || (!typed.empty() && std::ranges::all_of(typed, [n](const auto& of) { return of[n]; })))
            continue;
        const double had = EnteredRate(document.Ust.Gen_Isk[n]);
        std::vector<double> rates;
        for (const TGnlKalemPtr& line : document.FGnlKalemler.KlmList()) {
            const double own = OwnRates(document, *line)[n];
            // rates.size() is the index of the current line, whose rate is not added yet. A line
            // with a typed source keeps its own rate, or what the header had.
            rates.push_back(!typed[rates.size()][n] ? gives[n] : own != 0 ? std::max(own, 0.0) : had);
        }
        GiveRates(document, n, rates, gives[n], condition.FKosulGenel.GenelIskTipleri[n]);
    }
}

namespace {
// Moves one general discount from the former goods to the present ones. The rates of all lines are
// worked out before GiveRates writes, because Had and Of still read the header and lines that it
// overwrites.
class TFollowingRate {  // one of the three
public:
    TFollowingRate(
        const TKosul& condition, TGnlFat& document, const TDiscountBases& before, const TDiscountBases& now, int number)
        : condition(condition), document(document), before(before), now(now), number(number),
          shown(document.Ust.Gen_Isk[number]), entered(Follow(EnteredRate(shown), {}))
    {}

    // "typed": what somebody has typed into the sources of the lines.
    void Give(const std::vector<std::optional<TGnlKalem>>& wholes, const std::vector<Numbered<bool, 3>>& typed)
    {
        const TKalemListesi& lines = document.FGnlKalemler.KlmList();
        bool changed = !SameRate(entered, EnteredRate(shown));
        std::vector<double> rates;
        for (size_t i = 0; i < lines.size(); i++) {
            rates.push_back(Of(*lines[i], wholes[i], typed[i][number]));
            changed |= !SameRate(rates[i], Had(*lines[i]));
        }
        // If no rate comes out differently, header and lines stay untouched, and so does the kind
        // of discount in the header.
        if (!changed)
            return;
        GiveRates(document, number, rates, entered, condition.FKosulGenel.GenelIskTipleri[number]);
    }
private:
    double Given(const TDiscountBases& bases, const QString& source) const
    {
        const auto base = bases.find(source);
        return base == bases.end() ? 0 : condition.DiscountsFor(base->second)[number];
    }

    double Follow(double had, const QString& source) const
    {
        // Say the condition gave 5 for the former goods and gives 10 for the present ones: a rate
        // of 5 becomes 10, while a rate of 7 was agreed otherwise and stays.
        return SameRate(had, Given(before, source)) ? Given(now, source) : had;
    }

    double Had(TGnlKalem& line) const
    {
        const double ofSource = line.KalemGenIskOran[number],  // of a line that is new
            own = ofSource != 0 ? ofSource : OwnRates(document, line)[number];
        return own != 0 ? std::max(own, 0.0) : EnteredRate(shown);
    }

    double Of(TGnlKalem& line, const std::optional<TGnlKalem>& whole, bool isTyped) const
    {
        const QString source = SourceNumber(document, line);
        const double had = Had(line), there = whole ? std::max(whole->KalemGenIskOran[number], 0.0) : had;
        // A typed rate doesn't follow the goods. A line billed whole keeps what it has, and a part
        // takes the rate of the whole, if there is one.
        if (isTyped)
            return IsBilledWhole(document, line) ? had : there;
        const bool followsHeader = OwnRates(document, line)[number] == OwnRate::OfDocument;
        if (source.isEmpty() || (followsHeader && IsRenewed(condition, document, line)))
            return entered;
        // A source that is new here, or whose goods are unchanged, gives no reason for another
        // rate. now has to be worked out from the present lines, as at() throws for a source that
        // it lacks.
        if (const auto goods = before.find(source); goods == before.end() || goods->second == now.at(source))
            return had;
        // Follows like the header's rate, but by the goods of its own source.
        if (!whole || IsRenewed(condition, document, line))
            return Follow(had, source);
        // Somebody may have agreed otherwise on the waybill between this invoice and its order.
        return IsBilledWhole(document, line) && !SameRate(had, Given(before, source)) ? had : there;
    }

    // Members are initialised in the order of their declaration. entered is worked out from the
    // ones above it and must stay below them.
    const TKosul& condition;
    TGnlFat& document;
    const TDiscountBases &before, &now;
    const int number;
    TGenIsk& shown;
    const double entered;  // of goods that came from no other document
};
}

void FollowGoods(const TKosul& condition, TGnlFat& document, const TDiscountBases& before, const TDiscountBases& now,
    const Numbered<bool, 3>& which)
{
    // Equal bases earn equal discounts, so the sources need not be read. Otherwise they are read
    // once for the three numbers, before the first of them is written.
    if (now == before)
        return;
    const std::vector<const TGnlKalem*> lines = LinesOf(document);
    const std::vector<std::optional<TGnlKalem>> wholes = AgreedWholes(document, lines);
    const std::vector<Numbered<bool, 3>> typed = TypedInSources(document, lines);
    for (int n = 1; n <= 3; n++)
        if (which[n])
            TFollowingRate(condition, document, before, now, n).Give(wholes, typed);
}
