#include "platform/database/roles.h"
#include "platform/database/errors.h"
#include "platform/database/postgres.h"
#include "platform/database/reader.h"
#include "platform/database/schema.h"
#include "platform/database/schema_files.h"
#include "platform/system/registry.h"

static constexpr char kWorks[] = "korvan_works_";  // k_company() of apart.sql knows it, too

std::string db::CompanyRole(std::string_view company) { return kWorks + LowerCase(company); }
bool db::WorksApart(const Login& login) { return login.user.starts_with(kWorks); }

// ---- Who works where

// Who may take no lock by name could not number a document.
static bool IsReady(TKorvanBaseDbConnection& connection, const std::string& company)
{
    return connection
               .run("select 1 from pg_roles where rolname=$1"
                    " and has_schema_privilege(oid,to_regnamespace(quote_ident($2)),'usage')"
                    " and has_function_privilege(oid,'pg_advisory_xact_lock(bigint)','execute')",
                   {db::CompanyRole(company), company})
               ->rows()
        > 0;
}

db::Login db::WorkingIn(TKorvanBaseDbConnection& server, Login login, const std::string& company)
{
    if (company != "korvan" && server.kind() == dtPostgreSQL)
        login.user = IsReady(server, company) ? CompanyRole(company) : WorksApart(login) ? ProgramsUser() : login.user;
    login.company = company;
    return login;
}

// Empty for the private server, and for whatever else listens on this machine without a port.
static std::string ServerOf(const std::string& host)
{
    const auto [name, port] = db::HostAndPort(host);
    const int number = std::atoi(port.c_str());  // libpq takes "05432", too
    return name.empty() || name.starts_with('/') || host.find(',') != host.npos
        ? ""
        : db::LowerCase(name) + ':' + std::to_string(number ? number : 5432);
}

db::Login db::AskedFor(Login asked, const Login& own)
{
    if (own.kind != dtPostgreSQL || asked.kind != dtPostgreSQL)
        return asked;
    if (const std::string server = ServerOf(asked.host); !server.empty() && server != ServerOf(own.host))
        return asked;
    asked.host = own.host;
    asked.database = own.database;
    asked.user = own.user;
    if (asked.company.empty())
        asked.company = own.company;
    if (IsReader(asked) && asked.company != own.company)  // which is that company's
        asked.key.clear();
    return asked;
}

db::Login db::ProgramsOwn(Login login)
{
    if (WorksApart(login))
        login.user = ProgramsUser();
    login.key = "+program";
    return login;
}

std::string db::ProgramsUser()  // as MachineLogin has it
{
    const std::string given = MachineSetting("database/user").toStdString();
    return given.empty() || MachineSetting("database/host").isEmpty() ? "korvan" : given;
}

// ---- Making them

// What one company's role is given of another's, its scripts have at once.
static std::string Making(const std::string& role)
{
    return "create role " + db::QuotedName(role) + (role.starts_with(kWorks) ? "" : " noinherit");
}

static std::string Joining(const std::string& role, const std::string& program)
{
    return "grant " + db::QuotedName(role) + " to " + db::QuotedName(program);
}

// It keeps its password when the program's changes.
static bool LetsIn(const db::Login& login)
{
    try {
        db::PostgresConnection{login};
        return true;
    } catch (const EConnectionError& error) {
        return error.state != "28000";
    }
}

static db::Login AdministratorOf(db::Login login)
{
    login.user = "postgres";
    login.company.clear();
    return login;
}

// A role is the server's: it serves its company in whatever database that lies. Without the right to make it the
// server's administrator does.
void db::MakeRoles(PostgresConnection& program, const Login& login)
{
    Login worker = login;
    worker.user = CompanyRole(login.company);
    for (const auto& [name, own] :
        {std::pair{ReaderRole(login.company), ReaderOf(login)}, std::pair{worker.user, worker}}) {
        const bool exists = program.run("select 1 from pg_roles where rolname=$1", {name})->rows();
        if (exists && login.host.starts_with('/'))  // which asks for no password
            continue;
        const bool may =
            program.run("select 1 from pg_roles where rolname=current_user and (rolsuper or rolcreaterole)")->rows();
        if (exists && (!may || LetsIn(own)))
            continue;
        const std::string text = exists
            ? "alter role " + QuotedName(name) + ' ' + LoginText(login, name)
            : Making(name) + ' ' + LoginText(login, name) + ';' + Joining(name, login.user);
        try {
            if (may)
                program.native(text);
            else if (login.host.starts_with('/'))  // the private server
                PostgresConnection(AdministratorOf(login)).native(text);
        } catch (const EKorDataBaseError&) {  // another program was faster, or this server has another administrator
        }
    }
}

// ---- What they may do

static std::string ColumnsWithoutSecrets(const db::Table& table)
{
    std::string open;
    for (const db::Column& column : table.columns)
        if (std::ranges::find(table.secrets, column.name) == table.secrets.end())
            (open += open.empty() ? "" : ",") += column.name;
    return open;
}

static std::string ReadingIn(const std::string& company)
{
    const std::string role = db::QuotedName(db::ReaderRole(company)), own = db::QuotedName(company);
    std::string text = "grant usage on schema korvan," + own + " to " + role + ";grant select on all tables in schema "
        + own + " to " + role + ";alter default privileges in schema " + own + " grant select on tables to " + role
        + ";\n";
    for (const db::Table& table : db::Tables())
        if (!table.schema.empty())
            text += table.reference ? "grant select on korvan." + table.name + " to " + role + ";\n" : "";
        else if (table.secret || !table.secrets.empty())
            for (const std::string& name : {table.name, table.view}) {
                if (name.empty())
                    continue;
                text += "revoke select on " + own + '.' + name + " from " + role + ";\n";
                if (!table.secret)
                    text += "grant select(" + ColumnsWithoutSecrets(table) + ") on " + own + '.' + name + " to " + role
                        + ";\n";
            }
    return text;
}

// Tables, views and routines stay the program's: whoever could make one there could have the next update run it.
static std::string WorkingIn(const std::string& company)
{
    const std::string role = " to " + db::QuotedName(db::CompanyRole(company)), own = db::QuotedName(company),
                      rows = "grant select,insert,update,delete", numbers = "grant usage,select,update";
    std::string text = "grant usage on schema korvan," + own + role;
    for (const auto& [rights, what] : {std::pair{rows + ",truncate", " tables"}, {numbers, " sequences"}})
        text += ';' + rights + " on all" + what + " in schema " + own + role + ";alter default privileges in schema "
            + own + ' ' + rights + " on" + what + role;
    return text + ';' + rows + " on all tables in schema korvan" + role + ';' + numbers
        + " on all sequences in schema korvan" + role
        + ";do $$ declare each regclass; begin for each in select oid from pg_class where relnamespace='korvan'::"
          "regnamespace and relkind='r' and not relrowsecurity loop execute 'grant truncate on '||each||"
        + db::Quoted(role) + "; end loop; end $$";  // it would take the rows of all, whosever they are
}

void db::GrantRights(PostgresConnection& program, const std::string& company)
{
    const auto exists = [&](const std::string& role) {
        return program.run("select 1 from pg_roles where rolname=$1", {role})->rows() > 0;
    };
    if (exists(ReaderRole(company)))
        program.native(ReadingIn(company));
    if (exists(CompanyRole(company)))
        program.native(::WorkingIn(company));
}

bool db::RightsAreMissing(TKorvanBaseDbConnection& program, const std::string& company)
{
    return program
               .run("select 1 from pg_roles where rolname in ($1,$2) and"
                    " not has_schema_privilege(oid,to_regnamespace(quote_ident($3)),'usage')",
                   {ReaderRole(company), CompanyRole(company), company})
               ->rows()
        > 0;
}

// ---- What they might do to others

static bool ReadersMayStopOthers(TKorvanBaseDbConnection& program)
{
    return program
               .run("select 1 where has_function_privilege('public','pg_advisory_lock(bigint)','execute') or exists("
                    "select from pg_roles where starts_with(rolname,$1) and 'temp_file_limit=2GB'<>"
                    "all(coalesce(rolconfig,'{}'))) or exists(select from pg_roles where starts_with(rolname,$2) and "
                    "not has_function_privilege(oid,'pg_advisory_lock(bigint)','execute'))",
                   {db::ReaderRole(""), kWorks})
               ->rows()
        > 0;
}

// The database's owner is the program. An administrator who runs this by hand may have any path.
static std::string EndingThat()
{
    return "do $$ declare each record; begin perform pg_catalog.set_config('search_path','pg_catalog',true); for each "
           "in select oid::regprocedure name, (select string_agg("
           "quote_ident(rolname), ',') from pg_roles r where starts_with(rolname, "
        + db::Quoted(kWorks)
        + ") or r.oid = (select datdba from pg_database where datname = current_database())) workers from pg_proc"
          " where proname ~ '^pg_((try_)?advisory_(xact_)?lock|(cancel|terminate)_backend$)' loop execute format("
          "'revoke execute on function %s from public; grant execute on function %s to %s', each.name, each.name,"
          " each.workers); end loop; for each in select rolname name from pg_roles where starts_with(rolname, "
        + db::Quoted(db::ReaderRole(""))
        + ") loop execute format('alter role %I set temp_file_limit=%L', each.name, '2GB'); end loop; end $$";
}

void db::KeepReadersFromStoppingOthers(TKorvanBaseDbConnection& program, const Login& login)
{
    if (login.host.starts_with('/') && ReadersMayStopOthers(program))
        try {
            PostgresConnection(AdministratorOf(login)).native(EndingThat());
        } catch (const EKorDataBaseError&) {  // another program was faster, or this server has another administrator
        }
}

// ---- What is left to the server's administrator

bool db::IsLeftToAdministrator(TKorvanBaseDbConnection& program)
{
    if (program.kind() != dtPostgreSQL)
        return false;
    const auto row = program.run("select current_schema, rolsuper or not exists(select from pg_roles where"
                                 " rolname = $1 || current_schema) from pg_roles where rolname = current_user",
        {ReaderRole("")});
    return row->text(0, 1) == "t" || !IsReady(program, std::string(row->text(0, 0).value_or("")))
        || ReadersMayStopOthers(program);
}

std::string db::ScriptForServer(const Login& program, const std::set<std::string>& companies)
{
    const std::string user = QuotedName(program.user), database = QuotedName(program.database);
    std::string text = "\\set ON_ERROR_STOP on\n";
    const auto unless = [&](const std::string& there, const std::string& statement) {
        text += "select " + Quoted(statement) + " where not exists (" + there + ") \\gexec\n";
    };
    const auto role = [&](const std::string& name, const std::string& making) {
        unless("select from pg_roles where rolname = " + Quoted(name), making);
        text += "alter role " + QuotedName(name) + ' ' + LoginText(program, name) + ";\n";
    };
    role(program.user, "create role " + user);
    text += "alter role " + user + " nosuperuser createdb;\n";
    for (const std::string& company : companies)
        for (const std::string& name : {CompanyRole(company), ReaderRole(company)}) {
            role(name, Making(name));
            text += Joining(name, program.user) + ";\n";
        }
    unless("select from pg_database where datname = " + Quoted(program.database),
        "create database " + database + " owner " + user);
    return text + "\\connect " + database + '\n' + EndingThat() + ";\n";
}
