// Pickers of warehouses; those that the header names for all lines; the warehouse of another branch that ships a line.
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/shared_params.h"
#include "module/core/sql/literals.h"
#include "module/invoice/document/error_list.h"
#include "module/invoice/document/form_helpers.h"
#include "module/invoice/document/links/after_save.h"
#include "module/invoice/document/stage.h"
#include "module/invoice/form/editor/code_fields.h"
#include "module/invoice/form/known_codes.h"
#include "module/invoice/form/lines/line_editor.h"
#include "module/invoice/form/lines/line_in_hand.h"
#include "module/invoice/form/totals/totals_tab.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/lines/stock_reads.h"
#include "platform/ui/chosen_field.h"

// The constructor uses each of the fields and pickers it names without a null test, so the form
// must have created them before this object is made. Farklisube and MuhRefKod are optional, by
// contrast, and are tested wherever they are used.
TDepotFields::TDepotFields(TGnlFatFrm& entry) : TEditorFields(entry)
{
    using Self = TDepotFields;
    form.DepoKod->OnEnter = Method(this, &Self::DepoKodEnter);
    form.DepoKod->OnExit = Method(this, &Self::DepoKodExit);
    form.DepoKod->OnChange = Method(this, &Self::DepoKodChange);
    form.GDKod->OnExit = Method(this, &Self::GDKodExit);
    form.TOPLUDEPOKODU->OnExit = Method(this, &Self::TOPLUDEPOKODUExit);
    form.TopluGDepo->OnExit = Method(this, &Self::TopluGDepoExit);
    form.edtsevksubedepo->OnExit = Method(this, &Self::edtsevksubedepoExit);
    Picker("DepoKodRehBtn").OnClick = Method(this, &Self::DepoKodRehBtnClick);
    Picker("GDKodRehBtn").OnClick = Method(this, &Self::GDKodRehBtnClick);
    Picker("topludeporehbtn").OnClick = Method(this, &Self::topludeporehbtnClick);
    Picker("TopluGDepoRehbtn").OnClick = Method(this, &Self::TopluGDepoRehbtnClick);
    Picker("edtsevksubeDeporeh").OnClick = Method(this, &Self::edtsevksubeDeporehClick);
}

// ---- Warehouse of a line

void TDepotFields::DepoKodChange(TComponent*)
{
    form.Toplamlar->Trace("Depo Change :Girilen Kod:" + form.DepoKod->Text() + "->");
}

// Goods leave the first warehouse that has some of them.
void TDepotFields::DepoKodEnter(TComponent*)
{
    form.Toplamlar->Trace("Depo kod Giriş:");
    // Only an untouched line gets a proposal: it must be new, come from no order (STHAR_SIPNUM)
    // and still carry the default FDep1, so that a warehouse somebody has chosen is not replaced.
    // With WarehouseRepeats on, only the first line of the document gets one.
    if ((AltFat != afSFat && AltFat != afSIrs) || !form.KalemQ->Active() || !row.IsNew()
        || GnlPrm->stok_lokal_depo == 'E' || GnlPrm->satis_depo_kodu == 'E' || row.Integer("DEPO_KODU") != form.FDep1
        || !row.Text("STHAR_SIPNUM").isEmpty() || (WarehouseRepeats.IsOn() && GnlFat->FGnlKalemler.KalemAdedi() > 0))
        return;
    // Available is what came in, less what went out, less STOK_DAGITIM: 10 in, 7 out and 3 there
    // leave 0, and that warehouse is passed over. The join with TBLSTOKDP keeps the search within
    // the branch of the session.
    QString sql = "Select B.DEPO_KODU From STOKPH B Inner Join TBLSTOKDP D On (D.SUBE_KODU = B.SUBE_KODU And "
                  "D.DEPO_KODU = B.DEPO_KODU) Where B.STOK_KODU = "
        + QuotedSQLStr(row.Text("STOK_KODU"))
        + " And B.TOP_GIRIS_MIK - B.TOP_CIKIS_MIK - B.STOK_DAGITIM > 0 And D.DEPO_KODU > 0 And D.SUBE_KODU = "
        + QString::number(NeededSession().Branch());
    // Where the company uses YAPKOD, stock is counted for each one separately. A line without one
    // needs Is Null, as an SQL comparison with = never matches Null.
    if (NeededSession().Company().EsnekYap)
        sql += row.Text("YAPKOD").isEmpty()
            ? QString(" And B.YAPKOD Is Null")
            : " And B.YAPKOD = " + QuotedSQLStr(row.Text("YAPKOD"));
    if (form.Query2->RecSQL(TXQuery::SQLWithNoLock(sql + " Order By B.DEPO_KODU"))) {
        row.Set("DEPO_KODU", form.Query2->Fields(0).AsInteger());
        form.DepoKod->SelectAll();
    }
}

// The steps depend on their order. GetLocalDepo leaves the row of the warehouse in Query2, from
// which its name and S_YEDEK1 are read, so nothing else may use Query2 in between. The balance
// comes last, for a warehouse that has passed both checks.
void TDepotFields::DepoKodExit(TComponent*)
{
    form.Toplamlar->Trace("Depo Çıkış focus control öncesi:");
    if (!form.KalemQ->Active() || !form.ControlOrderCheck(form.DepoKod))
        return;
    const int depot = row.Integer("DEPO_KODU");
    const bool otherBranch = form.Farklisube && form.Farklisube->Checked();
    // The range is tested before the number is narrowed to 16 bits. Without that, 65537 would
    // become 1 and pass as warehouse 1.
    if (!std::in_range<int16_t>(depot)
        || !GnlFat->FGnlKalemler.GetLocalDepo(*form.Query2, int16_t(depot),
            int16_t(form.Farklisube ? row.Integer("SUBE_KODU") : 0), otherBranch, false, false)) {
        FocusAndSelect(form.DepoKod, true);
        HataForm->Ekle(true, 0, 0, form.ImportDataFlag ? THataTip::htIkaz : THataTip::htAcik,
            Msg(1703, "There is no such warehouse."));
        return;
    }
    form.ShowLineNote(Msg(694, "Warehouse:") + ' ' + TEditedRow{*form.Query2}.Text("DEPO_ISMI"));
    form.Toplamlar->Trace(QString("Depo Çıkış focus control sonrası:Depo kod%1:").arg(depot));
    // Only a new line takes over the reference of its warehouse, and only if there is one; a
    // stored line keeps what it has. It has to be read here, because the check of serials below
    // hands Query2 to other reads.
    if (const QString reference = TEditedRow{*form.Query2}.Text("S_YEDEK1");
        row.IsNew() && form.MuhRefKod && !reference.isEmpty())
        row.Set("S_YEDEK1", reference);
    // A stored line with serials may move only between warehouses for which GetDepoCYedek1 gives
    // the same answer. Otherwise the row goes back to the warehouse in FGnlKalem, which is still
    // the earlier one at this point.
    if (!row.IsNew() && NeededSession().Company().SeriTakibi == 'E' && GnlFat->FSeriListe
        && depot != form.FGnlKalem.DEPO_KODU) {
        const bool ignored = GnlPrm->SeriDDepoda == 'H';
        // serials cannot follow
        if (GetDepoCYedek1(*form.Query2, depot, ignored)
            != GetDepoCYedek1(*form.Query2, form.FGnlKalem.DEPO_KODU, ignored)) {
            row.Set("DEPO_KODU", int(form.FGnlKalem.DEPO_KODU));
            FocusAndSelect(form.DepoKod, true);
            HataForm->Ekle(true, 0, 0, THataTip::htAcik, Msg(2130, "Serial numbers cannot follow into this"));
            return;
        }
    }
    ShowBalance(form, form.Line->Record(), depot);
}

// The receiving warehouse of the line, in I_YEDEK8, must differ from the one that the goods leave
// and must exist in the receiving branch. The comparison comes first, since it needs no query. The
// number in why is also that of the message, and 0 means accepted. A refused number stays in the
// field, selected, for the user to correct.
void TDepotFields::GDKodExit(TComponent*)
{
    if (!form.KalemQ->Active() || !form.ControlOrderCheck(form.GDKod))
        return;
    const int target = row.Integer("I_YEDEK8");
    int why = 0;
    if (target == row.Integer("DEPO_KODU"))
        why = 1797;
    else if (!GnlFat->FGnlKalemler.GetLocalDepo(
                 *form.Query2, int16_t(target), GnlFat->Ust.GirisCikisKod.Giris, AltFat == afDepo, false, false))
        why = 1798;
    if (!why)
        return;
    HataForm->Ekle(true, 0, 0, THataTip::htAcik, GetModuleMessageText(why, 1));
    FocusAndSelect(form.GDKod, true);
}

// ---- Pickers

static TPickerRequest DepotsOf(int branch, bool lockedToo = false)
{
    // A warehouse whose DEPO_KILITLE is Null counts as unlocked. The second half of the condition
    // is needed for that, as <> is not true for Null either.
    TTableCondition offered{Sql("SUBE_KODU = %1", branch), {}};
    if (!lockedToo)
        offered.And("(DEPO_KILITLE <> 'E' Or DEPO_KILITLE Is Null)");
    return {"STOKDP", {{"DEPO_KODU", "#508"}, {"DEPO_ISMI", "#9243"}}, offered, {}, "#9244"};
}

// For fields outside the row of the line; those of the line go through PickInto, which is given a
// column as well. Without a choice, or if the field is disabled, its text stays as it was.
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
    // GidDepoSubeleri runs parallel to the entries of GidDepo: the position chosen in the list is
    // the index of its branch, so both must be filled and sorted alike. A stored transfer, or a
    // list with nothing chosen, falls back to the branch in the header.
    const int chosen = ChoiceOf(form.GidDepo);
    return !IsStored(*GnlFat) && chosen >= 0 ? form.GidDepoSubeleri[size_t(chosen)] : GnlFat->Ust.GirisCikisKod.Giris;
}

void TDepotFields::DepoKodRehBtnClick(TComponent*)
{
    // The branch of the line counts only while the box for another branch is ticked. This is the
    // one picker here that asks for locked warehouses, too.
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
    // A receiving branch that keeps no local warehouses has none to offer, so those of the
    // session's branch are listed instead.
    PickDepot(form.TopluGDepo, DepotsOf(UsesLocalDepots(*form.Query2, branch) ? branch : NeededSession().Branch()));
}

// ---- Warehouses of all lines

void TDepotFields::CheckBulkDepot(TEdit* field, const TEdit* other, int branch)
{
    // Nothing typed, or 0, means that the header names no warehouse for all lines, and is accepted
    // without a look at the database.
    const QString typed = TextOf(field);
    if (typed.isEmpty() || typed == "0")
        return;
    // The other field is compared first, so that naming one warehouse as both source and target
    // gets its own message, 1704, even if that warehouse exists.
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
    // All three quantities of the line have to be covered: 10, 2 free and 0 for export ask for 12.
    // The check comes before anything is stored, so a refused warehouse never reaches KalemDetay.
    const double needed = row.Number("STHAR_GCMIK") + row.Number("STHAR_MALFISK") + row.Number("EXPORTMIK");
    if (!SipSevkYetkiBakiyeYeterli(NeededSession().Branch(), depot, row.Text("STOK_KODU"), needed, row.Text("YAPKOD")))
        return form.RefuseField(form.edtsevksubedepo, 5548);
    TGnlKalemDetay& detail = form.FGnlKalem.KalemDetay;
    detail.SevkSubeDepo = depot;
    // Without a shipping warehouse the choice in chkMusSevk has no meaning. The box and the record
    // are reset together, or the line would keep a setting that the form no longer shows.
    if (!depot) {
        Tick(form.chkMusSevk, false);
        detail.MusteriyeSevk = 'H';
    }
    // This must be worked out before ApplyControlRight, which may enable the box: afterwards
    // Enabled() could no longer tell that it had been closed until now.
    const bool opens = depot && !form.chkMusSevk->Enabled() && form.ControlOrderCheck(form.edtsevksubedepo);
    ApplyControlRight(form.chkMusSevk, depot != 0, &form.NFDList);
    if (opens)  // the cursor was on its way past it
        FocusAndSelect(ChosenOr(form.chkMusSevk), false);
}

void TDepotFields::edtsevksubeDeporehClick(TComponent*)
{
    // The branch of the session is matched with YETSUBE_KODU, not with the warehouse's own
    // SUBE_KODU, so warehouses of several branches can be listed; that is why SUBE_KODU is a
    // column of the picker. The stock code is passed as parameter $1.
    TTableCondition offered{
        Sql("YETSUBE_KODU = %1 And STOK_KODU = ", NeededSession().Branch()) + "$1", {row.Text("STOK_KODU")}};
    // The list is narrowed by YAPKOD only if both the company and the article of this line use it.
    if (NeededSession().Company().EsnekYap && form.FGnlKalem.Yapilandir == 'E')
        offered.And(Sql("YAPKOD = %1", row.Text("YAPKOD")));
    PickDepot(form.edtsevksubedepo,
        {"SIPSEVKYETKIREH",
            {{"DEPO_KODU", "#508"}, {"DEPO_ISMI", "#9243"}, {"SUBE_KODU", "#1111"}, {"BAKIYE", "#416", true}}, offered,
            {}, "#9244"});
}
