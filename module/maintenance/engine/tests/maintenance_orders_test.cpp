// Maintenance orders: what they refuse, what belongs to them, and the documents of their stocks. All figures by hand.
#include "module/core/session/login.h"
#include "module/core/settings/param_rows.h"
#include "module/invoice/document/storage/key_change.h"
#include "module/invoice/posting/tests/sample_document.h"
#include "module/maintenance/engine/orders.h"
#include "module/maintenance/rules/numbers.h"
#include "module/ui/approval/process.h"
#include "platform/base/errors.h"
#include "platform/database/test_database.h"
#include <thread>

// Runs the maintenance order engine against a real test database and checks each step by its
// result object and by SQL on the stored rows. Failures are counted, not thrown, so a run goes on
// after one and the count becomes the exit code. The cases share one database and build on each
// other: Prepare books the cost centre and the 12 bearings that the later issues draw on, so
// main's order is part of the test. TOpenOrder gives a case a saved order with one operation,
// whose stock lines are then issued, requested, cancelled or fought over by two sessions.
static void Run(const char* sql) { Database().run(sql); }

// Keys of rows that nothing here inserts, so the test database has to bring them. The yearly
// template demands a stopped machine and the weekly one a running machine; the cases set FDuruslu
// to suit.
static constexpr int saw = 1, bench = 2, forklift = 9001, keeper = 1, yearly = 1, weekly = 2, control = 1;

// The least that BakimEmriKaydet accepts: number, machine and responsible person. Refusals spoils
// one field of it at a time, so it has to stay valid by itself.
static TBakimEmri SawOrder(const char* number = "7")
{
    TBakimEmri order;
    order.FBakimEmriNo = number;
    order.FMakKayId = saw;
    order.FPersonelId = keeper;
    return order;
}

static void Ok(const char* what, const TBakimEmriKayitResult& result)
{
    if (!result)
        std::printf("%s: %s (%d)\n", what, qPrintable(result.FMessageString), result.FMessageReasonType), failures++;
}

// A refusal counts only if the message holds the text and the reason code fits as well. Several
// refusals share a code, so neither would be enough alone; a call that succeeds is a failure too.
static void Fails(const char* text, TKayitResultMessageReasonType reason, const TBakimEmriKayitResult& result)
{
    if (result || !result.FMessageString.contains(text) || result.FMessageReasonType != reason)
        std::printf("%s, but: %s (%d)\n", text, qPrintable(result.FMessageString), result.FMessageReasonType),
            failures++;
}

// ---- Numbers

static void Numbers()
{
    // With true, letters follow the digits, so 9 goes to A and only Z carries. With false only
    // digits count: A09 becomes A10, and 999 grows by a place.
    CHECK(NumarayiArttir("0009", true) == u"000A" && NumarayiArttir("000Z", true) == u"0010");
    CHECK(NumarayiArttir("A09", false) == u"A10" && NumarayiArttir("999", false) == u"1000");
    CHECK(YeniBakimEmriNo() == u"000000000000001");
    Run("insert into tblbkmtalep (belgeno) values ('000000000000099')");
    CHECK(YeniBakimEmriNo() == u"000000000000100");
    // A number kept in tblmakblgno is handed out as it stands, 500000 and not 500001, and goes
    // before the 100 that the stored orders would give.
    Run("insert into tblmakblgno (sube_kodu, tip, numara) values (0, '6', '000000000500000')");
    CHECK(YeniBakimEmriNo() == u"000000000500000");
    Run("delete from tblmakblgno");
    // Starts a lettered series next to the plain one. The plain series still goes on from 99,
    // which is why "0" below gives 100.
    Run("insert into tblbkmtalep (belgeno) values ('AB4000000000009')");
    // Plain digits are padded to 15 places, and 0 asks for the next free number. A text that
    // begins with a letter is put in capitals and taken as the start of a series: AB finds
    // AB4000000000009 and gives the one after it, while X1 finds nothing and begins at 1. Fifteen
    // characters stay as they are.
    const std::pair<const char*, const char*> typed[] = {{"7", "000000000000007"}, {"0", "000000000000100"},
        {"x1", "X10000000000001"}, {"ab", "AB4000000000010"}, {"123456789012345", "123456789012345"}};
    for (const auto& [number, whole] : typed)
        if (BakimEmriNoTamamla(number) != whole)
            std::printf("%s: %s\n", number, qPrintable(BakimEmriNoTamamla(number))), failures++;
    // Leaves the table empty again, since Refusals expects a count of 0 and the next case a single
    // order.
    Run("delete from tblbkmtalep");
}

// ---- An order

static void Refusals()
{
    const QDateTime morning(QDate(2026, 3, 2), QTime(9, 0)), noon(QDate(2026, 3, 2), QTime(12, 0));
    // Each entry has one fault, so the reason can come from that fault alone. For mtKaynak the key
    // 1 is still set, but it is looked up among another kind, where it does not exist. The last
    // two show that FDuruslu has to agree with the template in both directions.
    const struct {
        const char* text;
        TKayitResultMessageReasonType reason;
        std::function<void(TBakimEmri&)> fault;
    } cases[] = {{"numarası girilmedi", rmrtEksikYetki, [](TBakimEmri& o) { o.FBakimEmriNo.clear(); }},
        {"en çok 15", rmrtBakimEmriNo, [](TBakimEmri& o) { o.FBakimEmriNo = "1234567890123456"; }},
        {"Makine seçilmedi", rmrtMakKayKod, [](TBakimEmri& o) { o.FMakKayId = 0; }},
        {"Kaynak bulunamadı", rmrtMakKayKod, [](TBakimEmri& o) { o.FMakTip = mtKaynak; }},
        {"Sorumlu personel", rmrtPerKod, [](TBakimEmri& o) { o.FPersonelId = 0; }},
        {"Personel bulunamadı", rmrtPerKod, [](TBakimEmri& o) { o.FPersonelId = 77; }},
        {"başladıktan sonra", rmrtBakBitTar, [&](TBakimEmri& o) { o.FBakimBasTar = noon, o.FBakimBitTar = morning; }},
        {"İşlemi olmayan", rmrtIslemSayisi, [](TBakimEmri& o) { o.FBakimEmriDurumu = bedrmKapandi; }},
        {"Makinenin durması", rmrtBakimTipiDuruslu, [](TBakimEmri& o) { o.FBakimId = yearly; }},
        {"Makinenin durması", rmrtBakimTipiDuruslu, [](TBakimEmri& o) { o.FBakimId = weekly, o.FDuruslu = true; }}};
    TBakimEmriKayitEngine engine;
    for (const auto& c : cases) {
        TBakimEmri order = SawOrder();
        c.fault(order);
        Fails(c.text, c.reason, engine.BakimEmriKaydet(order));
        // A refused order must not carry a key, or the next save would take it for a stored one.
        CHECK(!order.FInckeyNo);
    }
    Expect("nothing is stored", "select count(*) from tblbkmtalep", "0");
}

// It takes over the two operations of its template, and goes with all that it has.
static void AnOrderAndItsTemplate()
{
    TBakimEmriKayitEngine engine;
    TBakimEmri order = SawOrder();
    order.FBakimId = yearly;
    order.FDuruslu = true;
    Ok("new", engine.BakimEmriKaydet(order));
    // The save writes back into the order: its key, the key of its template record, and the typed
    // 7 as the whole number.
    CHECK(order.FInckeyNo && order.FBakimTraId && order.FBakimEmriNo == u"000000000000007");
    // Typed in full here and as 7 above, yet it is the same number, because the check works on the
    // completed one.
    TBakimEmri second = SawOrder("000000000000007");
    Fails("başka bir bakım emri", rmrtBakimEmriNo, engine.BakimEmriKaydet(second));
    order.FEmirAciklama = "titriyor";
    // An order that has its key is updated, and its template is not taken over a second time. The
    // count of tblbkmtra below would be 2 otherwise.
    Ok("again", engine.BakimEmriKaydet(order));
    Expect("one record", "select count(*) from tblbkmtra", "1");

    engine.PrepareBakimIslemList(order);
    CHECK(engine.BakimIslemList.size() == 2 && engine.BakimIslemList[1].FIslemKodu == u"YAGLAMA");
    // Operations of orders have reftip 3 and those of templates reftip 1, so this counts only the
    // workers copied to the order.
    Expect("workers came along",
        "select count(*) from tblbkmsbispertra p join tblbkmsbis i on i.inckeyno = p.ref_islem_id where i.reftip = 3",
        "2");
    // The template's operations already hold the numbers 1 and 2, so 2 is refused and 3 is the
    // first free one.
    TBakimEmriIslemi operation{.FSiraNo = "000000000000002", .FIslemId = control};
    Fails("başka bir satır", rmrtIslemSiraNo, engine.BakimIslemiKaydet(order, operation));
    operation.FSiraNo = "000000000000003";
    // A start of this moment without a later end is refused under the reason for the end. With the
    // start cleared, the same operation is stored.
    operation.FBasTarihi = QDateTime::currentDateTime();
    Fails("başladıktan sonra", rmrtIslemBitTar, engine.BakimIslemiKaydet(order, operation));
    operation.FBasTarihi = {};
    Ok("operation", engine.BakimIslemiKaydet(order, operation));
    TBakimEmriIslemPersoneli worker{.FSiraNo = "1", .FPersonelId = 2, .FSaatlikBirimUcret = 400};
    Ok("worker", engine.BakimIslemPersoneliKaydet(order, operation, worker));
    Ok("all are done", engine.UpdateBakimEmriIslemDurumu(&order, idKapali));
    // Three, for the two operations of the template and the one added above; one call closes them
    // all.
    Expect("closed", "select count(*) from tblbkmsbisdetay where durumu = 1", "3");

    order.FBakimEmriDurumu = bedrmKapandi;
    // The end has to be later than the start, not equal to it. The same order passes with an end
    // 3600 seconds on.
    order.FBakimBasTar = order.FBakimBitTar = QDateTime(QDate(2026, 3, 2), QTime(9, 0));
    Fails("başladıktan sonra", rmrtBakBitTar, engine.BakimEmriKaydet(order));
    order.FBakimBitTar = order.FBakimBasTar.addSecs(3600);
    Ok("closed", engine.BakimEmriKaydet(order));
    const QDateTime ended = order.FBakimBitTar;
    // Reopening has to write the empty end as null. If the save skipped empty dates, the old end
    // would stay in the row of an open order.
    order.FBakimBitTar = {};
    order.FBakimEmriDurumu = bedrmIlkEmir;
    Ok("its end was taken back", engine.BakimEmriKaydet(order));
    Expect("no end", "select count(*) from tblbkmtalep where bkmbastar is not null and bittar is null", "1");
    order.FBakimBitTar = ended;
    order.FBakimEmriDurumu = bedrmKapandi;
    Ok("closed again", engine.BakimEmriKaydet(order));
    const TMakBkmDnzRec print = order.GetMakBkmDesignRecord();
    CHECK(print.DURUMU == u"Kapandı" && print.Makine.DEMIR_KODU == u"TESTERE"
        && print.Makine.Istasyon.ISTISIM == u"Kesim");

    // A second engine reads the order from the database, so that nothing the first one holds in
    // memory can make the checks pass.
    TBakimEmriKayitEngine other;
    other.PrepareBakimEmriList({"BE.BELGENO = '000000000000007'"});
    CHECK(other.BakimEmriList.size() == 1 && other.FindBakimEmriByBakimEmriNo("000000000000007"));
    CHECK(other.BakimEmriList[0].FBakimKodu == u"YILLIK" && other.BakimEmriList[0].FPersonelIsmi == u"Kemal Usta");
    // Passes a copy, because the deletion also takes the order out of BakimEmriList, and a
    // reference into that list would not outlive it.
    Ok("deleted", other.BakimEmriSil(TBakimEmri(other.BakimEmriList[0])));
    CHECK(other.BakimEmriList.empty());
    // One sum over five tables, so 0 means that each of them is clear. Template operations, with
    // reftip 1, have to survive; details and workers count only if their operation is gone.
    Expect("nothing is left",
        "select (select count(*) from tblbkmtalep) + (select count(*) from tblbkmtra)"
        " + (select count(*) from tblbkmsbis where reftip <> 1)"
        " + (select count(*) from tblbkmsbisdetay where ref_islem_id not in (select inckeyno from tblbkmsbis))"
        " + (select count(*) from tblbkmsbispertra where ref_islem_id not in (select inckeyno from tblbkmsbis))",
        "0");
    // Who still has it on his screen does not bring it back.
    Fails("silmiş", rmrtError, engine.BakimEmriKaydet(order));
    Fails("silmiş", rmrtError, engine.BakimIslemiKaydet(order, operation));
    Expect("nor a part of it", "select count(*) from tblbkmtalep", "0");
}

// ---- Documents

// 12 bearings were bought for 45 each; 10 are wanted in the warehouse.
static void Prepare()
{
    Run("insert into tblmuplan (hesap_kodu, hs_adi, agm, calis_bag, hs_blkz) values ('730-91', 'Bakım', 'M', 'H', "
        "'H')");
    Run("insert into tblmasraf (mkod, aciklama, muhkod) values ('TESTERE', 'Panel testeresi', '730-91')");
    // Only the saw gets a cost centre. The forklift is left without one, and IssueAndReplenish
    // relies on that for its last refusal.
    Run("update tblmrpmakine set masrafkodu = 'TESTERE' where inckeyno = 1");
    Run("insert into tblcaristok (stok_kodu, asgari_stok) values ('STK-002', 10)");
    TSampleDocument bought(afAFat);
    bought.Head("A00000000000077", "120002");
    // 12 times 45 is 540, the amount that Expenses expects to find for this invoice.
    bought.Line("STK-002", 12, 45);
    CHECK(bought.Save() || bought.Tell());
}

namespace {
// Keeps a reference to the engine, which therefore has to outlive it. The constructor stores the
// order and its operation at once, as a stock line can only be saved under both.
struct TOpenOrder {
    explicit TOpenOrder(TBakimEmriKayitEngine& engine, const char* number, TMakTip kind = mtMakine, int machine = saw)
        : engine(engine), order(SawOrder(number))
    {
        order.FMakTip = kind;
        order.FMakKayId = machine;
        Ok("order", engine.BakimEmriKaydet(order));
        operation.FSiraNo = "1";
        operation.FIslemId = control;
        Ok("operation", engine.BakimIslemiKaydet(order, operation));
    }
    TBakimEmriIslemStogu Line(
        const char* stock, double quantity, TBakimEmriIslemStoguHareketTipi kind = shtStokCikisi, double price = 45)
    {
        // The counter gives each line of the order its own number. The line is returned as the
        // save left it, with the balance and minimum stock that callers check.
        TBakimEmriIslemStogu line{.FSiraNo = QString::number(++lines),
            .FStokKodu = stock,
            .FHareketTipi = kind,
            .FMiktar = quantity,
            .FBirimFiyat = price};
        Ok("line", engine.BakimIslemStoguKaydet(order, operation, line));
        return line;
    }
    TBakimEmriKayitEngine& engine;
    TBakimEmri order;
    TBakimEmriIslemi operation;
    int lines = 0;
};
}

static const char* const Slips = "select count(*) from tblfatuirs where ftirsip = '8' and cari_kodu = 'TESTERE'";
static const char* const Requests = "select count(*) from tblteklifmas where ftirsip = 'C'";

static void IssueAndReplenish()
{
    TBakimEmriKayitEngine engine;
    TOpenOrder open(engine, "20");
    const TBakimEmriIslemStogu bearings = open.Line("STK-002", 8), service = open.Line("STK-004", 1, shtHizmetKaydi);
    CHECK(bearings.FBakiye == 12 && bearings.FAsgariStok == 10);

    // A service line cannot go out of the warehouse. It is refused here and goes through
    // IslemStoguSatinAlmaTalebiAc further down.
    std::vector<TBakimEmriIslemStogu> wrong{service};
    Fails("hareket tipi", rmrtIslemStoguStokHarTipUyumu, engine.IslemStoguStokHareketiOlustur(open.order, wrong));
    // The stale copy is taken before the issue, so it stands for a second screen on which the line
    // still has no slip.
    std::vector<TBakimEmriIslemStogu> lines{bearings}, stale = lines;
    const TBakimEmriKayitResult issued = engine.IslemStoguStokHareketiOlustur(open.order, lines);
    Ok("issued", issued);
    // The first record is the slip and the second the request that replenishes the stock. 12 less
    // 8 leaves 4, and 10 are wanted, so 6 are requested.
    CHECK(issued.FKayitResultList.size() == 2 && !lines[0].FBelgeNo.isEmpty());
    if (issued.FKayitResultList.size() == 2) {
        const TBakimEmriKayitBelgesi& missing = issued.FKayitResultList[1];  // 4 are left of the 10 that are wanted
        CHECK(missing.FBelgeTipi == shtHizmetKaydi && missing.FMiktar == 6 && missing.FAciklama.contains("10"));
    }
    Expect("the slip's line",
        "select string_agg(concat_ws(' ', h.stok_kodu, h.sthar_gcmik::float, h.sthar_nf::float, h.sthar_gckod, "
        "h.sthar_htur,"
        " h.sthar_aciklama), ',') from tblsthar h join tblbkmsbisstoktra s on s.hareket_id = h.inckeyno"
        " and s.belgeno = h.fisno",
        "STK-002 8 45 C A TESTERE");
    Run("update tblsthar set sthar_bf = 60 where stok_kodu = 'STK-002' and sthar_aciklama = 'TESTERE'");  // their
                                                                                                          // purchase
                                                                                                          // was
                                                                                                          // corrected
    engine.PrepareBakimIslemStoklariList(open.operation);
    // An issued line takes its price from the movement of its slip, so it follows the correction
    // to 60. The service has no movement and keeps its own 45.
    CHECK(engine.BakimIslemStoklariList[0].FBirimFiyat == 60 && engine.BakimIslemStoklariList[1].FBirimFiyat == 45);
    // What is stored decides, not what the caller's copy says, and the refused copy does not get
    // the slip's number either.
    Fails("zaten bir belge", rmrtIslemStoguStokHarStokDurumu, engine.IslemStoguStokHareketiOlustur(open.order, stale));
    CHECK(stale[0].FBelgeNo.isEmpty());
    // Who deletes what he thinks was not issued would have it issued again.
    Fails("zaten bir belge", rmrtIslemStoguBelgeAcilmis, engine.BakimIslemStoguSil(open.order, stale[0]));

    Run("insert into tblstokph (stok_kodu, sube_kodu, depo_kodu, top_giris_mik, top_cikis_mik) select 'STK-002', 1,"
        " coalesce(depo_kodu, 0), 50, 0 from bkmprm");  // what another branch has is not here
    std::vector<TBakimEmriIslemStogu> more{open.Line("STK-002", 5)};
    // Still 4: the 50 pieces of the other branch must not count, or the issue of 5 below would go
    // through.
    CHECK(more[0].FBakiye == 4);
    Fails("yeterli", rmrtIslemStoguStokHarStokBakiye, engine.IslemStoguStokHareketiOlustur(open.order, more));
    more[0].FBirimFiyat = -1;  // only a template says that it is to cost what it cost
    Fails("Fiyat", rmrtIslemStoguBirimFiyat, engine.BakimIslemStoguKaydet(open.order, open.operation, more[0]));
    // Puts the -1 straight into the row, as a line taken from a template would have it. The same
    // price that was refused above is then accepted when the line is saved again.
    Run("update tblbkmsbisstoktra set birimfiyat = -1 where belgeno is null and miktar = 5");
    // 6 is more than the 4 in stock. Saving a line does not check the balance; only issuing it
    // does.
    more[0].FMiktar = 6;
    Ok("its cost", engine.BakimIslemStoguKaydet(open.order, open.operation, more[0]));
    std::vector<TBakimEmriIslemStogu> services{service};
    Ok("service", engine.IslemStoguSatinAlmaTalebiAc(open.order, services));
    // One request from the replenishment and one for the service. The refused attempts in between
    // left neither a request nor a slip.
    Expect("requests", Requests, "2");
    Expect("slips", Slips, "1");
    // Clearing the number on a copy does not free an issued line, since the save looks at the
    // stored row.
    TBakimEmriIslemStogu changed = lines[0];
    changed.FBelgeNo.clear();
    Fails("zaten bir belge", rmrtIslemStoguBelgeAcilmis,
        engine.BakimIslemStoguKaydet(open.order, open.operation, changed));

    TOpenOrder truck(engine, "21", mtKaynak, forklift);
    std::vector<TBakimEmriIslemStogu> oil{truck.Line("STK-002", 1)};
    // 1 is in stock, so the balance is not the cause. The reason code is the same as for a short
    // balance, and only the text tells that the cost centre is what the machine lacks.
    Fails("masraf merkezi", rmrtIslemStoguStokHarStokBakiye, engine.IslemStoguStokHareketiOlustur(truck.order, oil));
}

// What was requested or ordered is not asked for again, however often some is issued before it comes.
static void ReplenishOnce()
{
    Run("insert into tblcaristok (stok_kodu, asgari_stok) values ('STK-003', 10)");
    TSampleDocument bought(afAFat);
    bought.Head("A00000000000080", "120002");
    bought.Line("STK-003", 10, 45);
    CHECK(bought.Save() || bought.Tell());
    TBakimEmriKayitEngine engine;
    TOpenOrder open(engine, "22");
    // Gives the quantity requested along with the issue, or 0 if the slip is the only record.
    const auto issue = [&](double quantity) {
        std::vector<TBakimEmriIslemStogu> lines{open.Line("STK-003", quantity)};
        const TBakimEmriKayitResult issued = engine.IslemStoguStokHareketiOlustur(open.order, lines);
        Ok("issued", issued);
        return issued.FKayitResultList.size() == 2 ? issued.FKayitResultList[1].FMiktar : 0;
    };
    // 10 less 6 leaves 4, so 6 are requested.
    CHECK(issue(6) == 6);
    // 3 are left and 6 already requested, which makes 9, so only 1 more is asked for.
    CHECK(issue(1) == 1);
    // Turns the request for 6 into an order for 8. The last two columns point back to the
    // request's number and line, so that it counts as ordered and no longer as requested as well.
    Run("insert into tblsipatra (sube_kodu, depo_kodu, sthar_ftirsip, fisno, stra_sipkont, stok_kodu, sthar_gcmik,"
        " ambar_kabulno, stra_irskont) select sube_kodu, depo_kodu, '7', 'A1', 1, stok_kodu, 8, fisno, stra_sipkont"
        " from tbltekliftra where stok_kodu = 'STK-003' and sthar_gcmik = 6");
    CHECK(issue(1) == 0);  // 2 are there, 8 ordered, and 1 requested
    // 0.5 is left, and with 8 ordered and 1 requested that makes 9.5. If the request for 6 still
    // counted beside its order, nothing would be asked for here.
    CHECK(issue(1.5) == 0.5);
}

// A failing call may leave a lock to this connection, so this comes after the two users. The third line has no stock
// card, or a statement of the batch fails: the first one has no slip either.
static void AllOrNothing()
{
    TBakimEmriKayitEngine engine;
    TOpenOrder open(engine, "30");
    const std::vector<TBakimEmriIslemStogu> good{open.Line("STK-002", 1), open.Line("STK-002", 1)};
    std::vector<TBakimEmriIslemStogu> lines = good;
    // The line itself can be saved without a stock card; only the issue needs one. It comes last,
    // so the two good lines are already dealt with when it fails.
    lines.push_back(open.Line("YOK", 0));
    Fails("YOK", rmrtUnsuccessfulDBOpr, engine.IslemStoguStokHareketiOlustur(open.order, lines));
    // All that an issue touches, in one text: slips, requests, numbers on the lines, account
    // entries and the quantity gone out. A leftover of any kind changes it.
    const QString state = "select concat_ws(' ', (" + QString(Slips) + "), (" + Requests
        + "), (select count(*) from tblbkmsbisstoktra where belgeno <> ''), (select count(*) from tblmuhagec),"
          " (select sum(top_cikis_mik)::float from tblstokph where stok_kodu = 'STK-002'))";
    const QString before = Value(state);
    size_t calls = 0;
    // Lets a later server call fail each time, in steps of 7, until the issue needs fewer calls
    // than that and succeeds. If it never did, the lines would have no numbers and the last check
    // would fail.
    for (int failing = 3; failing < 400; failing += 7) {
        lines = good;
        const db::ServerCalls fails(failing);
        const TBakimEmriKayitResult result = engine.IslemStoguStokHareketiOlustur(open.order, lines);
        calls = fails.texts.size();
        if (result)
            break;
        // The caller's lines have to be rolled back too, or a retry would take them for issued.
        CHECK(lines[0].FBelgeNo.isEmpty());
        if (Value(state) != before)
            std::printf("call %d: %s instead of %s\n", failing, qPrintable(Value(state)), qPrintable(before)),
                failures++;
    }
    CHECK(calls > 0 && !lines[0].FBelgeNo.isEmpty() && !lines[1].FBelgeNo.isEmpty());
}

// Once its slip is cancelled, a line can be issued again; not that of another branch's slip with the same number.
static void CancelledSlip()
{
    TBakimEmriKayitEngine engine;
    TOpenOrder open(engine, "25");
    std::vector<TBakimEmriIslemStogu> lines{open.Line("STK-002", 1)};
    Ok("issued", engine.IslemStoguStokHareketiOlustur(open.order, lines));
    // Gives another branch a slip and a stock line with the same number. Its harekettipi is 2, so
    // the query for 3 below does not see it.
    Run(qPrintable("with slip as (insert into tblsthar (sube_kodu, fisno, sthar_ftirsip) values (1, '"
        + lines[0].FBelgeNo
        + "', '8') returning fisno, inckeyno)"
          " insert into tblbkmsbisstoktra (ref_islem_id, harekettipi, belgeno, hareket_id)"
          " select -1, 2, fisno, inckeyno from slip"));
    {
        const ProgramScope program(KindProgram(afAmbarC));
        TSampleDocument slip(afAmbarC);
        CHECK(slip.Load(lines[0].FBelgeNo.toUtf8()));
        // The slip is changed in its own program, not through the engine, and the order's line has
        // to follow both up and down.
        for (const int issued : {2, 1}) {  // one more was needed, and came back
            slip.fat.FGnlKalemler.IlkKalem()->STra_GCMIK = issued;
            CHECK(slip.Save() || slip.Tell());
            Expect("the order knows",
                "select trim_scale(miktar)::text from tblbkmsbisstoktra where harekettipi = 3 and belgeno = "
                    + QuotedSQLStr(lines[0].FBelgeNo),
                QString::number(issued));
        }
        CHECK(slip.fat.Iptal(nullptr, true, false, true, fiDefault) || slip.Tell());
    }
    engine.PrepareBakimIslemStoklariList(open.operation);
    lines = engine.BakimIslemStoklariList;
    CHECK(lines.size() == 1 && lines[0].FBelgeNo.isEmpty());
    Ok("issued again", engine.IslemStoguStokHareketiOlustur(open.order, lines));
    // count(belgeno) leaves out nulls, so 1 means that the cancellation did not clear the number
    // on the other branch's line.
    Expect("of another branch", "select count(belgeno) from tblbkmsbisstoktra where ref_islem_id = -1", "1");
}

// Runs the deed in two threads and returns how many succeeded. Each thread has its own session,
// put in force inside the thread. Both call the same deed, so whatever it changes it has to copy
// or create for itself, as the callers do.
static int AtOnce(auto deed)
{
    std::atomic<int> done = 0;
    const auto work = [&](std::unique_ptr<TBasisClass> session) {
        const SessionScope inForce(session.get());
        if (deed())
            done++;
    };
    {
        // The block ends before done is read, because the destructors of the threads wait for
        // both.
        const std::jthread one(work, NeededSession().ForWorker()), other(work, NeededSession().ForWorker());
    }
    return done;
}

static void TwoUsers()
{
    TBakimEmriKayitEngine engine;
    TOpenOrder open(engine, "40");
    const TBakimEmriIslemStogu line = open.Line("STK-002", 1);
    // Both start from the same line without a slip, and exactly one may issue it; 2 would mean
    // that the stock went out twice.
    CHECK(AtOnce([&] {
        std::vector<TBakimEmriIslemStogu> lines{line};
        const auto r = TBakimEmriKayitEngine().IslemStoguStokHareketiOlustur(open.order, lines);
        return bool(r);
    }) == 1);
    // Whoever comes second gets the next number of the series.
    CHECK(AtOnce([&] {
        TBakimEmri order = SawOrder("S");
        return bool(TBakimEmriKayitEngine().BakimEmriKaydet(order));
    }) == 2);
    Expect("two orders", "select max(belgeno) from tblbkmtalep where belgeno like 'S%'", "S00000000000002");
    // Both read an order without a template, and choose one.
    TBakimEmri mine = SawOrder("41");
    Ok("no template", engine.BakimEmriKaydet(mine));
    // Copied after the first save, so all three have the same key and none knows of a template
    // yet.
    TBakimEmri his = mine, other = mine;
    mine.FBakimId = his.FBakimId = yearly;
    mine.FDuruslu = his.FDuruslu = true;
    // FDuruslu stays false, which suits the weekly template, so the refusal can only come from the
    // template already chosen.
    other.FBakimId = weekly;
    Ok("a template", engine.BakimEmriKaydet(mine));
    Ok("the same", engine.BakimEmriKaydet(his));
    Fails("başka bir şablon", rmrtError, engine.BakimEmriKaydet(other));
    // The second one gets the record that the first one made, instead of a second set of
    // operations.
    CHECK(his.FBakimTraId == mine.FBakimTraId);
}

// ---- Expenses

static void Expenses()
{
    Run("update tblbkmprm set sozlesmekontrol = 'H'");
    RefreshParamQuery(PRM_BAKIM);
    TBakimEmriKayitEngine engine;
    const TOpenOrder one(engine, "50"), other(engine, "51");
    // Both lists are read before either is applied, so both still offer the same invoice.
    TBakimEmriMasrafFaturasiList mine = engine.GetBakimEmriMasrafFaturaList(one.order),
                                 his = engine.GetBakimEmriMasrafFaturaList(other.order);
    CHECK(mine.fList.size() == 1 && mine.fList[0].FTutar == 540 && !mine.fList[0].FSecim);
    // The second argument is the earliest date; an invoice entered before it is left out.
    CHECK(engine.GetBakimEmriMasrafFaturaList(one.order, QDateTime::currentDateTime().addDays(1)).fList.empty());
    mine.ChangeAllSelection(true);
    his.ChangeAllSelection(true);
    mine.ApplyChanges();
    // The other order has booked the invoice since this list was read, so the booking is checked
    // again when it is applied.
    CHECK_RAISES(EKorvanWarning, his.ApplyChanges());
    mine = engine.GetBakimEmriMasrafFaturaList(one.order);
    CHECK(mine.fList.size() == 1 && mine.fList[0].FSecim && mine.fList[0].FInckeyno > 0);
    CHECK(engine.GetBakimEmriMasrafFaturaList(other.order).fList.empty());
    // Taking back the selection removes the booking, and the invoice is offered to the other order
    // again.
    mine.ChangeAllSelection(false);
    mine.ApplyChanges();
    CHECK(engine.GetBakimEmriMasrafFaturaList(other.order).fList.size() == 1);
    Run("update tblbkmprm set sozlesmekontrol = 'E'");
    RefreshParamQuery(PRM_BAKIM);
    CHECK(engine.GetBakimEmriMasrafFaturaList(one.order).fList.empty());  // he has no contract for the saw
}

// Lines change places; the invoice gets another number, and is cancelled.
static void ExpensesOfChangedInvoices()
{
    const ProgramScope program(KindProgram(afAFat));
    TSampleDocument bought(afAFat);
    bought.Head("A00000000000078", "120002");
    bought.Line("STK-001", 1, 10);
    bought.Line("STK-002", 1, 20);
    bought.Line("STK-003", 1, 30);
    CHECK(bought.Save() || bought.Tell());
    // Books the second and third lines. A booking finds its line by branch, number, account and
    // place, so each change below would break it unless it is carried along.
    Run("insert into tblmakbkmmasraffat (sube_kodu, bkmtalep_id, fisno, sthar_aciklama, sira)"
        " select 0, 1, fisno, sthar_aciklama, sira from tblsthar where fisno = 'A00000000000078' and sira > 1");
    // A booking whose line is not found gives a null stock code, which string_agg leaves out, so a
    // lost booking shows as a missing name.
    const auto booked = [](const char* step, const char* stocks) {
        Expect(step,
            "select coalesce(string_agg(h.stok_kodu, ',' order by h.stok_kodu), '') from tblmakbkmmasraffat m"
            " left join tblsthar h using (sube_kodu, fisno, sthar_aciklama, sira)",
            stocks);
    };
    booked("booked", "STK-002,STK-003");
    {
        TSampleDocument changed(afAFat);
        CHECK(changed.Load("A00000000000078"));
        const TKalemListesi& lines = changed.fat.FGnlKalemler.KlmList();
        // STK-003 goes to place 1 and STK-001 to place 3. Bookings that stayed with their places
        // would now give STK-001 and STK-002.
        std::swap(lines[0]->Sira, lines[2]->Sira);
        CHECK(changed.Save() || changed.Tell());
    }
    booked("other places", "STK-002,STK-003");
    TSampleDocument moved(afAFat);
    TKeyChange change{.number = "A00000000000079"};
    CHECK((moved.Load("A00000000000078") && ChangeDocumentKey(moved.fat, change)) || moved.Tell());
    booked("another number", "STK-002,STK-003");
    TSampleDocument gone(afAFat);
    CHECK(gone.Load("A00000000000079"));
    CHECK(gone.fat.Iptal(nullptr, true, false, true, fiDefault) || gone.Tell());
    Expect("cancelled", "select count(*) from tblmakbkmmasraffat", "0");
}

// ---- Approval

// An order that waits for its approval issues nothing. A change begins another approval, once the first one is done.
static void Approval()
{
    Run("update tblparam set deskhubvarmi = 'E'");
    Run("insert into tblworkpath (sube_kodu, pathkodu, aciklama) values (0, 'P', 'Bakım')");
    Run("insert into tblworkpathtra (sube_kodu, pathkodu, sira, kullanicino) values (0, 'P', 1, 1)");
    // 43 and 4 are the program that main puts in force, so orders saved from here on fall under
    // this path.
    Run("insert into tblworkpathprg (sube_kodu, pathkodu, modulno, programno) values (0, 'P', 43, 4)");
    // The session has read its parameters at login and has to read them again to see that approval
    // is on.
    NeededSession().ParamDoldur();
    TBakimEmriKayitEngine engine;
    TOpenOrder open(engine, "60");
    const QString state = "select onaytipi from tblbkmtalep where belgeno = '000000000000060'";
    Expect("waits", state, "I");
    // A quantity of 0 keeps the balance out of it, so the approval alone decides whether the line
    // is issued.
    std::vector<TBakimEmriIslemStogu> lines{open.Line("STK-003", 0)};
    Fails("Onaylanmamış", rmrtError, engine.IslemStoguStokHareketiOlustur(open.order, lines));
    open.order.FEmirAciklama = "acil";
    Ok("corrected", engine.BakimEmriKaydet(open.order));
    // A correction while the order still waits stays within the approval that is already running.
    Expect("one approval", "select count(*) from tblworkflowtra", "1");
    WFObjProcess::ObjProcess(wfDOnaylanmis, WFObjProcess::WaitingRows(wfCallDefault).at(0));
    Expect("approved", state, "A");
    Ok("issued", engine.IslemStoguStokHareketiOlustur(open.order, lines));
    Ok("corrected", engine.BakimEmriKaydet(open.order));
    Expect("waits again", state, "U");
    Ok("deleted", engine.BakimEmriSil(open.order));
    // Deleting the order also ends the approval begun by the last correction, so no row is left
    // waiting for a decision.
    Expect("nobody has to decide", "select count(*) from tblworkflowtra where durumu = 'B'", "0");
}

int main()
{
    // The order of these objects matters: they go in reverse, so the program and session scopes
    // end before the session, and the database goes last.
    const db::TestDatabase database;
    const auto session = LogIn({"demo", "demo"}, database.login());
    const SessionScope inForce(session.get());
    const ProgramScope program(43, 4);
    Numbers();
    Refusals();
    AnOrderAndItsTemplate();
    Prepare();
    // From here to AllOrNothing the bearings are used up to the last one: 8 here, 1 after the
    // cancelled slip, 1 by the two users and 2 at the end make 12. Another issue of STK-002 in
    // between would leave too few.
    IssueAndReplenish();
    CancelledSlip();
    TwoUsers();
    AllOrNothing();
    // Expects a single invoice in the list, so it comes before the cases that buy more.
    Expenses();
    ExpensesOfChangedInvoices();
    ReplenishOnce();
    // Comes last because it turns approval on and does not turn it off; orders saved after it
    // could not be issued at once.
    Approval();
    return failures;
}
