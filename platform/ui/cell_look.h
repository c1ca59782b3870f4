// How one cell of a grid looks. The grid fills it, a handler of the form may change it, the renderer draws it.
#pragma once
#include "platform/base/value_types.h"

enum TTick : uint8_t { tkNone, tkOff, tkOn };

struct TCellLook {
    static constexpr TColor Theme = 0x20000000;         // the renderer's own colour
    QString text;                                       // what is shown; the value of the cell stays
    TColor color = Theme, background = Theme;
    uint8_t alignment = 0;                              // 0 left, 1 right, 2 centre
    TTick tick = tkNone;                                // a box in place of the text
    bool bold = false, underline = false;
    bool grey = false;                                  // cannot be chosen
    const char* icon = nullptr;                         // name of a picture before the text
};
