// A slider: a whole number between two limits, moved with the mouse or the arrow keys.
#pragma once
#include "platform/ui/controls/container.h"

class TTrackBar : public TProgressBar {
public:
    explicit TTrackBar(TComponent* owner, const char* name = "") : TProgressBar(owner, name) { TabStop = true; }
    void Slide(int to);  // as the user does
    bool IsField() const override { return true; }
    TNotifyEvent OnChange;
protected:
    bool KeyAction(uint16_t key, unsigned shift) override;
};
