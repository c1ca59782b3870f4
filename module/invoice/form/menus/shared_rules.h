// Rules and actions that stand in more than one menu.
#pragma once
#include "module/invoice/document/checks/entry_rights.h"
#include "module/invoice/document/error_list.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/form/document_edit.h"
#include "module/invoice/form/header_access.h"
#include "module/invoice/form/kind_groups.h"
#include "module/invoice/form/menus/form_menus.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/params/param_record.h"

inline const TAltFatlar WrittenByOthers{afSSIrs, afSAIrs, afSPSIrs, afSPAIrs, afSBirIrs};  // invoiced waybills

bool MayUse(TProgramNo program, TProgramOperation operation);
bool LinesMayChange(TMenuContext& d);    // they are open, and the user has the right
bool IsLinked(TMenuContext& d);          // a kind whose lines come from orders, or are delivered
bool KeepsPackaging(TMenuContext& d);    // the packaging-waste contribution (GEKAP)
bool IsWithheld(const TMenuContext& d);  // the second extra cost stands for withheld VAT
bool IsEWaybill(const TMenuContext& d);
bool IsEWaybillDraft(const TMenuContext& d);
int SendingProgram(TMenuContext& d);  // that would send the document; 0: it is no e-document, or has been sent
bool DistributesCosts(TMenuContext& d);

bool HasCardWindow(const char* name);  // the suite has this window of a customer or a stock
bool HasMovementsWindow(TMenuContext& d);
bool ShowsCustomerCard(TMenuContext& d);
void ShowCustomerCard(TMenuContext& d);
bool GoesByCargo(TMenuContext& d);
void ShowCargoStatus(TMenuContext& d);
bool ECollectionApplies(TMenuContext& d);
void TakeECollectionPayment(TMenuContext& d);
