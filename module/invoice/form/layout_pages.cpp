// What each document kind shows: pages, captions, and the rows of the field groups.
#include "module/core/diagnostics/profiler.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/special_params.h"
#include "module/invoice/document/form_helpers.h"
#include "module/invoice/document/module_settings.h"
#include "module/invoice/document/number_series.h"
#include "module/invoice/form/entry_form.h"
#include "module/invoice/form/header_access.h"
#include "module/invoice/form/kind_groups.h"
#include "module/invoice/params/param_record.h"
#include "platform/ui/layout.h"

void TGnlFatFrm::EkranDuzenle()
{
    const TProfiled section("TGnlFatFrm.EkranDuzenle");
    const bool conditions = GnlPrm->Kosul_Uygula == 'E' && (TradeKinds.contains(AltFat) || TransferKinds.contains(AltFat))
                         && !(TransferKinds.contains(AltFat) && ReadSettingBool("FATURA", "DATKOSULGOSTERME"));
    KosulTS->SetTabVisible(conditions && !IsViewOnlyUser());
    KalemTS->SetTabVisible(!KosulTS->TabVisible());      // with conditions it appears once the header has been left
    PrepareOrderPage();
    UstTS->SetPopupMenu(GnlFatPopUp);
    GnlFatPopUp->OnPopup = Method(this, &TGnlFatFrm::GnlFatPopUpPopup);
    KayitTS->SetTabVisible(false);                       // from the first line on
    IrsFatlastirTS->SetTabVisible(false);                // a button of the totals opens it
    VadelereBolTS->SetTabVisible(false);                 // the confirmation of the totals opens it

    FormBasliginiAyarla();
    SetKindCaptions();
    ShowHeaderFields();
    ShowLineFields();
    SetTotalsFieldRights(false);
    for (TControl* later : {lblIstisnaKod.get(), lblOKC.get(), lblTicari.get(), lblNakliyeTevkifati.get()})
        later->SetVisible(false);
    ApplyFormLayout();
    ShowTotalsFields();
    AssignHeaderDefaults(false);
    if (GnlPrm->FATURADA_SERI_VARMI == 'E') {
        QString next;
        GetDefaultSeri(AltFat, next);
        Put(Numara, next);
    }
}

static std::vector<TLayoutItem> RowsOf(const TWinControl& group, const std::vector<const TControl*>& kept)
{
    QHash<const TControl*, TControl*> labels, pickers;
    for (TControl* part : group.Controls())
        if (auto* label = dynamic_cast<TLabel*>(part); label && label->FocusControl)
            labels[label->FocusControl] = label;
        else if (auto* picker = dynamic_cast<TRehberBtn*>(part); picker && picker->LUCustomEdit)
            pickers[picker->LUCustomEdit] = picker;
    std::vector<TLayoutItem> rows;
    for (TControl* part : group.Controls())
        if (part->AsWindow())
            rows.push_back({part, labels.value(part), pickers.value(part), std::ranges::find(kept, part) == kept.end()});
    return rows;
}

void TGnlFatFrm::ApplyFormLayout()
{
    ArrangeGroupControls(_FaturaSabitGrp, true, RowsOf(*_FaturaSabitGrp, {Tipi, IthIhr_tipi}));
    ArrangeGroupControls(SipSecimGrp, false, RowsOf(*SipSecimGrp, {}));
    const TControl* balance = SBakiye && SBakiye->Visible() ? SBakiye.get() : nullptr;      // who may see it finds it in the status line
    for (TControl* inStatusLine : {TopMik.get(), SBakiye.get()})
        inStatusLine->SetVisible(false);
    ArrangeGroupControls(_KalemDetGrp, false, RowsOf(*_KalemDetGrp, {balance}));
    ArrangeLineGroup();
}

// Fields that the line engine reads and writes on every line stay when they are hidden.
void TGnlFatFrm::ArrangeLineGroup()
{
    ArrangeGroupControls(_KalemGrp, false, RowsOf(*_KalemGrp,
        {IadeFatNo, IadeFatTarih, IadeMlyt, DiibNo, aliciDIIBNo, TalepKont, IrsKont, SipKont, Miktar, DovFiyat, DovKur, Fiyat, dovOTVFiyat, OTVFiyat, dovtutar, Tutar}));
}
