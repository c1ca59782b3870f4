// For machines without a display: the first example invoice, typed into the real form and sent to the second demo
// company as an e-invoice, and what it left in the tables of both.
#pragma once
#include "module/entry/exports.h"
int ShowInTerminal(const TModuleExports& module);  // 0: every step worked. Works in a copy of the demo companies
