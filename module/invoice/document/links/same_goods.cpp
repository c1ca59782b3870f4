/*
 * Finds the papers of the same partner that may hold the goods of an invoice or a waybill when
 * neither names the other, and lets the user tick the right ones. An invoice is compared with open
 * waybills, a waybill with invoices that still wait for goods, each as a sum of pieces by stock.
 * OfferFor takes off what is already accounted for, searches the branches through TSearch and has
 * HoldingSameGoods sort, thin out and tick the candidates; AskWhich then puts the question.
 * AskForSameGoodsByNow keeps the offer and the answer in the document's Waybills, so that the same
 * question isn't put twice. Waiting orders go through the same matching in AskForOrders.
 */
#include "module/invoice/document/links/same_goods.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/sql/literals.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/document/links/goods_beside.h"
#include "module/invoice/document/links/named_waybills.h"
#include "module/invoice/document/stage.h"
#include "module/invoice/lines/line_record.h"
#include "module/invoice/lines/line_rules.h"
#include "module/invoice/lines/parcels.h"
#include "module/invoice/lines/temporary_stock.h"
#include "module/invoice/lines/waiting_orders.h"
#include "module/invoice/lines/waybills/invoiced_waybills.h"
#include "module/invoice/lines/waybills/waybill_parking.h"
#include "platform/base/errors.h"
#include "platform/ui/loss_question.h"

// Sums of doubles differ in their last digits: 0.1 + 0.2 has to count as equal to 0.3.
static constexpr double kNothing = 1e-6;  // pieces

// ---- Which papers belong together

static bool IsWithin(const TPiecesByStock& part, const TPiecesByStock& whole)
{
    // Equal amounts pass, and so does an empty part. Called both ways round, it tests whether two
    // sets of goods are the same.
    return std::ranges::all_of(part, [&](const auto& each) {
        const auto there = whole.find(each.first);
        return there != whole.end() && each.second < there->second + kNothing;
    });
}

// Both have about as many of one stock: some may have come short.
static bool MayBeOfOneDelivery(const TPiecesByStock& one, const TPiecesByStock& other)
{
    return std::ranges::any_of(one, [&](const auto& each) {
        const auto there = other.find(each.first);
        // The fifth is taken from the first paper, so the order of the arguments matters: 100
        // there against 85 here differ by 15, which is within 20; against 75 they differ by 25 and
        // don't match.
        return there != other.end() && std::abs(there->second - each.second) <= each.second / 5;
    });
}

// It brings nothing else, and not just a few of many.
static bool MayBeParcelOf(const TPiecesByStock& billed, const TPiecesByStock& parcel)
{
    // IsWithin has to come first: it makes sure that at() finds each stock. Of 100 billed pieces,
    // 20 are too few to count as a parcel and 21 are enough.
    return IsWithin(parcel, billed)
        && std::ranges::any_of(parcel, [&](const auto& each) { return each.second > billed.at(each.first) / 5; });
}

// Works in three steps: drop papers that share no stock, look for a run of neighbours by day that
// adds up exactly to the common goods, then decide what stays on offer and what is ticked
// beforehand. The ticks are only a proposal that the user can change.
std::vector<TOtherPaper> HoldingSameGoods(
    const TPiecesByStock& goods, const QDateTime& day, std::vector<TOtherPaper> others)
{
    TPiecesByStock common;  // what none of them holds has come another way
    std::erase_if(others, [&](const TOtherPaper& each) {
        bool any = false;
        for (const auto& [stock, pieces] : each.goods)
            if (const auto own = goods.find(stock); own != goods.end()) {
                // The document's own amount goes in, not the paper's. With A 10, B 5 and C 1 here,
                // and papers that hold only A and B, a run has to add up to A 10 and B 5.
                common.insert(*own);
                any = true;
            }
        // This also drops papers that hold nothing but services, as ReadPapers leaves their goods
        // empty.
        return !any;
    });
    std::ranges::sort(others, {}, [](const TOtherPaper& each) { return std::pair(each.day, each.number); });
    // These point into the vector, so nothing may be added to it or erased from it until the best
    // run is ticked below.
    std::vector<TOtherPaper*> whole;  // that bring nothing else
    for (TOtherPaper& each : others)
        if (IsWithin(each.goods, common))
            whole.push_back(&each);

    std::span<TOtherPaper*> best;
    // Compared from left to right: a run wholly in this branch wins over one that isn't, then the
    // one with fewer papers, then the one whose last paper is nearest to the day.
    const auto distance = [&](const std::span<TOtherPaper*>& run) {
        const bool isHere = std::ranges::all_of(run, [](TOtherPaper* each) { return each->elsewhere.isEmpty(); });
        return std::tuple(!isHere, run.size(), std::abs(run.back()->day.daysTo(day)));
    };
    for (size_t first = 0; first < whole.size(); first++) {
        TPiecesByStock together;
        for (size_t last = first; last < whole.size(); last++) {
            for (const auto& [stock, pieces] : whole[last]->goods)
                together[stock] += pieces;
            // More papers only add pieces, so once a stock goes beyond the common goods no longer
            // run from this start can fit.
            if (!IsWithin(together, common))
                break;
            const std::span run = std::span(whole).subspan(first, last - first + 1);
            // Within both ways means equal. For A 30 and papers of 10, 20 and 30 by day, the run
            // 10 + 20 is found first, but the single 30 replaces it if both are in the same place.
            // On a tie the later run wins.
            if (IsWithin(common, together) && (best.empty() || distance(run) <= distance(best)))
                best = run;
        }
    }
    for (TOtherPaper* each : best)
        each->chosen = true;
    // Papers that may stand alone need more than a common stock to stay: a tick, a similar amount,
    // or, if no run fits, room for this document as one parcel of theirs. The others stay in any
    // case.
    std::erase_if(others, [&](const TOtherPaper& each) {
        return each.mayStandAlone && !each.chosen && !MayBeOfOneDelivery(each.goods, goods)
            && !(best.empty() && MayBeParcelOf(each.goods, goods));
    });
    // A single candidate of this branch is ticked even if its amounts differ, as it has no rival.
    if (others.size() == 1 && others[0].elsewhere.isEmpty() && !others[0].mayStandAlone)
        others[0].chosen = true;
    // One paper left without a tick is enough to take the ticks from those that may stand alone.
    // Of three such waybills with A 10 each, one fits but the other two stay on offer, so none is
    // ticked and the user has to decide.
    if (!std::ranges::all_of(others, &TOtherPaper::chosen))  // he buys the same again and again
        for (TOtherPaper& each : others)
            each.chosen = each.chosen && !each.mayStandAlone;
    return others;
}

// ---- What the tables have

static std::vector<TOtherPaper> ReadPapers(
    const QString& select)  // number, official, day, stock, pieces, may stand alone
{
    std::vector<TOtherPaper> papers;
    TXQuery q;
    for (q.RecSQL(select); !q.Eof(); q.Next()) {
        // A new paper begins where the number changes, so the query has to sort by number;
        // otherwise one paper would fall into several.
        if (const QString number = q.Fields(0).AsString(); papers.empty() || papers.back().number != number)
            papers.push_back({.number = number,
                .official = q.Fields(1).AsString(),
                .day = q.Fields(2).AsDateTime(),
                .mayStandAlone = q.Fields(5).AsBoolean()});
        // A service is left out of the goods, but its paper has been added by now and may stay
        // empty.
        if (const QString stock = q.Fields(3).AsString(); !IsHizmetKodu(stock))
            papers.back().goods[stock] = q.Fields(4).AsFloat();
    }
    return papers;
}

// Of lines of purchases, and of what is set aside for them beside these: what no waybill has brought yet.
static QString PiecesWithoutWaybill()
{
    // Rows set aside count against those of the invoice: 100 billed and 60 in F_YEDEK3 leave 40
    // that are still to come.
    return QString("Case When STHAR_FTIRSIP = '2' Then %1 Else -Coalesce(F_YEDEK3,0) End").arg(kStockOfRow);
}

// A return is one on both papers.
static SqlPiece OfSameDirection(const TGnlFat& document)
{
    return {Sql(IsReturn(document.Ust.Tipi) ? "F.TIPI In (%1,%2)" : "F.TIPI Not In (%1,%2)", FatTipKod[ftIade],
        FatTipKod[ftZIade])};
}

namespace {
class TSearch {  // for the papers of its partner that may have brought the same goods
public:
    TSearch(const TGnlFat& document, TNamesPaper names)
        : document(document), header(document.Ust), isMistyped(names == TNamesPaper::Mistyped)
    {}
    std::vector<TOtherPaper> InEveryBranch() const;

private:
    QString OpenWaybills(int branch) const;
    QString InvoicesWithoutWaybill(int branch) const;
    const TGnlFat& document;
    const TUstBilgiler& header;
    const bool isMistyped;
};
}

// The number of an e-waybill is right: whoever names another one doesn't mean it.
QString TSearch::OpenWaybills(int branch) const
{
    const SqlPiece typed = isMistyped
        ? SqlPiece{"Not Exists (Select From TBLEFATURA E Where E.SUBE_KODU = F.SUBE_KODU And E.FTIRSIP = '4' And "
                   "E.FATIRS_NO = F.FATIRS_NO And E.CARI_KODU = F.CARI_KODU)"}
        : SqlPiece{"True"};
    // The last column becomes mayStandAlone. After a mistyped name it is true for each waybill, so
    // HoldingSameGoods keeps only those whose amounts fit or come close; otherwise one common
    // stock is enough.
    return Sql(
        "Select F.FATIRS_NO, Coalesce(F.GIB_FATIRS_NO, F.FATIRS_NO), F.TARIH, H.STOK_KODU, Sum(%3), %6 From "
        "TBLFATUIRS F Join TBLSTHAR H On H.SUBE_KODU = F.SUBE_KODU And H.STHAR_FTIRSIP = F.FTIRSIP And H.FISNO = "
        "F.FATIRS_NO And H.STHAR_ACIKLAMA = F.CARI_KODU Where F.SUBE_KODU = %1 And F.FTIRSIP = '4' And F.CARI_KODU = "
        "%2 And %4 And %5 And Coalesce(F.UPDATE_KODU,'') <> 'Y' And %3 > 0 And Coalesce(H.L_YEDEK9,0) <= 0 Group By "
        "F.FATIRS_NO, F.GIB_FATIRS_NO, F.TARIH, H.STOK_KODU Order By F.FATIRS_NO",
        branch, header.Cari.Kod, SqlPiece{kStockOfRow}, OfSameDirection(document), typed,
        SqlPiece{isMistyped ? "True" : "False"});
}

// Purchases whose goods no waybill has given them yet. One without an e-invoice of its supplier is written within a
// month of its waybill, and seldom before. So is one that names another waybill, and means this if it was mistyped.
QString TSearch::InvoicesWithoutWaybill(int branch) const
{
    const QDateTime& day = header.Tarih;
    // Two windows apply. For a waybill of 10 March, invoices count up to 92 days either way, but
    // those on paper, or naming another waybill, only from 4 March to 10 April. The latter are let
    // in only for a mistyped name. Having drops stocks that have come completely.
    return Sql(
        "With B As (Select F.FATIRS_NO, F.GIB_FATIRS_NO, F.TARIH, E.INCKEYNO Is Null ONPAPER, Exists (Select From "
        "TBLEFATMAS M Join TBLEFATDOCREF R On R.EFATMASINC = M.INCKEYNO And R.DOCREFTYPE = 'IRSALIYE' Where "
        "M.EFATINCKEYNO = E.INCKEYNO) Or Exists (Select From TBLEFATMAS M Join TBLEFATKALEM K On K.EFATMASINC = "
        "M.INCKEYNO And K.IRSALIYENO <> '' Where M.EFATINCKEYNO = E.INCKEYNO) NAMES From TBLFATUIRS F Left "
        "Join TBLEFATURA E On E.SUBE_KODU = F.SUBE_KODU And E.FTIRSIP = F.FTIRSIP And E.FATIRS_NO = F.FATIRS_NO And "
        "E.CARI_KODU = F.CARI_KODU Where F.SUBE_KODU = %1 And F.FTIRSIP = '2' And F.CARI_KODU = %2 And %3 And F.TARIH "
        "Between %5 And %6 And Coalesce(F.UPDATE_KODU,'') <> 'Y'), F As (Select *, ONPAPER Or NAMES ALONE From B "
        "Where (%9 Or Not NAMES) And (Not (ONPAPER Or NAMES) Or TARIH Between %7 And %8)) "
        "Select F.FATIRS_NO, Coalesce(F.GIB_FATIRS_NO, F.FATIRS_NO), F.TARIH, "
        "H.STOK_KODU, Sum(%4), F.ALONE From F Join TBLSTHAR H On H.SUBE_KODU = %1 And H.STHAR_ACIKLAMA = %2 And "
        "(H.STHAR_FTIRSIP = '2' And H.FISNO = F.FATIRS_NO And Coalesce(H.IRSALIYE_NO,'') = '' Or H.STHAR_FTIRSIP In "
        "('B','F') And H.IRSALIYE_NO = F.FATIRS_NO And H.YEDEK13 = -1) And Coalesce(H.L_YEDEK9,0) <= 0 Group By "
        "F.FATIRS_NO, F.GIB_FATIRS_NO, F.TARIH, F.ALONE, H.STOK_KODU Having Sum(%4) > 0.000001 Order By F.FATIRS_NO",
        branch, header.Cari.Kod, OfSameDirection(document), SqlPiece{PiecesWithoutWaybill()}, day.addDays(-92),
        day.addDays(92), day.addDays(-6), day.addDays(31), SqlPiece{isMistyped ? "True" : "False"});
}

// The mail of a company comes to one of its branches, and the goods may come to another. One by one: the tables are
// sorted by them.
std::vector<TOtherPaper> TSearch::InEveryBranch() const
{
    // The own branch gets a null name, which reads as empty: that is how the matching and the
    // callers tell "here" from "elsewhere". A branch without a title shows its code, so that it
    // isn't taken for this one.
    const CachedRows branches(Database().run(
        Sql("select sube_kodu, case when sube_kodu<>%1 then coalesce(unvan, sube_kodu::text) end as elsewhere from "
            "tblsubeler where sube_kodu=%1 or isletme_kodu=%2 order by sube_kodu",
            int(document.FSube_Kodu), int(NeededSession().Company().IsletmeKodu))
            .toStdString()));
    std::vector<TOtherPaper> papers;
    for (int row = 0; row < branches.RowCount(); row++) {
        const int branch = branches.Integer("sube_kodu", row);
        for (TOtherPaper& paper :
            ReadPapers(IsInvoice(header.FtIrSip) ? OpenWaybills(branch) : InvoicesWithoutWaybill(branch))) {
            paper.branch = branch;
            paper.elsewhere = branches.Text("elsewhere", row);
            papers.push_back(std::move(paper));
        }
    }
    return papers;
}

// ---- The question

// The number that the user knows it by.
static QString KnownNumber(const TUstBilgiler& header)
{
    return header.Gib_Fatirs_No.isEmpty() ? QString(header.FatIrs_No) : QString(header.Gib_Fatirs_No);
}

// Subtracts inside the condition, so a stock that is covered only in part stays with its rest. A
// 10 and B 5 less A 4, B 5 and C 3 leave A 6; C is ignored.
static void LeaveOut(const TPiecesByStock& known, TPiecesByStock& goods)
{
    for (const auto& [stock, pieces] : known)
        if (const auto found = goods.find(stock); found != goods.end() && (found->second -= pieces) < kNothing)
            goods.erase(found);
}

// Of its rows: those of the document itself, or of what is set aside for it.
static TPiecesByStock StoredGoods(
    const TGnlFat& document, const QString& pieces, const QString& which, const char* by = "STOK_KODU")
{
    TPiecesByStock goods;
    TXQuery q;
    for (q.RecSQL(Sql("Select %5, Sum(%1) From TBLSTHAR Where SUBE_KODU = %2 And STHAR_ACIKLAMA = %3 And "
                      "Coalesce(L_YEDEK9,0) <= 0 And %4 Group By 1",
             SqlPiece{pieces}, int(document.FSube_Kodu), document.Ust.Cari.Kod, SqlPiece{which}, SqlPiece{by}));
         !q.Eof(); q.Next())
        goods[q.Fields(0).AsString()] = q.Fields(1).AsFloat();
    return goods;
}

// He was asked when the document was saved, unless it was a return by then, and is asked again once it has other goods,
// or he wants to be.
static TPiecesByStock GoodsWithoutPaper(const TGnlFat& document, bool again)
{
    const TUstBilgiler& u = document.Ust;
    TPiecesByStock goods;
    // Lines that name their source have their paper already, and a price correction moves no
    // goods, so neither may look for one.
    for (const TGnlKalemPtr& line : document.FGnlKalemler.KlmList())
        if (!IsHizmetKodu(line->STra_KOD) && !line->IsInParcel() && !NamesItsSource(u.FtIrSip, line->Irsaliyeno)
            && !CorrectsAPrice(*line))
            goods[line->STra_KOD] += Goods(*line) + FreeGoods(*line);
    if (!document.Onaylandimi() || IsReturn(document.EskiUst.Tipi) != IsReturn(u.Tipi))
        return goods;
    const bool bills = IsInvoice(u.FtIrSip);
    // For an invoice the rows that name a waybill are left out here too, as the loop above skips
    // such lines; otherwise an unchanged invoice would look changed.
    const TPiecesByStock stored = StoredGoods(document, kStockOfRow,
        Sql(bills ? "STHAR_FTIRSIP = %1 And FISNO = %2 And Coalesce(IRSALIYE_NO,'') = ''"
                  : "STHAR_FTIRSIP = %1 And FISNO = %2",
            AltFatKod[u.FtIrSip], u.FatIrs_No));
    // Unchanged goods give an empty result, which the callers take as nothing left to ask about.
    if (IsWithin(goods, stored) && IsWithin(stored, goods) && !again)
        return {};
    // What is set aside for this invoice is accounted for, so only the rest looks for a waybill.
    if (bills)
        LeaveOut(StoredGoods(document, "F_YEDEK3",
                     Sql("STHAR_FTIRSIP In ('B','F') And IRSALIYE_NO = %1 And YEDEK13 = -1", u.FatIrs_No)),
            goods);
    return goods;
}

static QString OfInvoices(const QStringList& numbers)  // and what is set aside for them
{
    // The outer brackets are needed because StoredGoods puts this behind And, and an Or is inside.
    // Both callers return early when they have no numbers, so the lists are never empty.
    return Sql("(STHAR_FTIRSIP = '2' And FISNO In %1 And Coalesce(IRSALIYE_NO,'') = '' Or STHAR_FTIRSIP In ('B','F') "
               "And IRSALIYE_NO In %1 And YEDEK13 = -1)",
        numbers);
}

static TPiecesByStock GoodsBeyond(const TGnlFat& waybill, const QStringList& invoices, bool again = false)
{
    TPiecesByStock goods = GoodsWithoutPaper(waybill, again);
    if (invoices.isEmpty())
        return goods;
    // Only what the invoices still wait for is taken off: if the waybill brings A 12 and they wait
    // for A 10, A 2 goes beyond them.
    const TPiecesByStock billed = StoredGoods(waybill, PiecesWithoutWaybill(), OfInvoices(invoices));
    // A line on the temporary stock can turn out to be any of the goods, so nothing can be said to
    // go beyond these invoices.
    if (billed.contains(kTemporaryStock))  // these may be any
        return {};
    LeaveOut(billed, goods);
    return goods;
}

// A saved waybill whose goods are unchanged gives false, whatever the invoices hold, as
// GoodsWithoutPaper returns nothing for it.
bool BringsMoreThan(const TGnlFat& waybill, const QStringList& invoices)
{
    return !GoodsBeyond(waybill, invoices).empty();
}

namespace {
struct TOfferedPapers {
    TPiecesByStock goods;
    std::vector<TOtherPaper> papers;  // that may have them
};
}

static TOfferedPapers OfferFor(const TGnlFat& document, TNamesPaper names, const QStringList& itsInvoices, bool again)
{
    TPiecesByStock goods = GoodsBeyond(document, itsInvoices, again);
    if (goods.empty() || goods.contains(kTemporaryStock))  // somebody names them first
        return {};
    std::vector<TOtherPaper> others = TSearch(document, names).InEveryBranch();
    QStringList own = itsInvoices;
    if (IsInvoice(document.Ust.FtIrSip) && (document.Onaylandimi() || names == TNamesPaper::Mistyped)) {
        // The goods of these waybills have to be taken off before they are erased from the
        // candidates below, since their amounts come from the same search. What remains is what
        // another waybill must have brought.
        own = WaybillsBeside(document);  // these give it more by themselves
        for (const TOtherPaper& paper : others)
            if (own.contains(paper.number))
                LeaveOut(paper.goods, goods);
    }
    std::erase_if(others, [&](const TOtherPaper& paper) { return own.contains(paper.number); });
    std::vector<TOtherPaper> papers = HoldingSameGoods(goods, document.Ust.Tarih, std::move(others));
    return {std::move(goods), std::move(papers)};
}

static QStringList PaperNumbers(const std::vector<TOtherPaper>& papers)
{
    QStringList numbers;
    for (const TOtherPaper& paper : papers)
        numbers += paper.number;
    return numbers;
}

static std::vector<TOtherPaper> AskWhich(const TGnlFat& document, TOfferedPapers offer)
{
    std::vector<TOtherPaper>& papers = offer.papers;
    const QString question = (IsInvoice(document.Ust.FtIrSip)
            ? Msg(31981, "%1 names no waybill that was entered. Which")
            : Msg(31982, "These invoices name no waybill that was entered"))
                                 .arg(KnownNumber(document.Ust));
    // ChoosePapers may be unset, and then nobody can be asked. That, a refusal and an empty offer
    // all give the same empty answer.
    if (papers.empty() || !ChoosePapers || !ChoosePapers(question, papers))
        return {};
    // HoldingSameGoods has sorted by day, and both steps here keep that order within each group.
    std::erase_if(papers, [](const TOtherPaper& each) { return !each.chosen; });
    // Of several invoices that wait for more than has come, those that it holds wholly are served first.
    std::ranges::stable_partition(papers, [&](const TOtherPaper& each) { return IsWithin(each.goods, offer.goods); });
    return papers;
}

// Unlike AskForSameGoodsByNow it stores no answer, and papers of other branches come back as they
// are: the caller has to look at elsewhere.
std::vector<TOtherPaper> AskForSameGoods(const TGnlFat& document, TNamesPaper names, const QStringList& itsInvoices)
{
    return AskWhich(document, OfferFor(document, names, itsInvoices, false));
}

void AskForOrders(const TGnlFat& document, TWaitingOrders& ordered)
{
    const TUstBilgiler& u = document.Ust;
    std::vector<TOtherPaper> orders;
    for (const TSipKalanKalem& order : ordered.Open()) {  // by number
        // Relies on the orders coming sorted by number, as ReadPapers does with its rows. Several
        // lines of one stock add up.
        if (orders.empty() || orders.back().number != order.FisNo)
            orders.push_back({.number = order.FisNo, .official = order.FisNo, .day = order.Tarih});
        orders.back().goods[order.StokKodu] += order.Miktar;
    }
    orders = HoldingSameGoods(ordered.Goods(), u.Tarih, std::move(orders));
    // Ticks set by the matching count only if the user confirms them. Without a question or after
    // a refusal, KeepOnly gets an empty list.
    const bool any = !orders.empty() && ChoosePapers
        && ChoosePapers(Msg(31983, "%1 names no order. Which of these").arg(u.Gib_Fatirs_No), orders);
    QStringList chosen;
    for (const TOtherPaper& order : orders)
        if (any && order.chosen)
            chosen += order.number;
    ordered.KeepOnly(chosen);
}

// He has ticked papers by their stocks, but the goods move by their variants: those that none of these papers has in
// the same one enter once more.
static bool AgreesToVariants(const TGnlFat& document, const QStringList& papers)
{
    if (papers.isEmpty() || !NeededSession().Company().EsnekYap)
        return true;
    // Has to build the same key as the loop over the lines below: stock, tab, variant. The tab is
    // what section() splits by later.
    static const char* const kVariant = "STOK_KODU||chr(9)||YAPKOD";
    const bool bills = IsInvoice(document.Ust.FtIrSip);
    TPiecesByStock here,
        there = StoredGoods(document, bills ? kStockOfRow : PiecesWithoutWaybill(),
            "YAPKOD <> '' And " + (bills ? Sql("STHAR_FTIRSIP = '4' And FISNO In %1", papers) : OfInvoices(papers)),
            kVariant);
    for (const TGnlKalemPtr& line : document.FGnlKalemler.KlmList())
        if (!line->Yapkod.isEmpty() && !NamesItsSource(document.Ust.FtIrSip, line->Irsaliyeno))
            here[line->STra_KOD + '\t' + line->Yapkod] += Goods(*line) + FreeGoods(*line);
    // The copy is needed because the first LeaveOut changes one side. With A/V1 5 and A/V2 3 here,
    // and A/V1 5 and A/V3 3 there, V2 and V3 remain; without it, V1 would remain there as well and
    // be reported.
    const TPiecesByStock all = here;
    LeaveOut(there, here);
    LeaveOut(all, there);
    QStringList differ;
    // Only a stock left over on both sides is a conflict of variants. If it is left on one side
    // alone, just the amount differs, and no question is put.
    for (const auto& [one, pieces] : here)
        for (const auto& [other, open] : there)
            if (one.section('\t', 0, 0) == other.section('\t', 0, 0))
                differ += Msg(23697, "%1: %2 of %3 here, %4 of %5 there")
                              .arg(one.section('\t', 0, 0), FormatAmount(pieces), one.section('\t', 1),
                                  FormatAmount(open), other.section('\t', 1));
    return differ.isEmpty()
        || ShowMessageDialog(Msg(23698, "The papers have other variants") + "\r\n" + differ.join("\r\n") + "\r\n"
                   + Msg(1777, "Go on?"),
               mkYesNoLoss)
        == mrYes;
}

// Returns a text only if a ticked paper belongs to another branch. An empty string covers the
// rest: nothing to ask, nothing ticked, or an answer kept in Waybills.
QString AskForSameGoodsByNow(TGnlFat& document, bool again)
{
    // Both are emptied first, so each early way out leaves no stale answer behind.
    TInvoicedWaybills& said = document.Waybills;
    const QStringList before = std::exchange(said.AnsweredPapers, {}), offeredBefore = std::exchange(said.Offered, {});
    // Stays set for later calls. Otherwise an unchanged saved document would have an empty offer
    // next time, and the answer given now would be lost.
    said.AsksAgain = said.AsksAgain || again;
    if (!OneOf(document.FAltFat, {afAFat, afAIrs}))
        return {};
    TNamesPaper names = TNamesPaper::Mistyped;
    QStringList itsInvoices;
    if (document.FAltFat == afAFat) {
        // Only an e-invoice that names waybills can have mistyped one; without such a name the
        // search treats each open waybill as a likely match.
        const int linked = document.fFatnoLinkedEfatnoId, eInvoice = linked > 0 ? linked : EInvoiceOf(document);
        if (!eInvoice || WaybillsNamedBy(eInvoice).empty())
            names = TNamesPaper::None;
    } else {
        // A waybill starts as possibly mistyped, which also lets in invoices that name another
        // one. As soon as an invoice bills it, only its goods beyond those invoices are looked
        // for.
        for (const TBillingInvoice& invoice : InvoicesThatBill(document.Ust, TaxNumberOf(document.Ust))) {
            if (!invoice.MayTake(document.Ust))
                return {};
            itsInvoices += invoice.number;
            names = TNamesPaper::None;
        }
    }
    TOfferedPapers offer = OfferFor(document, names, itsInvoices, said.AsksAgain);
    QStringList offered;
    for (const TOtherPaper& paper : offer.papers)
        offered += document.Ust.Cari.Kod + QString(" %1 ").arg(paper.branch) + paper.number;
    // The same partner, branches and numbers as last time, in the same order, mean the same
    // question, so the earlier answer is put back. A new candidate or an explicit wish asks again.
    if (!again && !offered.isEmpty() && offered == offeredBefore) {
        said.AnsweredPapers = before;
        said.Offered = offered;
        return {};
    }
    const std::vector<TOtherPaper> papers = AskWhich(document, std::move(offer));
    const QString own = KnownNumber(document.Ust);
    const bool severalBranches = std::ranges::adjacent_find(papers, std::ranges::not_equal_to(), &TOtherPaper::branch)
        != papers.end();
    // Leaves before anything is stored, so the next call puts the question again.
    for (const TOtherPaper& paper : papers)
        if (!paper.elsewhere.isEmpty())
            return document.FAltFat == afAFat
                ? TEnteredWaybill{.number = paper.official, .elsewhere = paper.elsewhere}.ExplainBranch(
                    own, severalBranches)
                : TBillingInvoice{.number = paper.official, .elsewhere = paper.elsewhere}.Explain(document.Ust, own);
    // A no ends the call here, before the answer is kept.
    if (!AgreesToVariants(document, PaperNumbers(papers)))
        Abort();
    // After a refusal the answer is empty but the offer is still remembered, so the user isn't
    // asked again until the offer changes.
    said.AnsweredPapers = PaperNumbers(papers);
    said.Offered = offered;
    return {};
}
