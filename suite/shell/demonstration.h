// For machines without a display: the first example invoice, typed into the real form, and what it left in the tables.
#pragma once
#include "module/entry/exports.h"
int ShowInTerminal(const TModuleExports& module);  // 0: the invoice was saved. Works in a copy of the demo company
