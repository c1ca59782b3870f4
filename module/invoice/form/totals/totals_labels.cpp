// What the totals page says of a document beside its amounts: exemption, cash-register receipt, kind of e-invoice.
#include "module/invoice/document/document_rules.h"
#include "module/invoice/document/extension_records.h"
#include "module/invoice/document/links/edocument_records.h"
#include "module/invoice/form/header_access.h"
#include "module/invoice/form/totals/totals_tab.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/params/param_record.h"

static void Say(TLabel& label, const QString& text, bool plain = false)
{
    label.SetFontColor(plain ? clDefault : TColor(0x32357C));
    label.SetCaption(text);
    label.SetVisible(!text.isEmpty());
}

bool TToplamTab::TakesReceipt() const
{
    const TUstBilgiler& ust = GnlFat->Ust;
    return GnlFat->OKCBilgi() && ust.SipIrsFatFlag != 'Z' && (ust.FtIrSip == afSFat || ust.FtIrSip == afSIrs)
        && ust.Tipi >= ftKapali && ust.Tipi <= ftZIade;
}

void TToplamTab::UpdateExemptionLabel()
{
    const int code = GetLineExemptionCode(*GnlFat, -1);
    const bool withheld = GnlPrm->FAT_ALTM2_TANIM == "TEVKİFAT" && GnlFat->Ust.Fat_AltM[2] < 0;
    if (!IsEArsivDocument(*GnlFat) || (code <= 0 && withheld))
        Say(*lblIstisnaKod, {});
    else if (code == 351)
        Say(*lblIstisnaKod, "İstisna Olmayan Muafiyet");
    else if (code > 0)
        Say(*lblIstisnaKod, Msg(4265, "Exemption code:") + QString::number(code));
    else
        Say(*lblIstisnaKod, Msg(4514, "No exemption code"), !IstisnaGerekli(*GnlFat));  // as it should be
}

void TToplamTab::UpdateCashRegisterLabel()
{
    Say(*lblOKC, TakesReceipt() ? FormText(GnlFat->Ek.OKCSeriNo.isEmpty() ? 4515 : 4516) : QString());
}

static QString ScenarioOf(const TGnlFat& document)
{
    if (document.Ust.HalFaturasi != THalFatTip::ftHalBos)
        return Msg(5084, "Wholesale-market invoice");
    if (document.Ust.YatirimTesvik)
        return Msg(5897, "Investment-incentive invoice");
    if (document.Ust.IDIS)
        return Msg(5916, "İDİS invoice");
    return document.UsesSecondEInvoiceScenario() ? Msg(4005, "Commercial invoice") : Msg(4006, "Basic invoice");
}

static QString PayingUnitOf(const TGnlFat& document)
{
    for (const TGnlKalemPtr& line : document.FGnlKalemler.KlmList())
        if (!line->KalemDetay.PayingUnit().isEmpty())
            return line->KalemDetay.PayingUnit();
    return document.Ust.Cari.Kod;
}

void TToplamTab::RefreshEDocumentLabel()
{
    if (!GnlFat->EFaturaVar || !GnlFat->EFaturaCarisiMi() || GnlFat->Ust.FtIrSip != afSFat)
        return Say(*lblTicari, {});
    QString text = ScenarioOf(*GnlFat);
    if (GnlFat->Ust.Cari.MuhasebatCari)
        text += " - Efatura Ödemesi Yapacak Harcama Birimi Carisi:" + PayingUnitOf(*GnlFat);
    Say(*lblTicari, text);
}

void TToplamTab::ShowLabels()
{
    UpdateExemptionLabel();
    UpdateCashRegisterLabel();
    RefreshEDocumentLabel();
    ShowTotalsFields();
}
