// Codes of other tables: whether one exists, and the list to pick one from.
#pragma once
#include "module/ui/controls/picker.h"
#include "suite/cards/card_def.h"

bool CodeExists(const TCardLookup& lookup, const QString& code,
    const QString& group = {});  // within "group", where the lookup has one
TPickerRequest PickerOf(const TCardLookup& lookup, const QString& caption);
TTableCondition CodesWithin(const TCardLookup& lookup, const QString& group);  // those of all groups, too

void SetLookup(TRehberBtn& button, const TPickerRequest& request);
// Gives a declared field the list behind its button, and its label the link to the program of such codes.
void ConnectLookup(TWinControl& field, const TCardLookup& lookup, const QString& caption);
void OpenProgramAt(TProgramNo program, const char* control, const QString& code);  // as a link does
