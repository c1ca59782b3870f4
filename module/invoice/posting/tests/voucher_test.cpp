// Vouchers made at once: numbered, balanced in both currencies, corrected in place, reversed, shared, and gone without
// a trace.
#include "module/core/format/dates.h"
#include "module/core/session/login.h"
#include "module/core/settings/param_rows.h"
#include "module/core/settings/special_params.h"
#include "module/invoice/posting/ledger/provider_factory.h"
#include "module/invoice/posting/tests/sample_document.h"
#include "module/invoice/posting/ledger/voucher_balance.h"
#include "module/invoice/posting/ledger/voucher_log.h"
#include "platform/base/errors.h"
#include "platform/base/tests/refusals.h"
#include "platform/database/test_database.h"

// Posts small sets of ledger lines and compares the vouchers that come of them, line by line, with
// what is expected. Settings puts the company into a known state, Line makes one entry, Post takes
// back the posting of an old key and then adds new lines, and Rows reads the vouchers and checks
// that they balance. A posting is known by its key, which a correction or a cancellation names.
// The tests share one session, while each runs in a db::TestCase of its own, so each loads its
// parameters before its first posting.
static const QString key = "011000000000000001120001", other = "011000000000000002120001";

static void Settings(const QString& company, const QString& ledger = {})
{
    TXQuery q;
    // These three are reset by each call, and company may override them since it comes after;
    // other columns, those of tblmuhaprm included, keep what an earlier call wrote.
    q.Execute("update tblparam set muhenteg=1, muhcevrimici=1, muhterskayit=0");
    if (!company.isEmpty())
        q.Execute("update tblparam set " + company);
    if (!ledger.isEmpty())
        q.Execute("update tblmuhaprm set " + ledger);
    CurrentSession()->ParamDoldur();
    ForgetParamQueries();
}

static Enteg_rec Line(
    const char* account, double amount, const QString& of = key, int day = 5, const char* source = "CB")
{
    Enteg_rec line;
    // The source decides the side: with CB a positive amount stands under A and a negative one
    // under B, with CA and DD it is the other way round. So 100 on 600-01-001 from CB is read back
    // as '600 A 100'.
    line.MGecDK = source;
    line.Kod = account;
    line.Tutar = amount;
    line.Tarih = line.EvrakTarihi = DateOf(2026, 3, day);
    line.EntegrefKey = of;
    line.KayitTipi = 1;
    line.Belge_Tipi = "Fatura";
    line.Odeme_Turu = "Nakit";
    line.Doviz_Tipi = 1;
    line.DovTut = std::fabs(amount) / 40;
    return line;
}

static QString Post(const std::vector<Enteg_rec>& lines, const QString& replaced = {})
{
    const auto provider = createARProvider();
    // The old posting is handed over before the new lines, so that they can go into the voucher
    // that is there. With no lines at all this is a cancellation.
    if (!replaced.isEmpty())
        provider->ProcessOldRecord(replaced);
    for (const Enteg_rec& line : lines)
        provider->AddToAccList(line);
    provider->ProcessNewRecord("0");
    return provider->GetFisNo();
}
static QString Sale(double amount, const QString& of = key, int day = 5, const QString& replaced = {})
{
    return Post({Line("600-01-001", amount, of, day), Line("120-01-001", -amount, of, day)}, replaced);
}

static void Rows(const char* what, const char* expected)
{
    // Gives for example '01/2 120 B 100': the last two digits of the voucher, the line, the first
    // three of the account, the side and the amount; T marks a reversal. The order is by date
    // first, so voucher 04 of day 6 comes before 03 of day 31.
    Expect(what,
        "select coalesce(string_agg(right(fisno,2)||'/'||sira||' '||left(hes_kod,3)||case ba when '1' then ' B ' else "
        "' A ' end||trim_scale(tutar)||case kayitsekli when 'T' then ' T' else '' end, ', ' order by tarih, fisno, "
        "sira),'') from tblmuhfis",
        expected);
    Expect("headers without lines, lines without headers, documents",
        "select (select count(*) from tblmuhmas m where not exists (select from tblmuhfis f where f.fisno=m.mas_fisno "
        "and f.ay_kodu=m.ay_kodu))"
        "||' '||(select count(*) from tblmuhfis f where not exists (select from tblmuhmas m where f.fisno=m.mas_fisno "
        "and f.ay_kodu=m.ay_kodu))||' '||((select count(*) from tblmuhfis)-(select count(*) from tblmuhfisek))",
        "0 0 0");
    Expect("vouchers that do not balance",
        "select count(*) from (select 1 from tblmuhfis group by ay_kodu, fisno having sum(case ba when '1' then tutar "
        "else -tutar end)<>0 or sum(case ba when '1' then doviztut else -doviztut end)<>0) v",
        "0");
}

static void OwnVouchers()
{
    Settings({});
    const auto before = Tables();
    CHECK(Sale(100) == "000000000000001" && Sale(50, other) == "000000000000002"
        && Sale(70, "012X", 31) == "000000000000003");
    Rows(
        "three postings", "01/1 600 A 100, 01/2 120 B 100, 02/1 600 A 50, 02/2 120 B 50, 03/1 600 A 70, 03/2 120 B 70");
    Expect("header", "select fistip||masacik1||kayityapankul from tblmuhmas where mas_fisno='000000000000001'",
        "MSatış faturası fişiDEMO");
    Expect("document",
        "select belge_tipi||belge_no||s_yedek1 from tblmuhfisek where muhsira=1 and muhfisno='000000000000001'",
        "Fatura000000000000001Nakit");

    TXQuery q;
    // Two fields are changed by hand, to show that a correction on the same day keeps what the
    // header held.
    q.Execute("update tblmuhmas set masacik2='elle', res_yevm_no=7 where mas_fisno='000000000000001'");
    CHECK(Sale(80, key, 5, key) == "000000000000001");  // corrected: the voucher stays what it was
    Expect("the header came back", "select masacik2||res_yevm_no from tblmuhmas where mas_fisno='000000000000001'",
        "elle7");
    Expect("who wrote it",
        "select distinct kayityapankul||duzeltmeyapankul from tblmuhfis where fisno='000000000000001'", "DEMODEMO");
    // Voucher 1 held nothing else and goes, yet its number is not given out again: the next one is
    // 4.
    CHECK(Sale(80, key, 6, key) == "000000000000004");  // another day, another voucher
    Rows("corrected", "02/1 600 A 50, 02/2 120 B 50, 04/1 600 A 80, 04/2 120 B 80, 03/1 600 A 70, 03/2 120 B 70");
    for (const QString& posted : {key, other, QString("012X")})
        Post({}, posted);
    CHECK(Tables() == before);
}

// A posting that waits for new lines stands until they come, or for the end; rows for later vouchers wait for nothing.
static void MakesRoom()
{
    for (const bool atOnce : {true, false}) {
        Settings({});
        Sale(100);
        // The sale is posted under the same settings in both rounds; the change comes after it, so
        // that just the taking back differs. With muhcevrimici=1 the old voucher stands until
        // Finish, with 0 it is gone once ProcessOldRecord returns.
        Settings(atOnce ? "muhcevrimici=1" : "muhcevrimici=0");
        const auto provider = createARProvider({.LinesFollow = true});
        provider->ProcessOldRecord(key);
        Rows("taken back", atOnce ? "01/1 600 A 100, 01/2 120 B 100" : "");
        provider->Finish();
        Rows("finished", "");
    }
}

static void Reversed()
{
    Settings("muhterskayit=1");
    Sale(100);
    Sale(80, key, 5, key);
    Rows("corrected",
        "01/1 600 A 100, 01/2 120 B 100, 01/3 600 B 100 T, 01/4 120 A 100 T, 01/5 600 A 80, 01/6 120 B 80");
    Post({}, key);  // only what still stands is reversed, and once
    Post({}, key);
    Rows("cancelled",
        "01/1 600 A 100, 01/2 120 B 100, 01/3 600 B 100 T, 01/4 120 A 100 T, 01/5 600 A 80, 01/6 120 B 80, 01/7 600 B "
        "80 T, 01/8 120 A 80 T");
}

// Reversed today, in a voucher of its own: so also a month that was handed in gets its answer.
static void ReversedApart()
{
    Settings("muhterskayit=1");
    WriteSetting("MUH", "TERSKAYITAYRIFIS", "1");
    for (const double amount : {100, 80}) {
        std::vector<Enteg_rec> lines = {Line("600-01-001", amount), Line("120-01-001", -amount)};
        for (Enteg_rec& line : lines)
            line.Tarih = DateOf(2020, 3, 5);
        Post(lines, key);
    }
    TXQuery q;
    q.Execute("insert into tblbformmas (sira, edefterbelgekontrol) values (1, 'E')");
    // Marks March 2020 as handed in; the cancellation below still goes through, because its lines
    // are dated today. Numbers begin again in the other month, which is why 01 and 02 appear
    // twice.
    q.Execute("insert into korvan.tbledefter (sirket, isletme_kodu, sube_kodu, yil_kodu, ay_kodu) values ('"
        + CurrentSession()->State().DatabaseName + "', 1, 0, 2020, 3)");
    ForgetParamQueries();
    Post({}, key);
    Rows("apart",
        "01/1 600 A 100, 01/2 120 B 100, 02/1 600 A 80, 02/2 120 B 80, 01/1 600 B 100 T, 01/2 120 A 100 T, 02/1 600 B "
        "80 T, 02/2 120 A 80 T");
    Expect("dated today",
        "select count(*) from tblmuhfis where kayitsekli='T' and tarih::date=current_date and ay_kodu=extract(month "
        "from tarih)",
        "4");
    q.Execute("delete from tblbformmas");
    ForgetParamQueries();
    RemoveSetting("MUH", "TERSKAYITAYRIFIS");
}

static void SharedVouchers()
{
    Settings({}, "gunbazaktarim='E', gunbazfisno='E'");
    // The number is put together from five digits for the branch, month and day, and a counter of
    // six: 00000 0305 000001. The second sale of day 5 joins the first, day 6 has its own voucher.
    CHECK(Sale(100) == "000000305000001" && Sale(50, other) == "000000305000001"
        && Sale(70, "013", 6) == "000000306000001");
    CHECK(Post({Line("153-01-001", 10, "014", 5, "CA"), Line("320-01-001", -10, "014", 5, "CA")}) == "000000305000002");
    Rows("by day and kind",
        "01/1 600 A 100, 01/2 120 B 100, 01/3 600 A 50, 01/4 120 B 50, 02/1 153 B 10, 02/2 320 A 10, 01/1 600 A 70, "
        "01/2 120 B 70");
    // New lines go to the end and the others keep their numbers: 1 and 2 are taken out, 5 and 6
    // added, and 3 and 4 stand until other is cancelled.
    CHECK(Sale(20, key, 5, key) == "000000305000001");
    Post({}, other);
    Rows("others stay", "01/5 600 A 20, 01/6 120 B 20, 02/1 153 B 10, 02/2 320 A 10, 01/1 600 A 70, 01/2 120 B 70");
}

// One voucher of a day for each user, kind of operation and branch, where the company wants it.
static void SharedByTheirLikes()
{
    Settings({}, "gunbazaktarim='E', kulbazaktarim='E'");
    Sale(100);
    {
        const auto clerk = LogIn({"memur", "memur"}, CurrentSession()->Login());
        const SessionScope inForce(clerk.get());
        // also what another user had posted
        CHECK(Sale(50, other) == "000000000000002" && Sale(80, key, 5, key) == "000000000000002");
    }
    Rows("by user", "02/1 600 A 50, 02/2 120 B 50, 02/3 600 A 80, 02/4 120 B 80");
    // Voucher 1 went when the clerk corrected its sale, so the first user gets a new one, with the
    // next number.
    CHECK(Sale(70, "013") == "000000000000003");

    // gunbazaktarim is still E from the call before, so vouchers are now shared by day and RefKod.
    Settings({}, "kulbazaktarim='H', islemtipibazaktarim='E'");
    const auto typed = [](const char* type, const QString& of, const QString& replaced = {}) {
        std::vector<Enteg_rec> lines = {Line("600-01-001", 1, of, 6), Line("120-01-001", -1, of, 6)};
        for (Enteg_rec& line : lines)
            line.RefKod = type;
        return Post(lines, replaced);
    };
    const QString invoices = typed("SF", "014");
    // SI does not join SF, a second SF does, and 015, typed again as SF, moves over to the voucher
    // of the invoices.
    CHECK(typed("SI", "015") != invoices && typed("SF", "016") == invoices && typed("SF", "015", "015") == invoices);

    Settings({}, "islemtipibazaktarim='H', yedek3='E', gunbazfisno='E'");
    // The first five digits are the branch: 00003 0307 000001 for 3, 00000 0307 000001 for 0. The
    // third round finds the voucher of branch 3 again and joins it.
    for (const auto& [branch, number] :
        {std::pair("3", "000030307000001"), {"0", "000000307000001"}, {"3", "000030307000001"}}) {
        const auto provider = createARProvider();
        for (const Enteg_rec& line : {Line("600-01-001", 1, "017", 7), Line("120-01-001", -1, "017", 7)})
            provider->AddToAccList(line);
        provider->ProcessNewRecord(branch);
        Expect("by branch", "select '" + provider->GetFisNo() + "'", number);
    }
}

// Somebody looked through a voucher of a day and marked it: later lines go to the next one.
static void ClosedVouchers()
{
    WriteSetting("MUHASEBE", "DOGRUDANAKTARIMDENETLE", "1");
    TXQuery q;
    for (const bool reversed : {false, true}) {
        // Without a commit the round is undone at its end, and the next one counts from voucher 1
        // again.
        const db::Transaction undone(NeededSession().Connection());
        Settings(reversed ? "muhterskayit=1" : "", "gunbazaktarim='E'");
        Sale(100);
        Sale(50, other);
        q.Execute("update tblmuhmas set yedek7='E'");
        CHECK(Sale(80, key, 5, key) == "000000000000002" && Sale(70, "013") == "000000000000002");
        // Without reversal the corrected lines are taken out of the marked voucher and its others
        // keep their numbers 3 and 4; with it the marked voucher stays whole and even the
        // reversing lines go to 02.
        Rows("marked",
            reversed ? "01/1 600 A 100, 01/2 120 B 100, 01/3 600 A 50, 01/4 120 B 50, 02/1 600 B 100 T, 02/2 120 A 100 "
                       "T, 02/3 600 A 80, 02/4 120 B 80, 02/5 600 A 70, 02/6 120 B 70"
                     : "01/3 600 A 50, 01/4 120 B 50, 02/1 600 A 80, 02/2 120 B 80, 02/3 600 A 70, 02/4 120 B 70");
    }
    RemoveSetting("MUHASEBE", "DOGRUDANAKTARIMDENETLE");
}

static void InvoicesOfSomeDays()
{
    WriteSetting("MUHASEBE", "EDEFTERFATURAAYNIFIS", "10;2");
    for (const char* days : {"gunbazaktarim='H'", "gunbazaktarim='E'"}) {  // other postings may have vouchers of a day
        const db::Transaction undone(NeededSession().Connection());
        Settings({}, days);
        // Days 21 and 30 must share a voucher while 25 and 20 get one each. C++ does not fix which
        // sale of the comparison runs first, and it need not, as both must give the same number.
        CHECK(Sale(1, "0111", 21) == Sale(2, "0112", 30) && Sale(3, "0113", 25) == "000000000000002"
            && Sale(4, "0114", 20) == "000000000000003");
    }
    RemoveSetting("MUHASEBE", "EDEFTERFATURAAYNIFIS");
}

// Material that was bought for 1,000 and is worth 1,250 today, and goods for 200 that are worth 180, leave the
// warehouse.
static void InflationAccounting()
{
    TXQuery q;
    q.Execute("insert into tblmuplan (hesap_kodu, hs_adi, agm, calis_bag, enf_fark_heskod) values ('150-01-001', "
              "'Hammadde', 'M', 'H', '150-99-001'),"
              " ('150-99-001', 'Hammadde enflasyon farkı', 'M', 'F', null), ('740-01-001', 'Üretim', 'M', 'H', null)");
    q.Execute("insert into tblstokhesdeg values ('150-01-001')");
    // The last case differs from the first in its key and in what is expected: for that document
    // no lines are made for the difference, and neither are they with dovizli_muhasebe=0.
    const struct {
        const char *key, *settings, *lines;
    } cases[] = {{"0120260300000AMBARMUH", "dovizli_muhasebe=1, yedek8='H'",
                     "740-01-001 B 1000, 740-01-001 B 250, 150-01-001 A 1000, 150-99-001 A 250, 770-01-010 B 200, "
                     "770-01-010 A 20, 153-01-001 A 200, 153-01-001 B 20"},
        {"0120260300000AMBARMUH",
            "dovizli_muhasebe=1, yedek8='E'",  // the account of the stock keeps its own difference
            "740-01-001 B 1000, 740-01-001 B 250, 150-01-001 A 1000, 150-01-001 A 250, 770-01-010 B 200, 770-01-010 A "
            "20, 153-01-001 A 200, 153-01-001 B 20"},
        {"0120260300000AMBARMUH", "dovizli_muhasebe=0, yedek8='H'",
            "740-01-001 B 1000, 150-01-001 A 1000, 770-01-010 B 200, 153-01-001 A 200"},
        {"011A000000000000001", "dovizli_muhasebe=1, yedek8='H'",
            "740-01-001 B 1000, 150-01-001 A 1000, 770-01-010 B 200, 153-01-001 A 200"}};
    for (const auto& c : cases) {
        const db::Transaction undone(NeededSession().Connection());
        Settings({}, c.settings);
        std::vector<Enteg_rec> lines = {Line("740-01-001", 1000, c.key, 31, "DD"),
            Line("150-01-001", -1000, c.key, 31, "DD"), Line("770-01-010", 200, c.key, 31, "DD"),
            Line("153-01-001", -200, c.key, 31, "DD")};
        for (size_t i = 0; i < lines.size(); i++) {
            lines[i].Doviz_Tipi = 0;
            // DovTut carries the worth of today: 1250 against 1000 adds 250 on the same sides, 180
            // against 200 gives 20 on the opposite ones.
            lines[i].DovTut = i < 2 ? 1250 : 180;
        }
        Post(lines);
        Expect(c.settings,
            "select string_agg(hes_kod||case ba when '1' then ' B ' else ' A ' end||trim_scale(tutar), ', ' order by "
            "sira) from tblmuhfis",
            c.lines);
        Expect("balance in all currencies",
            "select sum(s*tutar)=0 and sum(s*doviztut)=0 and sum(s*firmadovtut)=0 from (select *, case ba when '1' "
            "then 1 else -1 end s from tblmuhfis) l",
            "t");
    }
}

static void Refusals()
{
    Settings({});
    // 100 - 99.9 leaves 0.10 open, and the refusal must name it with a decimal comma.
    CHECK(Refusal([] { Post({Line("600-01-001", 100), Line("120-01-001", -99.9)}); }).contains("0,10"));
    Sale(100);
    TXQuery q;
    q.Execute("insert into tblbformmas (sira, edefterbelgekontrol) values (1, 'E')");
    q.Execute("insert into korvan.tbledefter (sirket, isletme_kodu, sube_kodu, yil_kodu, ay_kodu) values ('"
        + CurrentSession()->State().DatabaseName + "', 1, 0, 2026, 3)");
    ForgetParamQueries();
    // In a month that was handed in, a new posting is refused and so is a correction, and the
    // refusal must leave the old voucher standing.
    for (const QString& replaced : {QString(), key})
        CHECK(Refusal([&] { Sale(5, key, 5, replaced); }).contains("03.2026"));
    Rows("as it was", "01/1 600 A 100, 01/2 120 B 100");
    q.Execute("delete from tblbformmas");
    Enteg_rec waiting = Line("600-01-001", 1);
    waiting.OnayNum = 4;
    ForgetParamQueries();
    CHECK(Refusal([&] { Post({waiting}); }).contains("Onay bekleyen"));
}

// Rows from before the company's vouchers were made at once go with the document that they belong to; deleted vouchers
// are kept for the archive.
static void Switched()
{
    TXQuery q;
    // The sale that follows leaves just rows in tblmuhagec, which the correction has to find and
    // take away under the new setting.
    q.Execute("update tblparam set muhenteg=0");
    CurrentSession()->ParamDoldur();
    Sale(100);
    Settings({});
    Sale(80, key, 5, key);
    Expect("rows", "select string_agg(distinct kayittipi::text,' ') from tblmuhagec", "3");
    Rows("voucher", "01/1 600 A 80, 01/2 120 B 80");

    q.Execute("insert into silinenkayitlarparam values (1, 'E')");
    q.Execute("insert into silinenkayitlar_belgetipi values (12, 4, 'E')");
    {
        db::Transaction saved(NeededSession().Connection());
        Sale(70, key, 5, key);  // the voucher stays
        saved.commit();
    }
    {
        db::Transaction undone(NeededSession().Connection());
        Post({}, key);
    }
    Expect("nothing deleted", "select count(*) from silinenkayitlar", "0");
    Post({}, key);
    // Reads as month 3, voucher 000000000000001, year 2026, type M and the two totals of 70.
    Expect("deleted", "select key1||key2||key3||infocolumn2||infocolumn4||infocolumn5 from silinenkayitlar",
        "30000000000000012026M7070");
    // The record is kept as bytes. Zero bytes are struck out by way of hex so that it can be
    // matched as plain text, and the backslash keeps LIKE from taking the underscore for any
    // character.
    Expect("whole",
        "select (convert_from(decode(replace(encode(silinen_kayit,'hex'),'00',''),'hex'),'latin1') like "
        "'%\"HES\\_KOD\":\"600-01-001\"%')::text from silinenkayitlar",
        "true");

    Settings("muhterskayit=1");  // reversed in a voucher of its own; then both are deleted
    WriteSetting("MUH", "TERSKAYITAYRIFIS", "1");
    Sale(60);
    Post({}, key);
    RemoveSetting("MUH", "TERSKAYITAYRIFIS");
    Settings({});
    Expect("two vouchers", "select count(*) from tblmuhmas", "2");
    Post({}, key);
    // The voucher and its reversal have separate keys, so two records are expected, and both come
    // to 60 on either side.
    Expect("both are kept",
        "select count(*)||' '||count(distinct key1||key2||key3) from silinenkayitlar where infocolumn4='60' and "
        "infocolumn5='60'",
        "2 2");

    q.Execute("insert into tblmuhmas (yil_kodu, ay_kodu, mas_fisno, sube_kodu) values (2026, 3, 'O''1', 0)");
    CHECK(ReadVoucherForLog({2026, 3, "O'1"}, "true"));  // numbered by hand
}

// The ledger's own program made vouchers of the rows before the company changed its way.
static void MadeOfRows()
{
    TXQuery q;
    for (const char* way : {"muhterskayit=0", "muhterskayit=1"}) {
        const db::Transaction undone(NeededSession().Connection());
        Settings("muhenteg=0");
        Sale(100);
        // The voucher is written by SQL from the rows of the sale: positive ones become ba '2',
        // the others '1', with abs(tutar) as the amount.
        q.Execute(
            "insert into tblmuhmas (yil_kodu, ay_kodu, mas_fisno, sube_kodu) values (2026, 3, '000000000000001', 0)");
        q.Execute("insert into tblmuhfis (yil_kodu, ay_kodu, fisno, sira, sube_kodu, hes_kod, tarih, ba, tutar, "
                  "doviztut, entegrefkey, mgecdk)"
                  " select 2026, 3, '000000000000001', row_number() over (order by sira), 0, heskod, tarih, case when "
                  "tutar>0 then '2' else '1' end, abs(tutar), dovtut, entegrefkey, mgecdk from tblmuhagec");
        q.Execute("insert into tblmuhfisek (muhyil_kodu, muhay_kodu, muhfisno, muhsira, sube_kodu) select yil_kodu, "
                  "ay_kodu, fisno, sira, sube_kodu from tblmuhfis");
        Settings(way);
        Sale(80, key, 5, key);
        // A second correction has to take back what the first left, and not the older rows again:
        // with reversal that gives ten lines, three postings and two reversals of two lines each.
        Sale(70, key, 5, key);
        Rows(way,
            QString(way).endsWith('0')
                ? "01/1 600 A 70, 01/2 120 B 70"
                : "01/1 600 A 100, 01/2 120 B 100, 01/3 600 B 100 T, 01/4 120 A 100 T, 01/5 600 A 80, 01/6 120 B 80, "
                  "01/7 600 B 80 T, 01/8 120 A 80 T, 01/9 600 A 70, 01/10 120 B 70");
    }
}

// An invoice in dollars that is paid in liras: the register and the bank take their share of the dollars.
static void PaidInLiras()
{
    Settings({});
    const auto amount = [](const char* account, double local, double dollars) {
        Enteg_rec line = Line(account, local);
        line.Doviz_Tipi = dollars != 0;
        line.DovTut = dollars;
        return line;
    };
    // The dollars are shared by amount: 500.05 of 1000.10 is one half, and half of 33.34 is 16.67.
    Post({amount("600-01-001", 1000.1, 33.34), amount("100-01-001", -500.05, 0), amount("108-01-001", -500.05, 0)});
    Rows("paid", "01/1 600 A 1000.1, 01/2 100 B 500.05, 01/3 108 B 500.05");
    Expect("dollars", "select string_agg(doviztip||' '||trim_scale(doviztut), ', ' order by sira) from tblmuhfis",
        "1 33.34, 1 16.67, 1 16.67");
}

// What a posting lacks goes to a rounding account, or to the first line that a mask finds; the register is the other
// side of cash.
static void Differences()
{
    Settings({}, "maxyuvtut=0.05");
    // 0.01 is open and within maxyuvtut, so a line on 689 takes it.
    Post({Line("600-01-001", 100), Line("120-01-001", -99.99)});
    Rows("rounding line", "01/1 600 A 100, 01/2 120 B 99.99, 01/3 689 B 0.01");
    // 0.001 rounds away to nothing, so this merely takes the old posting back, rounding line
    // included.
    Post({Line("100-01-001", 0.001)}, key);
    Rows("taken back with it", "");
    // A single line without its other side: the register, account 100, is added while posting.
    Enteg_rec cash = Line("120-01-001", 60, key, 5, "KB");
    cash.Ks_Kod = "00";
    cash.Doviz_Tipi = 0;
    cash.DovTut = 0;
    Post({cash});
    Rows("cash", "01/1 120 A 60, 01/2 100 B 60");
    WriteSetting("ENTEGRE", "KASAACIKLAMADETAY", "1");
    Enteg_rec tax = cash;
    tax.Aciklama = "Satışın KDVSI";
    Post({cash, tax}, key);
    Expect("cash in detail", "select trim_scale(tutar)||aciklama from tblmuhfis where hes_kod like '100%'",
        "120GÜNLÜK KASA TAHSİLATLARI KDVSI");
    RemoveSetting("ENTEGRE", "KASAACIKLAMADETAY");
    struct TCase {
        double debit, credit, most;
        QStringList masks;
        const char* expected;
    };
    // Second case: 0.06 is more than 0.05. Third: an open 0.05 still passes with 0.049; no account
    // fits 609%, and the 601 line, which stands before 600, takes it and becomes 50.05. Fourth:
    // the order of the masks counts before that of the lines, so 600-01-001 takes the 0.01 and
    // 49.99 becomes 50.
    const TCase cases[] = {
        {100, 100, 0, {}, "denk"},
        {100, 99.94, 0.05, {}, "fark"},
        {100, 99.95, 0.049, {"609%"}, "600 49.95, 601 50.05"},
        {100, 99.99, 1, {"600-01-001", "60_-01-00%"}, "600 50, 601 50"},
    };
    for (const TCase& c : cases) {
        std::vector<TFisSatiri> lines = {ToVoucherLine(Line("120-01-001", -c.debit)),
            ToVoucherLine(Line("601-01-001", 50)), ToVoucherLine(Line("600-01-001", c.credit - 50))};
        const TDenge result = BalanceVoucher(lines, {.EnCok = c.most, .SatiraEkle = true, .Maskeler = c.masks}, 2);
        const QString got = result == TDenge::Denk ? QString("denk")
            : result == TDenge::FarkBuyuk
            ? QString("fark")
            : QString("600 %1, 601 %2").arg(lines[2].Kayit.Tutar).arg(lines[1].Kayit.Tutar);
        if (got != c.expected)
            std::printf("%g/%g: %s\n", c.debit, c.credit, qPrintable(got)), failures++;
    }
}

int main()
{
    const db::TestDatabase database;
    const auto session = LogIn({"demo", "demo"}, database.login());
    const SessionScope inForce(session.get());
    for (const auto& test :
        {OwnVouchers, MakesRoom, Reversed, ReversedApart, SharedVouchers, SharedByTheirLikes, ClosedVouchers,
            InvoicesOfSomeDays, InflationAccounting, Refusals, Switched, MadeOfRows, PaidInLiras, Differences}) {
        const db::TestCase undone(database);
        test();
    }
    return failures;
}
