// Whoever clicks on a closed field means that one with what he types next: no other field gets it, and the form tells
// him as he goes on.
#pragma once
class TForm;

enum : unsigned { WM_TYPEDINCLOSED = 564 };  // to the form; l: the field

bool TellClosedField(TForm& form);  // whether something had been typed for it
