// Measurements on the database: medians of runs that alternate, so that a busy machine slows both sides.
#pragma once
#include "module/core/session/session.h"
#include "module/core/session/tests/as_program.h"
#include "module/core/settings/param_rows.h"
#include "module/core/settings/special_params.h"
#include "module/core/sql/literals.h"
#include "platform/database/test_database.h"
#include <algorithm>
#include <chrono>
#include <cstdio>
#include <libpq-fe.h>

struct TBenchSession {
    db::TestDatabase database;
    TBasisClass session{{.KorvanUserName = "DENEME"}, std::make_shared<TG_VClass>(), {}, database.login()};
    SessionScope inForce{&session};
    PGconn* plain = PQconnectdb(("host=" + database.login().host + " user=" + database.login().user
        + " dbname=" + database.login().database + " options='-c search_path=demo,korvan,public -c k.sube=0'")
                                    .c_str());
    ~TBenchSession() { PQfinish(plain); }
};

// What a new connection has to set travels with its first statement, in one transaction, which VACUUM can't bear.
inline void VacuumAnalyze()
{
    RunAsProgram("select 1");
    RunAsProgram("vacuum analyze");
}

// Prints both medians in milliseconds and their ratio; 1 when it is above the limit.
inline int Compare(const char* what, double limit, int rounds, const auto& plain, const auto& own)
{
    std::vector<double> times[2];
    for (int i = 0; i < 2 * rounds + 2; i++) {
        const auto start = std::chrono::steady_clock::now();
        i % 2 ? own() : plain();
        if (i > 1)
            times[i % 2].push_back(
                std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count());
    }
    for (auto& side : times)
        std::sort(side.begin(), side.end());
    const double a = times[0][size_t(rounds) / 2], b = times[1][size_t(rounds) / 2];
    std::printf("%-50s plain %8.2f ms   own %8.2f ms   ratio %.2f (limit %.2f)\n", what, a, b, b / a, limit);
    return b / a > limit;
}

// Prints the best time in milliseconds: others work on the machine, too. 1 when it is above the limit.
inline int Within(
    const char* what, double limit, const std::function<void()>& work, const std::function<void()>& before = {})
{
    double best = 1e9;
    for (int i = 0; i < 5; i++) {
        if (before)
            before();
        const auto start = std::chrono::steady_clock::now();
        work();
        best = std::min(
            best, std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count());
    }
    std::printf("%-50s %8.1f ms (at most %.0f)\n", what, best, limit);
    return best > limit;
}

// The rows of one table, as a statement that writes them again.
inline QString RowsAsStatement(const char* table, const QString& condition)
{
    const CachedRows columns(Database().run(
        Sql("Select String_Agg(ATTNAME, ',' Order By ATTNUM) N,"
            " String_Agg('Quote_Nullable('||ATTNAME||')', ',' Order By ATTNUM) V From Pg_Attribute"
            " Where ATTRELID = To_Regclass(%1) And ATTNUM > 0 And Not ATTISDROPPED And ATTIDENTITY = ''",
            table)
            .toStdString()));
    const CachedRows rows(
        Database().run(Sql("Select String_Agg('('||Array_To_String(Array[%1], ',')||')', ',') V From %2 Where %3",
            SqlPiece{columns.Text("V")}, SqlPiece{table}, SqlPiece{condition})
                           .toStdString()));
    return Sql("Insert Into %1 (%2) Values %3", SqlPiece{table}, SqlPiece{columns.Text("N")}, SqlPiece{rows.Text("V")});
}
