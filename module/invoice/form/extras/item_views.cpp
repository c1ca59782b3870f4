/*
 * Shows the lines by assortment on a page of their own instead of the usual list.
 * RefreshPerspectiveView decides from wanted whether the preview is due, builds the page when it
 * is first needed and draws it anew from the document; ShowAssortments sets wanted from the menu.
 * Editing and deleting in the preview go back through the form's own methods, so the editor and
 * its checks stay in charge.
 */
#include "module/invoice/form/extras/item_views.h"
#include "module/invoice/dialogs/views/line_preview.h"
#include "module/invoice/document/form_helpers.h"
#include "module/invoice/form/conditions/gifts.h"
#include "module/invoice/form/lines/line_editor.h"
#include "module/invoice/form/menus/form_menus.h"
#include "platform/ui/loss_question.h"

void TItemViews::MakePage()
{
    tsPvKod2 = new TTabSheet(&form, "tsPvKod2");
    tsPvKod2->SetParent(form.PageControl1);
    // The tab stays hidden; the page is reached through SetActivePage.
    tsPvKod2->SetTabVisible(false);
    fFRM = new TFrameKalemGoster(&form, "FrameKalemGoster_1");
    fFRM->SetParent(tsPvKod2);
    fFRM->SetAlign(alClient);
    fFRM->nwbKalemler->TabStop = true;  // as the list is: until a stock is named, Enter has no other place to go
    fFRM->OnEditLine = Method(this, &TItemViews::EditLine);
    fFRM->OnDeleteLines = Method(this, &TItemViews::KalemSilExt);
}

void TItemViews::ShowAssortments(bool on)
{
    // Once set here, the company's setting is no longer asked. When switched off, the refresh
    // below returns early and the list stays in front.
    wanted = on;
    if (!on)
        form.PageControl1->SetActivePage(form.tsItems);
    RefreshPerspectiveView();
}

void TItemViews::RefreshPerspectiveView()
{
    if (!wanted)
        wanted = HasAssortmentView() && AssortmentViewType() == vtAssort2;
    // With form.Grid present the preview is not drawn, though wanted keeps its value.
    if (!*wanted || form.Grid)
        return;
    if (!fFRM)
        MakePage();
    form.PageControl1->SetActivePage(tsPvKod2);
    fFRM->DrawViewCollectionTable(*GnlFat, form.KalemListesi, AssortmentViewType());
}

void TItemViews::EditLine(int index)
{
    // The line in the editor must be left before another is loaded over it.
    if (form.LeaveLine() && form.KalemGetir(index, false))
        FocusAndSelect(form.Kod, true);
}

// No line goes unless all may. One that is part of a set takes the others of the set with it.
void TItemViews::KalemSilExt(const std::vector<int>& places)
{
    // places must not be empty: its first entry is loaded before the rest is checked.
    TGnlKalemler& lines = GnlFat->FGnlKalemler;
    if (form.Kod->ReadOnly() || !form.LeaveLine() || !form.KalemGetir(places[0], true))
        return;
    std::vector<const TGnlKalem*> going;
    for (const int place : places) {
        if (!form.MayDeleteLine(place))
            return;
        going.push_back(lines.GetKalem(place));
    }
    const bool whole = form.AreAllOfDocument(going);
    const QString question =
        whole ? line_editor::Message(9120) : "Üzerinde bulunduğunuz satır silinecektir!\r\nEmin misiniz?";
    if (ShowMessageDialog(question, mkYesNoLoss) != mrYes)
        return;
    // A deletion may close the form, which empties this reference. Each place is looked up again
    // just before its deletion, and a line that has already gone with its set is skipped.
    const TRef<TGnlFatFrm> open = &form;
    for (const TGnlKalem* line : going)
        if (const int index = open ? lines.KalemIndex(line) : -1; index >= 0 && form.Gifts->DeleteWithGifts(index))
            return;
}

// clang-format off
static const TFormCommands itemViewCommands{TMenuOf::LineList, {
    {.name = "mnlItemView", .text = "&Standart görünüm", .shown = WHEN(d.form.ItemViews->ShowsAssortments()),
        .action = [](TMenuContext& d) { d.form.ItemViews->ShowAssortments(false); }},
    {.name = "mnlItemAsortiView", .text = "&Asorti Görünümü",
        .shown = WHEN(HasAssortmentView() && !d.form.Grid && !d.form.ItemViews->ShowsAssortments()),
        .action = [](TMenuContext& d) { d.form.ItemViews->ShowAssortments(true); }},
}};
// clang-format on
