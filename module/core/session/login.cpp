/*
 * Turns a name and password, or a user number, into a session with its company's parameters
 * loaded. LogIn finds the company's listed name, reads the user's row and tests the password;
 * LogInAs skips the password, and both end in SessionOf. That one checks account and branch, fills
 * the state, opens the connection for the work and has ReadCompany complete the rest. Refusals
 * leave through RaiseWarning, which does not return, so the code after it may rely on what was
 * checked.
 */
#include "module/core/session/login.h"
#include "module/core/modules/version.h"
#include "module/core/rights/administrator.h"
#include "module/core/session/companies.h"
#include "module/core/session/param_loader.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/text/text.h"
#include "platform/base/errors.h"
#include "platform/database/postgres.h"
#include "platform/database/companies.h"
#include "platform/database/roles.h"
#include "platform/database/server.h"
#include "platform/system/registry.h"
#include <crypt.h>

// ---- Passwords: yescrypt, salted, at the cost that the system library recommends.

static std::string Hashed(const std::string& password, const char* setting)
{
    // The work area is large, so it lies on the heap. The hash that crypt_r returns points into it
    // and is copied before the wipe. explicit_bzero is used because an ordinary memset before
    // freeing may be optimised away. A null result becomes "*", which no valid hash starts with.
    const auto work = std::make_unique<crypt_data>();
    const char* hash = crypt_r(password.c_str(), setting, work.get());
    const std::string result = hash ? hash : "*";
    explicit_bzero(work.get(), sizeof(crypt_data));
    return result;
}

QString PasswordHash(const QString& password)
{
    // Count 0 takes the default cost, and null for the random bytes lets the library fetch the
    // salt itself.
    std::array<char, CRYPT_GENSALT_OUTPUT_SIZE> setting;
    if (!crypt_gensalt_rn("$y$", 0, nullptr, 0, setting.data(), int(setting.size())))
        throw std::runtime_error("no salt for a password");
    const std::string hash = Hashed(password.toStdString(), setting.data());
    // A leading '*' marks failure, for example with a password that is too long. Stored, it would
    // be a hash that fits nobody.
    if (hash.starts_with('*'))
        RaiseWarning("Bu parola kullanılamaz.");
    return QString::fromStdString(hash);
}

// Takes as long for a user who does not exist, so that nobody learns the names.
bool PasswordFits(const QString& password, const std::string& stored)
{
    // Made once, at the first call, from a random text. The stored hash also serves as the
    // setting: method, cost and salt are read from its beginning.
    static const std::string nobody = PasswordHash(NewGuidText()).toStdString();
    const std::string& expected = stored.empty() ? nobody : stored;
    const std::string given = Hashed(password.toStdString(), expected.c_str());
    unsigned difference = given.size() != expected.size() || stored.empty() || given.starts_with('*');
    // Differences are gathered without leaving early, so the time does not tell how many
    // characters fit.
    for (size_t i = 0; i < std::min(given.size(), expected.size()); i++)
        difference |= unsigned(given[i] ^ expected[i]);
    return difference == 0;
}

// ---- The way in

// The company by its name in the list of companies. Its schema bears the same name in lower case.
static QString CompanyKey(TKorvanBaseDbConnection& connection, const QString& wanted)
{
    // The spelling in the list is returned, not the one typed: IsDemoCompany compares exactly, and
    // the schema name is derived from it.
    const CachedRows companies(connection.run("select sirket from korvan.sirketler30"));
    for (int i = 0; i < companies.RowCount(); i++)
        if (companies.Text("SIRKET", i).compare(wanted, Qt::CaseInsensitive) == 0)
            return companies.Text("SIRKET", i);
    RaiseWarning(QString("\"%1\" adlı şirket tanımlı değil.").arg(wanted));
}

bool IsDemoCompany(const QString& company) { return company == "DEMO" || company == "ORTAK"; }

QStringList OwnCompanies(TKorvanBaseDbConnection& connection)
{
    QStringList own;
    for (const std::string& company : db::CompaniesIn(connection))
        if (const QString name = QString::fromStdString(company).toUpper(); !IsDemoCompany(name))
            own += name;
    return own;
}

// Everybody knows the passwords of the demo companies, and may have planted others; and from there a script reaches all
// companies. So once there is one of one's own, its administrators' passwords alone open them.
static bool OpensDemo(TKorvanBaseDbConnection& connection, const QString& password, bool fits)
{
    // As long as there is no company besides the demo ones, the user's own password decides.
    const QStringList own = OwnCompanies(connection);
    if (own.isEmpty())
        return fits;
    for (const QString& company : own) {
        // A schema name cannot be a parameter, so it is quoted into the text. An empty AKTIF
        // counts as active. Since each test is slow on purpose, distinct spares repeating it for a
        // password stored in several rows of one user.
        const CachedRows administrators(
            connection.run("select distinct sifre from " + db::QuotedName(company.toLower().toStdString())
                + ".tblkullanp where adminmi='E' and coalesce(aktif,'E')='E' and sifre is not null"));
        for (int i = 0; i < administrators.RowCount(); i++)
            if (PasswordFits(password, administrators.Text("SIFRE", i).toStdString()))
                return true;
    }
    // Only someone who gave the right demo password reads this explanation; others get the
    // ordinary refusal from LogIn.
    if (fits)
        RaiseWarning("Demo şirketinin parolasını herkes bilir. Artık kendi şirketiniz var: demo şirketine, kendi "
                     "şirketinizin yöneticisinin parolasıyla girin.");
    return false;
}

static void CheckBranch(TKorvanBaseDbConnection& connection, int branch)
{
    const CachedRows row(connection.run("select aktif from tblsubeler where sube_kodu=$1", {std::to_string(branch)}));
    if (!row.Found())
        RaiseWarning(QString("%1 numaralı şube tanımlı değil.").arg(branch));
    if (!row.IsOn("AKTIF"))
        RaiseWarning(QString("%1 numaralı şube kullanıma kapalı.").arg(branch));
}

// Groups stand in the same table with numbers below -1, and a user names his by name or number:
// 'KASA' and '-3' lead to the same row. The smallest number wins if several fit. The condition on
// positive numbers keeps groups from logging in, and callers append their own conditions to it.
static const std::string kUserRows =
    "select u.*, (select min(g.kullanici_no) from tblkullanp g where g.kullanici_no<-1 and u.grupkodu in "
    "(g.kullanici_isim, g.kullanici_no::text)) as grup_no from tblkullanp u where u.kullanici_no>0";

CachedRows UserNamed(TKorvanBaseDbConnection& connection, const QString& name, int branch)
{
    // The number is sorted before the branch, so the choice between rows is made within one user.
    // If he has rows only for other branches, one of them still comes back, and SessionOf then
    // refuses it by its branch.
    return CachedRows(connection.run(kUserRows
            + " and replace(u.kullanici_isim, 'İ', 'I') = replace($1, 'İ', 'I')"
              " order by u.kullanici_isim=$1 desc, u.kullanici_no, u.sube_kodu=$2 desc, u.sube_kodu=-1 desc limit 1",
        {UpperCaseForDB(name.trimmed()).toStdString(), std::to_string(branch)}));
}

static int LanguageOf(const CachedRows& user)
{
    // His own choice first, then the machine's setting, then 0; a text that is no number also
    // gives 0.
    const QString chosen = user.Text("DIL");
    return (chosen.isEmpty() ? MachineSetting("session/language", "0") : chosen).toInt();
}

static std::unique_ptr<TBasisClass> SessionOf(const CachedRows& user, int branch, const QString& company,
    db::Login login, TKorvanBaseDbConnection& connection, std::optional<int> language = {})
{
    // All refusals come before the state is built and the working connection is opened.
    if (user.Flag("AKTIF", 'E') == 'H')
        RaiseWarning(UserWasSwitchedOff);
    CheckBranch(connection, branch);
    // -1 in the user's row stands for all branches.
    if (const int own = user.Integer("SUBE_KODU"); own != branch && own != -1)
        RaiseWarning(WorksElsewhere(branch));

    TSessionState state;
    state.DatabaseName = company;
    state.DBType = login.kind;
    state.DBUser = QString::fromStdString(login.user);
    state.DBHostName = state.KorvanSunucuAdi = QString::fromStdString(login.host);
    state.KorvanUserId = user.Integer("KULLANICI_NO");
    state.KorvanUserName = user.Text("KULLANICI_ISIM");
    state.KorvanGroupId = user.Integer("GRUP_NO");
    state.AdminKullanici = user.IsOn("ADMINMI");
    const QChar lookUp = user.Flag("HIZLIREHBERKULLAN");
    state.LookUpType = lookUp == 'D' ? 1 : lookUp == 'Q' ? 2 : 0;
    state.ApprovedVersion = SuiteVersion;
    state.AktifKorvanDilNo = language.value_or(LanguageOf(user));
    state.CalismaKulturNumarasi = MachineSetting("session/culture", "0").toInt();
    state.ComputerName = ComputerName();
    state.LoginName = SystemLoginName();
    state.DebugMode = HasCommandLineSwitch("DEBUG");

    // From here the work runs under the login that WorkingIn gives, no longer on the connection
    // that read the passwords. The branch has to be set anew, since it was set on the other
    // connection only.
    login = db::WorkingIn(connection, login, login.company);
    const auto own = ConnectionFor(login);
    own->set("k.sube", std::to_string(branch));
    TCompanyValues values = ReadCompany(*own, std::move(state), branch);
    auto session = std::make_unique<TBasisClass>(
        std::move(values.state), std::move(values.company), *values.settings, std::move(login));
    // ForgetParamQueries takes no session, so the new one is in force around it. The scope ends
    // with this function, and the caller has to put the session in force for its own work.
    const SessionScope inForce(session.get());
    ForgetParamQueries();  // whoever comes in sees what the others have changed
    return session;
}

std::unique_ptr<TBasisClass> LogIn(const TLoginRequest& request, const db::Login& database)
{
    // The first connection only serves to find the company. A second is opened once login.company
    // holds the name in lower case.
    db::Login login = database;
    const QString company = CompanyKey(*ConnectionFor(db::ProgramsOwn(login)),
        request.company.isEmpty() ? QString::fromStdString(login.company) : request.company);
    login.company = company.toLower().toStdString();
    const auto connection = ConnectionFor(db::ProgramsOwn(login));
    connection->set("k.sube", std::to_string(request.branch));

    const CachedRows user = UserNamed(*connection, request.user, request.branch);
    // Tested even when no user was found, so that the slow hash is computed in that case too. In a
    // demo company an unknown name also takes this result, which is false for an empty hash,
    // instead of asking OpensDemo. One message covers wrong name and wrong password.
    const bool fits = PasswordFits(request.password, user.Text("SIFRE").toStdString());
    if (!(IsDemoCompany(company) && user.Found() ? OpensDemo(*connection, request.password, fits) : fits))
        RaiseWarning("Kullanıcı adı ya da parola yanlış.");
    // The choice is written to all rows of the user. The cached row still holds the old language,
    // so the new one is handed on separately.
    if (request.language && *request.language != LanguageOf(user))
        connection->run("update tblkullanp set dil=$1 where kullanici_no=$2",
            {std::to_string(*request.language), std::to_string(user.Integer("KULLANICI_NO"))});
    return SessionOf(user, request.branch, company, login, *connection, request.language);
}

std::unique_ptr<TBasisClass> LogInAs(int number, int branch, const db::Login& company)
{
    const auto connection = ConnectionFor(db::ProgramsOwn(company));
    connection->set("k.sube", std::to_string(branch));
    // The same preference as in UserNamed: the branch's row, then the one for all branches, then
    // whatever there is for SessionOf to refuse.
    const CachedRows user(
        connection->run(kUserRows + " and u.kullanici_no=$1 order by u.sube_kodu=$2 desc, u.sube_kodu=-1 desc limit 1",
            {std::to_string(number), std::to_string(branch)}));
    if (!user.Found())
        RaiseWarning(QString("%1 numaralı kullanıcı tanımlı değil.").arg(number));
    return SessionOf(
        user, branch, CompanyKey(*connection, QString::fromStdString(company.company)), company, *connection);
}

std::unique_ptr<TBasisClass> LogIn(const TLoginRequest& request) { return LogIn(request, db::PrepareDatabase()); }
