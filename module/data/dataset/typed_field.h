// Who says what stands in a column of the row that is being edited: its user, since a field has stored what he typed
// there, or the program, since it has set the column, be it to the same value. In a row that is begun nothing is typed.
#pragma once
#include "platform/base/dataset.h"

void Type(TField& field, const QVariant& value);     // what he has typed, or chosen in its place
void Restate(TField& field, const QVariant& value);  // the same in another unit: who said it says it still
bool IsTyped(const TField& field);
bool TakeTyped(TField& field);  // once for each time that he has, be it the same value: for what follows from it
