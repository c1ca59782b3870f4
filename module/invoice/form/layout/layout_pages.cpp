// What each document kind shows: pages, captions, and the rows of the field groups.
#include "module/core/diagnostics/profiler.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/shared_params.h"
#include "module/invoice/document/form_helpers.h"
#include "module/invoice/document/module_settings.h"
#include "module/invoice/document/numbers/number_series.h"
#include "module/invoice/form/entry_form.h"
#include "module/invoice/form/grid/line_grid.h"
#include "module/invoice/form/header/document_choice.h"
#include "module/invoice/form/header_access.h"
#include "module/invoice/form/kind_groups.h"
#include "module/invoice/form/lines/line_editor.h"
#include "module/invoice/form/sources/order_tab.h"
#include "module/invoice/form/totals/due_tab.h"
#include "module/invoice/form/totals/totals_tab.h"
#include "module/invoice/params/param_record.h"
#include "platform/ui/layout/layout.h"

// Prepares the form for a document kind: which pages have a tab, which captions and fields appear,
// and where the controls of each group stand. EkranDuzenle runs the steps in a fixed order, with
// visibility and rights set before ApplyFormLayout arranges the groups. RowsOf pairs each input
// with its label and picker button to make the rows for ArrangeGroupControls. The line group is
// handled apart: an existing Grid places the editor itself, otherwise ArrangeVariant sets out the
// variant frame before the group is arranged.
static const TSpecialParam transfersWithoutConditions{
    "FATURA", "DATKOSULGOSTERME", 43631, "Transfers have no page of conditions."};

void TGnlFatFrm::EkranDuzenle()
{
    const TProfiled section("TGnlFatFrm.EkranDuzenle");
    const bool conditions = GnlPrm->Kosul_Uygula == 'E'
        && (TradeKinds.contains(AltFat) || TransferKinds.contains(AltFat))
        && !(TransferKinds.contains(AltFat) && transfersWithoutConditions.IsOn());
    // A user who may only view gets no page of conditions. The next line makes KalemTS the exact
    // opposite of this tab, so that user sees the lines at once.
    KosulTS->SetTabVisible(conditions && !IsViewOnlyUser());
    KalemTS->SetTabVisible(!KosulTS->TabVisible());  // with conditions it appears once the header has been left
    Siparisler->PrepareOrderPage();
    KayitTS->SetTabVisible(false);         // from the first line on
    IrsFatlastirTS->SetTabVisible(false);  // a button of the totals opens it
    VadelereBolTS->SetTabVisible(false);   // the confirmation of the totals opens it

    FormBasliginiAyarla();
    SetKindCaptions();
    if (ChargesCommunicationTax.IsOn())  // the special communication tax takes the place of the ÖTV
        SetLabel(Toplamlar->OtvTut, FormText(1109, 13).left(3));
    ShowHeaderFields();
    ShowLineFields();
    Toplamlar->SetTotalsFieldRights(false);
    for (TControl* later : {Toplamlar->lblIstisnaKod.get(), Toplamlar->lblOKC.get(), Toplamlar->lblTicari.get(),
             Toplamlar->lblNakliyeTevkifati.get()})
        later->SetVisible(false);
    // This must follow ShowLineFields: the layout reads whether SBakiye was made visible there and
    // then hides it.
    ApplyFormLayout();
    Toplamlar->ShowTotalsFields();
    AssignHeaderDefaults(false);
    if (GnlPrm->FATURADA_SERI_VARMI == 'E') {
        QString next;
        GetDefaultSeri(AltFat, next);
        Choice->Propose(next);
    }
}

// Returns one row for each windowed child, in child order. The last member of a row is false for
// controls in kept, which hold their place even when hidden, and true for the others.
static std::vector<TLayoutItem> RowsOf(const TWinControl& group, const std::vector<const TControl*>& kept)
{
    QHash<const TControl*, TControl*> labels, pickers;
    // Labels and pickers are collected in a pass of their own because they may come before or
    // after their field among the children. A field without one gets null from value(), and if two
    // labels point to the same field the later one wins.
    for (TControl* part : group.Controls())
        if (auto* label = dynamic_cast<TLabel*>(part); label && label->FocusControl)
            labels[label->FocusControl] = label;
        else if (auto* picker = dynamic_cast<TRehberBtn*>(part); picker && picker->LUCustomEdit)
            pickers[picker->LUCustomEdit] = picker;
    std::vector<TLayoutItem> rows;
    for (TControl* part : group.Controls())
        if (part->AsWindow())
            rows.push_back(
                {part, labels.value(part), pickers.value(part), std::ranges::find(kept, part) == kept.end()});
    return rows;
}

void TGnlFatFrm::ApplyFormLayout()
{
    ArrangeGroupControls(_FaturaSabitGrp, true, RowsOf(*_FaturaSabitGrp, {Tipi, IthIhr_tipi}));
    ArrangeGroupControls(Siparisler->SipSecimGrp, false, RowsOf(*Siparisler->SipSecimGrp, {}));
    Vadeler->Taksitlisatisgrp->SetAnchors({akLeft, akTop, akRight});
    ArrangeGroupControls(Vadeler->Taksitlisatisgrp, false, RowsOf(*Vadeler->Taksitlisatisgrp, {}));
    // who may see it finds it in the status line
    const TControl* balance = SBakiye && SBakiye->Visible() ? SBakiye.get() : nullptr;
    // The balance pointer above has to be taken before this loop, since afterwards SBakiye is
    // hidden for everybody and its visibility no longer tells who may see it.
    for (TControl* inStatusLine : {TopMik.get(), SBakiye.get()})
        inStatusLine->SetVisible(false);
    _KalemDetGrp->SetAlign(alBottom);
    // A null balance matches no child, so SBakiye then counts as an ordinary hidden field.
    // Otherwise it is kept in spite of being hidden.
    ArrangeGroupControls(_KalemDetGrp, false, RowsOf(*_KalemDetGrp, {balance}));
    ArrangeLineGroup();
}

// The variant of a line, as its other fields: side by side, captions above. The assortment takes the same place.
void ArrangeVariant(TDBEsnekYap& frame, bool inCell)
{
    constexpr int height = 24;
    // Inside a grid cell there is no room for captions, gaps or the description, so these sizes
    // become 0 and the labels shrink to no height.
    const int caption = inCell ? 0 : 18, button = inCell ? 22 : 26, gap = inCell ? 0 : 10, code = inCell ? 84 : 120,
              description = inCell ? 0 : 180;
    int left = 0;
    // Both helpers place a control at left and move left past it, so the order of the calls below
    // is the order on screen.
    const auto tool = [&](TControl& part) {
        part.SetBounds(left, caption, button, height);
        left += button;
    };
    // Places the input, its label above and its picker directly to the right. The label spans the
    // input and one button, whether or not there is a picker.
    const auto field = [&](TWinControl& edit, int width) {
        edit.SetBounds(left, caption, width, height);
        left += width;
        for (TControl* part : frame.Controls())
            if (auto* label = dynamic_cast<TLabel*>(part); label && label->FocusControl == &edit)
                label->SetBounds(edit.Left(), 0, width + button, caption);
            else if (auto* picker = dynamic_cast<TRehberBtn*>(part); picker && picker->LUCustomEdit == &edit)
                tool(*picker);
        left += gap;
    };
    if (frame.IsAsorti) {
        tool(*frame.sbYapKodSec);
        tool(*frame.sbAsortiSec);
        left += gap;
    }
    const int entry = left;
    field(*frame.neAsortiKod, code);
    field(*frame.neAsortiAck, description);
    tool(*frame.sbAsortiComb);
    // Going back to entry puts the variant's fields on top of the assortment's, as the two share
    // one place. The frame's final width therefore comes from the variant's controls alone.
    left = entry;
    field(*frame.dbeYapKod, code);
    field(*frame.edYapKodAcik, description);
    tool(*frame.sbCombination);
    tool(*frame.sbYapKodDetay);
    tool(*frame.sbWizard);
    // If only the code has a picker and IsAsorti is off, the width outside a cell is 120 + 26 +
    // 10, then 180 + 10, then three buttons of 26: 424 in all, with a height of 42. In a cell it
    // is 84 + 22 + 66 = 172 by 24.
    frame.SetBounds(frame.Left(), frame.Top(), left, caption + height);
}

// Fields that the line engine reads and writes on every line stay when they are hidden.
void TGnlFatFrm::ArrangeLineGroup()
{
    // With a grid the editor is placed there, and neither the variant frame nor the group is
    // arranged here.
    if (Grid)
        return Grid->PlaceEditor();
    if (dbyapkod && dbyapkod->Visible())
        ArrangeVariant(*dbyapkod, false);
    ArrangeGroupControls(_KalemGrp, false,
        RowsOf(*_KalemGrp,
            {IadeFatNo, IadeFatTarih, IadeMlyt, DiibNo, aliciDIIBNo, TalepKont, IrsKont, SipKont, Miktar, DovFiyat,
                DovKur, Fiyat, dovOTVFiyat, OTVFiyat, dovtutar, Tutar}));
}
