// Where the controls of a form stand. Works on numbers alone, so that a layout is the same with and without a display.
#pragma once
#include "platform/ui/control.h"

// Width of a text in the interface font (Inter, 13 pixels); "&" marks count when the text has them.
int TextWidth(const QString& text, bool bold = false);
int FieldWidth(int characters);                         // of an edit that shows so many characters

// Places everything inside a container: given bounds and aligned controls first, the rest in rows. What lies deeper follows.
void LayOut(TWinControl& container);
struct TSize { int w = 0, h = 0; };
TSize WantedSize(TWinControl& container, TSize most);   // the smallest in which its rows stand without being cut

// The fixed row layout of field groups: label, field and picker button in the order of the list, which is the tab order too.
struct TLayoutItem {
    TControl* main = nullptr;                           // an item without one is skipped
    TControl* label = nullptr;
    TControl* trailing = nullptr;                       // its picker button
    bool labelAbove = false;                            // else beside it
    bool freeWhenHidden = true;                         // a hidden field is freed with its label and button
};
void ArrangeGroupControls(TWinControl* container, bool vertical, const std::vector<TLayoutItem>& items);
