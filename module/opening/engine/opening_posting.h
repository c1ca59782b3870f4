// What a stored opening voucher writes outside its own tables, in the caller's transaction.
#pragma once
#include "module/opening/engine/opening_voucher.h"

QString OpeningDocumentNo(int FisNo);  // in the lists of movements
void WriteOpeningMovements(const TOpeningVoucher& voucher);
void RemoveOpeningMovements(const TOpeningVoucher& voucher);  // EKorvanWarning: the goods are gone already
