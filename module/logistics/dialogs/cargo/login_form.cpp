/*
 * Asks for the user's account with a carrier and, for a new shipment, for what is to be sent. The
 * constructor prepares the pages of both carriers and SetupForCargoCompany shows the one that
 * applies. DoShow fills in the stored account. Only TamamClick writes to the caller's
 * TInitialCargoData, so a cancelled dialog leaves that record as it was.
 */
#include "module/logistics/dialogs/cargo/login_form.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/literals.h"
#include "module/logistics/engine/cargo/cargo_accounts.h"
#include "module/ui/framework/modal.h"

// As high as what it asks for: a shipment of UPS has most to tell, a cancellation nothing.
static int CargoLoginHeight(const TInitialCargoData& run)
{
    // The lowest form has no room for PnlKargo, which SetupForCargoCompany hides under the same
    // condition. The two have to change together.
    return run.FOprType != scfCreateShipment ? 210 : run.FCargoCompany == ccUPS ? 470 : 350;
}

// The height is taken from the parameter because FCargoData is not yet bound while the base class
// is constructed.
TFrmKargoLogin::TFrmKargoLogin(TComponent* owner, TInitialCargoData& pCargoData)
    : TBasisKorForm(owner, "FrmKargoLogin",
        {.width = 640, .height = CargoLoginHeight(pCargoData), .border = bsDialog, .catalogue = 1}),
      FCargoData(pCargoData)
{
    Position = poScreenCenter;
    CanDoSaveFormLayout = false;
    neSifre->SetPasswordChar('*');
    BelgeNo->SetReadOnly(true);
    BelgeNo->SetEnabled(false);
    for (TKorEdit* count : {KargoSayYurtici.get(), KargoSayUPS.get()}) {
        count->TypeOfField = taInteger;
        count->SetText("1");
    }
    for (TKorEdit* amount : {KgYurtici.get(), DesiYurtici.get()}) {
        amount->TypeOfField = taDouble;
        amount->SetText("0");
    }
    // The order of the choices is fixed by Entered, which tests for index 1 and takes anything
    // else as the first choice.
    const auto offer = [](TRadioGroup& group, std::initializer_list<const char*> choices) {
        for (const char* choice : choices)
            group.Items.Add(choice);
        group.SetColumns(int(choices.size()));
        group.ShowItemIndex(0);
    };
    offer(*rgpShipmentTypeYurtici, {"Fatura", "Kargo"});
    offer(*rgpUPSPaymentType, {"Karşı Ödemeli", "Firma Ödemeli "});
    offer(*rgpUPSServiceLevelType, {"Express", "Standart"});
    offer(*rgpUPSPackageType, {"Koli", "Dosya "});
    // Hidden controls are still read by Entered, so these keep sending their presets: 0 kg, 0 desi
    // and the first shipment type. They are found by name, and a renamed control has to be renamed
    // here too.
    for (const char* unused : {"KgYurtici", "KgYurtici_L", "DesiYurtici", "DesiYurtici_L", "rgpShipmentTypeYurtici"})
        dynamic_cast<TControl&>(*FindComponent(unused)).SetVisible(false);
    Tamam->SetKorButtonType(kbtnOk);
    Iptal->SetKorButtonType(kbtnCancel);
    MakeCancelButton(*Iptal);
    // This comes last because it may preset the payment type, which the offer above would set back
    // to the first choice.
    SetupForCargoCompany();
}

void TFrmKargoLogin::SetupForCargoCompany()
{
    SetCaption(CargoCompanyName(FCargoData.FCargoCompany) + " Login");
    const bool ups = FCargoData.FCargoCompany == ccUPS;
    TS_YurticiKargo->SetTabVisible(!ups);
    TS_UPSKargo->SetTabVisible(ups);
    PC->SetActivePage(ups ? TS_UPSKargo : TS_YurticiKargo);
    if (ups)
        PresetUPSPaymentType();
    BelgeNo->SetText(FCargoData.FSaveData.FFatirsNo);
    PnlKargo->SetVisible(FCargoData.FOprType == scfCreateShipment);
}

// The company pays for what is worth more than 500 in local money.
void TFrmKargoLogin::PresetUPSPaymentType()
{
    const TCargoSaveData& key = FCargoData.FSaveData;
    const CachedRows document(Database().run(
        Sql("Select GENELTOPLAM, DOVIZTIP From TBLFATUIRS Where SUBE_KODU = %1 And FTIRSIP = %2 And FATIRS_NO = %3"
            " And CARI_KODU = %4",
            NeededSession().Branch(), key.FFtirSip, key.FFatirsNo, key.FCariKod)
            .toStdString()));
    // An amount of exactly 500 keeps the first choice, 500.01 selects the second. A document in
    // foreign currency or one that is not found changes nothing.
    if (document.Found() && document.Integer("DOVIZTIP") == 0 && document.Float("GENELTOPLAM") > 500)
        rgpUPSPaymentType->ShowItemIndex(1);
}

// An account that can no longer be read is typed anew.
void TFrmKargoLogin::DoShow()
{
    TBasisKorForm::DoShow();
    // Only a warning is caught here. Both edits then stay as they were, and TamamClick insists
    // that they are filled in.
    try {
        const TCargoLogin account = LoadCargoAccount(FCargoData.FCargoCompany);
        neKulId->SetText(account.CargoUserName);
        neSifre->SetText(account.CargoPassword);
    } catch (const EKorvanWarning& error) {
        ShowMessageDialog(QString::fromUtf8(error.what()), mkWarning);
    }
}

// The result is held by its base type, but for UPS it is a TUPSParamData. Whoever reads it has to
// go by the company in the same record.
std::shared_ptr<const TCargoParamData> TFrmKargoLogin::Entered() const
{
    if (FCargoData.FCargoCompany != ccUPS) {
        TCargoParamData params;
        params.FShipmentBasedType = rgpShipmentTypeYurtici->ItemIndex() == 1 ? csbtCargo : csbtInvoice;
        params.FKargoSay = KargoSayYurtici->AsInteger();
        params.FKargoKg = KgYurtici->AsFloat();
        params.FKargoDesi = DesiYurtici->AsFloat();
        return std::make_shared<TCargoParamData>(params);
    }
    TUPSParamData params;
    params.FCustomerNumber = neCustomerNo->Text().trimmed();
    params.FKargoSay = KargoSayUPS->AsInteger();
    params.FUPSServiceLevelType = rgpUPSServiceLevelType->ItemIndex() == 1 ? upsServiceStandard : upsServiceExpress;
    params.FUPSPaymentType = rgpUPSPaymentType->ItemIndex() == 1 ? upsPaymentShipper : upsPaymentConsignee;
    params.FUPSPackageType = rgpUPSPackageType->ItemIndex() == 1 ? upsPackLetter : upsPackPackage;
    return std::make_shared<TUPSParamData>(params);
}

void TFrmKargoLogin::TamamClick(TComponent*)
{
    for (TKorEdit* field : {neKulId.get(), neSifre.get()})
        if (field->Text().trimmed().isEmpty()) {
            // The focus is requested first because RaiseWarning leaves the handler. Blanks alone
            // count as empty.
            FocusLater(field);
            RaiseWarning(Msg(37417, "Enter the user name and the password that the carrier has given you")
                             .arg(FCargoData.FCargoCompany == ccUPS ? "ups" : "yurtici"));
        }
    FCargoData.FLogin = {neKulId->Text(), neSifre->Text()};
    // For other operations PnlKargo was hidden, so its presets are not passed on as if the user
    // had entered them.
    if (FCargoData.FOprType == scfCreateShipment)
        FCargoData.FRuntimeParam = Entered();
    ModalResult = mrOk;
}
