// Stored e-invoices into one PDF file, against the page engine's own printing of the same pages.
#pragma once
#include "bench/bench_database.h"
#include "module/edoc/engine/exchange/tests/trading.h"
#include "module/edoc/engine/printing/print_run.h"
#include "module/edoc/engine/showing/page_files.h"
#include "module/edoc/engine/showing/page_marks.h"
#include "module/edoc/engine/showing/rendering.h"
#include "platform/printing/pdf.h"
#include <QDir>

// Times two ways of turning the same stored drafts into PDF: every page printed alone to its own
// file, and a whole print run whose files are then merged into one. Drafts are stored and their
// pages adapted before either clock starts, so only the printing counts. The result is 1 when the
// run needs more than one and a half times as long as the engine, otherwise 0, ready to be added
// to a sum of misses.
inline double PrintingSeconds(const auto& work)
{
    const auto start = std::chrono::steady_clock::now();
    work();
    return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}

inline int MeasurePrinting(int count = 200)
{
    std::vector<TEDocToPrint> documents;
    QStringList pages;
    for (int number = 1; number <= count; number++) {
        const UblNode invoice = HandMadeInvoice(800'000 + number);  // the other measurements have the first ones
        documents.push_back({StoreDraft(invoice), invoice.text("ID")});
        pages += AdaptedPage(EDocumentHtml(invoice.toXml()), TWatermark::None);
    }
    const double engine = PrintingSeconds([&] {
        const TUnseenPrinter one;
        for (const QString& page : pages)
            QFile::remove(HtmlToPdf(page));
    });
    const double own = PrintingSeconds([&] {
        const QString folder = MakePdfPath();
        TEDocPrintRun run(ebEFatura, documents);
        run.SaveAsPdf(folder, true);
        QStringList files;
        // The names are collected before all.pdf exists, so the merged file is not among its own
        // sources.
        for (const QFileInfo& file : QDir(folder).entryInfoList({"*.pdf"}, QDir::Files, QDir::Name))
            files += file.filePath();
        MergePdfs(files, folder + "/all.pdf");
        run.HandedOver();
        QDir(folder).removeRecursively();
    });
    std::printf("%d e-invoices into one PDF: engine alone %.2f s   run %.2f s   ratio %.2f (limit 1.5)\n", count,
        engine, own, own / engine);
    return own > 1.5 * engine;
}
