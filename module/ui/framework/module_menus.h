// The module's menus beside those of its programs: tools, the record and the windows. They serve the form that was used
// last, which comes to the front first.
#pragma once
#include "module/ui/framework/form_record.h"
#include "platform/ui/controls/menu.h"
class TBasGFrmDM;

class TModulMenuleri : public TComponent {
public:
    TModulMenuleri(TBasGFrmDM& module, TMainMenu& menu);
    TMenuItem *const Araclar, *const Veritabani, *const Pencere, *const Yardim;
private:
    void NavEntry(TMenuItem& menu, TNavKind kind);
    void States(TComponent*);
    void AddFunctions();
    void FunctionClick(TComponent* item);  // Tag: place in the table
    void YardimClick(TComponent*);
    void TuslarClick(TComponent*);
    void HakkindaClick(TComponent*);
    void NavClick(TComponent* item);
    void CalismaTarihiClick(TComponent*);
    void OrtakIslemTipiClick(TComponent*);
    void BaglantiClick(TComponent*);
    void DoseClick(TComponent* item);  // Tag: TArrangement
    std::vector<TMenuItem*> records;   // Tag: TNavKind
    TMenuItem* baglanti;
    std::vector<TMenuItem*> functions;
};
