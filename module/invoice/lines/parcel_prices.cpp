// What the stocks in a mixed parcel cost: a share of its price, or one of their own. Together they cost what it costs.
#include "module/invoice/lines/parcel_contents.h"
#include "module/conditions/line_terms.h"
#include "module/core/format/dates.h"
#include "module/core/format/numbers.h"
#include "module/core/settings/shared_params.h"
#include "module/core/sql/literals.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/document_rules.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/module_settings.h"
#include "module/invoice/lines/customer_prices.h"
#include "module/invoice/lines/stock_reads.h"
#include "module/invoice/params/param_record.h"

bool CostsAsHeld(const TGnlFat& document, const TGnlKalem& parcel, const TStoodLines& before)
{
    const double count = parcel.STra_GCMIK2 + parcel.KKMalF;
    long double lira = (long double)count * parcel.STra_BF, foreign = (long double)count * parcel.STra_DOVFIAT;
    for (const TGnlKalemPtr& line : document.FGnlKalemler.KlmList())
        if (line->Koli_Inc == parcel.IncKeyNo) {
            const TGnlKalem& held = *before.value(line.get(), line.get());
            const long double pieces = (long double)held.STra_GCMIK + held.Stra_Exportmik + held.STra_MALFISK;
            lira -= pieces * held.STra_BF;
            foreign -= pieces * held.STra_DOVFIAT;
        }
    return RoundToDecimals(lira, document.NDSVal[ndstTutar]) == 0
        && RoundToDecimals(foreign, document.NDSVal[ndstDovTutar]) == 0;
}

bool TParcelsRead::CardShares(const TGnlKalem& parcel)
{
    if (!sharedByCard) {
        sharedByCard.emplace();
        TXQuery q;
        for (q.RecSQL(Sql("Select Distinct KOLISTOK_KODU, KOLIYAPKOD From STOKKOLI Where KOLISTOK_KODU In %1"
                          " And BILESENOZELFIYAT = 'E' And ORAN > 0",
                 stocks));
             !q.Eof(); q.Next()) {
            sharedByCard->insert({q.Fields(0).AsString(), q.Fields(1).AsString()});
            sharedByCard->insert({q.Fields(0).AsString(), {}});
        }
    }
    return sharedByCard->contains({parcel.STra_KOD, IsOfVariants(parcel) ? QString(parcel.Yapkod) : QString()});
}

static const TSpecialParam freeParcelsAtOwnPrice{
    "FATURA", "KOLIMALFISK", 43826, "Stocks that a parcel holds as free goods alone have their own"},
    componentsAtParcelPrice{
        "FATURA", "KOLIBILESENFIYAT", 43827, "Each stock in a mixed parcel stands at the price of the parcel."};

static const TSpecialParam componentsTakeConditions{
    "FATURA", "BILESENKOSULUYGULA", 43828, "Conditions are applied to each stock in a mixed parcel."};

bool EarnsTerms(const TGnlKalem& line) { return !line.IsInParcel() || componentsTakeConditions.IsOn(); }

TParcelsRead& ParcelContents::Reads()
{
    if (!together) {
        QStringList stocks;
        for (const TContent& each : contents)
            stocks += each.stock;
        together = &alone.emplace(fat, stocks);
    }
    return *together;
}

bool ParcelContents::SamePrice(const TGnlKalem& agreed) const
{
    return RoundToDecimals(agreed.STra_BF - parcel.STra_BF, 6) == 0 && agreed.STra_DOVTIP == parcel.STra_DOVTIP
        && RoundToDecimals(agreed.STra_DOVFIAT - parcel.STra_DOVFIAT, 6) == 0;
}

// Without the VAT that they held there, or with it, the prices are no round shares.
bool ParcelContents::CostsAsIn(const TAgreedParcel& source) const
{
    return source.heldVat != fat.Ust.KDV_Dahilmi && SamePrice(source.lines[0]);
}

bool ParcelContents::CostsAs(const TGnlKalem& before) const
{
    const bool foreign = parcel.STra_DOVTIP && parcel.STra_DOVTIP == before.STra_DOVTIP;
    const auto price = foreign ? &TGnlKalem::STra_DOVFIAT : &TGnlKalem::STra_BF;
    return RoundToDecimals(before.*price - parcel.*price, 6) == 0;
}

// Where somebody has corrected what it holds, here or in its source, those that are left don't bear the price of the
// others.
void ParcelContents::KeepPriceOfPieces(const TGnlKalem& before)
{
    long double missing = (long double)(before.STra_GCMIK2 + before.KKMalF) * before.STra_BF;
    for (const TContent& content : contents) {
        const TGnlKalem& line = *content.agreed;
        missing -= ((long double)line.STra_GCMIK + line.Stra_Exportmik + line.STra_MALFISK) * line.STra_BF;
    }
    isCorrected = before.STra_BF > 0 && contents.back().priced && !componentsTakeConditions.IsOn()
        && !componentsAtParcelPrice.IsOn() && RoundToDecimals(missing, fat.NDSVal[ndstTutar]) != 0;
    for (TContent& content : contents)
        if (isCorrected && content.priced)
            content.share = 100 * content.agreed->STra_BF * content.quantity / before.STra_BF;
}

// Each bears what it is worth now. Where somebody has taken some out, a piece bears what it does in a whole parcel.
void ParcelContents::ShareAnew()
{
    double held = 0;
    for (TContent& content : contents)
        held += std::exchange(content.share, 0);
    isCorrected = held > 0 && RoundToDecimals(held - 100, 4) != 0;
    if (!isCorrected)
        return;
    ParcelContents whole(fat, parcel, orders);
    whole.ReadCard();
    whole.Lines(parcel.IncKeyNo, false);
    for (TContent& content : contents)
        for (const TContent& each : whole.contents)
            if (each.stock == content.stock && each.variant == content.variant && each.quantity > 0)
                content.share = each.share / each.quantity * content.quantity;
}

// So many decimals that the amount of the line is a whole number of kurus.
static double PriceOfAmount(double price, double quantity, int decimals)
{
    return quantity != 0 ? double(RoundToDecimals((long double)price * quantity, decimals) / (long double)quantity)
                         : price;
}

void ParcelContents::ShareOfPrice(TGnlKalem& line, const TContent& content) const
{
    const auto shared = [&](double price) {
        return content.quantity ? content.share / 100 * price / content.quantity : 0;
    };
    line.TakePrice(parcel);
    if (parcel.STra_DOVTIP) {
        line.STra_DOVFIAT = shared(parcel.STra_DOVFIAT);
        line.STra_BF = parcel.STra_DOVFIAT ? parcel.STra_BF / parcel.STra_DOVFIAT * line.STra_DOVFIAT : 0;
        line.STra_DOVFIAT = PriceOfAmount(line.STra_DOVFIAT, line.STra_GCMIK, fat.NDSVal[ndstDovTutar]);
        if (!parcel.FiyatEsasi.isNull()) {  // its share of what was said is not rounded: at other rates it counts
            const TListPrice said = SaidPrice(fat, parcel);
            NoteBasis(line, {line.STra_DOVFIAT, line.STra_DOVTIP, false, shared(said.price), said.currency});
        }
    } else {
        line.STra_BF = shared(parcel.STra_BF);
        line.STra_DOVFIAT = 0;
    }
    line.STra_BF = PriceOfAmount(line.STra_BF, line.STra_GCMIK, fat.NDSVal[ndstTutar]);
    line.KoliFiyatHesapla = true;
}

// Nobody has said how the price is shared, or somebody named one for goods that have their own: each bears as much of
// it as it is worth by itself, or else has cost, and keeps that share.
void ParcelContents::ShareByWorth(std::vector<TGnlKalem>& lines)
{
    const bool priced = std::ranges::any_of(contents, &TContent::priced),
               shared = std::ranges::any_of(
                   contents, [](const TContent& each) { return !each.priced || each.share > 0; });
    if (asAgreed || parcel.STra_BF <= 0 || (priced ? shared : !parcel.KoliFiyatHesapla || asBefore))
        return;
    const auto at = [&](TGnlKalem line, const TListPrice& asked) {
        return TakeOwnPrice(line, asked) ? line.STra_BF : 0;
    };
    const std::function<double(size_t)> ways[] = {
        [&](size_t i) { return priced ? at(lines[i], Reads().Now(fat).Alone(lines[i])) : lines[i].STra_BF; },
        [&](size_t i) { return CostOfPiece(contents[i], fat.Ust.Tarih); },
        [&](size_t i) {  // they were never bought before: as they will be sold
            const int list = Reads().Now(fat).List();
            return at(lines[i], Reads().SalesPrices(fat).ListPriceOf(lines[i], list, PriceDate(fat.Ust)));
        }};
    std::vector<double> worth;
    long double whole = 0;
    for (const auto& priceOf : ways) {
        std::vector<double> each;
        long double sum = 0;
        bool all = true;  // a list may price some of them alone
        for (size_t i = 0; i < lines.size(); i++) {
            sum += each.emplace_back(priceOf(i) * contents[i].quantity);
            all = all && (each[i] > 0 || contents[i].quantity == 0);
        }
        if (all || whole <= 0) {
            worth = std::move(each);
            whole = sum;
        }
        if (all)
            break;
    }
    for (size_t i = 0; i < lines.size() && whole > 0; i++) {
        lines[i].KoliPayi = contents[i].share = double(100 * worth[i] / whole);
        ShareOfPrice(lines[i], contents[i]);
    }
}

bool ParcelContents::TakeOwnPrice(TGnlKalem& line, const TListPrice& asked)
{
    return TakeAskedPrice(fat, line, asked, Reads().Now(fat).Rates(), fat.Prm.DOVIZ_TAKIP == 'E');
}

void ParcelContents::Price(TGnlKalem& line, const TContent& content, bool renewsPrices)
{
    const bool shares = content.priced && (!freeParcelsAtOwnPrice.IsOn() || content.quantity > 0);
    line.KoliPayi = shares ? content.share : -1;
    if (shares && (renewsPrices || !asAgreed))
        ShareOfPrice(line, content);
    else if (content.agreed && !renewsPrices) {
        const TGnlKalem& agreed = *content.agreed;
        line.TakePrice(agreed);
        line.KoliFiyatHesapla = false;
    } else if (!TakeOwnPrice(line, Reads().Now(fat).Alone(line)) && !content.agreed)
        GivePrice(line, {}, 1);
    if (componentsAtParcelPrice.IsOn()) {  // each stock at the price of the whole
        line.STra_BF = parcel.STra_BF;
        if (line.DOVTIP) {
            line.STra_DOVTIP = parcel.STra_DOVTIP;
            line.STra_DOVFIAT = parcel.STra_DOVFIAT;
        }
    }
}

void ParcelContents::Condition(TGnlKalem& line)
{
    const TUstBilgiler& u = fat.Ust;
    if (!componentsTakeConditions.IsOn() || fat.Prm.Kosul_Uygula != 'E'
        || (u.KosulKodu.isEmpty() && line.Stra_KosulK.isEmpty()))
        return;
    const TKosulDetay row = Reads().Now(fat).Renew(line, TTermsNow::Renewed::TermsInParcel);
    if (const auto fixed = DaysToFixedDate(row.SabitVadeTar, u.Tarih)) {
        line.STra_ODEGUN = *fixed;
        line.Vadetar = u.Tarih.addDays(*fixed);
    }
}

// The last one takes what the shares leave over, so that the contents cost what the parcel costs.
void ParcelContents::Even(std::vector<TGnlKalem>& lines) const
{
    TGnlKalem& last = lines.back();
    const double quantity = last.STra_GCMIK + last.STra_MALFISK;
    if (!last.KoliFiyatHesapla || quantity == 0 || isCorrected || componentsTakeConditions.IsOn()
        || componentsAtParcelPrice.IsOn())
        return;
    const auto left = [&](double TGnlKalem::*price) {
        long double amount = (long double)count * parcel.*price;
        for (const TGnlKalem& line : lines)
            amount -= (long double)(line.STra_GCMIK + line.STra_MALFISK) * line.*price;
        return double(amount / quantity);
    };
    last.STra_BF += left(&TGnlKalem::STra_BF);
    if (parcel.STra_DOVTIP)
        last.STra_DOVFIAT += left(&TGnlKalem::STra_DOVFIAT);
}

// What comes back enters the stocks at its cost, and what only moves takes its cost along as its price: the parcel's is
// shared as theirs are, or else as what they are sold for.
void ParcelContents::ShareCost(std::vector<TGnlKalem>& lines, double TGnlKalem::*cost)
{
    const double ofParcel = parcel.*cost;
    if (ofParcel <= 0)
        return;
    const QDateTime& billed = parcel.KalemDetay.IadeFaturaTarihi;
    std::vector<double> costs;
    long double known = 0;
    for (const TContent& content : contents) {
        costs.push_back(CostOfPiece(content, IsZeroDate(billed) ? fat.Ust.Tarih : billed));
        known += content.quantity * (long double)costs.back();
    }
    const bool byShares = std::ranges::all_of(lines, [](const TGnlKalem& line) { return line.KoliPayi >= 0; });
    long double whole = 0, shares = 0;  // which may be less than 100: the last stock bears the rest of the price
    for (size_t i = 0; i < lines.size(); i++) {
        whole += (long double)lines[i].STra_BF * contents[i].quantity;
        shares += contents[i].share;
    }
    for (size_t i = 0; i < lines.size(); i++) {
        const double pieces = contents[i].quantity;
        if (known > 0)
            lines[i].*cost = double(ofParcel * costs[i] / known);
        else if (byShares && shares > 0)
            lines[i].*cost = pieces ? double(contents[i].share / shares * ofParcel / pieces) : 0;
        else if (whole != 0)
            lines[i].*cost = double(ofParcel * lines[i].STra_BF / whole);
    }
}

// An amount off each parcel is taken off what it holds, as that is priced.
void ParcelContents::ShareDiscount(std::vector<TGnlKalem>& lines) const
{
    if (parcel.Isk_Flag != itTutar)
        return;
    long double whole = 0;
    const auto takesPart = [](const TGnlKalem& line) { return line.IskontoMuaf != '1'; };
    for (size_t i = 0; i < lines.size(); i++)
        if (takesPart(lines[i]))
            whole += (long double)lines[i].STra_BF * contents[i].quantity;
    for (TGnlKalem& line : lines) {
        const long double share = takesPart(line) && whole != 0 ? line.STra_BF / whole : 0;
        line.STra_SatIsk = RoundToDecimals(parcel.STra_SatIsk * share, 8);
        line.KalemDetay.IskontoDovTip = parcel.KalemDetay.IskontoDovTip;
        line.KalemDetay.Iskonto1DovTut = RoundToDecimals(parcel.KalemDetay.Iskonto1DovTut * share, 8);
    }
}

double ParcelContents::CostOfPiece(const TContent& content, const QDateTime& day)
{
    return GetStokBakiyeFiyat(CostingOn(fat.Prm, day), {.StokKodu = content.stock, .Tarih = day},
        std::max(content.quantity * count, 1.0), 0, content.variant, GoodsAbove(fat, parcel, content.stock), true,
        &Reads().costs);
}

double ParcelContents::Cost(const QDateTime& day)
{
    double sum = 0;
    for (const TContent& content : contents)
        sum += content.quantity * CostOfPiece(content, day);
    return sum;
}
