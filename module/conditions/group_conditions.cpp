/*
 * Works out what a document earns from condition rows for groups, which is free goods and
 * discounts on lines. ReadGroupConditions finds the rows through the terms of the lines, gathers
 * and sums the lines of each group and attaches the gifts it already has. The result points into
 * the document, so its lines must outlive it. GiveGroupTerms writes the discounts, takes back
 * surplus gifts and then adds missing ones; HasGroupTerms compares the same results with the
 * document and writes nothing.
 */
#include "module/conditions/group_conditions.h"
#include "module/conditions/condition_reads.h"
#include "module/conditions/line_relations.h"
#include "module/conditions/line_terms.h"
#include "module/conditions/stored_filter.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/sql/literals.h"
#include "module/data/cards/exchange_rates.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/document_rules.h"
#include "module/invoice/document/error_list.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/document/stage.h"
#include "module/invoice/lines/customer_prices.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/lines/parcels.h"
#include "module/invoice/params/param_record.h"
#include "platform/base/errors.h"

namespace {
// Stored filters are tested against this view, and FreeStocksOf selects from it with the filter as
// its Where, so both must go by the same columns.
constexpr const char* GroupStockView = "STSABITKOSILISKI";

// What comes back has the terms of its invoice, and what a parcel holds those of the parcel.
bool Counts(const TGnlKalem& line)
{
    return Goods(line) != 0 && !line.IsInParcel() && line.KalemDetay.IadeFaturaNo.isEmpty();
}

// The condition rows for groups that its lines fall under.
QSet<int> RowsOfLines(TGnlFat& document)
{
    // A set, because several lines of one group lead to the same row, which must be worked out
    // once.
    QSet<int> rows;
    std::vector<const TGnlKalem*> lines;
    for (const TGnlKalemPtr& line : document.FGnlKalemler.KlmList())
        if (Counts(*line))
            lines.push_back(line.get());
    if (!IsUnderCondition(document.Ust) || lines.empty())
        return rows;
    TKosul engine(document);
    engine.Hazirla(document.Ust.KosulKodu, document);
    const TKosul::TReadTogether together(engine, lines);
    for (const TGnlKalem* line : lines)
        try {
            // Called for what it leaves in the engine, not for its result. The keys below have to
            // be read before the next line replaces them.
            TermsOf(engine, document.Ust, *line, document.Prm.satirbazikosul == 'E', false);
            for (const QString& key : engine.FEkKosulIncKeyNoList)
                rows += key.toInt();
            // The line's own row may itself be one for a group, beside the extra rows in the list.
            if (engine.FSatirKosulDetay.IslemTipi == "G")
                rows += int(engine.FSatirKosulDetay.IncKeyNo);
        } catch (const EKorvanWarning&) {  // his condition doesn't have it
        }
    return rows;
}

QSet<QString> StocksPassing(const QString& filter, const TGnlFat& document)
{
    // The stocks of the whole document are tested in one go, so that belongs() needs only a lookup
    // for each line.
    QStringList stocks;
    for (const TGnlKalemPtr& line : document.FGnlKalemler.KlmList())
        stocks += line->STra_KOD;
    return KeysPassingStoredFilter(filter, GroupStockView, "STOK_KODU", stocks);
}

// A line that is all free goods neither counts nor gets a discount.
void FindGroupLines(TGrupKosulInfo& group, int reportCode, TGnlFat& document)
{
    const TKosulDetay& row = group.KosDet;
    // A row can count some goods and discount others. Without a filter of its own for the
    // discount, the lines that count are also those that get it.
    const bool ownDiscounted = !row.IskontoStokIliski.isEmpty();
    const QSet<QString> filtered = reportCode == ByStockFilter
        ? StocksPassing(row.StokIliski, document)
        : QSet<QString>(),
                        discounted = ownDiscounted ? StocksPassing(row.IskontoStokIliski, document) : QSet<QString>();
    const auto belongs = [&](const TGnlKalem& line) {
        // A stock named by the row goes before its group code and its filter.
        if (!row.StokKodu.isEmpty())
            return row.StokKodu == line.STra_KOD;
        return reportCode < ByStockFilter
            ? GroupCode(reportCode, line) == row.RaporKodu
            : filtered.contains(line.STra_KOD);
    };
    for (const TGnlKalemPtr& line : document.FGnlKalemler.KlmList()) {
        if (!Counts(*line))
            continue;
        if (belongs(*line))
            group.Lines.push_back(line.get());
        // Tested apart from belongs() alone, since a line may get the discount without counting
        // towards it.
        if (ownDiscounted ? discounted.contains(line->STra_KOD) : belongs(*line))
            group.Discounted.push_back(line.get());
    }
}

// Free goods that a line has already count against the group.
void WorkOutGroup(TGrupKosulInfo& group, const TGnlFat& document)
{
    const TKosulDetay& row = group.KosDet;
    long double pieces = 0, value = 0;
    for (const TGnlKalem* line : group.Lines) {
        // Of 12 goods with 2 free, 10 count; at a price of 50 they add 500 to the value. The
        // pieces are converted for the unit of the row, as lines of one group may have different
        // units.
        const long double counted = (long double)Goods(*line) - FreeGoods(*line);
        pieces += counted * document.FGnlKalemler.KlmCvr(uint8_t(row.OlcuBr), *line);
        value += counted * line->STra_BF;
    }
    const int decimals = document.NDSVal[ndstMiktar];
    // Rounded before they are compared with the ranges, so that a sum that falls short of a limit
    // by a tiny fraction still reaches it.
    const double quantity = RoundToDecimals(pieces, decimals),
                 amount = RoundToDecimals(value, document.NDSVal[ndstTutar]);
    // Free goods and discount each choose for themselves whether amount or quantity counts, so one
    // row may use both.
    group.HakMiktar = KosulMalFazlasi(row.MalFazlasi, row.MalFiskTutMik == 'T' ? amount : quantity, decimals);
    const TRangeIskonto& range = row.DetayRangeIskonto;
    const int reached = ReachedRange(range, range.MiktarmiTutarmi == 'M' ? quantity : amount);
    group.IskOran = reached ? range.Iskler[reached] : 0;
}

int DiscountSlotOf(const TGrupKosulInfo& group)  // 0: the group gives none
{
    const TRangeIskonto& range = group.KosDet.DetayRangeIskonto;
    // Lines are discounted in slots 1 to 6, so a range that names a higher one gives nothing here.
    return range.Varmi && range.HangiIsk <= 6 ? range.HangiIsk : 0;
}

double JoinedDiscount(QChar policy, double old, double rate)
{
    // Nothing has been given yet. Without this, policy 'K' would choose the 0 over the first rate.
    if (old <= 0)
        return rate;
    // With 10 there and 4 coming, 'B' gives 10, 'K' 4 and 'T' 14; under other policies the later
    // group replaces the earlier one.
    return policy == 'B' ? std::max(old, rate)
        : policy == 'K'  ? std::min(old, rate)
        : policy == 'T'  ? old + rate
                         : rate;
}
}

double TGrupKosulInfo::Taken() const { return FreeGoodsOf(FreeGoods); }

// Above 0 the group has earned more than it was given, below 0 it was given too much. The rounding
// lets HasGroupTerms compare with exactly 0.
double TGrupKosulInfo::Missing() const { return RoundToDecimals(HakMiktar - Taken(), 8); }

bool TakesGroupConditions(const TGnlFat& document)
{
    const QString place = KalemYeri(document.Ust.FtIrSip);
    // A kind of document without a place takes no group conditions, even if the parameter is empty
    // as well.
    return !place.isEmpty() && place == QString(document.Prm.KOSGRUPUYGULAMAYERI);
}

TGroupConditions ReadGroupConditions(TGnlFat& document)
{
    TGroupConditions groups;
    if (!TakesGroupConditions(document))
        return groups;
    const TUstBilgiler& header = document.Ust;
    std::map<int, std::vector<TGnlKalem*>> gifts = GroupGifts(document);
    // They go into the statement as plain text, which they can do because they are integers.
    QStringList keys;
    for (const int key : RowsOfLines(document))
        keys += QString::number(key);
    TXQuery q;
    if (!keys.isEmpty())
        q.RecSQL(Sql(
            "Select KOSUL_KOD, INCKEYNO From KOSDETAY Where INCKEYNO In (%1) Order By 1, 2", SqlPiece{keys.join(',')}));
    TKosul engine(document);
    // Without keys no statement was run, so the query must not be asked for rows. The order of the
    // rows matters later: GroupDiscounts reserves the slot of the first group and joins rates in
    // this order.
    for (; !keys.isEmpty() && !q.Eof(); q.Next()) {
        const QString code = q.Fields(0).AsString();
        // Rows may belong to different conditions, so the engine is prepared for the code of the
        // row before its detail and KosulRaporKodu are read.
        engine.Hazirla(code, document);
        TGrupKosulInfo group;
        engine.DetayVer({.OdemeGun = header.OdemeGunu,
                            .Tarih = header.KosulTarihi,
                            .VarsayilanFiyatTarihi = header.FiyatTarihi,
                            .Kod = code,
                            .IncKeyNo = q.Fields(1).AsFloat()},
            group.KosDet);
        FindGroupLines(group, engine.FKosulMas.KosulRaporKodu, document);
        WorkOutGroup(group, document);
        // Taking the gifts out of the map leaves behind those whose group the lines no longer fall
        // under.
        if (const auto taken = gifts.extract(group.Key()))
            group.FreeGoods = taken.mapped();
        groups.push_back(std::move(group));
    }
    for (const auto& [key, lines] : gifts) {
        // These former groups have gifts but no lines, so that GiveBackSurplus and HasGroupTerms
        // still see what was given.
        TGrupKosulInfo& former = groups.emplace_back();
        former.KosDet.IncKeyNo = key;
        former.KosDet.Kod = lines[0]->Stra_KosulK;
        former.FreeGoods = lines;
    }
    return groups;
}

std::vector<TFreeStock> FreeStocksOf(const TGrupKosulInfo& group, const TGnlFat& document)
{
    const TKosulDetay& row = group.KosDet;
    // Nothing is earned, or the free goods should come from a group whose filter is empty.
    if (group.HakMiktar <= 0 || (row.MalFiskGrupMu && row.MalFIskIliski.isEmpty()))
        return {};
    // The filter's text goes into the statement as it stands, so one that is not a stored filter
    // ends in a warning before that.
    if (row.MalFiskGrupMu && !IsStoredFilter(row.MalFIskIliski, GroupStockView))
        RaiseWarning(Msg(23320, "The free stocks of the condition %1 are").arg(row.Kod));
    // The offer may name a stock of its own; otherwise the goods of the row are given.
    const QString stock = row.MalFazlasi.StokKod.isEmpty() ? row.StokKodu : row.MalFazlasi.StokKod,
                  stocks = row.MalFiskGrupMu ? row.MalFIskIliski : Sql("STOK_KODU = %1", stock),
                  balance = document.Prm.TarihselBakiye == 'E'
        ? Sql("Select Sum(Case STHAR_GCKOD When 'G' Then STHAR_GCMIK Else -STHAR_GCMIK End) From STHAR B Where "
              "STHAR_TARIH <= %1",
            document.Ust.Tarih)
        : QString("Select Sum(TOP_GIRIS_MIK - TOP_CIKIS_MIK) From STOKPH B Where DEPO_KODU = 0");
    TXQuery q;
    // The balance is a subquery that ends inside its Where, so that stock and branch can be added
    // here whichever of the two was chosen.
    q.RecSQL(Sql("Select STOK_KODU, STOK_ADI, (%1 And B.STOK_KODU = S.STOK_KODU And B.SUBE_KODU = %2) "
                 "From %3 S Where (%4) Order By 1",
        SqlPiece{balance}, int(NeededSession().Branch()), SqlPiece{GroupStockView}, SqlPiece{stocks}));
    std::vector<TFreeStock> found;
    for (; !q.Eof(); q.Next())
        found.push_back({q.Fields(0).AsString(), q.Fields(1).AsString(), q.Fields(2).AsFloat()});
    return found;
}

std::optional<TGnlKalem> GroupGift(
    TGnlFat& document, const TGrupKosulInfo& group, const QString& stock, double quantity, bool isTyped)
{
    // The gift is modelled on the first line of the group, so the group must have one. NewGift may
    // give nothing, which is passed on to the caller.
    std::optional<TGnlKalem> gift = NewGift(document, *group.Lines[0], stock, quantity, isTyped);
    if (!gift)
        return gift;
    const TUstBilgiler& header = document.Ust;
    const TListPrice listed = PriceInLists(*gift,
        {.A_S = document.IsSatisTarafi() ? 'S' : 'A',
            .StokKodu = stock,
            .CariKodu = header.Cari.Kod,
            .Tarih = group.KosDet.FiyatTarihi.isValid() ? group.KosDet.FiyatTarihi : header.Tarih,
            .FiyatNo = group.KosDet.ListeFiyat,
            .SubeKodu = document.FSube_Kodu});
    // A listed price is taken only if it has no currency; otherwise the gift keeps the one it came
    // with. Both price fields must agree.
    gift->STra_BF = gift->Yed_Bf = listed && !listed.currency ? listed.price : gift->Yed_Bf;
    gift->Stra_KosulK = group.KosDet.Kod;
    // The same key by which ReadGroupConditions looks up the gifts of a group.
    gift->Iliskiler.GrupMalFazlasi = group.Key();
    return gift;
}

TGroupDiscounts GroupDiscounts(const TGnlFat& document, const TGroupConditions& groups)
{
    TGroupDiscounts discounts;
    const auto first = std::ranges::find_if(groups, DiscountSlotOf);
    if (first == groups.end())
        return discounts;
    // Each counting line starts at 0 in that slot. If the first group uses slot 3, a line outside
    // all groups that has 7 % there is set back to 0.
    for (const TGnlKalemPtr& line : document.FGnlKalemler.KlmList())  // the first group's slot is kept for groups
        if (Counts(*line))
            discounts[line.get()][DiscountSlotOf(*first)] = 0;
    for (const TGrupKosulInfo& group : groups)
        for (TGnlKalem* line : group.Discounted)
            if (const int slot = DiscountSlotOf(group)) {
                // The entry is made even if the group has reached no range, so that a former
                // discount in its slot is cleared.
                double& rate = discounts[line][slot];
                if (group.IskOran > 0)
                    rate = JoinedDiscount(document.Prm.GRPKOSISKPOLITIKA, rate, group.IskOran);
            }
    return discounts;
}

bool HasRate(const TGnlKalem& line, int slot, double rate)
{
    // The first slot may also hold an amount: 5 as an amount is not 5 %, so the flag has to agree
    // unless the rate is 0.
    return RoundToDecimals(LineDiscount(line, slot) - rate, 6) == 0
        && (slot > 1 || rate == 0 || line.Isk_Flag == itOran);
}

// Where no user looks at it, what an order or a waybill has agreed stays.
static TGroupDiscounts DiscountsOfProgram(const TGnlFat& document, const TGroupConditions& groups)
{
    TGroupDiscounts discounts = GroupDiscounts(document, groups);
    // Only slots that are already filled are spared. A slot at 0 on such a line still gets the
    // rate of the group.
    for (auto& [line, rates] : discounts)
        if (IsAgreedElsewhere(document, *line))
            std::erase_if(rates, [&](const auto& given) { return LineDiscount(*line, given.first) != 0; });
    return discounts;
}

static void WriteDiscounts(TGnlFat& document, const TGroupDiscounts& discounts)
{
    TParcelFitter fitter(document);
    for (const auto& [line, rates] : discounts) {
        // The fitter needs the parcel as it was before its discounts changed, and is called once
        // after the last slot.
        const TGnlKalem was = *line;
        bool changed = false;
        for (const auto& [slot, rate] : rates) {
            if (HasRate(*line, slot, rate))
                continue;
            changed = true;
            // Policy 'T' can lead here: 60 and 50 add up to 110.
            if (rate > 100)
                RaiseWarning(Msg(23321, "The group discounts of %1 exceed 100").arg(line->STra_KOD));
            LineDiscount(*line, slot) = rate;
            if (slot == 1 && rate > 0)
                line->Isk_Flag = itOran;
        }
        if (changed && line->KoliStok)
            fitter.Fit(*line, was);
    }
}

void WriteGroupDiscounts(TGnlFat& document, const TGroupConditions& groups)
{
    // Unlike GiveGroupTerms, this also replaces rates that were agreed in another document.
    WriteDiscounts(document, GroupDiscounts(document, groups));
}

// The last ones go first.
void GiveBackSurplus(TGnlFat& document, TGroupConditions& groups)
{
    for (TGrupKosulInfo& group : groups)
        TakeBackGifts(document, group.FreeGoods, group.Surplus());
}

// A supplier's waybills say what he gave.
static bool HasGiftsOfSupplier(const TGnlFat& document)
{
    return document.FAltFat == afAFat && OriginOf(document) == Origin::Waybills;
}

void GiveGroupTerms(TGnlFat& document)
{
    TGroupConditions groups = ReadGroupConditions(document);
    WriteDiscounts(document, DiscountsOfProgram(document, groups));
    GiveBackSurplus(document, groups);
    if (HasGiftsOfSupplier(document))
        return;
    for (const TGrupKosulInfo& group : groups) {
        // The stocks are looked up only while something is missing, as each lookup is a query.
        const std::vector<TFreeStock> stocks =
            group.Missing() > 0 ? FreeStocksOf(group, document) : std::vector<TFreeStock>();
        // With several stocks to choose from, none is picked here; a message says that the
        // condition has to be applied again.
        if (stocks.size() > 1 && document.FHata)
            document.FHata->Ekle(false, 0, 0, THataTip::htBilgi,
                Msg(3042, "Lines of the group condition are") + ' ' + Msg(3043, "Apply the condition again."));
        if (stocks.size() != 1)
            continue;
        // The one stock gets the whole missing quantity.
        std::optional<TGnlKalem> gift = GroupGift(document, group, stocks[0].code, group.Missing(), false);
        if (!gift)
            continue;
        // The price is converted only if the customer has a currency and that has a rate above 0;
        // otherwise it stays as GroupGift set it.
        const int currency = CurrencyForCustomer(document, *gift);
        if (const double rate = currency ? RatesOn(document, RateDayOf(document.Ust))(currency) : 0; rate > 0)
            GivePrice(*gift, AskedInLira(gift->STra_BF, currency, rate), rate);
        AddGift(document, *gift);
    }
}

bool HasGroupTerms(TGnlFat& document, bool byProgram)
{
    const TGroupConditions groups = ReadGroupConditions(document);
    // Has to choose the same discounts as the function that wrote them, or a document would fail
    // right after its terms were given.
    for (const auto& [line, rates] :
        byProgram ? DiscountsOfProgram(document, groups) : GroupDiscounts(document, groups))
        for (const auto& [slot, rate] : rates)
            if (!HasRate(*line, slot, rate))
                return false;
    // Where the program works alone, missing gifts may be tolerated: GiveGroupTerms gives none on
    // such a supplier's invoice, nor where several stocks are possible.
    const bool mayMiss = byProgram && (document.Prm.GRPKOSMALFBAG != 'E' || HasGiftsOfSupplier(document));
    return std::ranges::all_of(groups, [&](const TGrupKosulInfo& group) {
        const double missing = group.Missing();
        // With 2 missing the group passes only if mayMiss holds; with 1 too many it fails in
        // either case.
        return missing == 0 || (missing > 0 && mayMiss);
    });
}
