// Invoices of 20 lines into one PDF, against merely loading them; and one invoice up to its pages.
// "printing_bench 50" takes so many in place of 1,000.
#include "bench/bench_database.h"
#include "bench/sample_invoices.h"
#include "module/core/session/login.h"
#include "module/reports/rules/print/print_object.h"
#include "module/reports/rules/print/stored_documents.h"
#include "platform/system/paths.h"
#include <QElapsedTimer>
#include <QFileInfo>

// Posts copies of one sample invoice and keeps their numbers and customers as the print request.
// It then measures the first invoice up to its pages, the statements for a short and a long
// invoice, and the whole request against loading the same documents. Each missed limit adds to the
// exit code.
int main(int argc, char** argv)
{
    const db::TestDatabase database;
    const auto session = LogIn({"demo", "demo"}, database.login());
    const SessionScope inForce(session.get());
    TBulkPrintRequest request{.PdfFile = NewTempFile("all.pdf")};
    const auto sample = Invoice(20);
    for (int i = argc > 1 ? std::atoi(argv[1]) : 1000; i > 0; i--) {
        const auto invoice = CopyOf(*sample);
        Post(*invoice);
        request.Documents.push_back({invoice->fat.Ust.FatIrs_No, invoice->fat.Ust.Cari.Kod});
    }

    QElapsedTimer watch;
    // Started before the loading, so the 200 ms cover reading the invoice as well as making its
    // pages.
    watch.start();
    const auto first = LoadForPrinting(afSFat, request.Documents[0]);
    TFaturaBasimObj print(*first);
    print.StreamSupport = true;
    print.Print();
    const qint64 one = watch.elapsed();
    std::printf("the first invoice, fonts included: %lld ms (limit 200)\n", one);

    // The base of the comparison goes as far as PrepareForPrinting() and makes no pages. With a
    // limit of 2, pages and PDF may cost about as much again as the loading.
    const auto load = [&] {
        TGnlFat document(nullptr, GetFatParam(afSFat), afSFat, true, nullptr);
        for (const TStoredDocument& key : request.Documents) {
            document.Yenile();
            document.BulVeGetir(afSFat, key.Number, key.Customer, false, false, false);
            PrepareForPrinting(document);
        }
    };
    const auto statementsOf = [&](int lines) {
        const auto invoice = CopyOf(*Invoice(lines));
        Post(*invoice);
        // Placed after Post(), whose own statements must not count as printing.
        const db::ServerCalls heard;
        PrintStoredDocuments({.Documents = {{invoice->fat.Ust.FatIrs_No, "120001"}}, .PdfFile = request.PdfFile});
        return heard.texts.size();
    };
    const size_t ofShort = statementsOf(2), ofLong = statementsOf(200);
    std::printf("statements for an invoice of 2 lines: %zu, of 200: %zu (no more)\n", ofShort, ofLong);

    // Writes to the same path as statementsOf(), so the size has to be read after this, when the
    // file holds the whole request.
    const int slow = Compare("invoices into one PDF", 2, 3, load, [&] { PrintStoredDocuments(request); });
    const double megabytes = double(QFileInfo(request.PdfFile).size()) / 1e6;
    std::printf("the PDF: %.2f MB (limit 10)\n", megabytes);
    // QFileInfo gives size 0 for a file that does not exist, so a PDF that was never written fails
    // too.
    return slow + (ofLong > ofShort) + (one > 200) + (megabytes > 10 || megabytes == 0);
}
