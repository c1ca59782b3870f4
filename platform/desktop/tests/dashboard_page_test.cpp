// The dashboard page in the real browser engine: every kind is drawn, data stay data, and the picture is saved.
#include "module/core/session/login.h"
#include "module/core/session/session.h"
#include "module/ui/dashboards/windows/visuals_forms.h"
#include "module/data/dataset/xquery.h"
#include "platform/base/check.h"
#include "platform/database/test_database.h"
#include "platform/desktop/desktop.h"
#include "platform/desktop/web/engine_sanitizer.h"
#include "platform/system/paths.h"
#include "platform/ui/dialogs.h"
#include <QApplication>
#include <QDeadlineTimer>
#include <QImage>
#include <QThread>

// Runs the event loop until the condition holds or two minutes have passed; the page's answers
// need that loop, so a plain sleep would not do. The condition is asked first, and again after
// each round.
static bool Until(const std::function<bool()>& done)
{
    for (const QDeadlineTimer limit(120'000); !done(); QThread::msleep(5)) {
        if (limit.hasExpired())
            return false;
        QApplication::processEvents();
    }
    return true;
}

static QString Ask(TKorWebBrowser& page, const QString& script)
{
    // The callback may come after this function has given up, so it shares the answer instead of
    // pointing into the stack. A lost engine or a timeout gives an empty text, just like an empty
    // answer.
    const auto answer = std::make_shared<std::optional<QString>>();
    page.ExecScript(script, [answer](const QString& text) { *answer = text; });
    Until([&] { return answer->has_value() || !page.Engine; });
    return answer->value_or(QString());
}

int main(int argc, char** argv)
{
    // This has to be set before the application object is made.
    QCoreApplication::setAttribute(Qt::AA_ShareOpenGLContexts);
    QApplication application(argc, argv);
    InstallDesktop();
    const db::TestDatabase database;
    const auto session = LogIn({.user = "demo", .password = "demo"}, database.login());
    const SessionScope inForce(session.get());
    CHECK(ChartScriptInstalled());
    if (failures)
        return failures;
    // The first name contains a tag, so the check for .markup below shows whether data became
    // elements.
    TXQuery().Execute(
        "update dwveriseti set vtsorgu = '* FROM (VALUES (''<b class=markup>Çay'', 60, 1500.5), (''Un'', 25, -300),"
        " (''Şeker'', 15, 900)) T(AD, A, B)'");
    TXQuery().Execute(
        "insert into dwgorsel (kod, baslik, gorseltipi, sahalar1, sahalar2, yataycubuk, verisetiid, baslik_sahasi,"
        " gosterge_maksdeger, gosterge_yesildeger2, gosterge_sarideger2, gosterge_kirmizideger2)"
        " select k, k, t, a, b, y, 1, 'AD', 100, 50, 80, 100 from (values ('pie', 2, 'A', '', '0'),"
        " ('donut', 7, 'A', '', '0'), ('gauge', 1, 'A', '', '0'), ('bars', 3, 'B', '', '0'), ('across', 3, 'B', '', "
        "'1'),"
        " ('line', 3, '', 'B', '0'), ('both', 3, 'B', 'A', '0'), ('groups', 3, 'A,B', '', '0')) v(k, t, a, b, y)");
    // Eight numbers, as many as the rows inserted above, and the list make nine cards: the 4, 4
    // and 1 expected on the three tabs.
    TFilterDic charts;
    for (int number = 3; number <= 10; number++)
        charts[number];
    charts[1];  // a list

    auto* form = TForm::New<TfrmFormBazindaGorsel>(charts);
    form->Show();
    const char* const drawn =
        "[...document.querySelectorAll('.card')].filter(c => c.querySelector('canvas, .rows')).length";
    for (const auto& [tab, cards] : {std::pair{0, "4"}, {1, "4"}, {2, "1"}}) {
        form->pgMain->SelectPage(form->pgMain->Pages(tab));
        SettleDesktop();
        TKorWebBrowser& page = form->CurrentBrowser();
        // A failed card ends the waiting early; the next check then compares the number of cards
        // drawn.
        CHECK(Until([&] {
            return Ask(page, drawn) == cards || Ask(page, "document.querySelectorAll('.failed').length").toInt();
        }));
        CHECK(Ask(page, drawn) == cards && Ask(page, "document.querySelectorAll('.markup').length") == "0");
    }

    const QString file = NewTempFile("chart.png");
    bool saved = false;
    // Must be in place before the click. The dialog receives the file name, and the question ends
    // the wait below.
    const TPreparedAnswers answers({.Question =
                                        [&](const QString&, int) {
                                            saved = true;
                                            return int(mrOk);
                                        },
        .Dialog =
            [&](TCommonDialog& dialog) {
                static_cast<TSaveDialog&>(dialog).FileName = file;
                return int(mrOk);
            }});
    form->CurrentBrowser().ExecScript("document.querySelector('.export-image').click()");
    // A missing or unreadable file gives a null image of width 0.
    CHECK(Until([&] { return saved; }) && QImage(file).width() > 300);
    form->Free();
    // Deferred deletions wait for an event loop, and none runs after this, so they are sent while
    // session and database still exist.
    QApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
    return failures;
}
