// The script language: a loop with a call beside the same in Python, and a text that grows in line.
#include "platform/script/host.h"
#include <QProcess>
#include <cstdio>

// Times a script of a million function calls beside the same loop in Python, then a script that
// appends to one text, with 10,000 and 100,000 rounds. The figures are the best of five runs after
// compiling, with a new host for each run. The exit code is 1 if either ratio passes its limit.
static double Milliseconds(const QString& text)
{
    const TCompiledScript script = CompileScript(text);
    double best = 1e9;  // a busy machine only adds to it
    for (int round = 0; round < 5; round++) {
        const auto start = std::chrono::steady_clock::now();
        TScriptHost().Execute(script);
        best = std::min(
            best, std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count());
    }
    return best;
}

// Python takes the time itself, so starting the interpreter is not counted. Without a number in
// its output the result is 0, and the comparison in main then fails.
static double PythonMilliseconds()
{
    QProcess python;
    python.start("python3", {"-c", R"(
import timeit
def net(price, rate):
    return price * (100 - rate) / 100
def loop():
    total = 0
    for i in range(1, 1000001):
        total = total + net(i, i % 7) * 2
print(min(timeit.repeat(loop, number=1, repeat=5)) * 1000))"});
    python.waitForFinished(-1);
    return python.readAllStandardOutput().toDouble();
}

int main()
{
    const double python = PythonMilliseconds(), ours = Milliseconds(R"(
        Function Net(price, rate)
            Net = price * (100 - rate) / 100
        End Function
        For i = 1 To 1000000
            total = total + Net(i, i Mod 7) * 2
        Next)");
    std::printf("1,000,000 rounds: %.0f ms, %.2f times Python's %.0f ms (limit 1.5)\n", ours, ours / python, python);
    // Ten times the rounds should take about ten times as long. Copying the whole text on each
    // append would push that towards a hundred, which the limit of 15 catches.
    const QString append = "For i = 1 To %1 : text = text & \"line \" & i & vbCrLf : Next";
    const double few = Milliseconds(append.arg(10'000)), many = Milliseconds(append.arg(100'000));
    std::printf("100,000 appends: %.1f ms, %.1f times 10,000 (limit 15)\n", many, many / few);
    return ours > 1.5 * python || many > 15 * few;
}
