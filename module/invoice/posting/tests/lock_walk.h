// The order in which a deed takes rows. Each row is held by a connection of its own, which lets go as soon as the deed
// waits for it. Two deeds that take two rows in different orders may wait for each other for ever, however rarely it
// happens: here it shows whenever they are looked at.
#pragma once
#include "module/core/session/session.h"
#include "platform/base/check.h"
#include "platform/database/connection.h"
#include <algorithm>
#include <atomic>
#include <map>
#include <thread>

class TLockWalk {
public:
    explicit TLockWalk(const char* rowsOfDocuments) : rows(rowsOfDocuments) {}  // table, ctid, name

    void Take(const std::string& name, const std::function<void()>& deed)
    {
        TKorvanBaseDbConnection& own = NeededSession().Connection();
        const auto found = own.run(rows);
        std::map<std::string, std::string> held;  // by whom
        for (size_t i = 0; i < found->rows(); i++) {
            if (i == holders.size()) {
                holders.push_back(own.clone());
                pids.push_back(Text(holders[i]->run("select pg_backend_pid()"), 0));
            }
            holders[i]->begin();
            holders[i]->run(
                "select from " + Text(found, 0, i) + " where ctid='" + Text(found, 1, i) + "' for no key update");
            held[pids[i]] = Text(found, 2, i);
        }
        std::atomic<bool> done = false;
        std::thread releasing([&, watch = std::shared_ptr(own.clone())] {
            while (!done) {
                const auto waiting = watch->run(
                    "select distinct virtualtransaction, holder::text from pg_locks, unnest(pg_blocking_pids(pid)) "
                    "holder where not granted");
                for (size_t i = 0; i < waiting->rows(); i++)
                    if (const auto row = held.find(Text(waiting, 1, i)); row != held.end()) {
                        deeds[name + " (" + Text(waiting, 0, i)].push_back(row->second);
                        holders[size_t(std::ranges::find(pids, row->first) - pids.begin())]->rollback();
                        held.erase(row);
                    }
            }
        });
        deed();
        done = true;
        releasing.join();
        for (const auto& each : held)
            holders[size_t(std::ranges::find(pids, each.first) - pids.begin())]->rollback();
    }

    void Tell() const
    {
        for (const auto& [deed, taken] : deeds) {
            std::printf("%s:", deed.c_str());
            for (const std::string& row : taken)
                std::printf(" %s,", row.c_str());
            std::printf("\n");
        }
    }

    // Whoever holds the same row before both of them is alone with them.
    void ExpectOneOrder() const
    {
        for (auto one = deeds.begin(); one != deeds.end(); ++one)
            for (auto other = std::next(one); other != deeds.end(); ++other)
                Compare(*one, *other);
    }

private:
    using TTaken = std::vector<std::string>;
    using TDeed = std::pair<const std::string, TTaken>;
    static std::string Text(const std::unique_ptr<db::Result>& result, size_t column, size_t row = 0)
    {
        return std::string(result->text(row, column).value_or(""));
    }
    static void Compare(const TDeed& one, const TDeed& other)
    {
        const auto place = [&](const std::string& row) { return std::ranges::find(other.second, row); };
        for (auto second = one.second.begin(); second != one.second.end(); ++second)
            for (auto first = one.second.begin(); first != second; ++first) {
                if (place(*first) == other.second.end() || place(*second) >= place(*first))
                    continue;
                const bool alone = std::any_of(
                    one.second.begin(), first, [&](const std::string& guard) { return place(guard) < place(*second); });
                if (alone)
                    continue;
                std::printf("%s) takes %s before %s, %s) the other way round\n", one.first.c_str(), first->c_str(),
                    second->c_str(), other.first.c_str());
                failures++;
                return;
            }
    }

    const std::string rows;
    std::vector<std::unique_ptr<TKorvanBaseDbConnection>> holders;
    std::vector<std::string> pids;
    std::map<std::string, TTaken> deeds;  // by deed and transaction
};
