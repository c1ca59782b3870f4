// Cheques on record are found again, and protested ones are paid with money that came in.
#include "module/banking/engine/cheques/protested_posting.h"
#include "module/banking/dialogs/cheques/paper_picker.h"
#include "module/banking/dialogs/cheques/protested_payment.h"
#include "module/banking/dialogs/vouchers/journal_voucher.h"
#include "module/banking/engine/cheques/tests/sample_slips.h"
#include "module/banking/engine/open_items/document_link.h"
#include "module/banking/rules/cards/payment_lines.h"
#include "module/core/session/login.h"
#include "module/core/session/tests/at_once.h"
#include "module/dispatch/screens/tests/menu_user.h"
#include "module/ui/grids/str_grid.h"
#include "platform/database/test_database.h"

// Drives the windows and functions that search for cheques, pay protested ones out of collected
// money, and lead from a movement to its slip or voucher. Rows are prepared by SQL through Run()
// or by the sample slips. Where a window is involved, a test sets inDialog first and then calls
// the function that opens it, so the expectations on the window run inside that callback.
// Mismatches are printed and counted in failures, which main() returns, so one of them does not
// stop the rest. Five tests are undone one after another; the one with several users at once runs
// last, under a login of its own.
static void Run(const std::string& sql) { Database().run(sql); }

static void ChequesAreFound()
{
    // The numbers are handed out in order and end in 11 to 14. The third is 100 dollars worth 4230
    // lira, and the fourth belongs to another customer than the one the search starts with.
    EnterPapers({{100, 10}, {200, 40}, {4230, 50, 1, 100}, {300, 60, 0, 0, {}, "120002"}});
    // Cheque 11 gets the name of a bank and a number of its own, 12 the codes for its state and
    // place. The name in yeri and the code in sc_yeri are searched separately: "of a bank" finds
    // 11, "at the bank" finds 12.
    Run("update tblmcek set yeri='0062/Garanti', c_numara='77' where tutar=100; update tblmcek set sc_sondur='P', "
        "sc_yeri='T'"
        " where tutar=200");
    // Each case starts from the proposed conditions, which hold customer 120001 and leave the
    // protested 12 out, and changes only what it is about. So "from a day" finds 13 but not 12,
    // which is due in 40 days, and a lowest amount of 100,01 drops 11, worth exactly 100. The case
    // with the quote expects nothing: taken as SQL, its "or" would bring cheques back.
    const struct {
        const char* what;
        std::function<void(Tsc_rehber&)> ask;
        const char* found;  // the last digits of the numbers
    } cases[] = {{"what is proposed", [](Tsc_rehber&) {}, "11 13"},
        {"everybody's", [](Tsc_rehber& box) { box.verenk->SetText(""); }, "11 13 14"},
        {"protested", [](Tsc_rehber& box) { box.durum_kodu->SetItemIndex(2); }, "12"},
        {"at the bank, whatever became of them",
            [](Tsc_rehber& box) {
                // Changing the place alone would find nothing, as the proposed state keeps 12 out.
                box.yer_kodu->SetItemIndex(2);
                box.durum_kodu->SetItemIndex(3);
            },
            "12"},
        {"up to a day", [](Tsc_rehber& box) { box.max_tarih->SetDate(Today().addDays(10)); }, "11"},
        {"from a day", [](Tsc_rehber& box) { box.min_Tarih->SetDate(Today().addDays(11)); }, "13"},
        {"by amount", [](Tsc_rehber& box) { box.mintutar->SetText("100,01"); }, "13"},
        {"in lira", [](Tsc_rehber& box) { box.rgDoviz->SetItemIndex(1); }, "11"},
        {"in dollars",
            [](Tsc_rehber& box) {
                box.rgDoviz->SetItemIndex(0);
                box.DovizTipi->SetText("1");
            },
            "13"},
        {"of a bank", [](Tsc_rehber& box) { box.banka->SetText("0062/Garanti"); }, "11"},
        {"by the number on it", [](Tsc_rehber& box) { box.numara->SetText("77"); }, "11"},
        {"a quote is a letter", [](Tsc_rehber& box) { box.banka->SetText("x' or '1'='1"); }, ""},
        {"serial", [](Tsc_rehber& box) { box.cekseri->SetText("S3"); }, "13"}};
    TMenuUser user;
    for (const auto& c : cases) {
        QStringList found;
        // One search brings two windows through here: the box with the conditions and, after its
        // tamam, the list of what was found. The list is cancelled once its numbers are read, so
        // no cheque is picked.
        user.inDialog = [&](TForm& form) {
            if (auto* box = dynamic_cast<Tsc_rehber*>(&form)) {
                for (const QString& fault : FormFaults(form))
                    std::printf("%s\n", qPrintable(fault)), failures++;
                c.ask(*box);
                box->Click(*box->tamam);
                return;
            }
            auto& list = dynamic_cast<TStrGrid&>(*form.FindComponent("Liste"));
            for (int row = 1; row < list.RowCount(); row++)
                if (const QString number = list.Cells(0, row); !number.isEmpty())
                    found += number.right(2);
            form.ModalResult = mrCancel;
        };
        CekSenetSec("MCEK", 9, ' ', 'B', "120001");
        if (found.join(' ') != c.found)
            std::printf("%s: %s\n", c.what, qPrintable(found.join(' '))), failures++;
    }

    // An unknown currency keeps the window open.
    user.inDialog = [](TForm& form) {
        auto& box = dynamic_cast<Tsc_rehber&>(form);
        box.rgDoviz->SetItemIndex(0);
        box.DovizTipi->SetText("99");
        box.Click(*box.tamam);
        // mrNone shows that tamam did not end the window. Close() then gives the search up, and it
        // must return an empty number.
        CHECK(box.ModalResult == mrNone);
        box.Close();
    };
    CHECK(CekSenetSec("MCEK", 9, ' ', 'B').isEmpty());
}

// The numbers that the first two sample cheques get when the tables start out empty. They hold
// only because each earlier test has been undone.
static const QString First = "A00000000000011", Dollars = "A00000000000012";

// Two protested cheques, of 1000 lira and of 100 dollars at 42.30, and 5000 lira that were collected.
static TKarsiliksizTahsilat Money()
{
    EnterPapers({{1000}, {4230, 30, 1, 100}});
    Run("update tblmcek set sc_sondur='P'");
    Run("insert into tbltahsilat (sube_kodu, entegrefkey, tahtip, sozkodu, tutar, dovtip, dovtutar)"
        " values (0, 'K1', 0, 'NAKİT', 5000, 0, 0)");
    // SiraNo is the key of the row just inserted; it ties the money to that row, whatever BelgeNo
    // says.
    return {.BelgeNo = "F1",
        .SiraNo = Value("select max(inckeyno) from tbltahsilat").toInt(),
        .Tutar = 5000,
        .Tarih = Today()};
}

// Turns the outcome into a text that a table of cases can hold: "paid", or the words of the
// warning that refused it. Other exceptions pass through to the caller.
static QString Pay(const TKarsiliksizTahsilat& money, const QString& number, double amount)
{
    try {
        KarsiliksizOdemeKaydet(money, mdMusteriCek, number, amount);
        return "paid";
    } catch (const EKorvanWarning& refusal) {
        return QString::fromUtf8(refusal.what());
    }
}

static void ProtestedChequesArePaid()
{
    const TKarsiliksizTahsilat money = Money();
    // The payments build on each other, so their order counts. After 600 of the 1000 lira, 400.01
    // is one kuruş too much and 400 fits exactly. Then 4000 of the 5000 are left: 100 dollars
    // would take 4230 and are refused, 50 take 2115 and bring the used sum to 3115. A refusal must
    // leave that sum as it was.
    const struct {
        QString number;
        double amount;
        const char* answer;
        double used;  // of the 5000
    } payments[] = {{First, 600, "paid", 600}, {First, 400.01, "ödenmemiş tutarı aşıyor", 600},
        {First, 400, "paid", 1000}, {First, 1, "ödenmemiş tutarı aşıyor", 1000},
        {Dollars, 100, "eşleştirilmemiş", 1000}, {Dollars, 50, "paid", 3115},
        {"A00000000000013", 1, "protestolu değil", 3115}};
    for (const auto& p : payments)
        if (const QString answer = Pay(money, p.number, p.amount);
            !answer.contains(p.answer) || EslesmisTutar(money) != p.used)
            std::printf(
                "%g of %s: %s, %g used\n", p.amount, qPrintable(p.number), qPrintable(answer), EslesmisTutar(money)),
                failures++;
    // For each payment: the cheque, what has been paid of it so far, this payment, the currency
    // and the amount in it. The second row thus reads 1000 and 400, and the cheque in dollars is
    // counted in dollars, 50 and not 2115.
    Expect("payments",
        "select string_agg(belgetipi||right(belgeno,2)||' '||trim_scale(tahsilattutar)||' '||trim_scale(belgetutar)||' "
        "'||"
        "doviztipi||' '||trim_scale(doviztutari), ', ' order by inckeyno) from ceksenettahesles",
        "C11 600 600 0 600, C11 1000 400 0 400, C12 50 50 1 50");

    // The document that was collected gets another number: its money is spent all the same.
    TKarsiliksizTahsilat renamed = money;
    renamed.BelgeNo = "F2";
    CHECK(EslesmisTutar(renamed) == 3115);

    // The collection is saved again: its row keeps its key, and is worth what it has paid.
    std::vector<TTahsilatList> rows = TahsilatKayitlariOku("K1");
    const int key = rows[0].IncKeyNo;
    // 3115 is exactly what has been used, the lowest amount the row may still have. One lira less
    // is refused below, with the used sum in the message.
    rows[0].Tutar = 3115;
    TahsilatKayitlariYaz("K1", "120001", rows);
    CHECK(rows[0].IncKeyNo == key && EslesmisTutar(money) == 3115);
    rows[0].Tutar = 3114;
    bool refused = false;
    try {
        TahsilatKayitlariYaz("K1", "120001", rows);
    } catch (const EKorvanWarning& refusal) {
        refused = QString::fromUtf8(refusal.what()).contains("3.115,00");
    }
    CHECK(refused);

    // In dollars, of a day before all rates: nothing is divided by it.
    TKarsiliksizTahsilat old = money;
    // The same row seen as 100 dollars, so what it has paid must be converted at the rate of its
    // date. Without a rate the answer is a warning that names the day.
    old.DovTip = 1;
    old.DovTutar = 100;
    old.Tarih = DateOf(2001, 2, 3);
    refused = false;
    try {
        EslesmisTutar(old);
    } catch (const EKorvanWarning& refusal) {
        refused = QString::fromUtf8(refusal.what()).contains("03.02.2001");
    }
    CHECK(refused);
    Run("insert into doviz (tarih, sira, dov_alis, dov_satis, eff_alis, eff_satis) values ('2001-02-02', 1, 2, 2, 2, "
        "2)");
    // At a rate of 2 the lira payments of 600 and 400 count as 300 and 200, and the 50 dollars as
    // they are: 550 together.
    CHECK(EslesmisTutar(old) == 550);  // a Saturday has that of Friday

    rows.clear();
    TahsilatKayitlariYaz("K1", "120001", rows);
    Expect("what the deleted row had paid is open again", "select count(*) from ceksenettahesles", "0");

    // Cash that has paid none may become money that is given back.
    for (const double amount : {100, -20}) {
        // Nothing is compared here: the test is that neither write throws. The second pass turns
        // the row saved with 100 into -20, which the rule about used money must let through.
        rows.resize(1);
        rows[0].Tutar = amount;
        TahsilatKayitlariYaz("K1", "120001", rows);
    }
}

static void TheUserPaysOne()
{
    const TKarsiliksizTahsilat money = Money();
    TMenuUser user;
    user.inDialog = [](TForm& form) {
        auto& box = dynamic_cast<TFrmKarsiliksizOdeme&>(form);
        for (const QString& fault : FormFaults(form))
            std::printf("%s\n", qPrintable(fault)), failures++;
        // The field for money already used is hidden as long as none is.
        CHECK(box.neEslestirilmemisTahTutar->AsFloat() == 5000 && !box.neEslestirilmisTahTutar->Visible());
        const auto type = [&](TKorEdit& field, const char* text) {
            // The old text is selected first, so that a second try replaces what was refused
            // instead of adding to it. Enter makes the field check itself.
            box.FocusControl(&field);
            field.SelectAll();
            box.Type(text);
            box.Type("\n");
            ProcessMessages();
        };
        type(*box.cek_no, "A99");
        // No cheque has this number, so the focus may not move on.
        CHECK(box.ActiveControl() == box.cek_no.get());
        type(*box.cek_no, "A12");
        // The short form A12 is filled up with zeros to the whole number, and what is open is
        // shown in the currency of the cheque, 100 dollars.
        CHECK(box.cek_no->Text() == Dollars && box.neOdenmemisCekTutar->AsFloat() == 100);
        // One more than the 100 that are open, so the focus stays here too.
        type(*box.neOdenenCekTutar, "101");
        CHECK(box.ActiveControl() == box.neOdenenCekTutar.get());
        type(*box.neOdenenCekTutar, "20");
        // 20 dollars at 42.30 are 846 lira.
        CHECK(box.neEslestirilmisTahTutar->Visible() && box.neEslestirilmisTahTutar->AsFloat() == 846);
        box.Click(*box.Tamam);
    };
    KarsiliksizOdemeGir(money);
    user.Heard("tamamlandı");
    CHECK(EslesmisTutar(money) == 846);
}

// Posted one by one or as a whole: the slip opens, at the cheque that the movement names or at its first one.
static void MovementsLeadToTheirSlip()
{
    // This cheque on another slip takes the number ending in 11. The sample slip therefore starts
    // with 12, and its first cheque cannot be mistaken for the first in the table.
    EnterPapers({{1}}, mdMusteriCek, "A00000000000002");
    EnterPapers({{2}, {3}});
    const std::pair<QString, QString> cases[] = {{"A00000000000013", "A00000000000013"}, {SampleSlip, Dollars}};
    for (const auto& [named, opened] : cases) {
        // The key of the slip is the same in both cases; only the number that the movement names
        // differs. Given the slip's own number, the link must fall back to its first cheque.
        const TKorFormLink link = SourceOfMovement(
            {.BelgeNo = named, .EntRefKey = BordroAnahtari(mdMusteriCek, SampleSlip, "120001"), .HareketTuru = 'G'})
                                      .Link();
        CHECK(link.ModulNo == 9 && link.ProgramNo == 3 && link.Controls.at(0).CtrlValue == opened);
    }
}

static void AVoucherIsRead()
{
    // Both keys begin with 09AX, so a search for exactly 09AX must not take voucher 4. The lines
    // of voucher 5 go in with the second first, to show that they are read by sira.
    Run("insert into tblmuhfis (yil_kodu, ay_kodu, fisno, sira, sube_kodu, entegrefkey, tarih, hes_kod, ba, tutar, "
        "islemsirano)"
        " values (2026,3,'4',1,0,'09AX1','2026-03-04','101-01-001','1',7,1), "
        "(2026,3,'5',2,0,'09AX','2026-03-05','120-01-001','2',9,2),"
        " (2026,3,'5',1,0,'09AX','2026-03-05','101-01-001','1',9,2)");
    // Only voucher 5 gets a heading; voucher 4 must open without one, with its description and
    // journal number empty.
    Run("insert into tblmuhmas (yil_kodu, ay_kodu, mas_fisno, sube_kodu, fistip, masacik1, res_yevm_no) values "
        "(2026,3,'5',0,'T','Çekler',77)");
    // The second case asks by the beginning of the key, which fits both vouchers, and expects 5.
    // The third adds the number to reach 4. Its two trailing blanks come from joining two empty
    // fields.
    const struct {
        TYevmiyeFisSorusu asked;
        const char *voucher, *lines;
    } cases[] = {{{2026, 3, "09AX"}, "5 Tahsil Fişi Çekler 77", "101-01-001 B,120-01-001 A"},
        {{2026, 3, "09A", true}, "5 Tahsil Fişi Çekler 77", "101-01-001 B,120-01-001 A"},
        {{.Yil = 2026, .Ay = 3, .Anahtar = "09A", .BasiYeter = true, .FisNo = "4"}, "4 Mahsup Fişi  ", "101-01-001 B"}};
    TMenuUser user;
    for (const auto& c : cases) {
        user.inDialog = [&](TForm& form) {
            auto& box = dynamic_cast<TFrmYevFisKay&>(form);
            for (const QString& fault : FormFaults(form))
                std::printf("%s\n", qPrintable(fault)), failures++;
            const QString voucher =
                QStringList{box.mas_fisno_lb->Text(), box.FisTipEdit->Text(), box.ACIKLAMA1->Text(), box.YevNo->Text()}
                    .join(' ');
            QStringList lines;
            for (int row = 0; row < 3; row++)
                if (const QString account = box.MuhFis_Grid->GetCells(2, row); !account.isEmpty())
                    lines += account + ' ' + box.MuhFis_Grid->GetCells(5, row);
            if (voucher != c.voucher || lines.join(',') != c.lines)
                std::printf("%s: %s\n", qPrintable(voucher), qPrintable(lines.join(','))), failures++;
            form.Close();
        };
        YevmiyeFisKayitlariGoster(c.asked);
    }
}

// Eight users at once: each takes 300 of a cheque of 1000.
static void NobodyPaysTooMuch()
{
    const TKarsiliksizTahsilat money = Money();
    // Three payments of 300 fit into 1000 and a fourth would make 1200, so five of the eight must
    // be refused however they overlap. Pay() swallows those refusals; the sum in the table
    // decides.
    AtOnce(8, [&](int) { Pay(money, First, 300); });
    Expect("paid", "select trim_scale(sum(belgetutar)) from ceksenettahesles", "900");
}

int main()
{
    const db::TestDatabase database;
    {
        // Declared before the session, so it outlives the session when the block ends.
        const db::TestCase nothingStays(database);
        const auto session = LogIn({"demo", "demo"}, database.login());
        const SessionScope inForce(session.get());
        for (const auto test :
            {ChequesAreFound, ProtestedChequesArePaid, TheUserPaysOne, AVoucherIsRead, MovementsLeadToTheirSlip}) {
            test();
            // Brings the tables back, so that the next test finds its cheques under the same
            // numbers again.
            nothingStays.Undo();
        }
    }
    const auto session = LogIn({"demo", "demo"}, database.login());
    const SessionScope inForce(session.get());
    NobodyPaysTooMuch();
    return failures;
}
