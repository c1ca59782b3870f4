/*
 * Writes the content of a form as plain text that can be compared line by line. Collect gathers
 * the named controls, Shown gives the value of each, and RowsOf adds the cells of a grid. FormDump
 * sorts and joins these without changing the form. CreateTestFileIfRequested saves the result in a
 * folder for the program version, but only when the command line asks for it.
 */
#include "module/ui/tools/screen_dump.h"
#include "module/core/messages/catalogue.h"
#include "module/core/modules/version.h"
#include "module/core/text/text.h"
#include "module/ui/framework/small_windows.h"
#include "module/ui/framework/text_files.h"
#include "platform/system/paths.h"
#include "platform/system/registry.h"
#include "platform/ui/controls/date.h"
#include "platform/ui/form.h"
#include "platform/ui/grid/grid_control.h"
#include "platform/ui/controls/list.h"
#include "platform/ui/grid/string_grid.h"
#include <QDir>

// Gives one text for each row with its cells parted by tabs, and an empty list for a control that
// is neither kind of grid.
static QStringList RowsOf(const TWinControl& control)
{
    QStringList rows;
    const auto keep = [&](const QStringList& cells) {
        // Rows with nothing but blanks are dropped, so empty grid lines make no difference between
        // two dumps.
        if (!cells.join(QString()).trimmed().isEmpty())
            rows += cells.join('\t');
    };
    if (const auto* grid = dynamic_cast<const TStringGrid*>(&control)) {
        for (int row = 0; row < grid->RowCount(); row++) {
            QStringList cells;
            for (int col = 0; col < grid->ColCount(); col++)
                cells += grid->Cells(col, row);
            keep(cells);
        }
    } else if (const auto* view = dynamic_cast<const TGridControl*>(&control)) {
        for (const int record : view->View().Records()) {
            QStringList cells;
            for (int col = 0; col < view->View().ColCount(); col++)
                cells += view->View().Text(record, view->View().Cols(col));
            keep(cells);
        }
    }
    return rows;
}

// What the user sees in it; nothing for a control that only holds others.
static std::optional<QString> Shown(const TWinControl& control)
{
    // A radio group is excluded here so that it reaches the branch below that gives its chosen
    // item. An empty text still makes a line, unlike nullopt, which leaves the control out.
    if (dynamic_cast<const TGroupBox*>(&control) && !dynamic_cast<const TRadioGroup*>(&control))
        return control.Caption();
    if (dynamic_cast<const TTabSheet*>(&control) || dynamic_cast<const TButton*>(&control))
        return control.Caption();
    if (const auto* box = dynamic_cast<const TCheckBox*>(&control))
        return box->Checked() ? "True" : "False";
    if (const auto* button = dynamic_cast<const TRadioButton*>(&control))
        return button->Checked() ? "True" : "False";
    // An index outside the list, such as -1 for no choice, gives an empty text.
    const auto chosen = [](const TStrings& items, int place) {
        return place >= 0 && place < items.Count() ? items[place] : QString();
    };
    if (const auto* group = dynamic_cast<const TRadioGroup*>(&control))
        return chosen(group->Items, group->ItemIndex());
    if (const auto* list = dynamic_cast<const TListBox*>(&control))
        return chosen(list->Items, list->ItemIndex());
    if (dynamic_cast<const TTextControl*>(&control) || dynamic_cast<const TDateTimePicker*>(&control))
        return control.Text();
    if (dynamic_cast<const TCustomGrid*>(&control))
        return "Grid Data";
    return std::nullopt;
}

static void Collect(const TWinControl& parent, std::vector<const TWinControl*>& controls)
{
    // A control without a name is skipped together with all that it holds, because the descent is
    // inside the same condition.
    for (const TWinControl* child : parent.TabList())
        if (!child->Name().isEmpty()) {
            controls.push_back(child);
            Collect(*child, controls);
        }
}

QString FormDump(const TForm& form)
{
    std::vector<const TWinControl*> controls;
    Collect(form, controls);
    // The sort is stable, so controls of one class keep the order in which Collect met them.
    std::ranges::stable_sort(controls, {}, [](const TWinControl* control) { return control->ClassName().toUpper(); });
    const auto line = [](const QString& className, const QString& name, const QString& value) {
        return className.leftJustified(30) + '\t' + name.leftJustified(30) + '\t'
            + (value.isEmpty() ? QString("Empty") : value);
    };
    QStringList lines{line("Class Adı", "Kontol Adı", "Deger"), QString(108, '-')};
    for (const TWinControl* control : controls)
        if (const auto value = Shown(*control)) {
            // The rows are written only for a control that Shown has a value for. A blank line
            // before and a rule after set them apart.
            const QStringList rows = RowsOf(*control);
            if (!rows.isEmpty())
                lines += QString();
            lines += line(control->ClassName(), control->Name(), *value);
            if (!rows.isEmpty())
                lines += rows + QStringList{QString(93, '-')};
        }
    return lines.join('\n');
}

void CreateTestFileIfRequested(TForm& form)
{
    if (!HasCommandLineSwitch("CREATETESTFILE"))
        return;
    // The dump is taken before the name is asked, so it shows the form as it was at the call. A
    // version like 1.2 would give the folder 1_2.
    const QString text = FormDump(form), folder = DataFolder() + "TestFiles/" + FormatVersion().replace('.', '_') + '/';
    const QString name =
        ShowInputBox({.caption = GetModuleMessageText(-9563), .initial = form.Caption()}).toString().trimmed();
    // An empty or blank name ends it before a folder is created.
    if (name.isEmpty())
        return;
    QDir().mkpath(folder);
    TStringsControler::SaveToFile(text, folder + ReplaceFileNameChars(name) + ".txt", {.direct = true});
}
