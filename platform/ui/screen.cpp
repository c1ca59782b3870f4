#include "platform/ui/screen.h"
#include "platform/base/errors.h"
#include "platform/ui/form.h"
#include <algorithm>

TScreen& Screen()
{
    thread_local TScreen screen;
    return screen;
}

TScreen::~TScreen()
{
    for (TForm* form : forms)
        form->screen = nullptr;
}

TWinControl* TScreen::ActiveControl() const
{
    return active ? active->ActiveControl() : nullptr;
}

void TScreen::SetCursor(int shape)
{
    if (shape == cursor)
        return;
    cursor = shape;
    if (Desktop)
        InDisplayThread([&] { Desktop->SetBusy(shape); });
}

static std::pair<int, int> ScreenSize()
{
    int width = 1366, height = 768;
    if (Desktop)
        InDisplayThread([&] { Desktop->ScreenSize(width, height); });
    return {width, height};
}

int TScreen::Width() const { return ScreenSize().first; }
int TScreen::Height() const { return ScreenSize().second; }

static const bool guarded = [] {                        // posted messages and timers: an error never reaches the event loop
    UnhandledError = [] { Application().HandleException(nullptr); };
    return true;
}();

TApplication& Application()
{
    thread_local TApplication application;
    return application;
}

// Errors of posted messages and timers go the same way as those of an event.
[[maybe_unused]] static const bool installed = (UnhandledError = [] { Application().HandleException(nullptr); }, true);

void TApplication::Terminate()
{
    Terminated = true;
    if (Desktop)
        InDisplayThread([] { Desktop->Quit(); });
}

void TApplication::ProcessMessages() { ::ProcessMessages(); }

void TApplication::HandleException(TComponent* sender)
{
    try {
        throw;
    } catch (const EAbort&) {
    } catch (const std::exception& error) {
        if (OnException)
            return OnException(sender, error);
        if (!Desktop && !TAnswers::Mine().Question)
            throw;
        AskUser(QString::fromUtf8(error.what()), dynamic_cast<const EKorvanWarning*>(&error) ? mkWarning : mkError);
    }
}
