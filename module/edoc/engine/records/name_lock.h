// Within the company, to the end of the transaction.
#pragma once
#include "module/core/sql/bound_sql.h"

namespace edoc {
inline TQuestion<bool> NameLock(const QString& name)
{
    return {Bind("select pg_advisory_xact_lock(hashtext(current_schema), hashtext(%1))", name),
        [](const CachedRows&) { return true; }};
}
}
