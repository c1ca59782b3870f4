// Some columns hold different things by kind of document. Their member has a further name for each of them: whoever
// uses it says which one he means, and the row stays as it is.
#pragma once

#define ALSO_CALLED(member, name) \
    auto& name() { return member; } \
    const auto& name() const { return member; }
