/*
 * Runs the criteria page for bulk e-invoices. The constructor fills the choices and hides what the
 * company's parameters rule out; a change of kind or source then goes through ChoicesChanged,
 * which keeps list and boxes in step. Kind turns the place in the list back into a kind, so
 * OfferedKinds must give the same order when the list is filled and when it is read. ReadWishes
 * copies the controls into the parameters that ShowList hands to the list of invoices.
 */
#include "module/edoc/screens/bulk_drafts/invoice_criteria_form.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/shared_params.h"
#include "module/edoc/screens/drafts/invoice_list.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/params/param_record.h"
#include "module/ui/framework/modal.h"

// The kind's own value is the index, so a further kind needs its text here before OfferedKinds may
// return it.
static constexpr int kKindTexts[] = {4453, 4455, 4456};  // by TEFatBelgeTip
static constexpr uint8_t kNoAttachments = 2;             // document archives that e-documents cannot take files from

TTopluEfaturaOlusturmaForm::TTopluEfaturaOlusturmaForm(TComponent* owner)
    : TTopluEBelgeForm(owner, "TopluEfaturaOlusturmaForm", 31907, 31911, "896998F8-0EB9-4548-BF9D-DD051A884000"),
      exports(GetFatParam(afSFat).EFATIHRACAT)
{
    const PARAM prm = GetFatParam(afSFat);
    cmbIhracat->SetStyle(csDropDownList);
    for (const TEFatBelgeTip kind : OfferedKinds())
        cmbIhracat->Items.Add(InvoiceText(kKindTexts[kind]));
    cmbIhracat->SetItemIndex(0);
    rgKum->Items.Add("FOB");
    rgKum->Items.Add("CIF");
    rgKum->ShowItemIndex(0);
    chbSiparis->ShowState(cbChecked);
    if (EDocumentNetLines.IsOn())
        chkSatirdaIskDikkatAlma->ShowState(cbChecked);
    chbAttach->SetEnabled(NeededSession().State().Dokuman != kNoAttachments);
    chbSiparis->SetVisible(prm.UBLVERSION == 1);
    chbTeslimCari->SetVisible(prm.FARKLI_TESLIM_YERI == 'E');
    chbSigara->SetVisible(TobaccoEInvoice.IsOn());
    chkMuhtelif->SetVisible(prm.MuhtelifCariKaydet);
}

std::vector<TEFatBelgeTip> TTopluEfaturaOlusturmaForm::OfferedKinds() const
{
    if (FromApi())
        return {efYurtici, efIhracat};
    if (exports)
        return {efYurtici, efIhracKayitli, efIhracat};
    return {efYurtici, efIhracKayitli};
}

TEFatBelgeTip TTopluEfaturaOlusturmaForm::Kind() const
{
    // The same place can mean different kinds: 1 is efIhracat for documents of other programs and
    // efIhracKayitli otherwise. With nothing chosen the index is negative and counts as the first
    // kind.
    return OfferedKinds().at(size_t(std::max(0, cmbIhracat->ItemIndex())));
}

QChar TTopluEfaturaOlusturmaForm::KindCode() const { return Kind() == efIhracat ? '3' : '1'; }

void TTopluEfaturaOlusturmaForm::TypeChosen()
{
    // Reset before ChoicesChanged, which would otherwise carry the old choice over to the new list
    // by its text.
    cmbIhracat->SetItemIndex(0);
    ChoicesChanged();
}

static const TSpecialParam asksHowToSumUp{
    "IHRACAT", "KUMULASYONSECIMI", 44602, "E-invoices of exports ask how their lines are summed up."};

void TTopluEfaturaOlusturmaForm::ChoicesChanged()
{
    // The list is rebuilt only when the source has changed; the exchange also records the new
    // source, so the next call leaves the list alone.
    if (std::exchange(ofApi, FromApi()) != FromApi()) {
        const QString chosen = cmbIhracat->Text();  // a stored pre-query brought it
        cmbIhracat->Items.Clear();
        for (const TEFatBelgeTip kind : OfferedKinds())
            cmbIhracat->Items.Add(InvoiceText(kKindTexts[kind]));
        // A chosen kind that the new list lacks, such as efIhracKayitli among documents of other
        // programs, falls back to the first one.
        cmbIhracat->SetItemIndex(std::max(0, cmbIhracat->Items.IndexOf(chosen)));
    }
    const TEFatBelgeTip kind = Kind();
    chbAttach->SetVisible(!FromApi());
    Offer(*chbDisTicaret, !FromApi() && kind != efYurtici);
    for (TCheckBox* ofExports : {chbEkMaliyet.get(), chbBedelsiz.get(), cbNotForCustom.get()})
        Offer(*ofExports, !FromApi() && kind == efIhracat);
    rgKum->SetVisible(chbKumule->Checked() && asksHowToSumUp.IsOn());
}

void TTopluEfaturaOlusturmaForm::ReadWishes(TBatchEDocParams& params) const
{
    params.EDocType = ebEFatura;
    params.EFatBelgeTip = Kind();
    params.DisTicaretModulunden = chbDisTicaret->Checked();
    params.SatirdaIskDikkatAlma = chkSatirdaIskDikkatAlma->Checked();
    params.EklentilerDahil = chbAttach->Checked();
    params.SiparisBas = chbSiparis->Checked();
    params.EkMaliyetDagit = chbEkMaliyet->Checked();
    params.BedelsizIhracat = chbBedelsiz->Checked();
    params.KalemlerKumule = chbKumule->Checked();
    params.TeslimCari = chbTeslimCari->Checked();
    params.SigaraFaturasi = chbSigara->Checked();
    params.CariDizaynKullan = chkCariDizayn->Checked();
    params.NotForCustom = cbNotForCustom->Checked();
    params.MuhtelifFaturaGelsin = chkMuhtelif->Checked();
    // 0 is FOB and 1 is CIF, in the order the constructor added them.
    params.OzelKumulasyonTipi = rgKum->ItemIndex();
}

void TTopluEfaturaOlusturmaForm::ShowList(const TBatchEDocParams& params)
{
    NewDialog<TFaturaListesiForm>(this, params)->ShowModal();
}
