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

std::shared_ptr<const CachedRows> ReadOnce(const db::Bound& statement)
{
    const auto read = [&] { return std::make_shared<const CachedRows>(Database().run(statement)); };
    if (!current)
        return read();
    std::shared_ptr<const CachedRows>& rows = current->known[KeyOf(statement)];
    if (!rows)
        rows = read();
    return rows;
}
