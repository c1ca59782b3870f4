// A cheque bounces and is paid in money: the customer's account, the portfolio and the ledger tell one story.
#include "module/banking/engine/cheques/protested_posting.h"
#include "module/banking/engine/cheques/tests/sample_slips.h"
#include "module/banking/engine/transfers/tests/sample_transfer.h"
#include "module/banking/rules/cheques/last_operation.h"
#include "module/core/session/login.h"
#include "platform/base/errors.h"
#include "platform/database/test_database.h"

static const QString Bounced = "A00000000000011", Good = "A00000000000012";

// He owes 11,700 and gives cheques of 3,500 and 4,000; the first one bounces, which other programs only mark.
static void Begin(bool completed)
{
    Database().run("insert into tblcahar (cari_kod, tarih, vade_tarihi, belge_no, hareket_turu, borc, alacak) values"
                   " ('120002', current_date, current_date, 'DEVIR', 'A', 11700, 0)");
    EnterPapers({{3500, 30, 0, 0, {}, "120002"}, {4000, 60, 0, 0, {}, "120002"}});
    if (completed)
        BordroTamamlamaIsle(BordroVarsayilanlari(mdMusteriCek, SampleSlip));
    Database().run(Sql("update tblmcek set sc_sondur='P' where sc_no=%1", Bounced).toStdString());
}

static TKarsiliksizTahsilat Money(double amount)
{
    return HavaleParasi(
        SaveNewTransfer(SampleTransfer({.Tutar = amount, .KarsiHesKod = "120002"}, {.Gelen = true})).Kayit);
}

// What he owes; the state of both cheques; portfolio, bank and customers in the ledger.
static void ExpectStory(const char* when, const char* owed, const char* cheques, const char* ledger)
{
    Expect(when, "select trim_scale(sum(borc-alacak)) from tblcahar where cari_kod='120002'", owed);
    Expect(when, "select string_agg(sc_sondur, '' order by sc_no) from tblmcek", cheques);
    Expect(when,
        "select string_agg(heskod||' '||t, ', ' order by heskod) from (select heskod, trim_scale(sum(tutar)) t from"
        " tblmuhagec where kayittipi not in (3, 5) group by heskod having sum(tutar)<>0) x",
        ledger);
}

static void ItIsPaidInMoney()
{
    Begin(true);
    ExpectStory("bounced", "4200", "PB", "101-01-001 7500, 120-01-001 -7500");
    // 11,700 less the good cheque and 1,000
    KarsiliksizOdemeKaydet(Money(1000), mdMusteriCek, Bounced, 1000);
    ExpectStory("paid in part", "6700", "PB", "101-01-001 4000, 102-01-001 1000, 120-01-001 -5000");
    // less 3,000 more, of which 500 were for something else
    const TKarsiliksizTahsilat last = Money(3000);
    KarsiliksizOdemeKaydet(last, mdMusteriCek, Bounced, 2500);
    ExpectStory("paid", "3700", "OB", "101-01-001 4000, 102-01-001 4000, 120-01-001 -8000");
    CHECK(Ask(CekSenetSonIslemQuestion(Bounced, 1)).IslemAdi == "Karşılıksız çek ödendi");
    ReverseTransfer(last.BelgeNo, Today());
    ExpectStory("the money went back", "6700", "PB", "101-01-001 4000, 102-01-001 1000, 120-01-001 -5000");
    CHECK(Ask(CekSenetSonIslemQuestion(Bounced, 1)).IslemAdi == "Giriş");
}

static void HeIsNotDebitedTwice()
{
    Begin(true);
    Database().run("insert into tblcahar (cari_kod, tarih, belge_no, hareket_turu, borc, alacak) values ('120002',"
                   " current_date, 'A00000000000011', 'J', 3500, 0)");  // by the program that marked it
    KarsiliksizOdemeKaydet(Money(3500), mdMusteriCek, Bounced, 3500);
    ExpectStory("debited before", "4200", "OB", "101-01-001 7500, 102-01-001 3500, 120-01-001 -11000");
}

static void WhatWasNeverCreditedIsNotDebited()
{
    Begin(false);
    KarsiliksizOdemeKaydet(Money(3500), mdMusteriCek, Bounced, 3500);
    ExpectStory("never credited", "8200", "OB", "102-01-001 3500, 120-01-001 -3500");
}

// 100 dollars at 42.30 come back in dollars, whatever they are paid with.
static void ANoteInDollars()
{
    Database().run("update tblparam set doviz_takibi='E'");
    NeededSession().ParamDoldur();
    EnterPapers({{4230, 30, 1, 100, {}, "120002"}, {1000, 30, 0, 0, {}, "120002"}}, mdMusteriSenet);
    BordroTamamlamaIsle(BordroVarsayilanlari(mdMusteriSenet, SampleSlip));
    Database().run(Sql("update tblmsen set sc_sondur='P' where sc_no=%1", Bounced).toStdString());
    KarsiliksizOdemeKaydet(Money(5000), mdMusteriSenet, Bounced, 40);
    Expect("account",
        "select string_agg(concat_ws(' ', hareket_turu, trim_scale(borc - alacak), doviz_turu,"
        " trim_scale(doviz_tutar)), ', ' order by inc_key_number) from tblcahar",
        "E -4230 1 100, E -1000 0 0, K -5000 0 0, I 4230 1 100");
    Expect("portfolio",
        "select string_agg(trim_scale(tutar)||'/'||trim_scale(dovtut), ' ' order by sira) from tblmuhagec"
        " where heskod='121-01-001'",
        "4230/100 1000/0 -4230/100");
}

int main()
{
    const db::TestDatabase database;
    const auto session = LogIn({"demo", "demo"}, database.login());
    const SessionScope inForce(session.get());
    const db::TestCase nothingStays(database);
    for (const auto test : {ItIsPaidInMoney, HeIsNotDebitedTwice, WhatWasNeverCreditedIsNotDebited, ANoteInDollars}) {
        test();
        nothingStays.Undo();
    }
    return failures;
}
