// A day's work of a typing user in a fresh copy of the demo company.
#pragma once
#include "module/invoice/form/tests/typing_user.h"
#include "platform/database/schema.h"
#include "platform/database/test_database.h"

inline void Type(TGnlFatFrm& form, const char* keys)  // and waits for all that follows
{
    form.Type(keys);
    while (ProcessMessages()) {
    }
}

using TRoads = std::vector<std::function<void(TTypingUser&)>>;

// One after the other. After a road that fails is written what he was told on it.
inline int Work(const db::Login& place, const TLoginRequest& who, const TRoads& roads)
{
    std::setbuf(stdout, nullptr);
    TBasisClass* session = InvoiceModule()->OpenSession(who, &place);
    InvoiceModule()->InitDll(*session);
    {
        const SessionScope inForce(session);
        const ProgramScope invoices(1, 1);
        TTypingUser user{*session};
        const TPreparedAnswers answers(user.Answers());
        for (const auto& road : roads) {
            const int before = failures;
            user.told.clear();
            try {
                road(user);
            } catch (const std::exception& error) {
                failures++, std::puts(error.what());
            }
            if (failures > before)
                std::puts(qPrintable(user.told.join('\n')));
        }
        user.Open(1);  // closes what the last one left open
    }
    InvoiceModule()->ModulKapat(session);
    return failures;
}

inline int Work(const db::TestDatabase& company, const TRoads& roads)
{
    return Work(company.login(), {.user = "DEMO", .password = "demo"}, roads);
}

inline int WorkInDemo(const TRoads& roads) { return Work(db::TestDatabase(), roads); }

inline int WorkInShowcase(const TRoads& roads)  // as it is installed, with variants, conditions and own fields
{
    const db::TestDatabase company;
    db::AddShowcase(company.login());
    return Work(company, roads);
}
