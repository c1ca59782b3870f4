// The grid view of the lines: what is typed into it is stored as from the classic editor.
#include "module/core/format/dates.h"
#include "module/core/format/numbers.h"
#include "module/invoice/form/grid/line_grid.h"
#include "module/invoice/form/grid/past_summary.h"
#include "module/invoice/form/menus/form_menus.h"
#include "module/invoice/form/tests/typing_user.h"
#include "module/invoice/form/totals/totals_tab.h"
#include "platform/database/test_database.h"

constexpr int First = TLineCells::FirstLineRow;

static void ExpectLines(const char* number, const char* expected)
{
    Expect(number,
        QString("select string_agg(concat_ws(' ',stok_kodu,trim_scale(sthar_gcmik),trim_scale(sthar_bf),"
                "trim_scale(round(sthar_nf,8))),',' order by sira) from sthar where fisno='%1'")
            .arg(QString(number).rightJustified(15, '0')),
        expected);
}

static void ExpectRows(const TGnlFatFrm& form, const char* expected)  // below the defaults
{
    ProcessMessages();
    const TLineCells& grid = *form.Grid->ncKalemGrid;
    QStringList rows;
    for (int row = First; row < grid.RowCount(); row++) {
        QStringList cells{grid.Cells(0, row)};
        for (const TControl* field : std::initializer_list<const TControl*>{form.Kod, form.Miktar, form.Tutar})
            cells += grid.Cells(form.Grid->ColumnOf(field), row);
        rows += cells.join(' ').simplified();
    }
    if (rows.join('|') != expected)
        std::printf("rows %s\ninstead of %s\n", qPrintable(rows.join('|')), expected), failures++;
}

static void GoTo(TGnlFatFrm& form, int col, int row)  // as a click does
{
    CHECK(form.Press(*form.Grid->ncKalemGrid) && form.Grid->ncKalemGrid->MoveTo(col, row));
}

static TGnlFatFrm& AtLines(TTypingUser& user, const char* number)
{
    TGnlFatFrm& form = *user.Open(1);
    user.Header(number);
    user.Enter("Kod");
    return form;
}

static void Example(TTypingUser& user)
{
    CHECK(!user.Open(1)->IsLineGridActive() && user.Form()->Menus->Run("GridGrnmDeitir1"));
    ProcessMessages();
    CHECK(user.Form()->IsLineGridActive() && !user.Open(2)->IsLineGridActive());

    TGnlFatFrm& form = AtLines(user, "1");
    user.Line("STK-001", "10", "100", "10");
    user.Line("STK-002", "4", "250");
    user.Line("STK-003", "5", "80");
    ExpectRows(
        form, "E STK-001 10,000 1.000,00|E STK-002 4,000 1.000,00|E STK-003 5,000 400,00||Toplam 19,000 2.400,00");
    const TLineCells& grid = *form.Grid->ncKalemGrid;
    CHECK(ParseAmount(grid.Cells(form.Grid->ColumnOf(form.Fiyat) + 1, First + 2)) == 88);  // with its VAT
    CHECK(grid.Cells(grid.ColCount() - 2, First) == "900,00");
    user.Totals();
    user.Enter("GenIsk1__2", "5\n");
    CHECK(form.Toplamlar->geneltoplam->Text() == "2.584,00");
    user.Confirm();
    ExpectLines("1", "STK-001 10 100 85.5,STK-002 4 250 237.5,STK-003 5 80 76");
}

static void Correction(TTypingUser& user)
{
    TGnlFatFrm& form = *user.Open(1);
    form.Type("1\n");
    user.Enter("Kod");
    const int quantity = form.Grid->ColumnOf(form.Miktar);
    GoTo(form, quantity, First + 1);
    form.Type("6");
    CHECK(form.Miktar->Focused() && form._KalemGrp->Height() > 0);
    form.Key(VK_DOWN);
    form.Type("99");
    form.Key(VK_ESCAPE);
    CHECK(form.Grid->ncKalemGrid->Focused() && form._KalemGrp->Height() == 0);
    GoTo(form, quantity, First);
    form.Key(VK_DELETE);
    ExpectRows(form, "E STK-002 6,000 1.500,00|E STK-003 5,000 400,00||Toplam 11,000 1.900,00");
    ExpectLines("1", "STK-001 10 100 85.5,STK-002 4 250 237.5,STK-003 5 80 76");

    form.Key(VK_INSERT);
    form.Type("YOK");
    form.Key(VK_UP);  // a refused row is not left
    CHECK(form.Kod->Focused());
    form.Key(VK_ESCAPE);
    user.Totals();
    user.Confirm();
    ExpectLines("1", "STK-002 6 250 237.5,STK-003 5 80 76");
}

static void SupplierStocks(TTypingUser& user)
{
    Run("update tblstsabit set satici_kodu='120001', satis_fiat1=0 where stok_kodu in ('STK-001','STK-002','STK-003')");
    Run("delete from tblstokfiat where stokkodu in ('STK-002','STK-003')");  // a default replaces no price
    TGnlFatFrm& form = AtLines(user, "2");
    TLineGrid& view = *form.Grid;
    const int quantity = view.ColumnOf(form.Miktar);
    form.Click(*view.tbSearch);
    ExpectRows(form, "H STK-001|H STK-002|H STK-003||Toplam 0,000 0,00");
    GoTo(form, view.ColumnOf(form.Fiyat), TLineCells::DefaultsRow);
    form.Type("7\n");

    GoTo(form, quantity, First + 1);  // a quantity makes the row a line, where it stands
    form.Type("3");
    form.Key(VK_UP);
    ExpectRows(form, "H STK-001|E STK-002 3,000 21,00|H STK-003||Toplam 3,000 21,00");

    GoTo(form, TLineGrid::SelectColumn, First);  // a tick alone gives no line without a quantity
    form.Key(VK_RETURN);
    CHECK(!view.SaveSelectedRows() && form.Miktar->Focused());
    form.Key(VK_ESCAPE);
    GoTo(form, quantity, TLineCells::DefaultsRow);
    form.Type("2\n");
    for (const int row : {First, First, First + 2}) {
        GoTo(form, TLineGrid::SelectColumn, row);
        form.Key(VK_RETURN);
    }
    ExpectRows(form, "E STK-001 2,000 200,00|E STK-002 3,000 21,00|E STK-003 2,000 14,00||Toplam 7,000 235,00");
    ExpectLines("2", "STK-002 3 7 7");
    user.Totals();
    user.Confirm();
    ExpectLines("2", "STK-002 3 7 7,STK-001 2 100 100,STK-003 2 7 7");
}

// Enter goes down a list of waiting stocks; a deleted line leaves the other rows where they are.
static void DownTheList(TTypingUser& user)
{
    TGnlFatFrm& form = AtLines(user, "4");
    form.Grid->AddStockRows("STOK_KODU In ('STK-001','STK-004','STK-005')");
    form.Key(VK_DOWN);
    form.Type("1\n");
    user.Enter("Fiyat", "5\n");
    user.Enter("Miktar", "2\n");
    user.Enter("Fiyat", "6\n");
    user.Enter("Kod");
    ExpectRows(form, "H STK-001|E STK-004 1,000 5,00|E STK-005 2,000 12,00||Toplam 3,000 17,00");
    GoTo(form, form.Grid->ColumnOf(form.Miktar), First);
    form.Type("3");
    GoTo(form, TLineGrid::DeleteColumn, First + 1);
    form.Key(VK_RETURN);
    ExpectRows(form, "E STK-001 3,000 300,00|E STK-005 2,000 12,00||Toplam 5,000 312,00");
    ExpectLines("4", "STK-005 2 6 6,STK-001 3 100 100");
}

static void OtherKinds(TTypingUser& user)
{
    for (const auto& [program, customer] : {std::pair{2, "320001"}, {3, "120001"}, {7, "120001"}, {8, "320001"}}) {
        CHECK(user.Open(program)->Menus->Run("GridGrnmDeitir1"));
        TGnlFatFrm& form = *user.Open(program);
        user.Header("9", customer);
        user.Line("STK-001", "2", "30");
        ExpectRows(form, "E STK-001 2,000 60,00||Toplam 2,000 60,00");
    }
}

static void History(TTypingUser& user)
{
    Run("update tblsthar set sthar_tarih = make_date(extract(year from sthar_tarih)::int - 2, 3, 1) "
        "where fisno like '%01'");
    TGnlFatFrm& form = AtLines(user, "3");
    user.Line("STK-002", "50", "1");
    GoTo(form, TLineGrid::HistoryColumn, First);
    form.Key(VK_RETURN);
    const TPastSummary& summary = *form.Grid->Summary;
    CHECK(summary.pnlTarih->Visible() && summary.ncBrief->Cells(3, 3) == "Miktar:6\r\nCari:1");
    CHECK(summary.ncBrief->Cells(1, Today().date().month()) == "Miktar:3\r\nCari:1");  // without its own 50
    summary.cmbmiktut->SetItemIndex(1);
    summary.cmbmiktut->OnChange(summary.cmbmiktut);
    CHECK(summary.ncBrief->Cells(3, 13) == "Tutar:1.500\r\nCari:1");

    CHECK(form.Menus->Run("KalemKopyala1"));
    ExpectRows(form, "E STK-002 50,000 50,00|E STK-002 50,000 50,00||Toplam 100,000 100,00");
    CHECK(form.Menus->Run("GridGrnmDeitir1"));
    ProcessMessages();
    CHECK(!user.Form()->IsLineGridActive());
}

int main()
{
    std::setbuf(stdout, nullptr);
    db::TestDatabase database;
    TBasisClass* session = InvoiceModule()->OpenSession({.user = "DEMO", .password = "demo"}, &database.login());
    InvoiceModule()->InitDll(*session);
    TTypingUser user{*session};
    const TPreparedAnswers answers(user.Answers());
    {
        const SessionScope inForce(session);
        Example(user);
        Correction(user);
        SupplierStocks(user);
        DownTheList(user);
        OtherKinds(user);
        History(user);
    }
    InvoiceModule()->ModulKapat(session);
    return failures;
}
