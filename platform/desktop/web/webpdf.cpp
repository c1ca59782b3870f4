// Prints a page where no window shows it: webpdf PAGE.html|ADDRESS FILE.pdf portrait|landscape MARGIN
#include "platform/desktop/web/engine_sanitizer.h"
#include "platform/desktop/web/web_page.h"
#include <QApplication>
#include <QFile>
#include <cstdio>

int main(int argc, char** argv)
{
    qputenv("QT_QPA_PLATFORM", "offscreen");
    QCoreApplication::setAttribute(Qt::AA_ShareOpenGLContexts);
    QApplication application(argc, argv);
    const QStringList given = application.arguments();
    if (given.size() != 5) {
        std::fputs("webpdf PAGE.html|ADDRESS FILE.pdf portrait|landscape MARGIN\n", stderr);
        return 2;
    }
    bool loaded = false;
    QString reason;
    const std::unique_ptr<WebPage> page(MakeWebPage(nullptr,
        {[](const QString&) { return true; }, [&](bool ok, int, const QString&) { loaded = ok; },
            [](const QString&) {}},
        {}, reason));
    if (!page) {
        std::fprintf(stderr, "%s\n", qPrintable(reason));
        return 1;
    }
    if (QFile file(given[1]); given[1].contains("://"))
        page->Show({}, given[1]);
    else if (file.open(QIODevice::ReadOnly))
        page->Show(QString::fromUtf8(file.readAll()), {});
    const bool saved = page->SaveAsPdf(given[2], {given[3] == "landscape", given[4].toInt()});
    if (!loaded || !saved)
        std::fprintf(stderr, "%s\n", loaded ? "the file could not be written" : "the page could not be read");
    return loaded && saved ? 0 : 1;
}
