// Rates, terms and locks of customers, payment plans, and due dates of a document.
#include "module/core/containers/record_tree.h"
#include "module/core/format/dates.h"
#include "module/core/session/login.h"
#include "module/core/session/session.h"
#include "module/data/cards/exchange_rates.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/customer_reads.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/document/totals/due_dates.h"
#include "module/invoice/params/param_record.h"
#include "platform/base/check.h"
#include "platform/database/test_database.h"

// Checks exchange rates, customer rates and locks, payment plans and due dates by inserting rows
// into a test database and comparing what the reading functions return with fixed expected values.
// SQL goes through Run to the connection of the session in force, so main has to log in and open a
// SessionScope before it calls a test. Tables of cases are walked by loops that print a mismatch
// and raise the failures count. Main returns that count, so zero means success.
static void Run(const char* sql) { NeededSession().Connection().run(sql); }

static void Rates()
{
    // Kinds 1, 2 and 4 pick the first, second and fourth rate after the currency: the row of 3
    // January gives 20, 21 and 23.
    Run("insert into doviz values ('2026-01-01',1,10,11,12,13),('2026-01-03',1,20,21,22,23),"
        "('2026-01-10',3,27.1234,28,29,30)");
    Run("update tblcasabitek set doviz_cevrim=3 where cari_kod='120002'");
    // Within these dates the customer's own rate goes before the general one: kind 1 gives 6 on
    // the 5th, but still the general 10 on the 2nd.
    Run("insert into tblcarikur (cari_kod,doviz_tipi,bastarih,bittarih,dov_alis,dov_satis) values "
        "('120002',1,'2026-01-04','2026-01-31',5,6)");
    // Where the day has no row the latest earlier one serves, so day 31 takes the 20 of the 3rd;
    // with none earlier the rate is 0. With byCustomer set, the setting 3 of customer 120002
    // overrules the kind, and day 2 gives 11 instead of 10. Currency 3 comes back as a hundredth,
    // 27.1234 as 0.271234.
    const struct {
        int kind, currency;
        bool byCustomer;
        const char* customer;
        int day;
        double rate;
    } cases[] = {{1, 1, false, "", 2, 10}, {4, 1, false, "", 3, 23}, {2, 1, true, "120001", 9, 21},
        {0, 1, true, "", 2, 0}, {1, 7, false, "", 2, 0}, {1, 1, false, "", 31, 20}, {1, 1, true, "120002", 2, 11},
        {1, 1, false, "120002", 2, 10}, {1, 1, false, "120002", 5, 6}, {1, 3, true, "", 10, 0.271234},
        {1, 3, true, "120002", 11, 0.28}, {1, 3, true, "", 9, 0}};
    TXQuery q;
    for (const auto& c : cases) {
        const double rate = RateOn({c.currency, DateOf(2026, 1, c.day), c.customer, c.kind, c.byCustomer});
        // The comparison is exact, so a scaled rate must be the very double that the literal
        // stands for; a difference in the last bit counts as a failure.
        if (rate != c.rate)
            std::printf("kind %d, customer %s, day %d: %g instead of %g\n", c.kind, c.customer, c.day, rate, c.rate),
                failures++;
    }
    // The company's kind: a later rate serves where there is no earlier one, unless the very day is asked for.
    CHECK(GetKurFromQuery(3, "120002", DateOf(2026, 1, 9)) == 0.28
        && GetKurFromQuery(1, "120002", DateOf(2026, 1, 5)) == 6);
    CHECK(GetKurByDate(3, true, "120002", DateOf(2026, 1, 11)) == 0
        && GetKurByDate(3, true, "120002", DateOf(2026, 1, 10)) == 0.28);
    // Without a customer the company's setting decides: 2 takes the second rate, 28, and otherwise
    // the first is expected.
    CHECK(
        GetKurFromQuery(3, {}, DateOf(2026, 1, 11)) == (NeededSession().Company().DovizCevrim == 2 ? 0.28 : 0.271234));
    CHECK(GetDovizIsim(q, 0) && GetDovizIsim(q, 1) && !GetDovizIsim(q, 99) && GetDovizBirim(q, 1) == 1
        && GetDovizBirim(q, 0) == 0);
}

static void Customers()
{
    // The narrowest row wins: 18 for customer and goods together, then 8 for the customer alone,
    // which goes before the 1 that STK-002 has for any customer. Customer 120002 has no row of its
    // own and gets that 1.
    Run("insert into tblcaristok (cari_kod,stok_kodu,bastar,satiskdvorani,kilit,yedek2) values "
        "('120001',null,'2026-01-01',8,'E',null),('120001','STK-001','2026-01-01',18,null,'E'),"
        "('120001',null,'2026-02-01',0,'H',null),(null,'STK-002','2026-01-01',1,null,null)");
    const QDateTime january = DateOf(2026, 1, 15), february = DateOf(2026, 2, 15);
    CHECK(GetCariStokKdvOrani(true, "120001", "STK-001", january) == 18
        && GetCariStokKdvOrani(true, "120001", "STK-002", january) == 8);
    CHECK(GetCariStokKdvOrani(true, "120002", "STK-002", january) == 1
        && GetCariStokKdvOrani(false, "120001", "STK-001", january) == 0);
    TXQuery q;
    // The latest row that has started decides: the E of 1 January locks, and the H of 1 February
    // opens the customer again.
    CHECK(GetCariKilit(q, "120001", january) && !GetCariKilit(q, "120001", february) && !GetCariKilit(q, "", january));
    CHECK(GetCariStokKilit(q, "120001", "STK-001", january)
        && !GetCariStokKilit(q, "120001", "STK-001", DateOf(2025, 1, 1))
        && !GetCariStokKilit(q, "120002", "STK-001", january));

    Run("update tblcasabit set c_yedek1='D' where cari_kod='120001'");
    // From here the lock varies with the kind of document: afSIrs and afSatTeklif are locked,
    // while afSFat is open with 0 as the last argument and locked with 3.
    Run("insert into tblkilitdetay values ('120001',1,3),('120001',40,4)");
    CHECK(IsCariKilitli(q, "120001", 1, afSIrs, 0) && !IsCariKilitli(q, "120001", 1, afSFat, 0)
        && IsCariKilitli(q, "120001", 1, afSatTeklif, 0));
    CHECK(IsCariKilitli(q, "120001", 1, afSFat, 3) && !IsCariKilitli(q, "000000000000000", 1, afSFat, 0));
    QStringList codes, names;
    FillKasaList(q, codes, &names);
    CHECK(codes == QStringList{"00"} && names == QStringList{"Merkez kasa"} && CheckSubeIsletme(q, 0)
        && !CheckSubeIsletme(q, 5));
}

static void PaymentPlans()
{
    // Type 0 steps by months from the document's date and keeps its day: 31 January gives 29
    // February, then 31 March and not the 29th. Type 1 adds days to the previous date, so B falls
    // on the 11th and the 21st. Type 2 names a day of the month, cut to the month's length: 31
    // becomes 30 April.
    Run("insert into tblcaodetra (odekod,sirano,vadetipi,gun,i_yedek1,oran) values "
        "('A',1,0,0,0,33.33),('A',2,0,0,0,33.33),('A',3,0,0,0,33.34),"
        "('B',1,1,10,0,50),('B',2,1,10,0,50),('C',1,2,31,0,100),('D',1,4,10,1,50),('D',2,4,5,0,50),('E',1,5,0,0,100),('"
        "F',1,0,0,0,33.33),('F',2,3,0,0,33.33),('F',3,3,0,2,33.33)");
    // In plan F type 3 goes to the end of the next month, and i_yedek1 adds further months: 28
    // February, then 31 May. Its shares make 99.99, so the last instalment takes the rest, 33.34.
    // An unknown plan gives an empty list.
    const struct {
        const char* plan;
        QDate date;
        std::vector<std::pair<QDate, double>> due;
    } cases[] = {{"A", {2024, 1, 31}, {{{2024, 1, 31}, 33.33}, {{2024, 2, 29}, 33.33}, {{2024, 3, 31}, 33.34}}},
        {"B", {2026, 1, 1}, {{{2026, 1, 11}, 50}, {{2026, 1, 21}, 50}}}, {"C", {2026, 4, 3}, {{{2026, 4, 30}, 100}}},
        {"D", {2026, 3, 15}, {{{2026, 5, 10}, 50}, {{2026, 6, 15}, 50}}}, {"E", {2026, 1, 20}, {{{2026, 3, 31}, 100}}},
        {"F", {2026, 1, 10}, {{{2026, 1, 10}, 33.33}, {{2026, 2, 28}, 33.33}, {{2026, 5, 31}, 33.34}}},
        {"YOK", {2026, 1, 1}, {}}};
    TXQuery q;
    TGnlFat document(nullptr, GetFatParam(afSFat), afSFat, false, nullptr);
    // With a total of 100 the percentages of a plan can be read as amounts.
    document.Ust.GenelToplam = 100;
    document.Ust.OdemeGunu = 45;
    for (const auto& c : cases) {
        document.Ust.OdeKod = c.plan;
        document.Ust.Tarih = QDateTime(c.date, QTime(0, 0));
        const TVadeListe list = OdemePlaniOku(q, document.Ust, document.Prm, document.NDSVal);
        CHECK(list.size() == c.due.size());
        // The sizes were compared above; the shorter one bounds the loop, so a wrong count is
        // reported without reading past an end.
        for (size_t i = 0; i < std::min(list.size(), c.due.size()); i++)
            if (list[i].Tarih.date() != c.due[i].first || list[i].Tutar != c.due[i].second)
                std::printf("plan %s, %zu: %s %.2f\n", c.plan, i, qPrintable(list[i].Tarih.toString("yyyy-MM-dd")),
                    list[i].Tutar),
                    failures++;
        // The same document serves all the plans, so the transfer has to replace the entries of
        // the plan before; after the unknown plan none may remain.
        document.DueDates.VadeTopAktar(list);
        CHECK(document.DueDates.VadeTop.Count() == int(list.size()));
    }
}

static void DueDates()
{
    TGnlFat document(nullptr, GetFatParam(afSFat), afSFat, false, nullptr);
    // The average weighs days by amount and rounds: (500*30 + 500*45) / 1000 = 37.5 gives 38.
    // Amounts of 5 and -5 add up to nothing, and the result is 0 instead of a division by zero.
    const struct {
        double first;
        int firstDays;
        double second;
        int secondDays;
        double average;
    } cases[] = {{600, 30, 400, 60, 42}, {500, 30, 500, 45, 38}, {0, 0, 0, 0, 0}, {5, 10, -5, 20, 0}};
    for (const auto& c : cases) {
        document.Ust.Bolor[1] = c.first, document.Ust.Gunler[1] = c.firstDays;
        document.Ust.Bolor[2] = c.second, document.Ust.Gunler[2] = c.secondDays;
        CHECK(document.DueDates.ortalamavade() == c.average && document.DueDates.BolorToplam() == c.first + c.second);
    }
    // With these amounts emptied the average comes from VadeTop, and a negative total must not
    // turn it: -600*30 / -600 = 30.
    document.Ust.Bolor = {};
    document.Ust.GenelToplam = -600;  // more came back than was sold
    document.DueDates.VadeTop.Add("1", {.VadeGunu = 30, .ProjeKodu = "", .Tutar = -600, .RaporKodu = ""});
    CHECK(document.DueDates.ortalamavade() == 30);
    document.DueDates.VadeTop.Clear();
    // The key is the days padded to three digits and the project padded on the left to fifteen
    // characters. A fourth digit is not cut off but lengthens the key, 4 + 15 = 19.
    CHECK(document.DueDates.VadeProjeKey(30, "P1") == "030             P1"
        && document.DueDates.VadeProjeKey(1200, "").size() == 19);

    // The quote in the number would end an SQL literal early if it were pasted in unescaped.
    document.Ust.FatIrs_No = "F'1";
    document.Ust.Cari.Kod = "120001";
    TFatuVade due{
        .SiraNo = 1, .OdemeGun = 30, .Oran = 0.25, .Tutar = 10.5, .RaporKod = "R", .PrjKod = "", .DovTutar = 0};
    CHECK(document.DueDates.FatuVadeInsert(document.FQuery, due, false));
    due.Tutar = 12.5;  // posted again: the row is replaced
    CHECK(document.DueDates.FatuVadeInsert(document.FQuery, due, false));
    FatuVadeOku(document);
    CHECK(document.DueDates.VadeTop.Count() == 1 && document.DueDates.VadeTop.At(0).value.Tutar == 12.5
        && document.DueDates.VadeTop.At(0).value.VadeGunu == 30);
}

int main()
{
    const db::TestDatabase database;
    for (const auto test : {Rates, Customers, PaymentPlans, DueDates}) {
        db::TestCase one(database);
        // Locals go in reverse order, so the scope ends before its session, and the session before
        // the test case.
        const auto session = LogIn({"demo", "demo"}, database.login());
        const SessionScope inForce(session.get());
        test();
    }
    return failures;
}
