// Opening balances in the books: every account holds what was typed, a voucher is posted once and whole, and goes
// whole.
#include "module/core/format/dates.h"
#include "module/core/session/login.h"
#include "module/core/session/tests/at_once.h"
#include "module/core/settings/param_rows.h"
#include "module/costing/rules/stockcost/stock_costs.h"
#include "module/invoice/posting/tests/sample_document.h"
#include "module/invoice/posting/tests/whole_or_absent.h"
#include "module/opening/engine/opening_voucher.h"
#include "platform/base/errors.h"
#include "platform/database/test_database.h"

static void Run(const std::string& sql) { Database().run(sql); }

// The line moves into memory of its own, as the voucher holds pointers; its address stays the same
// when more lines are added.
static void Add(TOpeningVoucher& voucher, TOpeningKind kind, TOpeningLine line)
{
    voucher.Kalemler[kind].push_back(std::make_unique<TOpeningLine>(std::move(line)));
}

// 16,473.94 in all: 1,000.50 + 4,000 - 2,500.25 + 123.45 + 99.99 + 5,000 + 8,000 + 750.25
static TOpeningVoucher SampleOpening()
{
    TOpeningVoucher voucher = NewOpening();
    Add(voucher, okCustomers, {.Kod = "120001", .Borc = 1000.5, .Vade = Today().addDays(30), .BelgeNo = "ESKI-7"});
    // 100 at the typed rate of 40 are 4,000 lira.
    Add(voucher, okCustomers, {.Kod = "120002", .Borc = 100, .Doviz = "USD", .Kur = 40});
    // A debit below 0 stands for a credit, which the expected balance of -2500.25 confirms.
    Add(voucher, okCustomers, {.Kod = "320001", .Borc = -2500.25});
    // Typed in small letters on purpose: the movements must carry STK-001. 10 pieces at 12.345 are
    // worth 123.45.
    Add(voucher, okStocks, {.Kod = "stk-001", .Depo = 1, .Miktar = 10, .Maliyet = 12.345});
    Add(voucher, okStocks, {.Kod = "STK-002", .Depo = 1, .Miktar = 3, .Maliyet = 33.33});
    Add(voucher, okBanks, {.Kod = "GAR-TL", .Borc = 5000});
    // No currency is typed, so that of the account applies: 200 at 40 are 8,000 lira.
    Add(voucher, okBanks, {.Kod = "GAR-USD", .Borc = 200, .Kur = 40});
    Add(voucher, okCash, {.Kod = "00", .Borc = 750.25});
    return voucher;
}

static void EveryAccountHoldsWhatWasTyped()
{
    TOpeningVoucher voucher = SampleOpening();
    PostOpening(voucher);
    // The first line keeps its own document number and due date. The others have neither and get
    // ACILIS-1, made from the voucher's number, and the voucher's day, hence 0 days.
    Expect("customers",
        "select string_agg(concat_ws(' ', cari_kod, trim_scale(borc - alacak), trim_scale(doviz_tutar), belge_no,"
        " vade_tarihi::date - current_date::date), ', ' order by cari_kod) from cahar where hareket_turu = 'A'",
        "120001 1000.5 0 ESKI-7 30, 120002 4000 100 ACILIS-1 0, 320001 -2500.25 0 ACILIS-1 0");
    Expect("what he owes", "select trim_scale(cm_borct)::text from tblcasabit where cari_kod = '120001'", "1000.5");
    Expect("stocks",
        "select string_agg(stok_kodu || ' ' || trim_scale(top_giris_mik - top_cikis_mik), ', ' order by stok_kodu)"
        " from tblstokph where sube_kodu = 0 and depo_kodu = 1",
        "STK-001 10, STK-002 3");
    // The cost of one piece must arrive with all three decimals, not rounded to 12.35.
    CHECK(
        TStockCosts({.stock = "STK-001"}).MaliyetFiyatiBul(TCostMethod::Moving, QDate::currentDate()).price == 12.345);
    Expect("banks",
        "select string_agg(concat_ws(' ', korheskodu, ba, trim_scale(tutar), trim_scale(doviztutar)), ', '"
        " order by korheskodu) from bnkhestra",
        "GAR-TL B 5000 0, GAR-USD B 8000 200");
    Expect("cash", "select ksmas_kod || io || trim_scale(tutar) from kasa", "00G750.25");
    // The customers 120001 and 120002 share an account: 1,000.50 + 4,000 = 5,000.50. The goods
    // make 123.45 + 99.99 = 223.44. The counter account takes the whole sum with the opposite
    // sign, and in currency 100 + 200 = 300. Amounts in currency have no sign of their own, so the
    // query gives them that of the lira amount.
    Expect("ledger",
        "select string_agg(concat_ws(' ', heskod, tutar, dovtut), ', ' order by heskod) from (select heskod,"
        " trim_scale(sum(tutar)) tutar, nullif(trim_scale(sum(sign(tutar) * dovtut)), 0) dovtut"
        " from muhagec where kayittipi = 1 group by heskod) m",
        "100-01-001 750.25, 102-01-001 5000, 102-02-001 8000 200, 120-01-001 5000.5 100, 153-01-001 223.44, "
        "320-01-001 -2500.25, 500-01-001 -16473.94 -300");
}

// A balance without a currency is in that of its card, also where the card is made after the voucher was stored.
static void InTheCurrencyOfTheCard()
{
    Run("update tblcasabit set dovizlimi='E', doviz_tipi=1 where cari_kod='120002'");
    TOpeningVoucher voucher = NewOpening();
    // Three cases: no currency, which takes that of the card, 100 * 40 = 4,000; a typed "TL",
    // which wins over the card and stays 100; and a customer who has no card yet.
    Add(voucher, okCustomers, {.Kod = "120002", .Borc = 100, .Kur = 40});
    Add(voucher, okCustomers, {.Kod = "120002", .Borc = 100, .Doviz = "TL", .BelgeNo = "LİRA"});
    Add(voucher, okCustomers, {.Kod = "YENI", .Borc = 10, .Kur = 40});
    // Only YENI is refused. Storing must work all the same, as a voucher may be kept unfinished.
    CHECK(CheckOpening(voucher) == 1);
    StoreOpening(voucher);
    Run("insert into tblcasabit (sube_kodu, cari_kod, cari_isim, cari_tip, m_kod, dovizlimi, doviz_tipi)"
        " select sube_kodu, 'YENI', 'Yeni', cari_tip, m_kod, 'E', 1 from tblcasabit where cari_kod='120002'");
    // Reading again is what brings in the new card. Posting then makes 10 * 40 = 400 lira of the
    // line that was refused before.
    voucher = ReadOpening(voucher.FisNo);
    PostOpening(voucher);
    Expect("customers",
        "select string_agg(concat_ws(' ', cari_kod, trim_scale(borc), trim_scale(doviz_tutar)), ', '"
        " order by cari_kod, borc desc) from cahar where hareket_turu = 'A'",
        "120002 4000 100, 120002 100 0, YENI 400 10");
}

// Where vouchers are made at once. Debit: 18,974.19 that is there or owed, and 2,500.25 of the counter account.
static void OneLedgerVoucher()
{
    Run("update tblparam set muhenteg = 1, muhcevrimici = 1");
    // The session holds its own copy of the settings, so a change in the table has no effect until
    // it is loaded again.
    NeededSession().ParamDoldur();
    TOpeningVoucher voucher = SampleOpening();
    PostOpening(voucher);
    // Sums each side of a ledger voucher and lists the different results. One single figure means
    // that debit and credit are equal; unequal sides would show two. The number in front is that
    // of the ledger vouchers.
    const QString sums =
        "select count(distinct fisno) || ' ' || coalesce(string_agg(distinct s, ' '), '') from (select fisno,"
        " trim_scale(sum(tutar) over (partition by ba))::text s from muhfis) v";
    Expect("both sides", sums, "1 21474.44");
    TakeBackOpening(voucher);
    // Without rows the count is 0 and the list empty, which leaves the blank at the end.
    Expect("taken back", sums, "0 ");
}

// As it was typed, also after it went back.
static void WhatIsTakenBackCanBeCorrected()
{
    TOpeningVoucher voucher = SampleOpening();
    StoreOpening(voucher);
    // Taken after storing and before posting: this is the state that taking back has to restore.
    const TState before = Tables();
    PostOpening(voucher);
    // A posted voucher can neither be posted again nor deleted; it has to be taken back first.
    CHECK_RAISES(EKorvanWarning, PostOpening(voucher));
    CHECK_RAISES(EKorvanWarning, DeleteOpening(voucher));
    // Goes on with a copy read from the tables, to show that the posted flag and the typed
    // currency are stored.
    voucher = ReadOpening(voucher.FisNo);
    CHECK(voucher.Islendi && voucher.Kalemler[okCustomers][1]->Doviz == "USD");
    TakeBackOpening(voucher);
    // The header table is left out, because each change raises the version there even if all else
    // is as before.
    ExpectSame("taken back", before, [](const std::string& table) { return table == "tblacilismas"; });
    voucher.Kalemler[okCash][0]->Borc = 1;
    PostOpening(voucher);
    Expect("corrected", "select trim_scale(sum(tutar)) from kasa", "1");
    TakeBackOpening(voucher);
    DeleteOpening(voucher);
    // The number is the highest one plus 1, so that of the deleted last voucher is offered again.
    CHECK(NewOpening().FisNo == voucher.FisNo);
}

static void RefusedLinesSayWhy()
{
    NeededSession().Connection().run("update tblparam set karma_koli = 'E'");
    NeededSession().Connection().run("update tblstsabit set b_yedek7 = 1 where stok_kodu = 'STK-004'");
    NeededSession().ParamDoldur();
    // Each case is one bad line and words that its reason must contain. Some depend on the
    // surroundings: "DMF2026000000019" has 16 characters where 15 are allowed, and GAR-TL is
    // refused because SampleOpening has a line for that account already. The last line of goods
    // needs the two settings made above.
    const struct {
        TOpeningKind kind;
        TOpeningLine line;
        const char* words;
    } cases[] = {{okCustomers, {.Kod = "YOK", .Borc = 1}, "YOK tanımlı değil"},
        {okCustomers, {.Kod = "120001", .Borc = 1, .Alacak = 1}, "tek bir tutar"},
        {okCustomers, {.Kod = "120001", .Borc = 1, .Doviz = "ABC"}, "\"ABC\""},
        {okCustomers, {.Kod = "120001", .Borc = 1, .Doviz = "CHF"}, "kuru yok"},
        {okCustomers, {.Kod = "120001", .Borc = 1, .BelgeNo = "DMF2026000000019"}, "En çok 15"},
        {okStocks, {.Kod = "STK-001", .Depo = 77, .Miktar = 1}, "77"},
        {okStocks, {.Kod = "STK-001", .Depo = 1, .Maliyet = 5}, "Miktar"},
        {okStocks, {.Kod = "STK-001", .Depo = 1, .SeriNo = "S1", .Miktar = 1}, "seri"},
        {okStocks, {.Kod = "STK-001", .Depo = 1, .SKT = Today(), .Miktar = 1}, "seri"},
        {okStocks, {.Kod = "STK-004", .Depo = 1, .Miktar = 1}, "koli"},
        {okBanks, {.Kod = "GAR-TL", .Borc = 1}, "yukarıdaki"},
        {okBanks, {.Kod = "GAR-USD", .Borc = 1, .Doviz = "EUR", .Kur = 50}, "USD"},
        {okCash, {.Kod = "00", .Alacak = 5}, "0'dan az"}};
    for (const auto& each : cases) {
        TOpeningVoucher voucher = SampleOpening();
        // The bad line joins eight good ones, so the case also shows that one refused line holds
        // back the whole voucher.
        Add(voucher, each.kind, each.line);
        const TState before = Tables();
        CHECK_RAISES(EKorvanWarning, PostOpening(voucher));
        ExpectSame(each.words, before);
        // The added line is the last of its kind, and it stays there because a line with a code is
        // not dropped as empty. The reason has to be on it although posting has raised.
        const QString reason = voucher.Kalemler[each.kind].back()->Hata;
        if (!reason.contains(each.words))
            std::printf("\"%s\" instead of \"%s\"\n", qPrintable(reason), each.words), failures++;
    }
}

// Cards keep a code as it was once typed. Lots come in capitals, as sales look for them, with the day of their expiry.
static void CodesOfCardsAndLots()
{
    // Copies an existing row of each table under a new code: the row becomes JSON-fed again with
    // only the key column replaced, so all other columns stay valid. The cash register "00" for
    // example gets a twin named "Kasa".
    for (const auto& [table, column, like, code] : {std::tuple{"tblcasabit", "cari_kod", "120001", "MINI-1"},
             {"tblstsabit", "stok_kodu", "STK-001", "M8x20"}, {"tblstsabitek", "stok_kodu", "STK-001", "M8x20"},
             {"tblbnkhessabit", "korheskodu", "GAR-TL", "Ziraat"}, {"tblkasamas", "ksmas_kod", "00", "Kasa"}})
        Run(std::string("insert into ") + table + " select (jsonb_populate_record(t, '{\"" + column + "\": \"" + code
            + "\"}')).* from " + table + " t where " + column + " = '" + like + "'");
    // Lots need both switches here, the one on the card and the general one below.
    Run("update tblstsabit set giris_seri = 'E' where stok_kodu = 'M8x20'");
    Run("update tblparam set seri_takibi = 'E'");
    NeededSession().ParamDoldur();
    TOpeningVoucher voucher = NewOpening();
    // The card is MINI-1. The line must end up with the card's spelling, while M8x20 and Ziraat
    // must not be turned into capitals.
    Add(voucher, okCustomers, {.Kod = "mini-1", .Borc = 1});
    Add(voucher, okStocks,
        {.Kod = "M8x20", .Depo = 1, .SeriNo = "lot-i", .SKT = DateOf(2027, 1, 31), .Miktar = 5, .Maliyet = 2});
    Add(voucher, okBanks, {.Kod = "Ziraat", .Borc = 1});
    Add(voucher, okCash, {.Kod = "Kasa", .Borc = 1});
    StoreOpening(voucher);
    voucher = ReadOpening(voucher.FisNo);
    PostOpening(voucher);
    // Sorted by letter, B, C, K, S: bank, customer, cash register, goods.
    Expect("codes", "select string_agg(kod, ' ' order by tur) from acilistra", "Ziraat MINI-1 Kasa M8x20");
    // Capitals follow Turkish rules: the small i becomes İ, not I.
    Expect("lot", "select concat_ws(' ', stok_kodu, seri_no, son_kullanma_tarihi::date) from tblseritra",
        "M8x20 LOT-İ 2027-01-31");
}

// Goods that later documents have used: only where the company lets nothing go below 0.
static void GoodsThatAreGone()
{
    TOpeningVoucher voucher = SampleOpening();
    PostOpening(voucher);
    // One of the 3 pieces of STK-002 goes out, so 2 are left and taking back 3 would end at -1.
    // STK-001 still has its 10 and must not be named in the refusal.
    Run("insert into tblsthar (sube_kodu, depo_kodu, stok_kodu, sthar_gckod, sthar_gcmik, sthar_ftirsip, sthar_tarih)"
        " values (0, 1, 'STK-002', 'C', 1, '1', current_date)");
    Run("update tblsfatuprm set eksi_bakiye_gosterim = 'E', ekside_cikma = 'E'");
    Run("update tblstokdp set eksibakiye = 'E'");
    Run("update tblparam set local_depo = 'E'");
    // Settings are held in two places, the remembered queries and the session; both have to be
    // renewed for the updates to count.
    ForgetParamQueries();
    NeededSession().ParamDoldur();
    try {
        TakeBackOpening(voucher);
        // Reached only if nothing was raised. The negated text is false, so the check fails and
        // shows the words.
        CHECK(!"it went");
    } catch (const EKorvanWarning& refusal) {
        CHECK(QString::fromUtf8(refusal.what()).contains("STK-002"));
        // The failure came inside the transaction, after the header was taken. That the voucher
        // still counts as posted shows that ChangeOpening has set it back.
        CHECK(!QString::fromUtf8(refusal.what()).contains("STK-001") && voucher.Islendi);
    }
    Run("update tblsfatuprm set ekside_cikma = 'H'");
    ForgetParamQueries();
    // The same object is used again, which works only because its version was set back too.
    TakeBackOpening(voucher);
}

static void AnotherBranchHasItsOwn()
{
    TOpeningVoucher voucher = SampleOpening();
    PostOpening(voucher);
    AddBranch();
    Run("update tblcasabit set sube_kodu = -1");  // customers of all branches
    const BranchScope other(1);
    // Numbers are counted by branch: the first branch has its voucher 1, this one starts at 1 as
    // well.
    CHECK(NewOpening().FisNo == 1);
    CHECK_RAISES(EKorvanWarning, ReadOpening(1));
    TOpeningVoucher own = NewOpening();
    Add(own, okCustomers, {.Kod = "120001", .Borc = 7});
    // Customer 120001 is opened by a posted voucher of the first branch, and that must not count
    // here.
    CHECK(CodesOpenedBefore(own) == 0);
    PostOpening(own);
    TakeBackOpening(own);
    // Both vouchers have number 1. The three customer lines of the first must still be there after
    // the other branch has taken back its own.
    Expect("the first one's", "select count(*) from tblcahar where hareket_turu = 'A'", "3");
}

static void NoStepLeavesHalfAVoucher()
{
    TOpeningVoucher voucher = SampleOpening();
    StoreOpening(voucher);
    // The order counts: the second deed needs the voucher posted by the first. One object goes
    // through all attempts, so it also depends on version and flag being set back after a failure.
    for (const auto deed : {PostOpening, TakeBackOpening})
        WholeOrAbsent("a failure", [&] { deed(voucher); });
    // Accepted only if the voucher is unposted again. It also frees number 1, which the next test
    // uses.
    DeleteOpening(voucher);
}

static void EightUsersPostItOnce()
{
    const auto atOnce = [](void (*deed)(TOpeningVoucher&), bool stored) {
        return AtOnce([&] {
            TOpeningVoucher voucher = stored ? ReadOpening(1) : SampleOpening();
            // A late user would be offered 2 once the first has committed, and would then post a
            // voucher of his own. The fixed number makes all compete for the same one.
            voucher.FisNo = 1;
            deed(voucher);
        });
    };
    CHECK(atOnce(PostOpening, false) == 1);
    Expect("once", "select count(*) from cahar where hareket_turu = 'A'", "3");
    // One who reads late finds the voucher already taken back and is refused by its flag; one who
    // read in time but writes late is refused by the version. Either way one deed succeeds.
    CHECK(atOnce(TakeBackOpening, true) == 1);
    CHECK(atOnce(PostOpening, true) == 1);
    // Once 750.25, not a multiple of it: nothing of the first round is left and the second was
    // written once.
    Expect("once again", "select trim_scale(sum(tutar))::text from kasa", "750.25");
}

int main()
{
    const db::TestDatabase database;
    const auto session = LogIn({"demo", "demo"}, database.login());
    const SessionScope inForce(session.get());
    {
        const db::TestCase nothingStays(database);
        for (const auto test :
            {EveryAccountHoldsWhatWasTyped, InTheCurrencyOfTheCard, OneLedgerVoucher, WhatIsTakenBackCanBeCorrected,
                RefusedLinesSayWhy, CodesOfCardsAndLots, AnotherBranchHasItsOwn, GoodsThatAreGone}) {
            test();
            // Tests change settings as well as vouchers. Undoing the tables is not enough: the
            // remembered queries and the session's settings must be read again, or the next test
            // would run with those of the last.
            nothingStays.Undo();
            ForgetParamQueries();
            session->ParamDoldur();
        }
    }
    // These two run after the block that undoes, so what they write stays. The first deletes its
    // voucher and leaves the second an unused number 1.
    NoStepLeavesHalfAVoucher();
    EightUsersPostItOnce();
    // Any failed check makes the exit code other than 0.
    return failures;
}
