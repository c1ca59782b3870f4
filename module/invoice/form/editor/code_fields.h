// Parts that check codes when their fields are left, and give them their pickers. They keep no state.
#pragma once
#include "module/invoice/form/editor/editor_fields.h"

// Handles fields of the line in the editor. What they hold goes into the detail part of the form's
// FGnlKalem, not into a copy of its own.
class TLineCodeFields : public TEditorFields {  // line_codes.cpp
public:
    explicit TLineCodeFields(TGnlFatFrm& entry);
private:
    void ProjeEnter(TComponent*);
    void ProjeExit(TComponent*);
    bool AccountMayBeEmpty() const;
    void MuhasebeKoduExit(TComponent*);
    void MuhRefKodExit(TComponent*);
    void AmbarEkAcikExit(TComponent*);
    void AmbarEkAcikRehBtnClick(TComponent*);
    void KalemIstisnaKodExit(TComponent*);
    void KalemIstisnaKodRehBtnClick(TComponent*);
    // This handler and the three after it take the value over as it stands when the field is left.
    // Until then the line still has the old one, so code that reads the detail earlier misses what
    // is being typed.
    void kdvTutarExit(TComponent*) { detail.KdvTutar = form.kdvTutar->AsFloat(); }
    void gekapTutarExit(TComponent*) { detail.GEKAPTutar = form.gekapTutar->AsFloat(); }
    void gekapAmbTutarExit(TComponent*) { detail.GEKAPAmbTutar = form.gekapAmbTutar->AsFloat(); }
    void SarjSeriExit(TComponent*) { detail.SarjSeri = form.SarjSeri->Text(); }

    // Bound once, at construction, to the form's own line. Putting another line in the editor must
    // therefore assign to FGnlKalem, as TDocumentEdit::TakeBack does; the reference then sees the
    // new values.
    TGnlKalemDetay& detail = form.FGnlKalem.KalemDetay;
};

class TDepotFields : public TEditorFields {  // depot_fields.cpp
public:
    explicit TDepotFields(TGnlFatFrm& entry);
private:
    void DepoKodChange(TComponent*);
    void DepoKodEnter(TComponent*);
    void DepoKodExit(TComponent*);
    void GDKodExit(TComponent*);
    int ReceivingBranch() const;
    void DepoKodRehBtnClick(TComponent*);
    void GDKodRehBtnClick(TComponent*);
    void topludeporehbtnClick(TComponent*);
    void TopluGDepoRehbtnClick(TComponent*);
    // Only the first field can be altered through its pointer; the other is const and serves for
    // reading.
    void CheckBulkDepot(TEdit* field, const TEdit* other, int branch);
    void TOPLUDEPOKODUExit(TComponent*);
    void TopluGDepoExit(TComponent*);
    void edtsevksubedepoExit(TComponent*);
    void edtsevksubeDeporehClick(TComponent*);
};

class TDocumentCodeFields : public TEditorFields {  // document_codes.cpp
public:
    explicit TDocumentCodeFields(TGnlFatFrm& entry);
private:
    void ProjeUstExit(TComponent*);
    void PrjKodExit(TComponent* sender);
    void ambar_fisnoExit(TComponent*);
    void IthalatBedel__1Exit(TComponent* sender);
};
