// The panel whose values stand in the row of a query.
#include "module/conditions/fields/field_panels.h"
#include "module/core/messages/catalogue.h"
#include "module/ui/framework/base_form.h"
#include "platform/base/errors.h"

// Ties the controls of a field panel to the current row behind DataSource and can show the same
// fields in a larger modal window. Drawing makes the controls and calls Bind for each, so
// DataSource has to be set before. Typed text reaches the row through the data links, which is why
// checking and enlarging first call StoreTypedValues. Both panels share one DataSource, so no
// values are copied between them.
TWinControl* TPnlCRMKulAlan::NewEdit(const TKulAlanNesne&, const char* name) { return new TDBKEdit(this, name); }

void TPnlCRMKulAlan::Bind(const TKulAlanNesne& field)
{
    field.KulAlanObj->DataLink()->SetDataField(field.AlanAdi);
    field.KulAlanObj->DataLink()->SetDataSource(DataSource);
}

void TPnlCRMKulAlan::SetUserFieldDefaultValues()
{
    if (!Query() || !Query()->Active())
        return;
    // A check box without a default gets its unchecked text, the second list item, so that the row
    // holds one of its two values from the start.
    for (const TKulAlanNesne& field : UserDefinedObj.Fields)
        if (!field.OnDeger.isEmpty())
            SetFieldFromText(Query()->FieldByName(field.AlanAdi), field.OnDeger);
        else if (field.EkranKontrolTipi == CustCtrlChBox)
            SetFieldFromText(Query()->FieldByName(field.AlanAdi), field.AlanItemList[1]);
}

void TPnlCRMKulAlan::StoreTypedValues()
{
    for (const TKulAlanNesne& field : UserDefinedObj.Fields)
        field.KulAlanObj->DataLink()->UpdateRecord();
}

TWinControl* TPnlCRMKulAlan::ControlFieldsMustBeEntered()
{
    // The check reads the row, so text still being typed has to be there first.
    StoreTypedValues();
    return Query() && Query()->Active() ? Point(UserDefinedObj.ControlEkFieldsBeforeInsert(*Query())) : nullptr;
}

namespace {
class TCrmKulAlanForm : public TKorForm {
public:
    TCrmKulAlanForm(const TPnlCRMKulAlan& of, const QString& caption)
        : TKorForm(nullptr, "CrmKulAlanForm", {.width = 920, .height = 400})
    {
        SetCaption(caption);
        Position = poMainFormCenter;
        PnlCrmKulTanimliAlan->Tables = of.Tables;
        PnlCrmKulTanimliAlan->DataSource = of.DataSource;
        // Drawing reads Tables and binds to DataSource, so both are set above.
        PnlCrmKulTanimliAlan->DrawUserDefinedFields();
        // What a lock or a right keeps from the user in the document stays closed to him here.
        for (const TKulAlanNesne& field : PnlCrmKulTanimliAlan->UserDefinedObj.Fields) {
            // A field without a control in the document's panel is hidden here.
            const TWinControl* there = of.FieldControl(field.AlanAdi);
            field.KulAlanObj->SetVisible(there && there->Visible());
            field.KulAlanObj->SetEnabled(there && there->Enabled() && of.Enabled());
        }
    }
    bool NeedsFormNavigator() const override { return false; }
    Ctl<TPnlCRMKulAlan> PnlCrmKulTanimliAlan{this, "PnlCrmKulTanimliAlan", {.align = alClient}};
private:
    void GolgeTextEnter(TComponent*) { Close(); }  // after the last field
    Ctl<TEdit> GolgeText{this, "GolgeText", {.chars = -1, .enter = ON(GolgeTextEnter)}};
};
}

void TPnlCRMKulAlan::ShowEnlarged(const QString& caption)
{
    StoreTypedValues();
    // The deleter calls Free, also when ShowModal leaves by an exception.
    const std::unique_ptr<TCrmKulAlanForm, void (*)(TCrmKulAlanForm*)> form(
        TForm::New<TCrmKulAlanForm>(*this, caption), [](TCrmKulAlanForm* f) { f->Free(); });
    form->ShowModal();
    // The control last used may still hold text that is not in the row, and it goes with the form.
    form->PnlCrmKulTanimliAlan->StoreTypedValues();
}
