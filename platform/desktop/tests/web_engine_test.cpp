// The browser engine behind a control: it comes with the first page, its links and messages reach the form, and it sees
// no file.
#include "platform/base/check.h"
#include "platform/desktop/desktop.h"
#include "platform/desktop/web/engine_sanitizer.h"
#include "platform/system/paths.h"
#include "platform/system/sealed_program.h"
#include "platform/ui/form.h"
#include "platform/ui/screen.h"
#include "platform/ui/controls/web_view.h"
#include <QApplication>
#include <QElapsedTimer>
#include <QFile>
#include <QKeyEvent>
#include <QWidget>
#include <netinet/in.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

// The form under test. It writes what the browser control reports into one list, heard, in the
// order of arrival, so a test clears the list, starts something and then waits for an entry.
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
    // The bool adds 1 for Escape and 0 for another key, so a key that came twice would show as 2.
    void KeyDown(uint16_t& key, unsigned) override { escapes += key == VK_ESCAPE; }
    void Navigate(TComponent*, const QString& url, bool& cancel)
    {
        heard << url;
        // The page stays where it is. The test can therefore run one script after another in the
        // same page, although each asks to leave it.
        cancel = true;
    }
    void Complete(TComponent*, bool success, int, const QString& url)
    {
        // A page loaded from a string completes with an empty address, so its entry is exactly
        // "shown " with the blank at the end. The tests wait for that whole entry.
        heard << (success ? "shown " : "failed ") + url;
    }
    void Message(TComponent*, const QString& text) { heard << text; }
};

// Runs the event loop until done says yes. It is asked after a round of events, so an answer that
// is already there still costs one round. After 30 seconds the result is false, and the CHECK
// around it fails instead of hanging.
static bool Until(const std::function<bool()>& done)
{
    // The clock is started within the initializer, because elapsed() means nothing on a timer that
    // was not started.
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
    // The kernel lists here each library mapped into this process. If the list can't be opened the
    // answer is false, which the check after the first load would notice.
    QFile maps("/proc/self/maps");
    return maps.open(QIODevice::ReadOnly) && maps.readAll().contains("libQt6WebEngineCore");
}

// A stranger's page draws, but calls nobody, whatever frame it takes the means from.
static void SealedPagesCallNobody(TPageForm& form)
{
    // A datagram socket on this machine plays the server that the page tries to call. The port is
    // left at zero, so the system picks a free one, and getsockname reads it back for the page's
    // script.
    const int listener = socket(AF_INET, SOCK_DGRAM, 0);
    sockaddr_in address{.sin_family = AF_INET, .sin_addr = {htonl(INADDR_LOOPBACK)}};
    socklen_t size = sizeof address;
    CHECK(bind(listener, reinterpret_cast<sockaddr*>(&address), size) == 0);
    getsockname(listener, reinterpret_cast<sockaddr*>(&address), &size);
    // The script tries the call from the page itself, from frames with four kinds of source, from
    // a srcdoc frame with another frame inside, and from an object element. "yok" turns into
    // "bulundu" if a frame offers the connection class. The closing script tags are put together
    // from two pieces, since a whole one would end the outer script.
    const QString page = QString(R"(<!DOCTYPE html><html><head><style>p{page-break-after:always}</style></head><body>
        <p>bir</p><p>iki</p><p>üç</p><canvas id=qr width=40 height=40></canvas><b id=found>yok</b>
        <script>
        const call = "for (const w of [window, parent, top]) try { const c = new w.RTCPeerConnection({iceServers:"
            + "[{urls: 'stun:127.0.0.1:%1'}]}); c.createDataChannel('x'); c.createOffer().then(o =>"
            + "c.setLocalDescription(o)); document.title = 'called' } catch (e) {}";
        const found = document.getElementById('found');
        function Try(frame) {
            document.body.appendChild(frame);
            try { frame.contentWindow.eval(call); } catch (e) {}
            try { if (frame.contentWindow.RTCPeerConnection) found.textContent = 'bulundu'; } catch (e) {}
            try { frame.contentDocument.write('<script>' + call + '<' + '/script>'); } catch (e) {}
        }
        eval(call);
        for (const source of ['', 'about:blank', 'javascript:' + call, 'data:text/html,<script>' + call + '<' + '/script>']) {
            const frame = document.createElement('iframe');
            if (source) frame.src = source;
            Try(frame);
        }
        const inner = document.createElement('iframe');
        inner.srcdoc = '<script>' + call + '<' + '/script><iframe src="javascript:' + call + '"></iframe>';
        Try(inner);
        Try(document.createElement('object'));
        const pen = document.getElementById('qr').getContext('2d');
        pen.fillStyle = '#ff0000';
        pen.fillRect(0, 0, 40, 40);
        addEventListener('load', () => document.body.append('çizildi'));
        </script></body></html>)")
                             .arg(ntohs(address.sin_port));
    form.heard.clear();
    form.Sayfa->LoadFromString(SealedPage(page));
    CHECK(Until([&] { return form.heard.contains("shown "); }));
    // One entry means that the page completed once and none of its frames brought a navigation or
    // a message to the form.
    CHECK(form.heard.size() == 1);
    const QString text = form.Sayfa->SaveToString(wbsBodyText), html = form.Sayfa->SaveToString(wbsAll);
    if (!SealedProgram("webpdf").isEmpty()) {  // else no script of theirs runs at all
        CHECK(text.contains("yok") && text.contains("çizildi"));
        // The canvas has become a picture with its pixels in the address, and the script that drew
        // it is gone from the saved text.
        CHECK(html.contains("<img id=\"qr\"") && html.contains("src=\"data:image/png") && !html.contains("getContext"));
    }
    QFile pdf(form.Sayfa->SaveAsPdf());
    // Each of the three paragraphs ends its page, and the canvas with the text after it makes the
    // fourth. The line break in the pattern keeps "/Type /Pages", the node above the pages, out of
    // the count.
    CHECK(pdf.open(QIODevice::ReadOnly) && pdf.readAll().count("/Type /Page\n") == 4);
    pollfd called{listener, POLLIN, 0};
    // A result of 0 means that a whole second passed without a datagram. A call may start late, so
    // looking without waiting would prove little.
    CHECK(poll(&called, 1, 1'000) == 0);
    close(listener);
}

int main(int argc, char** argv)
{
    // Qt wants this set before the application object exists, because the web engine is loaded
    // later and shares its drawing contexts.
    QCoreApplication::setAttribute(Qt::AA_ShareOpenGLContexts);
    QApplication application(argc, argv);
    InstallDesktop();
    const QString secret = NewTempFile("secret.html");
    QFile file(secret);
    // The file really exists and has content, so a refusal further down can't come from a missing
    // file.
    CHECK(file.open(QIODevice::WriteOnly) && file.write("<p>gizli</p>") > 0);
    file.close();

    auto* form = TForm::New<TPageForm>();
    form->Show();
    SettleDesktop();
    // The form with its browser control is already on the screen here. Only the first page may
    // bring the engine's library in.
    CHECK(!EngineLoaded());
    form->Sayfa->LoadFromString("<p>Değişti mi: <b id=t>hayır</b></p><iframe id=f src='file://" + secret
        + "'></iframe>"
          "<script>document.getElementById('t').textContent = 'evet'; chrome.webview.postMessage('hazır');</script>");
    // The message and the completion may come in either order, so both are looked for and their
    // places are not compared.
    CHECK(Until([&] { return form->heard.contains("shown ") && form->heard.contains("hazır"); }));
    CHECK(EngineLoaded() && form->Sayfa->SaveToString(wbsBodyText).contains("evet"));  // the page as its script left it

    // "?" stands for no answer yet. The script's last value arrives through the callback while
    // Until runs the event loop: the file's text if it could be read, "refused" if the request
    // threw.
    QString inside = "?";
    form->Sayfa->ExecScript("let x = new XMLHttpRequest(); x.open('GET', 'file://" + secret
            + "', false); try { x.send(); x.responseText } catch (e) { 'refused' }",
        [&](const QString& text) { inside = text; });
    CHECK(Until([&] { return inside != "?"; }) && inside == "refused");
    form->heard.clear();
    // A relative path, a scheme of the program's own and a web address. Each must arrive exactly
    // as the script wrote it, and alone: "belge/7" is not completed to a full address, and no
    // completion follows it.
    for (const QString command : {"belge/7", "korvanapp://x", "https://example.org/"}) {
        form->Sayfa->ExecScript("location.href = '" + command + "'");
        CHECK(Until([&] { return !form->heard.isEmpty(); }) && form->heard == QStringList{command});
        form->heard.clear();
    }

    WidgetOf(form->Sayfa)->setFocus();  // as a click into the page does
    QString focused;
    CHECK(Until([&] {  // the page lives in another process, and hears of it a little later
        // Only one question is under way at a time. The empty start leads to the first one, "?"
        // waits for its answer, "false" leads to another, and "true" ends the wait.
        if (focused != "?" && focused != "true") {
            focused = "?";
            form->Sayfa->ExecScript("document.hasFocus()", [&](const QString& text) { focused = text; });
        }
        return focused == "true";
    }));
    QKeyEvent escape(QEvent::KeyPress, Qt::Key_Escape, Qt::NoModifier);
    // The key goes to whichever widget inside the browser holds the focus, and sendEvent returns
    // after it was handled, so the count can be checked at once.
    QApplication::sendEvent(QApplication::focusWidget(), &escape);
    CHECK(form->escapes == 1);

    const QString pdf = form->Sayfa->SaveAsPdf();
    QFile made(pdf);
    CHECK(made.open(QIODevice::ReadOnly) && made.read(5) == "%PDF-");

    form->Sayfa->LoadFromString("<!--" + QString(3'000'000, 'x') + "-->");  // larger than an address may be
    // The list was last cleared at the end of the loop above, so this entry belongs to the large
    // page.
    CHECK(Until([&] { return form->heard.contains("shown "); }));
    SealedPagesCallNobody(*form);
    form->Free();
    // Views go by deleteLater, and no event loop runs after this point. Their deletion is
    // therefore sent by hand while the application still exists.
    QApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
    return failures;
}
