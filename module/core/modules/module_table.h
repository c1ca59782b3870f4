// Modules and programs of the suite: their numbers, places and names.
#pragma once
#include "module/core/session/session_state.h"
#include <array>
#include <cstdint>

extern const std::array<uint16_t, 96> ModulNoTable;  // module numbers by their place
int ModuleTableIndex(int module);                    // place of a module, from 0; EKorvanWarning when there is none
QString GetModuleName(int module);                   // in the session's language; empty when the suite lacks it
QString GetProgramName(TProgramNo program);
QString ModulNoText(int module = -1);  // at least two digits; -1: the session's module
