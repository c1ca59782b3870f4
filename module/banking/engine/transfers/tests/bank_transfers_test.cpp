// Transfers in the tables: what each kind posts, and that reversing and cancelling leave nothing.
#include "module/banking/engine/cheques/protested_posting.h"
#include "module/banking/engine/transfers/demo_transfers.h"
#include "module/banking/engine/transfers/tests/sample_transfer.h"
#include "module/banking/rules/accounts/bank_movement.h"
#include "module/banking/rules/accounts/cash_movement.h"
#include "module/banking/rules/cards/payment_lines.h"
#include "module/core/session/login.h"
#include "module/core/session/tests/at_once.h"
#include "module/core/settings/special_params.h"
#include "module/core/sql/literals.h"
#include "module/invoice/posting/tests/whole_or_absent.h"
#include "module/ui/approval/process.h"
#include "platform/base/tests/refusals.h"
#include "platform/database/test_database.h"

// The numbers that the first two transfers get in tables without any. Nearly every test names its
// transfers by them, so it must start with these two free.
static const QString First = "HV0000000000001", Second = "HV0000000000002";
static void Run(const std::string& sql) { Database().run(sql); }

// Takes each kind through its whole life: saved, reversed a day later, then cancelled, after which
// the tables must be as they were before the save.
static void EveryKindPostsReversesAndGoes(const db::TestCase& nothingStays)
{
    // The same charge of 10 serves three cases: deducted on the way out, deducted on the way in,
    // and charged apart.
    const TMasrafGrubu other{.KorHesKodu = "GAR-TL", .MuhKodu = "770-02-001", .Tutar = 10};
    // In the bank lists the figure after the account is HARTURU: 2, 3 or 4 for the transfer
    // itself, 6 for its charges. Within a case the ledger adds up to zero: an outgoing 1000 with
    // 10 deducted takes 990 from the bank, and -990 + 1000 - 10 = 0. Foreign amounts follow the
    // counterpart's rate: 4000 at 50 makes 80 euros, 1000 at 42.3 makes 23.64 dollars. A charge
    // with a card key and no ledger code is posted to the card's account, here 381-01-001.
    const struct {
        const char* what;
        THavaleKaydi record;
        const char *bank, *customer, *ledger;
    } cases[] = {
        {"incoming", SampleTransfer({.Tutar = 1000, .KarsiHesKod = "120001"}, {.Gelen = true}), "GAR-TL 2 1000",
            "120001 -1000", "102-01-001 1000, 120-01-001 -1000"},
        {"all charges", TransferWithCharges(), "GAR-TL 2 -1000, GAR-TL 6 -10, GAR-TL 6 -0.5, GAR-TL2 6 -3",
            "320001 1000",
            "102-01-001 -1000, 320-01-001 1000, 102-01-001 -10, 770-02-001 10, 102-01-001 -0.5, 770-02-002 0.5, "
            "102-01-002 -3, 770-02-001 3"},
        {"outgoing, deducted",
            SampleTransfer({.Tutar = 1000, .KarsiHesKod = "320001", .DigMas = other, .DigMasTutarDus = true}),
            "GAR-TL 2 -990", "320001 1000", "102-01-001 -990, 320-01-001 1000, 770-02-001 -10"},
        {"incoming, deducted",
            SampleTransfer(
                {.Tutar = 1000, .KarsiHesKod = "120001", .DigMas = other, .DigMasTutarDus = true}, {.Gelen = true}),
            "GAR-TL 2 990", "120001 -1000", "102-01-001 990, 120-01-001 -1000, 770-02-001 10"},
        {"incoming, charged apart",
            SampleTransfer({.Tutar = 1000, .KarsiHesKod = "120001", .DigMas = other}, {.Gelen = true}),
            "GAR-TL 2 1000, GAR-TL 6 -10", "120001 -1000",
            "102-01-001 1000, 120-01-001 -1000, 102-01-001 -10, 770-02-001 10"},
        {"no tax without a charge",
            SampleTransfer({.Tutar = 5, .KarsiHesKod = "320001", .Vergi = {.MuhKodu = "770-02-002", .Tutar = 1}}),
            "GAR-TL 2 -5", "320001 5", "102-01-001 -5, 320-01-001 5"},
        {"dollars from a customer in euros",
            SampleTransfer({.KorHesKodu = "GAR-USD", .Tutar = 4000, .DovizTutar = 100, .KarsiHesKod = "120001"},
                {.Gelen = true, .KarsiKur = {2, 50}, .Degissin = ddsKur}),
            "GAR-USD 2 4000/100", "120001 -4000/80", "102-02-001 4000/100, 120-01-001 -4000/80"},
        {"to another bank", SampleTransfer({.Tutar = 700, .KarsiHesKod = "IS-TL"}, {.IslemTipi = dtBankaHvl}),
            "GAR-TL 3 -700, IS-TL 3 700", "", "102-01-001 -700, 102-01-003 700"},
        {"buying dollars",
            SampleTransfer({.Tutar = 1000, .KarsiHesKod = "GAR-USD"}, {.IslemTipi = dtVirman, .KarsiKur = {1, 42.3}}),
            "GAR-TL 4 -1000, GAR-USD 4 1000/23.64", "", "102-01-001 -1000/23.64, 102-02-001 1000/23.64"},
        {"several charges",
            SampleTransfer(
                {.Tutar = 500,
                    .KarsiHesKod = "GAR-TL2",
                    .MasrafTekCok = 1,
                    .Masraflar = {{.BnkKstIncKeyNo =
                                          Value("select inckeyno from bnkkstmas where kstkodu='KOM'").toInt(),
                                      .Tutar = 7},
                        {.MuhKodu = "770-02-002", .Tutar = 2}}},
                {.IslemTipi = dtVirman}),
            "GAR-TL 4 -500, GAR-TL2 4 500, GAR-TL 6 -7, GAR-TL 6 -2", "",
            "102-01-001 -500, 102-01-002 500, 102-01-001 -7, 381-01-001 7, 102-01-001 -2, 770-02-002 2"},
    };
    // Taken after the cases are built and before the first save; every round is compared with this
    // one state.
    const TState before = Tables();
    for (const auto& c : cases) {
        SaveNewTransfer(c.record);
        ExpectPosted(c.what, c.bank, c.customer, c.ledger);
        const THavaleKaydi reverse = ReverseTransfer(First, Today().addDays(1)).Kayit;
        // The reverse takes the next number, and the source then names it in TersReferansNo.
        CHECK(reverse.ReferansNo == Second && ReadTransfer(First)->TersReferansNo == Second);
        ExpectNoBalance(c.what);
        // Exactly half of the bank rows must be reversals. The count above zero keeps an empty
        // table from passing.
        Expect(c.what, "select count(*)=2*count(*) filter (where aciklama like 'TERS/%') and count(*)>0 from bnkhestra",
            Value("select true"));
        // Neither half of a pair can be touched alone: the reverse cannot be reversed again, nor
        // the source corrected.
        Refused("ters kayıtla", [] { ReverseTransfer(Second, Today()); });
        Refused("ters kayıtla", [&] { CorrectTransfer(c.record); });
        // The first case cancels by the reverse's number, the others by the source's. Either way
        // both records must go.
        CancelTransfer(&c == cases ? Second : First);
        ExpectSame(c.what, before);
        nothingStays.Undo();
    }
}

// A correction posts anew under the same number: the charges of the first version vanish, and
// 800.004 is posted as 800.
static void ACorrectionTakesThePlaceOfTheFirst()
{
    SaveNewTransfer(TransferWithCharges());
    // YEDEK15 is a column that the transfer record does not fill. A correction must carry it over,
    // so rows cannot simply be deleted and written afresh.
    Run("update bnkhestra set yedek15='kept'");
    CorrectTransfer(SampleTransfer({.Tutar = 800.004, .KarsiHesKod = "120002"}));
    ExpectPosted("corrected", "GAR-TL 2 -800", "120002 800", "102-01-001 -800, 120-01-001 800");
    Expect("kept", "select yedek15 from bnkhestra", "kept");
    // With its key in this other form the transfer is refused here, even though its number is
    // still known.
    Run("update tblbnklogtra set entegrefkey='06015'||referansno");
    Refused("burada düzeltilemez", [] { CorrectTransfer(TransferWithCharges()); });
}

// The company has given up its ledger integration since. What it had posted goes all the same.
static void WithoutTheLedger(bool without)
{
    // The closing quote of the SQL string comes with the letter.
    Run(std::string("update tblparam set mh_hes_ent='") + (without ? "H'" : "E'"));
    // The session holds the parameters it was filled with, so it is filled again after the update.
    NeededSession().ParamDoldur();
}
// Switches the integration off and on between the steps. A correction without it removes the old
// ledger rows and writes none; one with it writes them again; the cancellation without it must
// still find and remove those.
static void TheLedgerWasGivenUp()
{
    const TState before = Tables();
    SaveNewTransfer(TransferWithCharges());
    WithoutTheLedger(true);
    CorrectTransfer(SampleTransfer({.Tutar = 800, .KarsiHesKod = "120002"}));
    ExpectPosted("corrected without a ledger", "GAR-TL 2 -800", "120002 800", "");
    WithoutTheLedger(false);
    CorrectTransfer(SampleTransfer({.Tutar = 700, .KarsiHesKod = "120002"}));
    WithoutTheLedger(true);
    CancelTransfer(First);
    WithoutTheLedger(false);
    // The table tblparam is named apart because the test itself has written to it.
    ExpectSame("cancelled without a ledger", before, [](const std::string& table) { return table == "tblparam"; });
}

// Spoils one setting at a time, expects the save to be refused in words that name it, and puts the
// setting back.
static void RefusalsNameTheirReason(const db::TestDatabase& database)
{
    // The record takes its other charges from GAR-TL2, so that account and its ledger code
    // 102-01-002 are checked as strictly as the main one.
    const struct {
        const char *change, *back, *words;
    } cases[] = {
        {"bnkhessabit set kilit='E' where korheskodu='GAR-TL2'", "bnkhessabit set kilit=null",
            "GAR-TL2 kodlu banka hesabı kilitli"},
        {"bnkhessabit set faizdegvar='H'", "bnkhessabit set faizdegvar=null", "faiz"},
        {"bnkhessabit set doviztipi=2 where korheskodu='GAR-TL2'", "bnkhessabit set doviztipi=0 where doviztipi=2",
            "döviz tipi"},
        {"tblcasabit set c_yedek1='C' where cari_kod='320001'", "tblcasabit set c_yedek1=null where cari_kod='320001'",
            "320001 kodlu cari"},
        {"tblmuplan set agm='A' where hesap_kodu='102-01-002'", "tblmuplan set agm='M' where hesap_kodu='102-01-002'",
            "GAR-TL2 kodlu banka hesabının muhasebe"},
        {"tblmuplan set agm='A' where hesap_kodu='770-02-002'", "tblmuplan set agm='M' where hesap_kodu='770-02-002'",
            "770-02-002"},
    };
    // Completed while all settings are still good, so that a refusal below comes from saving and
    // not from filling in the record.
    const THavaleKaydi record = TransferWithCharges();
    const TState before = Tables();
    for (const auto& c : cases) {
        Run(std::string("update ") + c.change);
        Refused(c.words, [&] { SaveNewTransfer(record); });
        // Put back before the comparison, since whole tables are compared and the change itself
        // would show as a difference.
        Run(std::string("update ") + c.back);
        ExpectSame(c.words, before);
    }

    // Saved by the first user, so that the clerk has a transfer to reverse and to cancel, and is
    // refused for want of rights and not because it is missing.
    SaveNewTransfer(record);
    {
        const auto clerk = LogIn({"memur", "memur"}, database.login());
        const SessionScope inForce(clerk.get());
        CHECK_RAISES(EKorvanWarning, SaveNewTransfer(record));
        CHECK_RAISES(EKorvanWarning, ReverseTransfer(First, Today()));
        CHECK_RAISES(EKorvanWarning, CancelTransfer(First));
    }
    // The clerk's scope has ended and the first user's session is in force again, so this one
    // succeeds. A second cancellation is told that it was already done.
    CancelTransfer(First);
    Refused("iptal edilmiş", [] { CancelTransfer(First); });
}

// Puts each of the four deeds through WholeOrAbsent. They build on each other: the correction
// needs the saved transfer, the reversal the corrected one, and the cancellation removes the pair.
static void NoStepLeavesHalfADeed()
{
    const TState before = Tables();
    THavaleKaydi record = TransferWithCharges();
    WholeOrAbsent("save", [&] { SaveNewTransfer(record); });
    // Another amount, so that a correction that has taken place can be told from one that has not.
    record.Tutar = 900;
    WholeOrAbsent("correct", [&] { CorrectTransfer(record); });
    WholeOrAbsent("reverse", [] { ReverseTransfer(First, Today()); });
    ExpectNoBalance("reversed");
    WholeOrAbsent("cancel", [] { CancelTransfer(First); });
    ExpectSame("cancelled", before);
}

// Eight sessions do the same deed at once, and the number that get through is counted.
static void EightUsers()
{
    // All eight save a record with the same number. It is taken as a wish: they end up with 1 to
    // 8, with none lost and none given twice.
    const THavaleKaydi record = TransferWithCharges();
    CHECK(AtOnce([&] { SaveNewTransfer(record); }) == 8);
    Expect(
        "numbers", "select count(distinct entegrefkey)||' '||max(referansno) from tblbnklogtra", "8 HV0000000000008");
    // Corrections of one transfer may follow one another, so all eight pass. Reversing and
    // cancelling can happen once, so seven of the eight must be refused.
    CHECK(AtOnce([&] { CorrectTransfer(record); }) == 8);
    CHECK(AtOnce([] { ReverseTransfer(First, Today()); }) == 1);
    CHECK(AtOnce([] { CancelTransfer(First); }) == 1);
    // One of the eight transfers is gone with its reverse, which leaves seven customer rows of
    // 1000.
    Expect("left", "select count(*)||' '||trim_scale(sum(borc-alacak)) from tblcahar where ent_ref_key like '37%'",
        "7 7000");
}

// With these parameters a transfer goes straight into a voucher. Debit and credit are added up
// apart after each step and must stay equal.
static void VouchersAtOnceBalance()
{
    Run("update tblparam set muhenteg=1, muhcevrimici=1");
    // Both the remembered parameter queries and the session would otherwise still answer with the
    // old values.
    ForgetParamQueries();
    NeededSession().ParamDoldur();
    // Rows with BA '1' are the debit side, all others the credit side. Over no rows both sums are
    // null, and so is the joined text, which is why the last expectation is empty.
    const QString sums = "select trim_scale(sum(tutar) filter (where ba='1'))||' '||trim_scale(sum(tutar) filter "
                         "(where ba<>'1')) from tblmuhfis";
    THavaleKaydi record = TransferWithCharges();
    // 1000 for the supplier and 10, 0.5 and 3 for the charges make 1013.5 on either side.
    CHECK(!SaveNewTransfer(record).Islendi.Fis.No.isEmpty());
    Expect("voucher", sums, "1013.5 1013.5");
    record.Tutar = 500;
    CorrectTransfer(record);
    Expect("corrected", sums, "513.5 513.5");
    ReverseTransfer(First, Today());
    // The reverse gets rows of its own beside the source's: twice 513.5 is 1027.
    Expect("the source's voucher stays", sums, "1027 1027");
    CancelTransfer(First);
    Expect("cancelled", sums, "");
}

// The source went into the ledger with its month; its reverse still waits.
static void APairLeavesTheLedgerWhole()
{
    SaveNewTransfer(TransferWithCharges());
    // Moves the waiting rows in one statement, as the accountant's transfer would leave them.
    // tblmuhagec has signed amounts, tblmuhfis a side and a positive amount: -10 becomes side '2'
    // with 10. ENTEGREFKEY goes along, since it ties the voucher to the transfer.
    Run("with gone as (delete from tblmuhagec returning *) insert into tblmuhfis (yil_kodu, ay_kodu, fisno, sira,"
        " sube_kodu, hes_kod, tarih, ba, tutar, entegrefkey) select 2026, 3, '000000000000001', sira, 0, heskod, tarih,"
        " case when tutar>0 then '1' else '2' end, abs(tutar), entegrefkey from gone");
    ReverseTransfer(First, Today());
    CancelTransfer(Second);
    Expect("voucher", "select count(*) from tblmuhfis", "0");
    Expect("waiting", "select count(*) from tblmuhagec where kayittipi<>3", "0");
}

// The last number is given again once it is cancelled.
static void ANumberMayMeanAnotherTransferByNow()
{
    SaveNewTransfer(TransferWithCharges());
    // A copy as read, kept through all that follows; it plays the part of the outdated screen.
    const THavaleKaydi seen = *ReadTransfer(First);
    // A lock on this one number. It holds up the correction, while the cancellation below goes
    // through and takes the lock along.
    Run("insert into tbllockeddatamas (modul_no, program_no, keydata, kilitlenecek_islem)"
        " values (37, 13, 'HV0000000000001', 1)");
    Refused("kilit", [&] { CorrectTransfer(seen); });
    CancelTransfer(First, &seen);
    THavaleKaydi next = SampleTransfer({.Tutar = 1000, .KarsiHesKod = "120001"});
    // Two letters alone ask for the next number of that series, which is the cancelled one again.
    next.ReferansNo = "HV";
    CHECK(SaveNewTransfer(next).Kayit.ReferansNo == First);
    const TState before = Tables();
    // The number is the same but the stored transfer is not the one seen, so all three deeds are
    // refused and the newcomer stays untouched.
    Refused("değiştirilmiş", [&] { CorrectTransfer(seen, &seen); });
    Refused("değiştirilmiş", [&] { ReverseTransfer(First, Today(), &seen); });
    Refused("değiştirilmiş", [&] { CancelTransfer(First, &seen); });
    ExpectSame("the other's transfer", before);
    SetTransferStatus(First, 1);  // it has not inherited the lock
}

// Cancels by key instead of by transfer and follows what other tables and rows hold of it. Rows
// that belong to other keys are there to show that they are spared.
static void WhatElseACancellationTakesBack()
{
    // 901 has the key K and must go; 902 has it too, but YEDEK3 = 1 keeps it. 903 points to K
    // through YEDEK16. 904 and 905 are named by instalments.
    Run("insert into bnkhestra (inckeyno, sube_kodu, entegrefkey, yedek1, yedek3, yedek16) values"
        " (901,0,'K',null,0,null), (902,0,'K',null,1,null), (903,0,'M','E',0,'K'), (904,0,'C','E',0,null),"
        " (905,0,'D','E',0,null)");
    // R is cancelled and S is not, so just the first instalment becomes unpaid and its bank row
    // 904 loses its mark.
    Run("insert into tblkartodemetra (sube_kodu, v_yedek1, i_yedek1, odendi, c_yedek1, faiztutar, odenentutar)"
        " values (0,'R',904,'E','E',2,50), (0,'S',905,'E','E',3,60)");
    Run("insert into tblbnkodeplan values ('R',1,'E'), ('L',1,'E'), ('L',2,'E')");
    BankaIslemIptal({.EntegrefKey = "K", .ReferansNo = "R", .CokluSatir = true, .OdemePlani = true});
    BankaIslemIptal({.EntegrefKey = "I",
        .ReferansNo = "I",
        .OdemePlani = true,
        .FaizIslendi = true,
        .SiraNo = 2,
        .HesAcReferansNo = "L"});
    // 903 shows neither mark nor key any more, 904 no mark, while 905 keeps its E.
    Expect("bank rows", "select string_agg(concat(inckeyno, yedek1, yedek16), ' ' order by inckeyno) from bnkhestra",
        "902 903 904 905E");
    // The R row is back to unpaid with both amounts at zero; S keeps 3 + 60 = 63.
    Expect("instalments",
        "select string_agg(odendi||c_yedek1||trim_scale(faiztutar+odenentutar), ' ' order by v_yedek1)"
        " from tblkartodemetra where v_yedek1 is not null",
        "HH0 EE63");
    Expect("plan", "select string_agg(hesacreferansno||faizislenmis, ' ' order by sirano) from tblbnkodeplan", "LE LH");
    // One row of type 5 for each of the two calls.
    Expect("the accountant is told", "select count(*) from tblmuhagec where kayittipi=5", "2");
    // An empty key is refused outright; it names no deed, and rows without a key must not be swept
    // up by it.
    CHECK_RAISES(EKorvanWarning, BankaIslemIptal({.EntegrefKey = "", .ReferansNo = "R"}));
}

// Only the operation day is moved; the effective date stays today. The number is First, which
// matters when the record is used for a correction.
static THavaleKaydi TransferOn(const QDateTime& day)
{
    THavaleKaydi record = TransferWithCharges();
    record.BnkOpTarih = day;
    return record;
}

// First is of a day that is closed now, Second of today.
static void ExpectClosed(const char* words, const QDateTime& closed)
{
    // Read before the refusals, so that its one difference from the stored transfer is the day.
    THavaleKaydi movedBack = *ReadTransfer(Second);
    movedBack.BnkOpTarih = closed;
    const TState before = Tables();
    // A closed day is guarded from both sides: nothing may be put into it, and nothing that stands
    // in it may be moved out, changed or taken away.
    Refused(words, [&] { SaveNewTransfer(TransferOn(closed)); });
    // The new day is open, but the stored transfer First is of the closed one.
    Refused(words, [] { CorrectTransfer(TransferOn(Today())); });
    Refused(words, [&] { CorrectTransfer(movedBack); });
    Refused(words, [&] { ReverseTransfer(Second, closed); });
    Refused(words, [] { CancelTransfer(First); });
    ExpectSame(words, before);

    // It can be reversed in an open day, and then the pair stays.
    const QString reverse = ReverseTransfer(First, Today()).Kayit.ReferansNo;
    // Cancelling the reverse would take the source along, and that one is of the closed day.
    Refused(words, [&] { CancelTransfer(reverse); });
}

// Tries the same refusals with two different causes of closure: the user's own range of days, and
// a month whose electronic ledger was handed in.
static void ClosedDays(const db::TestDatabase& database)
{
    // Two months back is outside the clerk's range of days and in another month than today, so one
    // date serves both causes.
    const QDateTime old = Today().addMonths(-2);
    // The first save gets First and the second Second, as ExpectClosed needs. The test must lift
    // its closure before it returns, or the cancellations here would be refused. First goes
    // together with its reverse.
    const auto withTwoTransfers = [&](const std::function<void()>& test) {
        SaveNewTransfer(TransferOn(old));
        SaveNewTransfer(TransferOn(Today()));
        test();
        CancelTransfer(First);
        CancelTransfer(Second);
    };
    // The clerk may work from five days ago to five days ahead. The range binds him alone, so the
    // cancellations after his scope are free of it.
    withTwoTransfers([&] {
        const auto clerk = LogIn({"memur", "memur"}, database.login());
        const SessionScope inForce(clerk.get());
        Run("insert into tblkullanprogp (kullanici_no, sube_kodu, modul_no, program_no, sorgu, kayit, duzeltme, silme,"
            " yedek5, yedek6) values ("
            + std::to_string(clerk->User()) + ", 0, 37, 13, 'E', 'E', 'E', 'E', current_date-5, current_date+5)");
        ExpectClosed(qPrintable(DateText(old)), old);
    });
    withTwoTransfers([&] {  // the month's electronic ledger was handed in
        Run("insert into tblbformmas (sira, edefterbelgekontrol) values (1, 'E')");
        Run(Sql("insert into korvan.tbledefter (sirket, isletme_kodu, sube_kodu, yil_kodu, ay_kodu)"
                " values (%1, %2, 0, %3, %4)",
            NeededSession().State().DatabaseName, NeededSession().Company().IsletmeKodu, old.date().year(),
            old.date().month())
                .toStdString());
        // Answers about parameters are remembered; they are dropped after the closure is set and
        // again once it is lifted.
        ForgetParamQueries();
        ExpectClosed(qPrintable(old.toString("MM.yyyy")), old);
        Run("delete from tblbformmas");
        ForgetParamQueries();
    });
}

// A transfer saved with an approval path waits in all its tables at once, and a correction does
// not set it free.
static void WhatWaitsForApproval()
{
    Run("insert into tblworkpathtra (pathkodu, sira, kullanicino) values ('P', 1, 2)");
    // Gathers the distinct states of four tables into one text, so a single letter means that all
    // rows agree.
    const QString states = "select string_agg(distinct onaytipi, '') from (select onaytipi from tblbnklogtra union all "
                           "select onaytipi from bnkhestra union all select onaytipi from tblmuhagec union all "
                           "select onaytipi from tblcahar where ent_ref_key like '37%') t";
    CHECK(SaveNewTransfer(TransferWithCharges(), "P").Kayit.OnayNum > 0);
    CorrectTransfer(TransferWithCharges());
    Expect("waiting", states, "I");
    Expect("not in the balance", "select trim_scale(hesbakiye) from bnkhessabitotr where korheskodu='GAR-TL'", "0");
    // After the reversal no row is left waiting, neither the source's nor the reverse's.
    ReverseTransfer(First, Today());
    Expect("reversed", states, "A");
}

// The path has two users, and the first has approved. Saving the same amount again keeps that
// decision; another amount sends the transfer back to the first user.
static void AnotherAmountIsApprovedAnew()
{
    Run("insert into tblworkpathtra (pathkodu, sira, kullanicino) values ('P', 1, 1), ('P', 2, 2)");
    THavaleKaydi paid = SampleTransfer({.Tutar = 500, .KarsiHesKod = "120001"}, {});
    SaveNewTransfer(paid, "P");
    WFObjProcess::ObjProcess(wfDOnaylanmis, WFObjProcess::WaitingRows(wfCallDefault).at(0));
    // User number and state in the order of writing: 1O 2B says that user 1 has approved and user
    // 2 is still to decide.
    const QString decisions = "select string_agg(kullanicino||durumu, ' ' order by inckeyno) from tblworkflowtra";
    CorrectTransfer(paid);
    Expect("unchanged", decisions, "1O 2B");
    paid.Tutar = 5000;
    CorrectTransfer(paid);
    // User 2's waiting step is closed as M and a new one opens for user 1; the old approval stays
    // on record.
    Expect("ten times as much", decisions, "1O 2M 1B");
}

// A collection may lean on an incoming transfer only after the last approval. Once it does, the
// transfer cannot be cancelled.
static void NothingIsPaidByWhatWaits()
{
    Run("insert into tblworkpathtra (pathkodu, sira, kullanicino) values ('P', 1, 1), ('P', "
        "2, 2)");
    const THavaleKaydi came = SampleTransfer({.Tutar = 500, .KarsiHesKod = "120001"}, {.Gelen = true});
    SaveNewTransfer(came, "P");
    // Built anew at each call, so that a refused attempt leaves nothing behind in the list for the
    // next one.
    const auto collect = [] {
        std::vector<TTahsilatList> ways{{.SozKodu = First, .Tutar = 500, .TahTipi = ttHavale}};
        TahsilatKayitlariYaz("011A00000000000001", "120001", ways);
    };
    Refused("onay bekliyor", collect);
    // The rejection after the first approval makes both approvals due again, hence four decisions.
    // The payment is tried before each of them and must be refused every time.
    for (const TWFDurum decision : {wfDOnaylanmis, wfDRed, wfDOnaylanmis, wfDOnaylanmis}) {
        Refused("onay bekliyor", collect);
        // The waiting row is looked up in each round, since a decision ends one and opens another.
        WFObjProcess::ObjProcess(decision, WFObjProcess::WaitingRows(wfCallDefault).at(0));
    }
    collect();
    // The refusal names the collection that has used the transfer.
    Refused("A00000000000001", [] { CancelTransfer(First); });
}

// A transfer has paid a protested cheque. It stays worth that much; once it goes back, the cheque is unpaid again.
static void ItPaidAProtestedCheque()
{
    constexpr int cheques = 9;
    const QString number = "A00000000000001";
    Run("insert into tblmcek (sube_kodu, sc_no, sc_sondur, tutar) values (0, 'A00000000000001', 'P', 1000)");
    THavaleKaydi came = SampleTransfer({.Tutar = 500, .KarsiHesKod = "120001"}, {.Gelen = true});
    SaveNewTransfer(came);
    // 300 of the 500 pays the cheque, which sets the lower limit for later corrections.
    KarsiliksizOdemeKaydet(HavaleParasi(came), cheques, number, 300);
    // Just under the limit is refused; exactly 300 is allowed.
    came.Tutar = 299;
    Refused("300,00", [&] { CorrectTransfer(came); });
    came.Tutar = 300;
    CorrectTransfer(came);
    ReverseTransfer(First, Today());
    // The reversal has taken the payment row away, and the reversed transfer cannot pay again, not
    // even 1.
    Expect("payments", "select count(*) from tblceksenettahesles", "0");
    Refused("ters kaydı", [&] { KarsiliksizOdemeKaydet(HavaleParasi(came), cheques, number, 1); });
}

static void InterestKeepsAPaymentIntoADeposit()
{
    // F is dated today in VADETARIH, the same day as Y's operation, and so blocks it. With the
    // dates moved to yesterday Y can be cancelled.
    Run("insert into tblbnklogtra (referansno,sube_kodu,korheskodu,islemtipi,bnkoptarih,effektiftarih,vadetarih,"
        "entegrefkey) values ('Y',0,'GAR-VADE',13,current_date,current_date,null,'Y'), "
        "('F',0,'GAR-VADE',7,current_date,current_date,current_date,'F')");
    Refused("faiz işletilmiş", [] { CancelTransfer("Y"); });
    Run("update tblbnklogtra set vadetarih=current_date-1");
    CancelTransfer("Y");
}

// A number has 15 characters: leading letters as the series, then digits filled up with zeros.
static void ReferenceNumbers()
{
    // Digits in the wish are dropped, so HV2024 asks for series HV. For an empty wish the number
    // has digits alone.
    CHECK(SonrakiBankaLogRefNo("") == "000000000000001" && SonrakiBankaLogRefNo("HV2024") == First);
    // The 9 of another branch counts, giving 10. HVA is a series of its own, and its 77 does not.
    Run("insert into tblbnklogtra (referansno,sube_kodu) values ('HV0000000000009',1), ('HVA000000000077',0)");
    CHECK(SonrakiBankaLogRefNo("HV") == "HV0000000000010" && SonrakiBankaLogRefNo("5") == "000000000000001");
    // Counting up may lengthen the text, as from A99 to A100. Without digits at the end it stays
    // as it is.
    CHECK(RefNoArttir("A99") == "A100" && RefNoArttir("9A") == "9A");
    // One character too many is refused, not cut.
    CHECK_RAISES(EKorvanWarning, SonrakiBankaLogRefNo("HV00000000000001"));
    // 12.5 yields 0.625, which lies on the edge: the first function gives 0.62 and the second
    // 0.63, so one cannot stand in for the other.
    CHECK(BsmvDovizTutari(12.35) == 0.62 && BsmvDovizTutari(12.5) == 0.62 && BsmvTutari(12.5, 2) == 0.63);
}

// Deletes cash rows with what they posted elsewhere: row 1 has a customer entry, row 2 a bank row,
// and 3 and 4 are the two sides of a transfer between cash desks, with no key to join them.
static void CashMovementsGoWithTheirOtherSide()
{
    Run("insert into tblkasa (sira,sube_kodu,ksmas_kod,tarih,io,tip,kod,tutar,kull_id,entegrefkey) values"
        " (1,0,'00',current_date,'G','C','120001',5,1,'K1'), (2,0,'00',current_date,'C','B',null,5,1,'K2'),"
        " (3,0,'00',current_date,'C','T',null,5,1,null), (4,0,'01',current_date,'G','T',null,5,1,null),"
        " (5,0,'00',current_date,'G','X',null,5,1,null)");
    Run("insert into tblcahar (sube_kodu,cari_kod,alacak,borc,ent_ref_key) values (0,'120001',5,0,'K1')");
    Run("insert into bnkhestra (sube_kodu,entegrefkey) values (0,'K2')");
    Run("update tblcasabit set c_yedek1='C' where cari_kod='120001'");
    // A refusal comes back in the result and is not raised. The blocked customer is named, and the
    // type of row 5 cannot be deleted here.
    CHECK(KasaHareketSil(1).Description.contains("120001") && !KasaHareketSil(5).IsDeleted);
    CHECK(KasaHareketSil(9).Description.endsWith(" 9"));
    Run("update tblcasabit set c_yedek1=null");
    CHECK(KasaHareketSil(1).IsDeleted && KasaHareketSil(2).IsDeleted && KasaHareketSil(3).IsDeleted);
    // Cash row 5 alone is left, then 0 bank rows and 0 customer rows, written together as 500. Row
    // 4 has gone with row 3.
    Expect("left",
        "select (select string_agg(sira::text,'') from tblkasa)||(select count(*) from bnkhestra)"
        "||(select count(*) from tblcahar where ent_ref_key='K1')",
        "500");
}

int main()
{
    const db::TestDatabase database;
    const auto session = LogIn({"demo", "demo"}, database.login());
    const SessionScope inForce(session.get());
    {
        // The tests in this block share one case and are undone one by one, so that each finds the
        // first numbers free.
        const db::TestCase nothingStays(database);
        EveryKindPostsReversesAndGoes(nothingStays);
        // VouchersAtOnceBalance stands last: Undo restores the tables, but not the parameters that
        // the session has loaded, and those would change the postings of a test after it.
        for (const auto test : {ACorrectionTakesThePlaceOfTheFirst, TheLedgerWasGivenUp, APairLeavesTheLedgerWhole,
                 ANumberMayMeanAnotherTransferByNow, WhatElseACancellationTakesBack, WhatWaitsForApproval,
                 AnotherAmountIsApprovedAnew, NothingIsPaidByWhatWaits, ItPaidAProtestedCheque,
                 InterestKeepsAPaymentIntoADeposit, ReferenceNumbers, CashMovementsGoWithTheirOtherSide,
                 AddDemoTransfers, VouchersAtOnceBalance}) {
            test();
            nothingStays.Undo();
        }
    }
    // Brings memory back in line with the restored tables before the tests below, which post to
    // tblmuhagec again.
    ForgetParamQueries();
    session->ParamDoldur();
    // No Undo follows from here on, so each test must clear its transfers itself. EightUsers
    // leaves seven and therefore comes last.
    RefusalsNameTheirReason(database);
    ClosedDays(database);
    NoStepLeavesHalfADeed();
    EightUsers();
    return failures;
}
