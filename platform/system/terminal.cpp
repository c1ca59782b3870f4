/*
 * Asks a question in the terminal and reads one line as the answer, without echo if it is to stay
 * hidden.
 */
#include "platform/system/terminal.h"
#include <QScopeGuard>
#include <cstdio>
#include <iostream>
#include <termios.h>
#include <unistd.h>

QString AskInTerminal(const QString& question, bool hidden)
{
    // On stderr, the question stays out of redirected output.
    std::fprintf(stderr, "%s ", qUtf8Printable(question));
    termios shown{};
    const bool silent = hidden && tcgetattr(STDIN_FILENO, &shown) == 0;  // a file or a pipe shows nothing anyway
    // Brings the echo back however the function ends, also by an exception.
    const auto again = qScopeGuard([&] {
        if (silent)
            tcsetattr(STDIN_FILENO, TCSANOW, &shown);
    });
    if (silent) {
        termios quiet = shown;
        quiet.c_lflag &= ~tcflag_t(ECHO);
        tcsetattr(STDIN_FILENO, TCSANOW, &quiet);
    }
    std::string line;
    std::getline(std::cin, line);
    // The user's Enter was not shown either, so the line break is written here.
    if (silent)
        std::fputc('\n', stderr);
    return QString::fromStdString(line);
}
