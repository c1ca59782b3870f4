#include "platform/database/reader.h"
#include "platform/database/errors.h"
#include "platform/database/postgres.h"

static constexpr std::string_view kKey = "+reader";

db::Login db::ReaderOf(Login login)
{
    login.key = kKey;
    return login;
}

bool db::IsReader(const Login& login) { return login.key.starts_with(kKey); }

std::string db::ReaderRole(std::string_view company)
{
    std::string role = "korvan_reads_";
    for (char c : company)
        role += c >= 'A' && c <= 'Z' ? char(c + 'a' - 'A') : c;
    return role;
}

std::string db::MakingOf(const std::string& reader, const std::string& program)
{
    return "create role " + QuotedName(reader) + " noinherit login password 'P'; grant " + QuotedName(reader) + " to "
        + QuotedName(program) + ";\nP, programın kullandığı paroladır (\"passwords\" dosyasında durur).";
}

static bool ReadersMayStopOthers(TKorvanBaseDbConnection& program)
{
    return program
               .run("select 1 where has_function_privilege('public','pg_advisory_lock(bigint)','execute') or exists("
                    "select from pg_roles where starts_with(rolname,$1) and 'temp_file_limit=2GB'<>"
                    "all(coalesce(rolconfig,'{}')))",
                   {db::ReaderRole("")})
               ->rows()
        > 0;
}

// The database's owner is the program.
static std::string EndingThat()
{
    return "do $$ declare each record; begin for each in select oid::regprocedure name, (select datdba::regrole from"
           " pg_database where datname = current_database()) program from pg_proc where proname ~"
           " '^pg_((try_)?advisory_(xact_)?lock|(cancel|terminate)_backend$)' loop execute format('revoke execute on"
           " function %s from public; grant execute on function %s to %s', each.name, each.name, each.program); end"
           " loop; for each in select rolname name from pg_roles where starts_with(rolname, "
        + db::Quoted(db::ReaderRole(""))
        + ") loop execute format('alter role %I set temp_file_limit=%L', each.name, '2GB'); end loop; end $$";
}

void db::KeepReadersFromStoppingOthers(TKorvanBaseDbConnection& program, const Login& login)
{
    Login administrator = login;
    administrator.user = "postgres";
    administrator.company.clear();
    if (login.host.starts_with('/') && ReadersMayStopOthers(program))
        try {
            PostgresConnection(administrator).native(EndingThat());
        } catch (const EKorDataBaseError&) {  // another program was faster, or this server has another administrator
        }
}

std::string db::LeftToAdministrator(TKorvanBaseDbConnection& program)
{
    if (program.kind() != dtPostgreSQL)
        return {};
    const auto row = program.run("select p.rolname, p.rolsuper, current_schema, exists(select from pg_roles r where"
                                 " r.rolname = $1 || current_schema) from pg_roles p where p.rolname = current_user",
        {ReaderRole("")});
    const std::string user(row->text(0, 0).value()), company(row->text(0, 2).value_or(""));
    std::string left;
    if (row->text(0, 1) == "t")
        left = "Programın kullandığı \"" + user
            + "\" kullanıcısı, veritabanı sunucusunun yöneticisidir. Bu kadar yetkiye gerek yoktur; sunucunun "
              "yöneticisi"
              " onu şöyle sınırlar:\nalter role "
            + QuotedName(user) + " nosuperuser createdb;";
    if (row->text(0, 3) == "f")
        left += (left.empty() ? "" : "\n\n")
            + ("Kullanıcıların yazdığı sorgular bu şirkette çalışmaz, çünkü sunucuda onları okuyacak kullanıcı yok."
               " Sunucunun yöneticisi onu şöyle açar:\n"
                + MakingOf(ReaderRole(company), user));
    if (ReadersMayStopOthers(program))
        left += (left.empty() ? "" : "\n\n")
            + ("Kullanıcıların yazdığı sorgular, programın beklediği kilitleri alabilir ve sunucunun diskini "
               "doldurabilir."
               " Sunucunun yöneticisi bunu, bu veritabanında şöyle önler:\n"
                + EndingThat() + ';');
    return left;
}
