/*
 * Holds one plant code, or several joined by ";", in a single text field that is the only store of
 * the value. Typing, the picker and messages from other libraries all read or write that field,
 * and leaving it fills in the default or checks the code.
 */
#include "module/mrp/dialogs/controls/plant_control.h"
#include "module/core/messages/catalogue.h"
#include "module/mrp/rules/params/plants.h"

TPlantControl::TPlantControl(TComponent* owner, const char* name) : TFrame(owner, name)
{
    grpPlant->SetCaption(GetModuleMessageText(-7017));
    static_cast<TLabel*>(FindComponent("lPlantCode_L"))->SetCaption(Msg(16, 2880, "Plant"));
    auto& picker = *static_cast<TRehberBtn*>(FindComponent("lPlantCode_R"));
    picker.SetHint(Msg(16, 3688, "Choose a plant"));
    picker.OnClick = Method(this, &TPlantControl::lPlantCode_RClick);
    SetPlantCode(DefaultPlant);
}

void TPlantControl::WndProc(TMessage& message)
{
    if (message.Msg != PlantCodeMessage)
        return TFrame::WndProc(message);
    if (message.LParam == 1)
        SetPlantCode(*reinterpret_cast<const QString*>(message.WParam));
    else if (message.LParam == 2) {
        // The caller gets a pointer, so the text is kept in a member that outlives this call.
        answered = PlantCode();
        message.Result = reinterpret_cast<intptr_t>(&answered);
    }
}

void TPlantControl::lPlantCodeExit(TComponent*)
{
    if (PlantCode().trimmed().isEmpty())
        SetPlantCode(DefaultPlant);
    // An unknown code pulls the cursor back into the field. The default plant passes without a
    // lookup, and a list of several is not checked.
    if (!CokluRehberMi && !AllowNonExistingPlantCodeExit && PlantCode() != DefaultPlant
        && !PlantCodeExists(PlantCode()))
        lPlantCode->SetFocus();
}

void TPlantControl::lPlantCode_RClick(TComponent*)
{
    const TPickerRequest plants{.table = "URMSUBEDEPOFABRIKA",
        .columns = {{"FABRIKA_KODU", "Fabrika Kodu"}},
        .caption = Msg(16, 2881, "Plants"),
        .noneAllowed = true};
    QStringList codes;
    if (!CokluRehberMi) {
        const auto chosen = ShowTablePicker(plants);
        if (!chosen)
            return;
        codes = {chosen->Key()};
    } else {
        // The codes already in the field are handed to the picker; empty parts are dropped, so
        // "01;;02" gives 01 and 02.
        const auto chosen = ShowMultiPicker(plants, PlantCode().split(';', Qt::SkipEmptyParts));
        if (!chosen)
            return;
        for (const TPickedRow& row : *chosen)
            codes += row.Key();
    }
    SetPlantCode(codes.join(';'));
    lPlantCode->SetFocus();
    if (CokluRehberMi)
        Form()->SelectNext();
}
