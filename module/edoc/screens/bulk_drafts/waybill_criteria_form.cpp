/*
 * Gathers the criteria for drafting e-waybills in bulk and opens the list of what they find. The
 * table kKinds ties each kind of waybill to its combo box line and to the filter of the number
 * picker, so the index in the combo box is the key to all of it. Given a document, the form fills
 * its fields from the header and closes once the list has been closed; without one it stays open
 * for another run. ChoicesChanged fits the options to the kind, and ReadWishes then copies the
 * controls into the batch parameters as they stand.
 */
#include "module/edoc/screens/bulk_drafts/waybill_criteria_form.h"
#include "module/core/messages/catalogue.h"
#include "module/core/settings/declared_params.h"
#include "module/core/sql/scope.h"
#include "module/edoc/engine/drafting_waybills/waybill_candidates.h"
#include "module/edoc/screens/bulk_drafts/waybill_list.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/document/links/document_screens.h"
#include "module/invoice/params/param_record.h"
#include "module/ui/framework/modal.h"

// The unique_ptr owns the form and releases it through TFreeDialog once ShowModal has returned.
// The entry answers true whatever the user did, so its result does not tell whether a draft was
// made.
static const TScreenEntry draftsOfOne{TDocScreen::EWaybillDrafts, [](const TScreenCall& call) {
                                          const std::unique_ptr<TTopluEirsaliyeOlusturmaForm, TFreeDialog> form(
                                              TBasisKorForm::DilCreate<TTopluEirsaliyeOlusturmaForm>(
                                                  {.module = 1, .program = 124}, call.owner, &call.document));
                                          form->ShowModal();
                                          return true;
                                      }};

// As the list offers them.
static constexpr struct {
    // A row's position is its index in the combo box: the constructor adds the items in this
    // order, and the readers index the table with ItemIndex.
    TEIrsFlag kind;
    int text;
    // The condition is joined with AND to the rest of the picker's restriction. Under FTIRSIP 3,
    // TIPI 6 with EXPORTTYPE 5 is eiIhracKayitli, TIPI 6 with EXPORTTYPE 2 is eiIhracat, and TIPI
    // 1 is eiIrs. Under FTIRSIP 8, YEDEK decides, and COALESCE lets a null count as blank for
    // eiDAT.
    const char *picker, *condition;
} kKinds[] = {
    {eiIrs, 4828, "FATREHBER", "FTIRSIP = '3' AND TIPI <> 6"},
    {eiIhracKayitli, 5064, "FATREHBER", "FTIRSIP = '3' AND TIPI = 6 AND EXPORTTYPE = 5"},
    {eiIhracat, 5065, "FATREHBER", "FTIRSIP = '3' AND TIPI = 6 AND EXPORTTYPE <> 5"},
    {eiDAT, 4829, "FATREHBER", "FTIRSIP = '8' AND TIPI <> 6 AND COALESCE(YEDEK, ' ') = ' '"},
    {eiLokalDepo, 5047, "FATREHBER", "FTIRSIP = '8' AND YEDEK = 'D'"},
    {eiAmbarC, 4830, "FATREHBER", "FTIRSIP = '8' AND YEDEK = 'X'"},
};

TTopluEirsaliyeOlusturmaForm::TTopluEirsaliyeOlusturmaForm(TComponent* owner, const TGnlFat* document)
    : TTopluEBelgeForm(owner, "TopluEirsaliyeOlusturmaForm", 31909, 31929, "958CFA8D-B578-48C1-97E3-6DC6048DABA7"),
      ModalForm(document)
{
    const PARAM prm = GetFatParam(afSIrs);
    cmbIhracat->SetStyle(csDropDownList);
    for (const auto& kind : kKinds)
        cmbIhracat->Items.Add(InvoiceText(kind.text));
    cmbIhracat->SetItemIndex(0);
    chbSiparis->ShowState(cbChecked);
    chbSiparis->SetVisible(prm.UBLVERSION == 1);
    chbTeslimCari->SetVisible(prm.FARKLI_TESLIM_YERI == 'E');
    for (TRehberBtn* button : {xBelge_No_1.get(), xBelge_No_2.get()})
        button->OnClick = Method(this, &TTopluEirsaliyeOlusturmaForm::NumberClick);
    btnRefresh->SetVisible(!document);  // it would open the program anew
    // Comes after the loop that adds the items, because ShowDocument selects one of them by index.
    if (document)
        ShowDocument(*document);
}

// The export type is looked at before the type code, so a header with ftIhrKayit is eiIhracKayitli
// whatever its Tipi. Each value returned here needs a row in kKinds, since ShowDocument looks it
// up without a test for "not found".
static TEIrsFlag KindOf(const TUstBilgiler& header)
{
    switch (header.FtIrSip) {
    case afDepo: return eiDAT;
    case afLokalDepo: return eiLokalDepo;
    case afAmbarC: return eiAmbarC;
    case afSIrs:
        return header.Exporttype == ftIhrKayit ? eiIhracKayitli : FatTipKod[header.Tipi] == 6 ? eiIhracat : eiIrs;
    default: return eiIrs;
    }
}

void TTopluEirsaliyeOlusturmaForm::ShowDocument(const TGnlFat& document)
{
    const TUstBilgiler& header = document.Ust;
    const auto* const kind = std::ranges::find(kKinds, KindOf(header), [](const auto& row) { return row.kind; });
    // The distance from the start of the table is the combo box index: eiDAT stands in the fourth
    // row and gives 3.
    cmbIhracat->SetItemIndex(int(kind - kKinds));
    // Both number fields get the same number, and both date fields the same day, which narrows the
    // criteria to this document.
    for (TKorEdit* number : {xBelge_no__1.get(), xBelge_no__2.get()})
        number->SetText(header.FatIrs_No);
    for (TKorMaskEdit* date : {xTrh__1.get(), xTrh__2.get()})
        date->SetDate(header.Tarih);
}

void TTopluEirsaliyeOlusturmaForm::FormCreate(TComponent* sender)
{
    TTopluEBelgeForm::FormCreate(sender);
    if (ModalForm)
        OnSorguPCont->SetActivePage(GenelKisit0);
}

TEIrsFlag TTopluEirsaliyeOlusturmaForm::SelectedDocTypeFlag() const
{
    // With nothing selected ItemIndex is -1, which counts as the first row, eiIrs.
    return kKinds[std::max(0, cmbIhracat->ItemIndex())].kind;
}

static const TSpecialParam transferNamesReceiver{
    "EIRSALIYE", "DATTESCARIBAS", 43958, "E-waybills of transfers can name a delivery customer, too."};

void TTopluEirsaliyeOlusturmaForm::ChoicesChanged()
{
    const TEIrsFlag kind = SelectedDocTypeFlag();
    cmbIhracat->SetEnabled(!FromApi());
    // ReadWishes reads the box without asking whether it is enabled. Were it only disabled, a tick
    // set for eiIrs would still go along with another kind.
    if (kind != eiIrs)
        chbSaklanmis->ShowState(cbUnchecked);
    chbSaklanmis->SetEnabled(!FromApi() && kind == eiIrs);
    // Transfers depend on the setting, eiLokalDepo and eiAmbarC never have the option, and the
    // three remaining kinds have it.
    Offer(*chbTeslimCari, kind == eiDAT ? transferNamesReceiver.IsOn() : kind != eiLokalDepo && kind != eiAmbarC);
}

// The parts that invoices took stand as lines of their own.
void TTopluEirsaliyeOlusturmaForm::chbSaklanmisClick(TComponent*)
{
    // This overrides what the user set in chbKumule: a tick in chbSaklanmis turns it on only if
    // CollectsWaybillParts() agrees, and taking the tick away clears it.
    chbKumule->SetChecked(chbSaklanmis->Checked() && CollectsWaybillParts());
}

// Serves both picker buttons; the sender tells which number field gets the chosen key. If the
// picker is left without a choice, the field keeps its text.
void TTopluEirsaliyeOlusturmaForm::NumberClick(TComponent* button)
{
    const auto& kind = kKinds[std::max(0, cmbIhracat->ItemIndex())];
    const auto row = ShowTablePicker({.table = kind.picker,
        .columns = {{"FATIRS_NO", "#1047"}, {"CARI_KODU", "#943"}, {"TARIH", "#503"}, {"ACIKLAMA", "#731"}},
        .restriction = {WhereXValue() + " AND EBELGE = 1 AND " + kind.condition, {}},
        .caption = Msg(31925, "Waybills")});
    if (!row)
        return;
    TKorEdit* const edit = button == xBelge_No_1 ? xBelge_no__1 : xBelge_no__2;
    edit->SetText(row->Key());
    FocusLater(edit);
}

void TTopluEirsaliyeOlusturmaForm::ReadWishes(TBatchEDocParams& params) const
{
    params.EDocType = ebEIrsaliye;
    params.EIrsBelgeTip = SelectedDocTypeFlag();
    params.FaturalanmisIrsaliyeler = chbSaklanmis->Checked();
    params.SiparisBas = chbSiparis->Checked();
    params.FiyatBilgiBas = chbFiyatBas->Checked();
    params.KalemlerKumule = chbKumule->Checked();
    params.TeslimCari = chbTeslimCari->Checked();
    params.CariDizaynKullan = chkCariDizayn->Checked();
}

bool TTopluEirsaliyeOlusturmaForm::HasOtherDrafts(const TBatchEDocParams& params) const
{
    return HasWaybillDraftsOfOtherDates(params);
}

void TTopluEirsaliyeOlusturmaForm::ShowList(const TBatchEDocParams& params)
{
    NewDialog<TIrsaliyeListesiForm>(this, params)->ShowModal();
    // The form was opened for a single document, so there is nothing left to ask once its list is
    // closed.
    if (ModalForm)
        Close();
}
