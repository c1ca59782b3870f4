// Programs 113 and 116: received and sent e-invoices, a row for each.
#pragma once
#include "module/edoc/screens/documents/list_form.h"

// Shows received or sent e-invoices as a list and offers a popup menu of deeds for them. The
// direction given at construction sets the caption and the kind handed to the base class, which
// supplies the grid, the filter and the checked run of a deed. When the menu opens, its items are
// shown or closed by the focused row, and their click handlers then check the deed again on a
// fresh row. Accepting and refusing share one method and differ by its flag.
class TFaturaBazliListeleme : public TBelgeBazliListe {
public:
    enum TDirection { Received, Sent };
    TFaturaBazliListeleme(TComponent* owner, TDirection direction);

    // clang-format off
    Own<TPopupMenu> OfflineProcessPopup{this, "OfflineProcessPopup"};
    MenuItem KullaniciBilgiVer_1_92{OfflineProcessPopup, "KullaniciBilgiVer_1_92", {.msg = 3755, .click = ON(KullaniciBilgiVer_1_92Click)}};
    MenuItem KontrolEdildi_1_91{OfflineProcessPopup, "KontrolEdildi_1_91", {.msg = 3747, .click = ON(KontrolEdildi_1_91Click)}};
    MenuItem AlisFaturasiOlustur_1_93{OfflineProcessPopup, "AlisFaturasiOlustur_1_93", {.msg = 3711, .shortCut = "F5", .click = ON(AlisFaturasiOlustur_1_93Click)}};
    MenuItem RedlUygulamaYant1{OfflineProcessPopup, "RedlUygulamaYant1", {.msg = 3756}};
    MenuItem Kabul1{RedlUygulamaYant1, "Kabul1", {.msg = 3737, .click = ON(Kabul1Click)}};
    MenuItem Red1{RedlUygulamaYant1, "Red1", {.msg = 3738, .click = ON(Red1Click)}};
    MenuItem AraTablodaKaytOlutur1{OfflineProcessPopup, "AraTablodaKaytOlutur1", {.msg = 3757, .click = ON(AraTablodaKaytOlutur1Click)}};
    MenuItem EFaturaEletirmeptali1{OfflineProcessPopup, "EFaturaEletirmeptali1", {.msg = 3758, .click = ON(EFaturaEletirmeptali1Click)}};
    MenuItem mnDekont{OfflineProcessPopup, "mnDekont", {.msg = 4596, .click = ON(mnDekontClick)}};
    MenuItem UygulamaYantAklama1{OfflineProcessPopup, "UygulamaYantAklama1", {.msg = 4594, .click = ON(UygulamaYantAklama1Click)}};
    MenuItem YantDetayGrntle1{OfflineProcessPopup, "YantDetayGrntle1", {.msg = 4595, .click = ON(YantDetayGrntle1Click)}};
    MenuItem KaynakFaturaGster1{OfflineProcessPopup, "KaynakFaturaGster1", {.msg = 3999, .click = ON(KaynakFaturaGster1Click)}};
    MenuItem HariciFaturaSil1{OfflineProcessPopup, "HariciFaturaSil1", {.msg = 4967, .click = ON(HariciFaturaSil1Click)}};
    // clang-format on

protected:
    // The base class calls this both to fill the menu and to check a deed before running it, so
    // the two cannot differ.
    TDocumentDeeds DeedsOf(const TEDocumentRow& row) const override { return DeedsFor(row); }

private:
    void OfflineProcessPopupPopup(TComponent*);
    // The work returns true if it changed something, which makes the list reload.
    void ForChosen(TDocumentDeed deed, const std::function<bool(const std::vector<TEDocumentRow>&)>& work);
    bool IsTooLateFor(bool refusal) const;  // which the user hears
    void Answer(bool refuses);

    void KullaniciBilgiVer_1_92Click(TComponent*);
    void KontrolEdildi_1_91Click(TComponent*);
    void AlisFaturasiOlustur_1_93Click(TComponent*);
    void Kabul1Click(TComponent*) { Answer(false); }
    void Red1Click(TComponent*) { Answer(true); }
    void AraTablodaKaytOlutur1Click(TComponent*) { RebuildRows(); }
    void EFaturaEletirmeptali1Click(TComponent*);
    void mnDekontClick(TComponent*);
    void UygulamaYantAklama1Click(TComponent*);
    void YantDetayGrntle1Click(TComponent*);
    void KaynakFaturaGster1Click(TComponent*);
    void HariciFaturaSil1Click(TComponent*);
    void btnEslestirClick(TComponent*);
};
