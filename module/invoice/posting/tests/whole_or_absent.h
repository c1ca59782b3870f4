// For tests of whatever writes: it is done whole or not at all.
#pragma once
#include "module/invoice/posting/tests/sample_document.h"
#include "platform/database/test_database.h"

// The n-th call to the server fails, for every n.
inline void WholeOrAbsent(const char* what, const std::function<void()>& deed)
{
    const TState before = Tables();
    for (int n = 1; n < 200; n++) {
        try {
            const db::ServerCalls calls(n);
            deed();
            return;
        } catch (const std::exception&) {
            CHECK(!NeededSession().Connection().inTransaction());
            ExpectSame(what, before);
        }
    }
    CHECK(!"it never went through");
}
