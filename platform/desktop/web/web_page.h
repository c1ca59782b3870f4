// The browser engine stands in a library of its own, loaded when the first page is shown.
#pragma once
#include "platform/ui/controls/web_view.h"
class QWidget;

struct WebEvents {
    std::function<bool(const QString& url)> Navigate;  // a link was followed; false: the page stays
    std::function<void(bool success, int status, const QString& url)> Loaded;
    std::function<void(const QString& text)> Message;
};
struct WebPage : TWebEngine {
    virtual QWidget* Widget() = 0;
    virtual void Show(const QString& html, const QString& url) = 0;  // one of them is empty
    virtual void OfferCopying(const QString& caption) = 0;           // in the page's menu
};

// What the scripts of a stranger's page build, without them; empty when they do not end. For a program that is shut
// away.
QString BuiltPage(const QString& html);

// Cookies and the cache of all pages lie in the folder that the first one names; without one nothing is kept. Null,
// with the reason, where the engine cannot run.
using WebPageMaker = WebPage* (*)(QWidget* parent, const WebEvents& events, const QString& folder, QString& reason);
extern "C" WebPage* MakeWebPage(QWidget* parent, const WebEvents& events, const QString& folder, QString& reason);
