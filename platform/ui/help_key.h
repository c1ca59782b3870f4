// F1, in a form that has no use of its own for the key.
#pragma once

inline void (*OnHelpKey)() = nullptr;  // the module puts its help here
