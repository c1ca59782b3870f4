/*
 * A timer is a message handle whose messages call OnTimer, with the session that was current when
 * the handle was made.
 */
#include "platform/base/timer.h"
#include "platform/base/property_table.h"
#include "platform/base/window_messages.h"

PUBLISH(TTimer, TComponent, PAIR(TTimer, Interval), PAIR(TTimer, Enabled), FIELD(TTimer, OnTimer))

TTimer::~TTimer()
{
    if (handle)
        DeallocateHWnd(handle);
}

void TTimer::SetInterval(int milliseconds)
{
    interval = milliseconds;
    Start();
}

void TTimer::SetEnabled(bool on)
{
    enabled = on;
    Start();
}

void TTimer::Start()
{
    if (!handle && enabled)
        handle = AllocateHWnd([this](TMessage&) { Event([this] { OnTimer(this); }); }, CurrentSession(),
            Owner() ? Owner()->WindowHandle() : 0);
    // A disabled timer keeps its handle and gets interval 0, so SetInterval alone does not start
    // it.
    if (handle)
        SetTimer(handle, enabled ? interval : 0);
}
