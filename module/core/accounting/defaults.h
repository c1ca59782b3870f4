// Codes that posting takes when the user gave none.
#pragma once
#include <QString>

QString GetDefaultCashRegisterCode();                   // the first one of the session's branch, "00" when it has none

struct TRefProje { QString ReferansKodu, ProjeKodu; };
struct TRefProjeKeys { QString customer, variant, stock; };
TRefProje GetRefProjeKodu(const TRefProjeKeys& keys);   // as agreed for them, the nearest agreement first; empty when there is none

// The account that takes the place of this one for an operation type, where the company works so.
QString ApplyIslemHesKodu(const QString& account, const QString& operationType);
