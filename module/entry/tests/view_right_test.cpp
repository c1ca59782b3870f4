// Opens every program as a user who may only look, or is no administrator any more once it is open, types into its
// fields, presses all that can be pressed, and lists the tables that he has written. A program that asks no right
// before it writes stands out here.
#include "module/core/session/login.h"
#include "module/core/session/session.h"
#include "module/entry/tests/presser.h"
#include "platform/base/check.h"
#include "platform/database/test_database.h"
#include <QTemporaryDir>

// What he may write, where, and why. "*" is any program.
static const struct {
    // programs holds numbers as "module/program", parted by single blanks, and is compared number
    // by number. The code never reads reason: it tells the reader why the row may stand here.
    const char *table, *programs, *reason;
} kRightly[] = {{"korvanregistry", "*", "his own choices and layouts"},
    {"tblisletmeler", "*", "the module's own hidden row, made when it is first missed"},
    {"dekontupdateresult", "*", "old keys of vouchers change once, whoever comes first"},
    {"tblnotifications", "1/971", "his messages to colleagues"},
    {"tblrecipients", "1/971", "his messages to colleagues"},
    {"logefatcari", "1/85 1/138", "the authority's public list of registered users"},
    {"rapfordata", "1/25", "what his report shows"}, {"tblraportaslak", "1/25", "what his report shows"},
    {"tblinternallog", "1/14 1/16 1/133", "that he has deleted nothing: there was none of that period"}};

// Splits the list at blanks and compares whole numbers, so a row for "1/138" does not let "1/13"
// through. Table names must match in case too. One fitting row is enough.
static bool IsRight(const QString& table, const QString& program)
{
    return std::ranges::any_of(kRightly, [&](const auto& row) {
        return table == QLatin1StringView(row.table)
            && (*row.programs == '*' || QString(row.programs).split(' ').contains(program));
    });
}

// A trigger of each table notes its name; what is rolled back takes its note along.
static void Watch(const db::Login& login)
{
    // Many rows may be written to one table, hence the primary key with "on conflict do nothing".
    // A statement that touches no row leaves no note, as the trigger fires for each row. The grant
    // is needed because the function runs with the rights of whoever writes. Tables created after
    // this call are not watched.
    db::Connect(login)->run(R"(do $body$ declare name regclass; begin
        create table public.written(name text primary key);
        grant all on public.written to public;
        create function public.note_write() returns trigger language plpgsql as
            $$ begin insert into public.written values (tg_table_name) on conflict do nothing; return null; end $$;
        for name in select oid from pg_class where relkind = 'r' and relnamespace::regnamespace::text in ('demo', 'korvan') loop
            execute format('create trigger zz_note after insert or update or delete on %s for each row'
                ' execute function public.note_write()', name);
        end loop; end $body$)");
}

static void MayOnlyLook(const db::Login& login)  // at every program
{
    // The row for module 0 and program 0 comes first, so that all rows of the loop can begin with
    // a comma. Of the four rights sorgu alone is 'E'.
    std::string rights = "insert into tblkullanprogp (kullanici_no, sube_kodu, modul_no, program_no, sorgu, kayit,"
                         " duzeltme, silme) values (2, 0, 0, 0, 'E', 'H', 'H', 'H')";
    for (const TProgramRow& row : ProgramTable())
        rights += ",(2, 0, " + std::to_string(row.module) + ", " + std::to_string(row.program)
            + ", 'E', 'H', 'H', 'H')";
    const auto company = db::Connect(login);
    // Older rows must go first, or a right granted there would stand beside the new ones.
    company->run("delete from tblkullanprogp where kullanici_no = 2 or kullanici_no < 0");
    company->run(rights);
}

// MayLook and WasAdministrator must write nothing beyond kRightly. MayChange is the counter-check:
// with his rights a write has to be noted, which shows that the triggers hear it.
enum class TClerk { MayLook, MayChange, WasAdministrator };
static QStringList WrittenBy(
    const TProgramRow& program, const db::TestDatabase& database, const db::TestCase& nothingStays, TClerk clerk)
{
    // Takes back what the run before has written, along with the rights and the administrator's
    // flag that it changed.
    nothingStays.Undo();
    const auto isAdministrator = [](const char* yes) {
        CurrentConnection()->run("update tblkullanp set adminmi = $1 where kullanici_no = 2", {yes});
    };
    // Stands before LogIn, so that the session begins with this flag.
    isAdministrator(clerk == TClerk::WasAdministrator ? "E" : "H");
    // Raises the rights for this one program; at the others he may still only look.
    if (clerk == TClerk::MayChange)
        CurrentConnection()->run("update tblkullanprogp set kayit = 'E', duzeltme = 'E', silme = 'E' where"
                                 " kullanici_no = 2 and modul_no = $1 and program_no = $2",
            {std::to_string(program.module), std::to_string(program.program)});
    // Clears the notes that the preparations above may have left. From here on the login counts as
    // well.
    CurrentConnection()->run("truncate public.written");
    const auto session = LogIn({.user = "memur", .password = "memur"}, database.login());
    const SessionScope inForce(session.get());
    PressAll(program, true, {}, [&] {
        // The first call puts MayLook into clerk, so the flag is taken away once, however often
        // the callback is called. clerk is this function's own copy.
        if (std::exchange(clerk, TClerk::MayLook) != TClerk::WasAdministrator)
            return;
        isAdministrator("H");
        // Forgets what he wrote while he was still an administrator, and the note of taking the
        // flag away.
        CurrentConnection()->run("truncate public.written");
    });
    // Must be read before the next call, whose Undo and truncate clear the notes.
    const auto written = Database().run("select name from public.written order by 1");
    QStringList tables;
    for (size_t row = 0; row < written->rows(); row++)
        tables += QString::fromUtf8(*written->text(row, 0));
    return tables;
}

int main(int argc, char** argv)
{
    // An argument such as "1/42" tries that program alone; without one all are tried.
    const QString only = argc > 1 ? argv[1] : "";
    const QTemporaryDir data;
    // Set before anything logs in, so that files kept under this path land in a directory that is
    // removed at the end.
    qputenv("KORVAN_DATA", data.path().toUtf8());
    const db::TestDatabase database(db::Companies::DemoAndPartner);
    // Both calls stand before the test case is opened, so Undo leaves the rights and triggers in
    // place. The rights are written before the triggers exist and leave no note.
    MayOnlyLook(database.login());
    Watch(database.login());
    const db::TestCase nothingStays(database);
    for (const TProgramRow& program : ProgramTable()) {
        const QString number = QString("%1/%2").arg(program.module).arg(program.program);
        if (!only.isEmpty() && number != only)
            continue;
        for (const auto& [clerk, name] : {std::pair(TClerk::MayLook, "a user who may only look"),
                 {TClerk::WasAdministrator, "somebody who was an administrator when it opened"}})
            for (const QString& table : WrittenBy(program, database, nothingStays, clerk))
                if (!IsRight(table, number))
                    std::printf("%s writes %s for %s\n", qPrintable(number), qPrintable(table), name), failures++;
        // It hears what is written: who may change these gets through.
        if (const QString table = number == "1/42" ? "tblserinum"
                : number == "1/73"                 ? "tblfatuseri"
                                                   : "";
            !table.isEmpty())
            CHECK(WrittenBy(program, database, nothingStays, TClerk::MayChange).contains(table));
    }
    return failures;
}
