/*
 * Keeps the kinds of designs in one map by module number; a later kind of the same number replaces
 * the earlier.
 */
#include "module/ui/designs/design_kinds.h"

static std::map<int, TDesignKind>& RegisteredDesignKinds()
{
    // Made at the first call, so static registrars elsewhere may run before this file's own
    // statics.
    static std::map<int, TDesignKind> kinds;
    return kinds;
}

TDesignKinds::TDesignKinds(std::initializer_list<TDesignKind> kinds)
{
    for (const TDesignKind& kind : kinds)
        RegisteredDesignKinds()[kind.module] = kind;
}

std::vector<TDesignKind> DesignKinds()
{
    std::vector<TDesignKind> kinds;
    for (const auto& [module, kind] : RegisteredDesignKinds())
        kinds.push_back(kind);
    return kinds;
}
