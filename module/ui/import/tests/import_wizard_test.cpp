/*
 * Plays a user at the import wizard and compares what comes back with the expected text. Imported
 * opens the wizard on a file, lets a callback press and type, and joins the returned rows into one
 * string, or gives "nothing". Questions are answered with yes and their texts gathered in "told",
 * which the tests share. Some tests skip the window and call the cell reader, the column matching
 * or the table directly. The exit code is the number of failures.
 */
#include "module/core/format/dates.h"
#include "module/core/session/login.h"
#include "module/core/session/session.h"
#include "module/ui/import/sheet_columns.h"
#include "module/ui/import/tests/importing_user.h"
#include "platform/base/check.h"
#include "platform/base/errors.h"
#include "platform/database/test_database.h"
#include "platform/system/files.h"
#include "platform/system/office.h"
#include "platform/ui/clipboard.h"
#include "platform/ui/dialogs.h"
#include <QTemporaryDir>

// The row that the tests import. Its fields count from 0 in the order of the list below: Kod,
// Adet, Tutar, Tarih. Expected strings and the indexes of failed cells follow that order.
struct TParti : TBaseExcel {
    QString Kod;
    int Adet = 0;
    double Tutar = 0;
    QDateTime Tarih;
};
// Only Kod is required, so a row without it fails. Tutar also answers to the heading "Bedel".
IMPORT_FIELDS(TParti, IMPORT_FIELD(Kod, .Title = "Seri No", .MaxLength = 8),
    IMPORT_FIELD(Adet, .Title = "Adet", .Optional = true),
    IMPORT_FIELD(Tutar, .Title = "Tutar", .Optional = true, .MatchingName = "Bedel"),
    IMPORT_FIELD(Tarih, .Title = "Tarih", .Optional = true))

static QStringList told;

// Runs one import from start to end. The callback acts on the wizard while it is shown; other
// forms are template boxes and get the name "Şablon" typed.
static QString Imported(const QString& file, const std::function<void(TfrmKorExcelImport&)>& user)
{
    const TPreparedAnswers answers({.Form =
                                        [&](TForm& form) {
                                            if (auto* wizard = dynamic_cast<TfrmKorExcelImport*>(&form))
                                                user(*wizard);
                                            else  // the name of a template, or the list of them
                                                form.Type("Şablon\n\n");
                                            // A wizard that the callback did not finish is closed
                                            // here, and the import then gives "nothing".
                                            if (!form.ModalResult)
                                                form.Close();
                                            return true;
                                        },
        .Question = [](const QString& text, int) { return told += text, int(mrYes); },
        .Dialog = TAnswers::Mine().Dialog});
    const std::optional<TReturnList> rows = ShowExcelImport(ImportClass<TParti>(), file, nullptr);
    QStringList texts;
    for (size_t i = 0; rows && i < rows->size(); i++) {
        const auto& row = static_cast<const TParti&>(*(*rows)[i]);
        // A row without a date ends in a blank, which trimmed() removes: "A 1 0".
        texts += QString("%1 %2 %3 %4").arg(row.Kod).arg(row.Adet).arg(row.Tutar).arg(DateText(row.Tarih)).trimmed();
    }
    return rows ? texts.join(" | ") : "nothing";
}

static void CellsAreValuesOrMarked()
{
    // No value at all means that the cell is refused. That differs from an invalid QVariant, which
    // stands for an accepted empty cell, as for " ".
    const std::optional<QVariant> marked;
    // A point before three digits separates thousands, so "1.200" is 1200, while "450.50" is
    // 450.5. As a date 46058 is 5.2.2026, but 12 is refused. A text cell takes a whole number
    // without an exponent, and refuses "8,69E+12", whose digits are already lost.
    const struct {
        TImportKind kind;
        QVariant cell;
        std::optional<QVariant> value;
    } cases[] = {{ikFloat, "1.234,50", 1234.5}, {ikFloat, "450.50", 450.5}, {ikFloat, "bir", marked},
        {ikFloat, "%12,5", 12.5}, {ikInteger, "10 %", 10}, {ikFloat, "%", marked},
        {ikFloat, DateOf(2026, 2, 5), marked}, {ikFloat, " ", QVariant()}, {ikInteger, 2.5, marked},
        {ikInteger, 3e10, marked}, {ikInteger, "1.200", 1200}, {ikDate, "5.2.2026", DateOf(2026, 2, 5)},
        {ikDate, 46058.0, DateOf(2026, 2, 5)}, {ikDate, 12.0, marked}, {ikDate, "31.02.2026", marked},
        {ikTime, "18:00", 0.75}, {ikText, 8690000000012.0, "8690000000012"}, {ikText, " O'Neil ", "O'Neil"},
        {ikText, "8,69E+12", marked}, {ikText, "E+12", "E+12"}};
    for (const auto& each : cases)
        if (ReadImportCell(each.cell, {.Name = {}, .Kind = each.kind}) != each.value)
            std::printf("cell \"%s\" of kind %d\n", qPrintable(each.cell.toString()), each.kind), failures++;

    // The two fields differ only in NDSType: the lira signs are accepted for the first and refused
    // for the second.
    const TImportField liras{.Name = {}, .Kind = ikFloat, .Properties = {.NDSType = ndstFiyat}},
        dollars{.Name = {}, .Kind = ikFloat, .Properties = {.NDSType = ndstDovFiyat}};
    for (const char* text : {"1.250,50 TL", "₺1.250,50", "1.250,50 tl "})
        CHECK(ReadImportCell(text, liras) == QVariant(1250.5) && !ReadImportCell(text, dollars));
    // Another currency is refused, and so is a currency without a number.
    CHECK(!ReadImportCell("10 USD", liras) && !ReadImportCell("TL", liras));
}

static void ColumnsFindTheirFields()
{
    const TImportColumns fields = OfferedColumns(ImportClass<TParti>(), {}, {});
    // Both "Tutar" and "BEDEL" would suit the third field; the matching name is looked up first,
    // so "BEDEL" gets it. Case makes no difference.
    CHECK(MatchColumns(fields, {"Tutar", "BEDEL", "SERI NO"}).join(',') == "SERI NO,,BEDEL,");
    CHECK(MatchColumns(fields, {"Seri No", "Tutar"}).join(',') == "Seri No,,Tutar,");
    // No title fits here. Kod, being required, takes the column at its own place, and the optional
    // fields stay empty.
    CHECK(MatchColumns(fields, {"Kolon 1", "Kolon 2"}).join(',') == "Kolon 1,,,");
    CHECK(MatchColumns(fields, {"Adet"}).join(',') == ",Adet,,");  // its place is another field's
    CHECK(ColumnNames({{}, {{"Ad", {}, "Ad"}}}, true).join(',') == "Ad,Kolon 2,Ad (3)");
}

// Rows keep the numbers that the spreadsheet shows beside them.
static void ListsAsPeopleWriteThem()
{
    // The title is row 1 of the sheet, an empty row follows, and the headings are row 3. So A
    // stands in row 4, and the repeated headings in row 7, where "Adet" is no number. The empty
    // rows are left out.
    CHECK(Imported(WorkbookOf({"Seriler 2026", {}},
                       {{}, {"Seri No", "Adet"}, {"A", 1.0}, {{}, {}}, {"B", 2.0}, {"Seri No", "Adet"}, {}}),
              [](TfrmKorExcelImport& wizard) {
                  PressNext(wizard, 2);
                  CHECK(States(wizard) == "rrF" && wizard.Table()[0].place == 4 && wizard.Table()[2].place == 7);
                  PressNext(wizard);
              })
        == "A 1 0 | B 2 0");
}

static void CorrectedAndHandedBack()
{
    // The second row has no Kod, the third has a word for a number, and the fourth has a Kod of 16
    // characters where 8 are allowed. The last, empty row does not count.
    const QString file = WorkbookOf({"Seri No", "Adet", "Bedel", "Tarih"},
        {{"A'1", 2.0, "1.234,50", DateOf(2026, 2, 5)}, {{}, 1.0}, {"C", "üç"}, {"çok uzun bir kod"}, {"E"}, {}});
    CHECK(Imported(file, [](TfrmKorExcelImport& wizard) {
        PressNext(wizard, 2);
        CHECK(States(wizard) == "rFFFr" && Reason(wizard, 2).contains("Adet") && wizard.Table()[2].place == 4);
        // 3,5 is not a whole number and leaves the row failed; the 3 typed after it makes the row
        // ready. Emptying Kod then fails the last row.
        TypeCell(wizard, *wizard.grdPreview, 2, "Adet", "3,5");
        TypeCell(wizard, *wizard.grdPreview, 2, "Adet", "3");
        TypeCell(wizard, *wizard.grdPreview, 4, "Kod", "");
        CHECK(States(wizard) == "rFrFF");
        PressNext(wizard);
    }) == "A'1 2 1234.5 05.02.2026 | C 3 0");
    CHECK(Imported(file, [](TfrmKorExcelImport& wizard) {
        // With this policy the failed rows keep the button disabled on the preview, so the third
        // press does not import.
        wizard.cbHataliKayitlar->SetItemIndex(TfrmKorExcelImport::AllOrNothing);
        PressNext(wizard, 3);
        CHECK(!wizard.btnIleri->Enabled());
    }) == "nothing");
    CHECK(Imported(WorkbookOf({"Seri No", "Adet", "Tarih", "KDV"}, {{"A", 1.0, {}, 10.0}}),
              [](TfrmKorExcelImport& wizard) {
                  PressNext(wizard, 2);
                  // KDV belongs to no field, so the preview names it as an unused column.
                  CHECK(wizard.lblInfo->Caption().endsWith("kolonlar: KDV"));
                  // The pasted cells fill Kod, Adet and Tarih, since Tutar has no column in this
                  // sheet. "x" is no number and "dün" no date, so C and D fail; the 3 below is the
                  // index of Tarih.
                  TClipboard::SetAsText("B\t5\t1.3.2026\nC\tx\nD\t1\tdün\n");
                  wizard.Key('V', ssCtrl);
                  CHECK(States(wizard) == "rrFF" && wizard.Table()[3].failed == QList{3});
                  PressNext(wizard);
              })
        == "A 1 0 | B 5 0 01.03.2026");
}

static void RowsAreAddedAndDeleted()
{
    CHECK(Imported(WorkbookOf({"Seri No", "Adet"}, {{"A", 1.0}, {"B", "x"}, {"C", 3.0}}),
              [](TfrmKorExcelImport& wizard) {
                  PressNext(wizard, 2);
                  wizard.chkOnlyRefused->SetChecked(true);  // the first row that is shown is the second of the sheet
                  wizard.grdPreview->FocusRow(0);
                  wizard.Click(*wizard.btnDelRow);
                  CHECK(States(wizard) == "rr");
                  // The box asks how many rows to add. 200 is typed, but 50 are added, each failed
                  // for want of a Kod.
                  const TPreparedAnswers many({.Form = [](TForm& box) { return box.Type("200\n"), true; }});
                  wizard.Click(*wizard.btnAddRow);
                  CHECK(States(wizard) == "rr" + QString(50, 'F'));
                  // Two rows and 50 new ones make 52, so 51 is the last. With its Kod it is ready,
                  // and 49 refused rows remain in the filtered list.
                  TypeCell(wizard, *wizard.grdPreview, 51, "Kod", "Z");
                  wizard.chkOnlyRefused->SetChecked(true);
                  const TScrollRange seen = wizard.grdPreview->Vertical();
                  // The list must stand scrolled to its very end, with no gap below the last row.
                  CHECK(seen.count == 49 && seen.first + seen.page == seen.count);
                  PressNext(wizard);
              })
        == "A 1 0 | C 3 0 | Z 0 0");
}

static void TemplatesKeepTheMatching()
{
    // Neither heading suits a field, so the matching has to come from the user: Kod from Y, Adet
    // from X.
    const QString file = WorkbookOf({"X", "Y"}, {{7.0, "K"}});
    Imported(file, [](TfrmKorExcelImport& wizard) {
        PressNext(wizard);
        TypeCell(wizard, *wizard.grdAssign, 0, "ExcelColumnName", "Y");
        TypeCell(wizard, *wizard.grdAssign, 1, "ExcelColumnName", "X");
        wizard.Click(*wizard.btnSablonSakla);
    });
    CHECK(Imported({}, [](TfrmKorExcelImport& wizard) {  // the last file is proposed
        PressNext(wizard);
        // Clearing the matches leaves the required Kod without a column, so the next press must be
        // refused with a message that names it.
        wizard.btnEsletirmeleriTemizle->Click();
        PressNext(wizard);
        CHECK(told.last().contains("Seri No(*)"));
        // The template brings back the saved matching, which is why 7 lands in Adet and K in Kod.
        wizard.Click(*wizard.btnSablonYukle);
        PressNext(wizard, 2);
    }) == "K 7 0");

    const QString empty = NewTempFile("bos.xlsx");
    // Answers the save dialog with the temporary file, in place of the dialog answer used
    // elsewhere.
    const TPreparedAnswers saving({.Dialog = [&](TCommonDialog& dialog) {
        return static_cast<TFileDialog&>(dialog).FileName = empty, int(mrOk);
    }});
    Imported({}, [](TfrmKorExcelImport& wizard) { wizard.Click(*wizard.lblTemplate); });
    CHECK(ReadWorkbook(empty)[0].rows == (std::vector<QVariantList>{{"Seri No(*)", "Adet", "Tutar", "Tarih"}}));
}

// Puts raw XML in place of the sheet of a sound workbook. Passing another "end" leaves the XML
// unfinished.
static QString WithSheet(const QByteArray& rows, const QByteArray& end = "</sheetData></worksheet>")
{
    const QString file = WorkbookOf({"A"}, {});
    WriteZipMember(file, "xl/worksheets/sheet1.xml", "<worksheet><sheetData>" + rows + end);
    return file;
}

static void FilesFromOutside()
{
    // One is a workbook without its last 200 bytes, the other plain text under the name of a
    // workbook.
    const QString cut = NewTempFile("kesik.xlsx"), text = NewTempFile("yazi.xlsx");
    WriteWholeFile(cut, ReadWholeFile(WorkbookOf({"Seri No"}, {{"A"}})).chopped(200));
    WriteWholeFile(text, "Seri No\nA\n");
    const QByteArray farCell = "<row><c r=\"XFD1\"><v>1</v></c></row>";  // 16,384 cells for 35 bytes
    CHECK(ReadWorkbook(WithSheet(farCell))[0].rows[0].size() == 16'384);
    // The last file repeats the far cell 2,000 times: 32,768,000 cells from about 70 KB, which the
    // reader must refuse.
    for (const QString& file :
        {cut, text, WithSheet("<row><c><v>1</v></c></row>", "<row><c"), WithSheet(farCell.repeated(2000))}) {
        // Emptied for each file, so that the count below proves exactly one message.
        told.clear();
        Imported(file, [](TfrmKorExcelImport& wizard) {
            PressNext(wizard);
            CHECK(wizard.pcMain->ActivePage() == wizard.tsFileSelection);
        });
        CHECK(told.size() == 1 && told[0].startsWith("Excel dosyası okunamadı - "));
    }
    // Without an office program that writes .xls the rest is skipped and does not count as a
    // failure.
    if (!OfficeWrites("xls"))
        return;
    const QTemporaryDir folder;  // LibreOffice writes the .xls, and the .xlsx that is read for it
    const QString old = ConvertWithOffice(
        WorkbookOf({"Seri No", "Bedel", "Tarih"}, {{"Şiş", 12.5, DateOf(2026, 2, 5)}}), "xls", folder.path());
    CHECK(Imported(old, [](TfrmKorExcelImport& wizard) { PressNext(wizard, 3); }) == "Şiş 0 12.5 05.02.2026");
}

static void MoreRowsThanSixteenBitsCount()
{
    const TImportRowClass rowClass = ImportClass<TParti>();
    const TImportEvents events;
    TImportTable table(rowClass, events);
    table.Begin(OfferedColumns(rowClass, events, {}));
    // 70,000 is more than the 65,535 that sixteen bits hold. Only Kod has a column, the first; -1
    // stands for none. ListIndex counts from 1, so the row at 69,999 has 70,000.
    table.Load({{}, std::vector<QVariantList>(70'000, {"A"})}, false, {0, -1, -1, -1});
    CHECK(table.CountOf(dsInitial) == 70'000 && table[69'999].object->ListIndex == 70'000);
}

int main()
{
    // The login needs the database and the scope needs the session, so they are made in this order
    // and live until the tests are done.
    const db::TestDatabase database;
    const auto session = LogIn({.user = "demo", .password = "demo"}, database.login());
    const SessionScope inForce(session.get());
    const ProgramScope invoices(1, 1);
    for (const auto test :
        {CellsAreValuesOrMarked, ColumnsFindTheirFields, ListsAsPeopleWriteThem, CorrectedAndHandedBack,
            RowsAreAddedAndDeleted, TemplatesKeepTheMatching, FilesFromOutside, MoreRowsThanSixteenBitsCount})
        test();
    return failures;
}
