/*
 * Finds the open order lines that a supplier's document names, and gives its goods to them. Read
 * fills the list on which the other methods work, so it comes first; Divide and Serve then lower
 * what is open there, so that later lines of the document see what earlier ones have taken.
 * CheckLeft and Links look only at order lines that Divide has marked as taken. ServeNamedOrders
 * does the same for a document already received, and GiveBackNamedOrders undoes it when the save
 * fails.
 */
#include "module/invoice/document/links/named_orders.h"
#include "module/core/format/numbers.h"
#include "module/core/session/session.h"
#include "module/core/sql/document_lines.h"
#include "module/core/sql/literals.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/conversion/conversion.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/document/stage.h"
#include "module/invoice/document/text_helpers.h"
#include "module/invoice/params/param_record.h"
#include <QRegularExpression>

// "A00000000000081" is written as "A81", too.
static QString WithoutZeros(const QString& number)
{
    // Only zeros at the start and right after the letters go, so "SIP2024000001" stays whole. A
    // number of nothing but zeros becomes empty.
    static const QRegularExpression zeros("^0*([A-Z]*)0*");
    return number.trimmed().toUpper().replace(zeros, "\\1");
}

static bool BringsOrdered(const TGnlFat& purchase)
{
    return OneOf(purchase.FAltFat, {afAFat, afAIrs}) && purchase.Ust.Tipi != ftIade;
}

// The answer is a reference, so callers also write through it to whichever field holds the pieces.
// Divide relies on that.
static double& ArrivedPieces(TGnlKalem& line)  // those that customs hold don't move the stock yet
{
    return line.Stra_Exportmik > 0 ? line.Stra_Exportmik : line.STra_GCMIK;
}

void TNamedOrders::Read(const QStringList& numbers, const QStringList& stocks)
{
    QSet<QString> named;
    for (const QString& number : numbers)
        named += WithoutZeros(number);
    // Blank numbers and those of zeros alone have become empty; left in, they would match any
    // order whose number shortens to nothing, too.
    named.remove({});
    if (named.isEmpty() || !BringsOrdered(purchase))
        return;
    for (const TSipKalanKalem& line :
        purchase.SipTesKalMikGetir({.Stoklar = stocks, .SipAltFat = afASip, .CariKod = purchase.Ust.Cari.Kod}))
        if (const double open = RoundToDecimals(line.Acik() + line.AcikMalFazlasi(), purchase.NDSVal[ndstMiktar]);
            open > 0 && line.LYedek9 == 0 && named.contains(WithoutZeros(line.FisNo)))
            lines.push_back({line, open});
    // Sorted before anybody takes pointers to the lines, as ReadPrices and WaitingFor do: moving
    // them later would turn the pointers to other orders.
    std::ranges::stable_sort(
        lines, [](const TLine& a, const TLine& b) { return CompareDateDateNumber(a.ordered, b.ordered) < 0; });
    if (!lines.empty())
        ReadPrices();
}

// Nobody can say which of the pieces are free: each is worth its part of what was agreed for all.
void TNamedOrders::ReadPrices()
{
    QHash<QString, TLine*> byKey;
    for (TLine& line : lines)
        byKey[QString::number(line.ordered.IncKeyNo)] = &line;
    TXQuery q;
    // With 120 pieces of which 20 are free and a net price of 6, each piece is worth 6 * (1 -
    // 20/120) = 5. The foreign price is scaled by the ratio of the two list prices: 3 against 12
    // makes 5 * 0.25 = 1.25. Nullif keeps a zero quantity or price from failing the query.
    for (q.RecSQL(
             Sql("Select L.INCKEYNO, %1 * (1 - Coalesce(L.STHAR_MALFISK, 0) / Nullif(L.STHAR_GCMIK, 0)),"
                 " L.STHAR_DOVTIP, L.STHAR_DOVFIAT / Nullif(L.STHAR_BF, 0) From TBLSIPATRA L Where L.INCKEYNO In %2",
                 NetPriceOf("L", 2), byKey.keys()));
         !q.Eof(); q.Next()) {
        const double net = q.Fields(1).AsFloat(), foreign = net * q.Fields(3).AsFloat();
        byKey[q.Fields(0).AsString()]->price =
            foreign > 0 ? TListPrice{.price = foreign, .currency = q.Fields(2).AsInteger()} : TListPrice{net};
    }
}

// Rounds after each subtraction, so that 0.3 less 0.1 and 0.2 is exactly 0 and no crumb is left
// that would look like an open order or a rest to deliver.
double TNamedOrders::Without(double pieces, double taken) const
{
    return RoundToDecimals((long double)pieces - taken, purchase.NDSVal[ndstMiktar]);
}

// The pointers lead into the member list and keep its order, the earliest due first. A line
// without a configuration takes any; one that has it takes only its own.
std::vector<TNamedOrders::TLine*> TNamedOrders::WaitingFor(const TGnlKalem& line)
{
    std::vector<TLine*> waiting;
    for (TLine& order : lines)
        if (order.open > 0 && order.ordered.StokKodu == line.STra_KOD
            && (line.Yapkod.isEmpty() || order.ordered.YapKod == line.Yapkod))
            waiting.push_back(&order);
    return waiting;
}

std::vector<TGnlKalem> TNamedOrders::Divide(const TGnlKalem& line, const QString& ownOrder, bool mayDivide)
{
    std::vector<TLine*> waiting = WaitingFor(line);
    if (waiting.empty() || !line.STra_SIPNUM.isEmpty())  // it came with a waybill that has delivered its order
        return {line};
    // Stable, so within both groups the order by due day remains. An empty own order matches none
    // and changes nothing.
    std::ranges::stable_partition(waiting,
        [own = WithoutZeros(ownOrder)](const TLine* order) { return WithoutZeros(order->ordered.FisNo) == own; });
    // A line that may not be split goes as a whole to the first order line, even if that waits for
    // less.
    if (!mayDivide || line.Irs_Inckeyno > 0)
        waiting.resize(1);
    std::vector<TGnlKalem> divided;
    TGnlKalem rest = line;
    // Refers to the quantity in the rest itself, so lowering it also lowers what the next part is
    // copied from.
    double& left = ArrivedPieces(rest);
    for (TLine* order : waiting) {
        TGnlKalem& part = divided.emplace_back(rest);
        // The last order line takes all that is left. 10 pieces for orders of 4 and 3 become parts
        // of 4 and 6, and the second order ends at -3, which WaitingFor no longer offers. For
        // orders of 4 and 8 the parts are the same, but 2 stay open.
        const double pieces = ArrivedPieces(part) = order == waiting.back() ? left : std::min(left, order->open);
        part.STra_SIPNUM = order->ordered.FisNo;
        part.STra_SIPKONT = order->ordered.KontNo;
        if (NeededSession().Company().LocalDepo == 'E' && order->ordered.DepoKodu)
            part.DEPO_KODU = int16_t(order->ordered.DepoKodu);
        if (!order->ordered.ProjeKodu.isEmpty())
            part.ProjeKodu = order->ordered.ProjeKodu;
        order->taken = true;
        order->open = Without(order->open, pieces);
        left = Without(left, pieces);
        if (left <= 0)
            break;
    }
    return divided;
}

// All or nothing: the line is never split, and the first order line with enough open gets it.
// Taken stays unset, so CheckLeft and Links pass over this order line.
bool TNamedOrders::Serve(TGnlKalem& line)
{
    for (TLine* order : WaitingFor(line))
        if (order->open >= ArrivedPieces(line)) {
            order->open = Without(order->open, ArrivedPieces(line));
            line.STra_SIPNUM = order->ordered.FisNo;
            line.STra_SIPKONT = order->ordered.KontNo;
            return true;
        }
    return false;
}

// Finds the order line by the number and position that Divide or Serve wrote into the line.
// Without one, the answer is an empty price.
TListPrice TNamedOrders::AgreedPrice(const TGnlKalem& line) const
{
    const auto order = std::ranges::find_if(lines, [&](const TLine& each) {
        return each.ordered.FisNo == line.STra_SIPNUM && each.ordered.KontNo == line.STra_SIPKONT;
    });
    return order == lines.end() ? TListPrice() : order->price;
}

void TNamedOrders::CheckLeft()
{
    std::map<TOrderPlace, double> left;
    // What is compared is the rest after this purchase has taken its share, not what was open at
    // the time of reading.
    for (const TLine& line : lines)
        if (line.taken)
            left[{line.ordered.FisNo, line.ordered.KontNo}] = line.open;
    if (!left.empty())
        for (const auto& [place, order] : OrdersWithLess(purchase, purchase.FSube_Kodu, left))
            RefuseDelivery(place.first, order.stock);
}

std::vector<db::Bound> TNamedOrders::Links() const
{
    TSourceDocuments orders;
    // Several lines of one order make one link. Each source starts as a copy of the purchase's
    // header, so customer and branch are right, and only kind, number and date are the order's.
    for (const TLine& line : lines)
        if (line.taken && !NumbersOf(orders).contains(line.ordered.FisNo)) {
            TUstBilgiler& order = orders.emplace_back(purchase.Ust);
            order.FtIrSip = afASip;
            order.FatIrs_No = line.ordered.FisNo;
            order.Tarih = line.ordered.Tarih;
        }
    return FilesAndLinks(purchase, orders);
}

static QStringList OrdersOfEDocument(const TGnlFat& purchase)
{
    // An invoice may name orders in its head or on its lines, hence the array and the left join,
    // which keeps the head's number when no line is there. For a waybill only the lines are asked.
    // Read drops blanks.
    const SqlPiece numbers{purchase.FAltFat == afAFat
            ? "Select Distinct Unnest(Array[M.SIPARISNO, K.SIPARISNO]) From TBLEFATURA E Join TBLEFATMAS M On"
              " M.EFATINCKEYNO = E.INCKEYNO Left Join TBLEFATKALEM K On K.EFATMASINC = M.INCKEYNO"
            : "Select Distinct K.SIPARISNO From TBLEFATURA E Join TBLEIRSMAS M On M.EFATINCKEYNO = E.INCKEYNO"
              " Join TBLEIRSKALEM K On K.EIRSMASINC = M.INCKEYNO"};
    const TUstBilgiler& u = purchase.EskiUst;
    QStringList named;
    TXQuery q;
    for (q.RecSQL(Sql("%1 Where E.FTIRSIP = %2 And E.SUBE_KODU = %3 And E.CARI_KODU = %4 And E.FATIRS_NO = %5", numbers,
             AltFatKod[purchase.FAltFat], int(purchase.FSube_Kodu), u.Cari.Kod, u.FatIrs_No));
         !q.Eof(); q.Next())
        named += q.Fields(0).AsString();
    return named;
}

QSet<int> ServeNamedOrders(TGnlFat& purchase)
{
    QSet<int> served;
    if (!BringsOrdered(purchase) || StageOf(purchase) != Stage::Unfinished || purchase.EskiUst.Gib_Fatirs_No.isEmpty())
        return served;
    TNamedOrders orders(purchase);
    orders.Read(OrdersOfEDocument(purchase), StocksOf(purchase.FGnlKalemler));
    // Lines that already have an order keep it and are not among the keys returned, so giving back
    // cannot take it from them.
    for (int i = 0; TGnlKalem* line = purchase.FGnlKalemler.GetKalem(i); i++)
        if (line->STra_SIPNUM.isEmpty() && orders.Serve(*line)) {
            // The line's copy in the second list gets the order, too; GiveBackNamedOrders clears
            // both.
            TGnlKalem& copy = *purchase.FGnlKalemler.GetYedekKalem(i);
            copy.STra_SIPNUM = line->STra_SIPNUM;
            copy.STra_SIPKONT = line->STra_SIPKONT;
            served += line->IncKeyNo;
        }
    return served;
}

void GiveBackNamedOrders(TGnlFat& purchase, const QSet<int>& served)
{
    // An empty order number is what ServeNamedOrders looks for, so the next try can serve these
    // lines again.
    for (const TKalemListesi* lines : {&purchase.FGnlKalemler.KlmList(), &purchase.FGnlKalemler.YedKlmList()})
        for (const TGnlKalemPtr& line : *lines)
            if (served.contains(line->IncKeyNo))
                line->STra_SIPNUM.clear();
}
