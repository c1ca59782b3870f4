// Pickers of warehouses; those that the header names for all lines; the warehouse of another branch that ships a line.
#include "module/core/session/session.h"
#include "module/core/sql/literals.h"
#include "module/invoice/document/form_helpers.h"
#include "module/invoice/document/links/after_save.h"
#include "module/invoice/document/stage.h"
#include "module/invoice/form/editor/code_fields.h"
#include "module/invoice/form/lines/line_editor.h"
#include "platform/ui/chosen_field.h"

TDepotFields::TDepotFields(TGnlFatFrm& entry) : TEditorFields(entry)
{
    using Self = TDepotFields;
    form.TOPLUDEPOKODU->OnExit = Method(this, &Self::TOPLUDEPOKODUExit);
    form.TopluGDepo->OnExit = Method(this, &Self::TopluGDepoExit);
    form.edtsevksubedepo->OnExit = Method(this, &Self::edtsevksubedepoExit);
    Picker("DepoKodRehBtn").OnClick = Method(this, &Self::DepoKodRehBtnClick);
    Picker("GDKodRehBtn").OnClick = Method(this, &Self::GDKodRehBtnClick);
    Picker("topludeporehbtn").OnClick = Method(this, &Self::topludeporehbtnClick);
    Picker("TopluGDepoRehbtn").OnClick = Method(this, &Self::TopluGDepoRehbtnClick);
    Picker("edtsevksubeDeporeh").OnClick = Method(this, &Self::edtsevksubeDeporehClick);
}

// ---- Pickers

static TPickerRequest DepotsOf(int branch, bool lockedToo = false)
{
    TTableCondition offered{Sql("SUBE_KODU = %1", branch), {}};
    if (!lockedToo)
        offered.And("(DEPO_KILITLE <> 'E' Or DEPO_KILITLE Is Null)");
    return {"STOKDP", {{"DEPO_KODU", "#508"}, {"DEPO_ISMI", "#9243"}}, offered, {}, "#9244"};
}

static void PickDepot(TWinControl* field, const TPickerRequest& request)
{
    if (const auto chosen = ShowTablePicker(request); chosen && field->Enabled()) {
        Put(field, chosen->Key());
        FocusAndSelect(field, true);
    }
}

// That of a new transfer stands only in its list.
int TDepotFields::ReceivingBranch() const
{
    if (AltFat != afDepo)
        return NeededSession().Branch();
    const int chosen = ChoiceOf(form.GidDepo);
    return !IsStored(*GnlFat) && chosen >= 0 ? form.GidDepoSubeleri[size_t(chosen)] : GnlFat->Ust.GirisCikisKod.Giris;
}

void TDepotFields::DepoKodRehBtnClick(TComponent*)
{
    const int branch = IsTicked(form.Farklisube) ? row.Integer("SUBE_KODU") : NeededSession().Branch();
    PickInto(form.DepoKod, "DEPO_KODU", DepotsOf(branch, true));
}

void TDepotFields::GDKodRehBtnClick(TComponent*) { PickInto(form.GDKod, "I_YEDEK8", DepotsOf(ReceivingBranch())); }
void TDepotFields::topludeporehbtnClick(TComponent*)
{
    PickDepot(form.TOPLUDEPOKODU, DepotsOf(NeededSession().Branch()));
}

void TDepotFields::TopluGDepoRehbtnClick(TComponent*)
{
    const int branch = ReceivingBranch();
    PickDepot(
        form.TopluGDepo, DepotsOf(form.BranchUsesLocalDepots(form.Query2, branch) ? branch : NeededSession().Branch()));
}

// ---- Warehouses of all lines

void TDepotFields::CheckBulkDepot(TEdit* field, const TEdit* other, int branch)
{
    const QString typed = TextOf(field);
    if (typed.isEmpty() || typed == "0")
        return;
    if (typed == TextOf(other))
        form.RefuseField(field, 1704);
    else if (!GnlFat->FGnlKalemler.GetLocalDepo(
                 *form.Query2, typed.toShort(), int16_t(branch), branch != NeededSession().Branch(), false, false))
        form.RefuseField(field, 1703);
}

void TDepotFields::TOPLUDEPOKODUExit(TComponent*)
{
    CheckBulkDepot(form.TOPLUDEPOKODU, form.TopluGDepo, NeededSession().Branch());
}
void TDepotFields::TopluGDepoExit(TComponent*)
{
    CheckBulkDepot(form.TopluGDepo, form.TOPLUDEPOKODU, ReceivingBranch());
}

// ---- Shipment from another branch

void TDepotFields::edtsevksubedepoExit(TComponent*)
{
    if (!HasLine())
        return;
    const int depot = TextOf(form.edtsevksubedepo).toInt();
    const double needed = row.Number("STHAR_GCMIK") + row.Number("STHAR_MALFISK") + row.Number("EXPORTMIK");
    if (!SipSevkYetkiBakiyeYeterli(NeededSession().Branch(), depot, row.Text("STOK_KODU"), needed, row.Text("YAPKOD")))
        return form.RefuseField(form.edtsevksubedepo, 5548);
    TGnlKalemDetay& detail = form.FGnlKalem.KalemDetay;
    detail.SevkSubeDepo = depot;
    if (!depot) {
        Tick(form.chkMusSevk, false);
        detail.MusteriyeSevk = 'H';
    }
    const bool opens = depot && !form.chkMusSevk->Enabled() && form.ControlOrderCheck(form.edtsevksubedepo);
    ApplyControlRight(form.chkMusSevk, depot != 0, &form.NFDList);
    if (opens)  // the cursor was on its way past it
        FocusAndSelect(ChosenOr(form.chkMusSevk), false);
}

void TDepotFields::edtsevksubeDeporehClick(TComponent*)
{
    TTableCondition offered{
        Sql("YETSUBE_KODU = %1 And STOK_KODU = ", NeededSession().Branch()) + "$1", {row.Text("STOK_KODU")}};
    if (NeededSession().Company().EsnekYap && form.FGnlKalem.Yapilandir == 'E')
        offered.And(Sql("YAPKOD = %1", row.Text("YAPKOD")));
    PickDepot(form.edtsevksubedepo,
        {"SIPSEVKYETKIREH",
            {{"DEPO_KODU", "#508"}, {"DEPO_ISMI", "#9243"}, {"SUBE_KODU", "#1111"}, {"BAKIYE", "#416", true}}, offered,
            {}, "#9244"});
}
