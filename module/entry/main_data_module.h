// The module's data module, one a session: the menu of programs, and what opens when one is chosen.
#pragma once
#include "module/entry/exports.h"
#include "module/ui/framework/data_module.h"
#include "module/ui/framework/module_menus.h"
#include "module/ui/framework/programs.h"

std::vector<const TProgramRow*> OfferedProgramRows();  // of the table, those that the user may open

class TFaturaMainForm : public TBasGFrmDM {
public:
    explicit TFaturaMainForm(TComponent* owner);
    static TFaturaMainForm& Of(TBasisClass& session);  // makes it at the first call
    static void End(TBasisClass& session);             // with all its forms
    bool Run(int module, int program);                 // false: there is no such program, and the user was told
    // for a link; false: there is no such program
    bool OpenWithValues(int module, int program, const QString& linkValues);
    QString ProgramList() const;   // "name=caption" lines of what is enabled and visible
    void SaveDesktopMenu() const;  // for desks that show the menu without the module
    bool CloseForms();             // false: one refused

    Own<TMainMenu> MainMenu{this, "MainMenu"};
    TModulMenuleri* const Menuler;
    TMenuItem* mnUserReports = nullptr;  // drafts that were added to the module; null without any
private:
    void AddUserReports(TMenuItem& reports);
    void UserReportClick(TComponent* item);
    void ProgramClick(TComponent* sender);
};
