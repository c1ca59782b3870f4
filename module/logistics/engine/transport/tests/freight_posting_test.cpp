// What the cost of a transport leaves in documents, accounts and ledger, and that all of it can be taken back.
#include "module/banking/engine/vouchers/whole_voucher.h"
#include "module/banking/rules/accounts/cash_movement.h"
#include "module/core/format/dates.h"
#include "module/core/plugins/services.h"
#include "module/core/session/login.h"
#include "module/core/session/tests/as_program.h"
#include "module/core/session/worker_thread.h"
#include "module/core/settings/tests/stored_rows.h"
#include "module/costing/rules/stockcost/stock_costs.h"
#include "module/invoice/posting/tests/sample_document.h"
#include "module/logistics/engine/transport/freight_posting.h"
#include "module/logistics/engine/transport/transport_confirmation.h"
#include "platform/base/errors.h"
#include "platform/base/dataset.h"
#include "platform/database/schema_files.h"
#include "platform/database/test_database.h"
#include "platform/system/suite_libraries.h"

using enum TDagitimTip;

// Set by main before the first test, for the tests that open a TestCase for every pass of their
// loop.
static const db::TestDatabase* company;

// Freight rows have kind E and no STHAR_FTIRSIP, which sets them apart from the stock lines of
// documents. A foreign amount of 0 is turned into null and so does not show in the text.
static QString Costs()
{
    return Rows("fisno, stok_kodu, trim_scale(sthar_nf), trim_scale(nullif(sthar_dovfiat, 0)), sthar_aciklama",
        "tblsthar where sthar_htur='E' and sthar_ftirsip is null", "inckeyno");
}
// Lines posted at once are read from TBLMUHFIS, where the side is a column, so credits are negated
// here. Lines that still wait are in TBLMUHAGEC with their sign already in the amount. Both give
// debits as positive, so one expected text can serve for either.
static QString Ledger(bool atOnce)
{
    return atOnce ? Rows("hes_kod, trim_scale(case ba when '1' then tutar else -tutar end)", "tblmuhfis", "sira")
                  : Rows("heskod, trim_scale(tutar)", "tblmuhagec where kayittipi not in (3,5)", "sira");
}
// Whole rows are compared as text and sorted by that text, so a change in any column shows while
// the physical order of rows does not matter. Of the accounts only the debit and credit totals
// count, and TBLMUHAGEC is seen through the filter in Ledger.
static QString Everything()
{
    QString all;
    for (const char* table : {"tblkasa", "tbldekomas", "tbldekotra", "tblcahar", "tblsthar", "tblmuhfis"})
        all += '|' + Rows("t::text", QString(table) + " t", "t::text");
    return all + Ledger(false) + Rows("trim_scale(cm_borct), trim_scale(cm_alact)", "tblcasabit", "cari_kod");
}

// Two documents travel: 10 lamps at 5 and 20 chairs at 1 weigh 10 and 20, 35 bottles at 2 weigh 70. Another customer's
// waybill has the first one's number.
static void Begin()
{
    // The weights add up to 100, so a cost of 1000 splits into 100, 200 and 700. The amounts are
    // 50, 20 and 70. The line of 99 pieces belongs to the waybill that is not linked, and would
    // distort every share if documents were matched by number alone. Of the withholding codes 624
    // is complete, 625 has no account and 626 a denominator of 0; Refused needs the last two.
    Set(R"(
        update tblstsabit set birim_agirlik = case stok_kodu when 'STK-003' then 2 else 1 end;
        insert into tblfatuirs (sube_kodu, ftirsip, fatirs_no, cari_kodu, tarih, pla_kodu) values
            (0, '3', 'I1', '120001', '2026-05-04', null), (0, '3', 'I1', '120002', '2026-05-04', null),
            (0, '1', 'F1', '120002', '2026-05-04', 'ALI');
        insert into tblsthar (sube_kodu, sthar_ftirsip, fisno, sthar_aciklama, stok_kodu, sthar_gckod, sthar_gcmik, sthar_bf, sira) values
            (0, '3', 'I1', '120001', 'STK-001', 'C', 10, 5, 1), (0, '3', 'I1', '120001', 'STK-002', 'C', 20, 1, 2),
            (0, '3', 'I1', '120002', 'STK-001', 'C', 99, 9, 1), (0, '1', 'F1', '120002', 'STK-003', 'C', 35, 2, 1);
        insert into tblnakliye (sube_kodu, nakliyeno) values (0, 'N1');
        insert into tblnakliyebelgelink (sube_kodu, nakliyeno, belgetipi, belgeno, cari_kod) values
            (0, 'N1', '3', 'I1', '120001'), (0, 'N1', '1', 'F1', '120002');
        insert into tbltevkifatkod (ozelkod, sube_kodu, isletme_kodu, alis_hesap_kodu, pay, payda) values
            ('624', -1, -1, '360-01-001', 2, 10), ('625', -1, -1, null, 2, 10), ('626', -1, -1, '360-01-001', 2, 0))");
}

// The distribution stays by amount and the currency local unless the caller changes them
// afterwards.
static void Fill(TNakliyeBaseEntegrasyon& posting, double cost)
{
    posting.FisNo = "N1";
    posting.Tarih = DateOf(2026, 5, 4);
    posting.GirisCikis = 'C';
    posting.Tutar = cost;
    posting.Caption = "Nakliye";
}

// Of the VAT of 20 percent, code 624 withholds 2 parts in 10. A cost of 1000 has 200 of VAT, 40 of
// it withheld, and leaves 1160 for the carrier. The cost is given twice, as the total and as the
// first part, so a test that adds a part must raise Tutar too.
static std::unique_ptr<TDekontEntegrasyon> Voucher(double cost)
{
    auto posting = std::make_unique<TDekontEntegrasyon>();
    Fill(*posting, cost);
    posting->DagitimTip = dtMiktar;
    posting->CariKod = "320001";
    posting->KDVOran = 20;
    posting->Hesapkodu = "191-01-020";
    posting->VadeTarihi = DateOf(2026, 6, 3);
    posting->Maliyetler[0] = {.Tutar = cost, .TevKod = "624"};
    return posting;
}

// Both steps share one transaction. A warning from either leaves before the commit, and Refused
// checks that nothing stays behind.
static void Post(TNakliyeBaseEntegrasyon& posting)
{
    db::Transaction transaction(Database());
    posting.PrepareData();
    posting.DoEntegrasyon();
    transaction.commit();
}

static void PaidInCash()
{
    // The expected shares are in the order of bottles, lamps, chairs: document kind 1 sorts before
    // kind 3, although Begin inserts the bottles last.
    const struct {
        TDagitimTip by;
        double cost;
        const char *first, *second, *third;
        bool atOnce = false;
    } cases[] = {
        {dtMiktar, 1000, "700", "100", "200"},
        {dtTutar, 1000, "500", "357.14", "142.86"},  // amounts of 70, 50 and 20
        {dtAdet, 1000, "333.34", "333.33", "333.33", true},
    };
    for (const auto& each : cases) {
        const db::TestCase undone(*company);
        Begin();
        Set(QString("update tblparam set muhenteg=%1, muhcevrimici=%1").arg(int(each.atOnce)).toStdString());
        // Taken after the sample data and the setting are in place, so the comparison at the end
        // covers just the posting and its removal.
        const QString before = Everything();
        TKasaEntegrasyon posting;
        Fill(posting, each.cost);
        posting.DagitimTip = each.by;
        posting.KasaKod = "00";
        Post(posting);
        SAME(Costs(),
            QString("N1 STK-003 %1 Nakliye Maliyeti(F1); N1 STK-001 %2 Nakliye Maliyeti(I1); N1 STK-002 %3 Nakliye "
                    "Maliyeti(I1)")
                .arg(each.first, each.second, each.third));
        // The credit of the cash register appears as a line of its own only in TBLMUHFIS; the
        // waiting lines show the goods alone.
        SAME(Ledger(each.atOnce),
            QString("153-01-001 %1; 153-01-001 %2; 153-01-001 %3").arg(each.first, each.second, each.third)
                + (each.atOnce ? "; 100-01-001 -1000" : ""));
        SAME(
            Rows("ksmas_kod, fisno, io, tip, trim_scale(tutar), aciklama", "tblkasa"), "00 N1 C F 1000 Nakliye Gideri");

        const CachedRows cash(
            Database().run("select sira from tblkasa where entegrefkey=$1", {posting.EntegRefKey.toStdString()}));
        CHECK(KasaHareketSil(cash.Integer("SIRA")).IsDeleted);
        // The test removes the stock costs itself. The filter spares the goods, whose rows carry
        // the numbers of their documents, I1 and F1.
        Database().run("delete from tblsthar where fisno='N1'");
        SAME(Everything(), before);
    }
}

static void OwedToTheCarrier()
{
    for (const char* atOnce : {"0", "1"}) {
        const db::TestCase undone(*company);
        Begin();
        Set(QString("update tblparam set muhenteg=%1, muhcevrimici=%1").arg(atOnce).toStdString());
        const QString before = Everything();
        const auto posting = Voucher(1000);
        // VAT is 20 percent of the whole 1100.05, which is 220.01, but the withholding is 2 tenths
        // of the 200 that belong to the first part. The carrier gets 1100.05 + 220.01 - 40 =
        // 1280.06, and both sides of the voucher come to 1320.06.
        posting->Tutar = 1100.05;  // with an extra cost of 100.05, of which nothing is withheld
        posting->Maliyetler[1] = {.Tutar = 100.05};
        Post(*posting);
        // By weight 770.035, 110.005 and 220.01, which leaves -0.01; 220.01 of VAT less 40 withheld.
        SAME(Rows("sira_no, c_m, kod, b_a, trim_scale(tutar), genel_kdv, aciklama4", "tbldekotra", "sira_no"),
            "1 M 153-01-001 B 770.03 G Nakliye Gideri ( 320001 F1 ) ; 2 M 153-01-001 B 110.01 G Nakliye Gideri ( "
            "320001 "
            "I1 ) ; 3 M 153-01-001 B 220.01 G Nakliye Gideri ( 320001 I1 ) ; 101 M 191-01-020 B 220.01 K Nakliye "
            "Gideri; 102 C 320001 A 1280.06 C Nakliye Gideri; 103 M 360-01-001 A 40 F Nakliye Gideri");
        SAME(Ledger(*atOnce == '1'),
            "320-01-001 -1280.06; 153-01-001 770.03; 153-01-001 110.01; 153-01-001 220.01; 191-01-020 220.01; "
            "360-01-001 -40");
        // The salesperson is that of F1; the waybill I1 has none, and a blank value is passed
        // over.
        SAME(Rows("cari_kod, trim_scale(alacak), vade_tarihi::date, belge_no, plasiyer_kodu, ent_ref_key", "tblcahar"),
            "320001 1280.06 2026-06-03 N1 ALI 11$00000FT0000000100051C320001");
        SAME(Costs(),
            "N1 STK-003 770.03 Nakliye Maliyeti(F1); N1 STK-001 110.01 Nakliye Maliyeti(I1); N1 STK-002 220.01 Nakliye "
            "Maliyeti(I1)");

        // DekontNo is known once PrepareData has run, so the voucher can be deleted by its number.
        CHECK(DekontSil("FT", QString::number(posting->DekontNo), "Nakliye").IsDeleted);
        Database().run("delete from tblsthar where fisno='N1'");
        SAME(Everything(), before);
    }
}

// Ten pieces at 10 go to another branch, and their freight with them. That branch has a transport of the same number.
static void ToAnotherBranch()
{
    AddBranch();
    // The old links go, so D1 is the one document left and its single line bears all of the
    // freight. The transfer has an outgoing row in branch 0 and an incoming one in branch 1,
    // warehouse 4. The row of 7 is the other branch's own freight under the number N1, and it has
    // to survive everything below.
    Set(R"(
        delete from tblnakliyebelgelink;
        insert into tblfatuirs (sube_kodu, ftirsip, fatirs_no, cari_kodu, tarih, gelsube_kodu, gitsube_kodu) values
            (0, '8', 'D1', '120001', '2026-05-04', 1, 0);
        insert into tblsthar (sube_kodu, depo_kodu, i_yedek8, sthar_ftirsip, sthar_bgtip, fisno, sthar_aciklama, stok_kodu, sthar_gckod, sthar_htur,
            sthar_gcmik, sthar_nf, sthar_bf, sthar_tarih) values
            (0, 1, 4, '8', 'I', 'D1', '120001', 'STK-002', 'C', 'B', 10, 10, 10, '2026-05-04'),
            (1, 4, 1, '9', 'I', 'D1', '120002', 'STK-002', 'G', 'B', 10, 10, 10, '2026-05-04');
        insert into tblsthar (sube_kodu, fisno, sthar_htur, sthar_gckod, stok_kodu, sthar_nf) values (1, 'N1', 'E', 'G', 'STK-003', 7);
        insert into tblnakliyebelgelink (sube_kodu, nakliyeno, belgetipi, belgeno, cari_kod) values (0, 'N1', '8', 'D1', '120001'))");
    const QString before = Costs();
    const auto posting = Voucher(50);
    Post(*posting);
    const auto freight = [] {
        return Rows("sube_kodu, depo_kodu, sthar_gckod, trim_scale(sthar_nf)", "tblsthar where sthar_ftirsip is null",
            "inckeyno");
    };
    // The freight of 50 lies where the goods arrived, in branch 1 and warehouse 4, and goes in
    // rather than out.
    SAME(freight(), "1 G 7; 1 4 G 50");
    // Moves the freight back to the sending branch and warehouse, as an outgoing row without
    // I_YEDEK8. The schema script then has to find it and restore exactly the row that the posting
    // writes now.
    Set("update tblsthar set sube_kodu = 0, depo_kodu = 1, sthar_gckod = 'C', i_yedek8 = null where sthar_nf = 50");
    RunAsProgram(QString::fromStdString(db::ReadSchemaFile(db::SchemaFolder() + "company/9_what_transfers_cost.sql")));
    SAME(freight(), "1 G 7; 1 4 G 50");  // as an earlier version had posted it
    {
        // The cost is asked for as branch 1 sees it, and the scope ends before the transport is
        // taken back from the branch that posted it.
        const BranchScope there(1);
        // Ten pieces at 10 make 100, and the freight of 50 brings them to 150, or 15 apiece. The 7
        // belongs to another stock and does not count.
        CHECK(TStockCosts({.stock = "STK-002"}).Cost(TCostMethod::Moving, {2026, 6, 1}).price == 15);
    }
    // The caller of a posting stores its key in the transport's row. No caller does so here, so
    // the test writes it before asking for the transport to be taken back.
    Set("update tblnakliye set entegrefkey = '" + posting->EntegRefKey.toStdString() + '\'');
    db::Transaction taken(Database());
    TakeBackTransport("N1", "Nakliye");
    taken.commit();
    // Equal texts mean that the 50 is gone and the other branch's 7 is still there.
    SAME(Costs(), before);
}

static void InDollars()
{
    const auto posting = Voucher(4000);
    posting->DovizTipi = 1;
    posting->DovizTutar = 100.01;
    posting->Kur = 40;
    posting->Maliyetler[0].DovTutar = 100.01;
    Post(*posting);
    // 70.007, 10.001 and 20.002; VAT 20.002, of which 4.0004 are withheld
    SAME(Rows("trim_scale(dovtut), dovtip", "tbldekotra", "sira_no"), "70.01 1; 10 1; 20 1; 20 1; 116.01 1; 4 1");
    // Local and foreign amounts are worked out side by side, not converted from each other: 4000 +
    // 800 - 160 = 4640, and 100.01 + 20 - 4 = 116.01. Dividing 4640 by the rate of 40 would give
    // 116 and lose the cent.
    SAME(Rows("trim_scale(alacak), trim_scale(doviz_tutar), doviz_turu", "tblcahar"), "4640 116.01 1");
}

// The cash waits, and so do its ledger lines. Nobody has to approve what was taken back.
static void WaitsForApproval()
{
    // Stands in for the approval plug-in. It offers path P only for the cash table, the expected
    // program and an amount of 1000, so a posting that asks with a half-filled row gets no path
    // and the test fails. The plus turns the lambda into a plain function pointer.
    RegisterExport(
        "IsAkis", "PathGoster",
        +[](TBasisClass&, TProgramNo program, const QString& table, TDataSet& row, bool, TPathWish) -> QString {
            return program.module == 6 && program.program == 2 && table == "KASA"
                    && row.FieldByName("TUTAR").AsFloat() == 1000
                ? "P"
                : "";
        });
    Database().run("insert into tblworkpathtra (pathkodu, sira, kullanicino) values ('P', 1, 1), ('P', 2, 2)");
    Set("update tblparam set deskhubvarmi='E'");
    TKasaEntegrasyon posting;
    Fill(posting, 1000);
    posting.KasaKod = "00";
    // Has to come before Post, which opens the transaction. PaidInCash leaves this call out, and
    // its cash does not wait.
    posting.AskApprovalPath();
    Post(posting);
    const QString waiting = "tblworkflowtra w join tblkasa k on k.onaynum=w.onaynumarasi where w.durumu='B'";
    SAME(Rows("w.pathkodu, w.kullanicino, k.onaytipi", waiting), "P 1 I");  // who began it passes it on
    // One waiting ledger line for each of the three stock lines, all under the approval number of
    // the cash row.
    SAME(Rows("n.onaytipi, n.n",
             "(select onaytipi, count(*) n from tblmuhagec where kayittipi=1 and onaynum=(select max(onaynum) from "
             "tblkasa) group by 1) n"),
        "I 3");
    const CachedRows cash(Database().run("select sira from tblkasa"));
    CHECK(KasaHareketSil(cash.Integer("SIRA")).IsDeleted);
    // Deleting the cash row must close its approval as well, so no step may still be in state B.
    SAME(Rows("durumu", "tblworkflowtra where durumu='B'"), "");
}

static void MoreThanAHundredLines()
{
    // Adds 199 lines to F1, which with the three from Begin makes 202. The goods then run past
    // 100, the point after which VAT, carrier and withholding are numbered in a short voucher, and
    // those three have to move on to 203 and beyond.
    Database().run("insert into tblsthar (sube_kodu, sthar_ftirsip, fisno, sthar_aciklama, stok_kodu, sthar_gckod, "
                   "sthar_gcmik, sthar_bf, sira) select 0, '1', 'F1', '120002', 'STK-001', 'C', 1, 1, n from "
                   "generate_series(2, 200) n");
    const auto posting = Voucher(0.5);  // a quarter of a cent for most lines
    posting->DagitimTip = dtAdet;
    Post(*posting);
    SAME(Rows("sira_no, genel_kdv", "tbldekotra where genel_kdv<>'G'"), "203 K; 204 C; 205 F");
    // Most shares round to 0, yet each line is still written and the sum stays exactly 0.5.
    SAME(Rows("n, s, m",
             "(select count(*) n, trim_scale(sum(tutar)) s, trim_scale(min(tutar)) m from tbldekotra where "
             "genel_kdv='G') t"),
        "202 0.5 0");
}

static void Refused()
{
    // A case spoils either the stored data, through change, or the posting itself, through wish.
    // The reason is only the beginning of the expected message, as some messages go on with
    // details.
    const struct {
        const char *change, *reason;
        std::function<void(TDekontEntegrasyon&)> wish = {};
    } cases[] = {
        {"delete from tblnakliyebelgelink", "Nakliyeye bağlı belge yok."},
        {"delete from tblfatuirs", "Nakliyeye bağlı belgeler bulunamadı."},
        {"delete from tblsthar", "Nakliyeye bağlı belgelerin stok hareketi yok."},
        {"update tblstsabit set birim_agirlik=0", "Maliyetin dağıtılacağı kalemlerin toplamı sıfır."},
        {"update tblstsabit set muh_detaykodu=9 where stok_kodu='STK-002'",
            "Gider hesabı tanımlı olmayan stoklar: STK-002"},
        {"", "KDV'nin muhasebe hesabını girin.", [](auto& posting) { posting.Hesapkodu.clear(); }},
        {"", "Tevkifat kodunun alış hesabı yok: 625", [](auto& posting) { posting.Maliyetler[0].TevKod = "625"; }},
        {"", "Tevkifat kodunun paydası yok: 626", [](auto& posting) { posting.Maliyetler[0].TevKod = "626"; }},
        {"update tblcasabit set m_kod=null where cari_kod='320001'", "Nakliyecinin muhasebe hesabı tanımlı değil:"},
    };
    for (const auto& each : cases) {
        const db::TestCase undone(*company);
        if (*each.change)
            Database().run(each.change);
        // Taken after the spoiling change, so that only traces of the refused posting can make a
        // difference.
        const QString before = Everything();
        const auto posting = Voucher(1000);
        if (each.wish)
            each.wish(*posting);
        QString reason;
        try {
            Post(*posting);
        } catch (const EKorvanWarning& refusal) {
            reason = refusal.what();
        }
        // If nothing was raised, the reason is empty and fails here too. The comma keeps the
        // message and the count under the one condition.
        if (!reason.startsWith(each.reason))
            std::printf("%s: %s\n", each.reason, qPrintable(reason)), failures++;
        SAME(Everything(), before);
    }
}

// A voucher is found by its number, a payment by its key. The payment must be the only row with
// that key, so two payments that were given the same one would count as a failure.
static int DeletePosting(const TNakliyeBaseEntegrasyon& posted)
{
    if (const auto* voucher = dynamic_cast<const TDekontEntegrasyon*>(&posted))
        return DekontSil("FT", QString::number(voucher->DekontNo), "Nakliye").IsDeleted;
    const CachedRows cash(
        Database().run("select sira from tblkasa where entegrefkey=$1", {posted.EntegRefKey.toStdString()}));
    return cash.RowCount() == 1 && KasaHareketSil(cash.Integer("SIRA")).IsDeleted;
}

// Distributed by amount, as Fill leaves the default.
static std::unique_ptr<TNakliyeBaseEntegrasyon> Payment(double cost)
{
    auto posting = std::make_unique<TKasaEntegrasyon>();
    Fill(*posting, cost);
    posting->KasaKod = "00";
    return posting;
}

// Taken back and paid again within the same second: whatever the ledger keeps of the first payment is not in its way.
static void PaidAgainAtOnce()
{
    // Each tuple holds MUHENTEG, MUHCEVRIMICI and MUHTERSKAYIT, so the rounds cover both ledger
    // tables, with and without the last setting.
    for (const auto& [vouchers, atOnce, reversed] : {std::tuple{0, 0, 0}, {1, 0, 0}, {1, 1, 0}, {1, 0, 1}, {1, 1, 1}}) {
        const db::TestCase undone(*company);
        Set(QString("update tblparam set muhenteg=%1, muhcevrimici=%2, muhterskayit=%3")
                .arg(vouchers)
                .arg(atOnce)
                .arg(reversed)
                .toStdString());
        std::unique_ptr<TNakliyeBaseEntegrasyon> posted;
        for (int again = 0; again < 4; again++) {
            auto posting = Payment(100);
            db::Transaction transaction(Database());
            posting->PrepareData();
            // The old posting goes between the two steps, since PrepareData takes the locks that
            // must precede those of the deletion. In the first round there is nothing to delete.
            CHECK(!posted || DeletePosting(*posted));
            posting->DoEntegrasyon();
            transaction.commit();
            // Kept until the next round, which needs its key to delete it.
            posted = std::move(posting);
        }
        SAME(Rows("trim_scale(tutar)", "tblkasa"), "100");
        // Adds up both ledger tables, so lines of an earlier payment may stay as long as they
        // cancel out. Four rounds must leave 100, not 400. With a plain union, equal lines would
        // merge and hide a double posting.
        SAME(Rows("trim_scale(s)",
                 "(select sum(tutar) s from (select tutar from tblmuhagec where kayittipi in (1,2) and heskod like"
                 " '153%' union all select case ba when '1' then tutar else -tutar end from tblmuhfis where hes_kod"
                 " like '153%') l) t"),
            "100");
    }
}

// Three users post their transports again and again, into ledger vouchers that they share.
static void Together(const std::function<std::unique_ptr<TNakliyeBaseEntegrasyon>()>& begin)
{
    // Each thread has a transport of its own, so they get in each other's way only through shared
    // ledger vouchers and other common rows. A deadlock or a failed deletion counts as a failure.
    // The counter is atomic because all threads add to it.
    std::vector<std::unique_ptr<TCoreThread>> users;
    std::atomic<int> failed = 0;
    for (const char* transport : {"N1", "N2", "N3"})
        users.push_back(std::make_unique<TCoreThread>([&failed, &begin, transport] {
            try {
                std::unique_ptr<TNakliyeBaseEntegrasyon> posted;
                for (int again = 0; again < 8; again++) {
                    auto posting = begin();
                    posting->FisNo = transport;
                    db::Transaction transaction(Database());
                    // Same order as in PaidAgainAtOnce: prepare, delete the previous posting, post
                    // anew, all in one transaction.
                    posting->PrepareData();
                    if (posted && !DeletePosting(*posted))
                        failed++;
                    posting->DoEntegrasyon();
                    transaction.commit();
                    posted = std::move(posting);
                }
            } catch (const std::exception& error) {
                // An exception ends the remaining rounds of this user; the others carry on.
                std::printf("%s: %s\n", transport, error.what());
                failed++;
            }
        }));
    // The threads use this function's locals by reference, so it must not return before they are
    // done.
    for (const auto& user : users)
        user->Wait();
    CHECK(failed == 0);
}

static void SeveralUsers()
{
    Set("update tblparam set muhenteg=1, muhcevrimici=1");
    Set("update tblmuhaprm set gunbazaktarim='E'");
    // Every transport needs goods, or PrepareData refuses it. N2 gets the waybill of the other
    // customer, N3 takes over F1, and N1 keeps its own I1.
    Database().run("insert into tblnakliyebelgelink (sube_kodu, nakliyeno, belgetipi, belgeno, cari_kod)"
                   " values (0, 'N2', '3', 'I1', '120002')");
    Database().run("update tblnakliyebelgelink set nakliyeno='N3' where belgeno='F1'");
    const QString sides = "(select ba, trim_scale(sum(tutar)) s from tblmuhfis group by ba) t";
    Together([] { return Payment(100); });
    // After eight rounds each transport has a single payment left, and the ledger holds 300 on
    // either side.
    SAME(Rows("fisno, trim_scale(tutar)", "tblkasa", "fisno"), "N1 100; N2 100; N3 100");
    SAME(Rows("ba, s", sides, "ba"), "1 300; 2 300");
    Together([] { return Voucher(100); });
    // 100 with 20 of VAT, of which 4 are withheld; beside the payments
    SAME(Rows("belge_no, trim_scale(alacak)", "tblcahar", "belge_no"), "N1 116; N2 116; N3 116");
    // Each voucher adds 120 to both sides: 100 of cost and 20 of VAT against 116 for the carrier
    // and 4 withheld. With the 300 of the payments, which stay, that makes 660.
    SAME(Rows("ba, s", sides, "ba"), "1 660; 2 660");
}

int main()
{
    const db::TestDatabase database;
    // The tests reach the database through this pointer, so it is set before the first of them
    // runs.
    company = &database;
    const auto session = LogIn({"demo", "demo"}, database.login());
    const SessionScope inForce(session.get());
    PaidInCash();
    OwedToTheCarrier();
    // The first two tests call Begin inside their own TestCase. From here on the sample data is
    // laid down once and shared by all the remaining tests.
    Begin();
    for (const auto test : {InDollars, ToAnotherBranch, MoreThanAHundredLines, WaitsForApproval}) {
        const db::TestCase undone(database);
        test();
    }
    Refused();
    PaidAgainAtOnce();
    // Runs last and without a TestCase, because it changes settings and links that the other tests
    // rely on.
    SeveralUsers();
    // The count of failures is the exit status, so 0 means that every check held.
    return failures;
}
