// Tells which step a long piece of work has reached, and since when. Its owner tells each step before it begins, and
// frees the window when the work is done.
#pragma once
#include "module/ui/framework/base_form.h"
#include "platform/ui/controls/container.h"
#include "platform/ui/controls/edit.h"
#include "platform/ui/controls/picture.h"

struct TFormMessage {
    QString StepInfo, StepDesc{};
    bool UpdateStepTime = true;  // the step begins now
};

class TfrmScheduleProgress : public TBasisKorForm {
public:
    explicit TfrmScheduleProgress(TComponent* owner = nullptr);
    bool NeedsFormNavigator() const override { return false; }
    void Show() override;  // only where the user sees it, and not on the web desktop
    void ShowStep(const TFormMessage& message);
    void WriteMessage(
        const TFormMessage& message);  // for work in the window's own thread: on the screen before it goes on

    // clang-format off
    Ctl<TPanel> pnlUst{this, "pnlUst", {.at = {0, 0, 0, 36}, .align = alTop}};
    Ctl<TImage> imgUst{pnlUst, "imgUst", {.at = {4, 2, 32, 32}}};
    Ctl<TPanel> pnlOrta{this, "pnlOrta", {.align = alClient}};
    Ctl<TEdit> neStepInfo{pnlOrta, "neStepInfo", {.label = 6348, .chars = 44}};
    Ctl<TEdit> neTime{pnlOrta, "neTime", {.label = 3944, .chars = 44}};
    Ctl<TMemo> neStepDesc{pnlOrta, "neStepDesc", {.label = 6349, .chars = 44}};
    // clang-format on
};
