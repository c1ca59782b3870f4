// The controls of the system side by side, for those who build forms and for the look of the renderer.
#pragma once
#include "module/ui/controls/edits.h"
#include "module/ui/framework/base_form.h"
#include "platform/ui/button.h"
#include "platform/ui/container.h"
#include "platform/ui/list.h"
#include "platform/ui/string_grid.h"

// Two pages, one with single fields and buttons and one with a list, above a shared status bar.
// The members build the form as they are declared, and each takes its parent as first argument, so
// a parent has to stand before its children.
class TBilesenlerFrm : public TFormChild {
public:
    explicit TBilesenlerFrm(TComponent* owner);
    Ctl<TPageControl> Sayfalar{this, "Sayfalar", {.align = alClient}};

    Ctl<TTabSheet> AlanTS{Sayfalar, "AlanTS", {.msg = -9010}};
    Ctl<TGroupBox> MetinGrp{AlanTS, "MetinGrp", {.msg = -9011}};
    Ctl<TEdit> Isim{MetinGrp, "Isim", {.label = -9012, .chars = 30, .max = 100}};
    Ctl<TKorEdit> Tutar{MetinGrp, "Tutar", {.label = 961, .chars = 15, .nds = ndstTutar}};
    // Made read-only by the constructor, to show a locked field beside the open ones.
    Ctl<TEdit> Salt{MetinGrp, "Salt", {.label = -9013, .chars = 15}};
    Ctl<TMemo> Not{MetinGrp, "Not", {.label = 731, .chars = 40}};
    Ctl<TGroupBox> SecimGrp{AlanTS, "SecimGrp", {.msg = -9014}};
    Ctl<TComboBox> Tip{SecimGrp, "Tip", {.label = -9015, .chars = 20}};
    Ctl<TCheckBox> Kdv{SecimGrp, "Kdv", {.msg = -9016}};
    Ctl<TButton> Sor{SecimGrp, "Sor", {.msg = -9017, .click = ON(SorClick)}};
    Ctl<TButton> Hata{SecimGrp, "Hata", {.msg = -9018, .click = ON(HataClick)}};

    Ctl<TTabSheet> ListeTS{Sayfalar, "ListeTS", {.msg = -9019}};
    Ctl<TStringGrid> Liste{ListeTS, "Liste", {.align = alClient}};
    // Belongs to the form and not to a page, so the answer that SorClick writes here stays visible
    // on both pages.
    Ctl<TStatusBar> Durum{this, "Durum", {.align = alBottom}};
private:
    void SorClick(TComponent*);
    void HataClick(TComponent*);
};
