// Whoever clicks on a closed field means that one with what he types next: no other field gets it, and the form tells
// him as he goes on. A key that is the shortcut of a closed command, and of nothing else, is told as well.
#pragma once
class TForm;

enum : unsigned { WM_TYPEDINCLOSED = 564, WM_CLOSEDCOMMAND };  // to the form; l: the field, the menu item

bool TellClosedField(TForm& form);  // whether something had been typed for it
