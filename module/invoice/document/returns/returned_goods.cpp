// What a return may bring back of the invoices that its lines name, and at what.
#include "module/invoice/document/returns/returned_goods.h"
#include "module/invoice/document/returns/invoiced_goods.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/branches.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/bound_sql.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/checks/sent_document.h"
#include "module/invoice/document/conversion/merging.h"
#include "module/invoice/document/conversion/source_parts.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/document/module_settings.h"
#include "module/invoice/document/stage.h"
#include "module/invoice/document/totals/given.h"
#include "module/invoice/lines/customer_prices.h"
#include "module/invoice/lines/list_prices.h"
#include "module/invoice/lines/parcels.h"
#include "module/invoice/params/param_record.h"
#include "platform/base/errors.h"

using namespace returned;

// Gathers each name once, in the order of the lines, then drops those that no return among the
// named invoices answers to. A document whose lines name nothing costs no query.
QStringList NamedReturns(const TGnlFat& document)
{
    QStringList names;
    for (const TGnlKalemPtr& line : document.FGnlKalemler.KlmList())
        if (const QString name = line->KalemDetay.IadeFaturaNo; !name.isEmpty() && !names.contains(name))
            names += name;
    if (names.isEmpty())
        return names;
    const CachedRows rows(Database().run(Sql("select fatirs_no, gib_fatirs_no %1 and tipi in (%2,%3)",
        NamedInvoices(document, names), int(ftIade), int(ftZIade))
                                             .toStdString()));
    // A line may name an invoice by its own number or by the official one, so both columns of a
    // row go into the comparison. A name without a matching row is dropped as well.
    names.removeIf([&](const QString& name) {
        for (int row = 0; row < rows.RowCount(); row++)
            if (TInvoice{.number = rows.Text("fatirs_no", row), .official = rows.Text("gib_fatirs_no", row)}.Is(name))
                return false;
        return true;
    });
    return names;
}

// All billed lines must be of one invoice, since its number is read from the first of them, and an
// empty vector makes at(0) throw. Lines without repriced pieces get no entry, so a caller has to
// take a missing key as 1.
QHash<int, double> PriceChangesSince(TGnlFat& document, const std::vector<TGnlKalem>& billed)
{
    QHash<int, double> changes;
    QStringList stocks;
    for (const TGnlKalem& line : billed)
        stocks += line.STra_KOD;
    for (const TInvoice& invoice : ReadInvoices(document, {billed.at(0).STra_FATIRSNO}, stocks))
        for (const TGoods& line : invoice.billed)
            if (line.repriced > 0) {
                // Both amounts must be there in foreign money before it is used. Otherwise value
                // and rise are both in the local one, so that the quotient below never mixes
                // currencies.
                const bool foreign = line.foreign != 0 && line.foreignRise != 0;
                // The rise belongs to the repriced pieces alone and is scaled up to the whole
                // line. With a value of 100, no tax in it, 10 pieces and a rise of 10 on 5 of
                // them, the rise becomes 20 and the factor 1.2.
                const long double all = (foreign ? line.foreign : line.value) * (1 - line.taxInValue),
                                  rise = (foreign ? line.foreignRise : line.rise) * line.pieces / line.repriced;
                // A line that cost nothing has no ratio, and keeps its price.
                changes[line.row.key] = all == 0 ? 1 : double(1 + rise / all);
            }
    return changes;
}

double PriceChangeSince(TGnlFat& document, const TGnlKalem& billed)
{
    // The default of 1 stands for a line whose price nobody has changed.
    return PriceChangesSince(document, {billed}).value(billed.IncKeyNo, 1);
}

using TLines = std::vector<const TGnlKalem*>;

static bool BringsBack(const TGnlFat& document)
{
    const TFatTip type = document.Ust.Tipi;
    return OneOf(document.FAltFat, {afSFat, afAFat, afSIrs, afAIrs}) && IsReturn(type);
}

// The pointers are borrowed from the list, and hold only as long as its lines do. A document that
// brings nothing back gives an empty result, with which Hold and Check do nothing.
static TLines LinesOfReturn(const TGnlFat& document, const TKalemListesi& lines)
{
    TLines some;
    for (const TGnlKalemPtr& line : lines)
        if (BringsBack(document) && NamesInvoice(*line))
            some.push_back(line.get());
    return some;
}

static QStringList InvoicesOf(const TLines& lines)
{
    QStringList names;
    for (const TGnlKalem* line : lines)
        names += line->KalemDetay.IadeFaturaNo;
    return names;
}

// The query is run for its row locks, not for its result. They last until the transaction ends, so
// outside of one they would protect nothing that follows.
static void Hold(const TGnlFat& document, const TLines& lines)
{
    if (!lines.empty())
        Database().run(Sql("select 1 %1 %2 for update", NamedInvoices(document, InvoicesOf(lines)), OwnFirst(document))
                           .toStdString());
}

void HoldReturnedInvoices(const TGnlFat& document, const TKalemListesi& lines)
{
    Hold(document, LinesOfReturn(document, lines));
}

// Puts the lines together by invoice and stock, and weighs each group against what was billed and
// what other returns have brought back. Several lines with the same stock therefore count as one.
// A name that ReadInvoices finds no invoice for is not checked at all.
static void Check(TGnlFat& document, const TLines& lines, bool withMoney)
{
    if (lines.empty())
        return;
    QStringList stocks;
    for (const TGnlKalem* line : lines)
        stocks += line->STra_KOD;
    const int decimals = document.NDSVal[ndstMiktar];
    // Stored lines count as the earlier state only where the document is finished. In any other
    // stage that state is empty, and everything on its lines is new.
    const bool converts = ConvertsWaybills(document), finished = StageOf(document) == Stage::Finished;
    for (TInvoice& invoice : ReadInvoices(document, InvoicesOf(lines), stocks)) {
        std::map<QString, TGoodsList> coming;
        for (const TGnlKalem* line : lines)
            if (invoice.Is(line->KalemDetay.IadeFaturaNo)) {
                const TGoods& goods = coming[line->STra_KOD].emplace_back(GoodsOf(document, *line));
                // The waybill that this line comes from already stands among the returned goods.
                // Its pieces are taken off there, or 5 pieces on a waybill and the same 5 on its
                // invoice would count as 10.
                if (converts && line->Irs_Inckeyno > 0)
                    TakeOff(invoice.returned, line->Irs_Inckeyno, goods.pieces);
            }
        for (const auto& [stock, now] : coming) {
            const TGoodsList billed = Of(invoice.billed, stock), others = Of(invoice.returned, stock),
                             known = finished ? Of(invoice.stored, stock) : TGoodsList();
            // Three accounts over the same billed goods: with everybody's returns, with this
            // document's lines, and with its stored ones. If 10 were billed, others brought 8 and
            // this document had 4 stored, saving 4 again passes although 12 are back, while 5
            // raises the warning.
            const TAccount all = AccountOf(billed, Joined(others, now)), own = AccountOf(billed, now),
                           before = AccountOf(billed, known);
            // What was saved under other rules may stay.
            if (!all.HoldsPieces(decimals) && RoundToDecimals(own.back - before.back, decimals) > 0)
                RaiseWarning(
                    Msg(21960, "Of the stock %2 the invoice %1 holds")
                        .arg(invoice.number, stock, Pieces(all.held), Pieces(all.back - own.back), Pieces(own.back)));
            // The stock as a whole may fit where one variant does not: of 5 small and 5 large
            // ones, 6 small ones are within the 10 but beyond their own 5.
            if (const QString variant = ExceededVariant(billed, others, now, known, decimals); !variant.isEmpty())
                RaiseWarning(Msg(21960, "Of the stock %2 the invoice %1 holds")
                                 .arg(invoice.number, stock + ' ' + variant, Pieces(PiecesOf(billed, variant)),
                                     Pieces(PiecesOf(others, variant)), Pieces(PiecesOf(now, variant))));
            // Here too the document must have added to the excess, and by more than its own
            // rounding. Otherwise cents from rounded line totals would stop a full return.
            if (withMoney && !all.HoldsMoney() && own.credited - before.credited > own.rounding)
                RaiseWarning(
                    Msg(21971, "What comes back of the stock %2 has cost")
                        .arg(invoice.number, stock, Money(all.cost, all.currency),
                            Money(all.credited - own.credited, all.currency), Money(own.credited, all.currency)));
        }
    }
}

// Checks the document as it will be with the typed line in it: the replaced one is left out and
// the typed one added, so that an edited line does not count twice.
void CheckReturnedPieces(TGnlFat& document, const TGnlKalem& typed, const TGnlKalem* replaced)
{
    TLines lines = LinesOfReturn(document, document.FGnlKalemler.KlmList());
    // With no line to replace this is null, which matches none of the collected pointers.
    std::erase(lines, replaced);
    if (BringsBack(document) && NamesInvoice(typed))
        lines.push_back(&typed);
    // A saved invoice takes its pieces of waybills with its next save, which checks them.
    if (std::ranges::any_of(lines, [](const TGnlKalem* line) { return line->Iliskiler.IrsaliyeDegisti; }))
        return;
    // The locks come before the counts are read. The other way round, two returns at once could
    // both find the same pieces left.
    Hold(document, lines);
    Check(document, lines, false);
}

// For a piece that is paid for, with its discounts and what has become of its price since. Nobody pays for a gift,
// whatever stands beside it.
static bool CostAlike(const TGoods& a, const TGoods& b)
{
    // Value and rise are spread over the paid pieces: 10 pieces with 2 free ones for 80 cost 10
    // each, as do 5 for 50. Lines without any paid piece are settled before the divisions, by
    // whether both are gifts.
    const long double paidOfA = a.pieces - a.free, paidOfB = b.pieces - b.free;
    if (paidOfA <= 0 || paidOfB <= 0)
        return a.gift == b.gift;
    // The list price must be equal, but the net one may differ by what rounding both amounts can
    // make of it for a piece.
    return a.price == b.price
        && std::fabs((a.value + a.rise) / paidOfA - (b.value + b.rise) / paidOfB)
        <= a.rounding / paidOfA + b.rounding / paidOfB;
}

namespace {
// What an invoice has left for goods that name one of its lines.
struct TLeftAtPrice {
    TGoodsList left;
    TGoods named;     // as it was billed
    QSet<int> alike;  // lines at its price, as those of sets that hold the same goods
    bool others;      // at another one
    // Counts what is left at the price of the named line. The entries in left are matched by their
    // place on the invoice, the same key that alike was filled with.
    long double Pieces() const
    {
        long double pieces = 0;
        for (const TGoods& line : left)
            pieces += alike.contains(line.place) ? line.pieces : 0;
        return pieces;
    }
};
}

// Finds the named line by its place and sorts the invoice's lines into those at its price and
// others. The result is empty if the document brings nothing back, the line names no invoice, or
// no invoice has that place.
static std::optional<TLeftAtPrice> FindLeftAtPrice(TGnlFat& document, const TGnlKalem& typed, const TGnlKalem* replaced)
{
    if (!BringsBack(document) || !NamesInvoice(typed))
        return {};
    for (TInvoice& invoice : ReadInvoices(document, {typed.KalemDetay.IadeFaturaNo}, {typed.STra_KOD})) {
        const auto own = std::ranges::find(invoice.billed, typed.KalemDetay.IadeSiraNo, &TGoods::place);
        if (own == invoice.billed.end())
            continue;
        const auto costsAsOwn = [&](const TGoods& line) { return CostAlike(line, *own); };
        // Here lines of every variant count as others if they cost something else, while alike
        // takes in those of the same variant only.
        TLeftAtPrice found{.named = *own, .others = !std::ranges::all_of(invoice.billed, costsAsOwn)};
        for (const TGoods& line : invoice.billed)
            if (line.variant == own->variant && costsAsOwn(line))
                found.alike += line.place;
        // The leftovers are worked out after this step, so that they take account of what is being
        // typed and of the line that it replaces.
        TakeTyped(invoice, document, typed.STra_KOD, replaced);
        found.left = LeftOf(invoice, typed.STra_KOD);
        return found;
    }
    return {};
}

// Answers only if the invoice has the stock at more than one price. With a single price there is
// nothing to choose, and the check of the pieces is enough.
std::optional<TReturnableLine> FindExceededLine(TGnlFat& document, const TGnlKalem& typed, const TGnlKalem* replaced)
{
    std::optional<TLeftAtPrice> invoice = FindLeftAtPrice(document, typed, replaced);
    if (!invoice || !invoice->others)
        return {};
    // Counted before TakeFreePieces works on the leftovers, because this is the number that the
    // caller gets. The comparison below counts again afterwards.
    const long double pieces = invoice->Pieces();
    TGoods goods = GoodsOf(document, typed);
    TakeFreePieces(invoice->left, goods);
    if (RoundToDecimals(goods.pieces - invoice->Pieces(), document.NDSVal[ndstMiktar]) <= 0)
        return {};
    return TReturnableLine{invoice->named.row.key, invoice->named.row.branch, double(pieces)};
}

// Splits what is left of the named variant into paid and free pieces. With 8 paid and 2 free ones
// left, 9 typed pieces give a result with 8 as its "left"; 8 need no split, and 11 are more than
// both together.
std::optional<TReturnableLine> FindLineWithFree(TGnlFat& document, const TGnlKalem& typed, const TGnlKalem* replaced)
{
    const std::optional<TLeftAtPrice> invoice = FindLeftAtPrice(document, typed, replaced);
    if (!invoice || invoice->named.gift)
        return {};
    long double paid = 0, free = 0;
    for (const TGoods& line : invoice->left) {
        if (line.variant != invoice->named.variant)
            continue;
        // A gift is free as a whole. On another line the free pieces are capped by what is left,
        // so that its paid rest never falls below zero.
        const long double given = line.gift ? line.pieces : std::min(line.free, line.pieces);
        free += given;
        // Paid pieces count at the price of the named line only, free ones from any line of the
        // variant.
        if (invoice->alike.contains(line.place))
            paid += line.pieces - given;
    }
    const int decimals = document.NDSVal[ndstMiktar];
    const long double beyond = GoodsOf(document, typed).pieces - paid;
    if (RoundToDecimals(beyond, decimals) <= 0 || RoundToDecimals(beyond - free, decimals) > 0)
        return {};
    return TReturnableLine{invoice->named.row.key, invoice->named.row.branch, RoundToDecimals(paid, 8)};
}

void CheckReturnedGoods(TGnlFat& document, const TKalemListesi& priced, bool withMoney)
{
    Check(document, LinesOfReturn(document, priced), withMoney);
}

std::optional<TReturnableLine> FindReturnableLine(
    TGnlFat& document, const QString& name, const TGnlKalem& typed, const TGnlKalem* replaced)
{
    for (TInvoice& invoice : ReadInvoices(document, {name}, {typed.STra_KOD})) {
        if (invoice.billed.empty())
            continue;
        TakeTyped(invoice, document, typed.STra_KOD, replaced);
        TGoodsList left = LeftOf(invoice, typed.STra_KOD);
        // Who has named the size gets no other one back. An old invoice may not say which it was.
        const bool named = std::ranges::count(left, typed.Yapkod, &TGoods::variant);
        // If some line has the typed variant, only such lines stay. If a variant was typed that
        // none has, those without one stay. If none was typed and every line has one, all stay.
        if (named || !typed.Yapkod.isEmpty())
            std::erase_if(
                left, [&](const TGoods& line) { return line.variant != (named ? QString(typed.Yapkod) : QString()); });
        if (left.empty())
            continue;
        // The named line wins only while it has pieces left. After that the choice falls to
        // FirstLeft, where being outside a parcel weighs more than being paid for, and that more
        // than the unit.
        const auto chosen = std::ranges::find_if(
            left, [&](const TGoods& line) { return line.pieces > 0 && line.place == typed.KalemDetay.IadeSiraNo; });
        const TGoods& found = chosen != left.end() ? *chosen : FirstLeft(left, [&](const TGoods& line) {
            return std::tuple(!line.inParcel, !line.gift, line.unit == UnitOf(typed));
        });
        QList<int> soldBy{found.row.key}, returnedBy;
        for (const TGoods& line : left)
            if (&line != &found)
                soldBy += line.row.key;
        for (const TGoods& line : Of(invoice.returned, typed.STra_KOD))
            returnedBy += line.row.key;
        return TReturnableLine{found.row.key, found.row.branch, double(found.pieces), found.unit, soldBy, returnedBy};
    }
    return {};
}

// Candidates are the invoices that stored lines already return this stock from, and those that
// this document's own lines name, which may not be saved yet. An invoice that nobody has named
// cannot be used up, and is not read.
QStringList LinesWithNothingLeft(TGnlFat& document, const TGnlKalem& typed, const TGnlKalem* replaced)
{
    const TAltFat kind = KindOfReturnedInvoice(document.FAltFat);
    const CachedRows named(
        Database().run(Sql("select distinct n.fatirs_no from tblfatuirs n %1 where n.cari_kodu=%2 and n.ftirsip=%3",
            ReturningLines(kind, {typed.STra_KOD}), document.Ust.Cari.Kod, AltFatKod[kind])
                           .toStdString()));
    QStringList names;
    for (int row = 0; row < named.RowCount(); row++)
        names += named.Text("fatirs_no", row);
    for (const TGnlKalemPtr& line : document.FGnlKalemler.KlmList())
        if (line->STra_KOD == typed.STra_KOD && NamesInvoice(*line))
            names += line->KalemDetay.IadeFaturaNo;
    QStringList keys;
    if (names.isEmpty())
        return keys;
    for (TInvoice& invoice : ReadInvoices(document, names, {typed.STra_KOD})) {
        TakeTyped(invoice, document, typed.STra_KOD, replaced);
        for (const TGoods& line : LeftOf(invoice, typed.STra_KOD))
            if (line.pieces <= 0)
                keys += QString::number(line.row.key);
    }
    return keys;
}

// Leaves the typed line as it is when it returns false: no line of the invoice was found, or
// neither of its two amounts differs from zero.
bool TakeReturnedLevy(TGnlFat& document, TGnlKalem& typed, const TGnlKalem* replaced)
{
    const auto billed = FindReturnableLine(document, typed.KalemDetay.IadeFaturaNo, typed, replaced);
    TXQuery q;
    if (!billed
        || !q.RecSQL(Sql("Select D.GEKAPTUTAR, D.GEKAPAMBALAJTUTAR, L.STHAR_GCMIK + Coalesce(L.EXPORTMIK, 0)"
                         " From TBLSTHAR L Inner Join TBLKALEMDETAY D On D.REFINCKEYNO = L.INCKEYNO And D.TABLOTIPI = 1"
                         " Where L.INCKEYNO = %1 And (D.GEKAPTUTAR <> 0 Or D.GEKAPAMBALAJTUTAR <> 0)",
            billed->key)))
        return false;
    // Whole is the sold quantity together with the extra one. If 10 were sold and 6 are left,
    // ShareOf learns that 4 went back before, and works out the share of the typed pieces from
    // there.
    const double whole = q.Fields(2).AsFloat(), pieces = typed.STra_GCMIK + typed.STra_MALFISK;
    const auto share = [&](int column) {
        return ShareOf(q.Fields(column).AsFloat(), whole - billed->left, pieces, whole, document.NDSVal[ndstTutar]);
    };
    typed.KalemDetay.GEKAPTutar = share(0);
    typed.KalemDetay.GEKAPAmbTutar = share(1);
    return true;
}

double CostOfSale(TGnlFat& document, const TGnlKalem& line, const TReturnableLine& sold)
{
    if (GoesOut(document.FAltFat))
        return 0;
    // The day of the sold line decides which cost is looked up, not the day of the return.
    const CachedRows left(Database().run(
        Sql("select k_goods_day(sthar_tarih, sthar_ftirsip, irsaliye_no, irsaliye_tarih, maltarihi) as day"
            " from tblsthar where inckeyno=%1",
            sold.key)
            .toStdString()));
    const BranchScope there(sold.branch);  // this one may never have had any
    return ReturnCost(document, line, left.Date("day"), 1, sold.key);
}

// What somebody has typed over since stays.
static void TakeTermsOfInvoice(TGnlFat& document, TGnlKalem& line, const TGnlFat& invoice, TGnlKalem billed)
{
    // The billed line came by value, so its rates can be changed here without touching the loaded
    // invoice.
    KeepDiscountRates(billed, invoice.Ust);
    // A rate of zero on the return stays zero. A rate of 5 becomes 7 if the invoice now says 7.
    for (int i = 1; i <= 3; i++)
        if (line.KalemGenIskOran[i] != 0)
            line.KalemGenIskOran[i] = billed.KalemGenIskOran[i];
    // The shares are floating point numbers, hence the tolerance. Without a real difference the
    // line's withholding is left alone.
    const double now = WithheldShareOf(invoice, billed.KalemDetay).OfVat();
    if (std::fabs(line.KalemDetay.Withheld.OfVat() - now) > 1e-6)
        WithholdAsBilled(document, line, invoice, billed.KalemDetay);
}

// Loads each named invoice in its own branch and copies its present terms to the return lines that
// match one of its lines by stock and place. Runs for unfinished returns only.
void RenewTermsOfInvoices(TGnlFat& document)
{
    if (!BringsBack(document) || StageOf(document) != Stage::Unfinished)
        return;
    const TKalemListesi& lines = document.FGnlKalemler.KlmList();
    const auto hasThem = [&](const TGnlKalemPtr& line) {  // others have those of an order, a waybill or an e-invoice
        return NamesInvoice(*line) && line->STra_SIPNUM.isEmpty() && !NamesItsSource(document.FAltFat, line->Irsaliyeno)
            && std::ranges::any_of(line->KalemGenIskOran.items, [](double rate) { return rate != 0; });
    };
    QStringList names;
    for (const TGnlKalemPtr& line : lines)
        if (hasThem(line))
            names += line->KalemDetay.IadeFaturaNo;
    if (names.isEmpty())
        return;
    const TAltFat kind = KindOfReturnedInvoice(document.FAltFat);
    for (const TInvoice& named : ReadInvoices(document, names, StocksOf(document.FGnlKalemler))) {
        // The branch comes from the first billed line. If the invoice has none of these stocks,
        // the document's own branch has to do.
        const int branch = named.billed.empty() ? int(document.FSube_Kodu) : named.billed[0].row.branch;
        const BranchScope there(branch);
        TGnlFat invoice(nullptr, GetFatParam(kind), kind, false, nullptr, branch);
        if (!invoice.BulVeGetir(kind, named.number, document.Ust.Cari.Kod, true, false, false) || !invoice.Onaylandimi()
            || !invoice.KalemleriGetir(false))
            continue;
        // The condition is asked again for each line, because one that takes its terms from
        // elsewhere may name the same invoice as one that qualified.
        for (const TGnlKalemPtr& line : lines)
            for (const TGnlKalemPtr& billed : invoice.FGnlKalemler.KlmList())
                if (hasThem(line) && named.Is(line->KalemDetay.IadeFaturaNo) && billed->STra_KOD == line->STra_KOD
                    && billed->Sira == line->KalemDetay.IadeSiraNo)
                    TakeTermsOfInvoice(document, *line, invoice, *billed);
    }
}
