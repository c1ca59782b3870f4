// The menu of a form's window: what every form offers beside its own menus. Tools of libraries that are not installed
// stay away.
#pragma once
#include "platform/ui/controls/menu.h"
class TBasisKorForm;

struct TFormTool {  // what a higher layer offers on the forms that it serves
    int message;
    bool (*offered)(TBasisKorForm& form);
    void (*run)(TBasisKorForm& form);
};
bool AddFormTool(const TFormTool& tool);  // when the program starts

class TPencereMenu : public TPopupMenu {
public:
    explicit TPencereMenu(TBasisKorForm& form);
    // of a script; the item that was clicked knows its place by Tag
    void BuildCustomMenu(const QStringList& items, const TNotifyEvent& click);
    void RemoveCustomMenu();
private:
    TMenuItem* Entry(const char* name, int message, void (TPencereMenu::*click)(TComponent*));
    void States(TComponent*);
    void GezginClick(TComponent*);
    void ToolClick(TComponent* item);
    void OrtakIslemTipiClick(TComponent*);
    void DovizRehberiClick(TComponent*);
    void EtiketClick(TComponent*);
    void BaglantiClick(TComponent*);
    void DuzenClick(TComponent*);
    void LibraryClick(TComponent* item);
    void FormToolClick(TComponent* item);
    TBasisKorForm& form;
    std::vector<TMenuItem*> tools, formTools;
    TMenuItem *gezgin, *ortakIslemTipi, *baglanti, *duzen, *custom = nullptr;
};
