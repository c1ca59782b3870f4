// Program 135: carriers, drivers and plates that are used again and again, kept under a name.
#pragma once
#include "module/edoc/dialogs/carrier/carrier_fields.h"
#include "module/invoice/setup/code_forms.h"

// The key field stands apart from the dataset and works through TEMPLATEIDExit, while the
// description and the carrier fields are given TanimDS and follow the current record.
class TEIrsEkBilgiSablonForm : public TSubeliTanimFrm {
public:
    explicit TEIrsEkBilgiSablonForm(TComponent* owner);
    // clang-format off
    Ctl<TGroupBox> KodGrp{UstPnl, "KodGrp"};
    Ctl<TKorEdit> TEMPLATEID{KodGrp, "TEMPLATEID", {.text = "Şablon İsmi", .chars = 16, .max = 25,
        .button = "rhbSablon", .lookup = &CarrierTemplates, .exit = ON(TEMPLATEIDExit)}};
    Ctl<TDBKEdit> Aciklama{KodGrp, "Aciklama", {.label = 509, .chars = 20, .max = 25, .source = TanimDS,
        .field = "ACIKLAMA"}};
    // Members are initialized in the order of their declaration, so this has to stay below KodGrp,
    // which its constructor is given.
    TCarrierFields& Carrier = *new TCarrierFields(*this, KodGrp, UstPnl, TanimDS);
    Ctl<TGroupBox> SubeGrp{UstPnl, "SubeGrp", {.msg = 9721}};
    Ctl<TSubeIsletme> SubeIsl{SubeGrp, "SubeIsl"};
    // clang-format on
protected:
    void FormCreate(TComponent* sender) override;
    // Names the control in which the record's key is entered.
    TWinControl* Key() override { return TEMPLATEID; }
    void ShowRecord() override;
    void Check() override;
private:
    void TEMPLATEIDExit(TComponent*);
};
