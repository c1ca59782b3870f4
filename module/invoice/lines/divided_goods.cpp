/*
 * Finds goods of an e-invoice that were divided or joined at an unchanged price per piece, and
 * shares what was sent and asked among the lines that have them now. ShareAmongLines groups
 * present and deleted lines by stock and Yapkod into TSameGoods, which adds up their totals. Once
 * all lines are in, AreDivided judges each group and Shared makes changed copies of its lines. The
 * lines passed in stay as they are; only the list of deleted ones gets shorter.
 */
#include "module/invoice/lines/divided_goods.h"
#include "module/conditions/line_terms.h"
#include "module/core/format/numbers.h"
#include "module/invoice/document/totals/special_tax.h"
#include "module/invoice/lines/as_sent.h"
#include "module/invoice/lines/temporary_stock.h"
#include "module/invoice/lines/who_said.h"

// GelenMiktar is what came with the e-invoice, so a line without it was added by somebody here.
static bool IsTypedBeside(const TGnlKalem& line) { return line.KalemDetay.GelenMiktar <= 0; }

static bool IsGift(const TGnlKalem& line)
{
    // A received line without a price is a gift. One that was added here must have been meant as
    // such, else its price of 0 tells nothing and it may still take that of the others.
    return PriceInItsCurrency(line) == 0
        && (!IsTypedBeside(line) || line.IsTypedAsGift() || WhoSaid(line, LineTerm::Price) == SaidBy::User);
}

// 0.52 is how somebody writes 0.52083333.
static bool IsWritten(double price, double exact)
{
    // An exact 0.52083333 accepts 0.52, 0.521 and 0.5208, but neither 0.5 nor 0.53.
    for (int decimals = 2; decimals <= 8; decimals++)
        if (RoundToDecimals(exact, decimals) == price)
            return true;
    return false;
}

// Of the other one, as if the program had divided that.
static void BecomePart(TGnlKalem& line, const TGnlKalem& whole)
{
    bool hasDiscount = false;
    for (int slot = 1; slot <= 6; slot++)
        hasDiscount = hasDiscount || LineDiscount(line, slot) != 0;
    // Discounts come over together or not at all: a single one on the line keeps all six slots as
    // they are.
    if (!hasDiscount) {
        for (int slot = 1; slot <= 6; slot++)
            TakeDiscount(line, whole, slot);
        line.KalemDetay.IskontoDovTip = whole.KalemDetay.IskontoDovTip;
        line.KalemDetay.Iskonto1DovTut = whole.KalemDetay.Iskonto1DovTut;
    }
    line.TakePrice(whole);
    line.STra_KDV = whole.STra_KDV;
    line.TaxedAt = whole.TaxedAt;
    KeepSpecialTax(line, whole);
    line.KalemDetay.Withheld = whole.KalemDetay.Withheld;
    line.Ekalan = whole.Ekalan;
    line.Ekalan1 = whole.Ekalan1;
    line.Ekalanneden = whole.Ekalanneden;
    line.KalemFlag -= kfTypedHere;  // it repeats nothing
}

static void GivePrice(TGnlKalem& line, double price)
{
    // The old price must not be 0. Received gifts are in no group, and a line added here has been
    // through BecomePart before.
    const double change = price / PriceInItsCurrency(line);
    // The lira follow in proportion, which keeps the rate of the line: 100 for 3000 lira become 80
    // for 2400.
    line.STra_BF = line.Yed_Bf = line.STra_DOVTIP ? RoundToDecimals(line.STra_BF * change, 8) : price;
    line.STra_DOVFIAT = line.STra_DOVTIP ? price : 0;
    if (line.Isk_Flag == itTutar) {  // it comes off each of them
        line.STra_SatIsk = RoundToDecimals(line.STra_SatIsk * change, 8);
        line.KalemDetay.Iskonto1DovTut *= change;
    }
}

namespace {
class TSameGoods {
public:
    void Add(size_t place, const TGnlKalem& line)
    {
        // Only pointers are kept, so the lines must neither move nor go while the groups are in
        // use.
        lines.emplace(place, &line);
        goods += GoodsWithExported(line);
        AddSent(line);
    }
    void AddDeleted(const TGnlKalem& line)
    {
        deleted.push_back(&line);
        AddSent(line);
    }

    // Each piece costs the same, wherever it stands by now. Lines that were counted anew, and no more, stand for
    // themselves.
    bool AreDivided(const std::function<bool(const TGnlKalem&)>& hasTypedPrice) const
    {
        // This also protects CostsIt, which needs whole: that is set once something received was
        // added.
        if (asked <= 0 || goods <= 0)
            return false;
        // A line with another price may still take the shared one: if it was added here and nobody
        // typed its price, or if it came with the e-invoice, costs what was sent and has more
        // goods than came on it.
        const auto follows = [&](const TGnlKalem& line) {
            return IsTypedBeside(line) ? !hasTypedPrice(line)
                                       : CostsAsSent(line) && GoodsWithExported(line) > line.KalemDetay.GelenMiktar;
        };
        bool moved = !deleted.empty();
        size_t unchanged = 0;
        for (const auto& [place, line] : lines) {
            const bool costsIt = CostsIt(line);
            if (!costsIt && !follows(*line))
                return false;
            unchanged += costsIt;
            moved = moved || IsTypedBeside(*line);
        }
        // A deleted or added line shows that goods moved. Among received lines alone, some must
        // have the shared price and some not. A single line of 10 at 6 that now counts 12 comes to
        // 5 a piece, but has no other beside it and stays.
        return (moved || (unchanged > 0 && unchanged < lines.size()))
            && std::ranges::all_of(deleted, [this](const TGnlKalem* line) { return CostsIt(line); });
    }

    std::map<size_t, TGnlKalem> Shared() const
    {
        std::map<size_t, TGnlKalem> shared;
        for (const auto& [place, line] : lines) {
            TGnlKalem& part = shared[place] = *line;
            // Has to be asked before GelenMiktar is written below, as it reads that. BecomePart in
            // turn must come before GivePrice, which scales the price and discount taken over.
            if (IsTypedBeside(part))
                BecomePart(part, *whole);
            GivePrice(part, Price());
            // If 100 were sent for 600 and lines of 48 and 72 have them now, each piece costs 5.
            // The lines get 40 and 60 as sent at 6, which is 600 again.
            part.KalemDetay.GelenMiktar = double(sent * GoodsWithExported(part) / goods);
            part.KalemDetay.GelenFiyat = double(asked / sent);
        }
        return shared;
    }
private:
    void AddSent(const TGnlKalem& line)
    {
        if (IsTypedBeside(line))
            return;
        sent += line.KalemDetay.GelenMiktar;
        asked += (long double)line.KalemDetay.GelenMiktar * line.KalemDetay.GelenFiyat;
        // The last one added wins; deleted lines are added after the others.
        whole = &line;
    }
    // If 90 of 100 pieces sent for 600 are there, each costs 6 and not 6.67.
    double Price() const { return RoundToDecimals(asked / std::max(goods, sent), 8); }  // fewer than he sent are a part
    bool CostsIt(const TGnlKalem* line) const
    {
        if (line->STra_DOVTIP == whole->STra_DOVTIP)
            return IsWritten(PriceInItsCurrency(*line), Price());
        // A lira line is measured at the rate of the received one. Two different foreign
        // currencies never match.
        return !line->STra_DOVTIP && IsWritten(line->STra_BF, Price() * whole->STra_BF / whole->STra_DOVFIAT);
    }

    std::map<size_t, const TGnlKalem*> lines;
    std::vector<const TGnlKalem*> deleted;
    const TGnlKalem* whole = nullptr;            // as he has sent them
    long double sent = 0, asked = 0, goods = 0;  // pieces, their price, and how many there are by now
};
}

std::map<size_t, TGnlKalem> ShareAmongLines(const TKalemListesi& lines, std::vector<TGnlKalem>& deleted,
    const std::function<bool(const TGnlKalem&)>& hasTypedPrice)
{
    using TStock = std::pair<QString, QString>;
    const auto stockOf = [](const TGnlKalem& line) { return TStock(line.STra_KOD, line.Yapkod); };
    const auto stockOfDeleted = [&](const TGnlKalem& gone) {  // perhaps before it had a name
        // A received line that was deleted under the temporary stock is recognised by its two
        // texts, and counts for the stock that a line with the same texts has now.
        const auto named = std::ranges::find_if(lines, [&](const TGnlKalemPtr& line) {
            return gone.STra_KOD == kTemporaryStock && line->Ekalan1 == gone.Ekalan1 && line->Ekalan == gone.Ekalan;
        });
        return stockOf(named == lines.end() ? gone : **named);
    };
    std::map<TStock, TSameGoods> stocks;
    for (size_t i = 0; i < lines.size(); i++)
        if (const TGnlKalem& line = *lines[i]; line.STra_KOD != kTemporaryStock && !line.KoliStok && line.IsLoose()
            && GoodsWithExported(line) > 0 && !IsGift(line))
            stocks[stockOf(line)].Add(i, line);
    for (const TGnlKalem& line : deleted)
        if (!IsGift(line))
            stocks[stockOfDeleted(line)].AddDeleted(line);

    std::map<size_t, TGnlKalem> shared;
    // From here on stocks holds only the divided groups, which the removal from deleted below
    // relies on.
    std::erase_if(stocks, [&](const auto& stock) { return !stock.second.AreDivided(hasTypedPrice); });
    // Each place belongs to one group, so merging loses none.
    for (const auto& [stock, goods] : stocks)
        shared.merge(goods.Shared());
    std::erase_if(deleted, [&](const TGnlKalem& line) { return stocks.contains(stockOfDeleted(line)); });
    return shared;
}
