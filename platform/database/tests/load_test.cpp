// Twenty users save at once: nobody blocks anybody for ever, and the totals that the database keeps are those of the
// rows.
#include "platform/base/check.h"
#include "platform/database/errors.h"
#include "platform/database/test_database.h"
#include <atomic>
#include <thread>

// A user gives up the saves with save % 5 == 4, five of his 25, and commits 20. So 20 users leave
// 400 documents with 8 lines each, 3200 lines in all. Whoever changes a number here must change
// the totals checked in main, too.
constexpr int kUsers = 20, kSaves = 25, kLines = 8;

static void Save(TKorvanBaseDbConnection& connection, int user, int save)
{
    // The number has 15 digits and stays unique as long as save is below 1000: user 3, save 7
    // gives 100000000003007. There are only two customers, so that the users meet at the same
    // accounts.
    const std::string number = std::to_string(100'000'000'000'000LL + user * 1000 + save),
                      customer = (user + save) % 2 ? "120001" : "120002";
    db::Transaction transaction(connection);
    connection.run("insert into fatuirs (ftirsip,fatirs_no,cari_kodu) values ('1',$1,$2)", {number, customer});
    std::string lines;
    // The step is 1 to 4 and shares no factor with 5, so eight lines reach all five stocks. In
    // save 0, user 0 begins 1,2,3,4,5 and user 1 begins 4,1,3,5,2: locks taken in such orders
    // could wait for each other in a circle.
    for (int i = 0; i < kLines; i++)  // each user names the stocks in an order of his own
        lines += (i ? ",('STK-00" : "('STK-00") + std::to_string((user * 3 + save + i * (user % 4 + 1)) % 5 + 1) + "','"
            + number + "',1,'C'," + std::to_string(i + 1) + ')';
    connection.run("insert into sthar (stok_kodu,fisno,depo_kodu,sthar_gckod,sthar_gcmik) values " + lines);
    connection.run("call ksp_cahar_dbop('" + customer + "','2024-05-01','','" + number
        + "','','A',10.5,0,0,0,'','','B',0,0,0,0,'','011" + number + customer + "','',0,'I')");
    if (save % 5 == 4)
        return;  // given up: rolled back
    transaction.commit();
}

int main()
{
    const db::TestDatabase database;
    std::atomic<int> errors = 0;
    std::vector<std::thread> users;
    for (int user = 0; user < kUsers; user++)
        users.emplace_back([&, user] {
            // An exception that leaves a thread's function ends the whole program. Caught here, it
            // costs this user his remaining saves and is counted for the check after the join.
            try {
                const auto connection = ConnectionFor(database.login());
                connection->set("k.sube", "0");
                for (int save = 0; save < kSaves; save++)
                    Save(*connection, user, save);
            } catch (const std::exception& error) {
                std::printf("user %d: %s\n", user, error.what());
                errors++;
            }
        });
    for (std::thread& user : users)
        user.join();
    CHECK(errors == 0);
    const auto connection = ConnectionFor(database.login());
    const auto totals = connection->run(
        "select (select count(*) from tblfatuirs), (select count(*) from tblsthar),"
        "(select sum(top_cikis_mik) from tblstokph where depo_kodu=0) = (select sum(sthar_gcmik) from tblsthar),"
        "(select count(*) from tblstokph p where sube_kodu=0 and depo_kodu=1 and top_cikis_mik<>(select "
        "sum(sthar_gcmik) from tblsthar "
        "s where s.stok_kodu=p.stok_kodu)),"
        "(select count(*) from tblcasabit c where cm_borct<>(select coalesce(sum(borc),0) from tblcahar m where "
        "m.cari_kod=c.cari_kod))");
    CHECK(totals->text(0, 0) == "400" && totals->text(0, 1) == "3200" && totals->text(0, 2) == "t"
        && totals->text(0, 3) == "0" && totals->text(0, 4) == "0");

    // A thread that ends closes its connections; the server needs a moment to notice.
    const auto others = [&] {
        const auto rows = connection->run(
            "select count(*) from pg_stat_activity where datname=current_database() and pid<>pg_backend_pid()");
        return std::string(*rows->text(0, 0));
    };
    // At most 3000 pauses of 10 ms, about 30 seconds besides the queries.
    for (int patience = 3000; patience > 0 && others() != "0"; patience--)
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
    CHECK(others() == "0");
    return failures;
}
