// Invoices of 20 lines from a transfer file, and their cancellation, against the same rows as plain statements.
// An argument divides their number, for a quick look.
#include "bench/bench_database.h"
#include "bench/sample_invoices.h"
#include "module/bulk/engine/transfer/transfer_file.h"
#include "module/core/session/login.h"
#include "platform/system/files.h"
#include <QTemporaryDir>

// Posts one invoice of 20 lines, writes it to a transfer file many times over, then compares
// importing that file, and afterwards cancelling what was imported, with plain statements for the
// same rows. Each import leaves its range of numbers in the list and each cancellation takes the
// last range out, so a cancellation needs an import before it. The exit code adds up the results
// of both comparisons.
int main(int argumentCount, char** arguments)
{
    const int count = 1000 / (argumentCount > 1 ? std::max(std::atoi(arguments[1]), 1) : 1);
    const TBenchSession bench;
    const auto session = LogIn({"demo", "demo"}, bench.database.login());
    const SessionScope inForce(session.get());
    const ProgramScope program(1, 1);
    const auto source = Invoice(20);
    // The totals are rebuilt after the quantity changes, so that they agree with the altered line.
    const TPlainInvoice plain = PlainInvoice(*source, [](TSampleDocument& sample) {
        sample.fat.FGnlKalemler.GetKalem(0)->STra_GCMIK++;
        sample.fat.ToplamOlustur();
    });
    const QTemporaryDir folder;
    const QString file = folder.filePath("invoices.json");
    const auto saved = CopyOf(*source);
    Post(*saved);
    TFaturaDataList copies;
    for (int i = 0; i < count; i++)
        copies.push_back(
            std::make_unique<TFaturaData>(TFaturaData{true, afSFat, saved->fat.Ust.FatIrs_No, "120001", {}, {}}));
    ExportDoc(copies, file);

    int made = 0, cancelled = 0;
    std::vector<TTextBounds> imported;  // the numbers of each run
    const auto send = [&](const QString& statements, int& done) {
        // The caller's counter goes on from run to run, so numbers never repeat within one
        // counter: P00000000000001, then P00000000000002. Cancelling counts from one again and so
        // meets the invoices the plain import made.
        for (int i = 0; i < count; i++)
            PQclear(PQexec(bench.plain, Renamed(statements, "@invoice@", QString::asprintf("P%014d", ++done)).c_str()));
    };
    const auto import = [&] {
        TImportFatManager manager;
        manager.DosyaAl(file);
        for (const auto& row : manager.FaturaImportList)
            row->Secim = true;
        if (manager.ImportDoc({"T"}) != count)
            std::printf("%s\n", qPrintable(manager.FaturaImportList[0]->FatHataList.join(' '))), std::exit(2);
        imported.push_back(
            {manager.FaturaImportList.front()->KorvanBelgeNo, manager.FaturaImportList.back()->KorvanBelgeNo});
    };
    const auto cancel = [&] {
        TFaturaDataList rows = ListInvoices({.numbers = imported.back()});
        imported.pop_back();
        // at throws when fewer invoices are listed than were imported, so a short list cannot pass
        // for a quick cancellation.
        for (int i = 0; i < count; i++)
            rows.at(size_t(i))->Secim = true;
        if (DeleteDocuments(rows, [](int) { return true; }).failCount)
            std::exit(2);
    };
    const int missed = Compare(
        "import", 2, 1, [&] { send(plain.made, made); }, import);
    VacuumAnalyze();  // in a company the server counts such a number of new rows by itself
    return missed
        + Compare(
            "cancellation", 2, 1, [&] { send(plain.cancelled, cancelled); }, cancel);
}
