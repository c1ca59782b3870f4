// Transfers and slips: the goods go to a warehouse inside the branch, to another branch, or to a customer, on
// consignment or with an e-waybill.
#pragma once
#include "module/invoice/form/form_part.h"

class TTransferFields : public TFormPart {
public:
    explicit TTransferFields(TGnlFatFrm& entry);
    void SetKind(TAltFat kind);  // inside the branch it is another one
    bool NamesCustomer();        // beside the account of a branch
    void FollowEWaybill();       // paper has no official number
private:
    bool OnConsignmentOnly();  // by its series the document names no other customer
    void HareketTuruChange(TComponent*);
    void TransDepoSubeClick(TComponent*);
    void DCariKoduExit(TComponent*);
    void EbelgeExit(TComponent*);
};
