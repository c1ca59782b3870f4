// Whether a code is known, and what its card says.
#pragma once
#include "module/invoice/document/kinds.h"
class TXQuery;

bool CustomerExists(TXQuery& q, const QString& code);  // offers go to prospects, too
bool SalespersonExists(TXQuery& q, const QString& code);
bool ProjectExists(TXQuery& q, const QString& code);
bool ConditionExists(TXQuery& q, const QString& code);
bool LedgerReferenceExists(TXQuery& q, const QString& code);
bool SpecialCode1Exists(TXQuery& q, const QString& code);
bool SpecialCode2Exists(TXQuery& q, TAltFat kind, const QString& code, bool& givesPoints);
bool IsActiveContract(TXQuery& q, int contract);                    // or none
bool IsInspected(TXQuery& q, const QString& waybill, int lineKey);  // quality control has a slip of it
bool UsesLocalDepots(TXQuery& q, int branch);                       // its warehouses are its own
