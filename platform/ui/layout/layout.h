// Where the controls of a form stand. Works on numbers alone, so that a layout is the same with and without a display.
//
// Bounds that a declaration or the program gave are kept, and follow their Anchors. Controls with an Align take the
// edges of their parent in child order, alClient last. All others stand in rows: label, field and picker button in
// declared order, in columns once the height is used up; group boxes side by side, unless anchored to the right too;
// grids and pages take the height that is left; buttons at the end go to the bottom.
#pragma once
#include "platform/ui/control.h"

// the smallest in which everything stands, within limits where that is possible
TSize WantedSize(TWinControl& container, TSize most);
void LayOut(TWinControl& container);  // places everything in it, at every depth

// Width of a text in the interface font (Inter, 13 pixels), without its access mark.
int TextWidth(const QString& text, bool bold = false);
int TextWidth(const QString& text, const TFont& font);
int TitleWidth(const QString& title);  // of a column that shows it whole; 0 without one
int FieldWidth(int characters);        // of an edit that shows so many digits

// The rows of a document form: fields with their labels and picker buttons, in the order of the list, which becomes the
// tab order.
struct TLayoutItem {
    TControl* main = nullptr;  // an item without one, or with a plain label, is skipped
    TControl* label = nullptr;
    TControl* trailing = nullptr;  // its picker button
    bool freeWhenHidden = true;    // a hidden field is freed with its label and button
};
// vertical: rows run down, else across
void ArrangeGroupControls(TWinControl* container, bool vertical, const std::vector<TLayoutItem>& items);

// Fields in columns, such as the amounts of a document: a row is its label, then its fields. A null leaves its column
// empty; rows and columns without a visible field take no room.
void ArrangeTable(TWinControl& container, const std::vector<std::vector<TControl*>>& rows);
