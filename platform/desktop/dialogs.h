// Boxes that ask and tell, and the dialogs for files, printers and fonts.
#pragma once
#include <QString>
class TCommonDialog;
class QWidget;

int ShowQuestion(const QString& text, int kind);  // answers mrYes, mrNo, mrOk or mrCancel
int ShowDialog(TCommonDialog&);
