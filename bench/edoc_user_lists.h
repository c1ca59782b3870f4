// The authority's list of registered users, renewed: against a plain COPY of the same file.
#pragma once
#include "bench/bench_database.h"
#include "module/core/session/tests/as_program.h"
#include "module/edoc/engine/exchange/facade.h"
#include "module/edoc/engine/users/user_lists.h"
#include "platform/base/check.h"
#include "platform/system/files.h"
#include <QDir>
#include <fstream>

// Compares a refresh of the registered users with a plain COPY of the same rows into an empty
// table. Write puts the same users into two files, one with the separators of the authority's list
// and one with tabs; Copy loads the second, and the refresh is timed next to it. MeasureUserLists
// does this three times with fresh files and compares the middle times.
struct TUserListBench {
    explicit TUserListBench(int count) : count(count), folder(GetUserListFacade().UserListFolder()) {}

    // Every hundredth user differs from one round to the next.
    void Write(int round) const
    {
        std::ofstream file(folder.filePath("GIBUserList_EFat.txt").toStdString());
        std::ofstream plain(folder.filePath("plain.txt").toStdString());
        for (int user = 0; user < count; ++user) {
            const std::string number = std::to_string(1'000'000'000LL + user);
            // In round 2 user 200 becomes "Firma 1000000200 A.Ş. 2", while user 201 keeps "Firma
            // 1000000201" in every round.
            const std::string title = "Firma " + number + (user % 100 ? "" : " A.Ş. " + std::to_string(round));
            const std::string fields[] = {
                number, "urn:mail:defaultpk@firma" + number + ".com.tr", title, "OZEL", "2021-03-04", "0", "E"};
            for (const std::string& field : fields) {
                // The address tells the last field, which works only while the loop takes its
                // elements by reference.
                const bool last = &field == std::end(fields) - 1;
                file << field << (last ? "\n" : "-|@@|-");
                plain << field << (last ? '\n' : '\t');
            }
        }
        WriteWholeFile(folder.filePath("GIBUserList_EIrs.txt"), {});
    }

    void Copy() const
    {
        // Each round starts from an empty table, but with the indexes of the real one, so that
        // COPY pays for them too.
        RunAsProgram("drop table if exists plain_users");
        RunAsProgram("create table plain_users (like tblefatcari including indexes)");
        const db::Login& login = NeededSession().Login();
        PGconn* plain = PQconnectdb(("host=" + login.host + " user=" + login.user + " dbname=" + login.database
            + " options='-c search_path=demo,korvan,public'")
                                        .c_str());
        PQclear(
            PQexec(plain, "copy plain_users (identifier, alias, title, efattype, tarih, profileid, aktif) from stdin"));
        std::ifstream file(folder.filePath("plain.txt").toStdString());
        // The last read falls short and fails, yet gcount still tells what came. 150,000 bytes go
        // as 60,000, 60,000 and 30,000; then gcount is 0 and the loop ends.
        for (std::string block(60'000, ' '); file.read(block.data(), std::streamsize(block.size())), file.gcount();)
            PQputCopyData(plain, block.data(), int(file.gcount()));
        PQputCopyEnd(plain, nullptr);
        // libpq wants the results read until there is none left before the command counts as
        // finished.
        while (PGresult* answer = PQgetResult(plain))
            PQclear(answer);
        PQfinish(plain);
        // The answers above are thrown away unread, so this count is what notices a COPY that
        // failed.
        CHECK(Database().run("select count(*) from plain_users")->text(0, 0) == std::to_string(count));
    }

    const int count;
    const QDir folder;
};

inline int MeasureUserLists(int count)
{
    const TUserListBench bench(count);
    // Round 0 is loaded outside of the measuring, so that the timed refreshes find a full list of
    // which one user in a hundred has changed.
    bench.Write(0);
    GibKullaniciListesiGuncelle();
    int round = 0;
    // The files are written outside of what is measured.
    const auto seconds = [](const auto& work) {
        const auto start = std::chrono::steady_clock::now();
        work();
        return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
    };
    std::vector<double> plain, own;
    for (int i = 0; i < 3; ++i) {
        bench.Write(++round);
        plain.push_back(seconds([&] { bench.Copy(); }));
        own.push_back(seconds(GibKullaniciListesiGuncelle));
    }
    std::ranges::sort(plain);
    std::ranges::sort(own);
    const double ratio = own[1] / plain[1];
    std::printf("%d registered users, 1 %% changed: COPY %.2f s   refresh %.2f s   ratio %.2f (limit 4)\n", count,
        plain[1], own[1], ratio);
    return (ratio > 4) + failures;
}
