/*
 * Drives the window of document lists against a test database: its pages, the menu of a row,
 * dragged columns, stored lists and automatic refresh. Everything runs in one sequence, so later
 * checks count on the rows, search text and pages that earlier steps left behind. Two exported
 * functions stand in for the customer card and the installation's own list, and prepared answers
 * act as the user in modal windows. The form is opened again several times, with lists it stored
 * itself, with altered or damaged ones, and at last under another program number. The count of
 * failed checks becomes the exit code.
 */
#include "module/core/session/login.h"
#include "module/core/session/session.h"
#include "module/invoice/form/windows/document_views.h"
#include "module/invoice/form/windows/document_views_form.h"
#include "module/invoice/form/entry_form.h"
#include "module/invoice/dialogs/document/key_dialog.h"
#include "module/ui/framework/user_values.h"
#include "platform/base/check.h"
#include "platform/database/test_database.h"
#include "platform/system/suite_libraries.h"
#include "platform/ui/screen.h"

// Keeps the customer code that CustomerCard received last, so that it can be checked after the
// menu click.
static QString card;
static void CustomerCard(TBasisClass&, const QString& customer) { card = customer; }
// The column fits the statement when digit is 3, the value of tus in the row inserted into
// ozelrehber. For another digit the definition names YOK, which the statement does not select.
static TKorvanRehberType OwnList(TBasisClass&, int digit, int)
{
    TKorvanRehberType definition;
    definition.Add() = {.SQL = "SELECT CARI_KOD FROM CASABIT",
        .Kolonlar = {.Kolon = {{.Adi = digit == 3 ? "CARI_KOD" : "YOK", .Baslik = "Kod"}}}};
    return definition;
}

// Messages are processed before the form is handed back, so work queued by showing it is done when
// the checks begin.
static TNLDVForm* Opened()
{
    auto* form = TForm::New<TNLDVForm>(nullptr);
    form->Show();
    ProcessMessages();
    return form;
}
static QStringList Pages(const TNLDVForm& form)
{
    QStringList captions;
    for (int i = 0; i < form.PcMain->PageCount(); i++)
        captions += form.PcMain->Pages(i)->Caption();
    return captions;
}

int main()
{
    const db::TestDatabase database;
    const db::TestCase nothingStays(database);
    // The scope below holds a plain pointer to this session. The session is declared first and
    // therefore destroyed after it.
    const auto session = LogIn({.user = "demo", .password = "demo"}, database.login());
    const SessionScope inForce(session.get());
    const ProgramScope program(1, 117);
    // Nine documents of kind 1 with rising dates. The sum binds tighter than ||, so i = 9 gives
    // A00000000000009, customer 120002 and 10 January, while i = 8 gives customer 120001. Document
    // 5 carries Y in update_kodu and is the one left out, which makes eight rows.
    session->Connection().run(
        "INSERT INTO tblfatuirs (sube_kodu, ftirsip, fatirs_no, cari_kodu, tarih, geneltoplam, update_kodu) SELECT 0, "
        "'1', 'A' || lpad(i::text, 14, '0'), "
        "'12000' || 1 + i % 2, date '2026-01-01' + i, i * 10, CASE i WHEN 5 THEN 'Y' END FROM generate_series(1, 9) i");
    session->Connection().run("INSERT INTO korvan.ozelrehber (tus, yedek4, baslik) VALUES (3, 1, 'Cariler')");
    RegisterExport("GenelServis", "ShowCariKart", CustomerCard);
    RegisterExport("MiretDB.DLL", "GetOzelrehberXml", OwnList);

    // One page for each kind; the newest documents first, without those that are still being typed.
    TNLDVForm* form = Opened();
    CHECK(Pages(*form)
        == QStringList({"Satış Faturası", "Alış Faturası", "Satış İrsaliyesi", "Alış İrsaliyesi", "Müşteri Siparişi",
            "Satıcı Siparişi"}));
    TfrmRehItem* item = form->Item(0);
    TStrGrid& grid = item->RehberGrid();
    // Cells takes the column first, and row 0 holds the titles. Item(1) is still null because a
    // page gets its list when it is first selected.
    CHECK(item && !form->Item(1) && grid.DataRowCount() == 8 && grid.Cells(1, 1) == "A00000000000009"
        && grid.Cells(1, 0) == "Numara");
    form->PcMain->SelectPage(form->PcMain->Pages(1));
    // All documents are of kind 1, so the second page has a list but no rows.
    CHECK(form->Item(1) && form->Item(1)->RowsText() == "Kayıt bulunamadı.");
    form->PcMain->SelectPage(form->PcMain->Pages(0));

    // What the menu of a row does, for the row that is chosen.
    grid.SetRow(2);
    // Row 2 is document 8 with customer 120001. Row 1 has 120002, so a menu that ignored the
    // chosen row would be noticed.
    item->ActionMenu->Find("Cari Kartı")->Click();
    CHECK(card == "120001");
    CHECK(item->ActionMenu->Find("Yazdır")->Enabled && item->ActionMenu->Find("Yeni Belge")->Enabled);

    grid.OnDblClick(&grid);
    auto* document = dynamic_cast<TGnlFatFrm*>(Screen().ActiveForm());
    CHECK(document && document->Numara->Text() == grid.Cells(1, 2));
    if (document)
        document->Free();

    // The dialog stays until the change is possible; the list then shows it.
    const auto change = [&](const char* action, const std::function<void(TGnlFatExt&)>& user) {
        // The answers live as long as this function, so they serve the one click below. The key
        // dialog goes to the given callback, and another window that appears on the way is
        // answered with mrOk.
        const TPreparedAnswers answers({.Form = [&](TForm& window) {
            if (auto* dialog = dynamic_cast<TGnlFatExt*>(&window))
                user(*dialog);
            else  // why not
                window.ModalResult = mrOk;
            return true;
        }});
        item->ActionMenu->Find(action)->Click();
    };
    // Gives the customer code stored under a number, or "none" when there is no such document,
    // which shows that an old number is gone.
    const auto stored = [&](const char* number) {
        return std::string(session->Connection()
                               .run("select cari_kodu from fatuirs where fatirs_no=$1", {number})
                               ->text(0, 0)
                               .value_or("none"));
    };
    session->Connection().run(
        "insert into tblsthar "
        "(sube_kodu,sthar_ftirsip,sthar_gckod,sthar_htur,sthar_bgtip,fisno,sthar_aciklama,stok_"
        "kodu,sira,sthar_gcmik,sthar_tarih,depo_kodu) "
        "select 0,'1','C','J','F',fatirs_no,cari_kodu,'STK-001',1,2,tarih,1 from fatuirs");
    session->Connection().run("update tblfatuirs set tipi=2, odemetarihi=tarih");
    grid.SetRow(1);
    {
        QString previewed;
        // The preview is closed from inside the answer, so the click can return; its caption is
        // copied before that.
        const TPreparedAnswers looking({.Form = [&](TForm& preview) {
            previewed = preview.Caption();
            preview.Close();
            return true;
        }});
        item->ActionMenu->Find("Yazdır")->Click();
        CHECK(previewed == "Satış Faturası A00000000000009");
    }
    // Number 8 belongs to another document, so the dialog stays open with mrNone. A77 is free and
    // is filled with zeros on the left to fifteen characters.
    change("Numara Değiştir", [&](TGnlFatExt& dialog) {
        CHECK(dialog.Numara->Text() != "A00000000000009" && !dialog.CariKod->Enabled());
        dialog.Numara->SetText("A00000000000008");
        dialog.Click(*dialog.TamamBtn);
        CHECK(dialog.ModalResult == mrNone);
        dialog.Numara->SetText("A77");
        dialog.Click(*dialog.TamamBtn);
        CHECK(dialog.ModalResult == mrOk && dialog.Numara->Text() == "000000000000A77");
    });
    CHECK(grid.Cells(1, 1) == "000000000000A77" && stored("A00000000000009") == "none");
    // Document 9 began with customer 120002, so finding 120001 afterwards proves the change. The
    // unknown code "yok" must leave the dialog open first.
    change("Cari Kodu Değiştir", [&](TGnlFatExt& dialog) {
        dialog.CariKod->SetText("yok");
        dialog.Click(*dialog.TamamBtn);
        CHECK(dialog.ModalResult == mrNone);
        dialog.CariKod->SetText("120001");
        dialog.Click(*dialog.TamamBtn);
    });
    CHECK(stored("000000000000A77") == "120001");
    // The old number is put back because the checks after the column drag expect A00000000000009
    // in the first row again.
    session->Connection().run("delete from tblsthar");
    session->Connection().run("update tblfatuirs set fatirs_no='A00000000000009' where fatirs_no='000000000000A77'");
    form->Click(*form->btnRefresh);

    // Columns change places by their titles, and a list of the installation's own comes and goes.
    const auto field = [&](size_t i) { return dynamic_cast<TfrmField*>(item->sbSol->Controls()[i]); };
    field(0)->SetSearchType(fsearchBeginWith);
    field(0)->neSaha->SetText("A");
    field(1)->SetSortType(fsrtDesc);
    const TBounds first = grid.CellRect(1, 0), third = grid.CellRect(3, 0);
    // Dropping the first title on the third puts the number in column 3 and the customer code in
    // column 1. The search type set on field(0) must travel with the number to field(2), since
    // field n belongs to grid column n + 1.
    grid.MouseDown(mbLeft, 0, first.x + 20, 5);
    grid.MouseUp(mbLeft, 0, third.x + 20, 5);
    CHECK(grid.Cells(1, 0) == "Cari Kodu" && grid.Cells(3, 1) == "A00000000000009" && grid.Cells(2, 1) == "10.01.2026"
        && field(2)->SearchType() == fsearchBeginWith && field(1)->SortType() == fsrtDesc);
    // Typing goes to the focused control, hence SetFocus. "0007" occurs in the number of document
    // 7 and in no other, which leaves one row.
    field(2)->neSaha->SetText({});
    item->AraEdit->SetFocus();
    form->Type("0007");
    CHECK(grid.DataRowCount() == 1);
    // The item works as a switch: the first click adds a seventh page at the end, the second
    // removes it. The third click leaves it on for the test of stored lists.
    TMenuItem* own = form->PopUpEkRehber->Items().at(0);
    own->Click();
    CHECK(own->Checked && Pages(*form).last() == "Cariler" && form->Item(6)->RehberGrid().DataRowCount() > 1);
    own->Click();
    CHECK(!own->Checked && form->PcMain->PageCount() == 6);
    own->Click();

    // The user keeps his lists when he wants to, and they refresh themselves.
    form->chkKaydet->SetChecked(true);
    form->Click(*form->ToolButton3);
    form->chkAutoRehfesh->SetChecked(true);
    form->neMin->SetText("2");
    form->Click(*form->btnKaydet);
    // This number contains 0007 as well, so the search text still in force lets the count grow
    // from one to two. Two minutes are 120,000 milliseconds, which the timers are advanced by
    // without waiting.
    session->Connection().run("INSERT INTO tblfatuirs (sube_kodu, ftirsip, fatirs_no, cari_kodu, tarih) VALUES (0, "
                              "'1', 'B00000000000007', 'x', '2026-05-01')");
    AdvanceTimers(120'000);
    CHECK(grid.DataRowCount() == 2);
    // The references item and grid belong to this first form and are not used after it closes.
    form->Close();
    form = Opened();
    CHECK(form->PcMain->PageCount() == 7 && form->PopUpEkRehber->Items()[0]->Checked
        && form->Item(0)->RehberGrid().Cells(1, 0) == "Cari Kodu" && form->Timer1->Interval() == 120'000);
    form->Close();

    // A view may lose columns and get others: the user's lists stay as he left them, and go with it.
    const QString kept = TUserValues::Read("NLDV", "NLDVXML");
    CHECK(kept.contains("\"CARI_ISIM\""));
    // Renaming the stored column imitates a view that no longer has KALKTI and has gained
    // CARI_ISIM. The latter must come back as the last column, while the order the user chose
    // stays.
    TUserValues::Write("NLDV", "NLDVXML", QString(kept).replace("\"CARI_ISIM\"", "\"KALKTI\""));
    form = Opened();
    const TStrGrid& renewed = form->Item(0)->RehberGrid();
    // Nine rows are the eight from the start and the document added for the timer; the search text
    // does not come back.
    CHECK(form->PcMain->PageCount() == 7 && renewed.DataRowCount() == 9 && renewed.Cells(1, 0) == "Cari Kodu"
        && renewed.Cells(renewed.ColCount() - 1, 0) == "Cari İsmi");
    form->Close();

    // Lists that cannot be read, and statements that somebody put into them, are passed over.
    for (const char* damaged : {"<KorvanRehber><Reh",
             "<KorvanRehber><Rehber SQL='DELETE FROM KUR'><Kolonlar><Kolon Adi='SIRA' SahaTipi='1' "
             "Arama='true'/></Kolonlar></Rehber></KorvanRehber>"}) {
        // One text breaks off in the middle, the other is well formed but carries a DELETE. Both
        // must lead to the six standard pages with the number in front.
        TUserValues::Write("NLDV", "NLDVXML", damaged);
        form = Opened();
        CHECK(form->PcMain->PageCount() == 6 && form->Item(0)->RehberGrid().Cells(1, 0) == "Numara");
        form->chkKaydet->SetChecked(false);
        form->Close();
    }

    // Among the programs of offers it shows requests, offers and orders, with the ways that lead on from each.
    const ProgramScope offers(40, 27);
    form = Opened();
    CHECK(Pages(*form)
        == QStringList({"Müşteri Siparişi", "Satıcı Siparişi", "Satın Alma Talebi", "Satın Alma Teklifi",
            "Satış Talebi", "Satış Teklifi"}));
    // One count for each page, in the order of the captions above: orders lead nowhere from here,
    // requests lead on in two ways and offers in one.
    const int waysOn[] = {0, 0, 2, 1, 2, 1};
    for (int page = 0; page < form->PcMain->PageCount(); page++) {
        form->PcMain->SelectPage(form->PcMain->Pages(page));
        // Counting by a range of tags requires the constants from the first to the last of these
        // actions to stay in sequence. The page is selected beforehand because its item does not
        // exist until then.
        CHECK(std::ranges::count_if(form->Item(page)->ActionMenu->Items(), [](const TMenuItem* action) {
            return action->OnClick && action->Enabled && action->Tag >= naOfferOfPurchaseRequest
                && action->Tag <= naOrderOfSalesOffer;
        }) == waysOn[page]);
    }
    form->Close();
    return failures;
}
