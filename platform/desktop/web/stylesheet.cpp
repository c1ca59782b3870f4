// Runs style sheets of strangers for a program that speaks to it through its standard input, a socket. Each sheet has
// some seconds of the processor's time; whoever takes more ends this process, and the program begins another.
#include "platform/system/xml.h"
#include "platform/system/xml_apart.h"
#include <sys/resource.h>
#include <unistd.h>

static void AllowSeconds(rlim_t seconds)
{
    rusage used{};
    getrusage(RUSAGE_SELF, &used);
    rlimit limit{};
    getrlimit(RLIMIT_CPU, &limit);
    limit.rlim_cur = rlim_t(used.ru_utime.tv_sec + used.ru_stime.tv_sec + 1) + seconds;
    setrlimit(RLIMIT_CPU, &limit);
}

int main()
{
    QByteArray xml, sheet;
    while (ReceiveText(STDIN_FILENO, xml) && ReceiveText(STDIN_FILENO, sheet)) {
        AllowSeconds(5 + rlim_t(xml.size() / 10'000'000));
        QByteArray answer, sign = "T";
        try {
            answer = TransformXml(xml, sheet);
        } catch (const std::exception& error) {
            sign = "E";
            answer = error.what();
        }
        if (!SendText(STDIN_FILENO, sign) || !SendText(STDIN_FILENO, answer))
            return 1;
    }
}
