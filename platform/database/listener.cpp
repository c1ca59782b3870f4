/*
 * Looks twice a second, from a timer of its own window, for what the channel has heard on the
 * thread's connection, and hands on each text.
 */
#include "platform/database/listener.h"
#include "platform/database/errors.h"

db::Listener::Listener(const Login& own, std::string name, std::function<void(const std::string&)> work)
    : login(own), channel(std::move(name)), heard(std::move(work)), handle(AllocateHWnd([this](TMessage&) { Look(); }))
{
    // The first look comes through the message loop too, not out of the constructor, and need not
    // wait for the timer.
    PostMessage(handle, WM_USER);
    SetTimer(handle, 500);
}

void db::Listener::Look()
{
    std::vector<std::string> texts;
    try {
        texts = ConnectionFor(login)->heard(channel);
    } catch (const EKorDataBaseError&) {  // the server may come back
    }
    // Whatever the first look brought, even a failure, is replaced by one empty text.
    if (!std::exchange(begun, true))
        texts = {""};
    for (const std::string& text : texts)
        heard(text);
}
