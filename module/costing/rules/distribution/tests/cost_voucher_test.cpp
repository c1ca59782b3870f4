// Costs that are spread over movements: shares, prices, ledger lines, and their way back. All figures by hand.
#include "module/core/session/login.h"
#include "module/core/settings/param_rows.h"
#include "module/costing/rules/distribution/cost_lists.h"
#include "module/costing/rules/distribution/cost_spreading.h"
#include "module/invoice/posting/tests/sample_document.h"
#include "platform/base/tests/refusals.h"
#include "platform/database/errors.h"
#include "platform/database/test_database.h"
#include <thread>

static void Run(const char* sql) { Database().run(sql); }

// Counts a wrong figure and goes on, so that the later ones are still checked. The tolerance is
// needed because shares such as 540 / 7 have no exact binary value.
static void ExpectNear(const char* what, double found, double expected)
{
    if (std::abs(found - expected) > 1e-9)
        std::printf("%s: %.12g instead of %.12g\n", what, found, expected), failures++;
}

// ---- Shares

static TMaliyetFisSthar Movement(double quantity, double amount, double weight, bool takesPart = true)
{
    // StharNetTut is the amount of the whole line, not of one piece. DagitimYapilacak decides
    // whether the movement gets a share at all.
    TMaliyetFisSthar movement;
    movement.HizmetSthar.StharMiktar1 = quantity;
    movement.HizmetSthar.StharNetTut = amount;
    movement.HizmetSthar.StSabitBirimAgirlik = weight;
    movement.DagitimYapilacak = takesPart;
    return movement;
}

// Spreads 90 by each kind. Lamps and chairs weigh 10 * 2 = 20 and 5 * 8 = 40, which gives 30 and
// 60; quantity times amount is 3000 and 500, which gives 540 / 7 and 90 / 7. dtSecilmedi spreads
// by amount. Where all bases are zero, the first movement that takes part gets the whole 90, so
// that nothing of the cost is lost; where nobody takes part, nothing is spread.
static void Shares()
{
    const TMaliyetFisSthar lamps = Movement(10, 300, 2), chairs = Movement(5, 100, 8), out = Movement(7, 70, 7, false),
                           gifts = Movement(0, 0, 1);
    const struct {
        const char* what;
        TDagitimTipi kind;
        std::vector<TMaliyetFisSthar> movements;
        std::vector<double> shares;
    } cases[] = {{"quantity", dtMiktar, {lamps, chairs}, {60, 30}}, {"amount", dtTutar, {lamps, chairs}, {67.5, 22.5}},
        {"weight", dtMiktarXAgirlik, {lamps, chairs}, {30, 60}},
        {"quantity times amount", dtMiktarXTutar, {lamps, chairs}, {540 / 7.0, 90 / 7.0}},
        {"no kind", dtSecilmedi, {lamps, chairs}, {67.5, 22.5}},
        {"one takes no part", dtMiktar, {out, lamps, chairs}, {0, 60, 30}},
        {"nothing weighs anything", dtMiktar, {out, gifts, gifts}, {0, 90, 0}},
        {"nobody takes part", dtMiktar, {out}, {0}}, {"no movements", dtMiktar, {}, {}}};
    for (const auto& c : cases) {
        TMaliyetFisTra cost;
        cost.Tutar = 90;
        cost.Hareketler = c.movements;
        // Dagit writes the shares into the movements and has to leave their order alone, since
        // they are compared by index.
        Dagit(cost, c.kind);
        for (size_t i = 0; i < c.shares.size(); i++)
            ExpectNear(c.what, cost.Hareketler[i].Tutar(), c.shares[i]);
    }
}

// ---- Vouchers

// Bought: 4 lamps for 240, 4 chairs for 80. Sold: 2 chairs for 100. Freights: 100.01 and 60 are bought, 50 is sold.
static void Prepare()
{
    // Different accounts make the postings tell which setting was followed: goods of group 91 go
    // to 153-91 when bought, and to 740-91 when sold while maldagsatiskontokod is '3'. Group 92 is
    // the freight, 760-92 when bought and 602-92 when sold.
    Run("insert into tblstmuhdetay (sube_kodu, muh_detaykod, alis_hesabi, satis_hesabi, satis_diger_2) values"
        " (0, 91, '153-91', '600-91', '740-91'), (0, 92, '760-92', '602-92', null)");
    Run("insert into tblstsabit (stok_kodu, stok_adi, sube_kodu, isletme_kodu, birim_agirlik, muh_detaykodu) values"
        " ('MAL-LAMBA', 'Lamba', -1, -1, 2, 1), ('MAL-KOLTUK', 'Koltuk', -1, -1, 6, 91),"
        " ('HIZ-NAK', 'Nakliye', -1, -1, 0, 92)");
    Run("insert into tblfatuirs (sube_kodu, ftirsip, fatirs_no, cari_kodu, tarih, tipi) values"
        " (0, '2', 'A1', '320001', '2026-01-10', 2), (0, '1', 'S1', '120001', '2026-02-01', 2),"
        " (0, '2', 'N1', '320001', '2026-02-02', 2), (0, '1', 'N2', '120001', '2026-02-03', 2)");
    // The tests name these movements by their keys, 900001 to 900006. The amount of a line is m *
    // f, such as 2 * 30 = 60 for 900005.
    Run("insert into tblsthar (inckeyno, sube_kodu, depo_kodu, stok_kodu, sthar_htur, sthar_ftirsip, sthar_aciklama,"
        " fisno, sthar_tarih, sthar_gckod, sthar_gcmik, sthar_nf, sthar_bf)"
        " select 900000 + n, 0, 1, kod, 'J', tip, cari, no, '2026-02-01', g, m, f, f from (values"
        " (1, 'MAL-LAMBA', '2', '320001', 'A1', 'G', 4, 60), (2, 'MAL-KOLTUK', '2', '320001', 'A1', 'G', 4, 20),"
        " (3, 'MAL-KOLTUK', '1', '120001', 'S1', 'C', 2, 50), (4, 'HIZ-NAK', '2', '320001', 'N1', 'G', 1, 100.01),"
        " (5, 'HIZ-NAK', '2', '320001', 'N1', 'G', 2, 30), (6, 'HIZ-NAK', '1', '120001', 'N2', 'C', 1, 50))"
        " v(n, kod, tip, cari, no, g, m, f)");
    Run("update tblparam set maldagalisenteg = 'E', maldagsatisenteg = 'E', maldagsatiskontokod = '3',"
        " maldagsatgelirkod = '1', alis_hes_det = 'E', satis_hes_det = 'E'");
    // The update counts only once the settings held in memory are read again.
    NeededSession().ParamDoldur();
    RefreshParamQuery(PRM_GENEL);
}

// Builds an unsaved voucher that spreads amount of one expense over the given movements. The
// expense needs something left, since DagitilabilirMasraflar does not list it otherwise. The
// movements come in the order of DagitimHareketleri, not in that of the keys given here, which
// matters to tests that use an index. The number asked for is 1; Save takes the next free one if
// that is in use.
static TMaliyetFisMas Voucher(int expense, double amount, std::initializer_list<int> movements, TDagitimTipi kind)
{
    TMaliyetFisMas voucher;
    voucher.FisNo = "000000000000001";
    voucher.Tarih = QDate(2026, 2, 5).startOfDay();
    voucher.AccountIntegration = true;
    voucher.ModulChoice = "Maliyet Dağıtım";
    voucher.Masraflar = DagitilabilirMasraflar(mdatOther, {Sql("M.STHAR_INCKEYNO = %1", expense)});
    CHECK(voucher.Masraflar.size() == 1);
    TMaliyetFisTra& cost = voucher.Masraflar.at(0);
    // Replaces the amount that the list offers, which is all that is left of the expense.
    cost.Tutar = amount;
    cost.DagitimTipi = kind;
    QStringList keys;
    for (const int movement : movements)
        keys += QString::number(movement);
    cost.Hareketler = DagitimHareketleri({"H.STHAR_INCKEYNO In (" + keys.join(',') + ")"});
    Dagit(cost, kind);
    return voucher;
}

// The ledger lines whose key names the voucher, as account and signed amount, in their order. What
// leaves one account arrives on others, so the amounts add up to zero. Without lines string_agg
// gives null, which the tests expect as an empty text.
static QString PostedLines(const QString& number)
{
    return "select string_agg(heskod || ' ' || tutar::float, ', ' order by sira) from tblmuhagec"
           " where kayittipi = 1 and entegrefkey like '%BN:"
        + number + "%'";
}

// 60 of 100.01 are spread, then the rest, of which 40.02 would be too much. Each account gets whole cents.
static void BoughtForPurchases()
{
    // Amounts of 80 and 240 share the 60 as 15 and 45. For a piece that is 15 / 4 = 3.75 on top of
    // 20 for a chair, and 45 / 4 = 11.25 on top of 60 for a lamp.
    TMaliyetFisMas first = Voucher(900004, 60, {900001, 900002}, dtTutar);
    // the latest movement stands first: 4 chairs for 80, then 4 lamps for 240
    ExpectNear("share of the chairs", first.Masraflar[0].Hareketler[0].Tutar(), 15);
    first.Save();
    CHECK(first.FisNo == u"000000000000001" && first.InckeyNo > 0);
    Expect("price of a piece",
        "select string_agg(sthar_nf::float::text, ' ' order by inckeyno) from stharekmaliyet"
        " where fisno = 'A1'",
        "71.25 23.75");
    Expect("posted", PostedLines(first.FisNo), "760-92 -60, 153-91 15, 153-01-001 45");

    // 100.01 - 60 leaves 40.01, one cent less than this voucher wants. By quantity, 4 pieces
    // against 4, each movement gets 20.01.
    TMaliyetFisMas second = Voucher(900004, 40.02, {900001, 900002}, dtMiktar);
    CHECK(second.Masraflar[0].DagitilanMasraf == 60);
    CHECK(DagitilabilirMasraflar(mdatOther, {"M.STHAR_INCKEYNO = 900004"}).at(0).Tutar == 40.01);
    Refused("masrafın kalan tutarından büyük", [&] { second.Save(); });
    // A refused Save leaves the number and the shares as they were, so that the voucher can be
    // corrected and saved again.
    CHECK(second.FisNo == u"000000000000001" && second.Masraflar[0].Hareketler[0].Tutar() == 20.01);
    second.Masraflar[0].Tutar = 40.01;
    // A copy of the cost that has no movements. The refusal has to name the invoice and the stock,
    // so that the user finds the cost.
    second.Masraflar.push_back(second.Masraflar[0]);
    second.Masraflar[1].Hareketler.clear();
    Refused("N1 HIZ-NAK", [&] { second.Save(); });
    second.Masraflar.pop_back();
    // The cost is 40.01 by now, but the shares are still 20.01 + 20.01 = 40.02.
    Refused("eşit değil", [&] { second.Save(); });
    // Without its sign this share would fit, as 20 + 20.01 = 40.01. With it the sum is 0.01, which
    // has to be refused.
    second.Masraflar[0].Hareketler[0].SetTutar(-20);
    Refused("eşit değil", [&] { second.Save(); });
    // Spread anew, each movement gets 20.005. The ledger takes whole cents, so one account gets 20
    // and the other 20.01, which makes 40.01 again.
    Dagit(second.Masraflar[0], dtMiktar);
    second.Save();
    CHECK(second.FisNo == u"000000000000002");
    Expect("half a cent", PostedLines(second.FisNo), "760-92 -40.01, 153-91 20, 153-01-001 20.01");
    CHECK(DagitilabilirMasraflar(mdatOther, {"M.STHAR_INCKEYNO = 900004"}).empty());
    const auto vouchers = BelgeyeAitDagitimFisleri("N1", afAFat, "320001");
    CHECK(vouchers.size() == 2 && vouchers[1].FisNo == u"000000000000002");
}

// A cost of a purchase lowers what a sale brings, and goes to the account that the settings choose. The reverse too.
static void AcrossSides()
{
    // All 60 go to the 2 chairs that were sold for 50 each, so a chair brings 50 - 60 / 2 = 20.
    TMaliyetFisMas sale = Voucher(900005, 60, {900003}, dtMiktar);
    const auto choose = [](const char* account) {
        Database().run("update tblparam set maldagsatiskontokod = $1", {std::string(account)});
        RefreshParamQuery(PRM_GENEL);
    };
    // With '0' the settings lead to no account for the sold chairs. Save has to undo what it wrote
    // before it found that out.
    choose("0");
    Refused("gereken hesap yok", [&] { sale.Save(); });
    Expect("nothing is left of it", "select count(*) from tblhizmetmaliyetfistra where stharinckeyno = 900005", "0");
    choose("3");
    sale.Save();
    Expect("the chair brings less", "select sthar_nf::float::text from stharekmaliyet where inckeyno = 900003", "20");
    Expect("posted", PostedLines(sale.FisNo), "760-92 -60, 740-91 60");
    TMaliyetFisMas read;
    CHECK(read.ReadByFisNo(sale.FisNo) && read.Masraflar.size() == 1);
    ExpectNear("read back without its sign", read.Masraflar[0].Hareketler.at(0).Tutar(), 60);

    TMaliyetFisMas income = Voucher(900006, 50, {900001, 900003}, dtTutar);
    CHECK(income.Masraflar[0].Hareketler[0].StharIncKeyNo == 900003);
    // The sold chairs stay in the voucher but get nothing, so all 50 go to the lamps. The table
    // holds the amount of one piece, signed by its effect on the price: -50 / 4 = -12.5. Reading
    // turns that back into 50.
    income.Masraflar[0].Hareketler[0].DagitimYapilacak = false;
    Dagit(income.Masraflar[0], dtTutar);
    income.Save();
    Expect("lamps cost less",
        "select tutar::float::text from tblhizmetmaliyetstharfistra order by inckeyno desc limit 1", "-12.5");
    Expect("posted", PostedLines(income.FisNo), "602-92 50, 153-01-001 -50");
    CHECK(read.ReadByFisNo(income.FisNo) && !read.Masraflar[0].Hareketler[0].DagitimYapilacak);
    ExpectNear("the other one", read.Masraflar[0].Hareketler.at(1).Tutar(), 50);
    income.DeleteByFisNo(income.FisNo);
    // A copy of the voucher that was just deleted. The one saved next gets the same number but is
    // another voucher, so deleting through this copy has to be refused and must not hit the new
    // one.
    const TMaliyetFisMas shown = income;
    income.Save();  // another one under the number that is free again
    CHECK(income.FisNo == shown.FisNo);
    Refused("bulunamadı", [&] { TMaliyetFisMas(shown).DeleteByFisNo(shown.FisNo); });
    // Later tests spread the expenses 900005 and 900006 again, so both are given back here.
    income.DeleteByFisNo(income.FisNo);
    sale.DeleteByFisNo(sale.FisNo);
}

// 1 of 4 lamps came back, or all of them: every kind reads back the shares that were saved.
static void Returns()
{
    // 56 are spread over 4 chairs and what is left of 4 lamps. The lamps get 56 * 3 / 7 = 24 by
    // quantity, 56 * 6 / 30 = 11.2 by weight and 56 * 48 / 128 = 21 by amount. gained is that
    // share over all 4 lamps bought, not over the 3 left: 24 / 4 = 6. base is the quantity for the
    // weight too, and the amount for dtTutar.
    const struct {
        const char* what;
        TDagitimTipi kind;
        double lamps, amount;  // what is left of them
        double share, base;
        const char* gained;
    } cases[] = {{"by quantity", dtMiktar, 3, 240, 24, 3, "6"}, {"by weight", dtMiktarXAgirlik, 3, 240, 11.2, 3, "2.8"},
        {"by amount", dtTutar, 4, 48, 21, 48, "5.25"}, {"all came back", dtMiktar, 0, 240, 0, 0, "0"}};
    for (const auto& c : cases) {
        TMaliyetFisMas voucher = Voucher(900005, 56, {900002, 900001}, c.kind);
        TMaliyetFisTra& cost = voucher.Masraflar[0];
        // The return is played by changing the voucher's own copy of the movement; no returned
        // goods are booked.
        TMaliyetFisSthar* lamps = cost.FindByStharIncKeyNo(900001);
        lamps->HizmetSthar.StharMiktar1 = c.lamps;
        lamps->HizmetSthar.StharNetTut = c.amount;
        cost.IadeLIFO = true;
        Dagit(cost, c.kind);
        voucher.Save();
        // the other vouchers spread (45 + 20.005) / 4 over each lamp
        Expect(c.what, "select round(ekmaliyet - 16.25125, 9)::float::text from stharekmaliyet where inckeyno = 900001",
            c.gained);
        TMaliyetFisMas read;
        CHECK(read.ReadByFisNo(voucher.FisNo));
        // The tables know of no return here, so IadeLIFO and the base can come back only if they
        // were saved with the share.
        lamps = read.Masraflar.at(0).FindByStharIncKeyNo(900001);
        ExpectNear(c.what, lamps->Tutar(), c.share);
        CHECK(lamps->IadeLIFO && lamps->DagitimaEsasTutMik == c.base);
        read.DeleteByFisNo(voucher.FisNo);
    }
}

static void TypedCost()
{
    Run("insert into hizmetmaliyetdagitimanahtar (inckeyno, kod, c_yedek1) values (77, 'SERBEST', 'S')");
    // 8 over 2 chairs and 4 lamps is 8 / 6 = 1.3333 for a piece, the figure that both stored lines
    // show below, with opposite signs.
    TMaliyetFisMas voucher = Voucher(900005, 8, {900003, 900001}, dtMiktar);
    voucher.FisNo = "AB";
    TMaliyetFisTra& cost = voucher.Masraflar[0];
    // With no movement behind it, the cost is known only by the kind and number of document typed
    // here. Save accepts that only together with a free key of distribution.
    cost.StharIncKeyNo = 0;
    cost.HizmetSthar = {};
    cost.SerbestBelgeTipi = dtSatis;
    cost.SerbestBelgeNo = "X9";
    Refused("serbest bir dağıtım anahtarı", [&] { voucher.Save(); });
    voucher.DagitimId = 77;
    voucher.SerbestDagitim = true;
    voucher.Save();
    // AB is taken as the beginning of the number, and the counter fills it up to 15 characters.
    CHECK(voucher.FisNo == u"AB0000000000001");
    Expect("not posted", PostedLines(voucher.FisNo), "");
    TMaliyetFisMas read;
    CHECK(read.ReadByFisNo(voucher.FisNo) && read.SerbestDagitim && read.Masraflar[0].SerbestBelgeTipi == dtSatis);
    CHECK(read.Masraflar[0].SerbestBelgeNo == u"X9" && read.Masraflar[0].SiraNo == 1);
    // 2 chairs were sold, 4 lamps bought: a cost of sales raises the one and lowers the other
    Expect("signs",
        "select string_agg(h.tutar::numeric(9, 4)::text, ' ' order by h.inckeyno) from tblhizmetmaliyetstharfistra h"
        " join tblhizmetmaliyetfistra m on m.inckeyno = h.masinckeyno where s_yedek1 = 'X9'",
        "1.3333 -1.3333");
}

// Goods and freight were posted to one account: there is nothing to move. Sales have theirs, too.
static void OneAccountForAll()
{
    // 'H' puts all goods on one account for purchases and one for sales, instead of the accounts
    // of the stock's group.
    const auto choose = [](const char* byCard) {
        Database().run("update tblparam set alis_hes_det = $1, satis_hes_det = $1, alis_hes_kod = '153-77',"
                       " sat_hes_kod2 = '610-77'",
            {std::string(byCard)});
        NeededSession().ParamDoldur();
        RefreshParamQuery(PRM_GENEL);
    };
    Run("insert into tblsthar (inckeyno, sube_kodu, depo_kodu, stok_kodu, sthar_htur, sthar_ftirsip, sthar_aciklama,"
        " fisno, sthar_tarih, sthar_gckod, sthar_gcmik, sthar_nf, sthar_bf) values"
        " (900008, 0, 1, 'HIZ-NAK', 'J', '2', '320001', 'N1', '2026-02-01', 'G', 1, 90, 90)");
    choose("H");
    // Freight and goods both stand on 153-77 now, so moving 60 from one to the other would change
    // nothing in the ledger. The sale below has an account of its own, and there 30 do move.
    TMaliyetFisMas purchases = Voucher(900008, 60, {900001, 900002}, dtTutar);
    purchases.Save();
    Expect("nothing moves", PostedLines(purchases.FisNo), "");
    TMaliyetFisMas sales = Voucher(900008, 30, {900003}, dtMiktar);
    sales.Save();
    Expect("to the company's account", PostedLines(sales.FisNo), "153-77 -30, 610-77 30");
    sales.DeleteByFisNo(sales.FisNo);
    purchases.DeleteByFisNo(purchases.FisNo);
    // The tests that follow expect the accounts of the groups again.
    choose("E");
}

// What was posted is taken back, also when nothing would be posted today.
static void TakenBack()
{
    // Purchase costs are not posted from here on, until PostedExpenses turns this on again.
    // InvoiceOfExpense relies on it.
    Run("update tblparam set maldagalisenteg = 'H'");
    RefreshParamQuery(PRM_GENEL);
    TMaliyetFisMas voucher;
    // A number that does not exist gives false and an empty voucher, not an exception.
    CHECK(!voucher.ReadByFisNo("000000000000009") && voucher.FisNo.isEmpty());
    CHECK(voucher.ReadByFisNo("000000000000001"));
    voucher.DeleteByFisNo("000000000000001");
    Expect("postings", PostedLines("000000000000001"), "");
    Expect("rows",
        "select count(*) from tblhizmetmaliyetstharfistra where masinckeyno not in"
        " (select inckeyno from tblhizmetmaliyetfistra)",
        "0");
    Refused("bulunamadı", [&] { voucher.DeleteByFisNo("000000000000001"); });
    // 40.01 are spread by the second voucher
    Expect("to be spread again",
        "select dagitilanmasraf::float::text from hizmetmasrafsthar where sthar_inckeyno = 900004", "40.01");
}

static void TwoAtOnce()
{
    // Each fits into the 50 of the expense by itself, but 50 + 30 = 80 do not. Whichever comes
    // second has to see what the first one spread.
    TMaliyetFisMas vouchers[] = {Voucher(900006, 50, {900003}, dtMiktar), Voucher(900006, 30, {900003}, dtMiktar)};
    std::atomic<int> saved = 0;
    const auto save = [&](TMaliyetFisMas* voucher, std::unique_ptr<TBasisClass> session) {
        const SessionScope inForce(session.get());
        // Only a refusal is expected. Another exception would leave the thread and end the
        // program.
        try {
            voucher->Save();
            saved++;
        } catch (const EKorvanWarning&) {
        }
    };
    {
        // The sessions are made here, on the thread that has one in force, and each worker puts
        // its own in force. Both threads are joined at the end of the block, so saved is final
        // when it is checked.
        const std::jthread one(save, &vouchers[0], NeededSession().ForWorker()),
            other(save, &vouchers[1], NeededSession().ForWorker());
    }
    CHECK(saved == 1);
}

// The locks that others wait for because the asking connection holds them; it has to be run on
// that connection. It completes a select of a count, to see that somebody waits, or of the pid, to
// end the one that waits.
#define WAITS_FOR_ME " from pg_locks where not granted and pg_backend_pid() = any(pg_blocking_pids(pid))"

// Another user's work on the invoice of the expenses 900004 and 900005, which a voucher waits for meanwhile.
static void WhileInvoiceIsHeld(auto save, auto meanwhile)
{
    // The update locks the invoice's row until commit. save works on another connection and has to
    // come to that lock, since the loop below ends only when somebody waits. What meanwhile writes
    // with Run belongs to this transaction, so save sees it only after the commit. The thread is
    // joined when the function returns, so a caller can look at the outcome at once.
    db::Transaction correction(Database());
    Run("update tblfatuirs set surum = 2 where fatirs_no = 'N1'");
    std::jthread saving(
        [&](std::unique_ptr<TBasisClass> session) {
            const SessionScope inForce(session.get());
            save();
        },
        NeededSession().ForWorker());
    while (Value("select count(*)" WAITS_FOR_ME) == "0")
        std::this_thread::yield();
    meanwhile();
    correction.commit();
}

static void ExpenseCorrectedMeanwhile()
{
    TMaliyetFisMas voucher = Voucher(900005, 60, {900001}, dtMiktar);
    // At 15 the 2 pieces cost 30, half of what was listed when the voucher was made. Save can
    // notice that only by reading the expense again after its wait.
    WhileInvoiceIsHeld([&] { Refused("kalan tutarından büyük", [&] { voucher.Save(); }); },
        [] { Run("update tblsthar set sthar_nf = 15 where inckeyno = 900005"); });
    Run("update tblsthar set sthar_nf = 30 where inckeyno = 900005");
    // listed when it was a line of other goods, which have other accounts
    voucher.Masraflar[0].Hareketler[0].HizmetSthar.StSabitStokKodu = "MAL-KOLTUK";
    Refused("başka bir kullanıcı değiştirmiş", [&] { voucher.Save(); });
}

// Nothing of the voucher arrives, and it can be saved again as it is.
static void ConnectionLost()
{
    TMaliyetFisMas voucher = Voucher(900005, 60, {900001}, dtMiktar);
    const QString vouchers = "select count(*) from tblhizmetmaliyetfismas", before = Value(vouchers);
    bool lost = false;
    WhileInvoiceIsHeld(
        [&] {
            try {
                voucher.Save();
            } catch (const EKorDataBaseError&) {
                // Caught on the worker, because an exception must not leave its thread.
                lost = true;
            }
        },
        [] { Run("select pg_terminate_backend(pid)" WAITS_FOR_ME); });
    // The key has to be 0, as for a voucher that was never saved. The same object is then saved on
    // this thread's own connection, which was not ended.
    CHECK(lost && voucher.InckeyNo == 0);
    Expect("all or nothing", vouchers, before);
    voucher.Save();
    TMaliyetFisMas read;
    CHECK(read.ReadByFisNo(voucher.FisNo));
    ExpectNear("saved again", read.Masraflar.at(0).KalemlerToplamDagitilacakTutari(), 60);
}

// An invoice of a service keeps what was spread of it, and stays as long as the voucher does.
static void InvoiceOfExpense()
{
    // The sample stock gets a code like that of the freight, in both tables, so that its line on
    // an invoice is listed as an expense.
    Run("update tblstsabit set stok_kodu = 'HIZ-001' where stok_kodu = 'STK-004'");
    Run("update tblstsabitek set stok_kodu = 'HIZ-001' where stok_kodu = 'STK-004'");
    const char* number = "A00000000000077";
    {
        TSampleDocument made(afAFat);
        made.Head(number, "120002");
        made.Line("HIZ-001", 1, 90);
        made.Line("STK-001", 3, 10);
        CHECK(made.Save() || made.Tell());
    }
    const auto keyOf = [&](const char* stock) {
        return Value(Sql("select inckeyno from sthar where fisno = %1 and stok_kodu = %2", number, stock)).toInt();
    };
    TMaliyetFisMas voucher = Voucher(keyOf("HIZ-001"), 90, {keyOf("STK-001")}, dtMiktar);
    voucher.Save();
    Expect("costs of purchases are not posted any more", PostedLines(voucher.FisNo), "");
    const QString share =
        "select (sthar_gcmik * ekmaliyet)::float::text from stharekmaliyet where fisno = 'A00000000000077'"
        " and stok_kodu = 'STK-001'";
    {
        TSampleDocument again(afAFat);
        CHECK(again.Load(number));
        again.fat.FGnlKalemler.GetKalem(1)->STra_GCMIK = 5;
        CHECK(again.Save() || again.Tell());
        Expect("kept", share, "90");
    }
    // Loads the invoice anew, tries the deed and gives the reason if it fails, be it the
    // document's own message or that of an exception. An empty text means that it went through.
    const auto refusal = [&](auto deed) {
        TSampleDocument document(afAFat);
        CHECK(document.Load(number));
        try {
            return deed(document) ? QString() : document.errors.HataMesajiGetir();
        } catch (const std::exception& error) {
            return QString(error.what());
        }
    };
    const auto cancelled = [](TSampleDocument& invoice) {
        return invoice.fat.Iptal(nullptr, true, false, true, fiDefault);
    };
    CHECK(refusal(cancelled).contains(voucher.FisNo));
    for (const int line : {0, 1})
        CHECK(refusal([&](TSampleDocument& invoice) {
            return invoice.fat.FGnlKalemler.KalemSil(line) && invoice.Save();
        }).contains(voucher.FisNo));
    Expect("still there", share, "90");
    voucher.DeleteByFisNo(voucher.FisNo);
    CHECK(refusal(cancelled).isEmpty());
}

// What the invoice posted of a service is what can be spread, and it leaves the account on which it stands.
static void PostedExpenses()
{
    // With 20 % VAT on the service, a price of 120 that includes it is 100 without it.
    Run("update tblstsabit set alis_kdv_kodu = 20 where stok_kodu = 'HIZ-001'");
    Run("update tblparam set maldagalisenteg = 'E'");
    RefreshParamQuery(PRM_GENEL);
    const char* const own = "770-01-010";
    // left is what the list has to offer for spreading. With everything combined: 120 / 1.2 = 100,
    // less 10 % is 90, less 5 % of that is 85.5.
    const struct {
        const char* what;
        double price, discount, ofAll;
        bool withVat, ownAccount;
        double left;
    } cases[] = {
        {"plain", 100, 0, 0, false, false, 100},
        {"20 % VAT in the price", 120, 0, 0, true, false, 100},
        {"less 10 %", 100, 10, 0, false, false, 90},
        {"less 10 % of 100 and 5 % of all, VAT in the price", 120, 10, 5, true, false, 85.5},
        {"on an account of its own", 100, 0, 0, false, true, 100},
    };
    for (int count = 0; const auto& c : cases) {
        const QString number = QString("B%1").arg(++count, 14, 10, QChar('0'));
        // With 'E' the account given on the line is posted; with 'H' the line keeps it, but
        // 153-01-001 is posted.
        Run(c.ownAccount ? "update tblafatuprm set c_yedek1 = 'E'" : "update tblafatuprm set c_yedek1 = 'H'");
        RefreshFatParams();
        TSampleDocument made(afAFat);
        made.Head(qPrintable(number), "120002");
        made.fat.Ust.KDV_Dahilmi = c.withVat;
        made.fat.Ust.Gen_Isk[1].Oran = c.ofAll;
        made.Line("HIZ-001", 1, c.price, c.discount);
        made.fat.FGnlKalemler.GetKalem(0)->MuhasebeKodu = own;  // kept also where the company does not use it
        CHECK(made.Save() || made.Tell());
        Run("update tblafatuprm set c_yedek1 = 'H'");  // what is set today tells nothing of that invoice
        RefreshFatParams();
        const int expense = Value(Sql("select inckeyno from sthar where fisno = %1", number)).toInt();
        const auto costs = DagitilabilirMasraflar(mdatOther, {Sql("M.STHAR_INCKEYNO = %1", expense)});
        CHECK(costs.size() == 1);
        ExpectNear(c.what, costs.at(0).Tutar, c.left);
        // One cent more is refused and the exact amount is accepted, so the rest is right to the
        // cent.
        TMaliyetFisMas voucher = Voucher(expense, c.left + 0.01, {900002}, dtMiktar);
        Refused("masrafın kalan tutarından büyük", [&] { voucher.Save(); });
        voucher = Voucher(expense, c.left, {900002}, dtMiktar);
        voucher.Save();
        Expect(c.what, PostedLines(voucher.FisNo),
            QString("%1 -%2, 153-91 %2").arg(c.ownAccount ? own : "153-01-001").arg(c.left));
        CHECK(DagitilabilirMasraflar(mdatOther, {Sql("M.STHAR_INCKEYNO = %1", expense)}).empty());
    }
}

// Shares needs no database. The others build on each other and have to keep this order: Returns
// counts on both vouchers of BoughtForPurchases, TakenBack deletes the first of them, and
// ConnectionLost uses up the expense 900005 for good.
int main()
{
    Shares();
    const db::TestDatabase database;
    const auto session = LogIn({"demo", "demo"}, database.login());
    const SessionScope inForce(session.get());
    Prepare();
    BoughtForPurchases();
    AcrossSides();
    Returns();
    TypedCost();
    OneAccountForAll();
    TakenBack();
    TwoAtOnce();
    ExpenseCorrectedMeanwhile();
    ConnectionLost();
    InvoiceOfExpense();
    PostedExpenses();
    return failures;
}
