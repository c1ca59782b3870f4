// The accountants' reports over 100 and 10,000 invoices: their statements must not grow with the documents, and those
// of profitability by at most one for each stock.
#include "bench/bench_database.h"
#include "bench/large_company.h"
#include "module/core/format/dates.h"
#include "module/reports/screens/accounts/list_forms.h"
#include "module/reports/screens/accounts/vat_summary_form.h"
#include "module/reports/screens/tests/report_run.h"
#include "platform/database/test_case.h"

// Runs six report programs over a year of invoices, first in a small company and then in a large
// one, and compares how many database statements they send. Statements builds a fresh database for
// one size and returns the counts by program. It calls RunOverAllInvoices twice for each program
// and counts the second call. The times are printed for the reader, but main judges by the counts
// alone.
constexpr int kPrograms[]{26, 37, 39, 33, 34, 24};

static void RunOverAllInvoices(int program)
{
    auto& form = OpenReport<TFaturaRap_OnSorguForm>(program);
    form.xTrh__1->SetDate(Today().addDays(-366));
    form.xTrh__2->SetDate(Today());
    // This form has a start date of its own, Trh__1, which gets the same day as xTrh__1.
    if (auto* vat = dynamic_cast<TKDV_icmali*>(&form))
        vat->Trh__1->SetDate(Today().addDays(-366));
    // Program 24 is started by its button and hands back no report, so there is nothing to free as
    // there is after RunReport.
    if (program == 24)
        form.Event([&] { form.RaporBtn1->Click(); });
    else
        RunReport(form).Free();
}

static std::map<int, size_t> Statements(const TCompanySize& size)
{
    const db::TestDatabase database;
    const auto session = LogIn({.user = "demo", .password = "demo"}, database.login());
    const SessionScope inForce(session.get());
    FillLargeCompany(Database(), size);
    Database().run("update tblmuhagec set mgecdk = 'CB'");
    // Dated 400 days back, the receipts lie before the 366 days that the reports cover.
    Database().run("insert into tblsthar (sube_kodu,depo_kodu,stok_kodu,sthar_htur,sthar_gckod,sthar_gcmik,sthar_nf,"
                   "sthar_bf,sthar_tarih) select 0,1,stok_kodu,'A','G',100000,60,60,current_date-400 from tblstsabit "
                   "where stok_kodu ~ '^S[0-9]{6}$'");  // what is sold has come in once, and has a cost
    std::map<int, size_t> statements;
    for (const int program : kPrograms) {
        RunOverAllInvoices(program);  // what a session reads once is not counted
        const size_t before = db::CallsOfAllThreads();
        const auto start = std::chrono::steady_clock::now();
        RunOverAllInvoices(program);
        const std::chrono::duration<double, std::milli> time = std::chrono::steady_clock::now() - start;
        statements[program] = db::CallsOfAllThreads() - before;
        std::printf("program %d, %5d invoices, %3d stocks: %4zu statements, %8.1f ms\n", program, size.invoices,
            size.stocks, statements[program], time.count());
    }
    // Has to come while the session and the database still exist; both are destroyed on return.
    TFaturaMainForm::End(*session);
    return statements;
}

int main()
{
    const TCompanySize few{.stocks = 50, .customers = 20, .invoices = 100};
    const TCompanySize many{.stocks = 200, .customers = 200, .invoices = 10'000};
    const std::map<int, size_t> before = Statements(few), after = Statements(many);
    for (const int program : kPrograms) {
        // For 33 and 34 that is 200 - 50 = 150 statements more; the others may not send a single
        // one more.
        const size_t allowed = program == 33 || program == 34 ? size_t(many.stocks - few.stocks) : 0;
        CHECK(after.at(program) <= before.at(program) + allowed);
    }
    return failures;
}
