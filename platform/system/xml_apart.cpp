// The process beside this one that runs style sheets of strangers: platform/desktop/web/stylesheet.cpp. Each thread
// keeps one while it has documents to show. A request is two texts, an answer a sign and a text, each after its
// length.
#include "platform/system/paths.h"
#include "platform/system/sealed_program.h"
#include "platform/system/xml.h"
#include "platform/system/xml_apart.h"
#include <QFile>
#include <csignal>
#include <spawn.h>
#include <sys/socket.h>
#include <sys/wait.h>
#include <unistd.h>

extern char** environ;

bool SendAll(int socket, const void* bytes, size_t size)
{
    for (size_t done = 0; done < size;) {
        const ssize_t sent = send(socket, static_cast<const char*>(bytes) + done, size - done, MSG_NOSIGNAL);
        if (sent <= 0 && errno != EINTR)
            return false;
        done += size_t(std::max<ssize_t>(sent, 0));
    }
    return true;
}

bool ReceiveAll(int socket, void* bytes, size_t size)
{
    for (size_t done = 0; done < size;) {
        const ssize_t came = recv(socket, static_cast<char*>(bytes) + done, size - done, 0);
        if (came == 0 || (came < 0 && errno != EINTR))
            return false;
        done += size_t(std::max<ssize_t>(came, 0));
    }
    return true;
}

bool SendText(int socket, const QByteArray& text)
{
    const qint64 size = text.size();
    return SendAll(socket, &size, sizeof size) && SendAll(socket, text.data(), size_t(size));
}

bool ReceiveText(int socket, QByteArray& text)
{
    qint64 size = 0;
    if (!ReceiveAll(socket, &size, sizeof size) || size < 0 || size > MostInSheetText)
        return false;
    text.resize(size);
    return ReceiveAll(socket, text.data(), size_t(size));
}

namespace {
class TSheetProcess {
public:
    ~TSheetProcess() { End(); }
    QByteArray Run(const QByteArray& xml, const QByteArray& sheet)
    {
        if (process < 0)
            Start();
        QByteArray sign, text;
        if (SendText(line, xml) && SendText(line, sheet) && ReceiveText(line, sign) && ReceiveText(line, text)) {
            if (sign == "E")
                throw EXmlError(text.data());
            return text;
        }
        const int ending = End();
        const bool shutAway = WIFEXITED(ending) && WEXITSTATUS(ending) == 128 + SIGXCPU;
        throw EXmlError(shutAway || (WIFSIGNALED(ending) && WTERMSIG(ending) == SIGXCPU)
                ? "The style sheet takes too long"
                : "The style sheet broke off");
    }
private:
    void Start()
    {
        int ends[2];
        if (socketpair(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0, ends) != 0)
            throw EXmlError(std::strerror(errno));
        posix_spawn_file_actions_t actions;
        posix_spawn_file_actions_init(&actions);
        posix_spawn_file_actions_adddup2(&actions, ends[1], STDIN_FILENO);
        QByteArrayList command;
        for (const QString& word : SealedProgram("stylesheet"))
            command += QFile::encodeName(word);
        if (command.isEmpty())
            command += QFile::encodeName(GetProgramDir() + "stylesheet");
        std::vector<char*> arguments;
        for (QByteArray& word : command)
            arguments.push_back(word.data());
        arguments.push_back(nullptr);
        const int failure = posix_spawnp(&process, arguments[0], &actions, nullptr, arguments.data(), environ);
        posix_spawn_file_actions_destroy(&actions);
        close(ends[1]);
        line = ends[0];
        if (failure) {
            process = -1;
            close(line);
            throw EXmlError(std::strerror(failure));
        }
    }
    int End()  // it ends by itself once nobody speaks to it
    {
        int ending = 0;
        if (process < 0)
            return ending;
        close(line);
        while (waitpid(process, &ending, 0) < 0 && errno == EINTR)
            ;
        process = -1;
        return ending;
    }
    pid_t process = -1;
    int line = -1;
};
}

QByteArray TransformXmlApart(const QByteArray& xml, const QByteArray& styleSheet)
{
    static thread_local TSheetProcess apart;
    return apart.Run(xml, styleSheet);
}
