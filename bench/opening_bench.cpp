// From the menu to the cursor: the entry form of a sales invoice, read from its parameters and painted.
#include "bench/bench_database.h"
#include "bench/every_feature.h"
#include "module/core/session/login.h"
#include "module/entry/main_data_module.h"
#include "platform/desktop/desktop.h"
#include "platform/ui/screen.h"
#include <QApplication>
#include <QWidget>

// Opens the sales invoice form nine times in a new test database and times each pass from
// module.Run to the finished repaint, counting the statements sent meanwhile. main asks for a
// plain invoice first, then for one with the features switched on before the login. The result is
// true if an opening sent more than 40 statements or the first one took over 150 ms.
static bool Open(bool everyFeature)  // true: too slow
{
    const db::TestDatabase database;
    std::puts(everyFeature ? "With every feature on" : "A plain invoice");
    if (everyFeature)
        SwitchEveryFeatureOn(database.login());
    const auto session = LogIn({.user = "DEMO", .password = "demo"}, database.login());
    const SessionScope inForce(session.get());
    auto& module = TFaturaMainForm::Of(*session);
    std::vector<double> times;
    size_t calls = 0;
    for (int i = 0; i < 9; i++) {
        const db::ServerCalls heard;
        const auto start = std::chrono::steady_clock::now();
        module.Run(1, 1);
        ProcessMessages();
        QApplication::processEvents();
        TForm* form = Screen().ActiveForm();
        // repaint() paints at once, where update() would only queue the work, so the painting
        // falls within the measured time.
        WidgetOf(form)->repaint();
        times.push_back(std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count());
        calls = std::max(calls, heard.texts.size());
        if (!i)
            std::printf("the first time: %zu statements, %.0f ms\n", calls, times[0]);
        form->Close();
        ProcessMessages();
        QApplication::processEvents();
    }
    // Taken before the sort, which loses the order of the openings.
    const double first = times[0];
    std::sort(times.begin(), times.end());
    std::printf("from the menu to the cursor: %zu statements (at most 40), %.0f ms (at most 150)\n", calls,
        times[times.size() / 2]);
    module.Free();
    return calls > 40 || first > 150;
}

int main(int argc, char** argv)
{
    // The platform plugin is chosen when QApplication is constructed, so this has to come first; a
    // value already set stays.
    if (qEnvironmentVariableIsEmpty("QT_QPA_PLATFORM"))
        qputenv("QT_QPA_PLATFORM", "offscreen");
    QApplication application(argc, argv);
    InstallDesktop();
    const bool slow = Open(false);
    // Open(true) stands first, so that || cannot skip it after a slow plain run.
    return Open(true) || slow;
}
