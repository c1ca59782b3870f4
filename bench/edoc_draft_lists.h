// 1,000 invoices become drafts from the list, against the same conversions without a screen.
#pragma once
#include "bench/bench_database.h"
#include "module/core/format/dates.h"
#include "module/core/session/tests/as_program.h"
#include "module/edoc/engine/exchange/efatura_manager.h"
#include "module/edoc/engine/tests/two_companies.h"
#include "module/edoc/engine/ubl/tests/ubl_sample.h"
#include "module/edoc/screens/drafts/invoice_list.h"

// Times the drafting of many invoices from the list form against a bare loop over the same
// conversions, and watches how long the form stays deaf to its user meanwhile. MeasureDraftLists
// saves the invoices, opens the list for today and lets both sides delete all drafts first, so
// that each round converts everything again.
inline void ForgetDrafts()
{
    for (const char* table : {"tblefatura", "tblefatmas", "tblefatkalem", "tblefatmastax"})
        Database().run(std::string("delete from ") + table);  // the list is still reading
}

inline int MeasureDraftLists(int invoices)
{
    using TClock = std::chrono::steady_clock;
    QStringList numbers;
    for (int i = 0; i < invoices; i++) {
        TUblSample sample;
        for (int line = 0; line < 5; line++)
            sample.Add(line % 2 ? "STK-001" : "STK-003", 1 + line, 80 + line);
        CHECK(sample.Save() || sample.Tell());
        numbers += sample.ust.FatIrs_No;
    }
    RunAsProgram("analyze");

    // Answers yes to every question while it is in scope, so that no dialog stops the run.
    const TPreparedAnswers agrees({.Question = [](const QString&, int) { return int(mrYes); }});
    TBatchEDocParams params{.BasTarihi = Today(), .BitTarihi = Today()};
    params.SiparisBas = true;
    auto* list = TForm::New<TFaturaListesiForm>(nullptr, params);
    list->Show();
    double longest = 0;  // that the user waited for the form
    const int missed = Compare(
        "drafts from the list", 1.2, 3,
        [&] {
            ForgetDrafts();
            TEfaturaManager manager;
            for (const QString& number : numbers)
                manager.FaturaToEfatura(number);
        },
        [&] {
            ForgetDrafts();
            // The list is read again after the drafts are gone, and only then are its rows
            // selected.
            list->Click(*list->tbRefresh);
            list->cxFaturalar->SelectAll();
            list->Click(*list->tbEFaturaOlustur);
            // The drafting goes on after the click, so the messages are handled here until it
            // ends. The wait lies outside the clock: only the time within ProcessMessages counts
            // as the form being busy.
            while (list->Run->IsWorking()) {
                WaitMessage(100);
                const auto start = TClock::now();
                ProcessMessages();
                longest = std::max(longest, std::chrono::duration<double, std::milli>(TClock::now() - start).count());
            }
        });
    // The number of drafts is taken from the success lines in the log. It is shown for the reader
    // and held to no limit.
    std::printf("%lld drafts; the form was busy for at most %.0f ms (limit 100)\n",
        qlonglong(list->InvoiceLog->Text().count("taslağı oluşturuldu")), longest);
    list->Close();
    return missed + (longest > 100);
}
