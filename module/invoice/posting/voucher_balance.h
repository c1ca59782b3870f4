// The rounding difference of a ledger voucher.
#pragma once
#include "module/invoice/document/document.h"

void PrintIntegrationVoucher(int Program, const QString& FisNo, int Ay, int Yil);       // prints a saved voucher
