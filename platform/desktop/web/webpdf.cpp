// Prints pages where no window shows them: webpdf PAGE.html|ADDRESS FILE.pdf portrait|landscape MARGIN
// With "-" it reads such lines, parted by tabs, and answers each with a line: empty, or what went wrong.
// webpdf --finish, shut away: runs the scripts of strangers' pages and writes what they have built. Pages come and go
// after their length and a line's end.
#include "platform/desktop/web/engine_sanitizer.h"
#include "platform/desktop/web/web_page.h"
#include <QApplication>
#include <QFile>
#include <cstdio>
#include <iostream>

namespace {
class TPagePrinter {
public:
    QString Print(const QStringList& wish)
    {
        if (!page)
            return reason;
        loaded = false;
        if (QFile file(wish[0]); wish[0].contains("://"))
            page->Show({}, wish[0]);
        else if (file.open(QIODevice::ReadOnly))
            page->Show(QString::fromUtf8(file.readAll()), {});
        else
            return file.errorString();
        const bool saved = page->SaveAsPdf(wish[1], {wish[2] == "landscape", wish[3].toInt()});
        return !loaded ? "the page could not be read" : saved ? QString() : "the file could not be written";
    }
private:
    bool loaded = false;
    QString reason;
    const std::unique_ptr<WebPage> page{MakeWebPage(nullptr,
        {[](const QString&) { return true; }, [this](bool ok, int, const QString&) { loaded = ok; },
            [](const QString&) {}},
        {}, reason)};
};
}

int main(int argc, char** argv)
{
    qputenv("QT_QPA_PLATFORM", "offscreen");
    QCoreApplication::setAttribute(Qt::AA_ShareOpenGLContexts);
    QApplication application(argc, argv);
    const QStringList given = application.arguments().sliced(1);
    if (given == QStringList{"-"}) {
        TPagePrinter printer;
        for (std::string line; std::getline(std::cin, line);)
            std::cout << printer.Print(QString::fromStdString(line).split('\t')).simplified().toStdString()
                      << std::endl;
        return 0;
    }
    if (given == QStringList{"--finish"}) {
        for (std::string size; std::getline(std::cin, size);) {
            QByteArray page(std::atoll(size.c_str()), '\0');
            std::cin.read(page.data(), page.size());
            const std::string finished = BuiltPage(QString::fromUtf8(page)).toStdString();
            std::cout << finished.size() << '\n' << finished << std::flush;
        }
        return 0;
    }
    if (given.size() != 4) {
        std::fputs("webpdf PAGE.html|ADDRESS FILE.pdf portrait|landscape MARGIN\n", stderr);
        return 2;
    }
    const QString reason = TPagePrinter().Print(given);
    std::fputs(qPrintable(reason), stderr);
    return reason.isEmpty() ? 0 : 1;
}
