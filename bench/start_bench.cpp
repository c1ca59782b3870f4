// From the start of the program to the main window: a fresh installation until somebody can log in, and a company of
// 200,000 invoices until he can work, on the first start of the day and on the next ones. The user needs no time to
// type. "start_bench 10" works on a tenth of the size.
#include "bench/large_company.h"
#include "module/entry/exports.h"
#include "platform/database/server.h"
#include "platform/desktop/desktop.h"
#include "platform/system/paths.h"
#include "platform/ui/questions.h"
#include "platform/ui/screen.h"
#include "suite/shell/login_form.h"
#include "suite/shell/shell.h"
#include <QApplication>
#include <QDir>
#include <QDirIterator>
#include <QProcess>
#include <QWidget>
#include <fcntl.h>

using TClock = std::chrono::steady_clock;  // the same one in all processes
constexpr char Measured[] = "--measured";

// The program as suite/shell/main.cpp starts it. It tells when the user could log in and when he could work.
static int Start(int argc, char** argv)
{
    const TClock::time_point begun{TClock::duration(std::atoll(argv[2]))};
    const auto tell = [&] {
        std::printf("%.0f\n", std::chrono::duration<double, std::milli>(TClock::now() - begun).count());
    };
    QCoreApplication::setAttribute(Qt::AA_ShareOpenGLContexts);
    QApplication application(argc, argv);
    InstallDesktop();
    const TPreparedAnswers user({.Form = [&](TForm& form) {
        auto& login = dynamic_cast<TLoginForm&>(form);
        while (login.Durum->Caption().startsWith("Veritabanı hazırlanıyor"))
            if (!ProcessMessages())
                WaitMessage(1);
        tell();
        login.Kullanici->SetText("DEMO");
        login.Parola->SetText("demo");
        login.Giris->Click();
        return true;
    }});
    auto* shell = new TShell(*InvoiceModule(), db::PrepareDatabase);
    shell->WithDemoDocuments = true;
    if (!shell->Start())
        return 2;
    while (ProcessMessages())
        ;
    QApplication::processEvents();
    WidgetOf(shell->Main())->repaint();
    tell();
    shell->Free();
    return 0;
}

struct TStart {
    double login = 0, work = 0;  // milliseconds
};
static TStart StartProgram()
{
    QProcess program;
    program.setProcessChannelMode(QProcess::ForwardedErrorChannel);
    program.start(
        GetProgramDir() + "start_bench", {Measured, QString::number(TClock::now().time_since_epoch().count())});
    if (!program.waitForFinished(-1) || program.exitCode() != 0)
        std::puts("The program did not start."), std::exit(2);
    const QStringList told = QString::fromUtf8(program.readAll()).split('\n');
    return {told.value(0).toDouble(), told.value(1).toDouble()};
}

static int Told(const char* what, double limit, std::vector<double> times)
{
    std::ranges::sort(times);
    const double median = times[times.size() / 2];
    std::printf("%-60s %6.0f ms (at most %.0f)\n", what, median, limit);
    return median > limit;
}

// As after a night: no server runs, and its files are read from the disk.
static void EndServer(const QString& data)
{
    QProcess::execute(SuiteFolder() + "schema/server.sh", {"stop", data});
    sync();
    for (QDirIterator files(data, QDir::Files, QDirIterator::Subdirectories | QDirIterator::FollowSymlinks);
         files.hasNext();)
        if (const int file = open(files.next().toLocal8Bit().constData(), O_RDONLY); file >= 0) {
            posix_fadvise(file, 0, 0, POSIX_FADV_DONTNEED);
            close(file);
        }
}

static void Fill(const TCompanySize& size)
{
    db::Login server = db::MachineLogin();
    const std::unique_ptr<TBasisClass, void (*)(TBasisClass*)> session(
        InvoiceModule()->OpenSession({.user = "DEMO", .password = "demo"}, &server), InvoiceModule()->ModulKapat);
    const SessionScope inForce(session.get());
    server.user = "postgres";  // who may leave out the triggers
    FillLargeCompany(*db::Connect(server), size);
}

int main(int argc, char** argv)
{
    if (qEnvironmentVariableIsEmpty("QT_QPA_PLATFORM"))
        qputenv("QT_QPA_PLATFORM", "offscreen");
    if (argc > 2 && std::string_view(argv[1]) == Measured)
        return Start(argc, argv);
    std::setbuf(stdout, nullptr);
    const QString data = GetProgramDir() + "startdb";
    const auto remove = [&] {
        EndServer(data);
        if (const QFileInfo files(data + "/postgres"); files.isSymLink())  // the server may not enter this folder
            QDir(files.symLinkTarget()).removeRecursively();
        QDir(data).removeRecursively();
    };
    remove();  // of a bench that was ended
    QDir().mkpath(data);
    qputenv("KORVAN_DATA", data.toLocal8Bit());
    int slow = Told("a fresh installation, to the login", 10'000, {StartProgram().login});
    Fill(TCompanySize::OfArguments(argc, argv));
    std::vector<double> first, next;
    for (int day = 0; day < 3; day++) {
        EndServer(data);
        first.push_back(StartProgram().work);
        next.push_back(StartProgram().work);
    }
    slow += Told("a large company, to the main window, first start of the day", 3000, first);
    slow += Told("... and the next ones", 3000, next);
    remove();
    return slow;
}
