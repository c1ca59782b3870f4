// Menus of forms and controls. Their states are read whenever they open.
#pragma once
#include "platform/ui/form.h"
class QMenuBar; class QPoint; class TMenuItems; class TPopupMenu;

void FillMenuBar(QMenuBar&, TMenuItems*, TForm&);
bool OpenMenuByLetter(QMenuBar&, QChar letter);         // Alt and the letter after "&"
void ShowMenu(TMenuItems&, QPoint onScreen);
void ShowContextMenu(TControl&, QPoint at, QPoint onScreen);    // that of the control, or cut, copy and paste in a text
QString Word(const char* turkish, const char* english); // texts of the renderer itself, in the language of the program
