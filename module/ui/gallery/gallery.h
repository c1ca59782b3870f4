// The controls of the system side by side, for those who build forms and for the look of the renderer.
//
// One file a page, which puts itself there:
//     class TAlanTS : public TGallerySheet { ... declared controls ... };
//     static const TGalleryPage page(10, "AlanTS", -9010, NewSheet<TAlanTS>);
#pragma once
#include "module/ui/framework/base_form.h"
#include "platform/ui/controls/container.h"

class TBilesenlerFrm : public TFormChild {
public:
    explicit TBilesenlerFrm(TComponent* owner);
    void Tell(const QString& text) { Durum->SetPanel(0, text); }

    Ctl<TPanel> pnlParamSearch{this, "pnlParamSearch", {.align = alTop}};  // finds a control by its caption
    Ctl<TPageControl> Sayfalar{this, "Sayfalar", {.align = alClient}};
    Ctl<TStatusBar> Durum{this, "Durum", {.align = alBottom}};
};

void OfferGallery();  // as program 1/990 in the menu of this process; users do not have it

class TGallerySheet : public TTabSheet {  // owns its controls: FindComponent("AlanTS.Isim")
public:
    using TTabSheet::TTabSheet;
    bool OwnsParts() const override { return true; }
protected:
    void Tell(const QString& text) { static_cast<TBilesenlerFrm*>(Form())->Tell(text); }  // in the status line
};

struct TGalleryPage {
    using TMaker = TTabSheet* (*)(TComponent* owner, const char* name);
    TGalleryPage(int place, const char* name, int caption, TMaker make);  // pages stand in the order of their places
    int place;
    const char* name;
    int caption;
    TMaker make;
};
template <class T> TTabSheet* NewSheet(TComponent* owner, const char* name) { return new T(owner, name); }
