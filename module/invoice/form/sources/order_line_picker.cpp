#include "module/invoice/form/sources/order_line_picker.h"
#include "module/invoice/document/error_list.h"
#include "module/invoice/document/form_helpers.h"
#include "module/invoice/form/lines/edited_row.h"
#include "module/invoice/form/entry_form.h"
#include "module/invoice/form/header_access.h"
#include "module/invoice/form/kind_groups.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/lines/stock_reads.h"
#include "module/invoice/params/param_record.h"

TSipRehFrm::TSipRehFrm(TComponent* owner, const QString& stock, std::vector<std::unique_ptr<TSipRehSatir>> open)
    : TKorForm(owner, "SipRehFrm", {.width = 1010, .height = 360, .catalogue = 1}), rows(std::move(open))
{
    Position = poMainFormCenter;
    SetCaption(Msg(1573, "Orders") + " - " + stock);
    Tamam->ModalResult = mrOk;
    Tamam->Default = Iptal->Cancel = true;
    Iptal->ModalResult = mrCancel;
    SipKalemListesi->SaveLayoutEnable = false;
    SipKalemListesi->OnCellDblClick = Method(this, &TSipRehFrm::RowClick);
    SipKalemListesi->BindToList(rows);
    SipKalemListesi->FocusRow(0);
    SetActiveControl(SipKalemListesi);
}

// The line takes over what the order agreed on, and what is open of it.
void TGnlFatFrm::SiparisNoRehBtnClick(TComponent*)
{
    const TEditedRow row{*KalemQ};
    const QString stock = row.Text("STOK_KODU");
    if (stock.isEmpty())
        return FocusAndSelect(Kod, true);
    const TUstBilgiler& header = GnlFat->Ust;
    std::vector<std::unique_ptr<TSipRehSatir>> open;
    bool otherContract = false;
    const double tolerance =
        GnlPrm->FAZTESORANKONT ? GetFazTesOran(*Query2, header.Cari.Kod, stock, *GnlPrm, header.Tarih) : 0;
    for (const TSipKalanKalem& line :
        GnlFat->SipTesKalMikGetir({.StokKod = stock,
        .SipAltFat = SipAltFat,
        .CariKod = header.Cari.Kod,
        .Local_Depo = TransferKinds.contains(AltFat)})) {
        double rest = line.Miktar * (1 + tolerance / 100) - line.KalanMiktar, freeRest = line.AcikMalFazlasi();
        if (!row.IsNew() && FEskiKalem.STra_KOD == stock && FEskiKalem.STra_SIPNUM == line.FisNo
            && FEskiKalem.STra_SIPKONT == line.KontNo) {
            rest += FEskiKalem.STra_GCMIK;  // its own share is open again
            freeRest += FEskiKalem.STra_MALFISK;
        }
        if (rest <= 0 && freeRest <= 0)
            continue;
        if (line.BaglantiNo != header.BaglantiNo) {
            otherContract = true;
            continue;
        }
        open.push_back(std::make_unique<TSipRehSatir>(TSipRehSatir{.FisNo = line.FisNo,
            .KontNo = line.KontNo,
            .Tarih = line.Tarih,
            .TeslimTarihi = line.TeslimTarihi,
            .Siparis = line.Miktar,
            .Teslim = line.KalanMiktar,
            .Kalan = std::max(rest, 0.0),
            .KalanMalFazlasi = std::max(freeRest, 0.0),
            .BirimFiyat = line.BirimFiyat,
            .DepoKodu = line.DepoKodu,
            .IncKeyNo = line.IncKeyNo}));
    }
    if (open.empty()) {
        Report(otherContract ? 2014 : 1783);
        return FocusAndSelect(SiparisNo, true);
    }
    auto* dialog = TForm::New<TSipRehFrm>(this, stock, std::move(open));
    const std::unique_ptr<TForm, void (*)(TForm*)> freed(dialog, [](TForm* form) { form->Free(); });
    const TSipRehSatir* chosen = dialog->ShowModal() == mrOk ? dialog->Secilen() : nullptr;
    TGnlKalem ordered;
    if (!chosen || !GnlFat->FGnlKalemler.KalemBilgi(*Query2, true, chosen->IncKeyNo, ordered))
        return;
    GnlFat->FGnlKalemler.KalemDetayOku(*Query2, ordered.KalemDetay, ordered);
    for (const auto& [column, value] :
        std::initializer_list<std::pair<const char*, QVariant>>{{"STHAR_BF", ordered.STra_BF},
            {"STHAR_DOVTIP", ordered.STra_DOVTIP}, {"STHAR_DOVFIAT", ordered.STra_DOVFIAT},
            {"STHAR_SATISK", ordered.STra_SatIsk}, {"STHAR_SATISK2", ordered.STra_SatIsk2},
            {"STRA_SATISK3", ordered.STra_SatIsk3}, {"STRA_SATISK4", ordered.STra_SatIsk4},
            {"STRA_SATISK5", ordered.STra_SatIsk5}, {"STRA_SATISK6", ordered.STra_SatIsk6},
            {"STHAR_KDV", ordered.STra_KDV}, {"STHAR_ODEGUN", ordered.STra_ODEGUN},
            {"STHAR_TESTAR", chosen->TeslimTarihi}, {"DEPO_KODU", ordered.DEPO_KODU},
            {"PROJE_KODU", QString(ordered.ProjeKodu)}, {"YAPKOD", QString(ordered.Yapkod)}})
        row.Set(column, value);
    Tick(Tutarmi, ordered.Isk_Flag == itTutar);
    Tick(chbTevHesapla, ordered.KalemDetay.EKBILGI2 != "TEVKİFATYOK");
    row.Set("STHAR_SIPNUM", chosen->FisNo);
    row.Set("STRA_SIPKONT", chosen->KontNo);
    row.Set("STHAR_GCMIK", chosen->Kalan);
    row.Set("STHAR_MALFISK", chosen->KalanMalFazlasi);
    Put(Iskonto1, ordered.STra_SatIsk);
    if (ordered.STra_DOVFIAT > 0)
        Put(DovKur, ordered.STra_BF / ordered.STra_DOVFIAT);
    FTesSTKod = stock;
    FTesSipNo = chosen->FisNo;
    FTesSipKont = chosen->KontNo;
    if (SipKont) {
        SipKont->Items.Clear();
        SipKont->Items.Add(QString::number(chosen->KontNo));
        SipKont->SetItemIndex(0);
    }
    ShowLineAmount();
    FocusAndSelect(Miktar, true);
}
