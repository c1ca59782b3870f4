// The grid view of the lines: what is typed into it is stored as from the classic editor.
#include "module/core/format/dates.h"
#include "module/core/format/numbers.h"
#include "module/core/session/login.h"
#include "module/core/session/tests/as_program.h"
#include "module/core/settings/param_rows.h"
#include "module/invoice/document/form_helpers.h"
#include "module/invoice/form/extras/own_fields.h"
#include "module/invoice/form/grid/line_grid.h"
#include "module/invoice/form/grid/past_summary.h"
#include "module/invoice/form/menus/form_menus.h"
#include "module/invoice/form/header_access.h"
#include "module/invoice/form/tests/typing_user.h"
#include "module/invoice/form/totals/totals_tab.h"
#include "platform/database/test_database.h"
#include "platform/system/paths.h"
#include "platform/ui/clipboard.h"
#include <QFile>
#include <random>

// Works the lines of invoice forms through their grid with keys and clicks, and compares two
// results: ExpectRows reads the cells on the screen, ExpectLines the rows in the database. In the
// first column E marks a row that is a line and H one that only waits for a quantity. The tests
// share one database and session and run in a fixed order: Example switches the grid on for sales,
// Correction reopens the document that Example saved, Scan draws on the order from OwnFields, and
// History looks back on documents 1 and 2.
constexpr int First = TEntryRows::FirstRow;

// Compares stock, quantity, price and net price of the stored lines in the order of sira, which is
// the order of entry and can differ from the rows on the screen.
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
    // The grid catches up with the document through messages, so they are processed before the
    // cells are read.
    ProcessMessages();
    const TLineCells& grid = *form.Grid->ncKalemGrid;
    QStringList rows;
    for (int row = First; row < grid.RowCount(); row++) {
        QStringList cells{grid.Cells(0, row)};
        for (const TControl* field : std::initializer_list<const TControl*>{form.Kod, form.Miktar, form.Tutar})
            cells += grid.Cells(form.Grid->ColumnOf(field), row);
        // Blank cells vanish in simplified, so a waiting stock reads "H STK-001", and the empty
        // row for the next line shows as two bars in a row.
        rows += cells.join(' ').simplified();
    }
    // Both texts are printed, since a long row list cannot be compared from a bare failure. The
    // comma keeps the count under the same condition.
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
    // The choice is kept for each kind of document: after the switch sales show the grid, and
    // program 2 still has the classic editor.
    CHECK(user.Form()->IsLineGridActive() && !user.Open(2)->IsLineGridActive());

    TGnlFatFrm& form = AtLines(user, "1");
    user.Line("STK-001", "10", "100", "10");
    user.Line("STK-002", "4", "250");
    user.Line("STK-003", "5", "80");
    // The amount column stands before discounts: STK-001 shows 1000 in spite of its 10 %. The net
    // amount of 900 is in the last column but one.
    ExpectRows(
        form, "E STK-001 10,000 1.000,00|E STK-002 4,000 1.000,00|E STK-003 5,000 400,00||Toplam 19,000 2.400,00");
    const TLineCells& grid = *form.Grid->ncKalemGrid;
    // The column next to the price shows it with VAT: 80 and 10 % make 88.
    CHECK(ParseAmount(grid.Cells(form.Grid->ColumnOf(form.Fiyat) + 1, First + 2)) == 88);  // with its VAT
    CHECK(grid.Cells(grid.ColCount() - 2, First) == "900,00");
    user.Totals();
    user.Enter("GenIsk1__2", "5\n");
    // The same document and total as in ManyStocks of the line feed test: 2185 after discounts and
    // 399 VAT.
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
    // Typing in a cell opens the editor over the row and puts the character into its field.
    form.Type("6");
    CHECK(form.Miktar->Focused() && form._KalemGrp->Height() > 0);
    // The arrow stores the 6 and opens the row below. The 99 typed there is given up with Escape,
    // which also closes the editor, so STK-003 keeps its 5.
    form.Key(VK_DOWN);
    form.Type("99");
    form.Key(VK_ESCAPE);
    CHECK(form.Grid->ncKalemGrid->Focused() && form._KalemGrp->Height() == 0);
    GoTo(form, quantity, First);
    form.Key(VK_DELETE);
    ExpectRows(form, "E STK-002 6,000 1.500,00|E STK-003 5,000 400,00||Toplam 11,000 1.900,00");
    // The corrections are in the form only; the saved document changes when it is confirmed.
    ExpectLines("1", "STK-001 10 100 85.5,STK-002 4 250 237.5,STK-003 5 80 76");

    // A number is pasted into its field; rows of a spreadsheet are not dropped in silence.
    GoTo(form, quantity, First);
    TClipboard::SetAsText("7");
    form.Key('V', ssCtrl);
    CHECK(form.Miktar->Focused() && ParseAmount(form.Miktar->Text()) == 7);
    form.Key(VK_ESCAPE);
    TClipboard::SetAsText("STK-001\t7\nSTK-002\t8\n");
    // Text with tabs and several rows is no value for one field, so it raises a warning.
    CHECK_RAISES(EKorvanWarning, form.Key('V', ssCtrl));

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
    // The customer of the document is made the supplier of three stocks, so that the search finds
    // them. Only STK-001 keeps a price of its own, which the default price must not replace.
    Run("update tblstsabit set satici_kodu='120001', satis_fiat1=0 where stok_kodu in ('STK-001','STK-002','STK-003')");
    Run("delete from tblstokfiat where stokkodu in ('STK-002','STK-003')");  // a default replaces no price
    TGnlFatFrm& form = AtLines(user, "2");
    TLineGrid& view = *form.Grid;
    const int quantity = view.ColumnOf(form.Miktar);
    form.Click(*view.tbSearch);
    ExpectRows(form, "H STK-001|H STK-002|H STK-003||Toplam 0,000 0,00");
    // Values typed into the row of defaults are used for rows that have none of their own.
    GoTo(form, view.ColumnOf(form.Fiyat), TEntryRows::DefaultsRow);
    form.Type("7\n");

    GoTo(form, quantity, First + 1);  // a quantity makes the row a line, where it stands
    form.Type("3");
    form.Key(VK_UP);
    // Three pieces at the default price of 7 make 21. The other two stocks still wait and add
    // nothing to the total.
    ExpectRows(form, "H STK-001|E STK-002 3,000 21,00|H STK-003||Toplam 3,000 21,00");

    GoTo(form, TLineGrid::SelectColumn, First);  // a tick alone gives no line without a quantity
    form.Key(VK_RETURN);
    // Saving stops at the ticked row that has no quantity and opens that field, instead of storing
    // a line of 0.
    CHECK(!view.SaveTickedStocks() && form.Miktar->Focused());
    form.Key(VK_ESCAPE);
    GoTo(form, quantity, TEntryRows::DefaultsRow);
    form.Type("2\n");
    // With the press above, the first row is pressed three times and has to end up ticked.
    for (const int row : {First, First, First + 2}) {
        GoTo(form, TLineGrid::SelectColumn, row);
        form.Key(VK_RETURN);
    }
    // The ticked rows take the default quantity of 2: STK-001 at its own 100, STK-003 at the
    // default 7. They look like lines already, but the table below has only STK-002 until the
    // totals are opened.
    ExpectRows(form, "E STK-001 2,000 200,00|E STK-002 3,000 21,00|E STK-003 2,000 14,00||Toplam 7,000 235,00");
    ExpectLines("2", "STK-002 3 7 7");
    user.Totals();
    user.Confirm();
    ExpectLines("2", "STK-002 3 7 7,STK-001 2 100 100,STK-003 2 7 7");
    // In the order of entry the letters belong to STK-002, STK-001 and STK-003. The two with the
    // default price count as priced by the user, STK-001 does not.
    Expect("2", "select string_agg(left(soyleyen,1),'' order by sira) from sthar where fisno like '%2'",
        "EHE");  // a default was typed
}

// Enter goes down a list of waiting stocks; a deleted line leaves the other rows where they are.
static void DownTheList(TTypingUser& user)
{
    TGnlFatFrm& form = AtLines(user, "4");
    form.Grid->AddStockRows("STOK_KODU In ('STK-001','STK-004','STK-005')");
    // The arrow passes over STK-001. Enter after the price then opens the quantity of the next
    // waiting stock, so STK-005 is filled without choosing its row.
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
    // STK-001 was filled last and is stored last, although it stands first in the grid.
    ExpectLines("4", "STK-005 2 6 6,STK-001 3 100 100");
}

static void MovedLine(TTypingUser& user)
{
    TGnlFatFrm& form = AtLines(user, "7");
    for (const char* stock : {"STK-001", "STK-003", "STK-004"})
        user.Line(stock, "1", "10");
    TAnswers answers = user.Answers();
    // Places count from 1 in the box, so the third line goes to the top and the other two move
    // down.
    answers.Form = [](TForm& box) { return box.Type("1\n"), true; };  // its new place
    const TPreparedAnswers moving(answers);
    GoTo(form, form.Grid->ColumnOf(form.Miktar), First + 2);
    CHECK(form.Menus->Run("KalemSraDeitir1"));
    ExpectRows(form, "E STK-004 1,000 10,00|E STK-001 1,000 10,00|E STK-003 1,000 10,00||Toplam 3,000 30,00");
}

static void OtherKinds(TTypingUser& user)
{
    for (const auto& [program, customer] : {std::pair{2, "320001"}, {3, "120001"}, {7, "120001"}, {8, "320001"}}) {
        // The first form only takes the switch; the one opened after it is the one that shows the
        // grid.
        CHECK(user.Open(program)->Menus->Run("GridGrnmDeitir1"));
        TGnlFatFrm& form = *user.Open(program);
        user.Header("9", customer);
        user.Line("STK-001", "2", "30");
        ExpectRows(form, "E STK-001 2,000 60,00||Toplam 2,000 60,00");
    }
}

// The navigator takes the editor along, and deletes the row that it shows.
static void Navigator(TTypingUser& user)
{
    TGnlFatFrm& form = AtLines(user, "5");
    for (const char* stock : {"STK-003", "STK-004", "STK-005"})
        user.Line(stock, "1", "10");
    // From the empty row, Page Up goes to the third line and then to the second, where F7 deletes
    // STK-004. Messages are processed after each key, so that the editor has followed before the
    // next one.
    for (const auto key : {VK_PRIOR, VK_PRIOR, VK_F7}) {
        form.Key(key);
        ProcessMessages();
    }
    ExpectLines("5", "STK-003 1 10 10,STK-005 1 10 10");
    CHECK(form.Grid->Command(naFirst));  // the cursor is in the grid now
    // With the cursor in the grid the first row is current, but no line is open in the editor.
    CHECK(form.Grid->Stock() == "STK-003" && !form.FAktifKalem);
}

// Three parcels of 2 lamps and 3 chairs, a quarter and three quarters of 600 lira.
static void Parcel(TTypingUser& user)
{
    TGnlFatFrm& form = AtLines(user, "6");
    user.Line("STK-003", "1", "10");
    user.Enter("Kod", "KOLI\n");
    user.Enter("Miktar2", "3\n");
    user.Enter("Fiyat", "600");
    form.Key(VK_UP);
    // A parcel's quarter is 150 for 2 lamps, 75 each; three quarters are 450 for 3 chairs, 150
    // each. Three parcels hold 6 and 9 pieces. The parcel has quantity 0, so its pieces are not
    // counted twice.
    ExpectLines("6", "STK-003 1 10 10,KOLI 0 600 600,STK-004 6 75 75,STK-005 9 150 150");
    CHECK(!form.Grid->EditCell(form.Grid->ColumnOf(form.Miktar), First + 2));  // its contents follow it
    GoTo(form, form.Grid->ColumnOf(form.Miktar2), First + 1);
    form.Type("2");
    form.Key(VK_UP);
    // the amounts stand in its contents
    ExpectRows(form,
        "E STK-003 1,000 10,00|E KOLI 0,000 0,00|E -- STK-004 4,000 300,00|E -- STK-005 6,000 900,00||"
        "Toplam 11,000 1.210,00");
    GoTo(form, TLineGrid::DeleteColumn, First + 1);
    form.Key(VK_RETURN);
    // Deleting the parcel takes its contents along.
    ExpectRows(form, "E STK-003 1,000 10,00||Toplam 1,000 10,00");
    ExpectLines("6", "STK-003 1 10 10");
}

// A row that is left asks for its serials once, also on a form with free goods.
static void Serials(TTypingUser& user)
{
    int asked = 0;
    TAnswers answers = user.Answers();
    answers.Form = [&, others = answers.Form](TForm& box) {
        // Counts only the window for serials, then lets the usual answers handle each box.
        asked += box.Name() == "SeriFrm";
        return others(box);
    };
    const TPreparedAnswers counting(answers);
    Parameter("mal_fazlasi_iskonto='E'");
    // The parameters of invoices are held in memory, so they have to be read again after a change
    // in the table.
    Run("update tblafatuprm set mal_fazlasi_iskonto='E'"), RefreshFatParams();
    TGnlFatFrm& form = *user.Open(2);
    user.Header("10", "320001");
    user.Enter("Kod", "TKP-003\n");  // its numbers are made up
    user.Enter("Miktar", "2");
    CHECK(form.Malfazlasi && form.Malfazlasi->CanFocus());
    form.Key(VK_UP);
    // The row cannot be left without a price, and the serials are not asked for yet.
    CHECK(form.Fiyat->Focused());  // it has no price yet
    form.Type("5");
    form.Key(VK_UP);
    const char* const serials = "select count(*)::text from seritra where stok_kodu='TKP-003'";
    Expect("typed", serials, "2");
    CHECK(asked == 1);
    GoTo(form, form.Grid->ColumnOf(form.Miktar), First);
    form.Type("3");
    form.Key(VK_DOWN);
    // The new quantity of 3 replaces the first two serials; they do not add up to 5.
    Expect("changed", serials, "3");
    CHECK(asked == 2);
    Parameter("mal_fazlasi_iskonto='H'");
}

// They stand below the grid and belong to the row that is open.
static void OwnFields(TTypingUser& user)
{
    QFile fields(SuiteFolder() + "/schema/showcase/own_fields.sql");
    CHECK(fields.open(QFile::ReadOnly));
    for (const QString& statement : QString::fromUtf8(fields.readAll()).split(";\n", Qt::SkipEmptyParts))
        RunAsProgram(statement);
    // The script changes what the forms are built from, so remembered queries are dropped before
    // the form opens.
    ForgetParamQueries();
    TGnlFatFrm& form = *user.Open(7);
    TWinControl& label = *form.Sahalar->kulTanimSahaKalemler->FieldControl("ETIKET_6");
    user.Header("11");
    user.Enter(form.Sahalar->kulTanimSahaUst->FieldControl("MUSTERIREF_6")->Name().toUtf8(), "R\n");
    user.Enter("Kod", "STK-001\n");
    user.Enter("Miktar", "1\n");
    user.Enter(label.Name().toUtf8(), "bir");
    // The label was typed without Enter; moving to another row has to store it with the first
    // line.
    GoTo(form, form.Grid->ColumnOf(form.Kod), First + 1);
    form.Type("STK-003\n");
    user.Enter("Miktar", "2");
    form.Key(VK_UP);
    CHECK(form.Grid->EditCell(form.Grid->ColumnOf(form.Miktar), First) && label.Text() == "bir");
    // The field is shared by the rows and reloaded with each of them: the first shows its text,
    // and the second must not inherit it.
    CHECK(form.Grid->EditCell(form.Grid->ColumnOf(form.Miktar), First + 1) && label.Text().isEmpty());
    CHECK(form.Press(label));
    form.Type("iki");
    GoTo(form, form.Grid->ColumnOf(form.Kod), First);
    user.Totals();
    user.Confirm();
    Expect("own fields", "select string_agg(etiket_6,' ' order by etiket_6) from tblsipatrasahaek", "bir iki");
}

// Scanned goods draw on the open orders.
static void Scan(TTypingUser& user)
{
    Run("update tblstsabit set barkod1='8693' where stok_kodu='STK-003'");
    Parameter("barkodluislem='E',miktar_bir_gelsin='E',siparisfifo='E'");
    TGnlFatFrm& form = *user.Open(3);
    user.Header("12");
    user.Enter("Kod", "8693\n");
    // The open order is number 11 from OwnFields, which still has two of STK-003 to deliver.
    Expect("scanned", "select string_agg(right(sthar_sipnum,2),' ') from sthar where fisno like '%12'", "11");
    CHECK(form.Grid->ncKalemGrid->Cells(form.Grid->ColumnOf(form.Kod), First) == "STK-003");
    Parameter("barkodluislem='H',miktar_bir_gelsin='H',siparisfifo='H'");
}

static void MergingKeepsOwnFields(TTypingUser& user)
{
    Parameter("miktar_bir_gelsin='E'");
    TGnlFatFrm& form = *user.Open(7);
    user.Header("13");
    user.Enter(form.Sahalar->kulTanimSahaUst->FieldControl("MUSTERIREF_6")->Name().toUtf8(), "R\n");
    // The third line agrees with the first in stock and label and is added to it, giving 2. The
    // second has another label and stays apart, although the stock is the same.
    for (const char* label : {"bir\n", "iki\n", "bir\n"}) {
        user.Enter("Kod", "STK-001\n");
        user.Enter(form.Sahalar->kulTanimSahaKalemler->FieldControl("ETIKET_6")->Name().toUtf8(), label);
    }
    user.Enter("Kod");
    ExpectRows(form, "E STK-001 2,000 200,00|E STK-001 1,000 100,00||Toplam 3,000 300,00");
    Parameter("miktar_bir_gelsin='H'");
}

// Adds a parcel stock before the session under test is opened. Its card is a copy of STK-001 in
// which the JSON replaces only the named columns, so the many others need not be listed.
static void AddParcel(const db::Login& login)
{
    const auto before = LogIn({"demo", "demo"}, login);
    for (const char* sql : {"update tblparam set karma_koli='E'",
             "insert into tblstsabit select (jsonb_populate_record(s,"
             " '{\"stok_kodu\":\"KOLI\",\"b_yedek7\":1}')).* from tblstsabit s where stok_kodu='STK-001'",
             "insert into tblstsabitek select (jsonb_populate_record(s,'{\"stok_kodu\":\"KOLI\"}')).*"
             " from tblstsabitek s where stok_kodu='STK-001'",
             "insert into tblstokkoli (kolistok_kodu,bilesenstok_kodu,miktar,oran,bilesenozelfiyat) values "
             "('KOLI','STK-004',2,25,'E'),('KOLI','STK-005',3,75,'E')"})
        before->Connection().run(sql);
}

// Each row has its own; a new one has none.
static void Descriptions(TTypingUser& user)
{
    Parameter("c_yedek3='E'");
    TGnlFatFrm& form = AtLines(user, "21");
    user.Enter("Kod", "STK-001\n");
    auto* const first = static_cast<TWinControl*>(form.FindComponent("Acik1"));
    FocusAndSelect(first, true);
    form.Type("Mavi");
    FocusAndSelect(form.Miktar, true);
    form.Type("1\n");
    user.Enter("Kod", "STK-002\n");
    // The field must be emptied for the new row, or "Mavi" would be stored with STK-002 too.
    CHECK(TextOf(first).isEmpty());
    form.Key(VK_ESCAPE);
    Parameter("c_yedek3='H'");
}

// Of the rows in sight alone or of all: the amounts are those of the whole document, with every digit.
static void NetAmounts(TTypingUser& user)
{
    // The fixed seed draws the same numbers in each run, so a reported edit can be looked at
    // again.
    std::mt19937 random(5);
    const auto below = [&](unsigned end) { return int(random() % end); };
    TSampleDocument made;
    made.Head("000000000000030");
    // 60 lines are more than the grid shows at once; quantities run from 1 to 900 and prices from
    // 0.01 to 999.99.
    for (int i = 0; i < 60; i++)
        made.Line(i % 2 ? "STK-001" : "STK-003", 1 + below(900), (1 + below(99999)) / 100.);
    CHECK(made.Save() || made.Tell());
    TGnlFatFrm& form = *user.Open(1);
    form.Type("30\n");
    user.Enter("Kod");
    const TLineCells& grid = *form.Grid->ncKalemGrid;
    for (int edit = 0; edit < 24; edit++) {
        const TControl* const fields[] = {form.Miktar, form.Fiyat, form.Iskonto1};
        CHECK(form.Grid->EditCell(form.Grid->ColumnOf(fields[below(3)]), First + below(60)));
        form.Type(QByteArray::number(1 + below(90)).constData());
        form.Key(below(2) ? VK_UP : VK_DOWN);
        TGnlFat& document = *form.GnlFat;
        // The discounts change behind the grid's back: 7.77 % on the whole document for edits 8 to
        // 16, and 3.33 % on one line alone from edit 20. Each change has to reach the rows that it
        // concerns.
        document.Ust.Gen_Isk[1].Oran = edit < 8 || edit > 16 ? 0 : 7.77;
        document.FGnlKalemler.GetKalem(40)->KalemGenIskOran[2] = edit < 20 ? 0 : 3.33;
        ProcessMessages();

        // A copy is calculated from scratch and serves as the measure; the amounts in the grid
        // must equal it exactly, with no tolerance.
        TGnlFat whole(nullptr, document.Prm, form.AltFat, true, nullptr, document.FSube_Kodu);
        whole.Assign(document);
        whole.ToplamOlustur({.first = !document.Onaylandimi()});
        for (int line = 0; line < 60; line++) {
            const double net = whole.FGnlKalemler.KalemNetTutar(*whole.FGnlKalemler.GetYedekKalem(line));
            if (const QString shown = grid.Cells(grid.ColCount() - 2, First + line); ParseAmount(shown) != net)
                std::printf("edit %d, line %d: %s instead of %.2f\n", edit, line, qPrintable(shown), net), failures++;
        }
    }
    // Opens a fresh form, so the edited document is left without being confirmed.
    user.Open(1);
}

static void History(TTypingUser& user)
{
    // Document 1 moves to 1 March two years ago, whatever the year in which the test runs.
    Run("update tblsthar set sthar_tarih = make_date(extract(year from sthar_tarih)::int - 2, 3, 1) "
        "where fisno like '%01'");
    // Prices that include VAT are shown without it, and what went back was not sold.
    Run("update tblfatuirs set kdv_dahilmi = 'E' where fatirs_no like '%01'");
    // 250 becomes 300 with 20 % VAT, and the summary has to take the VAT out again.
    Run("update tblsthar set sthar_bf = sthar_bf * (1 + sthar_kdv / 100) where fisno like '%01'");
    Run("insert into tblsthar (sube_kodu, sthar_ftirsip, fisno, sthar_aciklama, stok_kodu, sthar_gckod, sthar_htur,"
        " sthar_bgtip, sthar_gcmik, sthar_bf, sthar_tarih) select 0, '1', 'BACK', '120001', 'STK-002', 'C', 'M', 'F', "
        "4,"
        " 250, make_date(extract(year from current_date)::int - 2, 3, 1)");
    TGnlFatFrm& form = AtLines(user, "3");
    user.Line("STK-002", "50", "1");
    GoTo(form, TLineGrid::HistoryColumn, First);
    form.Key(VK_RETURN);
    const TPastSummary& summary = *form.Grid->Summary;
    // Column 3 is the year before last and row 3 is March. The 6 are those of document 1; the 4
    // that came back are not sold and not subtracted.
    CHECK(summary.pnlTarih->Visible() && summary.ncBrief->Cells(3, 3) == "Miktar:6\r\nCari:1");
    // The 3 come from document 2 in SupplierStocks. Another confirmed sale of STK-002 in an
    // earlier test would change this number.
    CHECK(summary.ncBrief->Cells(1, Today().date().month()) == "Miktar:3\r\nCari:1");  // without its own 50
    summary.cmbmiktut->SetItemIndex(1);
    summary.cmbmiktut->OnChange(summary.cmbmiktut);
    // Row 13 sums up the year, now as an amount: 6 pieces at 250 without VAT are 1500.
    CHECK(summary.ncBrief->Cells(3, 13) == "Tutar:1.500\r\nCari:1");

    CHECK(form.Menus->Run("KalemKopyala1"));
    ExpectRows(form, "E STK-002 50,000 50,00|E STK-002 50,000 50,00||Toplam 100,000 100,00");
    CHECK(form.Menus->Run("GridGrnmDeitir1"));
    ProcessMessages();
    CHECK(!user.Form()->IsLineGridActive());
}

int main()
{
    // Without a buffer the messages printed so far are not lost if the program crashes.
    std::setbuf(stdout, nullptr);
    db::TestDatabase database;
    // Goes first, so that the session opened next finds parcels switched on.
    AddParcel(database.login());
    TBasisClass* session = InvoiceModule()->OpenSession({.user = "DEMO", .password = "demo"}, &database.login());
    InvoiceModule()->InitDll(*session);
    TTypingUser user{*session};
    const TPreparedAnswers answers(user.Answers());
    {
        // The scope ends before the session is closed below, so the session is no longer in force
        // at that point.
        const SessionScope inForce(session);
        Example(user);
        Correction(user);
        SupplierStocks(user);
        DownTheList(user);
        MovedLine(user);
        OtherKinds(user);
        Navigator(user);
        Parcel(user);
        Serials(user);
        OwnFields(user);
        Scan(user);
        MergingKeepsOwnFields(user);
        Descriptions(user);
        NetAmounts(user);
        History(user);
    }
    InvoiceModule()->ModulKapat(session);
    // The number of failures is the exit code, and 0 means that the test has passed.
    return failures;
}
