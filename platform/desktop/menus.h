// Menus of forms and controls. Their states are read whenever they open.
#pragma once
#include "platform/ui/form.h"
#include <QLocale>
class QMenuBar;
class QPoint;
class TMenuItems;
class TPopupMenu;

void FillMenuBar(QMenuBar&, TMenuItems*, TForm&);
void ShowMenu(TMenuItems&, QPoint onScreen);
void ShowContextMenu(TControl&, QPoint at, QPoint onScreen);  // that of the control, or cut, copy and paste in a text
QString Word(int number, const char* turkish);                // a common text; without a catalogue the Turkish one
QLocale Speech();  // months, weekdays and the toolkit's own dialogs follow the texts
