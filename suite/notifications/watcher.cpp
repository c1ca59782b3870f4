// The shell's button for notifications: it counts the unread ones and opens their list. One's own need no right.
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/ui/services/service_call.h"
#include "platform/database/errors.h"
#include "platform/database/listener.h"
#include "platform/system/suite_libraries.h"
#include "platform/ui/screen.h"
#include "suite/notifications/list_form.h"

namespace {
// A list that is hidden is passed over, so that the button opens a new one.
TBildirimlerFrm* OpenNotificationList()
{
    for (TForm* form : Screen().Forms())
        if (auto* list = dynamic_cast<TBildirimlerFrm*>(form); list && list->Visible())
            return list;
    return nullptr;
}

// Keeps the button's count up to date. The listener's callback only posts a message to the hidden
// window; Wake handles that message as well as the timer's and lets Receive ask the database. The
// button is the owner, which is why nobody keeps the pointer made at registration.
class TNotificationWatcher : public TComponent {
public:
    explicit TNotificationWatcher(TButton& shown) : TComponent(&shown, "NotificationWatcher"), button(shown)
    {
        button.OnClick = Method(this, &TNotificationWatcher::ButtonClick);
        ShowCount(0);
        // Works on copies and does no query itself. The commas keep numbers apart: ",7," is found
        // in ",3,7," but not in ",17,". An empty text is meant for everybody.
        const auto heard = [handle = handle, own = ',' + std::to_string(user) + ','](const std::string& users) {
            if (users.empty() || users.find(own) != std::string::npos)
                PostMessage(handle, WM_USER);
        };
        if (user > 0)
            listener.emplace(NeededSession().Login(), kNotificationChannel, heard);
    }
protected:
    ~TNotificationWatcher() override
    {
        // The listener goes first, because its callback posts to the handle.
        listener.reset();
        DeallocateHWnd(handle);
    }
private:
    void Wake()
    {
        constexpr int later = 2000;
        // The arrival stamps would become part of that transaction and be lost if it were rolled
        // back.
        if (Database().inTransaction())  // somebody's window is waiting in the middle of his work
            return SetTimer(handle, later);
        try {
            Receive();
        } catch (const EKorDataBaseError&) {  // nobody asked; the listener calls again when the server is back
            SetTimer(handle, 0);
        }
    }

    void Receive()
    {
        // A release 30 days off is 2,592,000,000 ms, too much for an int, so the timer runs a day
        // at most and the rest is worked out again. The lower bound keeps a release that has just
        // passed from giving 0, the value for no timer.
        constexpr qint64 soonest = 1000, latest = 24 * 60 * 60 * 1000;
        const QDateTime now = QDateTime::currentDateTime();
        const TInboxNews news = ReceiveNotifications(user, now);
        SetTimer(
            handle, news.nextRelease.isValid() ? int(std::clamp(now.msecsTo(news.nextRelease), soonest, latest)) : 0);
        ShowCount(news.unread);
        if (Host && !news.newest.isEmpty())
            Host->Notify(Msg(-6119, "Notification") + ": " + news.newest);
        if (TBildirimlerFrm* list = OpenNotificationList())
            list->Event([list] { list->Fill(); });
    }

    void ShowCount(int unread)
    {
        const QString name = Msg(33460, "Notifications");
        button.SetCaption(unread ? QString("%1 (%2)").arg(name).arg(unread) : name);
        button.SetFontStyle(unread ? TSetOf<TFontStyle>{fsBold} : TSetOf<TFontStyle>());
    }

    void ButtonClick(TComponent*)
    {
        // The same two numbers under which the list is registered as a program.
        const ProgramScope program(1, 971);
        TForm* list = OpenNotificationList();
        (list ? list : TForm::New<TBildirimlerFrm>(this))->Show();
    }

    TButton& button;
    const int user = GetSSOUserId();
    const THandle handle = AllocateHWnd([this](TMessage&) { Wake(); });
    std::optional<db::Listener> listener;
};

[[maybe_unused]] const bool watcherRegistered = [] {
    RegisterExport<void(TBasisClass&, TButton&)>(
        "Bildirim", "BildirimleriIzle", [](TBasisClass&, TButton& button) { new TNotificationWatcher(button); });
    return true;
}();
}
