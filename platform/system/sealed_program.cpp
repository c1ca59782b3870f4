/*
 * Builds the bubblewrap command that shuts a helper program away, and tries it once before giving
 * it out. The outcome of that trial holds for the rest of the run.
 */
#include "platform/system/sealed_program.h"
#include "platform/system/paths.h"
#include <QDir>
#include <QProcess>

static QStringList Seal()
{
    QStringList seal{"bwrap", "--unshare-all", "--die-with-parent", "--new-session", "--cap-drop", "ALL", "--uid",
        "1000", "--gid", "1000", "--clearenv", "--setenv", "PATH", "/usr/bin", "--setenv", "LANG", "C.UTF-8",
        "--setenv", "HOME", "/tmp", "--setenv", "XDG_RUNTIME_DIR", "/tmp", "--proc", "/proc", "--dev", "/dev",
        "--tmpfs", "/tmp", "--chdir", "/tmp"};
    // The "try" form skips places that this system lacks, such as /lib64.
    for (const char* place : {"/usr", "/lib", "/lib64", "/bin", "/etc/alternatives", "/etc/fonts", "/etc/ld.so.cache"})
        seal << "--ro-bind-try" << place << place;
    const QDir own(GetProgramDir());  // other things lie there, too
    // Bound after the tmpfs, since bwrap mounts in the order given: a program that lies under /tmp
    // stays visible.
    for (const QString& file : own.entryList({"*.so", "webpdf", "stylesheet"}, QDir::Files))
        seal << "--ro-bind" << own.filePath(file) << own.filePath(file);
    return seal;
}

QStringList SealedProgram(const QString& name, const QStringList& arguments)
{
    static const QStringList seal = [] {
        const QStringList wanted = Seal();
        QProcess trial;
        trial.start(wanted[0], wanted.sliced(1) + QStringList{"true"});
        return trial.waitForFinished() && trial.exitStatus() == QProcess::NormalExit && trial.exitCode() == 0
            ? wanted
            : QStringList();
    }();
    // Without a working seal the whole command is empty, so a caller never receives one that would
    // run the program unsealed.
    return seal.isEmpty() ? seal : seal + QStringList{GetProgramDir() + name} + arguments;
}
