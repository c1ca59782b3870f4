// Ledger vouchers on paper, with the company's own design where the library of print designs is installed.
#pragma once
#include "module/invoice/posting/ledger/voucher_rows.h"
#include "platform/printing/printed_table.h"

bool CanPrintVouchers();  // after a save: the company prints them, and this user may
void PrintIntegrationVoucher(const TFisNo& Fis);
void ShowVoucher(const TFisNo& Fis);  // to read it, and to print it later. EKorvanWarning: there is no such voucher
// whole, whatever branches its lines belong to. EKorvanWarning as above
TPrintedTable PrintedVoucher(const TFisNo& Fis);
