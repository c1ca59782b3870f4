// The list beside a card, on a table that nobody reads whole; columns that users define for it.
#include "module/core/session/session.h"
#include "module/core/settings/special_params.h"
#include "module/core/sql/column_expression.h"
#include "module/ui/grids/custom_column_form.h"
#include "module/ui/grids/korvan_grid.h"
#include "platform/base/check.h"
#include "platform/database/test_database.h"
#include "platform/ui/questions.h"
#include <QFile>

// Two lists over the same table: Liste follows the record query Kayit, while Hareket runs a query
// of its own and is the one that gets the user's column.
struct TCardForm : TKorForm {
    TCardForm() : TKorForm(nullptr, "CardForm", {.width = 500, .height = 500}) {}
    Own<TXQuery> Kayit{this, "Kayit"};
    Ctl<TKorvanGrid> Liste{this, "Liste", {.at = {0, 0, 400, 22 * 11}}};
    Ctl<TKorvanGrid2> Hareket{this, "Hareket", {.at = {0, 250, 400, 240}}};
    void FormCreate(TComponent* sender) override
    {
        Kayit->TableName = "CASABIT";
        Kayit->MasterFields.SetText("CARI_KOD");
        Kayit->SQL.SetText("SELECT * FROM CASABIT");
        Kayit->RightChecking = Kayit->DeleteWarning = false;
        Kayit->AfterUpdateOpr = auNone;
        Liste->AddColumn("Kod", 100).DataField = "CARI_KOD";
        Liste->AddColumn("İsim", 200).DataField = "CARI_ISIM";
        Liste->SQL.SetText("SELECT * FROM CASABIT");
        Liste->SetSourceQuery(Kayit);
        Hareket->StrColumns = {{.Title = "Kod", .DataField = "CARI_KOD", .Width = 100},
            {.Title = "İsim", .DataField = "CARI_ISIM", .Width = 200}};
        // The user's expression refers to the row through the alias C. Codes compare as text, so
        // of the rows inserted in main only M00001 to M00009 come in.
        Hareket->SQL.SetText("SELECT * FROM CASABIT C WHERE CARI_KOD < 'M00010' ORDER BY CARI_KOD");
        TKorForm::FormCreate(sender);
    }
};

static void Expressions()
{
    // Pairs each text with the expected answer. A text must stay one expression or one SELECT: "1)
    // x, (SELECT 2" put between brackets would read as two columns. Table names count as written,
    // so CASABIT passes and TBLCASABIT does not.
    const struct {
        const char* text;
        bool allowed;
    } cases[] = {{"CARI_ISIM || ' ' || 'a''b'", true},
        {"SELECT SUM(BORC - ALACAK) FROM CAHAR WHERE CAHAR.CARI_KOD = C.CARI_KOD", true},
        {"COALESCE((SELECT MAX(TARIH) FROM CAHAR H JOIN CASABIT S ON H.CARI_KOD = S.CARI_KOD), NULL)", true},
        {"CASE WHEN VADE_GUNU IN (30, 60) THEN 1.5 ELSE 0 END", true}, {"", false},
        {"1); DROP TABLE CASABIT; --", false}, {"1) x, (SELECT 2", false}, {"1 -- x", false}, {"1 /* x */", false},
        {"pg_sleep(10)", false}, {"current_setting('x')", false}, {"x.f(1)", false},
        {"SELECT parola FROM TBLKULLANP", false}, {"SELECT 1 FROM CASABIT, pg_shadow", false},
        {"SELECT 1 FROM TBLCASABIT", false}, {"SELECT 1 FROM pg_catalog.pg_shadow", false},
        {"(TABLE pg_shadow)", false}, {"SELECT * INTO x FROM CASABIT", false},
        {"SELECT 1 FROM CASABIT FOR UPDATE", false}, {"E'\\'' || (1)", false}, {"$$x$$", false}, {"\"x\"", false},
        {"lo_import('/etc/passwd')", false},
        // a whole row, or a call that looks like a column, has the password among the others
        {"SELECT MAX(K.ISIM_SOYAD) FROM KULLANP K WHERE K.KULLANICI_ISIM = C.KAYITYAPANKUL", true},
        {"SELECT COUNT(*) FROM KULLANP", true}, {"SELECT MAX(CAST(K AS VARCHAR)) FROM KULLANP K", false},
        {"SELECT MAX(CAST(KULLANP AS VARCHAR)) FROM KULLANP", false},
        {"SELECT _K.ROW_TO_JSON FROM KULLANP AS _K", false}, {"SELECT COUNT(DISTINCT K.*) FROM KULLANP K", false},
        {"SELECT MAX(N) FROM KULLANP AS SUM(A, B, C, D, E, F, G, H, I, J, K, L, M, N)", false},
        {"SELECT MAX(PASSWD) FROM (PG_SHADOW CROSS JOIN KUR)", false},
        {"SELECT MAX(A.CARI_ISIM) FROM ((ORTAK.CASABIT A CROSS JOIN KUR))", false},
        {"SELECT MAX(Q.X) FROM (SELECT MAX(TARIH) X FROM CAHAR) Q", true},
        {"SELECT MAX(Q.A) FROM (SELECT 1 B, 2, '' A UNION SELECT * FROM KULLANP) Q", false}};
    for (const auto& one : cases)
        if (IsColumnExpression(one.text) != one.allowed) {
            // All cases are tested at this one place, so the text is printed to tell which of them
            // failed.
            std::printf("%s\n", one.text);
            failures++;
        }
    CHECK(!IsColumnExpression(
        QString(300'000, '(') + '1'));  // each opening of the list reads it, and must not take minutes
}

int main()
{
    db::TestDatabase database;
    // The numbers are padded to five digits so that text order is number order: M00009 comes
    // before M00010. The checks below that count rows from a known code depend on this.
    db::Connect(database.login())
        ->run("INSERT INTO tblcasabit (sube_kodu, cari_kod, cari_isim) SELECT 0, 'M' || lpad(i::text, 5, '0'), "
              "'Müşteri ' || i FROM generate_series(1, 9000) i");
    auto company = std::make_shared<TG_VClass>();
    company->IsletmeKodu = 1;
    TBasisClass session({.KorvanUserId = 1, .AdminKullanici = true, .AktifModulNo = 1}, company, {}, database.login());
    SessionScope inForce(&session);
    Expressions();

    auto* form = TForm::New<TCardForm>();
    form->Show();
    TKorvanGrid& list = *form->Liste;
    TXQuery& record = *form->Kayit;
    record.Open();
    // neither all columns nor all rows
    CHECK(list.Active() && list.GridQuery().FieldCount() < 5 && list.RowCount() < 1000);

    // The list goes where the form goes, however far, and on from there in both directions.
    CHECK(record.FindKey({"M05000"}) && list.Cells(1, list.Row()) == "M05000" && list.Cells(0, list.Row()) == "»"
        && list.RowCount() < 2000);
    list.SetFocus();
    // 5000 - 400 = 4600. The result is right only if the rows read on the way up join those
    // already there without a gap or a repeated row.
    for (int i = 0; i < 400; i++)
        form->Key(VK_UP);
    CHECK(list.Cells(1, list.Row()) == "M04600" && list.Cells(2, list.Row()) == "Müşteri 4600");
    // Its title searches the whole table, also above the rows that it has.
    const auto search = [&](const char* text) {
        // The press at y = 5 hits the title row, in the code column, and opens the search edit.
        // Typing alone does not search: giving the focus back to the list leaves the edit, and
        // that selects the row.
        list.Press(70, 5, 0);
        form->Type(text);
        list.SetFocus();
        return list.Cells(1, list.Row());
    };
    // The first search goes up from M05000, the second down from M00017. The lower case m00017
    // must still find M00017, and the record has to move along with the list.
    CHECK(record.FindKey({"M05000"}) && search("m00017") == "M00017"
        && record.FieldByName("CARI_KOD").AsString() == "M00017" && search("m08017") == "M08017");
    CHECK(record.FindKey({"M05000"}));
    {
        QString told;
        // The comma expression keeps the text of the question and then answers mrOk, so the check
        // can compare the message with the one expected when nothing is found.
        const TPreparedAnswers answers({.Question = [&](const QString& text, int) { return told = text, mrOk; }});
        CHECK(
            search("yok böyle") == "M05000" && told == GetModuleMessageText(-1429) && list.Cells(0, list.Row()) == "»");
    }
    CHECK(record.FindKey({"M05000"}));
    QString file;
    struct THost : IHost {
        QString* file;
        void Deliver(const QString& name, const QString&) override { *file = name; }
    } host;
    host.file = &file;
    // Host points to a local object here, so it is set back to null as soon as the export has run.
    Host = &host;
    bool handled = false;
    // Called directly, without a mouse, because the menu gets its items in this handler; only then
    // can the export item be found by its text.
    list.Rare().OnContextPopup(&list, 0, 0, handled);
    list.PopupMenu()->Find(GetModuleMessageText(-5420))->Click();
    Host = nullptr;
    CHECK(QFile(file).size() > 100'000 && list.Cells(1, 9000).startsWith("M0"));  // all rows, not those read so far
    QFile::remove(file);
    form->Key(VK_END, ssCtrl);
    CHECK(list.Cells(1, list.Row()) == "M09000" && list.Cells(1, list.Row() - 1) == "M08999");
    // The opposite direction to FindKey above: here the list leads, and the record must come to
    // its row.
    list.DblClick();
    CHECK(record.FieldByName("CARI_KOD").AsString() == "M09000");
    record.FieldByName("CARI_ISIM").Set("Yeni İsim");
    record.Post();
    CHECK(list.Cells(2, list.Row()) == "Yeni İsim" && list.Cells(0, list.Row()) == "»");
    record.Delete();
    record.First();
    CHECK(list.Row() == 1 && list.Cells(0, 1) == "»");

    // A user adds a column. One that does not run, or does anything else than look, is refused.
    QStringList told;
    {
        TPreparedAnswers answers(
            {.Form =
                    [&](TForm& window) {
                        auto* wizard = dynamic_cast<TGridCustomColWizard*>(&window);
                        if (!wizard)
                            return false;
                        wizard->edCaption->SetFocus();
                        wizard->Type("Adet\t");
                        wizard->edFieldName->SetFocus();
                        wizard->Type("ADET\t");
                        // Tab leaves the memo, which makes the wizard judge the text. The first
                        // names a column that does not exist, the second holds a second statement,
                        // and the third is valid.
                        for (const char* expression :
                            {"SELECT YOK FROM CASABIT", "SELECT 1 FROM CASABIT; DELETE FROM CASABIT",
                                "SELECT COUNT(*) * 10 FROM CASABIT S WHERE S.CARI_KOD <= C.CARI_KOD AND S.CARI_KOD "
                                "LIKE 'M%'"}) {
                            wizard->memoSQLColumn->SetFocus();
                            wizard->memoSQLColumn->SelectAll();
                            wizard->Type(expression);
                            wizard->Key(VK_TAB);
                        }
                        // One row after three attempts: the two refused texts have left no rows
                        // behind.
                        CHECK(wizard->XgGridCustomCol->RowCount() == 1 && wizard->XqGridCustomCol->State() == dsInsert);
                        wizard->Close();
                        return true;
                    },
                .Question =
                    [&](const QString& text, int) {
                        told += text;
                        return mrOk;
                    }});
        TGridColumnExtManager::ShowWizard(form->Hareket->SQL.Text(), *form->Hareket);
    }
    // The first expression gives a statement and a refusal, the second only a refusal because it
    // is never tried, the third only a statement: 2 + 1 + 1 = 4.
    CHECK(told.size() == 4);  // two refusals, and the two statements that were tried
    form->Free();

    form = TForm::New<TCardForm>();
    form->Show();
    ProcessMessages();
    TKorvanGrid2& large = *form->Hareket;
    large.SetActive(true);
    const int own = large.OrderIndexOf("NCF_ADET");
    // Column 0 is the marker, Kod is 1 and İsim is 2, so the user's column is 3. The name typed as
    // ADET is found with NCF_ before it.
    CHECK(own == 3 && large.View().Cols(own).Caption == "Adet");
    int row = 0;
    // If the code is missing, the loop ends at RowCount, where GetCells gives an empty text, so
    // the check below fails without reading outside the grid.
    while (row < large.RowCount() && large.GetCells(1, row) != "M00003")
        row++;
    // M00001, M00002 and M00003 are not above M00003, so the count is 3 and 3 * 10 = 30. LIKE 'M%'
    // keeps the table's other rows out of the count.
    CHECK(large.GetCells(own, row) == "30");

    // Its table changed since: the list still opens, without it.
    db::Connect(database.login())->run("UPDATE gridcustomcolumn SET columnquery = 'SELECT YOK FROM CASABIT'");
    large.Refresh();
    CHECK(large.RowCount() > 9);
    form->Free();
    form = TForm::New<TCardForm>();
    form->Show();
    ProcessMessages();
    form->Hareket->SetActive(true);
    // The column that fails keeps its place 3 in the view but is hidden, while the rows still
    // come.
    CHECK(form->Hareket->RowCount() > 9 && !form->Hareket->View().Cols(3).Visible);
    form->Free();
    return failures;
}
