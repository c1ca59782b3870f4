// The typing user at a card, for tests.
#pragma once
#include "module/invoice/form/tests/demo_user.h"
#include "platform/base/errors.h"
#include "platform/ui/tests/form_check.h"
#include "suite/cards/card_form.h"
#include "suite/cards/card_lookups.h"

inline TCardForm& Open(TProgramNo program)
{
    OpenProgramAt(program, "", "");
    ProcessMessages();
    auto& card = dynamic_cast<TCardForm&>(*Screen().ActiveForm());
    CHECK(FormFaults(card).isEmpty());
    return card;
}

inline void Type(TCardForm& card, const char* keys)
{
    card.Type(keys);
    ProcessMessages();
}

// What he is told, in a box or by an error; empty: it was done.
inline QString Refusal(TTypingUser& user, const std::function<void()>& act)
{
    user.told.clear();
    try {
        act();
    } catch (const EAbort&) {
    } catch (const std::runtime_error& error) {
        return error.what();
    }
    return user.told.join('\n');
}
