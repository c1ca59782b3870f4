// The main window: the module's programs, found by typing, and the forms that are open.
#pragma once
#include "module/entry/exports.h"
#include "platform/ui/controls/container.h"
#include "platform/ui/controls/edit.h"
#include "platform/ui/form.h"
#include "platform/ui/controls/menu.h"
#include "platform/ui/grid/string_grid.h"
#include "platform/ui/controls/button.h"
#include "suite/shell/program_search.h"

class TMainForm : public TForm {
public:
    TMainForm(const TModuleExports& module, TBasisClass& session);
    void Create() override;
    bool CloseQuery() override;  // the program ends only when all its forms have agreed
    void OpenFormsChanged();     // the menu "Pencere" lists them
    void ProgramChanged(int module, int program);
    void CloseProgram();          // the form in use
    void ShowCompany();           // in the title, too
    void Search();                // comes to the front, ready for typing
    void ShowWindow(int number);  // of the menu "Pencere", from 1; 0 is this one
    TNotifyEvent OnChangeCompany;

    Own<TMainMenu> AnaMenu{this, "AnaMenu"};
    Ctl<TPanel> Ust{this, "Ust", {.align = alTop}};
    Ctl<TEdit> Ara{Ust, "Ara", {.text = "Program &ara", .chars = 40, .change = ON(AraChange)}};
    Ctl<TLabel> Sirket{Ust, "Sirket", {.at = {0, 0, 360, 0}, .align = alRight}};               // whose books these are
    Ctl<TButton> Bildirimler{Ust, "Bildirimler", {.at = {400, 0, 160, 0}, .align = alRight}};  // a neighbour runs it
    Ctl<TStringGrid> Programlar{this, "Programlar", {.align = alClient, .dblclick = ON(ProgramAc)}};
    // what was left half done, or waits for the user; not there when there is nothing
    Ctl<TGroupBox> Kalan{this, "Kalan", {.text = "Yarım &kalanlar ve onayınızı bekleyenler", .align = alBottom}};
    Ctl<TStringGrid> Kalanlar{Kalan, "Kalanlar", {.align = alClient, .dblclick = ON(KalanAc)}};
    Ctl<TStatusBar> Durum{this, "Durum", {.align = alBottom}};
protected:
    void DoShow() override;
    void DoHide() override;
    void Activate() override;
    bool DialogKey(uint16_t key, unsigned shift) override;
private:
    void AraChange(TComponent*);  // shows what fits the letters typed
    void ProgramAc(TComponent*);  // opens the chosen one
    void ShowLeftWork();
    void KalanAc(TComponent*);
    void ProgramMenuClick(TComponent* item);
    void Open(const TProgramInfo& program);
    void ProgramLook(int col, int row, TCellLook& look);
    void ListResize(TComponent* sender);
    void KalanLook(int col, int, TCellLook& look) { look.alignment = col == 3 ? taRightJustify : taLeftJustify; }
    void PencereClick(TComponent* item);
    void KapatClick(TComponent*) { CloseProgram(); }
    void SirketDegistirClick(TComponent*) { OnChangeCompany(this); }
    void CikisClick(TComponent*) { Close(); }

    const TModuleExports& module;
    const std::vector<TProgramInfo> programs;
    const QHash<QString, QString> subjects;  // by number: the part of its menu that a program stands in
    const TProgramSearch search;
    std::vector<TFoundProgram> shown;  // by row
    std::vector<TLeftWork> left;       // by row
    QStringList recent;                // "1/7": what this user opened last comes first
    TRef<TForm> from;                  // F4 was pressed there; what is opened next leads back to it
    TMenuItem* windows = nullptr;
    size_t arrangements = 0;  // items of the menu before the windows
};
