// Lists of e-documents, a row for each: what they show, what they offer, and what is done with a row.
#include "module/banking/engine/vouchers/whole_voucher.h"
#include "module/core/format/dates.h"
#include "module/dispatch/screens/tests/menu_user.h"
#include "module/edoc/dialogs/viewer/viewer_form.h"
#include "module/edoc/engine/boxes/branch_change.h"
#include "module/edoc/engine/documents/deeds.h"
#include "module/edoc/engine/documents/matches.h"
#include "module/edoc/engine/exchange/tests/trading.h"
#include "module/edoc/engine/records/envelope_records.h"
#include "module/edoc/screens/answers/answer_view_form.h"
#include "module/edoc/screens/answers/receipt_forms.h"
#include "module/edoc/screens/documents/check_form.h"
#include "module/edoc/screens/documents/hand_over_form.h"
#include "module/edoc/screens/documents/invoice_list_form.h"
#include "module/edoc/screens/documents/note_forms.h"
#include "module/edoc/screens/documents/purchase_form.h"
#include "module/edoc/screens/documents/restriction_form.h"
#include "module/edoc/screens/documents/waybill_list_form.h"
#include "module/edoc/engine/exchange/efatura_manager.h"
#include "module/invoice/form/windows/date_dialog.h"
#include "module/invoice/posting/tests/sample_document.h"
#include "module/ui/mail/send.h"
#include "platform/system/suite_libraries.h"
#include <QFile>

// Puts a whole grid into one string, cells parted by spaces and rows by '|', so that one literal
// checks content and order together. Two rows of two fields read "a 1|b 2", and an empty grid
// gives an empty string. Each field must be a column of the grid, since the result of the lookup
// is dereferenced.
static QString Shown(TKorvanGrid2& grid, std::initializer_list<const char*> fields)
{
    QStringList rows;
    for (int record = 0; record < grid.RowCount(); record++) {
        QStringList cells;
        for (const char* field : fields)
            cells << grid.View().Text(record, *grid.GetColumnByPropName(field));
        rows << cells.join(' ');
    }
    return rows.join('|');
}

// Makes the document's row the only selected one, so that the next deed works on it alone. It
// returns false if the list has no such row, which some tests expect.
static bool Choose(TBelgeBazliListe& list, const UblNode& document)
{
    // OfDocument may give several rows parted by '|'. The last one counts: "12|15" gives 15.
    const int key = OfDocument("e.inckeyno", document).section('|', -1).toInt();
    list.cxzarf2->ClearSelection();
    const bool there = list.LocateRow(key);
    ProcessMessages();
    return there;
}

// What the menu offers, by the names of its items.
static QString Offered(TBelgeBazliListe& list, TPopupMenu& menu)
{
    // Opening the menu runs its popup handler, which decides what is offered, so the items are
    // read only afterwards.
    menu.Open(list.cxzarf2);
    QStringList names;
    // Items that are hidden, unnamed or mere separators are left out. Names are cut to 12
    // characters, so KontrolEdildi_1_91 appears as "KontrolEdild".
    for (const TMenuItem* item : menu.Items())
        if (item->Visible && !item->Name().isEmpty() && item->Caption != "-")
            names << item->Name().left(12);
    return names.join(' ');
}

// ---- What is possible

static void DeedsByState()
{
    using enum TDocumentDeed;
    // An empty number means that the invoice is not matched. The second case differs from the
    // first only in its profile and gains the answers and their display; the third adds a number,
    // which takes away Refuse, MakePurchase and MakeVoucher and brings UndoMatch and ShowDocument.
    const struct {
        const char *kind, *number, *answer;
        int profile;
        bool cancelled;
        TDocumentDeeds expected;
    } cases[] = {
        {"2", "", "", 0, false, {HandOver, Check, MakePurchase, MakeVoucher, RebuildRows, CancelOutside}},
        {"2", "", "", 1, false,
            {HandOver, Check, MakePurchase, MakeVoucher, RebuildRows, CancelOutside, Answer, Refuse, ShowNote,
                ShowAnswer}},
        {"2", "A1", "", 1, false,
            {HandOver, Check, UndoMatch, ShowDocument, RebuildRows, CancelOutside, Answer, ShowNote, ShowAnswer}},
        {"2", "", "1", 1, false,
            {HandOver, Check, RebuildRows, CancelOutside, ShowNote, ShowAnswer}},  // it is not booked
        {"2", "A1", "0", 1, true, {HandOver, Check, UndoMatch, ShowDocument, RebuildRows, ShowNote, ShowAnswer}},
        {"1", "A1", "", 1, false, {Check, ShowDocument, RebuildRows, CancelOutside, ShowAnswer}},
        {"1", "A1", "0", 1, false, {Check, ShowDocument, RebuildRows, CancelOutside, ShowNote, ShowAnswer}},
    };
    for (const auto& c : cases) {
        TEDocumentRow row{.FatirsNo = c.number, .FtirSip = c.kind, .Durum = c.answer, .ProfileId = c.profile};
        // The envelope is the same in all cases, so a difference in the result comes from the
        // table's columns.
        row.ZarfDurum = 1300;
        row.ZarfTip = 1;
        if (c.cancelled)
            row.HariciFatIptalTarih = QDateTime::currentDateTime();
        // The sets are compared as wholes: a deed too many fails just like a missing one.
        CHECK(DeedsFor(row) == c.expected);
    }
}

static void WaybillDeedsByState()
{
    using enum TDocumentDeed;
    // A fixed day that is also handed to DeedsForWaybill, so the ages below do not depend on when
    // the test runs.
    const QDate today(2026, 5, 20);
    // With profile 5 an unanswered waybill can become a purchase only when more than seven days
    // have passed: at age 7 MakePurchase is missing, at age 8 it is there. With profile 4 it is
    // there on the first day.
    const struct {
        const char *kind, *number, *state;
        bool answered;
        int profile, age;
        TDocumentDeeds expected;
    } cases[] = {
        {"4", "", "0", false, 4, 0, {RebuildRows, Answer, Refuse, MakePurchase}},
        {"4", "", "0", false, 5, 7, {RebuildRows, Answer, Refuse}},
        {"4", "", "0", false, 5, 8, {RebuildRows, Answer, Refuse, MakePurchase}},
        {"4", "A1", "0", false, 4, 0, {RebuildRows, Answer, UndoMatch}},  // its goods are in stock
        {"4", "", "1", true, 4, 9, {RebuildRows, ShowAnswer}},
        {"4", "A1", "2", true, 4, 0, {RebuildRows, ShowAnswer, UndoMatch}},
        {"3", "A1", "2", true, 4, 0, {RebuildRows, ShowAnswer}},
        {"3", "A1", "0", false, 4, 0, {RebuildRows}},
    };
    for (const auto& c : cases) {
        TEDocumentRow row{.IncKeyNo = 1, .FatirsNo = c.number, .FtirSip = c.kind, .Durum = c.state};
        row.ProfileId = c.profile;
        row.YanitVar = c.answered;
        row.ZarfDurum = 1300;
        // The age is counted back from the fixed day: age 8 gives 12 May 2026 at the start of the
        // day.
        row.KayitTarihi = today.addDays(-c.age).startOfDay();
        CHECK(DeedsForWaybill(row, today) == c.expected);
    }
}

// ---- Invoices at their receiver

static void AnswersWithNote(TMenuUser& user, const char* note)
{
    // Only stores the handler; it runs when the next dialog opens. The pointer is copied, not the
    // text, so the note must live until then, as a literal does.
    user.inDialog = [note](TForm& shown) {
        CHECK_SAME(FormFaults(shown).join('\n'), "");
        // A cast to a reference throws if the dialog is of another type, so this line also checks
        // which dialog came.
        auto& form = dynamic_cast<TfrmRedKabulAcik&>(shown);
        form.memAcik->SetText(note);
        form.Click(*form.btntamam);
    };
}

// Leaves lamps accepted and both invoices unmatched, which the later tests build on.
static void ReceivedInvoices(const UblNode& lamps, const UblNode& basic)
{
    TMenuUser user;
    auto& list = user.Open<TFaturaBazliListeleme>(113);
    CHECK_SAME(Shown(*list.cxzarf2, {"FATIRS_NO", "PROFILEID", "DURUM", "KONTROLDURUM", "DOVTIPISIM", "GENELTOPLAM"}),
        "Kaydedilmemiş Temel Fatura Yanıt Bekliyor Hayır TL 1.200,00|"
        "Kaydedilmemiş Ticari Fatura Yanıt Bekliyor Hayır TL 1.200,00");
    CHECK(Choose(list, lamps));
    // The detail grids follow the chosen row.
    CHECK_SAME(Shown(*list.grdKalemListesi, {"STOK_KODU", "OLCUBR", "KDVORANI"}), "STK-001 AD 20,00");
    // 20 % of 1.000,00 is 200,00, and together they are the total of 1.200,00 in the list above.
    CHECK_SAME(Shown(*list.lvVergiler, {"TAXTYPECODE", "TAXABLEAMOUNT", "TAXAMOUNT"}), "0015 1.000,00 200,00");

    list.ddSenaryo->SetText("Temel Fatura");
    list.btnSorgula->Click();
    // With the filter on, lamps must not be found. The order matters: the last Choose leaves basic
    // selected.
    CHECK(list.cxzarf2->RowCount() == 1 && !Choose(list, lamps) && Choose(list, basic));
    // The first entry takes the filter off again, so both invoices are expected below.
    list.ddSenaryo->SetItemIndex(0);
    for (const int dates : {1, 0}) {  // of the record, with its time, and of the document: the last day belongs to both
        list.cbTarihKisitTuru->SetItemIndex(dates);
        list.dtFatEnd->SetDate(QDate::currentDate());
        list.btnSorgula->Click();
        CHECK(list.cxzarf2->RowCount() == 2);
    }

    // Both exports write their files; with lines, an invoice comes once for each.
    list.btnExcel->Click();
    list.KalemBilgileriileAktar1->Click();
    // Runs the statement of the list, with lines, as a subquery. Two invoices with one line each
    // give a count of 2, and the stock code shows that the columns of the lines are there.
    CHECK_SAME(Cells("select count(*), min(katalog.stok_kodu) from ("
                   + DocumentListStatement({[] {
                         TEFatKisit all;
                         all.ftirsip = "2";
                         all.DbFatBasTar = QDateTime::currentDateTime().addDays(-1);
                         all.DbFatBitTar = QDateTime::currentDateTime().addDays(1);
                         return all;
                     }()},
                       true)
                   + ") katalog"),
        "2 STK-001");

    // Its rows are gone: they are made again as soon as somebody looks.
    edoc::Run("delete from tblefatmas where efatinckeyno in (select inckeyno from tblefatura where ftirsip = '2')");
    list.cbTarihKisitTuru->SetItemIndex(0);
    list.btnSorgula->Click();
    CHECK(Choose(list, lamps));
    ProcessMessages();
    CHECK_SAME(Shown(*list.grdKalemListesi, {"STOK_KODU"}), "STK-001");

    // Checked, with a note and without.
    const auto check = [&](const char* note, bool again) {
        // Captures by value, because the handler stays in user after this lambda has returned. A
        // null note and an empty one differ: null presses btnReject and takes the check back, ""
        // approves without a note.
        user.inDialog = [=](TForm& shown) {
            CHECK_SAME(FormFaults(shown).join('\n'), "");
            auto& form = dynamic_cast<TKontrolEdildi&>(shown);
            // Taking back is offered only for an invoice that is already checked.
            CHECK(form.btnReject->Visible() == again);
            if (note)
                form.txtAciklama->SetText(note);
            form.Click(note ? *form.btnApprove : *form.btnReject);
        };
        list.KontrolEdildi_1_91->Click();
    };
    CHECK(Choose(list, lamps));
    check("", false);
    // Without a note a fixed text is stored, so the field is filled for a checked invoice in any
    // case. The single result also shows that the other invoice was left alone.
    CHECK_SAME(Cells("select s_yedek2 from tblefatmas where s_yedek2 is not null"), "Kontrol Edildi");
    list.cxzarf2->SelectAll();
    CHECK_RAISES(EKorvanWarning, list.KontrolEdildi_1_91->Click());  // one is, the other is not
    CHECK(Choose(list, lamps));
    check(nullptr, true);
    // Counts neither null nor an empty text, so either way of clearing the field passes.
    CHECK_SAME(Cells("select count(*) from tblefatmas where length(s_yedek2) > 0"), "0");

    // An acceptance can be sent once.
    CHECK(Choose(list, lamps));
    // lamps is neither answered nor matched yet, so the answers are offered together with the
    // purchase and the voucher.
    CHECK_SAME(Offered(list, *list.OfflineProcessPopup),
        "KullaniciBil KontrolEdild AlisFaturasi RedlUygulama AraTablodaKa mnDekont UygulamaYant "
        "YantDetayGrn HariciFatura");
    // Moves the envelope's date back in the database only; the open list does not learn of it.
    const auto packed = [&](int daysAgo) {
        edoc::Run("update tblefatzarf set tarih = now() - make_interval(days => $2) where inckeyno = $1",
            {OfDocument("z.inckeyno", lamps).toInt(), daysAgo});
    };
    packed(9);  // while the list was open
    // The menu would still offer this, so the time limit has to be noticed when the deed is done.
    // At nine days the user is told that it is too late; at none, the acceptance below goes
    // through.
    list.Red1->Click();
    user.Heard("yasal yollarla");
    packed(0);
    AnswersWithNote(user, "Teşekkürler");
    list.Kabul1->Click();
    // An acceptance is stored as "0", which the answer's window further down shows as "Kabul".
    CHECK_SAME(OfDocument("efatdurum(e.zarfid, e.uuid, e.ftirsip)", lamps), "0");
    CHECK(list.InvoiceLog->Text().contains("İşlem tamamlandı"));
    CHECK(RefusalOf([&] { list.Red1->Click(); }).contains("daha önce yanıt"));
    user.inDialog = [](TForm& shown) {
        CHECK_SAME(dynamic_cast<TfrmAppRespInfo&>(shown).AciklamaMemo->Text(), "Teşekkürler");
        shown.ModalResult = mrOk;
    };
    list.UygulamaYantAklama1->Click();
    user.inDialog = [](TForm& shown) {
        CHECK_SAME(dynamic_cast<TYanitGoruntulemeForm&>(shown).Durumu->Text(), "Kabul");
        shown.ModalResult = mrOk;
    };
    list.YantDetayGrntle1->Click();
    list.Close();
    // Handles what closing has posted while user still exists; the other tests end in the same
    // way.
    ProcessMessages();
}

// Outside the function because the handler that fills it is passed as a plain function pointer and
// so cannot capture anything.
static std::vector<TEPosta> mails;

static void HandedOver(const UblNode& lamps)
{
    // The unary plus turns the lambda into a function pointer. The comma expression stores the
    // mail and then returns true, which reports success to the sender.
    RegisterExport(
        "EPosta", "EPostaGonder", +[](TBasisClass&, const TEPosta& mail) { return mails.push_back(mail), true; });
    edoc::Run("update tblkullanp set email = 'memur@ortak.example' where kullanici_no = 2");
    TMenuUser user;
    auto& list = user.Open<TFaturaBazliListeleme>(113);
    CHECK(Choose(list, lamps));
    user.inDialog = [](TForm& shown) {
        CHECK_SAME(FormFaults(shown).join('\n'), "");
        auto& form = dynamic_cast<TKullaniciBilgiVer&>(shown);
        // The warning leaves the dialog open, so the same handler can go on to fill it in.
        CHECK_RAISES(EKorvanWarning, form.Button1->Click());  // nobody is named
        form.txtKullaniciNo->SetText("2");
        form.cbEPostaGonder->SetChecked(true);
        form.memoNotGirisi->SetText("Bakar mısınız?");
        form.Button1->Click();
    };
    // Has to exist during the click below, because it switches mail on for its own lifetime.
    const MailScope on(true);
    list.KullaniciBilgiVer_1_92->Click();
    // One result for two invoices: the row of lamps names user 2 and branch 0, the other row stays
    // empty.
    CHECK_SAME(Cells("select i_yedek2, kulsubekodu from tblefatmas where i_yedek2 is not null"), "2 0");
    CHECK(mails.size() == 1 && mails[0].To == "memur@ortak.example" && mails[0].Files.endsWith(".html"));
    // The other invoice has an empty cell, and its place depends on the order of the rows.
    // Removing '|' makes the check independent of that.
    CHECK_SAME(Shown(*list.cxzarf2, {"KULLANICI_ISIM"}).remove('|'), "Demo Memur");
    list.Close();
    ProcessMessages();
}

// Takes lamps through a purchase, its undoing, a new match and a cancellation, then basic through
// a voucher. Each step needs the state that the one before it left.
static void Purchases(const UblNode& lamps, const UblNode& basic)
{
    TMenuUser user;
    auto& form = user.Open<TfrmEfat2Afat>(86);
    // Nothing is marked yet, so there is nothing to which a card could be assigned.
    CHECK(form.Waiting.size() == 2 && !form.btnAssignCurrent->Enabled());
    form.tbSelectAll->Click();
    CHECK(form.btnAssignCurrent->Enabled());  // both are from one sender
    user.inDialog = [](TForm& shown) {
        CHECK_SAME(FormFaults(shown).join('\n'), "");
        auto& box = dynamic_cast<TTaxToCurrent&>(shown);
        box.CariKodu->SetText("120001");
        CHECK_RAISES(EKorvanWarning, box.btnOk->Click());  // another company's card
        box.CariKodu->SetText("320100");
        box.btnOk->Click();
    };
    form.btnAssignCurrent->Click();
    CHECK(form.Waiting[0]->CariKodu == "320100" && form.Waiting[1]->CariKodu == "320100");
    form.tbClearAll->Click();
    // The grid shows Waiting in its own order, so the index of lamps is looked up: 0 if it comes
    // first, else 1. Only this one is marked, which leaves one made and one waiting.
    form.ncgEFat->ToggleMark(form.Waiting[0]->GibFatirsNo == lamps.text("ID") ? 0 : 1);
    form.TbProcess->Click();
    CHECK(form.Made.size() == 1 && form.Waiting.size() == 1);
    CHECK(form.pcMain->ActivePage() == form.TabAFat);
    // Kept for the checks below, because undoing the match clears it from the e-invoice.
    const QString number = OfDocument("e.fatirs_no", lamps);
    CHECK_SAME(form.Made[0]->FatirsNo, number);
    form.Close();
    ProcessMessages();

    // The match is undone, and found again by the number that the purchase bears.
    auto& list = user.Open<TFaturaBazliListeleme>(113);
    CHECK(Choose(list, lamps));
    list.EFaturaEletirmeptali1->Click();
    // Undoing clears the card on the envelope as well as on the invoice.
    CHECK_SAME(OfDocument("e.fatirs_no is null, e.cari_kodu is null, z.cari_kodu is null", lamps), "t t t");
    list.cxzarf2->SelectAll();
    // Forgets earlier messages, so that Heard can only find the one from this click.
    user.told.clear();
    list.btnEslestir->Click();
    // Both rows are selected, but only lamps has a purchase with its number, so one of two is
    // matched.
    user.Heard("Seçilen 2 kayıttan 1 tanesi");
    CHECK_SAME(OfDocument("e.fatirs_no", lamps), number);

    // Cancelled outside: the purchase goes, and its number stays with the invoice.
    CHECK(Choose(list, lamps));
    user.inDialog = [](TForm& shown) {
        auto& date = dynamic_cast<TfrmTesTarDeg&>(shown);
        date.btntamam->Click();
    };
    list.HariciFaturaSil1->Click();
    CHECK_SAME(Cells("select count(*) from tblfatuirs where ftirsip = '2' and fatirs_no = '" + number + "'"), "0");
    CHECK_SAME(OfDocument("e.yedek7 is not null, e.fatirs_no", lamps), "t " + number);
    // Read from the database, not from the list: a second cancellation must not be offered.
    CHECK(!DeedsFor(ReadEDocumentRow(OfDocument("e.inckeyno", lamps).toInt())).contains(TDocumentDeed::CancelOutside));

    // A voucher and a cash record with its number: which of them is meant, nobody knows.
    const QString official = basic.text("ID");
    // Each line bears the official number of basic as its document number, which is what the match
    // looks for, and the invoice's total of 1200.
    const auto line = [&](const char* kind, const char* code, const char* side) {
        return TDekotraItem{.C_M = kind,
            .KOD = code,
            .B_A = side,
            .TUTAR = 1200,
            .TARIH = Today(),
            .VALORTRH = Today(),
            .FISNO = official};
    };
    // The two lines have the same amount on opposite sides, so the voucher balances.
    SaveNewVoucher("GD", {line("M", "770-01-001", "B"), line("C", "320100", "A")});
    edoc::Run("insert into tblkasa (sube_kodu, fisno, io, tip) values (0, $1, 'C', 'M')", {official});
    // Reads the row anew at each use, since the match is written to the database and no row is
    // held here.
    const auto stored = [&] { return ReadEDocumentRow(OfDocument("e.inckeyno", basic).toInt()); };
    // Two candidates have the same number, so no match may be made. Once the cash record is
    // deleted, the voucher is the only one left and is taken.
    CHECK(!MatchEInvoice(stored()));
    edoc::Run("delete from tblkasa where fisno = $1", {official});
    CHECK(MatchEInvoice(stored()) && stored().FatirsNo.startsWith("GD"));
    // The match was made behind the open list, which has to be queried again to know of it.
    list.btnSorgula->Click();
    CHECK(Choose(list, basic));
    user.inDialog = [](TForm& shown) {
        CHECK_SAME(shown.ClassName(), "TDekontDetayFrm");
        shown.ModalResult = mrOk;
    };
    list.KaynakFaturaGster1->Click();
    user.inDialog = [](TForm& shown) { dynamic_cast<TfrmTesTarDeg&>(shown).btntamam->Click(); };
    list.HariciFaturaSil1->Click();
    // The number stays with the invoice, as it did for the purchase, although the voucher itself
    // is gone.
    CHECK_SAME(OfDocument("e.yedek7 is not null, e.fatirs_no is null, e.yedek10 is null", basic), "t f t");
    CHECK_SAME(Cells("select count(*) from tbldekotra where fisno = '" + official + "'"), "0");
    list.Close();
    ProcessMessages();
}

static void Restrictions()
{
    // The first closes the bracket and adds an alternative that is true for every row, the second
    // starts another statement, the third cuts off what follows, and the last calls a function.
    // Each must bring an objection.
    for (const char* harmful :
        {"= 'A') or (1=1", "= 'A'; delete from tblcasabit", "= 'A' -- x", "= 'A' and pg_sleep(1) is null"})
        CHECK(!ObjectionToRestriction("TBLCASABIT", "CARI_KOD", harmful).isEmpty());
    // Not harmful but malformed, which has to be noticed before the condition is stored.
    CHECK(!ObjectionToRestriction("TBLCASABIT", "CARI_KOD", "= = 'A'").isEmpty());
    // The condition is well formed, so here the objection must come from the table and the column.
    CHECK(!ObjectionToRestriction("TBLKULLANP", "SIFRE", "is null").isEmpty());

    TMenuUser user;
    auto& form = user.Open<TfrmKisit>(89);
    form.btnKaydet->Click();
    const auto enter = [&](const char* condition) {
        form.grKodgolge->SetText("SATIS");
        // The code is taken over when the field is left, so the focus goes into it and on to the
        // next field; setting the text alone would not run grKodgolgeExit.
        form.FocusControl(form.grKodgolge);
        form.FocusControl(form.nesne);
        // Chosen before sahaAdi, so that nesneChange has run when the items of sahaAdi are
        // searched.
        form.nesne->UserSelect(0);
        form.sahaAdi->UserSelect(form.sahaAdi->Items.IndexOf("CARI_KOD"));
        form.FocusControl(form.sahaAdi);
        form.FocusControl(form.SQL);
        // Emptied first, so that the condition is all that the memo holds, whatever was there
        // before.
        form.SQL->SetText({});
        form.SQL->InsertText(condition);
        form.btnKaydet->Click();
        ProcessMessages();
    };
    enter("= '120001'");
    CHECK_SAME(Cells("select * from tblefatkisit"), "-2 0 TBLCASABIT CARI_KOD = '120001' - -");
    // The record holds -2 for the group, and the list has to show the name again.
    CHECK_SAME(form.Liste->Cells(1, 1), "SATIS");
    form.Close();
    ProcessMessages();

    auto& list = user.Open<TFaturaBazliListeleme>(113);  // the invoices are of another supplier
    CHECK(list.cxzarf2->RowCount() == 0);
    // The list stays open: the restriction counts at each query, so the rows are back as soon as
    // it is deleted.
    edoc::Run("delete from tblefatkisit");
    list.btnSorgula->Click();
    CHECK(list.cxzarf2->RowCount() == 2);
    list.Close();
    ProcessMessages();
}

// ---- Waybills

static void Waybills(const UblNode& waybill)
{
    TMenuUser user;
    auto& list = user.Open<TIrsaliyeBazliListeleme>(130);
    CHECK_SAME(
        Shown(*list.cxzarf2, {"FATIRS_NO", "DURUM", "PROFILEID"}), "Kaydedilmemiş Yanıt Bekliyor Temel İrsaliye");
    CHECK(Choose(list, waybill));
    // The two goods also show that a waybill's lines come with their quantities, not with amounts.
    CHECK_SAME(Shown(*list.grdKalemListesi, {"STOK_ADI", "STRA_GCMIK"}), "Masa lambası 10,000|Ofis koltuğu 4,000");
    user.inDialog = [](TForm& shown) {
        auto& form = dynamic_cast<TfrmIrsRedKabulAcik&>(shown);
        form.btnTamam->Click();
    };
    list.HepsiKabul1->Click();
    CHECK_SAME(OfDocument("eirsdurum(e.zarfid, e.uuid, e.ftirsip)", waybill), "0");
    // The waybill has its answer by now, so a refusal must be turned down.
    CHECK_RAISES(EKorvanWarning, list.HepsiRed1->Click());
    user.inDialog = [](TForm& shown) {
        CHECK_SAME(shown.ClassName(), "TEFaturaGoruntulemeForm");
        shown.ModalResult = mrOk;
    };
    list.YantDetayGrntle1->Click();
    // Several cards fit the sender's tax number, so a choice opens. The row is looked up by its
    // code because the order of the cards is not known here.
    user.inDialog = [](TForm& shown) {  // the sender is a customer, too
        auto& cards = dynamic_cast<TKorvanCxGrid&>(*shown.FindComponent("Grd"));
        for (int row = 0; row < cards.RowCount(); row++)
            if (cards.View().Text(row, *cards.GetColumnByPropName("CARI_KOD")) == "320100")
                cards.FocusRow(row);
        static_cast<TButton*>(shown.FindComponent("btnTamam"))->Click();
    };
    list.Key(VK_F5);
    ProcessMessages();
    // The purchase is matched, and the invoice bears the card that was chosen, not just the first
    // that fits.
    CHECK_SAME(OfDocument("e.fatirs_no is null, e.cari_kodu", waybill), "f 320100");
    // The new purchase may have been opened in a window of its own. It is closed so that the keys
    // below reach the list.
    if (TForm* entry = Screen().ActiveForm(); entry != &list)
        entry->Close();
    ProcessMessages();
    CHECK(Choose(list, waybill));
    list.Key(VK_F5);  // once more
    user.Heard("daha önce");
    // Lets the popup handler set the state of the items before one of them is clicked.
    list.IrsBazPopUpMenu->Open(list.cxzarf2);
    list.ErsaliyeEletirmeptali1->Click();
    CHECK_SAME(OfDocument("e.fatirs_no is null, z.cari_kodu is null", waybill), "t t");
    list.Close();
    ProcessMessages();
}

// ---- Another branch's rows

// The head office works on them as the branch itself would.
static void OfAnotherBranch(const UblNode& invoice)
{
    // The session stays in branch 0 while the invoice belongs to branch 1; the checks below watch
    // on which side each result lands.
    AddBranch();
    const QString authority = NeededSession().Settings().Text("EFATURA", "TASIMAKLASORU");
    {
        // The setting is read before this scope and written inside it, so branch 1 gets the value
        // of branch 0.
        const BranchScope there(1);
        WriteSetting("EFATURA", "TASIMAKLASORU", authority);
    }
    for (const char* cards : {"tblcasabit", "tblstsabit"})
        edoc::Run(QString("update %1 set sube_kodu = -1").arg(cards));
    MoveToBranch({OfDocument("z.inckeyno", invoice).toInt()}, TMoved::ReceivedInvoices, 1);
    TMenuUser user;
    auto& list = user.Open<TFaturaBazliListeleme>(113);
    CHECK(!Choose(list, invoice));
    list.chbTumSubeler->SetChecked(true);
    list.btnSorgula->Click();
    CHECK(Choose(list, invoice));
    AnswersWithNote(user, "Merkezden");
    list.Kabul1->Click();
    CHECK_SAME(OfDocument("efatdurum(e.zarfid, e.uuid, e.ftirsip)", invoice), "0");
    CHECK(Choose(list, invoice));
    list.AraTablodaKaytOlutur1->Click();
    // The rows that are made again belong to the invoice's branch 1, not to the session's branch
    // 0.
    CHECK_SAME(OfDocument("(select sube_kodu from tblefatmas where efatinckeyno = e.inckeyno)", invoice), "1");
    // Cancel leaves the invoice in branch 1, yes moves it to branch 0. In this order the first
    // round does not disturb the second.
    for (const auto& [answer, branch] : {std::pair(mrCancel, "1"), {mrYes, "0"}}) {  // its goods may have come here
        // Answers whatever opens in this round: forms are cancelled, the question about the branch
        // gets the round's answer, other questions get no, and plain messages are confirmed.
        const TPreparedAnswers clerk({.Form = [](TForm& window) { return window.ModalResult = mrCancel, true; },
            .Question =
                [&](const QString& text, int kind) {
                    return text.contains("Şube") ? int(answer) : IsQuestion(kind) ? int(mrNo) : int(mrOk);
                }});
        CHECK(Choose(list, invoice));
        list.AlisFaturasiOlustur_1_93->Click();  // its sender has no card here, and gets none
        CHECK_SAME(OfDocument("z.sube_kodu", invoice), branch);
    }
    // The second round brought the invoice to branch 0. It goes back, because the purchase below
    // must be made for another branch.
    MoveToBranch({OfDocument("z.inckeyno", invoice).toInt()}, TMoved::ReceivedInvoices, 1);
    list.Close();
    ProcessMessages();

    auto& form = user.Open<TfrmEfat2Afat>(86);
    // Invoices of other branches wait only after btnTumSubeler is pressed.
    CHECK(form.Waiting.empty());
    form.btnTumSubeler->Click();
    CHECK(form.Waiting.size() == 1);
    form.Waiting.at(0)->CariKodu = "320100";
    form.tbSelectAll->Click();
    user.told.clear();
    form.TbProcess->Click();
    // Not a single message may have come, so any trouble shows here with its text.
    CHECK_SAME(user.told.join('|'), "");
    const QString number = OfDocument("e.fatirs_no", invoice);
    // The purchase is stored in branch 1, and the next check shows that the session itself is in
    // branch 0 afterwards.
    CHECK_SAME(Cells("select sube_kodu, ftirsip from tblfatuirs where fatirs_no = '" + number + "'"), "1 2");
    CHECK(NeededSession().Branch() == 0);
    form.Close();
    ProcessMessages();
}

// ---- An invoice at its sender

static void CancelledAtSender(const TTwoCompanies& companies)
{
    TSampleDocument sale;
    sale.First();
    sale.Head("DMF000000000031", "120100");
    // The official number has 16 characters, three letters, the year and nine digits, as in
    // DMF2026000000031; the sale's own number has 15.
    sale.fat.Ust.Gib_Fatirs_No = "DMF" + Today().toString("yyyy") + "000000031";
    // Tell is reached only if Save has failed.
    CHECK(sale.Save() || sale.Tell());
    const UblNode sent = UblNode::FromXml(TEfaturaManager().FaturaToEfatura("DMF000000000031"));
    TMenuUser user;
    TEnvelopeManager envelopes;
    envelopes.PrepareEnvelopes({"DMF000000000031"});
    envelopes.SendDocumentToplu();
    CHECK_SAME(envelopes.Errors.join('|'), "");
    auto& list = user.Open<TFaturaBazliListeleme>(116);
    CHECK(Choose(list, sent));
    CHECK_RAISES(EKorvanWarning, list.HariciFaturaSil1->Click());  // nobody has it yet
    // The partner's transfer comes first, then the one on this side; only after both is the
    // cancellation tried again.
    companies.InPartner(Transfer);
    Transfer();
    CHECK(Choose(list, sent));
    // The same five deeds as in the table for a matched invoice of kind "1" without an answer.
    CHECK_SAME(
        Offered(list, *list.OfflineProcessPopup), "KontrolEdild AraTablodaKa YantDetayGrn KaynakFatura HariciFatura");
    list.HariciFaturaSil1->Click();
    user.Heard("iptal edildi");
    // The sale is deleted, while the e-invoice keeps its number and gets its cancellation mark.
    CHECK_SAME(Cells("select count(*) from tblfatuirs where fatirs_no = 'DMF000000000031'"), "0");
    CHECK_SAME(OfDocument("e.yedek7 is not null, e.fatirs_no", sent), "t DMF000000000031");
    list.Close();
    ProcessMessages();
}

// The two state tests need no stored data. The others share one database and run in this order on
// purpose: each finds the invoices as the one before left them.
int main()
{
    const TTwoCompanies companies;
    DeedsByState();
    WaybillDeedsByState();
    const UblNode lamps = HandMadeInvoice(1), basic = HandMadeInvoice(2, "TEMELFATURA"), waybill = HandMadeWaybill(1);
    StoreDraft(lamps);
    StoreDraft(basic);
    StoreDraft(waybill);
    CHECK_SAME(SendDrafts({lamps, basic}), "");
    CHECK_SAME(SendDrafts({waybill}), "");
    companies.InPartner([&] {
        Transfer();
        ReceivedInvoices(lamps, basic);
        HandedOver(lamps);
        Purchases(lamps, basic);
        Restrictions();
        Waybills(waybill);
    });
    // A fresh invoice, because the first two are already answered or cancelled.
    const UblNode other = HandMadeInvoice(3);
    StoreDraft(other);
    CHECK_SAME(SendDrafts({other}), "");
    companies.InPartner([&] {
        Transfer();
        OfAnotherBranch(other);
        // Freed inside the partner's session, because Of finds the main form by session; the
        // company's own one is freed at the end.
        TFaturaMainForm::Of(NeededSession()).Free();
    });
    CancelledAtSender(companies);
    TFaturaMainForm::Of(NeededSession()).Free();
    // The count of failed checks is the exit code, so 0 means success.
    return failures;
}
