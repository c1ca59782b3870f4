// Clicks on the titles of the line list: the corner spreads the list over the page and back, a title seeks a text in
// its column.
#pragma once
#include "module/invoice/form/form_part.h"

class TLineListTitles : public TFormPart {
public:
    explicit TLineListTitles(TGnlFatFrm& entry);
private:
    void TitleClick(TComponent*, int col, int row);
    void Spread();
    void Dock(TComponent*);
};
