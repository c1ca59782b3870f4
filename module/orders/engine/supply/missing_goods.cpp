#include "module/orders/engine/supply/missing_goods.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/sql/key_list.h"
#include "module/core/sql/literals.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/posting/save/stock_locks.h"
#include "module/orders/engine/supply/supplier_requests.h"
#include "module/stock/balance.h"
#include "platform/base/errors.h"

TMissingGoods::TMissingGoods(QList<int> ofLines, int suppliersBranch, bool asOfOrder)
    : lines(std::move(ofLines)), branch(suppliersBranch), onDayOfOrder(asOfOrder)
{}

std::map<TMissingGoods::TGoods, double> TMissingGoods::ReadStock() const
{
    TXQuery q;
    std::map<QDateTime, std::vector<TBakiyeSorgusu>> questions;  // by day; none: as it is now
    for (q.RecSQL(Sql("Select STOK_KODU, YAPKOD, Min(STHAR_TARIH) ORDERED From TBLSIPATRA Where INCKEYNO In %1"
                      " Group By STOK_KODU, YAPKOD",
             SqlPiece{KeyList(lines)}));
         !q.Eof(); q.Next()) {
        const QDateTime day = onDayOfOrder ? q.FieldByName("ORDERED").AsDateTime() : QDateTime();
        questions[day].push_back({.StokKod = q.FieldByName("STOK_KODU").AsString(),
            .YapKod = q.FieldByName("YAPKOD").AsString(),
            .SubeKod = NeededSession().Branch(),
            .SiparisAyirma = true,
            .Tarih = day});
    }
    std::map<TGoods, double> stock;
    for (const auto& [day, ofDay] : questions)
        for (size_t i = 0; const double there : StokBakiyeleriGetir(q, ofDay)) {
            stock[{ofDay[i].StokKod, ofDay[i].YapKod}] = there;
            i++;
        }
    return stock;
}

// By order and line of the customer.
static SqlPiece OwedBySuppliers(int branch, const QStringList& stocks)
{
    const SqlPiece open{"(S.STHAR_GCMIK - k_got_of_order(S.FIRMA_DOVTUT, S.FIRMA_DOVMAL, S.STHAR_MALFISK))"};
    return {Sql("Select S.STHAR_SIPNUM FISNO, D.I_YEDEK2 STRA_SIPKONT, Sum(%1) OWED From TBLSIPATRA S"
                " Join TBLKALEMDETAY D On D.REFINCKEYNO = S.INCKEYNO And D.TABLOTIPI = 2"
                " Where S.SUBE_KODU = %2 And S.STHAR_FTIRSIP = '7' And S.STOK_KODU In %3 And %1 > 0"
                " And S.STHAR_HTUR Is Distinct From 'K' Group By 1, 2",
        open, branch, stocks)};
}

namespace {
struct TClaims {  // on the goods of a stock
    // Of other customers' lines. One keeps 6 lamps, of which a supplier owes it 2: 4 of the stock are kept for it.
    // Another has 1 left to get, and a supplier owes it 3: 2 are owed beyond what is wanted.
    double keptForOthers = 0, owedBeyondOthers = 0;
    double owed = 0;  // by suppliers, to the lines that are asked about
};
}

// What these lines find. Below 0: what the stock lacks, and no supplier owes it.
//   there  kept  beyond  owed  unclaimed
//     10     4      0      0       6
//      3     4      0      2       2      others keep all that is there; a supplier brings 2 for these lines
//     -5     0      2      0      -3      5 were sold before they came; a supplier brings 2 more than others want
static double Unclaimed(double there, const TClaims& claims)
{
    return claims.owed
        + (there > 0 ? std::max(there - claims.keptForOthers, 0.0) : std::min(there + claims.owedBeyondOthers, 0.0));
}

// Other lines that still wait for their supplier order keep nothing yet.
std::map<TMissingGoods::TGoods, double> TMissingGoods::ReadUnclaimed() const
{
    std::map<TGoods, double> goods = ReadStock();
    QStringList stocks;
    for (const auto& [each, there] : goods)
        stocks += each.first;
    // A row for each line that keeps goods. OWN: it is one of those that are asked about.
    const SqlPiece claims{Sql("Select K.STOK_KODU, K.YAPKOD, K.MIKTAR KEEPS, Coalesce(O.OWED, 0) OWED,"
                              " K.INCKEYNO In %1 OWN"
                              " From TBLSIPARISAYRILAN K Left Join (%2) O Using (FISNO, STRA_SIPKONT)"
                              " Where K.SUBE_KODU = %3 And K.STOK_KODU In %4 And (K.INCKEYNO In %1 Or Not %5)",
        SqlPiece{KeyList(lines)}, OwedBySuppliers(branch, stocks), NeededSession().Branch(), stocks,
        WaitsForSupplier("K"))};
    TXQuery q;
    for (q.RecSQL(Sql("Select STOK_KODU, YAPKOD,"
                      " Sum(Greatest(KEEPS - OWED, 0)) Filter (Where Not OWN) KEPT,"
                      " Sum(Greatest(OWED - KEEPS, 0)) Filter (Where Not OWN) BEYOND,"
                      " Sum(OWED) Filter (Where OWN) OWED"
                      " From (%1) CLAIMS Group By STOK_KODU, YAPKOD",
             claims));
         !q.Eof(); q.Next()) {
        const auto found = goods.find({q.FieldByName("STOK_KODU").AsString(), q.FieldByName("YAPKOD").AsString()});
        if (found != goods.end())  // else nobody asks about this variant
            found->second = Unclaimed(found->second,
                {.keptForOthers = q.FieldByName("KEPT").AsFloat(),
                    .owedBeyondOthers = q.FieldByName("BEYOND").AsFloat(),
                    .owed = q.FieldByName("OWED").AsFloat()});
    }
    return goods;
}

// A piece covers one line, and the first line that finds less than nothing has a supplier bring what the stock lacks.
//   left  wanted  missing  left then
//      5       2        0          3
//      3       4        1          0
//     -3       2        5          0    2 for the line, and 3 that were sold before they came
double TMissingGoods::Take(const TGoods& goods, double wanted)
{
    if (!unclaimed)
        unclaimed = ReadUnclaimed();
    double& left = (*unclaimed)[goods];
    const double missing = std::max(wanted - left, 0.0);
    left = std::max(left - wanted, 0.0);
    return missing;
}

double TMissingGoods::Of(const TGnlKalem& line)
{
    const TGoods goods{line.STra_KOD, line.Yapkod};
    return answers.emplace_back(goods, line.STra_GCMIK, Take(goods, line.STra_GCMIK)).missing;
}

void TMissingGoods::Confirm()
{
    StockLocks totals;
    for (const TAnswer& answer : answers)
        totals.Add({.stock = answer.goods.first,
            .variant = answer.goods.second,
            .order = {},
            .branch = NeededSession().Branch()});
    totals.Hold();
    unclaimed.reset();
    for (const TAnswer& answer : answers)
        if (Take(answer.goods, answer.wanted) != answer.missing)
            RaiseWarning(Msg(32838, "The stock of %1 has changed meanwhile. Start again.").arg(answer.goods.first));
}
