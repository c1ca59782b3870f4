// What the screens of the runs over orders and waybills share. The picker of a field "edtX" is named "edtXBtn".
#pragma once
#include "module/invoice/document/kinds.h"
#include "module/ui/controls/edits.h"
#include "module/ui/controls/picker.h"
class TGnlFat;
struct TEIrsEkBilgiler;

namespace run_fields {
extern const TPickerDef Customers, Orders, Projects, Salespersons;

TRehberBtn* PickerOf(const TWinControl& field);                                      // null: it has none
void Enable(TWinControl& field, bool on);                                            // with its picker
void Show(TWinControl& field, bool on);                                              // with its label and picker
void OfferOrders(const TWinControl& field, TAltFat kind, const QString& more = {});  // those of the session's branch
void PadNumber(TKorEdit& field);  // of a new document: "12" is 000000000000012
// A click on the label opens that program with the field's text in the named control.
void LinkLabel(TWinControl& field, int module, int program, const QString& control);
void FillChoices(TComboBox& box, std::initializer_list<int> messages, int chosen = 0);

// The fields and boxes of these groups, whose values are kept as a draft under the form's identifier.
using TControls = std::vector<TWinControl*>;
TControls ValueControls(const TControls& groups, const TControls& except);
void SaveFields(const QString& formId, const TControls& fields);
bool LoadFields(const QString& formId, const TControls& fields);

// The user sees a document of the run before it is saved, and says there whether it is printed.
bool ConfirmInEntryForm(TComponent& owner, TGnlFat& document, bool& print);

bool MayAskCarrier();  // the window for the carrier's data is installed
void AskCarrier(TComponent& owner, TGnlFat& document);
void AskCarrier(TComponent& owner, TEIrsEkBilgiler& carrier);  // for all waybills of a run
}
