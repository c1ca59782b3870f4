// Mixed parcels and assortments: one line that stands for several stocks. A parcel line stays on the document, its
// contents name its row and carry quantities, prices and taxes; an assortment is replaced by a line for each variant.
#include "module/invoice/lines/parcels.h"
#include "module/conditions/line_terms.h"
#include "module/conditions/terms_now.h"
#include "module/conditions/variants/assortments.h"
#include "module/core/diagnostics/profiler.h"
#include "module/core/format/dates.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/shared_params.h"
#include "module/core/sql/literals.h"
#include "module/core/sql/document_lines.h"
#include "module/data/cards/exchange_rates.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/customer_reads.h"
#include "module/invoice/document/error_list.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/document/returns/returned_goods.h"
#include "module/invoice/document/module_settings.h"
#include "module/invoice/document/text_helpers.h"
#include "module/invoice/document/totals/special_tax.h"
#include "module/invoice/lines/at_cost.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/lines/line_query.h"
#include "module/invoice/lines/line_serials.h"
#include "module/invoice/lines/customer_prices.h"
#include "module/invoice/lines/stock_reads.h"
#include "module/invoice/lines/vat_rate.h"
#include "module/invoice/params/param_record.h"
#include "module/stock/cost_prices.h"
#include "platform/base/errors.h"
#include <set>

void ShareAmount(TGnlKalem& line, double piecesForEachPaid)
{
    const double change = piecesForEachPaid / PiecesForEachPaid(line);
    if (change == 1 || line.Isk_Flag != itTutar || line.STra_GCMIK + line.Stra_Exportmik <= 0)
        return;
    line.STra_SatIsk = RoundToDecimals(line.STra_SatIsk * change, 8);
    line.KalemDetay.Iskonto1DovTut *= change;
}

void TakePieces(TGnlKalem& line, double goods, double freeGoods)
{
    const double before = PiecesForEachPaid(line);
    Goods(line) = std::max(goods, 0.0);
    FreeGoods(line) = std::max(freeGoods, 0.0);
    ShareAmount(line, before);
}

TParcelPart PartOfParcel(const TGnlKalem& part, const TGnlKalem& parcel)
{
    const double paid = parcel.STra_GCMIK2, free = parcel.KKMalF, pieces = part.STra_GCMIK + part.Stra_Exportmik;
    const double quantity = paid > 0 ? pieces / paid : free > 0 ? part.STra_MALFISK / free : 0;
    const bool freeParcels = RoundToDecimals(part.STra_MALFISK - quantity * free, 6) == 0;
    return {quantity, freeParcels ? 0 : part.STra_MALFISK / (paid + free)};
}

void CostAsContents(TGnlKalem& parcel, const TGnlKalem& before, const std::vector<TContentPrice>& contents)
{
    const double count = parcel.STra_GCMIK2 + parcel.KKMalF;
    const bool shares = std::ranges::any_of(
        contents, [](const TContentPrice& each) { return each.line->KoliPayi >= 0; });
    if (count <= 0 || !shares || before.STra_BF == 0)
        return;
    if (std::ranges::all_of(contents, [](const TContentPrice& each) { return each.line->STra_BF == each.before; })) {
        parcel.STra_BF = parcel.Yed_Bf = before.STra_BF;
        parcel.STra_DOVFIAT = before.STra_DOVFIAT;
        return;
    }
    long double more = 0;
    for (const auto& [line, was] : contents)
        more += (long double)(line->STra_GCMIK + line->STra_MALFISK) * (line->STra_BF - was);
    parcel.STra_BF = parcel.Yed_Bf = RoundToDecimals(before.STra_BF + more / count, 8);
    const long double ratio = parcel.STra_BF / before.STra_BF;
    parcel.STra_DOVFIAT = RoundToDecimals(before.STra_DOVFIAT * ratio, 8);
    if (parcel.Isk_Flag == itTutar && parcel.STra_SatIsk != before.STra_SatIsk) {
        parcel.STra_SatIsk = RoundToDecimals(before.STra_SatIsk * ratio, 8);
        parcel.KalemDetay.Iskonto1DovTut = RoundToDecimals(before.KalemDetay.Iskonto1DovTut * ratio, 8);
    }
    for (const auto& [line, was] : contents)
        if (line->KoliPayi >= 0 && parcel.STra_BF != 0)
            line->KoliPayi = double(100.0L * line->STra_BF * PartOfParcel(*line, parcel).quantity / parcel.STra_BF);
}

TAgreedParcel AgreedParcel(TGnlFat& document, TAltFat kind, int key)
{
    TAgreedParcel parcel;
    std::vector<TGnlKalem>& lines = parcel.lines;
    TXQuery q;
    q.RecSQL(Sql("Select L.*, H.KDV_DAHILMI FIYATTAKIKDV From %1 L Left Join %2 H On %3 Where L.INCKEYNO = %4"
                 " Or (L.L_YEDEK9 = %4 And L.FISNO = (Select FISNO From %1 Where INCKEYNO = %4))"
                 " Order By L.L_YEDEK9, L.SIRA",  // -1 comes first
        SqlPiece{KalemTablosu(kind)}, SqlPiece{AltFatUstTablo[kind]}, LinesOfHeader("L", "H"), key));
    for (; !q.Eof(); q.Next()) {
        document.FGnlKalemler.KalemDoldur(q, lines.emplace_back(), true);
        parcel.heldVat = q.FieldByName("FIYATTAKIKDV").AsString().startsWith('E');
    }
    if (lines.empty())
        return parcel;
    const QHash<int, double> changes = IsInvoice(kind) ? PriceChangesSince(document, lines) : QHash<int, double>();
    const TGnlKalem before = lines.front();
    std::vector<TContentPrice> contents;
    for (TGnlKalem& line : lines) {
        const double was = line.STra_BF, change = changes.value(line.IncKeyNo, 1);
        if (change != 1) {
            line.STra_BF = RoundToDecimals(was * change, document.NDSVal[ndstFiyat]);
            line.STra_DOVFIAT *= change;
        }
        TakeVatTerms(document, line, parcel.heldVat);
        if (line.Koli_Inc > 0)
            contents.push_back({&line, was});
    }
    CostAsContents(lines.front(), before, contents);
    return parcel;
}

static bool CostsAsHeld(const TGnlFat& document, const TGnlKalem& parcel)
{
    const double count = parcel.STra_GCMIK2 + parcel.KKMalF;
    long double lira = (long double)count * parcel.STra_BF, foreign = (long double)count * parcel.STra_DOVFIAT;
    for (const TGnlKalemPtr& line : document.FGnlKalemler.KlmList())
        if (line->Koli_Inc == parcel.IncKeyNo) {
            const long double pieces = (long double)line->STra_GCMIK + line->Stra_Exportmik + line->STra_MALFISK;
            lira -= pieces * line->STra_BF;
            foreign -= pieces * line->STra_DOVFIAT;
        }
    return RoundToDecimals(lira, document.NDSVal[ndstTutar]) == 0
        && RoundToDecimals(foreign, document.NDSVal[ndstDovTutar]) == 0;
}

[[noreturn]] static void Refuse(const TGnlFat& fat, const QString& text)
{
    if (fat.FHata)
        fat.FHata->Ekle(false, 0, 0, THataTip::htIkaz, text);
    Abort();
}

// What lists and cards say of all that the parcels of a document hold.
struct TParcelsRead {
    TParcelsRead(const TGnlFat& document, QStringList stocks) : stocks(std::move(stocks)), vat(document) {}
    bool CardShares(const TGnlKalem& parcel);  // its price, among goods of their own price
    TTermsNow& Now(TGnlFat& fat) { return now ? *now : now.emplace(fat, stocks); }
    TListPrices& SalesPrices(const TGnlFat& fat)
    {
        return sales ? *sales : sales.emplace(fat.Prm, 'S', fat.Ust.Cari, stocks);
    }
    TKosul& Condition(const TGnlFat& fat);  // that of the document, if it has one
    const QStringList stocks;
    const TVatRates vat;
    TStocksRead costs;
private:
    std::optional<TKosul> condition;
    std::optional<TTermsNow> now;
    std::optional<TListPrices> sales;
    std::optional<QSet<std::pair<QString, QString>>> sharedByCard;  // parcel and its variant
};

namespace {
struct TContent {  // a stock in the parcel, as its card says, or the line that it is in a document
    QString stock, variant, project;
    double quantity = 0, free = 0, share = 0, discount = 0;  // per parcel; share of its price in percent
    bool priced = false, exempt = false, parcelVat = false;
    std::optional<TGnlKalem> agreed{};
};

class Parcel {
public:
    Parcel(TGnlFat& document, const TGnlKalem& line, TAltFat orderKind, TParcelsRead* together = nullptr)
        : fat(document), parcel(line), orders(orderKind), count(line.STra_GCMIK2 + line.KKMalF), together(together)
    {}
    // What it holds: as it was stored, as its source has it, else as the card says. True: others may stand there.
    bool Read(const TGnlKalem* stored);
    bool ReadHeld(const TGnlKalem& before, bool anew, bool again);  // the lines that it has; false: none
    std::vector<TGnlKalem> Lines(int key, bool renewsPrices);       // the contents, complete
    double Cost(const QDateTime& day);                              // of one parcel
private:
    enum class From { Card, Itself, Order, Returned, Waybill };
    void ReadCard();
    bool ReadStored(const TGnlKalem& stored);
    std::optional<TAgreedParcel> Source(const TGnlKalem* stored);
    bool ReadSource();
    bool BillsWaybill() const { return parcel.IncKeyNo <= 0 && parcel.Irs_Inckeyno > 0; }  // as a new line
    // Without the VAT that they held there, or with it, the prices are no round shares.
    bool CostsAsIn(const TAgreedParcel& source) const
    {
        return source.heldVat != fat.Ust.KDV_Dahilmi && SamePrice(source.lines[0]);
    }
    void Add(const TGnlKalem& line, const TGnlKalem& whole);
    bool SamePrice(const TGnlKalem& agreed) const
    {
        return RoundToDecimals(agreed.STra_BF - parcel.STra_BF, 6) == 0 && agreed.STra_DOVTIP == parcel.STra_DOVTIP
            && RoundToDecimals(agreed.STra_DOVFIAT - parcel.STra_DOVFIAT, 6) == 0;
    }
    // Whatever the rate by now.
    bool CostsAs(const TGnlKalem& before) const
    {
        const bool foreign = parcel.STra_DOVTIP && parcel.STra_DOVTIP == before.STra_DOVTIP;
        const auto price = foreign ? &TGnlKalem::STra_DOVFIAT : &TGnlKalem::STra_BF;
        return RoundToDecimals(before.*price - parcel.*price, 6) == 0;
    }
    TGnlKalem Line(const TContent& content);
    void TakeAttributes(TGnlKalem& line, const TContent& content);
    void TakeSource(TGnlKalem& line, const TGnlKalem& agreed) const;
    void Price(TGnlKalem& line, const TContent& content, bool renewsPrices);
    void KeepPriceOfPieces(const TGnlKalem& before);
    void ShareOfPrice(TGnlKalem& line, const TContent& content) const;
    void ShareByWorth(std::vector<TGnlKalem>& lines);
    bool TakeOwnPrice(TGnlKalem& line, const TListPrice& asked);  // false: nothing asks one
    void Condition(TGnlKalem& line);
    void Even(std::vector<TGnlKalem>& lines) const;
    double CostOfPiece(const TContent& content, const QDateTime& day);
    void ShareCost(std::vector<TGnlKalem>& lines, double TGnlKalem::*cost);
    void ShareDiscount(std::vector<TGnlKalem>& lines) const;
    double Rate(int currency) { return Reads().Now(fat).Rate(currency); }
    TGnlFat& fat;
    const TGnlKalem parcel;
    const TAltFat orders;
    const double count;  // parcels, with the free ones
    From from = From::Card;
    bool asAgreed = false;     // each content has its price already, and the parcel costs what they do
    bool asBefore = false;     // nobody has typed another price than it had, or has in its source
    bool isCorrected = false;  // what it holds, by hand: each piece costs what it did, and the parcel less
    std::vector<TContent> contents;
    TParcelsRead& Reads()
    {
        if (!together) {
            QStringList stocks;
            for (const TContent& each : contents)
                stocks += each.stock;
            together = &alone.emplace(fat, stocks);
        }
        return *together;
    }
    std::optional<TParcelsRead> alone;
    TParcelsRead* together;
};
}

bool IsOfVariants(const TGnlKalem& line) { return NeededSession().Company().EsnekYap && line.Yapilandir == 'E'; }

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

TKosul& TParcelsRead::Condition(const TGnlFat& fat)
{
    if (!condition)
        condition.emplace(fat).Hazirla(fat.Ust.KosulKodu, fat);
    return *condition;
}

void Parcel::ReadCard()
{
    const bool variants = NeededSession().Company().EsnekYap;
    TXQuery q;
    q.RecSQL(TXQuery::SQLWithNoLock(
        "Select K.*,S.STOK_KODU KART,S.YAPILANDIR From STOKKOLI K Left Join STSABIT S On (S.STOK_KODU = "
        "K.BILESENSTOK_KODU)"
        " Where K.KOLISTOK_KODU = "
        + QuotedSQLStr(parcel.STra_KOD)
        + (IsOfVariants(parcel) ? " And K.KOLIYAPKOD = " + QuotedSQLStr(parcel.Yapkod) : QString())
        + " Order By K.BILESENSTOK_KODU,K.BILESENYAPKOD"));
    for (; !q.Eof(); q.Next()) {
        const auto text = [&](const char* column) { return q.FieldByName(column).AsString(); };
        const auto number = [&](const char* column) { return q.FieldByName(column).AsFloat(); };
        const auto is = [&](const char* column) { return text(column).startsWith('E'); };
        if (is("BILGIAMACLI"))  // told on the card, never delivered
            continue;
        if (text("KART").isEmpty())
            Refuse(fat, text("BILESENSTOK_KODU") + ' ' + Msg(3273, "has no stock card, though the parcel"));
        if (variants && is("YAPILANDIR") && text("BILESENYAPKOD").isEmpty())
            Refuse(fat, text("BILESENSTOK_KODU") + ": " + Msg(3253, "The variant code must be entered."));
        contents.push_back({text("BILESENSTOK_KODU"), variants ? text("BILESENYAPKOD") : QString(), text("PROJE_KODU"),
            number("MIKTAR"), number("MALFAZLASI"), number("ORAN"), number("ISKORAN"), is("BILESENOZELFIYAT"),
            is("BILESENISKONTO"), is("KOLIKDV")});
    }
    if (contents.empty())
        Refuse(fat, parcel.STra_KOD + ' ' + Msg(9780, "is a parcel, but nobody has said what it"));
}

static const TSpecialParam freeParcelsAtOwnPrice{
    "FATURA", "KOLIMALFISK", 43826, "Stocks that a parcel holds as free goods alone have their own"},
    componentsAtParcelPrice{
        "FATURA", "KOLIBILESENFIYAT", 43827, "Each stock in a mixed parcel stands at the price of the parcel."};

static const TSpecialParam componentsTakeConditions{
    "FATURA", "BILESENKOSULUYGULA", 43828, "Conditions are applied to each stock in a mixed parcel."};

static const TSpecialParam componentDiscount{
    "KARMAKOLI", "ISKORAN", 43829, "Each stock in a mixed parcel takes the discount that the parcel"};

void Parcel::Add(const TGnlKalem& line, const TGnlKalem& whole)
{
    const TParcelPart part = PartOfParcel(line, whole);
    const bool ownDiscount = componentDiscount.IsOn() && line.STra_SatIsk != whole.STra_SatIsk;
    contents.push_back({.stock = line.STra_KOD,
        .variant = line.Yapkod,
        .project = line.ProjeKodu == whole.ProjeKodu ? QString() : QString(line.ProjeKodu),
        .quantity = part.quantity,
        .free = part.free,
        .share = std::max(line.KoliPayi, 0.0),
        .discount = ownDiscount ? line.STra_SatIsk : 0,
        .priced = line.KoliPayi >= 0,
        .exempt = line.IskontoMuaf == '1',
        .parcelVat = line.STra_KDV == whole.STra_KDV,
        .agreed = line});
}

bool Parcel::ReadStored(const TGnlKalem& stored)
{
    const auto source = [](const TGnlKalem& line) {
        const bool ordered = !line.STra_SIPNUM.isEmpty();
        return std::tuple(
            QString(line.STra_SIPNUM), ordered * line.STra_SIPKONT, QString(line.KalemDetay.IadeFaturaNo));
    };
    if (stored.STra_KOD != parcel.STra_KOD || stored.Yapkod != parcel.Yapkod || source(stored) != source(parcel)
        || stored.STra_GCMIK2 + stored.KKMalF <= 0)
        return false;
    from = From::Itself;
    asBefore = CostsAs(stored);
    asAgreed = SamePrice(stored) && stored.STra_GCMIK2 == parcel.STra_GCMIK2 && stored.KKMalF == parcel.KKMalF;
    for (const TGnlKalemPtr& line : fat.FGnlKalemler.KlmList())
        if (line->Koli_Inc == stored.IncKeyNo)
            Add(*line, stored);
    return !contents.empty();
}

// Where somebody has corrected what it holds, those that are left don't bear the price of the others.
void Parcel::KeepPriceOfPieces(const TGnlKalem& before)
{
    isCorrected = before.STra_BF > 0 && contents.back().priced && !componentsTakeConditions.IsOn()
        && !componentsAtParcelPrice.IsOn() && !CostsAsHeld(fat, before);
    for (TContent& content : contents)
        if (isCorrected && content.priced)
            content.share = 100 * content.agreed->STra_BF * content.quantity / before.STra_BF;
}

bool Parcel::ReadHeld(const TGnlKalem& before, bool anew, bool again)
{
    if (!ReadStored(before))
        return false;
    if (!anew && !again)
        KeepPriceOfPieces(before);
    asAgreed = asAgreed && !anew && CostsAsHeld(fat, before);
    if (anew && !Reads().CardShares(parcel))
        for (TContent& content : contents)  // each bears what it is worth
            content.share = 0;
    return true;
}

// The order that it is delivered for, the waybill that it bills, or the invoice whose goods come back.
std::optional<TAgreedParcel> Parcel::Source(const TGnlKalem* stored)
{
    const bool returned = !parcel.KalemDetay.IadeFaturaNo.isEmpty(), ordered = !parcel.STra_SIPNUM.isEmpty(),
               delivered = BillsWaybill();
    if (!returned && !ordered && !delivered)
        return {};
    int key = 0, branch = NeededSession().Branch();
    TXQuery q;
    const TAltFat waybill = fat.IsSatisTarafi() ? afSIrs : afAIrs,
                  kind = delivered ? waybill
        : returned                 ? KindOfReturnedInvoice(fat.FAltFat)
                                   : orders;
    if (delivered)
        key = parcel.Irs_Inckeyno;
    else if (returned) {
        if (const auto billed = FindReturnableLine(fat, parcel.KalemDetay.IadeFaturaNo, parcel, stored)) {
            key = billed->key;
            branch = billed->branch;
        }
    } else if (q.RecSQL(Sql("Select INCKEYNO From SIPATRA Where FISNO = %1 And STHAR_FTIRSIP = %2 And STRA_SIPKONT = %3"
                            " And STOK_KODU = %4 And L_YEDEK9 = -1",
                   QString(parcel.STra_SIPNUM), AltFatKod[orders], parcel.STra_SIPKONT, QString(parcel.STra_KOD))))
        key = q.Fields(0).AsInteger();
    if (!key)
        return {};
    const BranchScope there(branch);
    TAgreedParcel agreed = AgreedParcel(fat, kind, key);
    return agreed.lines.size() > 1 ? std::optional(std::move(agreed)) : std::nullopt;
}

bool Parcel::ReadSource()
{
    const std::optional<TAgreedParcel> agreed = Source(nullptr);
    if (!agreed)
        return false;
    for (size_t i = 1; i < agreed->lines.size(); i++)
        Add(agreed->lines[i], agreed->lines[0]);
    asBefore = !BillsWaybill() && CostsAs(agreed->lines[0]);  // a waybill may not have the price of what it holds
    asAgreed = CostsAsIn(*agreed);
    from = BillsWaybill() ? From::Waybill : parcel.KalemDetay.IadeFaturaNo.isEmpty() ? From::Order : From::Returned;
    return true;
}

bool Parcel::Read(const TGnlKalem* stored)
{
    if (stored && ReadStored(*stored)) {
        KeepPriceOfPieces(*stored);
        if (!asAgreed && SamePrice(*stored))  // of another quantity
            if (const std::optional<TAgreedParcel> agreed = Source(stored))
                asAgreed = CostsAsIn(*agreed);
        return false;
    }
    contents.clear();
    asAgreed = asBefore = isCorrected = false;
    if (!ReadSource()) {
        from = From::Card;
        ReadCard();
    }
    return true;
}

void Parcel::TakeAttributes(TGnlKalem& line, const TContent& content)
{
    const auto take = [&](auto... fields) { ((line.*fields = parcel.*fields), ...); };
    using K = TGnlKalem;
    if (!IsOrder(fat.FAltFat))  // there it names the line of the offer, and each has its own
        line.Gir_Depo_Kodu = parcel.Gir_Depo_Kodu;
    take(&K::DEPO_KODU, &K::STra_SatIsk, &K::STra_SatIsk2, &K::STra_SatIsk3, &K::STra_SatIsk4, &K::STra_SatIsk5,
        &K::STra_SatIsk6, &K::Sat_IskTipleri, &K::Isk_Flag, &K::Ekalan, &K::Ekalan1, &K::MuhasebeKodu, &K::ProjeKodu,
        &K::Plasiyer_Kodu, &K::Stra_KosulK, &K::ReferansKodu, &K::Stra_KosTar, &K::Stra_FiyatTar, &K::C_Yedek6,
        &K::STra_testar, &K::Stra_SubeKodu, &K::STra_ODEGUN, &K::Stra_FiiliTar, &K::STra_TAR, &K::Vadetar,
        &K::STra_SIP_TURU);
    const TUstBilgiler& u = fat.Ust;
    // Other documents and saved lines may have the same rate by chance.
    if (content.parcelVat && (from == From::Card || Reads().vat.IsTaxedAsParcel(parcel, content.stock)))
        line.STra_KDV = parcel.STra_KDV;
    if ((u.Tipi == ftIhracat || u.Tipi == ftYurtDisi) && u.Exporttype != ftIhrKayit && u.Exporttype != ftIhrKurFarki
        && !fat.UkraynaIhracatFaturasiMi())
        line.STra_KDV = 0;
}

// Where the parcel comes from, so does what it holds: at the VAT and the general discounts of its source, and taxed as
// the invoice was that it gives back.
void Parcel::TakeSource(TGnlKalem& line, const TGnlKalem& agreed) const
{
    line.STra_KDV = agreed.STra_KDV;
    line.KalemGenIskOran = line.KalemDetay.GenIskOran = parcel.KalemGenIskOran;
    if (from == From::Order) {
        line.STra_SIPNUM = parcel.STra_SIPNUM;
        line.STra_SIPKONT = agreed.STra_SIPKONT;
        return;
    }
    if (from == From::Waybill) {
        line.STra_SIPNUM = agreed.STra_SIPNUM;
        line.STra_SIPKONT = agreed.STra_SIPKONT;
        line.Irs_Inckeyno = agreed.IncKeyNo;
        line.Irsaliyeno = agreed.STra_FATIRSNO;
        line.Irsaliyetar = agreed.STra_TAR;
        line.Stra_IrsKont = agreed.Stra_IrsKont;
        return;
    }
    KeepSpecialTax(line, agreed);
    line.KalemDetay.Withheld = parcel.KalemDetay.Withheld;
    line.KalemDetay.IadeFaturaNo = parcel.KalemDetay.IadeFaturaNo;
    line.KalemDetay.IadeFaturaTarihi = parcel.KalemDetay.IadeFaturaTarihi;
    line.KalemDetay.IadeSiraNo = agreed.Sira;
}

// ---- Prices

// So many decimals that the amount of the line is a whole number of kurus.
static double PriceOfAmount(double price, double quantity, int decimals)
{
    return quantity > 0 ? double(RoundToDecimals((long double)price * quantity, decimals) / (long double)quantity)
                        : price;
}

void Parcel::ShareOfPrice(TGnlKalem& line, const TContent& content) const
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
void Parcel::ShareByWorth(std::vector<TGnlKalem>& lines)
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
            const int list = std::max(PriceNumberOf(fat.Ust, fat.Prm), 1);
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

bool Parcel::TakeOwnPrice(TGnlKalem& line, const TListPrice& asked)
{
    return TakeAskedPrice(
        fat, line, asked, [this](int currency) { return Rate(currency); }, fat.Prm.DOVIZ_TAKIP == 'E');
}

void Parcel::Price(TGnlKalem& line, const TContent& content, bool renewsPrices)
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

void Parcel::Condition(TGnlKalem& line)
{
    const TUstBilgiler& u = fat.Ust;
    if (!componentsTakeConditions.IsOn() || fat.Prm.Kosul_Uygula != 'E'
        || (u.KosulKodu.isEmpty() && line.Stra_KosulK.isEmpty()))
        return;
    TKosul& condition = Reads().Condition(fat);
    const TKosulDetay detail = TermsOf(condition, u, line);
    ApplyConditionToLine(
        condition, detail, fat, RenewedTerms(fat, line, detail, [this](int currency) { return Rate(currency); }), line);
    if (const auto fixed = DaysToFixedDate(detail.SabitVadeTar, u.Tarih)) {
        line.STra_ODEGUN = *fixed;
        line.Vadetar = u.Tarih.addDays(*fixed);
    }
}

// The last one takes what the shares leave over, so that the contents cost what the parcel costs.
void Parcel::Even(std::vector<TGnlKalem>& lines) const
{
    TGnlKalem& last = lines.back();
    const double quantity = last.STra_GCMIK + last.STra_MALFISK;
    if (!last.KoliFiyatHesapla || quantity <= 0 || isCorrected || componentsTakeConditions.IsOn()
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
void Parcel::ShareCost(std::vector<TGnlKalem>& lines, double TGnlKalem::*cost)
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
void Parcel::ShareDiscount(std::vector<TGnlKalem>& lines) const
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

double Parcel::CostOfPiece(const TContent& content, const QDateTime& day)
{
    return GetStokBakiyeFiyat(CostingOn(fat.Prm, day), {.StokKodu = content.stock, .Tarih = day},
        std::max(content.quantity * count, 1.0), 0, content.variant, GoodsAbove(fat, parcel, content.stock), true,
        &Reads().costs);
}

double Parcel::Cost(const QDateTime& day)
{
    double sum = 0;
    for (const TContent& content : contents)
        sum += content.quantity * CostOfPiece(content, day);
    return sum;
}

TGnlKalem Parcel::Line(const TContent& content)
{
    if (from == From::Itself)
        return *content.agreed;
    TGnlKalem line;
    if (!fat.KalemBulVeGetir(content.stock, fat.Ust.Cari.LISTE_FIATI, true, line, nullptr))
        Refuse(fat, content.stock + ' ' + Msg(3273, "has no stock card, though the parcel"));
    line.Yapkod = content.variant;
    return line;
}

std::vector<TGnlKalem> Parcel::Lines(int key, bool renewsPrices)
{
    std::vector<TGnlKalem> lines;
    for (const TContent& content : contents) {
        TGnlKalem& line = lines.emplace_back(Line(content));
        line.KoliStok = false;
        line.Koli_Inc = key;
        line.STra_MALFISK = content.free ? content.free * count : content.quantity * parcel.KKMalF;
        line.STra_GCMIK = content.quantity * parcel.STra_GCMIK2;
        line.Olcubr = 1;  // the units of the parcel are not theirs
        if (from != From::Card && from != From::Itself)
            TakeSource(line, *content.agreed);
        TakeAttributes(line, content);
        Price(line, content, renewsPrices);
        Condition(line);
        if (!content.project.isEmpty())
            line.ProjeKodu = content.project;
        line.IskontoMuaf = content.exempt ? '1' : '0';
        if (content.exempt)
            line.STra_SatIsk = line.STra_SatIsk2 = line.STra_SatIsk3 = line.STra_SatIsk4 = line.STra_SatIsk5 =
                line.STra_SatIsk6 = 0;
        if (content.discount && componentDiscount.IsOn())
            line.STra_SatIsk = content.discount;
    }
    ShareByWorth(lines);
    Even(lines);
    ShareDiscount(lines);
    ShareCost(lines, &TGnlKalem::STra_IAF);
    if (GoesByCost(fat) && !IsRequestOrOffer(fat.FAltFat) && !(asAgreed && from == From::Itself)) {
        for (TGnlKalem& line : lines)
            line.STra_DOVTIP = parcel.STra_DOVTIP;
        ShareCost(lines, &TGnlKalem::STra_DOVFIAT);
        ShareCost(lines, &TGnlKalem::STra_BF);
    }
    const bool atCost = parcel.STra_IAF == parcel.KalemDetay.IadeMaliyeti;
    for (TGnlKalem& line : lines) {
        line.Yed_Bf = line.STra_BF;
        line.KalemDetay.IadeMaliyeti = atCost ? line.STra_IAF : 0;
        if (line.Stra_Exportmik != 0)  // customs hold them
            line.Stra_Exportmik = std::exchange(line.STra_GCMIK, 0);
    }
    return lines;
}

double ReturnCost(TGnlFat& document, const TGnlKalem& line, const QDateTime& day, double quantity, int issue)
{
    if (!line.KoliStok) {
        TTypedGoods own = GoodsAbove(document, line, line.STra_KOD);
        own.issue = issue;
        return GetStokBakiyeFiyat(
            CostingOn(document.Prm, day), {.StokKodu = line.STra_KOD, .Tarih = day}, quantity, 0, {}, own);
    }
    if (IsOfVariants(line) && line.Yapkod.isEmpty())  // each of them holds goods of its own
        return 0;
    Parcel parcel(document, line, afSSip);
    parcel.Read(nullptr);
    return parcel.Cost(day);
}

// ---- Into the document

namespace {
struct TStore {
    TGnlFat& fat;
    TKarmaKoliForm* const form;
    TGnlKalemler& lines = fat.FGnlKalemler;

    // A parcel that has no row yet gets a number above all row keys: its contents name it until the save gives both
    // their keys.
    int FreeKey() const
    {
        int key = 1'999'999'999;
        for (const TGnlKalemPtr& line : lines.KlmList())
            key = std::max(key, line->IncKeyNo);
        return key + 1;
    }

    // Gives back the row key. In a form the row of the parcel is open already.
    int Put(TGnlKalem line, TGnlKalem* stored, bool rowIsOpen)
    {
        const bool isNew = !stored;
        if (stored) {
            line.IncKeyNo = stored->IncKeyNo;
            line.IncKeyNo2 = stored->IncKeyNo2;
            line.Sira = stored->Sira;
            line.KalemFlag = stored->KalemFlag;
        }
        TXQuery* row = form ? &form->EkrQ : nullptr;
        if (form) {
            form->FEskiKalem = stored ? *stored : TGnlKalem();
            form->FAktifKalem = stored;
            form->FGnlKalem = line;
            if (!rowIsOpen && isNew)
                row->Insert();
            else if (!rowIsOpen && row->FindKey({QString::number(line.IncKeyNo)}))
                row->Edit();
        } else if (isNew)
            line.Sira = lines.SonKalem() ? lines.SonKalem()->Sira + 1 : 1;
        const int before = lines.KalemAdedi();
        lines.KalemEkleDuzelt(line, row, isNew);
        TGnlKalem* place = isNew && lines.KalemAdedi() > before ? lines.SonKalem() : stored;
        if (!place)
            Abort();
        if (!isNew && !form)
            *place = line;
        if (place->KoliStok && place->IncKeyNo <= 0) {
            place->IncKeyNo = FreeKey();
            place->KalemFlag += kfYeniKalem;
        }
        return place->IncKeyNo;
    }
};

struct TSetFor {
    bool& flag;
    const bool before = std::exchange(flag, true);
    ~TSetFor() { flag = before; }
};
}

// "parcel": the key of one that is there already, and changes with what it holds; 0: all lines are new.
static void AllOrNone(TGnlFat& fat, TKarmaKoliForm* form, int parcel, const std::function<void()>& store)
{
    TGnlKalemler& lines = fat.FGnlKalemler;
    const int before = lines.KalemAdedi();
    std::map<const TGnlKalem*, TGnlKalem> held;
    for (const TGnlKalemPtr& line : lines.KlmList())
        if (parcel && (line->IncKeyNo == parcel || line->Koli_Inc == parcel))
            held.emplace(line.get(), *line);
    const bool oneOfSeveral = form && form->EkrQ.DataBase().inTransaction();
    const bool transaction = form && !oneOfSeveral && BeginDocTransaction(form->EkrQ);
    try {
        store();
        if (transaction)
            CommitTransaction(&form->EkrQ.DataBase());
    } catch (const std::exception& error) {
        if (transaction)
            RollbackTransaction(&form->EkrQ.DataBase());
        lines.KlmList().resize(size_t(std::min(before, lines.KalemAdedi())));
        for (const TGnlKalemPtr& line : lines.KlmList())
            if (const auto asItWas = held.find(line.get()); asItWas != held.end())
                *line = asItWas->second;
        if (dynamic_cast<const EAbort*>(&error))  // it may name the field to put right
            throw;
        if (fat.FHata)
            fat.FHata->Ekle(false, 0, 0, THataTip::htIkaz, QString::fromUtf8(error.what()));
        Abort();
    }
}

static void DeleteWhere(TGnlFat& fat, const std::function<bool(const TGnlKalem&)>& goes)
{
    for (int i = fat.FGnlKalemler.KalemAdedi() - 1; i >= 0; i--)
        if (goes(*fat.FGnlKalemler.GetKalem(i)) && !fat.FGnlKalemler.KalemSil(i))
            Abort();  // the error list says why
}

static void Expand(
    TGnlFat& fat, TGnlKalem& line, bool isNew, TAltFat orderKind, TKarmaKoliForm* form, bool rowIsOpen = true)
{
    const TProfiled timing("TGnlFat.KarmaKoli");
    line.KoliStok = true;
    line.Koli_Inc = -1;
    TGnlKalemler& lines = fat.FGnlKalemler;
    TStore store{fat, form};
    TGnlKalem* stored = nullptr;
    if (!isNew)
        for (const TGnlKalemPtr& each : lines.KlmList())
            if (each->IncKeyNo == line.IncKeyNo)
                stored = each.get();
    Parcel parcel(fat, line, orderKind);
    line.KoliFiyatHesapla = false;                    // from now on the shares say it
    const bool anew = parcel.Read(stored) && stored;  // refuses before anything is written
    const TSerialLines serials(fat);
    AllOrNone(fat, form, stored ? stored->IncKeyNo : 0, [&] {
        const int key = store.Put(line, stored, rowIsOpen);
        std::set<const TGnlKalem*> others;  // what the parcel held as another variant
        for (const TGnlKalemPtr& each : lines.KlmList())
            if (anew && each->Koli_Inc == key)
                others.insert(each.get());
        for (TGnlKalem& content : parcel.Lines(key, false)) {
            const auto same = [&](const TGnlKalemPtr& each) {
                return each->Koli_Inc == key && each->STra_KOD == content.STra_KOD && each->Yapkod == content.Yapkod;
            };
            const auto found = std::ranges::find_if(lines.KlmList(), same);
            TGnlKalem* const held = found == lines.KlmList().end() ? nullptr : found->get();
            others.erase(held);
            if (fat.Prm.GEKAPUYGULAMASI && !content.KalemDetay.IadeFaturaNo.isEmpty()
                && (!held || lines.GCMFMik(*held) != lines.GCMFMik(content)))
                TakeReturnedLevy(fat, content, held);
            if (held && serials.Tracked(content))  // of another quantity they are asked for again
                content.Seriler = SerialQuantityOf(*held) == SerialQuantityOf(content)
                    ? held->Seriler
                    : std::make_shared<TSeriListesi>();
            store.Put(content, held, false);
        }
        DeleteWhere(fat, [&](const TGnlKalem& each) { return others.contains(&each); });
    });
}

void TGnlFat::KarmaKoliIsle(TGnlKalem& KKKlm, bool YeniKayitMi, TAltFat SipAltFat, TKarmaKoliForm& Form)
{
    const TSetFor editing{Form.FKalemEditeGirme}, together{Form.FTranBaslatma};
    Expand(*this, KKKlm, YeniKayitMi, SipAltFat, &Form);
}

void TGnlFat::KarmaKoliIsle(TGnlKalem& KKKlm, bool YeniKayitMi, TAltFat SipAltFat)
{
    Expand(*this, KKKlm, YeniKayitMi, SipAltFat, nullptr);
}

void StoreLinesTogether(TGnlFat& document, std::vector<TGnlKalem> lines, TAltFat orderKind, TKarmaKoliForm& form)
{
    TGnlKalem* const edited = form.EkrQ.State() == dsInsert ? nullptr : form.FAktifKalem;
    const TSetFor editing{form.FKalemEditeGirme}, together{form.FTranBaslatma};
    AllOrNone(document, &form, 0, [&] {
        for (TGnlKalem& line : lines)
            if (const bool rowIsOpen = &line == lines.data(); line.KoliStok)
                Expand(document, line, !rowIsOpen || !edited, orderKind, &form, rowIsOpen);
            else
                TStore{document, &form}.Put(line, rowIsOpen ? edited : nullptr, rowIsOpen);
    });
}

TParcelFitter::TParcelFitter(TGnlFat& document) : document(document) {}
TParcelFitter::~TParcelFitter() = default;

void TParcelFitter::Fit(const TGnlKalem& parcel, const TGnlKalem& before, bool anew)
{
    Fit(parcel, before, anew, anew, false);
}

void TParcelFitter::ShareAnew(const TGnlKalem& parcel) { Fit(parcel, parcel, true, false, false); }
void TParcelFitter::FitAgain(const TGnlKalem& parcel) { Fit(parcel, parcel, false, false, true); }

void TParcelFitter::Fit(const TGnlKalem& parcel, const TGnlKalem& before, bool sharesAnew, bool pricesAnew, bool again)
{
    if (!read)
        read = std::make_unique<TParcelsRead>(document, StocksOf(document.FGnlKalemler));
    Parcel fitted(document, parcel, afSSip, read.get());
    if (!fitted.ReadHeld(before, sharesAnew, again))
        return;
    const std::vector<TGnlKalem> contents = fitted.Lines(parcel.IncKeyNo, pricesAnew);
    for (size_t i = 0; const TGnlKalemPtr& line : document.FGnlKalemler.KlmList()) {
        if (line->Koli_Inc != parcel.IncKeyNo)
            continue;
        const double cost = line->STra_IAF, typedCost = line->KalemDetay.IadeMaliyeti;
        *line = contents[i++];
        line->STra_IAF = cost;
        line->KalemDetay.IadeMaliyeti = typedCost;
    }
}

void FitContents(TGnlFat& document, const TGnlKalem& parcel, const TGnlKalem& before)
{
    TParcelFitter(document).Fit(parcel, before);
}

// Parcels whose lines cost the same as before are left as they were stored.
void FitAllContents(TGnlFat& document, const std::vector<std::pair<const TGnlKalem*, TGnlKalem>>& before)
{
    const auto price = [](const TGnlKalem& line) {
        return std::tuple(line.STra_BF, line.STra_DOVFIAT, line.STra_DOVTIP);
    };
    QHash<const TGnlKalem*, const TGnlKalem*> stood;
    for (const auto& [line, was] : before)
        if (was.Koli_Inc != 0)
            stood.insert(line, &was);
    QSet<int> parcels;
    for (const TGnlKalemPtr& line : document.FGnlKalemler.KlmList())
        if (const TGnlKalem* was = stood.value(line.get()); was && price(*was) != price(*line))
            parcels += line->KoliStok ? line->IncKeyNo : line->Koli_Inc;
    TParcelFitter fitter(document);
    for (const TGnlKalemPtr& line : document.FGnlKalemler.KlmList())
        if (line->KoliStok && parcels.contains(line->IncKeyNo) && !CostsAsHeld(document, *line))
            fitter.FitAgain(*line);
}

void TGnlFat::KarmaKoliSil(int Index)
{
    const TGnlKalem* line = FGnlKalemler.GetKalem(Index);
    if (!line || !line->KoliStok)
        return;
    const int key = line->IncKeyNo;
    DeleteWhere(
        *this, [&](const TGnlKalem& each) { return each.Koli_Inc == key || (each.KoliStok && each.IncKeyNo == key); });
}

// ---- Assortments

void TGnlFat::AsortiKalemIsle(
    TGnlKalem& fklm, const QString& AsortiKod, const QString& AozdegerKod, int SetMiktar, double Fiyat)
{
    if (!NeededSession().Company().EsnekYap || !AssortmentField.IsOn())
        return;
    struct TVariant {
        QString value, code;
        double quantity;
    };
    std::vector<TVariant> variants;
    TXQuery q;
    if (!FAsortiHelper)
        FAsortiHelper = std::make_shared<TAsortiHelperClass>();
    for (const TAozdeger& row : FAsortiHelper->Get(fklm.STra_KOD, AsortiKod).fAozdegerList)
        for (const TBozdeger& cell : row.fbozdegerArr)
            variants.push_back({row.AozdegerKod, cell.Yapkod, cell.SetMiktari * SetMiktar});
    if (variants.empty())
        RaiseWarning("Stok Kodu ile eşleşmis Asorti Kaydı Bulunamadı");
    const int list = Ust.Cari.LISTE_FIATI >= 1 && Ust.Cari.LISTE_FIATI <= 4 ? Ust.Cari.LISTE_FIATI : 0;
    fklm.AsortiKod = AsortiKod;
    if (!Ust.Cari.FIYATGRUBU.isEmpty())
        fklm.KalemDetay.FIYATKODU = Ust.Cari.FIYATGRUBU;
    bool first = true;
    for (const TVariant& variant : variants) {
        if (variant.quantity <= 0 || (!AozdegerKod.isEmpty() && variant.value != AozdegerKod))
            continue;
        fklm.Yed_Bf = Fiyat >= 0
            ? Fiyat
            : GetEnsFiyat(q, fklm.STra_KOD, variant.code, Ust.Cari.FIYATGRUBU, Ust.DovizTip, list,
                AltFatGC[FAltFat] == 'C' ? 'S' : 'A', Ust.FiyatTarihi);
        TGnlKalem copy = fklm;
        TGnlKalem& line = first ? fklm : copy;
        line.STra_GCMIK = variant.quantity;
        line.Yapkod = variant.code;
        if (!first) {
            line.Sira = FGnlKalemler.KalemAdedi() + 1;
            line.IncKeyNo = line.IncKeyNo2 = 0;
        }
        FGnlKalemler.KalemEkleDuzelt(line, nullptr, !std::exchange(first, false));
    }
}

void TGnlFat::AsortiKalemSil(int Index)
{
    const TGnlKalem* line = FGnlKalemler.GetKalem(Index);
    if (!line)
        return;
    const QString stock = line->STra_KOD, assortment = line->AsortiKod;
    DeleteWhere(*this, [&](const TGnlKalem& each) { return each.STra_KOD == stock && each.AsortiKod == assortment; });
}
