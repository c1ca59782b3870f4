// Costs that vouchers spread over stock movements, in every view and method that counts them.
#include "module/core/session/login.h"
#include "module/core/session/session.h"
#include "module/core/sql/literals.h"
#include "module/costing/rules/distribution/service_movement.h"
#include "module/costing/rules/stockcost/stock_costs.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/posting/tests/sample_document.h"
#include "platform/database/errors.h"
#include "platform/database/test_database.h"

static void Run(const char* sql) { NeededSession().Connection().run(sql); }

// The averages are fractions such as 247 / 15, so a tiny difference passes. A failure is printed
// and counted, and the run goes on.
static void Expect(const char* what, double found, double expected)
{
    if (std::abs(found - expected) > 1e-9)
        std::printf("%s: %.10g instead of %.10g\n", what, found, expected), failures++;
}

// 10 are bought at 10 and 5 at 20, 4 are sold at 50. 40 of a freight of 60 are spread: 30 on the first purchase, and 10
// off the sale. 5 more, which stand on no invoice, go to the second purchase. Of that one 4 pieces stayed, and bear 12
// of a second freight. Movements 1 to 3 are the goods, 4 and 5 the freights.
static void Prepare()
{
    Run("insert into tblmaliyetparam (depo_bazinda_maliyet) values ('E')");
    Run("insert into tblstsabit (stok_kodu, stok_adi, sube_kodu, isletme_kodu, birim_agirlik) values"
        " ('MAL', 'Mal', -1, -1, 3), ('HIZ-NAK', 'Nakliye', -1, -1, 0)");
    Run("insert into tblfatuirs (sube_kodu, ftirsip, fatirs_no, cari_kodu, tarih, tipi) values"
        " (0, '2', 'A1', '320001', '2026-01-10', 2), (0, '1', 'S1', '120001', '2026-02-01', 2),"
        " (0, '2', 'N1', '320001', '2026-02-02', 2)");
    // The price in the second currency is half of that in lira, 5 and 10. The two purchases lie in
    // different warehouses, so that a cost for warehouse 1 sees the first alone. Only the first
    // freight names the order P1.
    Run("insert into tblsthar (inckeyno, sube_kodu, depo_kodu, stok_kodu, sthar_htur, sthar_ftirsip, sthar_aciklama,"
        " fisno, sthar_tarih, sthar_gckod, sthar_gcmik, sthar_nf, sthar_bf, sthar_iaf, firma_dovtut, sthar_sipnum)"
        " select 900000 + n, 0, depo, kod, 'J', tip, cari, no, d::date, g, m, nf, nf, 0, nf / 2, sip from (values"
        " (1, 1, 'MAL', '2', '320001', 'A1', '2026-01-10', 'G', 10, 10, null),"
        " (2, 2, 'MAL', '2', '320001', 'A1', '2026-01-20', 'G', 5, 20, null),"
        " (3, 1, 'MAL', '1', '120001', 'S1', '2026-02-01', 'C', 4, 50, null),"
        " (4, 1, 'HIZ-NAK', '2', '320001', 'N1', '2026-02-02', 'G', 1, 60, 'P1'),"
        " (5, 1, 'HIZ-NAK', '2', '320001', 'N1', '2026-02-02', 'G', 2, 30, null))"
        " v(n, depo, kod, tip, cari, no, d, g, m, nf, sip)");
    Run("insert into hizmetmaliyetfismas (inckeyno, fisno, tarih) values (1, 'V1', '2026-02-03')");
    // The first and third line take 40 and 12 from the two freights. The second names no movement,
    // only the text X9, and brings the 5 that stand on no invoice.
    Run("insert into hizmetmaliyetfistra (inckeyno, masinckeyno, stharinckeyno, dagitimtipi, tutar, s_yedek1) values"
        " (1, 1, 900004, 1, 40, null), (2, 1, null, 0, 5, 'X9'), (3, 1, 900005, 0, 12, null)");
    // Amounts are per piece: 3 * 10 pieces and 2.5 * 4 make the 40 of the first freight. The 99 is
    // marked H and must not show up in any cost. The last row spreads 3 over 4 pieces, and its 12
    // are borne by all 5 of the purchase.
    Run("insert into hizmetmaliyetstharfistra (masinckeyno, stharinckeyno, dagitimyapilacak, tutar, c_yedek1, f_yedek1)"
        " values (1, 900001, 'E', 3, null, null), (1, 900002, 'H', 99, null, null), (1, 900003, 'E', -2.5, null, null),"
        " (2, 900002, 'E', 1, null, null), (3, 900002, 'E', 3, 'E', 4)");
}

static void Costs()
{
    const QDate day(2026, 2, 10);
    // The source comes by value, so setting the stock leaves the table of cases alone. Each case
    // reads anew and inherits no cached result.
    const auto cost = [&](TCostMethod method, TCostSource source) {
        source.stock = "MAL";
        return TStockCosts(source).Cost(method, day).price;
    };
    // The pieces of the second purchase bear 1 and 12 / 5.
    const struct {
        // The last purchase costs 20 + 1 + 2.4 = 23.4; without the 5 that stand on no invoice it
        // is 22.4, without any spread costs 20. All pieces together: 10 * 13 + 5 * 23.4 = 247 for
        // 15. Moving agrees with the weighted average because both purchases came before the sale.
        // FIFO has taken the 4 sold from the first purchase, which leaves 6 at 13 and 5 at 23.4.
        const char* what;
        TCostMethod method;
        TCostSource source;
        double price;
    } cases[] = {{"last, by default", TCostMethod::LastNet, {}, 23.4},
        {"last, without", TCostMethod::LastNet, {.EkMaliyetVar = emvNo}, 20},
        {"last, of invoices", TCostMethod::LastNet, {.EkMaliyetVar = emvSerbestDagHaric}, 22.4},
        {"weighted", TCostMethod::Weighted, {}, 247.0 / 15}, {"moving", TCostMethod::Moving, {}, 247.0 / 15},
        {"monthly", TCostMethod::Monthly, {}, 247.0 / 15}, {"FIFO", TCostMethod::Fifo, {}, (6 * 13 + 5 * 23.4) / 11},
        {"one warehouse", TCostMethod::Weighted, {.warehouse = 1}, 13},
        {"another variant", TCostMethod::Weighted, {.variant = "Y"}, 0}};
    for (const auto& c : cases)
        Expect(c.what, cost(c.method, c.source), c.price);
    // These two functions take a way of their own to a single row, and must agree with the engine:
    // the last receipt with its spread costs, the last purchase without them.
    Expect("last receipt alone", SonGirisFiyati({.stock = "MAL"}, day, false), 23.4);
    Expect("last purchase", SonAlisFiyati("MAL", day), 20);
    const TStockCosts costs({.stock = "MAL"});
    // 10 * 5 + 5 * 10 = 100 for 15 pieces.
    Expect("second currency", costs.Cost(TCostMethod::Weighted, day).currencyPrice, 100.0 / 15);
    const auto left = costs.ReceiptsLeft(TCostMethod::Fifo, day);
    // The older layer stands first, with the 6 of its 10 pieces that the sale has left.
    CHECK(left.size() == 2 && left[0].Miktar == 6 && left[0].Tarih == QDate(2026, 1, 10));
}

// Twenty came at 60, one of them from a customer who buys too, and ten were sold. Amounts without goods count as far as
// they belong to what is left, whatever the cards of the accounts say: new ones begin as customers. A price difference
// belongs to the goods of the document that it corrects.
static void AmountsWithoutGoods()
{
    // The 10 pieces left are worth 600. An amount that counts is shared by them: -100 gives 50, 40
    // gives 64 and 20 gives 62. Where it doesn't count, the price stays 60.
    const struct {
        // The kind is a piece of SQL with its own quotes, because it may be null.
        const char *what, *kind, *account, *direction;
        double amount, price;
        // "corrected" is the kind of the document that a price difference corrects; without it no
        // such link is written. "link" holds the kind and number under which the difference itself
        // is recorded. In the last case that kind is 1 while the amount has kind 2, so the link
        // must not match, and the account decides.
        const char *corrected = nullptr, *link = "'1', 'F7'";
    } cases[] = {{"billed to a customer", "'1'", "120001", "G", -100, 60},
        {"by a customer", "'2'", "120001", "G", 40, 60}, {"billed to a supplier", "'1'", "320001", "G", -100, 50},
        {"by a supplier", "'2'", "320001", "G", 40, 64}, {"freight of a purchase", "null", "Nakliye", "G", 20, 62},
        {"of a delivery", "null", "Nakliye", "C", 20, 60}, {"of a voucher", "'Z'", "Dekont", "G", 20, 62},
        {"by a customs agent", "'2'", "120002", "G", 40, 64},
        {"billed to one who buys and sells", "'1'", "120003", "G", -100, 50},
        {"for a sale to him", "'1'", "120003", "G", -100, 60, "1"},
        {"for a purchase from him", "'1'", "120003", "G", -100, 50, "2"},
        {"for a sale, by waybill first", "'1'", "120003", "G", -100, 60, "3", "'3', 'W7'"},
        {"for a sale, of an earlier version", "'1'", "120003", "G", -100, 60, "1", "null, 'F7'"},
        {"by him, with the number of another document", "'2'", "120003", "G", 40, 64, "1"}};
    // A is one of the types that the card check takes for a customer. A supplier can now be known
    // only by having sold the stock.
    Run("update tblcasabit set cari_tip = 'A'");
    for (const auto& c : cases) {
        // Each case starts from the same goods. A link left over from the case before would decide
        // this one.
        Run("delete from tblsthar where stok_kodu = 'MAL2'");
        Run("delete from tblfiyfarkmas");
        // 320001 has only sold the stock, 120001 has only bought it, and 120003 has done both.
        // 120002 has no goods here at all, so that what he bills falls to the last rule.
        Run("insert into tblsthar (sube_kodu, stok_kodu, sthar_ftirsip, sthar_htur, sthar_aciklama, fisno, sthar_tarih,"
            " sthar_gckod, sthar_gcmik, sthar_nf) values"
            " (0, 'MAL2', '2', 'J', '320001', 'A7', '2026-01-10', 'G', 19, 60),"
            " (0, 'MAL2', '2', 'J', '120003', 'A8', '2026-01-10', 'G', 1, 60),"
            " (0, 'MAL2', '1', 'J', '120001', 'S7', '2026-01-11', 'C', 5, 90),"
            " (0, 'MAL2', '1', 'J', '120003', 'S8', '2026-01-11', 'C', 5, 90)");
        // An amount without quantity. It carries an invoice number and a waybill number, so a link
        // by either of them can find it.
        Run(Sql("insert into tblsthar (sube_kodu, stok_kodu, sthar_ftirsip, sthar_htur, sthar_aciklama, fisno,"
                " irsaliye_no, sthar_tarih, sthar_gckod, sthar_gcmik, sthar_nf)"
                " values (0, 'MAL2', %1, 'E', %2, 'F7', 'W7', '2026-01-12', %3, 0, %4)",
            SqlPiece{c.kind}, c.account, c.direction, c.amount)
                .toStdString()
                .c_str());
        // The number S8 is the same in all cases: the kind beside it tells whether a sale or a
        // purchase was corrected.
        if (c.corrected)
            Run(Sql("insert into tblfiyfarkmas (sube_kodu, ftirsip, fatirs_no, cari_kodu, farkftirsip, farkfatno)"
                    " values (0, %1, 'S8', %2, %3)",
                c.corrected, c.account, SqlPiece{c.link})
                    .toStdString()
                    .c_str());
        Expect(c.what, TStockCosts({.stock = "MAL2"}).Cost(TCostMethod::Moving, {2026, 2, 1}).price, c.price);
    }
}

// 10 were bought at 10, and 10 that a customer gave back had cost 20. 5 leave at 15, and at 20 once these are known to
// have cost 30.
static void ChangedReturn()
{
    // The cost of the return is its sthar_iaf of 20, not the 50 at which it was credited: 10 * 10
    // + 10 * 20 = 300 for 20 pieces.
    Run("insert into tblsthar (inckeyno, sube_kodu, stok_kodu, sthar_htur, sthar_ftirsip, sthar_aciklama, fisno,"
        " sthar_tarih, sthar_gckod, sthar_gcmik, sthar_nf, sthar_iaf) values"
        " (900021, 0, 'MAL3', 'J', '2', '320001', 'A9', '2026-01-10', 'G', 10, 10, 0),"
        " (900022, 0, 'MAL3', 'L', '2', '120001', 'A10', '2026-01-11', 'G', 10, 50, 20),"
        " (900023, 0, 'MAL3', 'J', '1', '120001', 'S9', '2026-01-12', 'C', 5, 90, 0)");
    TStockCosts costs({.stock = "MAL3"});
    const auto sold = [&] { return costs.CostOfIssue(TCostMethod::Moving, 900023, {2026, 1, 12}).price; };
    // Asking before the change matters: it fills the cache which ChangeCost has to drop. If that
    // stayed, the second answer would be 15 again instead of 400 / 20 = 20.
    Expect("before", sold(), 15);
    costs.ChangeCost(900022, 10);
    Expect("the return had cost more", sold(), 20);
}

static void Views()
{
    // The spread costs must not get into the stored price: the engine says 13 for this movement,
    // the view still 10.
    Expect("stored movement", "select sthar_nf::float from sthar where inckeyno = 900001", "10");
    // 50 less 2.5 is 47.5; times ten it compares as a whole number.
    Expect("a sale bears a cost", "select (sthar_nf * 10)::int from stharekmaliyet where inckeyno = 900003", "475");
    // Each freight shows its full amount, 1 * 60 and 2 * 30, and beside it what vouchers have
    // spread of it.
    Expect("expenses",
        "select string_agg(concat_ws(' ', sthar_bruttut::float, dagitilanmasraf::float), ',' order by sthar_inckeyno)"
        " from hizmetmasrafsthar where fatuirs_fatirs_no = 'N1'",
        "60 40,60 12");
    Run("insert into hizmetmaliyetmas (inckeyno, primkodu, carikodu, bastarih, bittarih, kaynakfatura, "
        "kaynakfaturatipi,"
        " tutar) values (1, 'PR1', '320001', '2026-01-01', '2026-01-31', 'P1', '7', 60)");
    // The premium names P1 as its source, and of the two freights only 900004 bears that order
    // number.
    Expect("premium of an order",
        "select string_agg(sthar_inckeyno || ' ' || primbilgisi, ',') from hizmetprimmasrafsthar",
        "900004 PR1 01.01.2026 - 31.01.2026");
    // The description joins the invoice of the freight with the text of the line that has no
    // movement.
    Expect("vouchers", "select fisno || ' ' || belgeaciklama from hizmetmaliyetfismasrehber", "V1 N1, X9");
    // 10 x 10 less a return of 4 x 50, and 5 x 20 alone
    Run("insert into hizmetmaliyettra (masinckeyno, tutar, stokhareketler) values (1, 7, '900001,-900003'), (1, 8, "
        "'900002')");
    // Of the two premiums only the first lists 900003, there with a minus. The second, with its 8,
    // must stay out.
    Expect("earlier premiums",
        "select string_agg(sthartoplam::float || ' ' || ptutar::float, ',') from "
        "ksf_getoncekiprimyansimalari(900003, 1, 0)",
        "-100 7");
    // 40 of the first freight are spread.
    Run("update tblsthar set sthar_nf = 41 where inckeyno = 900004");
    // 41 still covers the 40, but 39 would leave more spread than was billed, so the database has
    // to refuse it.
    CHECK_RAISES(EKorDataBaseError, Run("update tblsthar set sthar_nf = 39 where inckeyno = 900004"));
}

static void Snapshot()
{
    TXQuery q;
    // The prefix given to Columns must be the one given to the reader, which finds its fields by
    // it. The order by key puts the two purchases before the sale.
    q.RecSQL("select " + THizmetStharReader::Columns("H", "HS_")
        + " from (select 1) one left join hizmetsthar h on h.stsabit_stok_kodu = 'MAL' order by hs_sthar_inckeyno");
    const THizmetStharReader reader(q, "HS_");
    const THizmetSthar bought = reader.Read();
    // The net amount is 10 * 10, without spread costs; the weight of 3 comes from the card of the
    // stock.
    CHECK(bought.StharIncKeyNo == 900001 && bought.StharMiktar1 == 10 && bought.StharNetTut == 100
        && bought.StSabitBirimAgirlik == 3 && bought.FatuirsFatuNo == u"A1" && bought.GetStharGCKod() == 'G');
    // Past the second purchase to the sale. The reader follows the query, so the same one reads
    // the new row.
    q.Next();
    q.Next();
    CHECK(reader.Read().StharIncKeyNo == 900003 && reader.Read().GetStharGCKod() == 'C');
    // No movement has the key 0, but the left join still yields one row, all of it null. Such a
    // row must read as key 0 and a null kind, and its direction as C.
    CHECK(q.RecSQL("select " + THizmetStharReader::Columns("H", "")
        + " from (select 1) one left join hizmetsthar h on h.sthar_inckeyno = 0"));
    const THizmetSthar none = THizmetStharReader(q).Read();
    CHECK(none.StharIncKeyNo == 0 && none.StharHTur.isNull() && none.GetStharGCKod() == 'C');
}

// What the head office has invoiced for a branch can bear its freights; what the branch bought itself can't.
static void GoodsInBranches()
{
    Run("insert into tblsubeler (sube_kodu, isletme_kodu, unvan, merkezmi, aktif) values (1, 1, 'Şube', 'H', 'E')");
    Run("insert into tblfatuirs (sube_kodu, ftirsip, fatirs_no, cari_kodu, tarih, tipi, kapatilmis) values"
        " (0, '2', 'M1', '320001', '2026-03-01', 2, 'X'), (1, '2', 'B1', '320001', '2026-03-01', 2, null)");
    // Both movements lie in branch 1. The invoice M1 was entered for branch 0 and B1 for branch 1
    // itself; only the first may appear.
    Run("insert into tblsthar (inckeyno, sube_kodu, depo_kodu, stok_kodu, sthar_htur, sthar_ftirsip, sthar_aciklama,"
        " fisno, sthar_tarih, sthar_gckod, sthar_gcmik, sthar_nf, sthar_bf) select 900010 + n, 1, 2, 'MAL', 'J', '2',"
        " '320001', no, '2026-03-01', 'G', 1, 10, 10 from (values (1, 'M1'), (2, 'B1')) v(n, no)");
    Expect("goods in branches",
        "select string_agg(fatuirs_fatirs_no, ',') from hizmetsthar where sthar_inckeyno > 900010", "M1");
}

// 30 were spread over the 10 pieces of a line.
static void DocumentOfVoucher()
{
    TSampleDocument made;
    made.First();
    // Tell is reached only if saving fails.
    CHECK(made.Save() || made.Tell());
    Run("insert into hizmetmaliyetfismas (inckeyno, fisno) values (7, 'V7')");
    Run("insert into hizmetmaliyetfistra (inckeyno, masinckeyno, dagitimtipi, tutar) values (7, 7, 0, 30)");
    Run("insert into hizmetmaliyetstharfistra (masinckeyno, stharinckeyno, dagitimyapilacak, tutar)"
        " select 7, inckeyno, 'E', 3 from sthar where fisno = 'A00000000000001' and stok_kodu = 'STK-001'");
    // Pieces times extra cost per piece: the whole share that a line bears, which must not depend
    // on its quantity.
    const char* share = "select (sthar_gcmik * ekmaliyet)::float || ' of ' || sthar_gcmik::float from stharekmaliyet"
                        " where ekmaliyet <> 0 and fisno = 'A00000000000001'";
    {
        TSampleDocument corrected;
        CHECK(corrected.Load("A00000000000001"));
        // With 4 pieces instead of 10 each has to bear 7.5 instead of 3, so that the 30 of the
        // voucher are still accounted for.
        corrected.fat.FGnlKalemler.GetKalem(0)->STra_GCMIK = 4;
        CHECK(corrected.Save() || corrected.Tell());
        Expect("the whole share stays", share, "30 of 4");
    }
    // Returns why the document could not be cancelled, or an empty text if it was. A refusal may
    // come as a false result or as an exception, and both count alike.
    const auto cancel = [] {
        TSampleDocument document;
        CHECK(document.Load("A00000000000001"));
        QString fault;
        try {
            if (!document.fat.Iptal(nullptr, true, false, true, fiDefault))
                fault = document.errors.HataMesajiGetir();
        } catch (const std::exception& error) {
            fault = error.what();
        }
        return fault;
    };
    const QString refused = cancel();
    // The refusal has to name the voucher that stands in the way.
    if (!refused.contains("V7 numaralı maliyet dağıtım fişi"))
        std::printf("cancelled: %s\n", qPrintable(refused)), failures++;
    // A refused cancellation must leave the lines and their share as they were.
    Expect("nothing is lost", share, "30 of 4");
    // Once nothing is spread over the line any more, the same cancellation goes through and its
    // movements disappear.
    Run("delete from hizmetmaliyetstharfistra where masinckeyno = 7");
    CHECK(cancel().isEmpty());
    Expect("cancelled", "select count(*) from sthar where fisno = 'A00000000000001'", "0");
}

int main()
{
    const db::TestDatabase database;
    const auto session = LogIn({"demo", "demo"}, database.login());
    // Run and the cost engine take their connection from the session in force, so this must stand
    // before Prepare. Leaving main undoes the three in reverse order, the database last.
    const SessionScope inForce(session.get());
    // The goods and vouchers from here are what Costs, Views and Snapshot count on. Views raises
    // the price of a freight and AmountsWithoutGoods changes the cards of all accounts, so
    // whatever is added behind them finds other data.
    Prepare();
    Costs();
    AmountsWithoutGoods();
    ChangedReturn();
    Views();
    Snapshot();
    DocumentOfVoucher();
    GoodsInBranches();
    // The number of failures is the exit code: 0 if everything matched.
    return failures;
}
