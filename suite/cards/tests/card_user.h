// The typing user at a card, for tests.
#pragma once
#include "module/invoice/form/tests/demo_user.h"
#include "platform/base/errors.h"
#include "platform/ui/tests/form_check.h"
#include "suite/cards/card_form.h"
#include "suite/cards/card_lookups.h"

// Opens the program with no key and no code, so the card comes up empty. Messages are processed
// before the active form is asked for, and the cast throws if that form is no card.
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
    // Cleared first, so that boxes of an earlier step do not count as a refusal of this one.
    user.told.clear();
    try {
        act();
    } catch (const EAbort&) {
    } catch (const std::runtime_error& error) {
        return error.what();
    }
    return user.told.join('\n');
}

using TTyped = std::initializer_list<std::pair<const char*, const char*>>;
inline void Card(TTypingUser& user, TProgramNo program, const char* key, const char* code, TTyped fields)  // saved
{
    OpenProgramAt(program, key, code);
    ProcessMessages();
    auto& card = dynamic_cast<TCardForm&>(*Screen().ActiveForm());
    for (const auto& [column, text] : fields) {
        card.ShowField(column);
        // Controls are found by the name of their column, so the fields may come in any order.
        dynamic_cast<TWinControl&>(*card.FindComponent(column)).SetFocus();
        card.Type(text);
    }
    CHECK(Refusal(user, [&] { card.Key(VK_F5); }).isEmpty());
    card.Close();
    ProcessMessages();
}
inline void Card(TTypingUser& user, const TCardLookup& kind, const char* code, TTyped fields)
{
    Card(user, kind.program, kind.control, code, fields);
}
