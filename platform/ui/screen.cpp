#include "platform/ui/screen.h"
#include "platform/base/errors.h"
#include "platform/ui/form.h"
#include <QCoreApplication>
#include <atomic>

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

TWinControl* TScreen::ActiveControl() const { return active ? active->ActiveControl() : nullptr; }

static bool InDisplay() { return Desktop && Desktop->Thread == std::this_thread::get_id(); }

void TScreen::SetCursor(int shape)
{
    if (shape != cursor && InDisplay())  // a worker has no mouse
        Desktop->SetBusy(shape);
    cursor = shape;
}

static TSize ScreenSize()
{
    static std::atomic<TSize> known{{1366, 768}};  // workers do not wait for the display
    if (InDisplay()) {
        TSize size;
        Desktop->ScreenSize(size.w, size.h);
        if (size.w && size.h)
            known = size;
    }
    return known;
}

int TScreen::Width() const { return ScreenSize().w; }
int TScreen::Height() const { return ScreenSize().h; }

static const bool guarded = [] {  // posted messages and timers: an error never reaches the event loop
    UnhandledError = [] { Application().HandleException(nullptr); };
    return true;
}();

TApplication& Application()
{
    thread_local TApplication application;
    return application;
}

// Errors of posted messages and timers go the same way as those of an event.
[[maybe_unused]] static const bool installed = (
    UnhandledError = [] { Application().HandleException(nullptr); }, true);

void TApplication::Terminate()
{
    Terminated = true;
    if (Desktop)
        InDisplayThread([] { Desktop->Quit(); });
}

void TApplication::ProcessMessages()
{
    ::ProcessMessages();
    if (InDisplay())
        QCoreApplication::processEvents();  // keys, mouse and painting
}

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
