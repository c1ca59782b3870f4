/*
 * Keeps the rows of statements already asked for as long as a TOneRun lives. Each run puts itself
 * in front of the thread's current one and restores that when it ends, so runs must end in reverse
 * order, on the thread that began them. ReadOnce looks statements up by KeyOf, sends the unknown
 * ones and returns rows in the order asked.
 */
#include "module/core/sql/one_run.h"

static thread_local TOneRun* current = nullptr;
TOneRun::TOneRun() : outer(std::exchange(current, this)) {}
TOneRun::~TOneRun() { current = outer; }

// The same statement reads other rows in another company, and views those of the session's branch.
static std::string KeyOf(const db::Bound& statement)
{
    const TBasisClass& session = NeededSession();
    std::string key = session.Login().database + '\0' + session.Login().company + '\0'
        + std::to_string(session.Branch()) + '\0' + statement.sql;
    for (const db::Cell& value : statement.values)
        key += value ? '\0' + *value : std::string(2, '\0');
    return key;
}

std::vector<std::shared_ptr<const CachedRows>> ReadOnce(const std::vector<db::Bound>& statements)
{
    const TSessionTurn turn = SessionTurn();
    const bool ofRun = current && current->turn.depth == turn.depth;
    // The exchange notes the new state while comparing, so the rows are dropped once for each
    // change and not at every call.
    if (ofRun && std::exchange(current->turn.begun, turn.begun) != turn.begun)
        current->known.clear();
    std::map<std::string, std::shared_ptr<const CachedRows>> ofThese;
    // Outside the run's own turn a map for this call alone takes its place, and the steps below
    // stay the same.
    auto& known = ofRun ? current->known : ofThese;
    std::vector<std::string> keys;
    std::vector<db::Bound> asked;
    for (const db::Bound& statement : statements)
        if (!known.contains(keys.emplace_back(KeyOf(statement))))
            asked.push_back(statement);
    const auto keep = [&](const db::Bound& statement, std::unique_ptr<db::Result> rows) {
        // Shared ownership lets a caller go on using its rows after the run has cleared its map.
        known[KeyOf(statement)] = std::make_shared<const CachedRows>(std::move(rows));
    };
    if (asked.size() == 1)  // a single one is sent again when the server has gone away meanwhile
        keep(asked[0], Database().run(asked[0]));
    else {
        auto answers = Database().runMany(asked);
        for (size_t i = 0; i < asked.size(); i++)
            keep(asked[i], std::move(answers[i]));
    }
    std::vector<std::shared_ptr<const CachedRows>> rows;
    for (const std::string& key : keys)
        rows.push_back(known[key]);
    return rows;
}
