// Program 25 over 100,000 invoices with a break by customer, against merely reading the same rows.
#include "bench/bench_database.h"
#include "module/core/format/dates.h"
#include "module/core/format/numbers.h"
#include "module/core/session/tests/as_program.h"
#include "module/reports/screens/invoice_summary_form.h"
#include "module/reports/screens/tests/report_run.h"
#include "platform/base/window_messages.h"
#include <QElapsedTimer>

// The longest time, in milliseconds, for which the result's window could not have answered a key.
static qint64 LongestSilence(TOnSorguForm& form)
{
    // Starts the report and returns while its thread still works, which lets the loop below watch
    // the window.
    form.Event([&] { form.RaporBtn1->Click(); });
    TRaporForm& result = *form.ActiveRaporForm();
    qint64 longest = 0;
    while (result.Thread()->Running()) {
        // The wait lies outside the timer, as a window that waits for messages can answer. What
        // counts is how long one ProcessMessages() holds it up.
        WaitMessage(10);
        QElapsedTimer silence;
        silence.start();
        ProcessMessages();
        longest = std::max(longest, silence.elapsed());
    }
    // The thread writes into the result, so the form is freed only after the report has ended.
    result.WaitForReport();
    result.Free();
    return longest;
}

int main()
{
    const db::TestDatabase database;
    const auto session = LogIn({.user = "demo", .password = "demo"}, database.login());
    const SessionScope inForce(session.get());
    Database().run("insert into tblcasabit (cari_kod, cari_isim, sube_kodu, vergi_numarasi, vergi_dairesi) "
                   "select 'B' || n, 'Müşteri ' || n, -1, 1000000000 + n, 'Konak' from generate_series(0, 999) n");
    // 100 invoices for each of 1,000 customers, all dated within 2019. The gross amount is n +
    // 10.5 with a discount of 10.5, which leaves n; with 0.2 n of tax the total is 1.2 n.
    Database().run("insert into tblfatuirs (ftirsip, fatirs_no, cari_kodu, tarih, tipi, bruttutar, sat_iskt, kdv, "
                   "geneltoplam) select '1', lpad(n::text, 15, '0'), 'B' || n % 1000, date '2019-01-01' + n % 365, 2, "
                   "n + 10.5, 10.5, n * 0.2, n * 1.2 from generate_series(1, 100000) n");
    RunAsProgram("analyze");

    const auto read = [] {
        TXQuery q;
        q.RecSQL("Select * From FATANAICM Where SUBE_KODU = 0 And FTIRSIP = '1' "
                 "And TARIH Between '2019-01-01' And '2019-12-31' Order By CARI_KODU, FATIRS_NO");
        // Each field of each row is fetched, so that the base pays for the values and not just for
        // the query.
        for (; !q.Eof(); q.Next())
            for (int field = 0; field < q.FieldCount(); field++)
                q.Fields(field).Value();
    };
    auto& form = OpenReport<TFatura_irsaliye_icmali>(25);
    form.xTrh__1->SetDate(DateOf(2019, 1, 1));
    form.xTrh__2->SetDate(DateOf(2019, 12, 31));
    const auto report = [&] {
        form.Data.order = {{.column = form.Data.ColumnOf("CARI_KODU"), .sum = true}};
        TRaporForm& result = RunReport(form);
        // The totals 1.2 n for n from 1 to 100,000 add up to 1.2 * 5,000,050,000 = 6,000,060,000.
        // A report that lost or doubled an invoice would miss this sum.
        CHECK(RoundToDecimals(result.GetToplam_Genel(18), 2) == 6'000'060'000);
        result.Free();
    };
    // Added to the count that CHECK keeps, so that a wrong total and a missed time limit both
    // reach the exit code.
    failures += Compare("program 25, 100,000 invoices with a break", 4, 3, read, report);
    // Printed for the reader; no limit is set for it here.
    std::printf("the window's longest silence: %lld ms\n", LongestSilence(form));
    // Comes before the return, which destroys the session that the module works in.
    TFaturaMainForm::End(*session);
    return failures;
}
