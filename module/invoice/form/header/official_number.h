// The number under which the tax authority knows a document, as the header page stands now.
#pragma once
#include "module/invoice/form/entry_form.h"

TIhrIthTip ChosenExportType(const TGnlFatFrm& form);
QString OfficialNumber(const TGnlFatFrm& form, bool onPaper = false);  // empty: somebody else gives it
// The supplier's own: no proposal takes its place.
void TakeOfficialNumber(TTextControl* field, const QString& number);
bool HoldsTypedNumber(const TTextControl* field);  // or one taken from him
void GuardOfficialNumber(TGnlFatFrm& form);        // one that follows from the number is not typed
void FollowDateWithOfficialNumber(TGnlFatFrm& form, const QDateTime& before);
