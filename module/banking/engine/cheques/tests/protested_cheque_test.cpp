// A cheque bounces and is paid in money: the customer's account, the portfolio and the ledger tell one story.
#include "module/banking/engine/cheques/protested_posting.h"
#include "module/banking/engine/cheques/tests/sample_slips.h"
#include "module/banking/engine/contracts/contracts.h"
#include "module/banking/engine/transfers/tests/sample_transfer.h"
#include "module/banking/rules/cards/card_records.h"
#include "module/banking/rules/cheques/last_operation.h"
#include "module/core/session/login.h"
#include "module/core/settings/param_rows.h"
#include "module/invoice/document/storage/key_change.h"
#include "platform/base/tests/refusals.h"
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

// On an account in dollars a slip of cheques in lira and in dollars counts at the rate that the user named, and what
// bounces comes back at it. No single cheque tells it to the last digit.
static void AnAccountInDollars()
{
    Database().run("update tblparam set doviz_takibi='E'");
    Database().run("update tblcasabit set dovizlimi='E', doviz_tipi=1 where cari_kod='120002'");
    NeededSession().ParamDoldur();
    std::vector<TSamplePaper> papers{{3942.64}, {6981.64}, {7731.33}, {4230, 30, 1, 100}};
    for (TSamplePaper& paper : papers)
        paper.Veren = "120002";
    EnterPapers(papers);
    Database().run(Sql("update tblmcek set sc_sondur='P' where sc_no=%1", Bounced).toStdString());
    for (const char each : {'E', 'H'}) {
        Database().run(Sql("update tblmcekpar set sc_caridetay=%1", QChar(each)).toStdString());
        ForgetParamQueries();
        TBordroParametreleri params = BordroVarsayilanlari(mdMusteriCek, SampleSlip);
        params.dovtip = 1;
        params.DovKur = 41.032;
        BordroTamamlamaIsle(params);
        CHECK(BordroVarsayilanlari(mdMusteriCek, SampleSlip).DovKur == 41.032);
        KarsiliksizBorclandir(mdMusteriCek, Bounced, Today());
        Expect("it comes back", "select trim_scale(borc)||' '||trim_scale(doviz_tutar) from cahar where borc>0",
            "3942.64 96.09");
        Database().run("delete from tblcahar where borc>0");
    }
}

// Money that has paid his cheque is not corrected into somebody else's: he would owe what the cheque says he has paid.
static void TheMoneyStaysHis()
{
    Begin(true);
    const TKarsiliksizTahsilat money = Money(3500);
    KarsiliksizOdemeKaydet(money, mdMusteriCek, Bounced, 3500);
    for (const auto& [customer, side] : {std::pair("120001", 'B'), {"120002", 'A'}}) {
        THavaleKaydi moved = *ReadTransfer(money.BelgeNo);
        moved.KarsiHesKod = customer;
        moved.BA = side;
        Refused("karşılıksız", [&] { CorrectTransfer(moved); });
    }

    TSampleDocument invoice;  // collected with 1,000, of which 600 pay the other cheque
    invoice.Head("A00000000000001", "120002");
    invoice.fat.Ust.AcikFaturaTahsilat = true;
    invoice.Line("STK-001", 1, 1000);
    TKartListe cash{.Satirlar = {{.Tutar = 1000}}};
    CHECK(invoice.Save(&cash) || invoice.Tell());
    Database().run(Sql("update tblmcek set sc_sondur='P' where sc_no=%1", Good).toStdString());
    const int row = Value("select inckeyno from tahsilat").toInt();
    KarsiliksizOdemeKaydet({.SiraNo = row, .Tutar = 1000, .Tarih = Today()}, mdMusteriCek, Good, 600);
    TKeyChange toAnother{.customer = "120001"}, toAnotherNumber{.number = "A00000000000009"};
    CHECK(!ChangeDocumentKey(invoice.fat, toAnother)
        && invoice.errors.HataMesajiGetir().contains("600,00 tutarı ile karşılıksız"));
    CHECK(ChangeDocumentKey(invoice.fat, toAnotherNumber) || invoice.Tell());
}

// 7,500 of a contract for 10,000 were paid with cheques. What bounces is open again, and closed by the money for it.
static void ABouncedChequePaysNoContract()
{
    Database().run("insert into tblbaglanti (baglantino, sube_kodu, cari_kod, status, tipi, tutar, devirkap)"
                   " values (7, -1, '120002', 'A', 'S', 10000, 0)");
    EnterPapers({{3500, 30, 0, 0, {}, "120002"}, {4000, 60, 0, 0, {}, "120002"}});
    TBordroParametreleri params = BordroVarsayilanlari(mdMusteriCek, SampleSlip);
    params.BagNo = 7;
    BordroTamamlamaIsle(params);
    CHECK(BaglantiAcikTutar(7) == 2500);
    KarsiliksizBorclandir(mdMusteriCek, Bounced, Today());
    CHECK(BaglantiAcikTutar(7) == 6000);
    Database().run("insert into tblcahar (cari_kod, baglanti_no, hareket_turu, borc, alacak)"
                   " values ('120002', 7, 'D', 0, 3500)");
    CHECK(BaglantiAcikTutar(7) == 2500);
}

int main()
{
    const db::TestDatabase database;
    const auto session = LogIn({"demo", "demo"}, database.login());
    const SessionScope inForce(session.get());
    const db::TestCase nothingStays(database);
    for (const auto test : {ItIsPaidInMoney, HeIsNotDebitedTwice, WhatWasNeverCreditedIsNotDebited, ANoteInDollars,
             AnAccountInDollars, TheMoneyStaysHis, ABouncedChequePaysNoContract}) {
        test();
        nothingStays.Undo();
        ForgetParamQueries();
    }
    return failures;
}
