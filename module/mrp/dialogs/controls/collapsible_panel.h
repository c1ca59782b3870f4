// The title bar above the restrictions of a production report: "+" shows them, "-" hides them.
#pragma once
#include "module/ui/controls/small_data_controls.h"

class TUretimCollapsiblePanel : public TCRMSeperator {
public:
    explicit TUretimCollapsiblePanel(TComponent* owner, const char* name = "");
    void Click() override;                  // remembered for the user
    void SetIsPnlExpand(bool on) override;  // by the program: is not
protected:
    QString Key() const override;
    void ShowState(bool on) override;
private:
    TSpeedButton* const button;
    void ButtonClick(TComponent*) { Click(); }
};
