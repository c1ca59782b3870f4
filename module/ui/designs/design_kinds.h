// What designs are made for. Each family of documents registers its kinds beside its fields, and gives a real document
// as a sample to whoever writes a design.
#pragma once
#include "module/ui/designs/design_data.h"
#include <optional>

struct TDesignKind {
    int module = 0;   // DIZAYNTIPI
    int caption = 0;  // message
    // the newest document of the branch; nothing: it has none yet
    std::optional<TDesignData> (*newest)(int module) = nullptr;
};
struct TDesignKinds {
    TDesignKinds(std::initializer_list<TDesignKind> kinds);
};
std::vector<TDesignKind> DesignKinds();  // in the order of their numbers
