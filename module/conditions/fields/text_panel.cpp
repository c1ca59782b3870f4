// The panel whose values come and go as texts.
#include "module/conditions/fields/field_panels.h"
#include "module/core/format/dates.h"
#include "module/core/format/numbers.h"
#include "platform/base/errors.h"
#include <QJsonArray>
#include <QJsonDocument>

// Needs a control in KulAlanObj, and one of the class that EkranKontrolTipi stands for: the casts
// do not check it.
static QString GetCustCtrlValue(const TKulAlanNesne& field)
{
    TWinControl* control = field.KulAlanObj;
    switch (field.EkranKontrolTipi) {
    // With nothing selected the index is -1, for which value() gives an empty text.
    case CustCtrlCombo: return field.AlanItemList.value(static_cast<TComboBox*>(control)->ItemIndex());
    case CustCtrlRadioGrp: return field.AlanItemList.value(static_cast<TRadioGroup*>(control)->ItemIndex());
    // Indexed without a range check, relying on ReadKulAlanFields to leave a check box at least
    // two choices.
    case CustCtrlChBox: return field.AlanItemList[static_cast<TCheckBox*>(control)->Checked() ? 0 : 1];
    case CustCtrlChListBox: return QString::number(static_cast<TDBCheckListBox*>(control)->GetCheckedMask());
    default:
        return field.AlanTipi == CustFldTarih ? NormalizeCustCtrlValue(control->Text(), ftDateTime) : control->Text();
    }
}

static void SetCustCtrlValue(const TKulAlanNesne& field, const QString& value)
{
    TWinControl* control = field.KulAlanObj;
    // A value that is not among the choices gives -1: nothing is selected in a combo or radio
    // group, and a check box is not ticked.
    const int choice = int(field.AlanItemList.indexOf(value));
    switch (field.EkranKontrolTipi) {
    case CustCtrlCombo: return static_cast<TComboBox*>(control)->SetItemIndex(choice);
    case CustCtrlRadioGrp: return static_cast<TRadioGroup*>(control)->SetItemIndex(choice);
    case CustCtrlChBox: return static_cast<TCheckBox*>(control)->SetChecked(choice == 0);
    case CustCtrlChListBox:
        // The value is a mask with one bit for each choice: 5 ticks the first and the third and
        // clears the others. The remainder keeps the shift within the width of the number.
        for (int i = 0; i < field.AlanItemList.size(); i++)
            static_cast<TCheckListBox*>(control)->SetChecked(i, unsigned(StrToIntNoSeparators(value)) >> (i % 32) & 1);
        return;
    default: control->SetText(value.isEmpty() ? value : NormalizeCustCtrlValue(value, field.FieldType()));
    }
}

// The name of the control is stored with the value because SetCustCtrlItemsValues finds the field
// again by it.
static TUretCustCtrlItem ItemOf(const TKulAlanNesne& field, const QString& value)
{
    return {field.KulAlanObj->Name(), value, field.AlanAdi, field.FieldType()};
}

TWinControl* TUretKulTanSaha::NewEdit(const TKulAlanNesne& field, const char* name)
{
    if (field.AlanTipi == CustFldTarih) {
        auto* date = new TKorMaskEdit(this, name);
        date->SetEditMask(GetDateEditMask());
        return date;
    }
    // Indexed by AlanTipi. Dates have returned above, so the five kinds before CustFldTarih are
    // enough.
    constexpr TTypeOfField types[] = {taChar, taString, taInteger, taDouble, taByte};
    auto* edit = new TKorEdit(this, name);
    edit->TypeOfField = types[field.AlanTipi];
    return edit;
}

TUretCustCtrlItemArray TUretKulTanSaha::GetNewCustCtrlItemsInstance() const
{
    TUretCustCtrlItemArray items;
    for (const TKulAlanNesne& field : UserDefinedObj.Fields)
        items.push_back(ItemOf(field, GetCustCtrlValue(field)));
    return items;
}

// Takes the texts as the row gives them and does not look at what the controls show.
TUretCustCtrlItemArray TUretKulTanSaha::GetNewCustCtrlItemsInstance(TDataSet& row) const
{
    TUretCustCtrlItemArray items;
    for (const TKulAlanNesne& field : UserDefinedObj.Fields)
        items.push_back(ItemOf(field, row.FieldByName(field.AlanAdi).AsString()));
    return items;
}

// Items without a matching control are ignored, and of two for the same control the later one
// wins.
void TUretKulTanSaha::SetCustCtrlItemsValues(const TUretCustCtrlItemArray& items)
{
    for (const TUretCustCtrlItem& item : items)
        if (const TKulAlanNesne* field = UserDefinedObj.FindKulAlanByCtrlName(item.CtrlName))
            SetCustCtrlValue(*field, item.CtrlValue);
}

void TUretKulTanSaha::SetCustCtrlItemsValuesFromJSON(const QString& json)
{
    TUretCustCtrlItemArray items;
    // An empty item for each field goes first, so a field that the text does not mention is
    // cleared and does not keep its former value. A text that is no JSON clears them all.
    for (const TKulAlanNesne& field : UserDefinedObj.Fields)
        items.push_back(ItemOf(field, {}));
    // Only the control name and the value are filled in, as no more is read when the items are
    // applied.
    for (const QJsonValue& control : QJsonDocument::fromJson(json.toUtf8())["Controls"].toArray())
        items.push_back({control["Name"].toString(), control["Value"].toString()});
    SetCustCtrlItemsValues(items);
}

void TUretKulTanSaha::SetUserFieldDefaultValues()
{
    for (const TKulAlanNesne& field : UserDefinedObj.Fields)
        SetCustCtrlValue(field, field.OnDeger);
}

// True if no required field is empty. Otherwise the handler is given the control and the answer is
// false, or, without a handler, a warning is raised.
bool TUretKulTanSaha::BeforePost(const TUretCustCtrlItemArray& items)
{
    TWinControl* empty = Point(UserDefinedObj.ControlEkFieldsBeforeInsert(items));
    if (empty && !OnKulAlanBeforePostWarning)
        RaiseWarning("Kullanıcı tanımlı sahalardan, zorunlu sahaları girmelisiniz!");
    if (empty)
        OnKulAlanBeforePostWarning(empty);
    return !empty;
}
