// Calls a handler again and again, in the thread and with the session of the form that owns it.
#pragma once
#include "platform/base/component.h"

class TTimer : public TComponent {  // tests move the clock on: AdvanceTimers in window_messages.h
public:
    explicit TTimer(TComponent* owner, const char* name = "") : TComponent(owner, name) { Start(); }
    int Interval() const { return interval; }  // milliseconds; 0: never
    void SetInterval(int milliseconds);
    bool Enabled() const { return enabled; }
    void SetEnabled(bool on);
    const TPropTable& PropTable() const override;
    TNotifyEvent OnTimer;
protected:
    ~TTimer() override;
private:
    void Start();
    uint32_t handle = 0;
    int interval = 1000;
    bool enabled = true;
};
