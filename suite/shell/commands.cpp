/*
 * Looks a command word up in one table, checks the number of its arguments against the usage text
 * and runs the function behind it, whose result is 0 for done and 1 for not done. Backing up,
 * restoring and removing are calls into db, while work that needs the company goes through RunIn
 * to a library found by name. Exceptions of all these end in RunCommand, which writes the reason
 * to stderr and returns 1.
 */
#include "suite/shell/commands.h"
#include "platform/base/errors.h"
#include "platform/database/backup.h"
#include "platform/database/server.h"
#include "platform/system/error_log.h"
#include "platform/system/suite_libraries.h"
#include <QFileInfo>
#include <cstdio>
#include <unistd.h>

// Of a library of the suite that knows the company.
template <class... Arguments> static int RunIn(const char* library, const char* name, const Arguments&... arguments)
{
    // The argument types come from the call, so a caller has to pass exactly those the exported
    // function takes. A null run gives 1 before the database is prepared.
    const auto run = GetModuleDLLProc<int(const db::Login&, const Arguments&...)>(library, name);
    return run ? run(db::PrepareDatabase(), arguments...) : 1;
}

// With a terminal and an existing file, anything but e or E keeps the file, a bare Enter and the
// end of input included.
static bool MayWrite(const QString& file)
{
    if (!QFileInfo::exists(file) || !isatty(STDIN_FILENO))  // nobody is there to ask: the nightly one renews its file
        return true;
    std::printf("\"%s\" var. Üzerine yazılsın mı? (e/h) ", qUtf8Printable(file));
    // The question has no line break at its end, so a buffered stdout could hold it back while
    // getchar waits.
    std::fflush(stdout);
    const int answer = std::getchar();
    return answer == 'e' || answer == 'E';
}

// An empty name means that no former database was set aside, and nothing is printed. The result is
// 0 either way, so a command can end with this call.
static int TellSetAside(const QString& name)
{
    if (!name.isEmpty())
        std::printf("Önceki veritabanı \"%1$s\" adıyla duruyor.\n  Yerine geri almak için: korvan --bring-back %1$s\n"
                    "  Silmek için: korvan --remove %1$s\n",
            qUtf8Printable(name));
    return 0;
}

struct TCommand {
    // RunCommand counts these words too, split at blanks, so the name of an argument must be a
    // single word.
    const char* arguments;  // as the user reads them; those in brackets may be missing
    int (*run)(const QStringList& arguments);
};
static const std::map<QString, TCommand> kCommands = {
    {"--tasks", {"", [](const QStringList&) { return RunIn("Zamanlayici", "GorevleriCalistir"); }}},
    {"--account",
        {"HİZMET [ŞUBE]",
            [](const QStringList& arguments) { return RunIn("ServisHesaplari", "HesapSakla", arguments); }}},
    {"--new-password",
        {"[ŞİRKET]", [](const QStringList& arguments) { return RunIn("Sirket", "YoneticiParolasi", arguments); }}},
    {"--server",
        {"[ADRES]",
            [](const QStringList& arguments) {
                // The address may be missing: value(0) then gives an empty string, where
                // arguments[0] would be out of range.
                return std::fputs(db::UseSharedServer(arguments.value(0)).c_str(), stdout) < 0 ? 1 : 0;
            }}},
    {"--backup",
        {"DOSYA",
            [](const QStringList& arguments) {
                // DOSYA has no brackets, so RunCommand has already refused a call without it and
                // arguments[0] exists. The question comes before the backup, and a no leaves the
                // old file untouched.
                if (!MayWrite(arguments[0]))
                    return 1;
                db::BackUp(db::MachineLogin(), arguments[0]);
                std::printf("Yedek alındı: %s\n", qUtf8Printable(arguments[0]));
                return 0;
            }}},
    {"--restore",
        {"DOSYA",
            [](const QStringList& arguments) {
                const QString before = db::Restore(db::MachineLogin(), arguments[0]);
                std::puts(
                    "Yedek geri yüklendi. Yedekten sonra gelen ve giden e-belgeler içinde yoktur: eksikleri 1/134 "
                    "listeler, yeni faturanın numarası gönderdiğiniz sonuncudan sonra başlamalıdır.");
                return TellSetAside(before);
            }}},
    {"--bring-back",
        {"AD",
            [](const QStringList& arguments) {
                const QString before = db::BringBack(db::MachineLogin(), arguments[0]);
                std::printf("\"%s\" yeniden kullanılıyor.\n", qUtf8Printable(arguments[0]));
                return TellSetAside(before);
            }}},
    {"--remove", {"AD", [](const QStringList& arguments) {
                      db::Remove(db::MachineLogin(), arguments[0]);
                      std::printf("\"%s\" silindi.\n", qUtf8Printable(arguments[0]));
                      return 0;
                  }}}};

bool IsCommand(const char* argument) { return kCommands.contains(argument); }

int RunCommand(const QStringList& arguments)
{
    try {
        // The list must hold at least the command word. An unknown word makes at() throw, which
        // ends below with 1.
        const TCommand& command = kCommands.at(arguments[0]);
        const QStringList wanted = QString(command.arguments).split(' ', Qt::SkipEmptyParts);
        const qsizetype given = arguments.size() - 1;
        // For "HİZMET [ŞUBE]" wanted has 2 words, one of them with a bracket, so 1 or 2 arguments
        // pass and 0 or 3 bring the usage text. An empty text gives no words, so --tasks takes no
        // arguments.
        if (given > wanted.size() || given < wanted.size() - wanted.filter("[").size())
            RaiseWarning(QString("Kullanımı: korvan %1 %2").arg(arguments[0], command.arguments));
        return command.run(arguments.sliced(1));
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s\n", qUtf8Printable(WithoutSecrets(QString::fromUtf8(error.what()))));
        return 1;
    }
}
