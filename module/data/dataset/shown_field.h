// A number may be shown in another unit than its field holds it in, as boxes of twelve pieces. Controls and scripts
// read and write it as it is shown; the row keeps its own unit.
#pragma once
#include "platform/base/dataset.h"

void ShowTimes(TField& field, double factor);  // so many for each that it holds, until another factor is named
double ShownTimes(const TField& field);
TField& AsShown(TField& field);
// What is held of so many that are shown. 7 pieces of a box of 12 are 7 again, not a hair less; a third of a box keeps
// all its decimals.
double HeldOf(double shown, double factor);
