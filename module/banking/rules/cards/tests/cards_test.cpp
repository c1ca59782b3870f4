// Invoices that are paid at once, from the first save to the cancellation: cash, bank, customer and ledger agree.
#include "module/banking/rules/cards/card_object.h"
#include "module/banking/rules/cards/payment_lines.h"
#include "module/banking/rules/cards/card_terms.h"
#include "module/core/format/dates.h"
#include "module/core/session/login.h"
#include "module/core/settings/param_rows.h"
#include "module/invoice/document/checks/document_checks.h"
#include "module/invoice/posting/accounts/document_cards.h"
#include "module/invoice/posting/tests/sample_document.h"
#include "platform/database/test_database.h"

// Works on the connection of the session in force, so it can be called once main has logged in and
// set its SessionScope.
static void Run(const std::string& sql) { NeededSession().Connection().run(sql); }

static void Terms()
{
    // The year defaults to 2026, and the weekdays of that year matter to the due dates below.
    const auto day = [](int month, int d, int year = 2026) { return DateOf(year, month, d); };
    using Dates = std::vector<QDateTime>;
    // The last instalment takes the cent that rounding leaves over, so the three add up to 1000
    // again.
    CHECK((Taksitler(1000, 3, 2) == std::vector<double>{333.33, 333.33, 333.34}));
    // The month may run past 12: month 24 counted from 2024 is December 2025. A day that the month
    // lacks becomes its last one, 31 April the 30th and 30 February the 29th in the leap year
    // 2024.
    CHECK(HesapOzetTarihi(2024, 24, 15) == day(12, 15, 2025) && HesapOzetTarihi(2024, 4, 31) == day(4, 30, 2024)
        && HesapOzetTarihi(2024, 2, 30) == day(2, 29, 2024));
    // Bought on the 10th, it is on the statement of the 15th of the same month; bought on the
    // 20th, it waits for 15 April. The last argument moves that on by whole months, so 2 makes it
    // 15 June.
    CHECK(KartOzetTarihi(day(3, 10), 15, 0) == day(3, 15) && KartOzetTarihi(day(3, 20), 15, 0) == day(4, 15)
        && KartOzetTarihi(day(3, 20), 15, 2) == day(6, 15));
    // Statement day 15 plus 10 days gives 25 March, and the second instalment follows a month
    // later. 25 April 2026 is a Saturday as well, yet it is expected to stay where it is.
    CHECK((FirmaKartiVadeleri(15, 10, false, day(3, 10), 2) == Dates{day(3, 25), day(4, 25)}));
    CHECK((FirmaKartiVadeleri(18, 10, false, day(3, 10), 1) == Dates{day(3, 30)}));  // the 28th is a Saturday
    CHECK((MusteriKartiVadeleri({.VadeGun = 10, .VadeKurali = 1}, day(3, 1), 2) == Dates{day(3, 1), day(4, 10)}));
    // BlokajGun is a day of the month here, not a number of days: from 20 March the next 15th is
    // in April, from 10 March it is still in March.
    CHECK((MusteriKartiVadeleri({.BlokajGun = 15, .BlokajKurali = 0}, day(3, 20), 1) == Dates{day(4, 15)})
        && (MusteriKartiVadeleri({.BlokajGun = 15}, day(3, 10), 1) == Dates{day(3, 15)}));
    using Amounts = std::vector<double>;
    // An even share is 100. The first instalment has 60 open and takes no more, and the 40 left
    // over are not moved to the third, although that one has 200 open.
    CHECK((RefundShares(300, {60, 100, 200}, 2) == Amounts{60, 100, 100}));
    // A rounded third would be 166.67, a cent more than the first two have open and a cent less
    // than the last. A refund of the whole sum has to close all three exactly.
    CHECK((RefundShares(500, {166.66, 166.66, 166.68}, 2) == Amounts{166.66, 166.66, 166.68}));
    // The digits at the end are counted up and keep their leading zeros; they grow by one place
    // when they overflow, as 999 does. A number without digits comes back as it was.
    for (const auto& [number, next] :
        {std::pair("KS000099", "KS000100"), {"KS999", "KS1000"}, {"ABC", "ABC"}, {"9", "10"}})
        CHECK(FollowingReceiptNumber(number) == next);
    // The parts are not joined in the order of the arguments: the receipt number, filled up with
    // zeros on the left, comes before the customer code.
    CHECK(KartEntegRefKeyOlustur("K01" + TarihYilAyGun(day(3, 5, 2024)), "C001", "A12")
        == "061500000K0120240305000000000000A12C001");
    // Spaces are dropped and the first six and last four digits stay. Masking a masked number
    // changes nothing, which a correction needs because it saves again what it read from the
    // table.
    CHECK(KartNoKodla("4543 6012 3456 7890") == "454360******7890"
        && KartNoKodla("454360******7890") == "454360******7890");
}

static void Definitions()
{
    // Accounts that the chart already has are left out, so the insert cannot double them.
    Run("insert into tblmuplan (hesap_kodu,agm,hs_adi) select k,'M',k from (values "
        "('102-01-001'),('108-01-001'),('780-01-001'),('381-01-001'),('309-01-001'),('120-01-005')) as a(k) where not "
        "exists (select 1 from tblmuplan p where p.hesap_kodu=a.k)");
    // These two accounts tie the bank to the ledger: card collections show up under 108-01-001 in
    // the journals below, payments by company card under 309-01-001.
    Run("insert into tblbnkhessabit (sube_kodu,korheskodu,doviztipi,kormuhkodu) values (0,'POS',0,'108-01-001'), "
        "(0,'KART',0,'309-01-001')");
    Run("insert into tblkrtsozmas (inckeyno,sube_kodu,sozkod,bankakorheskodu) values (901,0,'BNK','POS')");
    // The 30 in blokajgun is what spaces the instalments 30, 60 and 90 days after the sale in
    // Collection.
    Run("insert into tblkrtsoztra (sube_kodu,inckeyno,krtsozmasinckeyno,taksitbit,tahsilatsekli,blokajgun,"
        "blokajgunilavegun) values (0,901,901,3,0,30,1)");
    // Two percent, with one account for the expense and one for its accrual. On 90 that is 1.8 on
    // each of them, with opposite signs.
    Run("insert into tblbnkkstmas (inckeyno,kstkodu,kstorani,kstzamani,masrafmuhkodu,tahakkukmuhkodu) values "
        "(901,'KOM',2,1,'780-01-001','381-01-001')");
    Run("insert into tblkrtsozkst (krtsoztrainckeyno,bnkkstinckeyno,i_yedek1) values (901,901,1)");
    // The limit of 1000 is lower than the 1200 that CompanyCard pays first, so that the refusal
    // can be tested before the limit is raised.
    Run("insert into tblkrtmasfirma "
        "(sube_kodu,krtkodu,heskesimgunu,odemegunu,kredikartbankahes,limitkontrol,kartlimiti) values "
        "(0,'FK1',15,10,'KART','E',1000)");
    Run("delete from tblbnkparamsube");
    Run("insert into tblbnkparamsube (sube_kodu,yedek1,yedek6,krtmsrfent,krtmsrftopluent) values (0,'H',1,'E','E')");
    // The rows above were written by plain SQL, so answers remembered from earlier parameter
    // queries have to be dropped before the rules read them.
    ForgetParamQueries();
}

// Builds the totals and then books the document with the given lists. A null list means that
// nothing was typed: a new closed invoice is refused for it if HIZLITAHSILAT asks for the details,
// while a correction keeps the payments it has. On false the reason is in d.errors.
static bool Save(
    TSampleDocument& d, TKartListe* collections, TKartListe* payments = nullptr, TKartListe* refunds = nullptr)
{
    d.fat.ToplamOlustur();
    TFaturaDocNumber number(&d.errors);
    return d.fat.HesaplaraIsle(&number, {.collected = collections, .paid = payments, .refunded = refunds});
}

// One net sum for each account, ordered by code so that the text is stable. Accounts whose entries
// cancel out are left out, and trim_scale drops trailing zeros, so 30.00 reads as 30.
static const char* const kJournal =
    "select string_agg(heskod||' '||t,',' order by heskod,t) from (select heskod, trim_scale(sum(tutar))::text t from "
    "muhagec where kayittipi in (1,2) group by heskod having sum(tutar)<>0) x";
// Also 0 when there are no entries at all, so it serves after a cancellation too. That something
// was posted has to be shown by the journal.
static const char* const kBalance =
    "select trim_scale(coalesce(sum(tutar),0))::text from muhagec where kayittipi in (1,2)";

// 120 in total: 30 in cash and 90 by card in three instalments, of which the bank keeps 2 %.
static void Collection()
{
    // Taken before the first save, to be compared table by table once the invoice is cancelled.
    const auto before = Tables();
    const auto pay = [](double cash, double card) {
        return TKartListe{
            .Satirlar = {{.Tutar = cash, .TahTipi = ttNakit},
                {.SozKodu = "BNK",
                    .TaksitSay = 3,
                    .Tutar = card,
                    .KartNo = "4543601234567890",
                    .KrtSozMasIncKeyNo = 901,
                    .KrtSozTraIncKeyNo = 901,
                    .TahTipi = ttKrediKarti}}};
    };
    TSampleDocument d;
    d.fat.Prm.HIZLITAHSILAT = 'E';
    d.Head("K00000000000001");
    d.fat.Ust.Tipi = ftKapali;
    d.Line("STK-001", 1, 100);
    // A closed invoice with HIZLITAHSILAT on cannot be saved without saying how it was paid.
    CHECK(!Save(d, nullptr) && d.errors.HataMesajiGetir().contains("Kart tahsilat bilgileri"));
    // The goods cost 100 and VAT adds 20. With 30 + 80 the lines fall 10 short, which is the
    // amount the message has to name; 30 + 90 fits.
    TKartListe wrong = pay(30, 80), right = pay(30, 90);
    CHECK(!Save(d, &wrong) && d.errors.HataMesajiGetir().contains("10,00"));
    CHECK(Save(d, &right) || d.Tell());
    Expect("cash", "select string_agg(io||' '||trim_scale(tutar)||' '||gecerli,',' order by sira) from kasa", "G 30 E");
    Expect("bank",
        "select string_agg(korheskodu||' '||ba||' '||trim_scale(tutar)||' '||(vadetarih::date-tarih::date),',' order "
        "by inckeyno) from bnkhestra",
        "POS B 30 30,POS B 30 60,POS B 30 90");
    // Each instalment bears its own deduction, 2 % of 30 = 0.6, on the side opposite to the
    // collection.
    Expect("deductions",
        "select string_agg(trim_scale(k.tutar)||' '||k.ba||' '||(b.vadetarih::date-b.tarih::date),',' order by "
        "k.inckeyno) from bnkheskstdetay k join bnkhestra b on b.inckeyno=k.bnkhestrainckeyno",
        "0.6 A 30,0.6 A 60,0.6 A 90");
    // A closed invoice leaves no entry on the customer's account.
    Expect("no debt", "select count(*)::text from cahar", "0");
    // Cash 30, bank 90 and expense 1.8 on one side meet accrual 1.8, VAT 20 and sales 100 on the
    // other: 121.8 each. The bank account shows the full 90, not 88.2.
    Expect("journal", kJournal,
        "100-01-001 -30,108-01-001 -90,381-01-001 1.8,391-01-020 20,600-01-001 100,780-01-001 -1.8");
    Expect("balance", kBalance, "0");
    // A dash stands for null. The cash line has neither value, and the card number is stored
    // masked although it was typed in full.
    Expect("typed",
        "select string_agg(coalesce(kartno,'-')||coalesce(update_kodu,'-'),',' order by inckeyno) from tahsilat",
        "--,454360******7890-");

    TSampleDocument again;  // corrected, with what was typed the first time
    again.fat.Prm.HIZLITAHSILAT = 'E';
    CHECK(again.Load("K00000000000001"));
    // The key belongs to the loaded document, so the lines can be read only after Load.
    TKartListe kept{.Satirlar = TahsilatKayitlariOku(again.fat.BelgeEntegrefkey())};
    CHECK(kept.Satirlar.size() == 2 && (Save(again, &kept) || again.Tell()));
    // Cash entries are not overwritten: the first one is marked invalid, an equally invalid
    // counter entry follows, and the new one is valid. The bank's rows are replaced instead, so
    // there are still three.
    Expect("cash again", "select string_agg(io||' '||trim_scale(tutar)||' '||gecerli,',' order by sira) from kasa",
        "G 30 H,C 30 H,G 30 E");
    Expect("bank again", "select count(*)||' '||trim_scale(sum(tutar)) from bnkhestra", "3 90");
    Expect("balance again", kBalance, "0");
    TSampleDocument last;
    last.fat.Prm.HIZLITAHSILAT = 'E';
    CHECK((last.Load("K00000000000001") && last.fat.Iptal(nullptr, true, false, true, fiDefault)) || last.Tell());
    Expect("no valid cash", "select count(*)::text from kasa where gecerli='E'", "0");
    Expect("nothing posted", kBalance, "0");
    // Cancelled cash entries stay in the table as invalid ones and would show up as a difference
    // below.
    Run("delete from tblkasa");
    for (const auto& [table, contents] : Tables())
        if (before.at(table) != contents)
            std::printf("%s is not as it was\n", table.c_str()), failures++;
}

// The bank has paid the first of three instalments. A correction keeps that; whoever would undo it is refused, whatever
// the company asks by now.
static void PaidByTheBank()
{
    const auto pay = [](int instalments) {
        return TKartListe{
            .Satirlar = {{.SozKodu = "BNK",
                .TaksitSay = instalments,
                .Tutar = 600,
                .KrtSozMasIncKeyNo = 901,
                .KrtSozTraIncKeyNo = 901,
                .TahTipi = ttKrediKarti}}};
    };
    // The marks are printed right behind the amount, and a row that lacks either of them prints
    // none, because joining with null gives null. The number at the end counts the deductions.
    const char* const kMatched =
        "select string_agg(trim_scale(tutar)||coalesce(yedek1||yedek16,''),' ' order by inckeyno)||"
        "' '||(select count(*) from bnkheskstdetay) from bnkhestra";
    TSampleDocument d;
    d.fat.Prm.HIZLITAHSILAT = 'E';
    d.Head("K00000000000003");
    d.fat.Ust.Tipi = ftKapali;
    d.Line("STK-001", 1, 500);
    TKartListe three = pay(3), two = pay(2);
    CHECK(Save(d, &three) || d.Tell());
    // Marks the oldest of the three rows, the first instalment, as matched with a statement of the
    // bank.
    Run("update tblbnkhestra set yedek1='E', yedek16='BANK' where inckeyno=(select min(inckeyno) from bnkhestra)");

    // The protection must not hang on HIZLITAHSILAT, so each case runs with the setting on and
    // off.
    for (const QChar asked : {'E', 'H'}) {
        TSampleDocument again;
        again.fat.Prm.HIZLITAHSILAT = asked;
        CHECK(again.Load("K00000000000003"));
        // Changes something that has no bearing on the payment, so the save has to leave the
        // bank's rows alone.
        again.fat.FGnlKalemler.GetKalem(0)->Ekalan = "note";
        CHECK(Save(again, nullptr) || again.Tell());
        Expect("matched", kMatched, "200EBANK 200 200 3");
        // Two instalments of 300 would have to replace the three of 200, and one of those is
        // matched.
        CHECK(!Save(again, &two) && again.errors.HataMesajiGetir().contains("hesap özetinde"));
        TSampleDocument gone;
        gone.fat.Prm.HIZLITAHSILAT = asked;
        CHECK(gone.Load("K00000000000003") && !gone.fat.Iptal(nullptr, true, false, true, fiDefault)
            && gone.errors.HataMesajiGetir().contains("iade ile eşleşmiş"));
        TSampleDocument open;
        open.fat.Prm.HIZLITAHSILAT = asked;
        CHECK(open.Load("K00000000000003"));
        // An open invoice would give up its collection, so this change is refused like a new list.
        open.fat.Ust.Tipi = ftAcik;
        CHECK(!Save(open, nullptr) && open.errors.HataMesajiGetir().contains("hesap özetinde"));
        // Three refusals later the rows, the marks and the deductions must be as before.
        Expect("matched still", kMatched, "200EBANK 200 200 3");
    }
    // Without the marks nothing holds the invoice any more, and it can be cancelled.
    Run("update tblbnkhestra set yedek1=null, yedek16=null");
    TSampleDocument free;
    CHECK((free.Load("K00000000000003") && free.fat.Iptal(nullptr, true, false, true, fiDefault)) || free.Tell());
    Run("delete from tblkasa");
}

// An open invoice of which a part is collected: the account shows both.
static void PartOfAnOpenInvoice()
{
    TSampleDocument d;
    d.Head("K00000000000002");
    // Allows a collection on an invoice that stays open; here 50 of 120.
    d.fat.Ust.AcikFaturaTahsilat = true;
    d.Line("STK-001", 1, 100);
    TKartListe part{.Satirlar = {{.Tutar = 50, .TahTipi = ttNakit}}};
    CHECK(Save(d, &part) || d.Tell());
    Expect("account",
        "select string_agg(trim_scale(borc)||'/'||trim_scale(alacak)||' '||hareket_turu,',' order by inc_key_number) "
        "from cahar",
        "120/0 B,0/50 D");
    // The customer's account nets both entries: 120 owed less 50 paid leaves 70.
    Expect("journal", kJournal, "100-01-001 -50,120-01-001 -70,391-01-020 20,600-01-001 100");

    // A contract has one account for debts, and one for what is paid; the tick leaves payments on the customer's own.
    Run("insert into tblbaglanti (baglantino, cari_kod, status, tipi, tutar, borchesapkodu) values (5, '120001', 'A', "
        "'1234', 1000, '120-01-005')");
    d.fat.Ust.BaglantiNo = 5;
    // The 120 owed goes to the contract's account 120-01-005, the 50 paid to the customer's own
    // 120-01-001.
    const char* const own = "100-01-001 -50,120-01-001 50,120-01-005 -120,391-01-020 20,600-01-001 100";
    for (const auto& [contract, journal] :
        {std::pair("alishesapkodu=null", own),
            {"alishesapkodu='120-02-001'", "100-01-001 -50,120-01-005 -120,120-02-001 50,391-01-020 20,600-01-001 100"},
            {"kasaanacariisle='E'", own}}) {
        // The changes add up: alishesapkodu is still set when kasaanacariisle is ticked, so the
        // third round proves that the tick outweighs it.
        Run(std::string("update tblbaglanti set ") + contract);
        // Null keeps the 50 collected at first, so each round posts the same amounts to other
        // accounts.
        CHECK(Save(d, nullptr) || d.Tell());
        Expect(contract, kJournal, journal);
    }
    CHECK(d.fat.Iptal(nullptr, false, false, true, fiDefault) || d.Tell());
    Run("delete from tblkasa");
}

// Paid with a card of the company, and given back: the refund pays the instalments that are open.
static void CompanyCard()
{
    const ProgramScope purchases(1, 2);
    TSampleDocument d(afAFat);
    d.fat.Prm.HIZLIODEME = 'E';
    d.Head("P00000000000001");
    d.fat.Ust.Tipi = ftKapali;
    d.Line("STK-001", 10, 100);
    TKartListe payment{.Satirlar = {{.SozKodu = "FK1", .TaksitSay = 2, .Tutar = 1200, .TahTipi = ttKrediKarti}}};
    // 10 pieces at 100 make 1200 with VAT, above the card's limit of 1000.
    CHECK(!Save(d, nullptr, &payment) && d.errors.HataMesajiGetir().contains("Limiti"));
    Run("update tblkrtmasfirma set kartlimiti=5000");
    CHECK(Save(d, nullptr, &payment) || d.Tell());
    // One row for each statement, 1200 / 2 = 600, neither of them paid yet.
    Expect("statements",
        "select string_agg(trim_scale(tutar)||' '||odendi,',' order by hesozettarih) from kartodemetra", "600 H,600 H");
    Expect("bank", "select string_agg(ba||' '||trim_scale(tutar),',') from bnkhestra", "A 600,A 600");
    Expect("purchase",
        "select trim_scale(sum(case when heskod='309-01-001' then tutar end))||' '||trim_scale(sum(tutar)) from "
        "muhagec where kayittipi in (1,2)",
        "-1200 0");

    const ProgramScope sales(1, 1);
    TSampleDocument back;
    back.fat.Prm.ALISIADEDET = 'E';
    back.Head("R00000000000001");
    back.fat.Ust.Tipi = ftIade;
    back.Line("STK-001", 6, 100);
    // The refund names the returned line, the purchase and its line, and the purchase's key, which
    // ties it to the payment made there. Six pieces at 100 make 720 with VAT.
    TKartListe refund{
        .Iadeler = {{.Sira = 1,
            .Stok = "STK-001",
            .IadeFaturaNo = d.fat.Ust.FatIrs_No,
            .IadeFaturaSira = 1,
            .Entegrefkey = d.fat.BelgeEntegrefkey(),
            .Satirlar = {{.SozKodu = "FK1", .TaksitSay = 2, .Tutar = 720, .TahTipi = ttKrediKarti}}}}};
    CHECK(Save(back, nullptr, nullptr, &refund) || back.Tell());
    const char* const statements =
        "select string_agg(trim_scale(odenentutar)||' '||odendi||c_yedek1||coalesce(c_yedek2,'-'),',' order by "
        "hesozettarih) from kartodemetra";
    // 720 is spread over both instalments, 360 each. That leaves 240 of 600 open, so odendi stays
    // H; the other two letters are the marks that the refund sets.
    Expect("refund", statements, "360 HEI,360 HEI");
    const TKartListe read = back.fat.Cards.IadeKartListesiGetir();
    CHECK(read.Iadeler.size() == 1 && read.Iadeler[0].Stok == "STK-001" && read.Iadeler[0].Satirlar.size() == 1
        && read.Iadeler[0].Satirlar[0].Tutar == 720 && read.Iadeler[0].Satirlar[0].TaksitSay == 2);
    Expect("balance", kBalance, "0");
    const char* const account = "select string_agg(concat_ws(' ',hareket_turu,trim_scale(borc),trim_scale(alacak)),',' "
                                "order by inc_key_number) from cahar where belge_no='R00000000000001'";
    // Remembered before the correction, since the point is that the entries stay the same,
    // whatever they are.
    const QString onAccount = Value(account);
    CHECK(Save(back, nullptr) || back.Tell());  // corrected without its refund, which stays
    Expect("refund kept", statements, "360 HEI,360 HEI");
    Expect("account kept", account, onAccount);
    Expect("balance kept", kBalance, "0");

    bool matched = false;  // the purchase cannot go while its return is there
    CHECK(IadeEslemeKontrol(d.fat, matched) && matched);
    // The return goes first. This takes back the 360 from each instalment and resets the marks,
    // after which the purchase is free.
    CHECK(back.fat.Iptal(nullptr, false, false, true, fiDefault) || back.Tell());
    Expect("open again", statements, "0 HH-,0 HH-");
    {
        // The purchase has to be cancelled under the program it was saved in, not under that of
        // the return.
        const ProgramScope again(1, 2);
        CHECK(!IadeEslemeKontrol(d.fat, matched) && (d.fat.Iptal(nullptr, false, false, true, fiDefault) || d.Tell()));
    }
    // The five counts are added before the empty text turns the sum into text, so a single row
    // left anywhere makes it differ from 0.
    Expect("nothing left",
        "select (select count(*) from kartodemetra)+(select count(*) from odeme)+(select count(*) from "
        "bnkhestra)+(select count(*) from fatiadeesleme)+(select count(*) from krtodemetradet)||''",
        "0");
}

// Terms needs no database and runs first. The rest needs the session, and Definitions before any
// invoice. The scenarios share one database and count all bank rows or postings, so each has to
// clear away its own. The number of failures is the exit code.
int main()
{
    Terms();
    const db::TestDatabase database;
    const auto session = LogIn({"demo", "demo"}, database.login());
    const SessionScope inForce(session.get());
    const ProgramScope invoices(1, 1);
    Definitions();
    Collection();
    PaidByTheBank();
    PartOfAnOpenInvoice();
    CompanyCard();
    return failures;
}
