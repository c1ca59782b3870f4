// The factory that a production screen works for, or several of them, parted by ";".
#pragma once
#include "module/ui/controls/edits.h"
#include "module/ui/controls/picker.h"
#include "platform/ui/controls/container.h"
#include "platform/ui/form.h"

class TPlantControl : public TFrame {
public:
    explicit TPlantControl(TComponent* owner, const char* name = "");
    QString PlantCode() const { return lPlantCode->Text(); }
    void SetPlantCode(const QString& code) { lPlantCode->SetText(code); }

    bool AllowNonExistingPlantCodeExit = false;  // the field may be left with a code that no factory has
    bool CokluRehberMi = false;                  // several may be chosen; none is checked

    // From other libraries: LParam 1 takes the code from the QString at WParam, 2 answers a QString that stays until
    // the next question.
    static constexpr unsigned PlantCodeMessage = WM_USER + 55;
    void WndProc(TMessage& message) override;

    Ctl<TGroupBox> grpPlant{this, "grpPlant"};
    Ctl<TKorEdit> lPlantCode{grpPlant, "lPlantCode",
        {.text = "Fabrika Kodu", .max = 35, .button = "lPlantCode_R", .exit = ON(lPlantCodeExit)}};

private:
    void lPlantCodeExit(TComponent*);
    void lPlantCode_RClick(TComponent*);
    QString answered;
};
