#include "module/ui/framework/key_help.h"
#include "module/core/messages/catalogue.h"
#include "module/ui/controls/table_picker.h"

void ShowKeyHelp()
{
    ShowTablePicker({.columns = {{"KEY", "#-20010"}, {"DEED", "#-9522"}},
        .caption = "#-20006",
        .rows = {{"F1", Msg(-20020, "This list")}, {"F2", Msg(30017, "Any code of the company")},
            {"F4", Msg(-20021, "Find a program")}, {"F5", Msg(-20022, "Save, go to the next page")},
            {"F6", Msg(-20023, "Give up the changes")}, {"F7", Msg(-20024, "Delete")},
            {"F8", Msg(-20025, "New record")}, {"Enter, Tab", Msg(-20026, "Next field")},
            {"Esc", Msg(-20027, "Close the form")}, {"PgUp, PgDn", Msg(-20028, "Previous, next record")},
            {"Ctrl+Home, Ctrl+End", Msg(-20029, "First, last record")}, {"Ctrl+F2", Msg(-20030, "Picker of the field")},
            {"Ctrl+F6", Msg(-20031, "Next open program")}, {"Ctrl+G", Msg(-20032, "Go to the list")},
            {"Ctrl+B", Msg(30018, "Sub-codes of the customer in the field")},
            {"Ctrl+K", Msg(-20033, "Card of the code in the field")},
            {"Ctrl+→", Msg(-20034, "Last value of the field")}, {"Ctrl+T", Msg(-20035, "Working date")},
            {"Alt+1 … Alt+9", Msg(-20036, "Open windows")}, {"+", Msg(-20037, "Appends three zeros to a number")}}});
}
