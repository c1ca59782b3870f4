/*
 * Runs the grids and the form's dataset against a test database of 2000 generated rows, by
 * keyboard, mouse and direct calls, and returns the number of failures. The checks in main form
 * one long scenario: sort orders, changed amounts, the current row and deleted rows carry over
 * from one block to the next, so a step can't be moved or removed alone. A second form at the end
 * proves that a saved layout outlives the form that saved it.
 */
#include "module/core/session/session.h"
#include "module/core/settings/special_params.h"
#include "module/ui/framework/base_form.h"
#include "module/ui/grids/korvan_grid.h"
#include "module/ui/grids/korvan_grid2.h"
#include "platform/base/check.h"
#include "platform/database/test_database.h"
#include "platform/ui/clipboard.h"
#include "platform/ui/controls/edit.h"
#include "platform/ui/controls/page_view.h"
#include "platform/ui/questions.h"
#include <QFile>

struct TSatir {
    QString Kod;
    double Tutar = 0;
    bool Secim = false;
};
// The order here fixes the column numbers used in main: 0 is Kod, 1 is Tutar, 2 is Secim, until
// MoveCol changes it.
GRID_FIELDS(TSatir, GRID_FIELD(Kod, .text = "Kod"),
    GRID_FIELD(Tutar, .text = "Tutar", .editable = true, .nds = ndstTutar),
    GRID_FIELD(Secim, .text = "Seç", .editable = true))

struct TProbeForm : TKorForm {
    TProbeForm() : TKorForm(nullptr, "ProbeForm", {.width = 500, .height = 400}) {}
    Own<TXQuery> Kayit{this, "Kayit"};
    Ctl<TKorvanGrid> Klasik{this, "Klasik", {.at = {0, 0, 300, 22 * 6}}};
    Ctl<TKorvanGrid2> Yeni{this, "Yeni", {.at = {0, 140, 300, 200}}};
    Ctl<TKorvanCxGrid> Liste{this, "Liste", {.at = {300, 0, 200, 200}}};
    std::vector<std::unique_ptr<TSatir>> satirlar;
    void FormCreate(TComponent* sender) override
    {
        Kayit->TableName = "TBLROWS";
        Kayit->MasterFields.SetText("CODE");
        Kayit->SQL.SetText("SELECT * FROM tblrows ORDER BY code");
        Klasik->AddColumn("Kod").DataField = "CODE";
        auto& amount = Klasik->AddColumn("Tutar");
        // The prefix is not part of the query's column name; the check for "1,50" in main proves
        // that the grid finds AMOUNT all the same.
        amount.DataField = "R.AMOUNT";
        amount.NDSType = ndstTutar;
        Klasik->RefreshColumnsNDSValues();
        Klasik->SQL.SetText("SELECT * FROM tblrows ORDER BY code");
        Klasik->SetSourceQuery(Kayit);
        // Main reaches these columns by their place here, from 0, through Col. GetCells and
        // GetCheckedValueList count one higher: there 1 is the code and 3 the tick.
        Yeni->StrColumns = {{.Title = "Kod", .DataField = "CODE"},
            {.Title = "Tutar", .DataField = "AMOUNT", .NDSType = ndstTutar},
            {.Title = "Seç", .DataField = "TICK", .CustomColType = ctCheckBox}};
        Yeni->InitGrid2();
        Yeni->SQL.SetText("SELECT * FROM tblrows");
        TKorForm::FormCreate(sender);
    }
};

// A date is typed into a cell as into a field, or picked from its calendar. Who passes it changes nothing.
static void DatesInCells()
{
    struct TDateForm : TKorForm {
        TDateForm() : TKorForm(nullptr, "DateForm", {.width = 300, .height = 200}) {}
        Ctl<TKorvanCxGrid> Liste{this, "Liste", {.at = {0, 0, 300, 200}}};
    };
    auto* form = TForm::New<TDateForm>();
    TKorvanCxGrid& grid = *form->Liste;
    TGridCol& day = grid.View().AddCol(
        {.Field = "GUN", .Caption = "Gün", .Kind = gcDate, .Width = 100, .Editable = true});
    const QDateTime before(QDate(2026, 2, 1), QTime(9, 30));
    // Each case has a label for the failure message, what the user does in the open editor, and
    // the value expected after Return. "Passed" does nothing and must keep 09:30 too, so an editor
    // that wrote back the bare day would be caught.
    const std::tuple<const char*, std::function<void(TCustomMaskEdit&)>, QDateTime> cases[] = {
        {"typed", [&](TCustomMaskEdit&) { form->Type("05032026"); }, QDate(2026, 3, 5).startOfDay()},
        {"short", [&](TCustomMaskEdit&) { form->Type("5.3.26"); }, QDate(2026, 3, 5).startOfDay()},
        {"picked",
            [&](TCustomMaskEdit& edit) {
                form->Key(VK_DOWN, ssAlt);
                CHECK(edit.DroppedDown());
                edit.PickDate(QDate(2026, 3, 5));
            },
            QDate(2026, 3, 5).startOfDay()},
        {"emptied", [&](TCustomMaskEdit&) { form->Key(VK_DELETE); }, QDateTime()},
        {"passed", [](TCustomMaskEdit&) {}, before}};
    for (const auto& [what, type, expected] : cases) {
        // Every case starts from the same value, so none depends on the one before.
        grid.Memory().Set(0, day, before);
        grid.SetFocus();
        grid.FocusRow(0);
        CHECK(grid.BeginEdit(&day));
        // The cast to a reference throws if BeginEdit has not put the focus into a mask edit.
        type(dynamic_cast<TCustomMaskEdit&>(*form->ActiveControl()));
        form->Key(VK_RETURN);
        if (const QDateTime found = grid.View().Value(0, day).toDateTime(); found != expected)
            std::printf("%s: %s\n", what, qPrintable(found.toString(Qt::ISODate))), failures++;
    }
    form->Free();
}

int main()
{
    // Declared before the session, so it is destroyed after it.
    db::TestDatabase database;
    {
        auto setUp = db::Connect(database.login());
        // Padding to five digits makes the order of the texts that of the numbers. Row 2 is K00002
        // with 3.0 and 'E'; the even rows, 1000 of them, are ticked.
        setUp->run("CREATE TABLE tblrows AS SELECT 'K' || lpad(i::text, 5, '0') AS code, i * 1.5 AS amount, CASE WHEN "
                   "i % 2 = 0 THEN 'E' ELSE 'H' END AS tick "
                   "FROM generate_series(1, 2000) i");
        setUp->run("ALTER TABLE tblrows ADD PRIMARY KEY (code)");
    }
    TBasisClass session({.KorvanUserId = 1, .AdminKullanici = true, .AktifModulNo = 1}, std::make_shared<TG_VClass>(),
        {}, database.login());
    SessionScope inForce(&session);
    DatesInCells();
    auto* form = TForm::New<TProbeForm>();
    form->Show();

    // The classic grid opens with the form's query, reads on while scrolling, and both follow each other.
    TKorvanGrid& classic = *form->Klasik;
    form->Kayit->Open();
    // Cells takes the column, then the row. Row 0 holds the titles, so the first record is row 1,
    // and column 0 marks the current one.
    CHECK(classic.Active() && classic.Cells(1, 1) == "K00001" && classic.Cells(2, 1) == "1,50"
        && classic.Cells(0, 1) == "»");
    form->Kayit->Next();
    CHECK(classic.Row() == 2 && classic.Cells(0, 2) == "»" && classic.Cells(0, 1).isEmpty());
    classic.SetFocus();
    for (int i = 0; i < 150; i++)
        form->Key(VK_NEXT);
    // The row number gives the expected code, row 750 being K00750, so a record lost or read twice
    // while scrolling would show.
    CHECK(
        classic.Cells(1, classic.Row()) == QString("K%1").arg(classic.Row(), 5, 10, QChar('0')) && classic.Row() > 600);
    // Scrolling by keys is followed by a double click, after which the form's query must stand on
    // the grid's row.
    classic.DblClick();
    CHECK(form->Kayit->FieldByName("CODE").AsString() == classic.Cells(1, classic.Row()));
    classic.Press(70, 5, 0);  // a title searches its column
    form->Type("k01999");
    classic.SetFocus();
    CHECK(classic.Row() == 1999 && form->Kayit->FieldByName("CODE").AsString() == "K01999");

    // The large one waits until the form is ready.
    TKorvanGrid2& large = *form->Yeni;
    form->Kayit->OnRetrieveData = {};
    large.SetSourceQuery(form->Kayit);
    large.SetActive(true);
    // The rows are loaded only when messages are handled, so the count can't be checked before
    // this.
    ProcessMessages();
    // Rows count from 0 here: row 1 is the second record, 2 * 1.5 = 3,00, and its 'E' reads as a
    // tick.
    CHECK(large.RowCount() == 2000 && large.GetCells(large.OrderIndexOf("AMOUNT"), 1) == "3,00"
        && large.View().Value(1, *large.StrColumns[2].Col).toBool());
    // True sorts downwards: K02000 with 3000 comes first.
    large.View().SortBy(*large.StrColumns[1].Col, true);
    large.FocusRow(0);
    large.DblClick();
    CHECK(form->Kayit->FieldByName("CODE").AsString() == "K02000");
    form->Kayit->Edit();
    // This also matters further down: with 7 instead of 3000, K02000 is no longer the largest
    // amount.
    form->Kayit->FieldByName("AMOUNT").Set(7);
    form->Kayit->AfterUpdateOpr = auNone;
    form->Kayit->Post();
    CHECK(large.GetCells(large.OrderIndexOf("AMOUNT"), large.FocusedRecord()) == "7,00");
    // A row number past the end gives an empty text.
    CHECK(large.GetCheckedValueList(3, 1).size() == 1000 && large.GetCells(1, 5000).isEmpty());

    // A search moves the form's query along; detail rows follow the chosen row.
    CHECK(large.QuickSearch(*large.StrColumns[0].Col, "k00017")
        && form->Kayit->FieldByName("CODE").AsString() == "K00017");
    large.SetFocus();
    large.FocusCol(large.StrColumns[0].Col);
    form->Key(VK_F3);
    // The search opened by F3 finds the code without its leading letter, and the line break closes
    // it, with the focus back in the grid.
    form->Type("00018\n");
    CHECK(large.Focused() && form->Kayit->FieldByName("CODE").AsString() == "K00018");
    // The cross join gives each code three times, so any master row has exactly three detail rows.
    large.MD_DetailSQL = "SELECT code AS owner FROM tblrows, generate_series(1, 3)";
    large.MD_MasterKeyFieldNames = "CODE";
    large.MD_DetailKeyFieldNames = "TBLROWS.OWNER";
    large.Refresh();
    // The detail rows must follow the master even without this handler.
    large.OnFocusedChanged = {};
    large.QuickSearch(*large.StrColumns[0].Col, "K00020");
    CHECK(large.DetailGrid()->RowCount() == 3 && large.DetailGrid()->GridQuery().RowValue(0, 0).toString() == "K00020");

    // What is saved and deleted in the form shows here; the navigator goes through the rows as they stand here.
    large.ShowLastRecord = true;
    form->Kayit->AfterInsertOpr = aiNone;
    form->Kayit->AfterDeleteOpr = adNone;
    form->Kayit->DeleteWarning = false;
    form->Kayit->Insert();
    form->Kayit->FieldByName("CODE").Set("K99999");
    form->Kayit->FieldByName("AMOUNT").Set(1.25);
    form->Kayit->Post();
    CHECK(large.RowCount() == 2001 && large.GetCells(1, large.FocusedRecord()) == "K99999");
    form->Kayit->Delete();
    CHECK(large.RowCount() == 2000);
    large.View().SortBy(*large.StrColumns[1].Col, true);
    // First follows the order of the grid, not the ORDER BY of the query. K01999 has 2998.5 and
    // leads, since K02000 was set to 7.
    form->Kayit->First();
    CHECK(form->Kayit->FieldByName("CODE").AsString() == "K01999" && large.FocusedRow() == 0);

    // Switched off, the rows stay; the user's choice is remembered.
    large.ShowDataLoadMenu = true;
    bool handled = false;
    // Called directly in place of a right click; the menu item is looked up only after it.
    large.Rare().OnContextPopup(&large, 0, 0, handled);
    large.PopupMenu()->Find(GetModuleMessageText(-7251))->Click();
    // Only K00001 to K00010 remain in the table. The grid must still show 2000 rows after Refresh
    // while loading is off, and 10 once the second click turns it on again.
    db::Connect(database.login())->run("DELETE FROM tblrows WHERE code > 'K00010'");
    large.Refresh();
    CHECK(large.RowCount() == 2000 && !large.DataLoadEnable);
    large.PopupMenu()->Find(GetModuleMessageText(-7251))->Click();
    CHECK(large.RowCount() == 10);

    // Texts of a statement may stand for messages; letters that are typed go to their row.
    large.SQL.SetText("SELECT '__@@##__-1429' code, 1 amount UNION ALL SELECT '__@@##__23, 5420', 2 UNION ALL SELECT "
                      "'__@@##__x', 3 ORDER BY 2");
    // The descending sort by amount would otherwise turn the three rows round.
    large.View().ClearSort();
    large.Refresh();
    CHECK(large.GetCells(1, 0) == GetModuleMessageText(-1429) && large.GetCells(1, 1) == "Excel"
        && large.GetCells(1, 2) == "__@@##__x");
    large.SetFocus();
    large.FocusCol(&large.View().Cols(1));
    // The letters are matched with the text shown, "Excel", not with the marker that the statement
    // returned.
    form->Type("exc");
    CHECK(large.FocusedRow() == 1);

    // Own objects: ticks and numbers reach them; the layout comes back in the next form.
    for (auto& one : {TSatir{"A", 1234.5}, {"B", 2}, {"C", 3}})
        form->satirlar.push_back(std::make_unique<TSatir>(one));
    TKorvanCxGrid& list = *form->Liste;
    list.BindToList(form->satirlar);
    CHECK(list.View().Text(0, list.View().Cols(1)) == "1.234,50");
    list.CheckAll(list.View().Cols(2), true);
    CHECK(form->satirlar[2]->Secim);
    list.FocusGridRow(1);
    list.Select(1, true);
    CHECK(list.SelectedItem<TSatir>() == form->satirlar[1].get());
    list.PasteKeys = {"Kod"};
    list.PasteValues = {"Tutar"};
    // The first cell is looked up in Kod, the second goes into Tutar. "b" finds "B" whatever the
    // case and "x" finds nothing, so one row counts as pasted.
    TClipboard::SetAsText("b\t2.500,25\r\nx\t1\r\n");
    CHECK(list.PasteFromClipboard() == 1 && form->satirlar[1]->Tutar == 2500.25);
    // Secim moves to the front; the second form must open with it there.
    list.View().MoveCol(2, 0);
    list.SaveLayoutGrid();

    Own<TPopupMenu> ofForm{form, "ofForm"};  // the grid adds its items to the form's menu, once
    ofForm->Add("Sil");
    list.SetPopupMenu(ofForm);
    for (int i = 0; i < 2; i++) {
        bool handled = false;
        list.Rare().OnContextPopup(&list, 0, 0, handled);
    }
    // "Sil" and eight items of the grid make nine; adding them again at the second popup would
    // give more.
    CHECK(ofForm->Items().size() == 9 && ofForm->Find(GetModuleMessageText(-5652)));

    QString printed;
    {
        // The answer stands in for the user: it reads the first page of the preview and closes it,
        // so the key press below can return.
        const TPreparedAnswers answers({.Form = [&](TForm& preview) {
            printed = dynamic_cast<const TPageView&>(*preview.FindComponent("Sayfa")).Pages().at(0).PlainText();
            preview.Close();
            return true;
        }});
        list.SetFocus();
        form->Key('P', ssCtrl);
    }
    CHECK(printed.contains("A | 1.234,50") && printed.contains("B | 2.500,25"));

    QString file;
    struct THost : IHost {
        QString* file;
        void Deliver(const QString& name, const QString&) override { *file = name; }
    } host;
    host.file = &file;
    // Host points to a local object, so it is reset as soon as the export is done.
    Host = &host;
    list.SendToExcel();
    Host = nullptr;
    CHECK(file.endsWith(".xlsx") && QFile(file).size() > 3000);
    QFile::remove(file);
    form->Free();

    form = TForm::New<TProbeForm>();
    form->satirlar.push_back(std::make_unique<TSatir>());
    form->Liste->BindToList(form->satirlar);
    CHECK(form->Liste->View().Cols(0).Field == "Secim");
    // Removes the stored layout, so that the next run starts without one.
    form->Liste->DeleteLayoutGrid();
    CHECK(!form->Liste->LoadLayoutGrid());
    form->Free();
    return failures;
}
