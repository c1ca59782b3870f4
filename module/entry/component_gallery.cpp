/*
 * Fills a form of sample controls with fixed texts and made-up rows, without reading a table. The
 * constructor prepares the fields, the list and the status bar; afterwards the two buttons show a
 * question, whose answer lands in the status bar, and a raised warning.
 */
#include "module/entry/component_gallery.h"
#include "module/core/messages/catalogue.h"
#include "platform/base/errors.h"

TBilesenlerFrm::TBilesenlerFrm(TComponent* owner) : TFormChild(owner, "BilesenlerFrm", {.tag = -9001, .width = 760, .height = 520, .catalogue = 1})
{
    Salt->SetText("120.001");
    Salt->SetReadOnly(true);
    for (const int item : {538, 539, 541})
        Tip->Items.Add(GetModuleMessageText(item, 1));
    Tip->SetItemIndex(0);

    constexpr int lines = 200;
    Liste->SetColCount(4);
    // One row more than the data, because row 0 carries the titles.
    Liste->SetRowCount(lines + 1);
    const int titles[] = {500, 1575, 501};
    for (int col = 1; col <= 3; col++) {
        Liste->SetCells(col, 0, GetModuleMessageText(titles[col - 1], 1));
        Liste->SetColWidths(col, col == 2 ? 260 : 110);
    }
    // Row 7, for example, reads 7, STK0007, the screw and 35.
    for (int row = 1; row <= lines; row++)
        Liste->SetRows(row, {QString::number(row), QString("STK%1").arg(row, 4, 10, QChar('0')), row % 2 ? "Çelik vida 4x40" : "Ölçü şeridi", QString::number(row * 5)});
    Durum->SetPanel(0, GetModuleMessageText(-9001));
}

void TBilesenlerFrm::SorClick(TComponent*)
{
    const int answer = ShowMessageDialog(GetModuleMessageText(-9020), mkYesNo);
    Durum->SetPanel(0, GetModuleMessageText(answer == mrYes ? -9021 : -9022));
}

void TBilesenlerFrm::HataClick(TComponent*) { RaiseWarning(GetModuleMessageText(-9023)); }
