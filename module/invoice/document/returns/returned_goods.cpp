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
    names.removeIf([&](const QString& name) {
        for (int row = 0; row < rows.RowCount(); row++)
            if (TInvoice{.number = rows.Text("fatirs_no", row), .official = rows.Text("gib_fatirs_no", row)}.Is(name))
                return false;
        return true;
    });
    return names;
}

QHash<int, double> PriceChangesSince(TGnlFat& document, const std::vector<TGnlKalem>& billed)
{
    QHash<int, double> changes;
    QStringList stocks;
    for (const TGnlKalem& line : billed)
        stocks += line.STra_KOD;
    for (const TInvoice& invoice : ReadInvoices(document, {billed.at(0).STra_FATIRSNO}, stocks))
        for (const TGoods& line : invoice.billed)
            if (line.repriced > 0) {
                const bool foreign = line.foreign != 0 && line.foreignRise != 0;
                const long double all = (foreign ? line.foreign : line.value) * (1 - line.taxInValue),
                                  rise = (foreign ? line.foreignRise : line.rise) * line.pieces / line.repriced;
                changes[line.row.key] = all == 0 ? 1 : double(1 + rise / all);
            }
    return changes;
}

double PriceChangeSince(TGnlFat& document, const TGnlKalem& billed)
{
    return PriceChangesSince(document, {billed}).value(billed.IncKeyNo, 1);
}

using TLines = std::vector<const TGnlKalem*>;

static bool BringsBack(const TGnlFat& document)
{
    const TFatTip type = document.Ust.Tipi;
    return OneOf(document.FAltFat, {afSFat, afAFat, afSIrs, afAIrs}) && IsReturn(type);
}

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

static void Check(TGnlFat& document, const TLines& lines, bool withMoney)
{
    if (lines.empty())
        return;
    QStringList stocks;
    for (const TGnlKalem* line : lines)
        stocks += line->STra_KOD;
    const int decimals = document.NDSVal[ndstMiktar];
    const bool converts = ConvertsWaybills(document), finished = StageOf(document) == Stage::Finished;
    for (TInvoice& invoice : ReadInvoices(document, InvoicesOf(lines), stocks)) {
        std::map<QString, TGoodsList> coming;
        for (const TGnlKalem* line : lines)
            if (invoice.Is(line->KalemDetay.IadeFaturaNo)) {
                const TGoods& goods = coming[line->STra_KOD].emplace_back(GoodsOf(document, *line));
                if (converts && line->Irs_Inckeyno > 0)
                    TakeOff(invoice.returned, line->Irs_Inckeyno, goods.pieces);
            }
        for (const auto& [stock, now] : coming) {
            const TGoodsList billed = Of(invoice.billed, stock), others = Of(invoice.returned, stock),
                             known = finished ? Of(invoice.stored, stock) : TGoodsList();
            const TAccount all = AccountOf(billed, Joined(others, now)), own = AccountOf(billed, now),
                           before = AccountOf(billed, known);
            // What was saved under other rules may stay.
            if (!all.HoldsPieces(decimals) && RoundToDecimals(own.back - before.back, decimals) > 0)
                RaiseWarning(
                    Msg(21960, "Of the stock %2 the invoice %1 holds")
                        .arg(invoice.number, stock, Pieces(all.held), Pieces(all.back - own.back), Pieces(own.back)));
            if (const QString variant = ExceededVariant(billed, others, now, known, decimals); !variant.isEmpty())
                RaiseWarning(Msg(21960, "Of the stock %2 the invoice %1 holds")
                                 .arg(invoice.number, stock + ' ' + variant, Pieces(PiecesOf(billed, variant)),
                                     Pieces(PiecesOf(others, variant)), Pieces(PiecesOf(now, variant))));
            if (withMoney && !all.HoldsMoney() && own.credited - before.credited > own.rounding)
                RaiseWarning(
                    Msg(21971, "What comes back of the stock %2 has cost")
                        .arg(invoice.number, stock, Money(all.cost, all.currency),
                            Money(all.credited - own.credited, all.currency), Money(own.credited, all.currency)));
        }
    }
}

void CheckReturnedPieces(TGnlFat& document, const TGnlKalem& typed, const TGnlKalem* replaced)
{
    TLines lines = LinesOfReturn(document, document.FGnlKalemler.KlmList());
    std::erase(lines, replaced);
    if (BringsBack(document) && NamesInvoice(typed))
        lines.push_back(&typed);
    // A saved invoice takes its pieces of waybills with its next save, which checks them.
    if (std::ranges::any_of(lines, [](const TGnlKalem* line) { return line->Iliskiler.IrsaliyeDegisti; }))
        return;
    Hold(document, lines);
    Check(document, lines, false);
}

// For a piece that is paid for, with its discounts and what has become of its price since. Nobody pays for a gift,
// whatever stands beside it.
static bool CostAlike(const TGoods& a, const TGoods& b)
{
    const long double paidOfA = a.pieces - a.free, paidOfB = b.pieces - b.free;
    if (paidOfA <= 0 || paidOfB <= 0)
        return a.gift == b.gift;
    return a.price == b.price
        && std::fabs((a.value + a.rise) / paidOfA - (b.value + b.rise) / paidOfB)
        <= a.rounding / paidOfA + b.rounding / paidOfB;
}

std::optional<TReturnableLine> FindExceededLine(TGnlFat& document, const TGnlKalem& typed, const TGnlKalem* replaced)
{
    if (!BringsBack(document) || !NamesInvoice(typed))
        return {};
    for (TInvoice& invoice : ReadInvoices(document, {typed.KalemDetay.IadeFaturaNo}, {typed.STra_KOD})) {
        if (std::ranges::all_of(invoice.billed, [&](const TGoods& line) { return CostAlike(line, invoice.billed[0]); }))
            continue;
        TakeTyped(invoice, document, typed.STra_KOD, replaced);
        TGoodsList left = LeftOf(invoice, typed.STra_KOD);
        const auto named = std::ranges::find(left, typed.KalemDetay.IadeSiraNo, &TGoods::place);
        if (named == left.end())
            continue;
        const long double pieces = named->pieces;
        TGoods goods = GoodsOf(document, typed);
        TakeFreePieces(left, goods);
        if (RoundToDecimals(goods.pieces - named->pieces, document.NDSVal[ndstMiktar]) > 0)
            return TReturnableLine{named->row.key, named->row.branch, double(pieces)};
    }
    return {};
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
        if (named || !typed.Yapkod.isEmpty())
            std::erase_if(
                left, [&](const TGoods& line) { return line.variant != (named ? QString(typed.Yapkod) : QString()); });
        if (left.empty())
            continue;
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
    KeepDiscountRates(billed, invoice.Ust);
    for (int i = 1; i <= 3; i++)
        if (line.KalemGenIskOran[i] != 0)
            line.KalemGenIskOran[i] = billed.KalemGenIskOran[i];
    const double now = WithheldShareOf(invoice, billed.KalemDetay).OfVat();
    if (std::fabs(line.KalemDetay.Withheld.OfVat() - now) > 1e-6)
        WithholdAsBilled(document, line, invoice, billed.KalemDetay);
}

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
        const int branch = named.billed.empty() ? int(document.FSube_Kodu) : named.billed[0].row.branch;
        const BranchScope there(branch);
        TGnlFat invoice(nullptr, GetFatParam(kind), kind, false, nullptr, branch);
        if (!invoice.BulVeGetir(kind, named.number, document.Ust.Cari.Kod, true, false, false) || !invoice.Onaylandimi()
            || !invoice.KalemleriGetir(false))
            continue;
        for (const TGnlKalemPtr& line : lines)
            for (const TGnlKalemPtr& billed : invoice.FGnlKalemler.KlmList())
                if (hasThem(line) && named.Is(line->KalemDetay.IadeFaturaNo) && billed->STra_KOD == line->STra_KOD
                    && billed->Sira == line->KalemDetay.IadeSiraNo)
                    TakeTermsOfInvoice(document, *line, invoice, *billed);
    }
}

// ---- The invoice afterwards

static const QString kNamed = "(select %1::text fatirs_no, %2::text gib_fatirs_no, %3::text cari_kodu) n";
static SqlPiece AsNamed(const TUstBilgiler& u) { return {Sql(kNamed, u.FatIrs_No, u.Gib_Fatirs_No, u.Cari.Kod)}; }

QString ReturnsOf(const TUstBilgiler& invoice)
{
    const auto numbers = Database().run(
        Bind("select string_agg(distinct l.fisno, ', ') from " + kNamed + ' ' + ReturningLines(invoice.FtIrSip).text,
            invoice.FatIrs_No, invoice.Gib_Fatirs_No, invoice.Cari.Kod));
    return QString::fromUtf8(numbers->text(0, 0).value_or(""));
}

TCorrectedGoods::TCorrectedGoods(const TGnlFat& difference)
    : branch(difference.FSube_Kodu), decimals(difference.NDSVal[ndstFiyat])
{
    const TUstBilgiler& u = difference.EskiUst.FatIrs_No.isEmpty() ? difference.Ust : difference.EskiUst;
    if (u.Yedek != 'M' || !(IsInvoice(u.FtIrSip) || IsWaybill(u.FtIrSip)))
        return;
    const CachedRows rows(Database().run(
        Sql("select distinct n.ftirsip, n.fatirs_no, m.cari_kodu, l.ekalan from tblsthar l join tblfiyfarkmas m on "
            "m.sube_kodu=l.sube_kodu and m.fatirs_no=l.ekalan1 and coalesce(m.farkcari_kodu,m.cari_kodu)="
            "l.sthar_aciklama and ((m.farkftirsip,m.farkfatno)=(l.sthar_ftirsip,l.fisno) or (m.farkftirsip,m.farkfatno)"
            "=(translate(l.sthar_ftirsip,'12','34'),l.irsaliye_no)) cross join lateral (select m.ftirsip, m.fatirs_no "
            "where m.ftirsip in ('1','2') union select b.sthar_ftirsip, b.fisno from k_billed_after_difference b where "
            "b.difference=m.inckeyno) n where l.sube_kodu=%4 and l.sthar_ftirsip=%1 and l.fisno=%2 and "
            "l.sthar_aciklama=%3 order by 1, 2, 3",
            AltFatKod[u.FtIrSip], u.FatIrs_No, u.Cari.Kod, branch)
            .toStdString()));
    for (int row = 0; row < rows.RowCount(); row++) {
        const QString number = rows.Text("fatirs_no", row);
        if (sources.empty() || sources.back().number != number)
            sources.push_back({.kind = rows.Text("ftirsip", row) == AltFatKod[afSFat] ? afSFat : afAFat,
                .number = number,
                .customer = rows.Text("cari_kodu", row),
                .stocks = {}});
        sources.back().stocks += rows.Text("ekalan", row);
    }
}

void TCorrectedGoods::Check() const
{
    for (const TSource& source : sources)
        for (const TInvoice& invoice :
            ReadInvoices({source.kind, source.customer, branch, decimals}, {source.number}, source.stocks))
            for (const QString& stock : source.stocks) {
                const TAccount money = AccountOf(Of(invoice.billed, stock), Of(invoice.returned, stock));
                if (!money.HoldsMoney())
                    RaiseWarning(
                        Msg(21972, "Returns of the stock %1 have credited %2")
                            .arg(stock, Money(money.credited, money.currency), Money(money.cost, money.currency)));
            }
}

QHash<int, double> PiecesLeft(const TGnlFat& document)
{
    const int decimals = document.NDSVal[ndstFiyat];
    TInvoice invoice;
    QStringList stocks;
    for (const TGnlKalemPtr& line : document.FGnlKalemler.KlmList()) {
        TGoods& goods = invoice.billed.emplace_back(GoodsOf(document, *line));
        goods.place = line->Sira;
        stocks += goods.stock;
    }
    stocks.removeDuplicates();
    const CachedRows rows(Database().run(Sql("select %1, d.iadesirano from %2 %3", StoredColumns(),
        AsNamed(document.Ust), ReturningLines(document.FAltFat, stocks))
                                             .toStdString()));
    for (int row = 0; row < rows.RowCount(); row++) {
        TGoods& goods = invoice.returned.emplace_back(StoredGoods(rows.Text("STOK_KODU", row), rows.Float("TAXES", row),
            decimals, [&](const char* column) { return rows.Float(column, row); }));
        goods.place = rows.Integer("IADESIRANO", row);
        goods.variant = rows.Text("YAPKOD", row);
    }
    QHash<int, double> left;
    for (const QString& stock : stocks)
        for (const TGoods& goods : LeftOf(invoice, stock))
            left[goods.row.key] = double(goods.pieces);
    return left;
}

std::map<TReturnedGoods, double> LeftToReturn(const TGnlFat& returning, const std::set<TReturnedGoods>& goods)
{
    QStringList names, stocks;
    for (const TReturnedGoods& each : goods) {
        names += each.invoice;
        stocks += each.stock;
    }
    std::map<TReturnedGoods, double> left;
    if (goods.empty())
        return left;
    const TAsking anybody(KindOfReturnedInvoice(returning.FAltFat), returning.Ust.Cari.Kod, returning.FSube_Kodu,
        returning.NDSVal[ndstFiyat]);  // its own lines have brought back what they hold
    for (const TInvoice& invoice : ReadInvoices(anybody, names, stocks))
        for (const TReturnedGoods& each : goods) {
            if (!invoice.Is(each.invoice))
                continue;
            const TGoodsList billed = Of(invoice.billed, each.stock), back = Of(invoice.returned, each.stock);
            const bool variants = std::ranges::any_of(
                billed, [](const TGoods& line) { return !line.variant.isEmpty(); });
            long double pieces = 0;
            for (const auto& [lines, sign] : {std::pair(&billed, 1), {&back, -1}})
                for (const TGoods& line : *lines)
                    if (!variants || line.variant == each.variant)
                        pieces += sign * line.pieces;
            left[each] = double(pieces);
        }
    return left;
}

SqlPiece LinesReturning(const TUstBilgiler& invoice)
{
    return {Sql(LinesReturning(invoice.FtIrSip), invoice.FatIrs_No, invoice.Gib_Fatirs_No, invoice.Cari.Kod)};
}
QString LinesReturning(TAltFat invoice)
{
    return "inckeyno in (select l.inckeyno from " + kNamed + ' ' + ReturningLines(invoice, {}, true).text + ')';
}

QString RenameReturnedInvoice(const TUstBilgiler& from, const TUstBilgiler& to)
{
    return Sql("update tblkalemdetay set iadefaturano=case iadefaturano when %1 then %2 else %3 end where inckeyno in "
               "(select d.inckeyno from %4 %5)",
        from.Gib_Fatirs_No, to.Gib_Fatirs_No.isEmpty() ? QString(to.FatIrs_No) : QString(to.Gib_Fatirs_No),
        to.FatIrs_No, AsNamed(from), ReturningLines(from.FtIrSip, {}, true));
}

// Who withholds a part of the VAT has not paid it for what came back, and the other way round: returns follow first,
// unless they were sent. One that was set aside follows when it is opened. Of an amount that somebody typed it only
// counts that there is one.
static void CheckWithheldAlike(const TGnlFat& invoice, const TUstBilgiler& known, const TKalemListesi& lines)
{
    const auto withheld = [](const TUstBilgiler& header) {
        return header.KDV != 0 ? -header.Fat_AltM[2] / header.KDV : 0;
    };
    if (std::fabs(withheld(known) - withheld(invoice.Ust)) < 0.01)  // the same share, but for rounding
        return;
    const TAltFat kind = invoice.FAltFat;
    const bool isShare = GivenOf(invoice).withheld || IsSatirBaziTevkifat(kind),
               byLine = IsSatirBaziTevkifat(GoesOut(kind) ? afAFat : afSFat);
    const CachedRows returned(Database().run(
        Sql("select h.fatirs_no, l.stok_kodu, case when coalesce(h.fat_altm2,0)>=0 then 0 when %1 or h.externalrefid ~ "
            "'Withheld(Share|AsBilled)' then coalesce(d.f_yedek1/nullif(d.f_yedek2,0),0) else -1 end as share from %2 "
            "%3 where not %4 and h.kdv<>0 and (%1 or h.update_kodu is distinct from 'Y' or "
            "coalesce(l.sthar_sipnum,l.irsaliye_no) is not null) order by 1",
            SqlPiece{byLine ? "true" : "false"}, AsNamed(known), ReturningLines(kind), WentOut("h"))
            .toStdString()));
    for (int row = 0; row < returned.RowCount(); row++) {
        const double share = returned.Float("share", row);  // -1: an amount
        bool billed = false, alike = false;
        for (const TGnlKalemPtr& line : lines)
            if (line->STra_KOD == returned.Text("stok_kodu", row)) {
                const double now = WithheldShareOf(invoice, line->KalemDetay).OfVat();
                billed = true;
                alike |= isShare && share >= 0 ? std::fabs(share - now) < 1e-6 : (share != 0) == (now != 0);
            }
        if (billed && !alike)
            RaiseWarning(
                Msg(21974, "The return %1 withholds another part of the VAT.").arg(returned.Text("fatirs_no", row)));
    }
}

void CheckHoldsReturnedGoods(TGnlFat& invoice, const TKalemListesi& priced)
{
    const int decimals = invoice.NDSVal[ndstMiktar], priceDecimals = invoice.NDSVal[ndstFiyat];
    const TUstBilgiler& known = invoice.EskiUst.FatIrs_No.isEmpty() ? invoice.Ust : invoice.EskiUst;
    CheckWithheldAlike(invoice, known, priced);
    std::map<QString, TGoodsList> before, now;
    TXQuery& q = invoice.FQuery;
    const bool variants = q.FindField("YAPKOD");
    for (q.First(); !q.Eof(); q.Next()) {
        const QString stock = q.FieldByName("STOK_KODU").AsString();
        TGoods& goods = before[stock].emplace_back(StoredGoods(
            stock, known.KDV != 0 ? q.FieldByName("STHAR_KDV").AsFloat() : 0, priceDecimals, [&](const char* column) {
                const TField* field = q.FindField(
                    qstrcmp(column, "net") ? column : "STHAR_NF");  // near enough to ask further
                return field ? field->AsFloat() : 0;
            }));
        goods.variant = variants ? q.FieldByName("YAPKOD").AsString() : QString();
        goods.heldVat = known.KDV_Dahilmi;
    }
    for (const TGnlKalemPtr& line : priced)
        now[line->STra_KOD].push_back(GoodsOf(invoice, *line));
    // Who owes lira for goods in dollars owes fewer of them on a day with another rate.
    const bool lira = !KeepsCurrency(invoice.Ust.Cari);
    QStringList less;
    for (const auto& [stock, goods] : before) {
        const TAccount account = AccountOf(now[stock], goods);
        if (!account.HoldsPieces(decimals) || !account.HoldsMoney()
            || (lira && !AccountOf(now[stock], goods, true).HoldsMoney())
            || !ExceededVariant(now[stock], {}, goods, {}, decimals).isEmpty())
            less += stock;
    }
    if (less.isEmpty())
        return;
    const CachedRows rows(Database().run(Sql("select %4 sent, %1 from %2 %3", StoredColumns(), AsNamed(known),
        ReturningLines(invoice.FAltFat, less), WentOut("h"))
                                             .toStdString()));
    std::map<QString, TGoodsList> returned;
    for (int row = 0; row < rows.RowCount(); row++) {
        const QString stock = rows.Text("stok_kodu", row);
        TGoods& line = returned[stock].emplace_back(StoredGoods(stock, rows.Float("taxes", row), priceDecimals,
            [&](const char* column) { return rows.Float(column, row); }));
        line.variant = rows.Text("yapkod", row);
        line.sent = rows.Text("sent", row) == "t";
    }
    for (const auto& [stock, goods] : returned) {
        const TAccount account = AccountOf(now[stock], goods);
        if (!account.HoldsPieces(decimals))
            RaiseWarning(Msg(21970, "Returns have taken %2 of the stock %1")
                             .arg(stock, Pieces(account.back), Pieces(account.held)));
        if (const QString variant = ExceededVariant(now[stock], {}, goods, {}, decimals); !variant.isEmpty())
            RaiseWarning(Msg(21970, "Returns have taken %2 of the stock %1")
                             .arg(stock + ' ' + variant, Pieces(PiecesOf(goods, variant)),
                                 Pieces(PiecesOf(now[stock], variant))));
        const auto needMoney = [&](const TAccount& money) {
            if (!money.HoldsMoney())
                RaiseWarning(Msg(21972, "Returns of the stock %1 have credited %2")
                                 .arg(stock, Money(money.credited, money.currency), Money(money.cost, money.currency)));
        };
        needMoney(account);
        if (lira && AccountOf(before[stock], goods, true).HoldsMoney())  // a return may have had a rate of its own
            needMoney(AccountOf(now[stock], goods, true));
    }
}
