// A user in the demo company as it is installed, with its variants, conditions and own fields.
#pragma once
#include "module/invoice/form/tests/typing_user.h"
#include "platform/database/schema.h"
#include "platform/database/test_database.h"

// Creates a test database with the showcase data, signs the demo user in, runs the given work in
// his session and returns the number of failures as exit code.
inline int WorkInShowcase(const std::function<void(TTypingUser&)>& work)
{
    std::setbuf(stdout, nullptr);
    db::TestDatabase database;
    db::AddShowcase(database.login());
    TBasisClass* session = InvoiceModule()->OpenSession({.user = "DEMO", .password = "demo"}, &database.login());
    InvoiceModule()->InitDll(*session);
    {
        const SessionScope inForce(session);
        TTypingUser user{*session};
        const TPreparedAnswers answers(user.Answers());
        try {
            work(user);
        } catch (const std::exception& error) {
            // An exception counts as one failure and does not leave the function, so the user's
            // messages are still printed and the module is still closed.
            failures++, std::puts(error.what());
        }
        if (failures)
            std::puts(qPrintable(user.told.join('\n')));
        user.Open(1);
    }
    InvoiceModule()->ModulKapat(session);
    return failures;
}
