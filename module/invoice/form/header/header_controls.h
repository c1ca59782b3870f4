// The fields of the header page, each once, with what it shows of the header. A new document and a stored one are shown
// by this list, and taken from the page by it. A field that the layout left out takes no part.
#pragma once
#include "module/invoice/document/header_record.h"
#include "module/invoice/form/entry_form.h"
#include "module/invoice/form/kind_groups.h"

// "asked" marks what the user confirms first when lines are there, since they follow.
template <class Map, class Header> void HeaderControls(const Map& map, const TGnlFatFrm& f, Header& h)
{
    constexpr bool asked = true;
    map(f.Tarih, h.Tarih, asked);
    map(f.fiilitarihi, h.FiiliTarih);
    map(f.DovBTar, h.DovBazTar);
    map(f.HareketTuru, h.AmbHarTur);
    map(f.CikisYeri, h.CikisYeri);
    map(f.DCariKodu, h.Cari_Kod2, TransferKinds.contains(f.AltFat));
    map(f.KDVDahil, h.KDV_Dahilmi);
    map(f.OzelKod1, h.Kod1, asked);
    map(f.ozelkod1_tablodan, h.Kod1, asked);
    map(f.OzelKod2, h.Kod2, asked);
    map(f.Aciklama, h.Aciklama);
    map(f.PlasKod, h.Pla_Kodu);
    map(f.ProjeUst, h.Proje_Kodu);
    map(f.TOPLUDEPOKODU, h.TopDepo);
    map(f.TopluGDepo, h.TopGirDepo);
    map(f.BirimMaliyet, h.BrMaliyet);
    map(f.Bolgf_isk, h.Gen_Isk[3].Oran);
    map(f.Sabitle, h.Sabitlensin);
    map(f.cmbHalFat, h.HalFaturasi);
    map(f.cmbSarj, h.SarjFaturasi);
    map(f.chbIlac, h.IlacFaturasi);
    map(f.chbYatirimTesvik, h.YatirimTesvik);
    map(f.chbIdis, h.IDIS);
    map(f.chbKonaklama, h.Konaklama);
    map(f.TevkifatIade, h.TevkifatIade);
    map(f.Faturalasmayacak, h.Faturalasmayacak, asked);
    map(f.Ebelge, h.EBelgeKont);
    map(f.BForm, h.BForm);
    map(f.Gib_Numara, h.Gib_Fatirs_No);
    map(f.exportrefnumara, h.Exportrefno);
    map(f.ambar_fisno, h.AmbFisNo);
}

void ShowHeaderControls(const TGnlFatFrm& form, const TUstBilgiler& header);
void TakeHeaderControls(const TGnlFatFrm& form, TUstBilgiler& header);
// Of those that are asked about: does the page show other values than the header has? And back to these.
bool AskedControlsDiffer(const TGnlFatFrm& form, const TUstBilgiler& header);
void ShowAskedControls(const TGnlFatFrm& form, const TUstBilgiler& header);
