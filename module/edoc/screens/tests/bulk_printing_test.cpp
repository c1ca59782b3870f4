// Stored e-documents are printed in bulk, on paper and as PDF files, and saved as XML files.
#include "module/dispatch/screens/tests/menu_user.h"
#include "module/edoc/dialogs/viewer/printer_form.h"
#include "module/edoc/engine/exchange/tests/trading.h"
#include "module/edoc/screens/printing/bulk_forms.h"
#include "module/edoc/screens/printing/xml_form.h"
#include "module/entry/demo_edocuments.h"
#include "platform/system/files.h"
#include <QDir>
#include <QTemporaryDir>

// The last digit is enough to tell the demo documents apart, so "9 7 6" names three rows in the
// order the list shows them.
static QString Listed(const TKorvanGrid2& list, const char* column = "GIB_FATIRS_NO")
{
    QStringList cells;
    for (int record = 0; record < list.RowCount(); record++)
        cells += list.View().Value(record, *list.GetColumnByPropName(column)).toString().right(1);
    return cells.join(' ');
}

static void Choose(TEDocPrintForm& form, std::initializer_list<int> records)
{
    // Rows stay selected from the step before, and the run would take them too.
    form.List->ClearSelection();
    for (const int record : records)
        form.List->Select(record, true);
}

static QString Marked(const char* table)
{
    // Sorted inside the aggregate, so the digits don't depend on the order of the rows. Without a
    // marked document the result is an empty string, not null.
    return Cells(
        QString("select coalesce(string_agg(right(gib_fatirs_no, 1), '' order by right(gib_fatirs_no, 1)), '') from ")
        + table + " where yedek1 = 'E'");
}
static QString PrintLog()
{
    // One row per printing: the document's last digit, the number of the design, and 1 if there
    // was an error. 920 is document 9 with design 2 and no error, 521 is document 5 with one.
    const QString rows = Cells("select substring(anahtar from '(.)</NO>') || dizaynno || (hata <> '')::int from "
                               "dznbasimlog order by inckeyno");
    // Emptied after reading, so that each call tells only what was printed since the last.
    edoc::Run("delete from tbldznbasimlog");
    return rows;
}

// A document that cannot be printed ends the run: the user gets what was made before it, and only that is marked.
static void InvoicesAsPdf(TMenuUser& user, const QString& folder)
{
    auto& form = user.Open<TTopluEfaturaBasimi>(92);
    CHECK_SAME(Listed(*form.List), "9 7 6 5 4");
    const QString all = folder + "/all.pdf";
    TAnswers::Mine().Dialog = [&](TCommonDialog& asked) {
        // A save dialog asks for the one file that holds everything; another file dialog gets the
        // folder.
        dynamic_cast<TFileDialog&>(asked).FileName = dynamic_cast<TSaveDialog*>(&asked) ? all : folder;
        return int(mrOk);
    };
    form.Click(*form.cbPDFBas);
    // Rows 0 and 1 keep their ticks, which are documents 9 and 7. Row 2 is pressed twice and drops
    // out.
    for (const int row : {0, 2, 1, 2})  // a second click takes the tick away
        form.List->Press(10, 35 + row * form.List->RowHeight(), 0);
    form.Click(*form.btnBasim);
    user.Heard("2 belge basılacak");
    CHECK(ReadWholeFile(all).startsWith("%PDF"));
    CHECK_SAME(Marked("efatura"), "79");
    CHECK_SAME(PrintLog(), "920|720");

    // Of the five chosen, 9 and 7 are printed already and are passed over. 6 gets its file, 5
    // can't be read and ends the run, and 4 is not reached, so it has neither a file, a mark nor a
    // row in the log.
    edoc::Run("update tblefatura set xmlveri = '<broken>' where gib_fatirs_no like 'ORF%5'");
    form.Click(*form.cbPdfBelgeBazinda);
    form.Click(*form.cbBelgeNumaraDosyaAdi);
    Choose(form, {0, 1, 2, 3, 4});
    const QString refusal = RefusalOf([&] { form.Click(*form.btnPrintOnlyUnprinted); });
    CHECK(refusal.contains("0005 ") && refusal.contains("XML okunamadı"));
    // The error must not leave the form locked or its caption changed.
    CHECK(form.btnBasim->Enabled() && form.Caption() == "Toplu E-Fatura Basımı");
    CHECK_SAME(QDir(folder).entryList({"ORF*"}).join(' '),
        "ORF" + QString::number(QDate::currentDate().year()) + "000000006.pdf");
    CHECK_SAME(Marked("efatura"), "679");
    CHECK_SAME(PrintLog(), "521|620");
    user.told.clear();
    form.Close();
}

// Two copies of two waybills, the whole list twice. Then the printed ones are wanted again, at the second question.
static void WaybillsOnPaper(TMenuUser& user)
{
    auto& form = user.Open<TTopluEIrsaliyeBasimi>(143);
    CHECK_SAME(Listed(*form.List), "2");
    // The list opens with a shorter period, in which only the second waybill falls.
    form.dtBaslangic->SetDate(QDateTime::currentDateTime().addDays(-5));
    form.Click(*form.btnSorgula);
    CHECK_SAME(Listed(*form.List), "2 1");
    int dialogs = 0;
    user.inDialog = [](TForm& shown) {
        auto& settings = dynamic_cast<TPrinterAyarForm&>(shown);
        settings.edtNusha->SetText("2");
        // Collated, the log shows 2 1 2 1; otherwise the copies of one document would follow each
        // other.
        settings.chkHarmanla->SetChecked(true);
        settings.Click(*settings.btnTamam);
    };
    // Counts the calls before it answers: the printer is to be asked for once for the whole run,
    // not for each document or copy.
    TAnswers::Mine().Dialog = [&](TCommonDialog&) { return ++dialogs, int(mrOk); };
    Choose(form, {0, 1});
    form.Click(*form.btnBasim);
    CHECK(dialogs == 1);
    // The waybills are in the same table as the invoices, so the marks of the test before are
    // still among these.
    CHECK_SAME(Marked("efatura"), "12679");
    CHECK_SAME(PrintLog(), "220|120|220|120");

    WriteSetting("EBELGE", "TEKRARLIBASIMSORULSUN", "3");
    user.told.clear();
    Choose(form, {0, 1});
    form.Click(*form.btnBasim);
    CHECK(user.told.filter("basılmış olanlar").size() == 1);
    CHECK_SAME(PrintLog(), "220|120|220|120");
    Choose(form, {0, 1});
    user.told.clear();
    // Both are printed by now, so nothing is left to do and nothing is asked.
    form.Click(*form.btnPrintOnlyUnprinted);
    CHECK_SAME(user.told.join('|'), "");
    // The answer set above refers to a local counter, which is gone when this function returns.
    TAnswers::Mine().Dialog = [](TCommonDialog&) { return int(mrOk); };
    form.Close();
}

static void ArchiveInvoices(TMenuUser& user)
{
    auto& form = user.Open<TTopluEArsivBasimi>(102);
    // Record 1 of this list is document 2, the only one that may be marked.
    CHECK_SAME(Listed(*form.List), "4 2 1");  // the third was cancelled
    Choose(form, {1});
    form.Click(*form.btnBasim);
    user.Heard("1 belge için basım yapılsın mı?");
    CHECK_SAME(Marked("earsiv"), "2");
    form.Close();
}

// The UUID is the sender's: it names a file, but no folder.
static void XmlFiles(TMenuUser& user, const QString& folder)
{
    edoc::Run("update tblefatura set uuid = '../../evil' where gib_fatirs_no like 'ORF%4'");
    auto& form = user.Open<TTopluEfaturaXmlKaydetForm>(126);
    CHECK(form.cbDocType->Items.Count() == 2);
    form.Click(*form.tbGetRecords);
    CHECK_SAME(form.StatusBar1->Panel(0), "Kayıtlar getirildi.");
    form.folderEdit->SetText(folder + "/new/xml");
    // With nothing chosen the export only says so in the status bar.
    form.Click(*form.tbUnselectAll);
    form.Click(*form.tbExport);
    CHECK_SAME(form.StatusBar1->Panel(0), "Hiçbir belge seçilmedi.");
    form.Click(*form.tbSelectAll);
    // The list still shows document 7, as it was read before. The export has to name it as missing
    // and go on with the other four.
    edoc::Run("delete from tblefatura where gib_fatirs_no like 'ORF%7'");  // by somebody else
    form.Click(*form.tbExport);
    // The files are written by a worker, and the folder may be looked at only when it has
    // finished.
    form.Worker->WaitFor();
    user.Heard("0007");
    const QDir saved(folder + "/new/xml");
    CHECK(saved.entryList(QDir::Files).size() == 4 && saved.exists("evil.xml"));
    // The file begins with the UTF-8 byte order mark, before the first tag.
    CHECK(ReadWholeFile(saved.filePath("evil.xml")).startsWith("\xEF\xBB\xBF<Invoice"));
    form.Close();
}

int main()
{
    const TTwoCompanies companies;
    AddDemoEDocuments(*companies.demo, *companies.partner);
    // Without this setting no printing is logged, and PrintLog would have nothing to read.
    WriteSetting("EFATURA", "DIZAYNBASIMLOGAKAYDET", "E");
    const QTemporaryDir folder;
    TMenuUser user;
    InvoicesAsPdf(user, folder.path());
    WaybillsOnPaper(user);
    ArchiveInvoices(user);
    XmlFiles(user, folder.path());
    TFaturaMainForm::Of(NeededSession()).Free();
    return failures;
}
