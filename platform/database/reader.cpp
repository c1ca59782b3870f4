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

static bool ReadersMayLock(TKorvanBaseDbConnection& program)
{
    return program.run("select 1 where has_function_privilege('public','pg_advisory_lock(bigint)','execute')")->rows();
}

static std::string LocksForProgramAlone(const std::string& program)
{
    return "do $$ declare each regprocedure; begin for each in select oid from pg_proc where proname ~"
           " '^pg_(try_)?advisory_(xact_)?lock' loop execute format('revoke execute on function %s from public;"
           " grant execute on function %s to %I', each, each, "
        + db::Quoted(program) + "); end loop; end $$";
}

void db::KeepLocksFromReaders(TKorvanBaseDbConnection& program, const Login& login)
{
    Login administrator = login;
    administrator.user = "postgres";
    administrator.company.clear();
    if (login.host.starts_with('/') && ReadersMayLock(program))
        try {
            PostgresConnection(administrator).native(LocksForProgramAlone(login.user));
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
    if (ReadersMayLock(program))
        left += (left.empty() ? "" : "\n\n")
            + ("Kullanıcıların yazdığı sorgular, programın beklediği kilitleri alabilir. Sunucunun yöneticisi bunu, bu"
               " veritabanında şöyle kapatır:\n"
                + LocksForProgramAlone(user) + ';');
    return left;
}
