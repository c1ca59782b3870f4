// The reports of orders and waybills over 100 and 10,000 orders: their statements must not grow with the documents.
#include "bench/bench_database.h"
#include "module/core/session/tests/as_program.h"
#include "module/reports/screens/orders/item_forms.h"
#include "module/reports/screens/orders/order_forms.h"
#include "module/reports/screens/tests/report_run.h"
#include "platform/database/test_case.h"

// Runs each of these report programs over 100 and then 10,000 orders and compares the number of
// statements sent. Statements() builds a database for one size, fills it through AddOrders(), and
// runs each program twice, counting the second run. main fails a program that sends even one
// statement more for the larger size; the times are printed but not judged.
constexpr int kPrograms[]{27, 28, 30, 31, 36, 40, 52, 156};

// Three lines an order. Of each line a part waits on a waybill, and another part was invoiced.
static void AddOrders(int count)
{
    const auto run = [count](const char* sql) { Database().run(Sql(sql, count).toStdString()); };
    run("insert into tblcasabit (cari_kod, cari_isim, sube_kodu) "
        "select 'B' || n, 'Müşteri ' || n, -1 from generate_series(0, %1 / 20) n");
    // n / 20 is an integer division, so B1 gets orders 20 to 39, while B0 gets 1 to 19.
    run("insert into tblsipamas (sube_kodu, ftirsip, fatirs_no, cari_kodu, tarih, odemetarihi, tipi) select 0, '6', "
        "lpad(n::text, 15, '0'), 'B' || n / 20, current_date, current_date, 2 from generate_series(1, %1) n");
    Database().run("insert into tblsipatra (sube_kodu, sthar_ftirsip, fisno, sthar_aciklama, sira, stra_sipkont, "
                   "stok_kodu, sthar_gckod, sthar_htur, sthar_gcmik, sthar_bf, sthar_nf, sthar_kdv, sthar_tarih, "
                   "sthar_testar) select 0, '6', fatirs_no, cari_kodu, n, n, 'STK-00' || n, 'C', 'H', 10, 100, 90, 20, "
                   "tarih, tarih from tblsipamas, generate_series(1, 3) n");
    // The cross join with three values gives three movements for each order line, tied to it by
    // sthar_sipnum and stra_sipkont: 100 orders make 300 lines and 900 movements. Of the 10
    // ordered, 2 go to kind 3 and 3 to kind 1.
    Database().run("insert into tblsthar (sube_kodu, sthar_ftirsip, fisno, sthar_aciklama, stok_kodu, sthar_gckod, "
                   "sthar_htur, sthar_gcmik, sthar_bf, sthar_nf, sthar_kdv, sthar_tarih, sthar_sipnum, stra_sipkont) "
                   "select 0, kind, fisno, sthar_aciklama, stok_kodu, 'C', way, part, 100, 90, 20, sthar_tarih, fisno, "
                   "sira from tblsipatra, (values ('3', 'H', 2), ('1', 'J', 3), ('A', 'N', 0)) p (kind, way, part)");
    // Refreshes the planner's statistics, which would otherwise still describe the tables as they
    // were before the insertions.
    RunAsProgram("analyze");
}

static void RunOverAllOrders(int program)
{
    auto& form = OpenReport<TFaturaRap_OnSorguForm>(program);
    // OpenReport gives the common base. The casts reach the two forms that need a choice of their
    // own, and yield null for the others, which run as they open.
    if (auto* summary = dynamic_cast<TSiparis_icmali*>(&form))
        summary->Cariye_isle->SetChecked(true);
    if (auto* ofCustomer = dynamic_cast<TMusteri_Bazinda_siparis*>(&form))
        ofCustomer->txtCari_kodu->SetText("B1");
    TRaporForm& result = RunReport(form);
    // A report that found no orders would send few statements and pass for a good one.
    CHECK(result.RaporBook->LastRow() > 3);
    result.Free();
}

static std::map<int, size_t> Statements(int orders)
{
    // Each size has its own database, so the 100 orders do not mix with the 10,000.
    const db::TestDatabase database;
    const auto session = LogIn({.user = "demo", .password = "demo"}, database.login());
    const SessionScope inForce(session.get());
    AddOrders(orders);
    std::map<int, size_t> statements;
    for (const int program : kPrograms) {
        RunOverAllOrders(program);  // what a session reads once is not counted
        // The count covers all threads because a report reads its rows on a thread of its own.
        const size_t before = db::CallsOfAllThreads();
        const auto start = std::chrono::steady_clock::now();
        RunOverAllOrders(program);
        const std::chrono::duration<double, std::milli> time = std::chrono::steady_clock::now() - start;
        statements[program] = db::CallsOfAllThreads() - before;
        std::printf(
            "program %3d, %5d orders: %3zu statements, %8.1f ms\n", program, orders, statements[program], time.count());
    }
    // Ends the module while the session and the database still exist; both go when the function
    // returns.
    TFaturaMainForm::End(*session);
    return statements;
}

int main()
{
    const std::map<int, size_t> few = Statements(100), many = Statements(10'000);
    for (const int program : kPrograms)
        CHECK(many.at(program) <= few.at(program));
    return failures;
}
