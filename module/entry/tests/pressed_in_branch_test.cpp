// Presses all that can be pressed in every program, in a branch: a statement that names its branch may be wrong there
// alone.
#include "module/core/session/login.h"
#include "module/core/session/session.h"
#include "module/entry/tests/presser.h"
#include "platform/base/check.h"
#include "platform/database/schema.h"
#include "platform/database/test_database.h"
#include <QRegularExpression>
#include <QTemporaryDir>

// Logs in to branch 5 anew for each program, lets PressAll press its way through the forms and
// searches the box texts for complaints of the database about a malformed statement. One argument,
// such as 4/16, limits the run to that program.
int main(int argc, char** argv)
{
    // Phrases from PostgreSQL's English messages; other texts, such as a refusal by a business
    // rule, pass.
    static const QRegularExpression wrong("syntax error|is ambiguous|does not exist|must appear in the GROUP BY");
    const QString only = argc > 1 ? argv[1] : "";
    const QTemporaryDir data;
    qputenv("KORVAN_DATA", data.path().toUtf8());
    const db::TestDatabase database(db::Companies::Demo);
    db::AddShowcase(database.login());
    const db::TestCase nothingStays(database);
    for (const TProgramRow& program : ProgramTable()) {
        const QString number = QString("%1/%2").arg(program.module).arg(program.program);
        if (!only.isEmpty() && number != only)
            continue;
        // Comes before the login, when the session of the previous round has already been
        // destroyed.
        nothingStays.Undo();
        const auto session = LogIn({.user = "demo", .password = "demo", .branch = 5}, database.login());
        const SessionScope inForce(session.get());
        PressAll(program, false, [&](const QString& text) {
            if (text.contains(wrong))
                std::printf("%s: %s\n", qPrintable(number), qPrintable(text)), failures++;
        });
    }
    return failures;
}
