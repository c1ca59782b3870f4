// Both kinds of book: values, formats, the view, pages, files and the text draft.
#include "module/core/session/session.h"
#include "module/core/settings/special_params.h"
#include "module/ui/reports/book/book_files.h"
#include "module/ui/reports/book/book_pages.h"
#include "module/ui/reports/book/book_view.h"
#include "module/ui/reports/book/column_widths.h"
#include "module/ui/reports/book/excel_writer.h"
#include "module/ui/reports/book/page_setup.h"
#include "module/ui/reports/book/sheet_menus.h"
#include "platform/base/check.h"
#include "platform/base/errors.h"
#include "platform/system/files.h"
#include "platform/system/paths.h"
#include "platform/system/workbook_reader.h"
#include "platform/ui/clipboard.h"
#include "platform/ui/tests/form_check.h"
#include <QFile>
#include <QProcess>

// The members are built in the order of their declaration: the book is created on the form, then
// the reference binds to the owned book. The destructor frees the form while the book object still
// exists, because members go only after the destructor's body.
struct TShownBook {
    explicit TShownBook(bool classic = true) : owned(CreateRaporBook(*form, classic))
    {
        // The tests give points in pixels and type through the form, so its size, its being shown
        // and the focus on the grid are part of what they expect.
        form->SetBounds(0, 0, 600, 400);
        form->Show();
        book.Control()->SetFocus();
    }
    ~TShownBook() { form->Free(); }
    TForm* form = TForm::New<TForm>(nullptr);
    std::unique_ptr<IRaporBook> owned;
    IRaporBook& book = *owned;
};

// The count includes the title row, so 100 gives 99 companies. Row 3 holds "Şirket 3" and 3 *
// 1000.5 = 3001.5, shown as 3.001,50; the tests compare with these values.
static void FillList(IRaporBook& book, int rows)
{
    book.SetTextRC(1, 1, "Ünvan");
    book.SetTextRC(1, 2, "Tutar");
    for (int row = 2; row <= rows; row++) {
        book.SetTextRC(row, 1, "Şirket " + QString::number(row));
        book.SetNumberRC(row, 2, row * 1000.5);
    }
    book.ChangeFormat({1, 2, book.MaxRow, 2}, [](TCellFormat& format) { format.NumberFormat = "#,##0.00"; });
    book.SetColWidthAuto(-1, 1, 0, 2);
    book.PrintTitles = "A1:IV1";
}

static void Values()
{
    // Halves go away from zero: -1234.5 gives -1.235. 2.675 must give 2,68 although its binary
    // value lies slightly below the half, so rounding the raw double would fail here.
    for (const auto& [value, pattern, text] :
        std::initializer_list<std::tuple<double, const char*, const char*>>{{1234.5, "#,##0.00", "1.234,50"},
            {2.675, "#,###,0.00", "2,68"}, {1234.5, "#,##0.###", "1.234,5"}, {-1234.5, "#,##0", "-1.235"},
            {1234.25, "", "1234,25"}, {0.18, "0%", "18%"}, {46058, "dd.mm.yyyy", "05.02.2026"}})
        CHECK(FormatByPattern(value, pattern) == text);

    TShownBook classic, sheet(false);
    classic.book.SetTextRC(3, 2, QString(300, 'x'));
    CHECK(classic.book.GetTextRC(3, 2).size() == 254 && classic.book.LastRow() == 3 && classic.book.LastCol() == 2);
    // This book counts from 0 here: the formula set at (1, 1) lies in Cell(2, 2), and width 1
    // belongs to ColumnAt(2). GetTextRC answers the formula's value, the cell itself its text.
    sheet.book.SetTextRC(0, 0, "a");
    sheet.book.SetFormulaRC(1, 1, "A1");
    sheet.book.SetColWidth(1, 999);
    CHECK(sheet.book.GetTextRC(1, 1) == "a" && sheet.book.Cell(2, 2)->text == "=A1"
        && sheet.book.Current().ColumnAt(2).width == 999);

    // A format reaches missing cells in the classic book only, and whole columns hold for later cells.
    for (IRaporBook* book : {&classic.book, &sheet.book}) {
        // The text comes after the format, so one comparison settles both books: the classic one
        // must have kept the look for the still empty cell (5, 3), the other must not.
        SetRangeCellFormat(*book, 5, 5, 1, 3, 1, rlTotal, {});
        book->SetTextRC(5, 3, "b");
        const TCellFormat& format = book->FormatAt(book->Current(), 5, 3);
        CHECK((format.FontBold && format.FontColor == clRed) == book->IsClassic());
    }
    classic.book.SetSelection(1, 1, 16384, 256);
    classic.book.SetNumberFormat("#,##0");
    classic.book.SetNumberRC(900, 30, 12345.6);
    CHECK(classic.book.GetFormatedTextRC(900, 30) == "12.346");
}

static void Editing()
{
    TShownBook shown;
    IRaporBook& book = shown.book;
    FillList(book, 100);
    // Enter moves down, so the entries land in rows 1 and 2. Leading zeros keep 007 a text, while
    // 1.250,5 becomes the number 1250.5.
    shown.form->Type("007\n1.250,5\n");
    CHECK(book.GetTextRC(1, 1) == "007" && book.Cell(2, 1)->IsNumber() && book.GetNumberRC(2, 1) == 1250.5);
    book.SetSelection(3, 1, 4, 2);
    // The clipboard gets the plain value 3001,5 and not the shown 3.001,50, with tabs between
    // cells and no line end after the last row.
    book.EditCopy();
    CHECK(TClipboard::AsText() == "Şirket 3\t3001,5\nŞirket 4\t4002");
    // The copied block is two by two, so from (1, 4) its last cell, 4002, lands at (2, 5).
    book.SetActiveCell(1, 4);
    book.EditPaste();
    CHECK(book.GetNumberRC(2, 5) == 4002);
    // The search ignores case by Turkish rules, where İ pairs with i, and must scroll the found
    // row into view.
    CHECK(book.FindNext("ŞİRKET 90") && book.Row() == 90 && book.Current().topRow > 70 && !book.FindNext("yok"));
    // Eleven cells match: row 9 and rows 90 to 99. Just the matched part is replaced, so "Şirket
    // 95" becomes "F5".
    CHECK(book.ReplaceAll("şirket 9", "F") == 11 && book.GetTextRC(95, 1) == "F5");
    book.AllowInCellEditing = book.AllowDelete = false;
    shown.form->Type("x\n");
    CHECK(book.GetTextRC(90, 1) == "F0");

    book.SetActiveCell(2, 1);
    // Freezing at row 2 holds row 1 in place. After scrolling by 50 the upper point still hits row
    // 1, and the lower one hits 2 + 50 = 52.
    book.FreezePanel(true);
    book.View().ScrollVertically(50);
    int row, col;
    CHECK(book.View().CellAt(60, 30, row, col) && row == 1 && book.View().CellAt(60, 50, row, col) && row == 52
        && col == 1);
}

static void Widths()
{
    TShownBook shown;
    IRaporBook& book = shown.book;
    for (int row = 1; row <= 100; row++)
        book.SetTextRC(row, 1, "12345678");
    book.SetTextRC(101, 1, QString(200, 'W'));
    // One text of 200 letters among a hundred short ones must not set the typical width. Widths
    // count 1/256 of a character, so 2628 is about 10.3 characters.
    SetTypicalColWidth(book, 1);
    CHECK(book.GetColWidth(1) == 2628);
    // 200 Ws would need over 200 * 256 = 51200 units, so 17500 shows that the width has a ceiling.
    KorSetColWidth(book, -1, 1, 0, 1);
    CHECK(book.GetColWidth(1) == 17500);
    book.SetTextRC(101, 1, QString(20, 'W'));
    SetWidestColWidth(book, 1, {101}, 15);
    const int withTitle = book.GetColWidth(1);
    SetWidestColWidth(book, 1, {101}, 11);
    CHECK(book.GetColWidth(1) < withTitle / 2);

    // A column of nothing but zeros has room for their decimals.
    book.ShowZeroValues = true;
    book.SetTextRC(1, 2, "K");
    book.SetColWidthAuto(-1, 2, 0, 2);
    const int ofTitle = book.GetColWidth(2);
    // The column first fits the single letter K. The zero then shows as 0,0000, so the width must
    // grow by more than half.
    book.SetNumberRC(2, 2, 0);
    book.ChangeFormat({2, 2, 2, 2}, [](TCellFormat& format) { format.NumberFormat = "#,##0.0000"; });
    book.SetColWidthAuto(-1, 2, 0, 2);
    CHECK(book.GetColWidth(2) > 1.5 * ofTitle);
}

static void Paper()
{
    TShownBook shown;
    IRaporBook& book = shown.book;
    FillList(book, 100);
    book.SetPrintHeader("&LAk && Kara&CListe");
    book.PrintFooter = TranslatePlaceholders("{SayfaNo} / {ToplamSayfa}");
    // The break stands before row 4, so page 1 holds rows 1 to 3. The other 97 rows take 48 + 48 +
    // 1, which leaves row 100 alone on page 4 under the repeated titles.
    book.AddRowPageBreak(4);
    const TPages pages = PagesOf(book);
    CHECK(pages.size() == 4 && book.PageCount() == 4);  // 258 mm hold the titles and 48 rows of 5.2 mm
    CHECK(pages[0].PlainText().trimmed()
        == "Ak & Kara | Liste\nÜnvan | Tutar\nŞirket 2 | 2.001,00\nŞirket 3 | 3.001,50\n1 / 4");
    CHECK(pages[3].PlainText().contains("Ünvan | Tutar") && pages[3].PlainText().contains("Şirket 100 | 100.050,00"));

    const QString file = NewTempFile("liste.pdf");
    book.PdfPassWord = "gizli";
    CHECK(book.Write(file, bfPdf));
    const auto read = [&](QStringList arguments) {
        QProcess reader;
        reader.start("pdftotext", arguments << file << "-");
        reader.waitForFinished();
        return QString::fromUtf8(reader.readAllStandardOutput());
    };
    // An empty answer without the password would also come from a missing pdftotext; the second
    // call proves that the tool runs and the file can be read.
    CHECK(read({}).isEmpty() && read({"-upw", "gizli"}).contains("Şirket 100"));

    // A wide sheet shrinks to one page across, or goes on at the right.
    book.SetColWidth(1, 2, 17000);
    // Shrinking both columns onto one page also makes the rows smaller, so more fit and the pages
    // fall from 4 to 3. Without it there are 4 pages down times 2 across.
    CHECK(book.PageCount() == 3);
    book.PrintScaleFitToPage = false;
    CHECK(book.PageCount() == 8);

    // Paper has no room for a title with nothing below it.
    book.SetTextRC(1, 3, "Proje");
    CHECK(!PagesOf(book).back().PlainText().contains("Proje"));
    book.SetTextRC(50, 3, "P1");
    CHECK(PagesOf(book).back().PlainText().contains("Proje"));
}

// A number that leads to its document opens with one click, once also for who clicks twice; marked cells open nothing.
static void Links()
{
    TShownBook shown;
    FillList(shown.book, 5);
    int opened = 0;
    shown.book.OnCellIsLink = [](int, int col) { return col == 1; };
    shown.book.OnRaporBookDblClick = [&](int, int) { opened++; };
    TBookView& view = shown.book.View();
    // The click opens the link on its own, and the double press that follows must not open it
    // again.
    view.Press(60, 50, 0);
    view.Lift(60, 50);
    view.DoublePress(60, 50);
    CHECK(opened == 1);
    // The counter is not reset: dragging from one row to another marks cells, so it must still be
    // 1.
    view.Press(60, 50, 0);
    view.Drag(60, 90);
    view.Lift(60, 90);
    CHECK(opened == 1);
}

static void Files()
{
    TShownBook shown(false), other;
    IRaporBook& book = shown.book;
    FillList(book, 3);
    // One text tries three things: it looks like a formula, holds the CSV separator and contains a
    // tag. In the CSV it must come out quoted and with an apostrophe in front, in the HTML without
    // a raw tag.
    book.SetTextRC(4, 1, "=1+1;<b>");
    SetRangeCellFormat(book, 1, 1, 1, 2, 0, rlTitle, {});
    const QString name = NewTempFile("liste");
    // The format argument stays the same while the ending changes, and the checks below expect CSV
    // and HTML content: the ending decides.
    for (const char* ending : {".xlsx", ".xltx", ".csv", ".html", ".xml"})
        CHECK(book.Write(name + ending, bfExcel));
    const auto rows = ReadWorkbook(name + ".xlsx")[0].rows;
    CHECK(rows[1][1].toDouble() == 2001 && rows[3][0].toString() == "=1+1;<b>");
    CHECK(ReadWholeFile(name + ".csv").endsWith("3.001,50\r\n\"'=1+1;<b>\";\r\n"));
    CHECK(!ReadWholeFile(name + ".html").contains("<b>"));
    CHECK_RAISES(EKorvanWarning, book.Write(name + "/no/such.xlsx", bfExcel));

    book.SaveToFile(name + ".xlsx");
    other.book.LoadFromFile(name + ".xlsx");
    CHECK(other.book.GetFormatedTextRC(3, 2) == "3.001,50"
        && other.book.FormatAt(other.book.Current(), 1, 2).FontColor == clNavy);
    CHECK(other.book.GetColWidth(1) == book.GetColWidth(0) && ReadWorkbook(name + ".vts")[0].rows.size() == 4);
    // Titles become the names and values go out unformatted, 2001 instead of 2.001,00. Tutar
    // stands first although its column is second.
    CHECK(book.ExportToWebNavigatorData().contains(R"({"Tutar":"2001","\u00dcnvan":"\u015eirket 2"})"));
    // A refused right makes Write answer false without raising and without leaving a file, unlike
    // a path that cannot be written, which raises.
    book.OnExcelExportRightCheck = [] { return false; };
    CHECK(!book.Write(name + ".txt", bfText) && !QFile::exists(name + ".txt"));

    TExcelWriter writer;
    writer.WriteToCell(0, 5, "x");
    writer.WriteToCellAsDate(1, 1, "05.02.2026");
    writer.WriteToCellAsNumber(1, 2, "1,5");
    writer.SetFormulaR1C1("C1", "C1", "=B1*$B$1");
    // Copying row 1 to row 3 shifts the relative B1 to B3 and leaves $B$1 alone.
    writer.CopyRowsFromTo(1, 1, 3);
    writer.MergeCells("A5", "B5");
    CHECK(writer.Book.Sheets[0].Find(3, 3)->text == "=B3*$B$1" && writer.SaveAs(name + "2.xlsx")
        && !writer.SaveAs(name + "/no/x"));
    const auto sheets = ReadWorkbook(name + "2.xlsx");
    CHECK(sheets.size() == 3 && sheets[0].rows[2][0].toDate() == QDate(2026, 2, 5));
}

static void Draft()
{
    // Escape starts a printer command, so in a cell's text it must turn into a blank.
    CHECK(ConvertToDosTurkish("İşçi\x1B") == "\x98\x9F\x87i ");
    TShownBook shown;
    IRaporBook& book = shown.book;
    FillList(book, 70);
    const TDraftLayout layout = LayOutDraft(book, {-1, 1, 0, 2}, {});
    CHECK(layout.ColWidthArr == std::vector({10, 10}) && layout.CharCount == 20);
    // 72 lines less 6 at the foot: 67 lines a page, the titles among them.
    const TDraftText draft = DraftOf(book, layout, {.length = 72});
    // The literals are split because C is a hexadecimal digit: written together, it would be taken
    // into the escape before it.
    CHECK(draft.pages == 2
        && draft.bytes.startsWith("\x1B"
                                  "CH")
        && draft.bytes.endsWith("\f\x1B"
                                "CB"));
    CHECK(draft.bytes.left(draft.bytes.indexOf('\f')).count("\r\n") == 67);
    CHECK(QByteArray(draft.bytes).replace("\x12\x1BH", "").contains("\x9Eirket 2   2.001,00\r\n"));
}

static void Dialogs()
{
    TShownBook shown;
    IRaporBook& book = shown.book;
    FillList(book, 3);
    book.SetPrintHeader("&Ceski");
    // The handler holds this function by reference, so assigning a new one changes what the next
    // dialog's user does.
    std::function<void(TForm&)> user = [](TForm&) {};
    const TPreparedAnswers answers({.Form = [&](TForm& form) {
        for (const QString& fault : FormFaults(form))
            std::printf("%s: %s\n", qPrintable(form.Name()), qPrintable(fault)), failures++;
        user(form);
        // The dialogs name their confirming button differently; names that a form does not have
        // are skipped.
        for (const char* name : {"OKBtn", "btnTamam", "ButtonTamam", "btnKapat"})
            if (auto* button = dynamic_cast<TControl*>(form.FindComponent(name)))
                button->Click();
        return true;
    }});
    ShowPageSetup(book, "Liste", {});
    book.ReplaceDlg();
    ShowZoom(book);
    // Confirming untouched dialogs must lose nothing; just the titles come back in absolute form.
    CHECK(book.PrintHeader() == "&Ceski" && book.PrintTitles == "$A$1:$IV$1" && book.PrintScaleFitToPage);
    user = [](TForm& form) { form.FindComponent("Ust1R")->SetProp("Text", "S. {SayfaNo}"); };
    ShowPageSetup(book, "Liste", {});
    CHECK(PagesOf(book)[0].PlainText().startsWith("Liste | S. 1"));
    user = [](TForm& form) { form.FindComponent("chkEgik")->SetProp("Checked", true); };
    book.SetSelection(1, 1, 3, 2);
    book.FormatCellsDlg();
    CHECK(book.FormatAt(book.Current(), 3, 2).FontItalic && book.GetFormatedTextRC(3, 2) == "3.001,50");
}

int main()
{
    TBasisClass session({}, std::make_shared<TG_VClass>(), {});
    // The session is declared first because the scope holds its address and must end before it.
    SessionScope inForce(&session);
    Values();
    Editing();
    Widths();
    Paper();
    Links();
    Files();
    Draft();
    Dialogs();
    return failures;
}
