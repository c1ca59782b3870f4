// What a save keeps within: the limits of a cash register, and the amount of a contract.
#include "module/core/format/dates.h"
#include "module/core/session/login.h"
#include "module/invoice/document/checks/document_checks.h"
#include "module/invoice/document/checks/entry_rights.h"
#include "module/invoice/posting/tests/sample_document.h"
#include "module/stock/connection_balance.h"
#include "platform/base/tests/refusals.h"
#include "platform/database/test_database.h"
#include <latch>
#include <thread>

static void Run(const char* sql) { NeededSession().Connection().run(sql); }

// An invoice over one line, with VAT of 20 % on top
static bool Sell(const char* number, double net, const QString& refusal = {}, TAltFat kind = afSFat,
    TFatTip type = ftKapali, int contract = 0)
{
    TSampleDocument d(kind);
    const ProgramScope program(KindProgram(kind));
    d.Head(number);
    d.fat.Ust.Tipi = type;
    d.fat.Ust.KasaKodu = "00";
    d.fat.Ust.BaglantiNo = contract;
    d.Line("STK-001", 1, net);
    d.fat.FGnlKalemler.GetKalem(0)->STra_IAF = net;
    const bool saved = d.Save();
    return refusal.isEmpty() ? saved || d.Tell() : (!saved && d.errors.HataMesajiGetir().contains(refusal)) || d.Tell();
}

static void CashRegister()
{
    const QString cash =
        "select coalesce(string_agg(io||' '||trim_scale(tutar)||' '||gecerli,',' order by sira),'') from kasa";
    Run("update tblkasamas set kontrolturu='E', kontrolpolitika='D', kssondev_t=100, gelirlimtutar=1000, "
        "giderlimtutar=-200 where ksmas_kod='00'");
    CHECK(Sell("K00000000000001", 750));  // exactly the limit
    CHECK(Sell("K00000000000002", 0.01, "Kasanın gelir limiti aşılıyor. İşleme devam edilemez."));
    CHECK(Sell("P00000000000001", 1000.01, "Kasanın gider limiti aşılıyor. İşleme devam edilemez.", afAFat));
    CHECK(Sell("P00000000000001", 1000, {}, afAFat));
    Expect("cash", cash, "G 900 E,C 1200 E");
    Expect("refused invoice", "select count(*)::text from fatuirs", "2");
    Run("delete from tblkasa where io='C'");

    // lowered since: a correction that keeps within it may take back what does not
    Run("update tblkasamas set gelirlimtutar=550");
    {
        TSampleDocument d;
        CHECK(d.Load("K00000000000001"));
        d.fat.FGnlKalemler.GetKalem(0)->STra_GCMIK = 0.5;
        CHECK(d.Save() || d.Tell());
        Expect("corrected", cash, "G 900 H,C 900 H,G 450 E");
        Run("update tblkasamas set gelirlimtutar=0");
        CHECK(d.fat.Iptal(nullptr, true, false, true, fiDefault) || d.Tell());
        Expect("cancelled", cash, "G 900 H,C 900 H,G 450 H,C 450 H");
    }
    Run("update tblkasamas set kontrolpolitika='U'");
    CHECK(Sell("K00000000000003", 10));
    Run("update tblkasamas set kontrolpolitika='D', kontrolturu='G'");
    CHECK(Sell("K00000000000004", 10));

    // 124 in the register, and 300 are spent. What came in can no longer be taken back, whole or in part.
    CHECK(Sell("P00000000000002", 250, {}, afAFat));
    Run("update tblkasamas set giderlimtutar=-180");
    const auto refused = [](const auto& deed) {
        TSampleDocument d;
        CHECK(d.Load("K00000000000004"));
        bool done = false;
        const QString why = Refusal([&] { done = deed(d); });
        CHECK(!done && (why + d.errors.HataMesajiGetir()).contains("Kasanın gider limiti aşılıyor."));
    };
    refused([](TSampleDocument& d) { return d.fat.Iptal(nullptr, true, false, true, fiDefault); });
    refused([](TSampleDocument& d) {
        d.fat.FGnlKalemler.GetKalem(0)->STra_GCMIK = 0.5;
        return d.Save();
    });
    Expect("it stays", "select count(*) from kasa where fisno='K00000000000004' and gecerli='E'", "1");
}

static void Contract()
{
    Run("insert into tblbaglanti (baglantino,cari_kod,status,tipi,tutar,devirkap) values "
        "(7,'120001','A','A',1100,100)");
    const auto rest = [](double expected) {
        const double found = GetConnectionBalance({7, 'C'});
        return std::abs(found - expected) < 0.000001
            || (std::printf("rest of the contract: %g instead of %g\n", found, expected), false);
    };
    CHECK(rest(1000) && Sell("A00000000000001", 500, {}, afSFat, ftAcik, 7) && rest(400));
    CHECK(Sell("A00000000000002", 500, "BAĞLANTI TUTARI AŞILDI.\r\n-200,00", afSFat, ftAcik, 7) && rest(400));
    CHECK(Sell("S00000000000001", 300, {}, afSSip, ftAcik, 7) && rest(40));    // ordered goods are taken already
    for (const auto& [state, left] : {std::pair("'Y'", 400), {"null", 40}}) {  // but not while the order is being typed
        Run(qPrintable(QString("update tblsipamas set update_kodu=%1").arg(state)));
        CHECK(rest(left));
    }
    TXQuery q;
    {
        TSampleDocument order(afSSip);
        const ProgramScope program(KindProgram(afSSip));
        TFaturaDocNumber next(&order.errors);
        CHECK((order.Load("S00000000000001")
                  && order.fat.Sip_IrsFat(
                      afSIrs, "W00000000000001", &next, QDate::currentDate().startOfDay(), {}, q, true))
            || order.Tell());
        CHECK(rest(40));
    }
    TSampleDocument waybill(afSIrs);  // its invoice takes nothing more, though both stand there while it is saved
    const ProgramScope program(KindProgram(afSIrs));
    TFaturaDocNumber next(&waybill.errors);
    TGnlFatNo number = "A00000000000003";
    const QDateTime today = QDate::currentDate().startOfDay();
    CHECK((waybill.Load("W00000000000001") && waybill.Save()
              && waybill.fat.Irs_Fat(number, afSFat, &next, today, today, false, 0))
        || waybill.Tell());
    CHECK(rest(40));
    CHECK(Sell("R00000000000001", 100, {}, afAFat, ftIade, 7) && rest(160));  // goods that came back
    {
        TSampleDocument freed;  // its user has taken the contract out of it
        CHECK(freed.Load("A00000000000001"));
        freed.fat.Ust.BaglantiNo = 0;
        CHECK((freed.Save() || freed.Tell()) && rest(760));
    }

    // 10 pieces and a free one take the same when they are ordered as when they are delivered
    Run("insert into tblbaglanti (baglantino,cari_kod,status,tipi,tutar,devirkap) values (8,'120001','A','A',1200,0)");
    {
        const ProgramScope orders(KindProgram(afSSip));
        TSampleDocument order(afSSip);
        order.Head("S00000000000002");
        order.fat.Ust.BaglantiNo = 8;
        order.Line("STK-001", 10, 100);
        order.fat.FGnlKalemler.IlkKalem()->STra_MALFISK = 1;
        CHECK(order.Save() || order.Tell());
        CHECK(GetConnectionBalance({8, 'C'}) == 0);
        TSampleDocument again(afSSip);
        TFaturaDocNumber sent(&again.errors);
        CHECK((again.Load("S00000000000002")
                  && again.fat.Sip_IrsFat(afSIrs, "W00000000000002", &sent, today, {}, q, true))
            || again.Tell());
        CHECK(GetConnectionBalance({8, 'C'}) == 0);
    }

    // The head office delivers 4 of 10 pieces that a branch has ordered: 40 and 60 are taken.
    AddBranch();
    Run("insert into tblbaglanti (baglantino,sube_kodu,cari_kod,status,tipi,tutar,devirkap) values "
        "(9,-1,'120001','A','A',1000,0)");
    Run("insert into tblsipatra (sube_kodu,sthar_ftirsip,fisno,sthar_aciklama,stra_sipkont,stok_kodu,sthar_gckod,"
        "sthar_htur,sthar_gcmik,sthar_nf,sthar_bf,baglanti_no) values "
        "(1,'6','S9','120001',1,'STK-001','C','H',10,10,10,9)");
    Run("insert into tblsthar (sube_kodu,sthar_ftirsip,fisno,sthar_aciklama,stra_sipkont,sthar_sipnum,stok_kodu,"
        "sthar_gckod,sthar_htur,sthar_gcmik,sthar_nf,sthar_bf,baglanti_no) values "
        "(0,'3','W9','120001',1,'S9','STK-001','C','H',4,10,10,9)");
    const BranchScope branch(1);
    CHECK(GetConnectionBalance({9, 'C'}) == 900);
}

// Each of two users wants 600 of the 1,000 that are left, for other goods: one gets them.
static void TwoUnderOneContract()
{
    Run("insert into tblbaglanti (baglantino,cari_kod,status,tipi,tutar,devirkap) values (10,'120001','A','A',1000,0)");
    std::latch ready(2);
    std::atomic<int> saved = 0;
    const auto user = [&](std::unique_ptr<TBasisClass> session, const char* number, const char* stock) {
        const SessionScope inForce(session.get());
        const ProgramScope invoices(1, 1);
        TSampleDocument d;
        d.Head(number);
        d.fat.Ust.BaglantiNo = 10;
        d.Line(stock, 1, 500);
        ready.arrive_and_wait();
        saved += d.Save();
    };
    {
        const std::jthread first(user, NeededSession().ForWorker(), "T00000000000001", "STK-001"),
            second(user, NeededSession().ForWorker(), "T00000000000002", "STK-002");
    }
    CHECK(saved == 1 && GetConnectionBalance({10, 'C'}) == 400);
}

// A clerk may work in the new month only. A sale stands in the books on its own day and on that of its posting: neither
// as it is stored nor as it is to be may one of them lie in the month that was closed.
static void ClosedMonth(const db::TestDatabase& database)
{
    enum TDeed { Enters, Corrects, Cancels };
    const struct {
        TDeed deed;
        bool stored[2],
            now[2];  // day and posting of the administrator's sale, and as the clerk leaves it: in the open?
        bool allowed;
    } cases[] = {
        {Enters, {}, {true, true}, true},
        {Enters, {}, {true, false}, false},
        {Enters, {}, {false, true}, false},
        {Corrects, {true, true}, {true, true}, true},
        {Corrects, {true, true}, {true, false}, false},
        {Corrects, {true, false}, {true, true}, false},
        {Corrects, {false, true}, {true, true}, false},
        {Cancels, {true, true}, {true, true}, true},
        {Cancels, {true, false}, {true, false}, false},
    };
    const auto clerk = LogIn({"memur", "memur"}, database.login());
    const QDateTime open = Today(), closed = open.addMonths(-2);
    const auto date = [&](TSampleDocument& d, const bool(&days)[2]) {
        d.fat.Ust.Tarih = days[0] ? open : closed;
        d.fat.Ust.Entegre_Trh = d.fat.Ust.Siparis_Test = days[1] ? open : closed;
    };
    const auto enter = [&](const bool(&days)[2]) {
        TSampleDocument d;
        d.Head("Z00000000000001");
        date(d, days);
        d.Line("STK-001", 1, 100);
        return d.Save();
    };
    const db::TestCase undone(database);
    for (const auto& c : cases) {
        Run("update tblkullanprogp set yedek5=current_date-1, yedek6=current_date+1 where kullanici_no=2");
        CHECK(c.deed == Enters || enter(c.stored));
        const SessionScope inForce(clerk.get());
        const ProgramScope invoices(1, 1);
        bool done = false;
        if (c.deed == Enters)
            done = enter(c.now);
        else {
            TSampleDocument d;
            CHECK(d.Load("Z00000000000001"));
            date(d, c.now);
            done = c.deed == Corrects ? d.Save() : d.fat.Iptal(nullptr, true, false, true, fiFromDorbex);
        }
        if (done != c.allowed)
            std::printf("closed month, case %d: %d\n", int(&c - cases), done), failures++;
        undone.Undo();
    }

    // It is closed where sales are entered. The program that ties waybills to them has no days of its own.
    for (const bool inOpen : {true, false}) {
        Run("update tblkullanprogp set yedek5=current_date-1, yedek6=current_date+1 where kullanici_no=2;"
            "delete from tblkullanprogp where kullanici_no=2 and (modul_no, program_no) = (1, 23);"
            "insert into tblkullanprogp (kullanici_no, sube_kodu, modul_no, program_no, sorgu, duzeltme)"
            " values (2, -1, 1, 23, 'E', 'E')");
        CHECK(enter({inOpen, true}));
        const SessionScope inForce(clerk.get());
        const ProgramScope linking(1, 23);
        TSampleDocument d;
        CHECK(d.Load("Z00000000000001"));
        CHECK(CheckDocumentRight(d.fat, poChange, {}, nullptr) == inOpen);
        undone.Undo();
    }
}

int main()
{
    const db::TestDatabase database;
    const auto session = LogIn({"demo", "demo"}, database.login());
    const SessionScope inForce(session.get());
    const ProgramScope invoices(1, 1);
    CashRegister();
    TwoUnderOneContract();
    Contract();
    ClosedMonth(database);
    return failures;
}
