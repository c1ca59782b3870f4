// Who carries the goods of an e-waybill: the fields of the carrier, three drivers and the plates, as the window of a
// waybill and that of the templates both have them.
#pragma once
#include "module/invoice/document/extension_records.h"
#include "module/ui/controls/edits.h"
#include "module/ui/controls/picker.h"
#include "module/ui/framework/base_form.h"

extern const TPickerDef CarrierTemplates;

class TCarrierFields : public TComponent {  // the form owns it
public:
    // The vehicle's plate goes into "head", the groups into "parent". With a source they edit its row of EIRSABLON.
    TCarrierFields(TKorForm& form, TWinControl* head, TWinControl* parent, TDataSource* source = nullptr);
    void Show(const TEIrsEkBilgiler& record);
    void Read(TEIrsEkBilgiler& record) const;
    bool DriversFit();                       // asks about what is no identity number: a foreigner has another one
    void TakeCustomer(const QString& code);  // his card is the carrier's
private:
    void Connect(TKorForm& form);
    void Put(const QString& column, const QString& text);
    void PickCustomer(TComponent*);
    void PickDistrict(TComponent*);
    void OpenCarrierCard(TComponent*);
    void AimAtPlace(TComponent* label);
    TDataSource* const source;
    QHash<QString, TCustomEdit*> edits;  // by column
};
