/*
 * Builds the common menu of a grid from one fixed table and carries out the export to a file. The
 * functions a grid can offer are kept in a component that the grid owns, and each menu item finds
 * its function through its Tag, the index in the table. The check marks are read from the grid
 * again before the menu opens. An export settles the right first, then lets the caller write a
 * temporary file, and at last hands it to the host.
 */
#include "module/ui/grids/grid_menu.h"
#include "module/core/messages/catalogue.h"
#include "module/core/rights/program_rights.h"
#include "module/core/session/session.h"
#include "module/core/text/text.h"
#include "platform/system/error_log.h"
#include "platform/system/paths.h"
#include "platform/system/registry.h"
#include "platform/ui/control.h"
#include "platform/ui/questions.h"
#include "platform/ui/screen.h"
#include <QDir>

namespace {
// Keeps the commands as long as the grid lives; the items call it with themselves as sender.
class TGridMenuActions : public TComponent {
public:
    TGridMenuActions(TComponent* owner, TGridCommands c) : TComponent(owner), commands(std::move(c)) {}
    // Only items with a function get this handler, and an item is made only if its function is
    // set, so the call here never meets an empty one.
    void Run(TComponent* item) { (commands.*Commands[item->Tag].run)(); }

    struct TCommand {
        int message;
        const char* name;
        std::function<void()> TGridCommands::*run;
        // Index of the submenu in the table, or -1 for the menu itself. A submenu must stand
        // before its items, since they are added to what the loop has already made.
        int parent;
    };
    static constexpr int Count = 16;
    static const TCommand Commands[Count];
    TGridCommands commands;
    TRef<TMenuItem> made[Count];
};
// The order matters: places 0, 2, 4 and 6 are used as numbers, for the two submenus and the two
// items with check marks. A row put in between shifts them and the parents.
const TGridMenuActions::TCommand TGridMenuActions::Commands[Count] = {{-1466, "mnInternalGonderItem", nullptr, -1},
    {-5420, "mnExcel", &TGridCommands::toExcel, 0}, {-5421, "mnInternalSetGrouping", &TGridCommands::group, -1},
    {-5650, "mnAutosizeColumns", &TGridCommands::fit, -1}, {-7246, "mnAutoFilterRow", &TGridCommands::filter, -1},
    {-6811, "mnPasteFromExcel", &TGridCommands::paste, -1}, {-5651, "mnInternalSetLayout", nullptr, -1},
    {-5652, "mnInternalSaveLayOut", &TGridCommands::saveLayout, 6},
    {-5653, "mnInternaldeleteLayOut", &TGridCommands::standardLayout, 6}, {-3851, "mnHtml", &TGridCommands::toHtml, 0},
    {-5647, "mnWord", &TGridCommands::toWord, 0}, {-5648, "mnCalculator", &TGridCommands::toCalc, 0},
    {-5649, "mnWriter", &TGridCommands::toWriter, 0}, {-2494, "mnChart", &TGridCommands::chart, 0},
    {-5646, "MiSendDevX", &TGridCommands::toSmartGrid, 0}, {-2367, "mnYazdir", &TGridCommands::print, -1}};
}

void AddGridMenu(TControl& grid, TGridCommands commands)
{
    TPopupMenu* menu = grid.PopupMenu();
    if (!menu) {
        menu = new TPopupMenu(&grid);
        grid.SetPopupMenu(menu);
    }
    auto* actions = new TGridMenuActions(&grid, std::move(commands));
    auto& made = actions->made;
    for (int i = 0; i < TGridMenuActions::Count; i++) {
        const auto& command = TGridMenuActions::Commands[i];
        // The two submenus have no function of their own: the first depends on toExcel, the other
        // on saveLayout. A grid with toHtml but without toExcel therefore shows neither.
        const bool offered = command.run ? bool(actions->commands.*command.run)
            : i == 0                     ? bool(actions->commands.toExcel)
                                         : bool(actions->commands.saveLayout);
        const QString caption = GetModuleMessageText(command.message);
        // When the menu already has the caption of a submenu, that submenu is not made, and its
        // items fall away with it.
        if (!offered || (command.parent >= 0 ? !made[command.parent] : menu->Find(caption) != nullptr))
            continue;
        auto* item = new TMenuItem(actions, command.name);
        item->Caption = caption;
        item->Tag = i;
        if (command.run)
            item->OnClick = Method(actions, &TGridMenuActions::Run);
        if (command.parent >= 0)
            made[command.parent]->Add(item);
        else {
            // The line separates the form's own items from the common ones, and is added only in
            // front of the first submenu.
            if (!menu->Items().empty() && !i)
                menu->Add("-");
            menu->Add(item);
        }
        made[i] = TRef<TMenuItem>(item);
    }
    ShowGridMenuStates(grid);
}

void ShowGridMenuStates(TControl& grid)
{
    // The functions are found among the components of the grid, since no pointer to them is kept.
    // A grid whose menu was exchanged can own several sets, and each is renewed.
    for (int i = 0; i < grid.ComponentCount(); i++)
        if (auto* actions = dynamic_cast<TGridMenuActions*>(grid.Components(i)))
            for (const auto& [item, state] : {std::pair{2, &TGridCommands::grouped}, {4, &TGridCommands::filtered}})
                if (actions->made[item] && actions->commands.*state)
                    actions->made[item]->Checked = (actions->commands.*state)();
}

// Programs that test this one find the list by the program that showed it, apart for each form of account codes.
static void CopyForTests(const QString& file, const TBasisClass& session)
{
    const TMuhRec& accounts = session.Company().AccountRecord;
    // With 3 fixed levels, 5 levels and a Seviyeler[1] of 2, program 345 of module 12 writes
    // "3_5_2/0_12_345.xlsx".
    const QDir folder(QString("%1Automation_Exports/%2_%3_%4")
                          .arg(GetProgramDir())
                          .arg(accounts.FixedLevels)
                          .arg(accounts.LevelCount)
                          .arg(accounts.Seviyeler[1]));
    const QString copy = folder.filePath(QString("0_%1_%2.xlsx").arg(session.Module()).arg(session.Program()));
    folder.mkpath(".");
    // QFile::copy does not overwrite, so the earlier copy has to go first. A failure is only
    // logged and does not stop the export.
    QFile::remove(copy);
    if (!QFile::copy(file, copy))
        LogError("Automation_Exports", copy);
}

void SendToExcel(const std::function<void(const QString&)>& write, std::optional<bool> allowed, const char* type)
{
    const TBasisClass& session = NeededSession();
    // The right is looked up only if the caller has not decided already. A refusal ends here,
    // before a file is made.
    if (!allowed)
        allowed = HasExcelExportRight({session.Module(), session.Program()});
    if (!*allowed) {
        ShowMessageDialog(GetModuleMessageText(-7032), mkNotice);
        return;
    }
    const TBusyCursor busy;
    // The type becomes the extension of the file, and only "xlsx" files are copied for tests
    // below.
    const QString file = NewTempFile(QString("Liste.") + type);
    write(file);
    if (HasCommandLineSwitch("UIAUTOMATION") && file.endsWith(".xlsx"))
        CopyForTests(file, session);
    if (Host)
        Host->Deliver(file, "open");
}
