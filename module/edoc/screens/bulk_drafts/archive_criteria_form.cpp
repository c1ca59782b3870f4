/*
 * Adds the choices for e-archive invoices to the common form for documents in bulk. The way of
 * sending is read once on creation and decides which entries the two combo boxes offer. Each click
 * or change goes through ChoicesChanged, which shows the warnings and enables the dependent box.
 * ReadWishes then copies the state of the controls into the parameters, which ShowList hands to
 * the list dialog.
 */
#include "module/edoc/screens/bulk_drafts/archive_criteria_form.h"
#include "module/core/messages/catalogue.h"
#include "module/core/settings/shared_params.h"
#include "module/edoc/engine/drafting_waybills/draft_tasks.h"
#include "module/edoc/screens/drafts/archive_list.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/params/param_record.h"
#include "module/ui/framework/modal.h"

// The authority's portal takes neither invoices that were sold abroad nor those of other programs.
TTopluEArsivOlusturmaForm::TTopluEArsivOlusturmaForm(TComponent* owner)
    : TTopluEBelgeForm(owner, "TopluEArsivOlusturmaForm", 31908, 31928, "0fbb642a-bda1-4553-9552-71a3b7a5b43d"),
      eArsivTipi(EArchiveWay())
{
    const PARAM prm = GetFatParam(afSFat);
    YurtDisiSecim->SetStyle(csDropDownList);
    YurtDisiSecim->Items.Add(Msg(4648, "Domestic"));
    // Entry 1 is "Documents of other programs", which the base constructor added second; a change
    // of the order there must be followed here.
    if (eArsivTipi == eaGIB)
        cmbTip->Items.Delete(1);
    else
        YurtDisiSecim->Items.Add(Msg(4649, "Sold abroad"));
    YurtDisiSecim->SetItemIndex(0);
    cmbTip->SetItemIndex(0);
    for (TLabel* warning : {lblEposta.get(), lblInternet.get(), lblTeknolojiDestek.get()})
        warning->SetFontColor(0x0032357C);
    if (EDocumentNetLines.IsOn())
        chkSatirdaIskDikkatAlma->ShowState(cbChecked);
    chbTeslimCari->SetVisible(prm.FARKLI_TESLIM_YERI == 'E');
    chbSigara->SetVisible(TobaccoEInvoice.IsOn());
    chkMuhtelif->SetVisible(prm.MuhtelifCariKaydet);
}

void TTopluEArsivOlusturmaForm::ChoicesChanged()
{
    lblEposta->SetVisible(chbEposta->Checked());
    lblInternet->SetVisible(chbInternet->Checked());
    lblTeknolojiDestek->SetVisible(chbTeknolojiDestek->Checked());
    // Open only for saved documents that are sold abroad. Where the portal is used there is no
    // entry 1, so the box stays off.
    Offer(*chbEkMaliyet, !FromApi() && YurtDisiSecim->ItemIndex() == 1);
}

void TTopluEArsivOlusturmaForm::ReadWishes(TBatchEDocParams& params) const
{
    params.EDocType = ebEArsiv;
    params.EArsivBelgeTip = eArsivTipi;
    params.GonderimSekliEPosta = chbEposta->Checked();
    params.InternetTipliFatura = chbInternet->Checked();
    params.TeknolojiDestek = chbTeknolojiDestek->Checked();
    // The entries are read by position: 0 is domestic, 1 is abroad.
    params.YurtDisiBelge = YurtDisiSecim->ItemIndex() == 1;
    params.TeslimCari = chbTeslimCari->Checked();
    params.KalemlerKumule = chbKalemKumule->Checked();
    params.SatirdaIskDikkatAlma = chkSatirdaIskDikkatAlma->Checked();
    params.SigaraFaturasi = chbSigara->Checked();
    params.CariDizaynKullan = chkCariDizayn->Checked();
    params.EkMaliyetDagit = chbEkMaliyet->Checked();
    params.MuhtelifFaturaGelsin = chkMuhtelif->Checked();
    TakeEArchiveSeries(params);
}

void TTopluEArsivOlusturmaForm::ShowList(const TBatchEDocParams& params)
{
    NewDialog<TEArsivListesiForm>(this, params)->ShowModal();
}
