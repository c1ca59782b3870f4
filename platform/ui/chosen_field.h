// An exit may lead the user on, to a field that has opened on his way. Whoever has chosen his place himself, by a click
// or a letter, goes there all the same.
#pragma once
class TWinControl;

TWinControl* ChosenOr(TWinControl* next);
