// The type of the document, which its lines depend on: open, closed or cash, a return, domestic or abroad. Documents
// that cross the border have further fields beside it.
#pragma once
#include "module/invoice/form/form_part.h"

class TDocumentType : public TFormPart {
public:
    explicit TDocumentType(TGnlFatFrm& entry);
    TFatTip Chosen() const;  // ftBos: none
    void Set(TFatTip type);
    void OfferTypes();
    bool IsOpen();     // who may see the field may change it
    bool MayChange();  // says why not
    void TipiChange(TComponent*);

    // of documents that cross the border
    void ShowExportFields(bool open);  // or leave them for the others
    void FollowExport();               // its number, once the terms are known
    bool IsExportWaybill() const;
    bool LacksTerms() const;  // of delivery
    bool LacksReference() const;

private:
    bool Refuse(int message);  // shows why, and the stored type again; false
    void TipiExit(TComponent*);
    void TipiEnter(TComponent*) { wasReturn = IsReturn(Chosen()); }
    void FollowSide(bool returned);
    bool wasReturn = false;  // when its user came to the field
};
