// One stock with few movements, and what it costs by each way.
#include "module/core/session/login.h"
#include "module/core/session/session.h"
#include "module/stock/cost_prices.h"
#include "platform/base/check.h"
#include "platform/base/errors.h"
#include "platform/database/test_database.h"

int main()
{
    const db::TestDatabase database;
    const auto listed = LogIn({"demo", "demo"}, database.login());  // the demo company keeps price lists
    listed->Connection().run("update tblparam set fiat_sistemi='H'");
    const auto session = LogIn({"demo", "demo"}, database.login());
    const SessionScope inForce(session.get());
    // A transfer inside the branch changes nothing, and what a customer gives back comes at its cost. What another
    // branch buys counts in the monthly average alone, which this company keeps for all branches.
    session->Connection().run("insert into tblmaliyetparam (sube_dahil_maliyet) values ('E')");
    session->Connection().run(
        "insert into tblsthar "
        "(sube_kodu,depo_kodu,stok_kodu,fisno,sthar_gckod,sthar_htur,sthar_ftirsip,sthar_tarih,sthar_gcmik,sthar_nf,"
        "sthar_bf,sthar_iaf,c_yedek6)"
        " select case n when 8 then 1 else 0 end,1,'STK-001','T'||n,io,htur,kind,day::date,quantity,price,price*1.1,12,"
        " case htur when 'B' then 'D' end from (values "
        "(1,'G','J','2','2025-12-01',10,10),(2,'C','J','1','2025-12-15',5,50),(3,'C','J','1','2026-01-05',3,50),"
        "(4,'G','J','2','2026-01-10',10,20),(5,'G','B','8','2026-01-15',100,0),(6,'G','J','2','2026-02-05',10,30),(7,'"
        "G','L','2','2026-02-20',1,99),(8,'G','J','2','2026-02-01',10,90)) as m(n,io,htur,kind,day,quantity,price)");
    session->Connection().run("update tblstsabit set alis_fiat1=7, satis_fiat1=10, satis_fiat2=11, fiat_birimi=2, "
                              "pay_1=12, payda_1=1, kdv_orani=20, dov_alis_fiat=3 where stok_kodu='STK-001'");
    const auto cost = [](char way, int day) {
        return GetStokBakiyeFiyat(QChar(way), {.StokKodu = "STK-001", .Tarih = QDate(2026, 2, day).startOfDay()}, 4);
    };
    // 5 at 10 go into the year, and 3 of them are sold before others come. On 10 February 2 at 10, 10 at 20 and 10 at
    // 30 are there, and 4 leave. The monthly average has 12 at 250 / 15 from January.
    const struct {
        char way;
        int day;
        double cost;
    } cases[] = {{'A', 10, 550.0 / 25}, {'B', 10, 520.0 / 22}, {'S', 10, 1400.0 / 32}, {'C', 10, 30}, {'D', 10, 15},
        {'E', 10, 30}, {'F', 10, 33}, {'E', 25, 30}, {'T', 25, 30}, {'A', 1, 250.0 / 15},
        {'C', 25, (12 + 3 * 30) / 4.0}, {'G', 10, 7}, {'H', 10, 120}, {'I', 10, 132}, {'L', 10, 144}, {'P', 10, 3},
        {'R', 10, 0}};
    for (const auto& c : cases)
        if (const double found = cost(c.way, c.day); std::abs(found - c.cost) > 1e-9)
            std::printf("%c on day %d: %.10g instead of %.10g\n", c.way, c.day, found, c.cost), failures++;
    for (const char way : {'A', 'B', 'C', 'D', 'E', 'S', 'T'})  // before any came
        CHECK(
            GetStokBakiyeFiyat(QChar(way), {.StokKodu = "STK-001", .Tarih = QDate(2025, 11, 1).startOfDay()}, 4) == 10);
    // Another line takes the two at 10 first.
    CHECK(GetStokBakiyeFiyat('D', {.StokKodu = "STK-001", .Tarih = QDate(2026, 2, 10).startOfDay()}, 4, 0, {}, {{}, 2})
        == 20);
    {
        const SessionScope withLists(listed.get());
        CHECK(cost('H', 10) == 1200 && cost('A', 10) == 22);
        CHECK(GetStokBakiyeFiyat('H', {.StokKodu = "STK-001"}, 4, 0, {}, {}, false) == 120);  // no document, no list
    }
    session->Connection().run("update tblstsabit set kdv_orani=0");
    CHECK(cost('L', 10) == 120 && cost('H', 10) == 120);
    session->Connection().run("update tblstsabit set payda_1=0");
    CHECK_RAISES(EKorvanWarning, cost('H', 10));
    CHECK(GetStokBakiyeFiyat('A', {.StokKodu = "STK-002", .Tarih = QDate(2026, 2, 1).startOfDay()}, 1) == 0);

    // 6 were made at a cost that nobody knows yet, and 4 at 210. What a customer gave back of them, at 84 on an
    // average, does not tell it; a purchase does.
    const auto made = session->Connection().run(
        "insert into tblsthar (sube_kodu,depo_kodu,stok_kodu,fisno,sthar_gckod,sthar_htur,sthar_ftirsip,sthar_tarih,"
        "sthar_gcmik,sthar_nf,sthar_bf,sthar_iaf,c_yedek6) values"
        " (0,1,'STK-002','S1','G','C','9','2026-03-06',6,0,0,0,'X'), "
        "(0,1,'STK-002','S1','G','C','9','2026-03-06',4,210,"
        "210,0,'X'), (0,1,'STK-002','R1','G','L','2','2026-03-12',2,400,400,84,null) returning inckeyno");
    const auto row = [&](size_t n) { return std::stoi(std::string(*made->text(n, 0))); };
    const auto costOf = [](const QSet<int>& rows) {
        return GetStokBakiyeFiyat(
            'A', {.StokKodu = "STK-002", .Tarih = QDate(2026, 3, 6).startOfDay()}, 6, 0, {}, {.rows = rows});
    };
    CHECK(costOf({row(0), row(1)}) == 0);
    CHECK(costOf({row(0)}) == 210);
    session->Connection().run("insert into tblsthar (sube_kodu,depo_kodu,stok_kodu,fisno,sthar_gckod,sthar_htur,"
                              "sthar_ftirsip,sthar_tarih,sthar_gcmik,sthar_nf,sthar_bf) values"
                              " (0,1,'STK-002','P1','G','J','2','2026-03-20',5,150,150)");
    CHECK(costOf({row(0), row(1)}) == 150);

    // 10 came on the 2nd and wait for their invoice, 10 for 60 on the 5th, and 5 went back; then 10 that wait, of which
    // 5 are free, and 10 that somebody typed at 0.
    session->Connection().run(
        "insert into tblsthar (sube_kodu,depo_kodu,stok_kodu,fisno,sthar_gckod,sthar_htur,sthar_ftirsip,sthar_tarih,"
        "sthar_gcmik,sthar_nf,sthar_bf,sthar_malfisk,soyleyen) values"
        " (0,1,'STK-003','W1','G','H','4','2026-03-02',10,0,0,0,'-HHHHHHH'),"
        " (0,1,'STK-003','P1','G','J','2','2026-03-05',10,60,60,0,null),"
        " (0,1,'STK-003','R1','C','L','3','2026-03-06',5,0,0,0,null),"
        " (0,1,'STK-003','W2','G','H','4','2026-03-07',10,0,0,5,null),"
        " (0,1,'STK-003','W3','G','H','4','2026-03-08',10,0,0,0,'EHHHHHHH')");
    const struct {
        const char* ways;
        int day;
        double cost;
    } waiting[] = {{"ABCDEST", 2, 60}, {"ABCDEST", 6, 60}, {"ABS", 7, 48}, {"C", 7, 30}, {"DT", 7, 60}, {"E", 7, 30},
        {"ABS", 8, 1200.0 / 35}};
    for (const auto& c : waiting)
        for (const char* way = c.ways; *way; way++)
            if (const double found = GetStokBakiyeFiyat(
                    QChar(*way), {.StokKodu = "STK-003", .Tarih = QDate(2026, 3, c.day).startOfDay()}, 4);
                std::abs(found - c.cost) > 1e-9)
                std::printf("%c, %d March: %.10g instead of %.10g\n", *way, c.day, found, c.cost), failures++;

    // 20 at 10 left on the 5th; later that day others came at 30. They cost 10, also when they come back.
    const auto sold = session->Connection().run(
        "insert into tblsthar (sube_kodu,depo_kodu,stok_kodu,fisno,sthar_gckod,sthar_htur,sthar_ftirsip,sthar_tarih,"
        "sthar_gcmik,sthar_nf,sthar_bf) values (0,1,'STK-009','P1','G','J','2','2026-03-02',20,10,10),"
        " (0,1,'STK-009','S1','C','J','1','2026-03-05',20,50,50), "
        "(0,1,'STK-009','P2','G','J','2','2026-03-05',20,30,30)"
        " returning inckeyno");
    const int issue = std::stoi(std::string(*sold->text(1, 0)));
    for (const char way : {'B', 'C', 'D', 'E', 'T'})
        for (const TTypedGoods& typed : {TTypedGoods{.issue = issue}, TTypedGoods{.rows = {issue}}})
            CHECK(GetStokBakiyeFiyat(
                      QChar(way), {.StokKodu = "STK-009", .Tarih = QDate(2026, 3, 5).startOfDay()}, 4, 0, {}, typed)
                == 10);
    // Had five more left than were there, these would have cost 30.
    session->Connection().run("update tblsthar set sthar_gcmik=25 where stok_kodu='STK-009' and fisno='S1'");
    for (const char way : {'B', 'C', 'D', 'E'}) {
        const TFiyatSorgusu asked{.StokKodu = "STK-009", .Tarih = QDate(2026, 3, 5).startOfDay()};
        CHECK(std::abs(GetStokBakiyeFiyat(QChar(way), asked, 4, 0, {}, {.issue = issue}) - 14) < 1e-9);
    }
    session->Connection().run("delete from tblsthar where stok_kodu='STK-009'");

    // Nobody said the price of a waybill: it took the 60 of the last purchase, or 12 of one that is gone since.
    session->Connection().run(
        "insert into tblsthar (sube_kodu,depo_kodu,stok_kodu,fisno,sthar_gckod,sthar_htur,sthar_ftirsip,sthar_tarih,"
        "sthar_gcmik,sthar_nf,sthar_bf,soyleyen) values"
        " (0,1,'STK-004','P1','G','J','2','2026-03-02',10,60,60,'EHHHHHHH'),"
        " (0,1,'STK-004','P2','G','J','2','2026-03-05',10,90,90,'EHHHHHHH'),"
        " (0,1,'STK-004','W1','G','H','4','2026-03-06',10,60,60,'SHHHHHHH'),"
        " (0,1,'STK-005','W2','G','H','4','2026-03-06',10,12,12,'SHHHHHHH'),"
        // the opening tells until something is bought
        " (0,1,'STK-008','A1','G','A',null,'2026-03-01',20,50,50,null),"
        " (0,1,'STK-008','W5','G','H','4','2026-03-04',10,50,50,'SHHHHHHH'),"
        " (0,1,'STK-008','P6','G','J','2','2026-03-20',10,90,90,'EHHHHHHH'),"
        // three more than the books say were counted in between, at what somebody thought
        " (0,1,'STK-006','P3','G','J','2','2026-03-02',10,90,90,'EHHHHHHH'),"
        " (0,1,'STK-006','S1','G','D',null,'2026-03-03',3,50,50,null),"
        " (0,1,'STK-006','W3','G','H','4','2026-03-04',10,90,90,'SHHHHHHH')");
    // Half of a waybill was invoiced at 90, then the rest at 120.
    session->Connection().run(
        "with waybill as (insert into tblsthar (sube_kodu,depo_kodu,stok_kodu,fisno,irsaliye_no,sthar_gckod,sthar_htur,"
        "sthar_ftirsip,sthar_tarih,sthar_gcmik) values (0,1,'STK-007','W4','P5','G','N','B','2026-03-02',0) returning "
        "inckeyno), part as (insert into tblsthar (sube_kodu,depo_kodu,stok_kodu,fisno,irsaliye_no,sthar_gckod,"
        "sthar_htur,sthar_ftirsip,sthar_tarih,sthar_gcmik,irs_inckeyno) select 0,1,'STK-007','W4','P4','G','N','B',"
        "'2026-03-02',0,inckeyno from waybill returning inckeyno) insert into tblsthar (sube_kodu,depo_kodu,stok_kodu,"
        "fisno,irsaliye_no,irsaliye_tarih,sthar_gckod,sthar_htur,sthar_ftirsip,sthar_tarih,sthar_gcmik,sthar_nf,"
        "sthar_bf,irs_inckeyno) select 0,1,'STK-007',l.number,'W4','2026-03-02','G','J','2',l.day,5,l.price,l.price,"
        "l.row from (select 1,'P4',date '2026-03-03',90,inckeyno from part union all select 2,'P5','2026-03-04',120,"
        "inckeyno from waybill) l (place,number,day,price,row) order by place");
    // A hundred go back on the 5th without a price, and are billed at 100 all the same.
    session->Connection().run(
        "insert into tblsthar (sube_kodu,depo_kodu,stok_kodu,sthar_aciklama,fisno,sthar_gckod,sthar_htur,sthar_ftirsip,"
        "sthar_tarih,sthar_gcmik,sthar_nf,sthar_bf,irsaliye_no,irsaliye_tarih) values"
        " (0,1,'STK-009','S1','P7','G','J','2','2026-03-01',10,90,90,null,null),"
        " (0,1,'STK-009','S1','P8','G','J','2','2026-03-07',100,100,100,'W6','2026-03-02'),"
        " (0,1,'STK-009','S1','P9','G','J','2','2026-03-03',10,130,130,null,null),"
        " (0,1,'STK-009','S1','R2','C','L','3','2026-03-05',100,0,0,null,null)");
    // The other branch has bought such goods before; ten samples came for nothing.
    session->Connection().run(
        "insert into tblsubeler (sube_kodu,isletme_kodu,unvan,merkezmi,aktif) values (1,1,'Şube','H','E');"
        "insert into tblsthar (sube_kodu,depo_kodu,stok_kodu,fisno,sthar_gckod,sthar_htur,sthar_ftirsip,sthar_tarih,"
        "sthar_gcmik,sthar_nf,sthar_bf,soyleyen) values"
        " (1,1,'STK-099','P1','G','J','2','2026-03-01',10,90,90,null),"
        " (0,1,'STK-099','W7','G','H','4','2026-03-02',10,0,0,null),"
        " (0,1,'STK-011','P2','G','J','2','2026-03-01',10,60,60,null),"
        " (0,1,'STK-011','P3','G','J','2','2026-03-02',10,90,90,null),"
        " (0,1,'STK-011','P3','G','J','2','2026-03-02',10,0,0,'EHHHHHHH')");
    // The opening of a day was typed after its purchase, or taken back and posted again.
    session->Connection().run(
        "insert into tblsthar (sube_kodu,depo_kodu,stok_kodu,fisno,sthar_gckod,sthar_htur,sthar_ftirsip,sthar_tarih,"
        "sthar_gcmik,sthar_nf,sthar_bf) values (0,1,'STK-012','P1','G','J','2','2026-03-02',10,90,90),"
        " (0,1,'STK-012','ACILIS-1','G','A','Z','2026-03-02',10,60,60)");
    session->ParamDoldur();
    CHECK(session->Connection().run("select net::int from k_last_prices('STK-011', 0, null)")->text(0, 0) == "90");
    for (const auto& [stock, way, cost] : {std::tuple("STK-004", 'A', 80.0), {"STK-004", 'D', 60.0},
             {"STK-004", 'E', 90.0}, {"STK-005", 'A', 12.0}, {"STK-005", 'D', 12.0}, {"STK-005", 'E', 12.0},
             {"STK-006", 'A', 1950.0 / 23}, {"STK-006", 'E', 90.0}, {"STK-007", 'E', 120.0}, {"STK-008", 'A', 50.0},
             {"STK-008", 'E', 50.0}, {"STK-009", 'A', 12200.0 / 120}, {"STK-099", 'A', 90.0}, {"STK-099", 'E', 90.0},
             {"STK-099", 'F', 90.0}, {"STK-011", 'T', 90.0}, {"STK-012", 'E', 90.0}})
        if (const double found = GetStokBakiyeFiyat(
                way, {.StokKodu = stock, .Tarih = QDate(2026, 3, 7).startOfDay()}, 4);
            std::abs(found - cost) > 1e-9)
            std::printf("%s by %c: %.10g instead of %.10g\n", stock, way, found, cost), failures++;
    return failures;
}
