/*
 * Lays a remark over the panels of a status bar for ten seconds and then uncovers them. The first
 * remark makes a TStatusNotice in the bar, and later calls find that one again by its name.
 */
#include "module/ui/framework/status_notice.h"
#include "module/ui/framework/small_windows.h"
#include "platform/base/timer.h"
#include "platform/ui/controls/container.h"
#include "platform/ui/form.h"

namespace {
class TStatusNotice : public TTimer {  // lives in its status bar, and gives the panels back when its time is over
public:
    explicit TStatusNotice(TStatusBar& status) : TTimer(&status, "Notice"), bar(status)
    {
        SetInterval(10'000);
        OnTimer = Method(this, &TStatusNotice::Over);
    }
    void Show(const QString& notice)
    {
        text = notice;
        bar.SetSimpleText(text);
        bar.SetSimplePanel(true);
        bar.SetFontColor(clMaroon);
        // Off and on again starts the interval anew, so a second remark gets its full time.
        SetEnabled(false);
        SetEnabled(true);
    }
    void Precede(const QString& deed)  // while it is shown
    {
        if (bar.SimplePanel() && bar.SimpleText() == text)
            Show(deed + "   " + text);
    }
private:
    void Over(TComponent*)
    {
        SetEnabled(false);
        if (bar.SimpleText() != text)  // something else stands there by now
            return;
        bar.SetSimplePanel(false);
        bar.SetFontColor(clDefault);
    }
    TStatusBar& bar;
    QString text;
};
}

static TStatusNotice* NoticeIn(const TStatusBar& bar)
{
    // The cast relies on nothing else in a status bar being named "Notice"; null means no remark
    // was told there yet.
    return static_cast<TStatusNotice*>(bar.FindComponent("Notice"));
}

void TellDeed(TStatusBar& bar, int panel, const QString& deed)
{
    const QString told = "✓ " + deed;
    // Written even while a remark covers the panels, so the deed is there to read once they come
    // back.
    bar.SetPanel(panel, told);
    if (TStatusNotice* notice = NoticeIn(bar))
        notice->Precede(told);
}

void TellInStatusLine(const TControl& part, const QString& text)
{
    if (!part.Form())
        return;
    for (TControl* control : part.Form()->Controls())
        if (auto* bar = dynamic_cast<TStatusBar*>(control); bar && bar->Visible()) {
            TStatusNotice* notice = NoticeIn(*bar);
            return (notice ? notice : new TStatusNotice(*bar))->Show(text);
        }
    // Reached only when the form has no visible status bar.
    ShowHintWindow(text);
}
