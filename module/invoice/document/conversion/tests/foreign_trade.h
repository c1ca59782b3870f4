// The foreign-trade program, which clears what customs hold. Nobody has it here but a test that asks for it.
#pragma once
#include "platform/system/suite_libraries.h"

inline void InstallForeignTrade()
{
    RegisterExport<void()>("DisTicaret", "Test", [] {});
}
