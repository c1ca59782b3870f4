/*
 * Builds the gallery form from pages that register themselves through static objects before the
 * form is made. The form then creates one tab sheet for each registered page, in ascending place,
 * and OfferGallery puts the form on the program menu.
 */
#include "module/ui/gallery/gallery.h"
#include "module/core/messages/catalogue.h"
#include "module/ui/framework/programs.h"
#include <algorithm>

static std::vector<const TGalleryPage*>& Pages()
{
    // A static inside the function exists from its first use, so page objects in other source
    // files can register in any order of static initialization.
    static std::vector<const TGalleryPage*> pages;
    return pages;
}

TGalleryPage::TGalleryPage(int p, const char* n, int c, TMaker m) : place(p), name(n), caption(c), make(m)
{
    Pages().push_back(this);
}

TBilesenlerFrm::TBilesenlerFrm(TComponent* owner)
    : TFormChild(owner, "BilesenlerFrm", {.tag = -9001, .width = 900, .height = 600, .catalogue = 1})
{
    // This is a copy, so sorting does not disturb the registry.
    auto pages = Pages();
    std::sort(
        pages.begin(), pages.end(), [](const TGalleryPage* a, const TGalleryPage* b) { return a->place < b->place; });
    for (const TGalleryPage* page : pages)
        SetupControl(page->make(this, page->name), Sayfalar, {.msg = page->caption}, nullptr);
    pnlParamSearch->SetHeight(30);
    Tell(GetModuleMessageText(-9001));
}

void OfferGallery()
{
    static const TPrograms gallery(
        999, {{1, 990, "Islemler_Mi", "Bilesenler__1__990", -9001, OpenProgram<TBilesenlerFrm>}});
}
