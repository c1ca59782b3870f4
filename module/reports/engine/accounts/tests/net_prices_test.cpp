// Whoever adds up what goods have cost finds the same in companies that keep gross prices in their stock rows.
#include "module/core/session/login.h"
#include "module/costing/engine/premium/premium_movements.h"
#include "module/costing/rules/stockcost/stock_costs.h"
#include "module/invoice/document/returns/returned_goods.h"
#include "module/invoice/posting/tests/sample_document.h"
#include "module/reports/engine/accounts/profitability.h"
#include "module/reports/engine/accounts/vat_summary.h"
#include "module/reports/engine/orders/order_summary.h"
#include "module/stock/connection_balance.h"
#include "platform/database/test_database.h"

static void ExpectSum(const QString& what, long double found, double expected)
{
    if (std::abs(found - expected) > 0.005)
        std::printf("%s: %.4Lf instead of %.2f\n", qPrintable(what), found, expected), failures++;
}

static void Save(TAltFat kind, const char* number, const char* stock, double quantity, double price, int daysAgo)
{
    const ProgramScope program(KindProgram(kind));
    TSampleDocument document(kind);
    document.fat.Ust.Tarih = Today().addDays(-daysAgo);
    document.Head(number, document.fat.IsSatisTarafi() ? "120001" : "320001");
    document.Line(stock, quantity, price);
    CHECK(document.Save() || document.Tell());
}

static void InvoiceToday(TAltFat kind, const char* waybill, const char* number)
{
    TSampleDocument open(kind);
    TGnlFatNo invoice = number;
    TFaturaDocNumber next(&open.errors);
    CHECK((open.Load(waybill)
              && open.fat.Irs_Fat(invoice, kind == afSIrs ? afSFat : afAFat, &next, Today(), Today(), false, 0))
        || open.Tell());
}

// Sixty come at 200 and ten leave, all by waybill. Sixty more are bought at 414 before either is invoiced: what the ten
// have cost stays what it was when they left.
static void GoodsThatCameByWaybill()
{
    for (const char* table : {"tblsthar", "tblfatuirs", "tblcahar", "tblfatuno", "tblkalemdetay"})
        Database().run(std::string("delete from ") + table);
    Save(afAIrs, "W00000000000001", "STK-001", 60, 200, 30);
    Save(afSIrs, "W00000000000002", "STK-001", 10, 420, 20);
    Save(afAFat, "B00000000000001", "STK-001", 60, 414, 10);
    // Of another stock ten came at 100, and ten at 200 on the day on which fifteen left: five stay at 150.
    Save(afAFat, "B00000000000002", "STK-002", 10, 100, 31);
    Save(afAIrs, "W00000000000003", "STK-002", 10, 200, 30);
    Save(afSFat, "A00000000000002", "STK-002", 15, 300, 30);
    const QDate left = Today().date().addDays(-20);
    const auto expect = [&](const QString& when) {
        for (const TCostMethod method : {TCostMethod::LastNet, TCostMethod::LastGross, TCostMethod::Weighted,
                 TCostMethod::Moving, TCostMethod::Lifo, TCostMethod::Fifo, TCostMethod::Monthly}) {
            const QString what = QString(", method %1, %2").arg(int(method)).arg(when);
            ExpectSum("cost" + what, TStockCosts({.stock = "STK-001"}).Cost(method, left).price, 200);
            TKarlilikSecenekleri profit;
            profit.method = method;
            long double cost = 0;
            for (const auto& lines : ReadProfitLines({}, profit, [] { return false; }))
                for (const TKarSatiri& line : lines)
                    cost += line.stock == "STK-001" && line.Net_Fiyat == 420 ? line.Maliyet : 0;
            ExpectSum("cost of the sale" + what, cost, 2000);
        }
        ExpectSum("last receipt, " + when, SonGirisFiyati({.stock = "STK-001"}, left, false), 200);
        ExpectSum("last purchase, " + when, SonAlisFiyati("STK-001", left), 200);
        ExpectSum("bought last, " + when,
            Value("select son_gir_net_fiat from tblsongiris where stok_kodu='STK-001' and sube_kodu=0").toDouble(),
            414);
        ExpectSum("on one day, " + when,
            TStockCosts({.stock = "STK-002"}).Cost(TCostMethod::Moving, left.addDays(-10)).price, 150);
    };
    expect("by waybill");
    InvoiceToday(afAIrs, "W00000000000001", "B00000000000003");
    InvoiceToday(afAIrs, "W00000000000003", "B00000000000004");
    InvoiceToday(afSIrs, "W00000000000002", "A00000000000001");
    expect("invoiced");

    TSampleDocument back(afAFat);
    back.fat.Prm.MALIYET_TIPI = 'A';
    back.Head("R00000000000001", "120001");
    back.Line("STK-001", 10, 420);
    const int sold = Value("select inckeyno from tblsthar where fisno='A00000000000001' and sthar_ftirsip='1'").toInt();
    ExpectSum("comes back", CostOfSale(back.fat, *back.fat.FGnlKalemler.IlkKalem(), {.key = sold}), 200);
    // LIFO gave the ten for 200 and five for 100, FIFO the others first.
    back.Line("STK-002", 1, 300);
    const int fifteen = Value("select inckeyno from tblsthar where fisno='A00000000000002'").toInt();
    for (const auto& [way, cost] : {std::pair('B', 150.0), {'C', 2500 / 15.0}, {'D', 2000 / 15.0}}) {
        back.fat.Prm.MALIYET_TIPI = way;
        ExpectSum(QString("one of fifteen by ") + way,
            CostOfSale(back.fat, *back.fat.FGnlKalemler.SonKalem(), {.key = fifteen}), cost);
    }
}

// What later purchases cost changes no profit: neither of what was sold before any goods came, nor of one more than the
// ten that came at 100 and were sold in another month, nor of those that came back. FIFO and LIFO alone take that one
// of the next purchase.
static void GoodsThatWereNotThere()
{
    for (const char* table : {"tblsthar", "tblfatuirs", "tblcahar", "tblfatuno", "tblkalemdetay"})
        Database().run(std::string("delete from ") + table);
    Database().run("update tblstsabit set alis_fiat1 = 0");
    Save(afAFat, "B00000000000001", "STK-001", 10, 100, 70);
    Save(afSFat, "A00000000000001", "STK-001", 10, 250, 65);
    Save(afSFat, "A00000000000002", "STK-001", 1, 260, 30);
    Save(afSFat, "A00000000000003", "STK-002", 5, 270, 30);
    TSampleDocument back(afAFat);  // two of the ten
    back.fat.Ust.Tarih = Today();
    back.fat.Ust.Tipi = ftIade;
    back.Head("R00000000000002", "120001");
    back.Line("STK-001", 2, 240);
    back.fat.FGnlKalemler.IlkKalem()->STra_IAF = 100;
    Save(afAFat, "B00000000000002", "STK-002", 10, 110, 20);
    for (const char* stock : {"STK-001", "STK-002"})
        Save(afAFat, stock, stock, 10, 180, 1);
    CHECK(back.Save() || back.Tell());
    for (int method = 0; method <= int(TCostMethod::Monthly); method++) {
        TKarlilikSecenekleri profit;
        profit.method = TCostMethod(method);
        const bool byPiece = profit.method == TCostMethod::Lifo || profit.method == TCostMethod::Fifo;
        const std::map<double, double> expected{{240, 200}, {250, 1000}, {260, byPiece ? 180 : 100}, {270, 550}};
        for (const auto& lines : ReadProfitLines({}, profit, [] { return false; }))
            for (const TKarSatiri& line : lines)
                if (const auto sale = expected.find(line.Net_Fiyat); sale != expected.end())
                    ExpectSum(QString("for %1, method %2").arg(sale->first).arg(method), line.Maliyet, sale->second);
    }
}

int main()
{
    const db::TestDatabase database;
    const auto session = LogIn({"demo", "demo"}, database.login());
    const SessionScope inForce(session.get());
    const ProgramScope invoices(1, 1);
    Database().run("insert into tblhizmetprimtanim (inckeyno, primkodu, carikisittipi, cariraporkodu, tipi, bastarih,"
                   " bittarih, hesapdonemi) values (71, 'CIRO', 0, '120001', 'S', '2000-01-01', '2100-01-01', 1)");
    Database().run("insert into tblhizmettutarkapsamekr (priminckeyno, masinckeyno, kisittipi, degertipi, ustsinir,"
                   " iskonto) values (71, 1, 10, 'C', 1000, 1)");
    for (const QChar gross : {'H', 'E'})
        for (const int currency : {0, 1})
            for (const bool withVat : {false, true}) {
                for (const char* table : {"tblsthar", "tblfatuirs", "tblcahar", "tblfatuno", "tblkalemdetay"})
                    Database().run(std::string("delete from ") + table);
                TSampleDocument sale;  // ten at 100, less 10 %
                sale.fat.Prm.BRUT_GECSIN = gross;
                sale.fat.Prm.DOVIZ_TAKIP = 'E';
                sale.fat.Ust.KDV_Dahilmi = withVat;
                sale.Head("A00000000000001");
                sale.Line("STK-001", 10, withVat ? 120 : 100, 10);
                TGnlKalem& line = *sale.fat.FGnlKalemler.IlkKalem();
                line.STra_DOVTIP = currency;
                line.STra_DOVFIAT = currency ? line.STra_BF / 40 : 0;
                CHECK(sale.Save() || sale.Tell());
                const QString what =
                    QString(", gross %1, currency %2, with VAT %3").arg(gross).arg(currency).arg(withVat);

                const QDateTime day = sale.fat.Ust.Tarih;
                const auto sold = ReadKdvIcmali({.Bas_Trh = day, .Bit_Trh = day}).groups.begin()->second[1].total;
                ExpectSum("base" + what, sold.base, 900);
                ExpectSum("VAT" + what, sold.vat, 180);
                ExpectSum("to be spread" + what, Value("select sthar_nettut from hizmetfaturakalem").toDouble(), 900);
                TPrimHareketManager premium("CIRO");
                premium.BaslangicTarih = premium.BitisTarih = day;
                premium.CustomerCode = "120001";
                premium.LoadData();
                CHECK(premium.Kalemler.size() == 1);
                for (const TPrimeEsasKalem& movement : premium.Kalemler)
                    ExpectSum("turnover" + what, movement.GetNetCiro(), 900);
                TKarlilikSecenekleri profit;
                profit.EkMaliyetVar = emvNo;
                for (const auto& lines : ReadProfitLines({}, profit, [] { return false; }))
                    for (const TKarSatiri& line : lines)
                        ExpectSum("profit" + what, line.Net_Fiyat, 90);
            }

    // What was bought costs the same in every method that reads it.
    for (const QChar gross : {'H', 'E'})
        for (const bool withVat : {false, true}) {
            for (const char* table : {"tblsthar", "tblfatuirs", "tblcahar", "tblfatuno", "tblkalemdetay"})
                Database().run(std::string("delete from ") + table);
            TSampleDocument purchase(afAFat);  // ten at 100, less 10 %
            purchase.fat.Prm.BRUT_GECSIN = gross;
            purchase.fat.Ust.KDV_Dahilmi = withVat;
            purchase.Head("B00000000000001", "320001");
            purchase.Line("STK-001", 10, withVat ? 120 : 100, 10);
            CHECK(purchase.Save() || purchase.Tell());
            const QString what = QString(", gross %1, with VAT %2").arg(gross).arg(withVat);
            const QDate day = purchase.fat.Ust.Tarih.date();
            const TStockCosts costs({.stock = "STK-001", .EkMaliyetVar = emvNo});
            for (const auto& [method, price] : {std::pair(TCostMethod::LastNet, 90), {TCostMethod::LastGross, 100},
                     {TCostMethod::Weighted, 90}, {TCostMethod::Fifo, 90}})
                ExpectSum(QString("cost %1").arg(int(method)) + what, costs.Cost(method, day).price, price);
            ExpectSum("last receipt" + what, SonGirisFiyati({.stock = "STK-001"}, day, false), 90);
            ExpectSum("last receipt, gross" + what, SonGirisFiyati({.stock = "STK-001"}, day, true), 100);
            ExpectSum("last purchase" + what, SonAlisFiyati("STK-001", day), 90);
        }

    // Ten came at 100, then ten at 120, and fifteen were sold. Later that day twenty came at 300, and eight were sold.
    // Then five were sold, and came back.
    for (const char* table : {"tblsthar", "tblfatuirs", "tblcahar", "tblfatuno", "tblkalemdetay"})
        Database().run(std::string("delete from ") + table);
    for (const auto& [kind, number, quantity, price] : {std::tuple{afAIrs, "B00000000000001", 10, 100},
             {afAIrs, "B00000000000002", 10, 120}, {afSIrs, "I00000000000001", 15, 200},
             {afAIrs, "B00000000000003", 20, 300}, {afSIrs, "I00000000000002", 8, 400},
             {afSFat, "F00000000000001", 5, 400}, {afAFat, "R00000000000001", 5, 400}}) {
        const ProgramScope program(KindProgram(kind));
        TSampleDocument document(kind);
        document.Head(number, kind == afAIrs ? "320001" : "120001");
        document.Line("STK-001", quantity, price);
        if (kind == afAFat) {
            document.fat.Ust.Tipi = ftIade;
            TGnlKalem& line = *document.fat.FGnlKalemler.IlkKalem();
            line.KalemDetay.IadeFaturaNo = "F00000000000001";
            line.STra_IAF = line.KalemDetay.IadeMaliyeti = 262;  // the moving average, as the company values them
        }
        CHECK(document.Save() || document.Tell());
    }
    for (const auto& [method, first, second, back] :
        {std::tuple(TCostMethod::Fifo, 1600, 1500, 1500), {TCostMethod::Lifo, 1700, 2400, 1500},
            {TCostMethod::Moving, 1650, 2096, 1310}, {TCostMethod::LastNet, 1800, 2400, 1500}}) {
        TKarlilikSecenekleri profit;
        profit.method = method;
        for (const auto& lines : ReadProfitLines({}, profit, [] { return false; }))
            if (const double pieces = lines[0].Miktar; pieces == 15 || pieces == 8 || pieces == 5)
                ExpectSum(QString("cost of %1, %2").arg(pieces).arg(int(method)), lines[0].Maliyet,
                    pieces == 15      ? first
                        : pieces == 8 ? second
                                      : back);
    }

    // An order, what was delivered of it, and what both leave of a contract.
    for (const QChar gross : {'H', 'E'})
        for (const int currency : {0, 1}) {
            for (const char* table :
                {"tblsthar", "tblfatuirs", "tblcahar", "tblfatuno", "tblkalemdetay", "tblsipamas", "tblsipatra"})
                Database().run(std::string("delete from ") + table);
            for (const TAltFat kind : {afSSip, afSIrs}) {
                const ProgramScope program(KindProgram(kind));
                TSampleDocument document(kind);
                document.fat.Prm.BRUT_GECSIN = gross;
                document.fat.Prm.DOVIZ_TAKIP = 'E';
                document.Head(kind == afSSip ? "S00000000000001" : "I00000000000001");
                document.Line("STK-001", kind == afSSip ? 10 : 4, 100, 10);
                TGnlKalem& line = *document.fat.FGnlKalemler.IlkKalem();
                line.STra_DOVTIP = currency;
                line.STra_DOVFIAT = currency ? 2.5 : 0;
                CHECK(document.Save() || document.Tell());
            }
            Database().run(
                "update tblsthar set sthar_sipnum = 'S00000000000001', stra_sipkont = (select stra_sipkont from"
                " tblsipatra), baglanti_no = 1001");
            Database().run("update tblsipatra set baglanti_no = 1001");
            const QString what = QString(", gross %1, currency %2").arg(gross).arg(currency);
            TXQuery row;
            CHECK(row.RecSQL(OrderSummaryStatement({}, {.lines = {.state = TOrderState::Any}})));
            ExpectSum("ordered" + what, row.FieldByName("SIPARIS_TUTAR").AsFloat(), 1080);
            ExpectSum("delivered" + what, row.FieldByName("TESLIM_TUTAR").AsFloat(), 432);
            CHECK(row.RecSQL(OrdersOfCustomerStatement({.state = TOrderState::Any}, "120001", {}, false)));
            ExpectSum("ordered by stock" + what, row.FieldByName("SIPARIS_TUTAR").AsFloat(), 1080);
            ExpectSum("delivered by stock" + what, row.FieldByName("TESLIM_TUTAR").AsFloat(), 432);
            const double contract =
                Value("select tutar - coalesce(devirkap, 0) from tblbaglanti where baglantino = 1001").toDouble();
            ExpectSum("of the contract" + what, contract - GetConnectionBalance({1001, 'C'}), 1080);
        }

    // Nothing is left of what was given away: five pieces, or ten with a discount of all, be it the first or another.
    for (const QChar gross : {'H', 'E'})
        for (const int currency : {0, 1})
            for (const QString given : {"free", "first discount", "third discount"}) {
                const bool free = given == "free";
                for (const char* table : {"tblsthar", "tblfatuirs", "tblcahar", "tblfatuno", "tblkalemdetay"})
                    Database().run(std::string("delete from ") + table);
                TSampleDocument gift;
                gift.fat.Prm.BRUT_GECSIN = gross;
                gift.fat.Prm.DOVIZ_TAKIP = 'E';
                gift.Head("A00000000000001");
                gift.Line("STK-002", 1, 100);
                gift.Line("STK-001", free ? 0 : 10, 100, given == "first discount" ? 100 : 0);
                gift.fat.FGnlKalemler.GetKalem(1)->STra_MALFISK = free ? 5 : 0;
                gift.fat.FGnlKalemler.GetKalem(1)->STra_SatIsk3 = given == "third discount" ? 100 : 0;
                for (const TGnlKalemPtr& line : gift.fat.FGnlKalemler.KlmList()) {
                    line->STra_DOVTIP = currency;
                    line->STra_DOVFIAT = currency ? 2.5 : 0;
                }
                CHECK(gift.Save() || gift.Tell());
                const QString what = QString(", gross %1, currency %2, %3").arg(gross).arg(currency).arg(given);
                const QDateTime day = gift.fat.Ust.Tarih;
                const auto sold = ReadKdvIcmali({.Bas_Trh = day, .Bit_Trh = day}).groups.begin()->second[1].total;
                ExpectSum("base" + what, sold.base, 100);
                ExpectSum("VAT" + what, sold.vat, 20);
                ExpectSum(
                    "to be spread" + what, Value("select sum(sthar_nettut) from hizmetfaturakalem").toDouble(), 100);
            }
    GoodsThatCameByWaybill();
    GoodsThatWereNotThere();
    return failures;
}
