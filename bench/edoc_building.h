// A loaded invoice, built, written and checked, against libxml2's parse and schema check of the same text. Waits for
// the database and the totals are shown apart. Needs the company DEMO of TTwoCompanies.
#pragma once
#include "bench/bench_database.h"
#include "module/edoc/engine/ubl/tests/ubl_sample.h"
#include "module/edoc/rules/model/tests/judges.h"

// Measures how long the program takes to build an e-invoice from a loaded one, with the time spent
// waiting for the database taken off. TBuildingBench prepares a document once and records the
// statements of one build; replaying them gives the waits that MeasureBuilding subtracts. Limits
// are set on the statements, on the own work for 100 lines, on its growth to 1,000 lines, and,
// where the schemas are at hand, on the checked build. Times are medians, so a single slow round
// doesn't count.
inline double MedianMilliseconds(int rounds, const auto& work)
{
    std::vector<double> times;
    for (int i = 0; i < rounds; i++) {
        const auto start = std::chrono::steady_clock::now();
        work();
        times.push_back(std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count());
    }
    std::ranges::sort(times);
    return times[times.size() / 2];
}

struct TBuildingBench : TUblSample {
    explicit TBuildingBench(int lines)
    {
        saved = true;
        // Mixes two stock cards, quantities from 1 to 7 and changing prices, so that the lines are
        // not all alike.
        for (int i = 0; i < lines; i++)
            Add(i % 2 ? "STK-001" : "STK-003", 1 + i % 7, 80 + i, i % 3 * 5);
        xml = Convert();
        prepared = converter.Prepare(ust.FatIrs_No);
        // Starts after Prepare, so only the statements of Build itself are kept for Waits.
        const db::ServerCalls heard;
        Build();
        statements.assign(heard.texts.begin(), heard.texts.end());
    }
    QByteArray Build() { return converter.Build(prepared, Validated); }

    size_t StatementsOfConversion()
    {
        const db::ServerCalls heard;
        Convert();
        return heard.texts.size();
    }
    double Waits(int rounds) const  // as many round trips; those with bound values as a plain one
    {
        return MedianMilliseconds(rounds, [&] {
            // The recorder keeps the texts but not the bound values, so a text with $1 can't be
            // run again as it stands.
            for (const std::string& statement : statements)
                Database().run(statement.find("$1") == statement.npos ? statement : "select 1");
        });
    }

    QByteArray xml;
    TDocumentConverter::TPrepared prepared;
    std::vector<std::string> statements;
};

inline int MeasureBuilding(int rounds)  // answers how many limits were missed
{
    TBuildingBench few(5), usual(100), many(1000);
    const size_t ofFew = few.StatementsOfConversion(), ofUsual = usual.StatementsOfConversion();
    std::printf("statements of a conversion of 5 lines: %zu, of 100: %zu (no more)\n", ofFew, ofUsual);

    const double waits = usual.Waits(rounds);
    // A build of 3.1 ms with 1.4 ms of waits counts as 1.7 ms of own work, within the limit of 2.
    const double own = MedianMilliseconds(rounds, [&] { usual.Build(); }) - waits;
    // Ten times the lines may take twelve times as long: growth in step with the lines passes,
    // growth with their square does not.
    const double ofMany = MedianMilliseconds(rounds, [&] { many.Build(); }) - many.Waits(rounds);
    // Only printed; no limit depends on it.
    const double totals = MedianMilliseconds(rounds, [&] { usual.prepared.GnlFat->ToplamOlustur(); });
    std::printf("100 lines: own work %.2f ms (limit 2), database %.2f ms, totals %.2f ms\n", own, waits, totals);
    std::printf("1,000 lines: %.1f times as long (limit 12)\n", ofMany / own);
    int missed = (ofUsual > ofFew) + (own > 2) + (ofMany > 12 * own);
    if (AuthorityFolder().isEmpty())
        return missed;

    const QString schemas = AuthorityFolder() + "ubl-tr-1.2-gib/xsdrt";
    const double plain = MedianMilliseconds(rounds, [&] { SchemaFindings(UblKind::Invoice, usual.xml, schemas); });
    // Builds anew in every round, whereas the plain side checks a text made once. The waits of the
    // build are therefore taken off below.
    const double checked = MedianMilliseconds(
        rounds, [&] { SchemaFindings(UblKind::Invoice, usual.Build(), schemas); });
    const double ratio = (checked - waits) / plain;
    std::printf("with the authority's schemas: %.2f ms, %.2f times libxml2's %.2f ms (limit 3.3)\n", checked - waits,
        ratio, plain);
    return missed + (ratio > 3.3);
}
