#include "module/invoice/lines/waiting_orders.h"
#include "module/invoice/lines/source_documents.h"
#include "module/conditions/line_relations.h"
#include "module/conditions/line_terms.h"
#include "module/conditions/terms_now.h"
#include "module/core/format/numbers.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/literals.h"
#include "module/invoice/document/conversion/conversion.h"
#include "module/invoice/document/conversion/taken_costs.h"
#include "module/invoice/document/header_json.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/document/module_settings.h"
#include "module/invoice/document/stage.h"
#include "module/invoice/document/totals/given.h"
#include "module/invoice/document/totals/withheld_amount.h"
#include "module/invoice/lines/divided_line.h"
#include "module/invoice/lines/fifo_split.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/lines/vat_rate.h"
#include "module/invoice/lines/who_said.h"

static bool IsFree(const TGnlKalem& line) { return Goods(line) == 0 && FreeGoods(line) > 0; }

static bool NamesNoSource(TAltFat kind, const TGnlKalem& line)
{
    return line.STra_SIPNUM.isEmpty() && !NamesItsSource(kind, line.Irsaliyeno) && !line.IsInParcel() && !line.KoliStok
        && (Goods(line) > 0 || IsFree(line));
}

// Most goods wait in no order. This is told by a look at the few lines that are open, however many he has ordered.
static QStringList StocksThatWait(const TGnlFat& document, TAltFat orders, const std::map<QString, double>& goods)
{
    QStringList stocks;
    for (const auto& [stock, pieces] : goods)
        stocks += stock;
    if (stocks.isEmpty())
        return {};
    const CachedRows open(Database().run(
        Sql("select distinct stok_kodu from tblsipatra where sthar_ftirsip=%1 and sthar_aciklama=%2 and stok_kodu in "
            "%3 and sthar_gcmik-coalesce(sthar_malfisk,0)>coalesce(firma_dovtut,0)-coalesce(firma_dovmal,0)",
            AltFatKod[orders], document.Ust.Cari.Kod, stocks)
            .toStdString()));
    QStringList waiting;
    for (int row = 0; row < open.RowCount(); row++)
        waiting += open.Text("stok_kodu", row);
    return waiting;
}

TWaitingOrders::TWaitingOrders(TGnlFat& document) : TWaitingOrders(document, LinesOf(document)) {}

TWaitingOrders::TWaitingOrders(TGnlFat& document, const std::vector<const TGnlKalem*>& lines) : kind(document.FAltFat)
{
    const TUstBilgiler& header = document.Ust;
    TSipKalanSorgu query{.SipAltFat = GoesOut(kind) ? afSSip : afASip,
        .CariKod = header.Cari.Kod,
        .FaturaTipi = header.Tipi,
        .TipKontrol = true};
    if (!OneOf(kind, {afSFat, afAFat, afSIrs, afAIrs}) || IsReturn(header.Tipi))
        return;
    QStringList free;
    for (const TGnlKalem* line : lines)
        if (!NamesNoSource(kind, *line))
            continue;
        else if (IsFree(*line))
            free += line->STra_KOD;
        else
            goods[line->STra_KOD] += ::Goods(*line);
    query.Stoklar = StocksThatWait(document, query.SipAltFat, goods);
    if (query.Stoklar.isEmpty())
        return;
    query.Stoklar += free;
    for (TSipKalanKalem& order : document.Sources.SipTesKalMikGetir(query)) {
        order.Miktar = RoundToDecimals((long double)order.Miktar - order.Delivered(), 8);
        order.MalFazlasi = std::max(order.AcikMalFazlasi(), 0.0);
        if (order.LYedek9 != 0 || order.BaglantiNo != header.BaglantiNo)
            continue;
        if (order.Miktar > 0 && goods.contains(order.StokKodu))
            open.push_back(order);
        else if (order.Miktar <= 0 && order.MalFazlasi > 0 && free.contains(order.StokKodu))
            gifts.push_back(order);
    }
}

QStringList TWaitingOrders::Numbers() const
{
    QStringList numbers;
    for (const TSipKalanKalem& order : open)
        numbers += order.FisNo;
    numbers.removeDuplicates();
    return numbers;
}

void TWaitingOrders::KeepOnly(const QStringList& numbers)
{
    for (TSipKalanListe* list : {&open, &gifts})
        std::erase_if(*list, [&](const TSipKalanKalem& order) { return !numbers.contains(QString(order.FisNo)); });
}

// Of goods that came beyond what it sells. Returned are those that it doesn't give either.
static double TakeFreeGoods(TSipKalanKalem& order, double beyond, TGnlKalem& line)
{
    const double free = std::min(beyond, order.MalFazlasi);
    FreeGoods(line) = free;
    order.MalFazlasi = RoundToDecimals((long double)order.MalFazlasi - free, 8);
    return RoundToDecimals((long double)beyond - free, 8);
}

std::vector<TGnlKalem> TWaitingOrders::Divide(const TGnlKalem& line, bool isCounted)
{
    const bool isFree = IsFree(line);
    const auto left = isFree ? &TSipKalanKalem::MalFazlasi : &TSipKalanKalem::Miktar;
    const auto of = [isFree](TGnlKalem& piece) -> double& { return isFree ? FreeGoods(piece) : ::Goods(piece); };
    std::vector<TSipKalanKalem*> orders;
    std::vector<TFifoLine> places;
    for (TSipKalanKalem& order : isFree ? gifts : open)
        if (order.StokKodu == line.STra_KOD && order.YapKod == line.Yapkod && order.*left > 0) {
            orders.push_back(&order);
            places.push_back({order.TeslimTarihi, order.Tarih, order.Sira, order.*left});
        }
    if (orders.empty() || !NamesNoSource(kind, line))
        return {line};
    const auto take = [&](size_t place, double quantity) {
        TGnlKalem piece = line;
        of(piece) = quantity;
        piece.STra_SIPNUM = orders[place]->FisNo;
        piece.STra_SIPKONT = orders[place]->KontNo;
        piece.STra_testar = orders[place]->TeslimTarihi;
        orders[place]->*left = RoundToDecimals((long double)(orders[place]->*left) - quantity, 8);
        return piece;
    };
    const double all = isFree ? FreeGoods(line) : ::Goods(line);
    if (IsInOnePiece(line)) {
        const auto whole = std::ranges::find_if(places, [&](const TFifoLine& place) { return place.open >= all; });
        return {whole == places.end() ? line : take(size_t(whole - places.begin()), all)};
    }
    std::vector<TGnlKalem> pieces;
    const TFifoSplit split = SplitFifo(places, all, {});
    const bool countsFreeGoods = isCounted && FreeGoods(line) == 0;
    double rest = split.rest;
    for (const auto& [place, quantity] : split.pieces) {
        pieces.push_back(take(place, quantity));
        if (countsFreeGoods)
            rest = TakeFreeGoods(*orders[place], rest, pieces.back());
    }
    if (rest > 0)
        of(pieces.emplace_back(line)) = rest;
    for (size_t i = 1; i < pieces.size() && !countsFreeGoods && !isFree; i++)
        FreeGoods(pieces[i]) = 0;
    if (pieces.size() > 1)
        DivideSerials(line, pieces);
    return pieces;
}

static void TakeTermsOf(const TGnlFat& document, const TGnlKalem& whole, TGnlKalem& line)
{
    line.TakePrice(whole);
    line.Yed_Bf = line.STra_BF;
    NoteWhere(line, LineTerm::Price, ' ');  // there
    for (int slot = 1; slot <= 6; slot++)
        if (LineDiscount(line, slot) == 0 || WhoSaid(line, slot) != SaidBy::User)
            TakeDiscount(line, whole, slot);
    for (int n = 1; n <= 3; n++)  // off its whole
        line.KalemGenIskOran[n] = HasTypedDiscount(document.Ust, n) ? 0 : whole.KalemGenIskOran[n];
}

static void TakeAgreedTerms(TGnlFat& document, const std::vector<TGnlKalem*>& tied)
{
    std::vector<TGnlKalem> unpriced;  // what lists ask by now doesn't tell in which terms the order was
    std::vector<const TGnlKalem*> asked;
    unpriced.reserve(tied.size());
    for (const TGnlKalem* line : tied) {
        asked.push_back(&unpriced.emplace_back(*line));
        if (line->STra_DOVFIAT == 0)
            unpriced.back().STra_BF = 0;
    }
    const std::vector<std::optional<TGnlKalem>> wholes = AgreedWholes(document, asked);
    TTermsNow now(document);
    for (size_t i = 0; i < tied.size(); i++) {
        TGnlKalem& line = *tied[i];
        if (!wholes[i] || !now.IsAgreed(line))
            continue;
        TakeTermsOf(document, *wholes[i], line);
        if (now.RenewsRate(line) && line.STra_DOVTIP && line.STra_DOVFIAT != 0)
            GiveRates(document, line, line.STra_DOVTIP, now.Rates());  // a day without a rate leaves the order's
    }
}

// More has come than was ordered, and nobody knows another price for it.
static void TakeTermsOfOrdered(const TGnlFat& document, const std::vector<TGnlKalem*>& tied, TGnlKalem& rest)
{
    const auto ordered = std::ranges::find_if(
        tied, [&](const TGnlKalem* line) { return line->STra_KOD == rest.STra_KOD && line->Yapkod == rest.Yapkod; });
    if (ordered != tied.end() && rest.STra_BF == 0 && rest.STra_DOVFIAT == 0)
        TakeTermsOf(document, **ordered, rest);
}

static bool TakesTerms(const TGnlKalem& line) { return !line.IsTypedAsGift() && WhoSaidPrice(line) != SaidBy::User; }

// What the order charges beside its goods comes along with them. Who has typed the prices of a supplier's paper has
// typed all that it charges.
static bool BringsCosts(const TGnlFat& document, const std::vector<TGnlKalem*>& lines)
{
    return document.IsSatisTarafi()
        || std::ranges::any_of(lines, [](const TGnlKalem* line) { return TakesTerms(*line); });
}

// Who sells them, for which project, and what else was said of them there and not here. The warehouse stays: they have
// moved there.
static void TakeNames(const TUstBilgiler& header, const TGnlKalem& ordered, TGnlKalem& line)
{
    using K = TGnlKalem;
    const auto take = [&](auto member, const QString& offered = {}) {
        const QString here = line.*member;
        if (const QString there = ordered.*member; !there.isEmpty() && (here.isEmpty() || here == offered))
            line.*member = there;
    };
    take(&K::Plasiyer_Kodu, header.Pla_Kodu);
    take(&K::ProjeKodu, header.Proje_Kodu);
    take(&K::ReferansKodu);
    take(&K::MuhasebeKodu);
    take(&K::STra_CARI_KOD);
    take(&K::Ekalan);
    take(&K::Ekalan1);
}

// A rate that somebody has typed here stays. Where nobody may, the stocks' cards say it.
static void TakeVat(const TVatRates& rates, const TGnlKalem& ordered, TGnlKalem& line)
{
    if (rates.document.Prm.KDVDEGIS == 'E' && !rates.AreFree() && line.STra_KDV == rates.Of(line))
        line.STra_KDV = ordered.STra_KDV;
}

// What an order says of its lines beside their price. True: it withholds VAT, and so does each part of it.
static bool TakeOrderedLines(TGnlFat& document, const QString& number, const std::vector<TGnlKalem*>& lines)
{
    const TAltFat kind = document.IsSatisTarafi() ? afSSip : afASip;
    TGnlFat order(nullptr, GetFatParam(kind), kind, false, nullptr, document.FSube_Kodu);
    if (!order.BulVeGetir(kind, number, document.Ust.Cari.Kod, true, false, false) || !order.KalemleriGetir(false))
        return false;
    const TGivenTotals& given = GivenOf(document);
    const bool isTyped = document.Ust.Fat_AltM[2] != 0 && !(given.withheld && given.LinesTell());  // a share or amount
    const bool withholds = GivenOf(order).withheld && NamesWithholding(document.Prm) && !isTyped
        && BringsCosts(document, lines);
    const bool hasOwnTerm = document.DueDates.VadeDegistirilmis || IsTermOfSomebody(document.Ust);
    if (!hasOwnTerm)  // one that was brought back has waited with the days that it had
        ForgetTypedTerm(document.Ust);
    if (std::ranges::any_of(lines, [](const TGnlKalem* line) { return TakesTerms(*line); }))
        OfferVatOfCards(order);
    const TVatRates rates(document);
    TellWithheldShare(order);
    for (TGnlKalem* line : lines) {
        const auto isIts = [&](const TGnlKalemPtr& each) { return each->STra_SIPKONT == line->STra_SIPKONT; };
        const auto ordered = std::ranges::find_if(order.FGnlKalemler.KlmList(), isIts);
        if (ordered == order.FGnlKalemler.KlmList().end())
            continue;
        TakeNames(document.Ust, **ordered, *line);
        if (!hasOwnTerm)
            line->STra_ODEGUN = (*ordered)->STra_ODEGUN;
        if (TakesTerms(*line))
            TakeVat(rates, **ordered, *line);
        if (withholds)
            line->KalemDetay.Withheld = (*ordered)->KalemDetay.Withheld;
    }
    if (withholds && document.Ust.Kod2 <= ' ')
        document.Ust.Kod2 = order.Ust.Kod2;  // e-invoices need it
    return withholds;
}

static void PutInPlace(TGnlFat& document, const std::vector<std::pair<TGnlKalem*, TGnlKalem>>& ofOneOrder)
{
    std::vector<TGnlKalem*> lines;
    for (const auto& [line, piece] : ofOneOrder)
        lines.push_back(line);
    std::optional<TTakenCosts> costs;
    if (BringsCosts(document, lines))
        costs.emplace(document, &ofOneOrder.front().second);
    for (const auto& [line, piece] : ofOneOrder)
        *line = piece;
    if (costs)
        costs->Follow();
}

std::vector<TGnlKalem> TWaitingOrders::Tie(TGnlFat& document)
{
    std::vector<TGnlKalem> others;
    std::vector<TGnlKalem*> tied;
    std::map<QString, std::vector<std::pair<TGnlKalem*, TGnlKalem>>> inPlace;  // by order
    std::map<QString, std::vector<TGnlKalem*>> ofOrder;                        // with those that are added
    const auto tie = [&](TGnlKalem& line, std::vector<TGnlKalem> pieces) {
        if (pieces.size() > 1)
            ShareAmounts(document, pieces);
        others.insert(others.end(), pieces.begin() + 1, pieces.end());
        if (const TGnlKalem& first = pieces.front(); !first.STra_SIPNUM.isEmpty()) {
            inPlace[first.STra_SIPNUM].emplace_back(&line, first);
            ofOrder[first.STra_SIPNUM].push_back(&line);
            if (TakesTerms(first))
                tied.push_back(&line);
        }
    };
    std::vector<TGnlKalem*> free;
    for (const TGnlKalemPtr& line : document.FGnlKalemler.KlmList())
        if (!NamesNoSource(kind, *line))
            continue;
        else if (IsFree(*line))
            free.push_back(line.get());
        else
            tie(*line, Divide(*line, TakesTerms(*line)));
    QStringList numbers;
    for (const auto& [order, lines] : inPlace)
        numbers += order;
    for (const TGnlKalem& piece : others)
        numbers += piece.STra_SIPNUM;
    KeepOnly(numbers);  // free goods go with those of their order
    const TEarnedGifts earned = EarnedGifts(document);
    for (TGnlKalem* line : free) {
        std::vector<TGnlKalem> pieces = Divide(*line);
        const TGnlKalem* const earner = EarnerOf(earned, *line);
        const bool comesAgain = earner && std::ranges::any_of(others, [&](const TGnlKalem& piece) {
            return piece.STra_SIPNUM.isEmpty() && piece.STra_KOD == earner->STra_KOD;
        });
        if (comesAgain && pieces.size() > 1 && pieces.back().STra_SIPNUM.isEmpty())
            pieces.pop_back();  // goods that were not ordered become a line, and bring it again
        tie(*line, std::move(pieces));
    }
    for (const auto& [order, lines] : inPlace)
        PutInPlace(document, lines);
    for (TGnlKalem& piece : others) {
        piece.IncKeyNo = 0;
        if (!piece.STra_SIPNUM.isEmpty())
            ofOrder[piece.STra_SIPNUM].push_back(&piece);
        if (!piece.STra_SIPNUM.isEmpty() && TakesTerms(piece))
            tied.push_back(&piece);
    }
    bool isWithheld = false;
    for (const auto& [order, lines] : ofOrder)
        isWithheld |= TakeOrderedLines(document, order, lines);
    if (!tied.empty())
        TakeAgreedTerms(document, tied);
    if (isWithheld)
        WithholdAsSources(document, false);
    for (TGnlKalem& piece : others)
        if (piece.STra_SIPNUM.isEmpty() && TakesTerms(piece))
            TakeTermsOfOrdered(document, tied, piece);
    return others;
}
