// What every grid offers in its menu: send to a spreadsheet, print, grouping, fitting widths, the filter row, saved
// layouts.
#pragma once
#include "platform/ui/controls/menu.h"
#include <functional>
#include <optional>
class TControl;

struct TGridCommands {  // what a grid can do; the missing ones are not offered
    std::function<void()> toExcel, group, fit, filter, paste, saveLayout, standardLayout, toHtml{}, chart{},
        toSmartGrid{}, toWord{}, toCalc{}, toWriter{}, print{};
    std::function<bool()> grouped{}, filtered{};  // the check marks of two of them
};
// Adds the items to the menu of the control, or gives it one. An item whose caption is there already is left out.
void AddGridMenu(TControl& grid, TGridCommands commands);
void ShowGridMenuStates(TControl& grid);  // each time before it opens

// Asks for the right to export, writes the file with the given function and hands it to the user.
// given: the right is known
void SendToExcel(
    const std::function<void(const QString& file)>& write, std::optional<bool> allowed = {}, const char* type = "xlsx");
