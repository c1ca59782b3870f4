// Programs 128 and 130: sent and received e-waybills, a row for each.
#pragma once
#include "module/edoc/engine/exchange/response_documents.h"
#include "module/edoc/screens/documents/list_form.h"

// Hangs the answers to a waybill on a popup menu over the list it inherits. Accepting, refusing
// and answering in part share one path: their handlers differ only in the flag they hand to
// SendResponse. The direction given at construction separates received from sent waybills, and
// DeedsOf supplies the base list with what holds for a single row.
class TIrsaliyeBazliListeleme : public TBelgeBazliListe {
public:
    enum TDirection { Received, Sent };
    TIrsaliyeBazliListeleme(TComponent* owner, TDirection direction);

    // clang-format off
    Own<TPopupMenu> IrsBazPopUpMenu{this, "IrsBazPopUpMenu"};
    // This item has no click of its own: the next three name it as parent and open beneath it.
    // Members are built in the order of declaration, so a parent must stay above its items.
    MenuItem UygulamaYant1{IrsBazPopUpMenu, "UygulamaYant1", {.msg = 3756}};
    MenuItem HepsiKabul1{UygulamaYant1, "HepsiKabul1", {.msg = 3737, .click = ON(HepsiKabul1Click)}};
    MenuItem HepsiRed1{UygulamaYant1, "HepsiRed1", {.msg = 3738, .click = ON(HepsiRed1Click)}};
    MenuItem KalemBazndaRedKabul1{UygulamaYant1, "KalemBazndaRedKabul1", {.msg = 31514, .click = ON(KalemBazndaRedKabul1Click)}};
    MenuItem YantDetayGrntle1{IrsBazPopUpMenu, "YantDetayGrntle1", {.msg = 4595, .click = ON(YantDetayGrntle1Click)}};
    MenuItem AlrsaliyesiOlutur1{IrsBazPopUpMenu, "AlrsaliyesiOlutur1", {.msg = 31515, .shortCut = "F5", .click = ON(AlrsaliyesiOlutur1Click)}};
    MenuItem ErsaliyeEletirmeptali1{IrsBazPopUpMenu, "ErsaliyeEletirmeptali1", {.msg = 31516, .click = ON(ErsaliyeEletirmeptali1Click)}};
    MenuItem AraTablodaKaytOlutur1{IrsBazPopUpMenu, "AraTablodaKaytOlutur1", {.msg = 3757, .click = ON(AraTablodaKaytOlutur1Click)}};
    // clang-format on

protected:
    TDocumentDeeds DeedsOf(const TEDocumentRow& row) const override;

private:
    void IrsBazPopUpMenuPopup(TComponent*);
    void SendResponse(TYanitFlag flag);
    void HepsiKabul1Click(TComponent*) { SendResponse(fgKabul); }
    void HepsiRed1Click(TComponent*) { SendResponse(fgRed); }
    void KalemBazndaRedKabul1Click(TComponent*) { SendResponse(fgParcali); }
    void YantDetayGrntle1Click(TComponent*);
    void AlrsaliyesiOlutur1Click(TComponent*);
    void ErsaliyeEletirmeptali1Click(TComponent*);
    // Here the rows are only built again; no response goes out.
    void AraTablodaKaytOlutur1Click(TComponent*) { RebuildRows(); }
};
