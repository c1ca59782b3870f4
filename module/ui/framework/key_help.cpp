/*
 * Opens the help library for the window in use and lists the common keys in a picker.
 * ShowHelpForActiveForm is hooked to the help key when the program loads, so no form has to call
 * it. The key list is plain text built on each call: a row describes a key but does not bind it.
 */
#include "module/ui/framework/key_help.h"
#include "module/core/messages/catalogue.h"
#include "module/ui/controls/table_picker.h"
#include "module/ui/framework/base_form.h"
#include "platform/base/errors.h"
#include "platform/system/suite_libraries.h"
#include "platform/ui/help_key.h"
#include "platform/ui/screen.h"
#include <QScopedValueRollback>

void ShowHelpForActiveForm()
try {
    // One flag for each thread: a second help key pressed while help is open returns at once. The
    // rollback below resets it however the block is left, also by an exception; otherwise help
    // would stay shut on that thread.
    static thread_local bool showing = false;  // help has no help
    if (!CurrentSession() || showing)
        return;
    const QScopedValueRollback open(showing, true);
    const auto show = GetModuleDLLProc<TShowKorvanHelp>("Yardim", "ShowKorvanHelp");
    if (!show)
        RaiseWarning(Msg(33760, "Help is not installed."));
    TForm* form = Screen().ActiveForm();
    // A form of another class, or no active form, gives a null cast and is reported as -1, -1.
    const auto* own = dynamic_cast<TBasisKorForm*>(form);
    show(form, own ? own->KorMdlNo : -1, own ? own->KorPrgNo : -1);
} catch (const std::runtime_error& error) {
    ShowMessageDialog(error.what(), mkError);
}

// Nothing reads the constant; its initialisation is what sets the hook.
[[maybe_unused]] static const bool helpKeyTaken = (OnHelpKey = ShowHelpForActiveForm);

void ShowKeyHelp()
{
    // The columns match the cells of a CommonKeys row by position, key first and deed second.
    ShowTablePicker({.columns = {{"KEY", "#-20010"}, {"DEED", "#-9522"}}, .caption = "#-20006", .rows = CommonKeys()});
}

std::vector<QStringList> CommonKeys()
{
    return {{"F1", Msg(33750, "Help")}, {"F2", Msg(30017, "Any code of the company")},
        {"F4", Msg(-20021, "Find a program")}, {"F5", Msg(-20022, "Save, go to the next page")},
        {"F6", Msg(-20023, "Give up the changes")}, {"F7", Msg(-20024, "Delete")}, {"F8", Msg(-20025, "New record")},
        {"Enter, Tab", Msg(-20026, "Next field")}, {"Ctrl+Tab", Msg(-20040, "Next page")},
        {"Esc", Msg(-20027, "Close the form")}, {"PgUp, PgDn", Msg(-20028, "Previous, next record")},
        {"Ctrl+Home, Ctrl+End", Msg(-20029, "First, last record")}, {"Ctrl+F2", Msg(-20030, "Picker of the field")},
        {"Alt+↓", Msg(-20045, "Calendar of a date")}, {"Ctrl+F6", Msg(-20031, "Next open program")},
        {"Ctrl+G", Msg(-20032, "Go to the list")}, {"Ctrl+B", Msg(30018, "Sub-codes of the customer in the field")},
        {"Ctrl+K", Msg(-20033, "Card of the code in the field")}, {"Ctrl+→", Msg(-20034, "Last value of the field")},
        {"Ctrl+P", Msg(-20038, "Print the document or the list")}, {"F9", Msg(-20039, "Send the e-document")},
        {"Ctrl+T", Msg(-20035, "Working date")}, {"Alt+1 … Alt+9", Msg(-20036, "Open windows")},
        {"+", Msg(-20037, "Appends three zeros to a number")}};
}
