// The browser engine behind a control: it comes with the first page, its links and messages reach the form, and it sees
// no file.
#include "platform/base/check.h"
#include "platform/desktop/desktop.h"
#include "platform/desktop/web/engine_sanitizer.h"
#include "platform/system/paths.h"
#include "platform/ui/form.h"
#include "platform/ui/screen.h"
#include "platform/ui/controls/web_view.h"
#include <QApplication>
#include <QElapsedTimer>
#include <QFile>
#include <QKeyEvent>
#include <QWidget>

class TPageForm : public TForm {
public:
    TPageForm() : TForm(nullptr, "PageForm")
    {
        SetBounds(0, 0, 500, 400);
        Sayfa->OnBeforeNavigate2 = Method(this, &TPageForm::Navigate);
        Sayfa->OnNavigateComplated = Method(this, &TPageForm::Complete);
        Sayfa->OnWebMessageReceived = Method(this, &TPageForm::Message);
    }
    Ctl<TKorWebBrowser> Sayfa{this, "Sayfa", {.align = alClient}};
    QStringList heard;
    int escapes = 0;
    void KeyDown(uint16_t& key, unsigned) override { escapes += key == VK_ESCAPE; }
    void Navigate(TComponent*, const QString& url, bool& cancel)
    {
        heard << url;
        cancel = true;
    }
    void Complete(TComponent*, bool success, int, const QString& url)
    {
        heard << (success ? "shown " : "failed ") + url;
    }
    void Message(TComponent*, const QString& text) { heard << text; }
};

static bool Until(const std::function<bool()>& done)
{
    for (QElapsedTimer time =
             [] {
                 QElapsedTimer t;
                 t.start();
                 return t;
             }();
         time.elapsed() < 30'000;) {
        QApplication::processEvents(QEventLoop::WaitForMoreEvents, 50);
        if (done())
            return true;
    }
    return false;
}

static bool EngineLoaded()
{
    QFile maps("/proc/self/maps");
    return maps.open(QIODevice::ReadOnly) && maps.readAll().contains("libQt6WebEngineCore");
}

int main(int argc, char** argv)
{
    QCoreApplication::setAttribute(Qt::AA_ShareOpenGLContexts);
    QApplication application(argc, argv);
    InstallDesktop();
    const QString secret = NewTempFile("secret.html");
    QFile file(secret);
    CHECK(file.open(QIODevice::WriteOnly) && file.write("<p>gizli</p>") > 0);
    file.close();

    auto* form = TForm::New<TPageForm>();
    form->Show();
    SettleDesktop();
    CHECK(!EngineLoaded());
    form->Sayfa->LoadFromString("<p>Değişti mi: <b id=t>hayır</b></p><iframe id=f src='file://" + secret
        + "'></iframe>"
          "<script>document.getElementById('t').textContent = 'evet'; chrome.webview.postMessage('hazır');</script>");
    CHECK(Until([&] { return form->heard.contains("shown ") && form->heard.contains("hazır"); }));
    CHECK(EngineLoaded() && form->Sayfa->SaveToString(wbsBodyText).contains("evet"));  // the page as its script left it

    QString inside = "?";
    form->Sayfa->ExecScript("let x = new XMLHttpRequest(); x.open('GET', 'file://" + secret
            + "', false); try { x.send(); x.responseText } catch (e) { 'refused' }",
        [&](const QString& text) { inside = text; });
    CHECK(Until([&] { return inside != "?"; }) && inside == "refused");
    form->heard.clear();
    for (const QString command : {"belge/7", "korvanapp://x", "https://example.org/"}) {
        form->Sayfa->ExecScript("location.href = '" + command + "'");
        CHECK(Until([&] { return !form->heard.isEmpty(); }) && form->heard == QStringList{command});
        form->heard.clear();
    }

    WidgetOf(form->Sayfa)->setFocus();  // as a click into the page does
    QString focused;
    CHECK(Until([&] {  // the page lives in another process, and hears of it a little later
        if (focused != "?" && focused != "true") {
            focused = "?";
            form->Sayfa->ExecScript("document.hasFocus()", [&](const QString& text) { focused = text; });
        }
        return focused == "true";
    }));
    QKeyEvent escape(QEvent::KeyPress, Qt::Key_Escape, Qt::NoModifier);
    QApplication::sendEvent(QApplication::focusWidget(), &escape);
    CHECK(form->escapes == 1);

    const QString pdf = form->Sayfa->SaveAsPdf();
    QFile made(pdf);
    CHECK(made.open(QIODevice::ReadOnly) && made.read(5) == "%PDF-");

    form->Sayfa->LoadFromString("<!--" + QString(3'000'000, 'x') + "-->");  // larger than an address may be
    CHECK(Until([&] { return form->heard.contains("shown "); }));
    form->Free();
    QApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
    return failures;
}
