// General vouchers in the demo company: what each kind of line writes, and that a voucher is whole or absent.
#include "module/banking/dialogs/vouchers/voucher_detail.h"
#include "module/banking/engine/vouchers/whole_voucher.h"
#include "module/banking/rules/accounts/bank_log.h"
#include "module/banking/rules/vouchers/voucher_numbers.h"
#include "module/banking/screens/vouchers/voucher_list.h"
#include "module/core/format/dates.h"
#include "module/core/session/login.h"
#include "module/core/session/tests/at_once.h"
#include "module/core/settings/special_params.h"
#include "module/core/settings/tests/stored_rows.h"
#include "module/entry/main_data_module.h"
#include "module/invoice/posting/ledger/provider_factory.h"
#include "module/ui/links/form_link.h"
#include "platform/base/errors.h"
#include "platform/database/test_database.h"
#include "platform/ui/questions.h"
#include "platform/ui/screen.h"

using TLines = std::vector<TDekotraItem>;
// Set by main before the first test. EachKindOfLine needs it to open a test case of its own for
// each row of its table.
static const db::TestDatabase* company;

static QString Ledger(const QString& more = {})
{
    // Debit is positive and credit negative. Kind 3 is left out because a line that was replaced
    // stays in the table under it, as ChangedLine shows. Extra columns are passed with their
    // leading comma.
    return Rows("heskod, tutar" + more, "tblmuhagec where kayittipi not in (3,5)", "sira");
}
static QString Customers()
{
    return Rows("borc, alacak, doviz_tutar, vade_tarihi::date", "tblcahar", "inc_key_number");
}
static QString Stock() { return Rows("sthar_htur, sthar_gckod, sthar_gcmik, sthar_nf, sthar_bf", "tblsthar", "sira"); }

static QString Everything()
{
    // A picture of the tables that a voucher touches, compared before and after. Totals are
    // trimmed so that 0.00 equals 0, and an item whose totals are back at zero counts as one that
    // never moved.
    QString all = Ledger() + Rows("trim_scale(cm_borct), trim_scale(cm_alact)", "tblcasabit", "cari_kod")
        + Rows("stok_kodu", "tblstokph where top_giris_mik<>0 or top_cikis_mik<>0");
    // Whole rows, sorted by their own text, so the order in which the server returns them does not
    // matter.
    for (const char* table : {"tbldekomas", "tbldekotra", "tblcahar", "tblbnkhestra", "tblsthar", "tblmuhfis"})
        all += '|' + Rows("t::text", QString(table) + " t", "t::text");
    return all;
}

// Takes the lines by value because it dates them. The due dates and the texts expected in the
// tests count from this 4 May 2026. Answers the voucher's number in the series GD.
static int Save(TLines lines, const TPrepareVoucherLine& prepare = {})
{
    for (TDekotraItem& line : lines)
        line.TARIH = line.VALORTRH = DateOf(2026, 5, 4);
    return SaveNewVoucher("GD", lines, prepare);
}

static QString Refusal(const TLines& lines)
{
    // An empty answer means that the voucher was saved. Other exceptions are not caught and end
    // the test.
    try {
        Save(lines);
    } catch (const EKorvanWarning& reason) {
        return reason.what();
    }
    return {};
}

static void Begin()
{
    // The expected rows depend on these settings, so each test starts without them and turns on
    // what it needs. It must run inside the test case that undoes it, except for the last test,
    // which nothing follows.
    for (const char* key : {"TEVKIFAT", "ETIPLIHAREKET", "DOVIZLIVADEBOL", "DEKONTNOON", "STOKSUBEGIRILECEK"})
        RemoveSetting("DEKONT", key);
    Set("update tblparam set banka_entegre='E'");
}

// Debit: 1000 + 200 - 150 - 10 - 100 = 940 and 400 + 80. Credit: 1000 and 420.
static const TLines mixed{
    {.C_M = "M",
        .KOD = "770-03-001",
        .B_A = "B",
        .TUTAR = 1000,
        .KDV_ORAN = 20,
        .YEDEK3 = 200,
        .YEDEK4 = 150,
        .YEDEK5 = 10,
        .TEV_TUTAR = 100,
        .TEV_HESAP_KODU = "360-01-001"},
    {.C_M = "S", .KOD = "STK-001", .B_A = "B", .TUTAR = 400, .KDV_ORAN = 20, .YEDEK3 = 80, .MIKTAR = 4, .DEPO_KODU = 1},
    {.C_M = "X", .KOD = "320001", .B_A = "A", .TUTAR = 1000, .ACIKLAMA1 = "Ali'nin %2 payı"},
    {.C_M = "B", .KOD = "GAR-TL", .B_A = "A", .TUTAR = 420}};

static void EachKindOfLine()
{
    // Each row is one voucher of one line. In the first, 100 and 10 VAT go out in 4 pieces: the
    // ledger gets -100 and -10, the stock row a price of 100 / 4 = 25 and 110 / 4 = 27.5 with VAT.
    // With withholding, 20 VAT less 9 leaves 11 on the VAT account, and the 9 stands on two
    // further accounts with opposite signs. Where the line itself is on the VAT account, 100 less
    // 18 leaves 82.
    const struct {
        const char *settings, *parameters;
        TDekotraItem line;
        const char *ledger, *stock = "";
    } cases[] = {
        {"", "", {.C_M = "S", .KOD = "STK-001", .B_A = "A", .TUTAR = 100, .KDV_ORAN = 10, .YEDEK3 = 10, .MIKTAR = 4},
            "600-01-001 -100; 391-01-010 -10", "D C 4 25 27.5"},
        {"", "", {.C_M = "S", .KOD = "STK-001", .B_A = "B", .TUTAR = 100}, "153-01-001 100", "D G 1 -100 100"},
        {"", "update tbldekoprm set miktar='E'", {.C_M = "S", .KOD = "STK-001", .B_A = "B", .TUTAR = 100},
            "600-01-001 -100", "E G 0 -100 100"},
        {"ETIPLIHAREKET", "update tbldekoprm set miktar='E'", {.C_M = "S", .KOD = "STK-001", .B_A = "B", .TUTAR = 100},
            "153-01-001 100", "E G 0 100 100"},
        // A rate that the company does not have goes to the account of its first.
        {"", "", {.C_M = "M", .KOD = "770-03-001", .B_A = "B", .TUTAR = 100, .KDV_ORAN = 18, .YEDEK3 = 18},
            "770-03-001 100; 191-01-020 18"},
        {"", "update tblafatuprm set c_yedek10='E'",
            {.C_M = "M", .KOD = "770-03-001", .B_A = "B", .TUTAR = 100, .KDV_ORAN = 20, .YEDEK3 = 20},
            "770-03-001 100; 191-01-005 20"},
        {"", "with m as (update tblafatuprm set c_yedek10='E') update tblparam set ind_kdv_hes_kod_1=null",
            {.C_M = "M", .KOD = "770-03-001", .B_A = "B", .TUTAR = 100, .KDV_ORAN = 20, .YEDEK3 = 20},
            "770-03-001 100; 770-03-001 20"},
        {"TEVKIFAT", "update tbldekoprm set kdvtevdetay='E'",
            {.C_M = "M",
                .KOD = "770-03-001",
                .B_A = "B",
                .TUTAR = 100,
                .KDV_ORAN = 20,
                .YEDEK3 = 20,
                .TEV_TUTAR = 9,
                .TEV_HESAP_KODU = "360-01-001",
                .TEVMUHKOD = "136-01-001"},
            "770-03-001 100; 191-01-020 11; 360-01-001 -9; 136-01-001 9"},
        {"TEVKIFAT", "update tbldekoprm set kdvtevdetay='E'",
            {.C_M = "M",
                .KOD = "191-01-020",
                .B_A = "B",
                .TUTAR = 100,
                .TEV_TUTAR = 18,
                .TEV_HESAP_KODU = "360-01-001",
                .TEVMUHKOD = "136-01-001"},
            "191-01-020 82; 360-01-001 -18; 136-01-001 18"},
        {"", "update tblparam set banka_entegre='H'", {.C_M = "B", .KOD = "120001", .B_A = "B", .TUTAR = 5},
            "120-01-001 5"},
        {"", "update tblparam set mh_hes_ent='H'", {.C_M = "S", .KOD = "STK-001", .B_A = "B", .TUTAR = 8, .MIKTAR = 2},
            "", "D G 2 4 4"}};
    for (const auto& one : cases) {
        // Opened within the loop, so the parameters that one row changes do not reach the next,
        // and each voucher gets number 1 again.
        const db::TestCase undone(*company);
        Begin();
        if (*one.settings)
            WriteSetting("DEKONT", one.settings, "");
        if (*one.parameters)
            Set(one.parameters);
        // Taken after the parameters are set, so that the comparison at the end measures the
        // voucher alone.
        const QString before = Everything();
        Save({one.line});
        SAME(Ledger(), one.ledger);
        SAME(Stock(), one.stock);
        CHECK(DekontSil("GD", "1", "Deneme").IsDeleted);
        SAME(Everything(), before);
    }
}

static void PostedSeenAndDeleted()
{
    const QString before = Everything();
    // Only the third line, the customer's, gets due dates. Each entry is a number of days, a
    // percentage and an amount: 1000 becomes 333.33, 333.33 and 333.34, which add up again, and 30
    // days from 4 May is 3 June.
    const auto dueDates = [](TGenelDekont& line) {
        if (line.DekoTra.SIRA_NO == 3)
            line.VadelerList = {{30, 33.33, 333.333}, {60, 33.33, 333.333}, {90, 33.34, 333.334}};
    };
    CHECK(Save(mixed, dueDates) == 1);
    // The step of the loop posts the voucher again, and the second pass must find the same rows,
    // neither doubled nor missing. It also runs after the second pass, so the rest of the test
    // works on a voucher posted again twice.
    for (int again = 0; again < 2; again++, DekontEntegreEt("GD", 1, dueDates)) {
        SAME(Ledger(),
            "770-03-001 1000; 191-01-020 200; 360-02-001 -150; 360-02-002 -10; 360-01-001 -100; 153-01-001 400; "
            "191-01-020 80; 320-01-001 -1000; 102-01-001 -420");
        SAME(Customers(), "0 333.33 0 2026-06-03; 0 333.33 0 2026-07-03; 0 333.34 0 2026-08-02");
        SAME(Stock(), "D G 4 100 120");
        SAME(Rows("ba, tutar, belgeno, entegrefkey", "bnkhestra"), "A 420 GD1 11$00000GD0000000100004BGAR-TL");
    }
    // The apostrophe would end an SQL literal and the %2 would be taken for a placeholder, if the
    // text were put into a statement carelessly.
    SAME(Rows("aciklama", "tblcahar where odeme_gunu=30"), "Ali'nin %2 payı");

    QString seen;
    // Stands in for the user: when the form opens, it notes what is shown and presses OK, which
    // lets the opening return.
    const TPreparedAnswers user({.Form = [&](TForm& form) {
        auto& detail = dynamic_cast<TDekontDetayFrm&>(form);
        seen = QStringList{detail.SeriAciklama->Text(), detail.Borc->Text(), detail.Alacak->Text(),
            detail.BorcKdv->Text(), detail.cxKalemler->GetCells(5, 0), detail.cxKalemler->GetCells(5, 3),
            detail.cxKalemler->GetCells(12, 0)}
                   .join('|');
        detail.Click(*detail.OKBtn);
        return true;
    }});
    const TKorFormLink link{.ModulNo = 11, .ProgramNo = 2, .Controls = {{"SERI_NO", "GD"}, {"SIRA_NO", "1"}}};
    CHECK(TFaturaMainForm::Of(NeededSession()).OpenWithValues(11, 2, link.ToJson()));
    // The debit shown is 1000 + 200 - 150 - 10 = 1040 and 480, without taking off the withheld
    // 100; the VAT is 200 + 80.
    SAME(seen, "Genel dekont|1.520,00|1.420,00|280,00|Müşavirlik giderleri|Garanti ticari hesap|04.05.2026");
    // Emptied so that the check below passes only if Enter in the list opens the form a second
    // time.
    seen.clear();
    ProcessMessages();  // the list is read once the form is ready
    auto& list = dynamic_cast<TDekontListesiFrm&>(*Screen().ActiveForm());
    list.SIRA_NO->SetText({});
    list.Dekontlar->SetFocus();
    list.Type("\n");
    CHECK(seen.startsWith("Genel dekont|"));
    TFaturaMainForm::End(NeededSession());

    SAME(DekontSil("GD", "1", "Deneme").Description, "GD/1 dekontu silindi.");
    SAME(Everything(), before);
    // Deleting what is gone is answered with a plain no and raises nothing.
    CHECK(!DekontSil("GD", "1", "Deneme").IsDeleted);
}

static void AtOnceIntoTheLedger()
{
    const ProgramScope program(11, 2);
    // With these parameters the lines go straight into tblmuhfis, which the query below reads
    // instead of tblmuhagec.
    Set("update tblparam set muhenteg=1, muhcevrimici=1");
    const QString before = Everything();
    Save(mixed);
    // Posting again must not double them. Debit is 1000 + 200 + 400 + 80 = 1680, credit 150 + 10 +
    // 100 + 1000 + 420 = 1680, in 9 lines.
    DekontEntegreEt("GD", 1);
    SAME(Rows("n, b, a",
             "(select count(*) n, sum(tutar) filter (where ba='1') b, sum(tutar) filter (where ba='2') a from "
             "tblmuhfis) s"),
        "9 1680 1680");
    // The first line alone is 940 on the debit side. With the other parameters, EachKindOfLine
    // saves such one-sided vouchers. The comparison at the end shows that the refused one left
    // nothing behind.
    CHECK(!Refusal({mixed[0]}).isEmpty());  // it does not balance
    CHECK(DekontSil("GD", "1", "Deneme").IsDeleted);
    SAME(Everything(), before);
}

// The head office books for a branch, and so the ledger has no line of the voucher in its own.
static void LinesOfAnotherBranch()
{
    const ProgramScope program(11, 2);
    Database().run(
        "insert into tblsubeler (sube_kodu, isletme_kodu, unvan, merkezmi, aktif) values (7,1,'Ankara','H','E')");
    // Branch 7 gets a copy of the parameters of branch 0 in which only the branch code is
    // replaced.
    Database().run("insert into tblparam select (jsonb_populate_record(p, '{\"sube_kodu\":7}')).* from tblparam p "
                   "where sube_kodu = 0");
    WriteSetting("DEKONT", "STOKSUBEGIRILECEK", "");
    // The stock line is 400 and 80 VAT, so a credit of 480 to the customer balances it.
    TLines lines{mixed[1], {.C_M = "C", .KOD = "320001", .B_A = "A", .TUTAR = 480}};
    // Both fields are needed on each line: the mark that it belongs to a branch, and which one.
    for (TDekotraItem& line : lines)
        line.SUBEGIRILECEK = "E", line.YEDEK9 = 7;
    // The first pass has the lines in tblmuhagec, with the branch in yedek9, the second in
    // tblmuhfis under the branch itself. The query joins both tables, so one expected text serves
    // for either.
    for (const char* kind : {"update tblparam set muhenteg=0", "update tblparam set muhenteg=1, muhcevrimici=1"}) {
        Set(kind);
        const QString before = Everything();
        // The number is taken from the answer, as the second pass need not get the one that the
        // first gave back.
        const int number = Save(lines);
        DekontEntegreEt("GD", number);
        SAME(Rows("sube_kodu, alacak", "tblcahar") + '|' + Rows("sube_kodu", "tblsthar"), "7 480|7");
        SAME(Rows("sube, abs(tutar)::float",
                 "(select yedek9 sube, tutar from tblmuhagec where kayittipi not in (3,5)"
                 " union all select sube_kodu, tutar from tblmuhfis) t",
                 "abs(tutar)"),
            "7 80; 7 400; 7 480");
        CHECK(DekontSil("GD", QString::number(number), "").IsDeleted);
        SAME(Everything(), before);
    }
}

static void Serials()
{
    // Two pieces need two serial numbers of one piece each, matching the quantity of the laptops.
    const auto twoSerials = [](TGenelDekont& line) { line.StokSeriList = {{"S1", 1}, {"S2", 1}}; };
    const auto laptops = [](const char* side) {
        return TLines{{.C_M = "S", .KOD = "TKP-001", .B_A = side, .TUTAR = 100, .MIKTAR = 2, .DEPO_KODU = 1}};
    };
    const auto serials = [] { return Rows("seri_no, gckod", "tblseritra where seri_no in ('S1','S2')", "inckeyno"); };
    CHECK_RAISES(EKorvanWarning, Save(laptops("A"), twoSerials));  // they have not come in
    Save(laptops("B"), twoSerials);
    Save(laptops("A"), twoSerials);
    SAME(serials(), "S1 G; S2 G; S1 C; S2 C");
    // The refused voucher has used up no number: the entry is 1 and the exit 2. Deleting the exit
    // must take away its serial rows and leave those of the entry.
    CHECK(DekontSil("GD", "2", "").IsDeleted);
    SAME(serials(), "S1 G; S2 G");
}

static void ReferencesAndDocuments()
{
    // Only these two accounts are switched here. The VAT account is not, and so its line carries
    // no reference below although the voucher line has one.
    Database().run("update tblmuplan set hs_blkz='G' where hesap_kodu in ('770-03-001', '102-01-001')");
    Set("update tblmuhaprm set ref='E', cref2='G'");
    TLines lines{
        {.C_M = "M", .KOD = "770-03-001", .B_A = "B", .TUTAR = 100, .KDV_ORAN = 20, .YEDEK3 = 20, .FISNO = "F9"},
        {.C_M = "B", .KOD = "GAR-TL", .B_A = "A", .TUTAR = 120, .BELGE_TIPI = "Çek"}};
    lines[0].REFERANS = lines[1].REFERANS = "R1";
    Save(lines, [](TGenelDekont& line) { line.MT940DosyaAcikKullanilsin = true, line.MuhAcik = "Ekstre"; });
    // The first line has a document number of its own, F9, and its VAT line takes it over. The
    // second has none and gets the voucher's, GD1. The statement's text replaces the description
    // on all three.
    SAME(Ledger(", nullif(trim(muhrefkod), ''), belge_tipi, belge_no, aciklama"),
        "770-03-001 100 R1 Dekont F9 Ekstre; 191-01-020 20 Dekont F9 Ekstre; 102-01-001 -120 R1 Çek GD1 Ekstre");
}

static void WhatHangsOnItIsReleased()
{
    Save(mixed);
    Database().run("insert into tblefatura (sube_kodu, ftirsip, fatirs_no) values (0, '2', 'GD1')");
    Database().run("insert into tblcahar (sube_kodu, cari_kod, borc) values (0, '320001', 300)");
    // Matches the voucher's credit, the lower key, with the debt of 300 inserted after it.
    Database().run("insert into tblozelhesap (borcno, alacakno, tutar, tutar_alacak)"
                   " select max(inc_key_number), min(inc_key_number), 300, 300 from tblcahar");
    Database().run("update tblbnkhessabit set kilit='E'");
    // While the bank accounts are locked the deletion is refused, and the electronic invoice must
    // still be tied to GD1: nothing may be released halfway.
    CHECK(!DekontSil("GD", "1", "").IsDeleted);
    SAME(Rows("fatirs_no", "tblefatura"), "GD1");
    Database().run("update tblbnkhessabit set kilit='H'");
    CHECK(DekontSil("GD", "1", "").IsDeleted);
    // The invoice no longer names the voucher, and the debt stays, with nothing of it closed any
    // more.
    SAME(Rows("fatirs_no", "tblefatura") + Rows("borc, kapatilmis_tutar::float", "tblcahar"), "300 0");
}

static void GoesWithItsBankRecord()
{
    const QString before = Everything();
    Save(mixed);
    // Ties the voucher to the bank record V1. Cancelling that record must then delete the voucher
    // and all that it posted.
    Database().run("insert into tblbnkmuhvirman values ('V1', 'GD', 1)");
    BankaIslemIptal({.EntegrefKey = "37013V1", .ReferansNo = "V1"});
    SAME(Everything(), before);
}

static void DueDatesInDollars()
{
    WriteSetting("DEKONT", "DOVIZLIVADEBOL", "");
    const TDekotraItem line{.C_M = "C",
        .KOD = "120001",
        .B_A = "B",
        .TUTAR = 2000.01,
        .KDV_ORAN = 20,
        .YEDEK3 = 400,
        .DOVTIP = 1,
        .DOVTUT = 50,
        .KDVDOVIZ = 10,
        .DOVTL = "D"};
    // With VAT it is 2400.01, and half of that is no whole number of kuruş: the first part gets
    // 1200.01, the second 1200. The foreign amount of 50 + 10 is split into 30 and 30.
    Save({line}, [](TGenelDekont& one) { one.VadelerList = {{0, 50, 30}, {10, 50, 30}}; });
    SAME(Customers(), "1200.01 0 30 2026-05-04; 1200 0 30 2026-05-14");
}

static void ProjectsAndTexts()
{
    Set("update tbldekoprm set yedek5='E'");
    const TDekotraItem line{.C_M = "M",
        .KOD = "770-03-001",
        .B_A = "A",
        .TUTAR = 60,
        .KDV_ORAN = 20,
        .YEDEK3 = 12,
        .YEDEK4 = 5,
        .ACIKLAMA1 = QString(60, 'x')};
    // The first entry is empty and the second holds 48 for project P2, which is 40 and 8 VAT. It
    // gets its own pair of ledger lines beside the 60 and 12 of the voucher line, told apart by
    // the five characters of the key from the 19th on.
    Save({line}, [](TGenelDekont& one) { one.prkalemleri = {{}, {.ProjeKodu = "P2", .Local = {48, 40, 8}}}; });
    SAME(Ledger(", substr(entegrefkey, 19, 5)"),
        "770-03-001 -60 00001; 770-03-001 -40 00002; 391-01-020 -12 00001; 391-01-020 -8 00002");
    // The description is cut so that the ending fits: 34 characters and the 16 of the ending make
    // 50.
    SAME(Rows("aciklama", "tblmuhagec where tutar=-12"), QString(34, 'x') + " SN:GD DN:1 KDV.");
    CHECK(DekontSil("GD", "1", "").IsDeleted && Ledger().isEmpty());
}

// The order's customer owes 60 on it, so of the 180 that he pays 120 are an advance: 100 and 20 VAT.
static void OrderAdvance()
{
    const TDekotraItem paid{.C_M = "C", .KOD = "120001", .B_A = "A", .TUTAR = 180, .RAPOR_KODU2 = "S1"};
    Save({paid});
    // Until the accounts for advances are set up further down, the same payment makes a single
    // customer line.
    SAME(Ledger(), "120-01-001 -180");  // without accounts for advances
    CHECK(DekontSil("GD", "1", "").IsDeleted);
    Database().run("update tblparam set crapkod='E'");
    Set("insert into tblfatuisk (sube_kodu, ozelkod2degeri, alis_hes_kod_4, alis_hes_kod_5) values (0, ' ', '340-01', "
        "'340-02')");
    Database().run("insert into tblsipamas (sube_kodu, ftirsip, fatirs_no, cari_kodu) values (0, '6', 'S1', '120001')");
    Database().run("insert into tblsipatra (sube_kodu, sthar_ftirsip, fisno, sthar_aciklama, sira, sthar_kdv)"
                   " values (0, '6', 'S1', '120001', 1, 20)");
    Database().run("insert into tblcahar (sube_kodu, cari_kod, tarih, belge_no, borc) values (0, '120001', "
                   "'2026-01-01', 'S1', 60)");
    // A second payment for the same order in the same voucher. The first has already used up the
    // 60 that were owed, so the whole 12 is an advance: 10 and 2 VAT.
    TDekotraItem second = paid;
    second.TUTAR = 12;
    Save({paid, second});
    SAME(Ledger(),
        "120-01-001 -180; 340-01 100; 340-02 -100; 391-01-020 20; 391-01-010 -20; "
        "120-01-001 -12; 340-01 10; 340-02 -10; 391-01-020 2; 391-01-010 -2");
}

static void ChangedLine()
{
    Save(mixed);
    TGenelDekont line;
    line.DekoTra = ReadVoucherLines("GD", 1)[2];
    // Without its parameters the line refuses to post. They are set next, and then the same call
    // succeeds.
    CHECK_RAISES(EAbort, line.Cari_Entegre_Kaydet(false, nullptr));
    line.DekontPrm = GetCachedParamQueryBySQL("DEKOPRM");
    line.MuhaPrm = GetCachedParamQuery(PRM_MUHASEBE);
    line.islem = dsEdit;
    line.YeniKayitTipi = false;
    // The old key must be kept before the customer is changed, since the new key is built from the
    // changed line. The old rows are found by the one, the new ones written under the other.
    line.eski_Enref = line.DekoTra.ENTEGREFKEY;
    line.DekoTra.KOD = "120001";
    line.enrefkey = VoucherLineKey(line.DekoTra, 3);
    line.Cari_Entegre_Kaydet(false, nullptr);
    SAME(Rows("cari_kod, inc_key_number", "tblcahar"), "120001 " + QString::number(line.IncKeynoList.value(0)));
    // The replaced ledger line stays as kind 3, and the new one follows it with the new customer's
    // account.
    SAME(Rows("kayittipi, heskod", "tblmuhagec where tutar=-1000", "sira"), "3 320-01-001; 2 120-01-001");
    SAME(Stock(), "D G 4 100 120");

    const auto ledger = createARProvider();
    line.Cari_Entegre_Kaydet(true, ledger.get(), true);
    CHECK(line.IncKeynoList.size() == 1 && ledger->GetLastAccountRecord());
    line.DekoTra.KOD = "YOK";
    // A customer that does not exist is refused by name, and the ledger must not go on offering
    // the record that the successful call before it had left.
    CHECK_RAISES(EKorvanWarning, line.Cari_Entegre_Kaydet(true, ledger.get(), true));
    CHECK(line.UyariNo.startsWith("YOK ") && !ledger->GetLastAccountRecord());
}

static void Refusals()
{
    // Both statements take 'C' to lock and 'H' to release, so one loop serves for both. The bank
    // account's column wants 'E', hence the translate.
    for (const auto& [lock, name] : {std::pair("update tblcasabit set c_yedek1=$1 where cari_kod='320001'", "320001 "),
             {"update tblbnkhessabit set kilit=translate($1,'C','E') where korheskodu='GAR-TL'", "GAR-TL "}}) {
        // Saved while the account is still open, so that deleting a voucher can be refused as well
        // as saving one.
        const QString number = QString::number(Save(mixed));
        Database().run(lock, {"C"});
        const QString before = Everything();
        CHECK(Refusal(mixed).startsWith(name));
        CHECK(DekontSil("GD", number, "").Description.startsWith("GD/" + number + " dekontu silinemedi. " + name));
        SAME(Everything(), before);
        Database().run(lock, {"H"});
    }
    Set("update tbldekoprm set st_kod=null");
    // The two vouchers saved in the loop are 1 and 2, and the refused ones took no number, so this
    // would have been 3.
    CHECK(Refusal(mixed).endsWith("GD/3/1"));
}

// The company has given up its ledger integration since. What it had posted goes all the same.
static void TheLedgerWasGivenUp()
{
    const QString atBanks = Rows("tutar", "tblbnkhestra");
    Save(mixed);
    Set("update tblparam set mh_hes_ent='H', banka_entegre='H'");
    CHECK(DekontSil("GD", "1", "").IsDeleted);
    // Ledger and customer rows must both be empty, and the bank movements what they were before.
    // Otherwise the joined texts differ.
    SAME(Ledger() + Customers() + Rows("tutar", "tblbnkhestra"), atBanks);
}

static void OnlyItsOwnRowsGo()
{
    Save(mixed);
    Database().run("insert into tblkurfaturasi values ('GD1')");
    // Four rows that carry the voucher's document number. Only the first goes with it: the others
    // differ in customer, in branch, or in having a key of another voucher. Their amounts 1 to 4
    // tell which are left.
    Database().run("insert into tblcahar (sube_kodu, cari_kod, belge_no, hareket_turu, borc, ent_ref_key) values"
                   " (0, '320001', 'GD1', 'A', 1, null), (0, '120001', 'GD1', 'A', 2, null),"
                   " (7, '320001', 'GD1', 'A', 3, null), (0, '320001', 'GD1', 'A', 4, '11A00000000000001')");
    CHECK(DekontSil("GD", "1", "", true).IsDeleted);
    SAME(Rows("borc", "tblcahar", "borc") + Rows("kurfarkifatirsno", "tblkurfaturasi"), "2; 3; 4");

    // The key of voucher 123456 is the beginning of that of 12345600.
    WriteSetting("DEKONT", "DEKONTNOON", "");
    for (const char* number : {"123456", "12345600"}) {
        // The next number is read from tbldekono, so setting it there decides which number the
        // save takes.
        Database().run("update tbldekono set dekont_no=$1", {number});
        Save({mixed[1]});
    }
    CHECK(DekontSil("GD", "123456", "").IsDeleted);
    SAME(Ledger(", substr(entegrefkey, 11, 10)"), "153-01-001 400 0012345600; 191-01-020 80 0012345600");
}

static void Numbers()
{
    // Asking for the next number does not use it up, so two questions give the same answer. Only
    // DekontNoArttir moves the counter on.
    CHECK(GetSonrakiDekontNo("FT") == 1 && GetSonrakiDekontNo("FT") == 1);
    CHECK(DekontNoArttir("FT") == 1 && GetSonrakiDekontNo("FT") == 2);
    Database().run("insert into tbldekono values (7, 'FT', 9)");
    Database().run("insert into tbldekomas (sube_kodu, seri_no, dekont_no) values (7, 'FT', 2)");
    // Branch 7 now has a voucher 2 in this series and a counter at 9. The answer is then 9 and no
    // longer 2.
    CHECK(GetSonrakiDekontNo("FT") == 9);
    // Numbers are filled with zeros to eight characters, whether or not they begin with letters.
    CHECK(DekontNoMetni("00042") == "00000042" && DekontNoMetni("AB12") == "0000AB12");
}

static void EachStepFails()
{
    const std::function<bool()> deeds[] = {
        [] { return Save(mixed) > 0; }, [] { return DekontSil("GD", "1", "").IsDeleted; }};
    // The second deed deletes the voucher that the first has left, so their order matters.
    for (const auto& deed : deeds) {
        const QString before = Everything();
        // Lets the first server call fail, then the second, and so on, until the deed needs fewer
        // calls than that and succeeds. After each failure, raised or answered with a no,
        // everything must be as before.
        for (int step = 1; step < 200; step++) {
            try {
                const db::ServerCalls calls(step);
                if (deed())
                    break;
            } catch (const std::runtime_error&) {
            }
            SAME(Everything(), before);
        }
        // Fails if the deed has never succeeded within the 199 steps, when the loop would
        // otherwise have proved little.
        CHECK(Everything() != before);
    }
}

static void FewRoundTrips()
{
    const auto trips = [](int count) {
        TLines lines;
        // The four lines of mixed balance together, so the counts used below, multiples of 4, give
        // balanced vouchers.
        for (int i = 0; i < count; i++)
            lines.push_back(mixed[size_t(i % 4)]);
        const db::ServerCalls calls;
        CHECK(DekontSil("GD", QString::number(Save(lines)), "").IsDeleted);
        return calls.texts.size();
    };
    // Run once uncounted, so that what is read only the first time does not weigh on the smaller
    // count.
    trips(4);
    const size_t few = trips(20), many = trips(200);
    std::printf("round trips to save and delete: %zu for 20 lines, %zu for 200\n", few, many);
    // Ten times the lines may cost at most twice the round trips. A statement for each line would
    // break this.
    CHECK(many <= 2 * few);
}

static void EightUsers()
{
    Begin();
    // Runs outside a test case, with eight users saving at once. Each must get a number of its
    // own, with no gap and none twice.
    AtOnce(8, [](int) { Save(mixed); });
    SAME(Rows("dekont_no", "tbldekomas", "dekont_no"), "1; 2; 3; 4; 5; 6; 7; 8");

    // Each voucher is deleted by two at once, and one of them is told that it is gone.
    std::atomic<int> deleted = 0;
    // Users 0 and 1 take voucher 1, users 2 and 3 voucher 2, and so on up to 4. The counter is
    // atomic because all of them add to it.
    AtOnce(8, [&](int user) { deleted += DekontSil("GD", QString::number(1 + user / 2), "").IsDeleted; });
    CHECK(deleted == 4);
    // Eight vouchers credited the customer with 1000 each and four are gone, so 4000 stay: no
    // total was lost or subtracted twice.
    SAME(Rows("cm_alact::float", "tblcasabit where cari_kod='320001'"), "4000");
}

int main()
{
    const db::TestDatabase database;
    company = &database;
    const auto session = LogIn({"demo", "demo"}, database.login());
    // The session has to be in force before any test, since the code under test asks for the
    // current one.
    const SessionScope inForce(session.get());
    // Not in the list below, because it opens a test case for each of its rows itself.
    EachKindOfLine();
    for (const auto& test :
        {PostedSeenAndDeleted, AtOnceIntoTheLedger, LinesOfAnotherBranch, Serials, ReferencesAndDocuments,
            WhatHangsOnItIsReleased, TheLedgerWasGivenUp, GoesWithItsBankRecord, DueDatesInDollars, ProjectsAndTexts,
            OrderAdvance, ChangedLine, Refusals, OnlyItsOwnRowsGo, Numbers, EachStepFails, FewRoundTrips}) {
        // Undoes the test's changes at the end of each round, so the tests do not depend on one
        // another and each begins with voucher 1.
        const db::TestCase undone(database);
        Begin();
        test();
    }
    // Last, because what it saves is not undone.
    EightUsers();
    return failures;
}
