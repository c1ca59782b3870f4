// A large workbook up to the preview, many imported lines and cards, and the first movements of a busy customer.
#include "module/core/session/tests/as_program.h"
#include "module/invoice/form/tests/demo_user.h"
#include "module/ui/framework/neighbours.h"
#include "module/ui/import/tests/importing_user.h"
#include "suite/cards/card_lookups.h"
#include "suite/cards/movement_forms.h"
#include "bench/bench_database.h"

// Walks through imports and a movement list as a user of the demo company would, and times them.
// PreviewIn takes a workbook up to the wizard's preview; Import goes on from there, counts the
// server calls and checks that every row succeeded. Lines and Cards build on Import, Preview sets
// the way to the preview against merely reading the file, and Movements opens a customer's list.
// Their results are added to failures.
static double Milliseconds(const auto& work)
{
    QElapsedTimer clock;
    clock.start();
    work();
    return double(clock.nsecsElapsed()) / 1e6;
}

static QString LinesWorkbook(int rows)
{
    return WorkbookOf({"Kod", "Miktar", "Fiyat"}, rows, [](int row, int column) {
        // Row 8 becomes STK-004 with 2 as quantity and as price; the codes go round from STK-001
        // to STK-005.
        return column ? QVariant(1.0 + row % 7) : QVariant(QString("STK-00%1").arg(1 + row % 5));
    });
}

static TfrmKorExcelImport& PreviewIn(TBasisKorForm& form, const QString& file)
{
    form.Event([&] { form.DataImportWizardShow(file); });
    TfrmKorExcelImport& wizard = *TfrmKorExcelImport::Open();
    // This first step ends at the preview; the next one, in Import, is the run itself.
    PressNext(wizard);
    return wizard;
}

static void Leave(TForm& form)
{
    form.Close();
    ProcessMessages();
}

static TGnlFatFrm& NewInvoice(TTypingUser& user)
{
    // Goes on counting through all measures, so each invoice gets an unused number, beginning with
    // B00000000000001.
    static int number = 0;
    TGnlFatFrm& form = *user.Open(1);
    user.Header(qPrintable(QString("B%1").arg(++number, 14, 10, QChar('0'))));
    user.Enter("Kod");
    return form;
}

static int Preview(TTypingUser& user)
{
    const QString file = LinesWorkbook(100'000);
    TGnlFatFrm& form = NewInvoice(user);
    return Compare(
        "100,000 rows up to the preview", 2, 3, [&] { ReadWorkbook(file); }, [&] { Leave(PreviewIn(form, file)); });
}

// Milliseconds of the run alone.
static double Import(TBasisKorForm& form, const QString& file, const char* what)
{
    TfrmKorExcelImport& wizard = PreviewIn(form, file);
    // Begins after the preview, so the calls that led there are not counted.
    const db::ServerCalls heard;
    const double time = Milliseconds([&] { PressNext(wizard); });
    const int rows = wizard.Table().Count();
    std::printf("%d %s: %.0f ms, %zu round trips\n", rows, what, time, heard.texts.size());
    // A time says nothing if rows were rejected on the way, so each one must have been imported.
    CHECK(wizard.Table().CountOf(dsImportSuccess) == rows);
    Leave(wizard);
    return time;
}

static int Lines(TTypingUser& user)
{
    const double few = Import(NewInvoice(user), LinesWorkbook(200), "lines");
    const double many = Import(NewInvoice(user), LinesWorkbook(2000), "lines");
    std::printf("ratio %.1f (limit 12)\n", many / few);
    // Ten times the lines may take twelve times as long: after 500 ms for 200 lines, up to 6,000
    // ms for 2,000.
    return many > 12 * few;
}

static int Cards(TTypingUser&)
{
    // Row 12 gives K12 and "Kart 12"; the third column of the stocks, the barcode, gets K12 again,
    // which is unique as well.
    const auto cell = [](int row, int column) { return QString(column == 1 ? "Kart %1" : "K%1").arg(row); };
    for (const auto& [kind, titles, rows] : {std::tuple{&lookups::Customers, QStringList{"Cari Kodu", "Ünvan"}, 1000},
             {&lookups::Stocks, {"Stok Kodu", "Stok Adı", "Barkod 1"}, 10'000}}) {
        OpenProgramAt(kind->program, kind->control, {});
        auto& card = dynamic_cast<TBasisKorForm&>(*Screen().ActiveForm());
        Import(card, WorkbookOf(titles, rows, cell), kind->table);
        Leave(card);
    }
    return 0;
}

static int Movements(TTypingUser&)
{
    // 20,000 rows over 2,000 dates make ten movements a day.
    Run("insert into tblcahar (sube_kodu, cari_kod, tarih, belge_no, borc, alacak) select 0, '120002',"
        " date '2020-01-01' + n % 2000, 'H' || n, n % 100, 0 from generate_series(1, 20000) n");
    RunAsProgram("analyze tblcahar");
    double best = 1e9;
    for (int round = 0; round < 5; round++) {
        TCariHareketFrm* list = nullptr;
        // The best of five openings counts, so a slow first one or a passing disturbance does not
        // decide.
        best = std::min(best, Milliseconds([&] {
            ShowCariHareket("120002");
            list = &dynamic_cast<TCariHareketFrm&>(*Screen().ActiveForm());
            // The rows may arrive only while messages are processed. Ten tries keep an empty list
            // from hanging the program; the check below then reports it.
            for (int step = 0; step < 10 && !list->Liste->View().RowCount(); step++)
                ProcessMessages();
        }));
        CHECK(list->Liste->View().RowCount());
        Leave(*list);
    }
    std::printf("first page of 20,000 movements: %.1f ms (limit 100)\n", best);
    return best > 100;
}

int main()
{
    return WorkInDemo({[](TTypingUser& user) {
        for (const auto measure : {Movements, Preview, Lines, Cards})
            failures += measure(user);
    }});
}
